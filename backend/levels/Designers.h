#pragma once

#include <optional>
#include <string>
#include <vector>

namespace ORVO {

// Who may work on the levels, and what each of them may do. Passwords are kept as salted hashes only.
class Designers {
public:
    // What lies in the file; nobody when there is none, or it can't be read.
    explicit Designers(std::string file);

    bool Empty() const { return accounts.empty(); }
    const std::string& Damage() const { return damage; } // why the file can't be read; "" when it is whole
    // Gives the password, which can't be read again. A damaged file stays beside the new one.
    std::string Add(const std::string& name, const std::vector<std::string>& roles);
    // The roles of who knows the password.
    std::optional<std::vector<std::string>> LogIn(const std::string& name, const std::string& password) const;

private:
    struct Account {
        std::string Name, PasswordHash;
        std::vector<std::string> Roles;

        template<class Archive> void Fields(Archive& a) {
            a("Name", Name)("PasswordHash", PasswordHash)("Roles", Roles);
        }
    };
    std::string file, damage;
    std::vector<Account> accounts;
};

}
