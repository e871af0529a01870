#pragma once

#include "host/maths/curve.h"
#include "host/render/renderer.h"

#include <span>

namespace host
{

enum class LineAlignment : int { View, Transform };

/// A ribbon whose width follows a curve from its start to its end.
class BandRenderer : public Renderer
{
public:
    float widthMultiplier = 1;
    AnimationCurve widthCurve{{0, 1}};
    Gradient colorGradient;
    LineAlignment alignment = LineAlignment::View;
    int numCornerVertices = 0, numCapVertices = 0;

    float startWidth() const { return widthCurve.Evaluate(0) * widthMultiplier; }
    float endWidth() const { return widthCurve.Evaluate(1) * widthMultiplier; }
    void SetStartWidth(float width) { SetWidths(width, endWidth()); }
    void SetEndWidth(float width) { SetWidths(startWidth(), width); }
    void SetStartColor(const Color& color) { SetColors(color, colorGradient.Evaluate(1)); }
    void SetEndColor(const Color& color) { SetColors(colorGradient.Evaluate(0), color); }

protected:
    template <class T>
    static void DescribeBand(TypeBuilder<T>& t);

private:
    void SetWidths(float start, float end);
    void SetColors(const Color& start, const Color& end);
};

/// A ribbon through given points.
class LineRenderer : public BandRenderer
{
public:
    bool useWorldSpace = true, loop = false;

    int positionCount() const { return static_cast<int>(positions_.size()); }
    void SetPositionCount(int count);  // throws for more than a million
    void SetPosition(int index, Vector3 position) { positions_.at(static_cast<size_t>(index)) = position; }
    void SetPositions(std::span<const Vector3> positions);  // no more than the count
    std::span<const Vector3> positions() const { return positions_; }
    Bounds bounds() const override;

    static void Describe(TypeBuilder<LineRenderer>& t);

private:
    std::vector<Vector3> positions_;
};

/// A trail behind its moving object. Drawing it is left to a real engine.
class TrailRenderer : public BandRenderer
{
public:
    bool emitting = true;
    float time = 5;  // how long a piece stays
    float minVertexDistance = 0.1f;

    void Clear() { ++clears; }
    int clears = 0;  // how often; for tests

    static void Describe(TypeBuilder<TrailRenderer>& t);
};

}
