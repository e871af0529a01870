#pragma once

#include "character/model/attachments/addon_model_loader.h"
#include "entities/records/colorful_color.h"
#include "entities/records/hair_color.h"

namespace Draxen::Game
{

/// Loads the fox ears or the fox tail of one model.
class FoxPartModelLoader : public AddonModelLoader
{
public:
    enum class Kind { Ear, Tail };

    explicit FoxPartModelLoader(Kind kind) : kind(kind) {}

    // TODO(character/model): load, dye and hide the part
    void SetColorFromHair(const std::optional<Entites::HairColor>& color, const std::optional<Entites::ColorfulColor>& colorful)
    {}
    void SetFoxColor(const Entites::FoxPartColor& color) {}
    void InitFoxPartModel(const Entites::FoxPartItemInfo* info, LODType lodType) {}
    void ReapplyColorfulColor() {}  // the last one, if any
    void SetForceHide(bool hide) {}
    void RefreshVisible() {}

    const Kind kind;
    Event<> eventLoaded;
};

}
