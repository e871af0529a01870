/*
 * Holds the player's language as an index into SupportLocales and keeps it in the preferences.
 * OnCreateInstance reads the stored index, and SetCurLocale and DecideLocale replace and save it.
 */
#include "app/locale_setting.h"

#include "core/guarded.h"
#include "host/device/preferences.h"

namespace Draxen
{

static constexpr char CURRENT_LOCALE[] = "CurrentLocale";

static bool IsSupported(int locale)
{
    return locale >= 0 && locale < static_cast<int>(std::size(LocaleSetting::SupportLocales));
}

void LocaleSetting::BeforeSceneLoad()
{
    // decidedLocale stays false here although the fallback is saved, so DecideLocale can still
    // replace it during this run.
    const LocaleSetting& setting = Instance();
    if (!setting.decidedLocale) setting.Save();  // the next start takes it as chosen
}

void LocaleSetting::OnCreateInstance()
{
    int stored = INVALID_LOCALE;
    Guarded("[LocaleSetting] OnCreateInstance ", [&] { stored = Preferences::GetInt(CURRENT_LOCALE, INVALID_LOCALE); });
    // A missing key or a failed read leaves -1, which is refused like an index of 2, and the
    // fallback 1 is used.
    decidedLocale = IsSupported(stored);
    curLocale = decidedLocale ? stored : FallbackLocale();
}

void LocaleSetting::Save() const
{
    Preferences::SetInt(CURRENT_LOCALE, curLocale);
    Guarded("[LocaleSetting] Save ", &Preferences::Save);
}

bool LocaleSetting::SetCurLocale(int locale)
{
    if (!IsSupported(locale)) return false;
    curLocale = locale;
    decidedLocale = true;
    Save();
    return true;
}

bool LocaleSetting::DecideLocale(bool isDefault)
{
    if (decidedLocale) return false;
    const int before = curLocale;
    // This also sets decidedLocale when the index stays the same, so a second call returns false
    // at once.
    SetCurLocale(isDefault ? defaultLocale : GetLocaleByName(GetDeviceLocaleName()));
    return curLocale != before;
}

int LocaleSetting::IndexOf(std::string_view localeName)
{
    const auto found = std::find(std::begin(SupportLocales), std::end(SupportLocales), localeName);
    return found == std::end(SupportLocales) ? INVALID_LOCALE : static_cast<int>(found - SupportLocales);
}

int LocaleSetting::GetLocaleByName(std::string_view localeName)
{
    const int locale = IndexOf(localeName);
    return locale == INVALID_LOCALE ? defaultLocale : locale;
}

}
