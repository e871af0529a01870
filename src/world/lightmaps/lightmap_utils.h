#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/render/render_settings.h"
#include "world/lightmaps/lightmap_mode.h"
#include "world/streaming/i_render.h"

namespace Draxen::JobStream
{
class AssetLod;
}

namespace Draxen::Stream
{
class SceneAssetMap;
}

namespace Draxen
{

/// Loads a lightmap for its first renderer and unloads it after the last, and keeps the engine's table in step. Slots 0 to 31
/// are the streamed scene's lightmap ids; those above serve renderers that aren't streamed, and outlive scenes.
class LightmapUtils
{
public:
    using AssetLod = JobStream::AssetLod;

    static constexpr int EMPTY_LIGHTMAP_INDEX = -1, LIGHTMAP_NO_STREAM_BASE = 32;
    static constexpr char LIGHTMAP_NAME_DAY[] = "Daytime", LIGHTMAP_NAME_NIGHT[] = "Nighttime";
    static constexpr char LIGHTMAP_CONFIG[] = "draxen_LightmapConfig";
    static constexpr int CurrentConfig = -1;

    static inline Ref<Stream::SceneAssetMap> sceneAssetMap;

    static void Setup(Stream::SceneAssetMap* map);
    static void CleanUp(bool cleanupNoStream);  // empties the slots, even those in use
    static void SetShaderParameter(int config);
    static void SetLoadDirectionalTexture(bool isToLoad);  // for the slots loaded from now on

    // ---- The scene's configurations. The current index is also read as a mode: day comes first, then night.
    static int GetLightmapConfigCount();
    static bool IsMultiLightmapReady() { return GetLightmapConfigCount() > 1; }
    static LightmapMode currentMode();
    static int ModeToIndex(LightmapMode mode);              // 0 when the scene lacks it
    static std::string_view ModeToName(LightmapMode mode);  // its folder
    static int GetLightmapId(const AssetLod& lod, int rendererIndex, int config = CurrentConfig);
    static Vector4 GetLightmapOffset(const AssetLod& lod, int rendererIndex, int config = CurrentConfig);
    static Vector4 GetLightmapColorDir(const AssetLod& lod, int rendererIndex, int config = CurrentConfig);

    // ---- Renderers
    static void SetupLightmapParameters(const AssetLod& lod, int rendererIndex);
    static void LoadAndApplyLightmap(IRender* owner, int id);
    /// By the path of the colour texture. The handle goes back to `UnloadLightmap`; null without a renderer.
    static Held<IRender> LoadAndApplyLightmapNoStream(Renderer* renderer, std::string_view path);
    static void UnloadLightmap(IRender* owner, int id);
    static bool CheckLightmapAvailable(int id) { return GetLightMapData(id) != nullptr; }
    static const Lightmap* GetLightMapData(int id);  // null for an empty slot

    // ---- Day and night
    /// Follows the weather's night weight: loads the other variant ahead when it starts to move, and switches at one half.
    static void UpdateMultiLightmap();
    static void StartLightmapWarmUp(LightmapMode mode);
    static void StopLightmapWarmUp();
    static void LoadVolumetricLightmap(LightmapMode mode);
};

}
