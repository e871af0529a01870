/*
 * Lets a list entry either scroll its list or carry an icon, depending on the direction in which
 * the drag begins. The begin step stores that direction, and Scrolls reads it at the later steps,
 * so one side gets the whole drag. SetDragTarget has to come first, as it supplies the icon, the
 * list and the callbacks.
 */
#include "ui/widgets/drag/skill_system_drag_item.h"

#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/ui/controls/scroll_view.h"

namespace Draxen
{

void SkillSystemDragItem::SetDragTarget(Transform& icon, Held<LuaTable> dragParam, Callback<void(Held<LuaTable>)> dragBegin,
                                        Callback<void(Vector3, Held<LuaTable>)> dragEnd)
{
    // Searched from the present parents, so the entry should already be in its list.
    lists.scrollRect = gameObject().InParents<ScrollView>(true).Get();
    target = icon.gameObject().rectTransform();
    param = std::move(dragParam);
    onDragBegin = std::move(dragBegin);
    onDragEnd = std::move(dragEnd);
}

void SkillSystemDragItem::ShowTarget(bool shown)
{
    if (target) target->gameObject().SetActive(shown);
}

void SkillSystemDragItem::OnBeginDrag(PointerEvent& event)
{
    if (!lists.Follows(DragStep::Begin, event)) return;
    // With 50 degrees, a delta of (10, 10) lies at 45 and carries the icon, while (5, 10) lies at
    // about 63 and scrolls. Without a list, both carry it.
    isHorizontal = IsHorizontalDrag(event.delta, horizontalAngle);
    if (Scrolls()) return lists.PassToLists(DragStep::Begin, event);
    ShowTarget(true);
    onDragBegin(param);
}

void SkillSystemDragItem::OnDrag(PointerEvent& event)
{
    if (!lists.Follows(DragStep::Move, event)) return;
    if (Scrolls()) return lists.PassToLists(DragStep::Move, event);
    if (target) target->SetLocalPosition(PointBeside(*target, event.position).WithZ());
}

void SkillSystemDragItem::OnEndDrag(PointerEvent& event)
{
    if (!lists.Follows(DragStep::End, event)) return;
    if (Scrolls()) return lists.PassToLists(DragStep::End, event);
    ShowTarget(false);
    // The icon is hidden by now but keeps its position. A lost drag hides it without calling
    // onDragEnd.
    if (target && !event.isLost) onDragEnd(target->position(), param);
}

void SkillSystemDragItem::OnClear()
{
    onDragBegin = nullptr;
    onDragEnd = nullptr;
    // Dropped with the callbacks, so that the item no longer holds the script's table.
    param = nullptr;
}

void SkillSystemDragItem::Describe(TypeBuilder<SkillSystemDragItem>& t)
{
    t.Name("Host.UI.SkillSystemDragItem").Base<Component>();
    t.Saved<Access::None>("horizontalAngle", &SkillSystemDragItem::horizontalAngle);
    t.Field<Access::Write>("onDragBegin", &SkillSystemDragItem::onDragBegin);
    t.Field<Access::Write>("onDragEnd", &SkillSystemDragItem::onDragEnd);
    t.Method("SetDragTarget", &SkillSystemDragItem::SetDragTarget);
}

static const Registered<SkillSystemDragItem> registered;

}
