#include "audio/runtime_manager.h"

#include "host/object/describe.h"
#include "host/scene/scenes.h"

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

void RuntimeManager::Describe(TypeBuilder<RuntimeManager>& t)
{
    t.Name("Host.Sound.RuntimeManager").Base<DZ::Core::BaseMonoManager>();
}

static const Registered<RuntimeManager> registered;

}
