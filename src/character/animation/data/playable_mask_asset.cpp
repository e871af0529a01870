/*
 * Describes the mask asset to the object system under its full type name, with its one saved
 * field.
 */
#include "character/animation/data/playable_mask_asset.h"

#include "host/object/describe.h"

namespace DZ::Animations
{

void PlayableMaskAsset::Describe(TypeBuilder<PlayableMaskAsset>& t)
{
    t.Name("DZ.Animations.PlayableMaskAsset").Base<DataAsset>();
    t.Saved<Access::None>("mask", &PlayableMaskAsset::mask);
}

static const Registered<PlayableMaskAsset> registered;

}
