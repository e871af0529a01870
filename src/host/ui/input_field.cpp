/*
 * Edits a text while the field has the focus. Editing works on units, the UTF-16 form, with caret
 * as an index from 0 to their count; Changed then renews the UTF-8 text_ and what is shown, and
 * tells the listeners. OnSelect begins an edit and remembers the text, LateUpdate applies the keys
 * of each frame, and EndEdit closes it, whether it came from Return, Escape, deselection or
 * disabling.
 */
#include "host/ui/input_field.h"

#include "host/device/device_input.h"
#include "host/object/describe.h"
#include "host/object/utf16.h"
#include "host/scene/game_object.h"
#include "host/ui/event_system.h"
#include "host/ui/text.h"

#include <algorithm>

namespace host
{

void InputField::OnEnable()
{
    Selectable::OnEnable();
    // Only text_ is described for saving, so the units are made from it anew here.
    units = ToUtf16(text_);
    caret = static_cast<int>(units.size());
    ShowText();
}

void InputField::OnDisable()
{
    EndEdit();
    Selectable::OnDisable();
}

// ---- the text

void InputField::Set(std::string_view wanted, bool notify)
{
    if (text_ == wanted) return;
    units = ToUtf16(wanted);
    if (characterLimit > 0 && units.size() > static_cast<size_t>(characterLimit))
        units.resize(static_cast<size_t>(characterLimit));
    // The caret stays where it was unless the text has become too short for it.
    caret = std::min(caret, static_cast<int>(units.size()));
    Changed(notify);
}

// text_ comes first, as ShowText reads it, and the listeners last, so that they find the text and
// its display in agreement.
void InputField::Changed(bool notify)
{
    text_ = ToUtf8(units);
    ShowText();
    if (notify) onValueChanged.Raise(std::string(text_));  // a listener may set another one
}

void InputField::ShowText()
{
    // A password shows one star for each 16-bit unit, so a character made of two units shows two.
    if (textComponent) textComponent->SetText(inputType == InputType::Password ? std::string(units.size(), '*') : text_);
    if (placeholder) placeholder->SetEnabled(text_.empty());
}

void InputField::SetCaretPosition(int position)
{
    caret = std::clamp(position, 0, static_cast<int>(units.size()));
}

// Puts the characters in at the caret and tells whether any was accepted. It leaves calling
// Changed to the caller, who can join several edits into one event.
bool InputField::Insert(std::u16string_view added)
{
    bool changed = false;
    for (char16_t c : added) {
        if (characterLimit > 0 && units.size() >= static_cast<size_t>(characterLimit)) break;
        if (c == u'\r') c = u'\n';
        // Drops control characters, tabs among them; a line break passes only in a field of
        // several lines.
        if (c < u' ' && !(c == u'\n' && isMultiLine())) continue;
        for (size_t i = 0; i < filters.size() && c; ++i) c = filters[i](c);
        if (!c) continue;
        units.insert(units.begin() + caret++, c);
        changed = true;
    }
    return changed;
}

// Backspace passes the place before the caret and Delete the caret itself. At either end of the
// text that is out of range and nothing happens; otherwise the caret ends up where the character
// was, which is right for both keys.
bool InputField::Erase(int position)
{
    if (position < 0 || position >= static_cast<int>(units.size())) return false;
    units.erase(units.begin() + position);
    caret = position;
    return true;
}

void InputField::Paste(std::u16string_view added)
{
    if (!readOnly && Insert(added)) Changed(true);
}

// ---- editing

KeyboardRequest InputField::RequestKeyboard() const
{
    // The placeholder may be any Graphic; only a Text has words to offer as a hint.
    const Text* hint = dynamic_cast<const Text*>(placeholder.Get());
    return {text_,
            keyboardType,
            inputType == InputType::AutoCorrect,
            isMultiLine(),
            inputType == InputType::Password,
            false,
            hint ? hint->text() : std::string()};
}

void InputField::OnPointerClick(PointerEvent& event)
{
    // Only asks to be selected; the focus itself is set in OnSelect.
    if (event.button == PointerButton::Left && !isFocused_ && IsInteractable()) Activate();
}

void InputField::OnSelect(PointerEvent& event)
{
    Selectable::OnSelect(event);
    if (isFocused_ || !IsActive() || !IsInteractable()) return;
    isFocused_ = true;
    // What Escape brings back.
    before = text_;
    caret = static_cast<int>(units.size());
    if (!readOnly && !ScreenKeyboard::isVisible) ScreenKeyboard::Open(RequestKeyboard());
}

void InputField::OnDeselect(PointerEvent& event)
{
    EndEdit();
    Selectable::OnDeselect(event);
}

void InputField::Deactivate()
{
    const Ref<EventSystem> events = EventSystem::current();
    if (events && events->selected().Get() == &gameObject()) events->Select(nullptr);
    // Deselecting may have ended the edit already, and then this does nothing. It is needed where
    // another object, or none, was selected.
    EndEdit();
}

void InputField::EndEdit()
{
    // The focus is cleared before anything else, so a listener that deactivates the field again
    // returns here, and onEndEdit is raised once for an edit.
    if (!std::exchange(isFocused_, false)) return;
    ScreenKeyboard::Close();
    onEndEdit.Raise(std::string(text_));
}

void InputField::LateUpdate()
{
    if (!isFocused_) return;
    if (DeviceInput::keyDown(KeyCode::Escape)) {
        // Restored before the edit ends, so that onEndEdit carries the old text.
        Set(before, true);
        Deactivate();
        return;
    }
    const std::u16string_view typed = DeviceInput::typed();
    const bool isReturn = DeviceInput::keyDown(KeyCode::Return) || typed.find_first_of(u"\r\n") != typed.npos;
    // MultiLineSubmit accepts line breaks in a pasted text, but Return ends the edit there as in a
    // single line.
    const bool ends = isReturn && lineType != LineType::MultiLineNewline;
    if (!readOnly) {
        // When the edit ends, what was typed after the line break is dropped: "ab\rcd" adds "ab".
        bool changed = Insert(ends ? typed.substr(0, typed.find_first_of(u"\r\n")) : typed);
        // For a Return key that brought no typed character. Insert stands before the || so that it
        // runs even if something has changed already.
        if (isReturn && !ends && typed.empty()) changed = Insert(u"\n") || changed;
        if (DeviceInput::keyDown(KeyCode::Backspace)) changed = Erase(caret - 1) || changed;
        if (DeviceInput::keyDown(KeyCode::Delete)) changed = Erase(caret) || changed;
        if (changed) Changed(true);
    }
    if (DeviceInput::keyDown(KeyCode::Left)) SetCaretPosition(caret - 1);
    if (DeviceInput::keyDown(KeyCode::Right)) SetCaretPosition(caret + 1);
    if (DeviceInput::keyDown(KeyCode::Home)) SetCaretPosition(0);
    if (DeviceInput::keyDown(KeyCode::End)) SetCaretPosition(static_cast<int>(units.size()));
    // Comes last, so that onEndEdit includes what was typed in this frame.
    if (ends) Deactivate();
}

void InputField::Describe(TypeBuilder<InputField>& t)
{
    t.Name("Host.UI.InputField").Base<Selectable>();
    t.Saved("textComponent", &InputField::textComponent);
    t.Saved("placeholder", &InputField::placeholder);
    t.Saved("characterLimit", &InputField::characterLimit);
    t.Saved("lineType", &InputField::lineType);
    t.Saved("inputType", &InputField::inputType);
    t.Saved("keyboardType", &InputField::keyboardType);
    t.Saved("readOnly", &InputField::readOnly);
    t.SavedProperty("text", &InputField::text_, &InputField::text, &InputField::SetText);
    t.Property("isFocused", &InputField::isFocused, nullptr);
    t.Property("caretPosition", &InputField::caretPosition, &InputField::SetCaretPosition);
    t.Event("onValueChanged", &InputField::onValueChanged);
    t.Event("onEndEdit", &InputField::onEndEdit);
    t.Method("SetTextWithoutNotify", &InputField::SetTextWithoutNotify);
    t.Method("ActivateInputField", &InputField::Activate);
    t.Method("DeactivateInputField", &InputField::Deactivate);
}

static const Registered<InputField> registered;

}
