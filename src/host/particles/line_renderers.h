#pragma once

#include "host/maths/curve.h"
#include "host/render/emitter.h"
#include "host/render/renderer.h"

#include <span>
#include <vector>

namespace host
{

enum class LineAlignment : int { View, Transform };

/// A ribbon whose width follows a curve from its start to its end.
class BandRenderer : public Renderer, public Emitter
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
    void AddBand(std::span<const Vector3> points, const Matrix4& view, VertexStream& stream) const;  // in the world
    template <class T>
    static void DescribeBand(TypeBuilder<T>& t);

private:
    static constexpr int MostRoundings = 32;  // vertices of a corner or an end
    struct Weaver;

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
    void Emit(const Matrix4& view, const Matrix4& projection, VertexStream& stream) const override;

    static void Describe(TypeBuilder<LineRenderer>& t);

private:
    std::vector<Vector3> positions_;
};

/// A trail behind its moving object. It ends at the object, where its width and colour begin.
class TrailRenderer : public BandRenderer
{
public:
    bool emitting = true;
    float time = 5;  // how long a piece stays
    float minVertexDistance = 0.1f;

    void Clear();
    int clears = 0;  // how often; for tests
    Bounds bounds() const override;
    void Emit(const Matrix4& view, const Matrix4& projection, VertexStream& stream) const override;

    static void UpdateAll();  // the enabled ones
    static void Describe(TypeBuilder<TrailRenderer>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    struct Point {
        Vector3 place;
        double end;           // when it goes
        bool isLast = false;  // of its piece: nothing was emitted behind it
    };

    void Follow();

    std::vector<Point> points;  // the oldest first
    inline static std::vector<TrailRenderer*> all;
};

}
