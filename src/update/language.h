/*
 * Defines texts as pairs of Traditional and Simplified Chinese and yields one of the two when a
 * text is converted to a string. The constants are built at compile time from literals, and the
 * locale is asked for at the conversion, not before. A caller should therefore convert a text when
 * it is shown, since a string kept from earlier doesn't follow a change of locale. Texts with
 * numbered placeholders are patterns, and both spellings of a pair must use the same placeholders,
 * because the caller passes its arguments without knowing which one is chosen.
 */
#pragma once

#include <string>
#include <string_view>

namespace Draxen::Const
{

using std::string_view_literals::operator""sv;

/// A text that is shown before the scripts and their translations run.
class LanguageText
{
public:
    // Traditional comes first. Both parameters have the same type, so swapped arguments compile
    // and show each player the other spelling. The characters are borrowed and must outlive the
    // object, as literals do. A plain literal is measured up to its first NUL, so a text with NULs
    // inside has to be passed with the `sv` suffix.
    constexpr LanguageText(std::string_view traditional, std::string_view simplified)
        : traditional(traditional), simplified(simplified)
    {}
    // For words that are written alike in both. Being explicit, it can't be used by a bare
    // {"TargetY"} inside an array, which is why such elements spell out `LanguageText{...}`.
    constexpr explicit LanguageText(std::string_view both) : LanguageText(both, both) {}

    // Looks up the locale on each call. The view points into the literal, not into this object, so
    // it stays valid after the object is gone.
    operator std::string_view() const;  // in the current locale
    // Goes through the view, whose length is known, so NULs inside the text are copied too. For
    // the photo filter, which ends in a NUL, `c_str()` then supplies the second one that a Windows
    // file dialog needs to find the end of the list.
    operator std::string() const { return std::string(std::string_view(*this)); }

private:
    std::string_view traditional, simplified;
};

/// The texts of the launcher and of the few features that never go through the scripts. Patterns are for `Format`.
struct Language {
    // 1 means traditional to `LanguageText`; it takes every other value as simplified. The
    // definition stays in the source file, so this header doesn't pull in the locale settings.
    static int locale();

    // ---- buttons and titles
    static constexpr LanguageText TITLE_ERROR{"錯誤", "错误"};
    // `LOCAL_DZ_CHECK_FAILURE` and `UPDATE_CONTENT_ERROR` tell the player to press this label by
    // its words, so a new wording must be carried over to them.
    static constexpr LanguageText BTN_OK{"確定", "确定"};
    // Named in the words of `DOWNLOAD_WIFI_NOTICE` and `UPDATE_CONTENT_ERROR`, where pressing it
    // is said to quit the game.
    static constexpr LanguageText BTN_CANCEL{"取消"};
    static constexpr LanguageText BTN_QUIT{"退出"};
    static constexpr LanguageText BTN_RETRY{"重試", "重试"};
    static constexpr LanguageText BTN_CONTINUE{"繼續下載", "继续下载"};
    static constexpr LanguageText BTN_DOWNLOAD_PKG{"立即下載", "立即下载"};
    static constexpr LanguageText BTN_GOTO_SHOP{"前往商店"};
    // `NEW_PKG_VER_CONTENT` and `NEW_PKG_VER_CONTENT_MIN_VERSION` quote this label when they tell
    // the player what to press, so renaming the button means rewording both.
    static constexpr LanguageText BTN_REDIRECT{"前往更新"};
    static constexpr LanguageText BINARY_UPDATE_COMPLETE_CONFIRM_TEXT{"立即重啟", "立即重启"};
    static constexpr LanguageText MANAGER_UNI_WEB_BACK{"返回"};
    static constexpr LanguageText NEW_PKG_VER_TITLE{"新版本"};
    static constexpr LanguageText REPAIR_CLIENT_TITLE{"修復用戶端", "修复客户端"};
    static constexpr LanguageText DISABLE_UPDATE_TITLE{"禁止更新"};
    static constexpr LanguageText NETWORK_EXCEPTION_TITLE{"網路異常", "网络异常"};
    // Has the same words as `TITLE_ERROR` but is a constant of its own: changing one leaves the
    // other as it was. The two permission titles below are such a pair as well.
    static constexpr LanguageText LOCAL_DZ_CHECK_TITLE{"錯誤", "错误"};
    static constexpr LanguageText REQ_PERMISSION_TITLE{"權限申請", "权限申请"};
    static constexpr LanguageText SCAN_CHECK_PERMISSION_TITLE{"權限申請", "权限申请"};
    static constexpr LanguageText LIMIT_TIPS{"(每個帳號限領一次)", "(每个账号限领一次)"};

