/*
 * Publishes a set of the engine's quality settings to the scripts under one type name, with no
 * state of its own.
 */
#include "core/names.h"
#include "host/object/describe.h"
#include "host/render/quality_settings.h"

namespace Draxen::Quality
{

/// Some of the engine's quality settings, as integers for the scripts.
struct QualitySettingReType {
    static void Describe(TypeBuilder<QualitySettingReType>& t)
    {
        t.Name("Draxen.Quality.QualitySettingReType");
        t.Field("anisotropicFiltering", &QualitySettings::anisotropicFiltering);
        t.Field("shadows", &QualitySettings::shadows);
        t.Field("shadowResolution", &QualitySettings::shadowResolution);
        t.Field("shadowmaskMode", &QualitySettings::shadowmaskMode);
        // The scripts' name differs from the engine's `skinWeights`, so the two must stay paired
        // here.
        t.Field("blendWeights", &QualitySettings::skinWeights);
        t.Field("shadowProjection", &QualitySettings::shadowProjection);
        // Reading gives the engine's value; the empty setter accepts a write and drops it.
        t.Property("streamingMipmapsRenderersPerFrame", [] { return QualitySettings::streamingRenderersPerFrame; }, [](int) {});
    }
};

static const Registered<QualitySettingReType> registered;

}
