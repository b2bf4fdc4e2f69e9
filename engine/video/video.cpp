/*
 * Reads a Theora film from memory and plays it into a texture. VideoClip::Decode splits the Ogg
 * file into packets and keeps them packed, after a trial Decoder has shown that they can be
 * played. A VideoPlayer makes a Decoder of its own for the shared clip; Update moves the time on,
 * ShowAt turns it into a frame number, GoTo decodes up to that frame and DrawInto converts the
 * picture. Pictures build on earlier ones, so going back means decoding from the first again.
 */
#include "engine/video/video.h"

#include <theora/theoradec.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <stdexcept>

#include "engine/draw/texture.h"
#include "engine/objects/world.h"

namespace lumora {
namespace {

// Identification, comment and setup, which precede the first picture.
constexpr size_t TheoraHeaders = 3;
// Checked before the decoder is allocated, so that a header cannot ask for any amount of memory.
constexpr unsigned LargestVideoSide = 4096;

// Those of the file's first stream. Its last page must be there.
std::vector<std::string> OggPacketsOf(std::string_view file) {
  ogg_sync_state pages;
  ogg_sync_init(&pages);
  if (!file.empty()) std::memcpy(ogg_sync_buffer(&pages, static_cast<long>(file.size())), file.data(), file.size());
  ogg_sync_wrote(&pages, static_cast<long>(file.size()));

  std::vector<std::string> packets;
  // Zeroed, so that clearing it below works even if no page was found.
  ogg_stream_state stream{};
  bool isBegun = false, isWhole = false, hasGap = false;
  for (ogg_page page; ogg_sync_pageout(&pages, &page) == 1;) {
    // The first page decides which stream is read; pages with another serial number are refused by
    // the next call and skipped.
    if (!std::exchange(isBegun, true)) ogg_stream_init(&stream, ogg_page_serialno(&page));
    if (ogg_stream_pagein(&stream, &page) != 0) continue;
    ogg_packet packet;
    // A negative result reports a gap and the loop goes on; 0 means that the rest of a packet is
    // on a later page. The bytes are copied because the packet points into a buffer that later
    // pages reuse.
    for (int found; (found = ogg_stream_packetout(&stream, &packet)) != 0; hasGap |= found < 0)
      if (found > 0) packets.emplace_back(reinterpret_cast<const char*>(packet.packet), packet.bytes);
    // Ends up as the mark of the stream's last page, so a file that was cut off leaves it false.
    isWhole = ogg_page_eos(&page);
  }
  ogg_stream_clear(&stream);
  ogg_sync_clear(&pages);
  if (!isWhole || hasGap) throw std::runtime_error("this is no Ogg file, or it is damaged");
  return packets;
}

// Refers to the bytes without copying them, so the string must outlive the packet. The library
// wants the first header marked as the beginning of the stream.
ogg_packet AsOggPacket(const std::string& bytes, bool isFirst = false) {
  return {reinterpret_cast<unsigned char*>(const_cast<char*>(bytes.data())), static_cast<long>(bytes.size()), isFirst};
}

// ITU-R BT.601, as Theora stores it.
Pixel PixelOfVideo(int luma, int blue, int red) {
  // Fixed point with 8 bits of fraction; the 128 rounds. White, with luma 235 and both colours at
  // 128, gives 298 * 219 + 128 = 65390, and shifted by 8 that is 255. Strong colours land outside
  // 0 to 255, hence the clamp.
  const int light = 298 * (luma - 16) + 128, u = blue - 128, v = red - 128;
  const auto byte = [](int value) { return static_cast<uint8_t>(std::clamp(value >> 8, 0, 255)); };
  return {byte(light + 409 * v), byte(light - 100 * u - 208 * v), byte(light + 516 * u), 255};
}

}  // namespace

struct VideoClip::Decoder {
  explicit Decoder(std::shared_ptr<const VideoClip> played) : clip(std::move(played)) {
    th_comment comment;
    th_setup_info* setup = nullptr;
    th_info_init(&info);
    th_comment_init(&comment);
    bool isSound = true;
    for (const std::string& header : clip->headers) {
      ogg_packet packet = AsOggPacket(header, &header == &clip->headers.front());
      // After the first header that fails, the others are no longer given to the library.
      isSound = isSound && th_decode_headerin(&info, &comment, &setup, &packet) > 0;
    }
    // DrawInto() halves rows and columns for the colours, which fits 4:2:0 only.
    if (isSound && info.pixel_fmt == TH_PF_420 && std::max(info.frame_width, info.frame_height) <= LargestVideoSide)
      context.reset(th_decode_alloc(&info, setup));
    // Freed before the throw, because a constructor that throws gets no destructor call.
    th_setup_free(setup);
    th_comment_clear(&comment);
    if (!context) throw std::runtime_error("this is no Theora video of a kind that we play");
  }

