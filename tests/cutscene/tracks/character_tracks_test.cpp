/*
 * Plays small timelines built in code and checks what the character tracks do to an object's pose,
 * parent, face and materials, both while a clip runs and after the cutscene is gone. The usual
 * path is to add tracks and clips to the shared timeline, bind or expose the scene's objects, call
 * Begin, move to chosen times with At or Play, and read the objects before and after Destroy. The
 * timeline outlives a single cutscene, so tests that change tracks between rounds clear or pop the
 * old ones. Lua functions in the answers table take the game's side, for instance to say who the
 * team's model is.
 */
#include "character/animation/look_at_view.h"
#include "character/facial/facial_animation_component.h"
#include "character/model/model_view.h"
#include "character/render/drawers/hair_depth_drawer.h"
#include "character/render/shader_view.h"
#include "cutscene/cutscene_components.h"
#include "cutscene/environment_handle.h"
#include "cutscene/references/asset_factory.h"
#include "cutscene/tracks/character/face_mixer.h"
#include "entities/player/entity_main_player.h"
#include "host/animation/animation_clip.h"
#include "host/animation/animator.h"
#include "host/animation/clip_player.h"
#include "host/physics/dynamic_bone.h"
#include "host/render/camera.h"
#include "host/render/materials/material.h"
#include "host/render/skinned_mesh_renderer.h"
#include "support/allocations.h"
#include "support/cutscene_stage.h"

using namespace Draxen;
using namespace Draxen::Timeline;

namespace
{

// Keeps the numbers of the OnStep events in order of arrival. A test tells by the number which
// animation raised an event, since Move puts the clip's start value there.
struct StepEar : Component {
    std::vector<int> heard;

    void OnStep(int clip) { heard.push_back(clip); }
    static void Describe(TypeBuilder<StepEar>& t)
    {
        t.Name("Test.StepEar").Base<Component>();
        // Events name their method by a string, so it is described under the very name that Move
        // puts into its event. Under another name heard would stay empty.
        t.Method("OnStep", &StepEar::OnStep);
    }
};
const Registered<StepEar> registered;

/// "actor" has an animator and the bone "hand". It is also the team's model.
class CharacterTracks : public CutsceneStage
{
protected:
    void SetUp() override
    {
        CutsceneStage::SetUp();
        actor = GameObject::Create("actor");
        hand = &Child("hand");
        actor->AddComponent<Animator>();
        // The name is looked up anew at each call, so the answer follows whatever object is called
        // actor at that moment. Tests that need another model, or none, put their own function in
        // its place.
        Run("function answers.getTeamModel() return Host.GameObject.Find('actor') end");
    }
    Transform& Child(std::string_view name) const
    {
        Transform& child = GameObject::Create(name)->transform();
        child.SetParent(&actor->transform());
        return child;
    }
    /// Along x, by one unit a second, with a step at the start.
    static Ref<AnimationClip> Move(std::string_view path, float from)
    {
        const auto clip = New<AnimationClip>();
        // The value at t seconds is from + t for the first ten seconds: with from = 100, a clip
        // that has run for 1.5 seconds puts the bone at 101.5. Starts that lie far apart make it
        // plain which clips took part in a blend.
        clip->SetCurve(path, "Transform", "localPosition.x", AnimationCurve::Linear(0, from, 10, from + 10));
        clip->AddEvent({0.4f, "OnStep", static_cast<int>(from)});
        return clip;
    }

