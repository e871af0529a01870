/*
 * Answers for the permission class and its request class out of the sets in PermissionPeer. The
 * game first names a receiver and its two functions; a later ask posts its outcome there. One
 * denied permission turns the answer for the whole group into a denial.
 */
#include "host/kits/permission_peer.h"

#include "host/kits/host_messages.h"
#include "host/kits/java.h"
#include "host/object/json.h"

namespace host
{

void PermissionPeer::Define()
{
    const std::string className = "com.draxen.qz31.userPermission.UserPermission", request = className + "$Request";
    // Shared by the handlers of both classes, so the names set on the one reach ask on the other.
    const auto names = std::make_shared<std::map<std::string, std::string>>();  // of the receiver and its functions
    const auto isDenied = [](const std::string& permission) { return denied.contains(permission); };

    JavaSubstitute& permissions = JavaHost::Define(className).AcceptAll();
    for (const char* name : {"setGameObjectName", "setGrantFuncName", "setDenyFuncName"}) {
        permissions.Method(name, [names, name](const std::string& value) { (*names)[name] = value; });
    }
    // A permission that is not denied still counts as missing while it stands in notAsked.
    permissions
        .Method("has",
                [isDenied](const std::string& permission) { return !isDenied(permission) && !notAsked.contains(permission); })
        .Method("request", [request](int, const std::vector<std::string>& group) {
            JavaObject asked(request);
            asked.Set("group", group);
            return asked;
        });
    JavaHost::Define(request)
        .Method("canAsk", [] { return canAsk; })
        .Method("ask", [names, isDenied](JavaInstance& self, int requestCode) {
            const auto group = self.fields["group"].As<std::vector<std::string>>();
            // Done whatever the answer will be; from here on has depends on denied alone.
            for (const std::string& permission : group) notAsked.erase(permission);
            // An empty group has nothing denied and is granted, so group[0] exists further down.
            if (std::none_of(group.begin(), group.end(), isDenied)) {
                HostMessages::Post((*names)["setGameObjectName"], (*names)["setGrantFuncName"], std::to_string(requestCode));
                return;
            }
            Json list = Json::List(), results = Json::List();
            // Results keep the order of the group: with the first denied and the second not, they
            // are -1 and 0.
            for (const std::string& permission : group) {
                list.Add(permission);
                results.Add(isDenied(permission) ? -1 : 0);
            }
            const Json answer = Json::Object(
                {{"requestCode", requestCode}, {"permissionName", group[0]}, {"permissions", list}, {"grantResults", results}});
            HostMessages::Post((*names)["setGameObjectName"], (*names)["setDenyFuncName"], answer.Write());
        });
}

}
