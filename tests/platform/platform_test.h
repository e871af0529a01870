/*
 * Gives the platform tests a running game whose outgoing calls can be read as plain text. SetUp
 * boots the game and replaces the script callbacks with recorders that append to the Lua table
 * `heard`; the tests then run scripts, play time and compare the text. Java calls come from the
 * host's own log instead, and network answers are scripted through `network`.
 */
#pragma once

#include "core/text.h"
#include "host/kits/host_messages.h"
#include "host/kits/java.h"
#include "host/kits/sdk_peer.h"
#include "host/net/scripted_transport.h"
#include "host/object/json_fields.h"
#include "platform/hub_sdk_manager.h"
#include "support/sample_game.h"

using Texts = std::vector<std::string>;

/// The booted sample game, watched from both sides: what the scripts are told, and what goes out to Java and the network.
class PlatformTest : public SampleGame
{
protected:
    static constexpr auto& Kit = host::SdkPeer::ClassName;

    // Runs before SetUp, so the boot already uses the scripted transport. `network` is ready here
    // because members are initialised before the constructor's body.
    PlatformTest() { host::HttpTransport::Use(network); }

    void SetUp() override
    {
        SampleGame::SetUp();
        // Callbacks of dz.cmd are replaced if their names occur in notedCalls. select("#", ...)
        // counts nil arguments too, so a call f(1, nil) is kept as "f(1|nil)"; the extra
        // parentheses cut select down to one value.
        Run(R"lua(heard = {}
               function hear(name)
                   return function(...)
                       local args = {}
                       for i = 1, select("#", ...) do args[i] = tostring((select(i, ...))) end
                       heard[#heard + 1] = name .. "(" .. table.concat(args, "|") .. ")"
                   end
               end
               for path in pairs(notedCalls) do
                   local name = path:match("^dz%.cmd%.(.*)")
                   if name then dz.cmd[name] = hear(name) end
               end
               clientUtils.chargeOrderFailed, clientUtils.onQuillonServer = hear("chargeOrderFailed"), hear("onQuillonServer")
               kit = Draxen.AppFacade.hubSdkManager)lua");
        // Lets the calls of the start arrive and drops them, so a test begins with an empty
        // record.
        Play(0.5);
        Heard();
    }

    /// The calls of the scripts since the last question, as "name(first|second) name()".
    static std::string Heard()
    {
        const auto calls = Lua<std::string>("table.concat(heard, ' ')");
        Run("heard = {}");
        return calls;
    }
    static std::string HeardWithin(double seconds)
    {
        Play(seconds);
        return Heard();
    }

    /// The Java calls of one class that `step` makes, as "method(first|second)". Questions and constructors are left out.
    template <class F>
    static Texts CallsOf(std::string_view className, F step)
    {
        // The log is not cleared but read from its former length onwards; calls that come after
        // `step` has returned are not seen.
        const size_t before = host::JavaHost::calls().size();
        step();
        Texts texts;
        for (size_t i = before; i < host::JavaHost::calls().size(); ++i) {
            const auto& call = host::JavaHost::calls()[i];
            // Goes by the prefix alone, so any method whose name starts with "get" or "has" is
            // missing from the result.
            const bool isQuestion = call.method.starts_with("get") || call.method.starts_with("has");
            const bool isConstruction = call.method.empty();
            if (call.className != className || isQuestion || isConstruction) continue;
            Texts args;
            // Text is added without quotes, other kinds as JSON.
            for (const host::Value& arg : call.args)
                args.push_back(arg.kind == host::Kind::Text ? arg.text : host::JsonFields::ToJson(arg).Write());
            texts.push_back(call.method + "(" + host::Join(args, "|") + ")");
        }
        return texts;
    }
    static Texts KitCallsOf(std::string_view script)
    {
        return CallsOf(Kit, [&] { Run(script); });
    }

    static Draxen::HubSdkManager& kit() { return *Draxen::AppFacade::hubSdkManager; }

    const std::shared_ptr<host::ScriptedTransport> network = std::make_shared<host::ScriptedTransport>();
};