    Ref<GameObject> actor;
    Ref<Transform> hand;
};

TEST(FaceMixer, LoopsTheWholeAnimationOrItsTail)
{
    // With a length of 4, time 6 and offset 1 the tail from 1 to 4 repeats: two seconds past the
    // end give 1 + 2 = 3. A negative offset repeats the whole length, so 9 becomes 1. Zero means
    // no loop, and 9 stays 9. An offset equal to the length leaves an empty tail, and the time
    // holds at 4.
    const struct {
        float time, loopOffset, sampled;
    } cases[] = {{6, 1, 3}, {3, 1, 3}, {9, -1, 1}, {9, 0, 9}, {6, 4, 4}};
    for (const auto& each : cases) EXPECT_EQ(FaceMixer::LoopedTime(each.time, 4, each.loopOffset), each.sampled);
    // A length of zero can't serve as the divisor of a loop, so the time comes back unchanged even
    // with a looping offset.
    EXPECT_EQ(FaceMixer::LoopedTime(2, 0, -1), 2);
}

TEST_ALONE(CharacterTracks, AnimationsCrossFadeAndGoOnAfterAPause)
{
    const auto ear = actor->AddComponent<StepEar>();
    for (const std::string family : {"Anima", "TeamModelAnimator"}) {
        SCOPED_TRACE(family);
        // Without this the tracks of the first family would still move the hand in the second
        // round.
        timeline->rootTracks.clear();
        const auto track = AddFamily(family, 0, 3);
        const auto second = AddClip(track, family + "Clip", 1, 6);
        const auto third = AddClip(track, family + "Clip", 5, 8);
        // The overlaps are 1 to 3 and 5 to 6. Halfway, at 2, the first clip has reached 2 and the
        // second 101, which gives 51.5; at 5.5 it is 104.5 and 200.5, which gives 152.5.
        CrossFade(track->clips[0], second);
        CrossFade(second, third);
        Set(track->clips[0], "clip", Move("hand", 0));
        Set(second, "clip", Move("hand", 100));
        Set(third, "clip", Move("hand", 200));
        // The other family isn't told its animator. It asks for the team's model, which SetUp
        // answers with the same actor, so both rounds read the same hand.
        if (family == "Anima") Bind(track, InScene(actor), "Animator");
        // Stretches the cutscene to nine seconds, past the end of the last clip at 8, so that 8.5
        // is still a time within it.
        AddFamily("LuaMessage", 0, 9);
        Begin();

        At(1);
        EXPECT_NEAR(hand->localPosition().x, 1, 0.001);
        At(2);
        EXPECT_NEAR(hand->localPosition().x, (2 + 101) / 2.0, 0.001);
        // Resuming at the time of the pause must restore the weights of both clips as well as
        // their local times. If one clip came back at full weight, the hand would be at 2 or 101.
        cut->Pause();
        cut->PlayByTime(2);
        EXPECT_NEAR(hand->localPosition().x, (2 + 101) / 2.0, 0.001);
        At(4);
        cut->Pause();
        cut->PlayByTime(4);
        At(5);
        EXPECT_NEAR(hand->localPosition().x, 104, 0.001);
        At(0.5);
        At(5.5);
        EXPECT_NEAR(hand->localPosition().x, (104.5 + 200.5) / 2, 0.001);
        // The same blend has to come out from wherever the playhead arrives: from the first clip
        // alone, the later fade, the second clip alone and the third alone, with and without a
        // stop at 4. A weight left over from the previous place would show in the sum.
        for (const double from : {0.5, 5.5, 4.0, 7.0}) {
            At(from), At(4), At(2);
            EXPECT_NEAR(hand->localPosition().x, (2 + 101) / 2.0, 0.001) << from;
            At(from), At(2);
            EXPECT_NEAR(hand->localPosition().x, (2 + 101) / 2.0, 0.001) << from;
        }
        for (const double time : {2.0, 5.5}) {
            At(time);
            Play(FRAME);
            cut->Pause();
            // What was heard on the way here doesn't count. At 2 both clips are past their step at
            // 0.4, so the 100 that follows comes from the second clip beginning anew; at 5.5 it is
            // the 200 of the third.
            ear->heard.clear();
            cut->PlayByTime(time);
            Play(FRAME);
            EXPECT_EQ(ear->heard, std::vector{time == 2 ? 100 : 200}) << "only the later clip begins anew";
        }
        // The third clip now begins six seconds into its animation. At 7.9 it has run for 2.9
        // seconds, so the last pose inside it is 200 + 2.9 + 6 = 208.9. At 8.5 the clip is over,
        // and that pose has to remain.
        third->clipIn = 6;
        At(7.9);
        At(8.5);
        cut->Pause();
        cut->PlayByTime(8.5);
        EXPECT_NEAR(hand->localPosition().x, 208.9, 0.001) << "a pose that was kept outlasts a pause";
        Destroy();
        data->reference.clear();
    }
}

TEST_ALONE(CharacterTracks, TheBranchChoosesTheAnimation)
{
    const auto track = AddFamily("Anima", 0, 3);
    // The two choices start at 10 and 20. The branch number counts from zero, so branch 1 takes
    // the second, and after one second the hand is at 20 + 1 = 21 instead of 11.
    Set(track->clips[0], "clips", std::vector{Move("hand", 10), Move("hand", 20)});
    Bind(track, InScene(actor), "Animator");
    Run("rawset(commands, 'extraInfo', {branchID = 1})");
    Begin();
    At(1);
    EXPECT_NEAR(hand->localPosition().x, 21, 0.001);
}

TEST_ALONE(CharacterTracks, ObjectsAreBoundForTheLengthOfTheirClips)
{
    const Record prop = Mark("prop", {}), post = Mark("post", {5, 0, 0});
    const auto plain = AddFamily("Bind", 1, 2, R"({"bindTo": {"name": "post"}})");
    const auto posed = AddFamily("BindAdvanced", 3, 4, R"({"bindTo": {"name": "post"}, "template": {"offset": [0, 1, 0]}})");
    for (const auto& track : {plain, posed}) Bind(track, prop), Expose(track->clips[0], "post", post);
    AddFamily("LuaMessage", 0, 9);
    // Taken before Begin, because between the clips the prop hangs under the cutscene's root and
    // its parent no longer tells where it came from.
    const Ref<Transform> home = Find("prop")->parent();
    Find("prop")->SetLocalScale(Vector3::One * 2);
    Begin();
    const Ref<Transform> root = cut->cutsceneRoot();

    At(1.5);
    // Bind changes the parent and keeps the place in the world: the prop remains at zero though
    // the post is at x = 5. BindAdvanced puts it at the post plus the offset, (5, 0, 0) + (0, 1,
    // 0) = (5, 1, 0), and there it stays after the clip.
    EXPECT_EQ(Find("post/prop")->position(), Vector3::Zero);
    At(2.5);
    EXPECT_EQ(Find("prop")->parent(), root.Get());
    At(3.5);
    EXPECT_EQ(Find("post/prop")->position(), Vector3(5, 1, 0));
    At(4.5);
    EXPECT_EQ(Find("prop")->parent(), root.Get());
    EXPECT_EQ(Find("prop")->position(), Vector3(5, 1, 0));

    for (const double time : {1.5, 3.5}) {  // stepped through while it is paused
        At(time);
        cut->Pause();
        cut->Evaluate(time + 0.1);
        EXPECT_TRUE(GameObject::Find("post/prop")) << time;
        // Both clips are over at 9, so a jump there during a pause has to release the prop just as
        // playing on would. Afterwards it is bound once more, so that Stop too is seen to release
        // it.
        cut->Evaluate(9);
        EXPECT_EQ(Find("prop")->parent(), root.Get()) << time;
        cut->Evaluate(time + 0.1);
        cut->Stop();
        EXPECT_EQ(Find("prop")->parent(), root.Get()) << time;
        cut->Play();
    }
    Destroy();
    EXPECT_EQ(Find("prop")->parent(), home);
    EXPECT_EQ(Find("prop")->position(), Vector3(5, 1, 0));
    EXPECT_EQ(Find("prop")->localScale(), Vector3::One * 2);

    Begin();
    At(2.5);
    // At 2.5 no clip holds the prop, and a script may give it another parent. Destroy must respect
    // that and not bring it back to home.
    Find("prop")->SetParent(Find("post").Get());
    Destroy();
    EXPECT_TRUE(GameObject::Find("post/prop")) << "the scripts have put it there";
}

TEST_ALONE(CharacterTracks, WhatTwoCutscenesHangOnAPostIsBackInItsPlaceAfterBoth)
{
    const Record prop = Mark("prop", {}), post = Mark("post", {5, 0, 0});
    const auto bound = AddFamily("Bind", 0, 1, R"({"bindTo": {"name": "post"}})");
    Bind(bound, prop), Expose(bound->clips[0], "post", post);
    AddFamily("LuaMessage", 0, 5);
    // The clip lasts one second. With 0.5 the first cutscene still holds the prop when the second
    // begins, with 1.5 it has already let go. After another 0.7 the first is at 1.2 or 2.2, and
    // the second is at 0.7, inside its clip.
    for (const double wait : {0.5, 1.5}) {
        const auto first = BeginFirstOfTwo();
        Play(wait);
        cut->Play();
        Play(0.7);  // until only the second one holds it
        EXPECT_EQ(Find("prop")->parent(), Find("post").Get());
        Destroy();
        // In the late round the prop was under the first cutscene's root when the second took it,
        // so the second returns it there. The end of the first then brings it back to the scene.
        if (wait > 1) EXPECT_EQ(Find("prop")->parent(), first->cutsceneRoot().Get()) << "where it was then";
        AppFacade::cutsceneManager->DestroyCutscene(first);
        Play(0.1);
        EXPECT_EQ(Find("prop")->parent(), Find("root").Get());
    }
}

TEST_ALONE(CharacterTracks, WhatAStoppedCutsceneIsShownWithAndAnotherHoldsStaysWithThat)
{
    const Record prop = Mark("prop", {}), post = Mark("post", {5, 0, 0});
    // Added first, so that pop_back at the end of a round takes away the bound track and leaves
    // this one.
    AddFamily("LuaMessage", 0, 5);
    for (const char* family : {"Bind", "BindAdvanced"}) {
        const auto bound = AddFamily(family, 0, 1, R"({"bindTo": {"name": "post"}})");
        Bind(bound, prop), Expose(bound->clips[0], "post", post);
        const auto first = BeginFirstOfTwo();
        first->Stop();
        // Evaluate shows the stopped cutscene at 0.5, inside its clip, so it takes hold of the
        // prop without playing. The second then plays to 1.5, past its own clip, and has the prop
        // under its root. The end of the first must neither move the prop nor destroy it.
        first->Evaluate(0.5);
        cut->Play();
        Play(1.5);
        AppFacade::cutsceneManager->DestroyCutscene(first);
        Play(0.1);
        ASSERT_TRUE(GameObject::Find("prop")) << family;
        EXPECT_EQ(Find("prop")->parent(), cut->cutsceneRoot().Get()) << family;
        Destroy();
        EXPECT_EQ(Find("prop")->parent(), Find("root").Get()) << family;
        timeline->rootTracks.pop_back();
    }
}

TEST_ALONE(CharacterTracks, APlayerIsLiftedWhereverTheCutsceneIsAndStaysWhereTheScriptsPutHim)
{
    Bind(AddFamily("PlayerHeight", 0, 1), Mark("player", {30, 20, 10}), "Transform");
    AddFamily("LuaMessage", 0, 9);
    Run("function answers.getPlayerPhysique() return 10004 end");
    const Ref<Transform> player = Find("player"), home = player->parent();
    Begin();
    cut->DefineCutsceneLocation({30, 20, 10}, 90);
    // The second round shows that a lift isn't added to an earlier one: the height is 20.2 again
    // and not 20.4.
    for (int pause = 0; pause < 2; ++pause) {
        PlayTo(0.5);
        // His local position stays zero while he stands 0.2 higher in the world, so the lift has
        // to come from above him in the hierarchy. A script that writes his local position then
        // doesn't undo it.
        EXPECT_NEAR(player->localPosition().Length(), 0, 0.0001);
        EXPECT_NEAR(player->position().y, 20.2f, 0.0001);
        cut->Pause();
        cut->PlayByTime(0);
    }
    PlayTo(2);
    EXPECT_NEAR(player->position().y, 20, 0.0001);
    cut->PlayByTime(0.5);
    Play(0.1);
    cut->RebuildPlayer();
    Play(0.1);
    EXPECT_NEAR(player->position().y, 20.2f, 0.0001);
    // The cutscene moves to height 50 while he is lifted. Its end has to take away the lift and
    // leave 50, so a height saved at the start would be the wrong one to restore.
    cut->DefineCutsceneLocation({30, 50, 10}, 0);
    Play(0.1);
    Destroy();
    EXPECT_NEAR(player->position().y, 50, 0.0001);
    // The cutscene ends early in the clip, further into it, or past its end at 1. In the three
    // cases his two moves add up to (1, 2 + 1, 3), with no trace of the lift.
    for (const double shown : {0.0, 0.2, 2.0}) {
        player->SetPosition({});
        Begin();
        Play(0.1);
        player->Translate({1, 2, 3}, Space::World);
        Play(shown);
        cut->Pause();
        player->Translate({0, 1, 0});
        cut->PlayByTime(shown);
        Play(0.1);
        Destroy();
        EXPECT_NEAR(Vector3::Distance(player->position(), {1, 3, 3}), 0, 0.0001) << shown;
        EXPECT_EQ(player->parent(), home);
    }

    Mark("post", {7, 7, 7});
    Begin();
    Play(0.1);
    player->SetParent(Find("post").Get());
    // The height is read after the change of parent, and he is put there again. From then on it
    // belongs to the scripts, so Destroy may not lower him by the lift.
    const float seat = player->position().y;
    player->SetPosition({7, seat, 7});
    Destroy();
    EXPECT_EQ(player->parent(), Find("post").Get()) << "the scripts have seated him there";
    EXPECT_NEAR(player->position().y, seat, 0.0001);
}

TEST_ALONE(CharacterTracks, ALiftedPlayerWhoIsMovedAndReplacedOutlivesTheCutscene)
{
    const auto guest = Create<RefAsset>("RefInstanceAsset", R"({"bindType": 2, "bindName": "guest"})");
    Bind(AddFamily("PlayerHeight", 0, 9), guest, "Transform");
    Expose(AddFamily("Fmod", 0, 9, R"({"bindingTarget": {"name": "speaker"}})")->clips[0], "speaker", guest);
    // playFmod leaves the name of its target in speaker, which shows later whom the sound clip has
    // found.
    Run("function answers.getPlayerPhysique() return 10004 end "
        "function answers.playFmod(_, target) speaker = target and target.name end");
    Mark("first", {}), Mark("second", {});
    const Ref<Transform> first = Find("first"), second = Find("second");
    // Without a parent to go back to, this object can be returned only to its scene, and the last
    // line of the test looks at that.
    second->SetParent(nullptr);
    Begin();
    cut->SetDynamicRef("guest", &first->gameObject());
    Play(0.1);
    // He is moved by 50 while lifted by 0.2. When the second object takes the part, the first
    // loses the lift and keeps the move, which leaves 50 and not 50.2.
    first->Translate({5, 50, 5}, Space::World);
    cut->SetDynamicRef("guest", &second->gameObject());
    Play(0.1);
    EXPECT_NEAR(second->position().y, 0.2f, 0.0001);
    cut->Pause();
    cut->Play();
    EXPECT_EQ(Lua<std::string>("speaker"), "second");
    Destroy();
    ASSERT_TRUE(first);
    EXPECT_NEAR(first->position().y, 50, 0.0001);
    EXPECT_EQ(second->gameObject().scene().Get(), &Scenes::active()) << "it ends with its own scene";
}

TEST_ALONE(CharacterTracks, WhatIsBoundToTheRootStaysThereUntilItEnds)
{
    Bind(AddFamily("TeamModelBind", 0, 1, R"({"isNoneParent": true})"), Mark("sword", {}));
    Bind(AddFamily("LuaMessage", 0, 9), Create<RefAsset>("RefEmptyTransform"));
    const Ref<Transform> sword = Find("sword"), home = sword->parent();
    Begin();
    // The clip is over at 2, yet the sword stays under the root, even through a rebuild. The
    // rebuild must not forget home either, since Destroy still has to send the sword there.
    At(0.5), At(2);
    cut->RebuildPlayer();
    EXPECT_EQ(sword->parent(), cut->cutsceneRoot().Get());
    Destroy();
    EXPECT_EQ(sword->parent(), home);
}

TEST_ALONE(CharacterTracks, AGuestPlaysHisPartThoughHeComesAfterTheGraph)
{
    const auto guest = Create<RefAsset>("RefInstanceAsset", R"({"bindType": 2, "bindName": "guest"})");
    const auto gesture = AddFamily("Anima", 0, 4);
    Set(gesture->clips[0], "clip", Move("hand", 0));
    Bind(gesture, guest, "Animator");
    Bind(AddFamily("UpdateTransform", 0, 4, R"({"template": {"position": [3, 0, 0]}})"), guest, "Transform");
    Bind(AddFamily("ResetDynamicBone", 2, 3), guest, "Transform");
    Bind(AddFamily("LookAt", 0, 4), guest);
    const auto bone = hand->gameObject().AddComponent<DynamicBoneBuiltin>();
    Load();
    // The cutscene starts without a guest, who arrives at 0.5. The clips that began at 0 have to
    // pick him up in the middle.
    Run("cut:AsyncPreload(function() cut:Play() end)");
    PlayTo(0.5);
    Run("cut:SetDynamicRef('guest', Host.GameObject.Find('actor'))");
    At(1);
    EXPECT_EQ(actor->transform().localPosition().x, 3);
    // The hand is at 1, the time of the cutscene. Counted from the guest's arrival it would be at
    // 0.5.
    EXPECT_NEAR(hand->localPosition().x, 1, 0.001);
    EXPECT_EQ(GameObject::Find("LookAtUpdater")->scene(), cut->cutsceneRoot()->gameObject().scene());  // it outlives the scene
    // The arrival may itself have rebuilt the bones, so the number is taken now. The clip from 2
    // to 3 then adds exactly one.
    const int rebuilds = bone->rebuilds;
    At(2.5);
    EXPECT_EQ(bone->rebuilds, rebuilds + 1);
}

TEST_ALONE(CharacterTracks, AModelThatComesByTimeFades)
{
    const auto model = Create<RefAsset>("ModelAvatar", R"({"isMain": true, "loadTime": 0.2, "modelID": "30101",
                                                           "templateID": "30101_skeleton"})");
    Bind(AddFamily("ModelFade", 1, 3, R"({"isUse": true})"), model);
    Begin();
    PlayTo(0.5);
    const auto renderer = Created(0).As<GameObject>()->InChildren<Renderer>();
    At(1);
    // At 1 the fade has just begun, and this material serves for comparison. At 2, halfway
    // through, another one must be drawn.
    const Ref<Material> opaque = renderer->sharedMaterial();
    At(2);
    EXPECT_NE(renderer->sharedMaterial(), opaque);
}

