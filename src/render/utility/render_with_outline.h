#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/scene/component.h"

namespace Draxen::Utility
{

/// Draws the object's first renderer once more with an outline.
class RenderWithOutline : public Component
{
public:
    void SetColor(const Color& color);
    void SetOffset(float offset);
    void Show();  // again, when the model has got its own materials back

    static void Describe(TypeBuilder<RenderWithOutline>& t);

protected:
    void OnEnable() override { Show(); }
    void OnDisable() override;
    void OnDestroy() override;

private:
    Material& outline();  // also while the object is hidden, before the first `OnEnable`

    Ref<Material> outlineMaterial;
    Ref<Renderer> render;
};

}
