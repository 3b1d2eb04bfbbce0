#include "session/LocalSaveData.h"

namespace ORVO {

namespace {

enum class Record : unsigned char {
    Header = 0,
    Class = 5,
    Text = 6,
    Reference = 9,
    Null = 10,
    End = 11,
    Library = 12,
    Texts = 17,
};
enum class Kind : unsigned char { Primitive = 0, Text = 1, Class = 4, Texts = 6 };
enum class Primitive : unsigned char { Bool = 1, Int32 = 8, Int64 = 9 };

constexpr int Library = 2; // the ids of objects follow
constexpr const char* LibraryName = "GuestHouse";

// --- Writing ---

void Put(std::string& out, std::int64_t number, int size) {
    for (int i = 0; i < size; ++i)
        out += char(std::uint64_t(number) >> 8 * i);
}
template<class E> void Put(std::string& out, E value) { out += char(value); }

// The length in groups of seven bits, the lowest first.
void PutText(std::string& out, const std::string& text) {
    std::size_t length = text.size();
    for (; length > 127; length >>= 7)
        out += char(length | 128);
    out += char(length);
    out += text;
}

// Collects the members of one record: their names and types come before all values. A list is no value but
// an object of its own, behind the whole record.
class ClassWriter {
public:
    ClassWriter(std::string name, int& nextId, std::string& lists)
        : name(std::move(name)), nextId(nextId), lists(lists), id(nextId++) {}

    template<class T> ClassWriter& operator()(const std::string& field, const T& value) {
        ++count;
        PutText(names, field);
        if constexpr (std::is_same_v<T, bool>)
            PutNumber(Primitive::Bool, value, 1);
        else if constexpr (std::is_same_v<T, int>)
            PutNumber(Primitive::Int32, value, 4);
        else if constexpr (std::is_same_v<T, std::int64_t>)
            PutNumber(Primitive::Int64, value, 8);
        else if constexpr (std::is_same_v<T, std::string>) {
            Put(kinds, Kind::Text);
            PutTextObject(values, value);
        } else if constexpr (std::is_same_v<T, std::vector<std::string>>) {
            Put(kinds, Kind::Texts);
            Put(values, Record::Reference);
            Put(values, nextId, 4);
            Put(lists, Record::Texts);
            Put(lists, nextId++, 4);
            Put(lists, std::int64_t(value.size()), 4);
            for (const std::string& text : value)
                PutTextObject(lists, text);
        } else {
            Put(kinds, Kind::Class);
            PutText(details, field);
            Put(details, Library, 4);
            PutRecord(field, value);
        }
        return *this;
    }

    std::string Finish() const {
        std::string out;
        Put(out, Record::Class);
        Put(out, id, 4);
        PutText(out, name);
        Put(out, count, 4);
        out += names + kinds + details;
        Put(out, Library, 4);
        return out + values;
    }

private:
    void PutNumber(Primitive type, std::int64_t value, int size) {
        Put(kinds, Kind::Primitive);
        Put(details, type);
        Put(values, value, size);
    }
    void PutTextObject(std::string& out, const std::string& text) {
        Put(out, Record::Text);
        Put(out, nextId++, 4);
        PutText(out, text);
    }
    template<class T> void PutRecord(const std::string& name, const std::optional<T>& record) {
        if (record)
            PutRecord(name, *record);
        else
            Put(values, Record::Null);
    }
    template<class T> void PutRecord(const std::string& name, const T& record) {
        ClassWriter writer(name, nextId, lists);
        const_cast<T&>(record).Fields(writer);
        values += writer.Finish();
    }
    // A map is a record whose members are its keys.
    template<class T> void PutRecord(const std::string& name, const OrderedMap<std::string, T>& map) {
        ClassWriter writer(name, nextId, lists);
        for (const auto& [key, value] : map)
            writer(key, value);
        values += writer.Finish();
    }

    std::string name;
    int& nextId;
    std::string& lists;
    int id;
    int count = 0;
    std::string names, kinds, details, values;
};

// --- Reading ---

class Reader {
public:
    explicit Reader(std::string_view bytes) : rest(bytes) {}

