#pragma once

#include <string>

namespace host
{

/// What the phone's installer does: it puts an application into the folders of the run.
class Installation
{
public:
    static void Install(const std::string& application);  // the folder with its files and packages
};

}
