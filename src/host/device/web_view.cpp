/*
 * Sorts the links a page follows: those with a registered scheme become messages to the game, the
 * others become the new address.
 */
#include "host/device/web_view.h"

#include "host/net/url.h"
#include "host/object/describe.h"

namespace host
{

void WebView::AddScheme(std::string_view scheme)
{
    if (std::find(schemes.begin(), schemes.end(), scheme) == schemes.end()) schemes.emplace_back(scheme);
}

void WebView::Follow(std::string_view link)
{
    const Url url(link);
    if (std::find(schemes.begin(), schemes.end(), url.scheme) == schemes.end()) return Load(link);
    // `address()` stays as it was. A host "close" with the path "/" is reported as "close",
    // without the slash.
    messageReceived(this, {std::string(link), url.host + (url.path == "/" ? "" : url.path)});
}

void WebView::Close()
{
    if (!shouldClose || shouldClose(this)) DestroyLater(this);
}

void WebView::Describe(TypeBuilder<WebView>& t)
{
    t.Name("Host.WebView").Base<Component>();
}

static const Registered<WebView> registered;

}
