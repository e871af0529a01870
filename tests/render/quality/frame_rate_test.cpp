/*
 * Plays a sample game against a simulated device and checks when frame rate conversion is on, off
 * or on a break. The fixture gives the shared peer a generation and a version, the tests send
 * commands through Lua as the game's scripts do, let game time pass, and then read the manager's
 * state, the recorded Java and native calls, and the command buffers of the world camera. The
 * longer sequences are helpers that several device kinds share. They depend on order: SwitchOn
 * comes first, SavePower expects conversion to be on and leaves it on, and FloatAndSwitchOff ends
 * with it off.
 */
#include "camera/camera_manager.h"
#include "host/render/camera.h"
#include "host/render/command_buffer.h"
#include "host/render/device/recording_device.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/render/textures/render_texture.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "render/postprocess/dynamic_resolution_manager.h"
#include "render/postprocess/post_process_layer.h"
#include "render/quality/frame_rate/frc_controller.h"
#include "render/quality/frame_rate/pwfrc_manager.h"
#include "support/frame_rate_peer.h"
#include "support/sample_game.h"

using namespace Draxen;

namespace
{

// A device kind is the pair of numbers its peer reports, so a test picks its device by naming one
// of the aliases below.
template <int Generation, int Version>
class Converter : public SampleGame
{
public:
    static constexpr bool sharesStart = false;

protected:
    Converter()
    {
        // The peer's member initializer has already run here, so both numbers are in place before
        // a test body sends its first command.
        peer->irisGeneration = Generation;
        peer->raApiVersion = Version;
    }

    static void Quality(const std::string& call) { Run("Draxen.AppFacade.qualityManager:" + call); }

    // Not a plain query: it moves the game on by 0.6, the time a command or event gets to take
    // effect. Two calls in a row therefore look at two different moments.
    static bool IsOnSoon()
    {
        Play(0.6);
        return PWFRCManager::instance()->isInEffect();
    }

    bool IsOnAfter(int event)
    {
        peer->Send(event);
        return IsOnSoon();
    }

    // Each match overwrites the one before, so the newest call wins. A method that was never
    // called gives an empty list, and the callers' at() then throws instead of reading past the
    // end.
    static std::vector<Value> LastArguments(std::string_view method)
    {
        std::vector<Value> args;
        for (const JavaHost::Call& call : JavaHost::calls()) {
            if (call.method == method) args = call.args;
        }
        return args;
    }

    // Counts by buffer name on the current world camera: 3 means that the whole capture is
    // attached, 0 that it is gone.
    static int CapturePasses()
    {
        int count = 0;
        for (const auto& buffer : Manager::CameraManager::worldCamera()->CommandBuffers(CameraEvent::AfterImageEffects))
            count += buffer->name == "Copy Depth" || buffer->name == "Motion Blit" || buffer->name == "SFX Mask";
        return count;
    }

    // Leaves the device at the Draws level, so a test can go on to query the same frame with other
    // filters. The draws of the SFX Mask buffer are not part of the sum.
    static size_t CaptureDraws()
    {
        RecordingDevice& device = RecordingDevice::Get();
        device.level = RecordingDevice::Level::Draws;
        FrameLoop::Step(FRAME);
        return device.Draws({.buffer = "Copy Depth"}).size() + device.Draws({.buffer = "Motion Blit"}).size();
    }

    // Proves the first delay from both sides: still off after 4, in effect by 4 + 1 + 0.6 = 5.6.
    // ASSERT_TRUE ends this helper but not the calling test.
    void SwitchOn(int mode, int fps)
    {
        Quality("OnApplyFRCQuality(true)");
        Play(4);
        EXPECT_FALSE(FRCController::GetFRCEnabled());
        Play(1);
        ASSERT_TRUE(IsOnSoon());
        const std::vector<Value> args = LastArguments("turnOnGameFrc");
        EXPECT_EQ(std::pair(args.at(0).As<int>(), args.at(1).As<int>()), std::pair(mode, fps));
    }

    // A forced break outranks the ordinary resume: ResumeFRCTemp must not end it, while
    // ResumeFRCTempForce must.
    void SavePower()
    {
        Quality("CloseFRCTempForce()");
        FRCController::ResumeFRCTemp();
        EXPECT_FALSE(IsOnSoon());
        Quality("ResumeFRCTempForce()");
        FrameLoop::Step(0.4f);  // in which the device answers
        EXPECT_TRUE(IsOnSoon());
    }

