/*
 * Lets scripts lead a creature by navigation, and dissolves its body when it dies. StartDissolve()
 * starts coroutines and remembers them in dissolves; StopDissolve() ends them and resets the
 * shader view. The animator and shader views may be absent, and calls to them are then skipped.
 */
#include "entities/kinds/creatures/creature.h"

#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "character/animation/view/animator_view.h"
#include "character/render/shader_view.h"
#include "entities/kinds/dissolve.h"
#include "movement/motor/motor_view.h"

namespace Draxen::Entites
{

void Creature::OnDestroyEntity()
{
    if (!isTornDown()) ResetDissolve();
    CombatEntity::OnDestroyEntity();
}

void Creature::NpcFollow(float speed, Vector3 pos, bool walk)
{
    isFollowNpc = true;
    motorView()->InitNaviAgent();
    ChangeState(ENTITY_STATE::NAVI_MOVE);
    // SetMoveSpeed() is virtual: a pet also decides here whether it boosts.
    SetMoveSpeed(speed);
    serverPos = {pos.x, pos.y, pos.z, 0};
    SetAnimatorBool(Game::AnimatorView::NPC_WALK_HASH, walk);
    motorView()->NaviToPosition(pos, false, false);
}

void Creature::StopNpcFollow()
{
    serverPos = GetPositionVec4();
    motorView()->StopNavigation(false, false, false);
}

void Creature::ChangeAnimationClip(std::string_view state, std::string_view path, std::string_view clip)
{
    if (const auto view = animatorView()) view->ChangeAnimationClip(state, path, clip);
}

void Creature::ResetDissolve()
{
    if (const auto view = shaderView()) view->ResetDissolve();
}

void Creature::StartDissolve(float delay, float duration)
{
    // Finished routines go first, so the list doesn't grow with each death.
    std::erase_if(dissolves, [](const RoutineRef& dissolve) { return dissolve.finished(); });
    dissolves.push_back(BeginDissolve(*this, delay, duration));
}

void Creature::StopDissolve()
{
    // The list is emptied before the routines end, so it holds nothing that has already been
    // stopped.
    for (const RoutineRef& dissolve : std::exchange(dissolves, {}))
        AppFacade::coroutineManager->EndEntityCoroutine(dissolve, Id());
    ResetDissolve();
}

void Creature::CustomizedUnloadResources()
{
    StopDissolve();
    UnloadModel();
}

}
