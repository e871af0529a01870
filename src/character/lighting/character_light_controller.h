#pragma once

#include "core/names.h"
#include "host/object/values.h"

namespace Draxen
{

/// Lights all characters alike, from an object of its own.
class CharacterLightController
{
public:
    // TODO(character/lighting): be a component that is made on first use, and light the characters
    static CharacterLightController& instance()
    {
        static CharacterLightController controller;
        return controller;
    }
    static void DestroyInstance() {}
    void SetUIAvatarModeLight(Light* light, Vector3 sssLightDir, bool resetFog, bool useCharacterModel, bool useDisplayMode) {}
};

}
