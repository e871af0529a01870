/*
 * Runs Lua scripts that start and stop dances, timelines, hand IK, vehicles, poses and changes of
 * body on two characters, then checks that their nodes stand as they did before. A test first
 * calls LearnHowTheyStand, in the look it will end with, to record local poses through a stretch
 * of idling. Scripts then begin and end things with frames in between, and after a last wait
 * Differences must return an empty string. The scripts share Lua globals such as dance, line and
 * poser, through which a later one ends what an earlier one began.
 */
#include "character/model/model_view.h"
#include "core/text.h"
#include "entities/managers/entity_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/animation/animator.h"
#include "host/scene/frame_loop.h"
#include "host/scene/transform.h"
#include "support/loaded_content.h"
#include "support/sample_game.h"
#include "world/props/static_vehicle.h"

#include <map>
#include <random>

using namespace Draxen;

namespace
{

/// The sample's player with a sword and a hat, and a neighbour. Dances, timelines and clips that move all their bones, vehicles,
/// and what else moves them, begin and end in any order, and leave nothing behind. Most of them move bones that his idle clip
/// leaves out.
class BodiesAtRandom : public SampleGame
{
protected:
    // Local values, so that a node is judged against its parent and an error in one bone doesn't
    // show up again in its children.
    struct Pose {
        Vector3 position, scale;
        Quaternion rotation;
    };

    void SetUp() override
    {
        SampleGame::SetUp();
        // Sets up the scene and the helpers for later scripts. compose makes a dance without
        // playing it. wear without a mount restores the look he is dressed in here, so it can undo
        // wear(40001). pose keeps one view in poser and reuses it; it fills the shared array with
        // 20, which turns the head by 20 degrees, as a later test measures.
        Run(R"(
            dz.me:standAt(Vector4(0, 0, -20, 0))
            dz.me:dress {body = 2, hair = 2, hat = 6001, weapon = 5001}
            me, looks = dz.me.entity, Draxen.AppFacade.lookatManager
            world.CreateActor(20001, 3, 0, -18, 0)
            cart = Draxen.AppFacade.entityManager:LoadEntityModelSync("Vehicle")
            require("game.entities").setUp(cart, 20001, "villager")
            bo = require("game.actors").Actor("Bo", Vector4(-3, 0, -20, 0), 1, "shepherd")
            function compose()
                local dance = Draxen.AppFacade.dancerManager:CreateDanceController(dz.me.id)
                dance:AddClip("whole", 1, 0.1, nil, -1, -1)
                dance:AddClip("whole", 1, 0.1, nil, -1, -1)
                return dance
            end
            function wear(mount)
                local look = {body = 2, hair = 2, hat = 6001, weapon = 5001, mount = mount}
                me:ChangeModel(require("game.looks").record(look))
            end
            function sit()
                me:PlayOuterAction('', '10004_whole', true, false, 0.1, false)
                me:LoadStaticVehicle(2, 0, -20, '', 'Bip001 Pelvis', true)
            end
            function pose()
                poser = poser or Draxen.Game.CustomPoseView.New(me.modelView)
                local view, arrays = poser, require "arrays"
                view.actionOnEnterCustomPoseMode = function()
                    for i = 1, 60 do arrays.common[i] = 20 end
                    view:LoadBodyBoneInfoFromShareMem(true)
                end
                view:EnterCustomPoseMode("10004_idle", 0.1)
            end
            function reach()
                me:InitHandIK("Bip001 L Hand", "Bip001 L Forearm", "Bip001 L UpperArm", true)
                me:SetHandIKTarget(me:GetBone("Bip001 Head").position, Quaternion.Euler(0, 0, 0), true)
                me:SetHandIKWeight(0.5, 0.5, true)
            end)");
        Play(2);
        Run("friend, faces = bo.entity, Draxen.AppFacade.facialAnimationManager");
        const Ref<GameObject> bench = GameObject::Create("bench");
        // sit() loads a static vehicle at these same coordinates, so the two have to be changed
        // together.
        bench->transform().SetPosition({2, 0, -20});
        bench->AddComponent<StaticVehicle>();
        // Has to follow Play, because it reads the bones of the loaded model, and precede the
        // script below, which loads the file it writes.
        WriteClips();
        Run("whole = Draxen.CommonInterface.LoadAsset('DanceAnimations/whole.anim', Host.AnimationClip, '')");
    }

