/*
 * Holds the settings for grounding feet and finds what they refer to: bones by name, the asset of
 * a physique by its id, and the frames on which rays are cast. The Describe methods tie members to
 * their saved names, and the registration at the end covers the nested leg type as well as the
 * assets. IKSettingData stands apart as the list of physiques that are grounded at all.
 */
#include "character/animation/ik/foot_ik_data.h"

#include "core/text.h"
#include "host/object/describe.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"

#include <algorithm>

namespace Draxen::IK
{

Ref<Transform> FindBone(const Transform& root, std::string_view name)
{
    // A bone may be left unnamed in the data, so an empty name gives null without a search.
    if (name.empty()) return nullptr;
    return root.Indexed(name);
}

std::string FootIKData::PathOf(int physiqueId)
{
    // Physique 12 gives Adapter/Prefabs/FootIK/FootIKData_12.asset. Mounts use the same pattern
    // with their model id.
    return Format("{0}{1}.asset", IKConst::FOOT_DATA_PATH, physiqueId);
}

bool FootIKData::IsCastFrame() const
{
    // The test for 0 comes first, since a remainder by 0 is undefined. A rate of 5 is met on
    // frames 0, 5 and 10; the frame count is global, so characters with the same rate share their
    // cast frames.
    return rayCastUpdateRate != 0 && Time::frameCount % rayCastUpdateRate == 0;
}

bool IKSettingData::IsOpen(int physiqueId) const
{
    // A linear search; an empty list opens nobody.
    return std::ranges::find(footIKOpenList, physiqueId) != footIKOpenList.end();
}

void FootIKData::LegData::Describe(TypeBuilder<LegData>& t)
{
    // Each string names the field in saved data, so a renamed member must keep its old string for
    // existing assets to load.
    t.Name("Draxen.IK.FootIKData.LegData");
    t.Saved<Access::None>("positionWeight", &LegData::positionWeight);
    t.Saved<Access::None>("rotationWeight", &LegData::rotationWeight);
    t.Saved<Access::None>("isActivToe", &LegData::isActivToe);
    t.Saved<Access::None>("footOffset", &LegData::footOffset);
    t.Saved<Access::None>("heelOffset", &LegData::heelOffset);
    t.Saved<Access::None>("swivelOffset", &LegData::swivelOffset);
    t.Saved<Access::None>("thigh", &LegData::thigh);
    t.Saved<Access::None>("calf", &LegData::calf);
    t.Saved<Access::None>("foot", &LegData::foot);
    t.Saved<Access::None>("toe", &LegData::toe);
}

void FootIKData::Describe(TypeBuilder<FootIKData>& t)
{
    t.Name("Draxen.IK.FootIKData").Base<DataAsset>();
    t.Saved<Access::None>("legs", &FootIKData::legs);
    t.Saved<Access::None>("isEnableDebug", &FootIKData::isEnableDebug);
    t.Saved<Access::None>("isEnable", &FootIKData::isEnable);
    t.Saved<Access::None>("isRayCastEveryFrame", &FootIKData::isRayCastEveryFrame);
    t.Saved<Access::None>("pelvis", &FootIKData::pelvis);
    t.Saved<Access::None>("layers", &FootIKData::layers);
    t.Saved<Access::None>("heightOffset", &FootIKData::heightOffset);
    t.Saved<Access::None>("lerpSpeed", &FootIKData::lerpSpeed);
    t.Saved<Access::None>("maxStep", &FootIKData::maxStep);
    t.Saved<Access::None>("footSpeed", &FootIKData::footSpeed);
    t.Saved<Access::None>("footRotationWeight", &FootIKData::footRotationWeight);
    t.Saved<Access::None>("footRotationSpeed", &FootIKData::footRotationSpeed);
    t.Saved<Access::None>("maxFootRotationAngle", &FootIKData::maxFootRotationAngle);
    t.Saved<Access::None>("pelvisSpeed", &FootIKData::pelvisSpeed);
    t.Saved<Access::None>("raycastSmallYDiffThreaHold", &FootIKData::raycastSmallYDiffThreaHold);
    t.Saved<Access::None>("raycastLargeYDiffThreaHold", &FootIKData::raycastLargeYDiffThreaHold);
    t.Saved<Access::None>("rayCastUpdateRate", &FootIKData::rayCastUpdateRate);
    t.Saved<Access::None>("bendUpdateMode", &FootIKData::bendUpdateMode);
    t.Saved<Access::None>("animationFilers", &FootIKData::animationFilers);
}

void QuadFootIKData::Describe(TypeBuilder<QuadFootIKData>& t)
{
    // The base brings in the fields of FootIKData, so only the additions for mounts are listed.
    t.Name("Draxen.IK.QuadFootIKData").Base<FootIKData>();
    t.Saved<Access::None>("isEnableLeg", &QuadFootIKData::isEnableLeg);
    t.Saved<Access::None>("lastSpineBone", &QuadFootIKData::lastSpineBone);
    t.Saved<Access::None>("head", &QuadFootIKData::head);
    t.Saved<Access::None>("waterLayers", &QuadFootIKData::waterLayers);
    t.Saved<Access::None>("lowerRootRotationRange", &QuadFootIKData::lowerRootRotationRange);
    t.Saved<Access::None>("minRootRotation", &QuadFootIKData::minRootRotation);
    t.Saved<Access::None>("maxRootRotation", &QuadFootIKData::maxRootRotation);
    t.Saved<Access::None>("rootRotationSpeed", &QuadFootIKData::rootRotationSpeed);
    t.Saved<Access::None>("foreBackRootDistanceThresHold", &QuadFootIKData::foreBackRootDistanceThresHold);
}

void IKSettingData::Describe(TypeBuilder<IKSettingData>& t)
{
    t.Name("Draxen.IK.IKSettingData").Base<DataAsset>();
    t.Saved<Access::None>("footIKOpenList", &IKSettingData::footIKOpenList);
}

static const Registered<FootIKData::LegData, FootIKData, QuadFootIKData, IKSettingData> registered;

}
