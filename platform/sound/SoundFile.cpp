/*
 * Decodes an Ogg Vorbis sound held in memory into 16-bit stereo samples. The library fetches its
 * bytes through callbacks that treat the string as a file with a position, so decoding goes on
 * piece by piece as samples are asked for. Reading and seeking share the decoder's position: a
 * seek decides where the next read begins.
 */
#include "platform/sound/SoundFile.h"

#include "base/Error.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <vorbis/vorbisfile.h>

namespace ORVO {

// The decoder keeps the address of this object as its data source. So it can't be copied, and it
// lives on the heap, where moving a `SoundFile` leaves it in place.
struct SoundFile::Reader {
    std::string Bytes;
    std::size_t At = 0;
    OggVorbis_File Vorbis;

    explicit Reader(std::string bytes) : Bytes(std::move(bytes)) {
        if (ov_open_callbacks(this, &Vorbis, nullptr, 0, {Read, Seek, nullptr, Tell}) != 0)
            throw Error("is no sound");
    }
    ~Reader() { ov_clear(&Vorbis); }
    Reader(const Reader&) = delete;
    Reader& operator=(const Reader&) = delete;

    static std::size_t Read(void* to, std::size_t size, std::size_t count, void* self) {
        Reader& reader = *static_cast<Reader*>(self);
        count = std::min(count, (reader.Bytes.size() - reader.At) / size);
        std::memcpy(to, reader.Bytes.data() + reader.At, count * size);
        reader.At += count * size;
        return count;
    }
    static int Seek(void* self, ogg_int64_t offset, int from) {
        Reader& reader = *static_cast<Reader*>(self);
        ogg_int64_t start = from == SEEK_SET   ? 0
                            : from == SEEK_CUR ? ogg_int64_t(reader.At)
                                               : ogg_int64_t(reader.Bytes.size());
        // Keeps `At` within the bytes; beyond them the subtraction in `Read` would wrap around.
        if (start + offset < 0 || start + offset > ogg_int64_t(reader.Bytes.size()))
            return -1;
        reader.At = std::size_t(start + offset);
        return 0;
    }
    static long Tell(void* self) { return long(static_cast<Reader*>(self)->At); }
};

SoundFile::SoundFile(std::string bytes) : reader(std::make_unique<Reader>(std::move(bytes))) {}
SoundFile::SoundFile(SoundFile&&) = default;
SoundFile::~SoundFile() = default;

std::int64_t SoundFile::Length() const { return ov_pcm_total(&reader->Vorbis, -1); }
void SoundFile::Seek(std::int64_t sample) { ov_pcm_seek(&reader->Vorbis, sample); }

void SoundFile::Read(std::vector<std::int16_t>& samples, std::int64_t count) {
    // What comes from the middle is on both sides: OpenAL would play one alone half as loud.
    const bool isOneSide = ov_info(&reader->Vorbis, -1)->channels == 1;
    std::size_t end = samples.size() + std::size_t(count * 2);
    while (samples.size() < end) {
        char part[4096];
        // One side needs as many bytes as values are missing, since each 2-byte value is stored
        // twice: 200 missing values take 200 bytes, but 400 with two sides.
        int wanted = int(std::min(sizeof part, (end - samples.size()) * (isOneSide ? 1 : 2)));
        // May give less than was wanted, hence the loop around it.
        long size =
            ov_read(&reader->Vorbis, part, wanted, std::endian::native == std::endian::big, 2, 1, nullptr);
        if (size <= 0) // the end, or damage, which the rest won't be better for
            return;
        for (long i = 0; i < size; i += 2) {
            std::int16_t sample;
            std::memcpy(&sample, part + i, 2);
            samples.push_back(sample);
            if (isOneSide)
                samples.push_back(sample);
        }
    }
}

}
