#pragma once

#include "character/animation/ik/animated_value.h"
#include "entities/names.h"
#include "host/maths/values.h"
#include "host/object/data_asset.h"

namespace Draxen::Dancer
{

/// How far the hanging bones of one physique sit from where the clips put them.
struct DanceRibbonPhysiqueData {
    int physiqueID = 0;
    std::vector<std::string> ribbonOffsetNameArray;
    std::vector<Vector3> ribbonOffsetPosArray;  // one for each name, in the space of the bone's parent

    static void Describe(TypeBuilder<DanceRibbonPhysiqueData>& t);
};

/// A bone that turns with another one, whatever the clip says.
struct ConnectRibbonData {
    std::string referenceName, targetName;

    static void Describe(TypeBuilder<ConnectRibbonData>& t);
};

class DanceRibbonData : public DataAsset
{
public:
    int referencePhysiqueId = 0;  // the clips were made for it
    std::vector<DanceRibbonPhysiqueData> ribbonPhysiqueDataArray;
    std::vector<ConnectRibbonData> connectRibbonDataArray;

    static void Describe(TypeBuilder<DanceRibbonData>& t);
};

/// Fits the ribbons of a dancing model to its physique, after each pass of its animation.
class DanceRibbonOffsetController : public Shared
{
public:
    void InitDanceRibbonOffset(int physiqueId, const Game::SkeletonView& skeletonView);
    void LateUpdate();
    void PutBack();  // clips needn't move these bones
    void Destroy();

private:
    struct Ribbon {
        Ref<Transform> bone;
        Vector3 offset;
        Game::AnimatedValue<Vector3> position;
    };
    struct PairConnectTran {
        Ref<Transform> referenceTran, targetTran;
        Quaternion offsetRotation;
        Game::AnimatedValue<Quaternion> rotation;
    };

    Ref<DanceRibbonData> ribbonData;
    std::vector<Ribbon> ribbons;
    std::vector<PairConnectTran> connectTrans;
};

}
