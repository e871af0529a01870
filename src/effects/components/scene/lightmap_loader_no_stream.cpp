/*
 * Applies baked lightmaps to a list of renderers while enabled, and separately keeps shader
 * keywords on for as long as a component needs them. Parameters and renderers are parallel lists
 * that ForEachLit pairs by position, both for loading and for SetLightMap. Enabling stores what
 * each load returns, and disabling uses it to unload. Warming up is independent of this: textures
 * arrive asynchronously in a cache that lasts until EndWarmUpLightmaps.
 */
#include "effects/components/scene/lightmap_loader_no_stream.h"

#include "app/app_facade.h"
#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/renderer.h"
#include "host/render/textures/texture.h"
#include "render/shared_assets.h"
#include "resources/resources_manager.h"
#include "world/lightmaps/lightmap_utils.h"

#include <algorithm>
#include <set>

namespace Draxen::Utility
{

void LightmapLoaderNoStream::SetLightmapMode(LightmapMode mode)
{
    // The mode selects the paths that the indices refer to, so a change while enabled would part
    // the loaded lightmaps from the present set.
    if (enabled()) return GameLog::Error("You are only allowed to change lightmap mode when lightmap loader is disabled");
    lightmapMode_ = mode;
}

/// Calls `light` for each renderer with a valid lightmap index, then sets the renderer's lightmap vectors.
template <class F>
void LightmapLoaderNoStream::ForEachLit(F&& light)
{
    for (size_t i = 0; i < std::min(parameters.size(), renderers.size()); ++i) {
        // The names bind to the fields of LightmapParam by position, so reordering those fields
        // changes what is read here.
        const auto& [index, scaleOffset, colorDir] = parameters[i];
        if (!renderers[i] || index < 0 || index >= std::ssize(activeSet())) continue;
        light(*renderers[i], index);
        // Without night paths, the night mode falls back to the day's paths and therefore to x as
        // well.
        const float scale = isUsingSecondary() ? colorDir.y : colorDir.x;
        renderers[i]->lightmapScaleOffset = scaleOffset;
        renderers[i]->lightmapColorDir = {scale, scale, 0, colorDir.w};
    }
}

void LightmapLoaderNoStream::SetLightMap()
{
    ForEachLit([](Renderer& renderer, int index) { renderer.lightmapIndex = index; });
}

void LightmapLoaderNoStream::OnEnable()
{
    ForEachLit([this](Renderer& renderer, int index) {
        renderInfos.push_back(LightmapUtils::LoadAndApplyLightmapNoStream(&renderer, activeSet()[static_cast<size_t>(index)]));
    });
}

void LightmapLoaderNoStream::OnDisable()
{
    // The exchange empties the member at once, yet keeps the renders held until the loop is done.
    for (const Held<IRender>& render : std::exchange(renderInfos, {}))
        LightmapUtils::UnloadLightmap(render.Get(), render->lightmapIndex());
}

void LightmapLoaderNoStream::StartWarmUpLightmaps(LightmapMode)
{
    EndWarmUpLightmaps();
    // The cache must exist before the first request, because a callback that finds none unloads
    // its texture.
    warmUpCache.emplace();
    // Called even when this component is gone, and then only unloads the texture.
    const auto WarmUpTextureLoaded = [self = Ref(this)](Ref<Object> asset) {
        if (self && self->warmUpCache && asset.As<Texture2D>())
            self->warmUpCache->push_back(asset);
        else
            SharedAssets::Unload(asset);
    };
    for (const std::string& path : activeSet()) {
        int64_t taskId = 0;
        AppFacade::resManager->LoadAssetAsync(path, TypeOf<Texture2D>(), taskId, WarmUpTextureLoaded,
                                              Manager::LoadSessionKey::InvalidKey);
    }
}

void LightmapLoaderNoStream::EndWarmUpLightmaps()
{
    if (!warmUpCache) return;
    for (const Ref<Object>& texture : *warmUpCache) SharedAssets::Unload(texture);
    // Resets the optional itself instead of just emptying the list, so textures that arrive later
    // are unloaded and not kept.
    warmUpCache.reset();
}

static auto& heldKeywords = *new std::multiset<std::string>;  // scenes may end after the statics

void SceneKeywordEnabler::OnEnable()
{
    // OnDisable works from this copy, so it releases the right keyword even if `keyword` has
    // changed since.
    held = keyword;
    if (held.empty()) return;
    heldKeywords.insert(held);
    ShaderGlobals::EnableKeyword(held);
}

void SceneKeywordEnabler::OnDisable()
{
    if (held.empty()) return;
    // Erasing by value would remove the entries of all holders. With two holders, the first to be
    // disabled leaves one entry, and the keyword stays on.
    heldKeywords.erase(heldKeywords.find(held));
    if (!heldKeywords.contains(held)) ShaderGlobals::DisableKeyword(held);
}

void LightmapLoaderNoStream::LightmapParam::Describe(TypeBuilder<LightmapParam>& t)
{
    t.Name("Draxen.Utility.LightmapLoaderNoStream.LightmapParam");
    t.Saved("lightmapIndex", &LightmapParam::lightmapIndex);
    t.Saved("lightmapScaleOffset", &LightmapParam::lightmapScaleOffset);
    t.Saved("lightmapColorDirScaleOffset", &LightmapParam::lightmapColorDirScaleOffset);
}

void LightmapLoaderNoStream::Describe(TypeBuilder<LightmapLoaderNoStream>& t)
{
    t.Name("Draxen.Utility.LightmapLoaderNoStream").Base<DZ::Core::DZBehaviour>();
    t.Saved("lightmaps", &LightmapLoaderNoStream::lightmaps);
    t.Saved("lightmapsSecondary", &LightmapLoaderNoStream::lightmapsSecondary);
    t.Saved("parameters", &LightmapLoaderNoStream::parameters);
    t.Saved("renderers", &LightmapLoaderNoStream::renderers);
    // Bound to the member itself, so it doesn't go through the check in SetLightmapMode.
    t.Saved<Access::None>("_lightmapMode", &LightmapLoaderNoStream::lightmapMode_);
}

void SceneKeywordEnabler::Describe(TypeBuilder<SceneKeywordEnabler>& t)
{
    t.Name("Draxen.Utility.SceneKeywordEnabler").Base<Component>();
    t.Saved("keyword", &SceneKeywordEnabler::keyword);
}

static const Registered<LightmapLoaderNoStream::LightmapParam, LightmapLoaderNoStream, SceneKeywordEnabler> registered;

}
