/*
 * Drives the sound runtime against freshly built sample sounds and judges it by what is heard,
 * what the event proxies answer and which banks are loaded. The fixture prepares the clock, the
 * sounds and the coroutine manager but leaves the banks out, so a test decides with Start() when
 * they come. From then on time passes through FrameLoop, and Listen() measures the output over
 * some frames. The runtime, the ready flag and the clock are global, so the destructor puts back
 * what the constructor and Start() changed.
 */
#include "audio/runtime_manager.h"
#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "audio/studio_listener.h"
#include "core/putil.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "host/sound/sound_sink.h"
#include "resources/pack/sound_builder.h"
#include "support/captured_log.h"
#include "support/run_folder.h"
#include "update/dz_manager.h"

#include <thread>

using namespace Draxen;
using namespace Draxen::Audio;

namespace
{

// Note lies in the bank Piano and Meadow in Music_bgm, which the tests of loading and unloading
// rely on.
constexpr char Click[] = "event:/UI/ui_button_confirm", Note[] = "event:/Music/Piano_49", Meadow[] = "event:/Music/bgm_meadow";

/// The runtime as the game starts it, with the sample's sounds.
class RuntimeManagerTest : public testing::Test
{
protected:
    RuntimeManagerTest()
    {
        // Time comes from the stepped frames, so Step(130) lets 130 seconds pass at once.
        TimeSource::UseFrames(Clock::UnixEpoch);
        // GAME_SOURCES has to be set, since a std::string can't be made from the null pointer that
        // getenv gives for a missing variable.
        Pack::SoundBuilder::Build(std::string(getenv("GAME_SOURCES")) + "/sounds",
                                  Utility::PUtil::persistentDataPath() + "/res/FMODAssets");
        AppFacade::coroutineManager = holder->AddComponent<Manager::CoroutineManager>();
        // InitFmodEnv logs an error while this is off, as the end of ItCanEndAndStartAgain checks,
        // so it is set before a test can call Start().
        Update::DzManager::Instance().IsDzReady = true;
        RuntimeManager::Instance();  // the registry asks for it before there are banks
    }
    ~RuntimeManagerTest() override
    {
        // The runtime ends while the holder and its coroutine manager still exist.
        RuntimeManager::DestroyRuntimeMgr();
        RuntimeManager::SetEnableInitAsset(false);
        DestroyNow(holder.Get());
        AppFacade::coroutineManager = nullptr;
        Update::DzManager::Instance().IsDzReady = false;
        TimeSource::UseMachine();
    }

    static void Start()
    {
        RuntimeManager::SetEnableInitAsset(true);
        RuntimeManager::InitFmodEnv();
        FrameLoop::Step(0.02f);
    }
    /// The loudest sample of that time.
    static float Listen(float seconds)
    {
        // The sink writes into Listen's local variable through a reference, so it has to be taken
        // out of the system before Listen returns.
        struct Ear : SoundSink {
            explicit Ear(float& peak) : peak(peak) {}
            void Write(const float* samples, int frames) override
            {
                // A frame holds two samples, hence frames * 2, and the sign is dropped so that a
                // trough counts like a crest.
                for (int i = 0; i < frames * 2; ++i) peak = std::max(peak, std::fabs(samples[i]));
            }
            float& peak;
        };
        float peak = 0;
        RuntimeManager::StudioSystem()->SetSink(std::make_unique<Ear>(peak));
        FrameLoop::RunFor(seconds);
        RuntimeManager::StudioSystem()->SetSink(nullptr);
        return peak;
    }
    static PlaybackState State(const EventInst& event)
    {
        PlaybackState state;
        // A proxy fills in the state even while its bank is missing, so the result code isn't
        // looked at.
        event->getPlaybackState(state);
        return state;
    }

    // Members are built in this order before the constructor's body and destroyed in reverse after
    // the destructor's, so the folder and the log outlast the runtime.
    const RunFolder folder;
    const CapturedLog log;
    const Ref<GameObject> holder = GameObject::Create("holder");
};

}