    // Writes a clip that keeps the bones away from their present place from start to end. A bone
    // at x = 0.1 goes from 0.15 to 0.2, and its angles go from 20 to 40 degrees off. Both exceed
    // the tolerances in Differences, so a bone left behind at whatever moment is noticed.
    static void WriteClips()
    {
        std::string curves;
        const auto add = [&](const std::string& path, const char* member, Vector3 from, Vector3 by) {
            for (const int axis : {0, 1, 2}) {
                // Indexing from x relies on x, y and z lying next to each other in Vector3.
                const float start = (&from.x)[axis] + (&by.x)[axis];
                curves += Format(R"({{"path": "{0}", "member": "{1}.{2}", "curve": {{"keys": [{{"time": 0, "value": {3}}},
                                    {{"time": 1, "value": {4}}}]}}}},)",
                                 path, member, "xyz"[axis], start, start + (&by.x)[axis]);
            }
        };
        // Starting from an empty path makes the paths relative to the animator, as the curves need
        // them.
        Each(AppFacade::me()->modelView->animator()->transform(), "", [&](const std::string& path, const Transform& bone) {
            if (!path.starts_with("Bip001")) return;
            add(path, "localPosition", bone.localPosition(), {0.05f, 0.05f, -0.05f});
            add(path, "localEulerAngles", bone.localEulerAngles(), {20, 20, -20});
        });
        // The bone curves each end in a comma, and the curve for the root closes the list without
        // one. It moves the root two units along z within a second.
        const std::string clip =
            R"("name": "10004_whole", "type": "Host.AnimationClip", "curves": [)" + curves +
            R"({"type": "Host.Animator", "member": "rootPosition.z", "curve": {"keys": [{"time": 0, "value": 0},
                                     {"time": 1, "value": 2}]}}])";
        // The same content goes out twice: as the file that dances and timelines load, and under
        // the clip name that PlayOuterAction asks for.
        LoadedContent::Write("danceanimations/whole.anim", clip);
        LoadedContent::Write("character/10004/ani/10004_whole.fbx", clip, "10004_whole");
    }

    // Visits a node before its children. An empty path gets no slash, so the first level below it
    // is "Bip001" and not "/Bip001".
    static void Each(const Transform& at, const std::string& path, const auto& visit)
    {
        visit(path, at);
        for (const Transform* child : at.children()) Each(*child, (path.empty() ? "" : path + "/") + child->name(), visit);
    }

    // Looks up both models on each call instead of keeping them, since tests exchange bodies and
    // even replace Bo by a new actor with another entity.
    static void EachOfBoth(const auto& visit)
    {
        Each(*AppFacade::me()->modelRoot, "me", visit);
        Each(*AppFacade::entityManager->GetEntity(Lua<uint32_t>("bo.id"))->modelRoot, "friend", visit);
    }

    // The poses of each path, one for each recorded frame. Paths must be unique, because
    // Differences compares a count of nodes with the number of entries here.
    std::map<std::string, std::vector<Pose>> atRest;
    void LearnHowTheyStand()
    {
        for (int frame = 0; frame < 66; ++frame) {  // a round of their idle clip
            FrameLoop::Step(FRAME);
            EachOfBoth([&](const std::string& path, const Transform& node) {
                atRest[path].push_back({node.localPosition(), node.localScale(), node.localRotation()});
            });
        }
    }
    /// Names what they have at another place than ever while they stood.
    std::string Differences()
    {
        std::string found;
        size_t count = 0;
        EachOfBoth([&](const std::string& path, const Transform& node) {
            // Left out because it may appear once he has danced. It must not exist yet while the
            // poses are recorded, or the counts would differ.
            if (path == "me/DancerOrigin") return;
            ++count;
            const auto isThere = [&](const Pose& pose) {
                return Vector3::Distance(pose.position, node.localPosition()) < 0.01f && pose.scale == node.localScale() &&
                       Quaternion::Angle(pose.rotation, node.localRotation()) < 3;
            };
            if (std::ranges::none_of(atRest[path], isThere)) found += path + "\n";
        });
        return count == atRest.size() ? found : found + "parts came or went";
    }
};

