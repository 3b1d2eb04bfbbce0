/*
 * JSON text is turned into value trees and back, and misfits in stored data are located and cut
 * out. Reading runs through the library's event parser, whose callbacks grow the tree directly;
 * writing walks the tree recursively. The typed accessors throw an Error without a place, and
 * Rethrow adds the place step by step while the error climbs out of nested records. ReadWhatFits
 * follows that way to remove a value and reads again.
 */
#include "base/Json.h"

#include "base/Salvage.h"

#include <algorithm>
#include <cmath>
#include <nlohmann/json.hpp>

namespace ORVO {

namespace {

// Deeper nesting than any of our files has; it keeps a hostile one from exhausting the stack.
constexpr int MostLevels = 200;

// Builds our values while the library reads the text.
class Builder : public nlohmann::json_sax<nlohmann::ordered_json> {
public:
    Json Root;
    std::string Reason;

    bool null() override { return Put(Json()); }
    bool boolean(bool value) override { return Put(value); }
    bool number_integer(number_integer_t value) override { return Put(std::int64_t(value)); }
    // Integers are kept as signed 64-bit numbers. 9223372036854775808, one more than fits, becomes
    // a real number instead of turning negative.
    bool number_unsigned(number_unsigned_t value) override {
        return value > std::uint64_t(INT64_MAX) ? Put(double(value)) : Put(std::int64_t(value));
    }
    bool number_float(number_float_t value, const string_t&) override { return Put(double(value)); }
    bool string(string_t& value) override { return Put(std::move(value)); }
    bool binary(binary_t&) override { return false; }
    bool start_object(std::size_t) override { return Open(Json::EmptyObject()); }
    bool end_object() override { return Close(); }
    bool start_array(std::size_t) override { return Open(Json::EmptyList()); }
    bool end_array() override { return Close(); }
    bool key(string_t& name) override {
        keys.back() = std::move(name);
        return true;
    }
    bool parse_error(std::size_t, const std::string&, const nlohmann::detail::exception& error) override {
        Reason = error.what();
        if (std::size_t colon = Reason.find("] "); colon != std::string::npos)
            Reason = Reason.substr(colon + 2);
        return false;
    }

private:
    // Hangs the value into the innermost open container, or makes it the root, and returns where
    // it now lives. That address holds while the value is open, since nothing but the innermost
    // container grows, and its earlier entries are closed by then.
    Json* Place(Json value) {
        if (open.empty()) {
            Root = std::move(value);
            return &Root;
        }
        if (open.back()->IsList()) {
            open.back()->Items().push_back(std::move(value));
            return &open.back()->Items().back();
        }
        Json& member = (*open.back())[keys.back()]; // of a repeated key the last value counts
        member = std::move(value);
        return &member;
    }
    bool Put(Json value) {
        Place(std::move(value));
        return true;
    }
    bool Open(Json value) {
        // With 200 containers open the next one is refused; returning false makes the library
        // stop.
        if (open.size() >= MostLevels) {
            Reason = "nested too deeply";
            return false;
        }
        open.push_back(Place(std::move(value)));
        keys.emplace_back();
        return true;
    }
    bool Close() {
        open.pop_back();
        keys.pop_back();
        return true;
    }

