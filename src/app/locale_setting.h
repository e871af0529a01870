#pragma once

#include "core/names.h"
#include "core/singleton.h"

namespace Draxen
{

/// Which language the player reads. Kept for the next start.
class LocaleSetting : public Utility::TSingleton<LocaleSetting>
{
public:
    static constexpr std::string_view SupportLocales[] = {"zhs", "hmt"};
    static constexpr int INVALID_LOCALE = -1;
    static constexpr int DEV_LANGUAGE = 0;  // the one that the interface is written in
    static constexpr int defaultLocale = 1;

    static void BeforeSceneLoad();  // once, before the first scene

    int GetCurLocale() const { return curLocale; }
    std::string_view GetCurLocaleName() const { return SupportLocales[curLocale]; }
    bool SetCurLocale(int locale);  // false for an unknown one
    /// Chooses a language if the player hasn't. Returns true when that changed it.
    bool DecideLocale(bool isDefault);
    bool IsUsingLocalLang() const { return isUsingLocalLang; }

    static std::string_view GetDeviceLocaleName() { return "hmt"; }
    static int IndexOf(std::string_view localeName);          // `INVALID_LOCALE` when unknown
    static int GetLocaleByName(std::string_view localeName);  // the default one when unknown
    static int FallbackLocale() { return defaultLocale; }

private:
    void OnCreateInstance() override;
    void Save() const;

    int curLocale = defaultLocale;
    bool decidedLocale = true;  // false while it is only the fallback
    bool isUsingLocalLang = false;
};

}
