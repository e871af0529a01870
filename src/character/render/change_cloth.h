#pragma once

#include "entities/names.h"
#include "host/object/object.h"
#include "host/object/values.h"
#include "host/scene/component.h"

namespace Draxen::Game
{

/// Switches an outfit between its two variants.
class ChangeCloth : public Component
{
public:
    // TODO(character/render): dissolve from one variant to the other
    void ChangeFashionColor(bool defaultColor, float duration) {}
    void SetClothTexture(std::string_view url1, std::string_view url2, std::string_view url3, bool clothNumber) {}
    void SetChangeClothProp(const Color& color, float edgelength, float till, float duringTime) {}
    void SetAnim(const AnimationCurve& curve) {}
    void TurnOffChangeCloth() {}

    Ref<ModelView> modelView;
};

}
