#include "host/object/utf16.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "host/ui/controls/input_field.h"
#include "host/ui/events/pointer_event.h"
#include "host/ui/layout/layout_element.h"
#include "host/ui/rect_math.h"
#include "host/ui/text/font.h"
#include "host/ui/text/text.h"
#include "host/ui/vertex_stream.h"

namespace host
{

namespace
{

/// The first number from `low` on that passes a test which all after it pass too; `high` when none does.
template <class F>
int FirstThat(int low, int high, F&& passes)
{
    while (low < high) {
        const int middle = low + (high - low) / 2;
        if (passes(middle))
            high = middle;
        else
            low = middle + 1;
    }
    return low;
}

/// Where characters stand in a text component, in the units of its rectangle.
class Places
{
public:
    enum Lines { Visible, All };

    Places(const Text& text, std::u16string characters, Lines lines = Visible)
        : characters(std::move(characters)), settings(text.SettingsFor(text.rectTransform().rect().size())),
          unitsPerPixel(1 / text.pixelsPerUnit())
    {
        if (lines == All) settings.verticalOverflow = VerticalWrap::Overflow;
        generator.Generate(this->characters, settings);
    }

    int lineCount() const { return static_cast<int>(generator.lines().size()); }
    int First(int line) const { return Line(line).firstCharacter; }
    int Last(int line) const { return line + 1 < lineCount() ? First(line + 1) - 1 : static_cast<int>(characters.size()); }
    int LineOf(int position) const
    {
        return FirstThat(0, lineCount() - 1, [&](int line) { return position <= Last(line); });
    }
    float Top(int line) const { return Line(line).top * unitsPerPixel; }
    float Bottom(int line) const { return (Line(line).top - static_cast<float>(Line(line).height)) * unitsPerPixel; }

    float Width(int from, int to)  // of whole characters
    {
        from -= IsInCharacter(characters, from), to += IsInCharacter(characters, to);
        const std::u16string_view part = std::u16string_view(characters).substr(static_cast<size_t>(from));
        return generator.PreferredWidth(part.substr(0, static_cast<size_t>(to - from)), settings) * unitsPerPixel;
    }
    /// From one place to another in a line, of which blanks may lie beyond the rectangle.
    Rect Box(int line, int from, int to)
    {
        const float end = settings.generationExtents.x * (1 - settings.pivot.x);
        const float left = std::min(Line(line).left * unitsPerPixel + Width(First(line), from), end);
        return {left, Bottom(line), std::min(Width(from, to), end - left), Top(line) - Bottom(line)};
    }
    int Nearest(Vector2 point)
    {
        if (!lineCount()) return 0;
        const int line = FirstThat(0, lineCount() - 1, [&](int line) { return point.y >= Bottom(line); });
        const float x = point.x - Line(line).left * unitsPerPixel;
        const int first = First(line), last = Last(line);
        return FirstThat(first, last, [&](int at) { return (Width(first, at) + Width(first, at + 1)) / 2 > x; });
    }

private:
    const TextLine& Line(int line) const { return generator.lines()[static_cast<size_t>(line)]; }

    std::u16string characters;
    GenerationSettings settings;
    float unitsPerPixel;
    TextGenerator generator;
};

}

/// Draws the caret or the selection, behind the text.
class InputField::Caret : public Graphic
{
public:
    Ref<InputField> field;

