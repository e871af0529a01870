#pragma once

#include "host/animation/tweens/tween.h"
#include "host/scene/component.h"

namespace host
{

/// A tween that content describes: it moves a member of a component on its object.
class TweenAnimation : public Component
{
public:
    std::string id;
    std::string component = "Transform", member = "localPosition";
    Vector4 end;  // as many numbers as the member has
    float duration = 1, delay = 0;
    int ease = 0, loops = 1;
    TweenLoop loopType = TweenLoop::Restart;
    bool autoPlay = true;

    bool toggleDirection = true;  // whoever switches it to and fro keeps here where it goes next

    bool Created() const { return static_cast<bool>(tween_); }  // from its first frame on
    const Held<Tween>& tween() const { return tween_; }

    // as those of the tween; without one they do nothing
    void Play() { Steer(&Tween::Play); }
    void PlayForward() { Steer(&Tween::PlayForward); }
    void PlayBackwards() { Steer(&Tween::PlayBackwards); }
    void Pause() { Steer(&Tween::Pause); }
    void TogglePause() { Steer(&Tween::TogglePause); }
    void Rewind() { Steer(&Tween::Rewind); }
    void Complete() { Steer(&Tween::Complete); }
    void Kill() { Steer(&Tween::Kill); }
    void Restart(bool fromHere = false);  // or from the present value, as far as before

    void Reset() { Rewind(); }                     // shows the start
    void ResetToEnd() { Steer(&Tween::GoToEnd); }  // shows the end
    /// It begins again, from the member's present value. With `moveEnd` the way stays as long as it was.
    void ChangeStartValue(bool moveEnd = false);

    static void Describe(TypeBuilder<TweenAnimation>& t);

protected:
    void Start() override;
    void OnDestroy() override { Kill(); }

private:
    struct Target;

    void Steer(void (Tween::*how)())
    {
        if (tween_) (tween_.Get()->*how)();
    }

    Held<Tween> tween_;
    Target* target = nullptr;  // the tween's
};

}
