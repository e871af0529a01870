#pragma once

#include "camera/names.h"
#include "host/maths/values.h"

#include <string>

namespace Draxen::Game
{

/// A camera's pose, which of its components it drives, and how strongly. It starts all zero, rotation included.
struct CameraState {
    enum ControlState : int { Position = 1, Rotation = 2, Fov = 4, All = 7 };

    Vector3 position;
    Quaternion rotation{0, 0, 0, 0};
    float fov = 0;     // vertical degrees
    int control = 0;   // `ControlState` bits; whoever shows the state takes the other components from elsewhere
    float weight = 0;  // at 0 or less the state counts as absent

    static const CameraState Default;  // drives everything at weight 1; mind its field of view of 0

    bool controlPosition() const { return control & Position; }
    bool controlRotation() const { return control & Rotation; }
    bool controlFov() const { return control & Fov; }
    void SetControlPosition(bool on) { SetControl(Position, on); }
    void SetControlRotation(bool on) { SetControl(Rotation, on); }
    void SetControlFov(bool on) { SetControl(Fov, on); }
    void Control(bool position, bool rotation, bool fov);

    /// Leaves `control` and `weight` as they are.
    void SetPose(Vector3 position, const Quaternion& rotation, float fov);

    Vector3 forward() const { return rotation * Vector3::Forward; }
    Vector3 eulerAngles() const { return rotation.EulerAngles(); }

    void Add(const CameraState& state);  // by its weight; a sum starts from the all-zero state
    CameraState GetActualState() const;  // a sum brought to weight 1
    void Copy(const CameraState& copy) { *this = copy; }
    static Quaternion MultRotation(const Quaternion& rotation, float weight);

    // The weight takes no part in these three.
    friend bool operator==(const CameraState& a, const CameraState& b);  // allows for rounding
    bool Equals(const CameraState& other) const;                         // exact
    int GetHashCode() const;

    friend CameraState operator+(CameraState a, const CameraState& b) { return a.Add(b), a; }
    std::string ToString() const;

private:
    void SetControl(ControlState bit, bool on) { control = on ? control | bit : control & ~bit; }
};

inline constexpr CameraState CameraState::Default{.rotation = Quaternion::Identity, .control = All, .weight = 1};

/// How a camera projects.
struct CameraLens {
    float fov = 0;     // vertical degrees
    float aspect = 0;  // width over height
    float near = 0, far = 0;

    static const CameraLens zero;
};

inline constexpr CameraLens CameraLens::zero{};

}