    void BuildMesh(VertexStream& mesh) override { field->DrawCaret(mesh); }
};

// ---- what is seen of the text

std::u16string InputField::Characters() const
{
    return inputType == InputType::Password ? std::u16string(units.size(), u'*') : units;
}

void InputField::ShowText()
{
    if (placeholder) placeholder->SetEnabled(text_.empty());
    if (!textComponent) return;
    textComponent->SetHorizontalOverflow(isMultiLine() ? HorizontalWrap::Wrap : HorizontalWrap::Overflow);
    const std::u16string all = Characters();
    FindShownPart(all);
    textComponent->SetText(
        ToUtf8(std::u16string_view(all).substr(static_cast<size_t>(firstShown), static_cast<size_t>(endShown - firstShown))));
    caretTime = Time::unscaledTime;
    if (shownCaret) shownCaret->MarkVertices();
}

/// While it is edited, the caret stays in sight.
void InputField::FindShownPart(const std::u16string& all)
{
    const int size = static_cast<int>(all.size()), seen = isFocused_ ? caret : 0;
    const Vector2 room = textComponent->rectTransform().rect().size();
    firstShown = std::min(firstShown, seen), endShown = size;
    firstShown -= IsInCharacter(all, firstShown);
    if (!size || room.x <= 0) return;
    Places places(*textComponent, all, Places::All);
    if (isMultiLine()) {
        const auto hasRoom = [&](int from, int to) { return places.Top(from) - places.Bottom(to) <= room.y; };
        const int line = places.LineOf(seen), last = places.lineCount() - 1;
        int first = places.LineOf(firstShown);
        first = FirstThat(first, line, [&](int from) { return hasRoom(from, line); });
        first = FirstThat(0, first, [&](int from) { return hasRoom(from, last); });
        firstShown = places.First(first);
        return;
    }
    const auto hasRoom = [&](int from, int to) { return places.Width(from, to) <= room.x; };
    firstShown = FirstThat(firstShown, seen, [&](int from) { return hasRoom(from, seen); });
    firstShown = FirstThat(0, firstShown, [&](int from) { return hasRoom(from, size); });
    endShown = FirstThat(seen, size, [&](int to) { return !hasRoom(firstShown, to + 1); });
}

// ---- places in it

int InputField::LineBeside(int position, int way) const
{
    if (!textComponent || !isMultiLine()) return way < 0 ? 0 : static_cast<int>(units.size());
    Places places(*textComponent, Characters(), Places::All);
    const int line = places.LineOf(position), next = line + way;
    if (next < 0 || next >= places.lineCount()) return way < 0 ? 0 : static_cast<int>(units.size());
    return places.Nearest({places.Box(line, position, position).x, places.Bottom(next)});
}

int InputField::PositionAt(Vector2 screen, const PointerEvent& event) const
{
    Vector2 local;
    if (!textComponent || !RectMath::ScreenToLocal(textComponent->rectTransform(), screen, event.pressCamera().Get(), local))
        return caret;
    return firstShown + Places(*textComponent, ToUtf16(textComponent->text())).Nearest(local);
}

void InputField::OnPointerDown(PointerEvent& event)
{
    const bool wasFocused = isFocused_;
    Selectable::OnPointerDown(event);
    if (wasFocused && event.button == PointerButton::Left) SetCaretPosition(PositionAt(event.position, event));
}

void InputField::OnBeginDrag(PointerEvent& event)
{
    if (isFocused_ && event.button == PointerButton::Left) SetCaretPosition(PositionAt(event.pressPosition, event));
}

void InputField::OnDrag(PointerEvent& event)
{
    if (isFocused_ && event.button == PointerButton::Left) SelectText(anchor, PositionAt(event.position, event));
}

// ---- the caret

bool InputField::isCaretLit() const
{
    if (caretBlinkRate <= 0) return true;
    const float period = 1 / caretBlinkRate;
    return Mathx::Repeat(Time::unscaledTime - caretTime, period) < period / 2;
}

void InputField::ShowCaret()
{
    Transform* const parent = textComponent ? textComponent->transform().parent() : nullptr;
    if (!parent) return;
    if (!shownCaret) {
        const Ref<GameObject> object = GameObject::Create("Caret");
        object->layer = textComponent->gameObject().layer;
        object->AddComponent<LayoutElement>()->SetIgnoreLayout(true);
        object->transform().SetParent(parent, false);
        object->transform().SetAsFirstSibling();
        shownCaret = object->AddComponent<Caret>();
        shownCaret->field = this;
        shownCaret->raycastTarget = false;
    }
    const RectTransform& text = textComponent->rectTransform();
    RectTransform& own = shownCaret->rectTransform();
    own.SetAnchorMin(text.anchorMin());
    own.SetAnchorMax(text.anchorMax());
    own.SetPivot(text.pivot());
    own.SetSizeDelta(text.sizeDelta());
    own.SetAnchoredPosition(text.anchoredPosition());
    own.SetLocalRotation(text.localRotation());
    own.SetLocalScale(text.localScale());
    if (std::exchange(wasCaretLit, isCaretLit()) != isCaretLit()) shownCaret->MarkVertices();
}

void InputField::HideCaret()
{
    if (shownCaret) DestroyLater(&shownCaret->gameObject());
    shownCaret = nullptr;
}

void InputField::DrawCaret(VertexStream& mesh) const
{
    if (!textComponent) return;
    Places places(*textComponent, ToUtf16(textComponent->text()));
    if (!places.lineCount()) return;
    const auto shown = [this](int position) { return std::clamp(position, firstShown, endShown) - firstShown; };
    const int from = shown(std::min(anchor, caret)), to = shown(std::max(anchor, caret));
    constexpr Vector4 WholeTexture{0, 0, 1, 1};
    if (anchor == caret) {
        if (!isCaretLit()) return;
        Rect line = places.Box(places.LineOf(to), to, to);
        line.width = std::max(static_cast<float>(caretWidth), 1 / textComponent->pixelsPerUnit());  // on a small screen, too
        mesh.AddRect(line, WholeTexture, Color32(customCaretColor ? caretColor : textComponent->color()));
        return;
    }
    for (int line = places.LineOf(from); line <= places.LineOf(to); ++line) {
        const Rect box = places.Box(line, std::max(from, places.First(line)), std::min(to, places.Last(line)));
        mesh.AddRect(box, WholeTexture, Color32(selectionColor));
    }
}

}
