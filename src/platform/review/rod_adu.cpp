/*
 * Sends review requests to the Java kit and reduces its JSON answer to the number under `code`.
 * `InitSdk` must run first, because it fills the shared `envManager` that `Review` calls through.
 */
#include "platform/review/rod_adu.h"

#include "app/build_settings.h"
#include "core/game_log.h"
#include "host/kits/java.h"
#include "host/object/json.h"
#include "platform/kit/rer_e3d.h"
#include "update/config/version_manager.h"

namespace RodADU
{

namespace
{

constexpr BuildSetting CONTENT_REVIEW_HOST{"CONTENT_REVIEW_HOST"};

JavaObject& envManager = *new JavaObject;  // outlives the host's objects

/// The Java side comes with the application, and has had the "V2" methods since 1.11.0.
template <class... A>
int Review(std::string method, const A&... args)
{
    using namespace Draxen::Update;
    const auto& version = VersionManager::Instance().AppVersion;
    // From 1.11.0 on, that version included, "reviewWords" becomes "reviewWordsV2". Without a
    // known version the plain name is used.
    if (version && version->Compare(*Version::Create(1, 11, 0)) >= 0) method += "V2";
    return Json::Parse(envManager.CallStatic<std::string>(method, args...)).Int("code");
}

}

void RodAdu::InitSdk(std::string_view gameId, std::string_view secretKey)
{
    envManager = JavaObject("com.kerrow.environment.EnvManager");
    // Comes before `initSDK`, so that logging is already on while the kit starts.
    if (GameLog::DebugEnabled()) envManager.CallStatic("enableLog", true);
    envManager.CallStatic("initSDK", KrHubSdk::CurrentActivity(), gameId, secretKey, std::string_view(CONTENT_REVIEW_HOST));
}

int RodAdu::ReviewNickname(std::string_view name)
{
    return enableReviewName ? Review("reviewNickname", name) : Passed;
}

int RodAdu::ReviewWord(std::string_view word, std::string_view level, std::string_view channel)
{
    // The Java method takes the text last, unlike this one.
    return enableReviewWord ? Review("reviewWords", level, channel, word) : Passed;
}

}
