#pragma once

#include "character/facial/play_data.h"
#include "entities/names.h"
#include "host/maths/values.h"
#include "host/object/event.h"
#include "host/object/object.h"

#include <optional>

namespace Draxen::FacialAnimation
{

/// What the face does after the clip's end.
enum class StopMode : int { Restoring, Immediate, Stay };

/// Takes what a player samples. The fades cover `fraction` of the distance that is left.
class IOutput
{
public:
    virtual ~IOutput() = default;

    virtual void RotateEyes(const Quaternion& left, const Quaternion& right) = 0;
    virtual void RotateEyesAdditively(const Quaternion& left, const Quaternion& right) = 0;
    virtual void FadeoutBlendShape(int channel, float fraction) = 0;
    virtual void FadeoutEyes(float fraction) = 0;
    virtual void FadeinBlendShape(int channel, float weight, float fraction) = 0;
    virtual void FadeinEyes(const Quaternion& left, const Quaternion& right, float fraction) = 0;
};

/// Plays one facial clip on the output that owns it. Times are seconds.
class FacialAnimationPlayer : public Shared
{
public:
    explicit FacialAnimationPlayer(IOutput* output) : output(*output) {}

    // Each load ends looping. Those by name also stop the clock, without `OnCompleted`.
    void Load(std::string_view name, Category category);
    void Load(std::string_view name, Category category, std::string_view rawData);
    void Load(PlayData record);
    void CrossFade(std::string_view name, Category category, float duration);  // `Play` must follow

    void Play(float clipIn, float speed);  // `clipIn` is a fraction of the clip. A missing one ends what the face shows
    void Stop();                           // the stop mode takes over in the next update
    void Rest();                           // likewise, also after samples without `Play` or a load that has failed
    void Pause();
    void Resume();
    void FreezeSpecificFrame(float frameTime);
    void CommonUpdate();
    void SampleAnimation(float time);
    float GetSampleTime(float time) const;

    float speed() const { return speed_; }
    void SetSpeed(float speed) { speed_ = speed < 0 ? 0 : speed; }
    float restoringTime() const { return restoringTime_; }
    void SetRestoringTime(float time) { restoringTime_ = time > 0 ? time : 0.1f; }

    bool dataValid() const { return clip.valid(); }
    std::shared_ptr<const void> data() const { return clip.data; }  // tells one loaded clip from another
    bool isPlaying() const { return playing && dataValid(); }
    bool isPause() const { return paused && dataValid(); }
    bool isRestoring() const { return isPlaying() && sampleTime() > animLength(); }  // never while it loops
    bool isCompleted() const { return clipTime > animLength() + restoringTime_; }
    bool animateEyes() const { return clip.animateEye(); }
    bool animateTolvaneEyes() const { return clip.animateTolvaneEyes(); }
    float animLength() const { return clip.timeCount(); }
    std::string animPath() const { return CategoryMethods::GetFile(clip.category, clip.path); }
    float currentTime() const { return clipTime / animLength(); }  // a fraction of the clip
    float sampleTime() const { return GetSampleTime(clipTime); }
    float restoreInterval() const { return (sampleTime() - animLength()) / restoringTime_; }

    StopMode stopMode = StopMode::Restoring;
    bool isLoop = false;
    float loopOffset = 0;  // inside the clip: where repeats begin; beyond it: until when the whole clip repeats
    Event<> OnPlay, OnCrossEnd, OnCompleted, OnDataLoaded;

private:
    void StopClock();
    void SetClip(PlayData record);
    void WriteFrame(float time, std::optional<float> fade);
    void WriteEyes(float time, std::optional<float> fade);
    std::optional<Quaternion> SampleEye(int firstChannel, float time) const;
    void Fadeout(float fraction);
    void Complete(bool reset);

    IOutput& output;
    PlayData clip;
    int moved = 0;  // the markers of all clips since the face was at rest: what they moved is put back with the last one
    bool playing = false, paused = false, crossing = false;
    double startTime = 0;  // the game time of clip time 0
    float clipTime = 0;
    float crossDuration = 0;
    float restoringTime_ = 2;
    float speed_ = 1;
};

}
