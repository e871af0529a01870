/*
 * Moves a point over time, shows and hides pages, and forwards clip events to Lua, as small
 * helpers for the book. BookTween lives as a component on the object it is started for, is reused
 * by the next ValueTo there, and switches itself off at the end.
 */
#include "ui/effects/book/book_helpers.h"

#include "app/app_facade.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "host/ui/canvas_group.h"

namespace Draxen
{

void BookTween::ValueTo(GameObject& obj, Vector3 from, Vector3 to, float duration, Callback<void(Vector3)> update,
                        Callback<void()> finish)
{
    Ref<BookTween> tween = obj.GetComponent<BookTween>();
    if (!tween) tween = obj.AddComponent<BookTween>();
    tween->from = from;
    tween->to = to;
    tween->duration = duration;
    tween->elapsedTime = 0;
    tween->update = std::move(update);
    tween->finish = std::move(finish);
    tween->working = true;
    tween->SetEnabled(true);
}

void BookTween::Update()
{
    if (!working) return;
    elapsedTime += Time::deltaTime;
    if (elapsedTime < duration) {
        const float part = elapsedTime / duration;
        // Fast at first, slow at the end: at half the time, 0.5 * (0.5 - 2) is -0.75, so the point
        // is three quarters of the way along.
        update(from - (to - from) * (part * (part - 2)));
        return;
    }
    // The exact end point, free of rounding; a duration of zero comes straight here on the first
    // update.
    update(to);
    working = false;
    SetEnabled(false);
    // finish is emptied before it runs, because it may call ValueTo on this object again, which
    // writes a new finish into the member.
    std::exchange(finish, {})();
}

static bool SetShown(GameObject* page, bool shown)
{
    const Ref<CanvasGroup> group = page ? page->GetComponent<CanvasGroup>() : nullptr;
    if (!group) return false;
    group->alpha = shown ? 1 : 0;
    group->blocksRaycasts = shown;
    return true;
}

void BookUtility::ShowPage(GameObject* page)
{
    SetShown(page, true);
}

void BookUtility::HidePage(GameObject* page)
{
    // The first sibling is drawn first, so a hidden page lies under the others.
    if (SetShown(page, false)) page->transform().SetAsFirstSibling();
}

void BookUtility::CopyTransform(const Transform& from, Transform& to)
{
    to.SetPositionAndRotation(from.position(), from.rotation());
    to.SetLocalScale(from.localScale());
}

void BookAnimHelper::MoveTopToBackMost()
{
    AppFacade::instance().CallLuaFunc("dz.cmd.onBookMoveTopToBackMost", transform().Id());
}

void BookAnimHelper::NotifyMoveAnimEnd()
{
    AppFacade::instance().CallLuaFunc("dz.cmd.onBookNotifyMoveAnimEnd", transform().Id());
}

void BookTween::Describe(TypeBuilder<BookTween>& t)
{
    t.Name("BookTween").Base<Component>();
}

void BookAnimHelper::Describe(TypeBuilder<BookAnimHelper>& t)
{
    t.Name("BookAnimHelper").Base<Component>();
    t.Method<Access::None>("MoveTopToBackMost", &BookAnimHelper::MoveTopToBackMost);
    t.Method<Access::None>("NotifyMoveAnimEnd", &BookAnimHelper::NotifyMoveAnimEnd);
}

static const Registered<BookTween, BookAnimHelper> registered;

}
