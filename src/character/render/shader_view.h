#pragma once

#include "host/object/object.h"

namespace Draxen::Game
{
using namespace host;

/// The render state of one character model.
class ShaderView : public Shared
{
public:
    enum DarkWorldPriority { NONE = 0, SKILL = 5, BLINDNESS = 10, TIMELINE = 15 };

    // ---- the darkened world, one for all views. A request below the present priority is dropped.
    inline static DarkWorldPriority currentDarkWorldPriority = NONE;

    static void EnableGlobalDarkWorld(bool enable, DarkWorldPriority priority);
    static void ChangeGlobalDarkWorldValue(float value, DarkWorldPriority priority);  // the brightness that is left
    static void ChangeGlobalDarkWorldAndSkyValue(float darkWorld, float darkSky, DarkWorldPriority priority);
    static void ChangeGlobalDarkWorldCharValue(float darkChar, DarkWorldPriority priority);

    static void UnloadAllResources() {}  // TODO(character/render): unload what all views share

    // ---- which darkenings concern this model
    bool affectBlindness = true, affectTimeline = true, affectSkill = true;

    void SetDarkWorldAffectEntity(DarkWorldPriority priority, bool value);
};

}
