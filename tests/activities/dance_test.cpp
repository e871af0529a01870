/*
 * Plays composed dances on the player's body, on an avatar in the UI and through timelines, and
 * checks that the dancer moves without jumps and that nothing stays changed afterwards. A
 * controller comes from the dancer manager, gets its clips through AddClip, which also works out
 * where the following clip begins, and then moves the model as frames pass. OfPlayer, Compose and
 * ExpectSeamless carry that path for many of the tests. The last tests check the parts on their
 * own: ribbon offsets, timeline tracks and the analyzer that scores which clip suits the next
 * moment.
 */
#include "activities/dance/dance_analyzer.h"
#include "activities/dance/dance_controller.h"
#include "activities/dance/dance_director_track.h"
#include "activities/dance/dance_ribbon_offset_controller.h"
#include "activities/dance/dancer_manager.h"
#include "activities/dance/root_motion_track.h"
#include "app/const/game_config.h"
#include "app/game_manager.h"
#include "camera/camera_manager.h"
#include "character/animation/manager/playable_manager.h"
#include "character/animation/view/animator_view.h"
#include "character/model/model_view.h"
#include "character/model/skeleton_view.h"
#include "core/text.h"
#include "effects/manager/effect_generator.h"
#include "entities/player/entity_main_player.h"
#include "entities/records/view_info_entity.h"
#include "host/animation/animation_clip.h"
#include "host/animation/animator.h"
#include "host/animation/timeline/timeline_director.h"
#include "host/net/scripted_transport.h"
#include "host/object/json.h"
#include "host/render/camera.h"
#include "render/shared_assets.h"
#include "resources/pack/controller_baker.h"
#include "script/lua_table.h"
#include "support/loaded_content.h"
#include "support/sample_game.h"
#include "ui/avatar/ui_avatar.h"
#include "ui/framework/ui_manager.h"

using namespace Draxen;
using namespace Draxen::Dancer;

class Dance : public SampleGame
{
protected:
    static Held<DanceController> OfPlayer()
    {
        Run("dz.me:standAt(dz.me.position)");
        return AppFacade::dancerManager->CreateDanceController(Lua<uint32_t>("dz.me.id"));
    }

    /// Two metres ahead, one more while turning right, and one to the right of that: the last clip begins three metres off.
    static void Compose(DanceController& dance)
    {
        dance.physique = Physique;
        // The pair puts half of the stride at a quarter of its two seconds. The string beside it
        // is no pair and must be passed over without harm.
        dance.AddClip("stride", 2, 0.1f, Lua<Held<LuaTable>>("{{0.25, 0.5}, 'no beat'}").Get(), -1, -1);
        // With -1 the clip keeps its own length. That is one second here, as the total of four
        // seconds in ExpectSeamless shows.
        dance.AddClip("turn", -1, 0.1f, nullptr, -1, -1);
        dance.AddClip("sidestep", 1, 0.1f, nullptr, 0, 30);
    }

    static void ExpectSeamless(DanceController& dance)
    {
        Compose(dance);
        ASSERT_EQ(dance.duration(), 4);
        const Transform& model = *dance.modelTransform();
        bool ended = false;
        dance.stopCallback = [&] { ended = true; };
        dance.Play();
        Vector3 last;
        // A frame passes before the state is tested, so the loop ends without comparing the frame
        // in which the model is put back; that jump is intended.
        for (Play(FRAME); dance.isPlaying(); Play(FRAME)) {
            // The fastest stretch is the first half second, with one metre at 2 m/s. The bound
            // leaves a tenth above that, so a jump at a seam would exceed it.
            EXPECT_LT(Vector3::Distance(last, model.localPosition()), 2.2f * FRAME) << dance.playedTime;
            last = model.localPosition();
            // At an even pace he would be at 0.5 metres here. The beat brings him to one metre,
            // half of the stride.
            if (std::abs(dance.playedTime - 0.5) < FRAME / 2) EXPECT_NEAR(last.z, 1, 0.04) << "the beat";
        }
        EXPECT_TRUE(ended);
        // The callback refers to a local variable, and the controller lives on after this
        // function.
        dance.stopCallback = nullptr;
        // The turn ends at z = 3, facing along x. His right is then towards -z, so the step to the
        // side ends at z = 2.
        EXPECT_LT(Vector3::Distance(last, {0, 0, 2}), 0.06f);
        EXPECT_EQ(model.localPosition(), Vector3::Zero);
        EXPECT_EQ(model.localRotation(), Quaternion::Identity);
    }

