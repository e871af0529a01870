#pragma once

#include "core/names.h"
#include "host/maths/vectors.h"
#include "host/scene/component.h"

namespace Draxen
{

class FlowmapComponent;

/// Leaves the trail in a scene without a main player, and draws its pass itself. It does nothing where there is a trail already.
class FlowmapEntity : public Component
{
public:
    bool enable = false;

    static void Describe(TypeBuilder<FlowmapEntity>& t);

protected:
    void Awake() override;
    void Update() override;
    void LateUpdate() override;
    void OnDestroy() override;

private:
    void UpdatePlayerPos();

    Ref<FlowmapComponent> flowmapComponent;
    Vector3 lastPosition;
    double timeLastFixedUpdate = 0;  // of the last movement
};

}
