#pragma once

#include "character/model/tasks/prefab_load_task.h"
#include "entities/lod_types.h"

#include <vector>

namespace Draxen::Game
{

/// Borrows the source instance of one body part, from which its skinned mesh is cloned.
class AvatarPartModelLoadTask : public PrefabLoadTask
{
public:
    /// Without that variant of the part, `lodType` chooses the plain one.
    AvatarPartModelLoadTask(bool sync, std::string_view key, int physiqueId, int modelId, std::string_view effect,
                            LODType lodType);

    void Destroy() override;

    const std::string key, effect;
    const int physiqueId, modelId;
    unsigned removalsBefore = 0;  // how often the loader's part had been removed when this was requested

    // What binding changed on the clone. Bones that it carries itself are given back to it.
    Ref<SkinnedMeshRenderer> skm;
    bool rootBoneChanged = false, bonesChanged = false;
};

/// Clones a part's skinned mesh and its cloth simulation objects from the source instance.
class CreatePartModelTask : public ITaskBody
{
public:
    CreatePartModelTask(Held<AvatarPartModelLoadTask> ownerTask, Ref<Transform> parent) : ownerTask(ownerTask), parent(parent) {}

    bool TrySkipRoutine() override;
    host::Routine Routine() override;
    void Destroy() override;  // with the load task, and the clone unless it was taken

    const Held<AvatarPartModelLoadTask> ownerTask;
    Ref<GameObject> instanceObj;
    std::vector<Ref<GameObject>> clothSimObjs;  // below it

private:
    using OnCloned = void (CreatePartModelTask::*)(Ref<GameObject>);

    void Clone(const Ref<GameObject>& source, Transform* under, OnCloned onCloned);
    void OnInstantiated(Ref<GameObject> instance);
    void OnSimObjInstantiated(Ref<GameObject> instance);

    const Ref<Transform> parent;
    std::vector<int> cloneTaskIds;
    int pendingClones = 0;
};

}