    static void BendInStride()
    {
        const std::string spine = "Bip001/Bip001 Pelvis/Bip001 Spine/Bip001 Spine1";
        const auto clip = SharedAssets::Load<AnimationClip>("DanceAnimations/stride.anim");
        // This changes the loaded clip itself, so it has to run before a dance is composed from
        // it. Both curves are constant, which makes the expected pose the same at whatever time it
        // is checked.
        clip->SetCurve(spine, "Transform", "localEulerAngles.x", AnimationCurve::Linear(0, 40, 1, 40));
        clip->SetCurve(spine + "/Bip001 Spine2/HP_back", "Transform", "localPosition.y",
                       AnimationCurve::Linear(0, 0.05f, 1, 0.05f));
    }

    static constexpr int Physique = 10004;
};

TEST_ALONE(Dance, HasNoSeamsForAnEntityAndLeavesNothingBehind)
{
    const auto dance = OfPlayer();
    ExpectSeamless(*dance);
    dance->ClearTrack();
    // The second run shows that ClearTrack leaves no clip or offset of the first behind; the total
    // would be more than four seconds otherwise.
    ExpectSeamless(*dance);

    const auto director = AppFacade::me()->gameObject->GetComponent<TimelineDirector>();
    const Ref<TimelineClip> clip = director->asset->rootTracks[0]->clips[0];
    // These references turn empty when their objects are destroyed, so they can tell afterwards
    // whether something was left. The two frames below give deferred destruction time to happen.
    const std::vector<Ref<Object>> made{director, director->asset, director->asset->rootTracks[0], clip, clip->asset};
    dance->Destroy();
    Play(2 * FRAME);
    for (const Ref<Object>& object : made) EXPECT_FALSE(object);
    EXPECT_FALSE(GameObject::Find("DancerOrigin"));
    EXPECT_FALSE(AppFacade::dancerManager->GetDanceController(dance->bindEntityId));
}

TEST_ALONE(Dance, HasNoSeamsForADancerWhomNoCameraSees)
{
    const auto dance = OfPlayer();
    AppFacade::me()->animatorView()->SetAnimatorCullMode(AnimatorCulling::CullUpdateTransforms);
    // With no layer to draw, the camera sees nobody, and the culling mode would let the animator
    // skip the bones. The dance has to move him nevertheless.
    Manager::CameraManager::worldCamera()->cullingMask = 0;
    Play(0.1);
    dance->physique = Physique;
    const Transform& model = *dance->modelTransform();
    // The model is inactive while two clips are added, and still so when the third one comes after
    // Play. Offsets must not depend on the body being animated at that moment.
    model.gameObject().SetActive(false);
    for (const char* clip : {"stride", "sidestep"}) dance->AddClip(clip, -1, 0.1f, nullptr, -1, -1);
    EXPECT_EQ(model.localPosition(), Vector3::Zero) << "composing isn't seen";
    dance->Play();
    dance->AddClip("stride", -1, 0.1f, nullptr, -1, -1);
    model.gameObject().SetActive(true);
    // The first offset is where the second clip begins, two metres ahead after the stride. The
    // next one adds the step to the side, so z stays and x changes.
    EXPECT_NEAR(dance->offsetList.at(0).z, 2, 0.01f);
    EXPECT_NEAR(dance->offsetList.at(1).z, 2, 0.01f);
    EXPECT_GT(std::abs(dance->offsetList.at(1).x), 0.5f);
    Vector3 last;
    for (Play(FRAME); dance->isPlaying(); Play(FRAME)) {
        EXPECT_LT(Vector3::Distance(last, model.localPosition()), 5 * FRAME) << dance->playedTime;
        last = model.localPosition();
    }
    // Two strides of two metres lead close to z = 4. If one offset were lost, he would end near 2.
    EXPECT_GT(last.z, 3.5f);
}

