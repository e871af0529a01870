#pragma once

#include "resources/pack/source_folders.h"

namespace Draxen::Pack
{

/// Builds sound banks and the event map from one text for each bank.
class SoundBuilder
{
public:
    /// Every *.json file in the source folders becomes a bank. Texts name their sounds by "@file" below their folder.
    /// Beside the banks come "MasterBank.strings" with the paths of all, "eventMap.json" and an empty list of remote banks.
    /// Throws when something can't be read or written.
    static void Build(const SourceFolders& sourceFolders, const std::string& bankFolder);
};

}
