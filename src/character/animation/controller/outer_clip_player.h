#pragma once

#include "character/animation/names.h"
#include "host/animation/playable.h"

#include <optional>

namespace DZ::Animations
{

/// Plays clips that are no part of a controller in place of its layers, alone or in sequence, and fades between the two. It
/// decides what the graph's output shows, so it also pauses that.
class OuterClipPlayer : public Shared
{
public:
    struct Options {
        bool quitLoop = false;   // a looping clip plays once
        bool forceLoop = false;  // any clip repeats
        float fadeInTime = 0;    // seconds
    };

    explicit OuterClipPlayer(PlayableController& controller) : controller(controller) {}

    // Each ends what was playing or loading.
    void Play(std::string_view path, const std::string& name, Options options);
    void PlayNow(std::string_view bundle, const std::string& name, Options options);  // loads within the call
    /// Throws `std::invalid_argument`, and changes nothing, when a clip can't be given a bundle.
    void PlaySequence(std::vector<std::string> paths, std::vector<std::string> clips, bool keepLastLoop, float fadeInTime);
    void Stop(bool restoreBindings);
    void Discard();  // when the graph ends; calls nothing back

    bool Update();                      // true while the clip alone holds the model
    void SetFadeOut(float seconds);     // counted from the clip's end
    void ApplySpeed(double clipSpeed);  // the layers take the controller's
    void Pause();
    float Resume();  // at speed 1; returns how long the pause was
    void JumpBy(double seconds);
    void JumpTo(float normalizedTime);

    bool isPlaying() const { return playing.has_value(); }
    bool isPaused() const { return pauseStartTime.has_value(); }
    bool isRunning() const { return isPlaying() && !isPaused(); }
    const std::string& clipName() const { return outerClipName; }
    double time() const { return playing ? playing->playable.time() : 0; }
    double speed() const { return isRunning() ? playing->playable.speed() : 1; }
    int Status() const;
    int Frame() const;
    int TotalFrames() const;

private:
    enum class Fade { None, In, Out };

    /// Times are those of `Time::time`.
    struct Playing {
        Ref<AnimationClip> clip;
        Playable playable;
        float length = 0;
        bool loops = false;
        double startTime = 0, endTime = INFINITY;
        bool isOver = false;  // fading out, or held until the next clip of the sequence has loaded
        Fade fade = Fade::None;
        Playable fadeMixer;
        float fadeInTime = 0, fadeOutTime = 0;  // seconds
    };
    struct Sequence {
        std::vector<std::string> paths, clips;
        bool keepLastLoop = false;
        size_t index = 0;
    };

    void Request(std::string_view path, const std::string& name, Options options);
    void OnLoaded(int request, Options options, Ref<Object> loaded);
    void Start(const Ref<AnimationClip>& clip, Options options);
    void Halt(bool restoreBindings);
    void Release();

    bool PlayNextOfSequence();
    void OnNextLoaded(int request, Options options, Ref<Object> loaded);

    void UpdateLoop();
    void UpdateFadeOut();
    void BeginFade(Fade fade, Playable from, Playable to);
    void EndFade();
    bool SetFadeWeight(float elapsed, float duration);

    void Show(Playable source);
    void SetTime(double time);
    void PlaceEnd();

    PlayableController& controller;  // owns this
    std::string outerClipName;       // asked for last
    int lastRequest = 0;             // only its load counts
    std::optional<Playing> playing;
    std::optional<Sequence> sequence;
    std::optional<double> pauseStartTime;
};

}
