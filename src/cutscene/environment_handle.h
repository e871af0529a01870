#pragma once

#include "cutscene/names.h"
#include "host/maths/values.h"
#include "host/object/object.h"
#include "render/postprocess/post_process_animation_adapter.h"
#include "weather/models/light_models.h"

namespace Draxen::PostProcessing
{
class PostProcessProfile;
class PostProcessVolume;
}

namespace Draxen::Weather
{
class WeatherProfile;
struct CharacterModel;
}

namespace Draxen::StoryTelling
{

/// What a cutscene takes over of the world. Nothing has to be restored afterwards: each change lives in an object of its own that
/// outranks the world's, and disposing a set destroys that object.
class EnvironmentHandle : public Shared
{
public:
    class CameraSet : public Shared
    {
    public:
        Ref<Camera> camera;        // the world's
        Ref<Camera> secondCamera;  // the set's own

        explicit CameraSet(Ref<Camera> camera) : camera(camera) {}

        Ref<Camera> InitSecondCamera();  // replaces the last one; it shows nothing until it is given a target
        static void CopyCamera(const Camera& source, Camera& target);
        void Dispose();
    };

    class UserInterfaceSet : public Shared
    {
    public:
        Ref<Canvas> canvas;
        int width = 1280, height = 720;  // the reference resolution

        explicit UserInterfaceSet(Ref<Canvas> canvas) : canvas(canvas) {}

        void Dispose();
    };

    class WeatherSet : public Shared
    {
    public:
        Ref<Weather::WeatherProfile> profile;        // the set's own copy
        Ref<Weather::WeatherProfile> originProfile;  // the one that the cutscene names

        explicit WeatherSet(const Data* data);

        /// Installs a copy of the weather; without one, of `originProfile` or else of what is on screen.
        void Switch(Weather::WeatherProfile* weather, float fadeTime, const Weather::CharacterModel* characterModel = nullptr);
        void Clone(Weather::WeatherProfile* weather);
        void RefereshProfile(float fadeTime) { RefereshProfile(nullptr, fadeTime); }
        void RefereshProfile(const Weather::CharacterModel* characterModel, float fadeTime);
        void UseGameWeather(float fadeTime);  // until a profile is installed again

        // These two show only after `RefereshProfile`.
        void ModifyFogNotSave(float fogStart, float fogDistanceWeight, float fogWeight);
        void ModifyMieScatterNotSave(Color mieScatterColor, float mieScatterFactor);
        void ModifyMianlight(Vector3 euler, Color color, float intensity, float lightmapScale, float emissionScale);
        const Weather::SceneLightSettings& OwnLight() { return OwnProfile(), ownLight; }  // before it was modified
        void Dispose();  // the weather of another cutscene stays, or returns

    private:
        friend class EnvironmentHandle;

        Weather::WeatherProfile& OwnProfile();

        Weather::SceneLightSettings ownLight;
        bool isInUse = false;
    };

    class PostProcessingSet : public Shared
    {
    public:
        Ref<PostProcessing::PostProcessVolume> ppv;  // made at the first need

        explicit PostProcessingSet(PostProcessing::PostProcessProfile* profile);

        void Switch(PostProcessing::PostProcessProfile* profile, float fadeTime);  // nothing changes once there is a volume
        void RefereshProfile() {}                                                  // changes show at once

        void ModifyBloom(const PostProcessing::PostProcessAnimationAdapter::BloomModel& model);
        void ModifyDof(const PostProcessing::PostProcessAnimationAdapter::DepthOfFieldModel& model);
        void ModifyLut(const PostProcessing::PostProcessAnimationAdapter::LutModel& model);
        void ModifyColorFilter(const PostProcessing::PostProcessAnimationAdapter::ColorFilterModel& model);
        void ModifyStencil(const PostProcessing::PostProcessAnimationAdapter::StencilModel& model);
        void Dispose();

    private:
        PostProcessing::PostProcessProfile& OwnProfile();
    };

    static Ref<EnvironmentHandle> Register(Transform* root, Held<CameraSet> cameraSet, Held<UserInterfaceSet> uiSet,
                                           Held<WeatherSet> weatherSet, Held<PostProcessingSet> ppsSet);
    static void UnRegister(Ref<EnvironmentHandle> handle);
    static void UnRegisterAll();
    /// The one registered last. While there is none it makes a default on the main camera, which stays until the game restarts.
    static Ref<EnvironmentHandle> Peek();

    // Those of the handle; for a null handle those of `Peek`. A cutscene that doesn't control the camera has no camera set.
    static Ref<Transform> GetRoot(const Ref<EnvironmentHandle>& env) { return OrCurrent(env).root; }
    static Ref<CameraSet> GetCamera(const Ref<EnvironmentHandle>& env);
    static Ref<UserInterfaceSet> GetUI(const Ref<EnvironmentHandle>& env) { return OrCurrent(env).uiSet; }
    static Ref<WeatherSet> GetWeather(const Ref<EnvironmentHandle>& env) { return OrCurrent(env).weatherSet; }
    static Ref<PostProcessingSet> GetPPS(const Ref<EnvironmentHandle>& env) { return OrCurrent(env).ppsSet; }

private:
    static Ref<WeatherSet> LastWeather();  // of the last registered cutscene that uses one
    static EnvironmentHandle& OrCurrent(const Ref<EnvironmentHandle>& env) { return env ? *env : *Peek(); }

    Held<CameraSet> cameraSet;
    Held<UserInterfaceSet> uiSet;
    Held<WeatherSet> weatherSet;
    Held<PostProcessingSet> ppsSet;
    Ref<Transform> root;  // of the cutscene's objects
};

}
