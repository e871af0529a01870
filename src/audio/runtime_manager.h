#pragma once

#include "app/base_manager.h"
#include "host/scene/routine.h"

namespace Draxen::Audio
{

/// Runs the sound system: banks, events and buses.
class RuntimeManager : public DZ::Core::BaseMonoManager
{
public:
    static Ref<RuntimeManager> Instance();  // made on a kept object of its own at the first use

    static void SetEnableInitAsset() { enableInitAsset = true; }  // banks may be loaded from now on
    static void InitFmodEnv();                                    // once the packages are mounted
    static void UnloadInitSceneBank() {}

    // Sounds that come from a server.
    static void InitRemoteSoundCfg() {}
    static Routine ClearOldRemoteSoundRes(bool ignoreTime);
    static Routine checkUpdateLocalResMd5(bool check);

    static void Describe(TypeBuilder<RuntimeManager>& t);

private:
    static inline bool enableInitAsset = false;
};

}
