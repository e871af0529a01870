/*
 * Builds GL programs from a table of texts and chooses one for a shader's pass and values. The
 * constructor reads the "//!" notes of each text into a GlFamily; Find maps a shader and pass to a
 * family and remembers the answer; Choose turns the form and the family's conditions into the bits
 * of a variant and builds that program at its first use. Build asks GL for the blocks, values and
 * pictures of the linked program, and by these GlProgram::Value::Write later lays a material's
 * values into its block. A text that fails to compile or link is logged and replaced with a
 * plainer family.
 */
#include "host/render/device/gl/gl_programs.h"

#include "host/device/log.h"
#include "host/render/device/gl/gl_lights.h"
#include "host/render/device/shader_values.h"
#include "host/render/materials/compute_shader.h"
#include "host/render/materials/shader.h"
#include "host/render/textures/texture.h"

#include <epoxy/gl.h>
#include <algorithm>
#include <cstring>
#include <ranges>

namespace host
{

namespace
{

struct Text {
    std::string_view name, text;
};
constexpr Text texts[] = {
#include "glsl_programs.inc"
};

std::string_view FileOf(std::string_view name)
{
    return std::ranges::find(texts, name, &Text::name)->text;
}

std::string_view Trimmed(std::string_view text)
{
    const size_t first = text.find_first_not_of(' '), last = text.find_last_not_of(' ');
    return first == text.npos ? std::string_view() : text.substr(first, last - first + 1);
}

/// The rest of a line that begins with "//!" and `word`.
template <class F>
void ForEachNote(std::string_view text, std::string_view word, F&& use)
{
    // The blank at the end belongs to the mark, so a longer word that begins alike isn't found,
    // nor is a note without text. A last line without a line break runs to the end of the text.
    const std::string start = "//! " + std::string(word) + " ";
    for (size_t place = text.find(start); place != text.npos; place = text.find(start, place + 1)) {
        const size_t from = place + start.size();
        use(Trimmed(text.substr(from, text.find('\n', from) - from)));
    }
}

bool Fits(std::string_view pattern, std::string_view name)
{
    return pattern.ends_with('*') ? name.starts_with(pattern.substr(0, pattern.size() - 1)) : name == pattern;
}

uint32_t Compile(GLenum stage, std::string_view name, const std::string& text)
{
    const GLuint shader = glCreateShader(stage);
    const char* const start = text.c_str();
    glShaderSource(shader, 1, &start, nullptr);
    glCompileShader(shader);
    GLint succeeded = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &succeeded);
    if (!succeeded) {
        char message[2000] = "";
        glGetShaderInfoLog(shader, sizeof message, nullptr, message);
        throw std::runtime_error("programs/" + std::string(name) + ".glsl: " + message);
    }
    return shader;
}

std::string NameOf(GLuint program, GLuint uniform)
{
    char name[128] = "";
    glGetActiveUniformName(program, uniform, sizeof name, nullptr, name);
    const std::string_view text = name;
    // GL names an array after its first element: "_Points[0]" becomes "_Points", the name by which
    // values are looked up.
    return std::string(text.substr(0, text.find('[')));
}

GLint Ask(GLuint program, GLuint uniform, GLenum what)
{
    GLint value = 0;
    glGetActiveUniformsiv(program, 1, &uniform, what, &value);
    return value;
}

Vector4 NumbersOf(std::string_view text)
{
    Vector4 numbers;
    // strtof needs an ending zero, which a view needn't have. It moves `place` past each number
    // and gives 0 where none is left: "0.5" becomes (0.5, 0, 0, 0), and a word such as "white"
    // four zeros.
    const std::string copy(text);
    char* place = const_cast<char*>(copy.c_str());
    for (int i = 0; i < 4; ++i) numbers[i] = std::strtof(place, &place);
    return numbers;
}

}

