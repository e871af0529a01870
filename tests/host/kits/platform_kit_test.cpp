/*
 * Plays the game's side of the platform kit: it calls Java-style SDK and permission objects by
 * name and collects the JSON that they send back to a component on a game object. Answers arrive
 * when frames run, not inside the call, so the tests call first, then run the frame loop for a
 * while and look at what the receiver took. The fixture installs a frame-driven clock and the
 * receiver, and undoes the global state afterwards. Files, album, camera and downloads are stood
 * in for by folders, a texture and a scripted transport.
 */
#include "host/codecs/crypto.h"
#include "host/codecs/qr_code.h"
#include "host/device/camera_feed.h"
#include "host/device/system_info.h"
#include "host/device/whole_file.h"
#include "host/kits/java.h"
#include "host/kits/permission_peer.h"
#include "host/kits/phone_album.h"
#include "host/kits/sdk_peer.h"
#include "host/net/scripted_transport.h"
#include "host/object/describe.h"
#include "host/object/json.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "support/run_folder.h"

using namespace host;

namespace
{

/// Keeps the answers of the kit.
struct KitReceiver : Component {
    std::vector<Json> answers;
    void Take(const std::string& text) { answers.push_back(Json::Parse(text)); }
    static void Describe(TypeBuilder<KitReceiver>& t)
    {
        t.Name("Test.KitReceiver").Base<Component>();
        // The four callback names end in the same Take, so a test sees the payload but not which
        // callback brought it.
        t.Method("OnSdkMsgCallback", &KitReceiver::Take);
        t.Method("OnExtendFuncCallback", &KitReceiver::Take);
        t.Method("OnGrant", &KitReceiver::Take);
        t.Method("OnDeny", &KitReceiver::Take);
    }
};
const Registered<KitReceiver> registered;

struct PlatformKit : testing::Test {
    PlatformKit()
    {
        // The clock comes first, so that waiting is counted in frames. The module name given to
        // the SDK below must equal the object's name, since answers are addressed by it.
        TimeSource::UseFrames(Clock::UnixEpoch);
        object = GameObject::Create("Kit");
        receiver = object->AddComponent<KitReceiver>();
        sdk = JavaClass(SdkPeer::ClassName).CallStatic<JavaObject>("getInst");
        sdk.CallStatic("setCallbackModule", "Kit");
    }
    ~PlatformKit() override
    {
        // Transport, Java host and clock are shared by the whole process, so they are put back
        // here, or the next test would start with this one's.
        DestroyNow(object.Get());
        HttpTransport::Use(nullptr);
        JavaHost::Reset();
        TimeSource::UseMachine();
    }
    std::vector<Json> AnswersAfter(float seconds)
    {
        FrameLoop::RunFor(seconds);
        // Swapping in an empty list means that a call returns just the answers since the previous
        // call. Answers from before the wait are included.
        return std::exchange(receiver->answers, {});
    }
    // Joins the answers in order of arrival, so that one comparison checks their number and order
    // as well as their content.
    std::string TextsAfterAFrame()
    {
        std::string texts;
        for (const Json& answer : AnswersAfter(0.02f)) texts += answer.Write();
        return texts;
    }

    const RunFolder run;
    Ref<GameObject> object;
    Ref<KitReceiver> receiver;
    JavaObject sdk;
};

}

TEST_F(PlatformKit, TellsWhoLogsInAndOut)
{
    EXPECT_EQ(sdk.Call<std::string>("getPropStr", "UDID"), SystemInfo::current().uniqueId);
    EXPECT_EQ(sdk.Call<std::string>("getPropStr", "KRAUTH_JSON"), "getPropStr is Empty");
    JavaClass(SdkPeer::PluginClass).CallStatic("init");
    sdk.Call("krLogin");
    EXPECT_TRUE(receiver->answers.empty());
    EXPECT_EQ(TextsAfterAFrame(),
              R"({"callbackType":"OnFinishInit","code":0,"data":""}{"callbackType":"OnLoginDone","code":0,"data":""})");
    EXPECT_EQ(sdk.Call<std::string>("getPropStr", "KRAUTH_JSON"), R"({"sdkuid":"headless"})");

    sdk.Call("krLogout");
    // The second logout finds nobody logged in. It still gets an answer, with code 2 instead of 0.
    sdk.Call("krLogout");
    EXPECT_FALSE(sdk.Call<bool>("hasLogin"));
    EXPECT_EQ(TextsAfterAFrame(),
              R"({"callbackType":"onLogoutDone","code":0,"data":""}{"callbackType":"onLogoutDone","code":2,"data":""})");
}

