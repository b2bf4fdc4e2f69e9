#include <vorbis/vorbisenc.h>

#include <cstring>
#include <stdexcept>

#include "tools/sound/synthesizer.h"

namespace lumora {
namespace {

constexpr float Quality = 0.4f;
constexpr size_t Part = 1024;  // samples handed over at once

}  // namespace

std::string EncodeOgg(const Stereo& sound) {
  vorbis_info info;
  vorbis_info_init(&info);
  if (vorbis_encode_init_vbr(&info, 2, SoundRate, Quality) != 0) throw std::runtime_error("cannot encode sounds");
  vorbis_comment comment;
  vorbis_comment_init(&comment);
  vorbis_dsp_state state;
  vorbis_analysis_init(&state, &info);
  vorbis_block block;
  vorbis_block_init(&state, &block);
  ogg_stream_state stream;
  ogg_stream_init(&stream, 1);

  std::string file;
  const auto write = [&](int (*take)(ogg_stream_state*, ogg_page*)) {
    ogg_page page;
    while (take(&stream, &page) != 0) {
      file.append(reinterpret_cast<const char*>(page.header), static_cast<size_t>(page.header_len));
      file.append(reinterpret_cast<const char*>(page.body), static_cast<size_t>(page.body_len));
    }
  };
  ogg_packet headers[3];
  vorbis_analysis_headerout(&state, &comment, &headers[0], &headers[1], &headers[2]);
  for (ogg_packet& header : headers) ogg_stream_packetin(&stream, &header);
  write(ogg_stream_flush);

  const size_t count = sound.left.size();
  for (size_t at = 0; at <= count; at += Part) {
    const size_t size = std::min(Part, count - at);
    if (size > 0) {
      float** buffer = vorbis_analysis_buffer(&state, static_cast<int>(size));
      std::memcpy(buffer[0], &sound.left[at], size * sizeof(float));
      std::memcpy(buffer[1], &sound.right[at], size * sizeof(float));
      vorbis_analysis_wrote(&state, static_cast<int>(size));
    }
    if (size < Part) vorbis_analysis_wrote(&state, 0);  // the end
    while (vorbis_analysis_blockout(&state, &block) == 1) {
      vorbis_analysis(&block, nullptr);
      vorbis_bitrate_addblock(&block);
      ogg_packet packet;
      while (vorbis_bitrate_flushpacket(&state, &packet) != 0) ogg_stream_packetin(&stream, &packet);
      write(ogg_stream_pageout);
    }
  }
  write(ogg_stream_flush);

  ogg_stream_clear(&stream);
  vorbis_block_clear(&block);
  vorbis_dsp_clear(&state);
  vorbis_comment_clear(&comment);
  vorbis_info_clear(&info);
  return file;
}

}  // namespace lumora