TEST_ALONE(CharacterTracks, AMoverFacesItsWayAndAJumpResetsItsBones)
{
    const auto bone = hand->gameObject().AddComponent<DynamicBoneBuiltin>();
    const auto track = AddFamily("UpdateTransform", 0, 4, R"({"template": {"autoDirection": true, "allowMoveSpeed": 5,
                                                                          "allowRotateSpeed": 9000}})");
    track->clips[0]->parameters = {{"position.x", AnimationCurve::Linear(0, 0, 4, 4)}};
    const Record record = InScene(actor);
    Bind(track, record, "Transform");
    Bind(AddFamily("ResetDynamicBone", 3, 4), record, "Transform");
    Begin();
    // The actor is inactive for the evaluation at 0. Finding him active again at a later place
    // must not pass for a jump: there is still no rebuild at 2.
    actor->SetActive(false);
    At(0);
    actor->SetActive(true);

    At(1), At(2), At(2);
    EXPECT_EQ(actor->transform().position(), Vector3(2, 0, 0));
    EXPECT_EQ(bone->rebuilds, 0);
    // Going back from 2 to 1 is a jump and costs one rebuild. He faces along x, the way the curve
    // leads, and not towards where the jump went. The second rebuild below comes from the clip
    // that begins at 3.
    At(1);
    EXPECT_EQ(actor->transform().forward(), Vector3::Right);
    EXPECT_EQ(bone->rebuilds, 1);
    At(3.5);
    EXPECT_EQ(bone->rebuilds, 2);
}

