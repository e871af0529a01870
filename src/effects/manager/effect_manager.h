#pragma once

#include "app/base_manager.h"

#include <unordered_map>

namespace Draxen::Game
{
class EffectGenerator;
}

namespace Draxen::Manager
{

/// Keeps the effect generator of each owner.
class EffectManager : public DZ::Core::BaseManager
{
public:
    void Destroy() override;

    Held<Game::EffectGenerator> CreateGenerator(int ownerId);  // or the one that it has
    Held<Game::EffectGenerator> GetGenerator(int id) const;    // none for an unknown owner
    void OnOwnerDestroy(int generatorId, bool ignoreEffectLifetime);

    static void Describe(TypeBuilder<EffectManager>& t);

private:
    std::unordered_map<int, Held<Game::EffectGenerator>> generators;
};

}
