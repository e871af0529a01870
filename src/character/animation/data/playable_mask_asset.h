#pragma once

#include "core/names.h"
#include "host/object/data_asset.h"

namespace DZ::Animations
{

/// The mask that a layer of a baked controller names by its path.
class PlayableMaskAsset : public DataAsset
{
public:
    Ref<AvatarMask> mask;

    static void Describe(TypeBuilder<PlayableMaskAsset>& t);
};

}