TEST_ALONE(CharacterTracks, EyesTurnToTheCameraAndKeepTheirAngle)
{
    Child("Eyeball_Rotate_L"), Child("Eyeball_Rotate_R");
    Transform &left = Child("Bn_Eye_Eyeball_L"), &right = Child("Bn_Eye_Eyeball_R");
    // The right eye rests six degrees off the left one. Both have to turn by the same amount, or
    // this angle would be lost.
    right.SetLocalEulerAngles({0, 6, 0});
    const auto track = AddFamily("EyeLookCamera", 0, 2);
    Bind(track, InScene(actor), "Transform");
    Begin();
    At(1);
    // The eyes are at the origin, so the camera's position is also its direction. An eye looks
    // along its negative x axis, hence the minus before right.
    const Vector3 toCamera = StoryTelling::EnvironmentHandle::GetCamera(nullptr)->camera->transform().position().Normalized();
    EXPECT_NEAR(Vector3::Dot(-left.right(), toCamera), 1, 0.001);
    EXPECT_NEAR(Quaternion::Angle(left.rotation(), right.rotation()), 6, 0.1);
    const Ref<GameObject> next = Instantiate(actor.Get());
    director().Bind(track.Get(), &next->transform());
    // The copy was made while the eyes were turned. Its left eye is put at rest by hand, so that
    // the next check proves the track has turned it and not the copying.
    next->transform().Find("Bn_Eye_Eyeball_L")->SetLocalRotation(Quaternion::Identity);
    At(1.5);
    EXPECT_NEAR(Vector3::Dot(-next->transform().Find("Bn_Eye_Eyeball_L")->right(), toCamera), 1, 0.001) << "who takes his part";
    EXPECT_EQ(left.localRotation(), Quaternion::Identity);
    Destroy();
    EXPECT_EQ(left.localRotation(), Quaternion::Identity) << "they return to their rest";
}

