/*
 * Shares lightmaps among renderers: the first user of a slot loads its textures, each handle is
 * noted in the slot, and the last one to leave unloads them. `lightMapList` is the record of this,
 * and `PatchLightmapSettings` copies it to the engine's table after changes. The scene's
 * configurations tell which slot, offset and colour values a renderer gets in a mode. By day and
 * night, the weather's weight switches the mode and has the other variant's textures loaded ahead.
 */
#include "world/lightmaps/lightmap_utils.h"

#include "app/app_facade.h"
#include "core/game_log.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/textures/texture.h"
#include "host/scene/scenes.h"
#include "render/environment/lightmap/volumetric_lightmap_runtime.h"
#include "resources/resources_manager.h"
#include "weather/weather_context.h"
#include "world/render_ex.h"
#include "world/streaming/asset_object.h"
#include "world/streaming/stream_manager.h"

#include <algorithm>
#include <unordered_map>

namespace Draxen
{

using Stream::StreamConst;
using VolumetricLightmap::VolumetricLightmapRuntime;

namespace
{

constexpr int NoSession = Manager::LoadSessionKey::InvalidKey;
constexpr size_t StreamedSlots = LightmapUtils::LIGHTMAP_NO_STREAM_BASE;

// Users are counted by handle, so a renderer with two handles on a slot keeps it loaded until both
// are unloaded.
struct LightmapInfo {
    std::string texturePath;  // of one that isn't streamed
    Lightmap lightmapData;
    std::unordered_map<int, int> targets;  // the ids of the handles that use it, with those of their renderers
};

/// Keeps the other variant's textures in memory until the switch.
struct WarmUp : Shared {
    std::vector<Ref<Object>> textures;
};

std::vector<std::optional<LightmapInfo>> lightMapList;  // by id
Held<WarmUp> warmUp;
bool isToLoadDirectionalTexture = true;

// Null for an id out of range as well as for an empty slot. The pointer holds only until
// `LoadSlot` resizes the list.
LightmapInfo* SlotOf(int id)
{
    if (id < 0 || id >= std::ssize(lightMapList)) return nullptr;
    auto& slot = lightMapList[static_cast<size_t>(id)];
    return slot ? &*slot : nullptr;
}

void PatchLightmapSettings()
{
    // With only 32 and 33 in use, `low` is 32: those two are written and the first 32 entries of
    // the table stay as they are.
    const size_t low = std::min(lightMapList.size(), StreamedSlots);
    const bool isStreaming =
        std::ranges::any_of(std::span(lightMapList).first(low), [](const auto& slot) { return slot.has_value(); });
    std::vector<Lightmap>& table = LightmapSettings::lightmaps;
    table.resize(lightMapList.size());
    // A scene that isn't streamed has lightmaps of its own in the low slots.
    for (size_t id = isStreaming ? 0 : low; id < table.size(); ++id)
        table[id] = lightMapList[id] ? lightMapList[id]->lightmapData : Lightmap();
}

// The new slot starts without users and overwrites what was there, so callers make sure first that
// it is empty.
LightmapInfo& LoadSlot(size_t id, std::string_view colorPath, std::string_view directionPath)
{
    Lightmap data;
    data.direction =
        isToLoadDirectionalTexture ? AppFacade::resManager->LoadAsset<Texture2D>(directionPath, NoSession) : Texture2D::white();
    data.color = AppFacade::resManager->LoadAsset<Texture2D>(colorPath, NoSession);

    if (id >= lightMapList.size()) lightMapList.resize(id + 1);
    // Empty slots at the end are dropped with the next load. The slot just filled stops the loop
    // before the list runs out.
    lightMapList[id] = LightmapInfo{.lightmapData = data};
    while (!lightMapList.back()) lightMapList.pop_back();
    PatchLightmapSettings();
    return *lightMapList[id];
}

void ReleaseSlot(size_t id)
{
    if (!lightMapList[id]) return;
    Lightmap data = std::exchange(lightMapList[id], std::nullopt)->lightmapData;
    // Cleared here because `PatchLightmapSettings` passes over the low entries once the last
    // streamed slot is gone. The table can be shorter than the list, as `Setup` clears it first.
    if (id < LightmapSettings::lightmaps.size()) LightmapSettings::lightmaps[id] = {};
    if (!AppFacade::resManager) return;
    AppFacade::resManager->UnloadAsset(data.color, true, NoSession);
    // The white texture stands in for a direction that wasn't loaded. It didn't come from the
    // resource manager, so it must not go back there.
    if (data.direction.Get() != Texture2D::white().Get()) AppFacade::resManager->UnloadAsset(data.direction, true, NoSession);
}

// The slot must be loaded and the renderer alive. The renderer's id is stored because the handle
// can outlive the renderer. Applying a handle to the same slot again doesn't count it twice.
void ApplyLightmap(IRender& owner, int id)
{
    owner.target->lightmapIndex = id;
    SlotOf(id)->targets[owner.Id()] = owner.target.Id();
}

/// The slot that counts the handle as a user.
int SlotUsedBy(const IRender& owner)
{
    const auto found =
        std::ranges::find_if(lightMapList, [&](const auto& slot) { return slot && slot->targets.contains(owner.Id()); });
    return found == lightMapList.end() ? LightmapUtils::EMPTY_LIGHTMAP_INDEX : static_cast<int>(found - lightMapList.begin());
}

std::string TexturePath(const char* pattern, LightmapMode mode, int id)
{
    const std::string& scene = LightmapUtils::sceneAssetMap->sceneName;
    return Replace(Format(pattern, Format(StreamConst::PATH_FMT, scene, scene), LightmapUtils::ModeToName(mode), id), "//", "/");
}

/// What one of a configuration's lists holds for a renderer.
template <class T>
T ValueOf(std::vector<T> LightmapConfig::* list, const JobStream::AssetLod& lod, int rendererIndex, int index, T missing)
{
    // The way to a value is from the renderer's index to its slot, and from there to the
    // configuration's list. With slots {4, -1, 7}, renderer 2 reads element 7 and renderer 1 gets
    // `missing`.
    if (index < 0) index = LightmapUtils::ModeToIndex(LightmapUtils::currentMode());
    const std::vector<int>& slots = lod.assetObj.meta.lightmapConfigIndices;
    if (index >= LightmapUtils::GetLightmapConfigCount() || rendererIndex < 0 || rendererIndex >= std::ssize(slots))
        return missing;

    const LightmapConfig& config = LightmapUtils::sceneAssetMap->lightmapConfigs[static_cast<size_t>(index)];
    const int slot = slots[static_cast<size_t>(rendererIndex)];
    // Only the length of `lightmapIds` is checked, so the three lists must be equally long; `at`
    // throws if another is shorter.
    return slot >= 0 && slot < std::ssize(config.lightmapIds) ? (config.*list).at(static_cast<size_t>(slot)) : missing;
}

}

// The table is emptied before the streamed slots are released, then `CleanUp` writes the slots
// from 32 up back into it.
void LightmapUtils::Setup(Stream::SceneAssetMap* map)
{
    sceneAssetMap = map;
    LightmapSettings::lightmaps.clear();
    CleanUp(false);
}

// The users noted in a slot go with it. When such a handle is unloaded later, no slot is found for
// it and only its renderer's index is reset.
void LightmapUtils::CleanUp(bool cleanupNoStream)
{
    const size_t count = cleanupNoStream ? lightMapList.size() : std::min(lightMapList.size(), StreamedSlots);
    for (size_t id = 0; id < count; ++id) ReleaseSlot(id);
    PatchLightmapSettings();
}

void LightmapUtils::SetShaderParameter(int config)
{
    ShaderGlobals::SetInt(LIGHTMAP_CONFIG, config);
}

void LightmapUtils::SetLoadDirectionalTexture(bool isToLoad)
{
    // The new value is taken even when this warns; slots that are already loaded keep the
    // direction texture they have.
    if (std::exchange(isToLoadDirectionalTexture, isToLoad) != isToLoad && !lightMapList.empty())
        GameLog::Warn("loadDirectionalTexture is only allowed to apply before any lightmap is loaded");
}

int LightmapUtils::GetLightmapConfigCount()
{
    return sceneAssetMap ? static_cast<int>(sceneAssetMap->lightmapConfigs.size()) : 0;
}

LightmapMode LightmapUtils::currentMode()
{
    return AppFacade::jobStreamManager ? AppFacade::jobStreamManager->curMode() : LightmapMode::Day;
}

// The 0 without a scene does no harm in `ValueOf`, which compares it with a count of 0 and returns
// the missing value.
int LightmapUtils::ModeToIndex(LightmapMode mode)
{
    if (!sceneAssetMap) return 0;
    const std::vector<LightmapConfig>& configs = sceneAssetMap->lightmapConfigs;
    const auto found = std::ranges::find(configs, mode, &LightmapConfig::lightmapMode);
    return found == configs.end() ? 0 : static_cast<int>(found - configs.begin());
}

std::string_view LightmapUtils::ModeToName(LightmapMode mode)
{
    if (mode == LightmapMode::Unknown || mode == LightmapMode::Day) return LIGHTMAP_NAME_DAY;
    return mode == LightmapMode::Night ? LIGHTMAP_NAME_NIGHT : "";
}

int LightmapUtils::GetLightmapId(const AssetLod& lod, int rendererIndex, int config)
{
    // The type is spelled out because the list holds `int16_t` and the missing value is an `int`,
    // which would leave the template two answers.
    return ValueOf<int16_t>(&LightmapConfig::lightmapIds, lod, rendererIndex, config, EMPTY_LIGHTMAP_INDEX);
}

Vector4 LightmapUtils::GetLightmapOffset(const AssetLod& lod, int rendererIndex, int config)
{
    return ValueOf(&LightmapConfig::lightmapOffsets, lod, rendererIndex, config, LightmapConfig::NoOffset);
}

Vector4 LightmapUtils::GetLightmapColorDir(const AssetLod& lod, int rendererIndex, int config)
{
    return ValueOf(&LightmapConfig::lightmapColorDirs, lod, rendererIndex, config, LightmapConfig::NoColorDir);
}

// Sets what the shaders need besides the index, which a lit renderer gets from
// `LoadAndApplyLightmap`.
void LightmapUtils::SetupLightmapParameters(const AssetLod& lod, int rendererIndex)
{
    if (rendererIndex < 0 || rendererIndex >= std::ssize(lod.renders())) return;
    Renderer* renderer = lod.renders()[static_cast<size_t>(rendererIndex)]->target.Get();
    if (!renderer) return;
    // A renderer without a slot ends here too, since `NoColorDir` has 0 in w.
    if (Mathx::ToInt(GetLightmapColorDir(lod, rendererIndex).w) == 0) {
        renderer->lightmapIndex = EMPTY_LIGHTMAP_INDEX;
        return;
    }
    renderer->lightmapScaleOffset = GetLightmapOffset(lod, rendererIndex);
    // Both variants are passed whatever the current mode is. In a scene with a single
    // configuration the second value is the 1 of `NoColorDir`.
    const Vector4 dayAndNight{GetLightmapColorDir(lod, rendererIndex, 0).x, GetLightmapColorDir(lod, rendererIndex, 1).x};
    IRenderEx::SetCustomProps(*renderer, RenderCustomProps::LIGHTMAP_CDSO, dayAndNight);
}

void LightmapUtils::LoadAndApplyLightmap(IRender* owner, int id)
{
    if (id < 0 || !owner || !owner->valid()) return;
    // The mode counts only for the first user. Later ones share the variant that the slot was
    // loaded with, even if the mode has changed since.
    if (!CheckLightmapAvailable(id)) {
        LoadSlot(static_cast<size_t>(id), TexturePath(StreamConst::LIGHTMAP_LIGHT_FMT, currentMode(), id),
                 TexturePath(StreamConst::LIGHTMAP_DIR_FMT, currentMode(), id));
    }
    ApplyLightmap(*owner, id);
}

Held<IRender> LightmapUtils::LoadAndApplyLightmapNoStream(Renderer* renderer, std::string_view path)
{
    if (!renderer) return nullptr;
    // Looks for the same path first and for a gap only then. With 32 and 34 in use, the path of 34
    // finds 34, and a new path goes to 33.
    int id = LIGHTMAP_NO_STREAM_BASE;
    while (id < std::ssize(lightMapList) && !(SlotOf(id) && SlotOf(id)->texturePath == path)) ++id;
    if (!SlotOf(id)) {
        for (id = LIGHTMAP_NO_STREAM_BASE; SlotOf(id);) ++id;
        // The path is stored after the load because `LoadSlot` makes the slot anew. Without it the
        // next renderer with this path would load the textures again.
        LoadSlot(static_cast<size_t>(id), path, Replace(path, "_light.png", "_dir.png")).texturePath = path;
    }
    const Held<IRender> handle = Make<IRender>(renderer);
    ApplyLightmap(*handle, id);
    return handle;
}

void LightmapUtils::UnloadLightmap(IRender* owner, int id)
{
    if (!owner) return;
    // A renderer that is gone can't tell its index, and one with several handles tells that of the last.
    if (!SlotOf(id) || !SlotOf(id)->targets.contains(owner->Id())) id = SlotUsedBy(*owner);
    LightmapInfo* slot = SlotOf(id);
    // The handle has to leave before the search for other users below, or it would find itself and
    // the renderer would stay lit.
    if (slot) slot->targets.erase(owner->Id());

    const int shown = owner->lightmapIndex();
    // Compares renderers and not handles: with two handles of one renderer on slot 32, the first
    // unload leaves its index at 32 and the second sets it to -1.
    const auto isItsUser = [&](const auto& user) { return user.second == owner->target.Id(); };
    const bool isStillLit =
        shown >= LIGHTMAP_NO_STREAM_BASE && SlotOf(shown) && std::ranges::any_of(SlotOf(shown)->targets, isItsUser);
    if (owner->valid() && !isStillLit) owner->target->lightmapIndex = EMPTY_LIGHTMAP_INDEX;

    // The textures stay while another handle uses them. Past this point `id` is a filled slot.
    if (!slot || !slot->targets.empty()) return;
    ReleaseSlot(static_cast<size_t>(id));
    PatchLightmapSettings();
}

const Lightmap* LightmapUtils::GetLightMapData(int id)
{
    const LightmapInfo* slot = SlotOf(id);
    return slot ? &slot->lightmapData : nullptr;
}

void LightmapUtils::UpdateMultiLightmap()
{
    JobStream::StreamManager& stream = *AppFacade::jobStreamManager;
    // The weight is stored at once, so each crossing is acted on a single time. From 0 to 0.1
    // loads the night ahead, and from 0.4 to 0.6 switches to it. A jump from 0 to 0.7 meets the
    // switch first and skips the loading ahead.
    const float now = Weather::WeatherContext::nightLightmap, before = std::exchange(stream.nightLightmap, now);
    if (now < 0.5f && before >= 0.5f)
        stream.SetCurMode(LightmapMode::Day);
    else if (now >= 0.5f && before < 0.5f)
        stream.SetCurMode(LightmapMode::Night);
    else if (now < 1 && before >= 1 && IsMultiLightmapReady())
        StartLightmapWarmUp(LightmapMode::Day);
    else if (now > 0 && before <= 0 && IsMultiLightmapReady())
        StartLightmapWarmUp(LightmapMode::Night);
}

void LightmapUtils::StartLightmapWarmUp(LightmapMode mode)
{
    // Hands back the textures of an earlier warm-up, so that one variant at most is kept ahead.
    StopLightmapWarmUp();
    warmUp = Make<WarmUp>();
    // A load can finish after the warm-up was stopped. Then `holder` is empty and the texture is
    // given back at once, as nobody else would do it.
    const auto keep = [holder = Ref<WarmUp>(warmUp)](Ref<Object> texture) {
        if (holder)
            holder->textures.push_back(texture);
        else
            AppFacade::resManager->UnloadAsset(texture, NoSession);
    };
    for (int id = 0; id < LIGHTMAP_NO_STREAM_BASE; ++id) {
        // Only the ids that are loaded now are worth having in the other variant.
        if (!CheckLightmapAvailable(id)) continue;
        for (const char* pattern : {StreamConst::LIGHTMAP_DIR_FMT, StreamConst::LIGHTMAP_LIGHT_FMT}) {
            int64_t taskId = 0;
            AppFacade::resManager->LoadAssetAsync(TexturePath(pattern, mode, id), TypeOf<Texture2D>(), taskId, keep, NoSession);
        }
    }
}

void LightmapUtils::StopLightmapWarmUp()
{
    // The global is emptied first, while `stopped` keeps the list alive until its textures are
    // given back.
    const Held<WarmUp> stopped = std::exchange(warmUp, nullptr);
    if (!stopped || !AppFacade::resManager) return;
    for (Ref<Object>& texture : stopped->textures) AppFacade::resManager->UnloadAsset(texture, NoSession);
}

void LightmapUtils::LoadVolumetricLightmap(LightmapMode mode)
{
    const bool isNight = mode == LightmapMode::Night;
    // Modes other than day and night leave the loaded volume and both strengths as they are.
    if (!sceneAssetMap || (!isNight && mode != LightmapMode::Day)) return;
    if (isNight ? sceneAssetMap->vlmNighttimeOn : sceneAssetMap->vlmDaytimeOn)
        VolumetricLightmapRuntime::instance().LoadVlmData(Format("{0}_{1}", Scenes::active().name, ModeToName(mode)));
    else
        VolumetricLightmapRuntime::instance().UnloadVlmData();
    // Both strengths are set each time, so that a change to night turns the day's shadows off and
    // a change to day turns the night's light off.
    VolumetricLightmapRuntime::SetVlmTexLightStrength(isNight && sceneAssetMap->vLightmapOn ? 1 : 0);
    VolumetricLightmapRuntime::SetVlmTexShadowStrength(!isNight && sceneAssetMap->vShadowMaskOn ? 1 : 0);
}

}
