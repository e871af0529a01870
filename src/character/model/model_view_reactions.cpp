/*
 * Refits the rest of the model after one of its pieces has loaded, changed or gone. The handlers
 * for parts and vehicles return early when there is nothing to show; the part handlers otherwise
 * hand the new renderer or transform to the views that work on it, such as colours, moving bones
 * and shader state. Body, face, hair, eyeballs and vehicle then raise an event for outside
 * listeners. Fox parts, decorations and hair affect each other, so a change to one refreshes the
 * others. The body modification methods at the end share bodyModifyView, which must exist before
 * InitBodyModifyView runs.
 */
#include "character/model/model_view.h"

#include "app/app_facade.h"
#include "app/const/layer_define.h"
#include "character/animation/physics/dynamic_bone_view.h"
#include "character/appearance/character_util.h"
#include "character/appearance/npc_combine_view.h"
#include "character/face/facial_view.h"
#include "character/facial/facial_animation_component.h"
#include "character/model/attachments/decoration_model_loader.h"
#include "character/model/attachments/fox_part_model_loader.h"
#include "character/model/attachments/ride_fly_model_loader.h"
#include "character/model/body/hair_part_model_loader.h"
#include "character/model/body/part_colors.h"
#include "character/model/body/physique_model_loader.h"
#include "character/model/skeleton_view.h"
#include "character/physique/body_modify_view.h"
#include "character/render/shader_view.h"
#include "core/engine/transform_ex.h"
#include "host/animation/animator.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/scene/game_object.h"
#include "render/shadows/shadow_manager.h"

