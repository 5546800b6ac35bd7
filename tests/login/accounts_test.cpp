/*
 * Checks how saved accounts are written, read back, merged and encrypted. The tests change one
 * Accounts object and then mostly read the file through a fresh one, so they see what reached the
 * disk and not what is in memory. Passwords are bound to the machine's id, which the fixture
 * therefore fixes before anything is stored. The last tests use the cipher alone, with texts
 * sealed by hand to reach its refusals.
 */
#include "login/accounts_file.h"

#include <gtest/gtest.h>

#include "core/login_servers.h"
#include "engine/base/text.h"
#include "support/test_client.h"

namespace kv {
namespace {

constexpr auto MAIN = LoginServers::MAIN_REALM_ID, LOCAL = LoginServers::LOCAL_REALM_ID;

class AccountsTest : public testing::Test {
protected:
    AccountsTest() { client.process.answers.machine.unique_id = "this device"; }

    Accounts stored() {
        Accounts accounts(client);
        accounts.load_file();
        return accounts;
    }
    // Puts the text in place of the whole file, so that old, faulty or damaged contents can be
    // loaded.
    Accounts stored(std::string_view file) {
        client.files.write_whole(Accounts::PATH, bytes_of(file));
        return stored();
    }
    std::string file() { return client.files.read_text(Accounts::PATH, 1 << 16); }

