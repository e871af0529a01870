/*
 * Checks how the language is chosen, stored and used for translation. The fixture starts with
 * fresh preferences in memory and no LocaleSetting, as on a first start. Restart drops only the
 * singleton, so a stored choice survives as it would between two runs. Translations come from
 * tables that Lua returns.
 */
#include "app/const/game_config.h"
#include "app/locale_manager.h"
#include "app/locale_setting.h"
#include "host/device/preferences.h"
#include "support/captured_log.h"
#include "support/running_scripts.h"
#include "update/language.h"

using namespace Draxen;

namespace
{

struct LocaleTest : testing::Test, RunningScripts {
    const Held<Manager::LocaleManager> locale = Make<Manager::LocaleManager>();
    LocaleTest()
    {
        Preferences::UseMemory(), LocaleSetting::TryResetInstance();
        AppFacade::localeManager = locale;
    }
    ~LocaleTest() override
    {
        AppFacade::localeManager = nullptr;
        Preferences::UseMemory(), LocaleSetting::TryResetInstance();
    }
    static LocaleSetting& Restart()
    {
        LocaleSetting::TryResetInstance();
        LocaleSetting::BeforeSceneLoad();
        return LocaleSetting::Instance();
    }
};

}

TEST_F(LocaleTest, TheFirstStartDecides)
{
    EXPECT_EQ(Restart().GetCurLocaleName(), "hmt");
    EXPECT_FALSE(LocaleSetting::Instance().DecideLocale(false));  // no change, but now it is decided
    EXPECT_EQ(Preferences::GetInt("CurrentLocale", -1), 1);

    EXPECT_TRUE(Restart().SetCurLocale(0));
    // 2 is refused and 0 stays, as the restart below shows.
    EXPECT_FALSE(LocaleSetting::Instance().SetCurLocale(2));
    EXPECT_EQ(Restart().GetCurLocale(), 0);
    // A choice is already stored, so deciding again changes nothing.
    EXPECT_FALSE(locale->DecideLocale(true));
    EXPECT_EQ(Const::Language::locale(), 0);

    // A stored number that names no language falls back to 1.
    Preferences::SetInt("CurrentLocale", 5);
    EXPECT_EQ(Restart().GetCurLocale(), 1);
}

TEST_F(LocaleTest, TranslatesWithTheScriptsTable)
{
    Start();
    scripts->DoString("clientUtils = {getPrefabLanguageData = function() return {['开始'] = '開始', ['空'] = 5} end}");
    EXPECT_FALSE(locale->GetString("开始"));
    locale->SetUseLuaString(true);
    EXPECT_EQ(locale->GetString("开始"), "開始");
    // The value 5 is no string, so this entry counts as missing.
    EXPECT_FALSE(locale->GetString("空"));
    EXPECT_FALSE(locale->GetString("退出"));

    int changes = 0;
    const int listener = Manager::LocaleManager::onLocaleChanged.Add([&] { ++changes; });
    scripts->DoString(
        "onMessage(22, 3, function(id) return id == 41576 end)"
        "onMessage(27, 1, function() return {['开始'] = '開始吧'} end)");
    // Forgets earlier answers, so switch 41576 can be asked anew; with it on, the table comes from
    // message 27.
    AppFacade::gameManager->ClearGameConfig();
    locale->SetCurLocale(1);
    EXPECT_EQ(locale->GetString("开始"), "開始吧");

    const CapturedLog log;
    // A list has numbers for keys and is rejected. Two lookups give one warning, so the failed
    // load is not repeated for each.
    scripts->DoString("onMessage(27, 1, function() return {'list'} end)");
    locale->LuaStringDirty();
    EXPECT_FALSE(locale->GetString("开始"));
    EXPECT_FALSE(locale->GetString("开始"));
    EXPECT_EQ(log.Count(LogType::Warning, "LocaleManager.LoadStringsFromLua"), 1);

    locale->SetCurLocaleByName("zhs");
    // An unknown name leaves zhs in place.
    locale->SetCurLocaleByName("fr");
    EXPECT_EQ(scripts->DoString<std::string>("return language"), "zhs");
    EXPECT_FALSE(locale->UseLuaString());
    locale->SetUseLuaString(false);  // it can't be set in that language
    locale->SetCurLocaleByName("hmt");
    EXPECT_TRUE(locale->UseLuaString());
    EXPECT_EQ(changes, 3);
    // The listener refers to the local changes, so it must go before the test ends.
    Manager::LocaleManager::onLocaleChanged.Remove(listener);
}
