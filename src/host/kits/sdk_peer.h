#pragma once

#include "host/object/json.h"

#include <map>
#include <memory>
#include <string>

namespace host
{

/// The platform kit without its media: it stores properties, lets every login succeed, draws and reads QR codes, and sends its
/// answers to the scene object that "setCallbackModule" has named. Payments fail, as there is no shop.
class SdkPeer : public std::enable_shared_from_this<SdkPeer>
{
public:
    static constexpr char ClassName[] = "com.kerrow.krhubsdk.base.RerE3d";
    static constexpr char PluginClass[] = "com.kerrow.krhubsdk.plugin.AndroidPlugin";  // its other half

    static std::shared_ptr<SdkPeer> Define();  // takes the place of the one before

    // For all parts of the kit: these send a message to that object.
    static void Answer(const char* callbackType, int code = 0, Json data = "");
    static void Post(const char* method, const Json& message);

    std::map<std::string, std::string> texts;  // the properties
    std::map<std::string, int> numbers;
    std::string channel = "kerrow", appChannel = "official", platform = "ad";
    bool hasLogin = false;

private:
    void DefineProperties();
    void DefineAccount();
    void DefineCodes();
    static void DefinePanels();
    static void DefineOrders();

    static inline std::string receiver;
};

}
