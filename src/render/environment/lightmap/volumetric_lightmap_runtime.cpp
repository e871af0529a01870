/*
 * Holds two independent things for a scene: three volume loaders owned by one component that is
 * made on demand, and a flat texture whose state is static and needs no component. Requested names
 * and switches are static as well, so a kind switched off and on again reloads what was last asked
 * for. LoadVlmTex, UnloadVlmTex and the texture's switch all go through RefreshVLightmap or
 * ReleaseVLightmap, which bind the texture or its placeholder. Light and shadow settings reach the
 * shaders as one vector.
 */
#include "render/environment/lightmap/volumetric_lightmap_runtime.h"

#include "core/game_log.h"
#include "host/device/host_paths.h"
#include "host/object/describe.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/textures/texture.h"
#include "host/scene/scenes.h"
#include "render/property_id.h"
#include "render/shared_assets.h"
#include "resources/resources_manager.h"

namespace Draxen::VolumetricLightmap
{

static void PublishStrength(const Vector4& strength)
{
    ShaderGlobals::SetVector("_VLM_Strength"_id, strength);
}

static void SwitchLoader(VolumeDataLoader& loader, bool on, const std::string& file)
{
    if (on)
        loader.Load(file);
    else
        loader.Unload();
}

VolumetricLightmapRuntime& VolumetricLightmapRuntime::instance()
{
    // This makes a new holder whenever none is there, so code that may run while the game ends
    // must ask ready() first.
    if (!instance_) {
        const Ref<GameObject> holder = GameObject::Create("_VolumetricLightmap");
        Scenes::KeepAcrossLoads(holder.Get());
        instance_ = holder->AddComponent<VolumetricLightmapRuntime>();
    }
    return *instance_;
}

void VolumetricLightmapRuntime::Awake()
{
    for (VolumeDataLoader* loader : {&vlmLoader, &vlmOverrideLoader, &vsmLoader}) loader->Create();
    // Only the shaders get zero; vLightmapStrength keeps its values, and the next setter publishes
    // them in full.
    PublishStrength(Vector4::Zero);
}

void VolumetricLightmapRuntime::OnDestroy()
{
    for (VolumeDataLoader* loader : {&vlmLoader, &vlmOverrideLoader, &vsmLoader}) loader->Relase();
    PublishStrength(Vector4::Zero);
}

void VolumetricLightmapRuntime::SetEnableVlm(bool enable)
{
    // The exchange comes first, so the switch is stored even before the component exists; the
    // loaders are called only on a change.
    if (std::exchange(enableVlm_, enable) == enable || !ready()) return;
    SwitchLoader(instance_->vlmLoader, enable, vlmConfigFile);
    SwitchLoader(instance_->vlmOverrideLoader, enable, vlmOverrideConfigFile);
}

void VolumetricLightmapRuntime::SetEnableVsm(bool enable)
{
    if (std::exchange(enableVsm_, enable) != enable && ready()) SwitchLoader(instance_->vsmLoader, enable, vsmConfigFile);
}

void VolumetricLightmapRuntime::SetEnableVLightmap(bool enable)
{
    if (std::exchange(enableVLightmap_, enable) != enable) RefreshVLightmap();
}

bool VolumetricLightmapRuntime::LoadVlmData(const std::string& file)
{
    // The name is stored before the load and stays after a failed one, so asking again for the
    // same file returns false without another try. UnloadVlmData clears it.
    return file != vlmConfigFile && vlmLoader.Load(vlmConfigFile = file);
}

bool VolumetricLightmapRuntime::LoadVlmOverrideData(const std::string& file)
{
    return file != vlmOverrideConfigFile && vlmOverrideLoader.Load(vlmOverrideConfigFile = file);
}

bool VolumetricLightmapRuntime::LoadVsmData(const std::string& file)
{
    // True for a repeated name means only that it was the last requested, not that its load
    // succeeded.
    return file == vsmConfigFile || vsmLoader.Load(vsmConfigFile = file);
}

void VolumetricLightmapRuntime::UnloadVlmData()
{
    vlmConfigFile.clear();
    vlmLoader.Unload();
}

void VolumetricLightmapRuntime::UnloadVlmOverrideData()
{
    vlmOverrideConfigFile.clear();
    vlmOverrideLoader.Unload();
}

void VolumetricLightmapRuntime::UnloadVsmData()
{
    vsmConfigFile.clear();
    vsmLoader.Unload();
}

void VolumetricLightmapRuntime::UpdateStream(Vector3 pos)
{
    for (const VolumeDataLoader* loader : {&vlmLoader, &vlmOverrideLoader, &vsmLoader}) loader->UpdateStream(pos);
}

bool VolumetricLightmapRuntime::SampleSH(Vector3 pos, VolumetricLightmapSH& sh) const
{
    // The base volume is asked only where the override returns false.
    return vlmOverrideLoader.SampleSH(pos, sh) || vlmLoader.SampleSH(pos, sh);
}

std::string VolumetricLightmapRuntime::GetDataPath(std::string_view file, std::string_view suffix)
{
    const std::string fileName = Format("{0}.{1}", file, suffix);
    std::string path;
    // The whole name with its ending is checked before the folder is put in front; a refused one
    // is logged and leaves path empty.
    if (HostPaths::StaysBelow(fileName))
        Manager::ResourcesManager::GetAssetsExtraFilePath("vlm/" + fileName, path);
    else
        LogError(Format("the data file {0} lies outside its folder", fileName).c_str());
    return path;
}

void VolumetricLightmapRuntime::LogError(const char* msg)
{
    if (GameLog::ErrorEnabled()) GameLog::LogError("[VolumetricLightmap]", msg);
}

Ref<Texture2D> VolumetricLightmapRuntime::nullTex()
{
    static Ref<Texture2D> texture;
    if (texture) return texture;
    texture = New<Texture2D>(1, 1, TextureFormat::RGBA32, false, true);
    texture->name = "clear";
    texture->SetPixel(0, 0, Color::Clear);
    texture->Apply();
    return texture;
}

void VolumetricLightmapRuntime::LoadVlmTex(std::string_view texPath, std::string_view configPath)
{
    // Comes before the config is loaded, so a missing config leaves the placeholder bound and the
    // path empty, and no later switch brings the old texture back.
    UnloadVlmTex();
    vLightmapConfig = SharedAssets::Load<VLightmapConfig>(configPath);
    if (!vLightmapConfig) return;
    ShaderGlobals::SetVector("_VLightmapOffset"_id, vLightmapConfig->offset);
    ShaderGlobals::SetVector("_VLightmapScale"_id, vLightmapConfig->scale);
    ShaderGlobals::SetFloat("_VLightmapHDRScale"_id, vLightmapConfig->hdrScale);
    // The flags become 1 or 0 while x and y keep what the setters stored: from the initial ones,
    // true and false give (1, 1, 1, 0).
    vLightmapStrength.z = vLightmapConfig->daytimeLightmap;
    vLightmapStrength.w = vLightmapConfig->nighttimeShadow;
    PublishStrength(vLightmapStrength);
    // Stored even while the texture is switched off; RefreshVLightmap then loads it when the
    // switch comes on.
    vLightmapTexPath = texPath;
    RefreshVLightmap();
}

void VolumetricLightmapRuntime::RefreshVLightmap()
{
    if (!enableVLightmap_) {
        if (vLightmapTex) ReleaseVLightmap();
        return;
    }
    if (!vLightmapTexPath.empty()) SharedAssets::LoadOnce(vLightmapTex, vLightmapTexPath);
    if (vLightmapTex) ShaderGlobals::SetTexture("_VLightmapTex"_id, vLightmapTex.Get());
}

void VolumetricLightmapRuntime::ReleaseVLightmap()
{
    SharedAssets::Unload(std::exchange(vLightmapTex, nullptr));
    // Rebinding keeps the shaders from pointing at a texture that was given back.
    ShaderGlobals::SetTexture("_VLightmapTex"_id, nullTex().Get());
}

void VolumetricLightmapRuntime::UnloadVlmTex()
{
    SharedAssets::Unload(std::exchange(vLightmapConfig, nullptr));
    vLightmapTexPath.clear();
    ReleaseVLightmap();
}

void VolumetricLightmapRuntime::SetVlmTexLightStrength(float strength)
{
    vLightmapStrength.x = strength;
    PublishStrength(vLightmapStrength);
}

void VolumetricLightmapRuntime::SetVlmTexShadowStrength(float strength)
{
    vLightmapStrength.y = strength;
    PublishStrength(vLightmapStrength);
}

void VLightmapConfig::Describe(TypeBuilder<VLightmapConfig>& t)
{
    t.Name("Draxen.VolumetricLightmap.VLightmapConfig").Base<DataAsset>();
    t.Saved("offset", &VLightmapConfig::offset);
    t.Saved("scale", &VLightmapConfig::scale);
    t.Saved("hdrScale", &VLightmapConfig::hdrScale);
    t.Saved("daytimeLightmap", &VLightmapConfig::daytimeLightmap);
    t.Saved("nighttimeShadow", &VLightmapConfig::nighttimeShadow);
}

void VolumetricLightmapRuntime::Describe(TypeBuilder<VolumetricLightmapRuntime>& t)
{
    t.Name("Draxen.VolumetricLightmap.VolumetricLightmapRuntime").Base<Component>();
}

static const Registered<VLightmapConfig, VolumetricLightmapRuntime> registered;

}
