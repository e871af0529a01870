/*
 * Reads song lines from script tables and shows one of them, with a copy of its text under a mask
 * that widens with the singing. SetLyricInfo has to come first, because it lays out the text whose
 * width the mask is a share of. SetTargetLyricOffset sets the mask for one moment, while
 * StartPlaying runs a routine that tweens it from syllable to syllable until the line is through
 * or StopPlaying ends it.
 */
#include "ui/text/lyric_roll_item.h"

#include "app/app_facade.h"
#include "core/text.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "host/ui/layout/size_fitter.h"
#include "host/ui/text/text.h"
#include "script/lua_table.h"
#include "ui/framework/ui_manager.h"

namespace Draxen
{

static std::vector<Value> ArrayAt(const LuaTable& record, std::string_view key)
{
    const Held<LuaTable> array = record[key].As<Held<LuaTable>>();
    return array ? array->ToArray() : std::vector<Value>();
}

static std::string TextOf(const Value& value)
{
    const bool isText = value.kind == Kind::Text || value.kind == Kind::View;
    return isText ? std::string(value.AsText()) : ToText(value.OrDefault<double>());
}

static float SecondsOf(const Value& value)
{
    // Going through text lets a script give a number or a string such as "1.5"; what can't be
    // parsed counts as 0.
    return static_cast<float>(ParseDouble(TextOf(value)).value_or(0));
}

std::vector<LyricLine> LyricLine::ReadAll(const LuaTable& lyrics)
{
    std::vector<LyricLine> lines;
    for (const Value& entry : lyrics.ToArray()) {
        const Held<LuaTable> record = entry.As<Held<LuaTable>>();
        LyricLine& line = lines.emplace_back();
        line.startTime = SecondsOf((*record)["startTime"]);
        line.endTime = SecondsOf((*record)["endTime"]);
        const std::vector<Value> times = ArrayAt(*record, "lyricsTime");
        for (const Value& syllable : ArrayAt(*record, "lyrics")) {
            const size_t index = line.syllableTimes.size();
            line.text += TextOf(syllable);
            // A syllable without a time gets 0 and surplus times are dropped, so both lists of a
            // line match.
            line.syllableTimes.push_back(index < times.size() ? SecondsOf(times[index]) : 0);
        }
    }
    return lines;
}

float LyricLine::SungPart(float time) const
{
    if (time < startTime || syllableTimes.empty()) return 0;
    float sung = 0, start = startTime;
    for (const float seconds : syllableTimes) {
        // With a start of 10 and syllables of 1, 2 and 1 seconds, a time of 12 gives the first and
        // half of the second, 1.5 of 3, so 0.5. `time` is at least `start` here, so a syllable of
        // 0 seconds counts as sung and is not divided by.
        if (time < start + seconds) {
            sung += (time - start) / seconds;
            break;
        }
        sung += 1;
        start += seconds;
    }
    return sung / static_cast<float>(syllableTimes.size());
}

void LyricRollItem::SetLyricInfo(const LyricLine& info)
{
    line = info;
    for (const Ref<RectTransform>& rect : {rectLyricContent, maskText}) {
        GameObject& object = rect->gameObject();
        const Ref<SizeFitter> fitter = object.GetComponent<SizeFitter>();
        (fitter ? fitter : object.AddComponent<SizeFitter>())->SetHorizontalFit(FitMode::PreferredSize);
        object.GetComponent<Text>()->SetText(line.text);
    }
    // MaskSize reads this rect, which would otherwise still have the width of the former text.
    AppFacade::uiManager->ForceRebuildLayoutImmediate(*rectLyricContent);
}

Vector2 LyricRollItem::MaskSize(float part) const
{
    const Rect area = rectLyricContent->rect();
    return {area.width * part, area.height};
}

void LyricRollItem::SetTargetLyricOffset(float time)
{
    rectBackLyricMask->SetSizeDelta(MaskSize(line.SungPart(time)));
}

Routine LyricRollItem::SetOffsetAfterLayout(float time)
{
    co_await NextFrame{};
    SetTargetLyricOffset(time);
}

void LyricRollItem::StartPlaying(float time)
{
    StopPlaying(false);
    StartRoutine(Highlight(time));
}

void LyricRollItem::StopPlaying(bool reset)
{
    StopAllRoutines();
    // The tween runs apart from the routine and would go on widening the mask.
    if (tweener) tweener->Kill();
    if (reset) SetTargetLyricOffset(0);
}

Routine LyricRollItem::Highlight(float time)
{
    // The moment on the engine's clock at which the song stood at 0: called at 100 with a time of
    // 12, it is 88. A call ahead of the line counts from the line's start.
    const double songBegin = Time::time - std::max(time, line.startTime);
    float syllableEnd = line.startTime;
    co_await NextFrame{};  // the layout needs it
    for (size_t i = 0; i < line.syllableTimes.size(); ++i) {
        const float now = Time::time - songBegin;  // later than the last syllable's end by a part of a frame
        syllableEnd += line.syllableTimes[i];
        if (tweener) tweener->Kill();
        SetTargetLyricOffset(now);
        // Syllables that are over by now are passed without a wait, so a late start catches up at
        // once.
        if (syllableEnd <= now) continue;
        RectTransform* const mask = &*rectBackLyricMask;
        const float share = static_cast<float>(i + 1) / static_cast<float>(line.syllableTimes.size());
        tweener = TweenEngine::To(mask, Call(mask, &RectTransform::sizeDelta), Call(mask, &RectTransform::SetSizeDelta),
                                  MaskSize(share), syllableEnd - now);
        // SungPart is linear within a syllable too, so the tween agrees with the mask that the
        // next step sets.
        tweener->SetEase(static_cast<int>(TweenEase::Linear));
        tweener->Play();
        co_await WaitSeconds{syllableEnd - now};
    }
}

void LyricRollItem::Describe(TypeBuilder<LyricRollItem>& t)
{
    t.Name("LyricRollItem").Base<Component>();
    t.Saved<Access::None>("rectLyricContent", &LyricRollItem::rectLyricContent);
    t.Saved<Access::None>("rectBackLyricMask", &LyricRollItem::rectBackLyricMask);
    t.Saved<Access::None>("maskText", &LyricRollItem::maskText);
}

static const Registered<LyricRollItem> registered;

}