    // ---- stages of the update
    static constexpr LanguageText STAGE_INITIALIZING{"正在初始化..."};
    // No text of this group has a placeholder, so a stage can be shown as it is; a percentage
    // belongs in the progress line of the next group.
    static constexpr LanguageText STAGE_OVERWRITE_INSTALL{"檢測到新版App，正在更新資源索引...",
                                                          "检测到新版App，正在更新资源索引..."};
    static constexpr LanguageText STAGE_RES_UPDATING{"正在更新資源...", "正在更新资源..."};
    static constexpr LanguageText STAGE_FINISHED{"校驗完成, 正在啟動遊戲...", "校验完成, 正在启动游戏..."};
    static constexpr LanguageText STAGE_ABORTBYPACKAGEUPDATE{"請下載最新安裝包！", "请下载最新安装包！"};
    static constexpr LanguageText STAGE_LOCAL_OPTIMIZING{"正在為該設備做本地優化...", "正在为该设备做本地优化..."};
    static constexpr LanguageText STAGE_WAIT_DOWNLOAD{"等待下載更新...", "等待下载更新..."};
    static constexpr LanguageText STAGE_RES_PACK_UNINSTALL{"正在清理廢棄資源包...", "正在清理废弃资源包..."};
    static constexpr LanguageText STAGE_RES_PACK_UNINSTALL_FROM_REPAIR{"正在清理已損壞的資源包...", "正在清理已损坏的资源包..."};
    static constexpr LanguageText STAGE_REPAIR_CLIENT{"正在修復用戶端...", "正在修复客户端..."};
    // The 3G is fixed wording, not a value that is filled in.
    static constexpr LanguageText STAGE_PRE_DOWNLOAD_RES{"正在應用已經預下載的資源（3G），此過程不消耗流量。",
                                                         "正在应用已经预下载的资源（3G），此过程不消耗流量。"};
    static constexpr LanguageText STAGE_DOWNLOAD_BASE_RES{"正在下載基礎內容資源包...", "正在下载基础内容资源包..."};
    static constexpr LanguageText STAGE_DOWNLOAD_LANGUAGE_RES{"正在下載語言資源包...", "正在下载语言资源包..."};
    static constexpr LanguageText STAGE_WARMUP_SHADERS{"正在預熱資源...", "正在预热资源..."};
    static constexpr LanguageText STAGE_ENTER_GAME{"正在啟動遊戲...", "正在启动游戏..."};
    static constexpr LanguageText STAGE_WAIT_DEBUG{"等待調試...", "等待调试..."};

    // ---- the line under the progress bar; {0} is a percentage
    static constexpr LanguageText CHECK_UPDATE{"檢查更新中...", "检查更新中..."};
    // The percent sign is part of the pattern, so the argument is the bare number: 42 ends the
    // line in 42%. The line also promises that the step uses no mobile data, so it doesn't suit a
    // step that downloads.
    static constexpr LanguageText DECOMPRESSIONING{"正在載入遊戲資源，請稍候，此過程不消耗流量  {0}%",
                                                   "正在加载游戏资源，请稍候，此过程不消耗流量  {0}%"};
    static constexpr LanguageText MD5CHECKING{"正在校驗下載檔，請稍候，此過程不消耗流量  {0}%",
                                              "正在校验下载文件，请稍候，此过程不消耗流量  {0}%"};
    // `CHECK_UPDATE`, this text, `REMOVE_UNUSED_FILES` and `DEPLOY_BINARY_PATCH` are the ones in
    // this group without {0}, so a percentage passed to them would have no place to appear.
    static constexpr LanguageText CHECK_MINI_MODE{"檢查資源包狀態...", "检查资源包状态..."};
    static constexpr LanguageText DEPLOY_DZ{"正在部署資源包... {0}%", "正在部署资源包... {0}%"};
    static constexpr LanguageText REMOVE_UNUSED_FILES{"正在清理廢棄資源檔...", "正在清理废弃资源文件..."};
    static constexpr LanguageText REPAIR_CLIENT_CHECK{"正在校驗用戶端檔，請稍候，此過程不消耗流量  {0}%",
                                                      "正在校验客户端文件，请稍候，此过程不消耗流量  {0}%"};
    static constexpr LanguageText PROCESS_NEXT_PATCH{"正在校驗預下載補丁檔，請稍候，此過程不消耗流量  {0}%",
                                                     "正在校验预下载补丁文件，请稍候，此过程不消耗流量  {0}%"};
    // The step numbers 1/4 to 4/4 are written into this text and the three after it: check the
    // download, unpack it, check the packs, install. Adding or dropping a step means renumbering
    // all of them in both spellings.
    static constexpr LanguageText PRE_DOWNLOAD_RES_CHECK_DOWNLOAD_FILE{"（1/4）正在校驗預下載檔案... {0}%，此過程不消耗流量",
                                                                       "（1/4）正在校验预下载文件... {0}%，此过程不消耗流量"};
    static constexpr LanguageText PRE_DOWNLOAD_RES_UNZIP_DOWNLOAD_FILE{"（2/4）正在解壓預下載檔案... {0}%，此過程不消耗流量",
                                                                       "（2/4）正在解压预下载文件... {0}%，此过程不消耗流量"};
    static constexpr LanguageText PRE_DOWNLOAD_RES_CHECK_RES_PACK_FILE{"（3/4）正在校驗資源包檔... {0}%，此過程不消耗流量",
                                                                       "（3/4）正在校验资源包文件... {0}%，此过程不消耗流量"};
    static constexpr LanguageText PRE_DOWNLOAD_RES_DEPLOY_RES_PACK{"（4/4）正在安裝... {0}%，此過程不消耗流量",
                                                                   "（4/4）正在安装... {0}%，此过程不消耗流量"};
    static constexpr LanguageText DEPLOY_BINARY_PATCH{"正在更新遊戲引擎，請稍候，此過程不消耗流量...",
                                                      "正在更新游戏引擎，请稍候，此过程不消耗流量..."};
    // The same sentence as `DEPLOY_BINARY_PATCH` with a percentage added, for when the progress
    // can be measured.
    static constexpr LanguageText EXTRACT_BINARY_PATCH{"正在更新遊戲引擎，請稍候，此過程不消耗流量 {0}%",
                                                       "正在更新游戏引擎，请稍候，此过程不消耗流量 {0}%"};
    // The player reads that local patch files are being cleaned up; the words say nothing of a
    // backup.
    static constexpr LanguageText BACKUP_PATCH_RES{"正在清理本地補丁檔，請稍候，此過程不消耗流量  {0}%",
                                                   "正在清理本地补丁文件，请稍候，此过程不消耗流量  {0}%"};
    static constexpr LanguageText PROCESS_OLD_PATCH{"正在校驗本地補丁檔，請稍候，此過程不消耗流量  {0}%",
                                                    "正在校验本地补丁文件，请稍候，此过程不消耗流量  {0}%"};
    // `DEFRAGMENT_TIPS` is the warning about quitting that matches this line, as `DZ_REPAIR_TIPS`
    // matches `DZ_REPAIR`.
    static constexpr LanguageText DEFRAGMENT{"正在整理檔碎片，請稍候，此過程不消耗流量 {0}%",
                                             "正在整理文件碎片，请稍候，此过程不消耗流量 {0}%"};
    static constexpr LanguageText RES_OP{"正在優化資源檔，請稍候，此過程不消耗流量 {0}%",
                                         "正在优化资源文件，请稍候，此过程不消耗流量 {0}%"};
    static constexpr LanguageText WARMUP_SHADERS{"正在預熱遊戲資源，請稍候，此過程不消耗流量 {0}%",
                                                 "正在预热游戏资源，请稍候，此过程不消耗流量 {0}%"};
    static constexpr LanguageText DZ_REPAIR{"正在修復異常資源，請稍候，此過程不消耗流量 {0}%",
                                            "正在修复异常资源，请稍候，此过程不消耗流量 {0}%"};

