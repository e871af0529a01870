/*
 * Copies animated property values from the block of a disabled mesh renderer into the material of
 * the graphic beside it. OnEnable finds both and hands the renderer the graphic's material;
 * LateUpdate then carries the values over.
 */
#include "effects/components/ui/ui_mat_prop.h"

#include "host/object/describe.h"
#include "host/render/materials/material.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "host/ui/graphic.h"

namespace Draxen
{

// Only the properties in these two lists get through, so a new one has to be added to the list of
// its type.
static const PropertyKey floatValues[] = {"_Brightness",      "_Rotation",   "_Alpha",       "_USpeed",  "_VSpeed",
                                          "_FlipX",           "_FlipY",      "_MUSpeed",     "_MVSpeed", "_UStrength",
                                          "_VStrength",       "_Follow",     "_LineWidth",   "_BLine",   "_Pow",
                                          "_OutlineSoftness", "_FaceDilate", "_OutlineWidth"};
static const PropertyKey vectorValues[] = {"_FlowTex_ST", "_MaskTex_ST", "_FaceColor", "_OutlineColor"};

void UIMatProp::OnEnable()
{
    meshRenderer = gameObject().GetComponent<MeshRenderer>();
    imgComponent = gameObject().GetComponent<Graphic>();
    if (!meshRenderer) return;
    meshRenderer->SetEnabled(false);
    if (imgComponent) meshRenderer->SetSharedMaterial(imgComponent->materialForRendering());
}

void UIMatProp::LateUpdate()
{
    const PropertyValues* const animated = meshRenderer ? meshRenderer->Block() : nullptr;
    // Asked for anew each time, so a change of the graphic's material is followed. The values go
    // into that material itself, and whatever else draws with the same object shows them too.
    Material* const imgMat = animated && imgComponent ? imgComponent->materialForRendering() : nullptr;
    if (!imgMat) return;
    for (const PropertyKey key : floatValues) {
        if (const float* value = animated->FindFloat(key.id)) imgMat->SetFloat(key, *value);
    }
    for (const PropertyKey key : vectorValues) {
        if (const Vector4* value = animated->FindVector(key.id)) imgMat->SetVector(key, *value);
    }
}

void UIMatProp::Describe(TypeBuilder<UIMatProp>& t)
{
    t.Name("UIMatProp").Base<Component>();
}

static const Registered<UIMatProp> registered;

}
