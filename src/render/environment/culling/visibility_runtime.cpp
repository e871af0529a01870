/*
 * Links scene components to a native visibility library through one system handle. The runtime
 * component sends its position in each late update, and the library reports changes through a
 * static callback, which turns pack and object into one id and looks up the target in a registry
 * shared by all runtimes. The data component names the file to load. Either component may start
 * first: whichever comes second finds the other and triggers the load. Whatever cannot be asked,
 * for want of a system or a valid id, counts as visible.
 */
#include "render/environment/culling/visibility_runtime.h"

#include "app/app_facade.h"
#include "core/game_log.h"
#include "host/device/host_paths.h"
#include "host/kits/native_libraries.h"
#include "host/object/describe.h"
#include "host/scene/transform.h"
#include "resources/resources_manager.h"

namespace Draxen
{

namespace
{

/// The entry points of the native library.
struct VisibilityKestal {
    using Handle = intptr_t;
    using LogCallback = void (*)(const char* msg);
    using VisibilityChanged = void (*)(int key, int index, int visibility);
    using BeginSampleFunc = void (*)(const char* name);
    using EndSampleFunc = void (*)();

    static constexpr char Library[] = "Visibility";

    static constexpr NativeFunction<Handle()> CreateVisibilitySystem{Library, "CreateVisibilitySystem"};
    static constexpr NativeFunction<void(Handle)> DestroyVisibilitySystem{Library, "DestroyVisibilitySystem"};
    static constexpr NativeFunction<void(LogCallback, LogCallback)> SetLogCallback{Library, "SetLogCallback"};
    static constexpr NativeFunction<void(Handle, VisibilityChanged)> SetVisibilityChanged{Library, "SetVisibilityChanged"};
    static constexpr NativeFunction<void(Handle, bool)> SetVisibilityActive{Library, "SetVisibilityActive"};
    static constexpr NativeFunction<bool(Handle, Vector3)> UpdatePosition{Library, "UpdatePosition"};
    static constexpr NativeFunction<bool(Handle, int, int)> QueryVisibility{Library, "QueryVisibility"};
    static constexpr NativeFunction<void(Handle, const char*)> SetVisibilityTempFilePath{Library, "SetVisibilityTempFilePath"};
    static constexpr NativeFunction<bool(Handle, const char*)> LoadVisibilityData{Library, "LoadVisibilityData"};
    static constexpr NativeFunction<bool(Handle)> UnloadVisibilityData{Library, "UnloadVisibilityData"};
    static constexpr NativeFunction<int(Handle)> GetVisibilityDataMemory{Library, "GetVisibilityDataMemory"};
    static constexpr NativeFunction<void(BeginSampleFunc, EndSampleFunc)> SetProfilerSampleFunc{Library, "SetProfilerSampleFunc"};
};

// The library's marks for a profiler. An engine that has one forwards them to it.
void BeginSample(const char*) {}
void EndSample() {}

}

void VisibilityRuntime::Start()
{
    if (instance_ && GameLog::DevErrorEnabled())
        GameLog::LogDevError("Visibility", "Please make sure there is only one VisibilityRuntime");
    // Must come before the load below, which finds its system through `instance_`. Static queries
    // and loads go to this runtime from here on.
    instance_ = this;
    sys = VisibilityKestal::CreateVisibilitySystem();
    // The log callbacks take no handle, so they are set even when no system could be created.
    VisibilityKestal::SetLogCallback(nullptr, LogError);
    if (!sys) return;
    // Set before activation and loading, so that a change reported during either already reaches
    // the targets.
    VisibilityKestal::SetVisibilityChanged(sys, OnVisibilityChanged);
    // An `OnEnable` that ran before this found `sys` at 0 and did nothing, so its activation is
    // made up for here.
    if (IsActiveAndEnabled()) VisibilityKestal::SetVisibilityActive(sys, true);
    if (const auto data = VisibilityData::instance()) LoadVisibilityData(data->dataPath);
}

void VisibilityRuntime::OnEnable()
{
    if (sys) VisibilityKestal::SetVisibilityActive(sys, true);
}

void VisibilityRuntime::OnDisable()
{
    if (!sys) return;
    VisibilityKestal::SetVisibilityActive(sys, false);
    VisibilityKestal::UpdatePosition(sys, Vector3::Zero);
}

void VisibilityRuntime::LateUpdate()
{
    if (sys) VisibilityKestal::UpdatePosition(sys, transform().position());
}

void VisibilityRuntime::OnDestroy()
{
    // The handle is zeroed before the library call begins. A query made from a callback during the
    // destruction then finds no system and answers visible, instead of using a handle that is
    // being destroyed.
    if (sys) VisibilityKestal::DestroyVisibilitySystem(std::exchange(sys, 0));
    DZBehaviour::OnDestroy();
}

void VisibilityRuntime::RegisterVisibilityObject(int visibilityId)
{
    // Registering an id again drops its target until `RegisterTarget` names a new one.
    if (visibilityId != NoVisibilityId) infos[visibilityId] = nullptr;
}

void VisibilityRuntime::RegisterTarget(int visibilityId, JobStream::IVisible* assetLod)
{
    // Looks up without inserting, so a target for an id that was not registered is ignored. A null
    // target keeps the entry, which can take another one later.
    const auto info = infos.find(visibilityId);
    if (info == infos.end()) return;
    info->second = assetLod;
    // The callback tells of changes only, so a new target is given the present state here.
    if (assetLod) assetLod->SetVisible(QueryVisibility(visibilityId));
}

bool VisibilityRuntime::QueryVisibility(int visibilityId)
{
    // Id 30025 splits into pack 3 and object 25.
    return visibilityId < 0 || QueryVisibility(visibilityId / IdsPerPack, visibilityId % IdsPerPack);
}

bool VisibilityRuntime::QueryVisibility(int packId, int objectId)
{
    const intptr_t system = CurrentSystem();
    // The order matters: the library is reached only with a live system and two indices that are
    // not negative.
    return packId < 0 || objectId < 0 || !system || VisibilityKestal::QueryVisibility(system, packId, objectId);
}

void VisibilityRuntime::OnVisibilityChanged(int packId, int objectId, int visibility)
{
    // A pack of -1 reaches every target. Pack 3 with object -1 reaches ids 30000 to 39999, since
    // each of them divides to 3. `SetVisible` must not register or unregister ids meanwhile, as
    // that can invalidate the iteration.
    if (packId == -1 || objectId == -1) {
        for (const auto [id, assetLod] : infos) {
            if (assetLod && (packId == -1 || id / IdsPerPack == packId)) assetLod->SetVisible(visibility != 0);
        }
        return;
    }
    // Computed in 64 bits because the library chooses the numbers: pack 300000 gives 3000000000,
    // which no int holds. Such an id is treated as not registered rather than wrapping onto
    // another object's.
    const int64_t id = int64_t{packId} * IdsPerPack + objectId;
    const auto info = std::in_range<int>(id) ? infos.find(static_cast<int>(id)) : infos.end();
    if (info != infos.end() && info->second) info->second->SetVisible(visibility != 0);
}

bool VisibilityRuntime::LoadVisibilityData(std::string_view file)
{
    const intptr_t system = CurrentSystem();
    if (!system) return false;
    const std::string fileName = Format("{0}.pvd", file);
    // Checked before the name goes into a path, because both the asset path and the cache file are
    // built from it.
    if (!HostPaths::StaysBelow(fileName)) {
        GameLog::Error("[Visibility] the data file {0} lies outside its folder", fileName);
        return false;
    }
    const std::string assetPath = "visibility/" + fileName;
    if (const auto& resources = AppFacade::resManager; resources && resources->IsGamePlayResCollectEnable)
        resources->CollectGamePlayRes(assetPath);
    std::string loadPath;
    Manager::ResourcesManager::GetAssetsExtraFilePath(assetPath, loadPath);
    // The library gets its temporary path before the load starts. For the file "city" it ends in
    // "city.pvd.uz", while the data itself comes from "visibility/city.pvd".
    VisibilityKestal::SetVisibilityTempFilePath(system, Format("{0}/{1}.uz", HostPaths::temporaryCachePath(), fileName).c_str());
    return VisibilityKestal::LoadVisibilityData(system, loadPath.c_str());
}

void VisibilityRuntime::UnloadVisibilityData()
{
    if (const intptr_t system = CurrentSystem()) VisibilityKestal::UnloadVisibilityData(system);
}

int VisibilityRuntime::GetVisibilityDataMemory() const
{
    // Asks this component's own system, whereas the static methods ask that of the current
    // runtime.
    return sys ? VisibilityKestal::GetVisibilityDataMemory(sys) : 0;
}

void VisibilityRuntime::SetDetailProfilerEnabled(bool isOn)
{
    VisibilityKestal::SetProfilerSampleFunc(isOn ? BeginSample : nullptr, isOn ? EndSample : nullptr);
}

void VisibilityRuntime::LogInfo(const char* msg)
{
    if (GameLog::DebugEnabled()) GameLog::Log("[Visibility]", msg);
}

void VisibilityRuntime::LogError(const char* msg)
{
    if (GameLog::DevErrorEnabled()) GameLog::LogDevError("[Visibility]", msg);
}

void VisibilityData::Start()
{
    // A previous scene's component may not have been destroyed yet. Its data is unloaded first,
    // and its later `OnDestroy` sees that it is no longer the instance and leaves the new data
    // alone.
    if (std::exchange(instance_, this)) VisibilityRuntime::UnloadVisibilityData();
    VisibilityRuntime::LoadVisibilityData(dataPath);
}

void VisibilityData::OnDestroy()
{
    if (instance_.Get() == this) {  // the next scene's may be there already
        VisibilityRuntime::UnloadVisibilityData();
        instance_ = nullptr;
    }
    DZBehaviour::OnDestroy();
}

void VisibilityRuntime::Describe(TypeBuilder<VisibilityRuntime>& t)
{
    t.Name("VisibilityRuntime").Base<DZBehaviour>();
}

void VisibilityData::Describe(TypeBuilder<VisibilityData>& t)
{
    t.Name("VisibilityData").Base<DZBehaviour>();
    t.Saved("dataPath", &VisibilityData::dataPath);
}

void VisibilityObject::Describe(TypeBuilder<VisibilityObject>& t)
{
    t.Name("VisibilityObject").Base<DZBehaviour>();
    t.Saved("visibilityId", &VisibilityObject::visibilityId);
}

static const Registered<VisibilityRuntime, VisibilityData, VisibilityObject> registered;

}
