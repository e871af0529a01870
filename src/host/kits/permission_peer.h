#pragma once

#include <set>
#include <string>

namespace host
{

/// The system's dialog for permissions, "com.draxen.qz31.userPermission.UserPermission". The player grants everything but
/// what is `denied`.
class PermissionPeer
{
public:
    static void Define();

    static inline std::set<std::string> denied;
    static inline std::set<std::string> notAsked;  // missing until the dialog has been shown for them
    static inline bool canAsk = true;              // false once the player has chosen "don't ask again"
};

}
