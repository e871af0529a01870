#include "effects/manager/effect_manager.h"

#include "effects/manager/effect_generator.h"
#include "host/object/describe.h"

namespace Draxen::Manager
{

using Game::EffectGenerator;

void EffectManager::Destroy()
{
    generators.clear();
}

Held<EffectGenerator> EffectManager::CreateGenerator(int ownerId)
{
    Held<EffectGenerator>& generator = generators[ownerId];
    if (!generator) {
        generator = Make<EffectGenerator>();
        generator->ownerId = ownerId;
    }
    return generator;
}

Held<EffectGenerator> EffectManager::GetGenerator(int id) const
{
    const auto found = generators.find(id);
    return found == generators.end() ? nullptr : found->second;
}

void EffectManager::OnOwnerDestroy(int generatorId, bool ignoreEffectLifetime)
{
    generators.erase(generatorId);
}

void EffectManager::Describe(TypeBuilder<EffectManager>& t)
{
    t.Name("Draxen.Manager.EffectManager").Base<DZ::Core::BaseManager>();
}

static const Registered<EffectManager> registered;

}
