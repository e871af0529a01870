/*
 * Creates a piece of the sky when it is first wanted and holds its instance and material until
 * `Destroy`. `Prepare` may be called again and again: it does nothing while the object exists, and
 * tries anew if the template couldn't be loaded. The other methods accept that there is no object
 * yet.
 */
#include "weather/layers/backdrop.h"

#include "host/render/materials/material.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "weather/weather_utils.h"

namespace Draxen::Weather
{

bool Backdrop::Prepare()
{
    if (object) return false;
    object = WeatherUtils::InstantiateObject(WeatherUtils::TryLoadResources<GameObject>(path).Get());
    if (!object) return false;

    object->SetActive(false);
    // A layer chosen before the object existed was just remembered, so it is applied now.
    SetLayer(layer_);
    Renderer* renderer = object->InChildren<MeshRenderer>(true).Get();
    material = use == MaterialUse::OwnCopy ? WeatherUtils::GetRuntimeMaterial(renderer)
                                           : WeatherUtils::GetRuntimeSharedMaterial(renderer);
    if (material && renderQueue != TemplatesQueue) material->SetRenderQueue(renderQueue);
    return true;
}

void Backdrop::Destroy()
{
    if (!object) return;
    // The release has to match the way `Prepare` got the material.
    if (use == MaterialUse::OwnCopy)
        WeatherUtils::DestroyRuntimeMaterial(material);
    else
        WeatherUtils::DestroyRuntimeSharedMaterial(material);
    WeatherUtils::UnloadResources(path);
    WeatherUtils::DestroyObject(object);
}

bool Backdrop::isShown() const
{
    return object && object->activeSelf();
}

void Backdrop::Show(bool on)
{
    if (object && object->activeSelf() != on) object->SetActive(on);
}

void Backdrop::SetLayer(int layer)
{
    layer_ = layer;
    if (object) object->Visit(true, [layer](GameObject& part) { part.layer = layer; });
}

}
