/*
 * Runs a battlefield change as a routine: a colour filter fades in, the field is swapped behind
 * it, and the filter fades out. The state is static, so one change is tracked at a time and a new
 * one ends the one before. Materials loaded for the ground gather in a list until
 * StopChangeBattlefield unloads them.
 */
#include "effects/components/scene/battlefield_change.h"

#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "effects/manager/camera_effect_manager.h"
#include "host/object/describe.h"
#include "host/physics/collider.h"
#include "host/render/materials/material.h"
#include "host/render/renderer.h"
#include "host/scene/scenes.h"
#include "host/scene/time.h"
#include "render/shared_assets.h"
#include "resources/caches/asset_cache_base.h"
#include "resources/resources_manager.h"
#include "ui/framework/ui_manager.h"
#include "weather/weather_lua.h"

namespace Draxen
{

void BattlefieldChange::ChangeBattlefield(std::string matPath, std::string hideTag, std::string displayTag,
                                          std::string weatherProfile, Color specularColor, bool isHideUI)
{
    if (isHideUI) AppFacade::uiManager->HideAllUI();
    // An interrupted routine leaves the filter on and the interface as it was. The new one takes
    // over both and resets them at its end.
    EndRoutine();
    changCoroutine = AppFacade::coroutineManager->BeginCoroutine(
        ColorChangeFunc({matPath, hideTag, displayTag, weatherProfile}, specularColor));
}

static std::vector<Ref<GameObject>> Tagged(std::string_view tag)
{
    std::vector<Ref<GameObject>> found;
    // An empty tag skips the search and yields no objects, which is how an empty text leaves the
    // scene alone.
    if (!tag.empty()) GameObject::FindWithTag(tag, found);
    return found;
}

static Ref<Renderer> MainField()
{
    const auto grounds = Tagged(BattlefieldChange::MainFieldTag);
    return grounds.empty() ? nullptr : grounds[0]->GetComponent<Renderer>();
}

void BattlefieldChange::StopChangeBattlefield()
{
    EndRoutine();
    const Ref<Renderer> ground = MainField();
    const Ref<Material> shown = ground ? ground->sharedMaterial() : nullptr;
    // Registering comes before the loop, so the material still on the ground is tied to the scene
    // before the list gives it up.
    if (std::ranges::count(matList, shown))  // it goes with the scene
        AppFacade::resManager->materialCache->Register(ground->gameObject().scene(), shown);
    for (const Ref<Material>& material : std::exchange(matList, {})) SharedAssets::Unload(material);
}

void BattlefieldChange::EndRoutine()
{
    if (changCoroutine) AppFacade::coroutineManager->EndCoroutine(std::exchange(changCoroutine, {}));
}

static Routine FadeFilter(Color color, float alpha)
{
    constexpr float FadeTime = 1;
    // The loop ends only because MoveTowards lands exactly on its target. A frame of 0.02 seconds
    // moves alpha by 0.02, so a full fade takes about 50 frames.
    while (color.a != alpha) {
        color.a = Mathx::MoveTowards(color.a, alpha, Time::deltaTime / FadeTime);
        AppFacade::cameraEffectManager->UpdateFilterSpecularColor(color);
        co_await NextFrame{};
    }
}

// The field and the colour are taken by value because the routine outlives the call that begins
// it, and its frame must own the texts.
Routine BattlefieldChange::ColorChangeFunc(Field field, Color specularColor)
{
    constexpr float HoldTime = 0.5f;
    AppFacade::cameraEffectManager->EnableColorFilter(true);
    co_await FadeFilter(specularColor.WithAlpha(0), 1);
    co_await WaitSeconds{HoldTime};
    ChangeField(field);
    co_await FadeFilter(specularColor.WithAlpha(1), 0);
    AppFacade::cameraEffectManager->EnableColorFilter(false);
    // The handle is cleared before the interface returns: a change begun from there stores its own
    // handle, which a later clear would lose.
    changCoroutine = {};
    AppFacade::uiManager->RestoreAllUI();  // scripts may begin the next change
}

static void SetPresent(std::string_view tag, bool present)
{
    for (const Ref<GameObject>& object : Tagged(tag)) {
        // Only the renderer and the collider are switched, each if there is one; the object's own
        // active state isn't touched.
        if (const auto renderer = object->GetComponent<Renderer>()) renderer->SetEnabled(present);
        if (const auto collider = object->GetComponent<Collider>()) collider->SetEnabled(present);
    }
}

void BattlefieldChange::ChangeField(const Field& field)
{
    if (const auto material = field.matPath.empty() ? nullptr : SharedAssets::Load<Material>(field.matPath)) {
        // Listed even if there is no ground to wear it, so that StopChangeBattlefield still
        // unloads it.
        matList.push_back(material);
        if (const Ref<Renderer> ground = MainField()) ground->SetSharedMaterial(material.Get());
    }
    // Hiding comes first, so an object found under both tags ends up visible.
    SetPresent(field.hideTag, false);
    SetPresent(field.displayTag, true);
    if (!field.weatherProfile.empty()) Weather::WeatherLua::ApplyCustomProfile(field.weatherProfile, 0);
}

void BattlefieldChange::Describe(TypeBuilder<BattlefieldChange>& t)
{
    t.Name("BattlefieldChange").Base<Shared>();
    t.Method("ChangeBattlefield", &BattlefieldChange::ChangeBattlefield);
    t.Method("StopChangeBattlefield", &BattlefieldChange::StopChangeBattlefield);
}

static const Registered<BattlefieldChange> registered;

}
