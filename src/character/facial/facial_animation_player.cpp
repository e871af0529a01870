/*
 * Turns a loaded facial clip into calls on an output, update by update. A load replaces the clip,
 * Play sets the start time, and CommonUpdate derives the clip time from the game clock and samples
 * there. Stop and Rest move that clock past the clip's end, and the next update fades or completes
 * the face by the stop mode. The markers gathered while frames are written decide what the fade
 * puts back.
 */
#include "character/facial/facial_animation_player.h"

#include "character/facial/facial_animation_loader.h"
#include "host/scene/time.h"

#include <array>
#include <cmath>

namespace Draxen::FacialAnimation
{

static constexpr float JustPastTheEnd = 0.01f;

void FacialAnimationPlayer::Load(std::string_view name, Category category)
{
    SetClip(FacialAnimationLoader::instance().LoadAnimData(name, category));
    StopClock();
    OnDataLoaded.Raise();
}

void FacialAnimationPlayer::Load(std::string_view name, Category category, std::string_view rawData)
{
    SetClip(PlayData::Decode(name, category, rawData));
    StopClock();
}

void FacialAnimationPlayer::Load(PlayData record)
{
    SetClip(std::move(record));
    OnDataLoaded.Raise();
}

void FacialAnimationPlayer::CrossFade(std::string_view name, Category category, float duration)
{
    crossDuration = duration;
    Load(name, category);
    // Load clears this flag through SetClip, so it is set only afterwards.
    crossing = true;
}

void FacialAnimationPlayer::StopClock()
{
    if (std::exchange(playing, false)) clipTime = 0;
}

void FacialAnimationPlayer::SetClip(PlayData record)
{
    clip = std::move(record);
    isLoop = crossing = false;
    loopOffset = 0;
}

void FacialAnimationPlayer::Play(float clipIn, float speed)
{
    if (!dataValid()) return Rest();
    startTime = Time::time - Mathx::Clamp01(clipIn) * animLength();
    SetSpeed(speed);
    playing = true;
    paused = false;
    OnPlay.Raise();
}

void FacialAnimationPlayer::Stop()
{
    if (!playing) return;
    isLoop = paused = false;
    if (speed_ == 0) speed_ = 1;  // a clock that stands would never finish restoring
    // Solves the update's formula for a clip time just beyond the end: a 2 s clip at speed 2 gets
    // a start 1.005 s back, which gives 2.01 s.
    startTime = Time::time - (animLength() + JustPastTheEnd) / speed_;
}

void FacialAnimationPlayer::Rest()
{
    // An empty track list makes the record valid again, so that the update runs and can fade out
    // what earlier clips moved.
    if (!dataValid() && moved) clip.data = std::make_shared<const std::vector<InnerPlayData>>();  // over at once
    playing = moved != 0;
    crossing = false;
    Stop();
}

void FacialAnimationPlayer::Pause()
{
    if (isPlaying()) paused = true;
}

void FacialAnimationPlayer::Resume()
{
    if (!isPause()) return;
    // Leaves the pause out of the clock: clip time 3 at speed 2 belongs to a start 1.5 s ago.
    // Speed 0 has no such start.
    if (speed_ > 0) startTime = Time::time - clipTime / speed_;
    paused = false;
}

void FacialAnimationPlayer::FreezeSpecificFrame(float frameTime)
{
    if (!dataValid()) return Rest();
    playing = true;
    speed_ = 1;
    clipTime = frameTime;
    // Pause acts only on a playing clip, so the flag is set first. While paused, the update leaves
    // this frame alone.
    Pause();
    SampleAnimation(frameTime);
}

void FacialAnimationPlayer::CommonUpdate()
{
    if (!isPlaying() || paused) return;
    clipTime = (Time::time - startTime) * speed_;
    SampleAnimation(clipTime);
}

float FacialAnimationPlayer::GetSampleTime(float time) const
{
    const float length = animLength();
    if (!isLoop || time <= length) return time;
    // With length 4 and offset 1, time 5.5 becomes 1 + 1.5 = 2.5.
    if (length > loopOffset) return loopOffset + std::fmod(time - length, length - loopOffset);
    // With length 2 and offset 5, time 4.5 becomes 0.5; from 5 on the time passes through and
    // counts as past the end. A length of 0 would make fmod return NaN.
    return time < loopOffset && length > 0 ? std::fmod(time, length) : time;
}

void FacialAnimationPlayer::SampleAnimation(float time)
{
    if (!dataValid()) return;
    if (crossing) {
        if (crossDuration > 0 && time < crossDuration) return WriteFrame(time, time / crossDuration);
        crossing = false;
        return OnCrossEnd.Raise();
    }

    const float sampled = GetSampleTime(time);
    if (sampled < animLength()) return WriteFrame(sampled, std::nullopt);
    const float pastEnd = sampled - animLength();
    switch (stopMode) {
        case StopMode::Restoring: return pastEnd < restoringTime_ ? Fadeout(pastEnd / restoringTime_) : Complete(true);
        case StopMode::Immediate: return Complete(true);
        case StopMode::Stay: return Complete(false);
    }
}

void FacialAnimationPlayer::WriteFrame(float time, std::optional<float> fade)
{
    moved |= clip.marker;
    for (int channel = 0; channel < clip.blendShapeCount(); ++channel) {
        const InnerPlayData& track = clip[channel];
        // Past its last key a channel is left alone, although Sample would hold the last value.
        if (track.keys.empty() || track.keys.back().time < time) continue;
        output.FadeinBlendShape(channel, track.Sample(time), fade.value_or(1));
    }
    if (animateEyes() || animateTolvaneEyes()) WriteEyes(time, fade);
}

void FacialAnimationPlayer::WriteEyes(float time, std::optional<float> fade)
{
    const int first = clip.blendShapeCount();
    const auto left = SampleEye(first, time), right = SampleEye(first + CURVE_EYES_COUNT / 2, time);
    if (!left || !right) return;
    if (animateTolvaneEyes()) output.RotateEyesAdditively(*left, *right);
    if (!animateEyes()) return;
    if (fade)
        output.FadeinEyes(*left, *right, *fade);
    else
        output.RotateEyes(*left, *right);
}

std::optional<Quaternion> FacialAnimationPlayer::SampleEye(int firstChannel, float time) const
{
    std::array<float, 4> parts;
    int channel = firstChannel;
    for (float& part : parts) {
        const InnerPlayData& track = clip[channel++];
        // Sample needs a key and the quaternion needs all four parts, so one empty track drops
        // both eyes.
        if (track.keys.empty()) return {};
        part = track.Sample(time) * 0.02f - 1;  // weights of 0 to 100 stand for -1 to 1
    }
    if (animateTolvaneEyes()) return Quaternion{parts[1], parts[2], parts[3], parts[0]};
    return Quaternion{parts[0], parts[1], parts[2], parts[3]};
}

void FacialAnimationPlayer::Fadeout(float fraction)
{
    // A record with just the gathered markers works out the channels, so those of an earlier clip
    // fade too: a 56-channel clip followed by a 51-channel one fades 56.
    const PlayData all{.marker = moved};
    for (int channel = 0; channel < all.blendShapeCount(); ++channel) output.FadeoutBlendShape(channel, fraction);
    if (all.animateEye() || all.animateTolvaneEyes()) output.FadeoutEyes(fraction);
}

void FacialAnimationPlayer::Complete(bool reset)
{
    playing = false;
    if (reset) Fadeout(1);
    moved = 0;
    // Raised last, so a handler can start the next clip without having its state overwritten here.
    OnCompleted.Raise();
}

}
