#pragma once

#include "host/maths/values.h"
#include "host/object/callback.h"
#include "host/scene/component.h"

#include <string>
#include <string_view>
#include <vector>

namespace host
{

/// The system's browser, over the picture of the game. Its pages stay blank here; what they would do is up to a test.
class WebView : public Component
{
public:
    void AddScheme(std::string_view scheme);  // addresses that begin with it are messages, no pages
    void Load(std::string_view address) { address_ = address; }
    const std::string& address() const { return address_; }

    std::string userAgent = "Mozilla/5.0 (Linux; Android 13) AppleWebKit/537.36 Mobile Safari/537.36";
    Rect frame;  // pixels

    struct Toolbar {
        bool isShown = false, isAnimated = false, isAtTop = false, movesPage = false;
        std::string doneButton = "Done";
    } toolbar;

    enum class Edge : uint8_t { None, Top, Left, Bottom, Right };
    struct Motion {
        bool fades = false;
        Edge slidesFrom = Edge::None;
        float seconds = 0;
    };
    void Show(const Motion& how) { isShown_ = true, motion_ = how; }
    void Hide(const Motion& how) { isShown_ = false, motion_ = how; }
    bool isShown() const { return isShown_; }
    const Motion& motion() const { return motion_; }  // the latest

    struct Message {
        std::string address, path;  // the path without the scheme and what follows "?"
    };
    Callback<void(Ref<WebView>, const Message&)> messageReceived;
    Callback<bool(Ref<WebView>)> shouldClose;  // before it ends; without one it may

    // The page's side.
    void Follow(std::string_view link);
    void Close();

    static void Describe(TypeBuilder<WebView>& t);

private:
    std::string address_;
    std::vector<std::string> schemes;
    bool isShown_ = false;
    Motion motion_;
};

}
