/*
 * Ends a cutscene in many ways at random moments and checks that the world is afterwards as it was
 * before. Arrange prepares the way of ending, PlayAWhile runs some frames with random pauses and
 * jumps, and World takes a snapshot that can be compared as a whole. PlayThrough records the
 * commands of an undisturbed performance, once before and once after all the rounds, to show that
 * nothing has changed in how it plays. The random numbers come from the seed of the test run,
 * which is printed, so a failing sequence can be repeated.
 */
#include "camera/virtual/virtual_camera_processor.h"
#include "cutscene/environment_handle.h"
#include "host/animation/graph_nodes.h"
#include "host/render/camera.h"
#include "host/render/quality_settings.h"
#include "render/postprocess/post_process_manager.h"
#include "render/shadows/shadow_manager.h"
#include "support/cutscene_test.h"
#include "weather/weather_system.h"

#include <random>

using namespace Draxen;

namespace
{

/// "Showcase" has a clip of every family.
class Endings : public CutsceneTest
{
protected:
    // The rounds go through these in turn. Count has to stay last, since it gives their number.
    enum Ending {
        PlaysThrough,
        Stopped,
        Destroyed,
        FromACommand,
        FromTheEndMessage,
        FromTheProgressMessage,
        WhileLoading,
        Count
    };

    // Answers the commands that need a real object and defines a global destroy function. The two
    // message handlers call it when a round asks for that: at the end message, or once the
    // reported part exceeds endsAtPart. While that is nil, the limit is 1, the whole length.
    void SetUp() override
    {
        CutsceneTest::SetUp();
        Run(R"(
            dz.me:standAt(Vector4(2, 0, 2, 0))
            Draxen.AppFacade.qualityManager:SetNeedUpdateShadowDistanceByCamera(false)  -- only cutscenes change it then
            local sample, messages = require "game.cutscene_commands", require "messages"
            function answers.cloneMainPlayer() return sample:cloneMainPlayer() end
            local companion = sample:cloneMainPlayer()
            function answers.getTeamModel() return companion end
            function answers.getTeamModelEntity() return dz.me.entity end
            function answers.emptyTable() return {} end
            function destroy() manager:DestroyCutscene(cut) end
            messages.on("onTimelineEnd", 0, function() if endsOnMessage then destroy() end end)
            messages.on("updateDuration", 1, function(part) if part > (endsAtPart or 1) then destroy() end end))");
    }

    static auto VirtualCameras()
    {
        const auto& frames = Game::VirtualCameraProcessor::master().frames();
        return std::count_if(frames.begin(), frames.end(), [](const auto& frame) { return frame.isValid(); });
    }
    /// What a cutscene borrows.
    static auto World()
    {
        std::vector<Ref<PostProcessing::PostProcessVolume>> volumes;
        PostProcessing::PostProcessManager::instance().GetActiveVolumes(volumes, false);
        auto objects = SceneObjects();
        objects.erase(Manager::ShadowManager::SHADOW_LOW_RECEIVE_NAME);  // villagers have one while they are far away
        // A tuple lets two snapshots be compared with one ==, so a further value to watch needs
        // just one more entry here.
        return std::tuple(
            std::move(objects), volumes.size(), static_cast<bool>(Weather::WeatherSystem::instance().timelineProfile),
            AppFacade::cutsceneManager->playingCount(), QualitySettings::shadowDistance, QualitySettings::shadowNearPlaneOffset,
            Weather::WeatherSystem::context().useCustomCharacterLight, VirtualCameras(), GraphNodes::graphCount());
    }
    /// Its commands, without the numbers of objects.
    std::string PlayThrough()
    {
        // Drops what was heard earlier, so that the result holds this performance alone, including
        // the commands sent by Destroy.
        Heard();
        Load("Showcase");
        Run("cut:Preload() cut:Play()");
        PlayTo(100);
        Destroy();
        // Replaces numbers of three or more digits, with their minus sign, so "-1234" becomes "#"
        // while "10" stays. Object numbers differ between performances and would spoil the
        // comparison.
        Run("for i, line in ipairs(heard) do heard[i] = line:gsub('%-?%d%d%d+', '#') end");
        return Heard();
    }
    void Arrange(Ending ending)
    {
        const char* commands[] = {"cloneMainPlayer",
                                  "createEntityAndToplogo",
                                  "getSubtitleRuntimeScale",
                                  "playFmod",
                                  "stopFmod",
                                  "chooseBranch",
                                  "syncVideo",
                                  "destroyEntityAndToplogo",
                                  "hidePlayer",
                                  "getTeamModel",
                                  "getTeamModelEntity",
                                  "getCanvasTransform",
                                  "getPlayerPhysique",
                                  "creatTeamModel",
                                  "emptyTable",
                                  "closeBGDialog",
                                  "exitCameraControlMast"};
        if (ending == FromTheEndMessage) Run("endsOnMessage = true");
        // Gives a limit from 0 to 0.9, so the ending may come with the first progress message or
        // close to the end.
        if (ending == FromTheProgressMessage) Run(Format("endsAtPart = {0} / 10", Pick(10)));
        if (ending == FromACommand) {
            // Wraps the answer to one random command so that it destroys the cutscene first and
            // then answers as usual. The caller thus gets its result when the cutscene is already
            // gone. The undo function puts the former answer back after the round.
            Run(
                Format("local name = '{0}' local usual = answers[name] undo = function() answers[name] = usual end "
                       "answers[name] = function(...) destroy() return usual and usual(...) end",
                       commands[Pick(std::size(commands))]));
        }
    }
    void PlayAWhile(Ending ending)
    {
        const bool isCutShort = ending == Stopped || ending == Destroyed;
        // The endings forced from outside come after 0 to 89 frames. The others get up to 150, and
        // the loop stops earlier when a command or message has already ended the cutscene.
        for (size_t frames = isCutShort ? Pick(90) : 150; frames > 0 && cut->player && !cut->IsEnd(); --frames) {
            if (Pick(25) == 0) {
                cut->Pause();
                // The player is looked up again after each call, because pausing, evaluating or
                // playing can run a command that destroys it.
                if (cut->player && Pick(2)) cut->Evaluate(cut->player->time() + 0.1 * static_cast<double>(Pick(10)));
                Play(FRAME * static_cast<float>(Pick(3)));
                if (cut->player) cut->PlayByTime(static_cast<float>(cut->player->time()));
            }
            FrameLoop::Step(FRAME);
        }
    }
    size_t Pick(size_t count) { return random() % count; }

