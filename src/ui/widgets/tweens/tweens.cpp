/*
 * Implements the concrete tweens, most of them as a pair: `ResetTween` writes the start value and
 * `BeginPlay` gives `Run` a getter, a setter and the end value. `Run` starts from the present
 * value, so `from` takes effect only through the reset that `BaseTween::Play` makes beforehand. In
 * the Incremental style that reset is left out and the tween goes on from wherever the property
 * stands. Where a target is optional, the tween falls back on its own object.
 */
#include "ui/widgets/tweens/tweens.h"

#include "core/engine/game_object_ex.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas_group.h"
#include "host/ui/graphic.h"

namespace Draxen
{

// Fills an unset `target` from the tween's object and keeps it. False means there is no graphic,
// and the callers then do nothing.
static bool FindGraphic(Ref<Graphic>& target, const Component& tween)
{
    if (!target) target = tween.gameObject().GetComponent<Graphic>();
    return static_cast<bool>(target);
}

// Reads the present colour at each step, so a change of red, green or blue made during the tween
// survives.
static void SetAlpha(Graphic& graphic, float alpha)
{
    graphic.SetColor(graphic.color().WithAlpha(alpha));
}

void AlphaTween::ResetTween()
{
    if (FindGraphic(target, *this)) SetAlpha(*target, from);
}

void AlphaTween::BeginPlay()
{
    if (FindGraphic(target, *this)) Run(*target, [](Graphic& graphic) { return graphic.color().a; }, &SetAlpha, to);
}

void ColorTween::ResetTween()
{
    if (FindGraphic(target, *this)) target->SetColor(from);
}

void ColorTween::BeginPlay()
{
    if (FindGraphic(target, *this)) Run(*target, &Graphic::color, &Graphic::SetColor, to);
}

// Evaluated at each call, so a newly set `target` counts from the next reset or play.
CanvasGroup& CanvasGroupTween::Group()
{
    return *GameObjectEx::GetOrAddComponent<CanvasGroup>(target ? *target : gameObject());
}

void CanvasGroupTween::ResetTween()
{
    Group().alpha = from;
}

void CanvasGroupTween::BeginPlay()
{
    // `alpha` is a plain data member: a member pointer can read it, but writing takes a lambda.
    Run(Group(), &CanvasGroup::alpha, [](CanvasGroup& group, float alpha) { group.alpha = alpha; }, to);
}

// The first call records the origin, and both `ResetTween` and `BeginPlay` come through here
// before they move anything. Shelving clears it, so a reused object records its new place.
RectTransform& MoveTween::Moved()
{
    RectTransform& rect = *GameObjectEx::GetOrAddComponent<RectTransform>(gameObject());
    if (!origin) origin = rect.anchoredPosition3D();
    return rect;
}

void MoveTween::ResetTween()
{
    Moved().SetAnchoredPosition3D(*origin);
}

void MoveTween::BeginPlay()
{
    RectTransform& rect = Moved();
    // The end is counted from the origin, not from the present place, so repeated plays don't
    // drift. With origin (10, 0, 0) and `add` (0, 50, 0), every play ends at (10, 50, 0).
    Run(rect, &RectTransform::anchoredPosition3D, &RectTransform::SetAnchoredPosition3D, *origin + add);
}

void PositionTween::ResetTween()
{
    // Local values, so the movement is relative to the parent.
    transform().SetLocalPosition(from);
}

void PositionTween::BeginPlay()
{
    Run(transform(), &Transform::localPosition, &Transform::SetLocalPosition, to);
}

void RotationTween::ResetTween()
{
    transform().SetLocalEulerAngles(from);
}

void RotationTween::BeginPlay()
{
    // Uses the engine's own rotation tween, because `rotateMode` has to decide the way round. The
    // duration is passed here, as this overload of `Run` doesn't set it.
    Run(TweenEngine::Rotate(transform(), to, rotateMode, duration));
}

void ScaleTween::ResetTween()
{
    // One number scales all three axes: 0.9 becomes (0.9, 0.9, 0.9).
    transform().SetLocalScale(Vector3::One * from);
}

void ScaleTween::BeginPlay()
{
    Run(transform(), &Transform::localScale, &Transform::SetLocalScale, Vector3::One * to);
}

// Unlike `ScaleTween`, this can scale another object; an unset `target` becomes its own object and
// stays so.
Transform& ScaleTweenEx::Scaled()
{
    if (!target) target = &gameObject();
    return target->transform();
}

void ScaleTweenEx::ResetTween()
{
    Scaled().SetLocalScale(from);
}

void ScaleTweenEx::BeginPlay()
{
    Run(Scaled(), &Transform::localScale, &Transform::SetLocalScale, to);
}

// False if the object has no rect transform; reset and play then do nothing.
bool SizeDeltaTween::FindTarget()
{
    if (!target) target = gameObject().rectTransform();
    return static_cast<bool>(target);
}

void SizeDeltaTween::ResetTween()
{
    if (FindTarget()) target->SetSizeDelta(from);
}

void SizeDeltaTween::BeginPlay()
{
    if (FindTarget()) Run(*target, &RectTransform::sizeDelta, &RectTransform::SetSizeDelta, to);
}

// Takes both ends from the markers, or leaves the old ones if a marker is missing. With `from` at
// x 0 and `to` at x 100, a reversed run gets `fromPos` 100 and `toPos` 0.
void MovePosition::ReadMarkers()
{
    if (!from || !to) return;
    fromPos = from->transform().position();
    toPos = to->transform().position();
    if (isReverse) std::swap(fromPos, toPos);
}

void MovePosition::ResetTween()
{
    target->transform().SetPosition(from->transform().position());
}

void MovePosition::BeginPlay()
{
    // Read again at each play, since the markers may have moved since `Awake`.
    ReadMarkers();
    // Sets the start itself, because a reversed run begins at the `to` marker, while `ResetTween`
    // goes to `from`.
    target->transform().SetPosition(fromPos);
    Run(target->transform(), &Transform::position, &Transform::SetPosition, toPos);
}

void AlphaTween::Describe(TypeBuilder<AlphaTween>& t)
{
    t.Name("Host.UI.AlphaTween").Base<BaseTween>();
    t.Saved("from", &AlphaTween::from);
    t.Saved("to", &AlphaTween::to);
    t.Saved<Access::None>("target", &AlphaTween::target);
}

void ColorTween::Describe(TypeBuilder<ColorTween>& t)
{
    t.Name("Host.UI.ColorTween").Base<BaseTween>();
    t.Saved("from", &ColorTween::from);
    t.Saved("to", &ColorTween::to);
    t.Saved<Access::None>("target", &ColorTween::target);
}

void CanvasGroupTween::Describe(TypeBuilder<CanvasGroupTween>& t)
{
    t.Name("Host.UI.CanvasGroupTween").Base<BaseTween>();
    t.Saved("from", &CanvasGroupTween::from);
    t.Saved("to", &CanvasGroupTween::to);
    t.Saved("target", &CanvasGroupTween::target);
}

void MoveTween::Describe(TypeBuilder<MoveTween>& t)
{
    t.Name("Host.UI.MoveTween").Base<BaseTween>();
    // Only the offset is saved; the origin is taken at run time.
    t.Saved("_add", &MoveTween::add);
}

void PositionTween::Describe(TypeBuilder<PositionTween>& t)
{
    t.Name("Host.UI.PositionTween").Base<BaseTween>();
    t.Saved("from", &PositionTween::from);
    t.Saved("to", &PositionTween::to);
}

void RotationTween::Describe(TypeBuilder<RotationTween>& t)
{
    t.Name("Host.UI.RotationTween").Base<BaseTween>();
    t.Saved("from", &RotationTween::from);
    t.Saved("to", &RotationTween::to);
    t.Saved<Access::None>("rotateMode", &RotationTween::rotateMode);
}

void ScaleTween::Describe(TypeBuilder<ScaleTween>& t)
{
    t.Name("Host.UI.ScaleTween").Base<BaseTween>();
    t.Saved("from", &ScaleTween::from);
    t.Saved("to", &ScaleTween::to);
}

void ScaleTweenEx::Describe(TypeBuilder<ScaleTweenEx>& t)
{
    t.Name("Host.UI.ScaleTweenEx").Base<BaseTween>();
    t.Saved("from", &ScaleTweenEx::from);
    t.Saved("to", &ScaleTweenEx::to);
    t.Saved("target", &ScaleTweenEx::target);
}

void SizeDeltaTween::Describe(TypeBuilder<SizeDeltaTween>& t)
{
    t.Name("Host.UI.SizeDeltaTween").Base<BaseTween>();
    t.Saved("from", &SizeDeltaTween::from);
    t.Saved("to", &SizeDeltaTween::to);
    t.Saved<Access::None>("target", &SizeDeltaTween::target);
}

void MovePosition::Describe(TypeBuilder<MovePosition>& t)
{
    t.Name("Host.UI.MovePosition").Base<BaseTween>();
    t.Saved("target", &MovePosition::target);
    t.Saved("from", &MovePosition::from);
    t.Saved("to", &MovePosition::to);
    // `ReadMarkers` overwrites both positions whenever both markers are set.
    t.Saved<Access::None>("fromPos", &MovePosition::fromPos);
    t.Saved<Access::None>("toPos", &MovePosition::toPos);
    t.Saved<Access::None>("isReverse", &MovePosition::isReverse);
    t.Method("Inverse", &MovePosition::Inverse);
    t.Method("Reverse", &MovePosition::Reverse);
}

static const Registered<AlphaTween, ColorTween, CanvasGroupTween, MoveTween, PositionTween, RotationTween, ScaleTween,
                        ScaleTweenEx, SizeDeltaTween, MovePosition>
    registered;

}
