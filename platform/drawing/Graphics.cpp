/*
 * Paints a DrawList with OpenGL ES and brings the result to the window, or keeps it where it can
 * be read. One Renderer, made by Graphics::Ready, holds the shaders, buffers and off-screen
 * sheets; Paint, PaintAnew, Show and Read use it without a check, so Ready must have said true
 * before. Paint first has the pages loaded, then asks `changes` what differs from earlier pictures
 * and paints those parts, or everything when the camera has an effect. The result lies in the
 * window or in the sheet that `finished` points to, and Show, StretchLast and Read go by that
 * pointer.
 */
#include "platform/drawing/Graphics.h"

#include "base/Clock.h"
#include "base/Text.h"
#include "platform/Engine.h"
#include "platform/Files.h"
#include "platform/drawing/Texture.h"
#include "platform/drawing/Window.h"
#include "platform/letters/Font.h"

#include <array>
#include <cstddef>
#include <epoxy/gl.h>
#include <memory>
#include <span>

namespace ORVO {

namespace {

// Depth comes from the order of drawing and not from the place: the more hiding shapes something
// lies above, the smaller its z and the nearer it counts. The factor gl_Position.w cancels the
// division that follows, so a perspective camera gets the same depths as an orthographic one.
constexpr const char* Corners = R"(#version 300 es
layout(location = 0) in vec3 place;
layout(location = 1) in vec2 on;
layout(location = 2) in vec4 tint;
layout(location = 3) in vec4 look;
layout(location = 4) in highp float above;
uniform mat4 camera;
uniform highp float step;
invariant gl_Position; // or what hides would reach over the edge of what is painted
out mediump vec4 color;
out mediump vec4 how;
out highp vec2 at;
void main() {
    gl_Position = camera * vec4(place, 1);
    gl_Position.z = (1.0 - above * step) * gl_Position.w;
    color = tint;
    how = look;
    at = on;
})";

// One text for all painting programs, varied by the defines that Renderer's constructor puts
// before it. Colours are premultiplied throughout, so a full flash mixes towards the pixel's
// alpha, which is white as strong as the pixel covers. With GLYPHS, how.z is the distance at which
// a letter ends, and a pixel exactly there is covered by half; with LOOKS it is how far the plain
// tint replaces the picture. A veil is weighted with the pixel's alpha, so that it darkens only
// what the pixel itself covers.
constexpr const char* Pixels = R"(
precision mediump float;
in vec4 color;
in vec4 how; // grey, flash, edge, softness
in highp vec2 at;
uniform sampler2D page;
uniform vec4 veil;
out vec4 pixel;
#ifdef GLYPHS
uniform highp vec2 size;
void main() {
    // How much of the range of distances passes within a pixel, so that the rim is as sharp as it can be.
    highp vec2 texel = at * size;
    highp float step = sqrt(0.5 * (dot(dFdx(texel), dFdx(texel)) + dot(dFdy(texel), dFdy(texel)))) / REACH;
    highp float depth = texture(page, at).r;
    bool isRim = how.w == 1.0;
    float covered = clamp((depth - how.z) / max(step, isRim ? 0.0 : how.w) + 0.5, 0.0, 1.0);
    if (isRim)
        covered -= clamp((depth - 0.5) / step, 0.0, 1.0);
    pixel = color * covered;
#else
void main() {
    // Slightly towards the larger of the page's copies: crisp rather than smooth.
    pixel = color * texture(page, at, -0.5);
#endif
#ifdef LOOKS
    pixel = mix(pixel, color, how.z);
#endif
#if defined(LOOKS) || defined(GLYPHS)
    pixel.rgb = mix(pixel.rgb, vec3(dot(pixel.rgb, vec3(0.3, 0.59, 0.11))), how.x);
    pixel.rgb = mix(pixel.rgb, vec3(pixel.a), how.y);
#endif
#ifdef VEILED
    pixel.rgb = pixel.rgb * (1.0 - veil.a) + veil.rgb * pixel.a;
#endif
})";

// Colours are masked out while this runs, and the depth is settled by the corners, so a pixel has
// nothing to compute.
constexpr const char* NoPixels = "void main() {}";

// A single triangle over the whole screen, without any vertex data: the numbers 0, 1 and 2 give
// `at` (0, 0), (2, 0) and (0, 2), thus the positions (-1, -1), (3, -1) and (-1, 3). What sticks
// out is clipped, and within the screen `at` runs from 0 to 1.
constexpr const char* EffectCorners = R"(#version 300 es
out highp vec2 at;
void main() {
    at = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.0;
    gl_Position = vec4(at * 2.0 - 1.0, 0, 1);
})";

