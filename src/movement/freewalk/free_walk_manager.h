#pragma once

#include "app/base_manager.h"
#include "app/const/res_const.h"
#include "entities/names.h"
#include "host/maths/vectors.h"
#include "host/object/data_asset.h"
#include "render/environment/water/under_water_set.h"
#include "script/names.h"

namespace Draxen::FreeWalk
{

class FreeWalkSceneEntity;

/// A scene that the login panel offers.
struct FreeWalkSceneInfo {
    std::string sceneName;
    Vector4 bornPosition;  // w is the yaw

    static void Describe(TypeBuilder<FreeWalkSceneInfo>& t);
};

/// The list of those scenes.
class ConfigAsset : public DataAsset
{
public:
    std::vector<FreeWalkSceneInfo> levels;

    static void Describe(TypeBuilder<ConfigAsset>& t);
};

/// Lets a developer walk a scene without a server, and remembers the last place in each.
class FreeWalkManager : public DZ::Core::BaseManager
{
public:
    static constexpr std::string_view HUD_UI = Const::ResUIConst::HUD_UI, LOGIN_UI = Const::ResUIConst::LOGIN_UI;

    static inline bool FREE_WALK_MODE = false;  // it is on
    static inline bool NO_COLLIDER = false;     // forward flight ignores collisions
    static inline bool fullShadow = false;      // read by the scripts' shadow settings

    static void EnterFreeWalk();
    static void LeaveFreeWalk();
    static bool NoColliderMode() { return FREE_WALK_MODE && NO_COLLIDER; }

    void Destroy() override;

    Ref<GameObject> OpenLoginPanel() { return login.Open(LOGIN_UI); }
    void CloseLoginPanel() { login.Close(); }
    Ref<GameObject> OpenHudPanel();
    void CloseHudPanel() { hud.Close(); }
    bool isWalking() const { return static_cast<bool>(hud.instance); }

    // The player is built in its first frame. Without one the toggles do nothing.
    void CreateFreeWalkPlayer(LuaTable* proxy);
    void ToggleFly();
    bool ToggleDiving();  // the toggles return the new state
    bool IsInDiving() const;
    bool ToggleUnderWaterEffect();
    static bool underWaterEffectIsOn() { return UnderWaterSpace::UnderWaterSet::isUnderWater; }

    void SaveLastPosition();
    static void SavePosistion(const std::string& scene, Vector4 pos);
    Vector4 GetLastPosition() const;  // in the current scene
    Vector4 GetLastPosition(const std::string& scene) const;
    Vector4 GetBornPosition(std::string_view scene) const;  // zero for an unknown one

    static void Describe(TypeBuilder<FreeWalkManager>& t);

    Callback<void(Entites::Entity*)> actionShellCreated;
    Callback<void()> actionInitCamera;
    std::vector<FreeWalkSceneInfo> levelList;  // by name
    Ref<FreeWalkSceneEntity> player;

private:
    struct Panel {
        Ref<GameObject> asset, instance;

        Ref<GameObject> Open(std::string_view path);
        void Close();
    };

    Panel login, hud;
};

}
