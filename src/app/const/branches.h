#pragma once

namespace Draxen::Const::GameConst
{

// Compared with the branch name of the installed version.
inline constexpr char BRANCH_TRUNK[] = "trunk";
inline constexpr char BRANCH_RELEASE_WIN[] = "release_win";
inline constexpr char BRANCH_HMT_ICAN[] = "hmt_ican";
inline constexpr char BRANCH_HMT_RELEASE[] = "hmt_release";

inline constexpr char APP_CHANNEL_OPPO[] = "oppo";

namespace PCChannel
{
inline constexpr char C360[] = "360PC";
inline constexpr char AliYun[] = "AliYunGame";
}

}