    // ---- questions and notices
    static constexpr LanguageText NEW_PKG_VER_CONTENT{"當前用戶端版本過低，現已發佈全新用戶端，請點擊前往更新進行下載",
                                                      "当前客户端版本过低，现已发布全新客户端，请点击前往更新进行下载"};
    static constexpr LanguageText NEW_PKG_VER_CONTENT_MIN_VERSION{
        "當前用戶端版本太低，現已發佈全新用戶端，請點擊前往更新進行下載",
        "当前客户端版本太低，现已发布全新客户端，请点击前往更新进行下载"};
    // {0} takes a size as ready text, shown in blue. The zeros on both sides have the alpha 00 and
    // so can't be seen: they only keep space around the size. With 350K the tags hold 0, 350K and
    // 0, and the player sees just 350K. The closing tag is split over two literals that the
    // compiler joins, so no space may slip in at the seam.
    static constexpr LanguageText NEW_RES_VER_CONTENT{
        "檢測到新版本，需要下載<color=#00000000>0</color><color=#3769c6>{0}</color><color=#00000000>0</"
        "color>的資源檔，是否在當前網路環境下進行更新？",
        "检测到新版本，需要下载<color=#00000000>0</color><color=#3769c6>{0}</color><color=#00000000>0</"
        "color>的资源文件，是否在当前网络环境下进行更新？"};
    // Asks for consent to use mobile data. It takes the same single argument as the other three
    // patterns for a new resource version, so choosing among them needs no other change in the
    // call.
    static constexpr LanguageText NEW_RES_VER_CONTENT_CARRIER{
        "檢測到新版本，需要下載<color=#00000000>0</color><color=#3769c6>{0}</color><color=#00000000>0</"
        "color>的資源檔，當前為非wifi環境，是否使用流量進行更新？",
        "检测到新版本，需要下载<color=#00000000>0</color><color=#3769c6>{0}</color><color=#00000000>0</"
        "color>的资源文件，当前为非wifi环境，是否使用流量进行更新？"};
    static constexpr LanguageText NEW_RES_VER_CONTENT_GIFT{
        "檢測到新版本，需要下載<color=#00000000>0</color><color=#3769c6>{0}</color><color=#00000000>0</"
        "color>的資源檔，下載完成進入遊戲後即可領取綁定Lunith喔！",
        "检测到新版本，需要下载<color=#00000000>0</color><color=#3769c6>{0}</color><color=#00000000>0</"
        "color>的资源文件，下载完成进入游戏后即可领取绑定Lunith哦！"};
    static constexpr LanguageText NEW_RES_VER_CONTENT_GIFT_CARRIER{
        "當前為非wifi環境，是否使用流量進行<color=#00000000>0</color><color=#3769c6>{0}</color><color=#00000000>0</"
        "color>更新？，下載完成進入遊戲後可領取綁定Lunith喔！",
        "当前为非wifi环境，是否使用流量进行<color=#00000000>0</color><color=#3769c6>{0}</color><color=#00000000>0</"
        "color>更新？，下载完成进入游戏后可领取绑定Lunith哦！"};
    // {0} is a size that is already text; the kind of content follows without a space. With 350K
    // it gives 350K and then the words for basic content.
    static constexpr LanguageText BASE_RES_SIZE_CONTENT{"{0}基礎內容", "{0}基础内容"};
    static constexpr LanguageText EXT_0_RES_SIZE_CONTENT{"{0}核心內容", "{0}核心内容"};
    static constexpr LanguageText PATCH_RES_SIZE_CONTENT{"{0}補丁資源", "{0}补丁资源"};
    static constexpr LanguageText LANG_PACK_SIZE_CONTENT{"{0}語言包", "{0}语言包"};
    // Joins two parts, so a longer list is built by applying it again: A and B give A、B, which as
    // {0} with C as {1} gives A、B、C.
    static constexpr LanguageText RES_SIZE_JOIN_FMT{"{0}、{1}"};
    static constexpr LanguageText NEW_RES_VER_CARRIER{"當前為非WIFI環境，是否使用流量進行下載？",
                                                      "当前为非WIFI环境，是否使用流量进行下载？"};
    // {0} is the size of the download, not the space that is missing.
    static constexpr LanguageText INSUFFICIENT_DISK_SPACE{
        "設備剩餘存儲空間不足，無法正常遊戲。需要下載{0}，請清理存儲空間後重新啟動遊戲",
        "设备剩余存储空间不足，无法正常游戏。需要下载{0}，请清理存储空间后重新启动游戏"};
    static constexpr LanguageText INSUFFICIENT_DISK_SPACE_FOR_PRE_DOWNLOAD{
        "設備剩餘存儲空間不足，無法正常安裝預下載資源，請清理存儲空間後重新啟動遊戲",
        "设备剩余存储空间不足，无法正常安装预下载资源，请清理存储空间后重新启动游戏"};
    static constexpr LanguageText DOWNLOAD_NOTICE{"資源檔下載中，請保持遊戲處於打開狀態",
                                                  "资源文件下载中，请保持游戏处于打开状态"};
    static constexpr LanguageText DOWNLOAD_NOTICE_GIFT{"更新完成後可領取綁定Lunith喔！", "更新完成后可领取绑定Lunith哦！"};
    // Only fits a dialog whose cancel button quits, since that is what it says.
    static constexpr LanguageText DOWNLOAD_WIFI_NOTICE{"（建議連接WIFI，點擊取消退出）", "（建议连接WIFI，点击取消退出）"};
    static constexpr LanguageText DOWNLOAD_WIFI_NOTICE_PKG{"（建議在WIFI環境下更新）", "（建议在WIFI环境下更新）"};
    // The warning that local patches are deleted and fetched again is in red; the tag opens after
    // the line break and closes at the end, so the first line keeps the normal colour.
    static constexpr LanguageText REPAIR_CLIENT_CONTENT{
        "當出現伺服器列表丟失、補丁缺失等異常情況，導致無法登入時，可嘗試修復用戶端。\n<color=#ff0000>"
        "該操作會清除本地補丁並重新下載，請在良好的網路環境下進行，並手動重啟遊戲。</color>",
        "当出现服务器列表丢失、补丁缺失等异常情况，导致无法登录时，可尝试修复客户端。\n<color=#ff0000>"
        "该操作会清除本地补丁并重新下载，请在良好的网络环境下进行，并手动重启游戏。</color>"};
    static constexpr LanguageText LOCAL_DZ_CHECK_FAILURE{"檢測到本地資源檔已損壞，需要進行資源修復，點擊確定將執行修復操作",
                                                         "检测到本地资源文件已损坏，需要进行资源修复，点击确定将执行修复操作"};
    static constexpr LanguageText DEFRAGMENT_TIPS{"當前正在整理資源檔碎片，退出客戶端可能造成檔損壞，請耐心等待。",
                                                  "当前正在整理资源文件碎片，退出客户端可能造成文件损坏，请耐心等待。"};
    static constexpr LanguageText DZ_REPAIR_TIPS{"當前正在修復異常資源檔，退出客戶端可能造成檔損壞，請耐心等待。",
                                                 "当前正在修复异常资源文件，退出客户端可能造成文件损坏，请耐心等待。"};
    static constexpr LanguageText BINARY_UPDATE_COMPLETE_CONTENT_TEXT{"引擎版本已更新，請重新啟動遊戲。",
                                                                      "引擎版本已更新，请重新启动游戏。"};
    static constexpr LanguageText WIN_UPDATE_APP_INSTANCE_CHECK{
        "當前版本存在資源更新，請關閉其他正在運行的遊戲用戶端，以便順利完成更新。",
        "当前版本存在资源更新，请关闭其它正在运行的游戏客户端，以便顺利完成更新。"};
    static constexpr LanguageText WIN_UPDATE_MUTEX_CHECK{
        "檢測到其它遊戲用戶端正在進行資源更新，請等待其它遊戲用戶端更新完畢，再開始遊戲。",
        "检测到其它游戏客户端正在进行资源更新，请等待其它游戏客户端更新完毕，再开始游戏。"};
    static constexpr LanguageText WIN_SLAVE_MULTI_INSTANCE{
        "當前版本存在資源更新，請先關閉所有用戶端，然後只啟動一個用戶端進行資源更新操作",
        "当前版本存在资源更新，请先关闭所有客户端，然后只启动一个客户端进行资源更新操作"};
    // Word for word the same as `WIN_SLAVE_MULTI_INSTANCE`; a change meant for both cases has to
    // be made twice.
    static constexpr LanguageText WIN_SLAVE_SINGLE_INSTANCE{
        "當前版本存在資源更新，請先關閉所有用戶端，然後只啟動一個用戶端進行資源更新操作",
        "当前版本存在资源更新，请先关闭所有客户端，然后只启动一个客户端进行资源更新操作"};

