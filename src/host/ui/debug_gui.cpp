#include "host/ui/debug_gui.h"

#include "host/device/device_input.h"
#include "host/device/screen_info.h"
#include "host/object/describe.h"
#include "host/object/utf16.h"
#include "host/render/texture.h"
#include "host/scene/frame_loop.h"
#include "host/scene/passes.h"

#include <algorithm>

namespace host
{

namespace
{

constexpr float Gap = 4, TitleHeight = 20, Endless = 1e6f;

/// Where elements without a place go: one below the other, or side by side in a row.
struct Flow {
    float left = 0, right = 0;
    Vector2 pen;
    bool isRow = false;
    float rowHeight = 0;
    Rect scrolled;  // of a scroll area: what it takes in the flow around it
};

struct State {
    // of the pass
    GuiEvent event;
    GuiSkin skin;
    float scale = 1;
    Vector2 origin;  // of the window or scroll area that is being drawn
    Vector2 moved;   // how far the window is dragged
    int window = 0, elements = 0, passiveIds = 0;
    std::vector<Flow> flows;

    // from one pass to the next
    int held = 0;     // the element that the pointer has pressed, by its number in the pass
    int focused = 0;  // the field that takes keys, likewise
    int draggedWindow = 0;
    bool isDragging = false;
    Vector2 pointer;
    std::string pressed;  // the label of an element to be pressed without a pointer
    std::vector<DebugGui::Element> drawn, shown;
};

State& Now()
{
    static State& state = *new State;
    return state;
}

const GuiStyle& Or(const GuiStyle* style, const GuiStyle& otherwise)
{
    return style ? *style : otherwise;
}

bool IsOver(const Rect& area)
{
    return area.Contains(Now().event.position - Now().origin);
}

/// Numbers an element, and remembers what it shows when it is drawn.
int Add(DebugGui::Element::Kind kind, const Rect& area, std::string_view text)
{
    State& now = Now();
    if (now.event.type == GuiEvent::Draw) {
        const Vector2 corner = (now.origin + area.position()) * now.scale, size = area.size() * now.scale;
        now.drawn.push_back({kind, std::string(text), {corner.x, corner.y, size.x, size.y}, now.window});
    }
    return ++now.elements;
}

/// True when the pointer lets go over the element that it has pressed.
bool IsClicked(int element, const Rect& area, std::string_view text)
{
    State& now = Now();
    if (now.event.type == GuiEvent::PointerUp && !now.pressed.empty() && now.pressed == text) {
        now.pressed.clear();
        now.event.Use();
        return true;
    }
    if (now.event.type == GuiEvent::PointerDown && IsOver(area)) {
        now.held = element;
        now.event.Use();
    }
    if (now.event.type != GuiEvent::PointerUp || now.held != element) return false;
    now.held = 0;
    now.event.Use();
    return IsOver(area);
}

std::string Edit(const Rect& area, std::string text, bool isMultiLine)
{
    State& now = Now();
    const int element = Add(DebugGui::Element::OfField, area, text);
    if (now.event.type == GuiEvent::PointerDown && (IsOver(area) || now.focused == element))
        now.focused = IsOver(area) ? element : 0;
    if (now.event.type != GuiEvent::KeyDown || now.focused != element) return text;
    if (now.event.keyCode == KeyCode::Backspace) {
        std::u16string units = ToUtf16(text);
        if (!units.empty()) units.pop_back();
        text = ToUtf8(units);
    } else if (now.event.character >= u' ' || (now.event.character == u'\n' && isMultiLine)) {
        text += ToUtf8({&now.event.character, 1});
    }
    now.event.Use();
    return text;
}

// ---- places

Flow& Current()
{
    State& now = Now();
    if (now.flows.empty()) now.flows.push_back({0, static_cast<float>(ScreenInfo::width) / now.scale});
    return now.flows.back();
}

Rect Next(float width, float height)
{
    Flow& flow = Current();
    const Rect area{flow.pen.x, flow.pen.y, flow.isRow || width > 0 ? width : flow.right - flow.pen.x, height};
    if (flow.isRow)
        flow.pen.x += area.width + Gap, flow.rowHeight = std::max(flow.rowHeight, height);
    else
        flow.pen.y += height + Gap;
    return area;
}

float LineHeight(const GuiStyle& style)
{
    return static_cast<float>(style.fontSize) + 2 * Gap;
}

Rect NextLine(std::string_view text, float width, const GuiStyle& style)
{
    if (width <= 0 && Current().isRow) {
        static TextGenerator& generator = *new TextGenerator;
        GenerationSettings settings;
        settings.fontSize = style.fontSize;
        width = generator.PreferredWidth(ToUtf16(text), settings) + 2 * Gap;
    }
    return Next(width, LineHeight(style));
}

}

GuiEvent& DebugGui::event()
{
    return Now().event;
}

GuiSkin& DebugGui::skin()
{
    return Now().skin;
}

void DebugGui::SetScale(float scale)
{
    State& now = Now();
    if (scale <= 0) return;
    now.event.position *= now.scale / scale;
    if (now.event.isPointer()) now.event.delta *= now.scale / scale;
    now.scale = scale;
}

// ---- elements at a place

void DebugGui::Label(const Rect& area, std::string_view text, const GuiStyle*)
{
    Add(Element::OfLabel, area, text);
}

void DebugGui::Box(const Rect& area, std::string_view text, const GuiStyle*)
{
    Add(Element::OfBox, area, text);
}

void DebugGui::Picture(const Rect& area, Texture* texture)
{
    Add(Element::OfPicture, area, texture ? texture->name : std::string());
}

bool DebugGui::Button(const Rect& area, std::string_view text, const GuiStyle*)
{
    return IsClicked(Add(Element::OfButton, area, text), area, text);
}

bool DebugGui::Toggle(const Rect& area, bool on, std::string_view text, const GuiStyle*)
{
    return IsClicked(Add(Element::OfToggle, area, text), area, text) != on;
}

std::string DebugGui::TextField(const Rect& area, std::string text, const GuiStyle*)
{
    return Edit(area, std::move(text), false);
}

std::string DebugGui::TextArea(const Rect& area, std::string text, const GuiStyle*)
{
    return Edit(area, std::move(text), true);
}

float DebugGui::Slider(const Rect& area, float value, float from, float to)
{
    State& now = Now();
    const int element = Add(Element::OfSlider, area, {});
    if (now.event.type == GuiEvent::PointerDown && IsOver(area)) now.held = element;
    if (now.held != element || !now.event.isPointer()) return value;
    if (now.event.type == GuiEvent::PointerUp) now.held = 0;
    const float part = (now.event.position.x - now.origin.x - area.x) / area.width;
    now.event.Use();
    return Mathx::Lerp(from, to, part);
}

// ---- elements in the flow

void DebugGui::BeginRow()
{
    const Flow around = Current();
    Now().flows.push_back({around.pen.x, around.right, around.pen, true});
}

void DebugGui::EndRow()
{
    const float height = Current().rowHeight;
    Now().flows.pop_back();
    Next(0, height);
}

void DebugGui::Space(float size)
{
    Flow& flow = Current();
    (flow.isRow ? flow.pen.x : flow.pen.y) += size;
}

void DebugGui::Label(std::string_view text, float width, const GuiStyle* style)
{
    Label(NextLine(text, width, Or(style, skin().label)), text, style);
}

bool DebugGui::Button(std::string_view text, float width, const GuiStyle* style)
{
    return Button(NextLine(text, width, Or(style, skin().button)), text, style);
}

bool DebugGui::Toggle(bool on, std::string_view text, float width, const GuiStyle* style)
{
    return Toggle(NextLine(text, width, Or(style, skin().toggle)), on, text, style);
}

std::string DebugGui::TextField(std::string text, float width, const GuiStyle* style)
{
    constexpr float Least = 60;
    Rect area = NextLine(text, width, Or(style, skin().textField));
    area.width = std::max(area.width, Least);
    return TextField(area, std::move(text), style);
}

std::string DebugGui::TextArea(std::string text, float height, const GuiStyle* style)
{
    return TextArea(Next(0, height), std::move(text), style);
}

float DebugGui::Slider(float value, float from, float to, float width)
{
    constexpr float Usual = 100;
    return Slider(Next(width > 0 || !Current().isRow ? width : Usual, LineHeight(skin().slider)), value, from, to);
}

Vector2 DebugGui::BeginScroll(Vector2 position, float height)
{
    constexpr float Notch = 20;
    State& now = Now();
    const Flow around = Current();
    const Rect area{around.pen.x, around.pen.y, around.right - around.pen.x, height > 0 ? height : Endless};
    if (now.event.type == GuiEvent::Scroll && IsOver(area)) {
        position.y = std::max(position.y - now.event.delta.y * Notch, 0.0f);
        now.event.Use();
    }
    now.flows.push_back({around.pen.x, around.right, around.pen - position, false, 0, area});
    return position;
}

void DebugGui::EndScroll()
{
    const Flow inside = Current();
    Now().flows.pop_back();
    Next(0, inside.scrolled.height < Endless ? inside.scrolled.height : inside.pen.y - inside.scrolled.y);
}

// ---- windows

Rect DebugGui::Window(int id, const Rect& place, const Callback<void(int)>& content, std::string_view title,
                      const GuiStyle* style)
{
    State& now = Now();
    Add(Element::OfWindow, place, title);
    const Vector2 origin = std::exchange(now.origin, now.origin + place.position());
    const int window = std::exchange(now.window, id);
    now.moved = {};
    now.flows.push_back({Gap, place.width - Gap, {Gap, title.empty() ? Gap : TitleHeight}});
    const size_t depth = now.flows.size();
    content(id);
    now.flows.resize(std::min(now.flows.size(), depth - 1));  // content may leave rows open
    now.origin = origin, now.window = window;
    return {place.x + now.moved.x, place.y + now.moved.y, place.width, place.height};
}

void DebugGui::DragWindow(const Rect& handle)
{
    State& now = Now();
    if (now.event.type == GuiEvent::PointerDown && IsOver(handle)) {
        now.isDragging = true, now.draggedWindow = now.window;
        now.event.Use();
    }
    if (!now.isDragging || now.draggedWindow != now.window) return;
    if (now.event.type == GuiEvent::PointerDrag) now.moved = now.event.delta;
    if (now.event.type == GuiEvent::PointerUp) now.isDragging = false;
    if (now.event.isPointer()) now.event.Use();
}

int DebugGui::NewPassiveId()
{
    constexpr int First = 1 << 20;
    return First + ++Now().passiveIds;
}

// ---- passes

const std::vector<DebugGui::Element>& DebugGui::shown()
{
    return Now().shown;
}

bool DebugGui::Shows(std::string_view text)
{
    return std::any_of(shown().begin(), shown().end(), [&](const Element& element) { return element.text == text; });
}

void DebugGui::Press(std::string_view text)
{
    Now().pressed = text;
}

static void RunPass(GuiEvent event)
{
    State& now = Now();
    event.shift = DeviceInput::key(KeyCode::LeftShift) || DeviceInput::key(KeyCode::RightShift);
    event.control = DeviceInput::key(KeyCode::LeftControl) || DeviceInput::key(KeyCode::RightControl);
    event.alt = DeviceInput::key(KeyCode::LeftAlt) || DeviceInput::key(KeyCode::RightAlt);
    event.position = now.pointer;
    now.event = event;
    now.scale = 1;
    now.origin = {};
    now.elements = now.passiveIds = 0;
    now.flows.clear();
    Passes::Run(Passes::Gui);
}

static KeyCode KeyOf(char16_t c)
{
    return c > u'~' ? KeyCode::None : static_cast<KeyCode>(c >= u'A' && c <= u'Z' ? c | 0x20 : c);
}

void DebugGui::RunFrame()
{
    State& now = Now();
    const std::u16string_view typed = DeviceInput::typed();
    const Vector2 mouse = DeviceInput::mousePosition();
    const Vector2 pointer{mouse.x, static_cast<float>(ScreenInfo::height) - mouse.y}, moved = pointer - now.pointer;
    now.pointer = pointer;
    if (!Passes::IsEmpty(Passes::Gui)) {
        if (DeviceInput::mouseDown(0)) RunPass({.type = GuiEvent::PointerDown});
        if (DeviceInput::mouse(0) && !DeviceInput::mouseDown(0) && moved.SquaredLength() > 0)
            RunPass({.type = GuiEvent::PointerDrag, .delta = moved});
        if (DeviceInput::mouseUp(0) || !now.pressed.empty()) RunPass({.type = GuiEvent::PointerUp});
        if (DeviceInput::scrollDelta().SquaredLength() > 0)
            RunPass({.type = GuiEvent::Scroll, .delta = DeviceInput::scrollDelta()});
        // A key that has written something comes with its character.
        for (const KeyCode key : DeviceInput::keysDown()) {
            if (std::none_of(typed.begin(), typed.end(), [key](char16_t c) { return KeyOf(c) == key; }))
                RunPass({.type = GuiEvent::KeyDown, .keyCode = key});
        }
        for (const char16_t c : typed) RunPass({.type = GuiEvent::KeyDown, .keyCode = KeyOf(c), .character = c});
        for (const KeyCode key : DeviceInput::keysUp()) RunPass({.type = GuiEvent::KeyUp, .keyCode = key});
        RunPass({.type = GuiEvent::Draw});
    }
    now.shown.swap(now.drawn);
    now.drawn.clear();
}

static const struct GuiFrame {
    GuiFrame()
    {
        constexpr int AfterOverlays = -10;
        FrameLoop::AddHook(FramePoint::Render, AfterOverlays, &DebugGui::RunFrame);
    }
} frame;

void GuiStyle::Describe(TypeBuilder<GuiStyle>& t)
{
    t.Name("Host.GuiStyle");
    t.Saved("fontSize", &GuiStyle::fontSize);
    t.Saved("fontStyle", &GuiStyle::fontStyle);
    t.Saved("alignment", &GuiStyle::alignment);
    t.Saved("textColor", &GuiStyle::textColor);
    t.Saved("background", &GuiStyle::background);
    t.Saved("wordWrap", &GuiStyle::wordWrap);
}

static const Registered<GuiStyle> registered;

}
