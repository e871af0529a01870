/*
 * Writes voxel scenes into a package folder and mounts it, so that the client and the logic
 * library read the same files. The library is given the host's functions for reading a file and
 * for freeing its bytes.
 */
#pragma once

#include "host/assets/packed_files.h"
#include "host/device/whole_file.h"
#include "script/logic/core_dll.h"
#include "support/run_folder.h"

/// Voxel scenes in a package, from which the client and the logic library read them.
class VoxelSceneFiles
{
public:
    VoxelSceneFiles()
    {
        using Draxen::Core::CoreDll;
        using host::KwolFileUtil;
        std::filesystem::create_directories(folder.path + "/content");
        host::ReplaceFile(folder.path + "/res0.dz", "KWDIR content\n");
        CoreDll::SetReadFileContentCallback(reinterpret_cast<void*>(KwolFileUtil::GetNativeReadAllBytesFunc()));
        CoreDll::SetFreeFileByteCallback(reinterpret_cast<void*>(KwolFileUtil::GetNativeBytesDeleteFunc()));
    }
    ~VoxelSceneFiles() { host::KwolFileUtil::ClearFileSystem(); }

    void Add(const std::string& scene, std::string_view info, std::string_view shapes)
    {
        const std::string path = folder.path + "/content/AssetsExtra/Voxel/" + scene;
        std::filesystem::create_directories(path);
        host::ReplaceFile(path + "/info.json", info);
        host::ReplaceFile(path + "/scene.json", shapes);
        // Mounted anew for each scene, so that files written since the last mounting are found.
        // The path is the package's without the `0.dz` of its index file.
        host::KwolFileUtil::ClearFileSystem();
        host::KwolFileUtil::AddFileSystemV2(folder.path + "/res", host::PackageMode::READ_ONLY);
    }

    RunFolder folder;
};
