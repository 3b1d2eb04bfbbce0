#pragma once

#include <optional>
#include <string>
#include <vector>

namespace ORVO {

// Who may work on the levels, and what each of them may do. Passwords are kept as salted hashes only.
class Designers {
public:
    // What lies in the file; nobody when there is none.
    explicit Designers(std::string file);

    bool Empty() const { return accounts.empty(); }
    // Gives the password, which can't be read again.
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
    std::string file;
    std::vector<Account> accounts;
};

}
