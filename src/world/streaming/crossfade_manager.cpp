/*
 * Runs the dithered fades of streamed variants. Starting a fade registers the variant with its
 * direction; each late update then moves its fade value, writes the step to its renderers and,
 * once the end is reached, tells the variant to finish. The shader keyword goes on with
 * registration and off with its removal, so the list of running fades and the dithered renderers
 * match. The utility class decides who may fade, and is the way in for starting and ending one.
 */
#include "world/streaming/crossfade_manager.h"

#include "app/app_facade.h"
#include "app/const/game_config.h"
#include "app/const/shader_config_data.h"
#include "app/game_manager.h"
#include "character/render/materials.h"
#include "host/render/materials/material.h"
#include "host/scene/game_object.h"
#include "host/scene/scenes.h"
#include "host/scene/time.h"
#include "render/quality/quality_manager.h"
#include "world/render_ex.h"
#include "world/streaming/asset_lod.h"
#include "world/streaming/material_group.h"

#include <algorithm>

namespace Draxen::JobStream
{

using Quality::LODCrossfadeLevel;

static LODCrossfadeLevel CrossfadeLevel()
{
    const auto& quality = AppFacade::qualityManager;
    return quality ? quality->settings().sceneMat.lodCrossfadeLevel : LODCrossfadeLevel::NONE;
}

CrossfadeManager& CrossfadeManager::instance()
{
    if (!instance_) {
        instance_ = GameObject::Create("_CrossfadeManager")->AddComponent<CrossfadeManager>();
        // Without this a scene change would destroy the manager together with its list of fades.
        Scenes::KeepAcrossLoads(&instance_->gameObject());
    }
    return *instance_;
}

bool CrossfadeManager::Register(AssetLod& lod, bool fadeIn)
{
    // Comes first, so that a variant already fading keeps both its progress and its direction.
    if (!crossfadeItems.TryAdd(&lod, fadeIn)) return false;
    lod.currentLodfade = fadeIn ? LOD_CROSSFADE_STARTPOINT : LOD_CROSSFADE_ENDPOINT;
    lod.ForEachRenderer([&](Renderer& renderer) {
        renderer.EnableKeyword(ShaderConfigData::ALPHATEST_FADE_ON_KEYWORD);
        IRenderEx::SetCustomProps(renderer, RenderCustomProps::CROSSFADE | RenderCustomProps::GIVES_WAY,
                                  {lod.currentLodfade, fadeIn ? 0.f : 1.f});
    });
    return true;
}

bool CrossfadeManager::Unregister(AssetLod& lod)
{
    if (!crossfadeItems.Remove(&lod)) return false;
    lod.ForEachRenderer([](Renderer& renderer) { renderer.DisableKeyword(ShaderConfigData::ALPHATEST_FADE_ON_KEYWORD); });
    return true;
}

void CrossfadeManager::CleanUp()
{
    for (const auto& [lod, fadeIn] : crossfadeItems) {
        // A variant may have been destroyed while it was listed. It has no renderers left to
        // reset, and its entry goes with the Clear below.
        if (lod) Unregister(*lod);
    }
    crossfadeItems.Clear();
}

void CrossfadeManager::LateUpdate()
{
    CrossfadeUpdate(Time::unscaledDeltaTime);  // the streaming goes on in a pause too
}

void CrossfadeManager::CrossfadeUpdate(float deltaTime)
{
    if (crossfadeItems.IsEmpty() || !CrossFadeUtils::CrossFadeEnabled()) return;
    const float duration = Game::ShaderConfig().crossfadeDuration;
    // A fade covers 16 units in the configured duration: at 0.5 s and a frame of 0.02 s the step
    // is 0.64, so it takes 25 frames. A duration of zero gives a step of 16, the whole way in one
    // frame.
    const float step = duration > 0 ? LOD_CROSSFADE_ENDPOINT * deltaTime / duration : LOD_CROSSFADE_ENDPOINT;

    for (const auto& [lod, fadeIn] : crossfadeItems) {
        float& fade = lod->currentLodfade;
        // Tested before the step, so a variant that arrives at its end in this frame is finished
        // in the next one. One without renderers has nothing to show and finishes at once.
        if (lod->renders().empty() || Mathx::Approximately(fade, fadeIn ? LOD_CROSSFADE_ENDPOINT : LOD_CROSSFADE_STARTPOINT)) {
            // Finishing may unregister the variant, which would change the map under this loop, so
            // it waits until the loop is over.
            finishedItems.push_back(lod);
            continue;
        }
        fade = Mathx::Clamp(fadeIn ? fade + step : fade - step, LOD_CROSSFADE_STARTPOINT, LOD_CROSSFADE_ENDPOINT);
        // The value runs to 16 but the shader's steps end at 15: 0.64 is written as 0, 15.4 as 15,
        // and 16 is held at 15.
        lod->ForEachRenderer(
            [&](Renderer& renderer) { IRenderEx::SetFade(renderer, std::floor(std::min(fade, LOD_CROSSFADE_MAX))); });
    }
    for (const Ref<AssetLod>& lod : finishedItems) {
        if (lod) lod->FinishCrossFade();  // may show another variant, whose script may leave the scene
    }
    finishedItems.clear();
}

bool CrossFadeUtils::CrossFadeEnabled()
{
    return CrossfadeLevel() != LODCrossfadeLevel::NONE && AppFacade::gameManager &&
           AppFacade::gameManager->GetGameConfig(GameConfig::CONFIG_ENABLE_CROSSFADE_LOAD);
}

bool CrossFadeUtils::NeedCrossFade(const AssetLod* lod)
{
    if (!lod || lod->IsCrowd()) return false;
    const auto isInName = [&](const std::string& word) { return lod->NameContains(word); };
    // At this level a variant fades only if its name contains one of the configured words.
    if (CrossfadeLevel() == LODCrossfadeLevel::BIG_ONLY &&
        std::ranges::none_of(Game::ShaderConfig().crossfadeShaderClass, isInName))
        return false;

    // One supporting material on one renderer is enough for the whole variant to fade.
    bool canFade = false;
    lod->ForEachRenderer([&](const Renderer& renderer) {
        for (const Ref<Material>& material : renderer.sharedMaterials())
            canFade = canFade || Stream::MaterialUtils::CrossFadeSupportCheck(material.Get());
    });
    return canFade;
}

void CrossFadeUtils::StartCrossFade(AssetLod* lod, bool fadeIn)
{
    if (!lod) return;
    // Register refuses a variant that is still listed, so a running fade has to end before the new
    // one can start from its own end of the range.
    lod->InterruptCrossFade();
    CrossfadeManager::instance().Register(*lod, fadeIn);
}

void CrossFadeUtils::FinishCrossFade(AssetLod* lod)
{
    // The check keeps a finish from creating the manager just to find nothing registered.
    if (lod && CrossfadeManager::hasInstance()) CrossfadeManager::instance().Unregister(*lod);
}

}