// Scripts that start something and undo it again. An empty end marks something that doesn't last
// and so needs no undoing.
struct State {
    const char *begin, *end;
};
// Entries may overlap in whatever mixture, so a script can't rely on another having run: pausing
// checks that a dance exists and isn't destroyed. The third entry destroys its own previous dance
// before it composes the next. Several entries share the cart and its unloading, so unloading may
// also meet a passenger who has already left.
constexpr State states[] = {
    {"dance = compose() dance:Play()", "dance:Destroy()"},
    {"if dance and not dance.isDestroyed then dance:Pause() end", "if dance and not dance.isDestroyed then dance:Play() end"},
    {"if composed then composed:Destroy() end composed = compose()", ""},
    {"line = Draxen.Timeline.DynamicTimeline.New('line') line:AddAnimation(0, 0, me.modelView, whole, 0) line:Play()",
     "line:Dispose()"},
    {"me:PlayOuterAction('', '10004_whole', true, false, 0.1, false)", "me:StopOuterAction()"},
    {"me:PlayAnimation('bow', 1, 0.1)", "me:PlayAnimation('empty', 1, 0)"},
    {"reach()", "me:SetHandIKWeight(0, 0, true)"},
    {"looks:LoadConfig(me, 'dialogue/Lookat_10004') looks:SetLookAtTarget(me, cart.positionAgent, 1)",
     "looks:DisableLookat(me, 0)"},
    {"cart:VehicleLoadPlayer(me, '', 'Bip001 Head', Vector3(0, 0, 0), false, false, false)",
     "cart:VehicleUnloadPlayer(me.id, me, false)"},
    {"dz.me:holdStick(Vector3(1, 0, 0))", "dz.me:holdStick(nil)"},
    {"cart:VehicleLoadPlayer(me, 'Bip001 Pelvis', 'Bip001 Head', Vector3(0, 0, 0), true, false, false)",
     "cart:VehicleUnloadPlayer(me.id, me, false)"},
    {"cart:VehicleLoadPlayer(me, 'Bip001 Head', '', Vector3(0, 0, 0), false, true, false)",
     "cart:VehicleUnloadPlayer(me.id, me, false)"},
    {"cart:VehicleLoadPlayer(friend, '', 'Bip001 L Hand', Vector3(0, 0, 0), false, false, false)",
     "cart:VehicleUnloadPlayer(friend.id, friend, false)"},
    {"friend:PlayOuterAction('', '10004_whole', true, false, 0.1, false)", "friend:StopOuterAction()"},
    {"sit()", "me:StopOuterAction() me:UnloadStaticVehicle()"},
    {"wear(40001)", "wear()"},
    {"faces:PlayGameFacial(me, 'smile', true, true)", "me.modelView:StopGameFacial()"},
    {"me:AddBoneScaleInfo('Bip001 Head', 2, 2, 2)", "me:RemoveBoneScaleInfo('Bip001 Head')"},
    {"me:PauseAnim()", "me:ResumeAnim()"},
    {"me:SetModelVisible(false)", "me:SetModelVisible(true)"},
    {"DZ.Utils.Utils.SetTimeScale(0)", "DZ.Utils.Utils.SetTimeScale(1)"},
};

}

TEST_ALONE(BodiesAtRandom, StandAsBeforeOnceAllHasEnded)
{
    LearnHowTheyStand();
    // All seeds run in one scene, so what a story leaves behind also burdens the next one. That is
    // why the check is an ASSERT, which stops at the first failure.
    for (unsigned seed = 1; seed <= 40; ++seed) {
        std::mt19937 random(seed);
        // The remainder is used on purpose in place of a standard distribution, whose results
        // differ between libraries; this way a seed tells the same story everywhere.
        const auto choose = [&](size_t count) { return random() % count; };
        std::vector<const State*> present;
        std::string story;
        const auto run = [&](const char* script) {
            // Noted before it runs, so that the story also contains the script at which something
            // breaks.
            story.append("\n").append(script);
            Run(script);
        };
        for (size_t step = 1 + choose(6); step > 0; --step) {
            const State& state = states[choose(std::size(states))];
            // Drawing a state that is present ends it; otherwise it begins. erase returns how many
            // it removed, here 0 or 1.
            const bool ends = std::erase(present, &state) > 0;
            run(ends ? state.end : state.begin);
            if (!ends && *state.end) present.push_back(&state);
            // About one step in four uses long frames of 0.4 s. With 0, 4 or 8 frames a step, the
            // next script may come at once, in the middle of a fade or after 3.2 s.
            const float seconds = choose(4) == 0 ? 0.4f : FRAME;
            for (size_t frames = choose(3) * 4; frames > 0; --frames) FrameLoop::Step(seconds);
        }
        // Ends what is left in the order it began, so that something older often stops beneath
        // something newer. It also sets the time scale back to 1, without which the wait below
        // would stand still.
        for (const State* state : present) run(state->end);
        // The stick, the cart or root motion may have carried him off, so he is put back where
        // SetUp placed him. The dance may have been destroyed already, and a second Destroy must
        // do no harm.
        Run("if dance then dance:Destroy() end dz.me:forceSyncPosition(Vector4(0, 0, -20, 0))");
        Play(1.5);
        ASSERT_EQ(Differences(), "") << seed << story;
    }
}

TEST_ALONE(BodiesAtRandom, StandStraightAfterWhatBeganWhileTheyReached)
{
    LearnHowTheyStand();
    // In both cases the hand is let go after the thing that began during the reach has ended. Were
    // the arm put back as it was found at the beginning, it would stay bent.
    for (const auto& [begin, end] :
         {std::pair("composed = compose()", "composed:Destroy()"), {"pose()", "poser:QuitCustomPoseMode()"}}) {
        Run("reach()");
        Play(0.2);
        Run(begin);
        Play(0.2);
        Run(end);
        Run("me:SetHandIKWeight(0, 0, true)");
        Play(1.5);
        EXPECT_EQ(Differences(), "") << begin;
    }
}

