/*
 * Tests triggers against the main player's position and reports when he enters or leaves. Ordinary
 * triggers take turns, a few in each frame, while those of mobile platforms are tested together.
 * The state lies in each trigger's inRange, so a report normally follows a change only. Reports
 * may run scripts that change the lists, which is why the passes hold their trigger and watch
 * triggersVersion.
 */
#include "entities/managers/entity_manager.h"
#include "entities/player/entity_main_player.h"
#include "entities/triggers.h"

#include <algorithm>

namespace Draxen::Manager
{

using Game::TriggerBase;

/// Brings `inRange` up to date. True when the player has entered or left.
static bool Crossed(TriggerBase& trigger, Vector3 playerPosition)
{
    // An invalid trigger keeps its inRange, so it causes no exit report here.
    if (!trigger.IsValid()) return false;
    // An inactive trigger counts as outside: switched off around the player, it reports an exit at
    // its next test.
    const bool inside = trigger.active && trigger.CheckIntersect(playerPosition);
    return std::exchange(trigger.inRange, inside) != inside;
}

void EntityManager::AddTrigger(TriggerBase* trigger)
{
    ++triggerCount;
    // The main player's own triggers are counted but not tested.
    if (const Ref<Entity> owner = GetEntity(trigger->ownerId); owner && owner->isMainPlayer()) return;
    triggers.emplace_back(trigger);
    ++triggersVersion;
}

void EntityManager::AddMobilePlatformTrigger(TriggerBase* trigger)
{
    // Adding a trigger twice keeps one entry, unlike in AddTrigger.
    mobileTriggers.Set(trigger->Id(), trigger);
}

void EntityManager::RemoveTriggerByEntity(Entity* entity)
{
    if (entity->isMainPlayer()) return;

    // All are taken out before the first report, the newest first: scripts may change the lists, or fail.
    std::vector<Held<TriggerBase>> left, leftPlatforms;
    // Backwards, so that an erase shifts only those already seen.
    for (size_t i = triggers.size(); i-- > 0;) {
        if (triggers[i]->ownerObject != entity->Id()) continue;
        if (triggers[i]->inRange) left.push_back(triggers[i]);
        triggers.erase(triggers.begin() + static_cast<ptrdiff_t>(i));
        // With the turn at 5, erasing number 2 moves it to 4, where the same trigger now stands.
        if (i < tickTriggerIndex) --tickTriggerIndex;  // the next one keeps its turn
        --triggerCount;
        ++triggersVersion;
    }
    for (const auto& [id, trigger] : mobileTriggers) {
        if (trigger->ownerObject != entity->Id()) continue;
        // The map is walked forwards, so inserting at the front puts the newest first here as
        // well.
        if (trigger->inRange) leftPlatforms.insert(leftPlatforms.begin(), trigger);
        mobileTriggers.Remove(id);
    }
    for (const auto& trigger : left) ReportTrigger(*trigger, false);
    for (const auto& trigger : leftPlatforms) ReportPlatform(*trigger, false);
}

void EntityManager::UpdateTrigger()
{
    if (triggers.empty() || !Entites::Live(mainPlayer)) return;
    const Vector3 position = mainPlayer->GetPositionVec3();
    const uint32_t version = triggersVersion;

    // With 25 triggers a full round takes three frames; with 4, each is tested once a frame.
    for (size_t steps = std::min<size_t>(triggers.size(), TRIGGER_COUNT_PER_FRAME); steps > 0; --steps) {
        if (tickTriggerIndex >= triggers.size()) tickTriggerIndex = 0;
        const Held<TriggerBase> trigger = triggers[tickTriggerIndex];
        if (Crossed(*trigger, position)) ReportTrigger(*trigger, trigger->inRange);
        // The index has not moved on, so after an addition the same trigger is tested again. Its
        // inRange is already up to date, and only a new crossing would be reported.
        if (triggersVersion != version) return;  // the next frame goes on here
        ++tickTriggerIndex;
    }
}

void EntityManager::UpdateMobilePlatformTriggers()
{
    if (mobileTriggers.IsEmpty() || !mainPlayer) return;
    const Vector3 position = mainPlayer->GetPositionVec3();
    for (const auto& [id, trigger] : mobileTriggers) {
        if (Crossed(*trigger, position)) ReportPlatform(*trigger, trigger->inRange);
    }
    // Whoever leaves a lift may still stand on the ship that carries it.
    for (const auto& [id, trigger] : mobileTriggers) {
        // Asked anew at each step, because a report may put him on a platform or remove him. While
        // he is on none, triggers he is still in are reported as entered again, without a
        // crossing.
        if (!mainPlayer || mainPlayer->platformEntId != 0) return;
        if (trigger->inRange) ReportPlatform(*trigger, true);
    }
}

void EntityManager::ReportTrigger(const TriggerBase& trigger, bool entered) const
{
    if (mainPlayer) (entered ? mainPlayer->actionTriggerEnter : mainPlayer->actionTriggerExit)(trigger.ownerId, trigger.userData);
}

void EntityManager::ReportPlatform(const TriggerBase& trigger, bool entered) const
{
    if (!Entites::Live(mainPlayer)) return;
    // Held through the call, in case the entity is unregistered meanwhile.
    const Held<Entity> platform = entityDict.Get(trigger.ownerId);  // also when its scene object has gone
    if (entered)
        mainPlayer->EnterMobilePlatform(platform.Get());
    else
        mainPlayer->ExitMobilePlatform(platform.Get());
}

}
