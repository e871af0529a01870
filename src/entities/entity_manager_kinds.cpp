/*
 * Turns the name of a template into an entity of the matching class. CreateEntityClass looks the
 * name up in a table, calls the maker found there with the scene object, then gives the entity its
 * position agent. It does not register the entity by id. A new kind needs a row in the table, and
 * a maker of its own only if it needs more setup than its constructor.
 */
#include "core/game_log.h"
#include "core/transform_ex.h"
#include "entities/entity_main_player.h"
#include "entities/entity_manager.h"
#include "entities/kinds/drop_item_view.h"
#include "entities/kinds/entity_vehicle.h"
#include "host/scene/game_object.h"

#include <algorithm>

namespace Draxen::Manager
{

using namespace Entites;

namespace
{

template <class T>
Held<Entity> MakeKind(GameObject* object)
{
    return Make<T>(object);
}

Held<Entity> MakeMainPlayer(GameObject* object)
{
    // The camera target is looked up in the tree below the object, so the template's hierarchy
    // must be complete by now.
    const auto player = Make<EntityMainPlayer>(object);
    player->cameraTarget = TransformEx::FindRecursive(&object->transform(), "HP_camera_target");
    return player;
}

struct Kind {
    std::string_view name;  // of its template
    Held<Entity> (*make)(GameObject*);
    std::optional<std::string_view> agent;  // the child that is the position agent
};

constexpr std::string_view ITSELF;

const Kind kinds[] = {
    {"Player", MakeKind<EntityPlayer>, "PlayerBody"},
    {"MainPlayer", MakeMainPlayer, "PlayerBody"},
    {"FakeNpc", MakeKind<EntitySprite>, "NpcBody"},
    {"FakeNpcBox", MakeKind<EntitySprite>, "NpcBody"},
    {"MusicBox", MakeKind<EntitySprite>, "PositionAgent"},
    {"Vehicle", MakeKind<EntityVehicle>, "PositionAgent"},
    {"DropItem", MakeKind<Game::DropItemView>, std::nullopt},
};

}

Held<Entity> EntityManager::CreateEntityClass(std::string_view prefabName, GameObject* entObj)
{
    // Whole names are compared, so FakeNpcBox does not match the row of FakeNpc.
    const Kind* const kind = std::ranges::find(kinds, prefabName, &Kind::name);
    if (kind == std::end(kinds)) {
        GameLog::Error("找不到对应的Entity类，无法初始化Entity，prefabname:{0}", prefabName);
        return nullptr;
    }
    const Held<Entity> entity = kind->make(entObj);
    Transform& root = entObj->transform();
    // A kind without an agent name, such as DropItem, gets no position agent here.
    if (kind->agent) entity->SetPositionAgent(kind->agent == ITSELF ? &root : root.Find(*kind->agent).Get());
    return entity;
}

}
