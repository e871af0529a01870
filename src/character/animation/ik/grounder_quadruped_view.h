#pragma once

#include "entities/names.h"
#include "host/object/object.h"

namespace Draxen::Game
{

/// Keeps the feet of a mount on the ground.
class GrounderQuadrupedView : public Shared
{
public:
    // TODO(character/animation): ground the feet, and count the grounders
    void CommonUpdate() {}
    void CommonLateUpdate() {}
    static bool IsOverSettingNum() { return false; }
    void Initiate(Transform* mountRoot, ModelView* modelView, bool isHighQuality, int modelId) {}
    void DestroyView() {}  // it can be initiated again
};

}