// An effect's file stands between these.
constexpr const char* EffectStart = R"(#version 300 es
precision highp float;
in vec2 at;
out vec4 pixel;
uniform sampler2D picture, curve;
)";
// The effect's file has to define Effect, which takes the place on the picture and gives three
// colour components. The alpha is always 1, so the result covers fully.
constexpr const char* EffectEnd = R"(
void main() { pixel = vec4(Effect(at), 1); })";

// The parts are joined in their order as if they were one text. If that doesn't compile, the
// shader is deleted and the driver's message is thrown as an Error.
unsigned Compile(unsigned kind, std::initializer_list<std::string_view> parts) {
    std::vector<const char*> texts;
    std::vector<int> lengths;
    for (std::string_view part : parts) {
        texts.push_back(part.data());
        // The lengths are passed along because a string_view need not end with a zero.
        lengths.push_back(int(part.size()));
    }
    unsigned shader = glCreateShader(kind);
    glShaderSource(shader, int(texts.size()), texts.data(), lengths.data());
    glCompileShader(shader);
    int good = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &good);
    if (!good) {
        char why[1000] = "";
        glGetShaderInfoLog(shader, sizeof why, nullptr, why);
        glDeleteShader(shader);
        throw Error(std::string("A shader can't be read: ") + why);
    }
    return shader;
}

unsigned Link(std::string_view corners, std::initializer_list<std::string_view> pixels) {
    unsigned program = glCreateProgram();
    for (unsigned shader : {Compile(GL_VERTEX_SHADER, {corners}), Compile(GL_FRAGMENT_SHADER, pixels)}) {
        glAttachShader(program, shader);
        // This only marks the shader: it stays alive as long as it is attached, and goes together
        // with the program.
        glDeleteShader(shader);
    }
    glLinkProgram(program);
    return program;
}

// A picture that is drawn into.
struct Sheet {
    unsigned Frame = 0, Texture = 0, Depth = 0;
    int Width = 0, Height = 0;

    // Makes the objects at first use, and storage whenever the size changes. Every call binds the
    // frame and sets the viewport, so painting may follow at once.
    void Use(int width, int height) {
        if (!Frame) {
            glGenFramebuffers(1, &Frame);
            glGenTextures(1, &Texture);
            glGenRenderbuffers(1, &Depth);
        }
        glBindFramebuffer(GL_FRAMEBUFFER, Frame);
        glViewport(0, 0, width, height);
        // With an unchanged size the old content stays, which painting only the changed parts
        // relies on. New storage below starts with undefined content.
        if (Width == width && Height == height)
            return;
        Width = width;
        Height = height;
        glBindTexture(GL_TEXTURE_2D, Texture);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
        // There are no smaller copies of this texture, and the default filter would want them and
        // make it unusable for reading.
        for (unsigned filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
            glTexParameteri(GL_TEXTURE_2D, filter, GL_LINEAR);
        for (unsigned wrap : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
            glTexParameteri(GL_TEXTURE_2D, wrap, GL_CLAMP_TO_EDGE);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, Texture, 0);
        glBindRenderbuffer(GL_RENDERBUFFER, Depth);
        glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH_COMPONENT16, width, height);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, Depth);
    }

    // Setting everything back to 0 lets the next Use start anew, and makes a second Free do
    // nothing.
    void Free() {
        if (!Frame)
            return;
        glDeleteFramebuffers(1, &Frame);
        glDeleteTextures(1, &Texture);
        glDeleteRenderbuffers(1, &Depth);
        *this = {};
    }
};

