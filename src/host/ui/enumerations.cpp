/*
 * Describes the interface's enumerations to the type system: a name for each type and one for each
 * of its values. The overloads of Describe pass their names to the template at the top, which
 * numbers them by their place in the list. A static object at the end registers the types during
 * static initialization.
 */
#include "host/device/screen_keyboard.h"
#include "host/object/describe.h"
#include "host/object/value_range.h"
#include "host/ui/canvas.h"
#include "host/ui/canvas_scaler.h"
#include "host/ui/controls/input_field.h"
#include "host/ui/controls/scroll_view.h"
#include "host/ui/controls/slider.h"
#include "host/ui/events/pointer_event.h"
#include "host/ui/image.h"
#include "host/ui/layout/grid_layout_group.h"
#include "host/ui/layout/size_fitter.h"
#include "host/ui/text/text_options.h"

// What scripts write for the numbers of the interface's classes.

namespace host
{

// Numbers the values from 0 without gaps, so a list must follow the order of its C++ enumeration
// exactly. A name put in the middle shifts those behind it.
template <class E>
static void Describe(TypeBuilder<E>& t, const char* name, std::initializer_list<const char*> values)
{
    // The range comes from the length of the list: three names allow 0 to 2. A name added at the
    // end widens it without further change.
    t.Name(name).Attribute(ValueRange{0, std::ssize(values) - 1});
    int number = 0;
    for (const char* value : values) t.Constant(value, static_cast<E>(number++));
}

static void Describe(TypeBuilder<CanvasMode>& t)
{
    Describe(t, "Host.UI.CanvasMode", {"Overlay", "Camera", "World"});
}
static void Describe(TypeBuilder<ScaleMode>& t)
{
    Describe(t, "Host.UI.ScaleMode", {"ConstantPixelSize", "WithScreenSize"});
}
static void Describe(TypeBuilder<ScreenMatch>& t)
{
    Describe(t, "Host.UI.ScreenMatch", {"WidthOrHeight", "Expand", "Shrink"});
}
static void Describe(TypeBuilder<ImageType>& t)
{
    Describe(t, "Host.UI.ImageType", {"Simple", "Sliced", "Tiled", "Filled"});
}
static void Describe(TypeBuilder<FillMethod>& t)
{
    Describe(t, "Host.UI.FillMethod", {"Horizontal", "Vertical", "Radial90", "Radial180", "Radial360"});
}
// By place, BoldAndItalic is 3, the sum of Bold (1) and Italic (2).
static void Describe(TypeBuilder<FontStyle>& t)
{
    Describe(t, "Host.FontStyle", {"Normal", "Bold", "Italic", "BoldAndItalic"});
}
// Nine names in rows of three, so the number divided by 3 gives the row and the remainder the
// column: MiddleRight is 5, row 1 and column 2.
static void Describe(TypeBuilder<TextAnchor>& t)
{
    Describe(t, "Host.TextAnchor",
             {"UpperLeft", "UpperCenter", "UpperRight", "MiddleLeft", "MiddleCenter", "MiddleRight", "LowerLeft", "LowerCenter",
              "LowerRight"});
}
// The registered name ends in Mode, unlike the C++ type. Overflow is 1 here and in VerticalWrap
// too, but 0 means Wrap here and Truncate there.
static void Describe(TypeBuilder<HorizontalWrap>& t)
{
    Describe(t, "Host.HorizontalWrapMode", {"Wrap", "Overflow"});
}
static void Describe(TypeBuilder<VerticalWrap>& t)
{
    Describe(t, "Host.VerticalWrapMode", {"Truncate", "Overflow"});
}
static void Describe(TypeBuilder<GridConstraint>& t)
{
    Describe(t, "Host.UI.GridConstraint", {"Flexible", "FixedColumnCount", "FixedRowCount"});
}
static void Describe(TypeBuilder<GridCorner>& t)
{
    Describe(t, "Host.UI.GridCorner", {"UpperLeft", "UpperRight", "LowerLeft", "LowerRight"});
}
static void Describe(TypeBuilder<FitMode>& t)
{
    Describe(t, "Host.UI.FitMode", {"Unconstrained", "MinSize", "PreferredSize"});
}
static void Describe(TypeBuilder<Transition>& t)
{
    Describe(t, "Host.UI.Transition", {"None", "ColorTint", "SpriteSwap", "Animation"});
}
static void Describe(TypeBuilder<SlideDirection>& t)
{
    Describe(t, "Host.UI.SlideDirection", {"LeftToRight", "RightToLeft", "BottomToTop", "TopToBottom"});
}
static void Describe(TypeBuilder<MovementType>& t)
{
    Describe(t, "Host.UI.MovementType", {"Unrestricted", "Elastic", "Clamped"});
}
static void Describe(TypeBuilder<ScrollbarVisibility>& t)
{
    Describe(t, "Host.UI.ScrollbarVisibility",
             {"Permanent", "AutoHide", "AutoHideAndExpandViewport", "AutoHideAndNotShowStatic"});
}
static void Describe(TypeBuilder<LineType>& t)
{
    Describe(t, "Host.UI.LineType", {"SingleLine", "MultiLineSubmit", "MultiLineNewline"});
}
static void Describe(TypeBuilder<InputType>& t)
{
    Describe(t, "Host.UI.InputType", {"Standard", "AutoCorrect", "Password"});
}
static void Describe(TypeBuilder<KeyboardType>& t)
{
    Describe(
        t, "Host.KeyboardType",
        {"Default", "ASCIICapable", "NumbersAndPunctuation", "URL", "NumberPad", "PhonePad", "NamePhonePad", "EmailAddress"});
}
// EventSystem calculates with these numbers: it asks the device for button 0, 1 or 2 and gives the
// pointers the ids -1, -2 and -3. Another order would mix up the buttons.
static void Describe(TypeBuilder<PointerButton>& t)
{
    Describe(t, "Host.Events.PointerButton", {"Left", "Right", "Middle"});
}

// A new enumeration needs both an overload above and a place in this list. The overloads are
// static, so they can't be called by name from other source files.
static const Registered<CanvasMode, ScaleMode, ScreenMatch, ImageType, FillMethod, FontStyle, TextAnchor, HorizontalWrap,
                        VerticalWrap, GridConstraint, GridCorner, FitMode, Transition, SlideDirection, MovementType,
                        ScrollbarVisibility, LineType, InputType, KeyboardType, PointerButton>
    registered;

}
