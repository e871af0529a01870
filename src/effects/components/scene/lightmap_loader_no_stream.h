#pragma once

#include "app/base_manager.h"
#include "host/maths/values.h"
#include "world/lightmaps/lightmap_mode.h"

#include <optional>

namespace Draxen
{
class IRender;
}

namespace Draxen::Utility
{

/// Gives the renderers of a scene that is not streamed their baked light, for as long as it is enabled.
class LightmapLoaderNoStream : public DZ::Core::DZBehaviour
{
public:
    struct LightmapParam {
        int lightmapIndex = 0;  // into the paths
        Vector4 lightmapScaleOffset;
        Vector4 lightmapColorDirScaleOffset;  // x counts by day and y by night

        static void Describe(TypeBuilder<LightmapParam>& t);
    };

    LightmapMode lightmapMode() const { return lightmapMode_; }
    void SetLightmapMode(LightmapMode mode);  // only while it is disabled
    bool isUsingSecondary() const { return lightmapMode_ == LightmapMode::Night && !lightmapsSecondary.empty(); }

    void SetLightMap();                            // indices and vectors, without loading
    void StartWarmUpLightmaps(LightmapMode mode);  // those of the present mode, whatever the argument
    void EndWarmUpLightmaps();

    std::vector<std::string> lightmaps, lightmapsSecondary;  // paths, for the day and the night
    std::vector<LightmapParam> parameters;                   // one for each renderer
    std::vector<Ref<Renderer>> renderers;

    static void Describe(TypeBuilder<LightmapLoaderNoStream>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override { EndWarmUpLightmaps(); }

private:
    const std::vector<std::string>& activeSet() const { return isUsingSecondary() ? lightmapsSecondary : lightmaps; }
    template <class F>
    void ForEachLit(F&& light);

    LightmapMode lightmapMode_ = LightmapMode::Day;
    std::vector<Held<IRender>> renderInfos;
    std::optional<std::vector<Ref<Object>>> warmUpCache;
};

/// Switches a keyword of all shaders on while it or another one for that keyword is enabled.
class SceneKeywordEnabler : public Component
{
public:
    std::string keyword;

    static void Describe(TypeBuilder<SceneKeywordEnabler>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    std::string held;  // the keyword that it has switched on
};

}
