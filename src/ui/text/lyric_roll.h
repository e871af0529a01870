#pragma once

#include "ui/text/lyric_roll_item.h"

namespace Draxen
{

/// Follows a song's lines on a clock of its own, which goes on while it is hidden.
class LyricRoll : public Component
{
protected:
    void OnEnable() override;
    void OnDisable() override;
    void FixedUpdate() override;
    void StartPlaying();
    void StopClock();
    size_t FocusIndex() const;  // the first line that hasn't ended, else the last; there must be one

    virtual void Prepare(size_t index) = 0;  // it is the next line
    virtual void Sing(size_t index) = 0;     // its time has come

    std::vector<LyricLine> lines;
    float curTime = 0;

private:
    Routine FollowLines();

    bool isPlaying = false;
    double hiddenSince = 0;
};

/// Shows all lines in a scroll view that follows the current one.
class LyricRollPage : public LyricRoll
{
public:
    Ref<host::ScrollView> ScrollView;
    Ref<GameObject> lineItem;  // the template of a line

    void SetLyricPage(const LuaTable& lyrics, float originalTime);
    void SetCurTime(float time, bool play);
    void StopPlaying();

    static void Describe(TypeBuilder<LyricRollPage>& t);

private:
    void Prepare(size_t index) override;
    void Sing(size_t index) override;
    void ScrollTo(size_t index);

    std::vector<Ref<LyricRollItem>> items;
    Ref<LyricRollItem> lineFocus;
};

/// Shows only the current line.
class LyricRollSingleLine : public LyricRoll
{
public:
    Ref<LyricRollItem> lineItem;

    void SetLyricPage(const LuaTable& lyrics, float originalTime);
    void SetCurTime(float time, bool play);
    void StopPlaying();

    static void Describe(TypeBuilder<LyricRollSingleLine>& t);

private:
    void Prepare(size_t index) override;
    void Sing(size_t) override { lineItem->StartPlaying(curTime); }
};

}
