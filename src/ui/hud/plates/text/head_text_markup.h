#pragma once

#include "ui/hud/plates/text/head_text_info.h"

#include <functional>
#include <string_view>

namespace Draxen::TopLogos
{

/// Returns the frames of a sprite; none for a missing one.
using FrameFinder = std::function<std::vector<Ref<Sprite>>(std::string_view atlas, std::string_view name)>;

/// Replaces `items` by those of the text. With `richText` it may have these tags; any other, and a broken one, shows as typed:
///
///     <#atlas/name>  <#101001>                       a sprite, an emoji
///     <color=#RRGGBB>  <c=#RRGGBBAA>  </color>  </c>  they nest
///     <a=...>  </a>                                  left out
void ParseText(std::u16string_view text, bool richText, const FrameFinder& findFrames, std::vector<HeadTextInfo>& items);

}
