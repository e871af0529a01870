#pragma once

#include "core/names.h"

#include <string>

namespace Draxen
{

/// The file index as a database.
class SqliteController
{
public:
    static std::string FileIndexDBPath();
    static void DropFileIndexTable();
    static void DeleteFileIndexDBFile();
};

}
