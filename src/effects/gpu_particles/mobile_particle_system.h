/*
 * Declares a component that only carries settings, and a manager that is created on first use.
 */
#pragma once

#include "core/names.h"
#include "host/scene/component.h"

namespace QXV3::MobileParticleSystem
{

struct MainModule {
    bool enbale = false;
    float lengthInSec = 0;

    static void Describe(TypeBuilder<MainModule>& t);
};

struct EmissionModule {
    float emissionRate = 0;

    static void Describe(TypeBuilder<EmissionModule>& t);
};

/// Keeps its settings, so that templates with it load. It emits nothing.
class MobileParticleSystem : public Component
{
public:
    MainModule main;
    EmissionModule emission;

    static void Describe(TypeBuilder<MobileParticleSystem>& t);
};

class MobileParticleManager
{
public:
    static MobileParticleManager& instance();
    // Doesn't create the manager: false until `instance` has been called once, and true from then
    // on, as nothing resets the flag.
    static bool hasInstance() { return isCreated; }

private:
    inline static bool isCreated = false;
};

}
