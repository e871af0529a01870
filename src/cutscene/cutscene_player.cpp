/*
 * Starts, steps, pauses and stops a director, and turns the hooks of its graph into two events.
 * Calls that start playing or show a moment first let `PrepareGraph` replace an outdated graph,
 * then set the time, and only then play or evaluate. `cutscenePlayed` and `banCallback` gate both
 * hooks, so the order in which they change around a call to the director decides what the
 * listeners hear.
 */
#include "cutscene/cutscene_player.h"

#include "core/game_log.h"
#include "cutscene/tracks/track_frame.h"

namespace Draxen::Timeline
{

bool CutscenePlayer::CheckDirector() const
{
    if (!director) GameLog::Error("director missing ");
    return static_cast<bool>(director);
}

void CutscenePlayer::PrepareGraph()
{
    // The graph is replaced once: afterwards the director has another one, which no longer equals
    // `outdated`. The validity check keeps an unset `outdated` from matching a director that has
    // no graph yet.
    const PlayableGraph graph = director->graph();
    if (director->state() == PlayState::Stopped && graph.IsValid() && graph == outdated) RebuildGraph();
}

Ref<Transform> CutscenePlayer::transform() const
{
    return CheckDirector() ? &director->transform() : nullptr;
}

bool CutscenePlayer::playOnStart() const
{
    return CheckDirector() && director->playOnStart;
}

void CutscenePlayer::SetPlayOnStart(bool play)
{
    if (CheckDirector()) director->playOnStart = play;
}

Ref<TimelineAsset> CutscenePlayer::playableAsset() const
{
    return CheckDirector() ? director->asset : nullptr;
}

void CutscenePlayer::SetPlayableAsset(const Ref<TimelineAsset>& timeline)
{
    if (CheckDirector()) director->asset = timeline;
}

double CutscenePlayer::time() const
{
    return CheckDirector() ? director->time() : 0;
}

void CutscenePlayer::PlayCut(float startTime)
{
    if (!CheckDirector()) return;
    PrepareGraph();
    cutscenePlayed = true;
    director->endMode = EndMode::Stop;
    director->SetTime(startTime);
    director->Play();
}

void CutscenePlayer::StepTo(double time)
{
    if (!CheckDirector()) return;
    PrepareGraph();
    Seek(*director, time);
    director->DeferEvaluate();
}

void CutscenePlayer::Evaluate(double time)
{
    if (!CheckDirector()) return;
    PrepareGraph();
    Seek(*director, time);
    director->Evaluate();
}

void CutscenePlayer::PauseCut()
{
    if (!CheckDirector()) return;
    // Cleared before the director pauses, so a pause hook raised by that doesn't count as the end.
    cutscenePlayed = false;
    director->Pause();
}

void CutscenePlayer::StopCut()
{
    if (!CheckDirector()) return;
    cutscenePlayed = false;
    director->Stop();
}

void CutscenePlayer::SetSpeed(float speed)
{
    if (!std::isfinite(speed)) return GameLog::Error("A cutscene can't play at the speed {0}", speed);
    if (CheckDirector()) director->graph().Root(0).SetSpeed(speed);
}

void CutscenePlayer::RebuildGraph()
{
    if (!CheckDirector()) return;
    banCallback = true;
    director->RebuildGraph();
    banCallback = false;
}

bool CutscenePlayer::IsEnd() const
{
    // With a duration of 10, the times 0 and 10 count as ended and 4 doesn't. Before `PlayCut` and
    // after `PauseCut` or `StopCut` the answer is false.
    return cutscenePlayed && (!CheckDirector() || director->time() == 0 || director->time() >= director->duration());
}

bool CutscenePlayer::hasException() const
{
    if (!director) {
        GameLog::Error("Cutscene Director Error");
        return true;
    }
    const PlayableGraph graph = director->graph();
    if (!cutscenePlayed || graph.IsPlaying()) return false;
    if (graph == PlayableGraph())
        GameLog::Error("Cutscene Director Done Error  PlayableGraph is Null");
    else if (graph.IsValid())
        GameLog::Error("Cutscene Director Play Error{0}", graph.IsPlaying());
    else
        GameLog::Error("Cutscene Director Done Error{0}{1}", graph.IsDone(), graph.IsPlaying());
    return true;
}

/// Ends the graph at once, while the commands and the environment of its tracks still work.
void CutscenePlayer::Dispose()
{
    // These listeners go before the director stops, so they don't hear of it. Those of
    // `onTimelineDestroy` stay, and hear of the graph's end if `cutscenePlayed` is still set.
    onTimelineEnd.Clear();
    if (!director) return;
    DestroyLater(&director->gameObject());
    director->asset = nullptr;
    director->Stop();
    director->graph().Destroy();  // the rest of it, when this is called from one of its closing hooks
}

void CutscenePlayer::OnPause(Playable, const FrameData&)
{
    if (cutscenePlayed && !banCallback) onTimelineEnd.Raise();
}

void CutscenePlayer::OnDestroyed(Playable)
{
    if (cutscenePlayed && !banCallback) onTimelineDestroy.Raise();
}

}
