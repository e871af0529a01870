#pragma once

namespace Draxen::GUIs
{

/// Switches of the developers' quality panels.
struct QualitySettingsHelper {
    static void OpenRenderdocPanel() {}  // TODO(tools): create the object that captures frames
};

}
