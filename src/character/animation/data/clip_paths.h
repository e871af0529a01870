#pragma once

#include <string>
#include <string_view>

namespace DZ::Animations
{

/// The bundles of clips that are asked for by name. Without a path a clip lies in the folder of its model.
struct ClipPaths {
    /// The first five characters of a clip's or controller's name. Throws `std::invalid_argument` for a shorter one.
    static std::string_view ModelId(std::string_view name);

    static std::string GetAnimationRealPath(std::string_view path, std::string_view clip);
    /// Also knows the clips of items. Empty for a name too short to hold more than a model id.
    static std::string GetOuterClipRealPath(std::string_view path, std::string_view clipName);
};

}
