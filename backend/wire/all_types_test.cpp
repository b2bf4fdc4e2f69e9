// What the codec promises, tried on every type of every package: a sample of JSON is made from the type's table.
#include <gtest/gtest.h>

#include <map>

#include "backend/wire/all_calls.h"
#include "backend/wire/all_types.h"
#include "backend/wire/codec.h"
#include "backend/wire/generated.h"
#include "base/time_zone.h"

namespace lumora::backend::wire {
namespace {

// The value is finished JSON, quotes included, while the key stands bare and already escaped,
// since Object puts only quotes around it.
struct Member {
  std::string key, value;
};

std::string Object(const std::vector<Member>& members) {
  std::string text = "{";
  for (const Member& member : members) text += (text.size() > 1 ? ",\"" : "\"") + member.key + "\":" + member.value;
  return text + '}';
}

// Writes samples in exactly the form that the codec gives back. Each next value differs, so that no two are mixed up.
class Sampler {
 public:
  // Takes the next number and lets it pick among the values of the kind: the first call of a fresh
  // Sampler has n = 1, so a Bool gives "false". n is kept apart because nested calls move number
  // on. Parts are sampled one level deeper, and from depth 5 on lists and maps are left empty.
  std::string Sample(const Type& type, int depth) {
    const int n = ++number;
    const auto pick = [n](std::initializer_list<const char*> texts) {
      return std::string(texts.begin()[n % texts.size()]);
    };
    switch (type.kind) {
      case Kind::Bool:
        return pick({"true", "false"});
      case Kind::Int8:
        return pick({"-128", "127", "0"});
      case Kind::UInt8:
        return pick({"255", "7"});
      case Kind::Int16:
        return pick({"-32768", "32767", "12"});
      case Kind::UInt16:
        return pick({"65535", "65"});
      case Kind::Int32:
        return pick({"-2147483648", "2147483647", "1"});
      case Kind::UInt32:
        return pick({"4294967295", "42"});
      case Kind::Int64:
        return pick({"-9223372036854775808", "9223372036854775807", "0"});
      case Kind::UInt64:
        return pick({"18446744073709551615", "18"});
      case Kind::Float:
        // The texts have to be what the codec writes, such as "-3.0" with its fraction, because
        // the tests compare whole strings.
        return pick({"0.1", "-3.0", "1.5e+20"});
      case Kind::Double:
        return pick({"0.1", "-3.0", "1.7976931348623157e+308", "5e-324"});
      case Kind::Text:
      case Kind::String:
        return pick(
            {R"("")", R"("a \"quoted\" text, long enough for several words\n\\ \u0001")", R"("żółw 🐢")", R"("x")"});
      case Kind::Guid:
        return pick({R"("0f8fad5b-d9cb-469f-a165-70867728950e")", R"("00000000-0000-0000-0000-000000000000")"});
      case Kind::DateTime:
        // The offset has to be that of the zone in AllTypes, or the same moment would come back as
        // another text.
        return pick({R"("2024-03-05T14:07:09.123+03:00")", R"("1999-12-31T23:59:59.999+03:00")"});
      case Kind::Date:
        return pick({R"("2024-02-29")", R"("0001-01-01")"});
      case Kind::Duration:
        return pick({R"("00:00:00.000")", R"("36:05:07.250")"});
      case Kind::Enum: {
        const auto& members = static_cast<const EnumType&>(type);
        return '"' + std::string(members.members[n % members.count]) + '"';
      }
      case Kind::Id:
        return '"' + IdSample(static_cast<const IdType&>(type)) + '"';
      case Kind::Record:
        return Object(Members(static_cast<const RecordType&>(type), depth));
      case Kind::Union: {
        const auto& choice = static_cast<const UnionType&>(type);
        const Branch& branch = choice.branches[depth > 4 ? Shortest(choice) : n % choice.count];
        return Object({{std::string(branch.key.Name()), Sample(*branch.type, depth + 1)}});
      }
      case Kind::Mixin: {
        const auto& mixin = static_cast<const MixinType&>(type);
        const RecordType& record = *mixin.implementers[depth > 4 ? 0 : n % mixin.count].record;
        return Object({{std::string(record.fullName), Sample(record, depth + 1)}});
      }
      case Kind::List: {
        if (depth > 4) return "[]";
        const Type& item = *static_cast<const ListType&>(type).item;
        const std::string first = Sample(item, depth + 1);
        return '[' + first + ',' + Sample(item, depth + 1) + ']';
      }
      case Kind::Map: {
        if (depth > 4) return "{}";
        const auto& map = static_cast<const MapType&>(type);
        std::string key = Sample(*map.key, depth + 1);
        // Object adds quotes to a key, so those of a text or id are taken off; a number such as 42
        // becomes the key "42".
        if (key.starts_with('"')) key = key.substr(1, key.size() - 2);
        return Object({{key, Sample(*map.value, depth + 1)}});
      }
      case Kind::Either: {
        const auto& either = static_cast<const EitherType&>(type);
        if (n % 4 == 0) return Object({{"Failure", Sample(*either.left, depth + 1)}});
        return Object({{"Success", Sample(*either.right, depth + 1)}});
      }
      case Kind::Void:
        break;
    }
    return "{}";
  }

  // Optional members are left out below the top, and there now and then, so that records may hold their own kind.
  std::vector<Member> Members(const RecordType& record, int depth) {
    std::vector<Member> members;
    for (const Field& field : std::span(record.fields, record.count)) {
      // At depth 0 no member is left out, so members[i] belongs to record.fields[i], which the
      // tests below count on. At depths 1 to 3 an optional member moves number on and is kept when
      // that gives an even one.
      if (!field.isOptional || depth == 0 || (depth < 4 && ++number % 2 == 0)) {
        members.push_back({std::string(field.Name()), Sample(*field.type, depth + 1)});
      }
    }
    return members;
  }

 private:
  // Gives the name, then '#' and the first part, then ':' before each further part, as in
  // "Name#1:2".
  std::string IdSample(const IdType& id) {
    std::string text(id.name);
    for (int i = 0; i < id.count; ++i) {
      text += i == 0 ? '#' : ':';
      const Type& part = *id.parts[i].type;
      // The text part stands for "a:b ż": the ':' and the bytes of "ż" are percent-escaped, and
      // the space is a '+'.
      std::string piece = part.kind == Kind::Text ? "a%3ab+%c5%bc" : Sample(part, 0);
      if (piece.starts_with('"')) piece = piece.substr(1, piece.size() - 2);
      if (part.kind == Kind::Id) {
        // An id within an id has its own separators escaped, so "A#1:2" goes in as "A%231%3a2".
        // Going on by 3 steps over the escape just written, whose '%' would otherwise be escaped
        // again without end.
        for (size_t at = 0; (at = piece.find_first_of("#:%+", at)) != std::string::npos; at += 3) {
          static const std::map<char, const char*> Escapes = {{'#', "%23"}, {':', "%3a"}, {'%', "%25"}, {'+', "%2b"}};
          piece.replace(at, 1, Escapes.at(piece[at]));
        }
      }
      text += piece;
    }
    return text;
  }

  // The branch that ends soonest, for unions that hold themselves.
  static int Shortest(const UnionType& choice) {
    // 1000 stands for a branch that does not end within the levels tried; should none end, branch
    // 0 is taken. On a tie the first stays.
    int best = 0, bestHeight = 1000;
    for (int i = 0; i < choice.count; ++i) {
      const int height = Height(*choice.branches[i].type, 6);
      if (height < bestHeight) best = i, bestHeight = height;
    }
    return best;
  }
  // A record is one higher than its highest required member, a union one higher than its lowest
  // branch, and other kinds count 0. A record with just a required number is thus 1 high. most
  // falls by one a level, so a type that needs itself comes to 1000 instead of recursing forever.
  static int Height(const Type& type, int most) {
    if (most == 0) return 1000;
    int height = 0;
    if (type.kind == Kind::Record) {
      const auto& record = static_cast<const RecordType&>(type);
      for (const Field& field : std::span(record.fields, record.count)) {
        if (!field.isOptional) height = std::max(height, 1 + Height(*field.type, most - 1));
      }
    } else if (type.kind == Kind::Union) {
      const auto& choice = static_cast<const UnionType&>(type);
      height = 1000;
      for (const Branch& branch : std::span(choice.branches, choice.count)) {
        height = std::min(height, 1 + Height(*branch.type, most - 1));
      }
    }
    return height;
  }

  // Runs on for the life of the Sampler, so a second sample of the same type starts from another
  // number.
  int number = 0;
};

class AllTypes : public testing::Test {
 protected:
  // POSIX zones count westward, so -3 is three hours ahead of UTC, as in the "+03:00" of the
  // samples.
  const TimeZone east{"<+03>-3"};  // date-times come back with the device's offset

