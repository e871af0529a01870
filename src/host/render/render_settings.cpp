/*
 * Describes the surroundings of a scene as saved values under fixed names, and registers the type
 * at startup. The members are static, so one set serves the whole program.
 */
#include "host/render/render_settings.h"

#include "host/object/describe.h"

namespace host
{

// ambientProbe has no line here, so this description does not save it; code that needs it after a
// load can't count on finding it restored.
void RenderSettings::Describe(TypeBuilder<RenderSettings>& t)
{
    t.Name("Host.RenderSettings");
    t.Saved("sun", &RenderSettings::sun);
    t.Saved("skyMaterial", &RenderSettings::skyMaterial);
    t.Saved("ambientMode", &RenderSettings::ambientMode);
    t.Saved("ambientSky", &RenderSettings::ambientSky);
    t.Saved("ambientEquator", &RenderSettings::ambientEquator);
    t.Saved("ambientGround", &RenderSettings::ambientGround);
    t.Saved("ambientIntensity", &RenderSettings::ambientIntensity);
    t.Saved("fog", &RenderSettings::fog);
    t.Saved("fogMode", &RenderSettings::fogMode);
    t.Saved("fogColor", &RenderSettings::fogColor);
    t.Saved("fogDensity", &RenderSettings::fogDensity);
    t.Saved("fogStart", &RenderSettings::fogStart);
    t.Saved("fogEnd", &RenderSettings::fogEnd);
    t.Saved("reflectionMode", &RenderSettings::reflectionMode);
    t.Saved("customReflection", &RenderSettings::customReflection);
    t.Saved("reflectionIntensity", &RenderSettings::reflectionIntensity);
}

static const Registered<RenderSettings> registered;

}
