#pragma once

#include <string>
#include <variant>

namespace DZ::AssetCollect
{

/// Begins the records of a collection.
struct SessionCollectInfo {
    std::string project, branch, platform, session;
    int type = -1;
    std::string tag;
};

/// One use of an asset.
struct AssetCollectInfo {
    std::string session;
    int no = 0;    // in the session
    int time = 0;  // seconds since 1970, local time
    std::string name, path, type, scene, tag;
};

struct AssetPathCollectInfo {
    std::string path;
};

struct AssetPathLevelCollectInfo {
    std::string path;
    int level = 0;  // of the player
};

/// Whose assets the records after it tell of.
struct UserCollectInfo {
    std::string udid, branch, platform, account, server;
    int level = 0;
};

using CollectInfo =
    std::variant<SessionCollectInfo, AssetCollectInfo, AssetPathCollectInfo, AssetPathLevelCollectInfo, UserCollectInfo>;

}
