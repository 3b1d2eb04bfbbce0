#include "backend/levels/Designers.h"

#include "backend/Assets.h"
#include "backend/levels/LevelFolder.h"

#include <crypt.h>
#include <filesystem>
#include <memory>
#include <random>

namespace ORVO {

namespace {

// Slow on purpose, with the salt in front. A `setting` is a salt or an earlier hash.
std::string Hash(const std::string& password, const std::string& setting) {
    auto data = std::make_unique<crypt_data>();
    const char* hash = crypt_r(password.c_str(), setting.c_str(), data.get());
    if (!hash || *hash == '*')
        throw Error("The password can't be hashed");
    return hash;
}

std::string Salt() {
    char salt[CRYPT_GENSALT_OUTPUT_SIZE];
    if (!crypt_gensalt_rn("$y$", 0, nullptr, 0, salt, sizeof salt))
        throw Error("There is no salt for a password");
    return salt;
}

// Without letters that look alike.
std::string NewPassword() {
    constexpr std::string_view letters = "abcdefghijkmnpqrstuvwxyz23456789";
    std::random_device random;
    std::string password;
    for (int i = 0; i < 16; ++i)
        password += letters[random() % letters.size()];
    return password;
}

bool Same(const std::string& a, const std::string& b) {
    unsigned difference = unsigned(a.size() ^ b.size());
    for (std::size_t i = 0; i < std::min(a.size(), b.size()); ++i)
        difference |= unsigned(a[i] ^ b[i]); // as long for a near miss as for any other
    return difference == 0;
}

}

Designers::Designers(std::string path) : file(std::move(path)) {
    try {
        if (std::filesystem::exists(file))
            FromJson(ReadAsset(file), accounts);
    } catch (const Error& error) {
        accounts.clear();
        damage = error.what();
    }
}

std::string Designers::Add(const std::string& name, const std::vector<std::string>& roles) {
    std::string password = NewPassword();
    std::vector<Account> more = accounts;
    std::erase_if(more, [&](const Account& account) { return account.Name == name; });
    more.push_back({name, Hash(password, Salt()), roles});
    if (!damage.empty())
        std::filesystem::rename(file, file + ".damaged");
    damage.clear();
    ReplaceFile(file, ToJson(more).Dump(true), true);
    accounts = std::move(more);
    return password;
}

std::optional<std::vector<std::string>> Designers::LogIn(const std::string& name,
                                                         const std::string& password) const {
    const Account* found = nullptr;
    for (const Account& account : accounts)
        if (account.Name == name)
            found = &account;
    static const std::string nobody = Hash("", Salt()); // an unknown name takes as long
    const std::string& kept = found ? found->PasswordHash : nobody;
    bool known = Same(Hash(password, kept), kept);
    if (!found || !known)
        return {};
    return found->Roles;
}

}