  // The JSON that a text gives when it is read and written; "error: ..." when it cannot be read.
  static std::string Again(const AnyType& any, const std::string& json) {
    const std::shared_ptr<void> value(any.life->make(), any.life->free);
    try {
      Read(json, *any.type, value.get());
      std::string written;
      Write(written, *any.type, value.get());
      // The copy is written as well, so Clone is tried with each value that can be read. A
      // difference gives a text that is neither the expected JSON nor begins with "error", and so
      // fails whichever test asked.
      const std::shared_ptr<void> copy(Clone(*any.type, *any.life, value.get()), any.life->free);
      std::string writtenCopy;
      Write(writtenCopy, *any.type, copy.get());
      return writtenCopy == written ? written : "a copy differs: " + writtenCopy;
    } catch (const WireError& error) {
      return std::string("error: ") + error.what();
    }
  }

  template <class F>
  static void ForEach(F&& check) {
    int count = 0;
    for (const auto& package : allTypes) {
      for (const AnyType& any : package) {
        check(any);
        ++count;
        if (HasFailure()) return;  // one is enough to look at
      }
    }
    // Without a lower bound, an empty list would pass each test unchecked.
    EXPECT_GT(count, 2000);
  }
  template <class F>
  static void ForEachRecord(F&& check) {
    ForEach([&](const AnyType& any) {
      if (any.type->kind != Kind::Record) return;
      const auto& record = static_cast<const RecordType&>(*any.type);
      // Records without fields are passed over. A new Sampler for each record makes its sample
      // independent of the types before it.
      if (record.count > 0) check(any, record, Sampler().Members(record, 0));
    });
  }
};

TEST_F(AllTypes, ReadWhatTheyWrite) {
  Sampler sampler;
  ForEach([&](const AnyType& any) {
    // The number goes up by one a round for a plain number or text, so five rounds reach each of
    // its four or fewer samples.
    for (int i = 0; i < 5; ++i) {
      const std::string json = sampler.Sample(*any.type, 0);
      EXPECT_EQ(Again(any, json), json) << any.name;
    }
  });
}

TEST_F(AllTypes, TakeKeysInAnyOrderAndPassOverUnknownOnes) {
  ForEachRecord([](const AnyType& any, const RecordType&, std::vector<Member> members) {
    // Built before the reversal, because the codec writes members in the order of the table.
    const std::string json = Object(members);
    std::reverse(members.begin(), members.end());
    // The key holds an escaped quote and the value a "]" inside a string, so passing over them
    // takes real reading of strings, not a count of brackets.
    members.insert(members.begin() + members.size() / 2,
                   {"unknown \\\" key", R"({"a":[1,{"b":"]"},null],"c":-1.5e3})"});
    EXPECT_EQ(Again(any, Object(members)), json) << any.name;
  });
}

TEST_F(AllTypes, NeedTheirRequiredKeys) {
  ForEachRecord([](const AnyType& any, const RecordType& record, const std::vector<Member>& members) {
    for (int i = 0; i < record.count; ++i) {
      std::vector<Member> rest = members;
      rest.erase(rest.begin() + i);
      const std::string expected = record.fields[i].isOptional ? Object(rest)
                                                               : "error: \"" + members[i].key + "\" of " +
                                                                     std::string(record.Name()) + " is missing";
      EXPECT_EQ(Again(any, Object(rest)), expected) << any.name;
    }
  });
}

TEST_F(AllTypes, TakeNullForTextsAndOptionalMembersOnly) {
  ForEachRecord([](const AnyType& any, const RecordType& record, const std::vector<Member>& members) {
    for (int i = 0; i < record.count; ++i) {
      std::vector<Member> changed = members;
      changed[i].value = "null";
      const std::string json = Object(changed);
      const std::string again = Again(any, json);
      const Type& type = *record.fields[i].type;
      const bool isEmptyRecord = type.kind == Kind::Record && static_cast<const RecordType&>(type).count == 0;
      if (record.fields[i].isOptional) {
        // Null for an optional member counts as its absence, so the key is not written again.
        changed.erase(changed.begin() + i);
        EXPECT_EQ(again, Object(changed)) << any.name;
      } else if (type.kind == Kind::Text) {
        EXPECT_EQ(again, json) << any.name;
      } else if (!isEmptyRecord) {
        EXPECT_TRUE(again.starts_with("error")) << any.name << ' ' << members[i].key << ' ' << again;
      }
    }
  });
}

TEST_F(AllTypes, RefuseValuesOfAnotherKind) {
  ForEachRecord([](const AnyType& any, const RecordType& record, const std::vector<Member>& members) {
    for (int i = 0; i < record.count; ++i) {
      const Type& type = *record.fields[i].type;
      if (type.kind == Kind::Record && static_cast<const RecordType&>(type).count == 0) continue;  // takes anything
      for (const char* wrong : {"12", "\"?\"", "[[]]", "{\"?\":0}", "true", "", "{", "nul"}) {
        const char first = members[i].value[0], other = wrong[0];
        // The first character tells the kind of a JSON value: -5 and 12 are both numbers, true and
        // false both booleans. The empty text gives '\0', which matches none. A Text also takes
        // null, so what starts with 'n' is not tried on it.
        const bool isSameKind = first == other || (other == '1' && (first == '-' || std::isdigit(first))) ||
                                (other == 't' && first == 'f') ||
                                (first == '"' && type.kind == Kind::Text && other == 'n');
        // Enums and ids are written as strings, yet "?" is neither a member nor an id, so it has
        // to be refused there.
        if (isSameKind && type.kind != Kind::Enum && type.kind != Kind::Id) continue;
        std::vector<Member> changed = members;
        changed[i].value = wrong;
        const std::string again = Again(any, Object(changed));
        EXPECT_TRUE(again.starts_with("error")) << any.name << ' ' << Object(changed) << ' ' << again;
      }
    }
  });
}

// Keeps what a client sends and what its server says to that, and gives the client an answer of its own.
struct Post : IClientTransport {
  Post(IServiceDispatcher& server, std::string answer) : server(server), answer(std::move(answer)) {}
  void Send(std::string_view service, std::string_view method, Box request, ClientTransportCallback callback,
            const IClientTransportContext*) override {
    address = std::string(service) + '/' + std::string(method);
    sent = request ? request.ToJson() : "";
    reply = server.Dispatch({}, method, sent);
    // The client reads the answer made by the test, not the server's reply, for the server has no
    // value of its own to give.
    const Box result = callback.Unmarshal(answer);
    // Has to come before Success, which moves the value out of the box when there is a handler.
    heard = result.ToJson();
    callback.Success(result);
  }
  // Only a reference, so the server has to outlive the Post.
  IServiceDispatcher& server;
  const std::string answer;
  std::string address, sent, reply, heard;
};

TEST_F(AllTypes, TravelBetweenTheClientAndTheServerOfEveryService) {
  Sampler sampler;
  int count = 0;
  for (const auto& package : allCalls) {
    for (const AnyCall& any : package) {
      const std::unique_ptr<IServiceDispatcher> server = any.server();
      const std::string name = std::string(server->GetSupportedService()) + '/' + any.method;
      const std::string request = any.request ? sampler.Sample(*any.request, 0) : "";
      const auto post = std::make_shared<Post>(*server, sampler.Sample(*any.answer, 0));
      int ended = 0;
      any.call(post, request, [&] { ++ended; });
      EXPECT_EQ(post->address, name);
      EXPECT_EQ(post->sent, request) << name;
      // A server without answers still replies: "{}" for a method whose result is Void, "null" for
      // one that owes a value.
      EXPECT_EQ(post->reply, any.answer->kind == Kind::Void ? "{}" : "null") << name;
      EXPECT_EQ(post->heard, post->answer) << name;
      EXPECT_EQ(ended, 1) << name;
      ++count;
      if (HasFailure()) return;
    }
  }
  EXPECT_GT(count, 600);
}

}  // namespace
}  // namespace lumora::backend::wire