// A blit is cut by the scissor test, so that has to be off here, as PaintPart leaves it.
// Afterwards different frames are bound for reading and drawing.
void Copy(unsigned from, int width, int height, unsigned to, int newWidth, int newHeight) {
    glBindFramebuffer(GL_READ_FRAMEBUFFER, from);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, to);
    glColorMask(true, true, true, true);
    // At equal size each pixel is taken over exactly; only a stretched copy is smoothed.
    const bool isStretched = width != newWidth || height != newHeight;
    glBlitFramebuffer(0, 0, width, height, 0, 0, newWidth, newHeight, GL_COLOR_BUFFER_BIT,
                      isStretched ? GL_LINEAR : GL_NEAREST);
}

// What the camera does to a place that is counted from its own.
std::array<float, 16> Projection(const Camera& camera, float aspect) {
    Quat turned = camera.Object().Rotation();
    Vec3 right = turned * Vec3(1, 0, 0), up = turned * Vec3(0, 1, 0), forward = turned * Vec3(0, 0, 1);
    // Scaled so that the edges of the view come to lie at 1. With a reach of 5 and an aspect of 2,
    // an orthographic camera has its right edge 10 units from the middle, and 10 / (5 * 2) is 1.
    right = right * (1 / (camera.Reach() * aspect));
    up = up * (1 / camera.Reach());
    // Nothing is ever too far or too near: how deep it lies follows from the order of drawing.
    Vec3 away = camera.Orthographic ? Vec3() : forward;
    // The last row gives w: always 1 for an orthographic camera, and the distance along its view
    // for a perspective one, by which the card then divides.
    float one = camera.Orthographic ? 1 : 0;
    // Column after column, as OpenGL expects it. The row for z is 0 because the shader sets z
    // itself, and nothing is shifted because places in the list count from the camera already.
    return {right.X, up.X, 0, away.X, right.Y, up.Y, 0, away.Y, right.Z, up.Z, 0, away.Z, 0, 0, 0, one};
}

// Lives as long as the window, or what stands for it off screen.
class Renderer {
public:
    Renderer();
    void Paint(const DrawList& list, const Camera& camera, int width, int height, Graphics::Target target);
    void PaintAnew() { changes.Forget(); }
    void Show();
    void StretchLast();
    PixelImage Read(Box part);

private:
    // Program stays 0 when the effect could not be loaded. Uploaded is the curve that the texture
    // holds now, so that it goes to the card only when it differs.
    struct Effect {
        unsigned Program = 0;
        unsigned Curve = 0;
        std::vector<float> Uploaded;
    };
    static void SetMode(DrawList::Mode mode);
    void LoadPages(std::span<const DrawList::Batch> batches);
    void ShowFinished() const;
    int ChooseSheet(int width, int height);
    void Upload(const DrawList& list, const Changes::View& view, std::span<const std::uint32_t> shapes) const;
    void PaintPart(const Changes::Part& part) const;
    void Hide(int first, int count) const;
    void Draw(std::span<const DrawList::Batch> batches) const;
    void Change(const Camera::Effect& how);
    Effect& Load(const std::string& name);

    struct Program {
        unsigned Name;
        // A uniform that a program doesn't have gets -1 here, and setting that one is ignored. So
        // Upload can treat all programs alike.
        int Camera, Step, Size, Veil; // where these are set
    };
    static Program Build(std::initializer_list<std::string_view> pixels);
    struct Programs {
        Program Pictures, Looks, Glyphs;
    };
    Programs plain, veiled; // the latter below what dims the whole screen
    Program hiding;         // marks only how deep it lies
    unsigned vertices, indices, array, blank;
    unsigned whole; // looks at a page without its smaller copies
    Changes changes;
    Graphics::Target target = Graphics::Target::Window;
    // `picture` takes what is painted off screen, `changed` what an effect makes of it.
    Sheet picture, changed;
    Sheet* finished = nullptr; // none: it is in the window already
    int paintedElsewhere = 0;  // so many pictures since the one in `picture`
    bool isShown = true;       // the newest
    // Both are 0 until the first picture, which tells Paint and StretchLast that there is none
    // yet.
    int lastWidth = 0, lastHeight = 0;
    bool isReshaped = false; // the window, and not all pages are as sharp yet as it needs them
    std::map<std::string, Effect> effects;
};

