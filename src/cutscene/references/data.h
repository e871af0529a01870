#pragma once

#include "cutscene/references/ref_asset.h"
#include "cutscene/references/ref_key.h"

namespace Draxen::PostProcessing
{
class PostProcessProfile;
}

namespace Draxen::Weather
{
class WeatherProfile;
}

namespace Draxen::Timeline
{

/// An entry of a cutscene's table: what is bound where. Several entries may share one `refAsset`.
struct RefInfo {
    bool isSceneObject = false;
    std::string relativePath;  // binds this descendant of the scene object instead
    std::string component;     // binds this component of it instead
    Ref<RefKey> refKey;
    Ref<RefAsset> refAsset;

    static void Describe(TypeBuilder<RefInfo>& t);
};

/// A cutscene's settings, and the table of all that its timeline can't hold itself.
class Data : public DataAsset
{
public:
    int canvasOrder = 30002;
    bool serializeTemplate = false;  // not supported: preparing it logs that
    bool willAnimateCamera = false;
    bool isCameraCutscene = false;  // together with `willAnimateCamera`, it takes over the game's camera
    Ref<Weather::WeatherProfile> weather;
    Ref<PostProcessing::PostProcessProfile> pps;
    std::vector<std::string> functionKeys;
    std::vector<RefInfo> reference;
    std::string scenePath;
    bool updateCameraPosUseRolePos = false;  // the camera's animations move with a relocated cutscene

    // Only the authoring tools read these.
    float weatherFadeTime = 0;
    bool IsUseBrunch = false;
    int BrunchIndex = -1;
    Vector3 preparePivot;

    static void Describe(TypeBuilder<Data>& t);
};

}
