#pragma once

#include "core/names.h"
#include "host/object/callback.h"
#include "host/ui/ui_component.h"

namespace Draxen::PCCameraTool
{

/// One labelled tick of the timeline's ruler.
class Ruling : public UiComponent
{
public:
    Ref<Text> text;
    Ref<Image> line;
    Callback<void(Ruling&)> OnOutOfRang;

    void SetTime(std::string_view time, Vector2 pos, float maxPosX);  // it hides outside the ruler
    void Hide();

    static void Describe(TypeBuilder<Ruling>& t);
};

}
