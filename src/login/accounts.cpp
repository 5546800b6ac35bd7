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

constexpr int REALM_INDEX_VERSION = 2;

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
    return fmt::format(
        "{}@{}", text::lower(text("login")),
        host.empty() ? fmt::format("#{}", file.get(section, "server").as_int()) : host);
}

}  // namespace

std::string AccountRecord::key() const { return text::lower(text::trim(login)) + "@" + sid; }

Accounts::Accounts(Engine& engine) : engine_(engine), cipher_(engine) {}

void Accounts::load_file() {
    list.clear();
    ConfigFile file;
    if (file.load(engine_.files, PATH) == ConfigFile::Loaded::missing) return;
    const auto option = [&](std::string_view key) { return file.get("options", key); };
    remember = option("remember").as_bool(true);
    autologin = option("autologin").as_bool();
    debug = option("debug").as_bool();
    server = option("server").as_text();
    last_addr = option("last_addr").as_text();
    last = option("last").as_text();

    const std::string marked = last;
    for (const auto& [section, entries] : file.sections()) {
        if (!section.starts_with("acc_")) continue;
        AccountRecord account = read_account(file, section, cipher_);
        if (account.login.empty()) continue;
        const std::string key = account.key();
        if (marked == key || marked == old_key(file, section)) last = key;
        if (!find(key)) list.push_back(std::move(account));
    }
    sort();
}

void Accounts::save_file() const {
    ConfigFile file;
    const auto option = [&](const char* key, Value value) {
        file.set("options", key, std::move(value));
    };
    option("servers_v", REALM_INDEX_VERSION);
    option("remember", remember);
    option("autologin", autologin);
    option("last", last);
    option("debug", debug);
    option("server", server);
    option("last_addr", last_addr);
    for (int number = 0; const AccountRecord& account : list) {
        const std::string section = fmt::format("acc_{}", number++);
        const auto set = [&](const char* key, Value value) {
            file.set(section, key, std::move(value));
        };
        set("login", account.login);
        set("sid", account.sid);
        set("server", LoginServers::to_index(account.sid));  // for older versions
        set("password", account.password.empty() ? "" : cipher_.encrypt_password(account.password));
        set("used", account.used);
        set("game_server", account.game_server);
        set("proxy", account.proxy);
        set("addr", account.addr);
    }
    file.save_soon(engine_.files, PATH, Files::Access::owner);
}

std::vector<AccountRecord> Accounts::of_server(std::string_view sid) const {
    std::vector<AccountRecord> found;
    std::ranges::copy_if(list, std::back_inserter(found),
                         [sid](const AccountRecord& account) { return account.sid == sid; });
    return found;
}

std::optional<AccountRecord> Accounts::find(std::string_view key) const {
    const auto found = std::ranges::find(list, key, &AccountRecord::key);
    return found == list.end() ? std::nullopt : std::optional(*found);
}

void Accounts::remember_login(const AccountRecord& now) {
    last = now.key();
    auto known = std::ranges::find(list, last, &AccountRecord::key);
    if (known == list.end())
        known = list.insert(list.end(), {.login = text::trim(now.login), .sid = now.sid});
    known->password = remember ? now.password : "";
    if (now.game_server >= 0) known->game_server = now.game_server;
    if (now.proxy >= 0) known->proxy = now.proxy;
    if (!now.addr.empty()) known->addr = now.addr;
    known->used = saturated<std::int64_t>(engine_.clock.unix_time());
    sort();
    save_file();
}

void Accounts::remove(std::string_view key) {
    std::erase_if(list, [key](const AccountRecord& account) { return account.key() == key; });
    if (last == key) last.clear();
    save_file();
}

void Accounts::forget_passwords() {
    for (AccountRecord& account : list) account.password.clear();
    save_file();
}

void Accounts::sort() { std::ranges::stable_sort(list, std::greater(), &AccountRecord::used); }

}  // namespace kv