TEST_ALONE(Dance, HasNoSeamsForAnAvatarWhoseCameraFollows)
{
    Run(R"(local ui = Draxen.AppFacade.uiManager
        local panel = ui:InstantiateItem("GUI/prefabs/Puzzle.prefab", ui.uiRootCanvas.transform, true)
        _G.avatar = panel.transform:Find("Avatar").gameObject:GetComponent("Host.UI.UIAvatar")
        avatar:Show(require("game.looks").record {}))");
    Play(1);
    const auto avatar = Lua<Ref<GUIs::UIAvatar>>("avatar");
    const Transform& camera = avatar->avatarCamera()->transform();
    const Vector3 before = camera.position();
    Run("_G.dance = Draxen.AppFacade.dancerManager:CreateDanceControllerOnUIAvatar(avatar, true)");
    const auto dance = Lua<Held<DanceController>>("dance");
    float farthest = 0;
    dance->actionUpdate = [&](float) { farthest = std::max(farthest, Vector3::Distance(camera.position(), before)); };
    ExpectSeamless(*dance);
    // The farthest point is the end of the turn at z = 3, and the camera must have gone the whole
    // way along.
    EXPECT_NEAR(farthest, 3, 0.1);
    EXPECT_EQ(camera.position(), before);

    // Each change of look brings another skeleton, so DancerOrigin has to be set up again there.
    for (const char* look : {"{model = 30101}", "{}"}) {
        Run(Format("avatar:Show(require('game.looks').record {0})", look));
        Play(1);
        EXPECT_TRUE(dance->modelView->skeletonView->GetBone("DancerOrigin")) << "on the next model's skeleton, too";
    }

    avatar->gameObject().SetActive(false);
    // Composing is tried on a hidden avatar, first at rest and then while playing. The offsets
    // must come out equal, or the seams would depend on when the clips arrive.
    dance->ClearTrack();
    Compose(*dance);  // it has been downloaded while another panel covers this one
    const std::vector<Vector3> offsets = dance->offsetList;
    dance->Play();
    dance->ClearTrack();
    Compose(*dance);
    EXPECT_EQ(dance->offsetList, offsets) << "also when it plays already";
    avatar->gameObject().SetActive(true);
    Play(2);
    EXPECT_NE(camera.position(), before);
    dance->Destroy();
    EXPECT_EQ(camera.position(), before) << "it shows the place where the model stands";
    // Three clips need two offsets, one for each clip after the first. They can still be read by
    // scripts once the dance is destroyed.
    EXPECT_TRUE(Lua<bool>("dance.offsetList.Count == 2 and dance.offsetList[0] ~= dance.offsetList[1]"));
    // Without an avatar the controller counts as destroyed from the start, instead of failing
    // later.
    EXPECT_TRUE(Lua<bool>("Draxen.Dancer.DanceController.New(nil, true).isDestroyed"));
}

TEST_ALONE(Dance, SurvivesItsCallbacksAndTheLossOfItsEntity)
{
    const auto first = OfPlayer();
    Compose(*first);
    // A clip that can't be found adds no time, so the total remains four seconds.
    first->AddClip("unknown", 1, 0, nullptr, -1, -1);
    EXPECT_EQ(first->duration(), 4);
    Held<DanceController> second;
    // The running controller is destroyed from its own callback and another one takes over the
    // same entity. The call must return properly, and the new dance must not be undone by the end
    // of the old one.
    first->actionUpdate = [&](float) {
        first->Destroy();
        second = OfPlayer();
        Compose(*second);
        second->Play();
    };
    first->Play();
    Play(0.5);
    first->Destroy();
    second->Pause();
    const double pausedAt = second->playedTime;
    Play(0.5);
    EXPECT_GT(pausedAt, 0.3);
    EXPECT_EQ(second->playedTime, pausedAt);
    // Seeking in a pause takes effect with the next frame: at three seconds the turn is done and
    // he stands near z = 3.
    second->Seek(3);
    second->Play();
    Play(FRAME);
    EXPECT_NEAR(second->playedTime, 3, 2 * FRAME);
    EXPECT_GT(second->modelTransform()->localPosition().z, 2);

    int stops = 0;
    second->stopCallback = [&] { ++stops; };
    second->Play();
    Run("dz.me:remove()");
    // Longer than the dance, so its end would have been reported by now as well. Exactly one stop
    // is expected for the loss of the entity, and Destroy must still work after it.
    Play(5);
    EXPECT_EQ(stops, 1);
    second->Destroy();
}

TEST_ALONE(Dance, GoesOnWhereItHasPausedAlsoInALongFrame)
{
    Run("dz.me:standAt(dz.me.position) dance = Draxen.AppFacade.dancerManager:CreateDanceController(dz.me.id)");
    const auto dance = Lua<Held<DanceController>>("dance");
    Compose(*dance);
    dance->Play();
    Play(0.5);
    dance->Pause();
    Play(0.5);
    const Vector3 before = dance->modelTransform()->localPosition();
    // The routine resumes within the long frame, so Play is called in the middle of it. If those
    // 0.2 seconds counted, he would jump: after the beat one metre takes 1.5 seconds, which makes
    // about 0.13 metres.
    Run("startRoutine(function() coroutine.yield() dance:Play() end)");
    FrameLoop::Step(0.2f);
    ASSERT_TRUE(dance->isPlaying());
    EXPECT_LT(Vector3::Distance(dance->modelTransform()->localPosition(), before), 0.01f);
}

