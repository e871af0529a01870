#pragma once

#include "core/names.h"
#include "host/scene/component.h"

#include <string>
#include <vector>

namespace Draxen
{

class UIStyleBase;

/// What the authoring tools call a state.
struct UIStyleStateInfo {
    std::string key, name;

    static void Describe(TypeBuilder<UIStyleStateInfo>& t);
};

/// Switches the styles of an element between its states, which count from 1.
class UIStyleController : public Component
{
public:
    int controllerId = 0;  // for the authoring tools
    std::vector<Ref<UIStyleBase>> styleItemList;
    std::vector<UIStyleStateInfo> styleStateInfoList;
    int stateCount = 2;

    void UpdateTargetState(int state);
    void UpdateAllItemState(bool forceUpdate);
    int GetCurState() const { return curState; }
    void RemoveStyleItem(UIStyleBase* style);

    static void Describe(TypeBuilder<UIStyleController>& t);

private:
    int curState = -1;
};

/// Gives one property of its object a value for each state of its controller.
class UIStyleBase : public Component
{
public:
    Ref<UIStyleController> controller;

    int curState() const { return curState_; }
    void SetCurState(int state);
    void UpdateState(int targetState, bool forceUpdate);
    void RefreshStateConfig(int state);
    int GetStateNum() const { return controller ? controller->stateCount : 0; }
    void InitConfig(UIStyleController* newController);
    void UpdateController(UIStyleController* newController);  // doesn't join the new one's list
    void RefreshStateList();                                  // one configuration for each state
    void RemoveComponent() {}

    virtual bool CheckComponentValid();
    virtual void DoRefreshUIStyle(int index);
    virtual int GetCurConfigCount() const { return 0; }
    virtual void AddConfig() {}
    virtual void RemoveConfig(int index) {}

    static void Describe(TypeBuilder<UIStyleBase>& t);

protected:
    void OnDestroy() override;
    bool Require(bool condition, std::string_view error) const;  // logs the error, with the object's name for {0}

private:
    int curState_ = -1;
};

}
