/*
 * Calculates nearest points, sweeps and overlaps for lines with a radius, triangles and blocks.
 * Sweeps are reduced step by step: a moving line becomes a moving ball against a shape drawn out
 * by that line, the ball becomes a ray against faces and edges thickened by its radius, and
 * CastRay solves that. They pass one distance along, which each hit shortens, so the nearest wins
 * in whatever order the parts are tried. Block looks for a separating axis instead, and BoxPath
 * prepares the numbers for searching trees of boxes.
 */
#include "host/physics/shapes.h"

#include <algorithm>

namespace host
{

namespace
{

constexpr float Dot(Vector3 a, Vector3 b)
{
    return Vector3::Dot(a, b);
}

/// A ball against a face and its edges, from either side.
bool CastOnFace(Vector3 from, Vector3 direction, float radius, const Triangle& face, float& distance)
{
    Vector3 normal = face.Normal();
    const float area = normal.Length();
    if (area > 0) {
        normal /= area;
        // Turned against the movement, so that both sides of the face can be hit.
        if (Dot(direction, normal) > 0) normal = -normal;
        // The gap is measured from the ball's surface: 3 above the plane with radius 1, falling
        // straight down, gives gap 2, speed 1 and a hit at 2. A negative gap means that the ball
        // already reaches through the plane, and only the edges are tried.
        const float speed = -Dot(direction, normal), gap = Dot(from - face.a, normal) - radius;
        if (speed > 0 && gap >= 0) {
            const float at = gap / speed;
            const Vector3 touched = from + direction * at - normal * radius;
            // The edge tests need the normal that fits the winding, not the one that may have been
            // turned above. Its squared length gives the slack the same units as the products.
            const Vector3 outwards = face.Normal();
            const float slack = -1e-5f * outwards.SquaredLength();  // nothing slips between two faces
            const bool isInside = Dot(Vector3::Cross(face.b - face.a, touched - face.a), outwards) >= slack &&
                                  Dot(Vector3::Cross(face.c - face.b, touched - face.b), outwards) >= slack &&
                                  Dot(Vector3::Cross(face.a - face.c, touched - face.c), outwards) >= slack;
            if (isInside) {
                // The ball meets the inside of the face before any edge, so the edges need no test
                // if this is already too far.
                if (at > distance) return false;
                distance = at;
                return true;
            }
        }
    }
    // Also the way for a triangle without area, which has no plane but still has edges.
    bool hit = Shapes::CastRay(from, direction, {face.a, face.b, radius}, distance);
    hit |= Shapes::CastRay(from, direction, {face.b, face.c, radius}, distance);
    hit |= Shapes::CastRay(from, direction, {face.c, face.a, radius}, distance);
    return hit;
}

}

Bounds RoundedLine::bounds() const
{
    // The ends differ in each coordinate by no more than the line does, so their box, widened by
    // the radius, holds everything.
    const Vector3 round = Vector3::One * radius;
    return Bounds::MinMax(Vector3::Min(a, b) - round, Vector3::Max(a, b) + round);
}

Vector3 Shapes::ClosestOnLine(Vector3 point, Vector3 a, Vector3 b)
{
    const Vector3 along = b - a;
    const float length = along.SquaredLength();
    // Clamped to the ends: for (3, 1, 0) and a line from 0 to (2, 0, 0) the fraction 6 / 4 becomes
    // 1, the far end. A line without length would divide by 0.
    return length > 0 ? a + along * Mathx::Clamp01(Dot(point - a, along) / length) : a;
}

Vector3 Shapes::ClosestOnTriangle(Vector3 point, const Triangle& triangle)
{
    const auto& [a, b, c] = triangle;
    const Vector3 normal = triangle.Normal();
    // Points exactly on an edge count as beyond it. Without area the normal is 0 and all three are
    // true, so the division below is never reached with 0.
    const bool beyondAB = Dot(Vector3::Cross(b - a, point - a), normal) <= 0;
    const bool beyondBC = Dot(Vector3::Cross(c - b, point - b), normal) <= 0;
    const bool beyondCA = Dot(Vector3::Cross(a - c, point - c), normal) <= 0;
    // The normal isn't of length 1; dividing by its squared length makes up for that.
    if (!beyondAB && !beyondBC && !beyondCA) return point - normal * (Dot(point - a, normal) / normal.SquaredLength());

    Vector3 closest;
    float best = Mathx::Infinity;
    const auto take = [&](Vector3 candidate) {
        const float distance = (candidate - point).SquaredLength();
        if (distance < best) best = distance, closest = candidate;
    };
    // Near a corner the point can be beyond two edges, and the nearer candidate wins.
    if (beyondAB) take(ClosestOnLine(point, a, b));
    if (beyondBC) take(ClosestOnLine(point, b, c));
    if (beyondCA) take(ClosestOnLine(point, c, a));
    return closest;
}

void Shapes::Closest(Vector3 a, Vector3 b, Vector3 c, Vector3 d, Vector3& onFirst, Vector3& onSecond)
{
    const Vector3 first = b - a, second = d - c, between = a - c;
    const float ff = Dot(first, first), ss = Dot(second, second), fs = Dot(first, second);
    const float fb = Dot(first, between), sb = Dot(second, between);
    const float area = ff * ss - fs * fs;
    // The best place on the first line as if the second had no ends. Parallel lines have no single
    // answer, so they start from 0.
    float s = area > 1e-12f * ff * ss ? Mathx::Clamp01((fs * sb - fb * ss) / area) : 0;
    float t = ss > 0 ? (fs * s + sb) / ss : 0;
    // Once t is clamped, s no longer fits and is worked out again. From (0, 0, 0) to (2, 0, 0) and
    // (3, 1, 0) to (3, 4, 0), t = -1/3 becomes 0, and s = 6 / 4 becomes 1.
    if (t < 0 || t > 1) {
        t = Mathx::Clamp01(t);
        s = ff > 0 ? Mathx::Clamp01((fs * t - fb) / ff) : 0;
    } else if (ss == 0) {
        s = ff > 0 ? Mathx::Clamp01(-fb / ff) : 0;
    }
    onFirst = a + first * s;
    onSecond = c + second * t;
}

Vector3 Shapes::ClosestToLine(Vector3 a, Vector3 b, const Triangle& triangle, float& squaredDistance)
{
    // The shortest way starts at an end of the line, runs to an edge, or has length 0 where the
    // line goes through the face. These cases are tried in turn.
    Vector3 closest = ClosestOnTriangle(a, triangle);
    squaredDistance = (closest - a).SquaredLength();
    const auto take = [&](Vector3 onLine, Vector3 onTriangle) {
        const float distance = (onTriangle - onLine).SquaredLength();
        if (distance < squaredDistance) squaredDistance = distance, closest = onTriangle;
    };
    if ((b - a).SquaredLength() == 0) return closest;

    take(b, ClosestOnTriangle(b, triangle));
    const Vector3 corners[] = {triangle.a, triangle.b, triangle.c, triangle.a};
    for (int i = 0; i < 3; ++i) {
        Vector3 onLine, onEdge;
        Closest(a, b, corners[i], corners[i + 1], onLine, onEdge);
        take(onLine, onEdge);
    }
    const Vector3 normal = triangle.Normal();
    const float before = Dot(a - triangle.a, normal), behind = Dot(b - triangle.a, normal);
    if (before * behind < 0) {
        // With 3 before and -1 behind, the crossing is at 3 / 4 of the line. It may miss the
        // triangle; the candidate is then just a point on an edge.
        const Vector3 crossing = Vector3::LerpUnclamped(a, b, before / (before - behind));
        take(crossing, ClosestOnTriangle(crossing, triangle));
    }
    return closest;
}

bool Shapes::CastRay(Vector3 from, Vector3 direction, const RoundedLine& at, float& distance)
{
    const float squaredRadius = at.radius * at.radius;
    if ((from - ClosestOnLine(from, at.a, at.b)).SquaredLength() < squaredRadius) return false;

    float best = Mathx::Infinity;
    const auto castOnBall = [&](Vector3 center) {
        // This is only a distance because the direction has length 1.
        const float ahead = Dot(center - from, direction);
        // The start is outside, so a ball whose middle lies behind is only left further behind.
        if (ahead < 0) return;
        const float aside = (center - from - direction * ahead).SquaredLength();
        // A middle 5 ahead and 0.6 aside with radius 1 is met at 5 - 0.8 = 4.2. Rounding at the
        // surface must not give a negative distance.
        if (aside <= squaredRadius) best = std::min(best, std::max(ahead - std::sqrt(squaredRadius - aside), 0.0f));
    };
    castOnBall(at.a);
    const Vector3 axis = at.b - at.a;
    const float length = axis.SquaredLength();
    if (length > 0) {
        castOnBall(at.b);
        const Vector3 start = from - at.a;
        const float along = Dot(axis, direction), startAlong = Dot(axis, start);
        // A quadratic equation for the endless cylinder, multiplied by the squared length so that
        // the axis needn't be normalised. This factor nears 0 along the axis, where only the end
        // balls can be met.
        const float a = length - along * along;
        const float b = length * Dot(direction, start) - startAlong * along;
        const float c = length * (start.SquaredLength() - squaredRadius) - startAlong * startAlong;
        const float root = b * b - a * c;
        if (a > 1e-7f * length && root >= 0) {
            // The smaller root is where the ray enters. The height runs from 0 to the squared
            // length, and outside that range the end balls decide.
            const float side = (-b - std::sqrt(root)) / a, height = startAlong + side * along;
            if (side >= 0 && height >= 0 && height <= length) best = std::min(best, side);
        }
    }
    if (best > distance || best == Mathx::Infinity) return false;
    distance = best;
    return true;
}

// A moving line meets a shape where its first end would meet that shape drawn out backwards along the line.

bool Shapes::Cast(const RoundedLine& moving, Vector3 direction, const RoundedLine& at, float& distance)
{
    const Vector3 along = moving.b - moving.a;
    const float radius = moving.radius + at.radius;
    if (along.SquaredLength() == 0) return CastRay(moving.a, direction, {at.a, at.b, radius}, distance);
    // A ball drawn out along the moving line is a line again. Both radii are added, so what moves
    // can be treated as a point.
    if ((at.b - at.a).SquaredLength() == 0) return CastRay(moving.a, direction, {at.a, at.a - along, radius}, distance);
    // Two lines span a parallelogram, cut here into two triangles. Parallel lines leave them
    // without area, and their edges do the work.
    bool hit = CastOnFace(moving.a, direction, radius, {at.a, at.b, at.b - along}, distance);
    hit |= CastOnFace(moving.a, direction, radius, {at.a, at.b - along, at.a - along}, distance);
    return hit;
}

bool Shapes::Cast(const RoundedLine& moving, Vector3 direction, const Triangle& at, float& distance)
{
    // Movement along the plane gives 0 and is still tested, as the edges can be met.
    if (Dot(direction, at.Normal()) > 0) return false;
    bool hit = CastOnFace(moving.a, direction, moving.radius, at, distance);
    const Vector3 along = moving.b - moving.a;
    if (along.SquaredLength() == 0) return hit;

    // The triangle drawn out is a prism: this is its other end, met when the line's second end
    // meets the triangle. The loop adds the three sides, two triangles each.
    hit |= CastOnFace(moving.a, direction, moving.radius, {at.a - along, at.b - along, at.c - along}, distance);
    const Vector3 corners[] = {at.a, at.b, at.c, at.a};
    for (int i = 0; i < 3; ++i) {
        const Vector3 from = corners[i], to = corners[i + 1];
        hit |= CastOnFace(moving.a, direction, moving.radius, {from, to, to - along}, distance);
        hit |= CastOnFace(moving.a, direction, moving.radius, {from, to - along, from - along}, distance);
    }
    return hit;
}

Block::Block(const Triangle& t)
    : corners{t.a, t.b, t.c}, edges{t.b - t.a, t.c - t.b, t.a - t.c}, normals{t.Normal()}, cornerCount(3), normalCount(4)
{
    for (int i = 0; i < 3; ++i) normals[i + 1] = Vector3::Cross(normals[0], edges[i]);  // for another one in the same plane
}

Block::Block(Vector3 middle, const Vector3 (&toSides)[3]) : cornerCount(8), normalCount(3)
{
    const auto& [x, y, z] = toSides;
    for (int i = 0; i < 8; ++i) corners[i] = middle + (i & 1 ? x : -x) + (i & 2 ? y : -y) + (i & 4 ? z : -z);
    for (int i = 0; i < 3; ++i) {
        edges[i] = toSides[i];
        // Cross products fit skewed boxes too. Their length doesn't matter, since both ranges are
        // measured along the same axis.
        normals[i] = Vector3::Cross(toSides[(i + 1) % 3], toSides[(i + 2) % 3]);
    }
}

bool Block::IsBeside(const Block& other, Vector3 axis) const
{
    const auto range = [&](const Block& block, float& low, float& high) {
        low = Mathx::Infinity, high = -Mathx::Infinity;
        for (int i = 0; i < block.cornerCount; ++i) {
            const float at = Dot(block.corners[i] - corners[0], axis);  // from nearby, for the sake of precision
            low = std::min(low, at), high = std::max(high, at);
        }
    };
    float low, high, otherLow, otherHigh;
    range(*this, low, high);
    range(other, otherLow, otherHigh);
    // Ranges that merely touch leave no gap, so blocks in contact count as meeting.
    return low > otherHigh || otherLow > high;
}

/// Two such shapes have a gap between them exactly if it shows along a normal, or across an edge of each.
bool Block::Meets(const Block& other) const
{
    // One gap settles it, so the few normals come before the nine pairs of edges.
    for (int i = 0; i < normalCount; ++i) {
        if (IsBeside(other, normals[i])) return false;
    }
    for (int i = 0; i < other.normalCount; ++i) {
        if (IsBeside(other, other.normals[i])) return false;
    }
    for (const Vector3 edge : edges) {
        for (const Vector3 otherEdge : other.edges) {
            const Vector3 axis = Vector3::Cross(edge, otherEdge);
            // Nearly parallel edges, with a sine up to 1e-4, give an axis made mostly of rounding
            // errors, which could show a false gap.
            const bool areParallel = axis.SquaredLength() <= 1e-8f * edge.SquaredLength() * otherEdge.SquaredLength();
            if (!areParallel && IsBeside(other, axis)) return false;
        }
    }
    return true;
}

BoxPath::BoxPath(Vector3 from, Vector3 direction, Vector3 extents) : from(from), direction(direction), extents(extents)
{
    // a little wider, for paths exactly along a side
    const auto slack = [](float place) { return 1e-5f + std::abs(place) * 1e-6f; };
    // Grows with the coordinate as float precision falls: 1e-5 at 0, but 1.1e-4 at 100. It must be
    // added before low and high are derived.
    this->extents += {slack(from.x), slack(from.y), slack(from.z)};
    low = from - this->extents, high = from + this->extents;
    const auto invert = [](float part) { return std::abs(part) > 1e-30f ? 1 / part : 1e30f; };  // finite: 0 times it stays 0
    inverse = {invert(direction.x), invert(direction.y), invert(direction.z)};
}

}
