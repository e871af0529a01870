/*
 * Fills the data of a scene effect and describes its class to the type system. The description has
 * a constructor and the two setters but none of the fields, so it offers SetData and SetTransform
 * as the way to fill them.
 */
#include "resources/scene_effect_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void SceneEffectItemData::SetData(std::string_view newKey, int sceneID, std::string_view newPath)
{
    key = newKey, targetSceneID = sceneID, path = newPath;
}

void SceneEffectItemData::SetTransform(Vector3 newPosition, Vector3 newRotation)
{
    position = newPosition, rotation = newRotation;
}

void SceneEffectItemData::Describe(TypeBuilder<SceneEffectItemData>& t)
{
    t.Name("Draxen.Manager.SceneEffectItemData").Base<Shared>();
    t.Constructor<>();
    t.Method("SetData", &SceneEffectItemData::SetData);
    t.Method("SetTransform", &SceneEffectItemData::SetTransform);
}

static const Registered<SceneEffectItemData> registered;

}
