#pragma once

#include "world/boids/trajectory_path.h"

namespace Draxen::Game
{

/// A whale that swims its path, splashes where it breaks the surface and rests between laps. It hides by shrinking to nothing.
class TweenPathView : public Utility::TrajectoryPath
{
public:
    int showInterval = 0;          // seconds between laps
    std::vector<int> hideTimeIds;  // times of day
    std::string changeWaterEff = "whale_change_water";
    float leaveWaterY = -11, enterWaterY = 9;  // its own heights at which it splashes
    float waterY = 7;

    float tickInterval() const override { return 1 / 60.0f; }
    void OnChangeTimeId(int timeId);
    void ChangeCutsceneVisible(bool visible);
    void PlayWhaleAudio(std::string_view audio, float repeatInterval);  // repeats with an interval above 0

    static void Describe(TypeBuilder<TweenPathView>& t);

protected:
    void Start() override { onPathEnd.Add(this, &TweenPathView::OnPathEnd); }
    void UpdateTick(float deltaTime) override;

private:
    void OnPathEnd();
    void RefreshVisible();
    void Splash();

    double intervalStartTime = 0;
    bool timeVisible = true, intervalVisible = true, cutsceneVisible = true, totalVisible = true;
    std::string audioPath;
    float audioInterval = 0;
    double lastAudioPlayTime = 0;
};

}
