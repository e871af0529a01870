#pragma once

#include "app/base_manager.h"

namespace Draxen::Quality
{

/// A debug panel with the figures of the current quality, and switches for them.
class ShowQualityInfo : public DZ::Core::DZBehaviour
{
public:
    float fpsMeasuringDelta = 2;  // seconds of one measurement
    bool openQualityInfo = false;

    void OpenHighFPS();
    void CloseHighFPS();
    void SwitchAA();
    void SwitchSharpen();
    void DPIUp() { ChangeResolution(10); }
    void DPIDown() { ChangeResolution(-10); }
    void FPSUp() { ChangeFps(5); }
    void FPSDown() { ChangeFps(-5); }

    static void Describe(TypeBuilder<ShowQualityInfo>& t);

protected:
    void Update() override;
    void OnGui() override;

private:
    class Column;

    static void ChangeResolution(int byPpi);
    static void ChangeFps(int by);
    static void DrawSettings(Column& column);
    static void DrawTextureMemory(Column& column);
    static void DrawHardware();
    static void DrawAnimators();
    bool DrawFaceButtons();  // false when a refresh finds no model

    float timePassed = 0, fps = 0;
    int frameCount = 0;
    int curFPSLimit = -1;  // the one to return to after the high frame rate
    bool expand = false, HD4K = false, isShowAnimatorState = false, isKeepUpdateFacialMergeTexture = false;
};

}
