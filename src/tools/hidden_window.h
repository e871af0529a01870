#pragma once

#include "core/names.h"
#include "host/device/screen_info.h"
#include "host/object/hide_flags.h"
#include "host/scene/game_object.h"
#include "host/ui/debug_gui.h"

namespace Draxen
{

/// A debug window on an object of its own, which no editor lists and no scene takes along.
template <class Window>
Ref<Window> CreateHiddenWindow(std::string_view objectName)
{
    const Ref<GameObject> object = GameObject::Create(objectName);
    object->hideFlags = HideFlags::HiddenAndNotSaved;
    return object->AddComponent<Window>();
}

/// Where a window with a list of figures opens. Its lines fit in, also on an upright screen.
inline Rect FiguresWindowPlace()
{
    return {50, 50, static_cast<float>(std::max(ScreenInfo::width / 3, 400)), static_cast<float>(ScreenInfo::height / 2)};
}

/// A large title beside a button. True when that is pressed.
inline bool DrawTitleRow(std::string_view title, std::string_view button)
{
    const GuiStyle titleStyle{.fontSize = 30, .fontStyle = FontStyle::Bold};
    DebugGui::BeginRow();
    DebugGui::Label(title, 0, &titleStyle);
    const bool isPressed = DebugGui::Button(button, 80);
    DebugGui::EndRow();
    return isPressed;
}

}
