#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Has the review service check what players write. A result of 200 means that the text has passed.
class EnvManager : public DZ::Core::BaseManager
{
public:
    static inline bool isOpenLog = false;

    void InitSdk(std::string_view gameId, std::string_view secretKey);  // later calls do nothing
    void Destroy() override;
    void OpenLog(bool isOn);
    int ReviewNickname(std::string_view name);
    int ReviewWord(std::string_view word, std::string_view level, std::string_view channel);

    static void Describe(TypeBuilder<EnvManager>& t);

private:
    bool isInited = false;
};

}
