#pragma once

#include "character/render/materials.h"
#include "character/render/model_part.h"

#include <algorithm>

namespace Draxen::Game
{

/// A fade shorter than 0.03 seconds switches at once, and so does one whose duration is no number.
constexpr bool IsInstant(float duration)
{
    return !(duration >= 0.03f);
}

/// A change to the materials of some parts of a model that fades in and out.
class ModelEffect
{
public:
    ModelPart part = ModelPart::None;
    bool active = false, isFading = false;
    float speed = 0;     // progress per second
    float progress = 0;  // 1 is full strength
    float elapsed = 0;   // seconds since the fade-in began

    virtual ~ModelEffect() = default;

    void StartFadeIn(float duration);          // always from 0
    void StartFadeOut(float duration);         // always from 1
    virtual bool UpdateTick(float deltaTime);  // true when the materials must be written again
    virtual void Destroy() { active = false; }
    virtual void ApplyToMaterial(const Materials& materials) const {}
};

/// The effects of one kind on one model: at most one for each mask of parts, and always the default one for `All`. A reference
/// to an effect lasts until the set changes.
template <class T>
class ModelEffectSet
{
public:
    ModelEffectSet() { whole.part = ModelPart::All; }

    /// Inactive: a new one, or the part's earlier one, reset.
    T& CreateEffect(ModelPart part)
    {
        T* effect = Find(part);
        if (effect)
            effect->Destroy();
        else
            effect = &narrower.emplace_back();
        effect->part = part;
        return *effect;
    }

    /// The effect of exactly that part; the default one only while it is active.
    T* GetEffect(ModelPart part) { return part == ModelPart::All && !whole.active ? nullptr : Find(part); }

    /// The narrowest effect that covers the part, active or not.
    const T& DispatchEffect(ModelPart part) const
    {
        const T* best = &whole;
        for (const T& effect : narrower) {
            if (Covers(effect.part, part) && effect.part < best->part) best = &effect;
        }
        return *best;
    }

    bool DestroyEffect(ModelPart part)
    {
        T* effect = GetEffect(part);
        if (!effect) return false;
        effect->Destroy();
        std::erase_if(narrower, [&](const T& other) { return other.part == part; });
        return true;
    }

    bool isIdle() const { return narrower.empty() && !whole.active && !whole.isFading; }

    /// Returns the parts whose materials must be written again. Those of an effect that has ended show the next wider one.
    ModelPart UpdateTick(float deltaTime)
    {
        ModelPart changed = whole.UpdateTick(deltaTime) ? whole.part : ModelPart::None;
        if (!whole.active) whole.Destroy();
        for (T& effect : narrower) {
            if (effect.UpdateTick(deltaTime) || !effect.active) changed = changed | effect.part;
        }
        std::erase_if(narrower, [](const T& effect) { return !effect.active; });
        return changed;
    }

private:
    T* Find(ModelPart part)
    {
        if (part == ModelPart::All) return &whole;
        const auto found = std::ranges::find(narrower, part, &T::part);
        return found == narrower.end() ? nullptr : &*found;
    }

    std::vector<T> narrower;
    T whole;
};

/// The part that scripts mean by the target option of a glow or a ufx.
constexpr ModelPart TargetOptionToModelPart(int option)
{
    switch (option) {
        case 1: return ModelPart::MainWeapon;
        case 2: return ModelPart::SecondaryWeapon;
        case 3: return ModelPart::Body;
        default: return ModelPart::All;
    }
}

}
