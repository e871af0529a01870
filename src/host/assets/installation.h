#pragma once

#include <string>

namespace host
{

/// The phone's side of an application's files.
class Installation
{
public:
    static void Install(const std::string& application);  // puts the folder with its files and packages into those of the run

    /// Where the patch of the application's own code lies that is in use. Each start takes over the one that an update left in
    /// "bin_patch". No code is replaced here, so of all its files only "version.bin" arrives.
    static std::string patchFolder();
};

}
