// Generates shaders. Each combination of stages (GXStage) and other settings gets a shader when it is first drawn.
// Later draws find the shader by its ShaderKey.
#include "console_os.h"
#include "graphics_internal.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <numbers>
#include <string>
#include <string_view>
#include <unordered_map>

namespace {

// ---- Values

constexpr u32 GroupCount = u32(ValueGroup::Count);
constexpr u32 MostRows = 16;

// Rows of each group, and its name in the shaders.
//  transform: 3 rows of the position matrix, 3 of the normal matrix
//  colors:    material, ambient, registers 0 to 2
//  alpha:     reference of the alpha test, alpha to store
//  lights:    for each slot color and a0, position and a1, direction and a2, k0 k1 k2
//  fog:       color and start, 1 / length
struct GroupLayout {
    const char* name;
    u32 rows;
};
constexpr GroupLayout Layouts[GroupCount] = {
    {"transform", 6}, {"projection", 4}, {"textureMatrix", 2}, {"colors", 5}, {"alpha", 1}, {"lights", 16}, {"fog", 2}};
static_assert(Layouts[u32(ValueGroup::Lights)].rows == 4 * LightSlotCount);

enum ColorRow : u32 { MaterialRow, AmbientRow, RegisterRow };

struct Values {
    f32 rows[MostRows][4] = {};
    u64 serial = 1; // grows with every change; each program remembers the last one it was given
};
Values values[GroupCount];

void setColor(u32 row, const GXColor& color) {
    const f32 rows[1][4] = {{color.r / 255.f, color.g / 255.f, color.b / 255.f, color.a / 255.f}};
    setValues(ValueGroup::Colors, row, rows, 1);
}

// ---- The record that decides which shader draws

struct ShaderKey {
    GXStage stages[StageCount];
    u8 stageCount = 0;
    u8 lightMask = 0;
    bool movie = false;
    bool textureMatrix = false;
    bool flat = false;    ///< true: drawn without perspective, as the HUD is, and with sharp textures
    bool letters = false; ///< texture 0 shows letters that were enlarged (finer_letters.h)
    bool fog = false;
    bool alphaTest = false;
    bool constantAlpha = false;

