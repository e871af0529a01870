#pragma once

#include "core/names.h"
#include "host/scene/component.h"

namespace Draxen::UnderWaterSpace
{

/// Says whether the view camera is under water. A scene that carries it begins above.
class UnderWaterSet : public Component
{
public:
    static inline bool isUnderWater = false;

    static void Describe(TypeBuilder<UnderWaterSet>& t);

protected:
    void Start() override;
};

}
