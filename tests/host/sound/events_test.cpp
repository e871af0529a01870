/*
 * Plays events on a clock that moves just when a test calls Run, and judges them by their state
 * and by the loudest sample of the rendered mix in a stretch of time. The times given to Peak
 * count from the start of the test, so adding or changing a Run shifts the windows after it. Many
 * windows begin 10 milliseconds after a change, because changes glide in instead of jumping. The
 * bank is loaded by the fixture for each test, while the count of destroyed instances is global
 * and is reset by the tests that use it.
 */
#include "support/sound_world.h"

#include <functional>
#include <thread>

using namespace host;

namespace
{

// Lengths, attacks and releases are in milliseconds. The series makes 88 events, Piano_01 to
// Piano_88, and its gain of 0.5 is the peak a note reaches at full Velo. A snapshot has no tone;
// it multiplies the volume of the buses in its factors while it is active.
constexpr char Sounds[] = R"({"name": "sounds", "events": [
    {"path": "event:/UI/Click", "tone": 1000, "bus": "bus:/Sound", "flags": 4, "length": 200},
    {"path": "event:/Fire", "tone": 500, "bus": "bus:/Sound", "flags": 1, "length": 1000, "release": 100, "maxDistance": 11},
    {"path": "snapshot:/Dialog", "flags": 0, "length": 1000, "factors": {"bus:/Sound": 0.25}},
    {"path": "snapshot:/Cave", "flags": 0, "length": 1000, "attack": 200, "release": 200, "factors": {"bus:/Sound": 0}},
    {"series": "event:/Music/Piano_{0:D2}", "from": 1, "to": 88, "tone": 27.5, "bus": "bus:/PlayMusic", "length": 2000,
        "release": 300, "gain": 0.5, "params": [{"name": "Velo", "max": 127, "default": 127, "drives": "gain"},
                                                {"name": "Release", "drives": "release"}]}]})";

struct Events : SoundWorld {
    Events() { bank = Load(Sounds); }
    // Kept so that tests can unload the bank while its events play.
    Bank bank;
};

// The callback gets no pointer to the test, so what it sees is left here.
int destroyed = 0;
void* destroyedData = nullptr;

SoundResult CountDestroyed(uint32_t type, EventInstance instance)
{
    ++destroyed;
    EXPECT_EQ(type, EventDestroyed);
    EXPECT_EQ(instance.GetUserData(destroyedData), SoundResult::OK);
    // While the callback runs, the instance already counts as invalid, yet its user data can still
    // be read.
    EXPECT_FALSE(instance.IsValid());
    SoundSystem* none;
    EXPECT_EQ(SoundSystem::Create(none), SoundResult::ERR_INITIALIZED);  // the lock is free: callbacks call back in
    return SoundResult::OK;
}

}

TEST_F(Events, AnEventPlaysForItsLengthFromTheMomentItStarts)
{
    // Written in lower case on purpose: paths are found whatever their case.
    const EventInstance click = Make("event:/ui/click");
    EXPECT_EQ(State(click), PlaybackState::STOPPED);
    Run(0.1);
    click.Start();
    EXPECT_EQ(State(click), PlaybackState::STARTING);
    // An update without any time passing is enough to go from STARTING to PLAYING.
    Run(0);
    EXPECT_EQ(State(click), PlaybackState::PLAYING);
    Run(0.15);
    int position;
    click.GetTimelinePosition(position);
    EXPECT_EQ(position, 150);
    Run(0.1);
    EXPECT_EQ(State(click), PlaybackState::STOPPED);

    EXPECT_EQ(Peak(0, 0.1), 0);
    // Two milliseconds hold two periods of the 1000 Hz tone, so full level here means that it
    // starts without a slow rise. It runs from 0.1 to 0.3 seconds and is still at full level 6
    // milliseconds before its end.
    EXPECT_NEAR(Peak(0.1, 0.102), 1, 0.01);
    EXPECT_NEAR(Peak(0.292, 0.294), 1, 0.01);
    EXPECT_EQ(Peak(0.3, 0.35), 0);

    click.SetTimelinePosition(150);  // before a start it says where that begins
    click.Start();
    // From 150 of its 200 milliseconds it has 50 left, so 60 are enough to finish it.
    Run(0.06);
    EXPECT_EQ(State(click), PlaybackState::STOPPED);
}

TEST_F(Events, APreparedNoteIsSilentUntilItIsLetGo)
{
    const EventInstance note = Make("event:/Music/Piano_49");
    note.Start();
    note.SetPaused(true);
    Run(0.5);
    // Held before its first update, the note counts as playing but makes no sound and is ready to
    // go on.
    EXPECT_EQ(State(note), PlaybackState::PLAYING);
    EXPECT_EQ(Peak(0, 0.5), 0);
    note.SetPaused(false);
    Run(0.1);
    EXPECT_NEAR(Peak(0.5, 0.6), 0.5, 0.01);

    note.SetParameterByName("velo", 1000);  // kept in its range
    // Half of 127, and Velo drives the gain, so the peak falls from 0.5 to 0.25. The NaN values
    // that follow are ignored; otherwise they would spread into the mix.
    note.SetParameterByName("Velo", 63.5f);
    note.SetParameterByName("Velo", NAN);
    note.SetVolume(NAN);
    Run(0.1);
    EXPECT_NEAR(Peak(0.61, 0.7), 0.25, 0.01);
    EXPECT_EQ(note.SetParameterByName("Loudness", 1), SoundResult::ERR_EVENT_NOTFOUND);
}

