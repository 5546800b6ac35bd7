/*
 * Checks reading, writing, listing and mounting below the path roots user:, app: and world:. The
 * fixture makes a fresh folder for each test and prepares files there directly, past the class
 * under test. write_soon() only queues a write, so tests call finish_writing() before they look at
 * the disk, while reads through the same Files already see the queued text. Further tests provoke
 * failed writes, killed processes, dead leftovers, links and paths that point outside, and check
 * that old content survives.
 */
#include "engine/files/files.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <fstream>

#include "engine/files/config_file.h"
#include "support/pack_writer.h"
#include "support/test_folder.h"

namespace kv {
namespace {

namespace fs = std::filesystem;
// 1,048,576 bytes, the most that a read in these tests accepts.
constexpr std::size_t LIMIT = 1 << 20;

class FilesTest : public testing::Test {
protected:
    // Writes through the standard library and creates the folders on the way, so a test can also
    // place files where Files refuses to write.
    void put(const std::string& path, std::string_view text) {
        const fs::path file = folder.path / path;
        fs::create_directories(file.parent_path());
        std::ofstream(file) << text;
    }
    std::string read(std::string_view path) const { return files.read_text(path, LIMIT); }
    // Joins the listing into one text, folders with a slash, so that a single comparison checks
    // names, kinds and order.
    std::string names(std::string_view path) const {
        std::string all;
        for (const auto& [name, is_folder] : files.list(path))
            all += name + (is_folder ? "/ " : " ");
        return all;
    }

