/*
 * Moves an actor through the voxel scene, one logic frame at a time, and tells the client about it
 * through a shared block. Step() spends the frame's distance on the points of a walk or a steered
 * way, then on a held heading, while falls are handled before that. What happens is noted as the
 * strongest change since the last frame, and PublishFrame() writes it to the block and clears it,
 * so it has to follow Step() in each frame.
 */
#include "host/logic/actor.h"

#include "host/logic/client_world.h"

namespace host
{

namespace
{

constexpr float DegreesPerDirection = 360.0f / 256;

VoxelPoint Voxel(Vector3 place)
{
    return {Mathx::ToInt(place.x), Mathx::ToInt(place.y), Mathx::ToInt(place.z)};
}

// Direction 0 looks along z and 64 along x. Against x the angle is -90 degrees, thus -64, which
// the mask turns into 192.
int DirectionOf(Vector3 way)
{
    const float degrees = std::atan2(way.x, way.z) * Mathx::RadiansToDegrees;
    return Mathx::RoundToInt(degrees / DegreesPerDirection) & 255;
}

}

void Actor::Place(Vector3 place, int direction)
{
    if (Vector3::Distance(place, position) > 1) fallSpeed = 0;  // who only turns falls on
    position = place;
    dir = direction & 255;
    points.clear();
    headingFrames = 0;
    // Each way of moving is one above its way of standing, so one less stops him without taking
    // him out of the air or the water.
    if (doing == DoingRun || doing == DoingFly || doing == DoingSwim) SetDoing(doing - 1);
    change = Change::Placed;
    Publish();  // a client that enters a scene reads it before the next frame
}

void Actor::Follow(Vector3 place, int direction)
{
    if (change == Change::Placed) return;  // the client has yet to take it over
    position = place;
    dir = direction & 255;
    // Any speed above 0 makes the next Step() settle him on the ground. No change is noted here,
    // so the client is not told to move what it has just moved itself.
    if (IsOnGround()) fallSpeed = 1;  // once the client lets go of it
    PublishPlace();
}

void Actor::SetDoing(uint8_t what)
{
    const bool wasOnGround = IsOnGround();
    lastDoing = std::exchange(doing, what);
    // Coming down to walking starts a fall that ends on the ground; taking off or diving in ends
    // one.
    if (wasOnGround != IsOnGround()) fallSpeed = wasOnGround ? 0 : 1;
    // The larger value wins, so a placing not yet published is not weakened to a mere move.
    change = std::max(change, Change::Moved);
}

void Actor::Walk(std::vector<Vector3> to)
{
    points = std::move(to);
    isWalk = true;
    facing = -1;
    share = 1;
}

// There is one point at a time, and each call replaces the last, even a walk. With `isWalk` false
// he slips along obstacles and no arrival is reported.
void Actor::Steer(Vector3 point, int facingDirection, float speedShare)
{
    points = {point};
    isWalk = false;
    facing = facingDirection;
    share = speedShare;
}

void Actor::HoldHeading(int direction, int frames)
{
    heading = direction & 255;
    headingFrames = frames;
    // Letting go also drops the point he was steered to, but not a walk of the scripts.
    if (frames <= 0) DropSteps();
}

void Actor::Face(int direction)
{
    dir = direction & 255;
    change = std::max(change, Change::Moved);
}

void Actor::DropSteps()
{
    if (!isWalk) points.clear();
}

Actor::Arrival Actor::Step(const VoxelScene* scene)
{
    const int dirBefore = dir;
    Arrival arrival = Arrival::None;
    if (points.empty()) share = 1;  // it counted on the way to its own point only
    // The distance for this frame, in voxel units: at speed 500 and a share of 0.5 he covers 250
    // in a second.
    float left = speed * share / ClientWorld::FramesPerSecond;
    const bool setsOut = !points.empty() || headingFrames > 0;  // who rests may be hidden in the ground
    // Someone just placed does not fall before the client has been told of the place.
    if (scene && change != Change::Placed && (fallSpeed > 0 || (setsOut && IsBuried(*scene)))) Drop(*scene);

    const Vector3 before = position;
    size_t passed = 0;
    while (left > 0 && passed < points.size()) {
        Vector3 way = points[passed] - position;
        // On the ground the height follows from the terrain, so a point above or below it counts
        // as reached once x and z agree.
        if (IsOnGround()) way.y = 0;
        const float distance = way.Length();
        const float step = std::min(distance, left);
        if (facing >= 0 && distance > 0) dir = facing;
        // A steered flyer whose point lies 100 higher turns only if it is more than 10 aside; up
        // to a height of 30 the limit stays 3.
        const float aside = isWalk ? 1 : std::max(3.0f, std::abs(way.y) / 10);  // the client shows him a little beside his place
        if (facing < 0 && way.XZ().Length() > aside) dir = DirectionOf(way);    // straight up he looks where he did
        // He may already be at the point. Then nothing is divided by 0, and the point counts as
        // passed at no cost.
        const Vector3 by = way * (distance > 0 ? step / distance : 0);
        // A walk ends at the first obstacle, while a steered actor gives up only when slipping
        // gains nothing either. In both cases the remaining points and the rest of the frame are
        // lost.
        if (distance > 0 && !(isWalk ? Move(scene, by) : Slip(scene, by, way))) {
            passed = points.size();
            left = 0;
            arrival = Arrival::Blocked;
        } else if (step == distance && ++passed == points.size()) {
            arrival = Arrival::Reached;
        }
        left -= step;
    }
    points.erase(points.begin(), points.begin() + passed);
    if (!isWalk) arrival = Arrival::None;  // whoever is steered goes on from point to point
    // Frames are counted down even while points use up the distance; the heading gets just what
    // they leave over.
    if (headingFrames > 0) {
        --headingFrames;
        if (left > 0) {
            const float radians = heading * DegreesPerDirection * Mathx::DegreesToRadians;
            dir = heading;
            const Vector3 by = Vector3{std::sin(radians), 0, std::cos(radians)} * left;
            Slip(scene, by, by);
        }
    }

    // `before` was taken after the fall, so someone who merely drops does not appear to run.
    const bool hasMoved = std::memcmp(&before, &position, sizeof before) != 0;
    if (doing >= DoingStand && doing <= DoingSwim) {
        // (doing - 1) | 1 gives the standing form of either: 1 and 2 become 1, 3 and 4 become 3, 5
        // and 6 become 5. Moving adds 1, except in the frame in which a walk ends.
        const uint8_t now = ((doing - 1) | 1) + (hasMoved && arrival == Arrival::None ? 1 : 0);
        if (now != doing) SetDoing(now);
    }
    if (hasMoved || dir != dirBefore) change = std::max(change, Change::Moved);
    if (scene && change != Change::None) {
        const ColumnSpan* const ground = scene->Below(Voxel(position));
        onWater = IsOnGround() && fallSpeed == 0 && ground && ground->IsOn(VoxelLayers::Water);
    }
    return arrival;
}

void Actor::Attach(ActorBlock* to)
{
    block = to;
    *block = {};
    change = Change::Placed;
    PublishFrame();  // the client places him as it sets him up, and goes its own ways from there
}

void Actor::PublishFrame()
{
    // The flags last for one frame: without a new change they go back to 0, while the place stays
    // readable.
    if (change != Change::None)
        Publish();
    else if (block)
        block->set_pos_flag = block->force_pos = block->doing_skill_flag = 0;  // the client only reads
    change = Change::None;
}

void Actor::PublishPlace()
{
    if (!block) return;
    const VoxelPoint place = Voxel(position);
    // The client gets no negative place, though `position` itself may hold one.
    block->x = std::max(place.x, 0);
    block->y = std::max(place.y, 0);
    block->z = std::max(place.z, 0);
    block->dir = static_cast<uint8_t>(dir);
}

void Actor::Publish()
{
    if (!block) return;
    PublishPlace();
    const VoxelPoint goal = Voxel(points.empty() ? position : points.back());
    block->dst_x = goal.x;
    block->dst_y = goal.y;
    block->dst_z = goal.z;
    block->doing_type = doing;
    block->last_doing_type = lastDoing;
    block->stand_on_water = onWater;
    block->doing_skill_flag = doing == DoingSkill;
    block->set_pos_flag = static_cast<uint8_t>(change);
    block->force_pos = change == Change::Placed ? 2 : 0;
}

// First the straight way, then what is left of its length along x and along z. If 4 of 10 units
// were covered before the wall, up to 6 remain for the first axis, but never beyond the goal on
// that axis.
bool Actor::Slip(const VoxelScene* scene, Vector3 by, Vector3 way)
{
    const Vector3 before = position, goal = before + way;
    if (Move(scene, by)) return true;
    for (const auto axis : {&Vector3::x, &Vector3::z}) {
        Vector3 gone = position - before;
        if (IsOnGround()) gone.y = 0;  // height costs nothing
        const float left = std::max(0.0f, by.Length() - gone.Length());
        Vector3 along;
        along.*axis = Mathx::Clamp(goal.*axis - position.*axis, -left, left);
        Move(scene, along);
    }
    if (!IsOnGround()) Move(scene, {0, before.y + by.y - position.y, 0});  // no faster than in the open
    return position != before;
}

bool Actor::StandsOnGround(const VoxelScene& scene) const
{
    const ColumnSpan* const ground = IsOnGround() ? scene.Below(place()) : nullptr;
    return ground && std::abs(position.y - ground->maxLayer) <= VoxelScene::ClimbHeight;
}

// Only the lowest span of the column counts, and only where he is not inside a wall, since Move()
// leads him out of those sideways.
bool Actor::IsBuried(const VoxelScene& scene) const
{
    const ColumnSpan* const ground = scene.Holding(place(), VoxelLayers::Ground);
    return ground && ground->maxLayer - position.y > VoxelScene::ClimbHeight && ground == scene.ColumnAt(place()).data() &&
           scene.OutOfWall(place()) == place();
}

void Actor::Drop(const VoxelScene& scene)
{
    constexpr float Gravity = 980, Interval = 1.0f / ClientWorld::FramesPerSecond;
    const VoxelPoint foot = scene.OutOfWall(place());
    const ColumnSpan* const ground = scene.Below(foot);
    // Negative when the ground lies above him. The smaller value below is then this height, which
    // lifts him to the surface at once and ends the fall. Without ground it is 0 and the fall ends
    // where he is.
    const float height = ground ? position.y - scene.SurfaceAt({foot.x, ground->maxLayer, foot.z}) : 0;
    fallSpeed += Gravity * Interval;
    position.y -= std::min(height, fallSpeed * Interval);
    if (height != 0) change = std::max(change, Change::Moved);
    if (height <= fallSpeed * Interval) fallSpeed = 0;
}

bool Actor::Move(const VoxelScene* scene, Vector3 by)
{
    const Vector3 to = position + by;
    if (!scene) {
        position = to;
        return true;
    }
    VoxelPoint from = scene->OutOfWall(place());
    // Inside a wall the wanted direction is ignored: he moves towards the free place by the length
    // of the step, and that counts as free.
    if (from != place()) {
        position = Vector3::MoveTowards(position, {float(from.x), position.y, float(from.z)}, by.Length());
        return true;
    }
    if (IsOnGround()) {
        const ColumnSpan* const ground = scene->Below(from);
        // placed a little too high, or under water
        if (ground && (ground->maxLayer < from.y ? fallSpeed == 0 : ground->IsOn(VoxelLayers::Water))) from.y = ground->maxLayer;
        const VoxelTrace trace = scene->Walk(from, Voxel(to).x, Voxel(to).z);
        position.x = trace.free ? to.x : float(trace.last.x);
        position.z = trace.free ? to.z : float(trace.last.z);
        // A longer step allows a deeper descent, so slopes are walked down. Past that he keeps his
        // height, and Drop() takes over in the next Step().
        if (position.y - trace.last.y > VoxelScene::ClimbHeight + by.Length())
            Fall();  // off a ledge
        else
            position.y = static_cast<float>(scene->SurfaceAt(trace.last));
        return trace.free;
    }
    // Beyond the end of the ground he could never land.
    const VoxelPoint corner = scene->farCorner();
    const Vector3 end{Mathx::Clamp(to.x, 0, float(corner.x - 1)), to.y, Mathx::Clamp(to.z, 0, float(corner.z - 1))};
    const bool flies = doing == DoingFly || doing == DoingFlyStand;
    const VoxelTrace trace = flies ? scene->Fly(from, Voxel(end)) : scene->Dive(from, Voxel(end));
    position = trace.free ? end : Vector3{float(trace.last.x), float(trace.last.y), float(trace.last.z)};
    // A step cut off at the edge of the scene counts as blocked, even if nothing was in the way.
    return trace.free && end == to;
}

}
