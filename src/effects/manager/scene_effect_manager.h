#pragma once

#include "core/singleton_mono.h"
#include "host/object/no_case.h"

#include <map>

namespace Draxen::EffectLevel
{
class EffectLevelSetting;
}

namespace Draxen::Utility
{
class EffectFade;
}

namespace Draxen::Manager
{

/// An effect that belongs to a scene. Scripts fill it.
struct SceneEffectItemData : Shared {
    std::string key;  // one effect plays under each
    int targetSceneID = 0;
    std::string path;            // of the template
    Vector3 position, rotation;  // Euler angles in degrees

    void SetData(std::string_view newKey, int sceneID, std::string_view newPath);
    void SetTransform(Vector3 newPosition, Vector3 newRotation);

    static void Describe(TypeBuilder<SceneEffectItemData>& t);
};

/// Plays effects that end with their scene.
class SceneEffectManager : public Utility::TSingletonMono<SceneEffectManager>
{
public:
    int CurrentSceneID = -1;  // none plays for another one

    void OnSceneWillChange(int targetSceneID);
    int PlayEffect(const SceneEffectItemData* data);  // its id, or that of the one that plays under its key; -1 for none
    int StopEffect(int id);                           // it may fade away; -1 for an unknown one
    void StopAllEffects();
    void ShowMissing();  // effects that came before their template
    Ref<Transform> GetEffectTran(int id) const;

    void SetEffectLevel(int id, int targetLevelFromLua);
    void SetEffectLevel(int targetLevelFromLua);  // of all

    static void Describe(TypeBuilder<SceneEffectManager>& t);

protected:
    void OnResetInstance() override;

private:
    struct SceneEffectItem {
        std::string key, path;
        Vector3 position;
        Quaternion rotation;
        Ref<GameObject> effectObj;  // none where the template is missing
        Ref<EffectLevel::EffectLevelSetting> effectLevelSetting;
        Ref<Utility::EffectFade> effectFade;
    };
    struct PrefabItem {
        Ref<GameObject> prefab;
        int refCount = 0;
    };

    Ref<GameObject> GetPrefab(const std::string& path);
    void ReturnPrefab(const std::string& path);
    void Show(SceneEffectItem& item, const Ref<GameObject>& prefab);
    void Destroy(const SceneEffectItem& item);

    int effectIDGenerator = 1;
    std::map<int, SceneEffectItem> effectItems;  // by id, so the oldest comes first
    NoCaseMap<PrefabItem> prefabItems;
};

}