TEST_ALONE(CharacterTracks, AModelFadesAndTakesShaderValues)
{
    const auto model = Create<RefAsset>("ModelAvatar", R"({"isMain": true, "modelID": "30101", "templateID": "30101_skeleton"})");
    const auto fades = AddFamily("ModelFade", 1, 2, R"({"isUse": true, "isShow": true})");
    AddClip(fades, "ModelFadeClip", 3, 4, R"({"isUse": true})");
    Bind(fades, model);
    // The empty entry has neither name nor value and must do no harm. The value is read at 3.5, so
    // it has to outlast its clip, which ends at 3.
    Bind(AddFamily("MultifyMaterialGroup", 2, 3, R"({"template": {"floatProperties": [{"name": "_Wet", "value": 2}, {}]}})"),
         model, "Transform");
    // The model must be equally ready whether the preparation returns when it is done or calls
    // back later, so the test waits for a flag that both set.
    for (const char* preparation :
         {"cut:Preload() isReady = true", "isReady = false cut:AsyncPreload(function() isReady = true end)"}) {
        SCOPED_TRACE(preparation);
        Load();
        Run(preparation);
        ASSERT_TRUE(PlayUntil("isReady"));
        cut->Play();
        const auto renderer = Created(0).As<GameObject>()->InChildren<Renderer>();
        // Taken before the first step, while the model has its own material. It is drawn again at
        // 2.5, between the clips; before the fade-in, and during both fades, another one takes its
        // place.
        const Ref<Material> opaque = renderer->sharedMaterial();

        for (const auto& [time, isOpaque] : {std::pair{0.5, false}, {1.5, false}, {2.5, true}, {3.5, false}}) {
            At(time);
            EXPECT_EQ(renderer->sharedMaterial() == opaque, isOpaque) << time;
        }
        EXPECT_EQ(renderer->Block()->GetFloat("_Wet"), 2);
        Destroy();
    }
}

TEST_ALONE(CharacterTracks, WhomTheScriptsHaveMadeFadesToo)
{
    UseSampleActors();
    Bind(AddFamily("ModelFade", 0, 2, R"({"isUse": true})"), Create<RefAsset>("NpcAvatar"));
    Begin();
    At(1);
    const auto villager = Created(0).As<GameObject>();
    // The fade is read from the shader view, which keeps the transparent materials by renderer.
    // The result is null for a renderer the view doesn't know, hence the check before the access.
    const auto* drawn = AssetFactory::GetShaderView(*villager)->FindRenderer(villager->InChildren<Renderer>().Get());
    EXPECT_TRUE(drawn && !drawn->transparentMaterials.empty());
}

