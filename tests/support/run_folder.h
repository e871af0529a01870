#pragma once

#include "host/device/host_paths.h"

#include <gtest/gtest.h>
#include <filesystem>

/// The folders of a run, empty at first and removed at the end of the test.
class RunFolder
{
public:
    RunFolder()
    {
        std::string pattern = (std::filesystem::temp_directory_path() / "run-XXXXXX").string();
        path = mkdtemp(pattern.data());
        host::HostPaths::Use(path);
    }
    ~RunFolder() { std::filesystem::remove_all(path); }
    RunFolder(const RunFolder&) = delete;

    std::string path;
};
