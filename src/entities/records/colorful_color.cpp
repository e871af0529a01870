/*
 * Inflates the switches of the dye areas and, separately, their colour lists. Scripts fill the
 * one-area array and add it, once per area; the list grows until it is cleared.
 */
#include "entities/records/colorful_color.h"

#include "entities/records/slots.h"

namespace Draxen::Entites
{

void OneAreaColorfulColor::Inflate()
{
    const Slots& slots = *Arrays().oneAreaColorfulColorAcc;
    dyeArea = slots.GetInt(1);
    speed = slots.GetFloat(2);
    lerpType = slots.GetInt(3);
    const int count = slots.GetInt(4);
    colorList.clear();
    // Four slots a colour: the second starts at slot 9.
    for (int i = 0; i < count; ++i) colorList.push_back(GetColor(slots, 5 + 4 * i));
}

void ColorfulColor::Inflate()
{
    const Slots& slots = *Arrays().colorfulColorAcc;
    for (int area = 0; area < AreaCount; ++area) isEnable[area] = slots.GetBool(area + 1);
}

void ColorfulColor::AddOneAreaColorfulColor()
{
    OneAreaColorfulColor area;
    area.Inflate();
    allAreaColorfulColor.push_back(std::move(area));
}

}