    // ---- errors
    static constexpr LanguageText UPDATE_CONTENT_ERROR{
        "配置資訊損壞，請嘗試修復用戶端。點擊取消退出遊戲，點擊確定後遊戲將會退出，再次進入遊戲會自動執行修復流程",
        "配置信息损坏，请尝试修复客户端。点击取消退出游戏，点击确定后游戏将会退出，再次进入游戏会自动执行修复流程"};
    // This text and the six after it name different failures and end with the same advice, to
    // check the network and retry, so they need a dialog that offers a retry.
    static constexpr LanguageText UPDATE_LOST_CONNECTION{"配置資訊獲取失敗，請檢查網路是否正常後重試",
                                                         "配置信息获取失败，请检查网络是否正常后重试"};
    static constexpr LanguageText PATCH_LIST_DOWNLOAD_ERROR{"獲取補丁資訊失敗，請檢查網路是否正常後重試",
                                                            "获取补丁信息失败，请检查网络是否正常后重试"};
    static constexpr LanguageText PATCH_DOWNLOAD_ERROR{"補丁檔下載失敗，請檢查網路是否正常後重試",
                                                       "补丁文件下载失败，请检查网络是否正常后重试"};
    static constexpr LanguageText DZ_LIST_DOWNLOAD_ERROR{"獲取資源資訊失敗，請檢查網路是否正常後重試",
                                                         "获取资源信息失败，请检查网络是否正常后重试"};
    static constexpr LanguageText DZ_DOWNLOAD_ERROR{"資源檔下載失敗，請檢查網路是否正常後重試",
                                                    "资源文件下载失败，请检查网络是否正常后重试"};
    static constexpr LanguageText NETWORK_UNREACHABLE{"無法連接到伺服器，請檢查網路是否正常後重試",
                                                      "无法连接到服务器，请检查网络是否正常后重试"};
    static constexpr LanguageText NETWORK_LOST_CONNECTION{"下載中斷，請檢查網路是否正常後重試",
                                                          "下载中断，请检查网络是否正常后重试"};
    static constexpr LanguageText NETWORK_RETRY_WAIT{"正在嘗試重新連接...", "正在尝试重新连接..."};
    static constexpr LanguageText DOWNLOAD_RETRY_WAIT{"正在嘗試重新下載...", "正在尝试重新下载..."};
    static constexpr LanguageText ANDROID_COPY_MANAGED_ERROR{"引擎資源解壓失敗，請嘗試清理存儲空間，然後重新啟動遊戲。",
                                                             "引擎资源解压失败，请尝试清理存储空间，然后重新启动游戏。"};
    static constexpr LanguageText PACKAGE_DOWNLOAD_CONFIG_ERROR{"安裝包下載鏈接獲取失敗，請手動前往官網或商店下載",
                                                                "安装包下载链接获取失败，请手动前往官网或商店下载"};
    static constexpr LanguageText RES_PRE_DOWNLOAD_MANIFEST_ERROR{"資源包資訊獲取失敗，請檢查網路是否正常後重試",
                                                                  "资源包信息获取失败，请检查网络是否正常后重试"};

