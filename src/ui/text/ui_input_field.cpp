/*
 * Screens typed characters one at a time through filters, and cuts the whole entry in
 * `CheckLength` after each change. `Awake` sets up both, so patterns and `replaceNewLine` must be
 * set before it. Selecting the field rests the hot keys, and deselecting or hiding it gives them
 * back.
 */
#include "ui/text/ui_input_field.h"

#include "app/app_facade.h"
#include "app/const/interface.h"
#include "host/device/screen_info.h"
#include "host/object/describe.h"
#include "host/object/utf16.h"
#include "host/ui/text/font.h"
#include "ui/framework/input_manager.h"

namespace Draxen
{

void UIInputField::Awake()
{
    // The base field is left with a limit of 0, and the authored one moves to
    // `realCharacterLimit`, which `CheckLength` applies and reports.
    const int authored = std::exchange(characterLimit, 0);
    if (realCharacterLimit == 0) realCharacterLimit = authored;  // else the scripts have set one before its first show
    InputField::Awake();
    onValueChanged.Add(this, &UIInputField::CheckLength);
    for (const std::string& pattern : patten) refused.emplace_back(ToUtf16(pattern));
    filters.emplace_back(Call(this, &UIInputField::RefuseEmoji));
    if (replaceNewLine) filters.emplace_back([](char16_t added) { return added == u'\n' ? u' ' : added; });
}

float UIInputField::keyBoardHeight() const
{
    // Scales pixels by design width over screen width: on a screen twice as wide as the design,
    // 600 pixels give 300.
    return ScreenKeyboard::area.height * GameConst::DESIGN_LAND_W / static_cast<float>(ScreenInfo::width);
}

void UIInputField::LimitWideChar()
{
    filters.emplace_back([](char16_t added) { return added > 127 ? u' ' : added; });
}

char16_t UIInputField::RefuseEmoji(char16_t added) const
{
    // A pattern sees a single 16-bit unit, so it can't match a longer sequence. A character beyond
    // 16 bits comes as two surrogates, and `\p{Cs}` refuses each of them.
    const auto matches = [&](const TextPattern& pattern) { return pattern.IsFoundIn({&added, 1}); };
    return std::ranges::any_of(refused, matches) ? u'\0' : added;
}

void UIInputField::CheckLength(std::string_view entry)
{
    const std::u16string all = ToUtf16(entry);
    if (realCharacterLimit <= 0 || std::ssize(all) <= realCharacterLimit) return;
    // One unit less is kept when the limit would split a character: with a limit of 5 and a
    // surrogate pair at indices 4 and 5, 4 units remain. The shortened text passes the check
    // above, so setting it can't lead to a second cut.
    SetText(ToUtf8(all.substr(0, static_cast<size_t>(realCharacterLimit - IsInCharacter(all, realCharacterLimit)))));
    onInputCharacterOverLimit();
}

void UIInputField::RestHotKeys(bool rest)
{
    if (AppFacade::inputManager) AppFacade::inputManager->RestHotKeys(this, rest);
}

void UIInputField::OnSelect(PointerEvent& event)
{
    InputField::OnSelect(event);  // opens the keyboard with the field's settings
    RestHotKeys(true);
    actionSelect();
}

void UIInputField::OnDeselect(PointerEvent& event)
{
    InputField::OnDeselect(event);
    RestHotKeys(false);
    actionDeselect();
}

void UIInputField::OnPointerClick(PointerEvent& event)
{
    InputField::OnPointerClick(event);
    actionClick();
}

void UIInputField::OnDisable()
{
    // Read first, because disabling the base may end the focus.
    const bool wasSelected = isFocused();
    InputField::OnDisable();
    RestHotKeys(false);
    if (wasSelected) actionDeselect();  // events don't reach a hidden field
}

void UIInputField::OnDestroy()
{
    InputField::OnDestroy();
    OnClear();
    filters.clear();
    onValueChanged.Clear();
}

void UIInputField::Describe(TypeBuilder<UIInputField>& t)
{
    t.Name("UIInputField").Base<InputField>();
    t.Property("keyBoardHeight", &UIInputField::keyBoardHeight, nullptr);
    t.Saved("realCharacterLimit", &UIInputField::realCharacterLimit);
    t.Saved<Access::None>("replaceNewLine", &UIInputField::replaceNewLine);
    t.Saved<Access::None>("patten", &UIInputField::patten);
    t.Field<Access::Write>("actionSelect", &UIInputField::actionSelect);
    t.Field<Access::Write>("actionDeselect", &UIInputField::actionDeselect);
    t.Field<Access::Write>("actionClick", &UIInputField::actionClick);
    t.Field<Access::Write>("onInputCharacterOverLimit", &UIInputField::onInputCharacterOverLimit);
}

static const Registered<UIInputField> registered;

}
