#pragma once

#include "host/device/screen_keyboard.h"
#include "host/ui/selectable.h"

namespace host
{

class Text;

enum class LineType : int { SingleLine, MultiLineSubmit, MultiLineNewline };
enum class InputType : int { Standard, AutoCorrect, Password };

/// Takes a text from the keyboard while it is selected.
class InputField : public Selectable, public IPointerClick
{
public:
    Ref<Text> textComponent;
    Ref<Graphic> placeholder;  // seen while it is empty
    int characterLimit = 0;    // in 16-bit units; 0: none
    LineType lineType = LineType::SingleLine;
    InputType inputType = InputType::Standard;
    KeyboardType keyboardType = KeyboardType::Default;
    bool readOnly = false;

    /// Each gets what the one before made of a new character; 0 refuses it.
    std::vector<Callback<char16_t(char16_t)>> filters;
    Event<std::string_view> onValueChanged, onEndEdit;  // once for all that was typed in a frame, or pasted

    const std::string& text() const { return text_; }
    void SetText(std::string_view text) { Set(text, true); }
    void SetTextWithoutNotify(std::string_view text) { Set(text, false); }
    bool isFocused() const { return isFocused_; }
    int caretPosition() const { return caret; }
    void SetCaretPosition(int position);
    bool isMultiLine() const { return lineType != LineType::SingleLine; }

    void Paste(std::u16string_view added);
    void Activate() { Select(); }
    void Deactivate();

    void OnPointerClick(PointerEvent& event) override;
    void OnSelect(PointerEvent& event) override;
    void OnDeselect(PointerEvent& event) override;
    static void Describe(TypeBuilder<InputField>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;
    void LateUpdate() override;
    KeyboardRequest RequestKeyboard() const;

private:
    void Set(std::string_view text, bool notify);
    bool Insert(std::u16string_view added);
    bool Erase(int position);
    void Changed(bool notify);
    void ShowText();
    void EndEdit();

    std::string text_, before;  // before the editing began
    std::u16string units;
    int caret = 0;
    bool isFocused_ = false;
};

}
