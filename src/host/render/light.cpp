/*
 * Keeps one process-wide list of the enabled lights and describes the light and flare components
 * to the type system. OnEnable adds a light to the list, OnDisable takes it out, and All hands out
 * the same list by reference. Nothing is copied, so whoever walks the list sees it change as
 * lights come and go.
 */
#include "host/render/light.h"

#include "host/object/describe.h"
#include "host/render/materials/shader.h"

namespace host
{

namespace
{

std::vector<Ref<Light>>& EnabledLights()
{
    // Allocated once and never destroyed, so a light that is disabled while the program's statics
    // are torn down still finds a live list.
    static std::vector<Ref<Light>>& lights = *new std::vector<Ref<Light>>;
    return lights;
}

}

// Enabling or disabling a light during a walk over this list invalidates the iterators.
const std::vector<Ref<Light>>& Light::All()
{
    return EnabledLights();
}

void Light::OnEnable()
{
    EnabledLights().push_back(this);
}

void Light::OnDisable()
{
    // Takes out every entry equal to this light and keeps the others in their order.
    std::erase(EnabledLights(), Ref<Light>(this));
}

void Light::Describe(TypeBuilder<Light>& t)
{
    t.Name("Host.Light").Base<Component>().RunsWhileEditing();
    t.Saved("type", &Light::type);
    t.Saved("color", &Light::color);
    t.Saved("intensity", &Light::intensity);
    t.Saved("range", &Light::range);
    t.Saved("spotAngle", &Light::spotAngle);
    t.Saved("innerSpotAngle", &Light::innerSpotAngle);
    t.Saved("bounceIntensity", &Light::bounceIntensity);
    t.Saved("colorTemperature", &Light::colorTemperature);
    t.Saved("cullingMask", &Light::cullingMask);
    t.Saved("renderMode", &Light::renderMode);
    t.Saved("isBaked", &Light::isBaked);
    t.Saved("bakeType", &Light::bakeType);
    t.Saved("mixedLighting", &Light::mixedLighting);
    t.Saved("shadowMaskChannel", &Light::shadowMaskChannel);
    t.Saved("probeShadowIndex", &Light::probeShadowIndex);
    t.Saved("shadows", &Light::shadows);
    t.Saved("shadowStrength", &Light::shadowStrength);
    t.Saved("shadowBias", &Light::shadowBias);
    t.Saved("shadowNormalBias", &Light::shadowNormalBias);
    t.Saved("shadowNearPlane", &Light::shadowNearPlane);
    t.Saved("shadowResolution", &Light::shadowResolution);
    t.Saved("customShadowResolution", &Light::customShadowResolution);
    t.Saved("useCustomShadowDirection", &Light::useCustomShadowDirection);
    t.Saved("customShadowDirection", &Light::customShadowDirection);
}

Ref<Shader> LightFlare::shader()
{
    // Looked up by name on each call; no reference is kept here.
    return Shader::Find("Hidden/LightFlare");
}

void LightFlare::Describe(TypeBuilder<LightFlare>& t)
{
    t.Name("Host.LightFlare").Base<Component>();
}

static const Registered<Light, LightFlare> registered;

}
