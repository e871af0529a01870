#pragma once

#include "app/base_manager.h"
#include "entities/names.h"
#include "host/maths/vectors.h"
#include "host/ui/events/event_handlers.h"

namespace Draxen::GUIs
{

/// Letting go of an aimed skill over this button cancels it. There is one at a time.
class SkillCancelButton : public Component, public IPointerEnter, public IPointerExit, public IPointerUp
{
public:
    static void SetVisible(bool visible);

    void OnPointerEnter(PointerEvent& event) override;
    void OnPointerExit(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;

    static void Describe(TypeBuilder<SkillCancelButton>& t);

protected:
    void Awake() override;

private:
    inline static Ref<SkillCancelButton> instance;
};

/// Marks the edge beyond which letting go of an aimed skill cancels it. There is one at a time.
class SkillCancelRangeRemind : public Component
{
public:
    static void SetVisible(bool visible);
    static void SetState(bool isInRange);
    static void UpdatePosAndRot(Vector3 basePos, Vector3 rotPos, float range);  // that far from the base towards the knob

    static void Describe(TypeBuilder<SkillCancelRangeRemind>& t);

protected:
    void Awake() override;

private:
    inline static Ref<SkillCancelRangeRemind> instance;

    Ref<Transform> inRange, outRange;
};

/// Follows an entity on the screen, to warn of its skill.
class SkillWarningItem : public DZ::Core::DZBehaviour
{
public:
    Callback<void()> onClear;

    void Init(Entites::Entity* ent);
    void OnPlayAni() { waitAniEnd = true; }  // it clears itself when its animation has stopped
    void Clear();

    static void Describe(TypeBuilder<SkillWarningItem>& t);

protected:
    void Awake() override;
    void Update() override;
    void OnDestroy() override;

private:
    void Follow(const Entites::Entity& entity);
    void SetVisible(bool newVisible);

    uint32_t entityId = 0;
    bool visible = true, waitAniEnd = false;
    Ref<ClipPlayer> ani;
};

}