    std::vector<Json*> open;
    std::vector<std::string> keys;
};

void WriteText(std::string& out, const std::string& text) {
    out += '"';
    for (unsigned char c : WellFormed(text)) { // what is written can always be read again
        static const char* hex = "0123456789abcdef";
        switch (c) {
        case '"': out += "\\\""; break;
        case '\\': out += "\\\\"; break;
        case '\n': out += "\\n"; break;
        case '\r': out += "\\r"; break;
        case '\t': out += "\\t"; break;
        default:
            if (c < 0x20) {
                out += "\\u00";
                out += {hex[c >> 4], hex[c & 15]};
            } else
                out += char(c);
        }
    }
    out += '"';
}

void NewLine(std::string& out, int depth) {
    out += '\n';
    out.append(std::size_t(depth) * 2, ' ');
}

bool IsSmall(const Json& json) { return !json.IsObject() && !json.IsList(); }

// Integers are tested before numbers in general, because IsNumber is true for both and a detour
// through double would lose digits beyond 2^53. JSON has no infinity or NaN, so these are written
// as 0.
void Write(std::string& out, const Json& json, bool indented, int depth) {
    if (json.IsNull())
        out += "null";
    else if (json.IsBool())
        out += json.AsBool() ? "true" : "false";
    else if (json.IsInteger())
        out += std::to_string(json.AsInteger());
    else if (json.IsNumber())
        out += std::isfinite(json.AsReal()) ? ToText(json.AsReal()) : "0";
    else if (json.IsText())
        WriteText(out, json.AsText());
    else if (json.IsList()) {
        // A single list or object among the items gives all of them lines of their own: indented,
        // [1, 2] stays whole, while [1, [2]] takes four lines.
        bool broken = false; // lists of plain values stay on one line
        for (const Json& item : json.Items())
            broken = broken || (indented && !IsSmall(item));
        out += '[';
        for (std::size_t i = 0; i < json.Items().size(); ++i) {
            if (i > 0)
                out += indented && !broken ? ", " : ",";
            if (broken)
                NewLine(out, depth + 1);
            Write(out, json.Items()[i], indented, depth + 1);
        }
        if (broken)
            NewLine(out, depth);
        out += ']';
    } else {
        out += '{';
        bool first = true;
        for (const Json::Member& member : json.Members()) {
            if (!first)
                out += ',';
            first = false;
            if (indented)
                NewLine(out, depth + 1);
            WriteText(out, member.Name);
            out += indented ? ": " : ":";
            Write(out, member.Value, indented, depth + 1);
        }
        if (indented && !first)
            NewLine(out, depth);
        out += '}';
    }
}

// The text begins with "is" because the way to the value is put before it later: "Goals[2].Needed"
// and "is a text in place of a whole number".
[[noreturn]] void Misfit(const Json& json, const char* wanted) {
    const char* found = json.IsNull()     ? "null"
                        : json.IsBool()   ? "true or false"
                        : json.IsNumber() ? "a number"
                        : json.IsText()   ? "a text"
                        : json.IsList()   ? "a list"
                                          : "an object";
    throw Error(std::string("is ") + found + " in place of " + wanted);
}

}

Json::Json(std::nullptr_t) {}
Json::Json(bool value) : value(value) {}
Json::Json(std::int64_t number) : value(number) {}
Json::Json(double number) : value(number) {}
// Widening 0.1f directly would give 0.10000000149011612; through its text it becomes the double
// nearest to 0.1.
Json::Json(float number) : value(ParseReal(ToText(number))) {}
Json::Json(const char* text) : value(std::string(text)) {}
Json::Json(std::string_view text) : value(std::string(text)) {}
Json::Json(std::string text) : value(std::move(text)) {}
Json::Json(List list) : value(std::move(list)) {}
Json::Json(Object object) : value(std::move(object)) {}
Json Json::EmptyList() { return Json(List{}); }
Json Json::EmptyObject() { return Json(Object{}); }
// The kind counts as well: integer 1 and real 1.0 are unequal, and so are objects with the same
// members in another order.
bool operator==(const Json& a, const Json& b) { return a.value == b.value; }
bool operator==(const Json::Member& a, const Json::Member& b) {
    return a.Name == b.Name && a.Value == b.Value;
}

std::optional<Json> Json::Parse(std::string_view text, std::string* reason) {
    Builder builder;
    if (nlohmann::ordered_json::sax_parse(text, &builder))
        return std::move(builder.Root);
    if (reason)
        *reason = builder.Reason;
    return std::nullopt;
}

Json Json::ParseOrThrow(std::string_view text) {
    std::string reason;
    if (std::optional<Json> json = Parse(text, &reason))
        return std::move(*json);
    throw Error("Unreadable JSON: " + reason);
}

std::string Json::Dump(bool indented) const {
    std::string out;
    Write(out, *this, indented, 0);
    return out;
}

bool Json::AsBool() const {
    if (!IsBool())
        Misfit(*this, "true or false");
    return std::get<bool>(value);
}

std::int64_t Json::AsInteger() const {
    if (IsInteger())
        return std::get<std::int64_t>(value);
    // The bound lies just below 2^63, so the conversion can't overflow, and NaN and infinity fail
    // the comparison. 3.0 gives 3, while 3.5 is a misfit.
    if (const double* real = std::get_if<double>(&value))
        if (std::fabs(*real) < 9.2e18 && *real == std::trunc(*real))
            return std::int64_t(*real);
    Misfit(*this, "a whole number");
}

int Json::AsInt() const { return int(JsonDetail::Whole(*this, INT32_MIN, INT32_MAX)); }

double Json::AsReal() const {
    if (const double* real = std::get_if<double>(&value))
        return *real;
    if (!IsInteger())
        Misfit(*this, "a number");
    return double(std::get<std::int64_t>(value));
}

const std::string& Json::AsText() const {
    if (!IsText())
        Misfit(*this, "a text");
    return std::get<std::string>(value);
}

const Json::List& Json::Items() const {
    if (!IsList())
        Misfit(*this, "a list");
    return std::get<List>(value);
}
Json::List& Json::Items() { return const_cast<List&>(static_cast<const Json*>(this)->Items()); }

const Json::Object& Json::Members() const {
    if (!IsObject())
        Misfit(*this, "an object");
    return std::get<Object>(value);
}
Json::Object& Json::Members() { return const_cast<Object&>(static_cast<const Json*>(this)->Members()); }

std::string Json::AnyText() const { return IsText() ? AsText() : Dump(); }

const Json* Json::Find(std::string_view key) const {
    if (const Object* object = std::get_if<Object>(&value))
        for (const Member& member : *object)
            if (member.Name == key)
                return &member.Value;
    return nullptr;
}

const Json& Json::At(std::string_view key) const {
    if (const Json* found = Find(key))
        return *found;
    throw Error("\"" + std::string(key) + "\" is missing");
}

// The reference lasts until the object gains or loses a member, which may move the others. On a
// value that is neither null nor an object, Members throws.
Json& Json::operator[](std::string_view key) {
    if (IsNull())
        value = Object{};
    if (Json* found = Find(key))
        return *found;
    Members().push_back({std::string(key), Json()});
    return Members().back().Value;
}

bool Json::Remove(std::string_view key) {
    Object& members = Members();
    for (auto member = members.begin(); member != members.end(); ++member)
        if (member->Name == key) {
            members.erase(member);
            return true;
        }
    return false;
}

void Json::Add(Json item) {
    if (IsNull())
        value = List{};
    Items().push_back(std::move(item));
}

namespace JsonDetail {

namespace {

// Carries the way in separate steps beside the finished text, so that outer levels can put theirs
// in front and takeOut can follow it.
struct Misplaced : Error {
    Misplaced(std::vector<std::string> way, const std::string& reason)
        : Error(Write(way) + " " + reason), Way(std::move(way)), Reason(reason) {}
    std::vector<std::string> Way; // from the outside: names, and places in lists like "[2]"
    std::string Reason;

private:
    static std::string Write(const std::vector<std::string>& way) {
        std::string text;
        for (const std::string& step : way)
            text += (text.empty() || step.starts_with('[') ? "" : ".") + step;
        return text;
    }
};

}

// The first call meets a plain Error and takes its text as the reason; later calls keep that
// reason and lengthen the way at its front. "is out of range" becomes "Needed is out of range",
// then "[2].Needed is out of range".
void Rethrow(const Error& error, const std::string& where) {
    auto inner = dynamic_cast<const Misplaced*>(&error);
    std::vector<std::string> way = {where};
    if (inner)
        way.insert(way.end(), inner->Way.begin(), inner->Way.end());
    throw Misplaced(std::move(way), inner ? inner->Reason : error.what());
}

bool Reader::Wanted(std::string_view name) const {
    // Without a list of names all fields are read; with one, the rest are treated as absent and
    // keep their values.
    if (!only)
        return true;
    for (std::string_view wanted : *only)
        if (wanted == name)
            return true;
    return false;
}

std::int64_t Whole(const Json& json, std::int64_t least, std::int64_t most) {
    std::int64_t number = json.AsInteger();
    if (number < least || number > most)
        throw Error("is out of range");
    return number;
}

}

// Calls read until it no longer throws, taking one value out after each failure, so read must bear
// being repeated from the start. The problems are returned in the order in which they were met.
std::vector<std::string> ReadWhatFits(Json json, Cost cost, const std::function<void(const Json&)>& read) {
    struct Entry {
        Json::List* Holder;
        std::size_t Place;
    };
    std::vector<Entry>
        lost; // they go at the end: until then all problems are named by their place in the file
    // False when nothing is left to be taken out.
    auto takeOut = [&](const std::vector<std::string>& way) {
        Json* holder = &json;
        for (std::size_t step = 0; step < way.size(); ++step) {
            const std::size_t place = holder->IsList() ? std::stoul(way[step].substr(1)) : 0;
            Json* inside = holder->IsList() ? &holder->Items()[place] : holder->Find(way[step]);
            // A value already absent or null can't be taken out again, and going on would repeat
            // the same failure forever.
            if (!inside || inside->IsNull())
                return false;
            // With Cost::Entry the outermost list entry on the way goes as a whole: a bad
            // Goals[2].Needed costs Goals[2]. Otherwise just Needed is removed.
            const bool isLost = holder->IsList() && cost == Cost::Entry;
            if (isLost)
                lost.push_back({&holder->Items(), place});
            // What lies deeper may stand in a text.
            if (isLost || step + 1 == way.size() || !(inside->IsList() || inside->IsObject())) {
                // A null keeps the later entries at their places; a removed member leaves its
                // field at whatever the record had.
                if (holder->IsList())
                    *inside = nullptr;
                else
                    holder->Remove(way[step]);
                return true;
            }
            holder = inside;
        }
        return false;
    };

    std::vector<std::string> problems;
    while (true)
        try {
            read(json);
            break;
        } catch (const Error& error) {
            auto misplaced = dynamic_cast<const JsonDetail::Misplaced*>(&error);
            // An error that names no place, or a place where nothing is left, goes on to the
            // caller.
            if (!misplaced || !takeOut(misplaced->Way))
                throw;
            problems.push_back(error.what());
        }
    // Higher places go first, since erasing shifts what follows: of entries 1 and 4, taking 1
    // first would make 4 into 3.
    std::sort(lost.begin(), lost.end(), [](const Entry& a, const Entry& b) { return a.Place > b.Place; });
    for (const Entry& entry : lost)
        entry.Holder->erase(entry.Holder->begin() + std::ptrdiff_t(entry.Place));
    // The last reading still saw nulls in place of the lost entries; this one sees the shortened
    // lists, and its errors reach the caller.
    if (!lost.empty())
        read(json);
    return problems;
}

}