TEST_ALONE(BodiesAtRandom, GoOnAfterAPoseDuringATimeline)
{
    LearnHowTheyStand();
    const auto run = [](const char* script) {
        Run(script);
        Play(0.5);
    };
    // Doesn't play the timeline yet: the first half disposes of it unplayed, the second starts it
    // with a script of its own.
    const char* const line = "line = Draxen.Timeline.DynamicTimeline.New('line') line:AddAnimation(0, 0, me.modelView, whole, 0)";
    const char* const quit = "poser:QuitCustomPoseMode()";
    run("pose()");
    run(line);
    run(quit);
    run("line:Dispose()");
    // The pose and the timeline both took hold of the animator, and with both gone it has to be
    // running again, whichever ended first.
    EXPECT_TRUE(AppFacade::me()->modelView->animator()->enabled());
    Play(1);
    EXPECT_EQ(Differences(), "");

    run(line);
    run("line:Play()");
    // Now the other way round: the pose begins over a running timeline and must still hold the
    // head at 20 degrees once the timeline has gone.
    run("pose()");
    run("line:Dispose()");
    EXPECT_NEAR(Lua<float>("me:GetBone('Bip001 Head').localEulerAngles.x"), 20, 0.1f) << "the pose outlasts the timeline";
    run(quit);
    Play(1);
    EXPECT_EQ(Differences(), "");
}

TEST_ALONE(BodiesAtRandom, StandAsBeforeAlsoInHairAndBodiesThatCameMeanwhile)
{
    Run(R"(
        function dress(look) me:ChangeModel(require("game.looks").record(look)) end
        function animate(who)
            line = Draxen.Timeline.DynamicTimeline.New('line')
            line:AddAnimation(0, 0, who.modelView, whole, 0)
            line:Play()
        end
        beast, plain = {model = 30101}, {body = 1, hair = 1}
        dress(plain))");
    // The new look needs time to arrive before it is recorded; the stories below end in this look
    // and not in the one from SetUp.
    Play(1);
    LearnHowTheyStand();
    const char* const quit = "poser:QuitCustomPoseMode()";
    // In each story a body changes or goes while something still moves it, and the ending comes
    // afterwards. The second never quits its pose, so changing the body must end it. The third
    // changes twice in one script, with no frame between. In the last the timeline outlives the
    // actor it was made for; its empty step merely gives the new Bo another 0.2 s. A story needs
    // at least two steps, since the message prints the first two.
    const std::vector<const char*> stories[] = {
        {"wear()", "animate(me)", "dress(plain)", "line:Dispose()"},
        {"animate(me)", "pose()", "dress(beast)", "dress(plain)", "line:Dispose()"},
        {"pose() dress(beast) dress(plain)", quit},
        {"dance = Draxen.AppFacade.dancerManager:CreateDanceController(bo.id) dance:AddClip('whole', 1, 0.1, nil, -1, -1) "
         "dance:Play()",
         "bo.entity:ChangeModel(require('game.looks').record(beast))",
         "bo.entity:ChangeModel(require('game.looks').record(bo.look))", "dance:Destroy()"},
        {"animate(bo.entity)", "bo:remove()", "bo = require('game.actors').Actor('Bo', Vector4(-3, 0, -20, 0), 1, 'shepherd')",
         "", "line:Dispose()"}};
    for (const auto& story : stories) {
        for (const char* step : story) {
            Run(step);
            Play(0.2);
        }
        Play(1.5);
        EXPECT_EQ(Differences(), "") << story[0] << " " << story[1];
    }
}

TEST_ALONE(BodiesAtRandom, ComeHomeAfterACartHasTakenThemFromTheSaddle)
{
    LearnHowTheyStand();
    // He has to be in the saddle before the cart takes him, so that he leaves one seat for another
    // without standing in between.
    Run("wear(40001)");
    Play(0.2);
    Run("cart:VehicleLoadPlayer(me, 'Bip001 Pelvis', 'Bip001 Head', Vector3(0, 0, 0), true, false, false)");
    Play(0.2);
    // Dismounts and mounts again while in the cart, leaves it and dismounts in one script, then
    // rides once more. The last wear() restores the look that was recorded, without which the
    // mount's parts would count as differences.
    for (const char* step :
         {"wear() wear(40001)", "cart:VehicleUnloadPlayer(me.id, me, false) wear()", "wear(40001)", "wear()"}) {
        Run(step);
        Play(0.2);
    }
    Run("dz.me:forceSyncPosition(Vector4(0, 0, -20, 0))");
    Play(1.5);
    EXPECT_EQ(Differences(), "");
}
