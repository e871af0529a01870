/*
 * Ticks the registered shader views and spreads their low ticks over a ring of buckets.
 * BeginUpdateFrame sets the width of the window from the frame time, UpdateAllShaderView ticks the
 * views inside it, and EndUpdateFrame moves the start past it. They depend on that order, as the
 * end resets the width to 0.
 */
#include "character/render/entity_shader_manager.h"

#include "character/appearance/character_util.h"
#include "character/render/shader_view.h"
#include "core/guarded.h"
#include "host/object/describe.h"
#include "host/scene/random.h"

namespace Draxen::Manager
{

using Game::CharacterUtil;
using Game::ShaderView;

void EntityShaderManager::RegisterEntity(ShaderView* view)
{
    if (!view) return;
    const auto known = std::ranges::find(shaderViews, Ref<ShaderView>(view), &UpdateInfo::view);
    (known != shaderViews.end() ? *known : shaderViews.emplace_back()) = {view, Random::Range(0, TOTAL_BUCKET_COUNT)};
}

void EntityShaderManager::UnregisterEntity(ShaderView* view)
{
    const auto known = std::ranges::find(shaderViews, Ref<ShaderView>(view), &UpdateInfo::view);
    // Emptied, not erased: if a tick leads here, erasing would shift the entries under the walk
    // and make it skip one.
    if (known != shaderViews.end()) known->view = nullptr;
}

/// A display stage may have been open, or the scripts had no time to end what they show.
void EntityShaderManager::Destroy()
{
    ShaderView::isInPlayer = false;
    // At the highest priority, since a lower request could be dropped.
    ShaderView::ChangeGlobalDarkWorldValue(1, ShaderView::TIMELINE);
    CharacterUtil::DisableShowMode();
    CharacterUtil::EnableEyeballSpecialShowMode(false);
    BaseManager::Destroy();
}

void EntityShaderManager::CommonUpdate()
{
    BeginUpdateFrame(deltaTime());
    UpdateAllShaderView();
    EndUpdateFrame();
}

void EntityShaderManager::ForceUpdate()
{
    updateBucketStart = 0;
    updateBucketCount = TOTAL_BUCKET_COUNT;
    UpdateAllShaderView();
    EndUpdateFrame();
}

void EntityShaderManager::BeginUpdateFrame(float deltaTime)
{
    const float buckets = deltaTime / updateInterval * TOTAL_BUCKET_COUNT;
    // Rounded up, so that a short frame still moves on: 0.017 seconds give 25.5, so 26 buckets,
    // while 0.05 give 75 and are cut to 50.
    updateBucketCount = Mathx::CeilToInt(Mathx::Clamp(buckets, 0, COMMON_UPDATE_MAX_BUCKET));
}

bool EntityShaderManager::IsBucketUpdate(int bucket) const
{
    // The window wraps at the end of the ring: with start 90 and count 20, bucket 5 gives -85,
    // then 15, and is inside.
    const int behindStart = bucket - updateBucketStart;
    return (behindStart < 0 ? behindStart + TOTAL_BUCKET_COUNT : behindStart) < updateBucketCount;
}

void EntityShaderManager::UpdateAllShaderView()
{
    ShaderView::ClearSSSMaskCommandBuffer();
    const float seconds = deltaTime();
    bool hasGaps = false;
    for (size_t i = 0; i < shaderViews.size(); ++i) {  // by index: a tick may add views
        UpdateInfo& info = shaderViews[i];
        ShaderView* view = info.view.Get();
        hasGaps |= !view;
        if (!view) continue;
        info.tickPassed += seconds;
        Guarded("EntityShaderManager ", [&] {
            // The time is reset before the call, since views added by the tick can move the
            // entries and leave `info` dangling.
            if (IsBucketUpdate(info.bucket)) view->LowUpdateTick(std::exchange(info.tickPassed, 0));
            view->NormalUpdateTick(seconds);
        });
    }
    if (hasGaps) std::erase_if(shaderViews, [](const UpdateInfo& info) { return !info.view; });
}

void EntityShaderManager::EndUpdateFrame()
{
    updateBucketStart = (updateBucketStart + updateBucketCount) % TOTAL_BUCKET_COUNT;
    updateBucketCount = 0;
}

void EntityShaderManager::Describe(TypeBuilder<EntityShaderManager>& t)
{
    t.Name("Draxen.Manager.EntityShaderManager").Base<DZ::Core::BaseManager>();
    t.Constructor<>();
}

static const Registered<EntityShaderManager> registered;

}