TEST_F(PlatformKit, ThePlayerAnswersForPermissions)
{
    const JavaObject permissions("com.draxen.qz31.userPermission.UserPermission");
    permissions.Call("setGameObjectName", "Kit");
    permissions.Call("setGrantFuncName", "OnGrant");
    permissions.Call("setDenyFuncName", "OnDeny");
    PermissionPeer::denied = {"camera"};
    EXPECT_TRUE(permissions.Call<bool>("has", "audio"));
    EXPECT_FALSE(permissions.Call<bool>("has", "camera"));
    // With 1 as first argument the answer is the bare request code; with 4, below, it is an object
    // whose grantResults run parallel to permissions: 0 for audio, which is granted, and -1 for
    // camera, which is denied.
    permissions.Call<JavaObject>("request", 1, std::vector<std::string>{"audio"}).Call("ask", 105);
    EXPECT_EQ(TextsAfterAFrame(), "105");
    permissions.Call<JavaObject>("request", 4, std::vector<std::string>{"audio", "camera"}).Call("ask", 102);
    EXPECT_EQ(TextsAfterAFrame(),
              R"({"requestCode":102,"permissionName":"audio","permissions":["audio","camera"],"grantResults":[0,-1]})");
    // The list is static and would deny the camera to later tests too.
    PermissionPeer::denied.clear();
}

TEST_F(PlatformKit, ScansTheCodesThatItDraws)
{
    sdk.Call("krCreateQRCode", "hello", 200, 200, "qrcode.png");
    sdk.Call("krCreateQRCode", "", 200, 200, "qrcode.png");
    sdk.Call("krCreateQRCode", "hello", 200, 200, "../qrcode.png");
    const std::vector<Json> drawn = AnswersAfter(0.04f);
    ASSERT_EQ(drawn.size(), 3u);
    const std::string path = drawn[0].Text("data");
    EXPECT_EQ(drawn[0].Text("callbackType"), "OnCreateQRCodeDone");
    EXPECT_EQ(path, HostPaths::persistentDataPath() + "/qrcode.png");
    // Packs three codes into one number: 0 for the first, 1 for the empty text and 1 for the path
    // that leaves the folder give 0 + 10 + 100 = 110.
    EXPECT_EQ(drawn[0].Int("code") + 10 * drawn[1].Int("code") + 100 * drawn[2].Int("code"), 110);

    // Puts the code before the text, so "0hello" is a success that read hello, and "1" is a
    // failure without text. The property chooses the source: a file path, the album for
    // "recognize", or the camera when it is empty.
    const auto scan = [&](const std::string& what) {
        sdk.Call("setPropStr", "HUBSDK_QRCODE_FILE", what);
        sdk.Call("krPresentQRCodeScanner", "", 0);
        const Json answer = AnswersAfter(0.04f).at(0);
        return std::to_string(answer.Int("code")) + answer.Text("data");
    };
    EXPECT_EQ(scan("hubsdk:" + path), "0hello");
    EXPECT_EQ(scan("hubsdk:recognize"), "1");  // an empty album
    PhoneAlbum::Save(path);
    EXPECT_EQ(scan("hubsdk:recognize"), "0hello");
    EXPECT_EQ(scan(""), "1");

    // The scan with an empty property failed above because the camera had nothing to show; with
    // the poster as its view the same call succeeds.
    const Ref<Texture2D> poster = New<Texture2D>(100, 100);
    poster->SetPixels32(QrCode::Draw("seen", 100, 100, 2));
    CameraFeed::view = poster;
    EXPECT_EQ(scan(""), "0seen");
    DestroyNow(poster.Get(), true);
}

