#pragma once

#include "core/names.h"
#include "host/object/object.h"

#include <filesystem>

namespace Draxen
{

/// A file as scripts see it in the list of a folder.
class FileInfo : public Shared
{
public:
    explicit FileInfo(std::filesystem::path path) : path(std::move(path)) {}

    const std::filesystem::path path;

    static void Describe(TypeBuilder<FileInfo>& t);
};

}
