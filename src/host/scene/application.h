#pragma once

namespace host
{

/// The running program.
class Application
{
public:
    /// False only where a test edits scenes: then just the classes described with `RunsWhileEditing` get hooks.
    inline static bool playing = true;
};

}