TEST_ALONE(CharacterTracks, FacesPlayTheAnimationsOfTheBanks)
{
    // The same body answers for the team's model and for the actor the cutscene asks for, so both
    // families of tracks are seen on one face.
    Run("local actors = require 'game.actors' nell = actors.Actor('Nell', Vector4(0, 0, -12, 180), 1, 'neighbour') "
        "function answers.getTeamModel() return nell.entity.modelView.gameObject end "
        "function answers.createNpc() return nell.entity.modelView.gameObject end");
    ASSERT_TRUE(PlayUntil("nell.entity and nell.entity.modelView.skeletonView.skeletonRoot"));
    const auto view = Lua<Ref<Game::ModelView>>("nell.entity.modelView");
    while (!view->GetFacePartSkinnedMeshRendererInAllType()) Play(FRAME);
    view->CreateFacialAnimationComponent();
    view->facialAnimationComponent->GetPlayer(FacialAnimation::MaskType::Mouth);  // it once spoke
    const auto face = view->GetFacePartSkinnedMeshRendererInAllType();
    const auto look = Make<Game::LookAtView>();
    look->Initialize(&view->transform(), view.Get(), "zovi/Lookat_10004");
    look->SetZhayanAnimation("smile", 0);
    // The text up to the first space is the family, and further words mark the round with the
    // guest. Without a space find gives npos, and substr returns the whole name.
    for (const std::string part : {"TeamModeFaceAnim", "FaceAnim", "FaceAnim of a guest who comes late"}) {
        const std::string family = part.substr(0, part.find(' '));
        const bool isGuest = part != family;
        timeline->rootTracks.clear(), data->reference.clear();
        const auto track = AddFamily(family, 1, 2, R"({"category": 4, "animation": "smile"})");
        // A shorter clip on the same face runs from 1.1 to 1.2. At 1.15 both are active, and at
        // 1.5 the end of the short one must not have stilled the long one.
        if (!isGuest) AddFamily("TeamModeFaceAnim", 1.1, 1.2, R"({"category": 4, "animation": "smile"})");
        if (isGuest)
            Bind(track, Create<RefAsset>("RefInstanceAsset", R"({"bindType": 2, "bindName": "guest"})"));
        else if (family == "FaceAnim")
            Bind(track, Create<RefAsset>("NpcAvatar", R"({"bindType": 1})"));
        Begin();
        if (isGuest) PlayTo(0.1), cut->SetDynamicRef("guest", &view->gameObject());
        At(1.15), At(1.5);
        const auto player = view->facialAnimationComponent->GetPlayer(FacialAnimation::MaskType::All);
        EXPECT_NEAR(player->animLength(), 19 / 30.0, 0.05) << part;
        EXPECT_GT(face->GetBlendShapeWeight(0), 50) << part;
        // A blink asked for during the clip must not start the player, as it would take the face
        // away from the cutscene.
        look->PlayBlinkOnce();
        EXPECT_FALSE(player->isPlaying()) << part;
        cut->Pause();
        Play(0.1);
        EXPECT_GT(face->GetBlendShapeWeight(0), 50) << part;
        cut->RebuildPlayer();
        Destroy();
        // The next cutscene is paused after one frame, before its clip at 1. Three more seconds of
        // frames must leave the weight at zero, so nothing of the last expression comes back.
        Begin();
        Play(FRAME);
        cut->Pause();
        Play(3);
        EXPECT_EQ(face->GetBlendShapeWeight(0), 0) << part << " before the first word of the next cutscene";
        Destroy();
    }
    look->PlayBlinkOnce();
    const auto player = view->facialAnimationComponent->GetPlayer(FacialAnimation::MaskType::All);
    EXPECT_TRUE(player->isPlaying());
    Begin();
    At(1.5);
    cut->Pause();
    // The looping expression starts while the paused cutscene still holds the face. Destroy gives
    // the face back and must not stop what began in between.
    view->PlayGameFacial("smile", true);  // a conversation that goes on after the cutscene
    Destroy();
    EXPECT_TRUE(player->isPlaying() && player->isLoop);

    timeline->rootTracks.clear(), data->reference.clear();  // another takes her place in the team
    AddFamily("TeamModeFaceAnim", 1, 2, R"({"category": 4, "animation": "smile"})");
    Run("rose = require('game.actors').Actor('Rose', Vector4(2, 0, -12, 180), 1, 'neighbour')");
    ASSERT_TRUE(PlayUntil("rose.entity and rose.entity.modelView.skeletonView.skeletonRoot"));
    const auto next = Lua<Ref<Game::ModelView>>("rose.entity.modelView");
    while (!next->GetFacePartSkinnedMeshRendererInAllType()) Play(FRAME);
    Begin();
    At(1.4);
    // The body goes before the scripts forget it, so the track is left holding an object that is
    // gone. At 1.5 it has to find the new member's face, in the middle of the same clip.
    DestroyNow(&view->gameObject());
    Run("nell:remove() function answers.getTeamModel() return rose.entity.modelView.gameObject end");
    At(1.5);
    EXPECT_GT(next->GetFacePartSkinnedMeshRendererInAllType()->GetBlendShapeWeight(0), 50);
}

TEST_ALONE(CharacterTracks, AnEffectShowsDuringItsClipAndFollowsItsTime)
{
    hand->gameObject().AddComponent<ClipPlayer>()->defaultClip = Move("", 0);
    StoryTelling::TimelineAnimation::Copy(*actor);
    const auto clip = AddFamily("EffectInModel", 1, 4, R"({"sourceObject": {"name": "effect"}})")->clips[0];
    Expose(clip, "effect", InScene(actor));
    Begin();
    At(0.5);
    EXPECT_FALSE(actor->activeSelf());
    At(3);
    EXPECT_TRUE(actor->activeSelf());
    // The clip begins at 1, so at 3 the effect's own time is 2, and so is its x.
    EXPECT_NEAR(hand->localPosition().x, 2, 0.001);
    // The cutscene ends at a time when the effect is hidden. It has to be active afterwards, as it
    // was before.
    At(0.5);
    Destroy();
    EXPECT_TRUE(actor->activeSelf());

    const auto first = BeginFirstOfTwo();
    cut->Play();
    AppFacade::cutsceneManager->DestroyCutscene(first);
    EXPECT_FALSE(actor->activeSelf()) << "the next cutscene hasn't shown it yet";
    Destroy();
    EXPECT_TRUE(actor->activeSelf());

    // Of two prepared cutscenes the earlier one plays. Ending the later one, to which cut refers,
    // may not show what the earlier one still hides; the end of that one does.
    Prepare(true);
    const auto only = cut;
    Prepare(true);
    only->Play();
    Destroy();
    EXPECT_FALSE(actor->activeSelf()) << "the other one has never played";
    AppFacade::cutsceneManager->DestroyCutscene(only);
    EXPECT_TRUE(actor->activeSelf());
}

TEST_ALONE(CharacterTracks, TeamModelsAreCreatedOncePerPlace)
{
    const auto track = AddTrack("TeamModeCreatTrack");
    for (const char* fields : {R"({"posIndex": 2})", R"({"posIndex": 2})"}) AddClip(track, "TeamModeCreatClip", 0, 2, fields);
    AddClip(track, "TeamModeCreatClip", 1, 2, R"({"posIndex": 3})");
    AddTrack("MultiGameModeCreatTrack"), AddTrack("PosGameModeCreatTrack");
    Load();
    cut->Preload();
    cut->Play();
    EXPECT_TRUE(Heard().ends_with("creatTeamModel(3 ? ?) creatMultiTeamModel() creatPosTeamModel() creatTeamModel(2 ? ?)"));
    At(1.5);
    // The clip at 1 brings one call for place 3. Pausing and resuming inside it adds no second
    // one, as the comparison with the whole text shows.
    cut->Pause();
    cut->PlayByTime(1.5);
    EXPECT_EQ(Heard(), "creatTeamModel(3 ? ?)");
}