// Fills the room of one value, so the block must reach at least to offset + size. `first` counts
// in elements and picks the one to start with in an array; a single number or vector ignores it.
void GlProgram::Value::Write(std::span<std::byte> block, const ShaderValues& values, size_t first) const
{
    const std::span<std::byte> place = block.subspan(static_cast<size_t>(offset), static_cast<size_t>(size));
    if (kind == Kind::Number) {
        const float* number = values.FindNumber(id);
        std::memcpy(place.data(), number ? number : &unset.x, sizeof(float));
    } else if (kind == Kind::Vector) {
        const Vector4 vector = values.Vector(id, unset);
        std::memcpy(place.data(), &vector, place.size());
    } else {
        const size_t step = kind == Kind::Numbers ? 1 : 4;  // a number, too, takes the room of a vector
        const std::span<const float> floats = values.ArrayOf(id);
        const Vector4 vector = values.Vector(id);
        const float* const number = values.FindNumber(id);
        const bool hasVector = !(vector == Vector4::Zero);
        const Vector4 other = hasVector ? vector : number ? Vector4::One * *number : unset;  // of those that the array lacks
        for (size_t i = 0; i < place.size() / sizeof(Vector4); ++i) {
            // For vectors, with `first` 2 and i 1, this is float 12, and the array needs 16 floats
            // to have it; otherwise `other` is written. A number fills 4 of its 16 bytes and
            // leaves the rest as they were.
            const size_t from = (first + i) * step;
            std::memcpy(&place[i * sizeof(Vector4)], from + step <= floats.size() ? &floats[from] : &other.x,
                        step * sizeof(float));
        }
    }
}

GlPrograms::GlPrograms()
{
    for (const Text& text : texts) {
        if (text.name == "common") continue;
        GlFamily& family = *families.emplace_back(new GlFamily{text.name, text.text});
        family.takesLamps = text.text.find("LampLight") != text.text.npos;
        ForEachNote(text.text, "draws", [&](std::string_view line) {
            // "Foo/Bar* : Shadow" is split into the shader's pattern "Foo/Bar*" and the pass
            // "Shadow". Without " : " the whole line is the shader's, and any pass will do.
            const size_t colon = line.rfind(" : ");
            family.patterns.push_back({std::string(Trimmed(line.substr(0, colon))),
                                       colon == line.npos ? "*" : std::string(Trimmed(line.substr(colon + 3)))});
        });
        ForEachNote(text.text, "fits", [&](std::string_view line) {
            for (const auto name : std::views::split(line, ' '))
                family.fits.push_back(PropertyKey(std::string_view(name.begin(), name.end())).id);
        });
        ForEachNote(text.text, "fills", [&](std::string_view line) { family.fills = PropertyKey(line).id; });
        ForEachNote(text.text, "when",
                    [&](std::string_view line) { family.conditions.push_back({std::string(line), PropertyKey(line).id}); });
        // Has to come after the "when" notes, since it looks up their conditions and gives them
        // the value that doesn't count as true. Each note needs a name, a blank and a value.
        ForEachNote(text.text, "unset", [&](std::string_view line) {
            const size_t blank = line.find(' ');
            family.unset.emplace_back(line.substr(0, blank), Trimmed(line.substr(blank)));
            family.state.emplace_back(PropertyKey(family.unset.back().first).id, NumbersOf(family.unset.back().second).x);
            const auto condition = std::ranges::find(family.conditions, family.state.back().first, &GlFamily::Condition::id);
            if (condition == family.conditions.end()) return;
            condition->unset = family.state.back().second;
            condition->unsetPicture = PlainPicture(family.unset.back().second);
        });
    }
}

// GL must still be there for this: GlDevice declares its context before its programs, so the
// context goes after them.
GlPrograms::~GlPrograms()
{
    for (const auto& family : families) {
        for (const auto& [variant, program] : family->programs) {
            if (program) glDeleteProgram(program->name);  // none: it didn't compile
        }
    }
}

const GlFamily* GlPrograms::Find(const Shader& shader, int pass, bool isFull)
{
    // Packs the three into one number, for passes below 64: shader 3 with pass 2 and isFull gives
    // (3 * 64 + 2) * 2 + 1 = 389. The new entry holds null until the search is done.
    const auto [place, isNew] = known.try_emplace((static_cast<int64_t>(shader.Id()) * 64 + pass) * 2 + isFull);
    if (!isNew) return place->second;
    const GlFamily* family = Search(shader, pass, isFull);
    // A text without a main function can't be built, so the answer is null. The entry stays null
    // as well, and the next call gives the same answer without a search.
    if (family && family->text.find("void main") == std::string_view::npos) return nullptr;
    if (family && family->text.find("PASS") != std::string_view::npos) family = ForPass(*family, pass);
    return place->second = family;
}

const GlFamily* GlPrograms::Find(const ComputeShader& shader, int kernel) const
{
    const auto draws = [&](const GlFamily::Pattern& pattern) {
        return pattern.shader == shader.name && pattern.pass == shader.kernels[static_cast<size_t>(kernel)].name;
    };
    const auto found = std::ranges::find_if(
        families, [&](const auto& family) { return family->fills && std::ranges::any_of(family->patterns, draws); });
    return found == families.end() ? nullptr : found->get();
}

