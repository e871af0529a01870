/*
 * Moves a group of styles between numbered states. A controller stores the state and hands it to
 * the styles in its list; a style drops numbers outside the controller's state count and applies
 * configuration number state - 1. The two sides point at each other: the controller's list
 * delivers the updates, while the style's reference supplies the state count, so a style needs
 * both to follow its controller. Subclasses supply the configurations and the actual change.
 */
#include "ui/widgets/layout/ui_style_controller.h"

#include "core/text.h"
#include "host/device/log.h"
#include "host/object/describe.h"

namespace Draxen
{

// The new state is stored before the comparison, so the styles are updated with it, and a repeated
// state does nothing. The range isn't checked here but in UIStyleBase::UpdateState.
void UIStyleController::UpdateTargetState(int state)
{
    if (std::exchange(curState, state) != state) UpdateAllItemState(false);
}

void UIStyleController::UpdateAllItemState(bool forceUpdate)
{
    // Goes by index and reads the size on each pass, so no iterator is held while a style's own
    // code runs.
    for (size_t i = 0; i < styleItemList.size(); ++i) {
        if (const Ref<UIStyleBase> style = styleItemList[i]) style->UpdateState(curState, forceUpdate);
    }
}

void UIStyleController::RemoveStyleItem(UIStyleBase* style)
{
    // Erases every entry for the style, so duplicates go too; a style that isn't listed changes
    // nothing.
    std::erase(styleItemList, Ref<UIStyleBase>(style));
}

void UIStyleBase::SetCurState(int state)
{
    curState_ = state;
    RefreshStateConfig(state);
}

void UIStyleBase::UpdateState(int targetState, bool forceUpdate)
{
    // With two states, 1 and 2 pass while -1, 0 and 3 are ignored. Without a controller the count
    // is 0 and nothing passes.
    if (targetState > 0 && targetState <= GetStateNum() && (targetState != curState_ || forceUpdate)) SetCurState(targetState);
}

void UIStyleBase::RefreshStateConfig(int state)
{
    // Checked again because SetCurState and this method can be called directly. The configuration
    // list may also be shorter than the state count. State 3 uses index 2.
    if (state > 0 && state <= GetStateNum() && state <= GetCurConfigCount()) DoRefreshUIStyle(state - 1);
}

void UIStyleBase::InitConfig(UIStyleController* newController)
{
    // The controller comes first, since RefreshStateList reads the state count through it. A null
    // controller means 0 states, which removes all configurations.
    UpdateController(newController);
    RefreshStateList();
}

void UIStyleBase::UpdateController(UIStyleController* newController)
{
    if (controller.Get() == newController) return;
    // Must run before the assignment, while the reference still leads to the old controller.
    if (controller) controller->RemoveStyleItem(this);
    controller = newController;
}

void UIStyleBase::RefreshStateList()
{
    const int count = GetCurConfigCount(), wanted = GetStateNum();
    // Refused before any configuration is touched.
    if (wanted < 0 || wanted > 65536) throw std::out_of_range(Format("{0} can't have {1} states", name(), wanted));
    for (int i = count; i < wanted; ++i) AddConfig();
    // Removes from the end, so the remaining indices stay valid and the lower states keep their
    // records: going from 4 to 2 removes 3, then 2.
    for (int i = count - 1; i >= wanted; --i) RemoveConfig(i);
}

bool UIStyleBase::CheckComponentValid()
{
    return Require(false, "请勿在({0})添加此脚本,尝试UIStyleImage等脚本");
}

void UIStyleBase::DoRefreshUIStyle(int)
{
    Log::Write(LogType::Message, "记得重写这个方法哦，否则不会有刷新");
}

void UIStyleBase::OnDestroy()
{
    // A controller that was destroyed first, with the same panel, is no error.
    Require(controller.Id() != 0, "该组件({0})不存在对应controller，请删除该组件或者为此指定controller");
}

bool UIStyleBase::Require(bool condition, std::string_view error) const
{
    // Returns the condition as well, so a caller can log and decide in one expression.
    if (!condition) Log::Write(LogType::Error, Format(error, name()));
    return condition;
}

void UIStyleStateInfo::Describe(TypeBuilder<UIStyleStateInfo>& t)
{
    t.Name("Draxen.UIStyleStateInfo");
    t.Saved("key", &UIStyleStateInfo::key);
    t.Saved("name", &UIStyleStateInfo::name);
}

void UIStyleController::Describe(TypeBuilder<UIStyleController>& t)
{
    t.Name("Draxen.UIStyleController").Base<Component>();
    t.Saved<Access::None>("_stateCount", &UIStyleController::stateCount);
    t.Field("stateCount", &UIStyleController::stateCount);
    t.Saved("controllerId", &UIStyleController::controllerId);
    t.Saved("styleItemList", &UIStyleController::styleItemList);
    t.Saved("styleStateInfoList", &UIStyleController::styleStateInfoList);
    t.Method("UpdateTargetState", &UIStyleController::UpdateTargetState);
    t.Method("UpdateAllItemState", &UIStyleController::UpdateAllItemState);
    t.Method("GetCurState", &UIStyleController::GetCurState);
    t.Method("RemoveStyleItem", &UIStyleController::RemoveStyleItem);
    // Back to -1, so that the next UpdateTargetState counts as a change even if it asks for the
    // same state as before.
    t.Method<Access::None>("OnShelved", [](UIStyleController& controller) { controller.curState = -1; });
}

void UIStyleBase::Describe(TypeBuilder<UIStyleBase>& t)
{
    t.Name("Draxen.UIStyleBase").Base<Component>();
    t.Property("curState", &UIStyleBase::curState, &UIStyleBase::SetCurState);
    t.Saved("controller", &UIStyleBase::controller);
    t.Method("UpdateState", &UIStyleBase::UpdateState);
    t.Method("RefreshStateConfig", &UIStyleBase::RefreshStateConfig);
    t.Method("GetStateNum", &UIStyleBase::GetStateNum);
    t.Method("InitConfig", &UIStyleBase::InitConfig);
    t.Method("UpdateController", &UIStyleBase::UpdateController);
    t.Method("RefreshStateList", &UIStyleBase::RefreshStateList);
    t.Method("RemoveComponent", &UIStyleBase::RemoveComponent);
    t.Method("CheckComponentValid", &UIStyleBase::CheckComponentValid);
    t.Method("DoRefreshUIStyle", &UIStyleBase::DoRefreshUIStyle);
    t.Method("GetCurConfigCount", &UIStyleBase::GetCurConfigCount);
    t.Method("AddConfig", &UIStyleBase::AddConfig);
    t.Method("RemoveConfig", &UIStyleBase::RemoveConfig);
    t.Method<Access::None>("OnShelved", [](UIStyleBase& style) { style.curState_ = -1; });
}

static const Registered<UIStyleStateInfo, UIStyleController, UIStyleBase> registered;

}
