/*
 * Gives clips and tracks their common ground: a track finds its bound object through the graph's
 * director, and times and branch texts are checked before use.
 */
#include "cutscene/tracks/track_frame.h"

#include "core/text.h"

namespace Draxen::Timeline
{

Playable TimelineClipAsset::CreatePlayable(PlayableGraph graph, GameObject& owner)
{
    throw std::logic_error(Format("{0}.CreatePlayable is not implemented", Class()->name));
}

Ref<Object> CutsceneTrack::Binding(PlayableGraph graph) const
{
    const Ref<TimelineDirector> director = DirectorOf(graph);
    return director ? director->Binding(this) : nullptr;
}

void Seek(TimelineDirector& director, double time)
{
    constexpr double limit = 10000;
    // NaN would pass through the clamp, so it becomes 0 first; 20000 becomes 10000.
    director.SetTime(std::isnan(time) ? 0 : static_cast<float>(std::clamp(time, -limit, limit)));
}

const std::string& SelectBranch(const std::string& single, const std::vector<std::string>& list, int branchId)
{
    // A text of mere blanks counts as unset, so without a branch the list's first one is taken.
    return SelectBranch(single, !Trim(single).empty(), list, branchId);
}

void TimelineClipAsset::Describe(TypeBuilder<TimelineClipAsset>& t)
{
    t.Name("Draxen.Timeline.TimelineClipAsset").Base<ClipAsset>();
}

void CutsceneTrack::Describe(TypeBuilder<CutsceneTrack>& t)
{
    t.Name("Draxen.Timeline.CutsceneTrack").Base<TimelineTrack>();
}

static const Registered<TimelineClipAsset, CutsceneTrack> registered;

}
