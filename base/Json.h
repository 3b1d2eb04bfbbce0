#pragma once

#include "base/Error.h"
#include "base/OrderedMap.h"
#include "base/Text.h"

#include <cstdint>
#include <limits>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <variant>
#include <vector>

namespace ORVO {

// Any JSON value. Objects keep the order of their keys, because the game reads meaning into it.
class Json {
public:
    struct Member;
    using List = std::vector<Json>;
    using Object = std::vector<Member>;

    Json() = default;
    Json(std::nullptr_t);
    Json(bool value);
    Json(std::int64_t number);
    template<class T, std::enable_if_t<(std::is_integral_v<T> || std::is_enum_v<T>)&&!std::is_same_v<T, bool>,
                                       int> = 0>
    Json(T number);
    Json(double number);
    Json(float number); // 0.1f is written as 0.1
    Json(const char* text);
    Json(std::string_view text);
    Json(std::string text);
    Json(List list);
    Json(Object object);

    static Json EmptyList();
    static Json EmptyObject();

    // Unreadable text, also with something behind the value, gives none and, if asked for, the reason.
    static std::optional<Json> Parse(std::string_view text, std::string* reason = nullptr);
    // The same, as an `Error`.
    static Json ParseOrThrow(std::string_view text);

    // On one line, or indented for files that people edit.
    std::string Dump(bool indented = false) const;

    bool IsNull() const { return value.index() == 0; }
    bool IsBool() const { return std::holds_alternative<bool>(value); }
    bool IsNumber() const { return IsInteger() || std::holds_alternative<double>(value); }
    bool IsInteger() const { return std::holds_alternative<std::int64_t>(value); }
    bool IsText() const { return std::holds_alternative<std::string>(value); }
    bool IsList() const { return std::holds_alternative<List>(value); }
    bool IsObject() const { return std::holds_alternative<Object>(value); }

    // These throw an `Error` when the value is of another kind. Whole real numbers count as integers.
    bool AsBool() const;
    std::int64_t AsInteger() const;
    int AsInt() const;
    double AsReal() const;
    const std::string& AsText() const;
    const List& Items() const;
    List& Items();
    const Object& Members() const;
    Object& Members();

    // The value as text whatever its kind: texts as they are, everything else as JSON.
    std::string AnyText() const;

    // The member of an object; none when it is absent or this is no object.
    const Json* Find(std::string_view key) const;
    Json* Find(std::string_view key) { return const_cast<Json*>(static_cast<const Json*>(this)->Find(key)); }
    const Json& At(std::string_view key) const; // throws when absent
    // The member of that name, added when it is new. A null value becomes an object first.
    Json& operator[](std::string_view key);
    bool Remove(std::string_view key);
    void Add(Json item); // to a list; a null value becomes one first

