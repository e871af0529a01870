/*
 * Runs the further characters that share a stage with an avatar, each in a unit of its own.
 * InitSubModels has to come first, as it fills the list in which the indexed calls look up their
 * unit. SetSubViewInfo then leads to Show, which starts the model change; the model view reports
 * back through two events, and the unit passes each on to the callback that its user has set. The
 * registrations at the end expose both classes by name.
 */
#include "ui/avatar/ui_multi_avatar.h"

#include "character/animation/view/animator_view.h"
#include "character/model/model_nodes.h"
#include "character/model/skeleton_view.h"
#include "character/render/shader_view.h"
#include "core/game_log.h"
#include "entities/records/view_info_entity.h"
#include "host/object/describe.h"
#include "host/render/skinned_mesh_renderer.h"
#include "ui/avatar/avatar_helpers.h"
#include "ui/avatar/model_slot.h"

namespace Draxen::GUIs
{

// Starting with an entity of its own lets GetSubViewInfo return something before the first Show.
UIMultiAvatarUnit::UIMultiAvatarUnit() : curViewInfo(Make<Entites::ViewInfoEntity>()) {}
UIMultiAvatarUnit::~UIMultiAvatarUnit() = default;

void UIMultiAvatarUnit::Init(int slotIndex, UIAvatar* avatar, Transform* modelTranform)
{
    index = slotIndex;
    owner = avatar;
    model_ = modelTranform;
    // Show uses the model view without a check, so Init must run before it.
    modelView_ = Game::WireModelSlot(*model_, nullptr, this);
    modelView_->eventFinishTask.Add(this, &UIMultiAvatarUnit::onModelLoaded);
    modelView_->eventSkeletonLoaded.Add(this, &UIMultiAvatarUnit::OnSkeletonLoaded);
    modelView_->SetAllDynamicBoneGlobalWindEnable(false);
}

void UIMultiAvatarUnit::Show(Entites::ViewInfoEntity* viewInfo)
{
    if (!viewInfo) return DZ::Utils::GameLog::Warn("viewInfo is null");
    // Cleared before ChangeModel, so that a model finishing within that call is not marked unready
    // afterwards.
    isModelReady = false;
    modelView_->ChangeModel(viewInfo);
    curViewInfo = viewInfo;
}

void UIMultiAvatarUnit::onModelLoaded()
{
    // Set before the callback, so that the callback already finds the unit ready.
    isModelReady = true;
    actionModelLoaded();
}

void UIMultiAvatarUnit::OnSkeletonLoaded()
{
    Game::AnimateEveryFrame(*modelView_);
    actionSkeletonLoaded();
}

void UIMultiAvatarUnit::SetMultiModelshowModel(bool value)
{
    if (!modelView_) return;
    // Collected anew on each call, because a model change can replace the meshes. Inactive ones
    // are left out and keep their keyword as it was.
    skinMeshArray = Game::ComponentsBelow<SkinnedMeshRenderer>(model_->gameObject(), Game::Search::Active);
    for (const Ref<SkinnedMeshRenderer>& skin : skinMeshArray) {
        const auto& materials = modelView_->shaderView->GetRuntimeMaterials(skin.Get());
        if (materials.empty()) return;
        for (const Ref<Material>& material : materials) {
            if (material) SwitchKeyword(*material, "_SHOW_MODE", value);
        }
    }
}

void UIMultiAvatarUnit::Destroy()
{
    if (modelView_) modelView_->DestroyAllModel(true);
}

void UIMultiAvatarUnit::OnRideChange(bool)
{
    const Ref<Transform> foot = modelView_ && modelView_->skeletonView ? modelView_->skeletonView->footBottomNode : nullptr;
    // x and z go back to zero; the height comes from the avatar, which is asked for the offset of
    // this slot. Without a skeleton the call has no effect.
    if (owner && foot) foot->SetLocalPosition({0, owner->GetRideFootBottomOffset(index), 0});
}

void UIMultiAvatar::InitSubModels(int count)
{
    // The stage must have this node, since the units are created under it.
    modelsTrans = modelRoot()->Find("SubModels");
    CreateUnits(*modelsTrans, "SubModel", count, subModels, targets);
    subModelCount = count;
}

Held<UIMultiAvatarUnit> UIMultiAvatar::Target(int index) const
{
    return EntryAt(targets, index, "model slot");
}

Held<Entites::ViewInfoEntity> UIMultiAvatar::GetSubViewInfo(int index) const
{
    return Target(index)->curViewInfo;
}

void UIMultiAvatar::SetSubViewInfo(int index, Entites::ViewInfoEntity* viewInfo)
{
    if (const auto unit = Target(index)) unit->Show(viewInfo);
}

void UIMultiAvatar::PlaySubModelAction(int index, std::string_view path, std::string_view actionName, bool quitLoop,
                                       bool forceLoop)
{
    const auto unit = Target(index);
    // A slot whose model view or animator is not there yet skips the action; it is not kept for
    // later.
    if (const auto animator = unit && unit->modelView() ? unit->modelView()->animatorView() : nullptr)
        animator->PlayOuterAction(path, actionName, quitLoop, forceLoop, 0, false);
}

void UIMultiAvatar::DestroyTargetModel(int index)
{
    if (const auto unit = Target(index)) unit->Destroy();
}

void UIMultiAvatarUnit::Describe(TypeBuilder<UIMultiAvatarUnit>& t)
{
    using Unit = UIMultiAvatarUnit;
    t.Name("Host.UI.UIMultiAvatarUnit").Base<Shared>();
    t.Constructor<>();
    t.Property("model", &Unit::model, nullptr);
    t.Property("modelView", &Unit::modelView, nullptr);
    t.Field("curViewInfo", &Unit::curViewInfo);
    t.Field("isModelReady", &Unit::isModelReady);
    t.Field("skinMeshArray", &Unit::skinMeshArray);
    t.Field<Access::Write>("actionSkeletonLoaded", &Unit::actionSkeletonLoaded);
    t.Field<Access::Write>("actionModelLoaded", &Unit::actionModelLoaded);
    t.Method("Init", &Unit::Init);
    t.Method("Show", &Unit::Show);
    t.Method("SetMultiModelshowModel", &Unit::SetMultiModelshowModel);
    t.Method("Destroy", &Unit::Destroy);
    // Units have no outline mode.
    t.Method("EnterOutlineMode", [](Unit&, const Color&, float, float) {});
    t.Method("UpdateOutlineParam", [](Unit&) {});
    t.Method("ExitOutlineMode", [](Unit&) {});
}

void UIMultiAvatar::Describe(TypeBuilder<UIMultiAvatar>& t)
{
    t.Name("Host.UI.UIMultiAvatar").Base<UIAvatar>();
    t.Field("subModels", &UIMultiAvatar::subModels);
    t.Field("targets", &UIMultiAvatar::targets);
    t.Method("InitSubModels", &UIMultiAvatar::InitSubModels);
    t.Method("GetSubViewInfo", &UIMultiAvatar::GetSubViewInfo);
    t.Method("SetSubViewInfo", &UIMultiAvatar::SetSubViewInfo);
    t.Method("PlaySubModelAction", &UIMultiAvatar::PlaySubModelAction);
    t.Method("DestroyTargetModel", &UIMultiAvatar::DestroyTargetModel);
}

static const Registered<UIMultiAvatarUnit, UIMultiAvatar> registered;

}
