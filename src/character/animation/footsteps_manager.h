#pragma once

#include "app/base_manager.h"
#include "character/animation/step_emitter_item.h"
#include "entities/names.h"

#include <span>
#include <unordered_map>

namespace Draxen
{
class LuaTable;
}

namespace Draxen::Manager
{

/// Knows the effects and the sound of a step on each ground, and draws footprints, routes and path markers as particles.
class FootstepsManager : public DZ::Core::BaseManager
{
public:
    struct Footsteps {
        std::string material;
        std::string leftFx, rightFx, rideFx;
        float surface = 0;  // parameter of the step's sound
    };

    bool bInitFootsteps = false;

    void InitFootstepsInfo(const LuaTable* data);  // throws at an index that is taken
    void SetReplaceFootsteps(const LuaTable* data);
    void ClearAllReplaceFootsteps() { replaceFootsteps.clear(); }
    void SetSpecialFootsteps(bool isSpecial, int soundKey, std::string_view effectLeft, std::string_view effectRight);
    void SetRideSpecialFootsteps(bool isSpecial, std::string_view rideEffect);

    // Null without a record. Don't keep one across a script call.
    const Footsteps* GetFootstepInfo(int materialId, bool isInRide) const;
    const Footsteps* GetNpcFootstepInfo(int materialId) const;
    int GetMaterialIDWithWeather(int materialId) const;

    // False when nothing was drawn: the caller then plays the effect in the ordinary way.
    bool EmitFootStep(Entites::EffectItemInfo* info, Game::EffectGenerator* generator);
    bool EmitRoute(Entites::EffectItemInfo* info, Game::EffectGenerator* generator, Vector3 position, Vector3 euler);
    void ClearRoute(Entites::EffectItemInfo* info, Game::EffectGenerator* generator);
    void SetupPathPoint(std::string_view assetPath, int maxCount);
    void UpdatePathPoint(std::span<const Vector3> points, int count);

    void StopFootStep(bool force);  // without `force` the prints fade out first
    void GetParticleCount(int& prevCount, int& currentCount) const;

    void CommonUpdate() override;
    void Destroy() override;

    static void Describe(TypeBuilder<FootstepsManager>& t);

private:
    Held<StepEmitterItem> SelectEmitter(Held<StepEmitterItem>& slot, const std::string& path, int layer);
    Held<StepEmitterItem> GetStepEmitter(const Entites::EffectItemInfo& info, const Game::EffectGenerator& generator);
    void Park(Held<StepEmitterItem>& slot);

    std::unordered_map<int, Footsteps> footstepsDic, npcFootstepsDic, replaceFootsteps;
    Footsteps specialFootsteps, rideSpecialFootsteps;
    bool isUsingSpecial = false, isUsingRideSpecial = false;

    Held<StepEmitterItem> currentItem, pathPointEmitterItem;
    std::vector<Held<StepEmitterItem>> unloadingItems;  // until their last particle is gone
    std::string pathPointAssetPath;
    int pathPointMaxCount = 0;
};

}