std::unique_ptr<Renderer> renderer;
bool failed = false; // there are no graphics here, and won't be any

}

Renderer::Program Renderer::Build(std::initializer_list<std::string_view> pixels) {
    unsigned name = Link(Corners, pixels);
    auto place = [name](const char* uniform) { return glGetUniformLocation(name, uniform); };
    return {name, place("camera"), place("step"), place("size"), place("veil")};
}

Renderer::Renderer() {
    // The whole range of distances spans twice GlyphReach texels. The \".0\" is needed because
    // this shader language doesn't turn whole numbers into floats by itself.
    std::string reach = Format("#define GLYPHS\n#define REACH {0}.0\n", 2 * GlyphReach);
    constexpr std::string_view version = "#version 300 es\n";
    auto build = [&](std::string_view veil) {
        // The version has to be the very first thing in a shader, and the defines must precede the
        // text that they choose from.
        return Programs{Build({version, veil, Pixels}), Build({version, veil, "#define LOOKS\n", Pixels}),
                        Build({version, veil, reach, Pixels})};
    };
    plain = build("");
    veiled = build("#define VEILED\n");
    hiding = Build({version, NoPixels});

    glGenVertexArrays(1, &array);
    glBindVertexArray(array);
    glGenBuffers(1, &vertices);
    glGenBuffers(1, &indices);
    glBindBuffer(GL_ARRAY_BUFFER, vertices);
    // The vertex array remembers this binding, and the fields below remember the buffer of the
    // vertices. Afterwards it is enough to bind the array.
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices);
    using Vertex = DrawList::Vertex;
    auto field = [](int location, int count, unsigned type, bool fraction, std::size_t at) {
        glEnableVertexAttribArray(location);
        glVertexAttribPointer(location, count, type, fraction, sizeof(Vertex), reinterpret_cast<void*>(at));
    };
    field(0, 3, GL_FLOAT, false, offsetof(Vertex, Place));
    field(1, 2, GL_FLOAT, false, offsetof(Vertex, On));
    field(2, 4, GL_UNSIGNED_BYTE, true, offsetof(Vertex, Tint));
    // Reads four bytes from Grey on, so Grey, Flash, Edge and Softness must stay neighbours in
    // this order, as `how` has them. A softness of 255 arrives as exactly 1.0, by which the shader
    // knows that only the rim is wanted.
    field(3, 4, GL_UNSIGNED_BYTE, true, offsetof(Vertex, Grey));
    field(4, 1, GL_FLOAT, false, offsetof(Vertex, Above));

    // While it is bound, a sampler overrules the settings of the texture itself.
    glGenSamplers(1, &whole);
    for (unsigned wrap : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
        glSamplerParameteri(whole, wrap, GL_CLAMP_TO_EDGE);
    glSamplerParameteri(whole, GL_TEXTURE_MIN_FILTER, GL_LINEAR);

    // One white pixel for batches without a page: multiplied by it, a tint stays as it is, and all
    // can go through the same programs.
    glGenTextures(1, &blank);
    glBindTexture(GL_TEXTURE_2D, blank);
    std::uint32_t white = 0xffffffff;
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, 1, 1, 0, GL_RGBA, GL_UNSIGNED_BYTE, &white);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
}

