#pragma once

#include "app/base_manager.h"
#include "world/streaming/i_visible.h"

#include <unordered_map>

namespace Draxen
{

/// Shows and hides objects by the visibility that was baked for the place where this component stands. The data is the native
/// library's business. Without a runtime everything is visible.
///
/// A visibility id is pack id * 10000 + object index; a negative one has no data.
class VisibilityRuntime : public DZ::Core::DZBehaviour
{
public:
    static constexpr int IdsPerPack = 10000, NoVisibilityId = -1;

    static Ref<VisibilityRuntime> instance() { return instance_; }  // the last one that started

    // The registry outlives scenes and runtimes. A target is replaced or unregistered before it ends.
    static void RegisterVisibilityObject(int visibilityId);
    static void UnregisterVisibilityObject(int visibilityId) { infos.erase(visibilityId); }
    static void RegisterTarget(int visibilityId, JobStream::IVisible* assetLod);  // shows or hides it at once
    static void UnregisterTarget(int visibilityId) { RegisterTarget(visibilityId, nullptr); }

    static bool QueryVisibility(int visibilityId);
    static bool QueryVisibility(int packId, int objectId);

    static bool LoadVisibilityData(std::string_view file);  // "visibility/<file>.pvd" of the extra files
    static void UnloadVisibilityData();
    int GetVisibilityDataMemory() const;  // bytes

    static void SetDetailProfilerEnabled(bool isOn);

    // Called by the library. A pack or object of -1 stands for all.
    static void OnVisibilityChanged(int packId, int objectId, int visibility);
    static void LogInfo(const char* msg);
    static void LogError(const char* msg);

    static void Describe(TypeBuilder<VisibilityRuntime>& t);

protected:
    void Start() override;
    void OnEnable() override;
    void OnDisable() override;
    void LateUpdate() override;
    void OnDestroy() override;

private:
    static intptr_t CurrentSystem() { return instance_ ? instance_->sys : 0; }

    static inline Ref<VisibilityRuntime> instance_;
    static inline std::unordered_map<int, JobStream::IVisible*> infos;  // by visibility id; null without a target

    intptr_t sys = 0;
};

/// Names the visibility data of its scene.
class VisibilityData : public DZ::Core::DZBehaviour
{
public:
    std::string dataPath;

    static Ref<VisibilityData> instance() { return instance_; }

    static void Describe(TypeBuilder<VisibilityData>& t);

protected:
    void Start() override;
    void OnDestroy() override;

private:
    static inline Ref<VisibilityData> instance_;
};

/// Carries the baked id of its object.
class VisibilityObject : public DZ::Core::DZBehaviour
{
public:
    int visibilityId = 0;

    static void Describe(TypeBuilder<VisibilityObject>& t);
};

}
