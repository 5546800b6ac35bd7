/*
 * Offers the saved login options, and the forgetting of an account, to the rest of the program as
 * the `SavedAccounts` service. The object has its own copy of the book, so each of its three calls
 * loads the file before it reads or changes anything.
 */
#include "login/accounts_file.h"

#include "engine/base/text.h"
#include "engine/engine.h"

namespace kv {

AccountsFile::AccountsFile(Engine& engine) : accounts_(engine) {
    engine.tree.provide<SavedAccounts>(*this);
}

SavedAccounts::Options AccountsFile::options() {
    accounts_.load_file();
    return {.remember = accounts_.remember, .autologin = accounts_.autologin};
}

void AccountsFile::set_options(const Options& options) {
    accounts_.load_file();
    accounts_.remember = options.remember;
    accounts_.autologin = options.autologin;
    // `forget_passwords` saves the options, too.
    options.remember ? accounts_.save_file() : accounts_.forget_passwords();
}

void AccountsFile::forget(const std::string& login) {
    accounts_.load_file();
    // Collected first, because `remove` erases from the list being walked. One login may be saved
    // in several realms.
    std::vector<std::string> keys;
    for (const AccountRecord& account : accounts_.list)
        if (text::lower(text::trim(account.login)) == text::lower(text::trim(login)))
            keys.push_back(account.key());
    for (const std::string& key : keys) accounts_.remove(key);
}

}  // namespace kv
