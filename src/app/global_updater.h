#pragma once

#include "core/names.h"
#include "host/scene/component.h"

namespace Draxen
{

/// Runs the registry's two passes in every frame.
class GlobalUpdater : public Component
{
public:
    static void Describe(TypeBuilder<GlobalUpdater>& t);

protected:
    void Start() override;
    void Update() override;
    void LateUpdate() override;
};

}