TEST_ALONE(Dance, GrowsWhileItPlaysAndKeepsItsEffectsWhenAnotherOneEndsOrTheBodyChanges)
{
    const auto former = OfPlayer(), dance = OfPlayer();
    former->Destroy();
    dance->AddClip("stride", 2, 0.1f, nullptr, -1, -1);
    // Once a second has passed, the track is extended from within its own update. The test on the
    // duration makes this happen a single time, and EvaluateOffset must not disturb the pose that
    // is being played.
    dance->actionUpdate = [&](float) {
        if (dance->playedTime < 1 || dance->duration() > 2) return;
        dance->AddClip("stride", 2, 0.1f, nullptr, -1, -1);
        dance->EvaluateOffset(0);
    };
    dance->Play();
    const Transform& model = *dance->modelTransform();
    for (Vector3 last; dance->playedTime < 3; last = model.localPosition()) {
        Play(FRAME);
        ASSERT_LT(Vector3::Distance(last, model.localPosition()), 2.2f * FRAME) << dance->playedTime;
    }
    const double before = dance->playedTime;
    // One frame of five seconds would run past the end of the dance. The played time must not move
    // at all.
    FrameLoop::Step(5);
    EXPECT_EQ(dance->playedTime, before) << "in the background the music pauses, too";
    const auto effectsAreOff = [&] {
        Play(2 * FRAME);
        const Transform& effects = *AppFacade::me()->GetEffectGenerator()->positionRoot;
        return Vector3::Distance(effects.position(), dance->modelTransform()->position());
    };
    EXPECT_LT(effectsAreOff(), 0.1f);
    // Another controller for the same entity comes and goes. Its end must not take the effects
    // away from the dance that still plays.
    OfPlayer()->Destroy();
    EXPECT_LT(effectsAreOff(), 0.1f);

    // Kept to prove that the change really brought a new animator; the checks after it would mean
    // little on the old body.
    const Ref<Animator> body = dance->modelView->animator();
    dance->modelView->ChangeModel(Lua<Held<Entites::ViewInfoEntity>>("require('game.looks').record {model = 30101}").Get());
    Play(0.3);
    EXPECT_NE(dance->modelView->animator(), body);
    EXPECT_LT(effectsAreOff(), 0.1f);
    EXPECT_GT(dance->modelTransform()->localPosition().z, 1) << "he still dances";
    dance->Destroy();
}

TEST_ALONE(Dance, AControllerThatTheDancerGetsMeanwhileLeavesHimToTheDance)
{
    LoadedContent::Write("adapter/bakedanimbindings/10004_ll_ani.animationsetdat", R"("type": "Host.AnimationSetBindings")");
    // Baked bindings have to be enabled and the controller cached before the model changes,
    // because the new animator view looks for them then.
    AppFacade::gameManager->UpdateGameConfig(GameConfig::CONFIG_ENABLE_BAKED_ANIM_BINDING, true);
    const Json source = Json::Parse(
        R"({"name": "baked_to_10004_ll_ani", "layers": [{"states": [{"name": "idle_p", "motion": "10004_idle", "loop": true}]}]})");
    AppFacade::playableManager->AddCtrlCache("character/10004/ani/10004_ll_ani.bytes", Pack::ControllerBaker::Bake(source), true);

    const auto dance = OfPlayer();
    Compose(*dance);
    dance->Play();
    Play(0.5);
    const Ref<Game::ModelView> model = dance->modelView;
    const Ref<Game::AnimatorView> former = model->animatorView();
    AppFacade::me()->viewInfo->animatorName = "10004_ll_ani";
    model->ChangeModel(AppFacade::me()->viewInfo.Get());
    Play(0.5);
    // The old view must be gone, which shows that the dance went on across a real exchange of the
    // controller.
    ASSERT_FALSE(former);
    EXPECT_TRUE(dance->isPlaying());
    EXPECT_FALSE(model->animator()->bakedBindings) << "they would hold the bones that the dance moves";
    // Stopping gives the bones back, and with them the baked bindings, which were held off until
    // then.
    dance->Stop();
    EXPECT_TRUE(model->animator()->bakedBindings);
}

