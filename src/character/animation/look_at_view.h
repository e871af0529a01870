#pragma once

#include "character/animation/ik/ilookat_view.h"

namespace Draxen::Game
{

class LookatEyeballView;

/// Turns a character's head to what it looks at.
class LookAtView : public IK::ILookatView
{
public:
    static void Clear() {}  // TODO(character/animation): forget the data that all views share

    Held<LookatEyeballView> lookatEyeballView;
};

}
