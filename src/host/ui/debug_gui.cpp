/*
 * Runs an immediate GUI: the same drawing code is called in several passes a frame, one for each
 * input event and a last one that draws. In an input pass the elements compare the event with
 * their area and answer at once; in the draw pass they are recorded with Show(). The recorded list
 * becomes the shown one at the end of the frame, and the next frame's pointer events look up their
 * window in it. Everything is shared through one State, which is partly reset for each pass and
 * each component.
 */
#include "host/ui/debug_gui.h"

#include "host/device/device_input.h"
#include "host/device/screen_info.h"
#include "host/object/describe.h"
#include "host/object/utf16.h"
#include "host/render/textures/texture.h"
#include "host/scene/frame_loop.h"
#include "host/scene/passes.h"
#include "host/ui/text/text_generator.h"

#include <algorithm>

namespace host
{

namespace
{

constexpr float Gap = 4, TitleHeight = 20;

/// Where elements without a place go: one below the other, or side by side in a row.
struct Flow {
    float left = 0, right = 0, bottom = 0;
    Vector2 pen;
    bool isRow = false;
    float rowHeight = 0;
    Rect seen;  // of a scroll area: the part of the window that it takes
};

/// A button, toggle, field, slider or handle, by its number among those of its window.
struct Control {
    // Numbers go by the order of calls, so drawing code must make the same calls in each pass of a
    // frame and from frame to frame, or a hold or focus passes to another element. Components and
    // numbers count from 1, so Control{} matches no element.
    int component = 0, window = DebugGui::NoWindow, number = 0;
    friend bool operator==(const Control&, const Control&) = default;
};

struct State {
    // of the pass
    GuiEvent event;
    Vector2 moved;  // by the pointer, in pixels
    int windowAtPointer = DebugGui::NoWindow;
    // Used stands for nothing hidden; Reveal() relies on it.
    GuiEvent::Type hidden = GuiEvent::Used;  // what a window that isn't there doesn't see
    int passiveIds = 0;

    // of the component that is drawing
    float scale = 1;
    GuiSkin skin;
    Vector2 origin;   // of the window
    Vector2 dragged;  // how far it is
    Control last;     // the one drawn last
    std::vector<Flow> flows;

