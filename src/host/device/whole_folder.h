#pragma once

#include <string>

namespace host
{

/// The two folders take each other's name, in one step and with all they hold on the disk: a crash or a power cut at any moment
/// leaves either both as they were or both exchanged. They lie on one storage. Returns false if that storage can't exchange
/// folders, as on some phones. Throws `std::system_error`.
bool ExchangeFolders(const std::string& one, const std::string& other);

}
