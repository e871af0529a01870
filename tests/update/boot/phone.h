#pragma once

#include "session.h"
#include "support/file_server/file_server.h"
#include "support/own_process.h"
#include "support/run_folder.h"

/// A phone with a small game, a real server with its versions, and any number of starts, each in a process of its own.
///     1.0.0  the application, with "base" built in, and the packs "ext_0" and "ext_0_1"
///     1.0.1  changes and adds packed and loose files of "base" and "ext_0", and moves some from "ext_0" to "base"
///     1.0.2  changes others, takes one away, has one again that 1.0.1 lacks, and moves those back to "ext_0"
///     1.1.0  is a new base, and changes a file of the application itself
///     2.0.0  is only ever installed
/// The server has a site for each, named by its version, and "1.0.1+", which announces 1.0.2, and "1.0.2+", which
/// announces 1.1.0.
class PhoneTest : public testing::Test
{
protected:
    using End = Session::End;
    using Body = std::function<void(Session&)>;
    using ResTypes = std::vector<std::string>;

    PhoneTest();

    static const Draxen::Pack::GameBuild& Build(const std::string& version);
    void Install(const std::string& version, bool withBase = true);  // keeps the writable folder
    void Configure(const std::string& site, const std::string& key, const host::Json& value);

    /// Runs the body in a new process, once the launcher is open. Returns false when it was killed.
    bool Start(const std::string& site, const Body& body);
    void StartAndUpdate(const std::string& site, const ResTypes& resTypes = {"base"});  // installs those that are missing
    static void Update(Session& session, const Draxen::Pack::GameBuild& build, const ResTypes& resTypes);
    /// Runs the body in several processes at once, each with a copy of the phone, for its share of the cases.
    void Share(const std::function<void(int first, int step)>& body);
    void ExpectNothingNew(const std::string& site, const ResTypes& resTypes = {"base"});

    // Between starts.
    std::string Sandbox(std::string_view name) const;
    void SetPreference(std::string_view key, host::Json value) const;
    host::Json Preference(std::string_view key) const;
    static void FlipByteOf(const std::string& path, std::string_view content);  // in the first place that holds it

    RunFolder folder;
    std::string phone = folder.path + "/phone";
    FileServer server{folder.path};
};
