/*
 * Gives the keys of stored settings fixed names at compile time, so that code shares one spelling
 * of each. The string is what identifies a setting, not the constant's name, and the two differ in
 * places. Changing a string makes values stored under the old one unreachable, while renaming a
 * constant affects source code alone.
 */
#pragma once

namespace Draxen::Utility
{

/// Names of the settings that the client and its scripts keep. Those that nothing here reads are the scripts' own.
struct PrefsKey {
    static constexpr char IS_INSTALL[] = "IsInstall";
    static constexpr char INSTALL_TIME[] = "InstallTime";
    static constexpr char ACTIVE_TIME[] = "ActiveTime";
    static constexpr char FIRST_OPEN_CLIENT[] = "FirstOpenClient";
    // The next key begins with the same text, but lookups compare whole keys, so the two do not
    // clash.
    static constexpr char CONSOLE_COMMAND[] = "ConsoleCommand";
    static constexpr char CONSOLE_COMMAND_INDEX[] = "ConsoleCommandIndex";
    static constexpr char LOGIN_USER_NAME[] = "LoginUserName";
    // PrefsUtil compares keys with this one: Store seals a non-empty text under it and GetString
    // unseals it. Text under another key is stored as it is.
    static constexpr char LOGIN_PASSWORD[] = "LoginPassword";  // enciphered
    static constexpr char LOGIN_ACCOUNT_ID[] = "LoginAccountId";
    static constexpr char REFRESH_SINGLE[] = "RefreshSingle";
    static constexpr char SELECT_SERVER_ID[] = "SelectServerId";
    static constexpr char MATERIAL_LOD1_DISTANCE[] = "MaterialLod1Distance";
    static constexpr char MATERIAL_LOD2_DISTANCE[] = "MaterialLod2Distance";
    static constexpr char SCREEN_SCALE[] = "ScreenScale";  // percent
    static constexpr char DO_PROFILER[] = "DoProfiler";
    static constexpr char AREA_COMPONENT_DISABLE[] = "AreaComponentDisable";
    static constexpr char NEW_ANNOUNCEMENT_ID[] = "NewAnnouncementId";
    static constexpr char AUTO_PATCH[] = "AutoPatch";
    static constexpr char UPGRADE_GEM_AUTO_COST_MONEY[] = "UpgradeGemAutoCostMoney";
    // The string has no counterpart to the TIMESTAMP of the constant's name, and neither has the
    // next one. Search stored data for the string.
    static constexpr char GUILD_WELCOME_FORBID_TIMESTAMP[] = "GuildWelcomeForbid";
    static constexpr char GUILD_ACTIVITY_OPENED_TIMESTAMP[] = "GuildActivityOpened";
    // Upper case and underscores belong to the key. The write buffers compare keys with case.
    static constexpr char DISABLE_UPDATE[] = "DISABLE_UPDATE";
    static constexpr char DAILY_FIRST_LOGIN[] = "DailyFirstLogin";
    // Width and height are separate entries. Set through the write buffers they can be stored at
    // different moments, unless PrefsUtil::Save stores all that waits.
    static constexpr char SCREEN_WIDTH[] = "ScreenWidth";
    static constexpr char SCREEN_HEIGHT[] = "ScreenHeight";
    static constexpr char MOBILEPHONE_INFO_COLLECTION[] = "MobilephoneInfoCollection";
    static constexpr char READ_ANNOUNCEMENT[] = "ReadAnnouncement";
    static constexpr char CURRENT_RES_CATEGORY[] = "CurrentResCategory";
    static constexpr char CURRENT_LOCALE[] = "CurrentLocale";
    static constexpr char LUA_DATA_MODE[] = "LUA_DATA_MODE";
    static constexpr char RES_OP_VERSION[] = "RES_OP_VERSION";
    static constexpr char BROKEN_RES_PACK[] = "BROKEN_RES_PACK";  // resource types joined by "|"
    // The digits are the text of the key, held as characters like the others. They are no default
    // and no number to calculate with.
    static constexpr char SETTING_CAMERA_DISTANCE[] = "26500";
    static constexpr char RES_CONFIG_LEVEL_SETTING[] = "ResConfigLevel";
    static constexpr char ENABLE_RELEASE_TEST[] = "EnableReleaseTest";
    static constexpr char ENABLE_RELEASE_TEST_EXPIRE_TIME[] = "EnableReleaseTestExpireTime";
    // The string ends before the FLAG of the constant's name.
    static constexpr char REMOVE_UNUSED_FILES_FLAG[] = "REMOVE_UNUSED_FILES";
    static constexpr char REPAIR_CLIENT_FAST[] = "REPAIR_CLIENT_FAST";
    static constexpr char REPAIR_CLIENT_FULL[] = "REPAIR_CLIENT_FULL";
    static constexpr char PATCH_REWARD_VERSION[] = "PATCH_REWARD_VERSION";
    static constexpr char PRE_DOWNLOAD_PROGRESS[] = "pre_download_progress";
    static constexpr char POKER_TURN_PROGRESS[] = "POKER_TURN_PROGRESS";
    // Separate from CURRENT_LOCALE: writing one leaves the other as it was.
    static constexpr char CURRENT_TMPRO_LOCALE[] = "CurrentTMProLocale";

    // editor tools
    static constexpr char EDITOR_SAVEDATA_PLATEFORM[] = "BUNDLE_CHECK_PLATEFORM";
    static constexpr char EDITOR_EVE_USER_NAME[] = "eveusername";
    static constexpr char EDITOR_EVE_SCENE_ID[] = "evesceneid";
    static constexpr char EDITOR_EVE_SERVER_URL[] = "eveserverurl";
    // The dot is an ordinary character of the key, which PrefsUtil passes on whole.
    static constexpr char EDITOR_FX_MAKER_SPRITE_HEIGHT[] = "FXMakerEditor.nFactorySpriteHeight";
    static constexpr char EDITOR_CMT_STORAGE_KEY[] = "CMTSTORAGEPATH";
};

}
