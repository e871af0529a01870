#include "audio/runtime_manager.h"

#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/scene/scenes.h"
#include "update/dz_manager.h"

namespace Draxen::Audio
{

Ref<RuntimeManager> RuntimeManager::Instance()
{
    static Ref<RuntimeManager> instance;
    if (!instance) {
        const Ref<GameObject> object = GameObject::Create("RuntimeManager");
        Scenes::KeepAcrossLoads(object.Get());
        instance = object->AddComponent<RuntimeManager>();
    }
    return instance;
}

void RuntimeManager::InitFmodEnv()
{
    if (Update::DzManager::Instance().IsDzReady)
        Instance();
    else
        DZ::Utils::GameLog::Error("Fmod must init after DZ init!");
}

Routine RuntimeManager::ClearOldRemoteSoundRes(bool ignoreTime)
{
    co_return;  // nothing has been downloaded
}

Routine RuntimeManager::checkUpdateLocalResMd5(bool check)
{
    co_return;
}

void RuntimeManager::Describe(TypeBuilder<RuntimeManager>& t)
{
    t.Name("Host.Sound.RuntimeManager").Base<DZ::Core::BaseMonoManager>();
}

static const Registered<RuntimeManager> registered;

}