/// A text that asks for the number of the pass makes other programs for each.
const GlFamily* GlPrograms::ForPass(const GlFamily& family, int pass)
{
    // Each call adds a family, so it is left to Find, which remembers the result. The list holds
    // pointers, so `family` and those handed out before stay where they are when it grows.
    return families
        .emplace_back(new GlFamily{family.name, family.text, {}, family.conditions, family.unset, family.state, {}, pass})
        .get();
}

/// For a shader that no program names, the one that knows most of its properties. Without any, all that can be shown is a
/// picture.
const GlFamily* GlPrograms::Guess(const Shader& shader, const GlFamily& plain, bool isFull) const
{
    const auto known = [&](const GlFamily& family) {
        return std::ranges::count_if(family.fits, [&](PropertyId id) { return shader.FindProperty(id) != nullptr; });
    };
    const GlFamily* best = &plain;
    for (const auto& family : families) {
        // Only a higher count wins, so `plain` stays unless another family knows more of the
        // shader's properties than it does.
        if (known(*family) > known(*best)) best = family.get();
    }
    static const PropertyKey picture("_MainTex");
    return best != &plain || isFull || shader.FindProperty(picture.id) ? best : nullptr;
}

/// A name for the pass counts most, and then the longest one for the shader.
const GlFamily* GlPrograms::Search(const Shader& shader, int pass, bool isFull)
{
    const ShaderPass none;
    const ShaderPass& wanted = pass < shader.passCount() ? shader.passes[static_cast<size_t>(pass)] : none;
    const std::string number = std::to_string(pass);
    const GlFamily* best = nullptr;
    size_t longest = 0;
    for (const auto& family : families) {
        for (const GlFamily::Pattern& pattern : family->patterns) {
            if (!Fits(pattern.shader, shader.name)) continue;
            if (!Fits(pattern.pass, wanted.name) && !Fits(pattern.pass, wanted.tag) && pattern.pass != number) continue;
            // "Foo*" with a pass of its own scores 4 + 1000 and beats "Foo/Bar*" for any pass,
            // which scores 8. Of equal scores the first found stays.
            const size_t length = pattern.shader.size() + (pattern.pass == "*" ? 0 : 1000);
            if (length <= longest) continue;
            best = family.get();
            longest = length;
        }
    }
    // A score of 1 is that of a lone "*" for any pass, and then Guess goes by the shader's
    // properties. If no pattern fits, the score is 0 and null is returned.
    if (longest != 1) return best;
    best = Guess(shader, *best, isFull);
    if (unnamed.insert(shader.name).second)
        Log::Write(LogType::Message, "no program names the shader " + shader.name + ": " +
                                         (best ? std::string(best->name) + ".glsl draws it" : "what has it isn't shown"));
    return best;
}

Ref<Texture> GlPrograms::PlainPicture(std::string_view word)
{
    static Ref<Texture2D> bump;
    if (word == "black") return Texture2D::black();
    if (word == "gray") return Texture2D::gray();
    if (word == "transparent") return Texture2D::transparent();
    if (word != "bump") return Texture2D::white();
    // The colour means the normal (0, 0, 1), as 0.5 * 2 - 1 is 0. It is made once, so that IsTrue
    // can recognize it as a condition's unset picture.
    if (!bump) {
        bump = New<Texture2D>(1, 1, TextureFormat::RGBA32, false, true);
        bump->name = "Bump";
        bump->SetPixel(0, 0, {0.5f, 0.5f, 1, 1});
    }
    return bump;
}

// Holds when the keyword is on, when the picture or number differs from the unset one, or when
// there is a vector that isn't zero or an array that isn't empty.
static bool IsTrue(const GlFamily::Condition& condition, const ShaderValues& values)
{
    const Ref<Texture> picture = values.TextureOf(condition.id);
    if (values.Keyword(condition.name) || (picture && picture != condition.unsetPicture)) return true;
    const float* number = values.FindNumber(condition.id);
    return (number && *number != condition.unset) || !(values.Vector(condition.id) == Vector4::Zero) ||
           !values.ArrayOf(condition.id).empty();
}

