/*
 * Draws the frame that the debug panels share; a panel calls it first and then adds its own
 * controls.
 */
#include "render/debug/debug_panel.h"

#include "host/device/screen_info.h"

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
    const float side = size.x / 10;
    // A panel 640 wide needs 704 with its button, so a screen of 352 halves the scale. It never
    // enlarges.
    DebugGui::SetScale(std::min(static_cast<float>(ScreenInfo::width) / (size.x + side), 1.0f));  // the "X" stays on the screen
    GuiStyle box = Sized(DebugGui::skin().textField);
    box.alignment = TextAnchor::UpperCenter;
    DebugGui::Box({0, 0, size.x, size.y}, title, &box);

    const GuiStyle button = Sized(DebugGui::skin().button);
    if (DebugGui::Button({size.x, 0, side, side}, "X", &button)) DestroyLater(&gameObject());
}

}
