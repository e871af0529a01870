/*
 * Downloads a picture, decodes it and hands it to the scripts with the id of the tab that it was
 * asked for. The public call only starts a coroutine, which waits first for the download and then
 * for the decoding before it fills a texture. A failure at either step is logged, and the scripts'
 * function isn't called.
 */
#include "net/pictures/image_utils.h"

#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "core/game_log.h"
#include "host/net/http_fetch.h"
#include "host/net/url.h"
#include "host/object/describe.h"
#include "host/object/finally.h"
#include "net/http_manager.h"
#include "net/pictures/pictures.h"

namespace Draxen
{

void ImageUtils::GetImageByURL(std::string_view url, std::string_view tabId)
{
    // Both views are copied, since the coroutine may outlive the caller's text.
    if (!url.empty()) AppFacade::coroutineManager->BeginCoroutine(GetImage(std::string(url), std::string(tabId)));
}

Routine ImageUtils::GetImage(std::string url, std::string tabId)
{
    const Held<HttpFetch> fetch = Make<HttpFetch>(url);
    // Runs however the coroutine ends, even if it is destroyed while it waits.
    const Finally abort([fetch] { fetch->Abort(); });
    fetch->request.largestBody = Manager::HttpManager::LargestData;
    fetch->Send();
    co_await fetch;
    if (fetch->result != HttpFetch::Result::Success) {
        GameLog::Error("{0}", fetch->error);
        co_return;
    }

    const Pictures::Decoding decoding = Pictures::DecodeApart(fetch->data);
    co_await decoding;
    const Ref<Texture2D> texture = New<Texture2D>();
    if (!Pictures::Load(*texture, decoding.result(), false)) {
        // The scripts own a texture only once it is handed over, so a failed one must be destroyed
        // here.
        DestroyNow(texture.Get());
        GameLog::Error("{0} is no picture", Url::WithoutQuery(url));
        co_return;
    }
    const Held<WelfareImageInfo> info = Make<WelfareImageInfo>();
    info->tex = texture;
    info->tabId = tabId;
    AppFacade::instance().CallLuaFunc("dz.cmd.getNewWelfareImage", info);
}

void WelfareImageInfo::Describe(TypeBuilder<WelfareImageInfo>& t)
{
    t.Name("Draxen.WelfareImageInfo").Base<Shared>();
    t.Constructor<>();
    t.Field("tex", &WelfareImageInfo::tex);
    t.Field("tabId", &WelfareImageInfo::tabId);
}

void ImageUtils::Describe(TypeBuilder<ImageUtils>& t)
{
    t.Name("Draxen.ImageUtils").Base<Shared>();
    t.Property("instance", &ImageUtils::instance, nullptr);
    t.Constructor<>();
    t.Method("GetImageByURL", &ImageUtils::GetImageByURL);
}

static const Registered<WelfareImageInfo, ImageUtils> registered;

}
