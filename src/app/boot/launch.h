#pragma once

namespace Draxen
{

/// What the engine does by itself when the application starts: it loads the first scene, which starts the game.
void Launch();

}