    bool operator==(const ShaderKey&) const = default;
    bool reads(GXOperand operand) const {
        return std::any_of(stages, stages + stageCount, [operand](const GXStage& stage) {
            return stage.color.a == operand || stage.color.b == operand || stage.alpha.a == operand ||
                   stage.alpha.b == operand;
        });
    }
};
static_assert(std::has_unique_object_representations_v<ShaderKey>, "it is hashed byte by byte");

struct ShaderKeyHash {
    size_t operator()(const ShaderKey& key) const {
        return std::hash<std::string_view>()({reinterpret_cast<const char*>(&key), sizeof key});
    }
};

struct Program {
    GLuint name = 0;
    GLint locations[GroupCount] = {};
    u64 sent[GroupCount] = {};
};

ShaderKey key;
u32 textureCoordinates = 0;
std::unordered_map<ShaderKey, Program, ShaderKeyHash> programs;
// The program in use and the record it was looked up for.
Program* current = nullptr;
ShaderKey currentKey;

// ---- GLSL

std::string valueDeclarations() {
    std::string text = epoxy_gl_version() >= 33
                           ? "#version 330 core\n"
                           : "#version 140\n#extension GL_ARB_explicit_attrib_location : require\n";
    for (const GroupLayout& group : Layouts) {
        text += "uniform vec4 " + std::string(group.name) + "[" + std::to_string(group.rows) + "];\n";
    }
    return text;
}

// The beginning of every vertex shader. It also converts positions from the console's clip space to OpenGL's: y is
// flipped, because the frame is stored with its top row first, and depths from -1 to 0 become -1 to 1.
constexpr const char* VertexHead = R"(
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec4 color;
layout(location = 3) in vec2 texture0;
layout(location = 4) in vec2 texture1;
out vec4 vertexColor;
out vec4 litColor;
out vec2 coordinate0;
out vec2 coordinate1;
out vec2 ground;
invariant gl_Position;

vec3 shine(int slot, vec3 point, vec3 normal) {
    vec4 color = lights[4 * slot], place = lights[4 * slot + 1], axis = lights[4 * slot + 2], k = lights[4 * slot + 3];
    vec3 toLight = place.xyz - point;
    float d = length(toLight);
    vec3 ray = toLight / max(d, 1e-6);
    float c = -dot(ray, axis.xyz);
    float angle = max(color.w + c * (place.w + c * axis.w), 0.0);
    float falloff = max(k.x + d * (k.y + d * k.z), 1e-6);
    return color.rgb * (max(dot(normal, ray), 0.0) * angle / falloff);
}

void main() {
    vec4 model = vec4(position, 1.0);
    vec4 point = vec4(dot(transform[0], model), dot(transform[1], model), dot(transform[2], model), 1.0);
    vec4 clip = vec4(dot(projection[0], point), dot(projection[1], point), dot(projection[2], point),
                     dot(projection[3], point));
    gl_Position = vec4(clip.x, -clip.y, 2.0 * clip.z + clip.w, clip.w);
    vertexColor = color;
    litColor = vec4(0.0);
    coordinate0 = texture0;
    coordinate1 = texture1;
    ground = point.xz;
)";

std::string vertexShader(const ShaderKey& key) {
    std::string text = valueDeclarations() + VertexHead;
    if (key.textureMatrix) {
        text += "vec4 st = vec4(texture0, 1.0, 1.0);\n"
                "coordinate0 = vec2(dot(textureMatrix[0], st), dot(textureMatrix[1], st));\n";
    }
    if (key.reads(GXOperand::LitColor)) {
        text += "vec3 turned = vec3(dot(transform[3].xyz, normal), dot(transform[4].xyz, normal),\n"
                "                   dot(transform[5].xyz, normal));\n"
                "vec3 facing = turned / max(length(turned), 1e-6);\n"
                "vec3 light = colors[1].rgb;\n";
        for (u32 slot = 0; slot < LightSlotCount; slot++) {
            if (key.lightMask >> slot & 1) text += "light += shine(" + std::to_string(slot) + ", point.xyz, facing);\n";
        }
        text += "litColor = vec4(colors[0].rgb * clamp(light, 0.0, 1.0), colors[0].a);\n";
    }
    return text + "}\n";
}

constexpr const char* FragmentHead = R"(
in vec4 vertexColor;
in vec4 litColor;
in vec2 coordinate0;
in vec2 coordinate1;
in vec2 ground;
uniform sampler2D map0;
uniform sampler2D map1;
uniform sampler2D map2;

void main() {
    vec4 previous = vec4(0.0);
)";

// Where a surface is seen almost from the side, texture coordinates can change enormously from one pixel to the next. A
// software driver then reads every texel in between, which can take minutes. These pixels use the smallest copy of the
// texture, which looks the same. If one pixel needs this, its whole block of 2 x 2 pixels uses the smallest copy,
// because the driver chooses the copy for the whole block. The tiny offset makes neighbours differ: where they don't,
// Mesa 25 draws nothing.
constexpr const char* CalmCoordinates = R"(
vec2 calm(vec2 coordinate) {
    vec2 odd = mod(gl_FragCoord.xy, 2.0);
    vec2 leaps = fwidth(coordinate);
    float farthest = max(leaps.x, leaps.y);
    farthest += fwidth(farthest); // if it is large for one pixel of a block, it becomes large for all four
    return farthest < 64.0 ? coordinate + 0.00001 * odd : odd;
}
)";

// Movies store Y, Cb and Cr in the limited video range: Y is 16 for black and 235 for white, and Cb and Cr are 128 for
// grey.
constexpr const char* MovieStage = R"(
    float y = 1.164 * (texture(map0, coordinate0).r - 16.0 / 255.0);
    float cb = texture(map1, coordinate0).r - 128.0 / 255.0;
    float cr = texture(map2, coordinate0).r - 128.0 / 255.0;
    vec3 picture = clamp(vec3(y + 1.596 * cr, y - 0.813 * cr - 0.391 * cb, y + 2.018 * cb), 0.0, 1.0);
    previous = vec4(picture * min(2.0 * vertexColor.rgb, 1.0), vertexColor.a);
)";

// Four samples for each pixel, each in a row and a column of its own.
constexpr const char* LetterSample = R"(
    vec2 across = dFdx(coordinate0) / 8.0, down = dFdy(coordinate0) / 8.0;
    vec4 sample0 = (textureLod(map0, coordinate0 + across + 3.0 * down, 0.0) +
                    textureLod(map0, coordinate0 - across - 3.0 * down, 0.0) +
                    textureLod(map0, coordinate0 + 3.0 * across - down, 0.0) +
                    textureLod(map0, coordinate0 - 3.0 * across + down, 0.0)) / 4.0;
)";