// Cover, Cut and Through work together on the alpha in the target. For an opaque picture with a
// tint of alpha 0.8, Cover writes 0.8; a mask of 0.25 cuts it to 0.8 * 0.75 = 0.6; then Through
// mixes 0.6 of the picture with 0.4 of the colours that are there. Cover and Cut must leave these
// colours untouched, hence the mask.
void Renderer::SetMode(DrawList::Mode mode) {
    using Mode = DrawList::Mode;
    bool colors = mode == Mode::Paint || mode == Mode::Through, alpha = mode != Mode::Hide;
    glColorMask(colors, colors, colors, alpha);
    switch (mode) {
    case Mode::Hide: break;
    case Mode::Paint: glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA); break;
    case Mode::Cover: glBlendFunc(GL_ONE, GL_ZERO); break;
    case Mode::Cut: glBlendFunc(GL_ZERO, GL_ONE_MINUS_SRC_ALPHA); break;
    case Mode::Through: // and fills the alpha again, or the desktop would shine through the window
        glBlendFuncSeparate(GL_DST_ALPHA, GL_ONE_MINUS_DST_ALPHA, GL_ONE, GL_ONE);
        break;
    }
}

void Renderer::Paint(const DrawList& list, const Camera& camera, int width, int height,
                     Graphics::Target newTarget) {
    // Each page must know how large it appears before LoadPages decides what is sharp enough.
    for (const DrawList::Batch& batch : list.Batches())
        if (batch.Page)
            const_cast<Texture*>(batch.Page)->Need(batch.Scale);
    const bool hasNewSize = lastWidth && (lastWidth != width || lastHeight != height);
    // Stays set over several pictures, until LoadPages finds every page ready.
    isReshaped = isReshaped || hasNewSize;
    LoadPages(list.Batches());
    lastWidth = width;
    lastHeight = height;
    Color back = camera.Background, veil = list.Veil();
    float aspect = float(width) / float(height), left = 1 - veil.A;
    // The veil is laid over the background here, as no batch paints the background: a white one
    // under a black veil of alpha 0.5 becomes 0.5 grey. The alpha of 1 keeps the window opaque.
    const Changes::View view = {width,
                                height,
                                Projection(camera, aspect),
                                {back.R * left + veil.R, back.G * left + veil.G, back.B * left + veil.B, 1}};

    const Camera::Effect& effect = camera.ScreenEffect;
    // The exchange stands first, so that the new target is kept whatever the other conditions say.
    // Pictures with an effect are not compared with earlier ones, so the next one without an
    // effect can't build on them.
    if (std::exchange(target, newTarget) != newTarget || Window::WasUncovered() || !effect.Shader.empty())
        changes.Forget();
    // Nothing differs, so the last picture still holds, and `isShown` stays as it was.
    if (effect.Shader.empty() && !changes.Look(list, view))
        return;
    isShown = false;
    if (effect.Shader.empty()) {
        // The order matters: the sheet's age says how far back changes have to be gathered, and
        // only then are the indices for these parts known and uploaded.
        int age = ChooseSheet(width, height);
        const std::vector<Changes::Part>& parts = changes.Since(age, list);
        Upload(list, view, changes.Indices());
        for (const Changes::Part& part : parts)
            PaintPart(part);
        return;
    }
    // All of it, also what is hidden: the effect may show what lies beside.
    picture.Use(width, height);
    finished = &picture;
    Upload(list, view, list.Indices());
    // Clearing obeys the colour mask, which earlier drawing may have left partly closed.
    SetMode(DrawList::Mode::Paint);
    glClear(GL_COLOR_BUFFER_BIT);
    std::span batches = list.Batches();
    Draw(batches.first(list.Spared()));
    Change(effect);
    // Goes on top of whatever Change left bound: `changed`, or still `picture` if the effect could
    // not be loaded.
    Draw(batches.subspan(list.Spared()));
}

// Where the picture is painted. Says how many pictures ago the one was painted that is there.
int Renderer::ChooseSheet(int width, int height) {
    bool inWindow = target == Graphics::Target::Window;
    std::optional<int> age = inWindow ? Window::PictureAge() : std::nullopt;
    if (!age && !(inWindow && changes.IsMoving())) { // it is kept here, and shown as a copy
        picture.Use(width, height);
        finished = &picture;
        // The picture before this one counts as 1. If two were painted in the window since
        // `picture` was last used, it is 3 pictures old.
        return std::exchange(paintedElsewhere, 0) + 1;
    }
    ++paintedElsewhere;
    // The window can tell the age of its own content, so the copies are not needed and their
    // memory is given back.
    if (age) {
        picture.Free();
        changed.Free();
    }
    finished = nullptr;
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glViewport(0, 0, width, height);
    // 0 stands for an age that is not known.
    return age.value_or(0);
}

