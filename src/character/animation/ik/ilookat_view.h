#pragma once

#include "entities/names.h"
#include "host/object/event.h"
#include "host/object/object.h"

namespace Draxen::IK
{

/// What a model asks of the view that turns its head.
class ILookatView : public Shared
{
public:
    virtual void Initialize(Transform* modelRoot, Game::ModelView* modelView, std::string_view dataName) = 0;
    virtual bool enabled() const = 0;  // the model updates the view only meanwhile
    virtual void EnableLookat() = 0;
    virtual void DisableLookat(float time) = 0;
    virtual void SetLookAtTarget(Transform* target, float blendSpeed) = 0;
    virtual void SetLookAtCamera(Transform* camera) = 0;
    virtual void CommonUpdate() = 0;      // before the animation
    virtual void CommonLateUpdate() = 0;  // after it
    virtual void PutBack() {}             // the head, for an animation between two frames
    virtual void OnDestroyView() = 0;
    virtual void OnAnimationClipChangeCallBack() {}
    virtual void SetZhayanAnimation(std::string_view name, float crossFadeTime) {}  // the facial clip of a blink

    bool lookCamera = false;
    bool forbid = false;
    Event<bool> onLookAtStateChanged;  // true when it starts to look
};

}
