#pragma once

#include "core/names.h"
#include "host/maths/vectors.h"
#include "host/object/object.h"

namespace Draxen::Home
{

/// The room that a piece of furniture takes: a rectangle on the ground, which may be turned, and a range of heights.
/// The second part of its vectors is the world's z.
class OBB : public Shared
{
public:
    /// (x, z) is the corner with the smallest x and the largest z.
    OBB(float x, float z, float width, float length, float minY, float maxY) { UpdateOBB(x, z, width, length, minY, maxY); }
    void UpdateOBB(float x, float z, float width, float length, float minY, float maxY);  // also turns it back

    OBB& setRotation(float radians);  // about its centre
    OBB& setXZ(float x, float z);     // the corner as it would lie unturned
    float getRotation() const { return rotation; }
    float getWidth() const { return 2 * halfWidth; }
    float getLength() const { return 2 * halfLength; }

    bool isCollision(const OBB& other) const;            // sides that only touch don't collide
    bool checkCollisionOnAxisY(const OBB& other) const;  // heights that only touch do
    float getProjectionRadius(Vector2 axis) const { return dot(axis, axisX) * halfWidth + dot(axis, axisZ) * halfLength; }
    static float dot(Vector2 axisA, Vector2 axisB) { return std::abs(Vector2::Dot(axisA, axisB)); }

    static void Describe(TypeBuilder<OBB>& t);

private:
    Vector2 centerPoint, axisX, axisZ;
    float halfWidth = 0, halfLength = 0;
    float rotation = 0;
    float minY = 0, maxY = 0;
};

}
