/*
 * Lists the settings that can be reached by name through the type description, and registers the
 * type at startup. The settings are static, so each address passed here is an ordinary pointer to
 * the one shared value and no object is needed.
 */
#include "host/render/quality_settings.h"

#include "host/object/describe.h"

namespace host
{

// The text names are written apart from the C++ names, so renaming a member leaves them as they
// were. Switches without a line here, such as stableCascades, linearColors and autoInstancing, are
// not part of the description and stay reachable from C++.
void QualitySettings::Describe(TypeBuilder<QualitySettings>& t)
{
    t.Name("Host.QualitySettings");
    t.Field("shadows", &QualitySettings::shadows);
    t.Field("shadowResolution", &QualitySettings::shadowResolution);
    t.Field("shadowProjection", &QualitySettings::shadowProjection);
    t.Field("shadowDistance", &QualitySettings::shadowDistance);
    t.Field("shadowmaskMode", &QualitySettings::shadowmaskMode);
    t.Field("shadowNearPlaneOffset", &QualitySettings::shadowNearPlaneOffset);
    t.Field("shadowCascades", &QualitySettings::shadowCascades);
    t.Field("shadowCascade2Split", &QualitySettings::shadowCascade2Split);
    t.Field("shadowCascade4Split", &QualitySettings::shadowCascade4Split);
    t.Field("pixelLightCount", &QualitySettings::pixelLightCount);
    t.Field("anisotropicFiltering", &QualitySettings::anisotropicFiltering);
    t.Field("skinWeights", &QualitySettings::skinWeights);
    t.Field("antiAliasing", &QualitySettings::antiAliasing);
    t.Field("textureLimit", &QualitySettings::textureLimit);
    t.Field("lodBias", &QualitySettings::lodBias);
    t.Field("vSyncCount", &QualitySettings::vSyncCount);
    t.Field("textureStreaming", &QualitySettings::textureStreaming);
    t.Field("streamingBudget", &QualitySettings::streamingBudget);
    t.Field("streamingRenderersPerFrame", &QualitySettings::streamingRenderersPerFrame);
    t.Field("streamingMaxLevelReduction", &QualitySettings::streamingMaxLevelReduction);
    t.Field("streamingMaxRequests", &QualitySettings::streamingMaxRequests);
}

static const Registered<QualitySettings> registered;

}