TEST_F(Events, AFadingStopRunsOutAndAnotherStartBeginsAgain)
{
    const EventInstance note = Make("event:/Music/Piano_49");
    note.Start();
    Run(0.1);
    note.Stop(StopMode::ALLOWFADEOUT);
    EXPECT_EQ(State(note), PlaybackState::STOPPING);
    // The release takes 300 milliseconds from the stop at 0.1 seconds. After 290 the note is still
    // fading; 20 more end it. Half way, at 0.25 seconds, the level is half of 0.5.
    Run(0.29);
    EXPECT_EQ(State(note), PlaybackState::STOPPING);
    EXPECT_NEAR(Peak(0.248, 0.252), 0.25, 0.02);  // half way down
    Run(0.02);
    EXPECT_EQ(State(note), PlaybackState::STOPPED);

    note.SetParameterByName("Release", 1);  // cuts the tail
    note.Start();
    Run(0.1);
    note.Stop(StopMode::ALLOWFADEOUT);
    EXPECT_EQ(State(note), PlaybackState::STOPPED);

    note.Start();
    note.SetPaused(true);
    note.Stop(StopMode::ALLOWFADEOUT);
    EXPECT_EQ(State(note), PlaybackState::STOPPED);  // held, its tail would never run out
}

TEST_F(Events, AReleasedInstanceDiesOnceItHasStopped)
{
    destroyed = 0;
    int data = 0;
    const EventInstance click = Make("event:/UI/Click");
    click.SetCallback(CountDestroyed, EventDestroyed);
    click.SetUserData(&data);
    click.Start();
    click.Release();
    // A second release changes nothing: the instance plays on to its end and the callback still
    // comes just once.
    click.Release();
    Run(0.1);
    EXPECT_TRUE(click.IsValid());
    Run(0.2);
    EXPECT_EQ(destroyed, 1);
    EXPECT_EQ(destroyedData, &data);
    // The handle still holds a value, but nothing answers to it any more.
    EXPECT_TRUE(click.HasHandle());
    EXPECT_EQ(click.Start(), SoundResult::ERR_INVALID_HANDLE);

    const EventInstance next = Make("event:/UI/Click");  // in the same place
    // The new instance takes the old one's slot, so a handle must be told apart by more than its
    // place.
    EXPECT_FALSE(click.IsValid());
    next.SetCallback(CountDestroyed, EventDestroyed);
    next.Start();
    EventDescription event;
    next.GetDescription(event);
    // Unloading takes the bank's instances and descriptions with it at once, while the callback
    // for the instance waits for the next update.
    EXPECT_EQ(bank.Unload(), SoundResult::OK);
    EXPECT_FALSE(next.IsValid());
    EXPECT_FALSE(event.IsValid());
    Run(0.02);
    EXPECT_EQ(destroyed, 2);
}

TEST_F(Events, CallbacksWaitForTheThreadThatStartedTheSystem)
{
    destroyed = 0;
    const EventInstance click = Make("event:/UI/Click");
    click.SetCallback(CountDestroyed, EventDestroyed);
    // The instance lives and dies on the other thread, Update included, yet its callback is kept
    // back until the test's own thread updates. The join comes before the check, so the plain
    // counter needs no lock.
    std::thread([&] {
        click.Start();
        click.Release();
        click.Stop(StopMode::IMMEDIATE);
        sound->Update();
    }).join();
    EXPECT_EQ(destroyed, 0);
    EXPECT_FALSE(click.IsValid());
    Run(0);
    EXPECT_EQ(destroyed, 1);
}

