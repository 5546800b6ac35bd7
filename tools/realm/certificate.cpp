/*
 * Makes a fresh P-256 key and an X.509 certificate for the given hosts, signed with that same key,
 * and returns both as PEM text. Each call yields a new pair; nothing is kept between calls.
 */
#include "realm/certificate.h"

#include <openssl/pem.h>
#include <openssl/x509v3.h>

#include <memory>

namespace kv::realm {
namespace {

template <class Write>
std::string pem(Write write) {
    const std::unique_ptr<BIO, decltype(&BIO_free)> out(BIO_new(BIO_s_mem()), BIO_free);
    write(out.get());
    char* text = nullptr;
    const auto size = BIO_get_mem_data(out.get(), &text);
    // The text belongs to the BIO, so it is copied into the result before the BIO is freed.
    return {text, static_cast<std::size_t>(size)};
}

}  // namespace

Certificate make_certificate(const std::string& hosts) {
    const std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key(EVP_EC_gen("P-256"),
                                                                  EVP_PKEY_free);
    const std::unique_ptr<X509, decltype(&X509_free)> made(X509_new(), X509_free);
    X509* x = made.get();
    X509_set_version(x, X509_VERSION_3);
    ASN1_INTEGER_set(X509_get_serialNumber(x), 1);
    // Starts an hour back, so that a clock which is somewhat slow still finds it valid.
    X509_gmtime_adj(X509_getm_notBefore(x), -3600);
    X509_gmtime_adj(X509_getm_notAfter(x), 24 * 3600);
    X509_set_pubkey(x, key.get());

    X509_NAME* name = X509_get_subject_name(x);
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_UTF8,
                               reinterpret_cast<const unsigned char*>("realm"), -1, -1, 0);
    X509_set_issuer_name(x, name);
    X509_EXTENSION* names =
        X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, hosts.c_str());
    X509_add_ext(x, names, -1);
    // X509_add_ext has stored a copy, so this one must be freed here.
    X509_EXTENSION_free(names);
    // Comes last, as the signature covers all fields set above.
    X509_sign(x, key.get(), EVP_sha256());

    return {pem([&](BIO* out) { PEM_write_bio_X509(out, x); }), pem([&](BIO* out) {
                PEM_write_bio_PrivateKey(out, key.get(), nullptr, nullptr, 0, nullptr, nullptr);
            })};
}

}  // namespace kv::realm
