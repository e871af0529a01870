/*
 * Turns the keyed curves of a clip into cubic pieces that can be read at a given time without
 * going back to the keys. The constructor gathers the curves of one member of one object into a
 * track, merges their key times into an axis that tracks can share, and lays down one stretch for
 * each of those times. To read, `Seek` places a time once on each axis, and `Value` then evaluates
 * a track from that. The places stand in one buffer for all `ClipTracks`, so they must be used
 * before anything seeks again.
 */
#include "host/animation/clip_tracks.h"

#include "host/animation/animated_property.h"
#include "host/animation/animation_clip.h"

#include <algorithm>
#include <cstring>

namespace host
{

using Animated = AnimatedProperty::Kind;

namespace
{

// Position letters and colour letters share lanes through the remainder: "y" is found at 1 and "g"
// at 5, and both give lane 1. A longer suffix gives -1, so a part of two letters isn't mistaken
// for a lane.
int LaneNamed(std::string_view part)
{
    if (part.size() != 1) return -1;
    const size_t at = std::string_view("xyzwrgba").find(part[0]);
    return at == std::string_view::npos ? -1 : static_cast<int>(at % 4);
}

/// A member, and which of its numbers a curve is for.
struct Target {
    std::string_view member;
    int lane = 0;
    bool isPart = false;

