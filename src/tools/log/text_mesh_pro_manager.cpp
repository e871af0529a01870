/*
 * Gathers the distinct texts shown in a fixed set of fonts and uploads them in batches. While
 * collecting is on, MeshText::textShown calls the recorder, which cleans a text, joins it to its
 * font's name and queues the line unless this run has already had it. The queue goes out when it
 * is full, when it has waited too long, or on Destroy.
 */
#include "tools/log/text_mesh_pro_manager.h"

#include "core/guarded.h"
#include "core/text.h"
#include "host/object/describe.h"
#include "host/object/utf16.h"
#include "host/scene/time.h"
#include "host/ui/text/mesh_text.h"

namespace Draxen::Manager
{

namespace
{

constexpr std::string_view checkFontSet[] = {"chapter_words_stliti_sdf", "map_words_stliti_sdf", "npc_name_words_01",
                                             "npc_name_words_02",        "title_words",          "title_words_add",
                                             "title_words_temp"};

bool IsDigit(char16_t c)
{
    // Each entry begins a run of ten digits, so u'0' covers u'0' to u'9'.
    static constexpr char16_t zeros[] = {u'0',   0x660,  0x6F0,  0x7C0,  0x966,  0x9E6,  0xA66,  0xAE6,  0xB66,  0xBE6,
                                         0xC66,  0xCE6,  0xD66,  0xDE6,  0xE50,  0xED0,  0xF20,  0x1040, 0x1090, 0x17E0,
                                         0x1810, 0x1946, 0x19D0, 0x1A80, 0x1A90, 0x1B50, 0x1BB0, 0x1C40, 0x1C50, 0xA620,
                                         0xA8D0, 0xA900, 0xA9D0, 0xA9F0, 0xAA50, 0xABF0, 0xFF10};  // of every script
    return std::ranges::any_of(zeros, [c](char16_t zero) { return c >= zero && c < zero + 10; });
}

bool IsSpace(char16_t c)
{
    constexpr std::u16string_view spaces = u" \t\n\v\f\r\x85\u00A0\u1680\u2028\u2029\u202F\u205F\u3000";
    return spaces.find(c) != spaces.npos || (c >= 0x2000 && c <= 0x200A);
}

/// Without digits, white space, semicolons and tags.
std::string Cleaned(std::string_view text)
{
    std::u16string units = ToUtf16(text);
    // With no semicolon left in the text, the one before the font's name is the line's only
    // separator: "Lv. 12;" becomes "Lv.".
    std::erase_if(units, [](char16_t c) { return IsDigit(c) || IsSpace(c) || c == u';'; });
    for (size_t open = units.find(u'<'); open != units.npos; open = units.find(u'<', open)) {
        const size_t close = units.find(u'>', open);
        // A '<' that is never closed stays in the text; without this exit the loop would find the
        // same one forever.
        if (close == units.npos) break;
        units.erase(open, close - open + 1);
    }
    return ToUtf8(units);
}

}

void TextMeshProManager::Destroy()
{
    SetEnableCollect(false);
    UploadCollectFile();
}

void TextMeshProManager::SetEnableCollect(bool v)
{
    enableCollect = v;
    // Removing first keeps a second call with true from subscribing twice.
    MeshText::textShown.Remove(this);
    if (v) MeshText::textShown.Add(this, &TextMeshProManager::RecordTextMeshProWord);
}

void TextMeshProManager::RecordTextMeshProWord(std::string_view str, std::string_view fontName)
{
    if (!enableCollect || str.empty()) return;
    if (std::ranges::find(checkFontSet, fontName) == std::end(checkFontSet)) return;
    const std::string text = Cleaned(str);
    std::string line = Format("{0};{1}\n", text, fontName);
    if (text.empty() || collected.contains(line)) return;
    // The full batch leaves before the new line enters, so a 101st line starts the next file.
    if (waiting.size() >= linesInAFile) UploadCollectFile();
    // The set takes its copy before the line is moved away. Uploads don't empty it, so a line is
    // queued once per run.
    collected.insert(line);
    waiting.push_back(std::move(line));
}

void TextMeshProManager::CommonUpdate()
{
    if (enableCollect) CheckForceUpload();
}

void TextMeshProManager::CheckForceUpload()
{
    // While nothing waits, each check moves the start forward, so an idle time doesn't count as
    // waiting.
    if (waiting.empty())
        waitingSince = Time::time;
    else if (Time::time - waitingSince > forceUploadTime)
        UploadCollectFile();
}

// The queue is emptied while the argument of Upload is built, so a failed batch isn't sent again.
void TextMeshProManager::UploadCollectFile()
{
    if (waiting.empty()) return;
    waitingSince = Time::time;
    // Without a folder for them the lines are lost, but not the text that is being shown.
    Guarded("TextMeshProManager.UploadCollectFile ", [&] { folder.Upload(Join(std::exchange(waiting, {}), "")); });
}

void TextMeshProManager::Describe(TypeBuilder<TextMeshProManager>& t)
{
    t.Name("Draxen.Manager.TextMeshProManager").Base<DZ::Core::BaseManager>();
    t.Method("SetEnableCollect", &TextMeshProManager::SetEnableCollect);
}

static const Registered<TextMeshProManager> registered;

}
