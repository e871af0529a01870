#pragma once

#include "host/object/object.h"
#include "tools/camera_tool/curves.h"

#include <string>

namespace Draxen::PCCameraTool
{

/// The camera at one time of a shot.
struct TimeInfo {
    float time = 0;
    Vector3 pos;
    Quaternion quaternion;
    float fov = 0;
    Vector4 dofInfo;     // focus distance, near blur, far blur, width
    bool isKey = false;  // of any curve
};

/// Names one key of a shot.
struct KeyInfo {
    float time = 0;
    EKeyFramType keyFramType = EKeyFramType::Position;

    bool Matches(const KeyInfo& other) const
    {
        return keyFramType == other.keyFramType && CurveBase::IsSameTime(time, other.time);
    }
};

/// One camera shot, as the tool edits and saves it.
class CutScene : public Shared
{
public:
    struct KeyMove {
        KeyInfo key;
        float newTime;  // below 0 is 0
    };

    int64_t GUID;      // the time of its making, in UTC ticks
    std::string Name;  // also of its file
    bool enableHandheld = false;
    ESamplingType samplingType = ESamplingType::Line;  // of the position
    float curTime = 0;                                 // of the timeline
    float editedTime = 0;                              // of the position key in the tangent dialog, also once it is moved
    PositionCurve positionCurve;
    AngleCurve angleCurve;
    FOVCurve fovCurve;
    DOFCurve dofCurve;

    CutScene();

    float lenght() const;  // seconds
    TimeInfo GetTimeInfo(float time) const;
    TimeInfo GetTimeInfo() const { return GetTimeInfo(curTime); }
    std::vector<KeyInfo> GetKeyFramInRange(float startTime, float endTime) const;  // curve by curve
    CurveBase& GetCurve(EKeyFramType type);

    void SetPos(float time, Vector3 pos) { positionCurve.SetPosition(time, pos); }
    void SetAngle(float time, Vector3 euler) { angleCurve.SetAngle(time, euler); }
    void SetFOV(float time, float fov) { fovCurve.SetFOV(time, fov); }
    void SetDOF(float time, const Vector4& dof) { dofCurve.SetDOF(time, dof); }
    void SetTimeInfo(float time, const TimeInfo& info);
    void RemoveKey(float time, EKeyFramType type);  // redraws the path
    /// All or none: false when one would land on another key.
    bool MoveKeys(std::span<const KeyMove> moves);
    bool MoveKey(float oldTime, float newTime, EKeyFramType type)
    {
        return MoveKeys(std::array{KeyMove{{oldTime, type}, newTime}});
    }

    Json ToJson() const;
    void FromJson(const Json& json);  // throws `JsonError`, and may leave it partly filled

private:
    std::array<const CurveBase*, 4> curves() const { return {&positionCurve, &angleCurve, &fovCurve, &dofCurve}; }
    std::array<CurveBase*, 4> curves() { return {&positionCurve, &angleCurve, &fovCurve, &dofCurve}; }
};

}
