#pragma once

#include "host/ui/controls/selectable.h"

namespace host
{

class Canvas;
class Image;
class Text;
class Toggle;

/// Shows the chosen one of several options; a click opens the list of all.
class Dropdown : public Selectable, public IPointerClick, public ISubmit, public ICancel
{
public:
    struct Option {
        std::string text;
        Ref<Sprite> image;
        static void Describe(TypeBuilder<Option>& t);
    };

    Ref<RectTransform> listTemplate;  // an inactive list, with a toggle for an item
    Ref<Text> captionText, itemText;
    Ref<Image> captionImage, itemImage;
    std::vector<Option> options;  // `RefreshShown` after a change
    Event<int> onValueChanged;

    int value() const { return value_; }
    void SetValue(int value) { Set(value, true); }
    void SetValueWithoutNotify(int value) { Set(value, false); }
    void RefreshShown();

    void Show(), Hide();
    bool isOpen() const { return static_cast<bool>(list); }

    void OnPointerClick(PointerEvent& event) override;
    void OnSubmit(PointerEvent& event) override;
    void OnCancel(PointerEvent& event) override;
    static void Describe(TypeBuilder<Dropdown>& t);

protected:
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;

    /// Covers everything behind the open list: a click there closes it.
    virtual Ref<GameObject> CreateBlocker(Canvas& rootCanvas);
    virtual void DestroyBlocker(GameObject* blocker);

private:
    void Set(int value, bool notify);
    int Clamped(int value) const;
    static void ShowOption(const Option& option, Text* text, Image* image);
    void AddItem(int index, GameObject& itemTemplate, RectTransform& content);
    void OnItem(int index, bool on);

    int value_ = 0;
    Ref<GameObject> list, blocker;
};

/// The parts of an item, so that its copies have them too.
class DropdownItem : public UiComponent
{
public:
    Ref<Text> text;
    Ref<Image> image;
    Ref<Toggle> toggle;

    static void Describe(TypeBuilder<DropdownItem>& t);
};

}