    // Must stay above files, whose initialiser uses its path; members are built in the order of
    // their declaration.
    TestFolder folder;
    Files files{{.user = folder.path / "user", .app = folder.path / "app"}};
};

TEST_F(FilesTest, written_files_are_read_listed_moved_and_removed) {
    EXPECT_TRUE(files.make_folders("user:/logs/old/"));
    EXPECT_TRUE(files.write_whole("user:/logs/a.txt", bytes_of("один")));
    EXPECT_TRUE(files.append("user:/logs/a.txt", bytes_of(" два")));
    EXPECT_EQ(read("user:/logs/a.txt"), "один два");
    // Cyrillic letters take two bytes in UTF-8: 8 + 1 + 6 = 15. The limit of 14 below is thus one
    // byte too small.
    EXPECT_EQ(files.open("user:/logs/a.txt")->size(), 15u);
    EXPECT_FALSE(files.read("user:/logs/a.txt", 14)) << "above the limit";

    EXPECT_TRUE(files.move("user:/logs/a.txt", "user:/logs/b.txt"));
    EXPECT_EQ(names("user:/logs/"), "b.txt old/ ");
    EXPECT_TRUE(files.remove("user:/logs/b.txt"));
    EXPECT_FALSE(files.exists("user:/logs/b.txt"));
    EXPECT_FALSE(files.remove("user:/logs/b.txt"));
    EXPECT_GT(files.free_space(), 0u);
}

TEST_F(FilesTest, files_saved_on_the_way_are_there_for_whoever_opens_them) {
    for (int zoom = 0; zoom < 200; ++zoom) files.write_soon("user:/zoom.cfg", std::to_string(zoom));
    // No finish_writing() before this: the last of the 200 queued texts counts, whether or not it
    // has reached the disk.
    EXPECT_EQ(read("user:/zoom.cfg"), "199");
    files.write_soon("user:/zoom.cfg", "200");
    // Must also call off the queued write, or finish_writing() would bring the file back.
    EXPECT_TRUE(files.remove("user:/zoom.cfg"));
    files.finish_writing();
    EXPECT_FALSE(files.exists("user:/zoom.cfg"));

    // This temporary object is destroyed at the end of the statement. Its destructor has to finish
    // the queue, as the read below goes through another Files that knows nothing of it.
    Files({.user = folder.path / "user", .app = folder.path / "app"})
        .write_soon("user:/end.cfg", "ok");
    EXPECT_EQ(read("user:/end.cfg"), "ok");
}

TEST_F(FilesTest, a_file_that_cannot_be_saved_on_the_way_is_told) {
    std::string failed;
    files.failed = [&](const std::string& path) { failed = path; };
    // Puts a folder with something in it where the file should go; a file cannot take the place of
    // a folder that is not empty.
    put("user/settings.cfg/in the way", "");
    files.write_soon("user:/settings.cfg", "new");
    files.finish_writing();
    EXPECT_EQ(failed, "user:/settings.cfg");
    EXPECT_EQ(read("user:/settings.cfg"), "new") << "for whoever opens it in this run";
}

TEST_F(FilesTest, what_could_not_be_saved_is_saved_later) {
    ConfigFile settings;
    // Waits after each change, so that every save has been tried, and has failed or not, before
    // the next one starts.
    const auto change = [&](const std::string& key) {
        settings.set("ui", key, true);
        settings.save_soon(files, "user:/settings.cfg");
        files.finish_writing();
    };
    // Reads past Files, which would also answer with text that is not on the disk yet.
    const auto on_disk = [&] {
        std::ifstream file(folder.path / "user/settings.cfg");
        return std::string(std::istreambuf_iterator<char>(file), {});
    };
    put("user/settings.cfg/in the way", "");
    for (const char* key : {"glow", "names"}) change(key);
    fs::remove_all(folder.path / "user/settings.cfg");
    put("user/settings.cfg", "[ui]\nof_another_game=1\n");
    change("fps");
    // The two changes that failed are not lost: they arrive together with the third, behind the
    // line that another program wrote in the meantime.
    EXPECT_EQ(on_disk(), "[ui]\nof_another_game=1\nglow=true\nnames=true\nfps=true\n");

    fs::remove(folder.path / "user/settings.cfg");
    put("user/settings.cfg/in the way", "");
    for (int i = 0; i < 200; ++i) change(std::to_string(i));
    fs::remove_all(folder.path / "user/settings.cfg");
    // Nothing is set after the folder has gone, so this call itself has to try the failed save
    // again.
    files.finish_writing();
    EXPECT_EQ(on_disk(), settings.text()) << "at the end without another change";

    put("user/old/in the way", "");
    files.write_soon("user:/old", "text");
    files.finish_writing();
    fs::remove_all(folder.path / "user/old");
    // A newer direct write replaces the failed one that still waits. Otherwise the next
    // finish_writing() would put the older "text" over it.
    EXPECT_TRUE(files.write_whole("user:/old", bytes_of("newer")));
    files.finish_writing();
    EXPECT_EQ(read("user:/old"), "newer");
}

TEST_F(FilesTest, the_start_clears_what_dead_games_left_unfinished) {
    // Builds the name of an unfinished file, which carries the process id of its writer.
    const auto half_of = [](const char* file, pid_t writer) {
        return fmt::format("{}.{}-1.tmp", file, writer);
    };
    const std::string running = half_of("b.cfg", ::getppid());
    // 1 << 30 is above the highest process id that Linux gives out, so that writer is surely dead.
    // The parent process is alive, so its file has to stay. A file with this process's own id goes
    // too.
    for (const std::string& name : {half_of("a.cfg", 1 << 30), running, half_of("c", ::getpid())})
        put("user/" + name, "");
    const Files next({.user = folder.path / "user", .app = folder.path / "app"});
    EXPECT_EQ(names("user:/"), running + " ");
}

TEST_F(FilesTest, a_player_without_a_folder_keeps_his_files_until_the_program_ends) {
    put("file.txt", "");
    // Neither can become a folder: the first path is empty, the second leads through a plain file.
    for (const fs::path& user : {fs::path(), folder.path / "file.txt/user"}) {
        fs::path kept;
        {
            Files passing({.user = user});
            EXPECT_FALSE(passing.lasting());
            EXPECT_TRUE(passing.write_whole("user:/a.cfg", bytes_of("1")));
            EXPECT_EQ(passing.read_text("user:/a.cfg", LIMIT), "1");
            kept = passing.system_path("user:/a.cfg");
            EXPECT_TRUE(kept.is_absolute());
        }
        EXPECT_FALSE(fs::exists(kept.parent_path()));
    }
    EXPECT_TRUE(files.lasting());
}

TEST_F(FilesTest, settings_in_a_folder_that_has_become_read_only_still_count) {
    // Permissions do not hold root back, so the folder would not be read-only for it.
    if (::geteuid() == 0) GTEST_SKIP() << "root may write everywhere";
    put("locked/settings.cfg", "1");
    fs::permissions(folder.path / "locked", fs::perms::owner_read | fs::perms::owner_exec);
    Files passing({.user = folder.path / "locked"});
    EXPECT_FALSE(passing.lasting());
    EXPECT_EQ(passing.read_text("user:/settings.cfg", LIMIT), "1");
    EXPECT_TRUE(passing.write_whole("user:/settings.cfg", bytes_of("2")));
    // The write counts for this run: the new text hides the old one, which cannot be changed in
    // the locked folder.
    EXPECT_EQ(passing.read_text("user:/settings.cfg", LIMIT), "2");
    // Given back because files in a folder without write permission cannot be deleted.
    fs::permissions(folder.path / "locked", fs::perms::owner_all);
}

TEST_F(FilesTest, paths_never_leave_their_root) {
    put("secret.txt", "secret");
    put("user/a/b.txt", "b");
    EXPECT_EQ(read("user:/a/b.txt"), "b");
    const std::string outside = (folder.path / "secret.txt").string();
    // Refused by their form alone: "user:/a/./b.txt" would lead to a file that exists inside the
    // root, and is refused all the same.
    for (const std::string path :
         {"user:/../secret.txt", "user:/a/../../secret.txt", "user:/a/./b.txt", "user:/a//b.txt",
          "user:/..", "a/b.txt", "user:a/b.txt", "", "world:/../secret.txt"}) {
        EXPECT_FALSE(files.exists(path)) << path;
        EXPECT_FALSE(files.write_whole(path, {})) << path;
    }
    // Joining a root with an absolute path by the / of std::filesystem drops the root, so this
    // would lead to the secret file.
    EXPECT_FALSE(files.exists("user:/" + outside));
    // The length of 18 keeps the zero byte and the ending behind it. System calls stop at the zero
    // and would find b.txt, which exists.
    EXPECT_FALSE(files.exists(std::string("user:/a/b.txt\0.png", 18)));
    EXPECT_EQ(read(outside), "secret") << "the player chose it";
}

TEST_F(FilesTest, only_the_players_folder_is_written_to) {
    put("app/bundle/version.txt", "1");
    EXPECT_EQ(read("app:/bundle/version.txt"), "1");
    EXPECT_FALSE(files.write_whole("app:/bundle/version.txt", bytes_of("2")));
    EXPECT_FALSE(files.remove("app:/bundle/version.txt"));
    EXPECT_FALSE(files.append("world:/new.txt", bytes_of("2")));
    EXPECT_EQ(read("app:/bundle/version.txt"), "1");
}

TEST_F(FilesTest, folders_and_packs_are_mounted_beside_or_in_place_of_what_is_there) {
    put("one/maps/a.txt", "one");
    put("one/maps/b.txt", "one");
    put("two/maps/b.txt", "two");
    put("two/maps/deep/er/c.txt", "two");
    put("two/maps/deep.txt", "two");
    put("two/empty.txt", "");
    put("three/maps/b.txt", "three");
    // The same tree is mounted as a pack, so folders and packs are tested side by side; b.txt is
    // in all three sources.
    write_pack(folder.path / "two", folder.path / "user/two.pack");

    EXPECT_EQ(names("world:/"), "");
    EXPECT_TRUE(files.mount((folder.path / "one").string()));
    EXPECT_TRUE(files.mount("user:/two.pack"));
    // Of two mounts with the same file the earlier one wins, unless the later one is mounted with
    // replace.
    EXPECT_EQ(read("world:/maps/b.txt"), "one");
    EXPECT_EQ(read("world:/maps/deep/er/c.txt"), "two");
    EXPECT_TRUE(files.exists("world:/empty.txt"));
    // A folder is not a file, so exists() denies it even though it can be listed.
    EXPECT_FALSE(files.exists("world:/maps"));
    EXPECT_EQ(names("world:/"), "empty.txt maps/ ");
    // b.txt appears once although both sources have it.
    EXPECT_EQ(names("world:/maps/"), "a.txt b.txt deep/ deep.txt ");
    EXPECT_EQ(names("world:/maps/deep"), "er/ ");
    // The start of a folder's name is not enough to match it.
    EXPECT_EQ(names("world:/map"), "");

    EXPECT_TRUE(files.mount((folder.path / "three").string(), Files::Mounting::replace));
    EXPECT_EQ(read("world:/maps/b.txt"), "three");
    // Replacing hides only files of the same path; the others stay reachable.
    EXPECT_EQ(read("world:/maps/a.txt"), "one");
}

TEST_F(FilesTest, damaged_packs_are_refused) {
    put("content/a.txt", "text");
    write_pack(folder.path / "content", folder.path / "user/whole.pack");
    const FileReader whole = *files.open("user:/whole.pack");
    EXPECT_TRUE(Pack::open(whole));
    // Cuts the pack at each possible length, from nothing to one byte short.
    for (std::uint64_t size = 0; size < whole.size(); ++size)
        EXPECT_FALSE(Pack::open(*whole.part(0, size))) << size;

    EXPECT_FALSE(files.mount("user:/missing.pack"));
}

TEST_F(FilesTest, a_failed_write_leaves_the_old_file) {
    files.write_whole("user:/settings.cfg", bytes_of("old"));
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    // Passing the size limit sends SIGXFSZ, which ends the process by default. Ignored, it lets
    // the write fail with an error, much as on a full disk.
    signal(SIGXFSZ, SIG_IGN);
    const rlimit full{1000, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    const bool written = files.write_whole("user:/settings.cfg", Bytes(2000));
    // Lifted before the checks, as the limit holds for every file this process writes.
    setrlimit(RLIMIT_FSIZE, &before);

    EXPECT_FALSE(written);
    EXPECT_EQ(read("user:/settings.cfg"), "old");
    // The unfinished copy must be gone too, not just the old file unharmed.
    EXPECT_EQ(names("user:/"), "settings.cfg ");
}

TEST_F(FilesTest, a_process_killed_at_any_moment_leaves_a_whole_file) {
    // Different letters and lengths, so that a mixture or a cut text equals neither.
    const Bytes texts[]{Bytes(50'000, 'a'), Bytes(70'000, 'b')};
    for (int pause = 0; pause < 40; ++pause) {
        int started[2];
        ASSERT_EQ(pipe(started), 0);
        const pid_t child = fork();
        // Only the child enters this loop, and it never leaves it: it writes both texts in turn
        // until it is killed. After the first whole file it sends one byte to the parent.
        for (int i = 0; child == 0; ++i)
            if (files.write_whole("user:/settings.cfg", texts[i % 2]) && i == 0)
                (void)!write(started[1], "", 1);
        char signal = 0;
        // Waits for that byte, so there is a file to find even if the kill comes at once. The ::
        // is needed because the fixture has its own read().
        ASSERT_EQ(::read(started[0], &signal, 1), 1);
        // Moves the kill by 17 microseconds a round, from 0 to 663, to hit different moments of a
        // write.
        usleep(17 * static_cast<useconds_t>(pause));
        kill(child, SIGKILL);
        // Returns when the child is really gone, so the file no longer changes while it is read.
        waitpid(child, nullptr, 0);
        close(started[0]);
        close(started[1]);
        const auto found = files.read("user:/settings.cfg", LIMIT);
        ASSERT_TRUE(found == texts[0] || found == texts[1]);
    }
}

TEST_F(FilesTest, accounts_are_readable_by_their_owner_only) {
    files.write_whole("user:/accounts.cfg", bytes_of("x"), Files::Access::owner);
    EXPECT_EQ(fs::status(files.system_path("user:/accounts.cfg")).permissions(),
              fs::perms::owner_read | fs::perms::owner_write);
}

TEST_F(FilesTest, clearing_a_folder_stops_at_links) {
    put("precious/photo", "photo");
    put("user/cache/a/b", "12345");
    put("user/cache/.hidden", "123");
    fs::create_directory_symlink(folder.path / "precious", folder.path / "user/cache/link");
    fs::create_directory_symlink(folder.path / "precious", folder.path / "user/linked");

    // 5 + 3 bytes; the photo behind the link would make it 13. The flat size counts .hidden alone.
    EXPECT_EQ(files.folder_size("user:/cache", Files::Depth::whole), 8u);
    EXPECT_EQ(files.folder_size("user:/cache", Files::Depth::flat), 3u);
    EXPECT_TRUE(files.clear("user:/cache/"));
    // Refused because the folder itself is a link, and clearing it would empty the folder it
    // points to.
    EXPECT_FALSE(files.clear("user:/linked/"));
    EXPECT_EQ(names("user:/"), "cache/ linked/ ");
    EXPECT_EQ(names("user:/cache"), "");
    EXPECT_TRUE(fs::exists(folder.path / "precious/photo"));
}

TEST_F(FilesTest, pipes_and_folders_are_no_files) {
    const std::string pipe = (folder.path / "pipe").string();
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    // Opening a pipe for reading normally blocks until somebody writes to it, so a read that does
    // not look at the kind of file could hang here.
    EXPECT_FALSE(files.read(pipe, LIMIT));
    EXPECT_FALSE(files.exists("user:/"));
}

}  // namespace
}  // namespace kv