    // ---- sizes, speeds and the message log
    static constexpr LanguageText DOWNLOAD_SIZE_M{"{0:F}M"};
    // No format is given here, whereas the M pattern has :F, so the caller settles how many digits
    // this value shows.
    static constexpr LanguageText DOWNLOAD_SIZE_K{"{0}K"};
    static constexpr LanguageText DOWNLOAD_SPEED_M{"{0:F}M/s"};
    static constexpr LanguageText DOWNLOAD_SPEED_K{"{0}K/s"};
    // The texts of this log end with a line break of their own, so they can be appended one after
    // another.
    static constexpr LanguageText MSG_START_DOWNLOAD{"正在下載： {0}\n", "正在下载： {0}\n"};
    static constexpr LanguageText MSG_START_PATCH{"正在更新： {0}\n"};
    // The colour ends before the line break, so it doesn't run into the next entry.
    static constexpr LanguageText MSG_VERIFY_FAULT{"<color=red>校驗失敗： {0}</color>\n", "<color=red>校验失败： {0}</color>\n"};
    // The new version goes first, the current one second; swapped arguments would still give a
    // believable line.
    static constexpr LanguageText MSG_NEW_PKG_VER{"新包版本：{0} 當前版本：{1}\n", "新包版本：{0} 当前版本：{1}\n"};
    static constexpr LanguageText MSG_NEW_RES_VER{"新資源版本：{0} 當前資源版本: {1} 當前引擎版本：{2}\n",
                                                  "新资源版本：{0} 当前资源版本: {1} 当前引擎版本：{2}\n"};

