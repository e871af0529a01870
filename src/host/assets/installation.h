#pragma once

#include <string>

namespace host
{

/// The phone's side of an application's files.
class Installation
{
public:
    /// Puts the folder with its files and packages in the place of what was installed.
    static void Install(const std::string& application);

    /// Where the patch of the application's own code lies that is in use. Each start takes over the one that an update left in
    /// "bin_patch". No code is replaced here, so of all its files only "version.bin" arrives.
    static std::string patchFolder();
};

}
