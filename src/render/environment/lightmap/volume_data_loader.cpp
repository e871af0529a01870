/*
 * Keeps one file of baked lighting in a native system, whose functions are picked by kind. Create
 * has to supply the system before Load can fill it, and Relase gives it back. While the loader
 * isn't in use, sampling answers false, memory is 0 and the bounds are a default box.
 */
#include "render/environment/lightmap/volume_data_loader.h"

#include "render/environment/lightmap/volumetric_lightmap_native.h"
#include "render/environment/lightmap/volumetric_lightmap_runtime.h"

namespace Draxen::VolumetricLightmap
{

static const VolumetricLightmapNative::System& Native(VolumeDataLoader::Kind kind)
{
    return kind == VolumeDataLoader::Kind::Lightmap ? VolumetricLightmapNative::Lightmap : VolumetricLightmapNative::Shadowmap;
}

bool VolumeDataLoader::IsSwitchedOn() const
{
    return kind == Kind::Lightmap ? VolumetricLightmapRuntime::enableVlm() : VolumetricLightmapRuntime::enableVsm();
}

void VolumeDataLoader::Create()
{
    system = Native(kind).Create(VolumetricLightmapRuntime::LogError);
}

void VolumeDataLoader::Relase()
{
    if (system) Native(kind).Release(&system);
    // 0 stands for no system, so a second call releases nothing.
    system = 0;
}

bool VolumeDataLoader::Load(const std::string& file)
{
    if (file == dataFile_) return true;
    if (!IsSwitchedOn()) return false;
    dataFile_ = file;
    if (!system) return false;
    // The old data goes before the new is read; an empty name therefore just unloads, and counts
    // as success.
    Native(kind).UnloadData(system);
    if (file.empty()) return true;

    const std::string path = VolumetricLightmapRuntime::GetDataPath(file, kind == Kind::Lightmap ? "vlm" : "vsm");
    return !path.empty() && Native(kind).LoadData(system, path.c_str());
}

void VolumeDataLoader::Unload()
{
    // Forgetting the name lets the same file be loaded again, which Load would otherwise skip as
    // already current.
    dataFile_.clear();
    if (system) Native(kind).UnloadData(system);
}

void VolumeDataLoader::UpdateStream(Vector3 pos) const
{
    if (IsInUse()) Native(kind).UpdateStream(system, pos, STREAM_LOAD_RADIUS, STREAM_UNLOAD_RADIUS);
}

bool VolumeDataLoader::SampleSH(Vector3 pos, VolumetricLightmapSH& sh) const
{
    // The native side writes plain floats straight into `sh`, so its layout has to match what that
    // function writes.
    return IsInUse() && VolumetricLightmapNative::SampleVolumetricLightmap(system, pos, reinterpret_cast<float*>(&sh));
}

bool VolumeDataLoader::SampleShadow(Vector3 pos) const
{
    return IsInUse() && VolumetricLightmapNative::SampleVolumetricShadowmap(system, pos);
}

int VolumeDataLoader::GetMemory() const
{
    return IsInUse() ? Native(kind).GetMemory(system) : 0;
}

Bounds VolumeDataLoader::GetBounds() const
{
    Bounds bounds;
    if (IsInUse()) Native(kind).GetBounds(system, &bounds);
    return bounds;
}

void VolumeDataLoader::GetStreamBounds(void (*callback)(Bounds)) const
{
    if (IsInUse()) Native(kind).GetStreamBounds(system, callback);
}

}
