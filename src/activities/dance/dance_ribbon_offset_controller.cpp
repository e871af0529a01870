/*
 * Corrects ribbon bones after the animation has posed them: some are shifted by an offset for the
 * physique, others keep a fixed turn to a partner bone. InitDanceRibbonOffset collects the bones,
 * LateUpdate corrects them and PutBack returns them to the animated pose. Each entry keeps both
 * the animated and the corrected value, which tells a fresh pose from the controller's own result.
 */
#include "activities/dance/dance_ribbon_offset_controller.h"

#include "app/const/res_const.h"
#include "character/model/skeleton_view.h"
#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/scene/transform.h"
#include "render/shared_assets.h"

namespace Draxen::Dancer
{

void DanceRibbonOffsetController::InitDanceRibbonOffset(int physiqueId, const Game::SkeletonView& skeletonView)
{
    // Drops the bones of an earlier model, so this may be called again.
    Destroy();
    ribbonData = SharedAssets::Load<DanceRibbonData>(ResCharConst::DANCE_RIBBON_OFFSET);
    // For the reference physique both lists stay empty, the connected pairs included.
    if (!ribbonData || physiqueId == ribbonData->referencePhysiqueId) return;
    const auto& physiques = ribbonData->ribbonPhysiqueDataArray;
    const auto physique = std::ranges::find(physiques, physiqueId, &DanceRibbonPhysiqueData::physiqueID);
    if (physique == physiques.end()) return;
    // The loop below reads both arrays by the same index. Spare offsets do no harm.
    if (physique->ribbonOffsetPosArray.size() < physique->ribbonOffsetNameArray.size())
        return GameLog::Error("The dance ribbons of the physique {0} have fewer offsets than bones", physiqueId);

    for (size_t i = 0; i < physique->ribbonOffsetNameArray.size(); ++i) {
        if (const Ref<Transform> bone = skeletonView.GetBone(physique->ribbonOffsetNameArray[i]))
            ribbons.push_back({bone, physique->ribbonOffsetPosArray[i], {bone->localPosition(), bone->localPosition()}});
    }
    for (const ConnectRibbonData& pair : ribbonData->connectRibbonDataArray) {
        const Ref<Transform> reference = skeletonView.GetBone(pair.referenceName), target = skeletonView.GetBone(pair.targetName);
        // The turn is taken from the pose at this moment. If the reference is turned by 10 degrees
        // and the target by 30 about the same axis, 20 are kept; when the reference later faces 50
        // in the world, the target gets 70.
        if (reference && target)
            connectTrans.push_back({reference, target, reference->localRotation().Inverse() * target->localRotation(), {}});
    }
}

void DanceRibbonOffsetController::LateUpdate()
{
    for (auto& [bone, offset, position] : ribbons) {
        // A bone that the animation has not written since the last step still holds its offset.
        // Adding 0.2 to an animated 1.0 gives 1.2; without this test an unmoved bone would go on
        // to 1.4.
        if (!bone || !position.WasAnimated(bone->localPosition())) continue;
        bone->SetLocalPosition(position.solved = position.Unsolved(bone->localPosition()) + offset);
    }
    for (auto& [reference, target, offsetRotation, rotation] : connectTrans) {
        if (!reference || !target) continue;
        // Called to note the animated rotation before it is overwritten; the result is not needed.
        rotation.Unsolved(target->localRotation());
        target->SetRotation(reference->rotation() * offsetRotation);
        // Read back, because the rotation was set in world space and is compared in local space.
        rotation.solved = target->localRotation();
    }
}

void DanceRibbonOffsetController::PutBack()
{
    for (auto& [bone, offset, position] : ribbons) {
        // A position that the animation has written since then is already the right one and stays.
        if (bone && !position.WasAnimated(bone->localPosition())) bone->SetLocalPosition(position.animated);
    }
    for (auto& [reference, target, offsetRotation, rotation] : connectTrans) {
        if (target) target->SetLocalRotation(rotation.Unsolved(target->localRotation()));
    }
}

// Moves no bone. Corrections still applied have to be undone by PutBack first, since the values to
// return to are dropped here.
void DanceRibbonOffsetController::Destroy()
{
    SharedAssets::Unload(std::exchange(ribbonData, nullptr));
    ribbons.clear();
    connectTrans.clear();
}

void DanceRibbonPhysiqueData::Describe(TypeBuilder<DanceRibbonPhysiqueData>& t)
{
    t.Name("Draxen.Dancer.DanceRibbonPhysiqueData");
    t.Saved("physiqueID", &DanceRibbonPhysiqueData::physiqueID);
    t.Saved("ribbonOffsetNameArray", &DanceRibbonPhysiqueData::ribbonOffsetNameArray);
    t.Saved("ribbonOffsetPosArray", &DanceRibbonPhysiqueData::ribbonOffsetPosArray);
}

void ConnectRibbonData::Describe(TypeBuilder<ConnectRibbonData>& t)
{
    t.Name("Draxen.Dancer.ConnectRibbonData");
    t.Saved("referenceName", &ConnectRibbonData::referenceName);
    t.Saved("targetName", &ConnectRibbonData::targetName);
}

void DanceRibbonData::Describe(TypeBuilder<DanceRibbonData>& t)
{
    t.Name("Draxen.Dancer.DanceRibbonData").Base<DataAsset>();
    // A model of this physique gets no corrections at all.
    t.Saved("referencePhysiqueId", &DanceRibbonData::referencePhysiqueId);
    t.Saved("ribbonPhysiqueDataArray", &DanceRibbonData::ribbonPhysiqueDataArray);
    t.Saved("connectRibbonDataArray", &DanceRibbonData::connectRibbonDataArray);
}

static const Registered<DanceRibbonPhysiqueData, ConnectRibbonData, DanceRibbonData> registered;

}