    const int seed = testing::UnitTest::GetInstance()->random_seed();
    // Must stay below the seed: members are initialized in the order of their declaration.
    std::mt19937 random{static_cast<uint32_t>(seed)};
};

// Goes through every way of ending four times, 28 rounds in all, with random moments and either
// kind of preloading.
TEST_ALONE(Endings, HoweverItEndsNothingIsLeftAndItPlaysTheSameAgain)
{
    std::cout << "seed " << seed << "\n";
    const int shownLayers = Camera::Main()->cullingMask;
    const std::string firstTime = PlayThrough();
    EXPECT_EQ(Camera::Main()->cullingMask, shownLayers);
    Play(1);
    // Taken after one full performance, so whatever a first playing sets up for good belongs to
    // the state that the rounds must return to.
    const auto before = World();
    for (int round = 0; round < 4 * Count; ++round) {
        const auto ending = static_cast<Ending>(round % Count);
        SCOPED_TRACE(Format("round {0}", round));
        Arrange(ending);
        Load("Showcase");
        if (ending == WhileLoading || Pick(2))
            Run("cut:AsyncPreload(function() cut:Play() end)");
        else
            Run("cut:Preload() cut:Play()");
        // An asynchronous preload may not have a player yet. The empty graph used then is invalid
        // from the start, so the later check holds for it too.
        const PlayableGraph graph = cut->player ? director().graph() : PlayableGraph();
        // While loading, no frame is run, so Destroy follows directly on the request.
        if (ending != WhileLoading) PlayAWhile(ending);
        if (ending == Stopped) cut->Stop();
        // Called in every round, also after the scripts have destroyed the cutscene themselves, so
        // it must bear being repeated.
        Destroy();
        Run("endsOnMessage, endsAtPart = false, nil if undo then undo() end");
        Play(0.2);

        EXPECT_FALSE(graph.IsValid());
        ASSERT_EQ(World(), before);
        const auto times = [](const std::string& part) {
            // Counts how often the pattern occurs, which is the second result of gsub. This has to
            // happen before Heard empties the list.
            return Lua<int>("select(2, table.concat(heard):gsub('" + part + "', ''))");
        };
        EXPECT_EQ(times("createEntityAndToplogo"), times("destroyEntityAndToplogo"));
        EXPECT_EQ(times("hideAllEntity%(true"), times("hideAllEntity%(false"));
        Heard();
    }
    EXPECT_EQ(PlayThrough(), firstTime);
}

// A restart in the middle of a cutscene must end its player, graph, environment and canvas without
// Destroy being called. It must also remove the volume used outside the cutscenes.
TEST_ALONE(Endings, ARestartEndsIt)
{
    using StoryTelling::EnvironmentHandle;
    const auto effects = EnvironmentHandle::GetPPS(nullptr);  // as a timeline outside the cutscenes uses them
    // Changed before the volume is read below, so that there is a volume in use for the restart to
    // remove.
    effects->ModifyBloom({});
    const auto volume = effects->ppv;
    Load("Showcase");
    Run("cut:Preload() cut:Play()");
    PlayTo(1.2);
    const auto env = cut->initializer->env;
    const PlayableGraph graph = director().graph();
    Run("Draxen.CommonInterface.ChangeToGameClean()");
    Play(1);
    EXPECT_FALSE(env || graph.IsValid() || cut->player || GameObject::Find("Showcase") || GameObject::Find("STORY_CANVAS"));
    EXPECT_FALSE(volume);
    EXPECT_FALSE(Weather::WeatherSystem::ready());
    // Asking again after the restart must give a handle that holds the main camera of now, not one
    // from before.
    EXPECT_EQ(EnvironmentHandle::GetCamera(nullptr)->camera, Camera::Main());
}

}
