#pragma once

#include "app/base_manager.h"
#include "app/locale_setting.h"
#include "host/object/event.h"
#include "script/names.h"

#include <map>
#include <optional>
#include <string>

namespace Draxen::Manager
{

/// Changes the game's language and translates the texts of interface templates, with a table that the scripts provide.
class LocaleManager : public DZ::Core::BaseManager
{
public:
    inline static Event<> onLocaleChanged;

    int GetCurLocale() const { return LocaleSetting::Instance().GetCurLocale(); }
    std::string_view GetCurLocaleName() const { return LocaleSetting::Instance().GetCurLocaleName(); }
    void SetCurLocale(int locale);  // an unknown one changes nothing
    void SetCurLocaleByName(std::string_view localeName);
    bool DecideLocale(bool isDefault) { return LocaleSetting::Instance().DecideLocale(isDefault); }
    bool IsUsingLocalLang() const { return LocaleSetting::Instance().IsUsingLocalLang(); }

    bool UseLuaString() const;  // never in the language that the templates are written in
    void SetUseLuaString(bool value);
    /// The translation of a template's text.
    std::optional<std::string> GetString(std::string_view srcString);
    void LoadStringsFromLua();
    void PushStringTable(const LuaTable& table);  // joins what is there
    void LuaStringDirty();                        // the next text asks the scripts again

    std::vector<const Type*> GetDeps() override;
    void Init() override;

    static void Describe(TypeBuilder<LocaleManager>& t);

private:
    bool useLuaString = false;
    bool isStringsLoaded = false;
    std::map<std::string, std::string, std::less<>> strings;
};

}
