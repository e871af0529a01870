#pragma once

#include "character/model/attachments/ornament_model_loader.h"
#include "entities/records/colorful_color.h"
#include "entities/records/hair_color.h"

namespace Draxen::GraphicUtility
{
class DyeColorSwift;
}

namespace Draxen::Game
{

/// Loads the fox ears or the fox tail of one model. Colour, shape and glow reach only the part in slot 0. A part that is loaded
/// later gets the same colour and shape, but not the glow.
class FoxPartModelLoader : public OrnamentModelLoader
{
public:
    enum class Kind { Ear, Tail };
    static constexpr std::string_view BLEND_SHAPE_KEY = "Fox_Ear";

    explicit FoxPartModelLoader(Kind kind) : kind(kind) {}

    void InitFoxPartModel(const Entites::FoxPartItemInfo* info, LODType lodType);

    bool CheckHideFromDecoration() const;
    void SetForceHide(bool hide);

    void SetFoxColor(std::optional<Entites::FoxPartColor> color);  // a hair colour that was set wins
    /// It cycles with the hair when the hair's area 0 does.
    void SetColorFromHair(const std::optional<Entites::HairColor>& color, const std::optional<Entites::ColorfulColor>& colorful);
    void ReapplyColorfulColor();  // the last one, if any
    void SetFoxAnimation(float glow);
    void SetBlendShapeParam(float param);  // ears only

    const Kind kind;
    Event<> eventLoaded, eventUnload;

protected:
    bool isVisibleIgnoreCull() const override;
    const char* tag() const override { return kind == Kind::Ear ? "FoxEarModelLoader" : "FoxTailModelLoader"; }
    void OnAddonModelLoaded(const Held<Task>& task) override;
    void OnUnload(Task& task) override;

private:
    void ApplyFoxColor();
    void TakeOffColor();
    void ApplyBlendShapeParam();

    std::optional<Entites::FoxPartColor> lastColor;
    std::optional<Entites::ColorfulColor> lastColorfulColor;
    Ref<GraphicUtility::DyeColorSwift> dyeColorSwift;  // on the first renderer that needed it
    float blendShapeParam = 1;
    bool forceHide = false;
};

}