TEST_F(PlatformKit, PicksFromTheAlbumWhatWasSavedThere)
{
    const std::string picture = HostPaths::temporaryCachePath() + "/shot.png", video = HostPaths::persistentDataPath() + "/v.mp4";
    ReplaceFile(picture, "png");
    ReplaceFile(video, "mp4");
    const auto ask = [&](const std::string& command) {
        sdk.Call("krExtendFunc", command);
        // The at() throws if no answer came in time, so a silent command fails the test instead of
        // reading past the end.
        return AnswersAfter(0.2f).at(0);
    };
    EXPECT_EQ(ask(R"({"methodId":"openAlbum","type":"image","maxNum":9})").Int("result"), 0);
    EXPECT_EQ(ask(R"({"methodId":"saveAlbum","type":"image","path":")" + picture + "\"}").Text("path"), picture);
    const Json savedVideo = ask(R"({"methodId":"saveAlbum","type":"video","path":")" + video + "\"}");
    EXPECT_EQ(savedVideo.Int("result"), 1);
    EXPECT_EQ(savedVideo.Find("path"), nullptr);  // or the game would delete it
    EXPECT_EQ(ask(R"({"methodId":"saveAlbum","type":"image","path":"/none.png"})").Int("result"), 2);

    // An empty type matches pictures and videos alike: the shot and the video make 2. With type
    // image, below, one is left.
    EXPECT_EQ(ask(R"({"methodId":"openAlbum","type":"","maxNum":9})").Int("allNum"), 2);
    const Json picked = ask(R"({"methodId":"openAlbum","type":"image","maxNum":9})");
    ASSERT_EQ(picked["data"].size(), 1u);
    const std::string kept(picked["data"][0]["path"].AsText());
    EXPECT_EQ(ReadWholeFile(kept), "png");
    // A path that the album handed out can be saved again, even under another type.
    EXPECT_EQ(ask(R"({"methodId":"saveAlbum","type":"video","path":")" + kept + "\"}").Int("result"), 1) << "once more";
    EXPECT_EQ(ask(R"({"methodId":"openCamera","type":"image"})")["data"].size(), 1u);
    EXPECT_EQ(ask(R"({"methodId":"openCamera","type":"video"})").Int("result"), 0);
}

TEST_F(PlatformKit, HandsOverAPictureFromTheGallery)
{
    // The return value tells at once whether picking is allowed, while the path comes with the
    // next frame, also on refusal. The callback writes to a local by reference, so the frame has
    // to run before the lambda returns.
    const auto pick = [](bool isAllowed) {
        std::string picked = "nothing yet";
        EXPECT_EQ(PhoneAlbum::PickPicture([&](const std::string& path) { picked = path; }), isAllowed);
        EXPECT_EQ(picked, "nothing yet");
        FrameLoop::Step(0.02f);
        return picked;
    };
    // An empty gallery gives an empty path just as a refusal does; the returned bool is what tells
    // them apart.
    EXPECT_EQ(pick(true), "");

    PhoneAlbum::WritePng(PhoneAlbum::Folder() + "/wide.png", std::vector<Color32>(64 * 32, {255, 0, 0, 255}), 64, 32);
    const Ref<Texture2D> loaded = PhoneAlbum::LoadPicture(pick(true), 16);
    ASSERT_TRUE(loaded);
    EXPECT_EQ(loaded->width(), 16);
    EXPECT_EQ(loaded->height(), 8);
    // 64 by 32 is shrunk by 4 to fit 16, which makes 16 by 8, so (15, 7) is the corner farthest
    // from (0, 0). It has to be red as well.
    EXPECT_EQ(loaded->Pixels()->Get(15, 7), (Color{1, 0, 0}));
    EXPECT_FALSE(loaded->isReadable());
    DestroyNow(loaded.Get());
    EXPECT_FALSE(PhoneAlbum::LoadPicture("/none.png", 16));

    PermissionPeer::denied = {"android.permission.READ_MEDIA_IMAGES"};
    EXPECT_EQ(pick(false), "");
    PermissionPeer::denied.clear();
}