std::string expression(const GXFormula& formula, const char* parts) {
    constexpr const char* operands[] = {"vec4(0.0)", "vec4(1.0)", "previous",  "vertexColor", "litColor",
                                        "colors[2]", "colors[3]", "colors[4]", "sample0",     "sample1"};
    constexpr const char* operators[] = {" + ", " - ", " * "};
    const std::string a = operands[u8(formula.a)], b = operands[u8(formula.b)];
    return (formula.twice ? "2.0 * (" : "(") + a + parts + operators[u8(formula.op)] + b + parts + ")";
}

std::string fragmentShader(const ShaderKey& key) {
    const bool calms = drawsSmoothly() && !hasGraphicsCard() && !key.flat;
    const char* outputs = hasTwoAlphas() ? "layout(location = 0, index = 0) out vec4 stored;\n"
                                           "layout(location = 0, index = 1) out vec4 blended;\n"
                                         : "out vec4 stored;\nvec4 blended;\n";
    std::string text = valueDeclarations() + outputs + (calms ? CalmCoordinates : "") + FragmentHead;
    if (key.movie) text += MovieStage;
    const auto sample = [&](const std::string& unit) {
        const std::string place = "(map" + unit + ", " + (calms ? "calm(coordinate" + unit + ")" : "coordinate" + unit);
        return (key.flat ? " = textureLod" + place + ", 0.0" : " = texture" + place) + ");\n";
    };
    if (key.reads(GXOperand::Texture0)) text += key.letters ? LetterSample : "vec4 sample0" + sample("0");
    if (key.reads(GXOperand::Texture1)) text += "vec4 sample1" + sample("1");
    for (u32 i = 0; i < key.stageCount; i++) {
        text += "previous = clamp(vec4(" + expression(key.stages[i].color, ".rgb") + ", " +
                expression(key.stages[i].alpha, ".a") + "), 0.0, 1.0);\n";
    }
    if (key.alphaTest) text += "if (floor(previous.a * 255.0 + 0.5) <= alpha[0].x) discard;\n";
    if (key.fog) {
        text += "float thickness = clamp((length(ground) - fog[0].w) * fog[1].x, 0.0, 1.0);\n"
                "previous.rgb = mix(previous.rgb, fog[0].rgb, thickness);\n";
    }
    text += key.constantAlpha ? "stored = vec4(previous.rgb, alpha[0].y);\n" : "stored = previous;\n";
    return text + "blended = previous.aaaa;\n}\n";
}

// Ends the program. A driver that refuses one of our own shaders can't draw the game.
[[noreturn]] void shaderRefused(const char* driverLog, const std::string& text) {
    reportProblem("%s\n", text.c_str());
    giveUp(std::string("The graphics driver refuses a shader. It says:\n") + driverLog);
}

GLuint compile(GLenum stage, const std::string& text) {
    const GLuint shader = glCreateShader(stage);
    const char* source = text.c_str();
    glShaderSource(shader, 1, &source, nullptr);
    glCompileShader(shader);
    GLint compiled = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
    if (!compiled) {
        char log[1024] = "";
        glGetShaderInfoLog(shader, sizeof log, nullptr, log);
        shaderRefused(log, text);
    }
    return shader;
}

Program build(const ShaderKey& key) {
    Program program = {.name = glCreateProgram()};
    const std::string fragmentText = fragmentShader(key);
    const GLuint shaders[] = {compile(GL_VERTEX_SHADER, vertexShader(key)), compile(GL_FRAGMENT_SHADER, fragmentText)};
    for (GLuint shader : shaders) glAttachShader(program.name, shader);
    glLinkProgram(program.name);
    GLint linked = 0;
    glGetProgramiv(program.name, GL_LINK_STATUS, &linked);
    if (!linked) {
        char log[1024] = "";
        glGetProgramInfoLog(program.name, sizeof log, nullptr, log);
        shaderRefused(log, fragmentText);
    }
    for (GLuint shader : shaders) glDeleteShader(shader);

    for (u32 group = 0; group < GroupCount; group++) {
        program.locations[group] = glGetUniformLocation(program.name, Layouts[group].name);
    }
    glUseProgram(program.name);
    glUniform1i(glGetUniformLocation(program.name, "map0"), 0);
    glUniform1i(glGetUniformLocation(program.name, "map1"), 1);
    glUniform1i(glGetUniformLocation(program.name, "map2"), 2);
    counts().builtPrograms++;
    return program;
}

} // namespace

void setValues(ValueGroup group, u32 firstRow, const f32 (*rows)[4], u32 rowCount) {
    Values& known = values[u32(group)];
    const size_t bytes = rowCount * sizeof *rows;
    if (std::memcmp(known.rows[firstRow], rows, bytes) == 0) return;
    std::memcpy(known.rows[firstRow], rows, bytes);
    known.serial++;
}

