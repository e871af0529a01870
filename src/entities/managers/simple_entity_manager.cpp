/*
 * Keeps lightweight entities by id and attaches up to six effect objects, the marks, to the one
 * whose id is locked. Removed entities go to a pool with their scene object switched off, and the
 * next creation takes them from there. Each mark is loaded once, on first need, and its single
 * instance then moves between the locked entity and the common root, where it waits at scale zero.
 * Two masks, one for everyone and one per entity, decide which marks are wanted, while
 * lockedEffectTypeFlag records which are attached. The lock is held as an id, so it may be set
 * before its entity exists.
 */
#include "entities/managers/simple_entity_manager.h"

#include "app/app_facade.h"
#include "app/const/layer_define.h"
#include "app/const/scene_objects.h"
#include "core/text.h"
#include "entities/player/entity_main_player.h"
#include "host/object/describe.h"
#include "host/physics/primitive_colliders.h"
#include "host/scene/game_object.h"
#include "host/scene/scenes.h"
#include "resources/caches/preload_manager.h"

namespace Draxen::Manager
{

namespace
{

// The path is completed by MarkPath. Offset and rotation are local to the entity that carries the
// mark.
struct LockedEffectConfig {
    std::string_view path;
    Vector3 scale, offset, rotation;
};

// Indexed by LOCKED_EFFECT_TYPE. The types start at 1, so the first entry is an empty filler that
// must stay.
const LockedEffectConfig markConfigs[SimpleEntityManager::END] = {
    {},
    {"scope/ef_ui_choice_block_blue", {1, 1, 1}, {0, 1, 0}, {0, 0, 0}},
    {"scope/ef_ui_choice_block_red", {1, 1, 1}, {0, 1, 0}, {0, 0, 0}},
    {"scope/ef_1001_04", {1, 1, 1}, {0, 0, 0}, {0, 0, 0}},
    {"common/ef_1001_07", {1, 1, 1}, {0, 0, 0}, {0, 90, 0}},
    {"npc/ef_targetline_green_01", {0.2f, 0.2f, 1}, {0, 1, 0}, {0, 0, 0}},
    {"npc/ef_targetline_red_01", {0.2f, 0.2f, 1}, {0, 1, 0}, {0, 0, 0}},
};

// END is 7, so this is 128 - 2 = 126: bits 1 to 6 are set, and bit 0, which belongs to no type, is
// clear.
constexpr int ALL_MARKS = (1 << SimpleEntityManager::END) - 2;

bool Has(int mask, int type)
{
    return mask >> type & 1;
}

std::string MarkPath(int type)
{
    return Format("effect/prefabs/{0}.prefab", markConfigs[type].path);
}

}

void SimpleEntityManager::Init()
{
    if (simpleEntityRoot) return;
    // The root outlives scene loads, so one that already exists is taken over rather than doubled.
    Ref<GameObject> root = GameObject::Find(GameConst::SIMPLE_ENTITY_ROOT);
    if (!root) {
        root = GameObject::Create(GameConst::SIMPLE_ENTITY_ROOT);
        Scenes::KeepAcrossLoads(root.Get());
    }
    simpleEntityRoot = &root->transform();
}

void SimpleEntityManager::Destroy()
{
    // This map is the one to walk because it holds the pooled entities as well; simpleEntityDict
    // would miss their switched-off objects.
    for (const auto& [objectId, entity] : std::exchange(goId2EntityDict, {})) {
        if (entity->gameObject) DestroyLater(entity->gameObject.Get());
    }
    entPool.clear();
    simpleEntityDict.clear();
    ClearLockedEffect();
}

// ---- Entities

Ref<Transform> SimpleEntityManager::CreateSimpleEntity(uint32_t id)
{
    if (const auto known = GetSimpleEntity(id)) return &known->gameObject->transform();

    // A pooled entity comes back with its object, collider and entry in goId2EntityDict. Its id
    // and mask are set anew below, but the object still bears the name of its first id, and its
    // position is the old one until it is updated.
    const Held<SimpleEntity> entity = entPool.empty() ? Make<SimpleEntity>() : entPool.back();
    if (!entPool.empty()) entPool.pop_back();
    if (entity->gameObject)
        entity->gameObject->SetActive(true);
    else
        MakeObject(*entity, id);
    entity->id = id;
    entity->lockedEffectMask = 0;
    simpleEntityDict[id] = entity;
    // The lock may have been set before this entity existed, or have outlived its removal. The
    // entity must already be in simpleEntityDict, where the refresh looks it up.
    if (id == lockedId) RefreshLockedEffect();
    return &entity->gameObject->transform();
}

void SimpleEntityManager::MakeObject(SimpleEntity& entity, uint32_t id)
{
    entity.gameObject = GameObject::Create(std::to_string(id));
    entity.gameObject->transform().SetParent(simpleEntityRoot.Get());
    entity.gameObject->layer = LayerDefine::LAYER_PLAYER;
    const auto collider = entity.gameObject->AddComponent<CapsuleCollider>();
    // With a height of 2 and its centre 1 above the origin, the capsule reaches from 0 to 2, so
    // the object's position is at its feet.
    collider->SetCenter(Vector3::Up);
    collider->SetRadius(0.25f);
    collider->SetHeight(2);
    collider->SetDirection(1);
    goId2EntityDict[entity.gameObject.Id()] = &entity;
}

void SimpleEntityManager::RemoveSimpleEntity(uint32_t id)
{
    // The marks have to leave before the object is switched off and pooled, or they would vanish
    // with it. The locked id is kept, so an entity created later with the same id gets them back.
    if (id == lockedId) StopAllLockedEffect();
    const auto removed = simpleEntityDict.extract(id);
    if (!removed || !removed.mapped()->gameObject) return;
    removed.mapped()->gameObject->SetActive(false);
    entPool.push_back(removed.mapped());
}

void SimpleEntityManager::UpdateSimpleEntityPosition(uint32_t id, float x, float y, float z, float)
{
    if (const auto entity = GetSimpleEntity(id)) entity->gameObject->transform().SetPosition({x, y, z});
}

Ref<SimpleEntity> SimpleEntityManager::GetSimpleEntity(uint32_t id) const
{
    const auto found = simpleEntityDict.find(id);
    return found != simpleEntityDict.end() ? found->second.Get() : nullptr;
}

Ref<SimpleEntity> SimpleEntityManager::GetEntityByInstanceId(int instanceId) const
{
    const auto found = goId2EntityDict.find(instanceId);
    return found != goId2EntityDict.end() ? found->second.Get() : nullptr;
}

// ---- The lock

void SimpleEntityManager::SetLockedId(uint32_t newLockedId)
{
    // Everything is detached while the old entity may still carry it. A mark that the new entity
    // suppresses would otherwise stay behind on the old one.
    StopAllLockedEffect();
    lockedId = newLockedId;
    RefreshLockedEffect();
}

void SimpleEntityManager::SetLockedEffectMask(int mask)
{
    lockedEffectMask = mask;
    const auto entity = LockedEntity();
    // Nothing is touched when the attached marks are already the wanted ones. Otherwise all are
    // detached first, since a refresh only adds marks and can't take away one that is newly
    // suppressed.
    if (!entity || lockedEffectTypeFlag == WantedMarks(*entity)) return;
    StopAllLockedEffect();
    RefreshLockedEffect();
}

void SimpleEntityManager::UpdateSimpleEntityLockedEffectMask(uint32_t entityId, int mask)
{
    const auto entity = GetSimpleEntity(entityId);
    if (!entity || std::exchange(entity->lockedEffectMask, mask) == mask) return;
    if (entityId == lockedId) RefreshLockedEffect();
}

Ref<SimpleEntity> SimpleEntityManager::LockedEntity() const
{
    return lockedId != 0 ? GetSimpleEntity(lockedId) : nullptr;
}

int SimpleEntityManager::WantedMarks(const SimpleEntity& entity) const
{
    // A bit in either mask is enough to suppress a mark. With 6 in the common mask and 64 in the
    // entity's, 126 & ~70 = 56 is left, which is types 3, 4 and 5.
    return ALL_MARKS & ~(lockedEffectMask | entity.lockedEffectMask);
}

// ---- Its marks

void SimpleEntityManager::RefreshLockedEffect()
{
    const auto entity = LockedEntity();
    if (!entity) return;
    for (int type = BODY_FRIEND; type < END; ++type) {
        if (!Has(WantedMarks(*entity), type)) continue;
        if (marks[type].object) AttachEffectGo(*entity, type);
        // A load that ended without an object stays at Over, so it isn't asked for again until
        // ClearLockedEffect resets the marks.
        if (marks[type].load != Mark::Load::NotAsked) continue;
        // Set before the request, because OnMarkLoaded accepts an asset only in this state and
        // would turn it away if the answer came within the call.
        marks[type].load = Mark::Load::Running;
        PreloadManager::Instance().LoadPrefabAsync(MarkPath(type), Call(this, &SimpleEntityManager::OnMarkLoaded, type));
    }
}

void SimpleEntityManager::StopAllLockedEffect()
{
    for (int type = BODY_FRIEND; type < END; ++type) {
        if (!Has(lockedEffectTypeFlag, type) || !marks[type].object) continue;
        Transform& node = marks[type].object->transform();
        node.SetParent(simpleEntityRoot.Get());
        // The instance is kept for the next lock, and scale zero hides it meanwhile.
        // AttachEffectGo sets the scale again.
        node.SetLocalScale(Vector3::Zero);
    }
    lockedEffectTypeFlag = 0;
}

void SimpleEntityManager::OnMarkLoaded(int type, Ref<Object> asset)
{
    Mark& mark = marks[type];
    if (mark.load != Mark::Load::Running)
        return PreloadManager::Instance().ReturnPrefab(asset.As<GameObject>());  // from before a restart
    mark.load = Mark::Load::Over;
    mark.prefab = asset.As<GameObject>();
    if (mark.prefab) mark.object = PreloadManager::Instance().GetInstance(MarkPath(type), mark.prefab);
    if (!mark.object) return;

    mark.object->transform().SetParent(simpleEntityRoot.Get());
    mark.object->transform().SetLocalScale(Vector3::Zero);
    // The lock is looked up now, as it may have moved to another entity or been lifted during the
    // load.
    if (const auto entity = LockedEntity(); entity) AttachEffectGo(*entity, type);
}

void SimpleEntityManager::AttachEffectGo(const SimpleEntity& entity, int type)
{
    const LockedEffectConfig& config = markConfigs[type];
    Transform& node = marks[type].object->transform();
    node.SetParent(&entity.gameObject->transform());
    node.gameObject().Visit(true, [&](GameObject& object) { object.layer = entity.gameObject->layer; });
    node.SetLocalScale(config.scale);
    node.SetLocalPosition(config.offset);
    node.SetLocalEulerAngles(config.rotation);
    lockedEffectTypeFlag |= 1 << type;
    // The line is stretched at once; otherwise it would show its configured place and size until
    // the next update.
    if (type == LINK_FRIEND || type == LINK_ENEMY) UpdateLockedEffectLinkPosAndRot();
}

/// Stretches the line from the locked entity to the main player.
void SimpleEntityManager::UpdateLockedEffectLinkPosAndRot()
{
    // The enemy line takes precedence when both are attached.
    const int type = Has(lockedEffectTypeFlag, LINK_ENEMY) ? LINK_ENEMY : LINK_FRIEND;
    if (!Has(lockedEffectTypeFlag, type) || !marks[type].object) return;
    const auto entity = LockedEntity();
    const auto me = AppFacade::me();
    if (!entity || !me || !me->positionAgent) return;

    const LockedEffectConfig& config = markConfigs[type];
    const Vector3 from = entity->gameObject->transform().position() + config.offset;
    // The offset grows with the player: at a world scale of 2, (0, 1, 0) becomes (0, 2, 0).
    const Vector3 to = me->positionAgent->position() + Vector3::Scale(config.offset, me->positionAgent->worldScale());
    const float length = Vector3::Distance(from, to);
    Transform& line = marks[type].object->transform();
    // The line is centred halfway and turned along its z axis. From (0, 1, 0) to (0, 1, 4) it
    // stands at (0, 1, 2) with a z scale of 4. Ends that coincide give no direction to look in,
    // hence the plain rotation for tiny lengths.
    line.SetPositionAndRotation((from + to) * 0.5f, length > 0.00001f ? Quaternion::LookRotation(to - from) : Quaternion());
    line.SetLocalScale({config.scale.x, config.scale.y, length * config.scale.z});
}

void SimpleEntityManager::ClearLockedEffect()
{
    // The exchange puts every mark back to NotAsked, by which OnMarkLoaded recognises a load that
    // was still running and returns its prefab. Here the instance goes first and then the prefab
    // that it was made from.
    for (const Mark& mark : std::exchange(marks, {})) {
        DestroyLater(mark.object.Get());
        if (mark.prefab) PreloadManager::Instance().ReturnPrefab(mark.prefab);
    }
    lockedId = 0;
    lockedEffectTypeFlag = lockedEffectMask = 0;
}

void SimpleEntityManager::Describe(TypeBuilder<SimpleEntityManager>& t)
{
    t.Name("Draxen.Manager.SimpleEntityManager").Base<DZ::Core::BaseManager>();
    t.Method("CreateSimpleEntity", &SimpleEntityManager::CreateSimpleEntity);
    t.Method("RemoveSimpleEntity", &SimpleEntityManager::RemoveSimpleEntity);
    t.Method("UpdateSimpleEntityPosition", &SimpleEntityManager::UpdateSimpleEntityPosition);
    t.Method("SetLockedId", &SimpleEntityManager::SetLockedId);
    t.Method("SetLockedEffectMask", &SimpleEntityManager::SetLockedEffectMask);
    t.Method("UpdateSimpleEntityLockedEffectMask", &SimpleEntityManager::UpdateSimpleEntityLockedEffectMask);
}

static const Registered<SimpleEntityManager> registered;

}