    TestClient client;
};

TEST_F(AccountsTest, a_login_is_remembered_under_one_name_however_it_is_written) {
    Accounts accounts(client);
    accounts.remember_login({.login = " Ива_н ", .sid = MAIN, .password = "тайна", .proxy = 11});
    // Sets the logins apart in time, as the list begins with the newest.
    client.clock.advance(5000);
    accounts.remember_login({.login = "anna", .sid = MAIN, .password = "lantern"});
    client.clock.advance(5000);
    // The same login in capitals and without blanks updates the first record. Its first spelling
    // stays, and so does proxy 11, which is not given here.
    accounts.remember_login({.login = "ИВА_Н", .sid = MAIN, .password = "новая", .game_server = 2});

    const Accounts again = stored();
    ASSERT_EQ(again.list.size(), 2u);
    const AccountRecord newest = again.list.front();
    EXPECT_EQ(newest.login, "Ива_н");
    EXPECT_EQ(newest.password, "новая");
    EXPECT_EQ(newest.game_server, 2);
    EXPECT_EQ(newest.proxy, 11);
    EXPECT_EQ(again.last_account()->login, "Ива_н");
    EXPECT_EQ(again.of_server(LOCAL).size(), 0u);
}

TEST_F(AccountsTest, passwords_are_unreadable_on_the_disk_and_on_another_device) {
    Accounts accounts(client);
    accounts.remember_login({.login = "anna", .sid = MAIN, .password = "lantern"});
    const std::string first = file();
    EXPECT_EQ(first.find("lantern"), first.npos);
    accounts.save_file();
    // The same account saved again gives a different file, as the encryption does not repeat
    // itself.
    EXPECT_NE(file(), first);
    EXPECT_EQ(stored().list.front().password, "lantern");

    client.process.answers.machine.unique_id = "another device";
    // Only the password depends on the device; the account itself remains usable.
    EXPECT_EQ(stored().list.front().login, "anna");
    EXPECT_EQ(stored().list.front().password, "");
}

TEST_F(AccountsTest, passwords_go_when_they_are_not_to_be_remembered) {
    Accounts accounts(client);
    accounts.remember_login({.login = "anna", .sid = MAIN, .password = "lantern"});
    accounts.remember_login({.login = "late", .sid = MAIN, .password = "lantern"});
    accounts.remember = false;
    // With remember off, a login drops its own password only; Anna's stays until forget_passwords
    // is called.
    accounts.remember_login({.login = "late", .sid = MAIN, .password = "lantern"});
    EXPECT_EQ(stored().find("late@korvane")->password, "");
    EXPECT_EQ(stored().find("anna@korvane")->password, "lantern");
    accounts.forget_passwords();
    EXPECT_EQ(stored().find("anna@korvane")->password, "");
    accounts.remove("late@korvane");
    // The removed account was the last one used, so the note of it has to go too.
    EXPECT_EQ(stored().last, "");
    EXPECT_EQ(stored().list.size(), 1u);
}

TEST_F(AccountsTest, old_files_name_realms_by_number_or_by_host) {
    // Realm 0 is the local one in version 1, but the main one in version 2 or without a version. A
    // host is trimmed, and a sid counts for more than a host.
    const struct {
        const char *version, *account, *last, *sid;
    } CASES[]{
        {"1", "server=0", "anna@#0", LOCAL},
        {"2", "server=0", "anna@#0", MAIN},
        {"", "server=0", "anna@#0", MAIN},
        {"2", "server=9", "other", LoginServers::TEST_REALM_ID},
        {"2", "custom_host=\" home \"", "anna@home", LOCAL},
        {"2", "sid=\"korvane\"\ncustom_host=\"home\"", "anna@korvane", MAIN},
    };
    for (const auto& [version, account, last, sid] : CASES) {
        const std::string v = *version ? "\nservers_v=" + std::string(version) : "";
        const Accounts accounts = stored("[options]\nlast=\"" + std::string(last) + "\"" + v +
                                         "\n[acc_7]\nlogin=\"Anna\"\n" + account);
        ASSERT_EQ(accounts.list.size(), 1u) << account;
        EXPECT_EQ(accounts.list.front().sid, sid) << account;
        // The old key in last has to be carried over to the account's new one; "other" matches no
        // account and leaves none.
        EXPECT_EQ(accounts.last_account().has_value(), last != std::string("other")) << account;
    }
}

TEST_F(AccountsTest, what_is_no_account_or_there_already_is_left_out) {
    const Accounts accounts = stored(
        "[acc_0]\nlogin=\"anna\"\nsid=\"korvane\"\nused=1\n[acc_1]\nlogin=\"ANNA \"\n"
        "sid=\"korvane\"\nused=2\n[acc_2]\nsid=\"korvane\"\n[other]\nlogin=\"x\"");
    // The second record is the same login in other letters, the third has no login, and the last
    // section is not named as an account. The first record stays although the second was used
    // later.
    ASSERT_EQ(accounts.list.size(), 1u);
    EXPECT_EQ(accounts.list.front().used, 1);
}

TEST_F(AccountsTest, two_games_at_once_keep_the_accounts_of_both) {
    Accounts one(client);
    one.remember_login({.login = "old", .sid = MAIN, .password = "lantern"});
    one.remember_login({.login = "gone", .sid = MAIN, .password = "lantern"});
    // Read before anna is added, so each object lacks something that the other writes; saving has
    // to merge with the file instead of replacing it.
    Accounts other = stored();
    one.remember_login({.login = "anna", .sid = MAIN, .password = "lantern"});
    other.remember_login({.login = "late", .sid = LOCAL, .password = "lantern"});
    one.autologin = true;
    one.save_file();
    other.remove("gone@korvane");

    const Accounts now = stored();
    EXPECT_TRUE(now.autologin);
    // Of old, gone, anna and late only gone was removed, and the save by the first object must not
    // lose late.
    EXPECT_EQ(now.list.size(), 3u);
    for (const char* login : {"old", "anna"})
        EXPECT_EQ(now.find(login + std::string("@korvane"))->password, "lantern");
    EXPECT_EQ(now.of_server(LOCAL).size(), 1u);

    other.forget_passwords();
    for (const AccountRecord& account : stored().list) EXPECT_EQ(account.password, "");
}

TEST_F(AccountsTest, a_damaged_file_moves_aside) {
    // One warning for each of the two rounds.
    client.expected_warnings = 2;
    // The plus turns each lambda into a function pointer, which gives both the one type that the
    // loop needs.
    for (const auto forget : {+[](Accounts& accounts) { accounts.forget_passwords(); },
                              +[](Accounts& accounts) { accounts.remove("anna@korvane"); }}) {
        Accounts accounts = stored("[acc_0\nlogin=");
        EXPECT_TRUE(accounts.remember);
        accounts.save_file();
        EXPECT_TRUE(client.files.exists("user:/accounts.cfg.bad"));
        forget(accounts);
        EXPECT_FALSE(client.files.exists("user:/accounts.cfg.bad")) << "it may hold passwords";
    }
}

TEST_F(AccountsTest, only_the_owner_reads_the_file) {
    stored("").save_file();
    // The permissions can be read only once the writing is done.
    client.files.finish_writing();
    EXPECT_EQ(std::filesystem::status(client.files.system_path(Accounts::PATH)).permissions(),
              std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);
}

TEST_F(AccountsTest, the_settings_reach_the_same_file) {
    Accounts accounts(client);
    for (const char* login : {"Anna", "late"})
        accounts.remember_login({.login = login, .sid = MAIN, .password = "lantern"});
    AccountsFile service(client);
    service.set_options({.remember = true, .autologin = true});
    EXPECT_TRUE(stored().autologin);
    // The login is trimmed and compared without regard to case, so this removes "Anna".
    service.forget(" anna ");
    ASSERT_EQ(stored().list.size(), 1u);
    EXPECT_EQ(stored().list.front().password, "lantern");
    // Turning remember off also clears the passwords already stored, without a new login.
    service.set_options({.remember = false});
    EXPECT_FALSE(service.options().remember);
    EXPECT_EQ(stored().list.front().password, "");
}

TEST(Passwords, only_whole_marked_texts_are_read) {
    TestEngine engine;
    engine.process.answers.machine.unique_id = "this device";
    const PasswordCipher cipher(engine);
    // The last one takes 31 bytes in UTF-8, so more than one block of 16 is covered.
    for (const char* password : {"", "a", "ровно двенадцать"})
        EXPECT_EQ(cipher.decrypt_password(cipher.encrypt_password(password)), password);

    const Bytes key_text(32, 7);
    const crypto::Digest key = crypto::sha256(bytes_of("korvane saved accounts v1|this device"));
    // Builds the stored form by hand: 16 bytes of initialization vector, then the encrypted
    // blocks, all in base64. The blocks have to be whole, with their padding written out.
    const auto sealed = [&](std::string_view blocks) {
        Bytes text(16, 3);
        const Bytes made = crypto::aes256_cbc_encrypt(key, text, bytes_of(blocks));
        text.insert(text.end(), made.begin(), made.end());
        return crypto::base64(text);
    };
    using std::string_literals::operator""s;
    // The mark and the word take 10 bytes, so six bytes of value 6 fill the block.
    EXPECT_EQ(cipher.decrypt_password(sealed("KVP1secret\6\6\6\6\6\6")), "secret");
    // In turn: no base64, bytes without the mark, a last byte that is too large for padding, one
    // that is zero, and a wrong mark with sound padding.
    for (const std::string& text :
         {"not base64!"s, crypto::base64(key_text), sealed("KVP1secret567890"),
          sealed("KVP1secret56789\0"s), sealed("????secret\6\6\6\6\6\6")})
        EXPECT_EQ(cipher.decrypt_password(text), "") << text;
}

TEST(Passwords, a_device_without_an_id_has_a_secret_of_its_own) {
    TestEngine engine;
    const std::string text = PasswordCipher(engine).encrypt_password("lantern");
    // A second cipher can read the text only because the first one left its secret in a file.
    EXPECT_EQ(PasswordCipher(engine).decrypt_password(text), "lantern");

    engine.process.answers.machine.unique_id = "no-device-id";  // what stood for it once
    const std::string old = PasswordCipher(engine).encrypt_password("lantern");
    engine.process.answers.machine.unique_id = "";
    // Texts made with the former substitute for an id must stay readable beside those made with
    // the device's own secret.
    EXPECT_EQ(PasswordCipher(engine).decrypt_password(old), "lantern");
    // Without its file the secret is lost, and the text yields an empty password.
    engine.files.remove("user:/device.key");
    EXPECT_EQ(PasswordCipher(engine).decrypt_password(text), "");
}

}  // namespace
}  // namespace kv
