/*
 * Reads an item's placement from the hang array, including the reverse bone's vectors when that
 * bone is named.
 */
#include "entities/records/hang_data.h"

#include "entities/records/slots.h"

namespace Draxen::Entites
{

void HangData::Inflate()
{
    const Slots& slots = *Arrays().hangAcc;
    attachHp = slots.GetString(1);
    hangHp = slots.GetString(2);
    hangOnRoot = slots.GetInt(3);
    uiModelScale = slots.GetFloat(4);
    // A vector fills three slots, so the next value after slot 5 starts at 8.
    offset = slots.GetVector3(5);
    uiModelOffset = slots.GetVector3(8);
    eulerAngle = slots.GetVector3(11);
    attachHp1 = slots.GetString(14);
    hangHp1 = slots.GetString(15);
    animator = slots.GetString(16);
    anim = slots.GetString(17);
    reverseHangBone = slots.GetString(18);
    if (reverseHangBone.empty()) return;
    reverseHangOffset = slots.GetVector3(19);
    reverseHangEulerAngle = slots.GetVector3(22);
}

}
