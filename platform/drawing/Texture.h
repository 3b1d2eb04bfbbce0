#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <future>
#include <vector>

namespace ORVO {

// Pixels on the graphics card. They go there when something is first drawn with them, and again after
// the window was closed and opened.
struct Texture {
    int Width = 0, Height = 0;
    float Detail = 1; // the card has so much of each side's pixels

    Texture();
    virtual ~Texture();
    Texture(const Texture&) = delete;
    Texture& operator=(const Texture&) = delete;

    // The next frame is drawn with it: a pixel of it takes so many on the screen, where it is largest.
    void Need(float newScale);
    void Load();            // brings it to the card
    void Bind();            // to be drawn with, as it is there
    virtual void Begin() {} // it will be needed soon: reads what takes long beside the game
    virtual bool HoldsGlyphs() const { return false; }
    bool IsReady() const { return name && IsSharp() && !IsRead(); }
    int Version() const { return name ? version : 0; } // on the card, each time another; 0: it isn't there
    virtual bool IsComing() const { return false; }    // it has to be read first

    static void ForgetAll(); // the graphics are gone
    // Before each frame. When there are too many on the card, those that were seen longest ago go.
    static void MakeRoom();
    static bool DropRead(); // the next one that has been read, for the others' sake
    static void WarmUp(); // after it: while there is plenty of room, the next one is read before it is needed

protected:
    void LeaveCard();
    virtual void Upload() = 0;                    // into the bound texture; called once
    virtual void Refresh() {}                     // the same; called whenever it is drawn with
    virtual bool IsRead() const { return false; } // what the card doesn't have yet
    virtual void Forget() {}                      // that
    virtual bool IsSharp() const { return true; } // for how large it is drawn
    bool OnCard() const { return name; }

    std::size_t bytes = 0; // on the card, set by `Upload`
    float scale = 1;       // in which it was needed last

private:
    static std::size_t AllBytes();
    static Texture* NextRead();
    // Two of them close over the screen, and are the largest of all: who waits for them sees the game halt.
    bool IsDoor() const { return Height > 1080 && Height > Width; }
    static void DropUnseen();
    unsigned name = 0;
    int version = 0;
    int seen = 0; // in which frame, or the one to come
};

// Pixels with smaller copies of themselves, each half as large, for what is drawn small.
struct MipLevels {
    struct Level {
        int Width, Height;
        std::vector<std::uint32_t> Pixels; // rows from the top; red in the lowest byte, premultiplied
    };
    std::vector<Level> Levels;
    // At a part of its size, between 0.5 and 1, with the smaller copies.
    static MipLevels Of(Level whole, float part = 1);
};

// A page of the atlas, or any other picture that doesn't change.
struct PictureTexture : Texture {
    using Reader = std::function<MipLevels::Level()>;
    explicit PictureTexture(Reader read) : read(std::move(read)) {}
    ~PictureTexture() override;
    void Begin() override;
    bool IsComing() const override { return !IsRead(); }

    // The atlas is drawn for a window of 1080 lines. A smaller one gets smaller pages: a phone of 720 lines
    // needs less than half the memory, and nobody sees a difference. When a player turns the window, the old
    // pages stay until the new ones have been read.
    bool OfAtlas = false;
    static void FitAtlas(int lines, bool isPlayed = false);

protected:
    void Upload() override;
    bool IsRead() const override;
    void Forget() override;
    bool IsSharp() const override { return spared <= SparedAt(scale, shown); }

private:
    float Part() const { return OfAtlas ? part : 1; }
    // So many of the larger copies are not looked at; fewer soon, as the camera comes nearer.
    static int SparedAt(float newScale, float part);
    int SparedSoon() const { return SparedAt(scale * 1.3f, Part()); }

    static float part; // of its size, that the atlas is shown in
    static int coming; // pixels that are being read, or wait for the card
    float shown = 1;   // the part that is on the card
    int spared = 0;    // there
    Reader read;
    std::future<MipLevels> reading;
};

}
