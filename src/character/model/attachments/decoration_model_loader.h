#pragma once

#include "character/model/attachments/addon_model_loader.h"

namespace Draxen::Game
{

/// Loads the hats, masks and other decorations of one model.
class DecorationModelLoader : public AddonModelLoader
{
public:
    // TODO(character/model): load, hang, dye and cull the decorations
    void InitDecorationModel(std::span<const Entites::DecorationItemInfo> decorations, LODType lodType) {}
    void SetDecorationCulled(bool culled) {}

    Event<const Entites::DecorationItemInfo&> eventLoaded, eventUnload;
};

}
