/*
 * Extends the dropdown with option helpers that all add through `AddOptionByStringAndSprite`, and
 * with overrides that tell two callbacks about the blocker.
 */
#pragma once

#include "core/names.h"
#include "host/ui/controls/dropdown.h"
#include "ui/framework/i_clear.h"

namespace Draxen
{

/// A dropdown whose options scripts add one by one.
class UIDropdown : public Dropdown, public IClear
{
public:
    Ref<Sprite> defaultImage;  // of `AddOption`
    Callback<void()> onCreateBlocker, onDestroyBlocker;

    // Passes no sprite at all, so `defaultImage` is not used here.
    void AddOptionByString(std::string_view text) { AddOptionByStringAndSprite(text, nullptr); }
    void AddOption(std::string_view text) { AddOptionByStringAndSprite(text, defaultImage); }
    void AddOptionByStringAndSprite(std::string_view text, Ref<Sprite> sprite);
    // Doesn't refresh what is shown and leaves the value alone; the next added option or
    // `ForceSetValue` refreshes.
    void ClearOption() { options.clear(); }
    int GetOptionCount() const { return static_cast<int>(options.size()); }
    void ForceSetValue(int index);
    void SetDefaultTab(int index);  // notifies even when it is chosen already
    void OnClear() override;

    static void Describe(TypeBuilder<UIDropdown>& t);

protected:
    Ref<GameObject> CreateBlocker(Canvas& rootCanvas) override;
    void DestroyBlocker(GameObject* object) override;
};

}