    // ---- the download of an application package
    static constexpr LanguageText PKG_DOWNLOAD_DESC{
        "正在下載安裝包，下載完成之後，請在檔管理應用中找到安裝包，手動打開進行安裝",
        "正在下载安装包，下载完成之后，请在文件管理应用中找到安装包，手动打开进行安装"};
    static constexpr LanguageText PKG_DOWNLOAD_OPEN_URL{"使用流覽器下載", "使用浏览器下载"};
    static constexpr LanguageText PKG_DOWNLOAD_OPEN_FILE{"打開檔", "打开文件"};
    // The five failure texts from `PKG_DOWNLOAD_STOP` to `PKG_DOWNLOAD_DISABLE_CELLULAR_DOWNLOAD`
    // tell the player to press this label by its words, so they have to change along with it.
    static constexpr LanguageText PKG_DOWNLOAD_RETRY{"重新下載", "重新下载"};
    static constexpr LanguageText PKG_DOWNLOAD_SUCCESS{"安裝包保存路徑 {0}", "安装包保存路径 {0}"};
    static constexpr LanguageText PKG_DOWNLOAD_STOP{"下載異常，請點擊重新下載", "下载异常，请点击重新下载"};
    static constexpr LanguageText PKG_DOWNLOAD_NETWORK_LOST{"網路異常，請檢查網路連接，然後點擊重新下載",
                                                            "网络异常，请检查网络连接，然后点击重新下载"};
    static constexpr LanguageText PKG_DOWNLOAD_SPACE_NOT_ENOUGH{"磁片空間不足，請清理磁片空間，然後點擊重新下載",
                                                                "磁盘空间不足，请清理磁盘空间，然后点击重新下载"};
    static constexpr LanguageText PKG_DOWNLOAD_NETWORK_CHANGED{"請切換到WIFI網路下，然後點擊重新下載",
                                                               "请切换到WIFI网络下，然后点击重新下载"};
    static constexpr LanguageText PKG_DOWNLOAD_DISABLE_CELLULAR_DOWNLOAD{"請切換到WIFI網路下，然後點擊重新下載",
                                                                         "请切换到WIFI网络下，然后点击重新下载"};
    // {2} has no unit after it, so the argument must bring its own; the two texts for checking
    // below put a percent sign after {2} and take a bare number.
    static constexpr LanguageText PKG_DOWNLOAD_PROGRESS_TITLE_DOWNLOAD{"下載中... {0}/{1}  {2}", "下载中... {0}/{1}  {2}"};
    static constexpr LanguageText PKG_DOWNLOAD_PROGRESS_TITLE_DOWNLOAD_ABORT{"下載中斷 {0}/{1}", "下载中断 {0}/{1}"};
    static constexpr LanguageText PKG_DOWNLOAD_PROGRESS_TITLE_DOWNLOAD_SUCCESS{"下載完成 {0}/{1}", "下载完成 {0}/{1}"};
    static constexpr LanguageText PKG_DOWNLOAD_PROGRESS_TITLE_CHECK{"校驗中... {0}/{1}  {2}%", "校验中... {0}/{1}  {2}%"};
    static constexpr LanguageText PKG_DOWNLOAD_PROGRESS_TITLE_CHECK_SUCCESS{"校驗完成 {0}/{1}  {2}%", "校验完成 {0}/{1}  {2}%"};
    // The minutes and seconds are padded to two digits, the hours are not: 3725 seconds are passed
    // as 1, 2 and 5 and read 1:02:05. The arguments have to be whole numbers.
    static constexpr LanguageText PKG_DOWNLOAD_REMAIN_TIME{"剩餘時間 {0}:{1:D2}:{2:D2}", "剩余时间 {0}:{1:D2}:{2:D2}"};

    // ---- the login area
    static constexpr LanguageText SCAN_TITLE_TEXT{"掃碼登入", "扫码登录"};
    static constexpr LanguageText SCAN_CHECK_PERMISSION_TEXT{
        "遊戲需要使用相機權限，用於拍照、捏臉、社交圈動態與頭像、自訂聊天表情、掃描二維碼及掃描下載邀請。",
        "游戏需要使用相机权限，用于拍照、捏脸、社交圈动态与头像、自定义聊天表情、扫描二维码及扫描下载邀请。"};
    static constexpr LanguageText SCAN_PC_TEXT{"桌面端模擬器", "桌面端模拟器"};
    static constexpr LanguageText MANAGER_BTN_TEXT{"帳號中心", "账号中心"};