void applyShader(const GXPixelState& pixels) {
    key.alphaTest = pixels.alphaTest;
    key.constantAlpha = pixels.constantAlpha && (hasTwoAlphas() || pixels.blend == GXBlendMode::None);
    key.letters = key.flat && key.reads(GXOperand::Texture0) && hasRefinedLetters();
    if (!current || key != currentKey) {
        currentKey = key;
        ShaderKey wanted = key;
        if (!key.reads(GXOperand::LitColor)) wanted.lightMask = 0;
        auto [found, isNew] = programs.try_emplace(wanted);
        if (isNew) found->second = build(wanted);
        if (current != &found->second) {
            current = &found->second;
            glUseProgram(current->name);
            counts().programChanges++;
        }
    }
    for (u32 group = 0; group < GroupCount; group++) {
        if (current->sent[group] == values[group].serial || current->locations[group] < 0) continue;
        current->sent[group] = values[group].serial;
        glUniform4fv(current->locations[group], Layouts[group].rows, values[group].rows[0]);
        counts().stateChanges++;
    }
}

void describeShading(DrawRecord& record) {
    record.stages = key.movie ? 1 : key.stageCount;
    record.textureCoordinates = u8(textureCoordinates);
    record.lightMask = key.lightMask;
    record.fog = key.fog;
}

// ---- Calls

void GXSetChanMatColor(GXChannelID channel, const GXColor& color) {
    if (channel == GXChannelID::Lit) setColor(MaterialRow, color);
}

void setChannelAmbient(GXChannelID channel, const GXColor& color) {
    if (channel == GXChannelID::Lit) setColor(AmbientRow, color);
}

void GXSetProjection(const GXMatrix44& projection) {
    setValues(ValueGroup::Projection, 0, projection.rows, 4);
    key.flat = projection.rows[3][2] == 0;
}

void setChannels(u32 lightMask) { key.lightMask = lightMask & ((1 << LightSlotCount) - 1); }

void setSpotShape(GXLightObj& light, f32 cone) {
    // The brightness depends on c, the cosine of the angle between the light's axis and the ray to the lit point. It is
    // 1 - ((1 - c) / (1 - cos cone))². The three values are the factors of 1, c and c² in this formula. Outside the
    // cone the result is negative, which counts as dark.
    const f32 width = std::max(1 - std::cos(cone * std::numbers::pi_v<f32> / 180), 1e-6f);
    const f32 steepness = 1 / (width * width);
    light.angle[0] = 1 - steepness;
    light.angle[1] = 2 * steepness;
    light.angle[2] = -steepness;
}

void setDistanceShape(GXLightObj& light, f32 referenceDistance, f32 brightness) {
    light.distance[0] = 1;
    light.distance[1] = 0;
    light.distance[2] = (1 - brightness) / std::max(brightness * referenceDistance * referenceDistance, 1e-6f);
}

void loadLight(const GXLightObj& light, u32 slot) {
    if (slot >= LightSlotCount) return;
    const GXVec &place = light.position, &axis = light.direction;
    const f32 rows[4][4] = {{light.color.r / 255.f, light.color.g / 255.f, light.color.b / 255.f, light.angle[0]},
                            {place.x, place.y, place.z, light.angle[1]},
                            {axis.x, axis.y, axis.z, light.angle[2]},
                            {light.distance[0], light.distance[1], light.distance[2], 0}};
    setValues(ValueGroup::Lights, 4 * slot, rows, 4);
}

void setFog(f32 start, f32 end, const GXColor& color) {
    const f32 rows[2][4] = {{color.r / 255.f, color.g / 255.f, color.b / 255.f, start},
                            {1 / std::max(end - start, 1e-6f), 0, 0, 0}};
    setValues(ValueGroup::Fog, 0, rows, 2);
    key.fog = true;
}

void setFogOff() { key.fog = false; }

void setStages(std::span<const GXStage> stages) {
    key.movie = false;
    key.stageCount = u8(std::min<size_t>(stages.size(), StageCount));
    // Clear the unused stages, so that equal set-ups have equal records.
    std::fill(std::copy_n(stages.begin(), key.stageCount, key.stages), std::end(key.stages), GXStage());
}

void setMovieStage() {
    setStages({});
    key.movie = true;
}

void setTextureCoordinates(u32 count, bool throughMatrix) {
    textureCoordinates = count;
    key.textureMatrix = count > 0 && throughMatrix;
}

void GXSetTevColor(u32 number, const GXColor& color) {
    if (number < 3) setColor(RegisterRow + number, color);
}
