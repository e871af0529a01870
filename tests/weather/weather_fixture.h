/*
 * Starts the sample game, waits for the player, and puts a separate object with a WeatherTarget
 * into the world for the weather to follow. Tests move that object with GoTo and then read the
 * result through the helpers, which look up the live weather system on each call.
 */
#pragma once

#include "host/particles/particle_system.h"
#include "host/render/camera.h"
#include "host/render/light.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/renderer.h"
#include "host/render/textures/texture.h"
#include "host/scene/scenes.h"
#include "support/sample_game.h"
#include "weather/weather_lua.h"
#include "weather/weather_manager.h"
#include "weather/weather_markers.h"
#include "weather/weather_profile.h"
#include "weather/weather_system.h"

using namespace Draxen;
using namespace Draxen::Weather;

/// The sample's meadow on a sunny day, with a target that stands still. Much of the weather's state is process-wide, so use it
/// through `TEST_ALONE`.
class WeatherTest : public SampleGame
{
protected:
    enum : int { Sunny = 0, Rain = 4, Snow = 7, Storm = 12 };
    static constexpr Vector3 Lawn{0, 0, -10}, Hollow{-14, 0, -14}, House{0, 0, 17};

    void SetUp() override
    {
        SampleGame::SetUp();
        // A fatal failure in the base only returns from the base's own function, so it has to be
        // asked for before going on.
        if (HasFatalFailure()) return;
        // Scripts run from here on, so the short name `weather` can be set for the tests' own
        // script lines.
        ASSERT_TRUE(PlayUntil("dz.me"));
        Run("weather = Draxen.Weather.WeatherLua");
        walker = GameObject::Create("Walker");
        walker->AddComponent<WeatherTarget>();
        GoTo(Lawn);
    }

    void GoTo(Vector3 place)
    {
        walker->transform().SetPosition(place);
        // The weather needs some game time after a move before its state can be read.
        Play(0.2);
    }

    static WeatherSystem& system() { return WeatherSystem::instance(); }
    static Light& sun() { return *WeatherSystem::context().light; }
    static float FogWeight() { return ShaderGlobals::GetVector("_FogInfo").y; }

    /// The weather's active objects of that name.
    static std::vector<Ref<GameObject>> Shown(std::string_view name)
    {
        // Collected afresh on each call, so a result doesn't follow objects that appear or vanish
        // later.
        std::vector<Ref<GameObject>> found;
        system().gameObject().Visit(false, [&](GameObject& object) {
            if (object.name == name) found.push_back(&object);
        });
        return found;
    }
    static float RateOf(std::string_view emitter)
    {
        // With no such active object, at(0) throws and the test fails, instead of reading past the
        // end.
        return Shown(emitter).at(0)->GetComponent<ParticleSystem>()->emission.rateOverTimeMultiplier();
    }
    static Material& MaterialOf(std::string_view name, size_t index = 0)
    {
        // This is the shared material, so a write through the reference reaches whatever else uses
        // it.
        return *Shown(name).at(index)->GetComponent<Renderer>()->sharedMaterial();
    }

    Ref<GameObject> walker;
};