    // ---- countdowns, review servers and other native features
    static constexpr LanguageText GAME_CONST_FORMAT_DAY_HOUR{"{0}天{1}小時", "{0}天{1}小时"};
    // The larger unit goes first, and the caller splits the time itself: 93784 seconds are 1 day,
    // 2 hours, 3 minutes and 4 seconds, so the pattern for days takes 1 and 2, and this one would
    // take 2 and 3 for the part below a day.
    static constexpr LanguageText GAME_CONST_FORMAT_HOUR_MINUTE{"{0}小時{1}分", "{0}小时{1}分"};
    static constexpr LanguageText GAME_CONST_FORMAT_MINUTE_SECOND{"{0}分{1}秒"};
    static constexpr LanguageText GAME_CONST_FORMAT_DAY{"{0}天"};
    static constexpr LanguageText GAME_CONST_FORMAT_HOUR{"{0}小時", "{0}小时"};
    static constexpr LanguageText GAME_CONST_FORMAT_MINUTE{"{0}分"};
    static constexpr LanguageText GAME_CONST_FORMAT_SECOND{"{0}秒"};
    static constexpr LanguageText GAME_CONST_REIVEW_REGION_NAME{"晨霧港灣", "晨雾港湾"};
    static constexpr LanguageText GAME_CONST_REVIEW_SERVER_NAME{"審核服", "审核服"};
    static constexpr LanguageText UI_NOTCH_INFO_DES{"是否是劉海屏：{0} 劉海屏的大小：{1} 安全區域：{2}",
                                                    "是否是刘海屏：{0} 刘海屏的大小：{1} 安全区域：{2}"};
    /// For the file dialog: descriptions and patterns in turn, each ended by a NUL.
    static constexpr LanguageText PICK_PHOTO_FILTER_NAME{
        "圖片檔(*.jpg*.png*.jpeg)\0*.jpg;*.png\0JPG Files (*.jpg)\0*.jpg\0PNG Files (*.png)\0*.png\0"
        "JPEG Files (*.jpeg)\0*.jpeg\0BMP Files (*.bmp)\0*.bmp\0All Files (*.*)\0*.*\0"sv,
        "图片文件(*.jpg*.png*.jpeg)\0*.jpg;*.png\0JPG Files (*.jpg)\0*.jpg\0PNG Files (*.png)\0*.png\0"
        "JPEG Files (*.jpeg)\0*.jpeg\0BMP Files (*.bmp)\0*.bmp\0All Files (*.*)\0*.*\0"sv};

    // ---- the free-walk mode
    static constexpr LanguageText FREE_WALK_TIME_MORNING{"清晨"};
    static constexpr LanguageText FREE_WALK_TIME_NOON{"正午"};
    static constexpr LanguageText FREE_WALK_TIME_DUSK{"黃昏", "黄昏"};
    static constexpr LanguageText FREE_WALK_TIME_NIGHT{"黑夜"};
    static constexpr LanguageText FREE_WALK_CUR_TIME{"當前時段:", "当前时段:"};
    // The words say weather, not temperature, so the names of the weathers below are what fits
    // after it.
    static constexpr LanguageText FREE_WALK_CUR_TEMP{"當前天氣:", "当前天气:"};
    // This label and the next end in a space after the colon, the two before them don't, so a
    // value appended directly stands closer to those.
    static constexpr LanguageText FREE_WALK_CURRENT_HEIGHT{"當前高度: ", "当前高度: "};
    static constexpr LanguageText FREE_WALK_CURRENT_FLY_SPEED{"當前飛行速度: ", "当前飞行速度: "};
    static constexpr LanguageText FREE_WALK_WEATHER_SUNNY{"晴天"};
    static constexpr LanguageText FREE_WALK_WEATHER_PARTLY_CLOUDY{"多雲", "多云"};
    static constexpr LanguageText FREE_WALK_WEATHER_CLOUDY{"陰天", "阴天"};
    static constexpr LanguageText FREE_WALK_WEATHER_LIGHT_RAIN{"小雨"};
    static constexpr LanguageText FREE_WALK_WEATHER_HEAVY_RAIN{"大雨"};
    static constexpr LanguageText FREE_WALK_WEATHER_THUNDER_RAIN{"雷雨"};
    static constexpr LanguageText FREE_WALK_WEATHER_LITTLE_SNOW{"小雪"};
    static constexpr LanguageText FREE_WALK_WEATHER_HEAVY_SNOW{"大雪"};
    static constexpr LanguageText FREE_WALK_WEATHER_THICK_FOG{"大霧", "大雾"};
    static constexpr LanguageText FREE_WALK_WEATHER_GALE{"大風", "大风"};
    static constexpr LanguageText FREE_WALK_WEATHER_BLOOD_MOON{"血月"};
    static constexpr LanguageText FREE_WALK_WEATHER_METEOR_SHOWER{"流星雨"};
    static constexpr LanguageText FREE_WALK_WEATHER_THUNDER_STORM{"雷暴"};
    static constexpr LanguageText FREE_WALK_WEATHER_SUN_RAIN{"太陽雨", "太阳雨"};
    static constexpr LanguageText FREE_WALK_UNDER_WATER_EFFECT_ON{"水下效果開", "水下效果开"};
    static constexpr LanguageText FREE_WALK_UNDER_WATER_EFFECT_OFF{"水下效果關", "水下效果关"};
    static constexpr LanguageText FREE_WALK_DIVING_ON{"進入潛泳", "进入潜泳"};
    static constexpr LanguageText FREE_WALK_DIVING_OFF{"退出潛泳", "退出潜泳"};
    static constexpr LanguageText FREE_WALK_LOGIN_DEVICE_LIST_PC{"PC"};
    static constexpr LanguageText FREE_WALK_LOGIN_DEVICE_LIST_TOP_MACHINE{"頂配機", "顶配机"};
    static constexpr LanguageText FREE_WALK_LOGIN_DEVICE_LIST_MID_MACHINE{"中端機", "中端机"};
    static constexpr LanguageText FREE_WALK_LOGIN_DEVICE_LIST_LOW_MACHINE{"低端機", "低端机"};
    static constexpr LanguageText FREE_WALK_LOGIN_DEVICE_LIST_ADAPTED_MACHINE{"適配機型檔", "适配机型档"};
    static constexpr LanguageText FREE_WALK_LOGIN_QUALITY_MINIMALIST{"極簡", "极简"};
    static constexpr LanguageText FREE_WALK_LOGIN_QUALITY_POWER_SAVING{"省電", "省电"};
    static constexpr LanguageText FREE_WALK_LOGIN_QUALITY_SMOOTH{"流暢", "流畅"};
    static constexpr LanguageText FREE_WALK_LOGIN_QUALITY_DELICATE{"精緻", "精致"};
    static constexpr LanguageText FREE_WALK_LOGIN_QUALITY_HD{"高清"};
    static constexpr LanguageText FREE_WALK_LOGIN_QUALITY_EXTREME{"極致", "极致"};

