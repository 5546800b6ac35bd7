#pragma once

#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/node.h"
#include "net/game_messages.h"

namespace kv {

class Dialler;
class GameClient;
class LoginClient;
class ServerClient;
struct GameSession;
enum class Notice;

// What the player has signed in with last. Kept in memory only.
struct LastLogin {
    std::string host;
    int port = 0;
    std::string user, pass;
};

// The session with the servers, for the whole program:
//
//     net.on(*this, &Target::select);      // void select(const TargetSelected& target);
//     net.send(MoveRequest{...});
//
// A login client leads it first, then a game client. Packets wait until the world stands.
class Net : public Node {
public:
    explicit Net(Tree& tree);  // connects through the gateways
    Net(Tree& tree, std::unique_ptr<Dialler> dialler);
    ~Net() override;

    void connect_to(const std::string& host, int port, const std::string& user,
                    const std::string& password);
    bool reconnect();  // false: nobody has signed in yet
    void close();

    LoginClient* login() const { return login_; }  // null once play is granted
    GameClient* game() const { return game_; }     // null before

    // --- how it goes; texts are in the player's language ---

    Signal<const std::string&> status;
    Signal<const std::string&> failed;
    Signal<const std::vector<CharacterSummary>&> characters;
    Signal<const Me&> entered;
    Signal<const std::string&> connection_lost;  // when there have been characters

    std::optional<LastLogin> last_login;
    std::vector<CharacterSummary> char_list;  // the last one received
    Me me;                                    // as the player entered the world

    // --- packets ---

    Signal<ByteView> packet;  // each from the world, with its opcode
    template <class Message, class T>
    Connection on(T& owner, void (T::*listener)(const Message&)) {
        return packet.connect(owner, [&owner, listener](ByteView body) {
            if (is<Message>(body)) (owner.*listener)(read<Message>(body));
        });
    }

    void send(const Packet& packet) const;  // nothing happens without a game client
    template <class Message>
    requires requires { Message::op; }
    void send(const Message& message) const { send(write(message)); }
    std::int32_t player_obj_id() const;  // 0: not known
    int silences = 0;                    // while there are any, nothing is sent

    std::deque<Bytes> backlog;  // what has come since the world stood last
    bool world_ready() const { return world_ready_; }
    bool in_world() const;  // it stands, and its line lives
    void drain();           // the world stands
    void leave_world();     // back to the characters

    void ready() override;

private:
    void forward(ServerClient& client);
    void start_game(const GameSession& session);
    void take(ByteView body);
    void take_notice(Notice notice);
    void go_back();

    struct Parts;
    const std::unique_ptr<Parts> parts_;
    LoginClient* login_ = nullptr;
    GameClient* game_ = nullptr;
    bool world_ready_ = false;
};

}  // namespace kv
