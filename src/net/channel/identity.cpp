/*
 * Ties an installation to a P-256 key in the Android key store. Identity::open fetches the public
 * key, packs it into a blob and tries out a signature before it hands out an object; sign and
 * unsigned_payload then build on that key. The store signs in DER, which der_to_raw turns into the
 * 64 raw bytes the payload has room for. The object only points to the store, which has to outlive
 * it.
 */
#include "net/channel/identity.h"

#include <algorithm>

#include "net/packet.h"

namespace kv {
namespace {

const std::string ALIAS = "kv_korvane_android_device_v1";
constexpr std::uint32_t CNG_ECDSA_PUBLIC_P256 = 0x31534345;
constexpr std::size_t COORDINATE = 32;

// A signed big-endian number made exactly 32 bytes long; empty when it does not fit.
Bytes coordinate(ByteView number) {
    // A 33rd byte of zero merely keeps the number positive, so it can go.
    if (number.size() == COORDINATE + 1 && number[0] == 0) number = number.subspan(1);
    if (number.empty() || number.size() > COORDINATE) return {};
    Bytes fixed(COORDINATE);
    // Aligned to the end: a number of 31 bytes gets one zero in front and keeps its value.
    std::copy(number.begin(), number.end(), fixed.end() - number.size());
    return fixed;
}

// Takes a DER integer off the front and appends it.
bool take_integer(ByteView& der, Bytes& to) {
    if (der.size() < 3 || der[0] != 0x02 || der[1] < 1 || der[1] > der.size() - 2) return false;
    const ByteView number = der.subspan(2, der[1]);
    der = der.subspan(2 + number.size());
    const bool negative = number[0] & 0x80;
    // DER wants the shortest form, so a leading zero is allowed only before a byte with its high
    // bit set: 00 80 passes, 00 7F does not.
    const bool padded = number.size() > 1 && number[0] == 0 && !(number[1] & 0x80);
    const Bytes fixed = coordinate(number);
    // Appended even when the number is about to be rejected; der_to_raw drops the bytes then.
    to.insert(to.end(), fixed.begin(), fixed.end());
    return !negative && !padded && !fixed.empty();
}

Failure failure(const std::string& reason, const char* otherwise) {
    return {reason.empty() ? otherwise : reason};
}

}  // namespace

std::optional<Identity::Signature> der_to_raw(ByteView der) {
    // The longest form is a head of 2 bytes and two integers of 2 + 33, together 72; the shortest
    // has integers of one byte, together 8.
    if (der.size() < 8 || der.size() > 72 || der[0] != 0x30 || der[1] != der.size() - 2) return {};
    der = der.subspan(2);
    Bytes raw;
    if (!take_integer(der, raw) || !take_integer(der, raw) || !der.empty()) return {};
    return load<Identity::Signature>(raw.data());
}

Result<Identity> Identity::open(KeyStore* store) {
    if (!store)
        return Failure{"La identidad KV requiere AndroidKeyStore; ejecutá el APK en Android."};
    const auto key = store->public_key(ALIAS);
    const Bytes x = key ? coordinate(key->x) : Bytes{}, y = key ? coordinate(key->y) : Bytes{};
    if (x.empty() || y.empty())
        return failure(key ? "" : key.error(),
                       "AndroidKeyStore devolvió una clave P-256 no válida.");

    const auto probe = crypto::sha256(bytes_of("KV Android identity self-check"));
    const auto signature = store->sign(ALIAS, probe);
    if (!signature || !der_to_raw(*signature) || !store->verify(ALIAS, probe, *signature))
        return failure(signature ? "" : signature.error(),
                       "La comprobación de firma P-256 de AndroidKeyStore falló.");
    return Identity(*store, Packet().d(CNG_ECDSA_PUBLIC_P256).d(COORDINATE).b(x).b(y).data);
}

Result<Identity::Signature> Identity::sign(const crypto::Digest& digest) const {
    const auto signature = store_->sign(ALIAS, digest);
    if (!signature) return Failure{signature.error()};
    const auto raw = der_to_raw(*signature);
    if (!raw) return Failure{};
    return *raw;
}

Bytes Identity::unsigned_payload() const {
    constexpr int FORMAT = 2;
    Packet payload;
    // 4 + 4 + 8 + 32 + 224 + 72 bytes make 344. The resize adds 64 zeros, the place of the
    // signature.
    payload.d(FORMAT).d(2).q(0).b(crypto::sha256(public_blob_)).b(Bytes(224)).b(public_blob_);
    payload.data.resize(PAYLOAD_SIZE);
    return payload.data;
}

}  // namespace kv
