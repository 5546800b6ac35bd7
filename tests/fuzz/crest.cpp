#include "kit/crest_image.h"

// Crests come from other players by way of the server. Whatever one is, it fits where it is shown,
// and can be uploaded again.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    using namespace kv;
    for (const CrestOf whose : {CrestOf::clan, CrestOf::alliance}) {
        const PixelSize most = crest_size(whose);
        const Image crest = decode_crest({data, size}, most);
        if (crest.width() > most.width || crest.height() > most.height) __builtin_trap();
        if (crest.empty()) continue;
        const Bytes upload = encode_crest_dds(fit_crest_image(crest, whose), whose);
        if (decode_crest(upload, most).area() != PixelArea{0, 0, most.width, most.height})
            __builtin_trap();
    }
    return 0;
}
