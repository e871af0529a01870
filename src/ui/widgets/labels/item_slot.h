#pragma once

#include "app/base_manager.h"

namespace Draxen::GUIs
{

/// Shows an item's cooldown, and marks the item once it has expired. Times are of the game's clock.
class ItemSlot : public DZ::Core::DZBehaviour
{
public:
    bool enableCD = false, enableExpiryTime = false;
    bool showCD = false;

    void InitItemInfo(int group) { groupId = group, itemNt = 0; }
    void UpdateNtAndCD(int group, double nextTime, double cooldown);  // the latest of its group wins
    void UpdateExpiryTime(double time);

    static void Describe(TypeBuilder<ItemSlot>& t);

protected:
    void Awake() override;
    void Update() override;

private:
    void UpdateCD();
    void UpdateExpiry();
    void ClearCD();
    bool IsExpired() const;

    Ref<Image> mask, overdueMask;
    Ref<Text> cdTime;
    double itemNt = 0, itemCD = 0, expiryTime = 0;  // the first is when it can be used again
    int groupId = 0, leftTimeCache = -1;
    bool hasExpired = false;
};

}
