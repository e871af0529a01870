#pragma once

#include "core/names.h"
#include "host/object/object.h"

#include <string>
#include <vector>

namespace Draxen::Update
{

struct ResVersion {
    std::string res_type, version;

    static void Describe(TypeBuilder<ResVersion>& t);
};

/// "version.json" in the writable folder.
struct LocalVersionExInfo {
    std::string version, branch_name, build_number;
    std::vector<ResVersion> res_versions;

    static void Describe(TypeBuilder<LocalVersionExInfo>& t);
};

/// The versions that a server offers to one group of players.
struct ChannelVersionInfo : Shared {
    std::string version, branch_name, build_number;
    std::string review_version, min_version;
    std::string res_pack_version, review_res_pack_version;
    std::string next_version;
    std::string recommend_version, recommend_res_pack_version;

    static void Describe(TypeBuilder<ChannelVersionInfo>& t);
};

struct ChannelVersion {
    std::string channel;
    Held<ChannelVersionInfo> version_info;

    static void Describe(TypeBuilder<ChannelVersion>& t);
};

/// The server's version file, and "version.json" of the application.
struct VersionInfo : ChannelVersionInfo {
    std::vector<ChannelVersion> channel_versions;
    std::string temp_min_version;  // applications from this version on follow the temporary track
    ChannelVersionInfo temp_version;
    std::vector<ChannelVersion> temp_channel_versions;

    static void Describe(TypeBuilder<VersionInfo>& t);
};

/// "builtin_res_type.json" of the application.
struct BuiltinResTypeModel {
    std::vector<ResVersion> res_types;

    static void Describe(TypeBuilder<BuiltinResTypeModel>& t);
};

}
