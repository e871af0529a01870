#pragma once

#include "host/device/key_code.h"
#include "host/maths/values.h"
#include "host/object/callback.h"
#include "host/ui/text/text_options.h"

#include <string>

namespace host
{

class Texture;

/// What the debug windows are asked to deal with: one event of a key or pointer, or to draw themselves. `Press` is of an element
/// by its label, without a pointer.
struct GuiEvent {
    enum Type : uint8_t { Draw, PointerDown, PointerUp, PointerDrag, Scroll, KeyDown, KeyUp, Press, Used };

    Type type = Draw;
    Vector2 position, delta;  // from the upper left, in the units of drawing
    KeyCode keyCode = KeyCode::None;
    char16_t character = 0;
    bool shift = false, control = false;

    bool isKey() const { return type == KeyDown || type == KeyUp; }
    bool isPointer() const { return type >= PointerDown && type <= PointerDrag; }
    void Use() { type = Used; }
};

/// How an element looks. Only the font's size matters for its place.
struct GuiStyle {
    int fontSize = 13;
    FontStyle fontStyle = FontStyle::Normal;
    TextAnchor alignment = TextAnchor::UpperLeft;
    Color textColor = Color::White;
    Ref<Texture> background;
    bool wordWrap = false;

    static void Describe(TypeBuilder<GuiStyle>& t);
};

struct GuiSkin {
    GuiStyle window{.alignment = TextAnchor::UpperCenter}, box{.alignment = TextAnchor::UpperCenter};
    GuiStyle button{.alignment = TextAnchor::MiddleCenter}, toggle{.alignment = TextAnchor::MiddleLeft};
    GuiStyle label, textField{.alignment = TextAnchor::MiddleLeft}, textArea, slider;
};

/// Windows for developers, drawn again in every pass by the `OnGui` of components: there is one pass for each event of a key or
/// pointer, then one that draws. Elements stand at given places, or one below the other, in rows side by side. Where windows
/// overlap, the one drawn last gets the pointer; elsewhere its events look as if they had been used.
class DebugGui
{
public:
    static GuiEvent& event();
    static GuiSkin& skin();
    static bool isEdited();             // whether one of its fields takes what is typed
    static void SetScale(float scale);  // of all that the component draws from here on

    // at a place, from the upper left of the window or screen
    static void Label(const Rect& area, std::string_view text, const GuiStyle* style = nullptr);
    static void Box(const Rect& area, std::string_view text = {}, const GuiStyle* style = nullptr);
    static void Picture(const Rect& area, Texture* texture);
    static bool Button(const Rect& area, std::string_view text, const GuiStyle* style = nullptr);  // true when it is pressed
    static bool PictureButton(const Rect& area, Texture* texture, const GuiStyle* style = nullptr);
    static bool Toggle(const Rect& area, bool on, std::string_view text, const GuiStyle* style = nullptr);
    static std::string TextField(const Rect& area, std::string text, const GuiStyle* style = nullptr);
    static std::string TextArea(const Rect& area, std::string text, const GuiStyle* style = nullptr);
    static float Slider(const Rect& area, float value, float from, float to);

    // where the next element goes; a width of 0 is as wide as the text, or as the room where there is no row
    static void BeginRow(), EndRow();
    static void Space(float size);
    static void Label(std::string_view text, float width = 0, const GuiStyle* style = nullptr);
    static bool Button(std::string_view text, float width = 0, const GuiStyle* style = nullptr);
    static bool Toggle(bool on, std::string_view text, float width = 0, const GuiStyle* style = nullptr);
    static std::string TextField(std::string text, float width = 0, const GuiStyle* style = nullptr);
    static float Slider(float value, float from, float to, float width = 0);
    /// Both return where it stands now, at the end no further than its content. A height of 0 is the rest of the window.
    static Vector2 BeginScroll(Vector2 position, float height = 0);
    static Vector2 EndScroll(Vector2 position);

    /// Draws the window's content inside it, and returns its place, which dragging changes. One that is too low for its elements
    /// is drawn higher.
    static Rect Window(int id, const Rect& place, const Callback<void(int)>& content, std::string_view title = {},
                       const GuiStyle* style = nullptr);
    static void DragWindow() { DragWindow({0, 0, 1e6f, 1e6f}); }
    static void DragWindow(const Rect& handle);  // the part of the window that moves it
    static int NewPassiveId();                   // for a window that needs no number of its own

    static constexpr int NoWindow = -1;  // instead of a window's number: outside all of them

    /// What the last drawing pass showed, also what is scrolled out of sight.
    struct Element {
        enum Kind : uint8_t { OfLabel, OfBox, OfPicture, OfButton, OfToggle, OfField, OfSlider, OfWindow } kind;
        std::string text;
        Rect area;  // on the screen, in pixels from the upper left
        int window = NoWindow;
        GuiStyle style;
        float scale = 1;       // pixels for each unit of the font's size
        float value = 0;       // of a slider, from 0 to 1, or of a toggle
        Ref<Texture> picture;  // instead of a text
        bool isInSight = true;
    };
    static const std::vector<Element>& shown();
    static int WindowAt(Vector2 pixel);  // from the upper left
    static bool Shows(std::string_view text);

private:
    friend class InputDriver;
    friend struct GuiFrame;

    /// Presses the first element with that label in the next frame. Returns whether the last one was found.
    static bool Press(std::string_view label);
    static void RunPass(GuiEvent event);
    static void DrawShown();
    static void RunFrame();
};

}
