/*
 * Builds the identity strings that accompany a stream request, from the platform kit, the scripts'
 * account and the static role fields. They are put together anew on each call, so a later login or
 * role change shows up in the next request.
 */
#include "platform/live/live_setting.h"

#include "app/build_settings.h"
#include "core/text.h"
#include "host/object/json.h"
#include "platform/kit/const_prop.h"
#include "platform/kit/rer_e3d.h"
#include "platform/live/live_to_game.h"

namespace Live
{

using KrHubSdk::RerE3d;

static constexpr BuildSetting ACCOUNT_DOMAIN_SUFFIX{"ACCOUNT_DOMAIN_SUFFIX"}, LIVE_API_HOST{"LIVE_API_HOST"};

std::string LiveSetting::Udid()
{
    return RerE3d::getUdid();
}

std::string LiveSetting::Channel()
{
    return RerE3d::getChannel();
}

std::string LiveSetting::Device_id()
{
    return RerE3d::findPropStr(KrHubSdk::ConstProp::DEVICE_ID).value_or("0");
}

std::string LiveSetting::AccountId()
{
    return Adapter::LiveToGame::Inst().GetAccount();
}

std::string LiveSetting::Ezk()
{
    const std::string account = AccountId();
    // Without an account, udid "u" and channel "c" give "uandroid.c" followed by the domain
    // suffix.
    return account.empty() ? Format("{0}android.{1}{2}", Udid(), Channel(), std::string_view(ACCOUNT_DOMAIN_SUFFIX)) : account;
}

std::string LiveSetting::Desc()
{
    // Doubled braces print as single ones. Json quotes and escapes the server name, so its
    // placeholder has no quotes: role 42 on S1 gives "game_server":"S1" and "game_uid":42.
    return Format(R"({{"udid":"{0}","game_server":{1},"client_type":{2},"game_uid":{0}}})", std::to_string(Uid),
                  Json(Servername).Write(), Client_type);
}

std::string LiveSetting::TarnMsgSDK()
{
    return Format("https://{0}/v1/chat/serviceip?game_name=7003", std::string_view(LIVE_API_HOST));
}

}
