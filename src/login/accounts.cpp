/*
 * Reads the saved accounts from a config file and merges its own changes into whatever is stored
 * by the time it writes. `read` builds a book, bringing old records to today's form, and `written`
 * makes the text. `known_` holds the book as last read or last handed over for saving; `save_file`
 * hands over a function that applies the difference between it and the present book to the stored
 * text. Edits therefore belong after `load_file` and before `save_file`.
 */
#include "login/accounts.h"

#include <fmt/format.h>

#include <algorithm>

#include "core/login_servers.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/engine.h"
#include "engine/files/config_file.h"

namespace kv {
namespace {

// Stored as "servers_v" beside the "server" indices and given to `from_index` on reading, so that
// an index is read by the numbering it was written in. It has to fit what `to_index` gives.
constexpr int REALM_INDEX_VERSION = 2;

// A record without "sid" gets its realm from older entries: a "custom_host" that is not blank
// means the local realm, otherwise the "server" index is looked up. A missing world or proxy
// becomes -1.
AccountRecord read_account(const ConfigFile& file, std::string_view section,
                           const PasswordCipher& cipher) {
    const auto text = [&](const char* key) { return file.get(section, key).as_text(); };
    const auto number = [&](const char* key, int otherwise) {
        return file.get(section, key).as_int(otherwise);
    };
    AccountRecord account{.login = text("login"),
                          .sid = text("sid"),
                          .password = cipher.decrypt_password(text("password")),
                          .game_server = saturated<int>(number("game_server", -1)),
                          .proxy = saturated<int>(number("proxy", -1)),
                          .addr = text("addr"),
                          .used = number("used", 0)};
    if (!account.sid.empty()) return account;
    account.sid = text::trim(text("custom_host")).empty()
                      ? LoginServers::from_index(number("server", 0),
                                                 file.get("options", "servers_v").as_int())
                      : LoginServers::LOCAL_REALM_ID;
    return account;
}

// As the first versions named it in "last".
std::string old_key(const ConfigFile& file, std::string_view section) {
    const auto text = [&](const char* key) { return text::trim(file.get(section, key).as_text()); };
    const std::string host = text("custom_host");
    // Login "Hero" with server 2 gives "hero@#2"; with the custom host "home" it gives
    // "hero@home".
    return fmt::format(
        "{}@{}", text::lower(text("login")),
        host.empty() ? fmt::format("#{}", file.get(section, "server").as_int()) : host);
}

void read(const ConfigFile& file, const PasswordCipher& cipher, AccountBook& book) {
    const auto option = [&](std::string_view key) { return file.get("options", key); };
    book.remember = option("remember").as_bool(true);
    book.autologin = option("autologin").as_bool();
    book.debug = option("debug").as_bool();
    book.server = option("server").as_text();
    book.last_addr = option("last_addr").as_text();
    book.last = option("last").as_text();

    // A copy, because the loop rewrites `book.last` in today's form while the sections still have
    // to be compared with what the file said.
    const std::string marked = book.last;
    for (const auto& [section, entries] : file.sections()) {
        if (!section.starts_with("acc_")) continue;
        const AccountRecord account = read_account(file, section, cipher);
        if (account.login.empty()) continue;
        const std::string key = account.key();
        if (marked == key || marked == old_key(file, section)) book.last = key;
        // Of two sections with the same key the first wins; `put` alone would let the later one
        // replace it.
        if (!book.find(key)) book.put(account);
    }
}

// The file is built anew, so entries that `read` does not take into the book are dropped. An empty
// password is stored as "" without passing the cipher.
std::string written(const AccountBook& book, const PasswordCipher& cipher) {
    ConfigFile file;
    const auto option = [&](const char* key, Value value) {
        file.set("options", key, std::move(value));
    };
    option("servers_v", REALM_INDEX_VERSION);
    option("remember", book.remember);
    option("autologin", book.autologin);
    option("last", book.last);
    option("debug", book.debug);
    option("server", book.server);
    option("last_addr", book.last_addr);
    // Numbered in list order, so an account may move to another section from one save to the next.
    // Its key identifies it, not the number.
    for (int number = 0; const AccountRecord& account : book.list) {
        const std::string section = fmt::format("acc_{}", number++);
        const auto set = [&](const char* key, Value value) {
            file.set(section, key, std::move(value));
        };
        set("login", account.login);
        set("sid", account.sid);
        set("server", LoginServers::to_index(account.sid));  // for older versions
        set("password", account.password.empty() ? "" : cipher.encrypt_password(account.password));
        set("used", account.used);
        set("game_server", account.game_server);
        set("proxy", account.proxy);
        set("addr", account.addr);
    }
    return file.text();
}

}  // namespace

// " Hero" and "hero" in realm x both give "hero@x". The case of the realm's id does count.
std::string AccountRecord::key() const { return text::lower(text::trim(login)) + "@" + sid; }

// --- the book ---

std::optional<AccountRecord> AccountBook::find(std::string_view key) const {
    const auto found = std::ranges::find(list, key, &AccountRecord::key);
    // A copy: changes to it reach the book only through `put`.
    return found == list.end() ? std::nullopt : std::optional(*found);
}

void AccountBook::put(const AccountRecord& account) {
    const auto known = std::ranges::find(list, account.key(), &AccountRecord::key);
    if (known == list.end())
        list.push_back(account);
    else
        *known = account;
    // Stable, so that accounts with the same time keep their order.
    std::ranges::stable_sort(list, std::greater(), &AccountRecord::used);
}

// Merges three books: this one is what the file holds, and the step from `before` to `now` is
// applied to it. If another game has added B while A was edited here, B is in neither argument and
// stays, and A is replaced. An account in `before` but not in `now` was removed here and goes.
void AccountBook::take_changes(const AccountBook& before, const AccountBook& now) {
    const auto take = [&](auto option) {
        if (before.*option != now.*option) this->*option = now.*option;
    };
    // Two loops, since pointers to bool members and to string members cannot share one braced
    // list.
    for (const auto option : {&AccountBook::remember, &AccountBook::autologin, &AccountBook::debug})
        take(option);
    for (const auto option : {&AccountBook::last, &AccountBook::server, &AccountBook::last_addr})
        take(option);
    // A new account is found as an empty optional, which differs from it, so additions and edits
    // pass the same test.
    for (const AccountRecord& account : now.list)
        if (before.find(account.key()) != account) put(account);
    std::erase_if(list, [&](const AccountRecord& account) {
        return before.find(account.key()) && !now.find(account.key());
    });
}

// --- the file ---

Accounts::Accounts(Engine& engine) : engine_(engine), cipher_(engine) {}

// Without a file the list ends up empty, but the options keep the values they had, as only `read`
// sets them.
void Accounts::load_file() {
    list.clear();
    ConfigFile file;
    if (file.load(engine_.files, PATH) != ConfigFile::Loaded::missing) read(file, cipher_, *this);
    known_ = *this;
}

// The function holds copies and needs nothing of this object when it runs. `known_` moves on at
// once, so the next save carries only later changes.
void Accounts::save_file() {
    const auto edit = [before = std::exchange(known_, *this), now = AccountBook(*this),
                       cipher = cipher_](std::string_view stored) {
        ConfigFile file;
        // Nothing readable to merge into, so the whole present book is written.
        if (stored.empty() || !file.parse(stored)) return written(now, cipher);
        AccountBook book;
        read(file, cipher, book);
        book.take_changes(before, now);
        return written(book, cipher);
    };
    engine_.files.edit_soon(PATH, edit, Files::Access::owner);
}

std::vector<AccountRecord> Accounts::of_server(std::string_view sid) const {
    std::vector<AccountRecord> found;
    std::ranges::copy_if(list, std::back_inserter(found),
                         [sid](const AccountRecord& account) { return account.sid == sid; });
    return found;
}

void Accounts::remember_login(const AccountRecord& now) {
    last = now.key();
    // A known account keeps the login as it was first typed; a new one is stored trimmed.
    AccountRecord account =
        find(last).value_or(AccountRecord{.login = text::trim(now.login), .sid = now.sid});
    // With `remember` off this also wipes a password saved earlier.
    account.password = remember ? now.password : "";
    if (now.game_server >= 0) account.game_server = now.game_server;
    if (now.proxy >= 0) account.proxy = now.proxy;
    if (!now.addr.empty()) account.addr = now.addr;
    account.used = saturated<std::int64_t>(engine_.clock.unix_time());
    put(account);
    save_file();
}

void Accounts::remove(std::string_view key) {
    std::erase_if(list, [key](const AccountRecord& account) { return account.key() == key; });
    if (last == key) last.clear();
    save_file();
    remove_copies();
}

// Also those that another game has saved since the file was read.
void Accounts::forget_passwords() {
    // Both are copied before `load_file` overwrites them. `take_changes` then puts the unsaved
    // edits back, such as a `remember` just switched off. The emptied passwords differ from the
    // fresh `known_` and so are saved as edits.
    const AccountBook before = known_, now = *this;
    load_file();
    take_changes(before, now);
    for (AccountRecord& account : list) account.password.clear();
    save_file();
    remove_copies();
}

// Damaged and unfinished files hold passwords, too.
void Accounts::remove_copies() {
    engine_.files.remove(std::string(PATH) + ".bad");
    engine_.files.remove_leftovers();
}

}  // namespace kv
