/*
 * Decides which stage of interaction a plate shows, from the player's distance and from whether
 * the plate is being viewed. The scripts fill `interaction` with entries and a style;
 * UpdateInteraction then measures the distance, refreshes the node, works out `nextState` and
 * plays the change once no interactive animation is running. SetIsViewingInteraction changes the
 * state outside that round. While the plate is viewed, the scripts are told which entries to hide,
 * through the player's `actionShowInteractive`.
 */
#include "app/app_facade.h"
#include "core/text.h"
#include "entities/player/entity_main_player.h"
#include "ui/hud/plates/interaction/interaction_node.h"
#include "ui/hud/plates/top_logo.h"

// The calls into the scripts may recycle the plate: every step after one looks for the node again.

namespace Draxen::TopLogos
{

static Ref<Transform> PlayerAgent()
{
    const auto me = AppFacade::me();
    return me ? me->positionAgent : nullptr;
}

// ---- What the scripts configure

void TopLogo::AddInteractiveInfo(int index, int id, int icon, bool isQuest, bool isLock, float nearDis, float interactiveDis,
                                 float visibleDis, std::string_view name, bool isVisible)
{
    std::vector<InteractionInfo>& infos = interaction.infos;
    // Existing entries move back, and an index one past the end appends: with two entries, 1 to 3
    // are valid.
    if (index < 1 || index > std::ssize(infos) + 1)
        throw std::out_of_range(Format("AddInteractiveInfo: index {0} with {1} interactions", index, std::ssize(infos)));
    // The distances are widened so that the outer ones enclose the inner: near 2, interactive 3
    // and visible 1 become 3, 3 and 3. A near distance of 0 stays 0, which means the entry has no
    // near stage.
    infos.insert(infos.begin() + (index - 1), {.id = id,
                                               .icon = icon,
                                               .name = std::string(name),
                                               .isLock = isLock,
                                               .visible = isVisible,
                                               .visibleDis = std::max({nearDis, visibleDis, interactiveDis}),
                                               .nearDis = nearDis > 0 ? std::max(nearDis, interactiveDis) : 0,
                                               .interactiveDis = interactiveDis});
    // The node gets the entries at the next CheckInteractionInfo, so several additions in a row
    // cost one refresh.
    interaction.infoDirty = true;
}

void TopLogo::RemoveInteractiveInfo(int id)
{
    // Removes every entry with this id; an unknown id changes nothing in the list.
    std::erase_if(interaction.infos, [id](const InteractionInfo& entry) { return entry.id == id; });
    interaction.infoDirty = true;
}

void TopLogo::SetInteractionConfig(int configStyle, float newShowNameDis)
{
    const auto style = static_cast<InteractionStyle>(configStyle);
    interaction.forceHideName = style == InteractionStyle::HideAll || style == InteractionStyle::HideName;
    interaction.forceHideItem = style == InteractionStyle::HideAll || style == InteractionStyle::HideItem;
    interaction.showNameDis = newShowNameDis;
    // The node is made by the first configuration. If its loading fails, the field stays empty and
    // the next call tries again.
    interaction.node ? RefreshForceHide() : InitInteraction();
}

void TopLogo::InitInteraction()
{
    const Held<InteractionNode> node = InteractionNode::pool.Get();
    if (!node->Load()) return;
    interaction.node = node;
    // Names, position and scale may have been set before there was a node, so it catches up from
    // what the plate has stored.
    node->SetEntityId(entityId_);
    node->SetTotalAlphaIndex(alphaIndex_);
    node->SetPosition(placement.cachedUIPos);
    node->SetScale(placement.cachedScale);
    node->InitSample();
    node->SetNameTitle(entityName, entityTitle);
    RefreshNodeVisible();
    RefreshForceHide();
}

// Needs a node. The name shows when the scripts want it and the style doesn't hide it;
// SetNameTitleVisible keeps to the same rule.
void TopLogo::RefreshForceHide() const
{
    interaction.node->SetForceHideName(interaction.forceHideName);
    interaction.node->SetNameTitleVisible(nameTitleVisible && !interaction.forceHideName);
    interaction.node->SetForceHideItem(interaction.forceHideItem);
}

void TopLogo::RemoveInteraction()
{
    // The reset also drops entries, distances, states and the viewing flag, so the next use begins
    // with none of them.
    InteractionNode::pool.Recycle(std::exchange(interaction, {}).node);
    hideInteractionIds2Lua.reset();
}

void TopLogo::SetNameTitle(std::string_view newName, std::string_view newTitle)
{
    entityName = newName;
    entityTitle = newTitle;
    if (interaction.node) interaction.node->SetNameTitle(newName, newTitle);
}

void TopLogo::SetNameTitleVisible(bool shown)
{
    nameTitleVisible = shown;
    if (interaction.node) interaction.node->SetNameTitleVisible(shown && !interaction.forceHideName);
}

void TopLogo::UpdateInteractiveNameVisible()
{
    if (interaction.node) interaction.node->UpdateInteractiveNameVisible();
}

// ---- Following the player

void TopLogo::UpdateInteraction()
{
    // Without a node or a player nothing is measured, and the last state stays.
    const Ref<Transform> player = interaction.node ? PlayerAgent() : nullptr;
    if (!player) return;
    // The order matters: this step sets `nextState`, the next one looks for ended animations, and
    // the last one acts on both.
    CheckInteractionInfo(player->position());
    CheckInteractionInteractiveAni();
    CheckInteractionState();
}

/// Returns whether the interactions within reach are other ones.
bool TopLogo::MeasureInteractions(float sqrDistance)
{
    // Comparing squares spares the root: at 4 metres, 16 < 25 is within 5, but 16 < 9 isn't within
    // 3. As the test is strict, a distance of 0 contains nothing.
    const auto isWithin = [=](float distance) { return sqrDistance < distance * distance; };
    bool changed = false;
    int visibleCount = 0;
    interaction.interactiveCount = 0;
    interaction.maxNearDis = 0;
    interaction.isInVisible = interaction.isInNear = false;
    for (InteractionInfo& entry : interaction.infos) {
        entry.inVisible = entry.visible && isWithin(entry.visibleDis);
        interaction.isInVisible |= entry.inVisible;
        interaction.isInNear |= isWithin(entry.nearDis);
        // Hidden entries don't count here, so if they alone have a near distance,
        // GetInteractionState shows at most the name unless the plate is viewed.
        if (entry.visible) interaction.maxNearDis = std::max(interaction.maxNearDis, entry.nearDis);

        const bool inInteractive = isWithin(entry.interactiveDis);
        changed |= std::exchange(entry.inInteractive, inInteractive) != inInteractive;
        interaction.interactiveCount += inInteractive;
        visibleCount += entry.isOffered();
    }
    interaction.isInShowNameDis = isWithin(interaction.showNameDis);
    // The exchange stands on the left so that the new count is stored even when `changed` is
    // already true. The count also reveals a change in what is offered when no entry crossed its
    // interactive distance.
    return std::exchange(interaction.visibleInteractiveCount, visibleCount) != visibleCount || changed;
}

void TopLogo::CheckInteractionInfo(Vector3 playerPos)
{
    const bool changed = MeasureInteractions((GetCalPosition() - playerPos).SquaredLength());
    if (std::exchange(interaction.infoDirty, false)) interaction.node->RefreshNear(interaction.infos);
    if (changed) RefreshInteractive();
    // This reads fields of the plate and not the node, so it can follow a call into the scripts.
    interaction.nextState = GetInteractionState();
}

void TopLogo::RefreshInteractive()
{
    interaction.node->RefreshInteractive(interaction.infos);
    if (!interaction.isViewing) return;
    // While the animation runs the list waits; CheckInteractionInteractiveAni sends it afterwards.
    if (interaction.node->isPlayingInteractiveAni())
        interaction.waitSendInteractiveInfo = true;
    else
        CallLuaShowInteraction();
}

void TopLogo::CheckInteractionInteractiveAni()
{
    if (!interaction.node) return;
    interaction.node->CheckInteractionAniEnd();
    if (interaction.node->isPlayingInteractiveAni()) return;
    // The wait ends here even if the plate is no longer viewed, so an old request can't fire at a
    // later viewing.
    if (std::exchange(interaction.waitSendInteractiveInfo, false) && interaction.isViewing) CallLuaShowInteraction();
}

// The first match wins. Take one visible entry with distances of 3 interactive, 5 near and 8
// visible, and no name distance or hiding style: at 9 metres it gives None, at 6 Far, at 4 Near.
// At 2 metres it stays Near until the plate is viewed, and is then Interactive if the entry is
// offered.
InteractionState TopLogo::GetInteractionState() const
{
    using enum InteractionState;
    if (interaction.isViewing && interaction.interactiveCount > 0)
        return interaction.visibleInteractiveCount < 1 ? InteractiveName : Interactive;
    if (interaction.maxNearDis <= 0 || interaction.forceHideItem) return interaction.isInShowNameDis ? InteractiveName : None;
    if (interaction.isInNear) return Near;
    return interaction.isInVisible ? Far : None;
}

void TopLogo::CheckInteractionState()
{
    // A change that has to wait isn't queued: `nextState` is worked out anew in each round, so
    // stages passed in the meantime are skipped.
    if (interaction.node && !interaction.node->isPlayingInteractiveAni()) ForceChangeInteractionState();
}

void TopLogo::ForceChangeInteractionState()
{
    if (!interaction.node || interaction.curState == interaction.nextState) return;
    // The animation depends on both states, so `curState` is updated after it.
    interaction.node->PlayAni(interaction.nextState, interaction.curState);
    interaction.curState = interaction.nextState;
}

// ---- Being looked at and touched

std::optional<InteractionRank> TopLogo::CalInteractiveCompareDistance() const
{
    const Ref<Transform> player = PlayerAgent();
    if (!player) return std::nullopt;
    return InteractionRank::CalCompare(GetCalPosition(), player->position(), player->forward());
}

void TopLogo::SetIsViewingInteraction(bool viewing)
{
    if (std::exchange(interaction.isViewing, viewing) == viewing) return;
    // The viewing flag takes part in the state, which is worked out from the counts of the last
    // measurement.
    interaction.nextState = GetInteractionState();
    if (viewing) {
        // Starting to view doesn't wait for a running animation; ending it does, in
        // CheckInteractionState.
        ForceChangeInteractionState();
        CallLuaShowInteraction();
    } else {
        CheckInteractionState();
        CallLuaHideInteraction();
    }
}

void TopLogo::CallLuaShowInteraction()
{
    const auto me = AppFacade::me();
    if (!me || !me->actionShowInteractive) return;
    // The list starts afresh and names what to hide: of 7, 8 and 9 with 8 alone visible and in
    // reach, it holds 7 and 9. If nothing is to be hidden it is empty, unlike the missing list
    // that CallLuaHideInteraction passes.
    std::vector<int>& hidden = hideInteractionIds2Lua.emplace();
    for (const InteractionInfo& entry : interaction.infos) {
        if (!entry.inVisible || !entry.inInteractive) hidden.push_back(entry.id);
    }
    me->actionShowInteractive(static_cast<int>(entityId_), hideInteractionIds2Lua);
}

void TopLogo::CallLuaHideInteraction()
{
    // An entity id of -1 stands for no plate, which is why this can be static.
    if (const auto me = AppFacade::me()) me->actionShowInteractive(-1, std::nullopt);
}

void TopLogo::OnClickInteraction(GameObject* go)
{
    if (interaction.node && go) interaction.node->OnClickInteraction(entityId_, *go);
}

}
