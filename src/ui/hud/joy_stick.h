#pragma once

#include "app/base_manager.h"

namespace Draxen::GUIs
{

/// The movement stick on the screen.
class JoyStick : public DZ::Core::DZBehaviour
{
public:
    virtual void OnActionRelease() {}  // lets go and comes to rest

    static void Describe(TypeBuilder<JoyStick>& t);
};

/// Lies over the stick in the tutorial.
class GuideJoystick : public DZ::Core::DZBehaviour
{
public:
    void SetJoystick(JoyStick* stick) { joystick = stick; }

    static void Describe(TypeBuilder<GuideJoystick>& t);

private:
    Ref<JoyStick> joystick;
};

}
