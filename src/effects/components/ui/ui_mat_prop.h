#pragma once

#include "core/names.h"
#include "host/scene/component.h"

namespace Draxen
{

/// Lets clips animate the material of a graphic: they write to the mesh renderer beside it, which never draws.
class UIMatProp : public Component
{
public:
    static void Describe(TypeBuilder<UIMatProp>& t);

protected:
    void OnEnable() override;
    void LateUpdate() override;

private:
    Ref<MeshRenderer> meshRenderer;
    Ref<Graphic> imgComponent;
};

}