TEST_F(RuntimeManagerTest, WhatWasSetBeforeTheBanksCameHoldsAfterwards)
{
    RuntimeManager::SetBusVolume("bus:/Sound", 0.1f);
    // The later value for the same bus counts. A volume of 0.5 is heard below as a factor of 0.25,
    // its square: the click's peak of 0.2 becomes 0.05.
    RuntimeManager::SetBusVolume("bus:/Sound", 0.5f);
    RuntimeManager::SetBusMute("bus:/PlayMusic", true);
    // Asked for while there is no valid runtime, this click must do no harm and must not raise the
    // peak that is measured for the next one.
    RuntimeManager::PlayOneShot(Click, {});
    EXPECT_FALSE(RuntimeManager::IsValid());
    Start();
    EXPECT_TRUE(RuntimeManager::IsValid());

    RuntimeManager::PlayOneShot(Click, {});
    EXPECT_NEAR(Listen(0.3f), 0.2f * 0.25f, 0.005f);
    // A muted note runs on in silence: it isn't played again after the bus is unmuted, and yet it
    // is heard.
    RuntimeManager::PlayOneShot(Note, {});
    EXPECT_EQ(Listen(0.3f), 0);
    RuntimeManager::SetBusMute("bus:/PlayMusic", false);
    EXPECT_GT(Listen(0.3f), 0.09f);

    RuntimeManager::PauseAllEvents(true);
    FrameLoop::RunFor(0.02f);  // it fades out
    EXPECT_EQ(Listen(0.3f), 0);
    RuntimeManager::PauseAllEvents(false);
    EXPECT_GT(Listen(0.3f), 0.09f);
    EXPECT_EQ(log.Count(LogType::Warning), 0);

    // Both functions have the same signature, so one loop can check that a pause and a mute
    // outlast the unloading of the banks.
    for (const auto silence : {&RuntimeManager::PauseAllEvents, &RuntimeManager::MuteAllEvents}) {
        silence(true);
        RuntimeManager::UnloadAllBank();
        FrameLoop::RunFor(0.02f);
        RuntimeManager::PlayOneShot(Click, {});
        EXPECT_EQ(Listen(0.3f), 0) << "until it is taken back";
        silence(false);
    }
    // Whatever was held back gets time to run out, so that the next peak comes from one click
    // alone.
    FrameLoop::RunFor(0.3f);
    RuntimeManager::PlayOneShot(Click, {});
    EXPECT_NEAR(Listen(0.3f), 0.2f * 0.25f, 0.005f) << "the player's volume stays";
    EXPECT_TRUE(RuntimeManager::GetVCA("vca:/Main").IsValid());
    RuntimeManager::SetBusVolume("bus:/Thunder", 1);
    EXPECT_EQ(log.Count(LogType::Warning, "Can't found bus: bus:/Thunder"), 1);
    // Back to full volume, at which ItCanEndAndStartAgain expects a click above 0.19.
    RuntimeManager::SetBusVolume("bus:/Sound", 1);
}

TEST_F(RuntimeManagerTest, AnEventWaitsForItsBankWithAllThatWasAskedOfIt)
{
    Start();
    const EventInst music = RuntimeManager::CreateInstanceProxy(Meadow);
    ASSERT_TRUE(music);
    float volume;
    // The setter reports that there is no instance yet but keeps the value; the getter below
    // answers with the same error and still hands the value out.
    EXPECT_EQ(music->setVolume(0.3f), SoundResult::ERR_PROXY_INST_NOT_EXIST);
    EXPECT_EQ(music->getVolume(volume), SoundResult::ERR_PROXY_INST_NOT_EXIST);
    EXPECT_EQ(volume, 0.3f);
    music->start();
    music->setPaused(true);
    // A started event that waits for its bank reports SUSTAINING. Once the bank is there it
    // reports PLAYING even though it is paused, so the silence has to be checked by listening.
    EXPECT_EQ(State(music), PlaybackState::SUSTAINING);
    EXPECT_EQ(Listen(0.1f), 0);
    EXPECT_TRUE(music->isValid());
    EXPECT_EQ(State(music), PlaybackState::PLAYING);
    EXPECT_EQ(music->getVolume(volume), SoundResult::OK);
    EXPECT_EQ(volume, 0.3f);
    music->setPaused(false);
    EXPECT_GT(Listen(2), 0.02f);

    const EventInst note = RuntimeManager::CreateInstanceProxy(Note);
    ParameterId release;
    // Meadow's bank is loaded by now, so the id can be had without touching the bank that the note
    // has to wait for.
    RuntimeManager::GetEventDescription(Meadow, false).GetParameterId("Release", release);  // ids are the same in all events
    note->setParameterByID(release, 0.25f);
    note->setPitch(0.5f);
    note->setTimelinePosition(100);
    note->setProperty(EventProperty::MAXIMUM_DISTANCE, 7);
    note->set3DAttributes({.position = {1, 2, 3}});
    note->start();
    // Start and stop are both kept in their order, which is why the note turns up as STOPPING once
    // its bank has come.
    note->stop(StopMode::ALLOWFADEOUT);
    // Called before and after loading: first the proxy answers from what it remembers, then the
    // real event does. The locals start without a value, so the checks also prove that the getters
    // write in both cases.
    const auto expectAllKept = [&](SoundResult answer) {
        float pitch, distance;
        int milliseconds;
        Attributes3D place;
        EXPECT_EQ(note->getPitch(pitch), answer);
        EXPECT_EQ(note->getTimelinePosition(milliseconds), answer);
        EXPECT_EQ(note->getProperty(EventProperty::MAXIMUM_DISTANCE, distance), answer);
        EXPECT_EQ(note->get3DAttributes(place), answer);
        EXPECT_EQ(pitch, 0.5f);
        EXPECT_EQ(milliseconds, 100);
        EXPECT_EQ(distance, 7);
        EXPECT_EQ(place.position, Vector3(1, 2, 3));
    };
    expectAllKept(SoundResult::ERR_PROXY_INST_NOT_EXIST);
    while (!note->isValid()) RuntimeManager::StudioSystem()->Update(), RuntimeManager::Instance()->CommonUpdate();
    // The loop above updates the sound system and the runtime without stepping a frame, so the
    // bank arrives with no game time gone by.
    expectAllKept(SoundResult::OK);
    EXPECT_EQ(State(note), PlaybackState::STOPPING) << "a short note is heard by its release";
    note->getParameterByName("Release", volume);
    EXPECT_EQ(volume, 0.25f);

    EXPECT_FALSE(RuntimeManager::CreateInstanceProxy("event:/Nothing"));
    EXPECT_EQ(log.Count(LogType::Warning, "CreateInstanceProxy can't find bank of event:event:/Nothing"), 1);
    // An unknown snapshot also gives an empty proxy but no warning, so the count stays at 1.
    EXPECT_FALSE(RuntimeManager::CreateInstanceProxy("snapshot:/Nothing"));
    EXPECT_EQ(log.Count(LogType::Warning), 1);
    // Event paths are found whatever their case.
    EXPECT_EQ(RuntimeManager::GetEventLength("EVENT:/music/BGM_meadow"), 8000);
    EXPECT_FALSE(RuntimeManager::GetEventIsOneShot(Meadow));
    EXPECT_TRUE(RuntimeManager::GetEventIsOneShot("event:/Nothing"));
}

