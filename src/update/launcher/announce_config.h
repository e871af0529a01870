/*
 * Declares the getters for the notice addresses and the records for what comes back from them. The
 * video document has no record, since its body is itself the address to play.
 */
#pragma once

#include "app/build_settings.h"
#include "core/names.h"

#include <string>
#include <vector>

namespace Draxen::InitScene
{

/// Where the notices for this application's channel and branch are found.
class AnnounceConfig
{
public:
    // https://HOST/game_notice/
    static constexpr BuildSetting OPERATION_CONST_URL{"OPERATION_CONST_URL"}, OPERATION_CONST_DEV_URL = OPERATION_CONST_URL;

    static std::string GetAnnounceUrl();
    static std::string GetPictureUrl();
    static std::string GetVideoUrl();
};

struct AnnounceItem {
    std::string tag, content;  // the title, and rich text
    int64_t publishTime = 0;
    // The panel shows the first item whose id here is 1 and passes over the rest.
    int32_t noticeConfigId = 0;

    static void Describe(TypeBuilder<AnnounceItem>& t);
};

struct AnnounceInfo {
    int32_t errorCode = 0;
    std::vector<AnnounceItem> payload;

    static void Describe(TypeBuilder<AnnounceInfo>& t);
};

struct PictureItem {
    std::string url;

    static void Describe(TypeBuilder<PictureItem>& t);
};

struct PictureInfo {
    // The fetched body is a bare list; the panel wraps it under this name before parsing.
    std::vector<PictureItem> pictureList;

    static void Describe(TypeBuilder<PictureInfo>& t);
};

}
