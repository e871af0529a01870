#pragma once

#include "core/names.h"
#include "host/scene/component.h"

#include <string_view>

namespace Draxen
{

/// The texts and sizes for an overlay that shows which elements of the interface take pointers.
struct DrawRaycastConst {
    static constexpr std::string_view UidButtonText = "UID", ModuleButtonText = "模块", PrefabButtonText = "预制体";
    static constexpr std::string_view DrawRayCastRunTimeIsHide = "DRAW_RAY_CAST_RUN_TIME_IS_HIDE";
    static constexpr std::string_view DrawRayCastRunTimeIsLarge = "DRAW_RAY_CAST_RUN_TIME_IS_LARGE";
    static constexpr std::string_view RedColorTag = "<color=#ff0000>", GreenColorTag = "<color=#00ff00>",
                                      ColorTagEnd = "</color>";
    static constexpr std::string_view SimpleGreenMaterialPath = "Shader/Materials/SimpleGreen.mat";

    // The normal size, then the large one.
    static constexpr std::string_view ScaleStrings[] = {"放大", "缩小"}, ShowStrings[] = {"隐藏", "显示"};
    static constexpr int FontSizes[] = {18, 36};
    static constexpr float ButtonHeights[] = {25, 50}, ButtonWidths[] = {75, 150}, Spacings[] = {5, 10};
    static constexpr float BoxWidths[] = {900, 1800}, BoxHeights[] = {90, 180};
};

/// Keeps that overlay's switches. The overlay itself is not part of the client.
class DrawRaycastRunTime : public Component
{
public:
    int IsHide = 0, IsLarge = 0;  // 0 or 1: they index the tables above

    static void Describe(TypeBuilder<DrawRaycastRunTime>& t);
};

}