const GlProgram& GlPrograms::Choose(const GlFamily& family, GlForm form, const ShaderValues& values)
{
    uint64_t variant = static_cast<uint64_t>(form);
    // The low bits are the form, and condition i takes the bit FirstCondition << i. TextOf reads
    // the same bits, so both must go through the conditions in the same order.
    for (size_t i = 0; i < family.conditions.size(); ++i) {
        if (IsTrue(family.conditions[i], values)) variant |= FirstCondition << i;
    }
    std::unique_ptr<const GlProgram>& program = family.programs[variant];
    // What BuildOrReplace gives for a broken text is kept under this variant as well, so the text
    // isn't compiled again at each draw.
    if (!program) program = BuildOrReplace(family, variant);
    return *program;
}

namespace
{

bool FillsArea(const GlFamily& family)
{
    // A text that never mentions VERTEX has no vertex stage of its own and gets that of "common".
    return family.text.find("VERTEX") == std::string_view::npos;
}

uint32_t Link(const GlFamily& family, uint64_t variant)
{
    const GLuint program = glCreateProgram();
    for (const bool isVertex : {true, false}) {
        const GLuint stage =
            Compile(isVertex ? GL_VERTEX_SHADER : GL_FRAGMENT_SHADER, family.name, GlPrograms::TextOf(family, variant, isVertex));
        glAttachShader(program, stage);
        glDeleteShader(stage);
    }
    glLinkProgram(program);
    GLint succeeded = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &succeeded);
    if (!succeeded) {
        char message[2000] = "";
        glGetProgramInfoLog(program, sizeof message, nullptr, message);
        throw std::runtime_error("programs/" + std::string(family.name) + ".glsl: " + message);
    }
    return program;
}

GlProgram::Value ValueOf(GLuint program, GLuint uniform, const std::string& name)
{
    using Kind = GlProgram::Kind;
    const GLenum type = static_cast<GLenum>(Ask(program, uniform, GL_UNIFORM_TYPE));
    const GLint length = Ask(program, uniform, GL_UNIFORM_SIZE), stride = Ask(program, uniform, GL_UNIFORM_ARRAY_STRIDE);
    // Starts as a vector of 16 bytes, which the branches below correct. A stride above 0 means an
    // array: with a stride of 16, five numbers take 80 bytes.
    GlProgram::Value value{PropertyKey(name).id, Kind::Vector, Ask(program, uniform, GL_UNIFORM_OFFSET), 16, {}};
    if (type == GL_FLOAT_MAT4)
        value.kind = Kind::Matrix, value.size = stride > 0 ? stride * length : 64;
    else if (stride > 0)
        value.kind = type == GL_FLOAT ? Kind::Numbers : Kind::Vectors, value.size = stride * length;
    else if (type == GL_FLOAT)
        value.kind = Kind::Number, value.size = 4;
    else if (type == GL_FLOAT_VEC2 || type == GL_FLOAT_VEC3)
        value.size = type == GL_FLOAT_VEC2 ? 8 : 12;
    return value;
}

}

std::string GlPrograms::TextOf(const GlFamily& family, uint64_t variant, bool isVertex)
{
    std::string text = "#version 330 core\n";
    const auto define = [&text](const std::string& name) { text += "#define " + name + "\n"; };
    define("MAX_MODELS " + std::to_string(MaxModels));
    define("MAX_BONES " + std::to_string(MaxBones));
    define("MAX_LAMPS " + std::to_string(GlLights::MaxLamps));
    define("PASS " + std::to_string(family.pass));
    for (const auto& [form, name] : {std::pair(GlForm::Skin, "SKIN"),
                                     {GlForm::EachPixel, "EACH_PIXEL"},
                                     {GlForm::Fading, "FADES"},
                                     {GlForm::Lamplit, "LAMPLIT"}}) {
        if (variant & static_cast<uint64_t>(form)) define(name);
    }
    for (size_t i = 0; i < family.conditions.size(); ++i) {
        const std::string& condition = family.conditions[i].name;
        // Both "_Foo" and "Foo" become HAS_Foo.
        if (variant & FirstCondition << i) define((condition.starts_with('_') ? "HAS" : "HAS_") + condition);
    }
    if (FillsArea(family)) define("FILLS_AREA");
    define(isVertex ? "VERTEX" : "FRAGMENT");
    text += FileOf("common");
    if (isVertex && FillsArea(family)) return text;
    // Starts the count anew, so that the compiler's messages give lines of the family's own text.
    return text + "#line 1\n" + std::string(family.text);
}