void Renderer::Upload(const DrawList& list, const Changes::View& view,
                      std::span<const std::uint32_t> shapes) const {
    const Color& back = view.Background;
    glClearColor(back.R, back.G, back.B, back.A);
    // Uniforms belong to a single program, so each one has to be told.
    for (const Program* program : {&hiding, &plain.Pictures, &plain.Looks, &plain.Glyphs, &veiled.Pictures,
                                   &veiled.Looks, &veiled.Glyphs}) {
        glUseProgram(program->Name);
        glUniformMatrix4fv(program->Camera, 1, false, view.Projection.data());
        // Spreads the depths between 1 and -1. With three hiding shapes it is 2 / 4 = 0.5, so what
        // lies above one of them gets 0.5 and above all three -0.5. The added 1 keeps the nearest
        // inside the range and avoids a division by 0 when nothing hides.
        glUniform1f(program->Step, 2 / float(list.HidingShapes() + 1));
    }
    // Must be bound before the indices are uploaded, for the index buffer is found through it.
    glBindVertexArray(array);
    glBindBuffer(GL_ARRAY_BUFFER, vertices);
    // All vertices are needed even for a small part, because the indices count within the whole
    // list.
    glBufferData(GL_ARRAY_BUFFER, list.Vertices().size() * sizeof(DrawList::Vertex), list.Vertices().data(),
                 GL_STREAM_DRAW);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, shapes.size() * 4, shapes.data(), GL_STREAM_DRAW);
}

void Renderer::PaintPart(const Changes::Part& part) const {
    glEnable(GL_SCISSOR_TEST);
    // Limits the clearing as well as the triangles, so the rest of the older picture survives.
    glScissor(part.Left, part.Bottom, part.Width, part.Height);
    SetMode(DrawList::Mode::Paint);
    glClear(GL_COLOR_BUFFER_BIT);
    // Without hiding shapes the depth test stays off, and old depths need no clearing.
    if (part.HidingCount)
        Hide(part.FirstHiding, part.HidingCount);
    Draw(std::span(changes.Batches()).subspan(part.FirstBatch, part.BatchCount));
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_SCISSOR_TEST);
}

// What is missing is read side by side, while the first of it goes to the card. When the window gets another
// size, what is there already does until it is there more sharply.
void Renderer::LoadPages(std::span<const DrawList::Batch> batches) {
    constexpr double LongestHalt = 0.008; // where nobody waits for them
    double start = Clock::SinceStart();
    while (true) {
        Texture* next = nullptr;
        bool areSharp = true, waits = false;
        // Found out anew in every round, so in the end it tells how things stand after the last
        // loading.
        Graphics::MissesPages = false;
        for (const DrawList::Batch& batch : batches)
            if (auto* page = const_cast<Texture*>(batch.Page)) {
                page->Begin();
                if (page->IsReady())
                    continue;
                areSharp = false;
                // After a change of size, a page with any version will do for now. Otherwise one
                // that isn't ready counts as missing.
                const bool isMissing = !isReshaped || !page->Version();
                Graphics::MissesPages = Graphics::MissesPages || isMissing;
                const bool isAwaited = isMissing && Graphics::WaitsForPages;
                waits = waits || isAwaited;
                // A page that is still being read is passed over, unless someone waits for it;
                // then it is loaded regardless.
                if (!next && (isAwaited || !page->IsComing()))
                    next = page;
            }
        isReshaped = isReshaped && !areSharp;
        // The time is looked at only between two pages: if two take 5 ms each, both are loaded,
        // and the halt ends after 10. While a page is awaited, time doesn't matter.
        if (areSharp || (!waits && Clock::SinceStart() > start + LongestHalt))
            return;
        if (next)
            next->Load();
        else if (!Texture::DropRead()) // others that were begun before them, and nobody needs yet
            return;
    }
}

