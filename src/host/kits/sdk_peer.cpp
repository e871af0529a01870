/*
 * Plays the kit's Java classes for the game: scripts call the registered methods, and results come
 * back as messages to one scene object. The instance holds properties and the login, while the
 * receiver's name is static, so that other parts of the kit can send through Answer and Post
 * without an instance. The registered methods share ownership of the instance they use. A script
 * has to name its receiver with "setCallbackModule" before it calls anything whose answer it
 * wants.
 */
#include "host/kits/sdk_peer.h"

#include "host/codecs/qr_code.h"
#include "host/device/camera_feed.h"
#include "host/device/host_paths.h"
#include "host/device/screen_info.h"
#include "host/device/system_info.h"
#include "host/device/whole_file.h"
#include "host/kits/host_messages.h"
#include "host/kits/java.h"
#include "host/kits/phone_album.h"

namespace host
{

namespace
{

/// A code in a picture file, if there is one.
std::optional<std::string> ReadCode(const std::string& picturePath)
{
    const std::optional<std::string> file = ReadWholeFile(picturePath);
    Texture2D picture;
    // A missing file, one that is no picture and a picture without a code all give the same empty
    // result.
    if (!file || !picture.LoadImage(std::as_bytes(std::span(*file)))) return std::nullopt;
    return QrCode::Read(picture.GetPixels32(), picture.width(), picture.height());
}

/// What the kit's scanner looks at, as its property says: a file, the player's album, or else the camera.
std::optional<std::string> Scan(const std::string& what)
{
    // "hubsdk:recognize" takes the first picture of the album, "hubsdk:/a/b.png" reads that file,
    // and anything else, an empty property included, looks through the camera.
    constexpr std::string_view Prefix = "hubsdk:", Album = "recognize";
    if (what.starts_with(Prefix)) {
        const std::string path = what.substr(Prefix.size());
        if (path != Album) return ReadCode(path);
        const std::vector<std::string> pictures = PhoneAlbum::Paths("image");
        return pictures.empty() ? std::nullopt : ReadCode(pictures[0]);
    }
    constexpr int Size = 600;
    return QrCode::Read(CameraFeed::Snap(Size, Size), Size, Size);
}

/// Returns where the picture lies.
std::string DrawCode(const std::string& text, int width, int height, const std::string& name)
{
    constexpr int Margin = 2;
    // The name comes from a script and is joined to the data folder, so one that leads elsewhere
    // is refused before anything is drawn. The caller turns the exception into a failed answer.
    if (!HostPaths::StaysBelow(name)) throw std::invalid_argument("the name leads out of the folder: " + name);
    const std::string path = HostPaths::persistentDataPath() + '/' + name;
    PhoneAlbum::WritePng(path, QrCode::Draw(text, width, height, Margin), width, height);
    return path;
}

}

std::shared_ptr<SdkPeer> SdkPeer::Define()
{
    // The peer must be owned by a shared_ptr before the Define methods run, as they call
    // shared_from_this.
    const auto peer = std::make_shared<SdkPeer>();
    peer->texts["UDID"] = SystemInfo::current().uniqueId;
    JavaHost::Define(ClassName).AcceptAll();
    // The name is shared by all instances, so a new peer must not send to the object that the
    // earlier one was given.
    receiver.clear();
    peer->DefineProperties();
    peer->DefineAccount();
    peer->DefineCodes();
    DefinePanels();
    DefineOrders();
    return peer;
}

void SdkPeer::Answer(const char* callbackType, int code, Json data)
{
    Post("OnSdkMsgCallback", Json::Object({{"callbackType", callbackType}, {"code", code}, {"data", std::move(data)}}));
}

void SdkPeer::Post(const char* method, const Json& message)
{
    // Without a receiver the message is dropped, not kept for later.
    if (!receiver.empty()) HostMessages::Post(receiver, method, message.Write());
}

void SdkPeer::DefineProperties()
{
    const auto self = shared_from_this();
    JavaHost::Define(ClassName)
        .Method("setCallbackModule", [](const std::string& module) { receiver = module; })
        .Method("setPropStr", [self](const std::string& prop, const std::string& value) { self->texts[prop] = value; })
        .Method("setPropInt", [self](const std::string& prop, int value) { self->numbers[prop] = value; })
        .Method("getPropStr",
                [self](const std::string& prop) {
                    // Looks up without adding an entry. A missing text is answered with a fixed
                    // sentence, not with an empty string, while a missing number gives the
                    // caller's own default.
                    const auto found = self->texts.find(prop);
                    return found == self->texts.end() ? std::string("getPropStr is Empty") : found->second;
                })
        .Method("getPropInt", [self](const std::string& prop, int otherwise) {
            const auto found = self->numbers.find(prop);
            return found == self->numbers.end() ? otherwise : found->second;
        });
}

void SdkPeer::DefineAccount()
{
    const auto self = shared_from_this();
    // Belongs to the other class, but its answer goes to the same receiver.
    JavaHost::Define(PluginClass).AcceptAll().Method("init", [] { Answer("OnFinishInit"); });
    JavaHost::Define(ClassName)
        .Method("getChannel", [self] { return self->channel; })
        .Method("getAppChannel", [self] { return self->appChannel; })
        .Method("getPlatform", [self] { return self->platform; })
        .Method("getUdid", [self] { return self->texts["UDID"]; })
        .Method("getSDKVersion", [](const std::string&) { return "1.0.0"; })
        .Method("getAuthType", [self] { return self->hasLogin ? 1 : 0; })
        .Method("getAuthTypeName", [self] { return self->hasLogin ? "native" : "unlogin"; })
        .Method("hasLogin", [self] { return self->hasLogin; })
        .Method("krLogin",
                [self] {
                    // The property and the flag are set before the answer, so that a script which
                    // hears of the login can read both.
                    self->texts["KRAUTH_JSON"] = Json::Object({{"sdkuid", "headless"}}).Write();
                    self->hasLogin = true;
                    Answer("OnLoginDone");
                })
        .Method("krLogout", [self] {
            constexpr int NotLoggedIn = 2;
            // The first logout after a login answers 0 and clears the flag; another one right
            // after it answers 2.
            Answer("onLogoutDone", std::exchange(self->hasLogin, false) ? 0 : NotLoggedIn);
        });
}

void SdkPeer::DefineCodes()
{
    const auto self = shared_from_this();
    constexpr int Failed = 1;
    JavaHost::Define(ClassName)
        .Method("krCreateQRCode",
                [](const std::string& text, int width, int height, const std::string& name) {
                    // Errors in drawing become an answer with their text in place of the path, so
                    // none of the standard exceptions reaches the calling script.
                    try {
                        Answer("OnCreateQRCodeDone", 0, DrawCode(text, width, height, name));
                    } catch (const std::exception& error) {
                        Answer("OnCreateQRCodeDone", Failed, error.what());
                    }
                })
        .Method("krPresentQRCodeScanner", [self](const std::string&, int) {
            // The property is read at each scan, so scripts choose the source with "setPropStr"
            // beforehand.
            const std::optional<std::string> text = Scan(self->texts["HUBSDK_QRCODE_FILE"]);
            Answer("OnCodeScannerFinish", text ? 0 : Failed, text.value_or(""));
        });
}

void SdkPeer::DefinePanels()
{
    JavaHost::Define(PluginClass).Method("GetIsNotch", [] { return ScreenInfo::notch > 0; }).Method("GetNotchSize", [] {
        return Mathx::ToInt(ScreenInfo::notch);
    });
    // No view is shown; the answer comes at once and says that there is nothing to agree to.
    constexpr int AgreementNotNeeded = 3;
    JavaHost::Define(ClassName)
        .Method("krShare", [](const std::string&) { Answer("OnShare", 0, true); })
        .Method("krIsDarenUpdated", [] { Answer("OnIsDarenUpdated", 0, false); })
        .Method("krShowCompactView", [](bool) { Answer("OnProtocolFinish", AgreementNotNeeded); })
        .Method("krOpenExitView", [] { Answer("OnExitView"); });
}

void SdkPeer::DefineOrders()
{
    // The message itself has code 0, and the refusal is in "orderStatus" and "orderErrReason".
    // Scripts must look at these and not at the outer code.
    const auto refuse = [](const std::string& id, const std::string& product, const std::string& extra) {
        constexpr int CheckFailed = 3;
        Answer("OnOrderCheck", 0,
               Json::Object({{"orderId", id},
                             {"sdkOrderId", ""},
                             {"pid", product},
                             {"productCurrentPrice", -1.0},
                             {"productCount", 1},
                             {"orderDesc", ""},
                             {"orderStatus", CheckFailed},
                             {"orderErrReason", "this device has no shop"},
                             {"orderEtc", extra}}));
    };
    // The same name is registered in two forms, one with a JSON text and one with three arguments.
    // The second gets the product before the order's id, so the two change places on the way to
    // the common refusal.
    JavaHost::Define(ClassName)
        .Method("krCheckOrder",
                [refuse](const std::string& text) {
                    const Json order = Json::Parse(text);
                    refuse(order.Text("orderId"), order.Text("pid"), order.Text("orderEtc"));
                })
        .Method("krCheckOrder", [refuse](const std::string& product, const std::string& id, const std::string& extra) {
            refuse(id, product, extra);
        });
}

}
