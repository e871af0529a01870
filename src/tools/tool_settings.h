#pragma once

#include "app/build_settings.h"

/// Where the developers' tools connect, and who may connect to them. An address is a scheme, a host and a port, without a slash
/// at the end. An empty one switches its tool off.
namespace Draxen::Const::ToolSettings
{

/// Who may use the debug console besides the device itself: "10.0.0.0/8, 192.168.1.17".
inline constexpr BuildSetting DEBUG_CONSOLE_PEERS{"DEBUG_CONSOLE_PEERS"};

inline constexpr BuildSetting QA_WEBSOCKET_URL{"QA_WEBSOCKET_URL"};  // ws://HOST:PORT
inline constexpr BuildSetting QA_ISSUE_URL{"QA_ISSUE_URL"};
inline constexpr BuildSetting QA_MAIL_DOMAIN{"QA_MAIL_DOMAIN"};
inline constexpr BuildSetting QA_SECOND_MAIL_DOMAIN{"QA_SECOND_MAIL_DOMAIN"};  // of those whose prefix begins with "wb."

inline constexpr BuildSetting FILE_HUB_URL{"FILE_HUB_URL"}, FILE_HUB_AUTH_URL{"FILE_HUB_AUTH_URL"};
inline constexpr BuildSetting FILE_HUB_USER{"FILE_HUB_USER"}, FILE_HUB_AUTH_KEY{"FILE_HUB_AUTH_KEY"};
inline constexpr BuildSetting FILE_HUB_DOWNLOAD_URL{"FILE_HUB_DOWNLOAD_URL"};  // ends with "/screenshot/"
inline constexpr BuildSetting CHIRPA_URL{"CHIRPA_URL"};                        // the message relay

}
