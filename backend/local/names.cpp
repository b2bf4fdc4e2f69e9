/*
 * Gives each player a second id, called the name, by encrypting the real one with a key from the
 * journal, and exchanges the two within whole texts. The same key leads both ways, so nothing else
 * has to be stored. The first object made over a journal without a key creates it and renames the
 * players already there; later ones just read it.
 */
#include "backend/local/names.h"

#include <openssl/evp.h>

#include <set>
#include <stdexcept>

#include "backend/local/tokens.h"
#include "base/text.h"

namespace lumora::backend {
namespace {

constexpr const char* nameKey = "name-key";

// Puts what `change` answers in the place of each id.
template <class Change>
void ChangeIds(std::string& text, Change change) {
  constexpr size_t length = 36, firstPart = 8;
  for (size_t dash = text.find('-'); dash != text.npos; dash = text.find('-', dash + 1)) {
    // The first dash of an id stands behind 8 characters, so one at 18 belongs to an id from 10
    // on. Comparing with Text() leaves other spellings alone. The new id is as long as the old, so
    // the search can go on from the same dash.
    if (dash < firstPart) continue;
    const std::string found = text.substr(dash - firstPart, length);
    const auto id = Guid::Parse(found);
    if (id && id->Text() == found) text.replace(dash - firstPart, length, change(*id).Text());
  }
}

// An id is as long as one block of the cipher. So its name is an id, too, and no list is needed.
Guid Crypt(const std::string& key, const Guid& from, bool encrypts) {
  const std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> cipher(EVP_CIPHER_CTX_new(),
                                                                               EVP_CIPHER_CTX_free);
  Guid to;
  int size = 0;
  const auto* const bytes = reinterpret_cast<const unsigned char*>(key.data());
  // AES-256 reads 32 bytes of the key. Without padding the 16 bytes come out of the update at
  // once, both ways, and no final step is needed.
  if (!EVP_CipherInit_ex(cipher.get(), EVP_aes_256_ecb(), nullptr, bytes, nullptr, encrypts) ||
      !EVP_CIPHER_CTX_set_padding(cipher.get(), false) ||
      !EVP_CipherUpdate(cipher.get(), to.bytes.data(), &size, from.bytes.data(), from.bytes.size())) {
    throw std::runtime_error("No cipher");
  }
  return to;
}

}  // namespace

Names::Names(HostState& state) : state(state) {
  // Asked before the key is put, as afterwards there is always one. The key must also be decoded
  // before the players are renamed, which uses it.
  const bool isNew = !state.journal.Text(nameKey);
  if (isNew) state.journal.Put(nameKey, NewKey());
  FromBase64(state.journal.Get<std::string>(nameKey), key);
  if (isNew) RenamePlayers();
}

// Older journals call them by their ids.
void Names::RenamePlayers() const {
  std::set<std::string> ids;
  // Ids are collected from the keys first, so that those of items and the like stay as they are. A
  // second run would encrypt the names again, so this happens only with a new key.
  for (const std::string& entry : state.journal.Keys("player/")) ids.insert(Split(entry, '/')[1]);
  const auto rename = [&](const Guid& id) { return ids.contains(id.Text()) ? NameOf(id) : id; };
  for (const std::string& entry : state.journal.Keys("")) {
    std::string renamed = entry, text = *state.journal.Text(entry);
    ChangeIds(renamed, rename);
    ChangeIds(text, rename);
    if (renamed != entry) state.journal.Erase(entry);
    state.journal.PutText(renamed, text);
  }
}

Guid Names::NameOf(const Guid& id) const { return Crypt(key, id, true); }
Guid Names::IdOf(const Guid& name) const { return Crypt(key, name, false); }

std::string Names::WithNames(std::string question) const {
  ChangeIds(question, [&](const Guid& id) {
    const Guid name = NameOf(id);
    // An id is changed only if its name belongs to a player; ids of items, and names sent as such,
    // stay.
    return state.Exists(name) ? name : id;
  });
  return question;
}

std::string Names::WithOwnId(std::string answer, const Guid& reader) const {
  const Guid own = state.Current(reader);
  // Only the reader's names turn back into ids, with those of players who have become part of the
  // reader. Others stay names.
  ChangeIds(answer,
            [&](const Guid& name) { return state.Exists(name) && state.Current(name) == own ? IdOf(name) : name; });
  return answer;
}

}  // namespace lumora::backend
