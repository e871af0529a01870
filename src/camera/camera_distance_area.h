#pragma once

#include "weather/area_object.h"

namespace Draxen::Game
{

/// A room, yard or lane in which the camera stands at another distance than outside.
class CameraDistanceArea : public Weather::AreaObject
{
public:
    bool hasOwnDistance = false;  // it has a distance of its own
    float distance = 7;

    float GetDistance(float defaultDistance) const { return hasOwnDistance ? distance : defaultDistance; }

    static void Describe(TypeBuilder<CameraDistanceArea>& t);
};

/// The distance areas of a level. It recommends a distance to the view whenever the main player changes area.
class CameraDistanceAreaGroup : public DataAsset
{
public:
    std::vector<Ref<CameraDistanceArea>> interiorAreas;  // later ones win
    float exteriorCameraDistance = 12, interiorCameraDistance = 7;

    void OnStart() { firstUpdate = true; }
    void OnUpdate();
    void SetDistance(float distance);

    static void Describe(TypeBuilder<CameraDistanceAreaGroup>& t);

private:
    Ref<CameraDistanceArea> currentArea;
    bool firstUpdate = true;  // it only notes where the player begins
};

}
