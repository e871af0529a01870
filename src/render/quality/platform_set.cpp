/*
 * Describes PlatformSet to the host's object system as a data asset: its type name, its base and a
 * saved key for each field.
 */
#include "render/quality/platform_set.h"

#include "host/object/describe.h"

namespace Draxen::Quality
{

// Every key is a string of its own beside a member pointer, so renaming a field in C++ leaves its
// key as it was. A field added to the class is saved only once it gets a line here.
void PlatformSet::Describe(TypeBuilder<PlatformSet>& t)
{
    t.Name("Draxen.Quality.PlatformSet").Base<DataAsset>();
    t.Saved("gameResolution", &PlatformSet::gameResolution);
    t.Saved("resolutionScreen", &PlatformSet::resolutionScreen);
    t.Saved("resolutionShadow", &PlatformSet::resolutionShadow);
    t.Saved("dpiSet", &PlatformSet::dpiSet);
    t.Saved("characterLevel", &PlatformSet::characterLevel);
    t.Saved("charCount", &PlatformSet::charCount);
    t.Saved("charMeshTex", &PlatformSet::charMeshTex);
    t.Saved("charMat", &PlatformSet::charMat);
    t.Saved("charAnim", &PlatformSet::charAnim);
    t.Saved("sceneLevel", &PlatformSet::sceneLevel);
    t.Saved("sceneCount", &PlatformSet::sceneCount);
    t.Saved("sceneTex", &PlatformSet::sceneTex);
    t.Saved("sceneMat", &PlatformSet::sceneMat);
    t.Saved("effectLevel", &PlatformSet::effectLevel);
    t.Saved("effect", &PlatformSet::effect);
    t.Saved("postProcessLevel", &PlatformSet::postProcessLevel);
    t.Saved("dofOpen", &PlatformSet::dofOpen);
    t.Saved("bloomOpen", &PlatformSet::bloomOpen);
    t.Saved("rtcoreOpen", &PlatformSet::rtcoreOpen);
    t.Saved("rayTracingOpen", &PlatformSet::rayTracingOpen);
    t.Saved("antiAliasing", &PlatformSet::antiAliasing);
    t.Saved("postProcess", &PlatformSet::postProcess);
    t.Saved("otherLevel", &PlatformSet::otherLevel);
    t.Saved("other", &PlatformSet::other);
    t.Saved("memory", &PlatformSet::memory);
}

// Nothing uses this object by name; it is there for what its construction sets off when the
// program starts.
static const Registered<PlatformSet> registered;

}
