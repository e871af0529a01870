/*
 * Puts a character, and on request further ones in slots, on the stage of a UI panel. `Show`
 * starts the load on `modelView_`; camera, look-at, cloth and snapshot then follow in callbacks as
 * skeleton, face and model arrive. Scripts can run during a load and close the panel, so members
 * are tested again after such calls. Dialogue head icons take one of two ways: a baked texture on
 * the image, or the live character from which a snapshot is begun. Extra characters live in units,
 * which `allUnits` gathers for rendering and for clean-up.
 */
#include "app/app_facade.h"
#include "app/const/layer_define.h"
#include "camera/display/display_light_transfer.h"
#include "character/animation/ik/ilookat_view.h"
#include "character/animation/lookat_manager.h"
#include "character/face/facial_view.h"
#include "character/face/sculpting/facial_adjust_view.h"
#include "character/model/body/hair_part_model_loader.h"
#include "character/model/body/part_cloth.h"
#include "character/model/model_nodes.h"
#include "character/model/skeleton_view.h"
#include "character/render/shader_view.h"
#include "core/game_log.h"
#include "effects/manager/effect_generator.h"
#include "entities/lod_types.h"
#include "entities/records/view_info_entity.h"
#include "host/render/camera.h"
#include "host/ui/image.h"
#include "render/property_id.h"
#include "render/quality/custom_detail_quality.h"
#include "render/quality/quality_manager.h"
#include "render/shared_assets.h"
#include "ui/avatar/avatar_helpers.h"
#include "ui/avatar/avatar_stage.h"
#include "ui/avatar/model_slot.h"
#include "ui/avatar/ui_avatar.h"
#include "ui/avatar/ui_multi_avatar.h"

