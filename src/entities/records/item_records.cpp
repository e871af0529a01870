/*
 * Reads weapons, vehicles, instruments and instrument add-ons out of their shared arrays. Each
 * kind has its own array and its own slot order, so the indexes here must match what was written
 * before the call.
 */
#include "entities/records/item_records.h"

#include "entities/records/slots.h"

namespace Draxen::Entites
{

void WeaponItemInfo::Inflate()
{
    const Slots& slots = *Arrays().weaponAcc;
    modelId = slots.GetInt(1);
    modelId2 = slots.GetInt(2);
    modelSubId = slots.GetInt(3);
    folder = slots.GetInt(4);
    modelScale = slots.GetFloat(5);
    baseEffectId = slots.GetInt(6);
    secondAnim = slots.GetString(7);
    // Slot 8 packs three booleans, lowest bit first: 5 is binary 101, so showInUI and fullAnim are
    // set and forceOffsetAndRot is not.
    const FlagWord flags{slots.GetInt(8)};
    showInUI = flags[0];
    forceOffsetAndRot = flags[1];
    fullAnim = flags[2];
}

void VehicleInfo::Inflate()
{
    const Slots& slots = *Arrays().vehicleAcc;
    modelId = slots.GetInt(1);
    modelSubId = slots.GetInt(2);
    modelScale = slots.GetFloat(3);
    animator = slots.GetString(4);
    reverse = slots.GetBool(5);
}

void InstrumentAddonInfo::Inflate()
{
    const Slots& slots = *Arrays().instrumentAddonAcc;
    modelId = slots.GetInt(1);
    modelSubId = slots.GetInt(2);
    hangId = slots.GetInt(3);
    animatorName = slots.GetString(4);
    modelScale = slots.GetFloat(5);
}

void InstrumentInfo::Inflate()
{
    const Slots& slots = *Arrays().instrumentAcc;
    modelId = slots.GetInt(1);
    modelSubId = slots.GetInt(2);
    chairModelId = slots.GetInt(3);
    chairModelSubId = slots.GetInt(4);
    supportModelId = slots.GetInt(5);
    supportModelSubId = slots.GetInt(6);
    modelAnimatorName = slots.GetString(7);
    modelScale = slots.GetFloat(8);
    const FlagWord flags{slots.GetInt(9)};
    transParent = flags[0];
    isRed = flags[1];
    moveWithPlayer = flags[2];
}

// The add-on is read from whatever instrumentAddonAcc holds now, so the array has to be refilled
// before each call.
void InstrumentInfo::AddAddonInfo(bool hang)
{
    AppendItem(addonModelList, hang);
}

}
