#pragma once

#include "app/base_manager.h"
#include "core/singleton.h"
#include "host/scene/routine.h"

#include <optional>

namespace Live::Adapter
{

struct VersionConfigure {
    bool newTarnPlayer = false;
};

/// What live streaming calls of the game: the music, notices, routines and the scripts' switches.
class LiveToGame : public Draxen::Utility::Singleton<LiveToGame>
{
public:
    static LiveToGame& Inst() { return Instance(); }

    RoutineRef StartCoroutine(Routine routine, DZ::Core::DZBehaviour* owner = nullptr);
    void StopCoroutine(const RoutineRef& routine);

    void OpenGameMusic() { PressGameSound(1); }
    void CloseGameMusic() { PressGameSound(0); }
    void NoticeDisPlay(std::string_view message, int arg);
    std::string DoLocalString(std::string_view key) const { return "关键词没找到"; }  // this client has no table of texts

    std::string GetAccount() const;
    bool getVulkanDecode() const;
    bool getOpenGLDecode() const;
    bool showDecode() const;
    bool checkTarnTag() const;
    bool useSoftDecode();

    /// Reads the version file once. A damaged one throws the first time and then counts as missing.
    const VersionConfigure& GetVersionConfigure();

private:
    static void PressGameSound(float rate);

    std::optional<VersionConfigure> m_VersionConfigure;
};

}