static void DrawTriangles(int first, int count) {
    // With an index buffer bound, the last argument is an offset in bytes: the sixth index starts
    // at 24 when counted from 0.
    glDrawElements(GL_TRIANGLES, count, GL_UNSIGNED_INT, reinterpret_cast<void*>(first * std::size_t(4)));
}

// Marks how deep the shapes lie that hide others. What is painted afterwards is left out behind them.
void Renderer::Hide(int first, int count) const {
    glEnable(GL_DEPTH_TEST);
    // Has to come before the clearing, which would otherwise leave the depths alone.
    glDepthMask(true);
    glClear(GL_DEPTH_BUFFER_BIT);
    SetMode(DrawList::Mode::Hide);
    glUseProgram(hiding.Name);
    DrawTriangles(first, count);
    // What is painted next is tested against these depths but adds none of its own, so a clear
    // picture hides nothing.
    glDepthMask(false);
}

void Renderer::Draw(std::span<const DrawList::Batch> batches) const {
    glEnable(GL_BLEND);
    for (const DrawList::Batch& batch : batches) {
        // Not loaded yet, so it is left out of this picture.
        if (batch.Page && !batch.Page->Version())
            continue;
        SetMode(batch.Blending);
        bool isText = batch.Page && batch.Page->HoldsGlyphs();
        const Color& veil = batch.Veil;
        const Programs& programs = veil.A > 0 ? veiled : plain;
        // Text comes first because the program for glyphs handles grey and flash too.
        const Program& program = isText           ? programs.Glyphs
                                 : batch.HasLooks ? programs.Looks
                                                  : programs.Pictures;
        glUseProgram(program.Name);
        if (isText)
            glUniform2f(program.Size, float(batch.Page->Width), float(batch.Page->Height));
        if (veil.A > 0)
            glUniform4f(program.Veil, veil.R, veil.G, veil.B, veil.A);
        if (batch.Page)
            const_cast<Texture*>(batch.Page)->Bind();
        else
            glBindTexture(GL_TEXTURE_2D, blank);
        // Without a sampler the page's own settings hold, which use its smaller copies.
        glBindSampler(0, batch.Shrinks ? 0 : whole);
        DrawTriangles(batch.First, batch.Count);
    }
    // Or the sampler would also overrule the settings of the textures that an effect reads.
    glBindSampler(0, 0);
}

Renderer::Effect& Renderer::Load(const std::string& name) {
    // The entry exists before anything is loaded. An effect that fails is thus remembered with
    // Program 0, and not read again for every picture.
    auto [place, isNew] = effects.try_emplace(name);
    Effect& effect = place->second;
    if (!isNew)
        return effect;
    Guarded("effect", [&] {
        std::string text = Assets::Read("effects/" + name + ".glsl");
        effect.Program = Link(EffectCorners, {EffectStart, text, EffectEnd});
        glGenTextures(1, &effect.Curve);
    });
    return effect;
}

void Renderer::Change(const Camera::Effect& how) {
    Effect& effect = Load(how.Shader);
    if (!effect.Program)
        return;
    // A texture can't be read while it is painted into, so the result needs a second sheet of the
    // same size.
    changed.Use(picture.Width, picture.Height);
    glDisable(GL_BLEND);
    glUseProgram(effect.Program);
    auto place = [&](const std::string& name) { return glGetUniformLocation(effect.Program, name.c_str()); };
    for (const auto& [name, value] : how.Vectors)
        glUniform4fv(place(name), 1, value.data());
    glUniform1i(place("picture"), 0);
    glUniform1i(place("curve"), 1);

    // Uploading acts on the active unit, so the curve's must be chosen before it is bound and
    // filled.
    glActiveTexture(GL_TEXTURE1);
    glBindTexture(GL_TEXTURE_2D, effect.Curve);
    if (effect.Uploaded != how.Curve) {
        effect.Uploaded = how.Curve;
        glTexImage2D(GL_TEXTURE_2D, 0, GL_R16F, int(how.Curve.size()), 1, 0, GL_RED, GL_FLOAT,
                     how.Curve.data());
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    }
    // Back to the first unit, which the other code here takes for granted. The picture is bound
    // only now because changed.Use may have bound its own texture there.
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, picture.Texture);
    glDrawArrays(GL_TRIANGLES, 0, 3);
    finished = &changed;
}

