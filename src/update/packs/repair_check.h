#pragma once

#include "update/index/md5_index.h"
#include "update/packs/res_list_info.h"

namespace Draxen::Request
{
class MD5CheckerRequest;
}

namespace Draxen::Update
{

/// What is intact of the installed packs.
struct RepairCheckResult {
    Md5ByPath fileIndex;
    Md5ByPath resTypeFileIndex;                            // the part of it that lies in version-1 packages
    OrderedMap<std::string, std::string> resTypeVersions;  // of the types that are kept
};

/// One pass over the installed packs. A type that can't be trusted is dropped from the local records; a single damaged file is
/// left out of the result, so that the next update fetches it.
class RepairCheck : public Shared
{
public:
    RepairCheckResult result;

    RepairCheck(const PackFiles& installed, Held<Request::MD5CheckerRequest> md5Checker);
    ~RepairCheck() override;

    Routine Run();

private:
    static constexpr int PartWeight = 200;  // in the progress, where a loose file counts 1

    struct Pack {
        std::string version;
        PackFiles parts;  // without the archives
        int dzVersion = 0;
        Md5ByPath index;
        Md5ByPath looseFiles;  // by their paths below "res"

        bool IsV1() const;
    };

    static bool HasItsFiles(const std::string& resType, const Pack& pack);
    Routine CollectFilesToCheck();
    Routine CheckDz();
    Routine CheckDzV2();
    Routine CheckFiles();
    void Drop(const std::string& resType);
    void Merge();

    OrderedMap<std::string, Pack> packs;  // by type
    const Held<Request::MD5CheckerRequest> md5Checker;
};

}
