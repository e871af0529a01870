#pragma once

#include "host/object/event.h"
#include "host/ui/events/event_handlers.h"
#include "host/ui/graphic.h"

namespace host
{

class Sprite;

/// The colours that a control gives its graphic.
struct ColorBlock {
    Color normalColor = Color::White, highlightedColor{0.96f, 0.96f, 0.96f}, pressedColor{0.78f, 0.78f, 0.78f},
          selectedColor{0.96f, 0.96f, 0.96f}, disabledColor{0.78f, 0.78f, 0.78f, 0.5f};
    float colorMultiplier = 1;
    float fadeDuration = 0.1f;

    static void Describe(TypeBuilder<ColorBlock>& t);
};

/// The sprites that it shows instead of the normal one.
struct SpriteState {
    Ref<Sprite> highlightedSprite, pressedSprite, selectedSprite, disabledSprite;

    static void Describe(TypeBuilder<SpriteState>& t);
};

/// The triggers that it gives the animator on its object.
struct AnimationTriggers {
    std::string normalTrigger = "Normal", highlightedTrigger = "Highlighted", pressedTrigger = "Pressed",
                selectedTrigger = "Selected", disabledTrigger = "Disabled";

    static void Describe(TypeBuilder<AnimationTriggers>& t);
};

enum class Transition : int { None, ColorTint, SpriteSwap, Animation };

/// The base of all controls: it knows whether it can be used, and shows how it is being used.
/// Classes that override its pointer functions call them first.
class Selectable : public UiComponent,
                   public IPointerDown,
                   public IPointerUp,
                   public IPointerEnter,
                   public IPointerExit,
                   public ISelect,
                   public IDeselect
{
public:
    AnimationTriggers animationTriggers;
    int navigation = 3;  // kept for content: the keys move no selection; with 0 a press doesn't select it

    Ref<Graphic> targetGraphic() const { return targetGraphic_; }
    void SetTargetGraphic(Graphic* graphic) { Change(targetGraphic_, Ref<Graphic>(graphic)); }
    Transition transition() const { return transition_; }
    void SetTransition(Transition transition) { Change(transition_, transition); }
    const ColorBlock& colors() const { return colors_; }
    void SetColors(const ColorBlock& colors) { Change(colors_, colors); }
    const SpriteState& spriteState() const { return spriteState_; }
    void SetSpriteState(const SpriteState& sprites) { Change(spriteState_, sprites); }

    bool interactable() const { return interactable_; }
    void SetInteractable(bool interactable);
    bool IsInteractable() const { return interactable_ && groupsAllow; }
    void Select();

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnPointerEnter(PointerEvent& event) override;
    void OnPointerExit(PointerEvent& event) override;
    void OnSelect(PointerEvent& event) override;
    void OnDeselect(PointerEvent& event) override;

    static void Describe(TypeBuilder<Selectable>& t);

protected:
    enum class State : uint8_t { Normal, Highlighted, Pressed, Selected, Disabled };

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnCanvasGroupChanged() override;
    void OnParentChanged() override { OnCanvasGroupChanged(); }
    void OnAnimationApplied() override { ShowState(false); }

    State state() const;
    bool isPressed() const { return isPressed_; }
    void ShowState(State state, bool atOnce);

private:
    void ShowState(bool atOnce);
    template <class T>
    void Change(T& look, const T& to)
    {
        look = to;
        ShowState(false);
    }

    Ref<Graphic> targetGraphic_;
    Transition transition_ = Transition::ColorTint;
    ColorBlock colors_;
    SpriteState spriteState_;
    bool interactable_ = true, groupsAllow = true;
    bool isInside = false, isPressed_ = false, isSelected = false;
};

}
