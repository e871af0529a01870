/*
 * Answers questions about the room of a scene by turning points into columns and reading the runs
 * in them. A helper walks a line through the columns it crosses and hands each stretch to a
 * callback, which ends the walk by returning false. Rays, walks and the second half of a dive are
 * built on it; a flight prepares its start and casts a ray, and a dive is a flight that is then
 * cut where it leaves the water. All of it relies on runs lying in their column from low to high
 * without overlap. Nothing here changes the scene, apart from rows that get filled when first
 * read.
 */
#include "host/logic/voxel_scene.h"

#include <limits>

namespace host
{

namespace
{

constexpr int Size = VoxelScene::ColumnSize;

int ColumnOf(int voxel)
{
    // Rounds down for negative values too, where plain division would round towards 0: -1 and -50
    // give column -1, -51 gives -2. Otherwise the columns on both sides of 0 would be one.
    return voxel >= 0 ? voxel / Size : (voxel + 1) / Size - 1;
}

/// A straight line through a scene, its length being 1.
struct Line {
    Line(VoxelPoint from, VoxelPoint to)
        : from(from), dx(double(to.x) - from.x), dy(double(to.y) - from.y), dz(double(to.z) - from.z)
    {}
    // `at` runs from 0 at the start to 1 at the end, the same measure in which the borders are
    // counted.
    double Height(double at) const { return from.y + dy * at; }

    VoxelPoint from;
    double dx, dy, dz;
};

/// The part of a line that lies in one column.
struct Stretch {
    int x, z;
    double enter, leave;
    int stepX, stepZ;  // across which border it came in
};

/// The grid lines that a line crosses along one axis.
struct Axis {
    // From 120 to 270 goes from column 2 to column 5: the first border, 150, comes at 30 / 150 =
    // 0.2, and the others follow every 50 / 150. Without movement along the axis the length is 0,
    // but `next` is then Never, so the infinite interval is not used.
    Axis(int from, int to) : at(ColumnOf(from)), end(ColumnOf(to)), step(to < from ? -1 : 1)
    {
        const double length = std::abs(double(to) - from);
        interval = Size / length;
        next = at == end ? Never : std::abs(double(step > 0 ? at + 1 : at) * Size - from) / length;
    }
    void Cross()
    {
        at += step;
        // Once the end column is reached there is no further border, so sums of rounded intervals
        // can't carry the line past it.
        next = at == end ? Never : next + interval;
    }
    // Looks only at the side the line is heading for: one that starts outside on the other side
    // may still come in.
    bool HasLeft(int columns) const { return step > 0 ? at >= columns : at < 0; }

