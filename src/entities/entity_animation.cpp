/*
 * Forwards animation requests from an entity to its animator view, and quietly drops them when the
 * view is absent. Playback and pose calls go through `ReadyAnimatorView`, which also demands an
 * initialised view, while parameter setters and queries need only a view that exists. The audio
 * switch for animation events is kept in the entity, so it outlasts the lack of an event view.
 */
#include "character/animation/view/animator_event_view.h"
#include "character/animation/view/animator_view.h"
#include "entities/entity.h"

namespace Draxen::Entites
{

// Gives null both for a missing view and for one not yet initialised, so callers need a single
// test. A request made too early is lost, not queued.
Ref<Game::AnimatorView> Entity::ReadyAnimatorView() const
{
    const auto view = animatorView();
    return view && view->IsInitialized() ? view : nullptr;
}

void Entity::OnAnimatorLoaded()
{
    // Hands a newly loaded event view what the entity already knows. If audio was switched off
    // before loading, the stored false reaches the view here.
    const auto events = animatorEventView();
    if (!events) return;
    events->SetEntityId(id);
    events->enablePlayAudio = aniEventPlaysAudio;
}

void Entity::SetAniEventEnablePlayAudio(bool enable)
{
    // Stored first, because there may be no event view yet; `OnAnimatorLoaded` copies the flag
    // over later.
    aniEventPlaysAudio = enable;
    if (const auto events = animatorEventView()) events->enablePlayAudio = enable;
}

// ---- States

void Entity::PlayAction(std::string_view actionName)
{
    if (const auto view = ReadyAnimatorView()) view->PlayAction(actionName);
}

void Entity::CrossFade(std::string_view actionName, float duration)
{
    if (const auto view = ReadyAnimatorView()) view->CrossFade(actionName, duration);
}

void Entity::PlayAnimation(std::string_view animName, int layer, float transitionDuration)
{
    if (const auto view = ReadyAnimatorView()) view->PlayAnimation(animName, layer, transitionDuration, 1);
}

void Entity::PlayAnimation(int animHash, int layer, float transitionDuration)
{
    if (const auto view = ReadyAnimatorView()) view->PlayAnimation(animHash, layer, transitionDuration, 1);
}

void Entity::ForcePlayAnimation(int animHash, int layer, float transitionDuration)
{
    // The lambda captures the view and the arguments by reference, so it is valid only while this
    // call is running.
    if (const auto view = ReadyAnimatorView())
        view->ForcePlay([&] { view->PlayAnimation(animHash, layer, transitionDuration, 1); });
}

void Entity::SetForbidAnim(bool forbid)
{
    if (const auto view = ReadyAnimatorView()) view->SetForbidAnim(forbid);
}

void Entity::LockPose(Game::PoseLock by, bool on)
{
    if (const auto view = ReadyAnimatorView()) view->LockPose(by, on);
}

// ---- Parameters and queries

void Entity::SetAnimatorTrigger(std::string_view paramName, bool value)
{
    // Uses `animatorView` directly, as the other parameter setters do, so a value is passed on
    // even before the view is initialised.
    if (const auto view = animatorView()) view->SetTrigger(paramName, value);
}

void Entity::SetAnimatorTrigger(int paramHash, bool value)
{
    if (const auto view = animatorView()) view->SetTrigger(paramHash, value);
}

void Entity::SetAnimatorBool(std::string_view paramName, bool value)
{
    if (const auto view = animatorView()) view->SetBool(paramName, value);
}

void Entity::SetAnimatorBool(int paramHash, bool value)
{
    if (const auto view = animatorView()) view->SetBool(paramHash, value);
}

void Entity::SetAnimatorFloat(std::string_view paramName, float value)
{
    if (const auto view = animatorView()) view->SetFloat(paramName, value);
}

void Entity::SetAnimatorFloat(int paramHash, float value)
{
    if (const auto view = animatorView()) view->SetFloat(paramHash, value);
}

void Entity::SetAnimatorInt(std::string_view paramName, int value)
{
    if (const auto view = animatorView()) view->SetInt(paramName, value);
}

void Entity::SetAnimatorInt(int paramHash, int value)
{
    if (const auto view = animatorView()) view->SetInt(paramHash, value);
}

void Entity::SetAnimatorSkipFrameMode(int mode)
{
    if (const auto view = animatorView()) view->SetAnimatorSkipFrameMode(static_cast<SkipFrameMode>(mode));
}

int Entity::GetOutClipFrame() const
{
    const auto view = animatorView();
    // Without a view the answer is 1, not 0.
    return view ? view->GetOutClipFrame() : 1;
}

}
