/*
 * Ties the saved names of the crowd settings to their members, type by type. AnimationSceneData is
 * the asset that the manager loads; its scenes hold the entries for each kind of placed object,
 * and these hold the turning and floating settings. The code here only declares fields and runs no
 * logic on their values.
 */
#include "character/instancing/animation_scene_data.h"

#include "host/object/describe.h"

namespace Draxen::AnimationInstancing
{

void RotateControlData::Describe(TypeBuilder<RotateControlData>& t)
{
    t.Name("Draxen.AnimationInstancing.RotateControlData");
    t.Saved<Access::None>("rotateType", &RotateControlData::rotateType);
    t.Saved<Access::None>("rotateSpeed", &RotateControlData::rotateSpeed);
}

// Position and rotation each have their own offset, frequency and random parts, so the two can
// float out of step.
void FloatingControlData::Describe(TypeBuilder<FloatingControlData>& t)
{
    t.Name("Draxen.AnimationInstancing.FloatingControlData");
    t.Saved<Access::None>("floatType", &FloatingControlData::floatType);
    t.Saved<Access::None>("positionOffset", &FloatingControlData::positionOffset);
    t.Saved<Access::None>("posBeginRandom", &FloatingControlData::posBeginRandom);
    t.Saved<Access::None>("rotationOffset", &FloatingControlData::rotationOffset);
    t.Saved<Access::None>("rotBeginRandom", &FloatingControlData::rotBeginRandom);
    t.Saved<Access::None>("posFrequency", &FloatingControlData::posFrequency);
    t.Saved<Access::None>("posFreRandom", &FloatingControlData::posFreRandom);
    t.Saved<Access::None>("rotFrequency", &FloatingControlData::rotFrequency);
    t.Saved<Access::None>("rotFreRandom", &FloatingControlData::rotFreRandom);
}

// The manager sizes instance arrays by totalCount and finds an entry by prefabName; PlayAnimation
// takes its speed from playSpeed.
void prefabInstancingData::Describe(TypeBuilder<prefabInstancingData>& t)
{
    t.Name("Draxen.AnimationInstancing.prefabInstancingData");
    t.Saved<Access::None>("prefabName", &prefabInstancingData::prefabName);
    t.Saved<Access::None>("isUsingInstancing", &prefabInstancingData::isUsingInstancing);
    t.Saved<Access::None>("animPath", &prefabInstancingData::animPath);
    t.Saved<Access::None>("totalCount", &prefabInstancingData::totalCount);
    t.Saved<Access::None>("playSpeed", &prefabInstancingData::playSpeed);
    t.Saved<Access::None>("rotateControlData", &prefabInstancingData::rotateControlData);
    t.Saved<Access::None>("floatControlData", &prefabInstancingData::floatControlData);
}

// An entry is found only if sceneName equals the resource manager's scene name, which is also part
// of the capacity key.
void SceneData::Describe(TypeBuilder<SceneData>& t)
{
    t.Name("Draxen.AnimationInstancing.SceneData");
    t.Saved<Access::None>("sceneName", &SceneData::sceneName);
    t.Saved<Access::None>("prefabInstancingArray", &SceneData::prefabInstancingArray);
}

// The only type here with a base: it is loaded as an asset, and the others are values inside it.
void AnimationSceneData::Describe(TypeBuilder<AnimationSceneData>& t)
{
    t.Name("Draxen.AnimationInstancing.AnimationSceneData").Base<DataAsset>();
    t.Saved<Access::None>("isUsingAnimInstancing", &AnimationSceneData::isUsingAnimInstancing);
    t.Saved<Access::None>("sizeArray", &AnimationSceneData::sizeArray);
}

static const Registered<RotateControlData, FloatingControlData, prefabInstancingData, SceneData, AnimationSceneData> registered;

}
