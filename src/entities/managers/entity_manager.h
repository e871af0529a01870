#pragma once

#include "app/base_manager.h"
#include "core/containers/ordered_map.h"
#include "entities/names.h"
#include "entities/records/appearance_arrays.h"
#include "host/maths/vectors.h"
#include "host/object/name_map.h"

namespace Draxen::Manager
{

/// Every entity enters and leaves the client here: builds their shells from templates, keeps them by id, updates them, and
/// tests their triggers against the main player. Scripts may make and destroy entities in the middle of any pass.
class EntityManager : public DZ::Core::BaseManager, public Entites::AppearanceArrays
{
public:
    using Entity = Entites::Entity;
    using Registry = OrderedMap<uint32_t, Held<Entity>>;

    static constexpr int TRIGGER_COUNT_PER_FRAME = 10;

    std::vector<const Type*> GetDeps() override;
    void Destroy() override;
    void CommonUpdate() override;
    void CommonLateUpdate() override;
    void UpdateActorPosition();  // after each frame of the native logic

    // ---- Shells: instances of a kind's template with the entity around them, not yet registered

    void LoadEntityModelAsync(int taskId, const std::string& prefabName);  // answered by `dz.cmd.onEntityShellCreate`
    Held<Entity> LoadEntityModelSync(const std::string& prefabName);       // null without template or class
    void StopAsyncLoadById(const std::string& prefabName, int id);
    void SetShellInstaniateLimit(int limit) { shellInstantiateLimit = limit; }  // a frame; one starts in any case
    void ClearShellAssetCache();
    Held<Entity> CreateEntityClass(std::string_view prefabName, GameObject* entObj);  // null for an unknown kind
    static std::vector<std::string_view> KindNames();                                 // each is that of its template
    Ref<Object> LoadAsset(std::string_view bundleName, const Type& type);

    // ---- The registry. Look-ups return only live entities.

    void Register(uint32_t id, Entity* entity);
    void UnRegister(uint32_t id, Entity* entity);
    Ref<Entity> GetEntity(uint32_t id) const;
    Ref<Entites::MovableEntity> GetMovableEntity(uint32_t id) const;
    Ref<Entites::CombatEntity> GetCombatEntity(uint32_t id) const;
    Ref<Entity> GetEntityByInstanceId(int instanceId) const;  // of its position agent's object or an additional collider
    const Registry& GetEntityDict() const { return entityDict; }
    void RegisterAdditionalCollider(uint32_t id, GameObject* obj);
    void UnregisterAdditionalCollider(uint32_t id, GameObject* obj);

    void RegisterMainPlayer(Entites::EntityMainPlayer* player);
    void UnRegisterMainPlayer() { mainPlayer = nullptr; }
    Ref<Entites::EntityMainPlayer> me() const { return mainPlayer; }  // null while there is none

    // ---- Triggers

    void AddTrigger(Game::TriggerBase* trigger);
    void AddMobilePlatformTrigger(Game::TriggerBase* trigger);
    void RemoveTriggerByEntity(Entity* entity);  // reports an exit for those that the main player is in
    void UpdateTrigger();                        // the next few in turn
    void UpdateMobilePlatformTriggers();         // all of them
    int GetTriggerCount() const { return triggerCount; }

    // ---- Picking by screen point

    Vector3 CreateSphereCollider(uint32_t parentEntityId, Vector3 position, float radius, int index);  // its world position
    void DestroySphereCollider();
    int OnClickSpereCollier(Vector2 pos) const;   // the index of the sphere there, or 0
    int CheckIsClickNPCModel(Vector2 pos) const;  // how many are there, at most 5

    // ---- Props that are updated after the entities, and kept alive until they are removed

    template <class Rod>
    void AddFishRodComp(Rod* rod)  // also until its `LateUpdate` returns false
    {
        if (rod) fishRods.TryAdd(rod->Id(), [held = Held(rod)] { return held->LateUpdate(); });
    }
    template <class Bouquet>
    void AddWeddingBouquetThrowComp(Bouquet* bouquet)
    {
        if (bouquet) bouquets.TryAdd(bouquet->Id(), [held = Held(bouquet)] { held->Update(); });
    }
    void RemoveFishRodComp(Referable* rod);
    void RemoveWeddingBouquetThrowComp(Referable* bouquet);

    static void Describe(TypeBuilder<EntityManager>& t);

private:
    struct RequestedTask {
        int taskId;         // chosen by the scripts
        int insTaskId = 0;  // of the instantiate queue; 0 when that answers within the call
    };
    struct ShellInfo : Shared {
        std::string prefabName;
        Ref<GameObject> asset;
        int64_t assetAsyncTaskId = 0;
        std::vector<RequestedTask> taskList;
    };
    struct PendingTask {
        int taskId = 0;
        Held<ShellInfo> shell;
    };

    Held<ShellInfo> GetOrCreateShellInfo(const std::string& prefabName);
    void OnTemplateLoaded(const Held<ShellInfo>& shell, Ref<Object> asset);
    void AttachAssetToShell(ShellInfo& shell, const Ref<GameObject>& asset);
    void UpdateToInstantiateTasks();
    void OnInstantiate(Ref<GameObject> source, Ref<GameObject> instance, int insTaskId);
    Held<Entity> CreateEntityOrDestroy(std::string_view prefabName, const Ref<GameObject>& instance);

    void ReportTrigger(const Game::TriggerBase& trigger, bool entered) const;
    void ReportPlatform(const Game::TriggerBase& trigger, bool entered) const;

    NameMap<Held<ShellInfo>> shellCache;                      // by kind
    std::unordered_map<int, Held<ShellInfo>> instance2Shell;  // by the id of the template
    OrderedMap<uint64_t, PendingTask> toInstantiateTasks;     // by serial number: the scripts' ids may repeat
    uint64_t lastTaskSerial = 0;
    int shellInstantiateLimit = 10;

    Registry entityDict;
    std::unordered_map<int, Ref<Entity>> entityGoMap;
    std::unordered_map<int, uint32_t> weakEntityGoMap;
    Ref<Entites::EntityMainPlayer> mainPlayer;

    std::vector<Held<Game::TriggerBase>> triggers;
    size_t tickTriggerIndex = 0;
    uint32_t triggersVersion = 0;  // counts the changes of `triggers`
    int triggerCount = 0;          // the main player's own too, which are not kept
    OrderedMap<int, Held<Game::TriggerBase>> mobileTriggers;

    std::vector<Ref<GameObject>> colliders;
    std::unordered_map<int, int> instanceIdToIndexMap;

    OrderedMap<int, Callback<bool()>> fishRods;
    OrderedMap<int, Callback<void()>> bouquets;
};

}