    // Walks through the reasons to be off (floating window, forced break, player's choice) and
    // checks that ending one doesn't lift another. Starts with conversion on and ends with the
    // player's choice off.
    void FloatAndSwitchOff()
    {
        constexpr int Floating = 1010, CanEnter = 11;
        EXPECT_FALSE(IsOnAfter(Floating));
        EXPECT_FALSE(FRCController::ShouldShowFRCBtn());
        EXPECT_TRUE(IsOnAfter(CanEnter));
        EXPECT_FALSE(IsOnAfter(Floating));
        // The resume is asked for while the device refuses to switch on. The request must be
        // remembered, because after the flag is back only the event follows, with no second
        // request.
        peer->canSwitchOn = false;
        FRCController::ResumeFRCTemp();
        Play(0.6);
        peer->canSwitchOn = true;
        EXPECT_TRUE(IsOnAfter(CanEnter)) << "as was asked while the window floated";
        EXPECT_FALSE(IsOnAfter(Floating));
        Quality("CloseFRCTempForce()");
        EXPECT_FALSE(IsOnAfter(CanEnter)) << "the end of a floating window doesn't end a forced break";
        Quality("ResumeFRCTempForce()");
        EXPECT_TRUE(IsOnSoon());
        EXPECT_FALSE(IsOnAfter(Floating));
        Quality("OnApplyFRCQuality(false)");
        EXPECT_FALSE(IsOnAfter(CanEnter)) << "the player's choice holds";
        // Both events arrive while the option is off. Had the first one left a mark, the option
        // could not take effect here without another event.
        peer->Send(Floating);
        peer->Send(CanEnter);
        Quality("OnApplyFRCQuality(true)");
        EXPECT_TRUE(IsOnSoon()) << "a window that came and went before doesn't count";
        Quality("OnApplyFRCQuality(false)");
        FRCController::ResumeFRCTemp();
        EXPECT_FALSE(IsOnSoon());
    }

    const std::shared_ptr<FrameRatePeer> peer = FrameRatePeer::Define();
};

using SeparateInterface = Converter<7, 2>;
using WholeFrame = Converter<5, 1>;
using WithoutEvents = Converter<1, 0>;

}

// One long session, since each step builds on the state before it: capture, a change of world, a
// foreign camera, breaks, and the final switch-off.
TEST_ALONE(SeparateInterface, CapturesWhileOnAndLeavesNothing)
{
    // Taken before anything is switched on and compared at the very end, so listeners that belong
    // to others don't count as leftovers.
    const std::pair hadNoListeners{Camera::beginRendering.empty(), Camera::endRendering.empty()};
    SwitchOn(1, 30);
    EXPECT_EQ(PWFRCManager::uiBlendingMode, FBBlitMode::G_UI_P_Video);
    EXPECT_EQ(CapturePasses(), 3);
    EXPECT_EQ(LastArguments("setSRCmd").at(0).As<std::string>(),
              R"({"sr_config":[{"name":"frc-sr-on","owner":"com.draxen.qz31","cmd":196,"type":2,"hsize":720,"vsize":1600,)"
              R"("value1":7,"value2":12,"value3":7,"value4":9}]})");

    auto& calls = NativeLibraries::Find(FrameRatePeer::Library).calls;
    calls.clear();
    FrameLoop::Step(FRAME);
    // Fatal on a mismatch, because the two checks below index into the list. One frame makes five
    // calls: the fourth carries the colour texture's native handle as its third argument, the
    // fifth draws.
    ASSERT_EQ(calls.size(), 5u);
    EXPECT_EQ(calls[3].args.at(2).As<int64_t>(), reinterpret_cast<intptr_t>(FRCController::colorRT()->NativeHandle()));
    EXPECT_EQ(calls[4].function, "RenderMVD");

    const auto skin = GameObject::Create("Skin")->AddComponent<SkinnedMeshRenderer>();
    skin->motionVectorMode = MotionVectors::FrameRateConversion;
    // The exclusion lasts for one frame: the mode is forced at once, and the next step gives the
    // renderer its former mode back.
    FRCController::SetNotRender(skin.Get());
    EXPECT_EQ(skin->motionVectorMode, MotionVectors::ForceNone);
    FrameLoop::Step(FRAME);
    EXPECT_EQ(skin->motionVectorMode, MotionVectors::FrameRateConversion);

    // Holding the Ref lets the check compare identity: the scale call must keep this very texture,
    // not put another one in its place.
    const Ref<RenderTexture> color = FRCController::colorRT();
    FRCController::SetRTScale(1603, 722);
    EXPECT_EQ(FRCController::colorRT(), color);

    Run("Draxen.CommonInterface.ChangeToGameClean()");
    Play(5);
    ASSERT_TRUE(PlayUntil("dz.me"));
    EXPECT_EQ(CapturePasses(), 3) << "on the new world camera";
    EXPECT_FALSE(Camera::endRendering.empty());

    // A second camera with its own post-processing and a 64 x 64 target must not add a picture to
    // the video texture.
    const Ref<GameObject> portrait = GameObject::Create("Portrait");
    portrait->AddComponent<Camera>()->SetTargetTexture(New<RenderTexture>(64, 64, 24, RenderTextureFormat::ARGB32).Get());
    portrait->AddComponent<PostProcessing::PostProcessLayer>();
    CaptureDraws();
    EXPECT_EQ(RecordingDevice::Get().Draws({.target = "_PWVideoTexture"}).size(), 1u) << "only the game's picture";
    DestroyNow(portrait.Get());
    SavePower();
    EXPECT_EQ(CaptureDraws(), 3u) << "whichever other camera came and went";
    FloatAndSwitchOff();
    EXPECT_EQ(PWFRCManager::uiBlendingMode, FBBlitMode::G_Off_P_Off);
    EXPECT_EQ(CapturePasses(), 0);
    EXPECT_FALSE(Manager::CameraManager::worldCamera()->frameRateConversion);
    EXPECT_EQ(std::pair(Camera::beginRendering.empty(), Camera::endRendering.empty()), hadNoListeners);
}

