#pragma once

#include "script/lua_table.h"
#include "ui/framework/i_clear.h"
#include "ui/widgets/drag/drag_helpers.h"

namespace Draxen
{

/// A skill in a vertical list, whose icon the player drags out sideways.
class SkillSystemDragItem : public Component, public IBeginDrag, public IDrag, public IEndDrag, public IClear
{
public:
    Callback<void(Held<LuaTable>)> onDragBegin;
    Callback<void(Vector3, Held<LuaTable>)> onDragEnd;  // with the icon's place in the world

    /// Both callbacks get `param`.
    void SetDragTarget(Transform& icon, Held<LuaTable> param, Callback<void(Held<LuaTable>)> dragBegin,
                       Callback<void(Vector3, Held<LuaTable>)> dragEnd);
    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;
    void OnClear() override;

    static void Describe(TypeBuilder<SkillSystemDragItem>& t);

protected:
    void OnDisable() override { ShowTarget(false); }
    void OnDestroy() override { OnClear(); }

private:
    bool Scrolls() const { return !isHorizontal && lists.scrollRect; }
    void ShowTarget(bool shown);

    Ref<RectTransform> target;
    SurroundingLists lists{this};
    Held<LuaTable> param;
    float horizontalAngle = 50;
    bool isHorizontal = false;
};

}
