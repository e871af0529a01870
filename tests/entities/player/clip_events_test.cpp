/*
 * Fires animation events at the player's model, as his clips would, and checks what comes of them:
 * sounds, the bone his sword hangs on, the camera's shake and the script callbacks. Fire calls the
 * handler by name on the animator's object and lets a tenth of a second pass before the test
 * looks. The player is at hand both in C++ and as the Lua global me, so state may be set from
 * either side.
 */
#include "camera/camera_manager.h"
#include "character/model/model_view.h"
#include "core/text.h"
#include "entities/player/entity_main_player.h"
#include "host/animation/animation_clip.h"
#include "host/animation/animator.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "support/sounding_game.h"

using namespace Draxen;
using host::Value;

namespace
{

constexpr char Warning[] = "event:/People/warning";

/// Sends the player's model what its clips carry.
class ClipEvents : public SoundingGame
{
protected:
    void SetUp() override
    {
        SoundingGame::SetUp();
        Run("me = dz.me.entity");
        me = AppFacade::me().Get();
    }
    template <class T>
    void Fire(std::string_view event, const T& argument)
    {
        EXPECT_EQ(me->modelView->animator()->gameObject().CallByName(event, Value::Of(argument)), 1) << event;
        Play(0.1);
    }
    /// Where his sword hangs, and whether it can be seen.
    std::string Sword() const
    {
        const auto sword = me->modelView->GetWeaponTransform(0);
        // Inactive parents count as well, so this is what is really seen rather than the sword's
        // own switch.
        return sword->parent()->name() + (sword->gameObject().activeInHierarchy() ? "" : " hidden");
    }

    host::Held<Entites::EntityMainPlayer> me;
};

}

TEST_ALONE(ClipEvents, HeHearsHisOwnVariantOfASound)
{
    const std::string own = Format("{0}_1P", Warning);
    for (const char* event : {"PlayAudio", "PlayAudioBind"}) {
        Fire(event, std::string(Warning));
        EXPECT_EQ(InstancesOf(own), 1) << event;
        Play(1);
        me->deformed = true;
        Fire(event, std::string(Warning));
        EXPECT_EQ(InstancesOf(Warning), 1) << event;
        EXPECT_EQ(InstancesOf(own), 0) << event;
        Play(1);
        me->deformed = false;
        me->SetAniEventEnablePlayAudio(false);
        Fire(event, std::string(Warning));
        EXPECT_EQ(InstancesOf(Warning), 0) << event;
        me->SetAniEventEnablePlayAudio(true);
    }
}

TEST_ALONE(ClipEvents, AClipMovesHisSwordUnlessHeFights)
{
    Run(R"(me.modelView:ChangeModel(require("game.looks").record {weapon = 5001}))");
    Play(2);
    me->weaponMaskOutCombat = 0;
    Run("me:ChangeWeaponState(0, true)");
    // In combat both events must leave the sword in his right hand; out of combat the same events
    // take effect.
    me->inCombat = true;
    Fire("WithdrawWeapon", 0);
    Fire("ChangeWeaponNode", std::string("0@HP_hand_left"));
    EXPECT_EQ(Sword(), "HP_hand_right");
    me->inCombat = false;
    Fire("WithdrawWeapon", 0);
    EXPECT_EQ(Sword(), "HP_back hidden");

    Run("me:SetWeaponVisible(0, true)");
    Fire("ChangeWeaponNode", std::string("0@HP_hand_left"));
    // The event wants a weapon's number, one @ and a node; these lack the node, have one part too
    // many or start with no number, and leave the sword where it was.
    for (const char* malformed : {"0", "0@HP_back@HP_back", "left@HP_back"}) Fire("ChangeWeaponNode", std::string(malformed));
    EXPECT_EQ(Sword(), "HP_hand_left");
}

TEST_ALONE(ClipEvents, AClipShakesTheCameraAndStagesTheFlyingShow)
{
    Run(R"(local cameras = Draxen.AppFacade.cameraManager
        cameras:SetShakeRatio(1, false)
        me.actionFlyShowModelVisible = function(isShown) body = isShown end
        me.actionFlyShowWingVisible = function(isShown) wings = isShown end)");
    const auto sway = host::New<AnimationClip>();
    sway->name = "sway";
    // Holds x at 1 for one second, well beyond the 0.5 checked below.
    sway->SetCurve("MainCamera", "Transform", "localPosition.x", AnimationCurve::Linear(0, 1, 1, 1));
    // The event brings just a name, so the manager must have met the clip before; playing and
    // stopping it does that.
    AppFacade::cameraManager->PlayCameraShake(sway.Get());
    AppFacade::cameraManager->StopCameraShake();
    const Transform& eye = Manager::CameraManager::worldCamera()->transform();
    const Vector3 before = eye.localPosition();
    Fire("CameraShake", std::string("sway"));
    EXPECT_GT(Vector3::Distance(eye.localPosition(), before), 0.5f);
    Play(2);
    EXPECT_EQ(eye.localPosition(), before);

    Fire("FlyShowModelVisible", 0);
    Fire("FlyShowWingVisible", 1);
    // Comparing with false, not just testing it, tells a callback that came from one that never
    // did, where body would be nil.
    EXPECT_TRUE(Lua<bool>("body == false and wings == true"));
}
