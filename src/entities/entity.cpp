/*
 * Binds an entity to its id, to the entity manager and to the native logic library, and takes it
 * apart again. For high ids SetProxy gives the library the address of a data block to write to,
 * and UpdateClientWorldData copies from it into clientWorldData, which the position queries read
 * before they fall back to the agent. The block has to outlive the library's use of it, so
 * LeaveLogic comes before its release. Teardown runs once and in a fixed order, since its later
 * steps take away what the earlier ones need.
 */
#include "entities/entity.h"

#include "app/app_facade.h"
#include "app/const/entities.h"
#include "character/animation/view/animator_event_view.h"
#include "character/model/model_view.h"
#include "character/render/shader_view.h"
#include "core/game_log.h"
#include "core/guarded.h"
#include "effects/manager/effect_manager.h"
#include "entities/managers/entity_manager.h"
#include "entities/player/entity_main_player.h"
#include "entities/records/view_info_entity.h"
#include "host/scene/game_object.h"
#include "movement/freewalk/free_walk_manager.h"
#include "render/environment/trails/flowmap_component.h"
#include "render/utility/swim_wave.h"
#include "script/logic/core_dll.h"
#include "script/lua_arr_access.h"
#include "script/voxels/voxel_manager.h"

namespace Draxen::Entites
{

using Core::CoreDll;

/// Has the logic library stop writing the entity's data block, unless a newer entity has taken over the id.
static void LeaveLogic(const Entity& entity)
{
    const auto manager = AppFacade::entityManager;
    const Held<Entity> holder = manager ? manager->GetEntityDict().Get(entity.id) : nullptr;
    if (!holder || holder == &entity) CoreDll::OnDestroyActorRenderFinish(entity.id);
}

// Members are initialised in the order of their declaration, so gameObject has to stay declared
// before transform.
Entity::Entity(GameObject* go) : gameObject(go), transform(&gameObject->transform()) {}

Entity::~Entity()
{
    // The members still exist in the destructor's body, so the library lets go before the block is
    // freed.
    if (clientWorldDataPtr) LeaveLogic(*this);  // dropped without a teardown
}

std::string Entity::name() const
{
    return gameObject ? gameObject->name : std::string();
}

void Entity::SetName(std::string_view name)
{
    if (gameObject) gameObject->name = name;
}

bool Entity::IsMainPlayer() const
{
    return dynamic_cast<const EntityMainPlayer*>(this);
}

// ---- Set-up and teardown

void Entity::SetProxy(uint32_t entityId, ViewInfoEntity* info)
{
    if (isTornDown_) throw MissingObject("SetProxy: the entity has been destroyed");
    if (entityId != id) {
        if (clientWorldDataPtr) LeaveLogic(*this);  // the former actor still writes the block
        AppFacade::entityManager->UnRegister(id, this);
    }

    id = entityId;
    // Id 9999 gets no block, 10000 is the first that does. A block left from an earlier binding is
    // used again.
    if (id >= MAX_ACTOR_ID) {
        CreateClientWorldDataPtr();
        if (!CoreDll::OnCreateActorRenderFinish(id, clientWorldDataPtr.get())) GameLog::Log("create ClientWorldData fail");
        UpdateClientWorldData();
        // Going on would register an entity whose teardown has already unregistered it.
        if (isTornDown_) return;  // by a callback of the first placing
    }
    if (!isMainPlayer()) SetName(std::to_string(id));
    viewInfo = info;
    AppFacade::entityManager->Register(id, this);
}

void Entity::RegPosAccess(LuaArrAccess* access)
{
    luaArrAccess = access;
}

void Entity::SetCloneMainPlayer(bool isclonemainplayer)
{
    viewInfo->isCloneMainPlayer = isclonemainplayer;
}

void Entity::InitializeComponents()
{
    CreateViewComponents();
    InitializeViewComponents();
}

void Entity::OnDestroyEntity()
{
    // By a second call the id may belong to another entity.
    if (std::exchange(isTornDown_, true)) return;

    if (const auto events = animatorEventView()) events->OnDestroyView();
    // Has to come before UnRegister, as it looks up who holds the id, and before
    // RemoveClientWorldDataPtr, or the library could write to freed memory.
    LeaveLogic(*this);
    CheckExitOutlineMode();
    ResetHeadNode();
    // Has to precede DestroyModelObject, because it clears the effect id that the model view would
    // act on.
    DestroyEffectGenerator(false);
    Guarded("Entity.DestroyTriggers: ", [this] { DestroyTriggers(); });  // reports exits to the scripts
    DestroyModelObject();
    OnDestroy();
    AppFacade::entityManager->UnRegister(id, this);
    RemoveClientWorldDataPtr();
    luaArrAccess = nullptr;
    DestroyTrails();
    actionEffectLoaded = nullptr;
    actionSkeletonLoaded = nullptr;
}

void Entity::DestroyEffectGenerator(bool ignoreEffectLifetime)
{
    if (IsEffectGeneratorAvailable()) AppFacade::effectManager->OnOwnerDestroy(effectGeneratorId, ignoreEffectLifetime);
    effectGeneratorId = 0;
    if (modelView) modelView->effectGeneratorId = 0;  // or its teardown would end the effects that outlive the entity
}

void Entity::DestroyModelObject()
{
    if (modelView) modelView->DestroyAllModel(true);
    // The scene object goes only later in the frame, so it is still there for the remaining steps
    // of the teardown.
    DestroyLater(gameObject.Get());
}

/// What the main player leaves in grass and water.
void Entity::DestroyTrails()
{
    const auto view = shaderView();
    if (!view) return;
    if (view->flowmapComponent) view->flowmapComponent->OnDestroy();
    view->flowmapComponent = nullptr;
    if (view->swimWave) view->swimWave->Destroy();
    view->swimWave = nullptr;
}

// ---- The block that the native logic library writes

void Entity::CreateClientWorldDataPtr()
{
    if (!clientWorldDataPtr) clientWorldDataPtr = std::make_unique<ActorRenderData>();
}

void Entity::RemoveClientWorldDataPtr()
{
    clientWorldDataPtr = nullptr;
}

void Entity::UpdateClientWorldData()
{
    if (FreeWalk::FreeWalkManager::FREE_WALK_MODE || !clientWorldDataPtr) return;

    const ActorRenderData& now = *clientWorldDataPtr;
    ActorRenderData& copy = clientWorldData;
    copy.force_pos = now.force_pos;
    copy.set_pos_flag = now.set_pos_flag;
    copy.doing_skill_flag = now.doing_skill_flag;
    copy.doing_ctrl_run_attack_skill_flag = now.doing_ctrl_run_attack_skill_flag;

    // The flags above are copied each time, the position only when one of these conditions holds.
    // With force_pos at 1, the other flags clear and a first copy already made, x, y and z keep
    // their old values and the filter is merely refreshed.
    if (copy.set_pos_flag || copy.force_pos == 2 || !copy.initialized || copy.doing_skill_flag) {
        copy.doing_type = now.doing_type;
        copy.dir = now.dir;
        copy.stand_on_water = now.stand_on_water;
        copy.last_doing_type = now.last_doing_type;
        copy.x = now.x;
        copy.y = now.y;
        copy.z = now.z;
        copy.y_dir = now.y_dir;
        copy.initialized = true;
        AddActorPositionFilterData();
        return;
    }
    RefreshFilterTimeAndPos();
    // The block is tested again because the virtual call above may tear the entity down, which
    // would leave `now` dangling.
    if (isMainPlayer() && clientWorldDataPtr) {
        copy.doing_type = now.doing_type;
        copy.stand_on_water = now.stand_on_water;
    }
}

// last_doing_type is up to date here, as a force_pos of 2 makes UpdateClientWorldData copy it in
// the same pass.
bool Entity::CheckExitForceActorPos() const
{
    return clientWorldData.force_pos == 2 && clientWorldData.last_doing_type != GameConst::DOING_KNOCKBACK;
}

VoxelRuntime::VoxelVector3 Entity::GetVoxelPosition() const
{
    return {clientWorldData.x, clientWorldData.y, clientWorldData.z};
}

Vector4 Entity::GetVoxelViewPosition() const
{
    // ToWorld can fail even for an initialised copy; the agent's position then serves, and zero if
    // there is no agent either.
    if (Vector3 pos; clientWorldData.initialized && clientWorldData.ToWorld(pos))
        return {pos.x, pos.y, pos.z, clientWorldData.yaw()};
    return positionAgent ? GetPositionVec4() : Vector4::Zero;
}

void Entity::ForceToVoxelPos(bool stickGround)
{
    // Fetches the newest block first, or the entity would be put where the previous copy had it.
    UpdateClientWorldData();
    Vector4 pos = GetVoxelViewPosition();
    if (stickGround) pos.y = AppFacade::voxelManager->GetVoxelHeight(pos.XYZ(), pos.y);
    SetAgentPositionAndRotation(pos);
}

}
