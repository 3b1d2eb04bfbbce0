#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace ORVO {

// A sound as the build wrote it, in Ogg Vorbis: read bit by bit, as it is needed.
class SoundFile {
public:
    explicit SoundFile(std::string bytes); // an `Error` when it is damaged
    SoundFile(SoundFile&&);
    ~SoundFile();

    std::int64_t Length() const; // in samples of each side
    // Adds up to that many for each side, left and right in turn; fewer at the end.
    void Read(std::vector<std::int16_t>& samples, std::int64_t count);
    void Seek(std::int64_t sample);

private:
    struct Reader;
    std::unique_ptr<Reader> reader;
};

}
