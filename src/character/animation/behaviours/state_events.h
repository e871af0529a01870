#pragma once

#include "character/animation/behaviours/playable_machine_behaviour.h"
#include "host/animation/animator_controller.h"

// What states tell the game. Each event has one class for playable controllers and one for the host's.

namespace DZ::Animations
{

/// Tells a sprite entity that its special idle begins and ends. It finds the entity by the collider above the animator.
class NpcAction
{
public:
    void Enter(Animator* animator, float length);
    void Exit() const;

private:
    uint32_t entityId = 0;  // 0 until it has been found
};

class PlayableNPCActionEvent : public PlayableMachineBehaviour
{
public:
    void OnStateEnter(Animator* animator, const AnimatorStateInfo& stateInfo, int) override
    {
        action.Enter(animator, stateInfo.length);
    }
    void OnStateExit(Animator*, const AnimatorStateInfo&, int) override { action.Exit(); }

private:
    NpcAction action;
};

class NPCActionEvent : public StateBehaviour
{
public:
    void OnEnter(Animator& animator, const PlayingState& state, int) override;
    void OnExit(Animator&, const PlayingState&, int) override { action.Exit(); }

    static void Describe(TypeBuilder<NPCActionEvent>& t);

private:
    NpcAction action;
};

/// Tells the model's event receiver that a skill has ended: it sits on the state that follows a skill.
class SkillEnd
{
public:
    void Enter(Animator* animator);

private:
    Ref<Draxen::Game::AnimatorEventView> animatorEventView;
};

class PlayableSkillAnimEndEvent : public PlayableMachineBehaviour
{
public:
    void OnStateEnter(Animator* animator, const AnimatorStateInfo&, int) override { end.Enter(animator); }

private:
    SkillEnd end;
};

class SkillAnimEndEvent : public StateBehaviour
{
public:
    void OnEnter(Animator& animator, const PlayingState&, int) override { end.Enter(&animator); }

    static void Describe(TypeBuilder<SkillAnimEndEvent>& t);

private:
    SkillEnd end;
};

// Controllers name these, and nothing follows from them.

class PlayableSpecialIdleEvent : public PlayableMachineBehaviour
{};

class PlayableSpecialIdleAnimEvent : public PlayableMachineBehaviour
{};

class SpecialIdleEvent : public StateBehaviour
{
public:
    static void Describe(TypeBuilder<SpecialIdleEvent>& t);
};

class SpecialIdleAnimEvent : public StateBehaviour
{
public:
    static void Describe(TypeBuilder<SpecialIdleAnimEvent>& t);
};

}
