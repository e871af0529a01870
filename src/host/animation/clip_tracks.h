#pragma once

#include "host/object/member_path.h"
#include "host/object/values.h"
#include "host/render/property_values.h"

#include <span>
#include <string>
#include <vector>

namespace host
{

class AnimationCurve;
class GameObject;
class Renderer;
struct ClipCurve;

/// Up to four numbers that are worked on together.
using Float4 = float __attribute__((vector_size(16)));

/// What clips can animate: one for each member in the whole process, so that players compare addresses.
struct AnimatedProperty {
    enum class Kind : uint8_t {
        Position,
        Rotation,
        Scale,
        RootPosition,
        RootRotation,
        Field,
        Active,
        ShaderNumber,  // "material._Alpha" of a renderer: it goes into the block of the renderer, never into the material
        ShaderVector,  // "material._Color.r"
    };

    Kind kind;
    uint8_t lanes;     // which of its numbers, one bit each
    bool isWhole;      // that is all of them
    const Type* type;  // of the component; none for `Active`
    MemberPath path;   // of a `Field`
    PropertyId shaderValue = 0;

    bool IsRotation() const { return kind == Kind::Rotation || kind == Kind::RootRotation; }
    bool IsRootMotion() const { return kind == Kind::RootPosition || kind == Kind::RootRotation; }
    bool MovesObject() const { return kind <= Kind::RootRotation; }

    Object* Find(GameObject& object) const;  // where it is there
    Float4 Read(Object& target) const;
    void Write(Object& target, Float4 value) const;  // other lanes stay as they are
    static void TellWritten(Object& target);         // interface components refresh themselves

private:
    Float4 ReadShaderValue(const Renderer& renderer) const;
};

/// A place that root motion leads to.
struct RootPlace {
    Vector3 position;
    Quaternion rotation;

    RootPlace Inverse() const { return {rotation.Inverse() * -position, rotation.Inverse()}; }
    friend RootPlace operator*(const RootPlace& a, const RootPlace& b)  // b as seen from a
    {
        return {a.position + a.rotation * b.position, (a.rotation * b.rotation).Normalized()};
    }
};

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

inline Float4 ToFloat4(Vector3 v)
{
    return {v.x, v.y, v.z, 0};
}
inline Float4 ToFloat4(const Quaternion& q)
{
    return {q.x, q.y, q.z, q.w};
}
inline Vector3 ToVector3(Float4 v)
{
    return {v[0], v[1], v[2]};
}
inline Quaternion ToQuaternion(Float4 v)
{
    return {v[0], v[1], v[2], v[3]};
}
inline float Dot(Float4 a, Float4 b)
{
    const Float4 p = a * b;
    return (p[0] + p[2]) + (p[1] + p[3]);
}
/// The same rotation on the side of `other`, so that the two can be mixed.
inline Float4 Near(Float4 rotation, Float4 other)
{
    return Dot(rotation, other) < 0 ? -rotation : rotation;
}

}
