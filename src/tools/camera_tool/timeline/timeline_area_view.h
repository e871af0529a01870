#pragma once

#include "host/object/callback.h"
#include "host/scene/component.h"
#include "tools/camera_tool/cut_scene.h"

namespace Draxen::PCCameraTool
{

class KeyFrame;
class Ruling;

/// The camera tool's timeline: a ruler with the current time, and one track of key markers for each curve of the shot.
/// Positions count from the left edge that ruler and tracks share.
class TimelineAreaView : public Component
{
public:
    Callback<void(float time)> OnCurTimeChange;
    Callback<void(float time, EKeyFramType)> OnAddKey;
    Callback<void(KeyFrame&)> OnKeyFrameDoubleClick;
    float viewTimeMin = 0, viewTimeMax = 5;  // the seconds that are seen

    void SetCutScene(Held<CutScene> scene);
    void RefreshTimeLine();
    void RefreshKeyFrame();

    float curTime() const { return curTime_; }
    void SetCurTime(float time);
    void Play() { playFlag = true; }  // also beyond the shot's end
    void Stop() { playFlag = false; }
    bool isPlaying() const { return playFlag; }

    // Both round the time to a tenth of a second.
    float TimeToPos(float time) const;
    float PosToTime(float position) const;

    const std::vector<KeyInfo>& selection() const { return selectKeyInfos; }

    static void Describe(TypeBuilder<TimelineAreaView>& t);

protected:
    void Awake() override;
    void Start() override { RefreshTimeLine(); }
    void Update() override;
    void LateUpdate() override;
    void OnRectDimensionsChanged() override { RefreshTimeLine(); }

private:
    // ---- the time axis
    float viewTime() const { return viewTimeMax - viewTimeMin; }
    float width() const;
    void SetCurTimePos(float position) { SetCurTime(PosToTime(position)); }
    void SetCurTimeHandlePos(float position);
    void RefreshTimeInfo();
    float TickStep() const;
    Ruling& GetRuling(size_t index);
    void OnScrollEvent(PointerEvent& event, float position);
    void OnDragEvent(PointerEvent& event, float position);

    // ---- the tracks
    void BindTracks();
    KeyFrame& GetKeyFrame(size_t index);
    void Adopt(const Ref<KeyFrame>& marker);
    std::span<const Ref<KeyFrame>> shownKeyFrames() const { return {keyFrames.data(), shownCount}; }
    bool IsSelectKeyInfo(const KeyInfo& key) const;
    void ShowSelection();
    void OnKeyFrameClick(KeyFrame& marker);
    void KeyFrameDoubleClick(KeyFrame& marker) { OnKeyFrameDoubleClick(marker); }
    void OnClickEmpty();
    void OnDoubleClick(PointerEvent& event);
    void OnDragBegin(KeyFrame& marker, float position);
    void OnDraging(KeyFrame& marker, float position);
    void OnDragEnd(KeyFrame& marker, float position);
    void MoveKeys(const std::vector<CutScene::KeyMove>& moves);

    Held<CutScene> cutScene;
    float curTime_ = 0;
    bool playFlag = false;

    Ref<RectTransform> timeInfoRect, curTimeHandle;
    Ref<Text> curTimeText;
    std::vector<Ref<Ruling>> rulings;  // the template first

    std::array<Ref<RectTransform>, 4> tracks;  // by `EKeyFramType`
    std::vector<Ref<KeyFrame>> keyFrames;      // the template first; those in use before the free ones
    size_t shownCount = 0;
    std::vector<KeyInfo> selectKeyInfos;
    std::vector<Ref<KeyFrame>> dragKeyFrames;  // that go along with the dragged one
};

}
