// Unpacks what a server may send, with the cipher that the first byte names.

#include "core/deployment.h"
#include "net/channel/channel_keys.h"
#include "net/channel/identity.h"
#include "net/crypto/login_cipher.h"
#include "net/crypto/secure_link.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    using namespace kv;
    if (size == 0) return 0;
    // A copy, because the ciphers work in place and the input of the fuzzer must not be changed.
    Bytes input(data + 1, data + size);
    const Bytes key(32, 7);
    // These two live on between inputs, so what one input leaves in them meets the next.
    static GameCipher game(GameCipher::Key{1, 2, 3});
    static LoginCipher login(key);
    // A first byte of 8 chooses case 2.
    switch (data[0] % 6) {
        case 0:
            game.decrypt(input);
            break;
        case 1:
            login.decrypt(input);
            break;
        case 2:
            read_init(input, Deployment().login_key);
            break;
        case 3:
            decrypt_padded(key, ByteView(key).first(16), input);
            break;
        case 4:
            der_to_raw(input);
            break;
        case 5: {
            // The same bytes are tried both as an offer and as a key message.
            PacketReader in(input);
            SecureLink::read_offer(in);
            GameCipher::key_from(input, Deployment().game_key_tail);
            break;
        }
    }
    return 0;
}
