#pragma once

#include "core/names.h"
#include "host/animation/timeline/timeline_asset.h"

#include <string>
#include <vector>

// What only the authoring tools read.

namespace Draxen
{

/// The cutscene track that holds clips of camera control.
class CameraControlTrack : public TimelineTrack
{
public:
    static void Describe(TypeBuilder<CameraControlTrack>& t);
};

/// Marks a field that is filled by choosing an animation clip.
struct AnimationClipAttribute {
    AnimationClipAttribute(std::string targetPropertyPath, const std::string& filter, std::vector<std::string> folders)
        : targetPropertyPath(std::move(targetPropertyPath)), filter("t:AnimationClip " + filter), folders(std::move(folders))
    {}

    std::string targetPropertyPath;
    std::string filter;  // of the search, limited to clips
    std::vector<std::string> folders;
};

/// Marks a field that is filled by choosing a bone.
struct SelectSkeletonAttribute {
    bool isSelf = false;
};

}
