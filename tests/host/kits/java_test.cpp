/*
 * Checks how calls reach substitute Java classes. A test defines a class on JavaHost or uses one
 * that is already there, then calls it through JavaClass and JavaObject, where the name and the
 * arguments pick the substitute to run. Failures come back as JavaException, and JavaHost keeps a
 * record of the calls that can be read afterwards.
 */
#include "host/kits/java.h"

#include "host/device/screen_info.h"
#include "host/device/whole_file.h"
#include "support/run_folder.h"

using namespace host;

namespace
{

// Definitions and the call record belong to JavaHost and not to a test, so they are reset after
// each one; the index into calls() below needs a fresh record.
struct Java : testing::Test {
    ~Java() override { JavaHost::Reset(); }
};

}

TEST_F(Java, CallsGoToTheSubstituteThatFits)
{
    // A leading JavaInstance& receives the object; name has none, and it is called on the class as
    // well. The two level entries differ in their arguments only.
    JavaHost::Define("com.example.Lamp")
        .Constructor([](JavaInstance& self, int level) { self.fields["level"] = Value::Of(level); })
        .Method("level", [](JavaInstance& self) { return self.fields["level"].As<int>(); })
        .Method("level", [](JavaInstance& self, int by) { return self.fields["level"].As<int>() + by; })
        .Method("name", [](const std::string& prefix) { return prefix + "lamp"; })
        .Method("nothing", [] { return Value(); })
        .Method("fail", [] { throw std::runtime_error("broken"); })
        .StaticField("MAX", 9);

    JavaObject lamp("com.example.Lamp", 3);
    EXPECT_EQ(lamp.Call<int>("level"), 3);
    EXPECT_EQ(lamp.Call<int>("level", 2), 5);
    EXPECT_EQ(lamp.Call<std::string>("name", "a "), "a lamp");
    EXPECT_EQ(lamp.Call<std::string>("name", nullptr), "lamp");
    EXPECT_EQ(lamp.Call<std::string>("nothing"), "");
    EXPECT_EQ(lamp.GetStatic<int>("MAX"), 9);
    EXPECT_EQ(JavaClass("com.example.Lamp").CallStatic<std::string>("name", "a "), "a lamp");
    EXPECT_EQ(JavaHost::Count("com.example.Lamp", "name"), 3);
    // Construction is recorded too: 0 is the constructor, 1 and 2 are level, 3 is the first name.
    EXPECT_EQ(JavaHost::calls()[3].args[0].As<std::string>(), "a ");

    EXPECT_THROW(lamp.Call("fail"), JavaException);
    EXPECT_THROW(lamp.Call("level", "two"), JavaException);
    EXPECT_THROW(lamp.Call("missing"), JavaException);
    EXPECT_THROW(JavaObject("com.example.Lamp"), JavaException);
    EXPECT_THROW(JavaClass("com.example.Missing"), JavaException);
    lamp.Dispose();
    EXPECT_THROW(lamp.Call("level"), JavaException);
}

TEST_F(Java, AcceptsAllAndCallsBack)
{
    JavaHost::Define("com.example.Kit").AcceptAll().Method("listen", [](const JavaObject& listener) {
        // The length is passed because the first byte is zero; a plain literal would arrive as an
        // empty string.
        listener.Call("onFrame", std::string("\0\1", 2));
    });
    const JavaObject kit = JavaClass("com.example.Kit").CallStatic<JavaObject>("getInstance");
    EXPECT_EQ(kit.Call<int>("any", 1.5f, true), 0);

    std::string frame;
    kit.Call("listen", JavaProxy("com.example.Listener").On("onFrame", [&](const std::string& bytes) { frame = bytes; }));
    EXPECT_EQ(frame.size(), 2u);
}

TEST_F(Java, TheScreenTellsItsDensityThroughItsWindow)
{
    JavaObject metrics("android.util.DisplayMetrics");
    const JavaObject activity = JavaClass("com.draxen.qz31.Player").GetStatic<JavaObject>("currentActivity");
    // getMetrics fills the object passed to it, so the results are read from metrics afterwards.
    activity.Call<JavaObject>("getWindowManager").Call<JavaObject>("getDefaultDisplay").Call("getMetrics", metrics);
    EXPECT_EQ(metrics.Get<float>("xdpi"), ScreenInfo::dpi);
    EXPECT_EQ(metrics.Get<float>("ydpi"), ScreenInfo::dpi);
}

TEST_F(Java, PackagedFilesStayBelowTheAssets)
{
    const RunFolder folder;
    const JavaClass native("com.draxen.qz31.util.NativeInterface");
    std::filesystem::create_directories(HostPaths::streamingAssetsPath() + "/bin/Data");
    ReplaceFile(HostPaths::streamingAssetsPath() + "/bin/Data/a", "x");
    ReplaceFile(HostPaths::dataPath() + "/secret", "x");

    EXPECT_TRUE(native.CallStatic<bool>("isAssetExists", "bin/Data/a"));
    EXPECT_FALSE(native.CallStatic<bool>("isAssetExists", "bin/Data"));
    // bin/.. is the assets folder itself, so the second .. leaves it.
    EXPECT_FALSE(native.CallStatic<bool>("isAssetExists", "bin/../../secret"));
    const std::string target = HostPaths::persistentDataPath() + "/deep/bin";
    // A folder is copied with what lies in it, and the target's parents are made on the way; 0
    // means success.
    EXPECT_EQ(native.CallStatic<int>("copyFile", "bin", target), 0);
    EXPECT_EQ(ReadWholeFile(target + "/Data/a"), "x");
    EXPECT_NE(native.CallStatic<int>("copyFile", "missing", target), 0);
    EXPECT_NE(native.CallStatic<int>("copyFile", HostPaths::dataPath() + "/secret", target), 0);
}
