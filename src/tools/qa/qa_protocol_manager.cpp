#include "tools/qa/qa_protocol_manager.h"

#include "app/app_facade.h"
#include "app/lua_manager.h"
#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "tools/qa/legacy_ui.h"
#include "tools/qa/protocol_test_class.h"
#include "tools/tool_settings.h"

namespace Draxen
{

static constexpr char ProjectId[] = "qz31";

void QAProtocolManager::SetEnable(bool enable, std::string serverIp, std::string serverPort, std::string entityId)
{
    if (enable == isSwitchedOn) return;
    if (!enable) return Destroy();
    isSwitchedOn = true;
    this->serverIp = std::move(serverIp);
    this->serverPort = std::move(serverPort);
    this->entityId = std::move(entityId);
    Init();
}

void QAProtocolManager::Init()
{
    if (!isSwitchedOn) return;
    if (!ToolSettings::QA_ISSUE_URL.empty()) ShowFeedbackForm();
    if (!ToolSettings::QA_WEBSOCKET_URL.empty() && !ptc) OpenChannel();
}

void QAProtocolManager::ShowFeedbackForm()
{
    if (!feedbackComponent) {
        if (const Ref<GameObject> form = GameObject::Find(LegacyUI::ObjectName))
            feedbackComponent = form->GetComponent<LegacyUI>();
    }
    if (!feedbackComponent) return;
    feedbackComponent->SetEnabled(true);
    feedbackComponent->projectID = ProjectId;
}

void QAProtocolManager::OpenChannel()
{
    ptc = &ProtocolTestDll::ProtocolTestClass::GetInstance();
    const auto version =
        AppFacade::luaManager->DoString<std::string>("require_ex('version', false, true) return dz.global.luaVersion");
    if (version.empty()) return GameLog::Error("QAProtocolManager 获取svn版本号失败");
    ptc->Init(ProjectId, Call(this, &QAProtocolManager::OnReceiveProtocolMessage), std::string(Trim(version)),
              serverIp + ":" + serverPort, entityId,
              std::string(ToolSettings::QA_WEBSOCKET_URL) + "/socket.io/?EIO=3&transport=websocket");
}

void QAProtocolManager::Destroy()
{
    isSwitchedOn = false;
    if (feedbackComponent) feedbackComponent->SetEnabled(false);
    if (ptc) std::exchange(ptc, nullptr)->Destroy();
}

void QAProtocolManager::SendProtocol(bool isClient, std::string_view functionName, std::string_view functionParams)
{
    GameLog::Debug("SendProtocol {0} {1} {2}", isClient, functionName, functionParams);
    if (ptc) ptc->SendMessageByJson(isClient, functionName, functionParams);
}

void QAProtocolManager::OnReceiveProtocolMessage(const std::string& functionName, const std::string& functionParams)
{
    GameLog::Debug("OnReceiveProtocolMessage {0} {1}", functionName, functionParams);
    AppFacade::instance().CallLuaFunc("dz.cmd.onRecvProtocol", functionName, functionParams);
}

void QAProtocolManager::Describe(TypeBuilder<QAProtocolManager>& t)
{
    t.Name("Draxen.QAProtocolManager").Base<DZ::Core::BaseMonoManager>();
    t.Method("SetEnable", &QAProtocolManager::SetEnable, {Value::Of(""), Value::Of(""), Value::Of("")});
    t.Method("SendProtocol", &QAProtocolManager::SendProtocol);
}

static const Registered<QAProtocolManager> registered;

}
