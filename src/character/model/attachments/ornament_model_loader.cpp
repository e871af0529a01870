/*
 * Fits a loaded ornament to its wearer: binds its skin to the bones, hangs it on a bone or lets it
 * float, then starts its effect. Subclasses call PutOn once a model has arrived, and OnUnload
 * stops the effect again through the id kept in the task. That id is -1 while no effect plays.
 */
#include "character/model/attachments/ornament_model_loader.h"

#include "app/const/scene_objects.h"
#include "character/model/appearance_effects.h"
#include "character/model/model_piece.h"
#include "character/model/model_view.h"
#include "effects/manager/effect_generator.h"

namespace Draxen::Game
{

void OrnamentModelLoader::PutOn(const Held<Task>& task)
{
    Wear(task).BindSkinToWearer();
    Hang(task, false);
    PlayEffect(*task);
}

void OrnamentModelLoader::ChangeAddonNode(const Held<Task>& task, const std::string& holdPosition, bool keepPos)
{
    if (!ShowIfHangable(*task, holdPosition)) return;
    if (task->hang.hangOnRoot) {
        SetAfloat(*task);
    } else if (const Ref<Transform> bone = FindBoneOrHide(*task, holdPosition)) {
        Transform& node = task->piece->transform();
        PlaceUnder(node, bone.Get(), task->modelScale);
        // The local angles and offset count from the bone, so they are set after the node has been
        // put under it.
        node.SetLocalEulerAngles(task->hang.eulerAngle);
        node.SetLocalPosition(task->hang.offset);
    }
    if (task->hasAni) StartController(*task);
}

/// It becomes a sibling of the model root's parent. A skeleton without the bone lets it float at the model root.
void OrnamentModelLoader::SetAfloat(Task& task)
{
    Transform& root = *modelView->modelRoot;
    const Ref<Transform> ownBone = task.piece->FindHangBone(GameConst::FLOAT_DECORATION_HANG_NAME);
    Transform& bone = ownBone ? *ownBone : root;
    const Transform& carrier = root.parent() ? *root.parent() : root;

    Transform& node = task.piece->transform();
    PlaceUnder(node, carrier.parent(), task.modelScale);
    node.SetLocalEulerAngles(task.hang.eulerAngle);
    // With the bone at (3, 2, 0), the carrier at (3, 0, 0) and an offset of (0, 0.5, 0), the local
    // position is (0, 2.5, 0).
    node.SetLocalPosition(bone.position() - carrier.position() + task.hang.offset);
    OnSetAfloat(task, bone);
}

void OrnamentModelLoader::PlayEffect(Task& task) const
{
    const Held<EffectGenerator> generator = modelView->GetEffectGenerator();
    if (!generator || task.baseEffect.empty()) return;
    const auto items =
        AppearanceEffects::OfAppearance(task.baseEffect, task.appearanceId, false, EffectAppearanceLODType::Decoration);
    // An expired task must not start an effect, because the id is what OnUnload needs to stop it.
    if (!task.expired) task.baseEffectId = AppearanceEffects::PlayAsOne(*generator, task.baseEffect, items);
}

void OrnamentModelLoader::OnUnload(Task& task)
{
    const Held<EffectGenerator> generator = modelView ? modelView->GetEffectGenerator() : nullptr;
    // Resetting the id to -1 makes a second unload harmless to the generator.
    if (generator && task.baseEffectId != -1) generator->StopEffectById(std::exchange(task.baseEffectId, -1), true);
}

}
