#pragma once

#include <set>
#include <string>

namespace host
{

/// The system's dialog for permissions, "com.draxen.qz31.userPermission.UserPermission". The player agrees to everything but
/// `denied`.
class PermissionPeer
{
public:
    static void Define();

    static inline std::set<std::string> denied;
};

}
