#pragma once

#include <string>
#include <vector>

namespace Draxen::Pack
{

/// Writes the files of an update server into one folder, which serves as both its list root and its patch root.
class SiteBuilder
{
public:
    /// From the folders of successive builds (see `GameBuild`), oldest first. The first one and each "x.y.0" is a base version
    /// and gets packs; the others are patches. With `announcesLast` the last one is only the next version, to be fetched ahead.
    /// Names depend on the contents, so publishing again over a site keeps all that its clients may still ask for. Throws.
    static void Publish(const std::string& site, const std::vector<std::string>& builds, bool announcesLast = false);

    /// Enciphers an update configuration with the application's keys and puts it there. The site gets the current build's.
    static void WriteConfig(const std::string& source, const std::string& applicationFolder);
};

}
