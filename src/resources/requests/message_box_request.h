#pragma once

#include "resources/requests/async_request.h"

namespace Draxen::Load
{

/// Waits for the player's answer to a message box. Whoever shows the box tells it the button, and then to resume.
class MessageBoxRequest : public AsyncRequest
{
public:
    bool isLeftButtonClicked = false, isRightButtonClicked = false;

    bool isDone() const override { return _isDone; }
    void Resume() { _isDone = true; }

    static void Describe(TypeBuilder<MessageBoxRequest>& t);

protected:
    void OnStart() override { isLeftButtonClicked = isRightButtonClicked = false; }
    void OnUpdate() override {}

private:
    bool _isDone = false;
};

}
