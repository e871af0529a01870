#pragma once

#include "core/names.h"
#include "host/ui/controls/input_field.h"
#include "ui/framework/i_clear.h"
#include "ui/text/text_pattern.h"

namespace Draxen
{

/// An input field that refuses what the fonts can't show, reports entries over its limit, and keeps hot keys off while it
/// is selected.
class UIInputField : public InputField, public IClear
{
public:
    Callback<void()> actionSelect, actionDeselect, actionClick, onInputCharacterOverLimit;
    int realCharacterLimit = 0;  // in 16-bit units; none unless above 0
    bool replaceNewLine = true;  // by a space
    std::vector<std::string> patten{R"(\p{Cs})", R"(\p{Co})", R"(\p{Cn})", R"([\u2702-\u27B0])"};  // refused; read when it wakes

    float keyBoardHeight() const;  // units of the landscape design
    void LimitWideChar();          // all beyond ASCII become spaces
    void OnClear() override { actionSelect = actionDeselect = actionClick = onInputCharacterOverLimit = nullptr; }

    void OnSelect(PointerEvent& event) override;
    void OnDeselect(PointerEvent& event) override;
    void OnPointerClick(PointerEvent& event) override;

    static void Describe(TypeBuilder<UIInputField>& t);

protected:
    void Awake() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    char16_t RefuseEmoji(char16_t added) const;
    void CheckLength(std::string_view entry);
    void RestHotKeys(bool rest);

    std::vector<TextPattern> refused;
};

}
