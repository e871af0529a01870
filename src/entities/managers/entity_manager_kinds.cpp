/*
 * Turns an instance of a template into an entity of the matching class. One table pairs each
 * template name with a factory and a rule for the position agent; CreateEntityClass finds the row,
 * makes the entity around the object and then sets the agent, which Register later reads.
 * KindNames reads the same table, so a new row is enough to make a kind known to both.
 */
#include "app/const/scene_objects.h"
#include "character/model/skeleton_view.h"
#include "core/engine/transform_ex.h"
#include "core/game_log.h"
#include "entities/kinds/creatures/entity_pet.h"
#include "entities/kinds/creatures/entity_puppet.h"
#include "entities/kinds/creatures/entity_puppet_coll.h"
#include "entities/kinds/creatures/entity_sprite.h"
#include "entities/kinds/creatures/entity_vehicle.h"
#include "entities/kinds/drop_item_view.h"
#include "entities/kinds/entity_box_collider.h"
#include "entities/kinds/entity_empty.h"
#include "entities/kinds/entity_flag.h"
#include "entities/kinds/entity_microphone.h"
#include "entities/kinds/entity_mini_game_object.h"
#include "entities/kinds/entity_missile.h"
#include "entities/kinds/entity_monster_leader.h"
#include "entities/kinds/entity_pickup_object.h"
#include "entities/kinds/entity_treasure_box.h"
#include "entities/kinds/fixtures/entity_air_door.h"
#include "entities/kinds/fixtures/entity_boids_group.h"
#include "entities/kinds/fixtures/entity_guide_target.h"
#include "entities/kinds/fixtures/entity_mechanism.h"
#include "entities/kinds/fixtures/entity_portal.h"
#include "entities/kinds/fixtures/entity_range_wall.h"
#include "entities/managers/entity_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/scene/game_object.h"

#include <algorithm>

namespace Draxen::Manager
{

using namespace Entites;

namespace
{

// Gives each entity class a plain function of the same signature, so that the table can hold a
// pointer to it.
template <class T>
Held<Entity> MakeKind(GameObject* object)
{
    return Make<T>(object);
}

Held<Entity> MakeMainPlayer(GameObject* object)
{
    const auto player = Make<EntityMainPlayer>(object);
    // Set here while the concrete type is known, as CreateEntityClass sees only an Entity. The
    // search is recursive, so the node may sit at any depth of the template.
    player->cameraTarget = TransformEx::FindRecursive(&object->transform(), Game::SkeletonView::CAMERA_TARGET_NAME);
    return player;
}

Held<Entity> MakeRangeWall(GameObject* object)
{
    const auto wall = Make<EntityRangeWall>(object);
    // Runs before CreateEntityClass sets the position agent, so InitWall must not count on one.
    wall->InitWall();
    return wall;
}

struct Kind {
    std::string_view name;  // of its template in "Adapter/Actors/"
    // The result is used without a null test, so a factory has to return an entity.
    Held<Entity> (*make)(GameObject*);
    // Three cases: no value leaves the agent unset, ITSELF takes the root of the instance, and
    // another text names the child to look for.
    std::optional<std::string_view> agent;  // the template's child that is the position agent
};

constexpr std::string_view ITSELF;

// Several names may share a class and still differ in their agent: "Trap" and "Mechanism" both
// make an EntityMechanism, but the first uses its root and the second a child. "DropItem" gets no
// agent here.
const Kind kinds[] = {
    {"Player", MakeKind<EntityPlayer>, "PlayerBody"},
    {"MainPlayer", MakeMainPlayer, "PlayerBody"},
    {"Npc", MakeKind<EntityPuppet>, "NpcBody"},
    {"NpcCollCapsule", MakeKind<EntityPuppetColl>, "NpcBody"},
    {"NpcCollBox", MakeKind<EntityPuppetColl>, "NpcBody"},
    {"FakeNpc", MakeKind<EntitySprite>, "NpcBody"},
    {"FakeNpcBox", MakeKind<EntitySprite>, "NpcBody"},
    {"MusicBox", MakeKind<EntitySprite>, GameConst::POSITION_AGENT},
    {"Pet", MakeKind<EntityPet>, "PetBody"},
    {"Vehicle", MakeKind<EntityVehicle>, GameConst::POSITION_AGENT},
    {"Missile", MakeKind<EntityMissile>, ITSELF},
    {"Flag", MakeKind<EntityFlag>, GameConst::POSITION_AGENT},
    {"MonsterLeader", MakeKind<EntityMonsterLeader>, GameConst::POSITION_AGENT},
    {"PickupObject", MakeKind<EntityPickupObject>, GameConst::POSITION_AGENT},
    {"RangeWall", MakeRangeWall, ITSELF},
    {"Trap", MakeKind<EntityMechanism>, ITSELF},
    {"Mechanism", MakeKind<EntityMechanism>, GameConst::POSITION_AGENT},
    {"StaticObject", MakeKind<EntityMechanism>, GameConst::POSITION_AGENT},
    {"Microphone", MakeKind<EntityMicrophone>, ITSELF},
    {"BoidsGroup", MakeKind<EntityBoidsGroup>, ITSELF},
    {"DropItem", MakeKind<Game::DropItemView>, std::nullopt},
    {"Empty", MakeKind<EntityEmpty>, ITSELF},
    {"AirDoor", MakeKind<EntityAirDoor>, ITSELF},
    {"Portal", MakeKind<EntityPortal>, GameConst::POSITION_AGENT},
    {"MiniGameObject", MakeKind<EntityMiniGameObject>, "MiniGameObjectBody"},
    {"BoxCollider", MakeKind<EntityBoxCollider>, GameConst::POSITION_AGENT},
    {"TreasureBox", MakeKind<EntityTreasureBox>, GameConst::POSITION_AGENT},
    {"GuideTarget", MakeKind<EntityGuideTarget>, ITSELF},
};

}

// In the order of the table. The views point to string literals and so stay valid for the whole
// run.
std::vector<std::string_view> EntityManager::KindNames()
{
    std::vector<std::string_view> names;
    for (const Kind& kind : kinds) names.push_back(kind.name);
    return names;
}

Held<Entity> EntityManager::CreateEntityClass(std::string_view prefabName, GameObject* entObj)
{
    // The match is exact, including upper and lower case.
    const Kind* const kind = std::ranges::find(kinds, prefabName, &Kind::name);
    if (kind == std::end(kinds)) {
        GameLog::Error("找不到对应的Entity类，无法初始化Entity，prefabname:{0}", prefabName);
        // The object is left untouched, and getting rid of it stays with the caller;
        // CreateEntityOrDestroy does that.
        return nullptr;
    }
    const Held<Entity> entity = kind->make(entObj);
    Transform& root = entObj->transform();
    // For "Pet" this looks for "PetBody" under the root, for "Missile" it passes the root, and for
    // "DropItem" it is skipped.
    if (kind->agent) entity->SetPositionAgent(kind->agent == ITSELF ? &root : root.Find(*kind->agent).Get());
    return entity;
}

}
