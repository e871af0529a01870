#pragma once

#include "resources/pack/source_folders.h"

namespace Draxen::Pack
{

/// The sources of the grounds that the game logic walks on are packed as they stand. This refuses misspelt keys and shapes, which
/// the game would pass over. Throws `SourceError`.
void CheckGrounds(const SourceFolders& grounds);

}