namespace Draxen::GUIs
{

using DZ::Utils::GameLog;

// ---- The character

void UIAvatar::Show(Entites::ViewInfoEntity* viewInfo)
{
    if (!viewInfo) return GameLog::Warn("entity is null");
    if (!modelView_) return;
    // Keeps the record alive for the whole call: the raw pointer may come from `viewInfo_` itself,
    // as in `LoadDialogueAvatarModel`, and a script run by the load may close the panel meanwhile.
    const Held<Entites::ViewInfoEntity> record = viewInfo;
    EndSnapshot();
    // An existing `still` is left as it is, so values set by `ShowDialogueAvatarHeadIcon` survive
    // another `Show`; a default one is made only where there is none.
    if (!useStaticAvatar)
        still.reset();
    else if (!still)
        still = Still();
    if (enabled()) {
        SetStageActive(true);
        modelRoot_->SetLocalScale(Vector3::One);
    }
    if (avatarImage_ && !isInHideMode) avatarImage_->SetEnabled(true);
    if (const auto effects = modelView_->GetEffectGenerator()) effects->DestroyAllEffect(false);
    modelView_->ChangeModel(viewInfo);
    if (!modelRoot_) return;  // a script has closed the panel when the model was loaded

    DisplayLightTransfer& rig = AvatarStage::lightTransfer();
    rig.SetPhysicID(modelView_->physiqueId, true);
    // `CheckPhysicIDValid` takes no argument, so the physique must be set before it is asked. UI
    // scene mode rules display mode out whatever the rig answers.
    isDisplayMode = !isUISceneMode && rig.CheckPhysicIDValid();
    ResetCameraData(modelView_->physiqueId, poses.defaultIndex);
    // Stored last: if the call gives up earlier, `viewInfo()` still returns the former record.
    viewInfo_ = record;
}

// Models and `viewInfo_` stay, so the character can be shown again; `DestroyModels` is the call
// that removes the models.
void UIAvatar::Hide()
{
    EndSnapshot();  // it would show the avatar again, empty
    still.reset();
    SetImagesEnabled(false);
    SetStageActive(false);
}

Held<Entites::ViewInfoEntity> UIAvatar::viewInfo() const
{
    return viewInfo_;
}

void UIAvatar::DestroyModels()
{
    if (modelView_) modelView_->DestroyAllModel(true);
}

void UIAvatar::EventFinishTask()
{
    constexpr int InterfaceClothMaterial = 3;
    actionOnModelLoaded();
    // Tested after the listener has run, since a listener that closes the panel can take the model
    // away.
    if (!modelView_) return;
    // A snapshot that was already finished shows the state before this load, so it is taken again.
    if (snapshot.finished()) BeginSnapshot();
    modelView_->UpdateVehicleAnim();
    modelView_->SetWarpClothMaterialByIndex(InterfaceClothMaterial, true, false, false);
    const Game::AvatarPartModelLoader* const parts[] = {modelView_->bodyPartModel.Get(), modelView_->hairPartModel.Get()};
    for (const Game::AvatarPartModelLoader* part : parts) {
        if (part && part->cloth) part->cloth->UpdateClothMaterialByIndex();
    }
}

void UIAvatar::OnSkeletonLoaded()
{
    modelView_->DelayUpdateDynamicBoneState(0);
    Game::AnimateEveryFrame(*modelView_);
    actionSkeletonLoaded();
}

void UIAvatar::OnSkeletonChanged(bool isCleanUp)
{
    // The camera is left alone during a clean-up, when there is no new skeleton to aim at, and
    // while a group of poses is set.
    if (!isCleanUp && !poses.hasGroup) UpdateCameraPosition();
    if (modelView_) modelView_->SetAllDynamicBoneGlobalWindEnable(false);
}

// Shifts the foot node by the ride's offset and back to height 0 when the ride ends, so repeated
// calls don't add up.
void UIAvatar::OnRideChange(bool isEnd)
{
    const Ref<Transform> foot = modelView_ && modelView_->skeletonView ? modelView_->skeletonView->footBottomNode : nullptr;
    if (foot) foot->SetLocalPosition({0, isEnd ? 0 : GetRideFootBottomOffset(0), 0});
}

void UIAvatar::PlayUFX(std::string_view ufxName, float duration, int targetOption)
{
    if (Game::ShaderView* const shaders = shaderView()) shaders->PlayUfx(ufxName, duration, targetOption);
}

// Switching on only prepares the face; the look-at itself is set up in `OnFaceLoaded`, at once if
// face data is there already, otherwise when the face bones change.
void UIAvatar::SetLookAtActive(bool active)
{
    if (!modelView_) return;
    if (active) {
        Game::FacialView& face = *modelView_->CreateFacialView();
        face.RegisterFaceBoneChange(Call(this, &UIAvatar::OnFaceLoaded));
        if (!face.facialAdjustView->avatarDataDic.IsEmpty()) OnFaceLoaded();  // even if the handles have been removed
        return;
    }
    if (modelView_->facialView) modelView_->facialView->UnregisterFaceBoneChange(Call(this, &UIAvatar::OnFaceLoaded));
    if (const auto look = modelView_->lookAtView) {
        look->DisableLookat(0);
        look->lookCamera = false;
    }
}

void UIAvatar::OnFaceLoaded()
{
    AppFacade::lookatManager->CreateLookatView(modelView_.Get());
    // Read only after `CreateLookatView`, which is called to provide it; a null result or a
    // missing camera leaves the look-at off.
    const auto look = modelView_->lookAtView;
    if (!look || !avatarCamera_) return;
    look->lookCamera = true;
    modelView_->SetZhayanAnimation(0.2f);
    look->EnableLookat();
    look->SetLookAtCamera(&avatarCamera_->transform());
}

// ---- Hair and sorting

bool UIAvatar::GetUltraModeHairActive() const
{
    return shaderView() && shaderView()->hairUltraMode;
}

// Without a shader view the request is dropped, not remembered for a later model.
void UIAvatar::SetUltraModeHairActive(bool value)
{
    if (Game::ShaderView* const shaders = shaderView()) value ? shaders->SetHairUltraMode() : shaders->ClearHairUltraMode();
}

static bool IsTriangleSortAllowed()
{
    return AppFacade::qualityManager->settings().charMeshTex.uiavatarTriangleSortOn;
}

void UIAvatar::SetTriangleSortActive(bool on)
{
    if (!IsTriangleSortAllowed() || on == triangleSortEnabled) return;
    triangleSortEnabled = on;
    Event<>& qualityChanged = AppFacade::qualityManager->onTriangleSortChanged;
    // Removing first keeps it to one subscription at most, and switching off needs no branch of
    // its own.
    qualityChanged.Remove(this);
    if (on) qualityChanged.Add(this, &UIAvatar::OnTriangleSortChanged);
    OnTriangleSortChanged();
}

// `triangleSortEnabled` holds the wish and the quality settings hold the permission. Both are
// asked each time, so sorting stops when the quality forbids it and returns when it is allowed
// again.
void UIAvatar::OnTriangleSortChanged()
{
    Game::ShaderView* const shaders = shaderView();
    if (!shaders || !avatarCamera_) return;
    if (triangleSortEnabled && IsTriangleSortAllowed())
        shaders->EnableTriangleSort(&avatarCamera_->transform());
    else
        shaders->DisableTriangleSort();
}

void UIAvatar::SetEntitySubQueueSortActive(bool on)
{
    if (std::exchange(entitySubQueueSortEnabled, on) != on && shaderView()) shaderView()->EnableEntitySubQueueSort(on);
}

// ---- Head icons of dialogues

void UIAvatar::LoadDialogueAvatarModel()
{
    if (!modelView_) return;
    // Unsubscribed before the models go, so that destroying them can't call `OnSkeletonChanged`;
    // `ShowDialogueAvatarHeadIcon` subscribes again.
    modelView_->skeletonView->eventSkeletonChanged.Remove(this);
    modelView_->DestroyAllModel(true);
    modelView_->SetupLod(LODType::NoLod);
    modelView_->SetUsePhysic(false, false);
    Show(viewInfo_.Get());
}

void UIAvatar::ShowDialogueAvatarHeadIcon(Vector3 position, Vector3 rotation, std::string_view actionName)
{
    useBakedHeadIcon = false;
    ShowLiveTarget();
    cameraPosition = position;
    cameraRotation = Quaternion::Euler(rotation);
    useSpecialCameraData = true;
    if (!modelView_) return;
    modelView_->SetDynamicBoneActiveWithQuality(false);
    // The camera data above is kept even if there is no visible model yet; the snapshot is begun
    // only for a visible one.
    if (!modelView_->IsVisible(false)) return;

    UpdateCameraPosition();
    modelView_->eventRefreshModelVisible = nullptr;
    Event<bool>& skeletonChanged = modelView_->skeletonView->eventSkeletonChanged;
    skeletonChanged.Remove(this);
    skeletonChanged.Add(this, &UIAvatar::OnSkeletonChanged);
    still = {0.1f, std::string(actionName)};
    BeginSnapshot();
}

void UIAvatar::ShowDialogueBakedHeadIcon(std::string_view texName)
{
    // The exchange empties the field before the next load, so it never points to the texture just
    // unloaded.
    SharedAssets::Unload(std::exchange(bakedHeadIconTex, nullptr));
    bakedHeadIconTex = SharedAssets::Load<Texture2D>(Format("GUI/images/npc_head_icon/{0}.tga", texName));
    if (!bakedHeadIconTex) GameLog::Error("UIAvatar试图使用并不存在的离线头像: {0} 请检查配表！", texName);
    avatarImage_->SetTexture(bakedHeadIconTex.Get());
    useBakedHeadIcon = true;
    FixSeparateAlphaInMaterial();
    if (curMaterial->HasProperty("_SoftMask"_id)) curMaterial->SetTexture("_SoftMask"_id, nullptr);
    if (!isInHideMode) SetImagesEnabled(true);  // nobody may have spoken since the last `Hide`
}

// ---- Further characters

void UIAvatar::CreateUnits(Transform& parent, std::string_view prefix, int count, std::vector<Ref<Transform>>& slots,
                           std::vector<Held<UIMultiAvatarUnit>>& units)
{
    constexpr int MostSlots = 1024;
    // Checked before the lists are cleared, so a refused count leaves the existing slots
    // untouched. Zero is valid and gives empty lists; a count of 2 with the prefix "multiModel"
    // gives "multiModel0" and "multiModel1".
    if (count < 0 || count > MostSlots) throw std::out_of_range(Format("an avatar can't have {0} model slots", count));
    slots.clear();
    units.clear();
    for (int i = 0; i < count; ++i) {
        GameObject& slot = *GameObject::Create(Format("{0}{1}", prefix, i));
        Game::PlaceUnder(slot.transform(), &parent);
        slot.layer = LayerDefine::LAYER_UI_3D_MODEL;
        slots.emplace_back(&slot.transform());
        units.emplace_back(Make<UIMultiAvatarUnit>())->Init(i, this, &slot.transform());
        allUnits.push_back(units.back());
    }
}

void UIAvatar::DestroyUnits()
{
    // The list is emptied before the first slot is closed, so code that runs during the closing
    // finds no half-destroyed units in `allUnits`.
    for (const Held<UIMultiAvatarUnit>& unit : std::exchange(allUnits, {})) {
        // Cut off before the slot closes, so that closing can't call listeners of a panel that is
        // going away.
        unit->actionSkeletonLoaded = unit->actionModelLoaded = nullptr;
        Game::CloseModelSlot(unit->modelView().Get());
    }
}

void UIAvatar::InitMultiModels(int count)
{
    multiModelsTrans = modelRoot_->Find("Model");
    CreateUnits(*multiModelsTrans, "multiModel", count, multiModels, multiModelTargets);
    // Set after `CreateUnits`, which throws on a bad count, so the former count then remains.
    multiModelCount = count;
}

UIMultiAvatarUnit& UIAvatar::MultiModel(int index) const
{
    return *EntryAt(multiModelTargets, index, "model slot");
}

void UIAvatar::SetMultiViewInfo(int index, Entites::ViewInfoEntity* viewInfo)
{
    // An own handle keeps the unit alive until both calls are done, even if the load empties the
    // list.
    const Held<UIMultiAvatarUnit> unit = &MultiModel(index);
    unit->Show(viewInfo);
    unit->SetMultiModelshowModel(true);
}

}