TEST_F(RuntimeManagerTest, ABankThatIsNeededAtOnceEndsItsLoading)
{
    Start();
    const EventInst waiting = RuntimeManager::CreateInstanceProxy(Meadow);
    waiting->start();
    EXPECT_TRUE(RuntimeManager::IsBankLoading("Music_bgm"));
    // Creating an instance directly needs the bank now. It completes the load that the proxy had
    // begun, and the waiting proxy gets its event in the same go.
    EXPECT_TRUE(RuntimeManager::CreateInstance(Meadow).IsValid());
    EXPECT_FALSE(RuntimeManager::AnyBankLoading());
    EXPECT_TRUE(waiting->isValid());
    EXPECT_GT(Listen(2), 0.02f);
    EXPECT_EQ(log.Count(LogType::Warning), 0);
}

TEST_F(RuntimeManagerTest, ABankStaysWhileItsEventsLiveAndTwoMinutesMore)
{
    Start();
    EventInstance note = RuntimeManager::CreateInstance(Note);
    RuntimeManager::SyncLoadBank("Music_bgm");
    EXPECT_EQ(RuntimeManager::GetLoadedBank("Piano")->InstCount, 1);
    // 130 seconds is more than the two minutes for which an unused bank is kept, so it is the
    // living note that holds Piano here.
    FrameLoop::Step(130);
    FrameLoop::Step(0.02f);
    EXPECT_TRUE(RuntimeManager::GetLoadedBank("Piano"));
    note.Release();
    FrameLoop::Step(0.02f);
    EXPECT_EQ(RuntimeManager::GetLoadedBank("Piano")->InstCount, 0);
    // Counted from the release, about 119 seconds keep the bank and the 2 more that follow take it
    // past 120. Music_bgm stays, since it was loaded explicitly with SyncLoadBank.
    FrameLoop::Step(119);
    FrameLoop::Step(0.02f);
    EXPECT_TRUE(RuntimeManager::GetLoadedBank("Piano"));
    FrameLoop::Step(2);
    EXPECT_FALSE(RuntimeManager::GetLoadedBank("Piano"));
    EXPECT_TRUE(RuntimeManager::GetLoadedBank("Music_bgm"));
    EXPECT_TRUE(RuntimeManager::CreateInstance(Note).IsValid());  // loads it again

    // The instance created just above is still unreleased when its bank goes. After the reload the
    // count is 1, not 2.
    RuntimeManager::UnloadBank("Piano");
    RuntimeManager::CreateInstance(Note);
    FrameLoop::Step(0.02f);
    EXPECT_EQ(RuntimeManager::GetLoadedBank("Piano")->InstCount, 1) << "the old bank's event doesn't count";
}

