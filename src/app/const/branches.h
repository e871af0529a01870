#pragma once

namespace Draxen::Const::GameConst
{

// Compared with the branch name of the installed version.
inline constexpr char BRANCH_RC[] = "rc";
inline constexpr char BRANCH_TRUNK[] = "trunk";
inline constexpr char BRANCH_RELEASE[] = "release";
inline constexpr char BRANCH_RELEASE_PRE[] = "release_pre";
inline constexpr char BRANCH_RELEASE_WIN[] = "release_win";
inline constexpr char BRANCH_RELEASE_2022[] = "release2022";
inline constexpr char BRANCH_PTR[] = "ptr";
inline constexpr char BRANCH_OTHER[] = "other";
inline constexpr char BRANCH_CLOUD[] = "cloud";
inline constexpr char BRANCH_LITE[] = "lite";
inline constexpr char BRANCH_HMT[] = "hmt";
inline constexpr char BRANCH_HMT_ICAN[] = "hmt_ican";
inline constexpr char BRANCH_HMT_RELEASE[] = "hmt_release";
inline constexpr char BRANCH_JAPAN[] = "japan";
inline constexpr char BRANCH_KOREAN[] = "korean";

inline constexpr char APP_CHANNEL_OPPO[] = "oppo";

namespace PCChannel
{
inline constexpr char C360[] = "360PC";
inline constexpr char AliYun[] = "AliYunGame";
}

}
