#pragma once

#include "host/device/screen_keyboard.h"
#include "host/ui/controls/selectable.h"

namespace host
{

class Text;

enum class LineType : int { SingleLine, MultiLineSubmit, MultiLineNewline };
enum class InputType : int { Standard, AutoCorrect, Password };

/// Takes a text from the keyboard while it is selected. A caret blinks where the next character goes; dragging, or the arrows
/// with shift, select what it replaces. Positions count 16-bit units.
class InputField : public Selectable, public IPointerClick, public IBeginDrag, public IDrag
{
public:
    Ref<Text> textComponent;
    Ref<Graphic> placeholder;  // seen while it is empty
    int characterLimit = 0;    // in 16-bit units; 0: none
    LineType lineType = LineType::SingleLine;
    InputType inputType = InputType::Standard;
    KeyboardType keyboardType = KeyboardType::Default;
    bool readOnly = false;

    float caretBlinkRate = 0.85f;  // times a second; 0: it doesn't
    int caretWidth = 1;
    bool customCaretColor = false;  // otherwise it has the text's
    Color caretColor{0.2f, 0.2f, 0.2f}, selectionColor{0.66f, 0.81f, 1, 0.75f};

    /// Each gets what the one before made of a new character; 0 refuses it.
    std::vector<Callback<char16_t(char16_t)>> filters;
    Event<std::string_view> onValueChanged, onEndEdit;  // once for all that was typed in a frame, or pasted

    const std::string& text() const { return text_; }
    void SetText(std::string_view text) { Set(text, true); }
    void SetTextWithoutNotify(std::string_view text) { Set(text, false); }
    bool isFocused() const { return isFocused_; }
    bool wasCanceled() const { return wasCanceled_; }  // the last editing, which left the text as it was
    bool isMultiLine() const { return lineType != LineType::SingleLine; }

    int caretPosition() const { return caret; }
    void SetCaretPosition(int position) { SelectText(position, position); }
    int selectionAnchor() const { return anchor; }  // its other end
    void SelectText(int anchor, int caret);

    void Paste(std::u16string_view added);
    void Activate() { Select(); }
    void Deactivate();

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerClick(PointerEvent& event) override;
    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnSelect(PointerEvent& event) override;
    void OnDeselect(PointerEvent& event) override;
    static void Describe(TypeBuilder<InputField>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnRectDimensionsChanged() override;
    void LateUpdate() override;
    KeyboardRequest RequestKeyboard() const;

private:
    class Caret;

    // changes of the text; true when there was one
    void Set(std::string_view text, bool notify);
    char16_t Filtered(char16_t c) const;
    bool Insert(std::u16string_view added);
    bool Erase(int from, int to);
    bool EraseSelection() { return Erase(std::min(anchor, caret), std::max(anchor, caret)); }
    bool TakeKeys(std::u16string_view typed);
    void Changed(bool notify);

    void MoveByKeys();
    int Beside(int position, int way) const;  // the next place between characters
    int LineBeside(int position, int way) const;
    int PositionAt(Vector2 screen, const PointerEvent& event) const;
    void EndEdit();

    void ShowText();
    std::u16string Characters() const;  // as they are seen
    void FindShownPart(const std::u16string& all);
    void ShowCaret(), HideCaret();
    bool isCaretLit() const;  // while it blinks
    void DrawCaret(VertexStream& mesh) const;

    std::string text_, before;  // before the editing began
    std::u16string units;
    int caret = 0, anchor = 0;
    int firstShown = 0, endShown = 0;  // the part that has room
    bool isFocused_ = false, wasCanceled_ = false;
    Ref<Caret> shownCaret;
    double caretTime = 0;  // when it began to blink
    bool wasCaretLit = false;
};

}
