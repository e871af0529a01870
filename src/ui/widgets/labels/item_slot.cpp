/*
 * Draws an item's remaining cooldown as a mask fill and a number, and turns on an overlay once the
 * item has expired. The owner sets the group with InitItemInfo and then supplies times, which
 * Update compares with the game's clock. The expiry check switches itself off after it has fired,
 * and UpdateExpiryTime turns it on again for an item that is still good.
 */
#include "ui/widgets/labels/item_slot.h"

#include "app/app_facade.h"
#include "app/game_manager.h"
#include "core/engine/game_object_ex.h"
#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/scene/time.h"
#include "host/ui/image.h"
#include "host/ui/text/text.h"
#include "ui/widgets/labels/base_count.h"

namespace Draxen::GUIs
{

void ItemSlot::Awake()
{
    DZBehaviour::Awake();
    // The children are looked up only if the flag is set by now; raised later, it finds mask and
    // cdTime empty and draws nothing.
    if (enableCD) {
        mask = ComponentAt<Image>(&transform(), "Mask");
        cdTime = ComponentAt<Text>(&transform(), "CDTime");
        ClearCD();
    }
    if (enableExpiryTime) overdueMask = ComponentAt<Image>(&transform(), "OverdueMask");
    if (overdueMask) overdueMask->gameObject().SetActive(false);
}

void ItemSlot::UpdateNtAndCD(int group, double nextTime, double cooldown)
{
    // A time that isn't later than the stored one is dropped: 100 after 120 changes nothing.
    // InitItemInfo sets itemNt back to 0 so that a new item can start with an earlier time.
    if (group != groupId || !(nextTime > itemNt)) return;
    itemNt = nextTime;
    itemCD = cooldown;
}

/// A list gives the slot of an expired item to another one.
void ItemSlot::UpdateExpiryTime(double time)
{
    expiryTime = time;
    if (!hasExpired || IsExpired()) return;
    hasExpired = false;
    enableExpiryTime = true;
    if (overdueMask) overdueMask->gameObject().SetActive(false);
}

bool ItemSlot::IsExpired() const
{
    // Zero or less means that the item doesn't expire.
    return expiryTime > 0 && expiryTime < Manager::GameManager::GameTime();
}

void ItemSlot::Update()
{
    // Checks on every fifth frame, so the display can lag by up to four.
    if (Time::frameCount % 5 != 0) return;
    if (enableCD) UpdateCD();
    if (enableExpiryTime) UpdateExpiry();
}

void ItemSlot::UpdateCD()
{
    // Requiring a positive itemCD also protects the division below. With 5 of 20 seconds left the
    // fill is 0.25.
    const double left = itemCD > 0 && AppFacade::gameManager ? itemNt - Manager::GameManager::GameTime() : 0;
    if (left > 0) {
        SetFill(mask.Get(), left / itemCD);
        const int seconds = Mathx::ToInt(std::nearbyint(left));
        if (std::exchange(leftTimeCache, seconds) != seconds && cdTime)
            cdTime->SetText(FormatSeconds(seconds, TimeFormat::DefaultFormat));
        showCD = true;
    } else if (showCD) {
        // showCD limits the clearing to the first check after the cooldown has ended.
        ClearCD();
    }
}

void ItemSlot::ClearCD()
{
    SetFill(mask.Get(), 0);
    if (cdTime) cdTime->SetText("");
    // Makes the next cooldown write its first number even if it equals the last one shown.
    leftTimeCache = -1;
    showCD = false;
}

void ItemSlot::UpdateExpiry()
{
    if (!AppFacade::gameManager) return GameLog::Warn("gameManager became null!");
    if (!IsExpired()) return;
    if (overdueMask) overdueMask->gameObject().SetActive(true);
    hasExpired = true;
    enableExpiryTime = false;
}

void ItemSlot::Describe(TypeBuilder<ItemSlot>& t)
{
    t.Name("Draxen.GUIs.ItemSlot").Base<DZBehaviour>();
    t.Saved("enableCD", &ItemSlot::enableCD);
    t.Saved("enableExpiryTime", &ItemSlot::enableExpiryTime);
    t.Field("showCD", &ItemSlot::showCD);
    t.Method("InitItemInfo", &ItemSlot::InitItemInfo);
    t.Method("UpdateNtAndCD", &ItemSlot::UpdateNtAndCD);
    t.Method("UpdateExpiryTime", &ItemSlot::UpdateExpiryTime);
    // An expiry time of 0 counts as not expired, so the last call also takes away the overdue
    // mark.
    t.Method<Access::None>("OnShelved", [](ItemSlot& slot) { slot.InitItemInfo(0), slot.ClearCD(), slot.UpdateExpiryTime(0); });
}

static const Registered<ItemSlot> registered;

}
