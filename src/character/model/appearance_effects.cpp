/*
 * Fetches effect records from the scripts and plays them as a group. The three queries differ only
 * in their arguments and the script function they name; `Ask` makes the call and turns the
 * resulting table into a list. That list can go straight to `PlayAsOne`, also when it is empty.
 */
#include "character/model/appearance_effects.h"

#include "app/app_facade.h"
#include "app/const/game_config.h"
#include "app/game_manager.h"
#include "effects/manager/effect_generator.h"
#include "entities/records/effect_item_info.h"
#include "script/lua_message.h"
#include "script/lua_table.h"

namespace Draxen::Game
{

// The configuration decides between a message and a call by function name. Both get the same
// arguments in the same order, so the script's two entry points have to agree on them.
template <class... A>
static AppearanceEffects::Items Ask(LuaMsgId message, std::string_view function, const A&... args)
{
    const bool byMessage = AppFacade::gameManager->GetGameConfig(GameConfig::CONFIG_SHARED_MEMORY);
    const auto table = byMessage ? LuaMessage::InvokeMsg<Held<LuaTable>>(message, args...)
                                 : AppFacade::instance().InvokeLua<Held<LuaTable>>(function, args...);
    AppearanceEffects::Items items;
    // No table counts as no effects, which `PlayAsOne` answers with -1.
    if (!table) return items;
    // The keys are dropped; the list keeps the order in which the table is walked.
    for (const auto& [key, value] : table->ToDictTable()) items.push_back(value.template As<Held<Entites::EffectItemInfo>>());
    return items;
}

AppearanceEffects::Items AppearanceEffects::OfAppearance(std::string_view effectName, int appearanceId, bool isPart,
                                                         EffectAppearanceLODType lodType)
{
    return Ask(LuaMsgId::getAppearanceEffectInfo, "clientUtils.getAppearanceEffectInfo", effectName, appearanceId, isPart,
               static_cast<int>(lodType));
}

/// The message is that of appearances: scripts tell the two apart by the arguments.
AppearanceEffects::Items AppearanceEffects::OfWeapon(int baseEffectId, int effectSlotId, uint32_t entityId)
{
    // Here the first argument is a number, where `OfAppearance` sends a text, and the entity id
    // comes last. Keep this order, since the message has nothing else to tell a weapon by.
    return Ask(LuaMsgId::getAppearanceEffectInfo, "clientUtils.getWeaponEffectInfo", baseEffectId, effectSlotId,
               static_cast<int>(EffectAppearanceLODType::Weapon), entityId);
}

AppearanceEffects::Items AppearanceEffects::OfAnimation(int effectKey, int appearanceId)
{
    // The level-of-detail type is fixed, so callers can't choose one as they can for appearances.
    return Ask(LuaMsgId::getAnimEffectInfo, "clientUtils.getAnimEffectInfo", effectKey, appearanceId,
               static_cast<int>(EffectAppearanceLODType::Decoration));
}

int AppearanceEffects::PlayAsOne(EffectGenerator& generator, std::string_view key, const Items& items)
{
    int id = -1;
    // Only the first item asks for a new id and the others join it: three items pass true, false,
    // false. The id of the last call is returned.
    for (size_t i = 0; i < items.size(); ++i) id = generator.PlayEffect(key, items[i].Get(), i == 0, false);
    return id;
}

}
