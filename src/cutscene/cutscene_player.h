#pragma once

#include "cutscene/names.h"
#include "host/animation/playable.h"
#include "host/object/event.h"

namespace Draxen::Timeline
{

/// Controls the director of one cutscene. The timeline's "Listener" track forwards the graph's hooks to it.
class CutscenePlayer : public PlayableBehaviour
{
public:
    Ref<TimelineDirector> director;
    bool cutscenePlayed = false;  // from `PlayCut` to `PauseCut` or `StopCut`; the two events come only meanwhile
    bool banCallback = false;
    PlayableGraph outdated;  // whose tracks have been adjusted since; a stopped cutscene renews it before it shows anything
    Event<> onTimelineEnd, onTimelineDestroy;

    explicit CutscenePlayer(Ref<TimelineDirector> director) : director(director) {}

    // Without a director they log an error and do nothing.
    Ref<Transform> transform() const;
    bool playOnStart() const;
    void SetPlayOnStart(bool play);
    Ref<TimelineAsset> playableAsset() const;
    void SetPlayableAsset(const Ref<TimelineAsset>& timeline);
    double time() const;

    void PlayCut(float startTime);
    void StepTo(double time);    // shown at the director's next turn
    void Evaluate(double time);  // shown at once
    void PauseCut();
    void StopCut();
    void SetSpeed(float speed);
    void RebuildGraph();  // the old graph's end is not reported

    bool IsEnd() const;
    bool hasException() const;  // logs what is wrong
    void Dispose();

    void OnPause(Playable node, const FrameData& frame) override;
    void OnDestroyed(Playable node) override;

private:
    bool CheckDirector() const;
    void PrepareGraph();
};

}
