#include "host/ui/controls/input_field.h"

#include "host/device/device_input.h"
#include "host/object/describe.h"
#include "host/object/utf16.h"
#include "host/ui/canvas.h"
#include "host/ui/events/event_system.h"
#include "host/ui/rect_math.h"
#include "host/ui/text/font.h"
#include "host/ui/text/text.h"

#include <algorithm>

namespace host
{

void InputField::OnEnable()
{
    Selectable::OnEnable();
    units = ToUtf16(text_);
    caret = anchor = static_cast<int>(units.size());
    ShowText();
}

void InputField::OnDisable()
{
    Deactivate();  // else a tap wouldn't select it when it is shown again
    Selectable::OnDisable();
}

void InputField::OnRectDimensionsChanged()
{
    if (IsActive()) ShowText();
}

// ---- the text

void InputField::Set(std::string_view wanted, bool notify)
{
    if (text_ == wanted) return;
    const bool wasAtEnd = caret == static_cast<int>(units.size());
    const int position = caret;
    units.clear();
    caret = anchor = 0;
    Insert(ToUtf16(wanted));
    if (!wasAtEnd) SetCaretPosition(position);
    Changed(notify);
}

void InputField::Changed(bool notify)
{
    const std::string last = std::exchange(text_, ToUtf8(units));
    ShowText();
    if (notify && text_ != last)  // a listener may set another one, which those after it hear
        onValueChanged.RaiseWith([this](const auto& listener) { listener(std::string(text_)); });
}

char16_t InputField::Filtered(char16_t c) const
{
    if (c == u'\r') c = u'\n';
    if (c < u' ' && c != u'\n') return 0;
    for (size_t i = 0; i < filters.size() && c; ++i) c = filters[i](c);
    return c >= u' ' || (c == u'\n' && isMultiLine()) ? c : u'\0';
}

static bool IsFirstOfTwo(char16_t c)
{
    return c >= 0xD800 && c < 0xDC00;
}

bool InputField::Insert(std::u16string_view added)
{
    bool changed = false;
    for (size_t i = 0; i < added.size(); ++i) {
        const char16_t c = added.substr(i).starts_with(u"\r\n") ? u'\0' : Filtered(added[i]);  // it is one line break
        if (!c) continue;
        changed = EraseSelection() || changed;
        if (characterLimit > 0 && units.size() + IsFirstOfTwo(c) >= static_cast<size_t>(characterLimit)) break;
        units.insert(units.begin() + caret++, c);
        anchor = caret;
        changed = true;
    }
    return changed;
}

bool InputField::Erase(int from, int to)
{
    if (from == to) return false;
    units.erase(units.begin() + from, units.begin() + to);
    caret = anchor = from;
    return true;
}

void InputField::Paste(std::u16string_view added)
{
    if (!readOnly && Insert(added)) Changed(true);
}

// ---- editing

KeyboardRequest InputField::RequestKeyboard() const
{
    const Text* hint = dynamic_cast<const Text*>(placeholder.Get());
    const Canvas* canvas = Canvas::Above(transform());
    const Camera* camera = canvas ? canvas->eventCamera() : nullptr;
    Vector3 corners[4];
    rectTransform().GetWorldCorners(corners);
    const Vector2 low = RectMath::WorldToScreen(corners[0], camera), high = RectMath::WorldToScreen(corners[2], camera);
    return {text_,
            keyboardType,
            inputType == InputType::AutoCorrect,
            isMultiLine(),
            inputType == InputType::Password,
            false,
            hint ? hint->text() : std::string(),
            {low.x, low.y, high.x - low.x, high.y - low.y}};
}

void InputField::OnPointerClick(PointerEvent& event)
{
    if (event.button == PointerButton::Left && !isFocused_ && IsInteractable()) Activate();
}

void InputField::OnSelect(PointerEvent& event)
{
    Selectable::OnSelect(event);
    if (isFocused_ || !IsActive() || !IsInteractable()) return;
    isFocused_ = true;
    wasCanceled_ = false;
    before = text_;
    SetCaretPosition(static_cast<int>(units.size()));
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
    EndEdit();
}

void InputField::EndEdit()
{
    if (!std::exchange(isFocused_, false)) return;
    ScreenKeyboard::Close();
    HideCaret();
    ShowText();
    onEndEdit.Raise(std::string(text_));
}

void InputField::LateUpdate()
{
    if (!isFocused_) return;
    if (DeviceInput::keyDown(KeyCode::Escape)) {
        wasCanceled_ = true;
        units = ToUtf16(before);
        caret = anchor = static_cast<int>(units.size());
        Changed(true);
        Deactivate();
        return;
    }
    std::u16string_view typed = DeviceInput::typed();
    const size_t lineBreak = typed.find_first_of(u"\r\n");
    const bool ends = lineBreak != typed.npos && lineType != LineType::MultiLineNewline;
    if (ends) typed = typed.substr(0, lineBreak);
    if (!readOnly && TakeKeys(typed)) Changed(true);
    if (!isFocused_) return;  // a listener has ended it
    MoveByKeys();
    ShowCaret();
    const bool isKeyboardGone = !readOnly && !ScreenKeyboard::isVisible;  // the player has put it away
    if (ends || isKeyboardGone) Deactivate();
}

bool InputField::TakeKeys(std::u16string_view typed)
{
    bool changed = false;
    for (size_t end = 0; (end = typed.find(u'\b')) != typed.npos; typed.remove_prefix(end + 1)) {
        changed = Insert(typed.substr(0, end)) || changed;
        changed = EraseSelection() || Erase(Beside(caret, -1), caret) || changed;
    }
    changed = Insert(typed) || changed;
    if (DeviceInput::keyDown(KeyCode::Delete)) changed = EraseSelection() || Erase(caret, Beside(caret, 1)) || changed;
    return changed;
}

// ---- caret and selection

void InputField::SelectText(int from, int to)
{
    for (int* const place : {&from, &to}) {
        *place = std::clamp(*place, 0, static_cast<int>(units.size()));
        *place += IsInCharacter(units, *place);
    }
    anchor = from, caret = to;
    ShowText();
}

int InputField::Beside(int position, int way) const
{
    const int next = std::clamp(position + way, 0, static_cast<int>(units.size()));
    return IsInCharacter(units, next) ? next + way : next;
}

void InputField::MoveByKeys()
{
    const auto isHeld = [](KeyCode left, KeyCode right) { return DeviceInput::key(left) || DeviceInput::key(right); };
    const bool selects = isHeld(KeyCode::LeftShift, KeyCode::RightShift), hasSelection = anchor != caret;
    const size_t at = static_cast<size_t>(caret), lineEnd = units.find(u'\n', at);
    int to = caret;
    for (const KeyCode key : DeviceInput::keysDown()) {
        switch (key) {
            case KeyCode::Left: to = hasSelection && !selects ? std::min(anchor, caret) : Beside(caret, -1); break;
            case KeyCode::Right: to = hasSelection && !selects ? std::max(anchor, caret) : Beside(caret, 1); break;
            case KeyCode::Up: to = LineBeside(caret, -1); break;
            case KeyCode::Down: to = LineBeside(caret, 1); break;
            case KeyCode::Home: to = at ? static_cast<int>(units.rfind(u'\n', at - 1) + 1) : 0; break;
            case KeyCode::End: to = static_cast<int>(std::min(lineEnd, units.size())); break;
            case KeyCode::A:
                if (isHeld(KeyCode::LeftControl, KeyCode::RightControl)) return SelectText(0, static_cast<int>(units.size()));
                continue;
            default: continue;
        }
        SelectText(selects ? anchor : to, to);
    }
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
    t.Saved("caretBlinkRate", &InputField::caretBlinkRate);
    t.Saved("caretWidth", &InputField::caretWidth);
    t.Saved("customCaretColor", &InputField::customCaretColor);
    t.Saved("caretColor", &InputField::caretColor);
    t.Saved("selectionColor", &InputField::selectionColor);
    t.SavedProperty("text", &InputField::text_, &InputField::text, &InputField::SetText);
    t.Property("multiLine", &InputField::isMultiLine, nullptr);
    t.Property("isFocused", &InputField::isFocused, nullptr);
    t.Property("wasCanceled", &InputField::wasCanceled, nullptr);
    t.Property("caretPosition", &InputField::caretPosition, &InputField::SetCaretPosition);
    t.Property("selectionAnchorPosition", &InputField::selectionAnchor,
               [](InputField& field, int position) { field.SelectText(position, field.caretPosition()); });
    t.Property("selectionFocusPosition", &InputField::caretPosition,
               [](InputField& field, int position) { field.SelectText(field.selectionAnchor(), position); });
    t.Event("onValueChanged", &InputField::onValueChanged);
    t.Event("onEndEdit", &InputField::onEndEdit);
    t.Method("SetTextWithoutNotify", &InputField::SetTextWithoutNotify);
    t.Method("ActivateInputField", &InputField::Activate);
    t.Method("DeactivateInputField", &InputField::Deactivate);
}

static const Registered<InputField> registered;

}
