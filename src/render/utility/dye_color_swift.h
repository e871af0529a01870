#pragma once

#include "entities/names.h"
#include "host/object/object.h"
#include "host/object/values.h"
#include "host/scene/component.h"

#include <vector>

namespace Draxen::GraphicUtility
{

/// Cycles the dye colours of some materials.
class DyeColorSwift : public Component
{
public:
    // TODO(render/utility): keep the node, and animate its property
    void SetDyeNode(int nodeIndex, int dyeArea, int lerpType, bool enable, float speed, std::vector<Color> colorList) {}

    std::vector<Ref<Material>> Mat;
    bool ColorSwiftEnable = false;
};

}