TEST_ALONE(Dance, LeadsAsFarWhereverItBegins)
{
    Vector4 first;
    // The first round sets the measure. The second begins five metres away in x and z with w
    // larger by 100, and must give the same offsets, so they are relative to where he stands.
    for (const int steps : {0, 5}) {
        Run(Format("local here = dz.me.position dz.me:standAt(Vector4(here.x + {0}, here.y, here.z - {0}, here.w + {0} * 20))",
                   steps));
        Play(0.5);
        const auto dance = AppFacade::dancerManager->CreateDanceController(Lua<uint32_t>("dz.me.id"));
        Compose(*dance);
        const Vector4 offset = dance->EvaluateOffset(2.5f);
        if (steps == 0) first = offset;
        EXPECT_NEAR(offset.x, first.x, 0.01);
        EXPECT_NEAR(offset.z, first.z, 0.01);
        // Two metres of the stride and half of the one-metre turn make 2.5. The height is left
        // out, as the ground may add to it.
        EXPECT_NEAR((Vector2{offset.x, offset.z}).Length(), 2.5, 0.1);
        // A time far past the four seconds gives the place at the end.
        EXPECT_NEAR(dance->EvaluateOffset(100).x, 2, 0.1) << "he stays where it has led";
        dance->Destroy();
        Play(0.1);
    }
}