    // "position.x" becomes the member "position" with lane 0, while a name whose last part isn't a
    // lane letter stays whole and uses lane 0. `member` only views the given name, which must
    // outlive the target.
    explicit Target(std::string_view name) : member(name)
    {
        const size_t dot = name.rfind('.');
        const int part = dot == std::string_view::npos ? -1 : LaneNamed(name.substr(dot + 1));
        if (part < 0) return;
        member = name.substr(0, dot);
        lane = part;
        isPart = true;
    }
};

/// The numbers of a member mostly have their keys at the same times.
void AddTimes(std::span<const CurvePoint> keys, std::vector<float>& times)
{
    const auto same = [](const CurvePoint& key, float time) { return key.time == time; };
    // When the keys repeat the times gathered so far, as with the y of a position after its x, the
    // sort is spared. Otherwise the union is taken: {0, 1} with keys at 0, 0.5 and 1 becomes {0,
    // 0.5, 1}.
    if (std::equal(keys.begin(), keys.end(), times.begin(), times.end(), same)) return;
    for (const CurvePoint& key : keys) times.push_back(key.time);
    std::sort(times.begin(), times.end());
    times.erase(std::unique(times.begin(), times.end()), times.end());
}

uint32_t lastNumber = 0;

}

ClipTracks::ClipTracks(std::span<const ClipCurve> curves) : number(++lastNumber)
{
    std::vector<bool> taken(curves.size());
    for (size_t i = 0; i < curves.size(); ++i) {
        // This stands before the checks that skip a curve, so a curve that ends up without a track
        // still counts towards the length. It reads the last key as the latest one.
        if (curves[i].curve.length()) length = std::max(length, curves[i].curve[curves[i].curve.length() - 1].time);
        if (taken[i]) continue;

        // the numbers of one member, which content keeps together
        const Target first(curves[i].member);
        const AnimationCurve* lanes[4] = {};
        // A bit for each lane that has keys: x, y and z make 7, and w makes it 15. Without a
        // single key it stays 0 and the member gets no track, so the times handed to `AxisWith`
        // aren't empty.
        uint8_t mask = 0;
        std::vector<float> times;
        for (size_t j = i; j < curves.size(); ++j) {
            if (taken[j] || curves[j].path != curves[i].path || curves[j].type != curves[i].type) continue;
            const Target other(curves[j].member);
            if (other.member != first.member) continue;
            taken[j] = true;
            if (!curves[j].curve.length()) continue;
            lanes[other.lane] = &curves[j].curve;
            mask |= static_cast<uint8_t>(1 << other.lane);
            AddTimes(curves[j].curve.keys(), times);
        }
        const AnimatedProperty* property =
            mask ? AnimatedProperty::Named(curves[i].type, first.member, mask, first.isPart) : nullptr;
        if (!property) continue;

        const size_t path = static_cast<size_t>(std::find(paths.begin(), paths.end(), curves[i].path) - paths.begin());
        if (path == paths.size()) paths.push_back(curves[i].path);
        const uint32_t stretch = static_cast<uint32_t>(stretches.size());
        AddStretches(times, lanes);
        // The last stretch is constant, so if the others have the same bytes the member doesn't
        // change at all. One stretch and one time then suffice, and both must shrink together
        // because a spot's index on the axis is also the offset from the track's first stretch.
        const auto isAsAtTheEnd = [this](const Stretch& s) { return !std::memcmp(&s, &stretches.back(), sizeof s); };
        if (std::all_of(stretches.begin() + stretch, stretches.end(), isAsAtTheEnd)) {  // most bones only turn
            stretches.resize(stretch + 1);
            times.resize(1);
        }
        // A rotation with x, y and z but no w is in angles, which `Value` has to turn into a
        // quaternion after evaluating them.
        tracks.push_back(
            {property, static_cast<uint32_t>(path), AxisWith(std::move(times)), stretch, property->IsRotation() && mask == 7});
        hasRootMotion |= property->IsRootMotion();
    }
    if (hasRootMotion) CompleteRootMotion();
}

/// Whoever moves by it gets a position and a rotation.
void ClipTracks::CompleteRootMotion()
{
    for (const Animated kind : {Animated::RootPosition, Animated::RootRotation}) {
        const auto same = [kind](const Track& track) { return track.property->kind == kind; };
        if (std::any_of(tracks.begin(), tracks.end(), same)) continue;
        // A copy, not a reference, because the `push_back` below may move the tracks. The search
        // does find one: `hasRootMotion` is set only when such a track was added.
        const Track other =
            *std::find_if(tracks.begin(), tracks.end(), [](const Track& t) { return t.property->IsRootMotion(); });
        const bool isPosition = kind == Animated::RootPosition;
        const AnimatedProperty* property = isPosition ? AnimatedProperty::Named("Animator", "rootPosition", 7, true)
                                                      : AnimatedProperty::Named("Animator", "rootRotation", 15, true);
        // `stretches.size()` is the index of the stretch that the next line adds. The axis has the
        // single time 0, which matches that single stretch: no offset for a position, no turn for
        // a rotation.
        tracks.push_back({property, other.path, AxisWith({0}), static_cast<uint32_t>(stretches.size()), false});
        stretches.emplace_back().start = isPosition ? Float4{} : Float4{0, 0, 0, 1};
    }
}

// Needs at least one time. Five keys over two seconds give 4 / 2 = 2 per second, which `Seek` uses
// for its first guess; a single time has no span and gives 0.
uint32_t ClipTracks::AxisWith(std::vector<float> times)
{
    for (size_t i = 0; i < axes.size(); ++i) {
        if (axes[i].times == times) return static_cast<uint32_t>(i);
    }
    const float span = times.back() - times.front();
    const float perSecond = span > 0 ? static_cast<float>(times.size() - 1) / span : 0;
    axes.push_back({std::move(times), perSecond});
    return static_cast<uint32_t>(axes.size() - 1);
}

/// One from each time to the next, and one for all that comes after the last.
void ClipTracks::AddStretches(const std::vector<float>& times, const AnimationCurve* const (&lanes)[4])
{
    // The times rise, so each lane's position in its keys only moves forward, and one pass over
    // the keys serves the whole track.
    size_t after[4] = {};  // the first key of each lane that comes later
    for (const float time : times) {
        Stretch& stretch = stretches.emplace_back();
        for (int lane = 0; lane < 4; ++lane) {
            if (!lanes[lane]) continue;
            const auto keys = lanes[lane]->keys();
            size_t& next = after[lane];
            while (next < keys.size() && keys[next].time <= time) ++next;
            // Before a lane's first key this is that first key, so its value holds from the start
            // of the axis.
            const CurvePoint& from = keys[next ? next - 1 : 0];
            stretch.start[lane] = from.value;
            // The value stays constant before the first key, from the last one on, and where an
            // infinite tangent marks a step.
            if (next == 0 || next == keys.size() || std::isinf(from.outTangent) || std::isinf(keys[next].inTangent)) continue;
            const CurvePoint& to = keys[next];

            // the polynomial of the whole stretch between the two keys, then the same seen from `time`
            const double d = static_cast<double>(to.time) - from.time, rise = (static_cast<double>(to.value) - from.value) / d;
            // With flat tangents from value 0 at 0 s to value 4 at 2 s, `rise` is 2, `square` 3
            // and `cubic` -1. If another lane has a key at 1 s, a stretch starts there with start
            // 2, linear 3, square 0 and cubic -1, and one second later it gives 2 + 3 + 0 - 1 = 4.
            const double square = (3 * rise - 2.0 * from.outTangent - to.inTangent) / d;
            const double cubic = (static_cast<double>(from.outTangent) + to.inTangent - 2 * rise) / (d * d);
            const double s = static_cast<double>(time) - from.time;
            stretch.start[lane] = static_cast<float>(from.value + s * (from.outTangent + s * (square + s * cubic)));
            stretch.linear[lane] = static_cast<float>(from.outTangent + s * (2 * square + 3 * s * cubic));
            stretch.square[lane] = static_cast<float>(square + 3 * s * cubic);
            stretch.cubic[lane] = static_cast<float>(cubic);
        }
    }
}

const ClipTracks::Spot* ClipTracks::Seek(float time) const
{
    // One buffer for the whole program, which grows to the largest number of axes asked for.
    static std::vector<Spot>& spots = *new std::vector<Spot>;
    if (spots.size() < axes.size()) spots.resize(axes.size());
    for (size_t i = 0; i < axes.size(); ++i) {
        const std::vector<float>& times = axes[i].times;
        const size_t last = times.size() - 1;
        // Written as a negation so that a time that is not a number also lands on the first
        // stretch.
        if (!(time > times[0])) {
            spots[i] = {0, 0};
            continue;
        }
        if (time >= times[last]) {
            // The last stretch is constant, so the time since its start doesn't matter.
            spots[i] = {static_cast<uint32_t>(last), 0};
            continue;
        }
        // Here the axis has at least two times. With keys each half second, 1.2 s gives 2.4 and so
        // stretch 2, with 0.2 s left over. The two lines below make up for rounding that misses by
        // one.
        size_t at = std::min(static_cast<size_t>((time - times[0]) * axes[i].perSecond), last - 1);
        if (at && time < times[at]) --at;
        if (time >= times[at + 1]) ++at;
        // With times {0, 0.1, 0.2, 1} and 0.25 s the guess is 0, the correction makes it 1, and
        // only this search finds 2.
        if (time < times[at] || time >= times[at + 1])  // the keys aren't evenly spaced
            at = static_cast<size_t>(std::upper_bound(times.begin(), times.end(), time) - times.begin()) - 1;
        spots[i] = {static_cast<uint32_t>(at), time - times[at]};
    }
    return spots.data();
}

// The polynomial runs on the angles themselves and the rotation is built from its result, so a
// curve from 0 to 360 degrees makes a full turn.
Float4 ClipTracks::FromEuler(Float4 degrees)
{
    return ToFloat4(Quaternion::Euler(ToVector3(degrees)));
}

RootPlace ClipTracks::RootAt(float time) const
{
    RootPlace place;
    const Spot* spots = Seek(time);
    for (const Track& track : tracks) {
        if (track.property->kind == Animated::RootPosition) place.position = ToVector3(Value(track, spots));
        // Each of the four numbers follows its own polynomial, so between keys the result needn't
        // have length 1.
        if (track.property->kind == Animated::RootRotation) place.rotation = ToQuaternion(Value(track, spots)).Normalized();
    }
    return place;
}

}
