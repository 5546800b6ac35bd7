/*
 * Turns samples into an Ogg Vorbis file in memory. encode_ogg() writes the headers first, then
 * feeds the sound in pieces and calls drain() after each, which moves finished packets into pages
 * and pages into the bytes.
 */
#include "sampleworld/ogg_writer.h"

#include <vorbis/vorbisenc.h>

#include <algorithm>
#include <cassert>

namespace kv {
namespace {

// Copies at once, because a page only points into memory of the stream, which later calls reuse.
void append(Bytes& file, const ogg_page& page) {
    file.insert(file.end(), page.header, page.header + page.header_len);
    file.insert(file.end(), page.body, page.body + page.body_len);
}

// Everything that the encoder has ready, in whole pages.
void drain(vorbis_dsp_state& encoder, vorbis_block& block, ogg_stream_state& stream, Bytes& file) {
    ogg_packet packet;
    ogg_page page;
    // Every ready block has to be fetched before more samples go in.
    while (vorbis_analysis_blockout(&encoder, &block) == 1) {
        vorbis_analysis(&block, nullptr);
        vorbis_bitrate_addblock(&block);
        while (vorbis_bitrate_flushpacket(&encoder, &packet)) {
            ogg_stream_packetin(&stream, &packet);
            while (ogg_stream_pageout(&stream, &page)) append(file, page);
        }
    }
}

void write_headers(vorbis_dsp_state& encoder, ogg_stream_state& stream, Bytes& file) {
    vorbis_comment comment;
    vorbis_comment_init(&comment);
    ogg_packet headers[3];
    vorbis_analysis_headerout(&encoder, &comment, &headers[0], &headers[1], &headers[2]);
    for (ogg_packet& header : headers) ogg_stream_packetin(&stream, &header);
    // Flushing closes the page even if it is not full: Vorbis wants the sound to begin on a fresh
    // one.
    ogg_page page;
    while (ogg_stream_flush(&stream, &page)) append(file, page);
    vorbis_comment_clear(&comment);
}

}  // namespace

Bytes encode_ogg(const Pcm& pcm, float quality) {
    vorbis_info info;
    vorbis_info_init(&info);
    [[maybe_unused]] const int failed =
        vorbis_encode_init_vbr(&info, pcm.channels, pcm.rate, quality);
    assert(!failed);
    vorbis_dsp_state encoder;
    vorbis_block block;
    ogg_stream_state stream;
    vorbis_analysis_init(&encoder, &info);
    vorbis_block_init(&encoder, &block);
    // A fixed serial number, so that equal sounds give equal bytes.
    ogg_stream_init(&stream, 1);

    Bytes file;
    write_headers(encoder, stream, file);
    constexpr std::int64_t PIECE = 4096;
    // 10000 frames go in as 4096, 4096 and 1808. The count is never 0 here, which would mean the
    // end.
    for (std::int64_t at = 0; at < pcm.frames(); at += PIECE) {
        const auto count = std::min(PIECE, pcm.frames() - at);
        float** sides = vorbis_analysis_buffer(&encoder, static_cast<int>(count));
        for (std::int64_t i = 0; i < count; ++i)
            for (int side = 0; side < pcm.channels; ++side)
                sides[side][i] = pcm.samples[(at + i) * pcm.channels + side];
        vorbis_analysis_wrote(&encoder, static_cast<int>(count));
        drain(encoder, block, stream, file);
    }
    // Marks the last packet, so the drain below also gets the remaining page.
    vorbis_analysis_wrote(&encoder, 0);  // the end
    drain(encoder, block, stream, file);

    // In reverse order of use: the encoder refers to info, so info goes last.
    ogg_stream_clear(&stream);
    vorbis_block_clear(&block);
    vorbis_dsp_clear(&encoder);
    vorbis_info_clear(&info);
    return file;
}

}  // namespace kv
