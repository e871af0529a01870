/*
 * Compiles shader variants ahead of use along two paths. The routine walks the saved models, one
 * variant in each frame. The synchronous path flattens the models once into a cached list, sorted
 * by cost, and works through it in batches until its time is up; the index it returns is what the
 * caller passes next. A synchronous pass that reaches the end sets warmedUpDone, after which the
 * routine started by path reports success at once.
 */
#include "render/utility/shader_variants_collection_asset.h"

#include "app/app_facade.h"
#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/render/materials/shader.h"
#include "host/scene/time.h"
#include "render/shared_assets.h"
#include "resources/resources_manager.h"

#include <algorithm>

namespace Draxen::Utility
{

using Asset = ShaderVariantsCollectionAsset;
using Manager::ResourcesManager;

// Clears the batch even after an error, so variants that failed to compile are not tried again
// with the next batch.
static void WarmAndEmpty(ShaderVariantCollection& batch)
{
    try {
        batch.WarmUp();
    } catch (const std::exception& error) {
        GameLog::Error("ShaderWarmUpError: {0} ,TraceInfo: ", error.what());
    }
    batch.Clear();
}

Routine Asset::WarmUp(std::string path, Progress callback)
{
    const Ref<Asset> asset = SharedAssets::Load<Asset>(path);
    if (!asset)
        callback(false, 0);
    else if (asset->warmedUpDone)
        callback(true, 1);
    else
        co_await asset->WarmUp(callback);
}

int Asset::GetTotalShaderNum(std::string_view path)
{
    const Ref<Asset> asset = SharedAssets::Load<Asset>(path);
    return asset ? asset->GetTotalShaderVariantCount() : 0;
}

int Asset::SyncWarmUpWithProgress(std::string_view path, float limitTime, int progressIdx)
{
    const Ref<Asset> asset = SharedAssets::Load<Asset>(path);
    return asset ? asset->SyncWarmUpWithPergressIndex(limitTime, progressIdx) : 0;
}

bool Asset::SetPatchWarmLevelLimit(std::string_view path, int limit)
{
    const Ref<Asset> asset = SharedAssets::Load<Asset>(path);
    if (asset) asset->patchWarmLevelLimit = limit;
    return static_cast<bool>(asset);
}

Routine Asset::WarmUp(Progress callback)
{
    if (!AppFacade::resManager) co_return callback(false, 0);
    // A copy, because the routine sleeps between frames and the public shaders could change
    // meanwhile under the loops.
    const std::vector<ShaderVariantsModel> models = shaders;
    // With no variants the total stays 0, but then the line that divides by it is never reached.
    size_t total = 0, count = 0;
    for (const ShaderVariantsModel& model : models) total += model.variants.size();

    ShaderVariantCollection batch;
    for (const ShaderVariantsModel& model : models) {
        const Ref<Shader> shader = ResourcesManager::LoadShader(model.name);
        for (const VariantData& variant : model.variants) {
            if (batch.Add(shader.Get(), variant.passType, variant.keywords)) WarmAndEmpty(batch);
            callback(true, static_cast<float>(++count) / static_cast<float>(total));
            co_await NextFrame{};
        }
    }
    callback(true, 1);
}

const std::vector<Asset::ShaderVariantData>& Asset::PrepareWarmShaderList()
{
    // Built once: later changes to shaders don't reach the list, which keeps an index from an
    // earlier call pointing at the same variant.
    if (sortedVariants) return *sortedVariants;
    std::vector<ShaderVariantData>& list = sortedVariants.emplace();
    for (const ShaderVariantsModel& model : shaders) {
        if (!ResourcesManager::LoadShader(model.name)) continue;
        for (const VariantData& variant : model.variants) list.push_back({variant, model.name});
    }
    // Levels 5, 9, 5 come out as 9, 5, 5; equal levels are ordered by shader name, and variants
    // equal in both keep their saved order.
    std::ranges::stable_sort(list, [](const ShaderVariantData& x, const ShaderVariantData& y) {
        return x.costLevel != y.costLevel ? x.costLevel > y.costLevel : x.shaderName < y.shaderName;
    });
    return list;
}

int Asset::GetTotalShaderVariantCount()
{
    return static_cast<int>(PrepareWarmShaderList().size());
}

int Asset::SyncWarmUpWithPergressIndex(float limitTime, int progressIdx)
{
    constexpr double Headroom = 0.1;  // seconds
    if (progressIdx < 0) throw std::out_of_range(Format("the shader warm-up can't begin at the index {0}", progressIdx));
    // Written as a negation so that a NaN limit returns here, too.
    if (!(limitTime > 0)) return 0;
    const int count = GetTotalShaderVariantCount();
    if (progressIdx >= count - 1) return 0;

    const double start = Time::realtimeSinceStartup();
    ShaderVariantCollection batch;
    int64_t batchCost = 0;
    for (int i = progressIdx; i < count; ++i) {
        // The first variant skips this test, so each call moves on even with a level limit of 0.
        // With a limit of 500, five variants of level 99 cost 100 each and fill a batch; the sixth
        // finds it full.
        if (i > progressIdx && batchCost >= patchWarmLevelLimit) {
            WarmAndEmpty(batch);
            batchCost = 0;
            // Time is looked at only between batches, so a long batch can overrun the limit; with
            // a limit of 2 the call stops at the first boundary from 1.9 seconds on. The last
            // index is not returned from here, since that value means the list is through.
            if (const double elapsed = Time::realtimeSinceStartup() - start; elapsed >= limitTime - Headroom && i < count - 1) {
                GameLog::Debug("ShaderWarmLog: finish part warm, useTime: {0} , curWarmProgress: {1}", elapsed, i);
                return i;
            }
        }
        // The count taken above has already built sortedVariants.
        const ShaderVariantData& variant = (*sortedVariants)[static_cast<size_t>(i)];
        if (const Ref<Shader> shader = ResourcesManager::LoadShader(variant.shaderName)) {
            batch.Add(shader.Get(), variant.passType, variant.keywords);
            batchCost += int64_t{variant.costLevel} + 1;
        }
    }
    WarmAndEmpty(batch);
    warmedUpDone = true;
    GameLog::Debug("ShaderWarmLog: has Finish warm all shader! Total Count: {0}", count);
    return count - 1;
}

void Asset::SyncWarmUp(float limitTime)
{
    if (!warmedUpDone) SyncWarmUpWithPergressIndex(limitTime, 0);
}

void Asset::VariantData::Describe(TypeBuilder<VariantData>& t)
{
    t.Name("Draxen.Utility.ShaderVariantsCollectionAsset.VariantData");
    t.Saved("passType", &VariantData::passType);
    t.Saved("keywords", &VariantData::keywords);
    t.Saved("costLevel", &VariantData::costLevel);
}

void Asset::ShaderVariantsModel::Describe(TypeBuilder<ShaderVariantsModel>& t)
{
    t.Name("Draxen.Utility.ShaderVariantsCollectionAsset.ShaderVariantsModel");
    t.Saved("name", &ShaderVariantsModel::name);
    t.Saved("variants", &ShaderVariantsModel::variants);
}

void Asset::Describe(TypeBuilder<Asset>& t)
{
    t.Name("Draxen.Utility.ShaderVariantsCollectionAsset").Base<DataAsset>();
    t.Constructor<>();
    t.Saved<Access::None>("shaders", &Asset::shaders);
    t.Method("GetTotalShaderNum", &Asset::GetTotalShaderNum);
    t.Method("SyncWarmUpWithProgress", &Asset::SyncWarmUpWithProgress);
    t.Method("SetPatchWarmLevelLimit", &Asset::SetPatchWarmLevelLimit);
}

static const Registered<Asset::VariantData, Asset::ShaderVariantsModel, Asset> registered;

}
