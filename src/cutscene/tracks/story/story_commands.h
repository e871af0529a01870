#pragma once

#include "cutscene/cutscene_links.h"

#include <optional>

// The answers of the scripts that several tracks use. One of the wrong kind counts as none.

namespace Draxen::StoryTelling
{

std::optional<double> NumberOf(const Value& answer);
int AudioKeyOf(const Value& answer, int otherwise);
Ref<Transform> ScriptCanvas(const CmdLua& cmdLua);
std::string ParseDialogue(const CmdLua& cmdLua, const std::string& text);
float SubtitleScale(const CmdLua& cmdLua);

}
