#pragma once

#include "cutscene/cutscene_links.h"

#include <optional>

// What several tracks ask the scripts, and how they read the answers. An answer of the wrong kind counts as none.

namespace Draxen::StoryTelling
{

std::optional<double> NumberOf(const Value& answer);
int AudioKeyOf(const Value& answer, int otherwise);
Ref<Transform> ScriptCanvas(const CmdLua& cmdLua);  // where full-screen elements go
std::string ParseDialogue(const CmdLua& cmdLua, const std::string& text);
float SubtitleScale(const CmdLua& cmdLua);

}
