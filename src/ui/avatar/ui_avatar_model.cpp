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
    if (!_modelView) return;
    const Held<Entites::ViewInfoEntity> record = viewInfo;
    EndSnapshot();
    if (!useStaticAvatar)
        still.reset();
    else if (!still)
        still = Still();
    if (enabled()) {
        SetStageActive(true);
        _modelRoot->SetLocalScale(Vector3::One);
    }
    if (_avatarImage && !isInHideMode) _avatarImage->SetEnabled(true);
    if (const auto effects = _modelView->GetEffectGenerator()) effects->DestroyAllEffect(false);
    _modelView->ChangeModel(viewInfo);
    if (!_modelRoot) return;  // a script has closed the panel when the model was loaded

    DisplayLightTransfer& rig = AvatarStage::lightTransfer();
    rig.SetPhysicID(_modelView->physiqueId, true);
    isDisplayMode = rig.CheckPhysicIDValid();
    ResetCameraData(_modelView->physiqueId, poses.defaultIndex);
    _viewInfo = record;
}

void UIAvatar::Hide()
{
    EndSnapshot();  // it would show the avatar again, empty
    still.reset();
    if (_avatarImage) _avatarImage->SetEnabled(false);
    SetStageActive(false);
}

Held<Entites::ViewInfoEntity> UIAvatar::viewInfo() const
{
    return _viewInfo;
}

void UIAvatar::DestroyModels()
{
    if (_modelView) _modelView->DestroyAllModel(true);
}

void UIAvatar::EventFinishTask()
{
    constexpr int InterfaceClothMaterial = 3;
    actionOnModelLoaded();
    if (!_modelView) return;
    if (snapshot.finished()) BeginSnapshot();
    _modelView->UpdateVehicleAnim();
    _modelView->SetWarpClothMaterialByIndex(InterfaceClothMaterial, true, false, false);
    const Game::AvatarPartModelLoader* const parts[] = {_modelView->bodyPartModel.Get(), _modelView->hairPartModel.Get()};
    for (const Game::AvatarPartModelLoader* part : parts) {
        if (part && part->cloth) part->cloth->UpdateClothMaterialByIndex();
    }
}

void UIAvatar::OnSkeletonLoaded()
{
    _modelView->DelayUpdateDynamicBoneState(0);
    Game::AnimateEveryFrame(*_modelView);
    actionSkeletonLoaded();
}

void UIAvatar::OnSkeletonChanged(bool isCleanUp)
{
    if (!isCleanUp && !poses.hasGroup) UpdateCameraPosition();
    if (_modelView) _modelView->SetAllDynamicBoneGlobalWindEnable(false);
}

void UIAvatar::OnRideChange(bool isEnd)
{
    const Ref<Transform> foot = _modelView && _modelView->skeletonView ? _modelView->skeletonView->footBottomNode : nullptr;
    if (foot) foot->SetLocalPosition({0, isEnd ? 0 : GetRideFootBottomOffset(0), 0});
}

void UIAvatar::PlayUFX(std::string_view ufxName, float duration, int targetOption)
{
    if (Game::ShaderView* const shaders = shaderView()) shaders->PlayUfx(ufxName, duration, targetOption);
}

void UIAvatar::SetLookAtActive(bool active)
{
    if (!_modelView) return;
    if (active) {
        Game::FacialView& face = *_modelView->CreateFacialView();
        face.RegisterFaceBoneChange(Call(this, &UIAvatar::OnFaceLoaded));
        if (face.facialAdjustView && face.facialAdjustView->isInit) OnFaceLoaded();
        return;
    }
    if (_modelView->facialView) _modelView->facialView->UnregisterFaceBoneChange(Call(this, &UIAvatar::OnFaceLoaded));
    if (const auto look = _modelView->lookAtView) {
        look->DisableLookat(0);
        look->lookCamera = false;
    }
}

void UIAvatar::OnFaceLoaded()
{
    AppFacade::lookatManager->CreateLookatView(_modelView.Get());
    const auto look = _modelView->lookAtView;
    if (!look || !_avatarCamera) return;
    look->lookCamera = true;
    _modelView->SetZhayanAnimation(0.2f);
    look->EnableLookat();
    look->SetLookAtCamera(&_avatarCamera->transform());
}

