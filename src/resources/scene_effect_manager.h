#pragma once

#include "core/singleton.h"
#include "host/object/values.h"

#include <string>

namespace Draxen::Manager
{

/// An effect that belongs to a scene. Scripts fill it.
struct SceneEffectItemData : Shared {
    std::string key;  // one effect plays under each
    int targetSceneID = 0;
    std::string path;
    Vector3 position, rotation;  // Euler angles in degrees

    void SetData(std::string_view newKey, int sceneID, std::string_view newPath);
    void SetTransform(Vector3 newPosition, Vector3 newRotation);

    static void Describe(TypeBuilder<SceneEffectItemData>& t);
};

/// Plays effects that end with their scene. None can be loaded yet.
class SceneEffectManager : public Utility::TSingleton<SceneEffectManager>
{
public:
    int CurrentSceneID = -1;

    void OnSceneWillChange(int targetSceneID) { CurrentSceneID = targetSceneID; }
    int PlayEffect(const SceneEffectItemData* data) { return -1; }
    int StopEffect(int id) { return -1; }
    Transform* GetEffectTran(int id) { return nullptr; }
};

}
