/*
 * Hands the rectangle of a mask to the shaders of all renderers of an effect. `Refresh` collects
 * the renderers anew, decides whether the mask has to be searched again and then writes the values
 * once, so later movement needs another call.
 */
#include "effects/components/ui/particle_mask.h"

#include "host/object/describe.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "host/ui/masks.h"
#include "render/property_id.h"

namespace Draxen
{

void ParticleMask::Refresh()
{
    gameObject().Collect(renderers);
    // Only a mask that was found by the search is dropped. One that was set by hand differs from
    // `foundMask` and stays.
    if (mask == foundMask) mask = nullptr;  // the effect may stand in another panel now
    SetClip();
}

void ParticleMask::SetClip()
{
    if (!mask) mask = foundMask = gameObject().InParents<RectMask>();
    Vector3 corners[4];
    if (mask) mask->rectTransform().GetWorldCorners(corners);
    for (const Ref<Renderer>& renderer : renderers) {
        if (!renderer) continue;
        PropertyValues& block = renderer->EditBlock();
        // Without a mask clipping is switched off explicitly, and the corners, which were not
        // filled in, are not used.
        block.SetFloat("_DisableClip"_id, mask ? 0 : 1);
        // Corners 0 and 2 lie opposite each other, so they span the rectangle: (-2, -1) and (2, 1)
        // give -2, -1, 2, 1.
        if (mask) block.SetVector("_ClipRect"_id, {corners[0].x, corners[0].y, corners[2].x, corners[2].y});
    }
}

void ParticleMask::Describe(TypeBuilder<ParticleMask>& t)
{
    t.Name("ParticleMask").Base<Component>();
    t.Saved("mask", &ParticleMask::mask);
    t.Saved<Access::None>("foundMask", &ParticleMask::foundMask);  // for a copy that is dragged out of the panel
    t.Method("Refresh", &ParticleMask::Refresh);
}

static const Registered<ParticleMask> registered;

}