    static constexpr double Never = std::numeric_limits<double>::infinity();
    int at, end, step;
    double next, interval;
};

/// Visits the columns on the way until the line ends, has left the scene for good, or `visit` returns false.
template <class Visit>
void AlongColumns(VoxelPoint from, VoxelPoint to, int columnsX, int columnsZ, Visit visit)
{
    Axis x(from.x, to.x), z(from.z, to.z);
    Stretch stretch{x.at, z.at, 0, 0, 0, 0};
    while (true) {
        // Neither axis may have a border left, so the end of the line closes the last stretch.
        stretch.leave = std::min({x.next, z.next, 1.0});
        // The visit comes before the tests, so the last column is seen as well, and so may be
        // columns outside the grid, which have no runs.
        if (!visit(stretch) || (x.at == x.end && z.at == z.end) || x.HasLeft(columnsX) || z.HasLeft(columnsZ)) return;
        // A line through a corner crosses x first, then z at the same place, so it also visits the
        // column between, with a stretch of no length.
        const bool crossesX = x.next <= z.next;
        (crossesX ? x : z).Cross();
        stretch = {x.at, z.at, stretch.leave, 0, crossesX ? x.step : 0, crossesX ? 0 : z.step};
    }
}

/// The point of a line, kept inside a column that it touches there.
VoxelPoint PointIn(int columnX, int columnZ, const Line& line, double at)
{
    // A border belongs to the column above it. A line that leaves column 2 (100 to 149) at 150
    // would already be in column 3, so the point is held at 149.
    const auto within = [](double place, int column) {
        return std::clamp(Mathx::ToInt(place), column * Size, column * Size + Size - 1);
    };
    return {within(line.from.x + line.dx * at, columnX), Mathx::ToInt(std::round(line.Height(at))),
            within(line.from.z + line.dz * at, columnZ)};
}

/// The height nearest to `y` with that much room below and above it, unless it is far off.
std::optional<int> FreeHeight(std::span<const ColumnSpan> column, int y, int below, int above, int layers)
{
    std::optional<int> best;
    // The farthest that a height may lie from `y`. It shrinks with each find.
    int distance = below + above + VoxelScene::ClimbHeight;
    const auto tryGap = [&](int floor, int ceiling) {
        if (ceiling - floor < below + above) return;
        // The gap is known to be large enough here, so the bounds of the clamp can't cross. With a
        // floor at 120, a ceiling at 400, nothing needed below and 180 above, a `y` of 100 becomes
        // 120.
        const int free = std::clamp(y, floor + below, ceiling - above);
        // An equal distance passes, so of two heights equally near the upper one, tried later,
        // wins.
        if (std::abs(free - y) > distance) return;
        distance = std::abs(free - y);
        best = free;
    };
    // A column without runs has nothing to stand on or float above, so it offers no room, though
    // the gap from 0 to the top would fit.
    if (column.empty()) return {};
    int floor = 0;
    for (const ColumnSpan& span : column) {
        // Runs on other layers don't divide the room: the gap goes on through them.
        if (!span.IsOn(layers)) continue;
        tryGap(floor, span.minLayer);
        floor = span.maxLayer;
    }
    tryGap(floor, VoxelScene::MostHeight);
    return best;
}

}

std::span<const ColumnSpan> VoxelScene::ColumnAt(VoxelPoint point) const
{
    return Column(ColumnOf(point.x), ColumnOf(point.z));
}

const ColumnSpan* VoxelScene::Below(VoxelPoint point, int layers) const
{
    const auto column = ColumnAt(point);
    // From the top down, so the first match is the highest. Its top may still be far above the
    // point, which then is inside it. The pointer leads into the scene's own storage and may
    // dangle after a terrain or box is changed.
    for (size_t i = column.size(); i-- > 0;) {
        if (column[i].minLayer <= point.y && column[i].IsOn(layers)) return &column[i];
    }
    return nullptr;
}

int VoxelScene::SurfaceAt(VoxelPoint point) const
{
    // Columns outside the grid are empty too, so this keeps the index into `rows` below in range.
    // Reading the column has also filled its row, and with it `slopes`.
    if (ColumnAt(point).empty()) return point.y;
    int surface = point.y;
    const auto look = [&](const VoxelShape& shape) {
        // Only a shape whose step in this column is the very height of the point counts. A ramp
        // from 0 to 100 over a depth of 200 has a step of 38 in the column from 50 to 99, taken at
        // its middle; whoever stands there at 60 is really at 30.
        const auto run = shape.AtColumn(ColumnOf(point.x), ColumnOf(point.z));
        if (run && run->maxLayer == point.y)
            surface = Mathx::RoundToInt(shape.TopAt(static_cast<float>(point.x), static_cast<float>(point.z)));
    };
    for (const VoxelShape* slope : rows[static_cast<size_t>(ColumnOf(point.z))].slopes) look(*slope);
    for (const auto& [id, terrain] : terrains) look(terrain);
    return surface;
}

const ColumnSpan* VoxelScene::Holding(VoxelPoint point, int layers) const
{
    const ColumnSpan* const span = Below(point, layers);
    return span && point.y <= span->maxLayer ? span : nullptr;
}

const ColumnSpan* VoxelScene::WaterNear(VoxelPoint point, int tolerance) const
{
    const ColumnSpan* nearest = nullptr;
    for (const ColumnSpan& span : ColumnAt(point)) {
        // 0 within the run, else how far the point is below its underside or above its surface.
        const int distance = std::max({span.minLayer - point.y, point.y - span.maxLayer, 0});
        if (!span.IsOn(VoxelLayers::Water) || distance > tolerance) continue;
        nearest = &span;
        // Later runs must be at least as near. On a tie the higher one replaces the lower.
        tolerance = distance;
    }
    return nearest;
}

int VoxelScene::Ceiling(VoxelPoint point) const
{
    // Runs come from low to high, so the first that begins above the point is the lowest. A run
    // that holds the point begins no higher than it and is passed over.
    for (const ColumnSpan& span : ColumnAt(point)) {
        if (span.minLayer > point.y && span.IsOn(VoxelLayers::Solid)) return span.minLayer;
    }
    return MostHeight;
}

void VoxelScene::Around(VoxelPoint point, int range, ColumnSpan* out) const
{
    constexpr int Sides[4][2] = {{0, -1}, {1, 0}, {0, 1}, {-1, 0}};
    int x = -range, z = 0, side = 0;
    // The border of the square has 8 * range columns, and `out` needs room for that many. A range
    // of 0 writes nothing.
    for (int i = 0; i < 8 * range; ++i) {
        const ColumnSpan* const span = Below({point.x + x * Size, point.y, point.z + z * Size}, ~0);
        out[i] = span ? *span : ColumnSpan{};
        // Turns the corner when the next step would leave the square. For a range of 1 the way is
        // (-1, 0), (-1, -1), (0, -1), (1, -1), (1, 0), (1, 1), (0, 1), (-1, 1).
        if (std::max(std::abs(x + Sides[side][0]), std::abs(z + Sides[side][1])) > range) side = (side + 1) % 4;
        x += Sides[side][0];
        z += Sides[side][1];
    }
}

VoxelPoint VoxelScene::OutOfWall(VoxelPoint point) const
{
    VoxelPoint best = point;
    // A square of distance: a place must be less than one column away.
    int nearest = Size * Size;
    for (int i = 0; i < 9; ++i) {
        // The offsets go 0, 1, -1, so the point's own column is first. If that is free its
        // distance of 0 can't be beaten, and the point stays as it is.
        const int x = (ColumnOf(point.x) + (i + 1) % 3 - 1) * Size, z = (ColumnOf(point.z) + (i / 3 + 1) % 3 - 1) * Size;
        // The place in that column nearest to the point: from x = 105, column 1 offers 99, at a
        // squared distance of 36.
        const VoxelPoint place{std::clamp(point.x, x, x + Size - 1), point.y, std::clamp(point.z, z, z + Size - 1)};
        const int dx = place.x - point.x, dz = place.z - point.z, distance = dx * dx + dz * dz;
        const ColumnSpan* const floor = Below(place, VoxelLayers::Solid);
        const bool isFree = floor ? floor->maxLayer <= point.y + ClimbHeight : i == 0;  // who has no floor swims
        if (!isFree || distance >= nearest) continue;
        nearest = distance;
        best = place;
    }
    // Still the point itself when none of the nine columns is free.
    return best;
}

std::optional<VoxelPoint> VoxelScene::FindRoom(VoxelPoint centre, int below, int above, bool ignoreWater) const
{
    constexpr int MostColumns = 20;
    const int layers = ignoreWater ? VoxelLayers::Solid : VoxelLayers::Solid | VoxelLayers::Water;
    const int centreX = ColumnOf(centre.x), centreZ = ColumnOf(centre.z);
    // In its own column the place keeps its exact x and z; farther out it moves to the middle of a
    // column.
    if (const auto y = FreeHeight(Column(centreX, centreZ), centre.y, below, above, layers))
        return VoxelPoint{centre.x, *y, centre.z};

    for (int ring = 1; ring <= MostColumns; ++ring) {
        std::optional<VoxelPoint> best;
        for (int z = -ring; z <= ring; ++z) {
            // The first and last row of a ring are walked whole, the others only at their two
            // ends, so no column of an inner ring is tried again.
            for (int x = -ring; x <= ring; x += std::abs(z) == ring ? 1 : 2 * ring) {
                const auto y = FreeHeight(Column(centreX + x, centreZ + z), centre.y, below, above, layers);
                // Within a ring the height nearest to the centre's wins, and the first found on a
                // tie.
                if (!y || (best && std::abs(best->y - centre.y) <= std::abs(*y - centre.y))) continue;
                best = {(centreX + x) * Size + Size / 2, *y, (centreZ + z) * Size + Size / 2};
            }
        }
        // A nearer ring goes before a better height: farther ones aren't looked at once something
        // is found.
        if (best) return best;
    }
    return {};
}

VoxelTrace VoxelScene::Raycast(VoxelPoint from, VoxelPoint to, int layers) const
{
    const Line line(from, to);
    VoxelTrace trace{true, to, to};
    AlongColumns(from, to, columnsX, columnsZ, [&](const Stretch& stretch) {
        // A run is hit from above, from below or from the side, depending on where the line is
        // when it enters and leaves the column. A line that runs level along a top surface hits
        // nothing, as the top no longer counts as inside.
        const double in = line.Height(stretch.enter), out = line.Height(stretch.leave);
        double first = Axis::Never;
        for (const ColumnSpan& span : Column(stretch.x, stretch.z)) {
            if (!span.IsOn(layers)) continue;
            double at;
            VoxelPoint normal, last, point;
            if (in >= span.maxLayer && out < span.maxLayer) {
                // The heights at both ends differ in this branch, so `dy` isn't 0. Going from 300
                // down to 100, a top at 150 is met at 0.75.
                at = (span.maxLayer - from.y) / line.dy;
                last = point = PointIn(stretch.x, stretch.z, line, at);
                normal = SlopeAt(stretch.x, stretch.z, span.maxLayer);
            } else if (in < span.minLayer && out >= span.minLayer) {
                at = (span.minLayer - from.y) / line.dy;
                last = point = PointIn(stretch.x, stretch.z, line, at);
                // The last free point stays one below the underside, while `point` lies on it.
                last.y = span.minLayer - 1;
                normal.y = -1;
            } else if (in >= span.minLayer && in < span.maxLayer) {
                at = stretch.enter;
                // The last free point is in the column it came from. At the very start both steps
                // are 0: a line that begins inside a run is stopped at once, with a normal of 0.
                last = PointIn(stretch.x - stretch.stepX, stretch.z - stretch.stepZ, line, at);
                point = last;
                // The border that was crossed: towards +x it is the low side of the column,
                // towards -x the high side. Entering column 3 from column 2 gives 150, with `last`
                // at 149.
                if (stretch.stepX) point.x = (stretch.x + (stretch.stepX < 0)) * Size;
                if (stretch.stepZ) point.z = (stretch.z + (stretch.stepZ < 0)) * Size;
                normal = {-stretch.stepX, 0, -stretch.stepZ};
            } else {
                continue;
            }
            // One column may have several runs in the way; the one met first along the line
            // counts.
            if (at >= first) continue;
            first = at;
            trace = {false, last, point, normal, span};
        }
        // Columns are visited in order along the line, so no later one can hold an earlier hit.
        return trace.free;
    });
    return trace;
}

VoxelPoint VoxelScene::SlopeAt(int x, int z, int top) const
{
    // Columns are steps; the heights beside them tell how the surface leans. An edge does not count.
    const auto beside = [&](int dx, int dz) {
        const int y = top + ClimbHeight;
        const ColumnSpan* const span = Below({(x + dx) * Size, y, (z + dz) * Size});
        // A neighbour that is missing, or more than a climb away, counts as level with this
        // column, so a cliff doesn't tilt the normal.
        return span && std::abs(span->maxLayer - top) <= ClimbHeight ? span->maxLayer : top;
    };
    // Height differences across two columns, against their width of 2 * Size: with 30 on the left
    // and 70 on the right x is -40, which leans away from the rise.
    return {beside(-1, 0) - beside(1, 0), 2 * Size, beside(0, -1) - beside(0, 1)};
}

VoxelTrace VoxelScene::Walk(VoxelPoint from, int toX, int toZ, int climb, int height, int layers) const
{
    // Whoever stays within one column isn't moved out of a wall.
    if (ColumnAt(from).data() != ColumnAt({toX, 0, toZ}).data()) from = OutOfWall(from);
    const ColumnSpan* const ground = Below(from, layers & VoxelLayers::Standing);
    // Without ground below, the walker counts as being in the air.
    const int above = ground ? from.y - ground->maxLayer : climb + 1;
    const int lowest = above > climb ? from.y : 0;  // a walker in the air stays there
    // Within a climb above or below the ground he is put onto it: at 130 over ground at 100 he
    // walks at 100. At 200 he is in the air and keeps 200 as his lowest height.
    int y = std::abs(above) <= climb ? ground->maxLayer : from.y;

    const VoxelPoint to{toX, from.y, toZ};
    const Line line(from, to);
    VoxelTrace trace{true, from, from};
    AlongColumns(from, to, columnsX, columnsZ, [&](const Stretch& stretch) {
        // The first stretch crosses no border and isn't tested, so one can walk out of a column
        // that would block.
        if (stretch.stepX || stretch.stepZ) {
            // Finds the highest run that begins within reach of a climb. If its top is higher than
            // that, it is a wall; else it is the new floor, and the next climb is measured from
            // there.
            const ColumnSpan* const floor = Below({stretch.x * Size, y + climb, stretch.z * Size}, layers);
            const ColumnSpan* obstacle = floor && floor->maxLayer > y + climb ? floor : nullptr;
            if (floor && !obstacle) {
                y = std::max<int>(floor->maxLayer, lowest);
                for (const ColumnSpan& span : Column(stretch.x, stretch.z)) {
                    // Something solid that begins between the feet and the head blocks the way,
                    // such as a low ceiling. Water overhead doesn't.
                    const bool isInTheWay = span.minLayer >= y && span.minLayer < y + height;
                    if (isInTheWay && span.IsOn(layers & VoxelLayers::Solid)) obstacle = &span;
                }
            }
            // A column without any floor stops him like a wall does, but leaves `span` empty.
            // `last` stays at the end of the stretch before.
            if (!floor || obstacle) {
                trace.free = false;
                trace.normal = {-stretch.stepX, 0, -stretch.stepZ};
                if (obstacle) trace.span = *obstacle;
                return false;
            }
        }
        trace.last = PointIn(stretch.x, stretch.z, line, stretch.leave);
        trace.last.y = y;
        return true;
    });
    if (trace.free) trace.last = {toX, y, toZ};
    trace.point = trace.last;
    return trace;
}

VoxelTrace VoxelScene::Fly(VoxelPoint from, VoxelPoint to, int layers) const
{
    constexpr int Wading = 10;                                // who stands on the water takes off from its surface
    const ColumnSpan* const water = WaterNear(from, Wading);  // or his feet have sunk into its bed
    // With the surface at 500, a start at 495 can still be stopped by the water, while one at 480
    // is in it, and water is ignored from here on.
    if (water && (water->maxLayer - from.y > Wading || from.y < water->minLayer)) layers &= ~VoxelLayers::Water;
    // Feet may have sunk a little into the ground, or be in a wall that stands on it.
    VoxelPoint start = from;
    int lift = 0;
    if (const ColumnSpan* const ground = Below(start, layers); ground && std::abs(ground->maxLayer - start.y) <= ClimbHeight) {
        // A column is as high as its middle: those of a slope stand out of it, by half of what each rises. He flies over them.
        constexpr int Rounding = 3;
        const VoxelPoint slope = SlopeAt(ColumnOf(start.x), ColumnOf(start.z), ground->maxLayer);
        const int riseOfTwo = std::abs(slope.x) + std::abs(slope.z);
        // The rise is measured over two columns, so a quarter of it is half a step: 80 over two
        // gives a lift of 20 + 3.
        if (riseOfTwo > 0) lift = riseOfTwo / 4 + Rounding;
        start.y = std::max<int>(start.y + lift, ground->maxLayer);
    }
    if (const ColumnSpan* const wall = Holding(start, layers); wall && wall->maxLayer - start.y > ClimbHeight)
        start = OutOfWall(start);
    // The end moves as far as the start did, so the flight keeps its direction and length. The sum
    // is made in double, where it can't overflow.
    const auto end = [&](int32_t VoxelPoint::* axis) { return Mathx::ToInt(double(to.*axis) + start.*axis - from.*axis); };
    VoxelTrace trace = Raycast(start, {end(&VoxelPoint::x), end(&VoxelPoint::y), end(&VoxelPoint::z)}, layers);
    // A hit on a top surface has an upward normal, and its height is real. Otherwise only the lift
    // is taken off again, and only from `last`.
    if (trace.normal.y <= 0) trace.last.y -= lift;  // else he has come down onto something
    return trace;
}

VoxelTrace VoxelScene::Dive(VoxelPoint from, VoxelPoint to) const
{
    // Solid things are dealt with first; the water can then only shorten this way.
    VoxelTrace trace = Fly(from, to, VoxelLayers::Solid);
    const ColumnSpan* water = WaterNear(from, ClimbHeight);
    if (!water || from.y > water->maxLayer) return trace;
    from.y = std::max<int>(from.y, water->minLayer);  // his feet may have sunk into the bed

    const Line line(from, trace.last);
    AlongColumns(from, trace.last, columnsX, columnsZ, [&](const Stretch& stretch) {
        const double in = line.Height(stretch.enter), out = line.Height(stretch.leave);
        const ColumnSpan* const here = Below({stretch.x * Size, Mathx::ToInt(in), stretch.z * Size}, VoxelLayers::Water);
        // The whole stretch is under the surface. The run is remembered for the case that the next
        // column has none.
        if (here && std::max(in, out) <= here->maxLayer) {
            water = here;
            return true;
        }
        // It comes up through the surface, or out at the side.
        const bool isUp = here && in <= here->maxLayer;
        // Only a rising line gets through the surface, so `dy` is above 0 here: from 100 to 300
        // with the surface at 200 it ends at 0.5.
        const double at = isUp ? (here->maxLayer - from.y) / line.dy : stretch.enter;
        const VoxelPoint last = isUp ? PointIn(stretch.x, stretch.z, line, at)
                                     : PointIn(stretch.x - stretch.stepX, stretch.z - stretch.stepZ, line, at);
        // Replaces the solid hit, which lay beyond this place. The surface acts as a lid, with a
        // normal that points down.
        trace = {false, last, last, {0, -1, 0}, isUp ? *here : *water};
        return false;
    });
    return trace;
}

}
