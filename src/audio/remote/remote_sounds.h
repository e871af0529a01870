#pragma once

#include "app/const/services.h"
#include "audio/event_instance_proxy.h"
#include "host/object/name_map.h"
#include "host/scene/routine.h"

#include <optional>
#include <set>

namespace Draxen::Audio
{

class RemoteEventInstProxy;

/// The events that are single files on a server: which they are, their downloads, and the folder that keeps them.
/// A kept file is compared with the server's once in a run, and gives way only to a complete new one.
class RemoteSounds : public Shared
{
public:
    static inline bool EnableLocalRemoteEvent = false;  // with their resource pack installed, none is remote

    ~RemoteSounds() override;  // ends all waits for files

    static std::string GetLocalResDir();

    void InitRemoteSoundCfg();
    bool IsEnabled();                                                    // asks the scripts once
    void SetEnabled(std::optional<bool> enable) { isEnabled = enable; }  // none has them asked again
    void RefreshRemoteSoundUrlPrefix() { urlPrefix.reset(); }

    static int FuncResType() { return static_cast<int>(funcResType); }  // the resource pack that holds these sounds too
    void SetFuncResType(int value);
    bool IsFuncResInstalled();
    void OnResPackInstalled() { isPackInstalled.reset(); }

    bool IsRemoteEvent(std::string_view path);
    EventInst CreateRemoteEventInstProxy(std::string_view path);  // has its file checked or downloaded

    Routine ClearOldRemoteSoundRes(bool ignoreTime);
    int filesPerFrame() const { return std::max(DEL_OLD_FILE_PER_FRAME, 1); }

private:
    using Names = std::set<std::string, std::less<>>;

    Routine Provide(std::string url, std::string localPath);
    bool IsPersistent(std::string_view fileName) const;

    static inline GameConst::FuncType funcResType = GameConst::FuncType::QuestAudio;

    std::optional<bool> isEnabled, isPackInstalled;
    std::optional<std::string> urlPrefix;
    Names REMOTE_SOUND_BANKS, REMOTE_SOUND_EVENTS;
    Names REMOTE_EXT_RES_BANKS;  // remote only while the resource pack is missing
    Names PERSISTENT_REMOTE_SOUND_EVENTS, PERSISTENT_REMOTE_SOUND_PATTERNS;
    int DEL_OLD_FILE_PER_FRAME = 10;
    int RES_TIME_LIMIT = 3;  // days

    Names checkedUrls;
    NameMap<std::vector<std::shared_ptr<RemoteEventInstProxy>>> waiting;  // by the address that is being asked
};

}
