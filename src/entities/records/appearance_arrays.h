#pragma once

#include "host/object/ref.h"

#include "core/names.h"

namespace LuaCSMemory
{
class LuaJitArrAccess;
}

namespace Draxen::Entites
{

/// The shared arrays through which scripts say how an entity looks, one for each kind of record. Scripts write an array and
/// then call the operation that inflates the record from it. The entity manager has the one set that is in use.
struct AppearanceArrays {
    using Array = Held<LuaCSMemory::LuaJitArrAccess>;

    Array viewInfoAcc, modelInfoAcc;
    Array hairColorAcc, hairBalayageColorAcc;
    Array bodyColorAcc, bodyParamAcc, bodyDecalAcc, skinInfoAcc, npcMakeupAcc;
    Array colorfulColorAcc, oneAreaColorfulColorAcc, effectColorAcc, effectParticleNamesAcc;
    Array hangAcc, weaponAcc, rideFlyAcc, vehicleAcc, instrumentAcc, instrumentAddonAcc;
    Array addonAcc, decorationAcc, decorationColorAcc, foxPartAcc;

    void DropAppearanceArrays() { *this = {}; }

    /// Makes the arrays fields of the class that derives from this one.
    template <class Owner>
    static void DescribeAppearanceArrays(TypeBuilder<Owner>& t)
    {
        t.Field("viewInfoAcc", &AppearanceArrays::viewInfoAcc);
        t.Field("modelInfoAcc", &AppearanceArrays::modelInfoAcc);
        t.Field("hairColorAcc", &AppearanceArrays::hairColorAcc);
        t.Field("hairBalayageColorAcc", &AppearanceArrays::hairBalayageColorAcc);
        t.Field("bodyColorAcc", &AppearanceArrays::bodyColorAcc);
        t.Field("bodyParamAcc", &AppearanceArrays::bodyParamAcc);
        t.Field("bodyDecalAcc", &AppearanceArrays::bodyDecalAcc);
        t.Field("skinInfoAcc", &AppearanceArrays::skinInfoAcc);
        t.Field("npcMakeupAcc", &AppearanceArrays::npcMakeupAcc);
        t.Field("colorfulColorAcc", &AppearanceArrays::colorfulColorAcc);
        t.Field("oneAreaColorfulColorAcc", &AppearanceArrays::oneAreaColorfulColorAcc);
        t.Field("effectColorAcc", &AppearanceArrays::effectColorAcc);
        t.Field("effectParticleNamesAcc", &AppearanceArrays::effectParticleNamesAcc);
        t.Field("hangAcc", &AppearanceArrays::hangAcc);
        t.Field("weaponAcc", &AppearanceArrays::weaponAcc);
        t.Field("rideFlyAcc", &AppearanceArrays::rideFlyAcc);
        t.Field("vehicleAcc", &AppearanceArrays::vehicleAcc);
        t.Field("instrumentAcc", &AppearanceArrays::instrumentAcc);
        t.Field("instrumentAddonAcc", &AppearanceArrays::instrumentAddonAcc);
        t.Field("addonAcc", &AppearanceArrays::addonAcc);
        t.Field("decorationAcc", &AppearanceArrays::decorationAcc);
        t.Field("decorationColorAcc", &AppearanceArrays::decorationColorAcc);
        t.Field("foxPartAcc", &AppearanceArrays::foxPartAcc);
    }
};

}