// Destroying the manager's object, without any command to switch off, must still detach the
// buffers and destroy the texture, after which the held Ref tests false. The second SwitchOn also
// proves that a new manager begins its delay from the start.
TEST_ALONE(SeparateInterface, EndsCleanlyWhileItIsOn)
{
    SwitchOn(1, 30);
    const Ref<RenderTexture> color = FRCController::colorRT();
    DestroyNow(&PWFRCManager::instance()->gameObject());
    Play(0.2);
    EXPECT_EQ(CapturePasses(), 0);
    EXPECT_FALSE(color || Manager::CameraManager::worldCamera()->frameRateConversion);
    SwitchOn(1, 30);  // by a new manager
    EXPECT_EQ(CapturePasses(), 3);
}

// This kind is switched on with mode 10 and 40 instead of 1 and 30, and attaches no capture
// buffers, yet breaks and window events work as before.
TEST_ALONE(WholeFrame, ConvertsWithoutCapturing)
{
    SwitchOn(10, 40);
    EXPECT_FALSE(FRCController::CheckFRCSupportUI());
    EXPECT_EQ(CapturePasses(), 0);
    SavePower();
    FloatAndSwitchOff();
}

// FloatAndSwitchOff can't be used here, since event 1010 doesn't interrupt this kind.
TEST_ALONE(WithoutEvents, SwitchesByItself)
{
    SwitchOn(10, 40);
    EXPECT_TRUE(IsOnAfter(1010)) << "nobody listens";
    SavePower();
    Quality("OnApplyFRCQuality(false)");
    EXPECT_FALSE(IsOnSoon());
}

// Off comes at 1, within the delay, and the 5 that follow outlast it, so a pending start that was
// not cancelled would show. Afterwards 0.6 is enough, so the delay isn't served twice.
TEST_ALONE(WholeFrame, OffDuringTheFirstDelayHolds)
{
    Quality("OnApplyFRCQuality(true)");
    Play(1);
    Quality("OnApplyFRCQuality(false)");
    Play(5);
    EXPECT_FALSE(IsOnSoon());
    Quality("OnApplyFRCQuality(true)");
    EXPECT_TRUE(IsOnSoon());
}

TEST_ALONE(SeparateInterface, ABreakDuringTheFirstDelayHoldsAndTheResolutionFollowsAgainAfterwards)
{
    auto& resolution = PostProcessing::DynamicResolutionManager::Instance();
    Quality("OnApplyFRCQuality(true)");
    Quality("CloseFRCTempForce()");
    // Longer than the first delay, which therefore runs out during the break. The resume then
    // works within 0.6 instead of starting a new delay.
    Play(6);
    EXPECT_FALSE(IsOnSoon());
    Quality("ResumeFRCTempForce()");
    EXPECT_TRUE(IsOnSoon());
    EXPECT_FALSE(resolution.IsEnabled());
    Quality("OnApplyFRCQuality(false)");
    // No time is played after the option goes off, so dynamic resolution must be back as soon as
    // the command returns.
    EXPECT_TRUE(resolution.IsEnabled());
}
