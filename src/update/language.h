#pragma once

#include <string_view>

namespace Draxen::Const
{

/// A text that is shown before the scripts and their translations run.
class LanguageText
{
public:
    constexpr LanguageText(std::string_view traditional, std::string_view simplified)
        : traditional(traditional), simplified(simplified)
    {}

    operator std::string_view() const;  // in the current locale

private:
    std::string_view traditional, simplified;
};

struct Language {
    static int locale();

    // ---- stages of the update
    static constexpr LanguageText STAGE_INITIALIZING{"正在初始化...", "正在初始化..."};
    static constexpr LanguageText STAGE_RES_UPDATING{"正在更新資源...", "正在更新资源..."};
    static constexpr LanguageText STAGE_FINISHED{"校驗完成, 正在啟動遊戲...", "校验完成, 正在启动游戏..."};
    static constexpr LanguageText STAGE_WARMUP_SHADERS{"正在預熱資源...", "正在预热资源..."};
    static constexpr LanguageText STAGE_ENTER_GAME{"正在啟動遊戲...", "正在启动游戏..."};

    static constexpr LanguageText UI_NOTCH_INFO_DES{"是否是劉海屏：{0} 劉海屏的大小：{1} 安全區域：{2}",
                                                    "是否是刘海屏：{0} 刘海屏的大小：{1} 安全区域：{2}"};

    // ---- on quitting too early
    static constexpr LanguageText DEFRAGMENT_TIPS{"當前正在整理資源檔碎片，退出客戶端可能造成檔損壞，請耐心等待。",
                                                  "当前正在整理资源文件碎片，退出客户端可能造成文件损坏，请耐心等待。"};
    static constexpr LanguageText DZ_REPAIR_TIPS{"當前正在修復異常資源檔，退出客戶端可能造成檔損壞，請耐心等待。",
                                                 "当前正在修复异常资源文件，退出客户端可能造成文件损坏，请耐心等待。"};
};

}
