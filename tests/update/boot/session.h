#pragma once

#include "host/scene/routine.h"
#include "support/captured_log.h"
#include "update/dz_manager.h"
#include "update/launcher/message_box_proxy.h"
#include "update/publish/game_build.h"

#include <functional>

/// One process of the client, from its launch to the point where the scripts would start, with a player at its boxes.
class Session
{
public:
    enum class End { Game, Quit, DownloadButton, StandsStill };

    std::string site;  // the folder of the server that the client's requests go to
    /// May send a request for one of the site's files elsewhere, by a path below the server's folder.
    std::function<std::optional<std::string>(const std::string& name)> redirect;
    std::vector<std::string> requests;  // names of files

    bool confirmsDownloads = true;
    std::function<Draxen::InitScene::ButtonEvent()> answer;  // without it the player gives up
    std::vector<std::string> boxes;                          // their texts
    std::vector<std::string> stages;

    Session(const std::string& phoneFolder, const std::string& serverUrl, std::string site);

    End Boot();  // also goes on with one that waits
    End PressDownloadButton();
    End RestartFromScripts();
    void Play(host::Routine routine);
    bool StepUntil(const std::function<bool()>& condition);

    int CountRequests(std::string_view part) const;
    std::string Faults() const;  // of the log

    static Draxen::Update::DzManager& Packs() { return Draxen::Update::DzManager::Instance(); }
    static std::string VersionOf(std::string_view resType);  // as the next start will find it; empty without one

    /// The files that don't read back as the build has them, one in each line.
    static std::string WrongFiles(const Draxen::Pack::GameBuild& build, const std::string& resType);
    /// Exactly these types are installed, each of the build's version and with all its files.
    void ExpectCurrent(const Draxen::Pack::GameBuild& build, const std::vector<std::string>& resTypes) const;

private:
    void Step();
    void AnswerBoxes();

    const CapturedLog log;
};
