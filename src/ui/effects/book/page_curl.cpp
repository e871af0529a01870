/*
 * Bends a page around a moving fold, and plays clips by unscaled time. PageCurl nests the mask in
 * the root, the front in the mask and the back in the front, then derives the fold from where the
 * back stands against the front's corner. Moving the mask drags its children along, so the front
 * returns to the root's pose before the measuring and again afterwards. UnscaleAnimation samples
 * its clip at the time passed since it was enabled.
 */
#include "ui/effects/book/page_curl.h"

#include "core/engine/animation_clip_ex.h"
#include "host/animation/animation_clip.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "ui/effects/book/page_fold.h"

namespace Draxen::GUIs
{

void PageCurl::OnEnable()
{
    if (!isComplete()) return;
    Mask->SetParent(root.Get(), false);  // a panel that unfolds has no size yet
    Front->SetParent(Mask.Get(), false);
    Back->SetParent(Front.Get(), false);
    Mask->SetLocalPosition({});
    Mask->SetPivot({0.5f, 0});
    if (hasShadows()) {
        ShadowBack->SetParent(Back.Get(), false);
        ShadowBack->SetLocalPosition({});
        ShadowFront->SetLocalPosition({});
    } else if (ShadowBack) {
        ShadowBack->gameObject().SetActive(false);
    }
    Front->SetLocalPosition({});
    Front->SetPivot({});
    Back->SetLocalPosition({Front->rect().width, 0, 0});
    Back->SetPivot({});
}

void PageCurl::ResetFront()
{
    Front->SetPositionAndRotation(root->position(), root->rotation());
}

void PageCurl::LateUpdate()
{
    if (!isComplete()) return;
    ResetFront();
    Vector3 corners[4];
    Front->GetWorldCorners(corners);
    const Vector3 corner = corners[3], back = Back->position(), middle = (corner + back) / 2;
    const auto steady = [](float value) {
        return Mathx::Round(value * 10000) / 10000 + 0.0f;
    };  // never -0, which turns the angle
    const Vector3 way = root->rotation().Inverse() * (corner - back);
    // For way (1, -1), a back that has moved left and up, the direction is 45 and so is the fold:
    // the mask turns by 45 degrees and the back by -90.
    const float fold = 90 - PageFold::DirectionOf({steady(way.x), steady(-way.y)});
    const auto turned = [this](float angle) { return root->rotation() * Quaternion::Euler(0, 0, angle); };

    // This survives the mask's move, because ResetFront then returns the front, and the back with
    // it, to the pose it has here.
    Back->SetRotation(turned(2 * fold - 180));
    Mask->SetPositionAndRotation(middle, turned(fold));
    ResetFront();  // it has moved with the mask
    if (!hasShadows()) return;
    ShadowBack->SetPositionAndRotation(middle, turned(fold + 90));
    ShadowFront->SetPositionAndRotation(middle, turned(fold + 270));
}

void UnscaleAnimation::OnEnable()
{
    startTick = Time::unscaledTime;
}

void UnscaleAnimation::Update()
{
    if (!clip) return;
    const float time = Time::unscaledTime - startTick;
    // std::fmod by a zero length would give NaN. After 5 seconds a looping clip of 2 is sampled at
    // 1; without loop the time runs on past the end.
    AnimationClipEx::SampleAnimationEx(clip.Get(), &gameObject(),
                                       loop && clip->length() > 0 ? std::fmod(time, clip->length()) : time);
}

void PageCurl::Describe(TypeBuilder<PageCurl>& t)
{
    t.Name("Draxen.GUIs.PageCurl").Base<Component>();
    t.Saved("root", &PageCurl::root);
    t.Saved("Back", &PageCurl::Back);
    t.Saved("Front", &PageCurl::Front);
    t.Saved("Mask", &PageCurl::Mask);
    t.Saved("ShadowBack", &PageCurl::ShadowBack);
    t.Saved("ShadowFront", &PageCurl::ShadowFront);
    t.Saved("enableShadow", &PageCurl::enableShadow);
}

void UnscaleAnimation::Describe(TypeBuilder<UnscaleAnimation>& t)
{
    t.Name("Draxen.GUIs.UnscaleAnimation").Base<Component>();
    t.Saved("clip", &UnscaleAnimation::clip);
    t.Saved("loop", &UnscaleAnimation::loop);
}

static const Registered<PageCurl, UnscaleAnimation> registered;

}
