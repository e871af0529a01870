#pragma once

#include "app/base_manager.h"

namespace Draxen::LightSystem
{

/// Keeps the lights that characters are lit by.
class LightManager : public DZ::Core::BaseManager
{
public:
    void OnNewSceneLoaded() {}  // TODO(character/lighting): look for the lights again
    void OnBackToLogin() {}     // TODO(character/lighting): reset the lights

    static void Describe(TypeBuilder<LightManager>& t);
};

}
