#pragma once

#include "core/names.h"
#include "host/maths/curve.h"
#include "host/maths/values.h"
#include "host/scene/component.h"

namespace Draxen
{

/// Draws the way that its object has come as a spline, through the line renderer beside it.
class SmoothTrailRenderer : public Component
{
public:
    void ClearTrail();
    /// From the newest point to the oldest. Fewer than four are not smoothed, and run from the oldest.
    const std::vector<Vector3>& GenerateSmoothCurve();
    int CalculateDynamicSegments(Vector3 p0, Vector3 p1, Vector3 p2, Vector3 p3) const;  // more where it bends more
    static Vector3 CatmullRom(Vector3 p0, Vector3 p1, Vector3 p2, Vector3 p3, float t);

    float trailTime = 1;  // seconds that a point lives
    float minVertexDistance = 0.1f;
    int minSegmentsPerCurve = 2, maxSegmentsPerCurve = 10;
    bool emitting = true;
    AnimationCurve widthCurve{{0, 0}, {1, 1}};
    int trailPointCount = 0;  // of the line, in the last frame

    static void Describe(TypeBuilder<SmoothTrailRenderer>& t);

protected:
    void Awake() override;
    void OnEnable() override { ClearTrail(); }  // it may be shown again elsewhere
    void Update() override;

private:
    struct TrailPoint {
        Vector3 position;
        float timeAlive = 0;
    };

    void AddTrailPoint();
    void UpdateLineRenderer();
    void UpdateWidth(int pointCount);
    void UpdateMaterialParams(int pointCount) const;

    Ref<LineRenderer> lineRenderer;
    std::vector<TrailPoint> trailPoints;  // the oldest first
    Vector3 lastPosition;                 // where the newest one was created
    bool previousEmittingState = true;
    std::vector<Vector3> points, positions;  // reused by every frame
};

}
