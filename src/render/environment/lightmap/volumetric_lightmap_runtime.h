#pragma once

#include "host/object/data_asset.h"
#include "host/scene/component.h"
#include "render/environment/lightmap/volume_data_loader.h"

namespace Draxen::VolumetricLightmap
{

/// How the scene's shaders map the VLightmap texture onto the world.
class VLightmapConfig : public DataAsset
{
public:
    Vector4 offset, scale;
    float hdrScale = 1;
    bool daytimeLightmap = false, nighttimeShadow = false;

    static void Describe(TypeBuilder<VLightmapConfig>& t);
};

/// Streams and samples the light and shadow that are baked into the space of a scene, for the characters, and publishes the
/// flat VLightmap texture for the scenery. The switches and file names outlive the component.
class VolumetricLightmapRuntime : public Component
{
public:
    // The files last requested, without folder and ending. Switching a kind off keeps them.
    inline static std::string vlmConfigFile, vlmOverrideConfigFile, vsmConfigFile;

    VolumeDataLoader vlmLoader{VolumeDataLoader::Kind::Lightmap};
    VolumeDataLoader vlmOverrideLoader{VolumeDataLoader::Kind::Lightmap};  // wins where it has data
    VolumeDataLoader vsmLoader{VolumeDataLoader::Kind::Shadowmap};

    static VolumetricLightmapRuntime& instance();  // created on first use; it outlives scenes
    static bool ready() { return static_cast<bool>(instance_); }

    static bool enableVlm() { return enableVlm_; }
    static bool enableVsm() { return enableVsm_; }
    static bool enableVLightmap() { return enableVLightmap_; }
    static void SetEnableVlm(bool enable);
    static void SetEnableVsm(bool enable);
    static void SetEnableVLightmap(bool enable);

    // ---- The volumes. For the file requested last, the two lightmaps return false and the shadow map true.
    bool LoadVlmData(const std::string& file);
    bool LoadVlmOverrideData(const std::string& file);
    bool LoadVsmData(const std::string& file);
    void UnloadVlmData();
    void UnloadVlmOverrideData();
    void UnloadVsmData();

    void UpdateStream(Vector3 pos);
    bool SampleSH(Vector3 pos, VolumetricLightmapSH& sh) const;  // false outside the volumes
    bool SampleShadow(Vector3 pos) const { return vsmLoader.SampleShadow(pos); }

    // In bytes.
    int GetVolumetricLightmapMemory() const { return vlmLoader.GetMemory() + vlmOverrideLoader.GetMemory(); }
    int GetVolumetricShadowmapMemory() const { return vsmLoader.GetMemory(); }

    static std::string GetDataPath(std::string_view file, std::string_view suffix);  // empty for one outside the folder "vlm"
    static void LogError(const char* msg);

    // ---- The texture
    static void LoadVlmTex(std::string_view texPath, std::string_view configPath);
    static void UnloadVlmTex();
    static void SetVlmTexLightStrength(float strength);
    static void SetVlmTexShadowStrength(float strength);
    static Ref<Texture2D> nullTex();  // stands in for it

    static void Describe(TypeBuilder<VolumetricLightmapRuntime>& t);

protected:
    void Awake() override;
    void OnDestroy() override;

private:
    static void RefreshVLightmap();
    static void ReleaseVLightmap();

    inline static Ref<VolumetricLightmapRuntime> instance_;
    inline static bool enableVlm_ = true, enableVsm_ = true, enableVLightmap_ = true;
    inline static Ref<VLightmapConfig> vLightmapConfig;
    inline static std::string vLightmapTexPath;
    inline static Ref<Texture2D> vLightmapTex;
    inline static Vector4 vLightmapStrength = Vector4::One;  // light, shadow, and the two switches of the config
};

}