    friend bool operator==(const Json& a, const Json& b);

private:
    std::variant<std::monostate, bool, std::int64_t, double, std::string, List, Object> value;
};

struct Json::Member {
    std::string Name;
    Json Value;
    friend bool operator==(const Member&, const Member&);
};

template<class T,
         std::enable_if_t<(std::is_integral_v<T> || std::is_enum_v<T>)&&!std::is_same_v<T, bool>, int>>
Json::Json(T number) : Json(std::int64_t(number)) {}

// Records are mapped by a line a field:
//
//     struct Goal {
//         int Needed = 0;
//         template<class Archive> void Fields(Archive& a) { a("Needed", Needed); }
//     };
//
// They are written in that order and read by name: unknown keys are ignored, absent ones and null
// leave the field as it is. Enumerations are integers. A value that doesn't fit throws an `Error`
// that names the way to it, like "Goals[2].Needed".
template<class T> Json ToJson(const T& value);
template<class T> void FromJson(const Json& json, T& value);

template<class T> T FromJson(const Json& json) {
    T value{};
    FromJson(json, value);
    return value;
}

namespace JsonDetail {

// Throws the error again with one more step of the way to the value that doesn't fit.
[[noreturn]] void Rethrow(const Error& error, const std::string& where);

class Writer {
public:
    explicit Writer(Json::Object& object) : object(object) {}
    template<class T> Writer& operator()(const char* name, T& field) {
        if constexpr (requires { field.has_value(); }) {
            if (field.has_value())
                object.push_back({name, ToJson(*field)});
        } else
            object.push_back({name, ToJson(field)});
        return *this;
    }

private:
    Json::Object& object;
};

class Reader {
public:
    explicit Reader(const Json& json, const std::vector<std::string_view>* only = nullptr)
        : json(json), only(only) {}
    template<class T> Reader& operator()(const char* name, T& field) {
        const Json* member = Wanted(name) ? json.Find(name) : nullptr;
        if (member && !member->IsNull()) {
            try {
                FromJson(*member, field);
            } catch (const Error& error) {
                Rethrow(error, name);
            }
        }
        return *this;
    }

private:
    bool Wanted(std::string_view name) const;
    const Json& json;
    const std::vector<std::string_view>* only;
};

template<class T> struct IsMap : std::false_type {};
template<class K, class V> struct IsMap<OrderedMap<K, V>> : std::true_type {};

std::int64_t Whole(const Json& json, std::int64_t least, std::int64_t most);

}

template<class T> Json ToJson(const T& value) {
    if constexpr (std::is_constructible_v<Json, const T&>)
        return Json(value);
    else if constexpr (
        requires {
            value->Fields;
            value.get();
        } ||
        requires { value.get(); })
        return value ? ToJson(*value) : Json();
    else if constexpr (requires { value.has_value(); })
        return value ? ToJson(*value) : Json();
    else if constexpr (JsonDetail::IsMap<T>::value) {
        Json::Object object;
        for (const auto& [key, entry] : value) {
            if constexpr (std::is_enum_v<std::decay_t<decltype(key)>>)
                object.push_back({ToText(std::int64_t(key)), ToJson(entry)});
            else
                object.push_back({ToText(key), ToJson(entry)});
        }
        return Json(std::move(object));
    } else if constexpr (requires {
                             value.begin();
                             value.size();
                         }) {
        Json::List list;
        for (const auto& item : value)
            list.push_back(ToJson(item));
        return Json(std::move(list));
    } else {
        Json::Object object;
        JsonDetail::Writer writer(object);
        const_cast<T&>(value).Fields(writer);
        return Json(std::move(object));
    }
}

template<class T> void FromJson(const Json& json, T& value) {
    if constexpr (std::is_same_v<T, Json>)
        value = json;
    else if constexpr (std::is_same_v<T, bool>)
        value = json.AsBool();
    else if constexpr (std::is_enum_v<T>)
        value = T(JsonDetail::Whole(json, INT32_MIN, INT32_MAX));
    else if constexpr (std::is_integral_v<T>) {
        constexpr bool small = sizeof(T) < 8;
        value = T(JsonDetail::Whole(json, small ? std::int64_t(std::numeric_limits<T>::min()) : INT64_MIN,
                                    small ? std::int64_t(std::numeric_limits<T>::max()) : INT64_MAX));
    } else if constexpr (std::is_floating_point_v<T>)
        value = T(json.AsReal());
    else if constexpr (std::is_same_v<T, std::string>)
        value = json.AsText();
    else if constexpr (requires { value.get(); }) { // shared and unique records
        if (json.IsNull())
            value = nullptr;
        else {
            using Record = std::decay_t<decltype(*value)>;
            auto record = std::make_unique<Record>();
            FromJson(json, *record);
            value = std::move(record);
        }
    } else if constexpr (requires { value.has_value(); }) {
        if (json.IsNull())
            value.reset();
        else
            FromJson(json, value.emplace());
    } else if constexpr (JsonDetail::IsMap<T>::value) {
        value.Clear();
        for (const Json::Member& member : json.Members()) {
            using Key = std::decay_t<decltype(value.begin()->first)>;
            try {
                if constexpr (std::is_same_v<Key, std::string>)
                    FromJson(member.Value, value[member.Name]);
                else
                    FromJson(member.Value, value[Key(ParseInt(member.Name))]);
            } catch (const Error& error) {
                JsonDetail::Rethrow(error, member.Name);
            }
        }
    } else if constexpr (requires {
                             value.begin();
                             value.size();
                         }) {
        const Json::List& items = json.Items();
        if constexpr (requires { value.clear(); }) {
            value.clear();
            value.resize(items.size());
        } else if (items.size() != value.size())
            throw Error("has " + std::to_string(items.size()) + " entries in place of " +
                        std::to_string(value.size()));
        for (std::size_t i = 0; i < items.size(); ++i)
            try {
                if constexpr (std::is_same_v<T, std::vector<bool>>)
                    value[i] = items[i].AsBool();
                else if (!items[i].IsNull())
                    FromJson(items[i], value[i]);
            } catch (const Error& error) {
                JsonDetail::Rethrow(error, "[" + std::to_string(i) + "]");
            }
    } else {
        json.Members();
        JsonDetail::Reader reader(json);
        value.Fields(reader);
    }
}

// Fills only the named fields of a record.
template<class T>
void FieldsFromJson(const Json& json, T& value, const std::vector<std::string_view>& names) {
    json.Members();
    JsonDetail::Reader reader(json, &names);
    value.Fields(reader);
}

}
