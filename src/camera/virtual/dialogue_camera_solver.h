#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/object.h"

namespace Draxen::Tools
{

/// Frames a conversation over the shoulder of the front speaker. The result is the pose of a scene object of its own.
class DialogueCameraSolver : public Shared
{
public:
    enum class Direction : int { left, right };  // the side that the camera swings to
    enum class LookAtBone : int { foot, spine, waist, chest, neck, head };

    Direction direction = Direction::left;
    Vector3 ftPosition{0, 1.5f, 0}, btPosition{1, 1.5f, 0};  // the front and the back speaker
    float ftLookOffset = 0, btLookOffset = 0;                // heights above those
    bool forceHorizon = false;                               // the front speaker counts as standing at the other's height
    float frontTargetPos = 0.25f, backTargetPos = 0.33f;     // across the screen, from 0 to 1
    float yawAngle = 20;
    float aspect = 0;  // must be set
    float fov = 30;
    float dolly = 0, pan = 0;  // added to the distance and to the swing

    Ref<Transform> Calculate();  // null while the speakers stand on one spot
    void TraceCamera(float dolly, float pan, float boom) { this->dolly = dolly, this->pan = pan; }
    bool Valid() const { return calcTarget && !PositionXZEquals(ftPosition, btPosition); }
    static bool PositionXZEquals(Vector3 a, Vector3 b) { return (a.XZ() - b.XZ()).SquaredLength() < 0.01f; }
    void Dispose();

    // The steps of `Calculate`.
    void CalcConstance();
    void CalcClassicCameraPos();  // keeps its last results where the screen places allow no framing
    void ApplyCamera();

    static void Describe(TypeBuilder<DialogueCameraSolver>& t);

private:
    Ref<Transform> calcTarget;
    Vector3 ftLookPosition, btLookPosition;
    float cAngle = 0;          // the whole swing, in degrees
    double tDis = 0;           // between the speakers
    double focusInterval = 0;  // where the camera looks: 0 at the back speaker, 1 at the front one
    double cInterval = 0;      // its distance from there
};

}
