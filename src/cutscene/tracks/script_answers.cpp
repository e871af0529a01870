/*
 * Asks the cutscene's scripts by function name and turns their loosely typed answers into plain
 * values. NumberOf filters the numeric ones, and AudioKeyOf and SubtitleScale fall back to a
 * default when it yields nothing. ParseDialogue returns the text unchanged if it is empty or there
 * are no scripts.
 */
#include "cutscene/tracks/script_answers.h"

#include "host/scene/transform.h"

#include <climits>

namespace Draxen::StoryTelling
{

std::optional<double> NumberOf(const Value& answer)
{
    if (answer.kind != Kind::Number && answer.kind != Kind::Integer) return {};
    return answer.As<double>();
}

int AudioKeyOf(const Value& answer, int otherwise)
{
    const std::optional<double> key = NumberOf(answer);
    // The range is checked before the cast, which is undefined outside int. NaN fails the
    // comparison too; 12.7 becomes 12.
    return key && std::abs(*key) <= INT_MAX ? static_cast<int>(*key) : otherwise;
}

Ref<Transform> ScriptCanvas(const CmdLua& cmdLua)
{
    return cmdLua("getCanvasTransform").OrDefault<Ref<Object>>().As<Transform>();
}

std::string ParseDialogue(const CmdLua& cmdLua, const std::string& text)
{
    return text.empty() || !cmdLua ? text : std::string(cmdLua("dialogueTextParse", text).AsText());
}

float SubtitleScale(const CmdLua& cmdLua)
{
    constexpr double usual = 1.2;
    return static_cast<float>(NumberOf(cmdLua("getSubtitleRuntimeScale")).value_or(usual));
}

}
