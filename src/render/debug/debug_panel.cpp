#include "render/debug/debug_panel.h"

namespace Draxen::GraphicUtility
{

GuiStyle DebugPanel::RedText()
{
    GuiStyle style = Sized(DebugGui::skin().textField);
    style.textColor = Color::Red;
    return style;
}

void DebugPanel::DrawFrame(std::string_view title, Vector2 size)
{
    GuiStyle box = Sized(DebugGui::skin().textField);
    box.alignment = TextAnchor::UpperCenter;
    DebugGui::Box({0, 0, size.x, size.y}, title, &box);

    const GuiStyle button = Sized(DebugGui::skin().button);
    const float side = size.x / 10;
    if (DebugGui::Button({size.x, 0, side, side}, "X", &button)) DestroyLater(&gameObject());
}

}
