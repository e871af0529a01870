#pragma once

#include "app/base_manager.h"
#include "core/containers/ordered_map.h"
#include "core/containers/requests.h"
#include "entities/names.h"
#include "host/physics/dynamic_bone.h"
#include "weather/names.h"

#include <optional>

namespace Draxen::DynamicBone
{
class DynamicBoneView;
}

namespace Draxen::Manager
{

/// Gives dynamic bones and their costly collision to the models nearest to the main player, as many as the quality level
/// allows, and turns the weather's wind into that of the dynamic bones.
class DynamicPhysicManager : public DZ::Core::BaseManager
{
public:
    using WindLevel = Weather::WindLevel;

    static constexpr int DYNMIACBONE_UPDATE_INTERVAL = 2;  // late updates

    std::vector<const Type*> GetDeps() override;
    void CommonLateUpdate() override;

    // ---- Models, by the id of their model view
    void RegistDynamicBone(int instanceId, DynamicBone::DynamicBoneView* view);
    void UnregistDynamicBone(int instanceId);
    void RegistCloth(int instanceId, Shared* view, Game::ModelView* modelView);
    void UnregistCloth(int instanceId);
    void UnRegistAll(int instanceId) { dataDic.Remove(instanceId); }

    // ---- Budgets
    bool IsEnableDynamicBoneHighCollision();  // also reads the server's switch again for the passes to come
    bool CanCreateMoreDynamicBoneHighCollision() const;
    bool CanCreateMoreCloth() const;

    // ---- Wind
    /// One that blows in place of the weather's gusts. Without power it is calm.
    struct AskedWind {
        DynamicBoneSetting::WindLevel level = DynamicBoneSetting::Weak;
        DynamicBoneWind wind;
        std::optional<Vector3> direction;  // none keeps the weather's
    };
    static void AskForWind(const Ref<Referable>& asker, const AskedWind& wind);  // the last one blows
    static void WithdrawWind(const Ref<Referable>& asker);
    static void UpdateDynamicBoneWind(WindLevel windLevel);
    static void UpdateClothWind(Vector3 direction, WindLevel windLevel) {}

    static void Describe(TypeBuilder<DynamicPhysicManager>& t);

private:
    struct DynamicPhysicData {
        unsigned updateCount = 0;
        Ref<DynamicBone::DynamicBoneView> dynamicContorller;
        Ref<Shared> clothContorller;
        Ref<Game::ModelView> modelView;  // of the cloth
    };

    static void UpdateWind();
    static void ApplyAskedWind();
    void StepDynamicBones();
    void HandOutBudgets();

    OrderedMap<int, DynamicPhysicData> dataDic;
    int curHighCollisionDynamicBoneCount = 0;
    bool isEnableHighCollision = true;

    static constexpr float windPowerChangeSpeed = 1;  // the share of the remaining difference that a second closes
    inline static Requests<std::optional<AskedWind>> askedWinds;
    inline static std::optional<std::array<DynamicBoneWind, 3>> windsOfGusts;  // while an asked one blows
    inline static float curWindPower = 0, targetWindPower = 0;
    inline static DynamicBoneSetting::WindLevel targetWindLevel = DynamicBoneSetting::Weak;
};

}