namespace Draxen::Game
{

static void UseConversionMotionVectors(const Ref<SkinnedMeshRenderer>& renderer)
{
    // Null is accepted because the hair and eyeball handlers pass their renderer without testing
    // it.
    if (renderer) renderer->motionVectorMode = MotionVectors::FrameRateConversion;
}

static void ReapplyColorfulColor(const Held<FoxPartModelLoader>& foxPart)
{
    // A hidden part is passed over and keeps its old colour until a later call finds it visible.
    if (foxPart && foxPart->isVisible()) foxPart->ReapplyColorfulColor();
}

// ---- Body parts

void ModelView::OnBodyModelChange()
{
    // Without a body renderer the modification view only lets go of the old mesh. No event is
    // raised, so listeners hear of bodies that arrive, not of those that leave.
    const Ref<SkinnedMeshRenderer> mesh = GetBodyPartSkinnedMeshRenderer();
    if (!mesh) {
        if (bodyModifyView) bodyModifyView->SetBodySkinnedMesh(nullptr);
        return;
    }
    if (AppFacade::shadowManager) AppFacade::shadowManager->AddModelRenderer(instanceId(), mesh.Get());
    UseConversionMotionVectors(mesh);
    bodyPartModel->colors->ApplyBodyDecalColor();
    bodyPartModel->colors->ApplyEffectColor();
    // The colour and intensity come from shaderView itself, so the new mesh takes over the current
    // skin instead of changing it.
    shaderView->SetSkinColor(nullptr, mesh.Get(), shaderView->skinColor, shaderView->skinSpecIntensity);
    shaderView->RefreshTransparentMaterials();
    // Face and body both make this call with both meshes. They load in either order, and whichever
    // comes second makes it with the pair complete.
    shaderView->RefreshSSSStencilPassEnabled(GetFacePartSkinnedMeshRenderer().Get(), mesh.Get());

    if (dynamicBoneView) {
        dynamicBoneView->SetBodyTransform(&mesh->transform());
        LoadDynamicBoneProperty(physiqueId, bodyPartModel->ModelID(), hairPartModel->ModelID());
    }
    // Must follow the dynamic bone block: ScaleCollidersWithBody passes its scale to
    // dynamicBoneView, which should have the colliders of the new body by then. True is passed
    // since a new body brings other ribbon bones.
    if (bodyModifyView) {
        InitBodyModifyView(true);
        ScaleCollidersWithBody();
    }
    UpdateCombineNPCBodyAdditionBone();
    AddVisiblityForSkinnedMesh(mesh.Get());
    // Raised last, so that listeners find colours, bones and body scale already fitted to the new
    // mesh.
    eventBodyLoaded.Raise();
}

void ModelView::OnFaceModelChanged()
{
    const Ref<SkinnedMeshRenderer> face = GetFacePartSkinnedMeshRenderer();
    if (!face) {
        if (bodyModifyView) bodyModifyView->SetFaceSkinnedMesh(nullptr);
        return;
    }
    UseConversionMotionVectors(face);
    if (dynamicBoneView) dynamicBoneView->SetHeadTransform(&face->transform());
    UpdateFacialConstrainViewData();  // the sculpted bones go to it
    // A view that still needs initializing is given its own stored settings, so makeup and bone
    // defaults survive. SetFace comes after that and runs for each new face.
    if (facialView) {
        if (facialView->isNeedInitialize)
            InitFacialView(facialView->combineTextureSize, facialView->isDefaultMakeup, facialView->isDefaultBone);
        facialView->SetFace(face.Get(), facePartModel->ModelID());
    }
    if (facialAnimationComponent) CreateFacialAnimationComponent();  // an expression that plays goes on
    // False hands over the new meshes but leaves the ribbon lists alone, as those depend on the
    // body.
    if (bodyModifyView) InitBodyModifyView(false);
    RefreshSkinColor();
    face->blendShapeNormalMode = NormalizePerVertex;
    AddVisiblityForSkinnedMesh(face.Get());

    if (npcCombineView) {
        SetNPCFaceMaterials();
        npcCombineView->RefreshNPCChangeFaceTexture(shaderView.Get(), face.Get());
    }
    OnFaceBoneChange();
    UpdateNPCEyeballFacialAnimationRotateOffset();
    // Comes after the NPC branch, which may have put other materials on the face.
    shaderView->RefreshTransparentMaterials();
    shaderView->RefreshSSSStencilPassEnabled(face.Get(), GetBodyPartSkinnedMeshRenderer().Get());
    eventFaceLoaded.Raise();
}

/// The meshes of the levels of detail may have their shapes in another order, or none.
void ModelView::OnFaceMeshChanged()
{
    const auto& animation = facialAnimationComponent;
    // The beard moves with the expressions through its own renderer, so that renderer joins the
    // face as another skin.
    if (animation && beardPartModel) animation->AddSkin(beardPartModel->skinnedMeshRenderer.Get());
    // Scales made for the former mesh go first; for a combined NPC the next step sets new ones. In
    // the opposite order the clearing would wipe them again.
    if (animation) animation->ClearAllChannelScale();
    if (npcCombineView)
        npcCombineView->UpdateMorpherChannelScale(animation.Get(), GetFacePartSkinnedMeshRendererInAllType().Get());
    if (facialView) facialView->RefreshBlendShapeController(GetFacePartSkinnedMeshRenderer().Get());
}

void ModelView::OnHairModelChanged()
{
    // The loader may exist without a loaded object. In that case nothing is refitted and no event
    // is raised.
    if (!hairPartModel->modelObj) return;
    ReapplyColorfulColor(foxTailModel);
    ReapplyColorfulColor(foxEarModel);
    hairPartModel->ApplyHairColor();
    hairPartModel->colors->ApplyEffectColor();
    if (dynamicBoneView) {
        dynamicBoneView->SetHairTransform(&hairPartModel->modelObj->transform());
        // The colliders depend on physique, body and hair together, so a new hairstyle loads them
        // again even if the body stays the same.
        dynamicBoneView->LoadDynamicBoneCollider(physiqueId, bodyPartModel->ModelID(), hairPartModel->ModelID(),
                                                 skeletonView.Get());
        dynamicBoneView->ForceRefreshInWaterState();
    }
    AddVisiblityForSkinnedMesh(hairPartModel->skinnedMeshRenderer.Get());
    shaderView->RefreshTransparentMaterials();
    UpdateCombineNPCBodyAdditionBone();
    eventHairLoaded.Raise();
    UseConversionMotionVectors(hairPartModel->skinnedMeshRenderer);
}

void ModelView::OnEyeballModelChanged()
{
    if (!eyeballPartModel->modelObj) return;
    if (facialView) facialView->SetEyeballs(eyeballPartModel->skinnedMeshRenderer.Get());
    if (npcCombineView) SetNPCEyeballMaterials();
    shaderView->RefreshTransparentMaterials();
    // In the UI the eyes use a layer of their own. It is set on the whole hierarchy because a
    // layer on the parent alone does not reach its children.
    if (showInUI)
        TransformEx::ChangeLayersRecursively(eyeballPartModel->modelObj->transform(), LayerDefine::LAYER_UI_3D_MODEL_EYE);
    eventEyeballLoaded.Raise();
    UseConversionMotionVectors(eyeballPartModel->skinnedMeshRenderer);
}

void ModelView::OnBeardModelChange()
{
    if (!beardPartModel->modelObj) return;
    beardPartModel->colors->ApplyBeardColor();
    shaderView->RefreshTransparentMaterials();
    // The new beard renderer has to be added to the facial animation, which this call does along
    // with the rest of the mesh refresh.
    OnFaceMeshChanged();
}

void ModelView::AddVisiblityForSkinnedMesh(SkinnedMeshRenderer* mesh)
{
    // A model without an animator skips this, so a mesh that arrives earlier is not registered by
    // this call.
    if (const Ref<Animator> body = animator()) body->AddCullingRenderer(mesh);
}

// ---- Attachments

void ModelView::OnVehicleModelChange()
{
    if (rideFlyModel->renderers.empty()) return;
    for (const Ref<Renderer>& renderer : rideFlyModel->renderers) {
        // The cast is null for renderers that are not skinned, and those are left out. With three
        // renderers of which two are skinned, the shadow manager gets two, and the event below is
        // still raised once.
        if (AppFacade::shadowManager && renderer.As<SkinnedMeshRenderer>())
            AppFacade::shadowManager->AddModelRenderer(instanceId(), renderer.Get());
    }
    eventRideFlyModelLoaded();
}

void ModelView::OnVehicleModelUnload()
{
    eventRideFlyModelUpLoaded();
}

void ModelView::OnFoxEarModelLoaded()
{
    // The ear recolours the tail and the tail handler recolours the ear: each refreshes its
    // counterpart, then the hair.
    ReapplyColorfulColor(foxTailModel);
    RefreshHair();
}

void ModelView::OnFoxTailModelLoaded()
{
    ReapplyColorfulColor(foxEarModel);
    RefreshHair();
}

static void CutHair(HairPartModelLoader& hair, const Entites::DecorationItemInfo& decoration)
{
    hair.SetHairHatLine(
        {decoration.hairRotateDir, decoration.hairHeightCut, decoration.hairBraidCutType, decoration.hideHairDress});
}

void ModelView::OnDecorationModelLoaded(const Entites::DecorationItemInfo& decoration)
{
    // Only the value 1 cuts the hair; with any other value the present cut stays.
    if (decoration.affectHair == 1 && hairPartModel) CutHair(*hairPartModel, decoration);
    RefreshFoxPartsUnder(decoration);
}

void ModelView::OnDecorationModelUnload(const Entites::DecorationItemInfo& decoration)
{
    if (decoration.affectHair == 1 && hairPartModel) {
        // Another worn piece may still need a cut. If a hat and a hood both have affectHair 1 and
        // the hat goes, the hood's cut is applied; with no such piece left, the default values
        // undo the cut. This relies on the search no longer finding the piece that is unloaded.
        if (const auto* other = decorationModel->FindHairCutter())
            CutHair(*hairPartModel, *other);
        else
            hairPartModel->SetHairHatLine({});
    }
    RefreshFoxPartsUnder(decoration);
}

void ModelView::RefreshFoxPartsUnder(const Entites::DecorationItemInfo& decoration)
{
    // The flag decides for the ears, the decoration's type for the tail. Loading and unloading
    // share this method because the fox part works out its visibility itself.
    if (decoration.hideFoxEar && foxEarModel) foxEarModel->RefreshVisible();
    if (decoration.type == DecorationModelLoader::DECORATION_TYPE_TAIL && foxTailModel) foxTailModel->RefreshVisible();
}

// ---- Body modification

void ModelView::SetBodyFatSlimType(int type)
{
    // Types are passed on less one: type 3 becomes 2, and 0 becomes -1. Negative types leave the
    // body as it is and create no view.
    if (type < 0) return;
    if (!bodyModifyView) bodyModifyView = Make<BodyModifyView>();
    bodyModifyView->SetBoneScaleByType(type - 1);
    InitBodyModifyView(true);
    // The scale is applied once Init has given the view its physique and meshes. The colliders
    // follow, since they read the scale data that the chosen type selects.
    bodyModifyView->RefreshBoneScale();
    ScaleCollidersWithBody();
}

void ModelView::InitBodyModifyView(bool needInitRibbon)
{
    // Callers make sure that the view exists; it is not tested here.
    BodyModifyView& view = *bodyModifyView;
    const Ref<SkinnedMeshRenderer> body = GetBodyPartSkinnedMeshRenderer();
    view.Init(physiqueId);
    view.SetFaceSkinnedMesh(GetFacePartSkinnedMeshRenderer().Get());
    view.SetBodySkinnedMesh(body.Get());
    // Stays null when there is no body or the caller did not ask for ribbons. The method then ends
    // with the meshes updated and the former ribbon lists intact.
    const Ref<BodyModifyData> data = body && needInitRibbon ? CharacterUtil::GetBodyModifyData() : nullptr;
    if (!data) return;

    // Emptied first because this method runs again for each new body, and old ribbons would
    // otherwise pile up.
    view.ClearRibbones();
    for (const std::string& name : data->ribbonNames) {
        // A listed name that this skeleton lacks is skipped, so one list can serve different
        // bodies.
        if (const Ref<Transform> bone = skeletonView->GetBoneInMainRoot(name)) view.AddRibbones(bone.Get());
    }
    for (const Ref<Transform>& bone : bodyPartModel->preAddTranList()) {
        for (const std::string& namePart : data->addBoneContainNames) {
            if (bone && bone->NameContains(namePart)) view.AddAdditionBone(bone.Get());
        }
    }
    // Needs the ribbons and additional bones in place, hence after both loops.
    view.RefreshRibboneOffset();
}

void ModelView::ScaleCollidersWithBody()
{
    const BodyModifyData::ModyfiyData* scale = bodyModifyView->GetCurBoneScaleData();
    const BodyModifyData::AvatarBodyModyfiyData* avatar = bodyModifyView->GetCurAvatarScaleData();
    // Nothing is scaled unless both sets of data and the moving bones are there.
    if (scale && avatar && dynamicBoneView) dynamicBoneView->SetColliderScale(scale->colliderScale, avatar->colliderFilters);
}

}
