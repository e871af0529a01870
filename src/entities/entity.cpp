#include "entities/entity.h"

#include "character/render/shader_view.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "movement/freewalk/free_walk_manager.h"
#include "script/core_dll.h"

namespace Draxen::Entites
{

using Core::CoreDll;
using Game::ShaderView;

Entity::Entity(GameObject* go) : gameObject(go) {}

Entity::~Entity()
{
    if (!clientWorldDataPtr) return;
    CoreDll::OnDestroyActorRenderFinish(id);
    RemoveClientWorldDataPtr();
}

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
    if (isMainPlayer()) {
        copy.doing_type = now.doing_type;
        copy.stand_on_water = now.stand_on_water;
    }
}

void Entity::SetBlindnessBool()
{
    if (shaderView) shaderView->SetDarkWorldAffectEntity(ShaderView::BLINDNESS, true);
}

void Entity::RestoreBlindnessBool()
{
    if (shaderView) shaderView->SetDarkWorldAffectEntity(ShaderView::BLINDNESS, false);
}

void Entity::Describe(TypeBuilder<Entity>& t)
{
    t.Name("Draxen.Entites.Entity").Base<Shared>();
}

static const Registered<Entity> registered;

}
