/*
 * Runs the model's face: the sculpted shape, the constraints that follow it, facial animation, and
 * the mouth and eyes. InitFacialView() binds the facial view to the loaded face and subscribes to
 * its bone and blend shape changes, which are passed on to the animation component and the look-at
 * eyeballs. The animation component is made on first play and reports stop and fade-out back, so
 * that the constraint view returns to its origin. Many calls do nothing while their part is
 * missing, but the skeleton has to be present before constraints or animations are set up.
 */
#include "character/model/model_view.h"

#include "character/animation/look_at_view.h"
#include "character/animation/lookat_eyeball_view.h"
#include "character/animation/view/animator_view.h"
#include "character/appearance/npc_combine_view.h"
#include "character/face/facial_view.h"
#include "character/face/sculpting/facial_constraint_view.h"
#include "character/facial/facial_animation_component.h"
#include "character/model/body/avatar_part_model_loader.h"
#include "character/model/lod_view.h"
#include "character/model/skeleton_view.h"
#include "character/render/shader_view.h"
#include "core/game_log.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/scene/game_object.h"

namespace Draxen::Game
{

using namespace FacialAnimation;

// ---- The sculpted face

Ref<FacialView> ModelView::CreateFacialView()
{
    // Made once and then reused, so repeated calls return the same view with its state.
    if (!facialView) facialView = Make<FacialView>();
    return facialView;
}

bool ModelView::InitFacialView(int combineTextureSize, bool isDefaultMakeup, bool isDefaultBone)
{
    FacialView& view = *CreateFacialView();
    // One condition is enough for the high-detail face. An entity id of 0 gives it even without a
    // lodView, while another character outside the UI needs HDLod.
    const bool isHighFacial = showInUI || isMainPlayer || entityId == 0 || (lodView && lodView->lodType == LODType::HDLod);
    // Runs after the facial view exists, so that CreateFacialConstraintView() can attach the
    // constraints to it.
    if (facialConstraintView || isNeedFacialConstrainView) CreateFacialConstraintView();
    view.SetInitializeData(isFacialMode, isHighFacial, isDefaultMakeup, isDefaultBone, forceSyncLoad, combineTextureSize);
    view.RegisterFaceBoneChange(Call(this, &ModelView::OnFaceBoneChange));
    view.RegisterBlendShapeChange(Call(this, &ModelView::OnFaceBlendShapeChange));

    const Ref<SkinnedMeshRenderer> face = GetFacePartSkinnedMeshRenderer();
    // On false the view already has its settings and callbacks but no face, so the caller has to
    // initialise again once the face part is loaded. Past this line facePartModel is present, and
    // eyeballPartModel is expected to be.
    if (!face) return false;
    view.Initialize(shaderView.Get(), skeletonView.Get(), physiqueId, facePartModel->ModelID(), instanceId());
    view.SetFace(face.Get(), facePartModel->ModelID());
    view.SetEyeballs(eyeballPartModel->skinnedMeshRenderer.Get());
    // A facial view made after the skin colour was set has missed it, so the stored colour is
    // applied again.
    RefreshSkinColor();
    return true;
}

void ModelView::SetHumanEarVisible(bool visible)
{
    // The shape removes the ear, so the weight is inverted: 0 shows it and 100 hides it.
    if (facialView) facialView->SetBlendShapeController("Avatar_Remove_Ear", visible ? 0 : 100);
}

void ModelView::OnFaceBoneChange()
{
    UpdateFacialViewAnimationEyeball();
    // The cast gives null both for a missing look-at view and for one of another type, so one test
    // covers both.
    const auto* lookAt = dynamic_cast<const LookAtView*>(lookAtView.Get());
    if (!lookAt || !lookAt->lookatEyeballView || !skeletonView) return;
    lookAt->lookatEyeballView->SetEyeBallTransformBySkeleton(skeletonView.Get(), nullptr, nullptr);
    lookAt->lookatEyeballView->UpdateEyeBallBnImmediate();
}

void ModelView::OnFaceBlendShapeChange(int index, float weight)
{
    // The sculpted weight is handed over as the face's own shape, so the animation component knows
    // of it beside the shapes it plays.
    if (facialAnimationComponent) facialAnimationComponent->SetOwnShape(index, weight);
}

// ---- Constraints

void ModelView::CreateFacialConstraintView()
{
    // Has to come first, because UpdateFacialConstrainViewData() creates the view only while this
    // flag is set.
    isNeedFacialConstrainView = true;
    UpdateFacialConstrainViewData();
    if (facialView) facialView->SetConstraintView(facialConstraintView.Get());
}

void ModelView::ClearFacialConstrainView()
{
    // Clearing the flag is what keeps the next data update from creating the view again;
    // DestroyFacialConstraintView() alone leaves it set.
    isNeedFacialConstrainView = false;
    DestroyFacialConstraintView();
}

void ModelView::DestroyFacialConstraintView()
{
    // The member is emptied before DestroyView() runs, so code reached from there finds no
    // constraint view. The facial view then drops its pointer to it.
    if (const auto view = std::exchange(facialConstraintView, nullptr)) view->DestroyView();
    if (facialView) facialView->SetConstraintView(nullptr);
}

void ModelView::UpdateFacialConstrainViewData()
{
    if (isNeedFacialConstrainView && !facialConstraintView) facialConstraintView = Make<FacialConstraintView>();
    const bool hasFacePart = static_cast<bool>(GetFacePartSkinnedMeshRenderer());
    // Without a face part or an NPC face there is no id to initialise with. The view stays, empty,
    // until a later update finds one.
    if (!facialConstraintView || (!hasFacePart && !npcCombineView)) return;

    // The NPC face id wins when both are present, but the NPC's constraints are added only when
    // there is no face part. With neither, the line above has already returned.
    const int faceId = npcCombineView ? npcCombineView->GetFaceModelId() : facePartModel->ModelID();
    facialConstraintView->Init(physiqueId, faceId, skeletonView->headBnRoot.Get());
    const auto npc = hasFacePart ? nullptr : npcCombineView->GetCurNPCData();
    if (!npc) return;

    // An empty list is only reported; the loop below then runs zero times and the view stays
    // initialised without constraint parents.
    if (npc->facialAnimationConstraints.empty()) GameLog::Warn("{0}npc没有表情约束数据", npc->name);
    for (const auto& constraint : npc->facialAnimationConstraints)
        facialConstraintView->AddConstraintParent(constraint.avatrID, constraint.isLeft, constraint.localToHeadRootMatrix);
}

void ModelView::SetFacialAnimationConstraintActive(bool active)
{
    if (!facialConstraintView) return;
    // Switching on blends towards the constraint, switching off jumps back at once.
    if (active)
        facialConstraintView->BeginLerpToConstraint();
    else
        facialConstraintView->ToOriginImmediate();
}

// ---- Facial animation

void ModelView::CreateFacialAnimationComponent()
{
    const Ref<SkinnedMeshRenderer> face = GetFacePartSkinnedMeshRendererInAllType();
    // The same renderer means the component is already bound. This also holds when both are null,
    // so repeated plays without a face do not bind again.
    if (facialAnimationComponent && facialAnimationComponent->targetRender.Get() == face.Get()) return;

    // The callbacks are added only on creation; on a change of face the component is kept, so they
    // are not added twice.
    if (!facialAnimationComponent) {
        facialAnimationComponent = Make<FacialAnimationComponent>(nullptr);
        facialAnimationComponent->OnComplete.Add(this, &ModelView::OnFacialAnimationStop);
        facialAnimationComponent->OnFadeout.Add(this, &ModelView::OnFacialAnimationFadeout);
    }
    facialAnimationComponent->SetFace(face.Get(), skeletonView->GetEyeBallBone(true).Get(),
                                      skeletonView->GetEyeBallBone(false).Get());
    UpdateNPCEyeballFacialAnimationRotateOffset();
    UpdateFacialViewAnimationEyeball();
    OnFaceMeshChanged();
}

void ModelView::PlayFacialAnimation(std::string_view name, Category category, float loopOffset, float crossDuration)
{
    CreateFacialAnimationComponent();
    const Ref<FacialAnimationPlayer> player = facialAnimationComponent->GetPlayer(MaskType::All);
    if (!player) return;
    if (crossDuration <= 0)
        player->Load(name, category);
    else
        player->CrossFade(name, category, crossDuration);
    // The sign of loopOffset carries the loop flag: 0 or more loops, a negative value plays once.
    // PlayGameFacial() passes 0 or -1 accordingly.
    player->isLoop = loopOffset >= 0;
    player->loopOffset = loopOffset;
    player->Play(0, 1);
}

void ModelView::PlayFacialAnimationSpecificFrame(std::string_view name, Category category, float frameTime)
{
    CreateFacialAnimationComponent();
    const Ref<FacialAnimationPlayer> player = facialAnimationComponent->GetPlayer(MaskType::All);
    // Set before the player is tested, so the full mask applies even if there is no player.
    facialAnimationComponent->SetMask(MaskType::All);
    if (!player) return;
    player->Load(name, category);
    player->FreezeSpecificFrame(frameTime);
}

void ModelView::StopFacialAnimation(MaskType mask)
{
    // Does not create the component: with nothing played yet there is nothing to stop.
    if (const auto player = facialAnimationComponent ? facialAnimationComponent->GetPlayer(mask) : nullptr) player->Stop();
}

void ModelView::PlayGameFacial(std::string_view name, bool isLoop)
{
    PlayFacialAnimation(name, Category::GAME_FACIAL, isLoop ? 0 : -1, 0);
}

void ModelView::StopGameFacial()
{
    StopFacialAnimation(MaskType::All);
}

void ModelView::OnFacialAnimationStop()
{
    if (facialConstraintView) facialConstraintView->ToOriginImmediate();
}

void ModelView::OnFacialAnimationFadeout(float interval)
{
    if (!facialConstraintView) return;
    // The lerp is begun before its first step, which uses the interval reported by the fade-out.
    facialConstraintView->BeginLerpToOriginPos();
    facialConstraintView->LerpToOriginPos(interval);
}

void ModelView::UpdateFacialViewAnimationEyeball()
{
    if (!facialAnimationComponent || !skeletonView) return;
    // Defaults go in first and need only the skeleton; the sculpted offsets follow if there is a
    // facial view. The two helpers test neither component nor skeleton and rely on the check
    // above.
    SetDefaultEyesOfFacialAnimation();
    if (!facialView) return;
    Vector3 left, right;
    facialView->GetEyeBallRotateOffset(left, right);
    SetEyesOfFacialAnimation(left, right);
}

void ModelView::SetDefaultEyesOfFacialAnimation()
{
    if (const auto& eyes = skeletonView->GetEyeballDefaultRotation())
        facialAnimationComponent->SetEyesDefaultRotation((*eyes)[0], (*eyes)[1]);
}

void ModelView::SetEyesOfFacialAnimation(Vector3 leftOffset, Vector3 rightOffset)
{
    facialAnimationComponent->SetEyeRotateOffset(skeletonView->headBnRoot.Get(), leftOffset, true);
    facialAnimationComponent->SetEyeRotateOffset(skeletonView->headBnRoot.Get(), rightOffset, false);
}

// ---- Mouth and eyes

bool ModelView::HaveMouthLayerActive() const
{
    const auto view = animatorView();
    return view && view->HaveLayer(view->mouthIdLayer);
}

void ModelView::SetMouthLayerActive(bool active)
{
    // Only the weight changes, 1 or 0; the layer itself stays in the animator.
    if (const auto view = animatorView()) view->SetLayerWeight(view->mouthIdLayer, active ? 1 : 0);
}

void ModelView::LLMouthAnim(int type)
{
    if (const auto view = animatorView()) view->SetInt(AnimatorView::FACIAL_TYPE_HASH, type);
}

void ModelView::DisableEyeballZWrite(bool disable)
{
    if (shaderView) shaderView->DisableEyeballZWrite(disable);
}

void ModelView::SetEyeballLayer(int layer)
{
    if (eyeballPartModel && eyeballPartModel->modelObj) eyeballPartModel->modelObj->layer = layer;
}

void ModelView::SetZhayanAnimation(float crossFadeTime)
{
    if (!lookAtView || (!facePartModel && !npcCombineView)) return;
    // Here the face part's id wins over the NPC's, the reverse of UpdateFacialConstrainViewData().
    // With physique 2 and face 31 the animation name becomes 2_31_zhayan.
    const int faceId = facePartModel ? facePartModel->ModelID() : npcCombineView->GetFaceModelId();
    lookAtView->SetZhayanAnimation(Format("{0}_{1}_zhayan", physiqueId, faceId), crossFadeTime);
}

}
