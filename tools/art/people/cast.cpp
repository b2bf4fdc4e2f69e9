/*
 * Reads what all people share and makes clips and pictures of it. The constructor takes moods
 * before moves, because the first mood sets the rest pose from which portraits and moves begin.
 * Order then writes each move through ClipOf, which gets the legs of a walk from Striding instead
 * of from keys, and each portrait as a clip of one key. Moods point into the source's document, so
 * it must outlive them.
 */
#include "tools/art/people/cast.h"

#include "tools/art/painting/tones.h"

namespace lumora::art {
namespace {

constexpr int WalkKeys = 24;

Json WriteVec3(Vec3 value) { return WriteNumbers({value.x, value.y, value.z}); }

// One key is enough for what never changes; but it must be there, to undo what another clip did.
template <class ValueOf>
Json TrackOf(std::span<const std::pair<float, Pose>> keys, bool straight, ValueOf valueOf) {
  // There must be a key to read here: ReadMove refuses an empty list, and Order gives a portrait
  // one.
  const Json first = valueOf(keys[0].second);
  if (std::ranges::all_of(keys, [&](const auto& key) { return valueOf(key.second) == first; })) keys = keys.first(1);
  Json track = Json::List();
  for (const auto& [time, pose] : keys) {
    Json key = WriteNumbers({time});
    key.Add(valueOf(pose));
    if (straight) key.Add("Linear");
    track.Add(std::move(key));
  }
  return track;
}

// A square picture from what each point of it shows; the points run from -1 to 1.
Painting Square(int size, Color (*colorAt)(Vec2)) {
  const auto texture = std::make_shared<Texture>(size, size);
  for (int i = 0; Pixel & pixel : texture->Change())
    pixel = Pixel::Of(colorAt(Vec2(i % size + 0.5f, i / size + 0.5f) * (2.f / size) - Vec2{1, 1})), ++i;
  return {texture, Vec2(size, size) / 2};
}

}  // namespace

// Each foot goes back from stride / 4 to -stride / 4 on the ground while the body advances by
// stride / 2, then flies forward; the legs are half a round apart.
Pose Striding(Pose pose, float stride, float share) {
  // The hips sink most at share 0, where both feet are furthest from them. The root needs stride /
  // 4 below the leg's length, which ReadMove checks; the 0.008 keeps the knees slightly bent.
  const float reach = stride / 4, leg = ThighLength + ShinLength, low = std::sqrt(leg * leg - reach * reach);
  const float swing = std::cos(share * 2 * Pi), height = Lerp(leg, low, swing * swing) - 0.008f;
  pose.lift = height - leg;
  for (const Bone::Id thigh : {Bone::LegL, Bone::LegR}) {
    const float own = std::fmod(share + (thigh == Bone::LegR ? 0.5f : 0), 1.f) * 2, flown = std::max(own - 1, 0.f);
    const float ahead = own < 1 ? reach * (1 - 2 * own) : -reach * std::cos(flown * Pi);
    const float down = height - 0.085f * std::sin(flown * Pi);
    const float toFoot = std::atan2(ahead, down) / DegreesToRadians;
    // Half the knee's bend, taking thigh and shin as equal halves of the leg; the limit of 1 keeps
    // acos within its range.
    const float bend = std::acos(std::min(1.f, std::hypot(ahead, down) / leg)) / DegreesToRadians;
    // On the ground the three angles add up to 0, which keeps the sole level: toFoot 20 and bend
    // 10 give 30, -20 and -10.
    pose.angles[thigh] = {toFoot + bend, 0};
    pose.angles[thigh + 1] = {-2 * bend, 0};
    pose.angles[thigh + 2] = {bend - toFoot - 22 * std::sin(flown * 2 * Pi), 0};
  }
  return pose;
}

Cast::Cast(const Source& source) : source(source) {
  source.Blame([&] {
    const Json& document = source.document;
    AllowKeys(document, "rest moods moves components");
    for (const auto& [name, mood] : document.At("moods").Members()) {
      if (moods.empty()) (rest = Pose().Changed(document.At("rest"))).face = name;
      AllowKeys(mood, "face portrait");
      moods.push_back({name, &mood.At("face")});
      if (const Json* portrait = mood.Find("portrait")) moods.back().portrait = rest.Changed(*portrait);
    }
    // One by one, since "like" and the check for repeated numbers see only the moves already in
    // the list.
    for (const auto& [name, move] : document.At("moves").Members()) moves.push_back(ReadMove(name, move));
    const Move* walk = FindMove("walk");
    if (!walk || walk->stride <= 0) document.At("moves").Fail("expected a move \"walk\" with a stride");
    walkingSpeed = walk->stride / walk->length;
  });
}

Cast::Move Cast::ReadMove(const std::string& name, const Json& written) const {
  AllowKeys(written, "like number length loop stride keys");
  Move move;
  if (const Json* like = written.Find("like")) {
    if (!FindMove(like->Text())) like->Fail("there is no move \"" + like->Text() + "\" before this one");
    // Copies all of it, but name and number are set anew below, so a number isn't inherited.
    move = *FindMove(like->Text());
  } else {
    move = {.length = ReadPositive(written.At("length")),
            .stride = NumberOr(written, "stride", 0),
            .loop = FlagOr(written, "loop", false)};
    if (move.stride >= 4 * (ThighLength + ShinLength)) written.At("stride").Fail("no legs reach so far");
    for (const Json& key : written.At("keys").Items()) {
      if (key.Items().size() != 2) key.Fail("a key is a time and a pose");
      const float time = key.Items()[0].Float();
      if (move.keys.empty() ? time != 0 : time <= move.keys.back().first || time > move.length)
        key.Fail("the times of keys rise from 0 to the length");
      const Pose pose = (move.keys.empty() ? rest : move.keys.back().second).Changed(key.Items()[1]);
      if (!std::ranges::count(moods, pose.face, &Mood::name)) key.Fail("there is no mood \"" + pose.face + '"');
      move.keys.emplace_back(time, pose);
    }
    if (move.keys.empty()) written.At("keys").Fail("expected a key");
    // A loop of length 1 with keys at 0 and 0.3 gets a third at 1; a last key written at 1 is kept
    // as it is.
    if (move.loop && move.keys.back().first < move.length) move.keys.emplace_back(move.length, move.keys[0].second);
  }
  move.name = name;
  move.number = written.Find("number") ? written.At("number").Int() : 0;
  if (move.number && std::ranges::count(moves, move.number, &Move::number))
    written.At("number").Fail("another move has this number");
  return move;
}

const Cast::Move* Cast::FindMove(std::string_view name) const {
  const auto found = std::ranges::find(moves, name, &Move::name);
  return found == moves.end() ? nullptr : &*found;
}

Json Cast::ClipOf(const Move& move) const {
  // Shares run from 0 to 1 in 25 poses, and the last equals the first, so the round closes.
  std::vector<std::pair<float, Pose>> steps;
  for (int i = 0; move.stride > 0 && i <= WalkKeys; ++i)
    steps.emplace_back(move.length * i / WalkKeys, Striding(rest, move.stride, float(i) / WalkKeys));

  Json tracks;
  for (int number = 0; number < Bone::Count; ++number) {
    const Bone::Id id = Bone::Id(number);
    // The legs are the last bones, so this takes in all from LegL on. Arms, chest and head still
    // follow the written keys.
    const bool strides = !steps.empty() && (id == Bone::Hips || id >= Bone::LegL);
    const auto& keys = strides ? steps : move.keys;
    if (*Bone::All[id].key)
      tracks[Bone::PathOf(id) + ".rotation"] =
          TrackOf(keys, strides, [&](const Pose& pose) { return WriteVec3(pose.RotationOf(id)); });
    // Only these two are moved by a pose. Their joints lie at x = 0, so girth 1 fits everyone.
    if (id == Bone::Body || id == Bone::Hips)
      tracks[Bone::PathOf(id) + ".position"] =
          TrackOf(keys, strides, [&](const Pose& pose) { return WriteVec3(pose.PositionOf(id, 1)); });
  }
  // The shadow goes while the body is off its usual height.
  tracks["Parts/shadow.active"] = TrackOf(move.keys, false, [](const Pose& pose) { return Json(pose.shift.z == 0); });
  for (const Mood& mood : moods)
    tracks["Faces/" + mood.name + ".active"] =
        TrackOf(move.keys, false, [&](const Pose& pose) { return Json(pose.face == mood.name); });
  return Json::Object({{"class", "AnimationClip"},
                       {"length", WriteNumbers({move.length}).Items()[0]},
                       {"loop", move.loop},
                       {"tracks", tracks}});
}

void Cast::Order(Product& product) const {
  for (const Move& move : moves) product.files["moves/" + move.name + ".json"] = ClipOf(move).Write();
  // For a portrait that is a figure, too.
  Json states;
  for (const Mood& mood : moods) {
    if (!mood.portrait) continue;
    Pose pose = *mood.portrait;
    pose.face = mood.name;
    product.files["portraits/" + mood.name + ".json"] = ClipOf({.name = mood.name, .keys = {{0.f, pose}}}).Write();
    states[mood.name] = Json::Object({{"clip", "portraits/" + mood.name}});
  }
  const Json layer = Json::Object({{"name", "Moods"}, {"states", states}});
  product.files["Portraits.json"] =
      Json::Object({{"class", "AnimatorController"}, {"layers", Json::List({layer})}}).Write();

  // How a white ball takes the light.
  product.pictures.push_back(
      {"figure_light", "figure_light", [] {
         return Square(64, [](Vec2 at) {
           return Shaded(Color(), 0.46f * Ramp(0.62f, 1.42f, (at - Vec2{-0.22f, 0.3f}).Length()));
         });
       }});
  // With its limits reversed, Ramp falls outwards: alpha is 0.34 up to 0.35 from the middle, 0.17
  // at 0.675 and 0 at the edge.
  product.pictures.push_back(
      {"figure_shadow", "figure_shadow",
       [] { return Square(64, [](Vec2 at) { return Plum.WithAlpha(0.34f * Ramp(1, 0.35f, at.Length())); }); }});
}

}  // namespace lumora::art
