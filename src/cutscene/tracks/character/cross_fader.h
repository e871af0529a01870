#pragma once

#include "cutscene/tracks/track_frame.h"
#include "host/animation/animation_clip.h"

namespace Draxen::Timeline
{

/// The body animation of a clip.
struct BodyFields {
    Ref<AnimationClip> clip;
    bool isUseIk = true;  // for the feet

    double length() const { return clip ? clip->length() : 8; }

    static void Save(auto& t)
    {
        t.Saved("clip", &BodyFields::clip);
        t.Saved("isUseIk", &BodyFields::isUseIk);
    }
};

/// Plays a track's animations on an animator, through a graph of its own that is advanced by hand. It has two clips: the
/// track's last one with a weight, and the one before, which takes the rest of the weight. Where that has ended, it runs on.
class CrossFader
{
public:
    static constexpr float tinyStep = std::numeric_limits<float>::denorm_min();  // only to get the first pose

    /// Replaces the graph, and shows `first` at `firstClipIn`.
    void Build(Animator& target, const BodyFields& first, float firstClipIn);
    void Destroy() { graph.Destroy(); }

    /// The first input that has an animation, else the last one.
    template <class Behaviour>
    static Behaviour* FirstOf(Playable track)
    {
        Behaviour* first = nullptr;
        for (const auto& input : Inputs<Behaviour>(track)) {
            first = &input.behaviour;
            if (first->clip) break;
        }
        return first;
    }

    /// Poses the animator for this frame, and returns the main input. Outside the clips the pose stays.
    template <class Behaviour>
    Behaviour* Follow(Playable track)
    {
        Behaviour *main = nullptr, *before = nullptr;
        int index = -1, indexBefore = -1;
        for (const auto& input : Inputs<Behaviour>(track)) {
            if (input.weight <= 0) continue;
            before = std::exchange(main, &input.behaviour);
            indexBefore = std::exchange(index, input.index);
        }
        const int shown = std::exchange(mainInputIndex, index);
        if (!main || !graph.IsValid()) return main;
        if (shown != index && main->clip) SwitchTo(lastShown = *main);
        lastTime = track.Input(index).time();
        const bool isBlend = before && before->clip;
        if (isBlend && shown != index && shown != indexBefore) prePlayable.Destroy();  // the timeline has jumped here
        Show(lastTime, track.InputWeight(index), isBlend ? before : nullptr, track.Input(indexBefore).time());
        return main;
    }

    /// The same for a new graph after a pause: outside the clips it shows how the last one has ended.
    template <class Behaviour>
    Behaviour* Resume(Playable track)
    {
        Behaviour* main = Follow<Behaviour>(track);
        if (main || !graph.IsValid() || !lastShown.clip) return main;
        SwitchTo(lastShown);
        currentPlayable.SetTime(lastTime);
        Show(lastTime, 1, nullptr, 0);
        return main;
    }

private:
    void SwitchTo(const BodyFields& next);
    void Show(double time, float weight, const BodyFields* before, double timeBefore);

    PlayableGraph graph;
    Playable mixer, currentPlayable, prePlayable;
    int mainInputIndex = -1;
    BodyFields lastShown;
    double lastTime = 0;  // of its animation
};

}
