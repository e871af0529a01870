/*
 * Tests two turned boxes for overlap: on the ground by looking for an axis that separates them,
 * then by their ranges of height. Sizes are kept as halves, measured from the centre.
 */
#include "activities/home/obb.h"

#include "host/object/describe.h"

namespace Draxen::Home
{

void OBB::UpdateOBB(float x, float z, float width, float length, float minY, float maxY)
{
    setRotation(0);
    halfWidth = width * 0.5f;
    halfLength = length * 0.5f;
    // Needs the half sizes set above: x = 2, z = 5, width 4 and length 2 put the centre at (4, 4).
    setXZ(x, z);
    this->minY = minY;
    this->maxY = maxY;
}

OBB& OBB::setRotation(float radians)
{
    rotation = radians;
    axisX = {std::cos(radians), std::sin(radians)};
    axisZ = {-axisX.y, axisX.x};
    return *this;
}

OBB& OBB::setXZ(float x, float z)
{
    centerPoint = {x + halfWidth, z - halfLength};
    return *this;
}

static constexpr float TouchingDepth = 0.001f;  // laid edge to edge, boxes may overlap by rounding

bool OBB::isCollision(const OBB& other) const
{
    const Vector2 between = centerPoint - other.centerPoint;
    for (const Vector2 axis : {axisX, axisZ, other.axisX, other.axisZ}) {
        const float reach = getProjectionRadius(axis) + other.getProjectionRadius(axis);
        // Unturned boxes 2 wide with centres 2 apart reach 1 + 1, and 2 >= 1.999 parts them.
        if (dot(between, axis) >= reach - TouchingDepth) return false;
    }
    return checkCollisionOnAxisY(other);
}

bool OBB::checkCollisionOnAxisY(const OBB& other) const
{
    return minY <= other.maxY && maxY >= other.minY;
}

void OBB::Describe(TypeBuilder<OBB>& t)
{
    t.Name("Home.OBB").Base<Shared>();
    t.Constructor<float, float, float, float, float, float>();
    t.Method("UpdateOBB", &OBB::UpdateOBB);
    t.Method("isCollision", &OBB::isCollision);
}

static const Registered<OBB> registered;

}
