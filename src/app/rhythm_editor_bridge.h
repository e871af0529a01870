#pragma once

#include "core/names.h"
#include "host/scene/component.h"

namespace Draxen
{

/// The rhythm editor of the scripts asks here for files of the device. This client has no file dialogs: nothing is ever picked.
class RhythmEditorBridge : public Component
{
public:
    std::string recentMusicFolder, recentRhythmFolder;

    std::string OpenMusicFile() { return {}; }
    bool SaveRhythmFile(std::string_view content) { return false; }
    std::string LoadRhythmFile() { return {}; }

    static void Describe(TypeBuilder<RhythmEditorBridge>& t);
};

}
