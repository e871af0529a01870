/*
 * Moves a clip's target along a straight line, by the share of the clip's length that has passed.
 * Each frame also notes where on the timeline the clip began, from which the pause hook tells
 * whether the move was over and sets the target on its end point.
 */
#include "cutscene/tracks/transform_track.h"

#include "core/engine/transform_ex.h"
#include "cutscene/loan.h"

namespace Draxen::Timeline
{

void TransformPlayable::PrepareFrame(Playable node, const FrameData&)
{
    const auto elapsed = static_cast<float>(node.time());
    if (!(elapsed > 0) || !clip) return;
    if (const auto director = DirectorOf(node.graph())) start = director->time() - node.time();
    // A move without length is over at once, which also avoids a division by zero.
    Place(clip->length != 0 ? std::clamp(elapsed / clip->length, 0.0f, 1.0f) : 1);
}

/// A move mostly ends between two frames, and has to arrive all the same.
void TransformPlayable::OnPause(Playable node, const FrameData&)
{
    constexpr double rounding = 1e-6;
    const auto director = DirectorOf(node.graph());
    if (director && clip && director->time() - start >= clip->length - rounding) Place(1);
}

void TransformPlayable::Place(float part)
{
    // Having arrived, it leaves the target alone, unless the time goes back.
    if (std::exchange(shown, part) >= 1 && part >= 1) return;
    const Ref<Transform>& target = clip->target;
    if (!target) return;
    const Vector3 to = clip->to;
    target->SetPosition(clip->from + (to - clip->from) * part);
    // At the end point there is no direction left to look in.
    if (clip->faceDirector && target->position() != to) TransformEx::LookAtPos(*target, to.x, to.y, to.z);
    Loan<LocalPlace>::Settle(target);
}

void TransformClip::Describe(TypeBuilder<TransformClip>& t)
{
    t.Name("Draxen.Timeline.TransformClip").Base<TimelineClipAsset>();
    t.Saved("target", &TransformClip::target);
    t.Saved("start", &TransformClip::start);
    t.Saved("length", &TransformClip::length);
    t.Saved("from", &TransformClip::from);
    t.Saved("to", &TransformClip::to);
    t.Saved("faceDirector", &TransformClip::faceDirector);
}

static const Registered<TransformClip, TransformTrack> registered;

}
