/*
 * Gives live streaming one door to the game's audio, coroutines, notices and Lua switches. Most
 * questions are forwarded to the scripts' dz.LiveToGameInterface table, some with a fixed answer
 * while Lua is not yet up. The version file is the one piece of state: it is read on first use and
 * kept in the singleton.
 */
#include "platform/live/live_to_game.h"

#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "app/lua_manager.h"
#include "audio/audio_manager.h"
#include "core/text.h"
#include "host/device/system_info.h"
#include "host/object/no_case.h"
#include "platform/live/middle_notice_mgr.h"
#include "platform/live/streaming_assets_vfs.h"
#include "script/lua_utils.h"

#include <pugixml.hpp>

namespace Live::Adapter
{

using Draxen::LuaUtils;

// The function name is pasted into Lua source, so pass plain identifiers only. T must match what
// the script returns.
template <class T>
static T AskScripts(std::string_view function)
{
    return AppFacade::luaManager->DoString<T>(Format("return dz.LiveToGameInterface.{0}()", function));
}

RoutineRef LiveToGame::StartCoroutine(Routine routine, DZ::Core::DZBehaviour* owner)
{
    return AppFacade::coroutineManager->BeginCoroutine(std::move(routine), owner);
}

void LiveToGame::StopCoroutine(const RoutineRef& routine)
{
    AppFacade::coroutineManager->EndCoroutine(routine);
}

void LiveToGame::PressGameSound(float rate)
{
    constexpr int LiveSource = 2;
    // Rate 1 restores and 0 silences. Music, sound and musician channels all use the same source
    // number, so restoring acts on the same entry that silencing set.
    AppFacade::audioManager->SetMusicPressedRate(rate, LiveSource, false, -1);
    AppFacade::audioManager->SetSoundPressedRate(rate, LiveSource, false, -1);
    AppFacade::audioManager->SetMusicianPressedRate(rate, LiveSource, false, -1);
}

void LiveToGame::NoticeDisPlay(std::string_view message, int arg)
{
    // The first argument is also the number of seconds the notice lasts, here 3. The message is a
    // format string, so literal braces in it need doubling.
    Demo::UGUI::CMiddleNoticeMgr::Display(3, Format(message, arg));
}

std::string LiveToGame::GetAccount() const
{
    return AskScripts<std::string>("getAcount");
}

bool LiveToGame::getVulkanDecode() const
{
    // Before Lua is up the answer is true, and the short circuit keeps the script from being
    // called.
    return !LuaUtils::initialized() || AskScripts<bool>("checkTarnPlayerVulkanDecode");
}

bool LiveToGame::getOpenGLDecode() const
{
    return !LuaUtils::initialized() || AskScripts<bool>("checkTarnPlayerOpenGLDecode");
}

bool LiveToGame::showDecode() const
{
    return AskScripts<bool>("getDecodeWindow");
}

bool LiveToGame::checkTarnTag() const
{
    return AskScripts<bool>("checkEnableTarnTag");
}

bool LiveToGame::useSoftDecode()
{
    // Without the new player the answer is software decoding, whatever the scripts would say. With
    // it, the script decides by device model, and until Lua is up the answer is false.
    if (!GetVersionConfigure().newTarnPlayer) return true;
    return LuaUtils::initialized() &&
           AppFacade::instance().InvokeLua<bool>("dz.LiveToGameInterface.useSoftDecode", SystemInfo::current().deviceModel);
}

const VersionConfigure& LiveToGame::GetVersionConfigure()
{
    if (m_VersionConfigure) return *m_VersionConfigure;
    // The default is stored before the file is read, so a throw below leaves newTarnPlayer false
    // and the next call returns at once instead of reading again.
    VersionConfigure& configure = m_VersionConfigure.emplace();
    const std::string text = Engine::Utils::StreamingAssetsVFS::ReadAllText("LiveVersionConfigure.xml").value_or("");
    if (text.empty()) return configure;

    pugi::xml_document document;
    if (!document.load_buffer(text.data(), text.size())) throw std::runtime_error("LiveVersionConfigure.xml is no XML");
    if (const pugi::xml_node player = document.child("Version").child("Tarnplayer")) {
        const std::string value = NoCase::Lower(player.attribute("value").value());
        // A missing node keeps the default, but a node without the attribute yields an empty text
        // and throws here. Case does not matter: "True" is accepted.
        if (value != "true" && value != "false") throw std::runtime_error("LiveVersionConfigure.xml: Tarnplayer is no boolean");
        configure.newTarnPlayer = value == "true";
    }
    return configure;
}

}