TEST_ALONE(CharacterTracks, ThingsWaitForALateTeamModel)
{
    AddFamily("TeamModeUpdatePos", 0, 9, R"({"teampMoodelPostion": [4, 0, 0]})");
    Bind(AddFamily("TeamModelBind", 0, 9, R"({"bindToObjectName": "hand", "offset": [0, 1, 0], "scale": [1, 1, 1]})"),
         Mark("sword", {}));
    const auto spawned = AddFamily("TeamModelEffectInModel", 0, 9, R"({"sourceObjectName": "hand", "offset": [0, 0, 2]})");
    Set(spawned->clips[0], "templateObject", GameObject::Create("glow"));
    // A number instead of an object takes the place of a model that isn't there yet. The real
    // answer is kept in found, to be put back later.
    Run("found = answers.getTeamModel function answers.getTeamModel() return 7 end");
    Begin();
    At(1);
    EXPECT_FALSE(Find("glow(Clone)")->parent());

    Run("answers.getTeamModel = found");
    At(2);
    // The team's model is at x = 4 with the hand at its origin. The offsets then give (4, 1, 0)
    // for the sword and (4, 0, 2) for the effect, as if the model had been there from the start.
    EXPECT_EQ(Find("actor/hand/sword")->position(), Vector3(4, 1, 0));
    EXPECT_EQ(Find("actor/hand/glow(Clone)")->position(), Vector3(4, 0, 2));
    Destroy();
    // The sword belongs to the scene and stays in the hand. The effect is a copy the cutscene made
    // and goes with it.
    EXPECT_TRUE(hand->Find("sword") && !hand->Find("glow(Clone)"));
}

TEST_ALONE(CharacterTracks, WhatATeamModelHoldsOutlivesIt)
{
    const auto track = AddFamily("TeamModelBind", 0, 1, R"({"isNoneParent": true})");
    AddClip(track, "TeamModelBindClip", 1, 9, R"({"bindToObjectName": "hand", "scale": [0.5, 0.5, 0.5]})");
    Bind(track, Mark("sword", {}));
    const Ref<Transform> sword = Find("sword"), home = sword->parent();
    Begin();
    At(2);
    // The scripts take the sword from the hand while the clip still holds it. Destroy must then
    // leave its place alone and not restore what was there before the cutscene.
    sword->SetParent(home.Get());
    sword->SetPosition({7, 0, 7});
    sword->SetLocalScale(Vector3::One);
    Destroy();
    EXPECT_EQ(sword->position(), Vector3(7, 0, 7)) << "the scripts have laid it there";

    Begin();
    // Under the cutscene's root the actor perishes with it, and so would whatever hangs on his
    // hand. The sword has to be taken off in time and get back its scale of one instead of the
    // clip's 0.5.
    actor->transform().SetParent(cut->cutsceneRoot().Get());
    At(0.5), At(2);
    EXPECT_TRUE(hand->Find("sword"));
    Destroy();
    FrameLoop::Step(0.02f);
    EXPECT_FALSE(actor);
    ASSERT_TRUE(GameObject::Find("sword"));
    EXPECT_EQ(Find("sword")->parent(), home.Get());
    EXPECT_EQ(Find("sword")->position(), Vector3(7, 0, 7));
    EXPECT_EQ(Find("sword")->localScale(), Vector3::One);
}

TEST_ALONE(CharacterTracks, WhoTakesAPlaceInTheTeamGetsItsPartAndNotWhoeverGetsTheBody)
{
    // member is read at each call, so assigning another actor to it changes the team at once.
    Run("function join(name) return require('game.actors').Actor(name, Vector4(3, 0, 2, 0), 1, 'neighbour') end "
        "function answers.getTeamModelEntity() return member.entity end "
        "function answers.getTeamModel() return member.entity and member.entity.modelView.gameObject end member = join('Nell')");
    const std::string spine = "Bip001/Bip001 Pelvis/Bip001 Spine", path = R"("10004_skeleton(Clone)/)" + spine + '"';
    const auto hold = AddFamily("TeamModelBind", 0, 0.1, R"({"isNoneParent": true})");
    AddClip(hold, "TeamModelBindClip", 0.1, 99, R"({"scale": [0.5, 0.5, 0.5], "bindToObjectName": )" + path + "}");
    Bind(hold, Mark("sword", {7, 0, 7}));
    Set(AddFamily("TeamModelEffectInModel", 0, 99, R"({"sourceObjectName": )" + path + "}")->clips[0], "templateObject",
        GameObject::Create("glow"));
    AddFamily("TeamModelReplaceMaterial", 0, 99, R"({"materialPath": "Effect\\ufx\\ufx_frost.mat"})");
    const auto bow = New<AnimationClip>();
    // A level curve keeps the spine at x = 7 through the whole clip, so an exact comparison tells
    // whether the animation reaches a body.
    bow->SetCurve(spine, "Transform", "localPosition.x", AnimationCurve::Linear(0, 7, 99, 7));
    Set(AddFamily("TeamModelAnimator", 0, 99)->clips[0], "clip", bow);
    // Counts which of four parts a body has: the sword, the spawned effect, the frost material and
    // the animated spine. 4 means that the whole share has arrived, and 0 that nothing has.
    const auto hasPart = [&](const std::string& name) {
        const Ref<Transform> body = Find(name + "/NpcBody/ModelRoot/10004_skeleton(Clone)"), back = body->Find(spine);
        const bool isFrozen = body->gameObject().InChildren<Renderer>()->sharedMaterial()->name == "ufx_frost";
        return (back->Find("sword") ? 1 : 0) + (back->Find("glow(Clone)") ? 1 : 0) + isFrozen + (back->localPosition().x == 7);
    };
    Play(2);
    Begin();
    Play(0.2);
    EXPECT_EQ(hasPart("Nell"), 4);
    for (const std::string look : {"dog", "neighbour"}) {
        Run("local looks = require 'game.looks' member.entity.modelView:ChangeModel(looks.record(looks.find('" + look + "')))");
        Play(2);
    }
    EXPECT_EQ(hasPart("Nell"), 4) << "in her own shape again";
    // An empty table has no entity, so for now nobody has the place. Jo has the same look as Nell
    // but isn't in the team, and a body of the same kind must bring him nothing.
    Run("member:remove() member = {}");
    Play(0.2);
    Run("join('Jo')");
    Play(2);
    EXPECT_EQ(hasPart("Jo"), 0);
    Run("member = join('Rose')");
    Play(2);
    EXPECT_EQ(hasPart("Rose"), 4);
    EXPECT_EQ(hasPart("Jo"), 0);
    Destroy();
    // The cutscene is over when the body that carries the sword is removed. The sword must still
    // get back to the scene's root, with its old position and scale.
    Run("member:remove()");
    Play(0.2);
    ASSERT_TRUE(GameObject::Find("root/sword")) << "it is the scene's";
    EXPECT_EQ(Find("root/sword")->position(), Vector3(7, 0, 7));
    EXPECT_EQ(Find("root/sword")->localScale(), Vector3::One);

    Run("member = join('Ann')");
    Play(2);
    Begin();
    Play(0.2);
    Destroy();
    // One of the four parts is left after the end: the sword stays where it was bound, while the
    // effect, the material and the pose are taken back.
    EXPECT_EQ(hasPart("Ann"), 1);
    // Once the scripts have moved the sword, the removal of Ann's body may no longer call it home.
    Run("Host.GameObject.Find('sword').transform:SetParent(Host.GameObject.Find('Jo').transform) member:remove()");
    Play(0.2);
    EXPECT_TRUE(GameObject::Find("Jo/sword")) << "the scripts have given it to him since";
}