    // from one pass to the next
    Control held;       // that the pointer has pressed
    Control focused;    // the field that takes keys
    std::string label;  // of an element to be pressed without a pointer
    Vector2 pointer;    // in pixels from the upper left
    std::vector<DebugGui::Element> drawn, shown;
};

State& Now()
{
    // Never destroyed, so it can still be used while other static objects are being destroyed.
    static State& state = *new State;
    return state;
}

const GuiStyle& Or(const GuiStyle* style, const GuiStyle& otherwise)
{
    return style ? *style : otherwise;
}

bool IsOver(const Rect& area)
{
    const State& now = Now();
    // Areas are relative to their window, so the pointer is made relative as well.
    const Vector2 pointer = now.event.position - now.origin;
    // An element that has been scrolled out of its area can't be hit, even though its own
    // rectangle is under the pointer. Flows that aren't scroll areas have a height of 0 and hide
    // nothing.
    const auto hides = [pointer](const Flow& flow) { return flow.seen.height > 0 && !flow.seen.Contains(pointer); };
    return now.last.window == now.windowAtPointer && area.Contains(pointer) &&
           std::none_of(now.flows.begin(), now.flows.end(), hides);
}

/// Remembers what is drawn. `Element` has the meaning of the last two.
void Show(DebugGui::Element::Kind kind, const Rect& area, std::string_view text, const GuiStyle& style, float value = 0,
          Texture* picture = nullptr)
{
    State& now = Now();
    // Input passes run the same code but leave nothing behind, so an element is recorded once a
    // frame.
    if (now.event.type != GuiEvent::Draw) return;
    const Vector2 corner = (now.origin + area.position()) * now.scale, size = area.size() * now.scale;
    // An element counts as out of sight as soon as its top or bottom passes the edge: in an area
    // from 0 to 100, one from 90 to 110 is out.
    const bool isInSight = std::none_of(now.flows.begin(), now.flows.end(), [&area](const Flow& flow) {
        return flow.seen.height > 0 && (area.y < flow.seen.y || area.yMax() > flow.seen.yMax());
    });
    now.drawn.push_back({kind,
                         std::string(text),
                         {corner.x, corner.y, size.x, size.y},
                         now.last.window,
                         style,
                         now.scale,
                         value,
                         picture,
                         isInSight});
}

Control NextControl()
{
    ++Now().last.number;
    return Now().last;
}

bool IsPressedByLabel(std::string_view text)
{
    State& now = Now();
    if (now.event.type != GuiEvent::Press || now.label != text) return false;
    // Cleared and used up, so that only the first element with this text is pressed.
    now.label.clear();
    now.event.Use();
    return true;
}

/// True while the pointer, once it has been pressed there, goes on to move and to let go.
bool IsHeld(const Control& control, const Rect& area)
{
    State& now = Now();
    if (now.event.type == GuiEvent::PointerDown && IsOver(area)) {
        // The hold isn't cleared when the pointer lets go; the next press does that. After the
        // release no drag or release pass comes before the next press, so the old hold answers
        // nothing.
        now.held = control;
        now.event.Use();
    }
    return now.held == control && (now.event.type == GuiEvent::PointerDrag || now.event.type == GuiEvent::PointerUp);
}

/// True when the pointer lets go over what it has pressed.
bool IsClicked(const Rect& area, std::string_view text)
{
    State& now = Now();
    // Takes its number before any return, so that the elements after it keep theirs in all passes.
    const Control control = NextControl();
    if (IsPressedByLabel(text)) return true;
    if (!IsHeld(control, area) || now.event.type != GuiEvent::PointerUp) return false;
    // Used up even when the pointer has left the area; that release is a click for nobody.
    now.event.Use();
    return IsOver(area);
}

// Returns the new text and keeps none of it, so the caller must pass the result in again. Since
// keys come before the draw pass, the change is seen in the same frame.
std::string Edit(const Rect& area, std::string text, const GuiStyle& style, bool isMultiLine)
{
    State& now = Now();
    const Control control = NextControl();
    // Records the text as it was passed in; keys change it in other passes than the one that
    // draws.
    Show(DebugGui::Element::OfField, area, text, style);
    if (IsPressedByLabel(text)) now.focused = control;
    if (now.event.type == GuiEvent::PointerDown && IsOver(area)) {
        now.focused = control;
        now.event.Use();
    }
    if (now.event.type != GuiEvent::KeyDown || now.focused != control) return text;
    const char16_t written = now.event.keyCode == KeyCode::Return ? u'\n' : now.event.character;
    // Takes off one UTF-16 unit. On an empty text the key is used up all the same.
    if (now.event.keyCode == KeyCode::Backspace) {
        std::u16string units = ToUtf16(text);
        if (!units.empty()) units.pop_back();
        text = ToUtf8(units);
    } else if (written >= u' ' || (written == u'\n' && isMultiLine)) {
        text += ToUtf8({&written, 1});
    } else {
        // Control characters, and Return in a field of one line, aren't used up, so the caller's
        // own code can still react to them.
        return text;
    }
    now.event.Use();
    return text;
}

// ---- places

Flow& Current()
{
    State& now = Now();
    if (now.flows.empty()) {
        // The first element without a place makes a flow as large as the screen, in units of the
        // scale at that time: 1920 pixels at scale 2 are 960 wide. A scale set later doesn't
        // change it.
        const Vector2 screen = Vector2(static_cast<float>(ScreenInfo::width), static_cast<float>(ScreenInfo::height)) / now.scale;
        now.flows.push_back({0, screen.x, screen.y});
    }
    return now.flows.back();
}

Rect Next(float width, float height)
{
    Flow& flow = Current();
    // In a column a width of 0 takes the rest of the line; in a row the width is used as given, so
    // callers must find one first.
    const Rect area{flow.pen.x, flow.pen.y, flow.isRow || width > 0 ? width : flow.right - flow.pen.x, height};
    if (flow.isRow)
        flow.pen.x += area.width + Gap, flow.rowHeight = std::max(flow.rowHeight, height);
    else
        flow.pen.y += height + Gap;
    return area;
}

float LineHeight(const GuiStyle& style)
{
    // A font size of 12 gives a line of 20.
    return static_cast<float>(style.fontSize) + 2 * Gap;
}

Rect NextLine(std::string_view text, float width, const GuiStyle& style, float more = 0)
{
    // Text is measured just in a row without a given width; in a column Next() fills the line.
    if (width <= 0 && Current().isRow) {
        // Kept from call to call, so that the generator isn't made anew for each element.
        static TextGenerator& generator = *new TextGenerator;
        GenerationSettings settings;
        settings.fontSize = style.fontSize;
        width = generator.PreferredWidth(ToUtf16(text), settings) + 2 * Gap + more;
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

bool DebugGui::isEdited()
{
    // The focus outlives the component that drew the field, so with no GUI left to run it doesn't
    // count.
    return Now().focused != Control{} && !Passes::IsEmpty(Passes::Gui);
}

void DebugGui::SetScale(float scale)
{
    State& now = Now();
    if (scale <= 0) return;
    // The position is already in units of the old scale, so it is converted by the ratio: 100 at
    // scale 1 becomes 50 at scale 2, and further calls stay right.
    now.event.position *= now.scale / scale;
    // Scroll deltas aren't distances in pixels and keep their size.
    if (now.event.isPointer()) now.event.delta *= now.scale / scale;
    now.scale = scale;
}

// ---- elements at a place

void DebugGui::Label(const Rect& area, std::string_view text, const GuiStyle* style)
{
    Show(Element::OfLabel, area, text, Or(style, skin().label));
}

void DebugGui::Box(const Rect& area, std::string_view text, const GuiStyle* style)
{
    Show(Element::OfBox, area, text, Or(style, skin().box));
}

void DebugGui::Picture(const Rect& area, Texture* texture)
{
    // The texture's name stands in for text, so that Shows() can find a picture.
    Show(Element::OfPicture, area, texture ? texture->name : std::string(), skin().label, 0, texture);
}

bool DebugGui::Button(const Rect& area, std::string_view text, const GuiStyle* style)
{
    Show(Element::OfButton, area, text, Or(style, skin().button));
    // True in just the pass of the release or of the press by label, so the caller's action runs
    // once a click.
    return IsClicked(area, text);
}

bool DebugGui::PictureButton(const Rect& area, Texture* texture, const GuiStyle* style)
{
    const std::string text = texture ? texture->name : std::string();
    Show(Element::OfButton, area, text, Or(style, skin().button), 0, texture);
    return IsClicked(area, text);
}

bool DebugGui::Toggle(const Rect& area, bool on, std::string_view text, const GuiStyle* style)
{
    Show(Element::OfToggle, area, text, Or(style, skin().toggle), on ? 1 : 0);
    // A click turns the value round and no click leaves it: true != true gives false, false !=
    // true gives true.
    return IsClicked(area, text) != on;
}

std::string DebugGui::TextField(const Rect& area, std::string text, const GuiStyle* style)
{
    return Edit(area, std::move(text), Or(style, skin().textField), false);
}

std::string DebugGui::TextArea(const Rect& area, std::string text, const GuiStyle* style)
{
    return Edit(area, std::move(text), Or(style, skin().textArea), true);
}

float DebugGui::Slider(const Rect& area, float value, float from, float to)
{
    State& now = Now();
    const Control control = NextControl();
    // An empty range would divide by zero, so the handle is shown at the start.
    Show(Element::OfSlider, area, {}, skin().slider, from == to ? 0 : Mathx::Clamp01((value - from) / (to - from)));
    // Has to be read before IsHeld(), which uses up the press and then answers false for it.
    // Without it the value wouldn't move until the first drag.
    const bool isPressed = now.event.type == GuiEvent::PointerDown && IsOver(area);
    if (!IsHeld(control, area) && !isPressed) return value;
    now.event.Use();
    // With the area at x 10 and 200 wide, a pointer at 60 is a quarter of the way; from 0 to 8
    // that gives 2.
    return Mathx::Lerp(from, to, (now.event.position.x - now.origin.x - area.x) / area.width);
}

// ---- elements in the flow

void DebugGui::BeginRow()
{
    // A copy, because adding to the vector may move the flow that a reference would point to.
    const Flow around = Current();
    Now().flows.push_back({around.pen.x, around.right, around.bottom, around.pen, true});
}

void DebugGui::EndRow()
{
    const float height = Current().rowHeight;
    Now().flows.pop_back();
    // In a column, moves the pen below the tallest element of the row.
    Next(0, height);
}

void DebugGui::Space(float size)
{
    // Adds no gap of its own; the one after the element before is already there.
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
    const GuiStyle& look = Or(style, skin().toggle);
    // The text alone would be too narrow, so room for a box as wide as the font size and a gap is
    // added.
    return Toggle(NextLine(text, width, look, static_cast<float>(look.fontSize) + Gap), on, text, style);  // with its box
}

std::string DebugGui::TextField(std::string text, float width, const GuiStyle* style)
{
    constexpr float RoomToType = 50;
    const Rect area = NextLine(text, width, Or(style, skin().textField), RoomToType);
    return TextField(area, std::move(text), style);
}

float DebugGui::Slider(float value, float from, float to, float width)
{
    constexpr float Usual = 100;
    // In a row there is no text to measure, so a slider without a width gets the usual one.
    return Slider(Next(width > 0 || !Current().isRow ? width : Usual, LineHeight(skin().slider)), value, from, to);
}

// The caller holds the position: it passes it in, passes the result to EndScroll() and keeps what
// that returns.
Vector2 DebugGui::BeginScroll(Vector2 position, float height)
{
    constexpr float Notch = 20;
    State& now = Now();
    const Flow around = Current();
    const Rect area{around.pen.x, around.pen.y, around.right - around.pen.x,
                    height > 0 ? height : std::max(around.bottom - around.pen.y, Notch)};
    if (now.event.type == GuiEvent::Scroll && IsOver(area)) {
        // Limited just at the top, since the height of the content isn't known yet; EndScroll()
        // limits it at the bottom.
        position.y = std::max(position.y - now.event.delta.y * Notch, 0.0f);
        now.event.Use();
    }
    // The pen starts higher by the position, so at 30 the first 30 units lie above the area.
    now.flows.push_back({area.x, around.right, area.yMax(), around.pen - position, false, 0, area});
    return position;
}

Vector2 DebugGui::EndScroll(Vector2 position)
{
    const Flow inside = Current();
    Now().flows.pop_back();
    Next(0, inside.seen.height);
    // What doesn't fit into the area, as if it weren't scrolled. For an area from 0 to 100, a
    // position of 40 and a pen that ended at 220, it is 160, and the position may go from 0 to
    // 160.
    const float hidden = inside.pen.y + position.y - inside.seen.yMax();
    return {position.x, std::clamp(position.y, 0.0f, std::max(hidden, 0.0f))};
}

// ---- windows

static void Reveal()
{
    State& now = Now();
    // Does nothing when no event is hidden, so it can be called again without harm.
    if (now.hidden != GuiEvent::Used) now.event.type = std::exchange(now.hidden, GuiEvent::Used);
}

Rect DebugGui::Window(int id, const Rect& place, const Callback<void(int)>& content, std::string_view title,
                      const GuiStyle* style)
{
    State& now = Now();
    // The window counts its elements from the start under its own id, and the count outside goes
    // on afterwards as if the window weren't there.
    const Control last = std::exchange(now.last, {now.last.component, id});
    // The place that the frame takes in the list, if this pass records it. It must come before the
    // content to lie beneath it, though its height is known only afterwards.
    const size_t frame = now.drawn.size();
    Show(Element::OfWindow, place, title, Or(style, skin().window));
    const Vector2 origin = std::exchange(now.origin, now.origin + place.position());
    const size_t depth = now.flows.size();
    now.flows.push_back({Gap, place.width - Gap, place.height - Gap, {Gap, title.empty() ? Gap : TitleHeight}});
    now.dragged = {};
    // Pointer events go to the topmost window alone. For the others the event is put away as Used
    // while their content runs, and Reveal() brings it back for what comes next.
    if ((now.event.isPointer() || now.event.type == GuiEvent::Scroll) && id != now.windowAtPointer)
        now.hidden = std::exchange(now.event.type, GuiEvent::Used);
    content(id);
    Reveal();
    // The frame grows with its content but doesn't shrink: 100 high with a pen at 150 becomes 150.
    // This reads the window's own flow, so content must not close more flows than it has opened.
    if (frame < now.drawn.size()) now.drawn[frame].area.height = std::max(place.height, now.flows[depth].pen.y) * now.scale;
    now.flows.resize(depth);  // content may leave rows open
    now.origin = origin, now.last = last;
    // The window doesn't remember its place; the caller must pass the returned one next time for a
    // drag to last.
    return {place.x + now.dragged.x, place.y + now.dragged.y, place.width, place.height};
}

void DebugGui::DragWindow(const Rect& handle)
{
    State& now = Now();
    if (!IsHeld(NextControl(), handle)) return;
    // Window() cleared this before the content ran and adds it to the place it returns.
    if (now.event.type == GuiEvent::PointerDrag) now.dragged = now.event.delta;
    now.event.Use();
}

int DebugGui::NewPassiveId()
{
    constexpr int First = 1 << 20;
    // The count starts again in each pass, so the same order of calls gives the same ids
    // throughout a frame.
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

bool DebugGui::Press(std::string_view label)
{
    // The label waits, through further frames if need be, until an element with that text takes
    // it. A new one replaces it, and false says that the one before was still waiting.
    return std::exchange(Now().label, std::string(label)).empty();
}

int DebugGui::WindowAt(Vector2 pixel)
{
    int window = NoWindow;
    // Goes on to the end, because windows drawn later lie on top and the last match wins. Recorded
    // areas are in pixels, as the argument must be.
    for (const Element& element : shown()) {
        if (element.kind == Element::OfWindow && element.area.Contains(pixel)) window = element.window;
    }
    return window;
}

/// Each component finds the same conditions, whatever the one before has left.
static void BeginComponent()
{
    State& now = Now();
    // Restores an event that a window of the component before may have left hidden.
    Reveal();
    now.scale = 1;
    now.skin = {};
    now.origin = {};
    now.last = {now.last.component + 1};
    now.flows.clear();
    // The scale is 1 again, so position and movement are taken anew in pixels. A scroll delta
    // stays as the event brought it.
    now.event.position = now.pointer;
    if (now.event.isPointer()) now.event.delta = now.moved;
}

void DebugGui::RunPass(GuiEvent event)
{
    State& now = Now();
    event.shift = DeviceInput::key(KeyCode::LeftShift) || DeviceInput::key(KeyCode::RightShift);
    event.control = DeviceInput::key(KeyCode::LeftControl) || DeviceInput::key(KeyCode::RightControl);
    // Cleared before any element sees the press, so a press beside all fields takes the focus
    // away.
    if (event.type == GuiEvent::PointerDown) now.held = now.focused = {};
    // Looked up just for a press or a scroll. A drag and a release keep the window of the press,
    // even when the pointer leaves it.
    if (event.type == GuiEvent::PointerDown || event.type == GuiEvent::Scroll) now.windowAtPointer = WindowAt(now.pointer);
    now.event = event;
    now.last = {};
    now.passiveIds = 0;
    Passes::Run(Passes::Gui, &BeginComponent);
}

void DebugGui::RunFrame()
{
    State& now = Now();
    const std::u16string_view typed = DeviceInput::typed();
    const Vector2 mouse = DeviceInput::mousePosition();
    // The mouse counts from the bottom and the GUI from the top: on a screen 1080 high, 1000
    // becomes 80.
    const Vector2 pointer{mouse.x, static_cast<float>(ScreenInfo::height) - mouse.y};
    now.moved = pointer - std::exchange(now.pointer, pointer);
    if (!Passes::IsEmpty(Passes::Gui)) {
        if (!now.label.empty()) RunPass({.type = GuiEvent::Press});
        if (DeviceInput::mouseDown(0)) RunPass({.type = GuiEvent::PointerDown});
        // Movement in the frame of the press happened before or with it, so it doesn't count as a
        // drag.
        if (DeviceInput::mouse(0) && !DeviceInput::mouseDown(0) && now.moved.SquaredLength() > 0)
            RunPass({.type = GuiEvent::PointerDrag});
        if (DeviceInput::mouseUp(0)) RunPass({.type = GuiEvent::PointerUp});
        if (DeviceInput::scrollDelta().SquaredLength() > 0)
            RunPass({.type = GuiEvent::Scroll, .delta = DeviceInput::scrollDelta()});
        // A key that has written something comes with its character.
        for (const KeyCode key : DeviceInput::keysDown()) {
            // Keys whose character is among the typed ones are left to the loop below; otherwise a
            // field would see one keystroke twice.
            if (std::none_of(typed.begin(), typed.end(), [key](char16_t c) { return KeyOf(c) == key; }))
                RunPass({.type = GuiEvent::KeyDown, .keyCode = key});
        }
        for (const char16_t c : typed) RunPass({.type = GuiEvent::KeyDown, .keyCode = KeyOf(c), .character = c});
        for (const KeyCode key : DeviceInput::keysUp()) RunPass({.type = GuiEvent::KeyUp, .keyCode = key});
        // Comes last, so that it draws what this frame's input has changed.
        RunPass({.type = GuiEvent::Draw});
    }
    // Done even if no pass has run, so that the list empties when the last GUI component is gone.
    // Swapping lets both lists keep their memory.
    now.shown.swap(now.drawn);
    now.drawn.clear();
    if (!now.shown.empty()) DrawShown();
}

static const struct GuiFrame {
    GuiFrame()
    {
        constexpr int AfterOverlays = -10;
        // Registered while static objects are set up, so no other code has to start the GUI.
        FrameLoop::AddHook(FramePoint::Render, AfterOverlays, &DebugGui::RunFrame);
    }
} guiFrame;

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
