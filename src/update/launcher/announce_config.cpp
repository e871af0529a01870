/*
 * Works out the web addresses of the launcher's announcement, picture and video documents, and
 * describes the records that fetched JSON is parsed into. Each public getter passes its own table
 * of file names to one shared function. That function picks a name by the current channel and
 * branch, and joins it to a base address. Channel and branch are asked for on every call and
 * nothing is kept in between.
 */
#include "update/launcher/announce_config.h"

#include "app/const/branches.h"
#include "host/object/describe.h"
#include "platform/hub_sdk_manager.h"
#include "update/version_interface.h"

#include <algorithm>

namespace Draxen::InitScene
{

namespace
{

constexpr std::string_view OtherStores[] = {"360_assistant", "4399com", "dtkj",  "guopan",      "iaround",     "juefeng",
                                            "kuchang",       "music",   "nubia", "toutiao_sdk", "uc_platform", "vorla"};
// Tested only after OtherStores, so a channel put in both lists would get the otherStores names.
constexpr std::string_view AndroidStores[] = {"bilibili_sdk", "flyme", "huawei", "nearme_vivo", "oppo", "xiaomi_app"};
constexpr std::string_view AbroadChannels[] = {"ican", "korean", "japan"};  // only their text is that of the Android stores

struct FileNames {
    const char *release, *test;
};

/// A document's names for each group of channels. Unlisted channels count as the maker's own.
struct Document {
    FileNames otherStores, androidStores, own;
    // When set, the AbroadChannels get this document's Android names; when not, they fall through
    // to its own names.
    bool servesAbroad = false;
};

constexpr Document channelConfigNotice{{"notice_qita", "test_notice_qita"},
                                       {"notice_android", "test_notice_android"},
                                       {"notice_kerrow", "test_notice_kerrow"},
                                       true};
constexpr Document channelConfigPicture{{"notice_picture_qita", "test_notice_picture_qita"},
                                        {"notice_picture_android", "test_notice_picture_android"},
                                        {"notice_picture_kerrow", "test_notice_picture"}};
constexpr Document channelConfigVideo{{"notice_video_qita", "test_notice_video_qita"},
                                      {"notice_video_android", "test_notice_video_android"},
                                      {"notice_video_kerrow", "test_notice_video"}};

// The channel picks the pair of names, then the branch picks one of the pair. On
// BRANCH_HMT_RELEASE the channel "korean" gets notice_android for the announcement, because that
// document serves abroad, but notice_picture_kerrow for the pictures, whose document does not.
std::string GetUrlFromDict(const Document& document)
{
    const std::string channel = HubSdkManager::GetAppChannel(), branch = Update::VersionInterface::GetBranchName();
    const auto isAmong = [&](const auto& channels) { return std::ranges::count(channels, channel) > 0; };
    const bool isAndroidStore = isAmong(AndroidStores) || (document.servesAbroad && isAmong(AbroadChannels));
    const FileNames& names = isAmong(OtherStores) ? document.otherStores : isAndroidStore ? document.androidStores : document.own;
    // Just these two branches read the release documents. An unknown or new branch gets the test
    // name until it is added here.
    if (branch == GameConst::BRANCH_HMT_RELEASE || branch == GameConst::BRANCH_HMT_ICAN)
        return std::string(AnnounceConfig::OPERATION_CONST_URL) + names.release;
    // The name is joined on without a separator, so the base address has to end in a slash.
    return std::string(AnnounceConfig::OPERATION_CONST_DEV_URL) + names.test;
}

}

std::string AnnounceConfig::GetAnnounceUrl()
{
    return GetUrlFromDict(channelConfigNotice);
}

std::string AnnounceConfig::GetPictureUrl()
{
    return GetUrlFromDict(channelConfigPicture);
}

std::string AnnounceConfig::GetVideoUrl()
{
    return GetUrlFromDict(channelConfigVideo);
}

// The quoted names are independent of the C++ members: renaming a member leaves the data's key as
// it was, and changing a string changes the key.
void AnnounceItem::Describe(TypeBuilder<AnnounceItem>& t)
{
    t.Name("Draxen.InitScene.AnnounceItem");
    t.Saved("tag", &AnnounceItem::tag);
    t.Saved("content", &AnnounceItem::content);
    t.Saved("publishTime", &AnnounceItem::publishTime);
    t.Saved("noticeConfigId", &AnnounceItem::noticeConfigId);
}

void AnnounceInfo::Describe(TypeBuilder<AnnounceInfo>& t)
{
    t.Name("Draxen.InitScene.AnnounceInfo");
    t.Saved("errorCode", &AnnounceInfo::errorCode);
    t.Saved("payload", &AnnounceInfo::payload);
}

void PictureItem::Describe(TypeBuilder<PictureItem>& t)
{
    t.Name("Draxen.InitScene.PictureItem");
    t.Saved("url", &PictureItem::url);
}

void PictureInfo::Describe(TypeBuilder<PictureInfo>& t)
{
    t.Name("Draxen.InitScene.PictureInfo");
    t.Saved("pictureList", &PictureInfo::pictureList);
}

static const Registered<AnnounceItem, AnnounceInfo, PictureItem, PictureInfo> registered;

}
