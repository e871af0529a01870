/*
 * Sums weighted camera states and compares, hashes and prints them. `Add` scales each component
 * that the added state drives and collects its control bits and weight, and `GetActualState`
 * returns a state of weight 1 from the sum. `Equals` and `GetHashCode` must agree on what counts
 * as the same state.
 */
#include "camera/virtual/camera_state.h"

#include "core/text.h"

#include <functional>

namespace Draxen::Game
{

void CameraState::Control(bool position, bool rotation, bool fov)
{
    SetControlPosition(position);
    SetControlRotation(rotation);
    SetControlFov(fov);
}

void CameraState::SetPose(Vector3 position, const Quaternion& rotation, float fov)
{
    this->position = position;
    this->rotation = rotation;
    this->fov = fov;
}

void CameraState::Add(const CameraState& state)
{
    // An absent state leaves no trace, not even its control bits.
    if (state.weight <= 0) return;
    control |= state.control & All;
    if (state.controlPosition()) position += state.position * state.weight;
    if (state.controlRotation()) {
        const Quaternion turn = MultRotation(state.rotation, state.weight);
        // The sum starts with an all-zero quaternion, and a product with it would stay zero, so
        // the first turn is taken as it is. Later ones are multiplied on the left, which makes the
        // order of adding matter.
        const bool isZero = rotation.x == 0 && rotation.y == 0 && rotation.z == 0 && rotation.w == 0;
        rotation = isZero ? turn : turn * rotation;
    }
    if (state.controlFov()) fov += state.weight * state.fov;
    weight += state.weight;
}

Quaternion CameraState::MultRotation(const Quaternion& rotation, float weight)
{
    if (weight == 1) return rotation;
    float degrees = 0;
    Vector3 axis;
    rotation.ToAngleAxis(degrees, axis);
    // Scales the angle about an unchanged axis: a turn of 90 degrees at weight 0.5 becomes one of
    // 45.
    return Quaternion::AngleAxis(degrees * weight, axis);
}

CameraState CameraState::GetActualState() const
{
    if (weight == 1) return *this;
    // Answers before the division by the weight below. The result has a valid rotation in place of
    // the all-zero one and keeps the control bits.
    if (weight == 0) return {Vector3::Zero, Quaternion::Identity, 0, control, 1};
    const float factor = weight < 1 ? 1 / weight : weight;
    return {position * factor, MultRotation(rotation, factor), fov * factor, control, 1};
}

bool operator==(const CameraState& a, const CameraState& b)
{
    return a.control == b.control && a.position == b.position && a.rotation == b.rotation && a.fov == b.fov;
}

bool CameraState::Equals(const CameraState& other) const
{
    // NaN equals NaN here, for the rotation only; a NaN in the position or field of view makes a
    // state unequal even to itself.
    const auto same = [](float a, float b) { return a == b || (std::isnan(a) && std::isnan(b)); };
    return control == other.control && fov == other.fov && position.x == other.position.x && position.y == other.position.y &&
           position.z == other.position.z && same(rotation.x, other.rotation.x) && same(rotation.y, other.rotation.y) &&
           same(rotation.z, other.rotation.z) && same(rotation.w, other.rotation.w);
}

int CameraState::GetHashCode() const
{
    auto hash = static_cast<size_t>(control);
    for (const float part : {position.x, position.y, position.z, rotation.x, rotation.y, rotation.z, rotation.w, fov})
        hash = hash * 31 + (std::isnan(part) ? 0 : std::hash<float>()(part));
    return static_cast<int>(hash);
}

std::string CameraState::ToString() const
{
    const std::string turn = Format("({0:F5}, {1:F5}, {2:F5}, {3:F5})", rotation.x, rotation.y, rotation.z, rotation.w);
    return Format("{0}-{1}-{2:F2}-{3:F2}-{4}", position, turn, fov, weight, control);
}

}