TEST_F(RuntimeManagerTest, EventsFollowTheirObjectsPastTheListener)
{
    Start();
    const Ref<GameObject> bird = GameObject::Create("bird"), ear = GameObject::Create("ear");
    ear->AddComponent<StudioListener>()->ListenerNumber = 0;
    RuntimeManager::PlayOneShotAttached(Note, *bird);  // its bank isn't there yet
    // The bird moves after the call, so the position found below can't be the one it had when the
    // note was asked for.
    bird->transform().SetPosition({3, 0, 0});
    ear->transform().SetPosition({1, 0, 0});
    FrameLoop::RunFor(0.2f);
    EXPECT_EQ(RuntimeManager::AttachedInstCount(), 1);
    std::vector<EventInstance> notes;
    RuntimeManager::GetEventDescription(Note, false).GetInstanceList(notes);
    ASSERT_EQ(notes.size(), 1u);
    Attributes3D place;
    notes[0].GetAttributes3D(place);
    EXPECT_EQ(place.position, Vector3(3, 0, 0));
    RuntimeManager::GetListenerLocation(0, place);
    EXPECT_EQ(place.position, Vector3(1, 0, 0));

    DestroyNow(bird.Get());
    FrameLoop::Step(0.02f);
    EXPECT_EQ(RuntimeManager::AttachedInstCount(), 0);
    // The fixture destroys just its holder, so the test takes away its own objects.
    DestroyNow(ear.Get());
}

TEST_F(RuntimeManagerTest, OtherThreadsPlayNotesWhateverIsLoaded)
{
    Start();
    std::vector<EventInst> notes;
    std::thread player([&] {
        for (int i = 0; i < 50; ++i) {
            // The vector is filled on the other thread and read here after join(), so it needs no
            // lock.
            notes.push_back(RuntimeManager::DoCreateLocalInstProxyFromSubThread(Note));
            notes.back()->startMultiThread();
            notes.back()->setPaused(true);
        }
    });
    player.join();
    EXPECT_EQ(State(notes.front()), PlaybackState::SUSTAINING);
    FrameLoop::RunFor(0.1f);
    for (const EventInst& note : notes) {
        EXPECT_EQ(State(note), PlaybackState::PLAYING);
        note->setPaused(false);
        note->release();
    }
    // The peaks add up: 50 notes of a little over 0.09 could reach about 4.5, so a peak above 1
    // takes many of them at once.
    EXPECT_GT(Listen(0.1f), 1);
    EXPECT_EQ(RuntimeManager::GetCurEventInstance().size(), RuntimeManager::GetCurEventInstCnt());
    FrameLoop::RunFor(3);
    EXPECT_EQ(RuntimeManager::GetCurEventInstCnt(), 0);
}

TEST_F(RuntimeManagerTest, ItCanEndAndStartAgain)
{
    Start();
    const EventInst note = RuntimeManager::CreateInstanceProxy(Note);
    FrameLoop::Step(0.02f);
    // One proxy has its event and the other still waits when the runtime goes; the first turns
    // invalid and the second counts as ended.
    const EventInst waiting = RuntimeManager::DoCreateLocalInstProxyFromSubThread(Meadow);
    waiting->start();
    RuntimeManager::DestroyRuntimeMgr();
    EXPECT_FALSE(note->isValid());
    EXPECT_TRUE(waiting->HasEnded());
    EXPECT_FALSE(RuntimeManager::IsValid());
    Start();  // this one isn't in the registry
    RuntimeManager::PlayOneShot(Click, {});
    EXPECT_GT(Listen(0.3f), 0.19f);

    RuntimeManager::SetEnableAsyncUpdate(false);
    EXPECT_EQ(AppFacade::fmodManager, RuntimeManager::Instance());
    RuntimeManager::SetEnableAsyncUpdate(true);
    FrameLoop::Step(0.02f);
    RuntimeManager::PlayOneShot(Click, {});
    EXPECT_GT(Listen(0.3f), 0.19f);

    // The failure is armed before the restart, so it hits the Initialize call inside InitFmodEnv.
    SoundSystem::FailNext("Initialize", SoundResult::ERR_OUTPUT_INIT);
    RuntimeManager::DestroyRuntimeMgr();
    RuntimeManager::InitFmodEnv();
    EXPECT_FALSE(RuntimeManager::IsValid());
    EXPECT_EQ(log.Count(LogType::Warning,
                        "RuntimeManager DoInitInstance FMOD Studio initialization failed : Calling initialize : "
                        "ERR_OUTPUT_INIT : There is no such sound output."),
              1);
    // After a failed start, playing a sound and stepping a frame must still do no harm.
    RuntimeManager::PlayOneShot(Click, {});
    FrameLoop::Step(0.02f);

    Update::DzManager::Instance().IsDzReady = false;
    RuntimeManager::InitFmodEnv();
    EXPECT_EQ(log.Count(LogType::Error, "Fmod must init after DZ init!"), 1);
}
