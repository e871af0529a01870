/*
 * Shows the static values of PKRedDebugger in a debug window. The values are described by name for
 * outside code to fill, and the window reads them afresh each time it draws, so no refresh call is
 * needed. One shared reference tracks the window, which keeps opening from creating a second one.
 */
#include "tools/debug_windows/pk_red_window.h"

#include "core/text.h"
#include "host/object/describe.h"
#include "tools/hidden_window.h"

namespace Draxen::PKDebug
{

namespace
{

// Closing doesn't clear this. The tests for an open window rely on the reference being false once
// its object is destroyed.
Ref<PKRedWindow> pkredWindow;

std::string_view NameIn(std::span<const std::string_view> names, int number)
{
    // Numbers come from outside, so both ends are checked: with six names, -1 and 6 both give the
    // fallback.
    return number >= 0 && number < std::ssize(names) ? names[static_cast<size_t>(number)] : "Unkown";
}

std::string_view GetPKModeName(int mode)
{
    static constexpr std::string_view names[] = {"普通模式", "阵营模式", "切磋模式", "开红模式", "敌对模式", "队伍公会模式"};
    return NameIn(names, mode);
}

std::string_view GetPKRedModeName(int mode, int redMode)
{
    constexpr int RedMode = 3;
    static constexpr std::string_view names[] = {"和平模式", "守序模式", "叛逆模式"};
    // Outside mode 3 the first name is shown whatever the red mode is. Mode 1 with red mode 2
    // gives the name at 0, though the window still prints the 2 beside it.
    return NameIn(names, mode == RedMode ? redMode : 0);
}

}

bool PKRedDebugger::IsPKRedPanelOpen()
{
    return static_cast<bool>(pkredWindow);
}

void PKRedDebugger::OpenPKRedPanel()
{
    if (!pkredWindow) pkredWindow = CreateHiddenWindow<PKRedWindow>("PKRedWindow");
}

void PKRedDebugger::ClosePKRedPanel()
{
    if (pkredWindow) DestroyNow(&pkredWindow->gameObject());
}

void PKRedWindow::Awake()
{
    windowRect = FiguresWindowPlace();
}

void PKRedWindow::OnGui()
{
    // The returned rectangle has to be stored, or a dragged window would jump back to its old
    // place.
    windowRect = DebugGui::Window(DebugGui::NewPassiveId(), windowRect, Call(this, &PKRedWindow::DrawContent));
}

void PKRedWindow::DrawContent(int)
{
    using PK = PKRedDebugger;
    // Closing destroys this window's object at once, so the method returns without touching its
    // fields again, and before a scroll area is opened that would need its end.
    if (DrawTitleRow("开红模式调试窗口", "关闭")) return PK::ClosePKRedPanel();
    scrollPos = DebugGui::BeginScroll(scrollPos);
    DebugGui::Label(Format("当前逻辑帧数：{0}", PK::CurFrame));
    DebugGui::Label(Format("PK状态：{0}({1})", GetPKModeName(PK::PKMode), PK::PKMode));
    DebugGui::Label(Format("开红模式：{0}({1})", GetPKRedModeName(PK::PKMode, PK::PKRedMode), PK::PKRedMode));
    DebugGui::Label(Format("罪恶值：{0}({1})", PK::EvilValue, PK::IsPKRedGuilty ? "已达罪恶值阈值" : "未达罪恶值阈值"));
    for (const std::string& line : PK::ExtraInfo) DebugGui::Label(line);
    DebugGui::Label(Format("可反击的玩家列表({0})：", PK::FightBackList.size()));
    // An empty list still gets a line, below the heading with its count of 0.
    if (PK::FightBackList.empty()) DebugGui::Label("\t无");
    for (const std::string& player : PK::FightBackList) DebugGui::Label("\t" + player);
    scrollPos = DebugGui::EndScroll(scrollPos);
    DebugGui::DragWindow();
}

void PKRedDebugger::Describe(TypeBuilder<PKRedDebugger>& t)
{
    t.Name("Draxen.PKDebug.PKRedDebugger");
    t.Field("PKMode", &PKMode);
    t.Field("PKRedMode", &PKRedMode);
    t.Field("FightBackList", &FightBackList);
    t.Field("EvilValue", &EvilValue);
    t.Field("IsPKRedGuilty", &IsPKRedGuilty);
    t.Field("IsInPKRedFight", &IsInPKRedFight);
    t.Field("CurFrame", &CurFrame);
    t.Field("ExtraInfo", &ExtraInfo);
    t.Method("IsPKRedPanelOpen", &IsPKRedPanelOpen);
    t.Method("OpenPKRedPanel", &OpenPKRedPanel);
}

static const Registered<PKRedDebugger> registered;

}
