/*
 * Builds the full path of a clip from a format string. A path that is given decides the result
 * alone; without one, the folder comes from the start of the clip's name.
 */
#include "character/animation/data/clip_paths.h"

#include "app/const/assets.h"
#include "core/names.h"
#include "core/text.h"

#include <stdexcept>

namespace DZ::Animations
{

static constexpr size_t ModelIdLength = 5;

std::string_view ClipPaths::ModelId(std::string_view name)
{
    if (name.size() < ModelIdLength) throw std::invalid_argument(Format("\"{0}\" doesn't begin with a model id", name));
    return name.substr(0, ModelIdLength);
}

std::string ClipPaths::GetAnimationRealPath(std::string_view path, std::string_view clip)
{
    return path.empty() ? Format(GameConst::CLIP_DEFAULT_PATH_FMT, ModelId(clip), clip) : Format(GameConst::CLIP_PATH_FMT, path);
}

std::string ClipPaths::GetOuterClipRealPath(std::string_view path, std::string_view clipName)
{
    // Returning here for five characters or fewer also keeps ModelId from throwing in the call
    // below.
    if (path.empty() && clipName.size() <= ModelIdLength) return {};
    return path.starts_with("Item") ? Format(GameConst::ITEM_CLIP_PATH_FMT, path) : GetAnimationRealPath(path, clipName);
}

}
