#pragma once

#include "core/names.h"
#include "host/animation/tweens/tween.h"
#include "host/scene/component.h"
#include "host/scene/routine.h"

namespace Draxen
{

class LuaTable;

/// One line of a song. Times are seconds.
struct LyricLine {
    float startTime = 0, endTime = 0;
    std::string text;
    std::vector<float> syllableTimes;  // how long each lasts

    static std::vector<LyricLine> ReadAll(const LuaTable& lyrics);
    float SungPart(float time) const;  // 0 to 1; every syllable has the same share
};

/// Shows a line, and highlights it syllable by syllable with a growing mask.
class LyricRollItem : public Component
{
public:
    Ref<RectTransform> rectLyricContent, rectBackLyricMask;
    Ref<RectTransform> maskText;  // the highlighted copy

    void SetLyricInfo(const LyricLine& info);
    void SetTargetLyricOffset(float time);
    void StartDelaySetLyricOffset(float time) { StartRoutine(SetOffsetAfterLayout(time)); }
    void StartPlaying(float time);
    void StopPlaying(bool reset);

    static void Describe(TypeBuilder<LyricRollItem>& t);

private:
    Routine SetOffsetAfterLayout(float time);
    Routine Highlight(float time);
    Vector2 MaskSize(float part) const;

    LyricLine line;
    Held<Tween> tweener;
};

}
