#pragma once

#include "cutscene/names.h"

#include <string_view>

namespace Draxen
{
class UITextTypeEffect;
}

// What the three subtitle tracks share.

namespace Draxen::StoryTelling
{

/// A label in the default font, with an outline.
Ref<Text> CreateSubtitleLabel(Transform& parent, bool isTyped);
/// A typewriter that follows the timeline. Its pace becomes that of all typewriters.
Ref<UITextTypeEffect> AddTypewriter(Text& label, float breakTime, float letterInterval);
void LayOutAsBand(Text& label, float scale);  // along the parent's bottom edge
double FullTypingTime(std::string_view unparsedLine, float letterInterval);

}