TEST_F(PlatformKit, DownloadsBatchesAndTellsHowTheyWent)
{
    const auto server = std::make_shared<ScriptedTransport>();
    HttpTransport::Use(server);
    ReplaceFile(run.path + "/data", "0123456789");
    server->Serve("http://a/", run.path);

    // The range 3 to 6 leaves out its end: of "0123456789" it takes "345", and the hash is that of
    // the part, not of the whole file.
    const std::string md5 = Crypto::ToHex(Md5::Of("345"));
    const auto file = [](const char* url, const char* path, int first, int last, const std::string& hash) {
        return Json::Object({{"targeturl", url}, {"filepath", path}, {"first", first}, {"last", last}, {"hash", hash}});
    };
    const auto download = [&](const char* id, Json files) {
        const Json call = Json::Object({{"methodId", "download"},
                                        {"downloadid", id},
                                        {"rootpath", HostPaths::persistentDataPath()},
                                        {"downfile", std::move(files)}});
        sdk.CallStatic("extendFuncDL", call.Write());
    };
    std::string told;
    // Turns answers into short words: progress is "+" and the bytes, anything else a space, batch,
    // name, path and code. " 1b3" is thus file b of batch 1 ending with code 3. Each call starts
    // with an empty text.
    const auto listen = [&] {
        told.clear();
        for (const Json& answer : AnswersAfter(0.4f)) {
            const Json data = Json::Parse(answer.Text("data"));
            if (answer.Text("callbackType") == "DL_OnProgress")
                told += "+" + std::to_string(data.Int("bytes"));
            else
                told += " " + data.Text("downloadid") + data.Text("filename") + data.Text("filepath") +
                        std::to_string(data.Int("code"));
        }
        return told;
    };

    // One file for each outcome: a part with the right hash gives 0, a whole file with the hash of
    // the part gives 3, a missing one gives 1, and a path out of the root gives 14.
    download("1", Json::List({file("http://a/data", "patch/a", 3, 6, md5), file("http://a/data", "b", 0, 10, md5),
                              file("http://a/none", "c", 0, 10, ""), file("http://a/data", "../d", 0, 10, "")}));
    // Neither first nor last is given and the size is 0, yet the whole file arrives, and the hash
    // text doesn't make it fail.
    download("2",
             Json::List({Json::Object({{"targeturl", "http://a/data"}, {"filepath", "e"}, {"size", 0}, {"hash", "NotMD5"}})}));
    const std::string heard = listen();
    // The 22 characters are the start message and the "+" of a progress message right behind it.
    // The other results are searched for one by one, so their order is left open.
    EXPECT_EQ(heard.substr(heard.find(" 1")).substr(0, 22), " 1__DOWNLOAD_START__0+") << heard;
    for (const char* result : {" 1patch/a0", " 1b3", " 1c1", " 1../d14", " 1__DOWNLOAD_END__0", " 2__DOWNLOAD_START__0", " 2e0"})
        EXPECT_NE(heard.find(result), std::string::npos) << result << " in " << heard;
    EXPECT_EQ(ReadWholeFile(HostPaths::persistentDataPath() + "/patch/a"), "345");
    EXPECT_EQ(ReadWholeFile(HostPaths::persistentDataPath() + "/e"), "0123456789");
    // What fails its hash must not stay on disk, or it could be taken for a finished file.
    EXPECT_FALSE(std::filesystem::exists(HostPaths::persistentDataPath() + "/b"));

    constexpr int Count = 10'000, Delay = 5;  // frames: a tenth of a second
    server->Set("http://a/small", {.body = "x", .frames = Delay});
    std::vector<Json> small;
    // The number after the question mark makes each address different, though the server answers
    // them all by the one entry without it.
    for (int i = 0; i < Count; ++i)
        small.push_back(file(("http://a/small?" + std::to_string(i)).c_str(), ("s/" + std::to_string(i)).c_str(), 0, 1, ""));
    download("many", Json::List(std::move(small)));
    const double start = Time::realtimeSinceStartup();
    int stored = 0;
    // One after another, 10,000 files of 5 frames would take 50,000 frames. The limit of 120
    // seconds ends the loop if the final message never comes, and the count below then shows how
    // many were stored.
    for (bool isOver = false; !isOver && Time::realtimeSinceStartup() - start < 120;) {
        for (const Json& answer : AnswersAfter(0.02f)) {
            const Json data = Json::Parse(answer.Text("data"));
            // Start and end messages carry code 0 too, so the type is checked to count files
            // alone.
            stored += data.Text("type") == "task" && data.Int("code") == 0;
            isOver |= data.Text("filename") == "__DOWNLOAD_END__";
        }
    }
    EXPECT_EQ(stored, Count);

    // These requests never finish, so whatever is admitted stays open. Two files of 200 MiB are
    // requested; the third and the small file of batch 4 have to wait, hence 2 new requests and
    // not 4.
    server->Set("http://a/slow", {.stalls = true});
    constexpr int Large = 200 << 20;
    const size_t requests = server->requests().size();
    download("3", Json::List({file("http://a/slow", "f", 0, Large, ""), file("http://a/slow", "g", 0, Large, ""),
                              file("http://a/slow", "h", 0, Large, "")}));
    download("4", Json::List({file("http://a/data", "i", 0, 5, "")}));
    listen();
    EXPECT_EQ(server->requests().size() - requests, 2) << "they are held in memory";
    // Clearing the queue drops batch 4, which has sent no request, and the cancel then ends batch
    // 3. The expected text has code 12 for its three files, even for the one still waiting, and no
    // word of batch 4.
    sdk.CallStatic("extendFuncDL", R"({"methodId":"downloadqueueclear"})");
    sdk.CallStatic("extendFuncDL", R"({"methodId":"downloadcancel"})");
    EXPECT_EQ(listen(), " 3f12 3g12 3h12 3__DOWNLOAD_END__0");
}
