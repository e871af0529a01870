#pragma once

#include <string>
#include <string_view>

namespace Draxen::Tools::StateConflict
{

/// What a desktop viewer and the game say to each other over the debug console about the player's states and commands.
struct StateConflictConst {
    // The viewer's preferences for the device's address.
    static constexpr std::string_view IP_STORE_KEY = "INJECT_IP_KEY", PORT_STORE_KEY = "INJECT_PORT_KEY";
    static std::string GetStoreKey(std::string_view key);  // of this project folder; throws for any other key

    // A message of the game is one of the three tags, a JSON object and `END`.
    static constexpr std::string_view CHANGE_STATE = "[CHANGE]", BLOCK_COMMAND = "[BLOCK]", CANCEL_COMMAND = "[CANCEL]",
                                      END = "[END]";

    // Scripts for the game to run. Each fits into one message of the console.
    static const std::string_view GET_ACTIVE_STATE;  // reports the states that have changed since the last time
    static const std::string_view RECORD_START;      // from now on, reports every command that is blocked or cancels a state
    static const std::string_view RECORD_END;
};

}
