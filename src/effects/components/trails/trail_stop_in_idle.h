#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/scene/component.h"

#include <vector>

namespace Draxen::Utility
{

/// Stops an effect's trails while their carrier stands still.
class TrailStopInIdle : public Component
{
public:
    Ref<Transform> posProvider;

    static void Describe(TypeBuilder<TrailStopInIdle>& t);

protected:
    void OnEnable() override;
    void Update() override;

private:
    Vector3 cachedPos;
    std::vector<Ref<TrailRenderer>> trs;
};

}
