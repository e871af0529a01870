/*
 * Plays body clips through a private two-input graph that moves only when Evaluate is called.
 * Input 0 holds the current clip and input 1 the one before, their weights adding up to 1. Build
 * must come first; SwitchTo then moves the current clip to input 1 and starts the next, and Show
 * brings both to their times.
 */
#include "cutscene/tracks/character/cross_fader.h"

namespace Draxen::Timeline
{

void CrossFader::Build(Animator& target, const BodyFields& first, float firstClipIn)
{
    Destroy();
    mainInputIndex = -1;  // after a pause the main input is new again, and catches up with its time
    graph = PlayableGraph::Create();
    graph.SetTimeMode(GraphTime::Manual);
    mixer = CreateMixer(graph, 2);
    currentPlayable = CreateClip(graph, first.clip.Get());
    currentPlayable.SetFootIK(first.isUseIk);
    mixer.Connect(0, currentPlayable, 1);
    CreateAnimationOutput(graph, "output", &target).SetSource(mixer);
    graph.Evaluate(firstClipIn);
}

void CrossFader::SwitchTo(const BodyFields& next)
{
    mixer.Disconnect(0);
    prePlayable.Destroy();
    prePlayable = std::exchange(currentPlayable, CreateClip(graph, next.clip.Get()));
    mixer.Connect(1, prePlayable);
    mixer.Connect(0, currentPlayable);
    prePlayable.SetFootIK(next.isUseIk);
    currentPlayable.SetFootIK(next.isUseIk);
}

void CrossFader::Show(double time, float weight, const BodyFields* before, double timeBefore)
{
    const double step = time - currentPlayable.time();
    if (before && prePlayable.clip() != before->clip) {
        prePlayable.Destroy();
        prePlayable = CreateClip(graph, before->clip.Get());
        prePlayable.SetFootIK(before->isUseIk);
        prePlayable.SetTime(std::max(0.0, timeBefore - step));  // repeats no events from before the blend
        mixer.Connect(1, prePlayable);
    }
    mixer.SetInputWeight(0, weight);
    mixer.SetInputWeight(1, 1 - weight);
    // Speed times one second is the distance covered: from 2.0 to a `time` of 2.5 the speed is
    // 0.5. A jump back gives a negative speed.
    currentPlayable.SetSpeed(step);  // both arrive within one second of the graph
    prePlayable.SetSpeed(before ? timeBefore - prePlayable.time() : step);
    graph.Evaluate(1);
}

}
