/*
 * Pairs each load from the weather's cache with one unload. Create first destroys the former
 * object, and path_ remembers which reference is owed.
 */
#include "render/environment/template_instance.h"

#include "host/assets/instantiate.h"
#include "host/scene/game_object.h"
#include "render/owned_resources.h"
#include "weather/weather_utils.h"

namespace Draxen
{

using Weather::WeatherUtils;

bool TemplateInstance::Create(std::string_view path, Transform* parent)
{
    Destroy();
    const Ref<GameObject> prefab = WeatherUtils::LoadResources<GameObject>(path);
    if (!prefab) {
        WeatherUtils::UnloadResources(path);  // the cache counts failures too
        return false;
    }
    path_ = path;
    object_ = parent ? Instantiate(prefab.Get()) : WeatherUtils::InstantiateObject(prefab.Get());
    if (parent) object_->transform().SetParent(parent);
    return true;
}

void TemplateInstance::Destroy()
{
    DestroyOwned(object_);
    // Emptying the path in the same step keeps a second Destroy from unloading twice.
    if (!path_.empty()) WeatherUtils::UnloadResources(std::exchange(path_, {}));
}

}
