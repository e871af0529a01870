/*
 * Stores the levels chosen for a model and its attachments and tells the follower of each through
 * a callback. The callback carries just `syncLoad`, so the follower reads the new level from here.
 */
#pragma once

#include "core/names.h"
#include "entities/lod_types.h"
#include "host/object/callback.h"
#include "host/object/object.h"

namespace Draxen::Game
{

/// The four levels of detail of one model. `EntityLodManager` chooses them; the model view follows through the callbacks.
class LODView : public Shared
{
public:
    using SwitchAction = Callback<void(bool syncLoad)>;

    LODType lodType = LODType::NoLod;
    LODLevel lodLevel{}, rideFlyLodLevel{}, weaponLodLevel{}, decorationLodLevel{};
    bool decorationCulled = false;
    SwitchAction lodSwitchAction, rideflyLodSwitchAction, weaponLodSwitchAction, decorationLodSwitchAction;

    void OnLODChanged(LODLevel level, bool syncLoad)
    {
        // Stored before the call, since the follower reads it during the callback. There is no
        // comparison with the old level, so the same level again also triggers the callback; the
        // three methods below work alike.
        lodLevel = level;
        lodSwitchAction(syncLoad);
    }
    void OnRideFlyLODChanged(LODLevel level, bool syncLoad)
    {
        rideFlyLodLevel = level;
        rideflyLodSwitchAction(syncLoad);
    }
    void OnWeaponLODChanged(LODLevel level, bool syncLoad)
    {
        weaponLodLevel = level;
        weaponLodSwitchAction(syncLoad);
    }
    void OnDecorationLODChanged(LODLevel level, bool syncLoad)
    {
        decorationLodLevel = level;
        decorationLodSwitchAction(syncLoad);
    }
};

}
