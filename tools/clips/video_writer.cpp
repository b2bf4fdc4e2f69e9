#include <theora/theoraenc.h>

#include <algorithm>
#include <stdexcept>

#include "tools/clips/clip_recipe.h"

namespace lumora {
namespace {

constexpr int VideoQuality = 52;  // of 63

// Light for each pixel, and the two colours for each four; from the top down, as Theora wants them.
struct VideoPlanes {
  VideoPlanes(int width, int height) {
    for (int i = 0; i < 3; ++i) {
      const int across = i ? width / 2 : width, down = i ? height / 2 : height;
      bytes[i].resize(across * down);
      planes[i] = {across, down, across, bytes[i].data()};
    }
  }

  void Take(const Texture& stage) {
    const Pixel* const pixels = stage.Pixels().data();
    const int width = stage.Width(), height = stage.Height();
    for (int y = 0; y < height; y += 2) {
      for (int x = 0; x < width; x += 2) {
        int r = 0, g = 0, b = 0;
        for (int i = 0; i < 4; ++i) {
          const Pixel pixel = pixels[(height - 1 - y - i / 2) * width + x + i % 2];
          planes[0].data[(y + i / 2) * planes[0].stride + x + i % 2] =
              16 + ((66 * pixel.r + 129 * pixel.g + 25 * pixel.b + 128) >> 8);
          r += pixel.r, g += pixel.g, b += pixel.b;
        }
        planes[1].data[y / 2 * planes[1].stride + x / 2] = 128 + ((112 * b - 38 * r - 74 * g + 512) >> 10);
        planes[2].data[y / 2 * planes[2].stride + x / 2] = 128 + ((112 * r - 94 * g - 18 * b + 512) >> 10);
      }
    }
  }

  std::vector<unsigned char> bytes[3];
  th_ycbcr_buffer planes;
};

}  // namespace

std::string EncodeVideo(Texture& stage, int frames, int framesPerSecond, const std::function<void(int)>& draw) {
  th_info info;
  th_info_init(&info);
  info.pic_width = stage.Width();
  info.pic_height = stage.Height();
  info.frame_width = (info.pic_width + 15) & ~15u;
  info.frame_height = (info.pic_height + 15) & ~15u;
  info.fps_numerator = framesPerSecond;
  info.fps_denominator = 1;
  info.pixel_fmt = TH_PF_420;
  info.quality = VideoQuality;
  info.keyframe_granule_shift = 7;
  const std::unique_ptr<th_enc_ctx, void (*)(th_enc_ctx*)> encoder(th_encode_alloc(&info), th_encode_free);
  if (!encoder) throw std::runtime_error("cannot encode videos");

  std::string file;
  ogg_stream_state stream;
  ogg_stream_init(&stream, 1);
  ogg_packet packet;
  const auto write = [&](int (*take)(ogg_stream_state*, ogg_page*)) {
    ogg_stream_packetin(&stream, &packet);
    for (ogg_page page; take(&stream, &page) != 0;) {
      file.append(reinterpret_cast<const char*>(page.header), page.header_len);
      file.append(reinterpret_cast<const char*>(page.body), page.body_len);
    }
  };
  th_comment comment;
  th_comment_init(&comment);
  while (th_encode_flushheader(encoder.get(), &comment, &packet) > 0) write(ogg_stream_flush);

  VideoPlanes picture(info.frame_width, info.frame_height);
  for (int frame = 0; frame < frames; ++frame) {
    draw(frame);
    picture.Take(stage);
    th_encode_ycbcr_in(encoder.get(), picture.planes);
    while (th_encode_packetout(encoder.get(), frame + 1 == frames, &packet) > 0) write(ogg_stream_pageout);
  }
  ogg_stream_clear(&stream);
  return file;
}

}  // namespace lumora
