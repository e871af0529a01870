#pragma once

#include "host/animation/tweens/tween.h"

namespace host
{

/// Plays tweens one after the other or together.
class TweenSequence : public Tween
{
public:
    TweenSequence();

    void Append(const Held<Tween>& tween);  // after all so far
    void Join(const Held<Tween>& tween);    // together with the last one
    void AppendInterval(float seconds) { duration += seconds; }
    void AppendCallback(Callback<void()> call);

    static void Describe(TypeBuilder<TweenSequence>& t);

private:
    struct Parts;
    Parts& parts() const;
    bool IsPartOf(const Tween& tween) const;
    void Insert(float start, const Held<Tween>& tween);

    float lastStart = 0;
};

}
