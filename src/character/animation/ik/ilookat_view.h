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
    // TODO(character/animation): leave these to the two kinds of view
    virtual void Initialize(Transform* modelRoot, Game::ModelView* modelView, std::string_view dataName) {}
    virtual bool enabled() const { return false; }
    virtual void EnableLookat() {}
    virtual void DisableLookat(float time) {}
    virtual void SetLookAtTarget(Transform* target, float blendSpeed) {}
    virtual void SetLookAtCamera(Transform* camera) {}
    virtual void CommonUpdate() {}
    virtual void CommonLateUpdate() {}
    virtual void OnDestroyView() {}
    virtual void SetZhayanAnimation(std::string_view name, float crossFadeTime) {}

    bool lookCamera = false;
    bool forbid = false;
    Event<bool> onLookAtStateChanged;  // true when it starts to look
};

}