// ---- Hair and sorting

bool UIAvatar::GetUltraModeHairActive() const
{
    return shaderView() && shaderView()->hairUltraMode;
}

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
    qualityChanged.Remove(this);
    if (on) qualityChanged.Add(this, &UIAvatar::OnTriangleSortChanged);
    OnTriangleSortChanged();
}

void UIAvatar::OnTriangleSortChanged()
{
    Game::ShaderView* const shaders = shaderView();
    if (!shaders || !_avatarCamera) return;
    if (triangleSortEnabled && IsTriangleSortAllowed())
        shaders->EnableTriangleSort(&_avatarCamera->transform());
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
    if (!_modelView) return;
    _modelView->skeletonView->eventSkeletonChanged.Remove(this);
    _modelView->DestroyAllModel(true);
    _modelView->SetupLod(LODType::NoLod);
    _modelView->SetUsePhysic(false, false);
    Show(_viewInfo.Get());
}

void UIAvatar::ShowDialogueAvatarHeadIcon(Vector3 position, Vector3 rotation, std::string_view actionName)
{
    useBakedHeadIcon = false;
    ShowLiveTarget();
    cameraPosition = position;
    cameraRotation = Quaternion::Euler(rotation);
    useSpecialCameraData = true;
    if (!_modelView) return;
    _modelView->SetDynamicBoneActiveWithQuality(false);
    if (!_modelView->IsVisible(false)) return;

    UpdateCameraPosition();
    _modelView->eventRefreshModelVisible = nullptr;
    Event<bool>& skeletonChanged = _modelView->skeletonView->eventSkeletonChanged;
    skeletonChanged.Remove(this);
    skeletonChanged.Add(this, &UIAvatar::OnSkeletonChanged);
    still = {0.1f, std::string(actionName)};
    BeginSnapshot();
}

void UIAvatar::ShowDialogueBakedHeadIcon(std::string_view texName)
{
    SharedAssets::Unload(std::exchange(bakedHeadIconTex, nullptr));
    bakedHeadIconTex = SharedAssets::Load<Texture2D>(Format("GUI/images/npc_head_icon/{0}.tga", texName));
    if (!bakedHeadIconTex) GameLog::Error("UIAvatar试图使用并不存在的离线头像: {0} 请检查配表！", texName);
    _avatarImage->SetTexture(bakedHeadIconTex.Get());
    for (const char* keyword : {"_LINERA_TO_GAMMA", "_TONE_MAPPING", "_SEPARATE_ALPHA"}) curMaterial->DisableKeyword(keyword);
    if (curMaterial->HasProperty("_SoftMask"_id)) curMaterial->SetTexture("_SoftMask"_id, nullptr);
    useBakedHeadIcon = true;
}

// ---- Further characters

void UIAvatar::CreateUnits(Transform& parent, std::string_view prefix, int count, std::vector<Ref<Transform>>& slots,
                           std::vector<Held<UIMultiAvatarUnit>>& units)
{
    constexpr int MostSlots = 1024;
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
    for (const Held<UIMultiAvatarUnit>& unit : std::exchange(allUnits, {})) {
        unit->actionSkeletonLoaded = unit->actionModelLoaded = nullptr;
        unit->Destroy();
    }
}

void UIAvatar::InitMultiModels(int count)
{
    multiModelsTrans = _modelRoot->Find("Model");
    CreateUnits(*multiModelsTrans, "multiModel", count, multiModels, multiModelTargets);
    multiModelCount = count;
}

UIMultiAvatarUnit& UIAvatar::MultiModel(int index) const
{
    return *EntryAt(multiModelTargets, index, "model slot");
}

void UIAvatar::SetMultiViewInfo(int index, Entites::ViewInfoEntity* viewInfo)
{
    const Held<UIMultiAvatarUnit> unit = &MultiModel(index);
    unit->Show(viewInfo);
    unit->SetMultiModelshowModel(true);
}

}
