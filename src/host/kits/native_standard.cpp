/*
 * Defines the native libraries that the client finds on this device. The visibility functions
 * really work: they load a list of hidden objects and report changes through the client's
 * callback. The light volumes only keep the size of their file and answer that they have no
 * samples. Client and library share objects through integer handles, and
 * NativeLibraries::DefineStandard puts it all together, with the picture functions of the video
 * and recorder peers.
 */
#include "host/kits/native_libraries.h"
#include "host/kits/recorder_peer.h"
#include "host/kits/video_peer.h"
#include "host/maths/values.h"

#include <filesystem>
#include <fstream>
#include <set>

namespace host
{

namespace
{

using Handle = intptr_t;
using TextCallback = void (*)(const char*);

/// Precomputed visibility. Each line of a data file has a pack and the number of an object in it that can't be seen from
/// anywhere.
struct VisibilitySystem {
    using Changed = void (*)(int pack, int object, int isVisible);
    Changed changed = nullptr;
    // As a set, it reports a pair once even if the file lists it twice.
    std::set<std::pair<int, int>> hidden;
    bool isActive = false;

    void Report(bool areVisible) const
    {
        // The callback runs during this walk over the set, so it must not load or unload data.
        for (const auto& [pack, object] : hidden) {
            if (changed) changed(pack, object, areVisible);
        }
    }
    void SetActive(bool active)
    {
        // Activating reports the listed objects as not visible, deactivating as visible again.
        // Repeating the current value reports nothing.
        if (active != isActive) Report(!active);
        isActive = active;
    }
    bool Unload()
    {
        // The client must show the objects again before the list that names them is gone. The
        // system stays active, so a later Load hides its objects at once.
        if (isActive) Report(true);
        const bool hadData = !hidden.empty();
        hidden.clear();
        return hadData;
    }
    bool Load(const char* path)
    {
        // The old data goes first, so a path that can't be read leaves the system empty.
        Unload();
        std::ifstream file(path);
        if (!file) return false;
        // Reading stops at the first thing that isn't a number. The lines "3 17" and "3 18" hide
        // objects 17 and 18 of pack 3.
        for (int pack, object; file >> pack >> object;) hidden.emplace(pack, object);
        if (isActive) Report(false);
        return true;
    }
};

void DefineVisibility()
{
    // One callback for all systems, null until SetLogCallback is called.
    const auto logError = std::make_shared<TextCallback>(nullptr);
    // A handle is the object's address, so it is valid only from its creation until it is
    // destroyed.
    const auto system = [](Handle handle) { return reinterpret_cast<VisibilitySystem*>(handle); };
    // Unused parameters still belong to the signature, which NativeLibrary::Find compares with the
    // client's.
    NativeLibraries::Define("Visibility")
        .Function("CreateVisibilitySystem", [] { return reinterpret_cast<Handle>(new VisibilitySystem); })
        .Function("DestroyVisibilitySystem", [=](Handle handle) { delete system(handle); })
        .Function("SetLogCallback", [=](TextCallback, TextCallback onError) { *logError = onError; })
        .Function("SetVisibilityChanged",
                  [=](Handle handle, VisibilitySystem::Changed changed) { system(handle)->changed = changed; })
        .Function("SetVisibilityActive", [=](Handle handle, bool active) { system(handle)->SetActive(active); })
        .Function("UpdatePosition", [](Handle, Vector3) { return true; })
        .Function("QueryVisibility",
                  [=](Handle handle, int pack, int object) {
                      // The position plays no part: an object is hidden only while the system is
                      // active and lists it.
                      return !system(handle)->isActive || !system(handle)->hidden.contains({pack, object});
                  })
        .Function("SetVisibilityTempFilePath", [](Handle, const char*) {})
        .Function("LoadVisibilityData",
                  [=](Handle handle, const char* path) {
                      if (system(handle)->Load(path)) return true;
                      if (*logError) (*logError)((std::string("can't read ") + path).c_str());
                      return false;
                  })
        .Function("UnloadVisibilityData", [=](Handle handle) { return system(handle)->Unload(); })
        .Function("GetVisibilityDataMemory",
                  [=](Handle handle) { return static_cast<int>(system(handle)->hidden.size() * sizeof(std::pair<int, int>)); })
        .Function("SetProfilerSampleFunc", [](TextCallback, void (*)()) {});
}

/// The light or shadow of a whole scene, stored in a volume. This device loads the file, but has no samples of it.
struct LightVolume {
    TextCallback onError;
    int bytes = 0;

    bool Load(const char* path)
    {
        std::error_code error;
        const uintmax_t size = std::filesystem::file_size(path, error);
        // Only the size is taken, as the answer for the memory in use. After a failure it is 0.
        bytes = error ? 0 : static_cast<int>(std::min<uintmax_t>(size, INT32_MAX));
        if (error && onError) onError((std::string(path) + ": " + error.message()).c_str());
        return !error;
    }
};

// Both kinds go into one library under names built from the kind: "VolumetricShadowmap" gives
// "LoadVolumetricShadowmapData". Releasing sets the client's handle to 0, so a second release
// deletes a null pointer, which does nothing.
void DefineLightVolume(const std::string& kind)
{
    const auto volume = [](Handle handle) { return reinterpret_cast<LightVolume*>(handle); };
    NativeLibraries::Define("VolumetricLightmap")
        .Function("Create" + kind, [](TextCallback onError) { return reinterpret_cast<Handle>(new LightVolume{onError}); })
        .Function("Release" + kind, [=](Handle* handle) { delete volume(std::exchange(*handle, 0)); })
        .Function("Load" + kind + "Data", [=](Handle handle, const char* path) { return volume(handle)->Load(path); })
        .Function("Unload" + kind + "Data", [=](Handle handle) { volume(handle)->bytes = 0; })
        .Function("Update" + kind + "Stream", [](Handle, Vector3, float, float) { return true; })
        .Function("Get" + kind + "Memory", [=](Handle handle) { return volume(handle)->bytes; })
        .Function("Get" + kind + "Bounds", [](Handle, Bounds*) { return false; })
        .Function("Get" + kind + "StreamBounds", [](Handle, void (*)(Bounds)) { return 0; })
        .Function("Load" + kind + "AllBricks", [](Handle) { return false; })
        .Function("Write" + kind + "DataToFile", [](Handle, const char*) { return false; });
}

}

void NativeLibraries::DefineStandard()
{
    DefineVisibility();
    DefineLightVolume("VolumetricLightmap");
    DefineLightVolume("VolumetricShadowmap");
    // Define returns the library that the two calls above have filled, so these functions join it.
    Define("VolumetricLightmap")
        .Function("SampleVolumetricLightmap", [](Handle, Vector3, float*) { return false; })  // 27 numbers
        .Function("TrimVolumetricLightmapStream", [](Handle, int (*)(Bounds, int)) { return 0; })
        .Function("SampleVolumetricShadowmap", [](Handle, Vector3) { return false; })
        .Function("GetVolumetricShadowmapLightDir", [](Handle, Vector3*) { return false; });
    VideoPeer::DefinePictures();
    RecorderPeer::DefinePictures();
    // Libraries that have no effect on this device: their calls are only recorded.
    for (const char* name : {"RichTap", "GreywrenMediaRender", "ScreenShot", "videobuffer"}) Define(name).AcceptAll();
}

}
