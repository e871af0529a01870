#pragma once

#include "core/names.h"
#include "host/maths/curve.h"
#include "host/maths/values.h"

#include <array>
#include <optional>
#include <span>
#include <vector>

namespace Draxen::PCCameraTool
{

enum class EKeyFramType : int { Position, Quaternion, FOV, DOF };
enum class ESamplingType : int { Line, Bezier };

/// One quantity of the camera over time, as up to four curves of keys. Times are seconds; a key counts as standing at every time
/// within `Tolerance` of its own.
class CurveBase
{
public:
    static constexpr float Tolerance = 0.05f;
    static bool IsSameTime(float a, float b) { return std::abs(a - b) <= Tolerance; }

    enum Axis { X, Y, Z, W };
    using Tangent = float CurvePoint::*;  // `inTangent` or `outTangent`
    struct Move {
        float oldTime, newTime;
    };

    EKeyFramType type() const { return type_; }
    std::span<const AnimationCurve> components() const { return components_; }

    bool HasKey() const;
    bool IsKeyFram(float time) const;
    float GetLenght() const;
    Vector4 GetValue(float time) const;  // along the tangents; 0 for a component that it doesn't have
    std::vector<float> GetKeyTimes(float startTime, float endTime) const;
    std::optional<std::array<CurvePoint, 4>> GetXYZWKeyframes(float time) const;
    void GetTimeIndex(float time, int& lastIndex, int& nextIndex) const;  // of the keys of X around it

    void SetKeyFrame(float time, const Vector4& value);  // with fresh tangents, also where it replaces a key
    void RemoveKey(float time);
    /// All at once, so that they can't collide with each other. False, with nothing moved, when one would land on the exact time
    /// of another.
    bool MoveKeys(std::span<const Move> moves);
    bool MoveKey(float oldTime, float newTime) { return MoveKeys(std::array{Move{oldTime, newTime}}); }

    bool TryGetKeyTangent(float time, float& inTangent, float& outTangent) const;  // those of X
    void SetTangent(Axis axis, Tangent side, float time, float tangent);
    void SetCurveInTangent(float time, float tangent);  // of every component
    void SetCurveOutTangent(float time, float tangent);
    void SetCurveTangent(float tangent);  // both, of every key

    Json ToJson() const;
    void FromJson(const Json& json);  // throws `JsonError`

protected:
    /// The values of the keys around a time, and how far it is from the one to the other.
    struct Segment {
        Vector4 from, to;
        float part;
    };

    CurveBase(EKeyFramType type, size_t componentCount) : type_(type), components_(componentCount) {}
    Segment SegmentAt(float time) const;
    Vector4 SampleStraight(float time) const;

private:
    EKeyFramType type_;
    std::vector<AnimationCurve> components_;
};

class PositionCurve : public CurveBase
{
public:
    PositionCurve() : CurveBase(EKeyFramType::Position, 3) {}
    void SetPosition(float time, Vector3 pos) { SetKeyFrame(time, {pos.x, pos.y, pos.z, 0}); }
    Vector3 GetPosition(float time, ESamplingType samplingType) const;  // it bends only with three keys or more
};

/// Euler angles in degrees.
class AngleCurve : public CurveBase
{
public:
    AngleCurve() : CurveBase(EKeyFramType::Quaternion, 3) {}
    void SetAngle(float time, Vector3 euler) { SetKeyFrame(time, {euler.x, euler.y, euler.z, 0}); }
    Quaternion GetAngle(float time) const;  // along the shorter arc
};

class FOVCurve : public CurveBase
{
public:
    FOVCurve() : CurveBase(EKeyFramType::FOV, 1) {}
    void SetFOV(float time, float fov) { SetKeyFrame(time, {fov, 0, 0, 0}); }
    float GetFOV(float time) const { return SampleStraight(time).x; }
};

/// Focus distance, near blur, far blur and width.
class DOFCurve : public CurveBase
{
public:
    DOFCurve() : CurveBase(EKeyFramType::DOF, 4) {}
    void SetDOF(float time, const Vector4& dof) { SetKeyFrame(time, dof); }
    Vector4 GetDOF(float time) const { return SampleStraight(time); }
};

}
