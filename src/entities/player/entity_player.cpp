/*
 * Gives a player its views on demand, loads and unloads its model, runs its late update and
 * publishes the class to the scripts. A load goes through CustomizedLoadResources, which makes
 * sure the views exist and then passes viewInfo to ChangeModel. Unloading drops the model. While
 * modelView stays set, a later load skips creating the views and goes straight to the model.
 */
#include "entities/player/entity_player.h"

#include "app/app_facade.h"
#include "character/model/model_view.h"
#include "character/render/shader_view.h"
#include "core/engine/transform_ex.h"
#include "entities/managers/entity_utility.h"
#include "entities/records/view_info_entity.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "script/voxels/voxel_manager.h"

namespace Draxen::Entites
{

void EntityPlayer::CustomizedInitializeComponents()
{
    // Every load comes through here, so existing views end the call; otherwise the skeleton
    // handler below would be added once more per load.
    if (modelView) return;
    Utility::EntityUtility::CreateModelRelatedViews(this, true);
    InitModelRelatedViews();
    // Added before the loader calls ChangeModel, so that a load finishing within that call still
    // reaches OnPlayerSkeletonLoaded.
    modelView->eventSkeletonLoaded.Add(this, &EntityPlayer::OnPlayerSkeletonLoaded);
    shaderView()->SetProbeActive(true, true);
    shaderView()->SetReciveShadowActive(false);
    modelView->SetupLod(LODType::OtherPlayer);
}

void EntityPlayer::CustomizedLoadResources(bool forceSync)
{
    // Checked before anything is created, so a load asked for too late gives a torn down player no
    // new views.
    if (isTornDown()) return;
    CustomizedInitializeComponents();
    // Has to be set before ChangeModel starts the load. The main player loads synchronously even
    // when forceSync is false.
    modelView->forceSyncLoad = forceSync || isMainPlayer();
    ChangeModel(viewInfo.Get());
}

void EntityPlayer::CustomizedUnloadResources()
{
    UnloadModel();
}

void EntityPlayer::CommonLateUpdate()
{
    UpdateMultiplayerHorse();
    UpdateInteractiveAction();
}

void EntityPlayer::OnDestroyEntity()
{
    // Passengers are let go before the base class is torn down, because releasing them reads the
    // seat tables and changes the passengers' own state.
    DeleteAllMultiplayerHorse();
    CombatEntity::OnDestroyEntity();
    actionSkillAnimEnd = nullptr;
}

void EntityPlayer::SetTransparentAlpha(float alpha)
{
    // Without a shader view the value is dropped; it isn't kept for a view created later.
    if (const auto view = shaderView()) view->SetTransparentAlpha(alpha);
}

void EntityPlayer::SetEntityplayerLayer(int layer)
{
    if (transform) TransformEx::ChangeLayersRecursively(*transform, layer);
}

void EntityPlayer::VoxelFixHeight(int voxelHeight)
{
    // Only the height changes. The voxel layer is converted to a world height, while x and z stay
    // as they are.
    const Vector3 pos = positionAgent->position();
    SetAgentPos({pos.x, AppFacade::voxelManager->ChangeVoxelY2PosY(voxelHeight), pos.z});
}

void EntityPlayer::Describe(TypeBuilder<EntityPlayer>& t)
{
    // The strings in this method are the names the scripts use, odd spellings included. Renaming a
    // C++ member must leave its string alone.
    t.Name("Draxen.Entites.EntityPlayer").Base<CombatEntity>();
    t.Constructor<GameObject*>();
    t.Field<Access::Write>("actionSkillAnimEnd", &EntityPlayer::actionSkillAnimEnd);
    // The cast picks one of two overloads; a bare member pointer would be ambiguous.
    t.Method("SetRideProperty", Overload<void(LuaJitArrAccess*)>(&EntityPlayer::SetRideProperty));
    // The C++ overload changes index through a reference, which a script can't pass. The lambda
    // lets it work on a copy and returns the value it ends with.
    t.Method("SetRideProperty", [](EntityPlayer& player, LuaJitArrAccess* luaParams, int index) {
        player.SetRideProperty(luaParams, index);
        return index;
    });
    t.Method("ChangeSwimSprint", &EntityPlayer::ChangeSwimSprint);
    t.Method("CheckExitDivingRoomPos", &EntityPlayer::CheckExitDivingRoomPos);
    t.Method("CustomizedLoadResources", &EntityPlayer::CustomizedLoadResources);
    t.Method("CustomizedUnloadResources", &EntityPlayer::CustomizedUnloadResources);
    t.Method("DeleteAllMultiplayerHorse", &EntityPlayer::DeleteAllMultiplayerHorse);
    t.Method("DeleteMultiplayerHorse", &EntityPlayer::DeleteMultiplayerHorse);
    t.Method("InitWeightLevel", &EntityPlayer::InitWeightLevel);
    t.Method("OnAliveAction", &EntityPlayer::OnAliveAction);
    t.Method("OnDodgeEnd", &EntityPlayer::OnDodgeEnd);
    t.Method("OnJumpEnd", &EntityPlayer::OnJumpEnd);
    t.Method("OnLoadVehicle", &EntityPlayer::OnLoadVehicle);
    t.Method("OnReveiveGMHttpURL", &EntityPlayer::OnReveiveGMHttpURL);
    t.Method("OnUnloadVehicle", &EntityPlayer::OnUnloadVehicle);
    t.Method("PlayDodgeCrash", &EntityPlayer::PlayDodgeCrash);
    t.Method("PlayDodgeJump", &EntityPlayer::PlayDodgeJump);
    t.Method("PlayFlyInterActiveAction", &EntityPlayer::PlayFlyInterActiveAction);
    t.Method("PlayJumpAction", &EntityPlayer::PlayJumpAction);
    t.Method("PlayReborn", &EntityPlayer::PlayReborn);
    t.Method("PlaySprintJump", &EntityPlayer::PlaySprintJump);
    t.Method("SetDivingAirLess", &EntityPlayer::SetDivingAirLess);
    t.Method("SetDivingChocking", &EntityPlayer::SetDivingChocking);
    t.Method("SetDivingSprint", &EntityPlayer::SetDivingSprint);
    t.Method("SetEntityplayerLayer", &EntityPlayer::SetEntityplayerLayer);
    t.Method("SetMultiplayerHorse", &EntityPlayer::SetMultiplayerHorse);
    t.Method("SetMultiplayerHorseOffset", &EntityPlayer::SetMultiplayerHorseOffset);
    t.Method("SetRideJumpAnim", &EntityPlayer::SetRideJumpAnim);
    t.Method("SetSpecialFootsteps", &EntityPlayer::SetSpecialFootsteps);
    t.Method("SetTransparentAlpha", &EntityPlayer::SetTransparentAlpha);
    t.Method("SetVehicleStatus", &EntityPlayer::SetVehicleStatus);
    t.Method("StartSprint", &EntityPlayer::StartSprint);
    t.Method("StopDodge", &EntityPlayer::StopDodge);
    t.Method("VoxelFixHeight", &EntityPlayer::VoxelFixHeight);
}

static const Registered<EntityPlayer> registered;

}
