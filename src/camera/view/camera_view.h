#pragma once

#include "app/base_manager.h"
#include "camera/names.h"
#include "host/object/event.h"
#include "host/object/quaternion.h"

namespace Draxen::Game
{

/// Drives the world camera behind the main player.
class CameraView : public DZ::Core::DZBehaviour
{
public:
    Ref<Camera> targetCamera;
    Ref<Transform> lookAtTransform, lookAtHeadTransform, lookAtTopTransform, lookAtBottomTransform;
    Event<> OnEnterCloseShot, OnLeaveCloseShot;

    // TODO(camera/view): follow the player, and take the gestures
    void Init(Transform* cameraLookAt, Transform* positionAgent, float height) {}
    void CommonUpdate() {}
    void SetCameraShakeCurve(CameraSkillCurve* curve) {}
    void SetAreaRecommandDistance(float dist) {}
    void OnDragCameraStart() {}
    void OnDragCamera(Vector2 delta) {}
    void OnDragCameraEnd() {}
    void OnDragCameraPhotographYAxis(Vector2 delta) {}
    void OnDragCameraPhotographRightZAxis(Vector2 delta) {}
    void OnDragCameraPhotographLeftZAxis(Vector2 delta) {}
    void ScaleCamera(float delta) {}
    void SetCameraPosition(Vector3 angle, float distance) {}

    void DragCamera(Vector2 delta) {}  // TODO(camera/view): turn the view as by a drag over the screen

    // TODO(camera/view): keep the pitch below its limit, and turn with a moving world
    float maxPitch = 90;  // degrees
    bool movableWorldActive = false;
    Quaternion movableWorldRotation;
};

}
