#pragma once

#include "host/animation/pose_values.h"

#include <span>
#include <string>
#include <vector>

namespace host
{

struct AnimatedProperty;
class AnimationCurve;
struct ClipCurve;

/// The curves of a clip as players read them: a polynomial for each stretch between two keys, its numbers side by side.
/// Curves whose keys stand at the same times share the search for the stretch.
class ClipTracks
{
public:
    struct Track {
        const AnimatedProperty* property;
        uint32_t path;     // in `paths`
        uint32_t axis;     // the times of its keys
        uint32_t stretch;  // the first one
        bool isEuler;      // its numbers are angles
    };

    explicit ClipTracks(std::span<const ClipCurve> curves);

    const uint32_t number;  // no two have the same
    std::vector<std::string> paths;
    std::vector<Track> tracks;
    float length = 0;
    bool hasRootMotion = false;

    /// Where a time lies on each axis. It serves until the next call.
    struct Spot {
        uint32_t stretch;
        float time;  // since its start
    };
    const Spot* Seek(float time) const;
    Float4 Value(const Track& track, const Spot* spots) const
    {
        const Spot& spot = spots[track.axis];
        const Stretch& s = stretches[track.stretch + spot.stretch];
        const Float4 t = {spot.time, spot.time, spot.time, spot.time};
        const Float4 value = ((s.cubic * t + s.square) * t + s.linear) * t + s.start;
        return track.isEuler ? FromEuler(value) : value;
    }

    RootPlace RootAt(float time) const;

private:
    struct Axis {
        std::vector<float> times;
        float perSecond;  // keys, where they are evenly spaced
    };
    struct Stretch {
        Float4 start{}, linear{}, square{}, cubic{};
    };

    static Float4 FromEuler(Float4 degrees);
    void CompleteRootMotion();
    uint32_t AxisWith(std::vector<float> times);
    void AddStretches(const std::vector<float>& times, const AnimationCurve* const (&lanes)[4]);

    std::vector<Axis> axes;
    std::vector<Stretch> stretches;
};

}
