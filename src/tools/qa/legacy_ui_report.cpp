/*
 * Gathers the contents of the feedback form and sends them as one multipart request. A picture
 * comes either from the screen, kept as encoded bytes, or from the gallery, kept as a path whose
 * file is read when the report is built. Upload checks the fields, builds the report, waits for
 * the reply and then either clears the form or leaves it filled for another try.
 */
#include "core/file_util.h"
#include "core/text.h"
#include "host/device/log.h"
#include "host/device/screen_info.h"
#include "host/device/system_info.h"
#include "host/kits/phone_album.h"
#include "host/net/http_fetch.h"
#include "host/net/multipart_form.h"
#include "host/render/textures/texture.h"
#include "host/scene/time.h"
#include "net/pictures/pictures.h"
#include "tools/qa/legacy_ui.h"
#include "tools/tool_settings.h"

namespace Draxen
{

std::string LegacyUI::GetDeviceInfo()
{
    static constexpr std::pair<std::string_view, std::string_view> marketingNames[] = {
        {"iPhone9,1", "iPhone 7"},       {"iPhone9,3", "iPhone 7"},           {"iPhone9,2", "iPhone 7 Plus"},
        {"iPhone9,4", "iPhone 7 Plus"},  {"iPhone10,1", "iPhone 8"},          {"iPhone10,4", "iPhone 8"},
        {"iPhone10,2", "iPhone 8 Plus"}, {"iPhone10,5", "iPhone 8 Plus"},     {"iPhone10,3", "iPhone X"},
        {"iPhone10,6", "iPhone X"},      {"iPhone11,2", "iPhone XS"},         {"iPhone11,4", "iPhone XS Max"},
        {"iPhone11,6", "iPhone XS Max"}, {"iPhone11,8", "iPhone XR"},         {"iPhone12,1", "iPhone 11"},
        {"iPhone12,3", "iPhone 11 Pro"}, {"iPhone12,5", "iPhone 11 Pro Max"}, {"iPhone12,8", "iPhone SE (2nd generation)"}};
    const SystemInfo& device = SystemInfo::current();
    std::string_view model = device.deviceModel;
    for (const auto& [identifier, marketingName] : marketingNames) {
        // A model that isn't in the table keeps its raw identifier; "iPhone10,3" becomes "iPhone
        // X".
        if (identifier == device.deviceModel) model = marketingName;
    }
    return Format("设备型号:{0} \r\n操作系统:{1}", model, device.operatingSystem);
}

std::string LegacyUI::CalcMail() const
{
    const std::string_view typed = Trim(mail);
    const std::vector<std::string> parts = Split(typed, '@');
    Log::Write(LogType::Message, parts.front());
    // The second domain is for names whose part before the first dot is "wb".
    const std::string_view domain =
        typed.substr(0, typed.find('.')) == "wb" ? ToolSettings::QA_SECOND_MAIL_DOMAIN : ToolSettings::QA_MAIL_DOMAIN;
    // A bare name gets the domain, and so does one with only the beginning of it typed: with the
    // domain "example.com", an ending of "exam" is completed. Any other ending leaves the address
    // as typed.
    if (parts.size() == 1 || domain.starts_with(parts.back())) return Format("{0}@{1}", parts.front(), domain);
    return std::string(typed);
}

Routine LegacyUI::GetScreenShot()
{
    // The screen is read once the frame is done and before the flag below opens the panel.
    co_await EndOfFrame{};
    // Pictures already in the form are kept, so reopening it takes no second screenshot.
    if (pictures.empty()) {
        const Ref<Texture2D> screen =
            Pictures::ReadScreen({0, 0, static_cast<float>(ScreenInfo::width), static_cast<float>(ScreenInfo::height)});
        pictures.push_back({.thumbnail = screen, .png = Pictures::AsText(screen->EncodeToPng())});
    }
    isFeedbackPanelShow = true;
}

void LegacyUI::PickImage(int maxSize)
{
    const bool isAllowed = PhoneAlbum::PickPicture(Call(this, &LegacyUI::OnImagePicked, maxSize));
    Log::Write(LogType::Message, Format("Permission result: {0}", isAllowed ? "Granted" : "Denied"));
}

void LegacyUI::OnImagePicked(int maxSize, const std::string& path)
{
    if (path.empty()) return Log::Write(LogType::Message, "[QTFeedback]Can't Open Gallery");
    if (const Ref<Texture2D> thumbnail = PhoneAlbum::LoadPicture(path, maxSize))
        pictures.push_back({.thumbnail = thumbnail, .path = path});
}

void LegacyUI::ClearPictures()
{
    // The list only refers to the textures, so each is handed over for destruction before its
    // entry goes.
    for (const Picture& picture : pictures) DestroyLater(picture.thumbnail.Get());
    pictures.clear();
}

Held<HttpFetch> LegacyUI::MakeReport(std::string_view feedType) const
{
    MultipartForm form;
    form.Add("project_id", projectID.empty() ? "test1" : projectID);
    form.Add("keyword_type", feedType);
    form.Add("reporter", CalcMail());
    form.Add("message", issueContent + "\r\n" + deviceInfo);
    for (size_t i = 0; i < pictures.size(); ++i) {
        const std::string& path = pictures[i].path;
        const std::optional<std::string> bytes = path.empty() ? pictures[i].png : Utility::FileUtil::ReadFile(path);
        // One unreadable picture cancels the whole report, which Upload then shows like an
        // incomplete form.
        if (!bytes) {
            Log::Write(LogType::Error, "[QTFeedback]Can't read " + path);
            return nullptr;
        }
        // The sent name keeps the extension of the source: a second picture from "a.jpg" goes out
        // as img1.jpg.
        const std::string extension = path.empty() ? "png" : path.substr(path.rfind('.') + 1);
        form.AddFile("files", Format("img{0}.{1}", i, extension), "image/png", *bytes);
    }
    const auto fetch = Make<HttpFetch>(std::string(ToolSettings::QA_ISSUE_URL) + "/api/bug/new");
    fetch->request.timeoutMs = 4000;
    form.PutInto(fetch->request);
    return fetch;
}

// feedType is taken by value because the routine can outlive the call that starts it.
Routine LegacyUI::Upload(std::string feedType)
{
    if (ToolSettings::QA_ISSUE_URL.empty()) co_return;
    nowTime = Time::realtimeSinceStartup();
    const Held<HttpFetch> fetch = mail.empty() || issueContent.empty() ? nullptr : MakeReport(feedType);
    if (!fetch) {
        ShowError("表单数据不完整,请重新填写");
        co_return;
    }
    fetch->Send();
    co_await fetch;
    if (fetch->result != HttpFetch::Result::Success) {
        Log::Write(LogType::Message, fetch->error);
        ShowError("网络异常，未成功连接到问题收集系统");
        co_return;
    }
    // An empty list lets the next click on the button take a new screenshot. The address and the
    // device text stay for the next report.
    ClearPictures();
    issueContent.clear();
    errorMessage.clear();
    isFeedbackPanelShow = isErrorMessageShow = false;
    isMessagePanelShow = true;
    // Set again because the request may last up to its limit of four seconds, longer than the
    // three a message stays.
    nowTime = Time::realtimeSinceStartup();
    Log::Write(LogType::Message, "[QTFeedback]Form upload complete!");
}

void LegacyUI::ShowError(std::string_view message)
{
    errorMessage = message;
    isErrorMessageShow = true;
    nowTime = Time::realtimeSinceStartup();
}

}
