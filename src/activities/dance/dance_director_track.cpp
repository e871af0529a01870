/*
 * Nests a dance timeline in a clip of an outer one. The track's mixer looks up the animator bound
 * in the outer director and passes it to the clips when the graph starts. Each clip's behaviour
 * then runs an inner director, moved by hand to the time of the clip. The animator has to arrive
 * before OnPlay, or no inner director is made.
 */
#include "activities/dance/dance_director_track.h"

#include "host/animation/animator.h"
#include "host/animation/timeline/timeline_director.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"

namespace Draxen::Dancer
{

void DanceDirectorBehaviour::OnPlay(Playable, const FrameData&)
{
    // A director that is still there is kept, so a repeated OnPlay makes no second one.
    if (!target || !danceTimeline || director) return;
    director = GameObject::Create("Dance")->AddComponent<TimelineDirector>();
    // Its time moves only when ProcessFrame sets it, which keeps it in step with the outer
    // timeline.
    director->timeMode = DirectorTime::Manual;
    director->playOnStart = false;
    director->asset = danceTimeline;
    for (const Ref<TimelineTrack>& track : danceTimeline->outputTracks()) {
        director->Bind(track.Get(), target.Get());
        // If there are several curve tracks, the last one counts.
        if (const auto timing = track.As<DanceCurveTrack>()) curveTrack = timing;
    }
}

void DanceDirectorBehaviour::ProcessFrame(Playable node, const FrameData&, Object*)
{
    if (!director) return;
    const auto time = static_cast<float>(node.time());
    // With the keys (0, 0) and (4, 2), the clip's fourth second shows the dance at 2 s. Without a
    // curve, the clip's time is used as it is.
    director->SetTime(curveTrack && curveTrack->curve.length() > 0 ? curveTrack->curve.Evaluate(time) : time);
    director->Evaluate();
}

void DanceDirectorBehaviour::DestroyDirector()
{
    // Both OnPause and OnDestroyed lead here; the reference is cleared at once, so the second call
    // finds nothing to destroy. The whole object made by OnPlay goes, not just its director.
    if (director) DestroyLater(&std::exchange(director, nullptr)->gameObject());
}

Playable DanceDirectorClip::CreatePlayable(PlayableGraph graph, GameObject&)
{
    // `target` stays empty here, as only the mixer knows the animator.
    const auto behaviour = Make<DanceDirectorBehaviour>();
    behaviour->danceTimeline = danceTimeline;
    return CreateBehaviour(graph, behaviour, 0);
}

void DanceDirectorMixer::OnGraphStart(Playable node)
{
    for (int i = 0; i < node.inputCount(); ++i) {
        // Inputs with another behaviour are passed over.
        if (auto* const clip = node.Input(i).Behaviour<DanceDirectorBehaviour>()) clip->target = target;
    }
}

Playable DanceDirectorTrack::CreateMixer(PlayableGraph graph, GameObject&, int inputs)
{
    const auto mixer = Make<DanceDirectorMixer>();
    // If the graph is run by something other than a TimelineDirector, there is no animator and the
    // clips do nothing.
    if (const auto outer = graph.resolver().As<TimelineDirector>()) mixer->target = outer->Binding(this).As<Animator>();
    return CreateBehaviour(graph, mixer, inputs);
}

void DanceCurveTrack::Describe(TypeBuilder<DanceCurveTrack>& t)
{
    t.Name("Draxen.Dancer.DanceCurveTrack").Base<TimelineTrack>();
    t.Saved("curve", &DanceCurveTrack::curve);
}

void DanceDirectorClip::Describe(TypeBuilder<DanceDirectorClip>& t)
{
    t.Name("Draxen.Dancer.DanceDirectorClip").Base<ClipAsset>();
    t.Saved("danceTimeline", &DanceDirectorClip::danceTimeline);
}

void DanceDirectorTrack::Describe(TypeBuilder<DanceDirectorTrack>& t)
{
    t.Name("Draxen.Dancer.DanceDirectorTrack").Base<TimelineTrack>();
}

static const Registered<DanceCurveTrack, DanceDirectorClip, DanceDirectorTrack> registered;

}
