#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/event.h"
#include "host/scene/component.h"

#include <vector>

namespace Draxen::Utility
{

/// A place on a path. A section runs from the control point of the same index to the next one.
struct SectionInfo {
    float offset = 0;  // in length units from the first control point
    int sectionId = 0;
    float sectionOffset = 0;
    float sectionAmount = 0;  // from 0 to 1
};

/// Moves a position at constant speed along a closed curve through control points, round and round or over a part of it.
class TrajectoryPath : public Component
{
public:
    // Made with the scene. Point indexes go round, and each point has the length of the section behind it.
    std::vector<Vector3> points;
    std::vector<float> sectionLength;
    float totalLength = 0;

    float moveSpeed = 6;       // length units per second; negative moves backwards
    bool partialPath = false;  // only from `pathStart` to `pathEnd`, over the end of the loop if that lies before
    float pathStart = 0, pathEnd = 0;
    bool playOnEnable = true;
    bool loop = true;
    Event<> onPathEnd;  // at each end of the range, before the position changes

    virtual float tickInterval() const { return 1 / 30.0f; }
    virtual void Play();
    virtual void Pause() { isPlaying_ = false; }
    virtual void Resume() { isPlaying_ = true; }
    bool isPlaying() const { return isPlaying_; }
    const SectionInfo& current() const { return current_; }

    int Count() const { return static_cast<int>(points.size()); }
    Vector3 operator[](int index) const;
    bool HasLength() const { return totalLength > 0 && !points.empty() && sectionLength.size() >= points.size(); }
    float pathLength();
    void SetPathLengthDirty() { pathLength_ = 0; }
    float GetRangeLength(float l, float r) const;

    SectionInfo GetSectionInfo(float t) const;
    SectionInfo GetSectionInfo(Vector3 point) const;  // the nearest place

    virtual Vector3 EvaluatePosition() { return EvaluatePosition(current_.sectionId, current_.sectionAmount); }
    Vector3 EvaluatePosition(float t) const;
    Vector3 EvaluatePosition(int sectionId, float sectionAmount) const;
    Vector3 EvaluateTangent() const { return EvaluateTangent(current_.sectionId, current_.sectionAmount); }
    Vector3 EvaluateTangent(int sectionId, float amount) const;

    // of the curve from v2 to v3
    static Vector3 EvaluatePosition(Vector3 v1, Vector3 v2, Vector3 v3, Vector3 v4, float t);
    static Vector3 EvaluateTangent(Vector3 v1, Vector3 v2, Vector3 v3, Vector3 v4, float t);

    static void Describe(TypeBuilder<TrajectoryPath>& t);

protected:
    void OnEnable() override;
    void Update() override;
    virtual void UpdateTick(float deltaTime);
    virtual float GetMoveDelta(float deltaTime) { return moveSpeed * deltaTime; }

    bool isPlaying_ = false;
    SectionInfo current_;

private:
    float tickPassed = 0;
    float pathLength_ = 0;  // 0 until computed
};

}
