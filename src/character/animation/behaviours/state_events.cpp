/*
 * Passes state changes on to the game: one helper calls EnterState and ExitState on a sprite
 * entity, the other calls OnSkillEnd on an event view. The behaviour classes for playable and host
 * controllers forward to the same helpers. Each helper remembers what it found, as an id or a
 * reference, and searches again when that leads nowhere.
 */
#include "character/animation/behaviours/state_events.h"

#include "app/app_facade.h"
#include "character/animation/view/animator_event_view.h"
#include "entities/kinds/creatures/entity_sprite.h"
#include "entities/managers/entity_manager.h"
#include "host/animation/animator.h"
#include "host/object/describe.h"
#include "host/physics/collider.h"
#include "host/scene/game_object.h"

namespace DZ::Animations
{

using Draxen::Entites::EntitySprite;

void NpcAction::Enter(Animator* animator, float length)
{
    if (!AppFacade::entityManager) return;
    // The stored id is tried first. The search by collider also covers an entity that has gone
    // since the last entry.
    auto sprite = AppFacade::entityManager->GetEntity(entityId).As<EntitySprite>();
    if (!sprite) {
        const Ref<Collider> collider = animator ? animator->gameObject().InParents<Collider>() : nullptr;
        if (!collider) return;
        sprite = AppFacade::entityManager->GetEntityByInstanceId(collider->gameObject().Id()).As<EntitySprite>();
        // A failed search stores 0, so Exit doesn't go on with an outdated id.
        entityId = sprite ? sprite->id : 0;
    }
    if (sprite) sprite->EnterState(length);
}

void NpcAction::Exit() const
{
    // Exit makes no search: it goes by the id that Enter stored and needs no animator.
    if (!AppFacade::entityManager) return;
    if (const auto sprite = AppFacade::entityManager->GetEntity(entityId).As<EntitySprite>()) sprite->ExitState();
}

void NPCActionEvent::OnEnter(Animator& animator, const PlayingState& state, int)
{
    action.Enter(&animator, state.length);
}

void SkillEnd::Enter(Animator* animator)
{
    if (!animatorEventView && animator)
        animatorEventView = animator->gameObject().GetComponent<Draxen::Game::AnimatorEventView>();
    if (animatorEventView) animatorEventView->OnSkillEnd();
}

void NPCActionEvent::Describe(TypeBuilder<NPCActionEvent>& t)
{
    t.Name("NPCActionEvent").Base<StateBehaviour>();
}

void SkillAnimEndEvent::Describe(TypeBuilder<SkillAnimEndEvent>& t)
{
    t.Name("SkillAnimEndEvent").Base<StateBehaviour>();
}

void SpecialIdleEvent::Describe(TypeBuilder<SpecialIdleEvent>& t)
{
    t.Name("SpecialIdleEvent").Base<StateBehaviour>();
}

void SpecialIdleAnimEvent::Describe(TypeBuilder<SpecialIdleAnimEvent>& t)
{
    t.Name("SpecialIdleAnimEvent").Base<StateBehaviour>();
}

static const Registered<NPCActionEvent, SkillAnimEndEvent, SpecialIdleEvent, SpecialIdleAnimEvent> registered;

}
