#include "app/locale_manager.h"

#include "app/app_facade.h"
#include "app/const/game_config.h"
#include "app/game_manager.h"
#include "app/lua_manager.h"
#include "core/game_log.h"
#include "core/string_util.h"
#include "host/object/describe.h"
#include "script/lua_message.h"
#include "script/lua_table.h"

namespace Draxen::Manager
{

void LocaleManager::SetCurLocale(int locale)
{
    if (!LocaleSetting::Instance().SetCurLocale(locale)) return;
    AppFacade::luaManager->SetLanguage(GetCurLocaleName());
    LuaStringDirty();
    onLocaleChanged.Raise();
}

void LocaleManager::SetCurLocaleByName(std::string_view localeName)
{
    SetCurLocale(LocaleSetting::IndexOf(localeName));
}

bool LocaleManager::UseLuaString() const
{
    return useLuaString && GetCurLocale() != LocaleSetting::DEV_LANGUAGE;
}

void LocaleManager::SetUseLuaString(bool value)
{
    if (GetCurLocale() != LocaleSetting::DEV_LANGUAGE) useLuaString = value;
}

std::optional<std::string> LocaleManager::GetString(std::string_view srcString)
{
    if (!UseLuaString()) return std::nullopt;
    if (!isStringsLoaded) LoadStringsFromLua();
    const auto found = strings.find(srcString);
    return found == strings.end() ? std::nullopt : std::optional(found->second);
}

void LocaleManager::LoadStringsFromLua()
{
    const bool isSampled = SampleUtil::SampleOn();
    if (isSampled) SampleUtil::BeginSample("LocaleManager.LoadStringsFromLua");
    isStringsLoaded = true;  // also after a failure, or each text would ask again
    try {
        const bool byMessage = AppFacade::gameManager->GetGameConfig(GameConfig::CONFIG_SHARED_MEMORY);
        const auto table = byMessage ? LuaMessage::InvokeMsg<Held<LuaTable>>(LuaMsgId::getPrefabLanguageData)
                                     : AppFacade::luaManager->InvokeFunction<Held<LuaTable>>("clientUtils.getPrefabLanguageData");
        PushStringTable(*table);
    } catch (const std::exception& error) {
        GameLog::DevError("LocaleManager.LoadStringsFromLua {0}", error.what());
        strings.clear();
    }
    if (isSampled) SampleUtil::EndSample();
}

void LocaleManager::PushStringTable(const LuaTable& table)
{
    for (const auto& [key, value] : table.ToDictTable()) {
        if (key.kind != Kind::Text) throw std::invalid_argument("a translation's key is no text");
        if (value.kind == Kind::Text)
            strings.insert_or_assign(key.text, value.text);
        else
            strings.erase(key.text);
    }
}

void LocaleManager::LuaStringDirty()
{
    strings.clear();
    isStringsLoaded = false;
}

void LocaleManager::Init()
{
    useLuaString = false;  // until the scripts run, the launcher's texts are as they are
    LuaStringDirty();
}

std::vector<const Type*> LocaleManager::GetDeps()
{
    return {&typeOf<LuaManager>};
}

void LocaleManager::Describe(TypeBuilder<LocaleManager>& t)
{
    t.Name("Draxen.Manager.LocaleManager").Base<DZ::Core::BaseManager>();
    t.Method("GetCurLocale", &LocaleManager::GetCurLocale);
    t.Method("GetCurLocaleName", &LocaleManager::GetCurLocaleName);
    t.Method("SetCurLocale", &LocaleManager::SetCurLocale);
    t.Method("SetCurLocaleByName", &LocaleManager::SetCurLocaleByName);
    t.Property("UseLuaString", &LocaleManager::UseLuaString, &LocaleManager::SetUseLuaString);
    t.Method("LuaStringDirty", &LocaleManager::LuaStringDirty);
    t.Method("PushStringTable", &LocaleManager::PushStringTable);
    t.Method("LoadStringsFromLua", &LocaleManager::LoadStringsFromLua);
    t.Method("IsUsingLocalLang", &LocaleManager::IsUsingLocalLang);
}

static const Registered<LocaleManager> registered;

}
