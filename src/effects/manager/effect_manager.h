#pragma once

#include "app/base_manager.h"
#include "core/containers/ordered_map.h"
#include "entities/names.h"
#include "host/object/no_case.h"

namespace Draxen::Manager
{

/// Keeps the effect generator of each owner, until the owner is gone and its last effect has ended. It also holds the skill
/// effects of all entities to two budgets: one for casts, one for hits.
class EffectManager : public DZ::Core::BaseManager
{
public:
    void Init() override;
    void CommonUpdate() override;
    void Destroy() override;

    // ---- Generators
    Held<Game::EffectGenerator> CreateGenerator(int ownerId);  // returns the one that the owner has already, if any
    Held<Game::EffectGenerator> GetGenerator(int id) const;    // null for an unknown owner
    const OrderedMap<int, Held<Game::EffectGenerator>>& GetGenerators() const { return generators; }
    int GetGeneratorsCount() const { return generators.Count(); }
    void OnOwnerDestroy(int generatorId, bool ignoreEffectLifetime);
    void ClearGeneratorsOnChangeScene();  // ends the effects that destroyed entities left, except the main player's

    // ---- Skill effects. Every type that is no hit counts as a cast.
    void InitMaxSkillEffect(int maxCast, int maxHit, bool isPlayImportantInUpperLimit);
    bool CheckCanAddSkillEffect(int effectType, const Entites::EffectItemInfo& effectInfo) const;
    void OnAddSkillEffect(int effectType, uint32_t entityId, int effectId);  // a hit beyond the budget stops the oldest
    void OnDeleteSkillEffect(int effectType, uint32_t entityId, int effectId);
    void OnDeleteAllEffect(uint32_t entityId);
    // The last digit of a skill effect's type is its role: 1 comes with the cast, 2 with a hit. The other digits are the
    // scripts'.
    static bool IsSkillCastEffect(int effectType) { return effectType % 10 == 1; }
    static bool IsSkillHitEffect(int effectType) { return effectType % 10 == 2; }
    int castEffectCount() const { return casts.count; }
    int hitEffectCount() const { return hits.count; }

    // ---- For the scripts; loaded once
    Ref<Texture> LoadTexture(std::string_view path);
    Ref<Material> LoadMaterial(std::string_view path);

    Ref<Transform> worldEffectRoot;

    static void Describe(TypeBuilder<EffectManager>& t);

private:
    struct SkillEffectInfo {
        int effectId = 0;
        double time = 0;  // game time at which it was counted
    };
    struct Budget {
        void Add(uint32_t entityId, SkillEffectInfo effect);
        void Remove(uint32_t entityId, int effectId);
        void RemoveAll(uint32_t entityId);

        OrderedMap<uint32_t, std::vector<SkillEffectInfo>> byEntity;
        int count = 0;
    };

    void StopOverMaxHitEffect(uint32_t newEntityId, int newEffectId);
    void ReleaseIfDone(int ownerId, Game::EffectGenerator& generator);

    OrderedMap<int, Held<Game::EffectGenerator>> generators;
    Budget casts, hits;
    struct Limits {
        int casts = 20, hits = 6;
        bool playImportantInUpperLimit = false;
    } limits;
    NoCaseMap<Ref<Texture>> path2Texture;
    NoCaseMap<Ref<Material>> path2Material;
};

}