std::unique_ptr<const GlProgram> GlPrograms::BuildOrReplace(const GlFamily& family, uint64_t variant)
{
    try {
        return Build(family, variant);
    } catch (const std::runtime_error& error) {
        Log::Write(LogType::Error, error.what());
        // A family that fills an area falls back to "copy"; one for meshes, and "copy" itself, to
        // "flat". A family that would replace itself passes the error on to the caller.
        const std::string_view plain = FillsArea(family) && family.name != "copy" ? "copy" : "flat";
        if (family.name == plain) throw;
        // The remainder keeps the bits of the form and drops those of the conditions, which count
        // through the list of the failed family, not of this one.
        return BuildOrReplace(**std::ranges::find(families, plain, &GlFamily::name), variant % FirstCondition);
    }
}

std::unique_ptr<const GlProgram> GlPrograms::Build(const GlFamily& family, uint64_t variant)
{
    auto program = std::make_unique<GlProgram>();
    const GLuint name = program->name = Link(family, variant);
    GLint blocks[7] = {};  // their numbers in this program
    // glUniform1i below works on the program in use, so the former one is noted here and put back
    // at the end; GlDevice keeps its own record of what it uses.
    GLint before = 0;
    glGetIntegerv(GL_CURRENT_PROGRAM, &before);
    glUseProgram(name);
    for (const auto& [block, place] : {std::pair("View", GlProgram::ViewBlock),
                                       {"Scene", GlProgram::SceneBlock},
                                       {"Object", GlProgram::ObjectBlock},
                                       {"Bones", GlProgram::BonesBlock},
                                       {"LastBones", GlProgram::LastBonesBlock},
                                       {"Values", GlProgram::ValuesBlock},
                                       {"Instances", GlProgram::InstancesBlock}}) {
        const GLuint number = glGetUniformBlockIndex(name, block);
        // GL gives -1 as the block of a uniform outside all blocks, so a missing block gets -2,
        // which matches no uniform.
        blocks[place] = number == GL_INVALID_INDEX ? -2 : static_cast<GLint>(number);
        if (number == GL_INVALID_INDEX) continue;
        glUniformBlockBinding(name, number, place);
        GLint size = 0;
        glGetActiveUniformBlockiv(name, number, GL_UNIFORM_BLOCK_DATA_SIZE, &size);
        if (place == GlProgram::ValuesBlock) program->valuesSize = size;
        if (place == GlProgram::InstancesBlock) program->instancesSize = size;
        if (place == GlProgram::LastBonesBlock) program->hasLastBones = true;
        if (place == GlProgram::SceneBlock) sceneSize_ = size;
    }

    program->readsOutwards = glGetAttribLocation(name, "outwards") >= 0;

    // Asked before the loop, which fills the list. The first program with the block describes it
    // for all later ones, whose "Scene" must be laid out alike.
    const bool findsScene = sceneValues_.empty();
    GLint count = 0;
    glGetProgramiv(name, GL_ACTIVE_UNIFORMS, &count);
    for (GLuint i = 0; i < static_cast<GLuint>(count); ++i) {
        const std::string property = NameOf(name, i);
        const GLint block = Ask(name, i, GL_UNIFORM_BLOCK_INDEX);
        const auto unset = std::ranges::find(family.unset, property, [](const auto& entry) { return entry.first; });
        if (block < 0) {
            // Whatever lies outside the blocks is taken for a picture. Its unit is its index in
            // `pictures`, the order in which GlLooks::Read fills the pictures of a look.
            glUniform1i(glGetUniformLocation(name, property.c_str()), static_cast<GLint>(program->pictures.size()));
            program->pictures.push_back({PropertyKey(property).id, unset == family.unset.end() ? "" : unset->second});
            program->readsMotion |= property == "_CameraMotionVectorsTexture";
        } else if (block == blocks[GlProgram::ValuesBlock] || block == blocks[GlProgram::InstancesBlock]) {
            auto& values = block == blocks[GlProgram::ValuesBlock] ? program->values : program->instanceValues;
            GlProgram::Value& value = values.emplace_back(ValueOf(name, i, property));
            if (property.ends_with("_ST")) value.unset = {1, 1, 0, 0};
            if (unset != family.unset.end()) value.unset = NumbersOf(unset->second);
        } else if (block == blocks[GlProgram::SceneBlock] && findsScene) {
            sceneValues_.push_back(ValueOf(name, i, property));
        }
    }
    glUseProgram(static_cast<GLuint>(before));
    return program;
}

}
