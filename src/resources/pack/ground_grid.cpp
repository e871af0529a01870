/*
 * Turns a ground with marks and a hole into a mesh with few triangles. The constructor samples the
 * corners of the cells, then Split halves squares until they are even, leaves out the hole and
 * numbers the vertices at the corners of those it keeps. Fill makes the triangles afterwards,
 * since it has to know the vertices which smaller neighbours have put along a square's sides. The
 * numbers by corner are what the two passes share: through them, squares that meet use the same
 * vertices.
 */
#include "resources/pack/ground_grid.h"

#include "resources/pack/shape_source.h"

#include <algorithm>
#include <stdexcept>

namespace Draxen::Pack
{

// The largest square has to be a power of two, so that halving it ends at single cells.
constexpr int MostCells = 512, LargestSquare = 8;

static int CellCount(float length, float cell)
{
    // The ground is as large as its whole cells: a length of 10 with cells of 3 gives 3 cells, so
    // 9.
    const float count = std::round(length / cell);
    // The comparisons are negated so that a NaN is refused as well.
    if (!(cell > 0) || !(count >= 1 && count <= MostCells)) throw std::out_of_range("a ground has from 1 to 512 cells each way");
    return static_cast<int>(count);
}

GroundGrid::GroundGrid(const ShapeGround& ground)
    : ground(ground), across(CellCount(ground.size.x, ground.cell)), deep(CellCount(ground.size.y, ground.cell))
{
    // There is one more corner than cells each way. The rows must follow each other as Index
    // counts them: with 10 cells across, corner (2, 3) is number 35.
    for (int z = 0; z <= deep; ++z) {
        for (int x = 0; x <= across; ++x) points.push_back(PointAt(x, z, 0));
    }
    numbers.assign(points.size(), -1);
    // The last squares may reach over the edge; Split cuts them down.
    for (int z = 0; z < deep; z += LargestSquare) {
        for (int x = 0; x < across; x += LargestSquare) Split({x, z, LargestSquare});
    }
    for (const Square& square : squares) Fill(square);
}

/// How much of a mark there is.
static float Share(const GroundMark& mark, Vector2 place)
{
    if (mark.isPeak && !mark.along.empty()) {
        const Vector2 away = place - mark.along.front();
        // A peak is a tent around its first point: half its width away in both directions leaves a
        // share of 0.25.
        return std::max(1 - std::abs(away.x) / mark.width, 0.0f) * std::max(1 - std::abs(away.y) / mark.width, 0.0f);
    }
    // A mark without points stays infinitely far away and so has no share.
    float distance = Mathx::Infinity;
    for (size_t i = 0; i < mark.along.size(); ++i) {
        // The last point is paired with itself. Its way has no length, so the distance is that to
        // the point, which also makes a mark of a single point work.
        const Vector2 from = mark.along[i], way = mark.along[std::min(i + 1, mark.along.size() - 1)] - from;
        const float length = Vector2::Dot(way, way);
        const float progress = length > 0 ? Mathx::Clamp01(Vector2::Dot(place - from, way) / length) : 0;
        distance = std::min(distance, Vector2::Distance(place, from + way * progress));
    }
    // With a width of 2 and a softness of 4, the share is 1 up to a distance of 2, 0.75 at 3 and 0
    // from 6 on.
    return mark.soft > 0 ? 1 - Mathx::Clamp01((distance - mark.width) / mark.soft) : distance <= mark.width ? 1.0f : 0.0f;
}

GroundGrid::Point GroundGrid::PointAt(int x, int z, float grain) const
{
    // The grid is centred on the ground's place: 4 cells of 2 reach from -4 to 4 around it.
    const Vector2 place{ground.at.x + (static_cast<float>(x) - 0.5f * static_cast<float>(across)) * ground.cell,
                        ground.at.z + (static_cast<float>(z) - 0.5f * static_cast<float>(deep)) * ground.cell};
    Point point{{place.x, ground.at.y, place.y}, ground.color * (1 + ground.unevenness * grain)};
    for (const GroundMark& mark : ground.marks) {
        const float share = Share(mark, place);
        // Heights add up, while a colour covers those of earlier marks. The curve flattens both
        // ends of a slope, so a share of 0.25 gives about 0.16 of the height; a peak stays
        // straight.
        point.place.y += mark.height * (mark.isPeak ? share : share * share * (3 - 2 * share));
        if (mark.isColored) point.color = Vector3::Lerp(point.color, mark.color, share);
    }
    return point;
}

bool GroundGrid::IsInHole(int x, int z) const
{
    const auto isWithin = [&](int cell, int count, float hole) {
        // The cell's centre decides. Of 4 cells of 1, a hole of 2 takes the middle two, whose
        // centres lie 0.5 from the ground's. A hole of 0 takes none.
        return std::abs(static_cast<float>(cell) + 0.5f - 0.5f * static_cast<float>(count)) * ground.cell < 0.5f * hole;
    };
    return isWithin(x, across, ground.hole.x) && isWithin(z, deep, ground.hole.y);
}

/// Whether two triangles show it as well as those of its cells.
bool GroundGrid::IsEven(const Square& square) const
{
    constexpr float MostHeight = 0.01f, MostColor = 0.01f;
    const auto& [left, front, size] = square;
    // A square over the edge counts as uneven, so it is split until its parts fit or lie outside.
    // It also keeps the lookups below within the points.
    if (left + size > across || front + size > deep) return false;
    const auto at = [&](int x, int z) -> const Point& { return points[Index(left + x, front + z)]; };
    for (int z = 0; z <= size; ++z) {
        for (int x = 0; x <= size; ++x) {
            // Corners on the far sides belong to cells of other squares, so they aren't asked
            // about the hole.
            if (x < size && z < size && IsInHole(left + x, front + z) != IsInHole(left, front)) return false;
            const Point &low = at(0, 0), &high = at(size, size), &side = x > z ? at(size, 0) : at(0, size);
            // The square is cut from its low to its high corner. In one of 4, corner (3, 1) lies a
            // quarter of the way to the high corner plus half the way to the side. On the cut
            // itself the side has no weight.
            const float toHigh = static_cast<float>(std::min(x, z)) / static_cast<float>(size);
            const float toSide = static_cast<float>(std::abs(x - z)) / static_cast<float>(size);
            const auto differs = [&](Vector3 Point::* value, float most) {
                const Vector3 flat = low.*value + (high.*value - low.*value) * toHigh + (side.*value - low.*value) * toSide;
                return Vector3::Distance(flat, at(x, z).*value) > most;
            };
            if (differs(&Point::place, MostHeight) || differs(&Point::color, MostColor)) return false;
        }
    }
    return true;
}

void GroundGrid::Split(const Square& square)
{
    const auto& [x, z, size] = square;
    if (x >= across || z >= deep) return;
    if (size > 1 && !IsEven(square)) {
        const int half = size / 2;
        for (const auto& [right, further] : {std::pair(0, 0), {half, 0}, {0, half}, {half, half}})
            Split({x + right, z + further, half});
        return;
    }
    // A larger square gets here only if its cells are alike, so the first one speaks for all.
    if (IsInHole(x, z)) return;
    squares.push_back(square);
    for (const auto& [right, further] : {std::pair(0, 0), {size, 0}, {0, size}, {size, size}}) AddVertex(x + right, z + further);
}

int GroundGrid::AddVertex(int x, int z)
{
    int& number = numbers[Index(x, z)];
    if (number >= 0) return number;
    // The grain goes from -1 to 1 and depends on the place alone, so each build gives the same
    // colours. The sampled points have none, or it would make even squares look uneven.
    vertices.push_back(PointAt(x, z, static_cast<float>((x * 31 + z * 17) % 7 - 3) / 3));
    return number = static_cast<int>(vertices.size()) - 1;
}

/// Smaller neighbours have vertices along its sides, which it shares so that no gap opens between them.
void GroundGrid::Fill(const Square& square)
{
    const auto& [x, z, size] = square;
    std::vector<int> border;
    const auto add = [&](int x, int z) {
        if (const int number = numbers[Index(x, z)]; number >= 0) border.push_back(number);
    };
    // The walk goes round the square in one direction and leaves out each side's end, as the next
    // side starts there. No corner comes twice.
    for (int i = 0; i < size; ++i) add(x, z + i);
    for (int i = 0; i < size; ++i) add(x + i, z + size);
    for (int i = 0; i < size; ++i) add(x + size, z + size - i);
    for (int i = 0; i < size; ++i) add(x + size - i, z);
    if (border.size() == 4) {  // cut along the ways, whose edges would have teeth else
        const auto color = [&](size_t corner) { return vertices[static_cast<size_t>(border[corner])].color; };
        // Of the two diagonals, the one whose ends are closer in colour becomes the cut.
        const size_t from = Vector3::Distance(color(0), color(2)) <= Vector3::Distance(color(1), color(3)) ? 0 : 1;
        for (const size_t corner : {0, 1, 2, 0, 2, 3}) triangles.push_back(border[(from + corner) % 4]);
        return;
    }
    // A single cell has no corners between its own, so this square is larger and its middle is a
    // corner of the grid. That lies inside, where no neighbour's border can meet it.
    const int middle = AddVertex(x + size / 2, z + size / 2);
    for (size_t i = 0; i < border.size(); ++i)
        triangles.insert(triangles.end(), {middle, border[i], border[(i + 1) % border.size()]});
}

}
