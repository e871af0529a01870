/*
 * Keeps a clip's curves and events, finds the place in them for a given time and applies the
 * values to a hierarchy. Curves stay packed until something asks for them; the tracks that
 * sampling reads are then built from them and kept until SetCurve drops them. Callers give times
 * in seconds of play, which CurveTime turns into times on the curves.
 */
#include "host/animation/animation_clip.h"

#include "host/animation/animated_property.h"
#include "host/animation/animator.h"
#include "host/animation/clip_tracks.h"
#include "host/device/log.h"
#include "host/object/describe.h"
#include "host/object/lent.h"
#include "host/scene/game_object.h"

#include <algorithm>

namespace host
{

AnimationClip::AnimationClip() = default;
AnimationClip::~AnimationClip() = default;

void AnimationClip::OnCreated()
{
    madeWithRate = frameRate;
    // Stable, so events of the same time keep their saved order. `length` takes the last one as
    // the latest and AddEvent does a binary search, so both rely on this order.
    std::stable_sort(events_.begin(), events_.end(), [](const auto& a, const auto& b) { return a.time < b.time; });
}

const ClipTracks& AnimationClip::tracks() const
{
    if (!tracks_) tracks_ = std::make_unique<ClipTracks>(Curves());
    return *tracks_;
}

std::vector<ClipCurve>& AnimationClip::Curves() const
{
    if (packed.bytes.data()) Log::Guard([this] { Unpack(); });
    return curves;
}

// The keys lie one curve after another, in the order of `curves`. `packed` is emptied first, so
// data that is cut off fails once and isn't tried again; curves before the cut keep their keys.
void AnimationClip::Unpack() const
{
    const Blob blob = std::exchange(packed, {});
    std::string_view left = blob.bytes;
    for (ClipCurve& each : curves) {
        const auto count = static_cast<size_t>(std::exchange(each.packedKeys, 0));
        if (!count) continue;
        if (count > left.size() / sizeof(CurvePoint)) throw std::runtime_error("The keys of \"" + name + "\" are cut off");
        std::vector<CurvePoint> keys(count);
        std::memcpy(keys.data(), left.data(), count * sizeof(CurvePoint));
        left.remove_prefix(count * sizeof(CurvePoint));
        each.curve.SetKeys(std::move(keys));
    }
}

// A clip made with 30 and later set to 60 has the rate 2: it plays twice as fast and `length`
// halves.
float AnimationClip::Rate() const
{
    return frameRate > 0 && madeWithRate > 0 ? frameRate / madeWithRate : 1;
}

float AnimationClip::length() const
{
    const float lastEvent = events_.empty() ? 0 : events_.back().time;
    return std::max(tracks().length, lastEvent) / Rate();
}

double AnimationClip::CurveTime(double time, bool wraps) const
{
    // With length 2, a loop takes -0.5 to 1.5, as floor gives -1. Ping-pong takes 2.5 to 2 - |2.5
    // - 2| = 1.5, on the way back. Other times pass unclamped.
    const double length = this->length();
    if (wraps && length > 0) {
        if (Loops())
            time -= std::floor(time / length) * length;
        else if (wrapMode == WrapMode::PingPong)
            time = length - std::fabs(time - std::floor(time / (2 * length)) * 2 * length - length);
    }
    return time * Rate();
}

RootPlace AnimationClip::RootAt(double time) const
{
    const ClipTracks& clip = tracks();
    const double length = this->length();
    RootPlace place = clip.RootAt(static_cast<float>(CurveTime(time, true)));
    if (!Loops() || length <= 0) return place;

    const double loops = std::floor(time / length);
    const RootPlace start = clip.RootAt(0), end = clip.RootAt(clip.length);
    // What one loop adds to the root, or its inverse for times before 0. The steps below raise it
    // to the number of loops by squaring: 5 is binary 101, so the first and fourth powers are
    // applied. The cap of 1e9 fits the cast and means 30 rounds at most.
    RootPlace loop = loops < 0 ? start * end.Inverse() : end * start.Inverse();
    for (auto left = static_cast<uint32_t>(std::min(std::fabs(loops), 1e9)); left; left /= 2, loop = loop * loop) {
        if (left % 2) place = loop * place;
    }
    return place;
}

void AnimationClip::AddEvent(AnimationEvent event)
{
    const auto later = std::upper_bound(events_.begin(), events_.end(), event.time,
                                        [](float time, const AnimationEvent& other) { return time < other.time; });
    events_.insert(later, std::move(event));
}

void AnimationClip::SetCurve(std::string_view path, std::string_view type, std::string_view member, AnimationCurve curve)
{
    // Curves() unpacks first. Packed keys are matched to curves by order, so removing one before
    // that would give the others wrong keys.
    std::erase_if(Curves(), [&](const ClipCurve& c) { return c.path == path && c.type == type && c.member == member; });
    curves.push_back({std::string(path), std::string(type), std::string(member), std::move(curve)});
    tracks_ = nullptr;
}

void AnimationClip::Sample(GameObject& root, float time) const
{
    const ClipTracks& clip = tracks();
    const Ref<Animator> animator = root.GetComponent<Animator>();
    const bool movesRoot = !animator || animator->applyRootMotion;
    const ClipTracks::Spot* spots = clip.Seek(static_cast<float>(CurveTime(time, false)));

    const Lent<std::vector<Float4>> values;  // all of them first: what is written may sample other clips
    values->clear();
    for (const ClipTracks::Track& track : clip.tracks) values->push_back(clip.Value(track, spots));

    // No track has this path, so the first one looks its object up; neighbours with the same path
    // share the result. `at` is tested for each track, as a write may have destroyed the object.
    uint32_t path = ~0u;
    Ref<Transform> at;
    for (size_t i = 0; i < values->size(); ++i) {
        const ClipTracks::Track& track = clip.tracks[i];
        if (track.path != path) at = root.transform().Find(clip.paths[path = track.path]);
        if (!at || (track.property->IsRootMotion() && !movesRoot)) continue;
        Object* target = track.property->Find(at->gameObject());
        if (!target) continue;
        track.property->Write(*target, (*values)[i]);
        track.property->TellWritten(*target);
    }
}

void AnimationEvent::Describe(TypeBuilder<AnimationEvent>& t)
{
    t.Name("Host.AnimationEvent");
    t.Saved("time", &AnimationEvent::time);
    t.Saved("function", &AnimationEvent::function);
    t.Saved("intParameter", &AnimationEvent::intParameter);
    t.Saved("floatParameter", &AnimationEvent::floatParameter);
    t.Saved("stringParameter", &AnimationEvent::stringParameter);
}

void ClipCurve::Describe(TypeBuilder<ClipCurve>& t)
{
    t.Name("Host.ClipCurve");
    t.Saved("path", &ClipCurve::path);
    t.Saved("type", &ClipCurve::type);
    t.Saved("member", &ClipCurve::member);
    t.Saved("curve", &ClipCurve::curve);
    // Zero when `curve` holds the keys itself, else how many Unpack takes for it.
    t.Saved("packedKeys", &ClipCurve::packedKeys);
}

void AnimationClip::Describe(TypeBuilder<AnimationClip>& t)
{
    t.Name("Host.AnimationClip").Base<Named>();
    t.Saved("frameRate", &AnimationClip::frameRate);
    t.Saved("wrapMode", &AnimationClip::wrapMode);
    t.Saved("isLooping", &AnimationClip::isLooping);
    t.Saved("legacy", &AnimationClip::legacy);
    t.Saved<Access::None>("events", &AnimationClip::events_);
    t.Saved<Access::None>("curves", &AnimationClip::curves);
    t.Property("length", &AnimationClip::length, nullptr);
    t.Method("SampleAnimation", &AnimationClip::Sample);
}

static const Registered<AnimationEvent, ClipCurve, AnimationClip> registered;

}