    // The record as JSON, for its members to be found by name.
    Json File() {
        Expect(Record::Header);
        Take(16);
        Expect(Record::Library);
        Take(4);
        Text();
        Json record = Object(0);
        // Behind it come the lists, in the order in which they were referred to.
        for (const auto& [name, id] : references) {
            Expect(Record::Texts);
            if (Number(4) != id)
                throw Error("a list is missing");
            record[name] = Texts();
        }
        Expect(Record::End);
        return record;
    }

private:
    std::string_view Take(std::int64_t size) {
        if (size < 0 || size > std::int64_t(rest.size()))
            throw Error("it ends too early");
        std::string_view taken = rest.substr(0, size);
        rest.remove_prefix(size);
        return taken;
    }
    std::int64_t Number(int size) {
        std::uint64_t number = 0;
        std::string_view bytes = Take(size);
        for (int i = 0; i < size; ++i)
            number |= std::uint64_t((unsigned char)bytes[i]) << 8 * i;
        return size == 4 ? std::int32_t(number) : std::int64_t(number);
    }
    std::string Text() {
        std::int64_t length = 0;
        for (int shift = 0;; shift += 7) {
            std::int64_t bits = Number(1);
            length |= (bits & 127) << shift;
            if (bits < 128)
                break;
            if (shift == 28)
                throw Error("a text has no length");
        }
        return std::string(Take(length));
    }
    template<class E> E Next() { return E(Number(1)); }
    void Expect(Record record) {
        if (Next<Record>() != record)
            throw Error("it has an unknown part");
    }

    Json Object(int depth) {
        switch (Next<Record>()) {
        case Record::Null: return {};
        case Record::Text: return TextObject();
        case Record::Texts: // older games wrote them in place
            Take(4);
            return Texts();
        case Record::Class:
            if (depth < 3)
                return Class(depth);
            break;
        default: break;
        }
        throw Error("it has an unknown part");
    }
    Json Texts() {
        Json texts = Json::EmptyList();
        for (std::int64_t left = Number(4); left > 0; --left) {
            Expect(Record::Text);
            texts.Add(TextObject());
        }
        return texts;
    }
    Json TextObject() {
        Take(4);
        return Text();
    }

    Json Class(int depth) {
        Take(4);
        Text();
        Json::Object members;
        for (std::int64_t left = Number(4); left > 0; --left)
            members.push_back({Text(), {}});
        std::string_view kinds = Take(std::int64_t(members.size()));
        std::vector<Primitive> primitives;
        for (char kind : kinds)
            if (Kind(kind) == Kind::Primitive)
                primitives.push_back(Next<Primitive>());
            else if (Kind(kind) == Kind::Class) {
                Text();
                Take(4);
            }
        Take(4);
        auto primitive = primitives.begin();
        for (std::size_t i = 0; i < members.size(); ++i)
            if (Kind(kinds[i]) == Kind::Primitive)
                members[i].Value = Value(*primitive++);
            else if (depth == 0 && !rest.empty() && Record(rest.front()) == Record::Reference) {
                Take(1);
                references.emplace_back(members[i].Name, Number(4));
            } else
                members[i].Value = Object(depth + 1);
        return Json(std::move(members));
    }

    Json Value(Primitive type) {
        switch (type) {
        case Primitive::Bool: return Number(1) != 0;
        case Primitive::Int32: return Number(4);
        case Primitive::Int64: return Number(8);
        }
        throw Error("it has a value of an unknown type");
    }

    std::string_view rest;
    std::vector<std::pair<std::string, std::int64_t>> references;
};

}

std::string WriteLocalSaveData(const LocalSaveData& data) {
    std::string out;
    Put(out, Record::Header);
    for (int number : {1, -1, 1, 0}) // root, no header, version 1.0
        Put(out, number, 4);
    Put(out, Record::Library);
    Put(out, Library, 4);
    PutText(out, LibraryName);

    int nextId = 1;
    std::string lists;
    ClassWriter writer("LocalSaveData", nextId, lists);
    nextId = Library + 1;
    const_cast<LocalSaveData&>(data).Fields(writer);
    out += writer.Finish() + lists;
    Put(out, Record::End);
    return out;
}

LocalSaveData ReadLocalSaveData(std::string_view bytes) {
    return FromJson<LocalSaveData>(Reader(bytes).File());
}

}
