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

    using ILookatView::Initialize;
    void Initialize(Transform* skeletonRoot, std::string_view name) {}  // TODO(character/animation): bind it without a model view

    Held<LookatEyeballView> lookatEyeballView;
};

}
