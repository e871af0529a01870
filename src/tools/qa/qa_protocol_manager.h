#pragma once

#include "app/base_manager.h"

#include <string>

namespace ProtocolTestDll
{
class ProtocolTestClass;
}

namespace Draxen
{

class LegacyUI;

/// The channel to the QA server, which gets the protocol calls that the scripts report and sends them calls of its own. The same
/// switch shows the testers' feedback form.
class QAProtocolManager : public DZ::Core::BaseMonoManager
{
public:
    void Init() override;
    void Destroy() override;  // it stays off after a restart

    /// The game server's address and the entity are only reported: the QA server is a setting of the build.
    void SetEnable(bool enable, std::string serverIp, std::string serverPort, std::string entityId);
    void SendProtocol(bool isClient, std::string_view functionName, std::string_view functionParams);

    static void Describe(TypeBuilder<QAProtocolManager>& t);

private:
    void ShowFeedbackForm();
    void OpenChannel();
    void OnReceiveProtocolMessage(const std::string& functionName, const std::string& functionParams);

    bool isSwitchedOn = false;
    Ref<LegacyUI> feedbackComponent;
    ProtocolTestDll::ProtocolTestClass* ptc = nullptr;  // while the channel is on
    std::string serverIp, serverPort, entityId;
};

}