TEST_F(Events, DistanceAndSideAreThoseOfTheNearestListener)
{
    Attributes3D far, near, place;
    far.position = {0, 0, 500};
    near.position = {100, 0, 0};
    sound->SetNumListeners(2);
    sound->SetListenerAttributes(0, far);
    sound->SetListenerAttributes(1, near);

    const EventInstance fire = Make("event:/Fire");
    place.position = {106, 0, 0};  // to the right, half way between the distances
    fire.SetAttributes3D(place);
    fire.Start();
    Run(0.1);
    // The nearest listener is at x = 100, so the distance is 6 and the sound is wholly on the
    // right. The 0.5 fits a straight fall from distance 1 to the bank's 11: (11 - 6) / 10.
    EXPECT_NEAR(Peak(0, 0.1, 0), 0, 0.001);
    EXPECT_NEAR(Peak(0, 0.1, 1), 0.5, 0.01);
    fire.SetProperty(EventProperty::MAXIMUM_DISTANCE, 3);
    Run(0.1);
    EXPECT_EQ(Peak(0.11, 0.2, 1), 0);
    // A negative value gives the bank's own distance back, which is why the level is 0.5 again
    // further down.
    fire.SetProperty(EventProperty::MAXIMUM_DISTANCE, -1);
    // A position that is no number silences the event without harming it: with a proper place it
    // is heard again.
    fire.SetAttributes3D({{NAN, 0, 0}, {}, {}, {}});
    Run(0.1);
    EXPECT_EQ(Peak(0.21, 0.3, 1), 0) << "nowhere";
    fire.SetAttributes3D(place);
    Run(2);
    EXPECT_NEAR(Peak(2, 2.2, 1), 0.5, 0.01);  // no one-shot: it goes on
    place.position = {100.1f, 0, 0};
    fire.SetAttributes3D(place);
    Run(0.1);
    // Very close to the listener the sound moves towards the middle, so the left side is heard too
    // and passing by does not throw it from one ear to the other.
    EXPECT_NEAR(Peak(2.31, 2.4, 0), 0.9, 0.01) << "hardly aside";
}

TEST_F(Events, BusesAndSnapshotsScaleWhatPlaysOnThem)
{
    const EventInstance fire = Make("event:/Fire"), dialog = Make("snapshot:/Dialog");
    fire.Start();
    Bus("bus:/Sound").SetVolume(0.5f);
    Run(0.1);
    dialog.Start();
    Run(0.1);
    dialog.Stop(StopMode::IMMEDIATE);
    Bus("bus:/").SetMute(true);
    Run(0.1);
    Bus("bus:/").SetMute(false);
    Bus("bus:/").SetPaused(true);
    int before, after;
    fire.GetTimelinePosition(before);
    Run(0.1);
    fire.GetTimelinePosition(after);
    // A paused bus also holds the timelines of the events on it.
    EXPECT_EQ(before, after);

    EXPECT_NEAR(Peak(0, 0.1), 0.5, 0.01);
    // The bus volume and the snapshot multiply: 0.5 * 0.25 = 0.125.
    EXPECT_NEAR(Peak(0.11, 0.2), 0.125, 0.005);
    EXPECT_EQ(Peak(0.21, 0.3), 0);
    EXPECT_EQ(Peak(0.31, 0.4), 0);

    Bus("bus:/").SetPaused(false);
    const EventInstance cave = Make("snapshot:/Cave");
    cave.Start();
    Run(0.3);
    cave.Stop(StopMode::ALLOWFADEOUT);
    Run(0.3);
    // The snapshot starts at 0.4 seconds with an attack of 200 milliseconds, so at 0.5 it is half
    // in and halves the bus volume of 0.5. Stopped at 0.7, it is half gone at 0.8.
    EXPECT_NEAR(Peak(0.495, 0.505), 0.25, 0.03) << "it comes and goes by its attack and release";
    EXPECT_EQ(Peak(0.61, 0.7), 0);
    EXPECT_NEAR(Peak(0.795, 0.805), 0.25, 0.03);
}

TEST_F(Events, NothingThatIsDoneToATonePlayingClicks)
{
    const EventInstance fire = Make("event:/Fire");
    Attributes3D aside;
    aside.position = {5, 0, 0};
    // The order matters: each change works on the state the earlier ones left behind, and the
    // unloading has to come last.
    const std::function<void()> changes[] = {
        [&] { fire.Start(); },
        [&] { fire.SetVolume(0.5f); },
        [&] { Bus("bus:/Sound").SetVolume(0.8f); },
        [&] { Bus("bus:/").SetMute(true); },
        [&] { Bus("bus:/").SetMute(false); },
        [&] { Bus("bus:/").SetPaused(true); },
        [&] { Bus("bus:/").SetPaused(false); },
        [&] { fire.SetPaused(true); },
        [&] { fire.SetPaused(false); },
        [&] { fire.SetAttributes3D(aside); },
        [&] { fire.SetTimelinePosition(777); },
        [&] { fire.Start(); },
        [&] { fire.Stop(StopMode::IMMEDIATE); },
        [&] { fire.Start(); },
        [&] { bank.Unload(); },
    };
    for (size_t i = 0; i < std::size(changes); ++i) {
        // The mix holds left and right in turn, so s - 2 is the sample before on the same side. At
        // least 2 keeps that index valid while the mix is empty. Starting at the old end also
        // compares across the seam, where a click would be.
        const size_t before = std::max<size_t>(mix->size(), 2);
        changes[i]();
        // At 500 Hz this is 10.25 periods, so the next change hits the tone at its highest, where
        // cutting it off would make the largest jump.
        Run(0.0205);  // it ends at the tone's peak
        float step = 0;
        for (size_t s = before; s < mix->size(); ++s) step = std::max(step, std::fabs(mix->at(s) - mix->at(s - 2)));
        EXPECT_LT(step, 0.1f) << i << ": that of the tone itself is 0.065";
    }
}
