#include "host/particles/line_renderers.h"

#include "host/object/describe.h"

#include <algorithm>

namespace host
{

void BandRenderer::SetWidths(float start, float end)
{
    widthMultiplier = 1;
    widthCurve = AnimationCurve::Linear(0, start, 1, end);
}

void BandRenderer::SetColors(const Color& start, const Color& end)
{
    colorGradient.colorKeys = {{start, 0}, {end, 1}};
    colorGradient.alphaKeys = {{start.a, 0}, {end.a, 1}};
}

template <class T>
void BandRenderer::DescribeBand(TypeBuilder<T>& t)
{
    t.Saved("widthMultiplier", &BandRenderer::widthMultiplier);
    t.Saved("widthCurve", &BandRenderer::widthCurve);
    t.Saved("colorGradient", &BandRenderer::colorGradient);
    t.Saved("alignment", &BandRenderer::alignment);
    t.Saved("numCornerVertices", &BandRenderer::numCornerVertices);
    t.Saved("numCapVertices", &BandRenderer::numCapVertices);
    t.Property("startWidth", &BandRenderer::startWidth, &BandRenderer::SetStartWidth);
    t.Property("endWidth", &BandRenderer::endWidth, &BandRenderer::SetEndWidth);
}

void LineRenderer::SetPositionCount(int count)
{
    constexpr int MostPositions = 1'000'000;
    if (count > MostPositions) throw std::out_of_range("a line can't have " + std::to_string(count) + " positions");
    positions_.resize(static_cast<size_t>(std::max(count, 0)));
}

void LineRenderer::SetPositions(std::span<const Vector3> positions)
{
    std::copy_n(positions.begin(), std::min(positions.size(), positions_.size()), positions_.begin());
}

Bounds LineRenderer::bounds() const
{
    if (positions_.empty()) return Renderer::bounds();
    Bounds all{positions_.front(), {}};
    for (const Vector3& position : positions_) all.Include(position);
    all.Expand(std::max(startWidth(), endWidth()));
    return useWorldSpace ? all : all.Placed(localToWorldMatrix());
}

void LineRenderer::Describe(TypeBuilder<LineRenderer>& t)
{
    t.Name("Host.LineRenderer").Base<Renderer>().RunsWhileEditing();
    DescribeBand(t);
    t.Saved("useWorldSpace", &LineRenderer::useWorldSpace);
    t.Saved("loop", &LineRenderer::loop);
    t.Saved<Access::None>("positions", &LineRenderer::positions_);
    t.Property("positionCount", &LineRenderer::positionCount, &LineRenderer::SetPositionCount);
    t.Method("SetPosition", &LineRenderer::SetPosition);
}

void TrailRenderer::Describe(TypeBuilder<TrailRenderer>& t)
{
    t.Name("Host.TrailRenderer").Base<Renderer>().RunsWhileEditing();
    DescribeBand(t);
    t.Saved("emitting", &TrailRenderer::emitting);
    t.Saved("time", &TrailRenderer::time);
    t.Saved("minVertexDistance", &TrailRenderer::minVertexDistance);
    t.Method("Clear", &TrailRenderer::Clear);
}

static const Registered<LineRenderer, TrailRenderer> registered;

}
