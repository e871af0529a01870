#pragma once

#include <string>

namespace host
{

/// What the phone's installer does: it puts an application into the folders of the run.
class Installation
{
public:
    /// The folder's "app" holds the files that come loose. All others are served from where they are, as the base package.
    static void Install(const std::string& folder);
};

}