TEST_ALONE(Dance, RisesWithTheGround)
{
    const auto dance = OfPlayer();
    // The rows are written from 9 down to 1, so the table has no gaps when it is joined. Nine rows
    // of nine samples with two bytes each make 162 bytes.
    Run(R"(local at, slope = dz.me.position, {}
           dz.me:standAt(Vector4(at.x, at.y, at.z, 0))
           for row = 0, 8 do slope[9 - row] = string.char(0, row * 16):rep(9) end
           slope = table.concat(slope)
           Draxen.Home.HomeUtils.AddOrChangeVoxelTerrain(9, "slope", Vector3(at.x - 4, at.y, at.z), slope, #slope, 9, 9, 8, 8, 0, 2, 1))");
    Play(0.5);
    dance->AddClip("stride", 2, 0.1f, nullptr, -1, -1);
    dance->Play();
    // Stops just before the end of the two seconds, when he would be put back. At one metre per
    // second he has gone 1.8 metres up the slope.
    Play(1.8);
    EXPECT_NEAR(dance->modelTransform()->localPosition().y, 0.2, 0.1);
    dance->Destroy();
}

TEST_ALONE(Dance, TheScriptsWeighWhatMakesAGoodDance)
{
    // With nil as the former clip there is nothing to compare poses with, so byBeats rests on the
    // beats. Once the weights keep the first part, the score with a former clip must equal it. The
    // weights belong to the manager and remain set, which is why the last score differs from
    // atFirst.
    Run(R"(dz.me:standAt(dz.me.position)
           local manager, here = Draxen.AppFacade.dancerManager, Vector4(0, 0, 0, 0)
           function _G.score()
               manager:LoadMusicBeats {0, 0.5, 1, 1.5, 2}
               return manager:AnalyzeClipScore("stride", "turn", 0, 2, here)
           end
           _G.atFirst = score()
           local byBeats = manager:AnalyzeClipScore(nil, "turn", 0, 2, here)
           assert(manager:AnalyzeClipScore("stride", "turn", 0, 2, here) ~= byBeats)
           manager:SetScoringWeight {1, 0, 0, 0, 0, 9}
           assert(manager:AnalyzeClipScore("stride", "turn", 0, 2, here) == byBeats)
           assert(manager:GetClipBeats("turn").Count > 0 and manager:GetClipBeats("unknown") == nil)

           local dance = manager:CreateDanceController(dz.me.id)
           dance:RegistEventTrackProxy({step = 7})
           assert(dance.eventTrackProxy.step == 7)
           dance:Destroy()
           assert(score() ~= atFirst))");
}

TEST_ALONE(Dance, FetchesANotationOnceAndReportsUploads)
{
    const auto network = std::dynamic_pointer_cast<ScriptedTransport>(HttpTransport::current());
    network->Set("https://files.example.com/a/waltz", {.body = "one two three"});
    network->Set("https://files.example.com/store", {.body = "stored"});
    Run(R"(Draxen.CommonInterface.RegisterUrl("FileStoreUrl", "https://files.example.com/store"))");
    std::string heard;
    const auto hear = [&](int result, const std::string& text) { heard += Format("{0}:{1};", result, text); };
    const auto manager = AppFacade::dancerManager;
    manager->LoadNotation("https://files.example.com/a/waltz", hear);
    Play(1);
    manager->SaveNotation("steps", "token", hear);
    Play(1);
    manager->LoadNotation("https://files.example.com/a/missing", hear);
    Play(5);
    // The transport has no answer for this folder, yet the text comes back, and without a frame
    // passing: it was kept under the last part of the address, which is the same as in the first
    // request.
    manager->LoadNotation("https://files.example.com/b/waltz", hear);
    EXPECT_EQ(heard, "0:one two three;0:stored;1:;0:one two three;");
    // Takes the expected error out of the log, so that it doesn't count against the test.
    log.Take("missing");
}

TEST_ALONE(Dance, TheDancerStandsUprightOnceItHasEnded)
{
    // The clip moves bones that the standing pose may not move itself, by constant amounts.
    // Whatever remains of 30 or 20 degrees or of one metre after Stop is then plain to see.
    LoadedContent::Write("danceanimations/nod.anim", R"("type": "Host.AnimationClip", "curves": [
        {"path": "Bip001/Bip001 Pelvis/Bip001 Spine/Bip001 Spine1/Bip001 Spine2", "member": "localEulerAngles.x",
            "curve": {"keys": [{"time": 0, "value": 30}, {"time": 2, "value": 30}]}},
        {"path": "Bip001/Bip001 Pelvis/Bip001 Spine/Bip001 Spine1/Bip001 Spine2/Bip001 Neck/Bip001 Head", "member": "localEulerAngles.z",
            "curve": {"keys": [{"time": 0, "value": 20}, {"time": 2, "value": 20}]}},
        {"path": "Bip001/Bip001 Pelvis/Bip001 Spine/Bip001 Spine1/Bip001 Spine2/HP_back", "member": "localPosition.y",
            "curve": {"keys": [{"time": 0, "value": 1}, {"time": 2, "value": 1}]}}])");
    AppFacade::me()->modelView->SetBodyFatSlimType(2);
    const auto dance = OfPlayer();
    dance->AddClip("nod", -1, 0, nullptr, -1, -1);
    const auto skeleton = AppFacade::me()->skeletonView();
    const Transform &head = *skeleton->GetBone("Bip001 Head"), &weapon = *skeleton->GetBone("HP_back");
    dance->Play();
    Play(0.5);
    EXPECT_NEAR(head.localEulerAngles().z, 20, 0.1);
    dance->Stop();
    Play(0.5);
    EXPECT_EQ(head.localRotation(), Quaternion::Identity);
    EXPECT_EQ(weapon.localRotation(), Quaternion::Identity) << "what hangs there hangs straight";
    // The height that belongs to this body type has to come back, neither the clip's 1 nor plain
    // 0.
    EXPECT_NEAR(weapon.localPosition().y, -0.02f, 1e-4f);

    // Type 2 comes twice to show that the shift isn't added up to -0.04. Type 1 then shows that it
    // is taken away again.
    for (const auto& [type, place] : {std::pair{2, -0.02f}, {2, -0.02f}, {1, 0.0f}}) {
        AppFacade::me()->modelView->SetBodyFatSlimType(type);
        Play(0.1);
        Run("dz.me.entity.modelView:RebindAnimator(0)");
        dance->Play();
        Play(0.5);
        dance->Stop();
        Play(0.5);
        EXPECT_NEAR(weapon.localPosition().y, place, 1e-4f);
    }
}

TEST_ALONE(Dance, OffsetsRibbonsOncePerPose)
{
    const auto skeleton = AppFacade::me()->skeletonView();
    Transform &ribbon = *skeleton->GetBone("HP_back"), &spine = *skeleton->GetBone("Bip001 Spine1");
    // The ribbon's rotation relative to the spine before it is disturbed. The controller has to
    // restore exactly this relation, whatever the animation did to the ribbon.
    const Quaternion between = spine.localRotation().Inverse() * ribbon.localRotation();
    const auto ribbons = Make<DanceRibbonOffsetController>();
    ribbons->InitDanceRibbonOffset(10004, *skeleton);
    ribbon.SetLocalPosition({1, 1, 1});
    ribbon.SetLocalEulerAngles({0, 0, 70});
    ribbons->LateUpdate();
    // A second update on the same pose must change nothing: y goes from 1 to 1.02, not to 1.04.
    ribbons->LateUpdate();
    EXPECT_EQ(ribbon.localPosition(), (Vector3{1, 1.02f, 1}));
    EXPECT_EQ(ribbon.rotation(), spine.rotation() * between);
    // PutBack takes the offset off again, so the next update starts from 1 and reaches 1.02 once
    // more.
    ribbons->PutBack();
    ribbons->LateUpdate();
    EXPECT_EQ(ribbon.localPosition(), (Vector3{1, 1.02f, 1})) << "after a pause";

    const Vector3 rest = {0, 0, 1};
    ribbon.SetLocalPosition(rest);
    ribbons->InitDanceRibbonOffset(10004, *skeleton);
    ribbon.SetLocalPosition({1, 1, 1});
    // No update has run since the last Init, so there is no offset to take back. If this call
    // remembered (1, 1, 1), the next PutBack would move the ribbon away from its rest.
    ribbons->PutBack();  // a dance paused as it begins
    ribbon.SetLocalPosition(rest);
    ribbons->PutBack();
    EXPECT_EQ(ribbon.localPosition(), rest);
}

TEST_ALONE(Dance, HasItsRibbonsInPlaceAlsoRightAfterAnotherOne)
{
    BendInStride();
    const auto skeleton = AppFacade::me()->skeletonView();
    const Transform &spine = *skeleton->GetBone("Bip001 Spine1"), &ribbon = *skeleton->GetBone("HP_back");
    // Each kind comes twice, because the second dance starts on a body that the first has just
    // left. The mask stays 0 after the third round, so the dance below is unseen, too.
    for (const bool isSeen : {true, true, false, false}) {
        if (!isSeen) Manager::CameraManager::worldCamera()->cullingMask = 0;
        AppFacade::me()->animatorView()->SetAnimatorCullMode(AnimatorCulling::CullUpdateTransforms);
        const auto dance = OfPlayer();
        Compose(*dance);
        dance->Play();
        Play(0.5);
        // The clip puts the ribbon at 0.05 and the controller adds 0.02. A result of 0.05 would
        // mean no offset, 0.09 one that was added twice.
        EXPECT_NEAR(ribbon.localPosition().y, 0.07f, 1e-4f) << isSeen;
        EXPECT_LT(Quaternion::Angle(ribbon.rotation(), spine.rotation()), 1) << isSeen;
        dance->Destroy();
    }

    const auto dance = OfPlayer();
    Compose(*dance);
    dance->Play();
    for (const char* look : {"{model = 99999}", "{}"}) {  // no body for a moment
        Run(Format("dz.me.entity:ChangeModel(require('game.looks').record {0})", look));
        Play(0.3);
    }
    // The bone is looked up again, since the references above belong to the body that was
    // replaced.
    EXPECT_NEAR(AppFacade::me()->skeletonView()->GetBone("HP_back")->localPosition().y, 0.07f, 1e-4f);
}

TEST_ALONE(Dance, IsComposedWithoutMovingTheDancer)
{
    BendInStride();
    const auto dance = OfPlayer();
    const Transform &spine = *AppFacade::me()->skeletonView()->GetBone("Bip001 Spine1"), &model = *dance->modelTransform();
    const auto compose = [&](const char* state) {
        Play(0.3);
        // No frame passes between these two lines and the comparison, so a difference can only
        // come from composing. The clips aren't cleared between the three calls, so the later ones
        // extend a track that is already there.
        const Quaternion bend = spine.localRotation();
        const Vector3 place = model.localPosition();
        Compose(*dance);
        dance->EvaluateOffset(0.5f);
        EXPECT_EQ(spine.localRotation(), bend) << state;
        EXPECT_EQ(model.localPosition(), place) << state;
    };
    compose("standing");
    dance->Play();
    compose("dancing");
    dance->Pause();
    compose("in a pause");
}

TEST_ALONE(Dance, IsPlayedByAnotherTimelineAlongItsCurve)
{
    const auto inner = New<TimelineAsset>(), outer = New<TimelineAsset>();
    const auto clip = inner->CreateTrack<AnimationTrack>("Steps")->CreateClip<AnimationClipAsset>();
    clip->asset.As<AnimationClipAsset>()->clip = SharedAssets::Load<AnimationClip>("DanceAnimations/stride.anim");
    // The curve turns the outer time into progress: one second of four gives 0.25, and a quarter
    // of the two-metre stride is z = 0.5.
    inner->CreateTrack<DanceCurveTrack>("Time")->curve = AnimationCurve::Linear(0, 0, 4, 1);
    const auto track = outer->CreateTrack<DanceDirectorTrack>("Dance");
    track->CreateClip<DanceDirectorClip>()->asset.As<DanceDirectorClip>()->danceTimeline = inner;
    track->clips[0]->duration = 4;

    const auto dancer = GameObject::Create("Dancer");
    const auto director = GameObject::Create("Story")->AddComponent<TimelineDirector>();
    director->asset = outer;
    director->Bind(track.Get(), dancer->AddComponent<Animator>().Get());
    director->SetTime(1);
    director->Evaluate();
    EXPECT_NEAR(dancer->transform().position().z, 0.5, 0.001);
    director->Stop();
    // The frame gives deferred destruction time; then no object of that name may be left in the
    // scene.
    Play(FRAME);
    EXPECT_FALSE(GameObject::Find("Dance"));
}

TEST(RootMotionTrack, ChainsItsClipsAndHoldsThePoseBetweenThem)
{
    const auto motion = New<RootMotion>();  // from 5 to 6 along z, with a quarter turn
    // The sine and cosine of 45 degrees, which as y and w of a quaternion make a turn of 90
    // degrees.
    const float half = std::sqrt(0.5f);
    motion->SetValue({}, {}, AnimationCurve::Linear(0, 5, 1, 6), {}, AnimationCurve::Linear(0, 0, 1, half), {},
                     AnimationCurve::Linear(0, 1, 1, half));
    const auto stage = GameObject::Create("Stage");
    const auto director = stage->AddComponent<TimelineDirector>();
    director->asset = New<TimelineAsset>();
    const auto track = director->asset->CreateTrack<RootMotionTrack>("Root");
    for (const double start : {0, 2}) {
        const auto asset = New<RootMotionAsset>();
        asset->rootMotion = motion;
        track->AddClip(asset.Get())->start = start;
    }
    director->Bind(track.Get(), &stage->transform());
    // The start at z = 5 is taken off, so the first clip is at 0.5 halfway. In the gap at 1.5 the
    // stage stays there. The second clip begins at the end of the first, at z = 1 and facing along
    // x, so its half metre goes into x.
    const std::pair<double, Vector3> way[] = {{0.5, {0, 0.5f, 0.5f}}, {1.5, {0, 0.5f, 0.5f}}, {2.5, {0.5f, 0.5f, 1}}};
    for (const auto& [time, place] : way) {
        director->SetTime(time);
        director->Evaluate();
        EXPECT_LT(Vector3::Distance(stage->transform().position(), place), 0.001f) << time;
    }
    // The full quarter turn of the first clip and half of the second one's: 90 + 45.
    EXPECT_NEAR(stage->transform().eulerAngles().y, 135, 0.01);
    DestroyNow(stage.Get());
}

TEST(DanceAnalyzer, ScoresAndRefusesDamagedData)
{
    const CleanLog log;
    DanceActionData motions;
    motions.clipNames = {"a", "b", "back"};
    motions.posX = {0, 0, -2};
    motions.posZ = motions.rot = {0, 0, 0};
    // Three clips with 186 numbers each. Index 185 is therefore the last one of "a", and the
    // scores below feel the change where "a" is the former clip.
    motions.startPose = motions.endPose = motions.startVelocity = motions.endVelocity = std::vector<float>(3 * 186);
    motions.endPose[185] = 577;
    motions.endVelocity[0] = 81.1f;
    DanceActionBeatData beats;
    beats.keys = {"b", "back"};
    beats.values = {0, 0.5f, 0.5f, 0, 0.5f};
    // The indexes say where the values of a key end: "b" has the first three and "back" the
    // remaining two.
    beats.indexes = {3, 5};
    DanceAnalyzer analyzer;
    analyzer.Init(motions, beats);
    analyzer.musicBeats = {{10.1f}};

    EXPECT_EQ(analyzer.GetClipScore("a", "b", 10, 2, {}), 84);
    EXPECT_EQ(analyzer.GetClipScore("a", "back", 10, 2, {3.5f, 0, 0, 90}), 68);
    EXPECT_EQ(analyzer.GetClipScore({}, "b", 10, 2, {}), 50);
    EXPECT_EQ(analyzer.GetClipScore({}, "a", 10, 2, {}), 0) << "it has no beats";
    EXPECT_EQ(analyzer.GetClipScore("x", "y", 10, 2, {}), 0);
    EXPECT_EQ(log.Take("x 动作数据缺失"), 1);
    // The two weights add up to zero, and 0 is expected as the score.
    analyzer.scoreWeight = {1, -1};
    EXPECT_EQ(analyzer.GetClipScore("a", "b", 10, 2, {}), 0);

    // Two separate faults: one number short of 558, and an end at 6 where there are five values.
    // Each must be logged instead of being read past the end.
    motions.endVelocity.pop_back();
    beats.indexes = {3, 6};
    DanceAnalyzer().Init(motions, beats);
    EXPECT_EQ(log.Take("The "), 2);
}
