#include "host/ui/controls/dropdown.h"

#include "host/assets/instantiate.h"
#include "host/device/log.h"
#include "host/object/describe.h"
#include "host/render/textures/sprite.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas.h"
#include "host/ui/controls/button.h"
#include "host/ui/controls/toggle.h"
#include "host/ui/events/pointer_event.h"
#include "host/ui/events/raycaster.h"
#include "host/ui/image.h"
#include "host/ui/text/text.h"

#include <algorithm>

namespace host
{

namespace
{

constexpr int ListOrder = 30000;  // over everything else in the canvas; the blocker just below

void ShowAbove(GameObject& object, int order)
{
    const Ref<Canvas> own = object.GetComponent<Canvas>();
    Canvas& canvas = own ? *own : *object.AddComponent<Canvas>();
    canvas.overrideSorting = true;
    canvas.sortingOrder = order;
    if (!object.GetComponent<Raycaster>()) object.AddComponent<Raycaster>();
}

}

void Dropdown::Awake()
{
    Selectable::Awake();
    if (listTemplate) listTemplate->gameObject().SetActive(false);
}

void Dropdown::OnEnable()
{
    Selectable::OnEnable();
    RefreshShown();
}

void Dropdown::OnDisable()
{
    Hide();
    Selectable::OnDisable();
}

int Dropdown::Clamped(int value) const
{
    return std::clamp(value, 0, std::max(static_cast<int>(options.size()) - 1, 0));
}

void Dropdown::Set(int wanted, bool notify)
{
    const int value = Clamped(wanted);
    if (value_ == value) return;
    value_ = value;
    RefreshShown();
    if (notify) onValueChanged.Raise(value);
}

void Dropdown::RefreshShown()
{
    ShowOption(options.empty() ? Option() : options[static_cast<size_t>(Clamped(value_))], captionText.Get(), captionImage.Get());
}

void Dropdown::ShowOption(const Option& option, Text* text, Image* image)
{
    if (text) text->SetText(option.text);
    if (!image) return;
    image->SetSprite(option.image.Get());
    image->SetEnabled(static_cast<bool>(option.image));
}

void Dropdown::Show()
{
    if (!IsActive() || !IsInteractable() || list) return;
    const Ref<Toggle> toggle = listTemplate ? listTemplate->gameObject().InChildren<Toggle>(true) : nullptr;
    Canvas* const canvas = Canvas::Above(transform());
    if (!toggle || !canvas) {
        Log::Write(LogType::Error, "The dropdown \"" + name() + "\" needs a canvas, and a template with a toggle");
        return;
    }
    if (!toggle->gameObject().GetComponent<DropdownItem>()) {
        const Ref<DropdownItem> parts = toggle->gameObject().AddComponent<DropdownItem>();
        parts->text = itemText, parts->image = itemImage, parts->toggle = toggle;
    }

    list = Instantiate(&listTemplate->gameObject(), listTemplate->parent(), false);
    list->name = "Dropdown List";
    ShowAbove(*list, ListOrder);
    const Ref<DropdownItem> item = list->InChildren<DropdownItem>(true);
    RectTransform& content = *item->transform().parent()->gameObject().rectTransform();
    const float height = item->rectTransform().rect().height;
    for (size_t i = 0; i < options.size(); ++i) AddItem(static_cast<int>(i), item->gameObject(), content);
    item->gameObject().SetActive(false);
    content.SetSizeDelta({content.sizeDelta().x, height * static_cast<float>(options.size())});
    RectTransform& whole = *list->rectTransform();
    const float spare = std::max(whole.rect().height - content.rect().height, 0.0f);
    whole.SetSizeDelta({whole.sizeDelta().x, whole.sizeDelta().y - spare});
    const RectTransform& screen = canvas->rootCanvas()->rectTransform();
    if (whole.BoundsIn(screen).min().y < screen.rect().y && rectTransform().BoundsIn(screen).center.y < 0) {  // it opens upwards
        const Vector2 low = whole.anchorMin(), high = whole.anchorMax(), place = whole.anchoredPosition();
        whole.SetAnchorMin({low.x, 1 - high.y});
        whole.SetAnchorMax({high.x, 1 - low.y});
        whole.SetPivot({whole.pivot().x, 1 - whole.pivot().y});
        whole.SetAnchoredPosition({place.x, -place.y});
    }
    list->SetActive(true);
    CreateBlocker(*canvas->rootCanvas());
}

void Dropdown::AddItem(int index, GameObject& itemTemplate, RectTransform& content)
{
    const Option& option = options[static_cast<size_t>(index)];
    const Ref<GameObject> item = Instantiate(&itemTemplate, &content, false);
    item->name = "Item " + std::to_string(index) + ": " + option.text;
    item->SetActive(true);
    const Ref<DropdownItem> parts = item->GetComponent<DropdownItem>();
    ShowOption(option, parts->text.Get(), parts->image.Get());
    parts->toggle->SetIsOnWithoutNotify(index == value_);
    parts->toggle->onValueChanged.Add(this, &Dropdown::OnItem, index);

    RectTransform& rect = *item->rectTransform();
    const float height = rect.rect().height;
    rect.SetAnchorMin({rect.anchorMin().x, 1});
    rect.SetAnchorMax({rect.anchorMax().x, 1});
    rect.SetSizeDelta({rect.sizeDelta().x, height});
    rect.SetAnchoredPosition({rect.anchoredPosition().x, -height * (static_cast<float>(index) + 1 - rect.pivot().y)});
}

void Dropdown::OnItem(int index, bool)
{
    SetValue(index);  // a click on the chosen one, which goes off, closes the list too
    Hide();
}

void Dropdown::Hide()
{
    DestroyLater(std::exchange(list, nullptr).Get());
    if (const Ref<GameObject> old = std::exchange(blocker, nullptr)) DestroyBlocker(old.Get());
}

Ref<GameObject> Dropdown::CreateBlocker(Canvas& rootCanvas)
{
    const Ref<GameObject> object = blocker = GameObject::Create("Blocker");
    RectTransform& rect = *object->AddComponent<RectTransform>();
    rect.SetParent(&rootCanvas.transform(), false);
    rect.SetAnchorMin(Vector2::Zero);
    rect.SetAnchorMax(Vector2::One);
    rect.SetSizeDelta({});
    ShowAbove(*object, ListOrder - 1);
    object->AddComponent<Image>()->SetColor(Color::Clear);
    object->AddComponent<Button>()->onClick.Add(this, &Dropdown::Hide);
    return object;
}

void Dropdown::DestroyBlocker(GameObject* object)
{
    DestroyLater(object);
}

void Dropdown::OnPointerClick(PointerEvent& event)
{
    if (event.button == PointerButton::Left) Show();
}

void Dropdown::OnSubmit(PointerEvent&)
{
    Show();
}

void Dropdown::OnCancel(PointerEvent&)
{
    Hide();
}

void Dropdown::Option::Describe(TypeBuilder<Option>& t)
{
    t.Name("Host.UI.Dropdown.OptionData");
    t.Saved("text", &Option::text);
    t.Saved("image", &Option::image);
}

void Dropdown::Describe(TypeBuilder<Dropdown>& t)
{
    t.Name("Host.UI.Dropdown").Base<Selectable>();
    t.Saved("template", &Dropdown::listTemplate);
    t.Saved("captionText", &Dropdown::captionText);
    t.Saved("captionImage", &Dropdown::captionImage);
    t.Saved("itemText", &Dropdown::itemText);
    t.Saved("itemImage", &Dropdown::itemImage);
    t.Saved<Access::None>("options", &Dropdown::options);
    t.SavedProperty("value", &Dropdown::value_, &Dropdown::value, &Dropdown::SetValue);
    t.Event("onValueChanged", &Dropdown::onValueChanged);
    t.Method("SetValueWithoutNotify", &Dropdown::SetValueWithoutNotify);
    t.Method("RefreshShownValue", &Dropdown::RefreshShown);
    t.Method("Show", &Dropdown::Show);
    t.Method("Hide", &Dropdown::Hide);
}

void DropdownItem::Describe(TypeBuilder<DropdownItem>& t)
{
    t.Name("Host.UI.DropdownItem").Base<UiComponent>();
    t.Saved("text", &DropdownItem::text);
    t.Saved("image", &DropdownItem::image);
    t.Saved("toggle", &DropdownItem::toggle);
}

static const Registered<Dropdown, DropdownItem, Dropdown::Option> registered;

}