TEST_ALONE(CharacterTracks, ANodeThatIsItsOwnEffectKeepsItsParent)
{
    hand->gameObject().SetActive(false);
    // Without a templateObject the node named hand is itself the effect. It takes the offset below
    // its old parent, and after the end it is inactive as it was before.
    AddFamily("TeamModelEffectInModel", 1, 2, R"({"sourceObjectName": "hand", "offset": [0, 0, 2]})");
    Begin();
    At(1.5);
    EXPECT_EQ(Find("actor/hand")->localPosition(), Vector3(0, 0, 2));
    Destroy();
    EXPECT_FALSE(hand->gameObject().activeSelf());

    Run("found = answers.getTeamModel function answers.getTeamModel() return 7 end");
    Begin();
    At(1.2);
    EXPECT_FALSE(hand->gameObject().activeSelf());
    Run("answers.getTeamModel = found");
    At(1.5);
    EXPECT_FALSE(hand->gameObject().activeSelf()) << "the model has come after the graph";
    Destroy();
    EXPECT_FALSE(hand->gameObject().activeSelf());
}

TEST_ALONE(CharacterTracks, ATeamModelGetsItsMaterialsBack)
{
    const auto renderer = AppFacade::me()->modelRoot->gameObject().InChildren<Renderer>();
    const Ref<Material> own = renderer->sharedMaterial();
    AddFamily("TeamModelReplaceMaterial", 1, 2, R"({"materialPath": "Effect\\ufx\\ufx_frost.mat"})");
    Run("function answers.getTeamModelEntity() return dz.me.entity end");
    Begin();
    At(1.5);
    EXPECT_NE(renderer->sharedMaterial(), own);
    // The new track joins the timeline while a cutscene plays, and Destroy must still return the
    // character's own material. In the next cutscene both run, this one from 0 to 1.6 and the
    // older one from 1 to 2.
    AddFamily("TeamModelReplaceMaterial", 0, 1.6, R"({"materialPath": "Effect\\ufx\\ufx_frost.mat"})");
    Destroy();
    EXPECT_EQ(renderer->sharedMaterial(), own);

    const auto hair = AppFacade::me()->modelRoot->gameObject().AddComponent<Game::HairDepthDrawer>();
    Begin();
    At(1.5);
    EXPECT_FALSE(hair->enabled());
    // The character's material and the hair drawer come back when the last of the two clips lets
    // go. A clip that begins during the other must not take the frosted material for the original.
    At(1.7);  // one of two is over
    EXPECT_NE(renderer->sharedMaterial(), own);
    EXPECT_FALSE(hair->enabled());
    Destroy();
    EXPECT_EQ(renderer->sharedMaterial(), own);
    EXPECT_TRUE(hair->enabled());
}

TEST_ALONE(CharacterTracks, ComponentsTieBonesAndShowSplashes)
{
    const auto handler = GameObject::Create("handle")->AddComponent<BoneHandler>();
    handler->target = hand;
    handler->overridePosition = true;
    handler->transform().SetPosition({0, -2, 0});
    hand->SetEulerAngles({0, 90, 0});
    const auto splash = hand->gameObject().AddComponent<StoryTelling::TimelineCollisionShowEffect>();
    splash->showEffectObj = GameObject::Create("splash");
    splash->showEffectObj->SetActive(false);
    splash->showTime = 1;

    // The handler gives its position to the hand and takes the hand's rotation: a turn of 90
    // degrees about y makes its forward x. The hand sinks to y = -2, and the splash appears there.
    Play(0.2);
    EXPECT_EQ(handler->transform().forward(), Vector3::Right);
    EXPECT_EQ(Find("splash")->position(), Vector3(0, -2, 0));
    handler->transform().SetPosition({0, 2, 0});
    Play(1.2);
    EXPECT_FALSE(splash->showEffectObj->activeSelf());
    // Disabled, the handler no longer passes on its position: the hand stays at 2 while the
    // handler goes to 5.
    handler->SetEnabled(false);
    handler->transform().SetPosition({0, 5, 0});
    Play(0.1);
    EXPECT_EQ(hand->position().y, 2);
}

TEST_ALONE(CharacterTracks, AQuietFrameOfTheTracksAllocatesNothing)
{
    const Record record = InScene(actor);
    for (const char* family : {"CameraAnim", "Bloom", "DepthOfField", "PostProcess", "FrameSize", "BlackScreen", "ScreenColor",
                               "Picture", "Light", "MainLight", "TeamModeUpdatePos"})
        AddFamily(family, 0, 9);
    Bind(AddFamily("UpdateTransform", 0, 9), record, "Transform");
    Set(AddFamily("TeamModelAnimator", 0, 9)->clips[0], "clip", Move("hand", 0));
    Begin();
    // The first steps may allocate what is then kept. Counting starts when allocations is
    // constructed, and no clip begins or ends on the way from 2 to 3, so that step has to manage
    // with what is there.
    At(1), At(2);
    const Allocations allocations;
    At(3);
    EXPECT_EQ(allocations.count(), 0u);
}

}
