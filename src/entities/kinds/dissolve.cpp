/*
 * Waits in a coroutine begun under the entity's id, then starts the dissolve on its shader view.
 */
#include "entities/kinds/dissolve.h"

#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "character/render/shader_view.h"
#include "entities/entity.h"

namespace Draxen::Entites
{

static Routine Dissolve(Ref<Entity> entity, float delay, float duration)
{
    co_await WaitSeconds{delay - duration};
    // Entity and view are looked up only after the wait, since either may have gone meanwhile.
    if (const auto view = entity ? entity->shaderView() : nullptr) view->PlayDissolve(duration, false);
}

RoutineRef BeginDissolve(Entity& entity, float delay, float duration)
{
    if (!entity.shaderView() || entity.isTornDown()) return {};
    return AppFacade::coroutineManager->BeginEntityCoroutine(Dissolve(&entity, delay, duration), entity.Id());
}

}
