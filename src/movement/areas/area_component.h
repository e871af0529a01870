#pragma once

#include "app/base_manager.h"
#include "host/maths/vectors.h"
#include "host/object/event.h"

namespace Draxen::Area
{

/// An area placed in the scene: a 2D collider whose y stands for the world's z. It raises its events when the tracked
/// transform goes in or out. Areas of one kind form a stack, whose last entered one applies its values.
class AreaComponent : public DZ::Core::DZBehaviour
{
public:
    enum class Trigger : int { polygon = 1, circle };
    using AreaList = std::vector<Ref<AreaComponent>>;

    static inline bool disabled = false;  // no area is tested
    static inline Ref<Transform> target;  // tracked by all areas; the main player's agent when there is none

    void CommonUpdate() { OnUpdate(); }
    bool InRange() const;
    bool InRange(Vector3 point) const;

    static void Describe(TypeBuilder<AreaComponent>& t);

    Trigger trigger = Trigger::circle;
    float height = 0;  // above the object; 0 is unlimited
    bool inRange = false;
    Event<> actionEnterArea, actionLeaveArea;

protected:
    void OnEnable() override;
    void OnDisable() override;

    virtual AreaList* areaList() { return nullptr; }  // the kind's stack
    virtual void OnUpdate();
    virtual void ApplyValue(bool fade) {}
    virtual void ApplyDefault(bool fade) {}
    virtual void CopyValue() {}

    void OnEnterArea();
    void OnLeaveArea();

    Ref<Collider2D> shape;
};

/// Keeps depth decals off while the target is inside.
class DisableDepthDecalArea : public AreaComponent
{
public:
    static void Describe(TypeBuilder<DisableDepthDecalArea>& t);

protected:
    void Awake() override;
    AreaList* areaList() override;
    void OnUpdate() override;
};

/// Casts shadows horizontally while the target is inside.
class HorizontalShadowCastArea : public AreaComponent
{
public:
    static void Describe(TypeBuilder<HorizontalShadowCastArea>& t);

protected:
    AreaList* areaList() override;
    void ApplyValue(bool) override;
    void ApplyDefault(bool) override;
};

}
