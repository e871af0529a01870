/*
 * Plays tweens and calls on one time line by being a tween itself, whose target is the list of
 * parts. Adding a part pauses it, so the engine no longer moves it, and stretches the sequence's
 * duration. Each Show then turns progress into seconds and shows the parts at their own times,
 * which also lets sequences hold sequences.
 */
#include "host/animation/tweens/tween_sequence.h"

#include "host/object/describe.h"

namespace host
{

struct TweenSequence::Parts : TweenTarget {
    struct Part {
        Held<Tween> tween;
        Callback<void()> call;  // instead of a tween
        float start;
    };
    std::vector<Part> parts;
    // Refers to the tween's own field, so it follows as parts are added.
    const float& duration;
    // Below 0, so that a call placed at 0 counts as newly reached on the first Show.
    float shown = -1;

    explicit Parts(const float& duration) : duration(duration) {}
    void Begin() override {}
    void Show(float progress) override
    {
        const float now = progress * duration, before = std::exchange(shown, now);
        for (size_t i = 0; i < parts.size(); ++i) {
            const Part part = parts[i];  // a call may add others
            // The second test is for going back: from 2.5 to 1.5, a part that starts at 2 is shown
            // once more at -0.5, which puts it on its start value. Calls run only on the way
            // forward.
            if (part.tween && (now >= part.start || before >= part.start)) part.tween->Show(now - part.start);
            if (part.start > before && part.start <= now) part.call();
        }
    }
};

TweenSequence::TweenSequence() : Tween(nullptr, nullptr, 0)
{
    target = std::make_unique<Parts>(duration);
    // The default ease would bend the time of all parts.
    SetEase(static_cast<int>(TweenEase::Linear));
}

TweenSequence::Parts& TweenSequence::parts() const
{
    return static_cast<Parts&>(*target);
}

void TweenSequence::Append(const Held<Tween>& tween)
{
    Insert(duration, tween);
}

void TweenSequence::Join(const Held<Tween>& tween)
{
    Insert(lastStart, tween);
}

// Searches the other tween's parts at every depth for this sequence. A ring would make Show call
// itself without end.
bool TweenSequence::IsPartOf(const Tween& tween) const
{
    const auto* sequence = dynamic_cast<const TweenSequence*>(&tween);
    if (!sequence) return false;
    const auto holdsThis = [this](const Parts::Part& part) { return part.tween && IsPartOf(*part.tween); };
    return sequence == this || std::ranges::any_of(sequence->parts().parts, holdsThis);
}

void TweenSequence::Insert(float start, const Held<Tween>& tween)
{
    if (IsPartOf(*tween)) throw std::invalid_argument("a sequence can't be a part of itself");
    lastStart = start;
    tween->Pause();
    parts().parts.push_back({tween, nullptr, lastStart});
    // An endless part doesn't stretch the sequence. Append 2 s, then Join 3 s: both start at 0,
    // the duration is 3, and the next Append starts there.
    if (std::isfinite(tween->Length())) duration = std::max(duration, lastStart + tween->Length());
}

void TweenSequence::AppendCallback(Callback<void()> call)
{
    // A Join after this starts together with the call.
    lastStart = duration;
    parts().parts.push_back({nullptr, std::move(call), lastStart});
}

void TweenSequence::Describe(TypeBuilder<TweenSequence>& t)
{
    t.Name("Host.TweenSequence").Base<Tween>();
    t.Constructor<>();
    t.Method("Append", &TweenSequence::Append);
    t.Method("Join", &TweenSequence::Join);
    t.Method("AppendInterval", &TweenSequence::AppendInterval);
    t.Method("AppendCallback", &TweenSequence::AppendCallback);
}

static const Registered<TweenSequence> registered;

}
