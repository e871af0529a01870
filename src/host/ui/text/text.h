#pragma once

#include "host/ui/graphic.h"
#include "host/ui/text/text_generator.h"

#include <string>

namespace host
{

/// Shows a text in its rectangle.
class Text : public Graphic
{
public:
    const std::string& text() const { return text_; }
    virtual void SetText(std::string_view text);

    Ref<Font> font() const { return font_; }
    int fontSize() const { return fontSize_; }
    FontStyle fontStyle() const { return fontStyle_; }
    TextAnchor alignment() const { return alignment_; }
    HorizontalWrap horizontalOverflow() const { return horizontalOverflow_; }
    VerticalWrap verticalOverflow() const { return verticalOverflow_; }
    float lineSpacing() const { return lineSpacing_; }
    bool richText() const { return richText_; }
    bool bestFit() const { return bestFit_; }
    int minSize() const { return minSize_; }
    int maxSize() const { return maxSize_; }
    void SetFont(Font* font);
    void SetFontSize(int size) { Set(fontSize_, size); }
    void SetFontStyle(FontStyle style) { Set(fontStyle_, style); }
    void SetAlignment(TextAnchor anchor) { Set(alignment_, anchor); }
    void SetHorizontalOverflow(HorizontalWrap wrap) { Set(horizontalOverflow_, wrap); }
    void SetVerticalOverflow(VerticalWrap wrap) { Set(verticalOverflow_, wrap); }
    void SetLineSpacing(float spacing) { Set(lineSpacing_, spacing); }
    void SetRichText(bool rich) { Set(richText_, rich); }
    void SetBestFit(bool fit) { Set(bestFit_, fit); }
    void SetMinSize(int size) { Set(minSize_, size); }
    void SetMaxSize(int size) { Set(maxSize_, size); }

    virtual float preferredWidth(), preferredHeight();  // in units
    float pixelsPerUnit() const;
    GenerationSettings SettingsFor(Vector2 extents) const;
    TextGenerator& generator() { return generator_; }
    /// Adds what a generator has made, without its last `omitted` quads.
    static void AddGlyphs(VertexStream& mesh, const TextGenerator& generator, float unitsPerPixel, int omitted = 0);

    Texture* mainTexture() const override;
    SizeHint sizeHint(int axis) override;
    void BuildMesh(VertexStream& mesh) override;

    static void Describe(TypeBuilder<Text>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;
    void UpdateGeometry() override;

    /// What is laid out: the text, unless a class makes another one of it.
    virtual std::u16string_view ShownText() { return units(); }
    std::u16string_view units();  // the text
    /// Generates and adds the glyphs, without the last `omitted` quads.
    void AddGlyphs(VertexStream& mesh, int omitted = 0);
    std::string text_;  // after changing it directly, call `ForgetUnits`
    void ForgetUnits() { areUnitsStale = true; }
    bool isBuilding = false;  // the generator is in use; a new font texture is no reason to begin again

private:
    template <class T>
    void Set(T& property, const T& value)
    {
        if (property == value) return;
        Graphic::Set(property, value);
        MarkLayout();
    }
    static void OnTextureRebuilt(Font& font);
    inline static std::vector<Text*> all;

    Ref<Font> font_;
    int fontSize_ = 14;
    FontStyle fontStyle_ = FontStyle::Normal;
    TextAnchor alignment_ = TextAnchor::UpperLeft;
    HorizontalWrap horizontalOverflow_ = HorizontalWrap::Wrap;
    VerticalWrap verticalOverflow_ = VerticalWrap::Truncate;
    float lineSpacing_ = 1;
    bool richText_ = true, bestFit_ = false;
    int minSize_ = 10, maxSize_ = 40;
    bool areUnitsStale = true;
    std::u16string units_;
    TextGenerator generator_;
};

}