    // ---- labels of the developers' tuning panels, in the order of their sliders
    static constexpr LanguageText ADJUST_CAMERA_PARAMS[] = {
        {"旋轉速率", "旋转速率"},
        {"y 軸速率", "y 轴速率"},
        {"x 軸速率", "x 轴速率"},
        LanguageText{"最大仰角"},
        LanguageText{"最大俯角"},
        {"距離速率", "距离速率"},
        {"默認距離", "默认距离"},
        {"最小距離", "最小距离"},
        {"最大距離", "最大距离"},
        {"相機移動最小距離", "相机移动最小距离"},
        {"預設視角 x", "默认视角 x"},
        {"預設視角 y", "默认视角 y"},
        {"預設視角 z", "默认视角 z"},
        LanguageText{"TargetY"},
        LanguageText{"FOV"},
        {"搖杆熱區 x", "摇杆热区 x"},
        {"搖杆熱區 y", "摇杆热区 y"},
        {"搖杆移動區寬度", "摇杆移动区宽度"},
        {"搖杆移動區高度", "摇杆移动区高度"},
        {"相機到主角距離", "相机到主角距离"},
        {"豎屏搖杆占屏百分比", "竖屏摇杆占屏百分比"},
        {"當前相機 x", "当前相机 x"},
        {"當前相機 y", "当前相机 y"},
        {"當前相機 z", "当前相机 z"},
        {"螢幕拖拽延遲", "屏幕拖拽延迟"},
        {"手指相機縮放", "手指相机缩放"},
        {"滑鼠相機縮放", "鼠标相机缩放"},
        LanguageText{"最大速度"},
        {"RT大小調整", "RT大小调整"},
        {"Cpu評分", "Cpu评分"},
    };
    // A label is tied to its slider by position alone, so entries may not be sorted or removed on
    // their own. The first twelve form four groups of top speed, acceleration and deceleration:
    // index 7 is 2 * 3 + 1, the acceleration of level flight. The label marked as outdated, at
    // index 22, still counts; without it the later labels would move up by one and name the wrong
    // sliders.
    static constexpr LanguageText ADJUST_FLY_PARAMS[] = {
        {"直飛最大速度", "直飞最大速度"},
        {"直飛加速度", "直飞加速度"},
        {"直飛減速度", "直飞减速度"},
        {"急直飛最大速度", "急直飞最大速度"},
        {"急飛直飛加速度", "急飞直飞加速度"},
        {"急飛直飛減速度", "急飞直飞减速度"},
        {"平飛最大速度", "平飞最大速度"},
        {"水準飛行加速度", "水平飞行加速度"},
        {"水準飛行減速度", "水平飞行减速度"},
        {"急平飛最大速度", "急平飞最大速度"},
        {"急平飛加速度", "急平飞加速度"},
        {"急平飛減速度", "急平飞减速度"},
        {"鏡頭水準轉速", "镜头水平转速"},
        {"鏡頭垂直轉速", "镜头垂直转速"},
        {"飛行轉向速度", "飞行转向速度"},
        {"觸發陀螺儀最小值(X)", "触发陀螺仪最小值(X)"},
        {"觸發陀螺儀的最大值（Y向上）", "触发陀螺仪的最大值（Y向上）"},
        {"觸發陀螺儀的最小值(Y向下)", "触发陀螺仪的最小值(Y向下)"},
        {"觸發陀螺儀的最大值(Y向下)", "触发陀螺仪的最大值(Y向下)"},
        {"陀螺儀水準速率", "陀螺仪水平速率"},
        {"陀螺儀豎直速率", "陀螺仪竖直速率"},
        {"飛行相機延遲", "飞行相机延迟"},
        {"急飛相機延遲(過時)", "急飞相机延迟(过时)"},
        {"相機水準旋轉最小值", "相机水平旋转最小值"},
        {"相機水準旋轉最大值", "相机水平旋转最大值"},
        {"相機豎直旋轉最小值", "相机竖直旋转最小值"},
        {"相機豎直旋轉最大值", "相机竖直旋转最大值"},
        {"直飛相機水準旋轉最小值", "直飞相机水平旋转最小值"},
        {"直飛相機水準旋轉最大值", "直飞相机水平旋转最大值"},
        {"直飛相機豎直旋轉最小值", "直飞相机竖直旋转最小值"},
        {"直飛相機豎直旋轉最大值", "直飞相机竖直旋转最大值"},
    };
};

}