  // Until a picture has been decoded, the library hands out planes that point anywhere.
  bool BeginsWithWholePicture() {
    // Decodes without counting in next, so it suits a decoder that is thrown away afterwards.
    // There must be at least one frame.
    ogg_packet packet = AsOggPacket(clip->frames.front());
    return th_packet_iskeyframe(&packet) == 1 && th_decode_packetin(context.get(), &packet, nullptr) == 0;
  }

  // False when that is the one it shows already. A frame rests on those before it, back to the first.
  bool GoTo(size_t frame) {
    if (frame + 1 == next) return false;
    // With frame 5 shown, next is 6: going to 8 decodes 6, 7 and 8, going to 3 decodes 0 to 3.
    for (next = frame < next ? 0 : next; next <= frame; ++next) {
      const ogg_packet packet = AsOggPacket(clip->frames[next]);
      th_decode_packetin(context.get(), &packet, nullptr);
    }
    return true;
  }

  void DrawInto(Texture& texture) const {
    th_ycbcr_buffer planes;
    th_decode_ycbcr_out(context.get(), planes);
    const int width = std::min(texture.Width(), clip->width), height = std::min(texture.Height(), clip->height);
    Pixel* const pixels = texture.Change().data();
    for (int y = 0; y < height; ++y) {
      // Rows of the texture count from the bottom, those of the film from the top: at a height of
      // 240 and no offset, y 0 reads row 239. The offsets pic_x and pic_y skip the margin around
      // the visible picture.
      const int row = static_cast<int>(info.pic_y) + clip->height - 1 - y;
      const unsigned char *luma = planes[0].data + row * planes[0].stride,
                          *blue = planes[1].data + row / 2 * planes[1].stride,
                          *red = planes[2].data + row / 2 * planes[2].stride;
      for (int x = 0, column = static_cast<int>(info.pic_x); x < width; ++x, ++column)
        pixels[y * texture.Width() + x] = PixelOfVideo(luma[column], blue[column / 2], red[column / 2]);
    }
  }

  const std::shared_ptr<const VideoClip> clip;
  th_info info;
  std::unique_ptr<th_dec_ctx, void (*)(th_dec_ctx*)> context{nullptr, th_decode_free};
  // The packet to decode next, one more than the frame shown; 0 while none is.
  size_t next = 0;
};

std::shared_ptr<VideoClip> VideoClip::Decode(std::string_view file) {
  const std::vector<std::string> packets = OggPacketsOf(file);
  if (packets.size() <= TheoraHeaders) throw std::runtime_error("the video has no picture");
  const auto clip = std::make_shared<VideoClip>();
  clip->headers.assign(packets.begin(), packets.begin() + TheoraHeaders);
  clip->frames.assign(packets.begin() + TheoraHeaders, packets.end());
  // Needs headers and frames in place. The size and rate are filled in afterwards, from what it
  // read.
  Decoder trial(clip);
  if (!trial.BeginsWithWholePicture()) throw std::runtime_error("the video's first picture is damaged");
  const th_info& info = trial.info;
  clip->width = static_cast<int>(info.pic_width);
  clip->height = static_cast<int>(info.pic_height);
  clip->frameRate = static_cast<double>(info.fps_numerator) / info.fps_denominator;
  return clip;
}

// Defined here, where Decoder is complete, as its unique_ptr requires.
VideoPlayer::VideoPlayer() = default;
VideoPlayer::~VideoPlayer() = default;

void VideoPlayer::Describe(Fields& fields) {
  fields("clip", clip);
  fields("isLooping", isLooping);
  fields("playsOnEnable", playsOnEnable);
}

void VideoPlayer::Enabled() {
  if (playsOnEnable) Play();
}

void VideoPlayer::Play() {
  // A new decoder starts before the first packet. It holds the clip itself, so assigning another
  // one takes effect with the next Play().
  decoder = clip ? std::make_unique<VideoClip::Decoder>(clip) : nullptr;
  if (decoder) ShowAt(0);
}

void VideoPlayer::Stop() { decoder.reset(); }

void VideoPlayer::Update() {
  if (!decoder) return;
  const double length = decoder->clip->Seconds(), later = time + GetWorld().clock.realDelta;
  // Looping carries the surplus over: 9.99 + 0.02 in a film of 10 seconds continues at 0.01. The
  // time thus stays below the length, and the stop below concerns films that play once.
  ShowAt(isLooping ? std::fmod(later, length) : later);
  if (time >= length) Stop();
}

void VideoPlayer::ShowAt(double seconds) {
  time = seconds;
  const VideoClip& played = *decoder->clip;
  // At 25 frames a second, 0.5 seconds give frame 12. The limit keeps the last frame for times at
  // or beyond the end.
  const size_t frame = std::min(static_cast<size_t>(seconds * played.frameRate), played.frames.size() - 1);
  // Decoding goes on without a texture, too; drawing is skipped while the frame stays the same.
  if (decoder->GoTo(frame) && targetTexture) decoder->DrawInto(*targetTexture);
}

}  // namespace lumora