void Renderer::Show() {
    // Each picture is shown once; further calls do nothing until Paint makes a new one.
    if (std::exchange(isShown, true))
        return;
    if (finished)
        ShowFinished();
    else
        Window::Show(changes.Parts());
}

void Renderer::ShowFinished() const {
    auto [width, height] = Window::PixelSize();
    // Goes by the size that the window has now, so a picture of another size is stretched to fit.
    Copy(finished->Frame, finished->Width, finished->Height, 0, int(width), int(height));
    Window::Show();
}

void Renderer::StretchLast() {
    if (!lastWidth || target != Graphics::Target::Window)
        return;
    // The picture exists only in the window, so it is saved in a sheet before the window is shown
    // in its new size. Further calls find it there and just stretch it.
    if (!finished) {
        picture.Use(lastWidth, lastHeight);
        finished = &picture;
        Copy(0, lastWidth, lastHeight, picture.Frame, lastWidth, lastHeight);
        Window::Show(); // now the driver knows the new size
    }
    ShowFinished();
}

// `part` is in fractions from the lower left corner, and what lies outside is cut off. On a width
// of 1000, an X of 0.25 and a Width of 0.5 give the columns 250 to 749. The image is empty if the
// part is, or if the picture was painted straight into the window.
PixelImage Renderer::Read(Box part) {
    if (!finished)
        return {};
    float width = float(finished->Width), height = float(finished->Height);
    int left = int(Clamp01(part.X) * width + 0.5f), right = int(Clamp01(part.X + part.Width) * width + 0.5f);
    int bottom = int(Clamp01(part.Y) * height + 0.5f),
        top = int(Clamp01(part.Y + part.Height) * height + 0.5f);
    PixelImage image;
    if (left >= right || bottom >= top)
        return image;
    image.Width = right - left;
    image.Height = top - bottom;
    // Four bytes for each pixel, so that no row is padded; the alpha is dropped below.
    std::vector<std::uint32_t> pixels(std::size_t(image.Width) * image.Height);
    glBindFramebuffer(GL_FRAMEBUFFER, finished->Frame);
    glReadPixels(left, bottom, image.Width, image.Height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    image.Pixels.reserve(pixels.size() * 3);
    for (int row = image.Height - 1; row >= 0; --row) // ours count from the top
        for (int column = 0; column < image.Width; ++column) {
            std::uint32_t pixel = pixels[std::size_t(row) * image.Width + column];
            for (int shift : {0, 8, 16})
                image.Pixels.push_back(std::uint8_t(pixel >> shift));
        }
    return image;
}

// --- For the rest of the engine ---

bool Graphics::Ready() {
    if (!Window::HasPictures())
        return false;
    // Closing also clears `failed`, so the code below opens everything anew.
    if (Window::LostGraphics())
        Close();
    // The answer is kept, good or bad, and opening is not tried again until Close.
    if (renderer || failed)
        return renderer != nullptr;
    failed = true;
    Guarded("graphics", [] {
        if (Window::OpenGraphics())
            renderer = std::make_unique<Renderer>();
    });
    failed = !renderer;
    if (failed)
        Log::Write("There are no graphics here: the game goes on without pictures");
    return !failed;
}

void Graphics::Close() {
    renderer.reset();
    failed = false;
    Texture::ForgetAll();
}

void Graphics::Paint(const DrawList& list, const Camera& camera, int width, int height, Target target) {
    renderer->Paint(list, camera, width, height, target);
}
void Graphics::PaintAnew() { renderer->PaintAnew(); }
void Graphics::Show() { renderer->Show(); }
// May be called at any time: unlike the functions around it, it checks for a renderer itself.
void Graphics::StretchLast() {
    if (renderer && Window::IsShown() && Window::KeepsPicture())
        renderer->StretchLast();
}
PixelImage Graphics::Read(Box part) { return renderer->Read(part); }

}
