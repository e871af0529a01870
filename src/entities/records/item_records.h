#pragma once

#include "entities/records/hang_data.h"

#include <optional>
#include <vector>

// Weapons, vehicles and instruments. `Inflate` leaves an item's `hangData` alone: its holder inflates that on request.

namespace Draxen::Entites
{

struct WeaponItemInfo {
    int modelId = 0;   // 0: no weapon in this place
    int modelId2 = 0;  // a second model with the same variant; 0: none
    int modelSubId = 0;
    int folder = 0;  // not 0: from the character folders
    int baseEffectId = 0;
    float modelScale = 1;
    std::string secondAnim;
    bool fullAnim = false;
    bool showInUI = false;
    bool forceOffsetAndRot = false;  // keeps its normal offset in the interface
    std::optional<HangData> hangData;

    void Inflate();
};

struct VehicleInfo {
    int modelId = 0, modelSubId = 0;
    float modelScale = 1;
    std::string animator;
    bool reverse = false;
    std::optional<HangData> hangData;

    void Inflate();
};

struct InstrumentAddonInfo {
    int modelId = 0, modelSubId = 0;
    int hangId = 0;  // which hang point of the instrument
    std::string animatorName;
    float modelScale = 1;
    std::optional<HangData> hangData;

    void Inflate();
};

/// A musical instrument with its chair, its stand and its add-ons.
struct InstrumentInfo {
    int modelId = 0, modelSubId = 0;
    int chairModelId = 0, chairModelSubId = 0;
    int supportModelId = 0, supportModelSubId = 0;
    float modelScale = 1;
    std::string modelAnimatorName;
    bool transParent = false;
    bool isRed = false;  // while it is transparent
    bool moveWithPlayer = true;
    std::optional<HangData> hangData;
    std::vector<InstrumentAddonInfo> addonModelList;

    void Inflate();
    void AddAddonInfo(bool hang);
    void ClearAddonInfo() { addonModelList.clear(); }
};

}
