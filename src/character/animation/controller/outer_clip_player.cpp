/*
 * Plays single clips over a controller's layers by switching what output 0 of the graph shows: the
 * layer mixer, the clip, or a mixer that fades between them. A requested clip starts at once from
 * the cache or later through a load callback, whose number must still match the last request.
 * Update then moves fades, loops and ends along, and needs a clip to be playing. A clip that is
 * over gives way to the next of its sequence or fades back to the layers.
 */
#include "character/animation/controller/outer_clip_player.h"

#include "app/app_facade.h"
#include "character/animation/controller/playable_controller.h"
#include "character/animation/data/clip_paths.h"
#include "character/animation/manager/playable_manager.h"
#include "host/animation/animation_clip.h"
#include "host/maths/mathx.h"
#include "host/scene/time.h"

namespace DZ::Animations
{

using Draxen::Manager::PlayableManager;

static constexpr double MinSpeed = 0.001;      // keeps end times finite
static constexpr float DefaultFadeOut = 0.2f;  // seconds; clips of a sequence have none
static constexpr float SequenceLoadTime = 3;   // seconds, after which a sequence goes on without a clip
static constexpr double FramesPerSecond = 30;

// ---- Beginning and ending

void OuterClipPlayer::Play(std::string_view path, const std::string& name, Options options)
{
    // The bindings aren't restored, since Start switches the baked ones off anyway. With an empty
    // name, this stop is all that happens.
    Stop(false);
    Request(path, name, options);
}

void OuterClipPlayer::PlayNow(std::string_view bundle, const std::string& name, Options options)
{
    Stop(false);
    if (name.empty() || bundle.empty()) return;
    outerClipName = name;
    // A null clip goes to Start as well, which then stops and asks for the bindings to be
    // restored.
    Start(AppFacade::playableManager->GetOrLoadClip(bundle, name), options);
}

void OuterClipPlayer::Request(std::string_view path, const std::string& name, Options options)
{
    if (name.empty()) return;
    outerClipName = name;
    if (const Ref<AnimationClip> cached = AppFacade::playableManager->GetClipFromCache(name)) return Start(cached, options);
    // The number is raised as the callback is bound, so this request counts as the last one until
    // Halt or another load raises it again.
    PlayableManager::LoadAnimationClipAsync(ClipPaths::GetOuterClipRealPath(path, name), name,
                                            Call(this, &OuterClipPlayer::OnLoaded, ++lastRequest, options));
}

void OuterClipPlayer::OnLoaded(int request, Options options, Ref<Object> loaded)
{
    const Ref<AnimationClip> clip = loaded.As<AnimationClip>();
    // A failed load starts nothing and leaves the requested name in place.
    if (request == lastRequest && clip) Start(clip, options);
}

void OuterClipPlayer::Start(const Ref<AnimationClip>& clip, Options options)
{
    if (!controller.playableGraph.IsValid()) return;
    if (!clip) return Stop(true);
    // Clips are matched by their own name, so one that carries another name is dropped before
    // anything is released.
    if (clip->name != outerClipName) return;
    Release();  // a listener of the last stop may have begun another
    AppFacade::playableManager->AddClipCache(outerClipName, clip, controller.clipRefDict);

    // A forced loop wins over quitLoop, which only cancels the clip's own looping.
    playing = {.clip = clip,
               .playable = CreateClip(controller.playableGraph, clip.Get()),
               .length = clip->length(),
               .loops = options.forceLoop || (clip->Loops() && !options.quitLoop),
               .startTime = Time::time,
               .fadeInTime = options.fadeInTime};
    playing->playable.SetFootIK(!controller.isPlayer);
    // This also sets endTime through PlaceEnd, so the playing record must be filled before it.
    ApplySpeed(std::max(MinSpeed, controller.speed()));
    SetFadeOut(sequence ? 0 : DefaultFadeOut);
    if (options.fadeInTime != 0)
        BeginFade(Fade::In, controller.layerMixer, playing->playable);
    else
        Show(playing->playable);

    controller.clipInited = true;
    controller.UseBakedBindings(false);
    // Raised last, so a listener that begins another clip from here finds this one fully set up.
    controller.OnChangeClipCallBack.Raise();
}

void OuterClipPlayer::Stop(bool restoreBindings)
{
    // Cleared before Halt, because its listeners may begin a new sequence, which a later reset
    // would wipe out.
    sequence.reset();
    Halt(restoreBindings);
}

/// Ends the clip but not its sequence.
void OuterClipPlayer::Halt(bool restoreBindings)
{
    outerClipName.clear();
    // Done even when nothing is playing, which cancels a load that is still under way.
    ++lastRequest;
    if (!playing) return;
    Release();
    if (restoreBindings && !controller.playingTimeline && controller.ReplacementsAllowBindings())
        controller.UseBakedBindings(true);
    controller.OnChangeClipCallBack.Raise();
}

void OuterClipPlayer::Discard()
{
    // Releasing first makes Halt return early, so the change callback isn't raised.
    Release();
    Stop(false);
}

void OuterClipPlayer::Release()
{
    if (!playing) return;
    controller.ReleaseClip(playing->clip);
    playing->playable.Destroy();
    playing->fadeMixer.Destroy();
    playing.reset();
    // Puts the output back on the layers, so that it isn't left on a destroyed node.
    Show(controller.layerMixer);
}

// ---- Sequences

void OuterClipPlayer::PlaySequence(std::vector<std::string> paths, std::vector<std::string> clips, bool keepLastLoop,
                                   float fadeInTime)
{
    if (paths.size() < clips.size()) throw std::invalid_argument("each clip of a sequence needs a path");
    for (size_t i = 1; i < clips.size(); ++i) ClipPaths::GetAnimationRealPath(paths[i], clips[i]);  // throws now, not midway

    Stop(false);
    // Set after Stop, which clears it, and before Request, because a cached clip starts at once
    // and Start reads the sequence to choose the fade-out.
    sequence = {paths, clips, keepLastLoop};
    Request(paths[0], clips[0], {.quitLoop = true, .fadeInTime = fadeInTime});
}

/// False after the last one.
bool OuterClipPlayer::PlayNextOfSequence()
{
    const size_t index = ++sequence->index;
    if (index >= sequence->clips.size()) {
        sequence.reset();
        controller.Reset();
        return false;
    }
    // These are copies because Halt raises a callback that may clear or replace the sequence
    // before they are used.
    const std::string name = sequence->clips[index], path = sequence->paths[index];
    // Only the last clip may go on looping: of three clips with keepLastLoop set, index 1 still
    // quits its loop and index 2 keeps it.
    const Options options = {.quitLoop = !(sequence->keepLastLoop && index == sequence->clips.size() - 1)};
    if (AppFacade::playableManager->GetClipFromCache(name)) {
        Halt(false);
        Request(path, name, options);
        return true;
    }
    // If loading takes longer, Update passes this new end and moves on to the entry after it.
    playing->endTime = Time::time + SequenceLoadTime;  // the clip before it stays meanwhile
    outerClipName = name;
    PlayableManager::LoadAnimationClipAsync(ClipPaths::GetAnimationRealPath(path, name), name,
                                            Call(this, &OuterClipPlayer::OnNextLoaded, ++lastRequest, options));
    return true;
}

void OuterClipPlayer::OnNextLoaded(int request, Options options, Ref<Object> loaded)
{
    if (request != lastRequest) return;
    const Ref<AnimationClip> clip = loaded.As<AnimationClip>();
    if (!clip || clip->name != outerClipName) return Stop(false);
    Halt(false);
    // Halt has cleared the name, and Start would turn the clip away without it.
    outerClipName = clip->name;
    Start(clip, options);
}

// ---- Each evaluation

bool OuterClipPlayer::Update()
{
    // A fade-in is finished before loops and ends are looked at, so a clip shorter than its fade
    // reaches its end check only afterwards.
    if (playing->fade == Fade::In) {
        if (!SetFadeWeight(Time::time - playing->startTime, playing->fadeInTime)) EndFade();
    } else if (playing->loops) {
        UpdateLoop();
    } else if (Time::time > playing->endTime) {
        // Set before the next clip is asked for: PlaceEnd then returns early, and a speed set in
        // each frame can't pull back the end that was extended for loading.
        playing->isOver = true;
        if (sequence && PlayNextOfSequence()) return true;
        UpdateFadeOut();
        return false;  // the pose that it fades to is a live one
    }
    return true;
}

void OuterClipPlayer::UpdateLoop()
{
    if ((playing->clip && playing->clip->Loops()) || Time::time < playing->endTime) return;
    // Only a clip that doesn't loop by itself gets here. It is rewound by hand, and its end is
    // worked out again for the next round.
    playing->playable.SetTime(0);
    PlaceEnd();
}

void OuterClipPlayer::UpdateFadeOut()
{
    // With an end at 10 and a fade of 0.2 seconds, the first update after 10 builds the mixer, at
    // 10.1 both sides weigh 0.5, and from 10.2 on the clip is stopped. The negated test also ends
    // the fade when its time is NaN.
    if (!(Time::time < playing->endTime + playing->fadeOutTime)) return Stop(true);
    if (playing->fade != Fade::Out) return BeginFade(Fade::Out, playing->playable, controller.layerMixer);
    SetFadeWeight(Time::time - playing->endTime, playing->fadeOutTime);
}

void OuterClipPlayer::BeginFade(Fade fade, Playable from, Playable to)
{
    playing->fade = fade;
    playing->fadeMixer = CreateMixer(controller.playableGraph, 2);
    playing->fadeMixer.Connect(0, from, 1);
    playing->fadeMixer.Connect(1, to, 0);
    Show(playing->fadeMixer);
}

void OuterClipPlayer::EndFade()
{
    playing->fade = Fade::None;
    playing->fadeMixer.Destroy();
    Show(playing->playable);
}

/// False once the fade is over.
bool OuterClipPlayer::SetFadeWeight(float elapsed, float duration)
{
    // With elapsed at 0 or more, a zero or NaN duration fails this test, so the division below
    // isn't reached.
    if (!(elapsed < duration)) return false;
    const float weight = elapsed / duration;
    playing->fadeMixer.SetInputWeight(0, 1 - weight);
    playing->fadeMixer.SetInputWeight(1, weight);
    return true;
}

void OuterClipPlayer::SetFadeOut(float seconds)
{
    if (playing) playing->fadeOutTime = seconds;
}

// ---- Time

/// A pause holds the clip and the layers.
void OuterClipPlayer::ApplySpeed(double clipSpeed)
{
    controller.layerMixer.SetSpeed(isPaused() ? 0 : controller.speed());
    if (!playing) return;
    playing->playable.SetSpeed(isPaused() ? 0 : clipSpeed);
    PlaceEnd();
}

/// Works out when the clip ends, from its present time and speed.
void OuterClipPlayer::PlaceEnd()
{
    if (playing->isOver) return;
    const double left = std::max(0.0, playing->length - playing->playable.time());
    // While paused, a clip with 2 seconds left gets an end 2 / 0.001 = 2000 seconds away, so it
    // doesn't run out during the pause.
    const double end = Time::time + static_cast<float>(left / std::max(MinSpeed, playing->playable.speed()));
    // Who walks sets the speed in each frame: that doesn't put off an end that has been reached.
    playing->endTime = left > 0 ? end : std::min(playing->endTime, end);
}

void OuterClipPlayer::Pause()
{
    // A second Pause keeps the first start time, so Resume counts the whole pause.
    if (!isPaused()) pauseStartTime = Time::time;
    ApplySpeed(0);
}

float OuterClipPlayer::Resume()
{
    const float pausedTime = Time::time - pauseStartTime.value_or(Time::time);
    // Cleared before the speed is set, since ApplySpeed holds everything at 0 while a pause is on.
    pauseStartTime.reset();
    if (playing) {
        // Both times are shifted to keep the pause out of the fades' elapsed time. The start is
        // capped at the present for a clip begun during the pause: paused at 10, started at 12 and
        // resumed at 15, it would otherwise start at 17.
        playing->startTime = std::min(Time::time, playing->startTime + pausedTime);
        playing->endTime += pausedTime;
        ApplySpeed(1);
    } else {
        controller.SetSpeed(1);
    }
    return pausedTime;
}

void OuterClipPlayer::JumpBy(double seconds)
{
    if (playing) SetTime(time() + seconds);
}

void OuterClipPlayer::JumpTo(float normalizedTime)
{
    if (playing && !std::isnan(normalizedTime)) SetTime(Mathx::Clamp01(normalizedTime) * playing->length);
}

void OuterClipPlayer::SetTime(double time)
{
    playing->playable.SetTime(std::clamp<double>(time, 0, playing->length));
    // Jumping back out of a fade-out revives the clip. Unless isOver is cleared first, PlaceEnd
    // would keep the old end and the fade would begin again.
    if (playing->fade == Fade::Out && time < playing->length) {  // it goes on
        playing->isOver = false;
        EndFade();
    }
    PlaceEnd();
}

int OuterClipPlayer::Status() const
{
    if (!playing || !playing->playable.IsValid()) return -1;
    // The result is -1 without a valid clip, 0 at its start, 1 under way and 2 from its full
    // length on.
    return time() <= 0 ? 0 : time() < playing->length ? 1 : 2;
}

int OuterClipPlayer::Frame() const
{
    // Counts 30 frames a second whatever the clip's own rate, so 1.5 seconds is frame 45. With
    // nothing playing this gives 1, but TotalFrames gives 0.
    return playing ? Mathx::ToInt(time() * FramesPerSecond) : 1;
}

int OuterClipPlayer::TotalFrames() const
{
    return playing && playing->clip ? Mathx::ToInt(playing->clip->length() * static_cast<float>(FramesPerSecond)) : 0;
}

void OuterClipPlayer::Show(Playable source)
{
    controller.playableGraph.Output(0).SetSource(source);
}

}
