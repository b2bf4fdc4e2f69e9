#include "tests/runs/account_book.h"

#include <gmock/gmock.h>

#include "sdk/testing.h"

namespace lumora {
namespace {

using testing::HasSubstr;
using Book = AccountBook;

struct Page {
  std::vector<Book::Entry> entries;  // behind a level that was paid with 10 coins
  int coins;                         // that the player has
  std::string complaint;
};

Book::Entry Coins(const char* fate, int amount, const char* claim, const char* made) {
  return {fate, {claim, {{"Coin", amount}}, made}};
}

TEST(AccountBook, ComplainsOfWhatIsLostOrDoubled) {
  const Page pages[] = {
      {{}, 10, ""},
      {{}, 9, "The player has 9 Coin and not 10"},
      {{Coins(Book::Dropped, 10, "level 1", "noon")}, 10, ""},  // on the other device
      {{Coins(Book::Sent, 10, "level 1", "noon")}, 20, "level 1 was paid 2 times"},
      {{Coins(Book::Dropped, 10, "level 2", "noon")}, 10, "level 2 was paid 0 times"},
      {{Coins(Book::Removed, 10, "level 2", "noon")}, 10, ""},
      {{Coins(Book::Dropped, -10, "season", "noon")}, 10, ""},
      {{Coins(Book::Refused, -5, "", "noon")}, 10, ""},
      {{Coins(Book::Dropped, -5, "", "noon")}, 10, "lost"},
      {{Coins(Book::Unheard, -5, "", "noon"), Coins(Book::Found, -5, "", "noon")}, 5, ""},
      {{Coins(Book::Unheard, -5, "", "noon"), Coins(Book::Sent, -5, "", "noon")}, 0, "done too often"},
      {{Coins(Book::Unheard, 5, "", "noon"), {Book::Elsewhere, {}}, Coins(Book::Sent, 5, "", "noon")}, 20, ""},
      {{{Book::Elsewhere, {}}, Coins(Book::Unheard, 5, "", "noon"), Coins(Book::Sent, 5, "", "noon")}, 20, "too often"},
      {{Coins(Book::Unheard, -3, "", "noon"), Coins(Book::Found, -3, "", "night")}, 7, ""},  // one of two equal ones
      {{Coins(Book::Sent, -3, "", "noon"), Coins(Book::Dropped, -3, "", "night")}, 7, "lost"},
      {{Coins(Book::Unheard, -5, "", "noon"), Coins(Book::Dropped, -5, "", "noon")}, 5, ""},
      {{Coins(Book::CutOff, -5, "", "noon"), Coins(Book::Dropped, -5, "", "noon")}, 10, ""},
      {{Coins(Book::CutOff, -5, "", "noon"), Coins(Book::Found, -5, "", "noon")}, 10, ""},
      {{Coins(Book::CutOff, -5, "season", "noon"), Coins(Book::Found, -5, "season", "noon")}, 10, ""},
      {{Coins(Book::Found, -5, "", "noon")}, 10, "lost"},
      {{{Book::Elsewhere, {}}, Coins(Book::Found, -5, "", "noon")}, 10, ""},
      {{Coins(Book::CutOff, 5, "", "noon"), Coins(Book::Found, 5, "", "noon")}, 10, "lost"},
      {{Coins(Book::Found, 5, "", "noon")}, 10, "lost"},
      {{Coins(Book::Sent, -5, Book::Prices, "noon"), Coins(Book::Sent, 5, Book::Prices, "night")}, 10, ""},
      {{Coins(Book::Unheard, -5, Book::Prices, "noon"),
        {Book::Elsewhere, {}},
        Coins(Book::Sent, -5, Book::Prices, "noon"),
        Coins(Book::Sent, 5, Book::Prices, "night")},
       5,
       ""},
      {{Coins(Book::Sent, -5, Book::Prices, "noon")}, 5, "The story has cost 0 Coin and not 5"},
  };
  for (const Page& page : pages) {
    SCOPED_TRACE(&page - pages);
    const TestFolder folder;
    const AccountBook book(folder.path / "book.txt");
    book.Enter(Book::Sent, {"level 1", {{"Coin", 10}}, "morning"});
    for (const auto& [fate, change] : page.entries) book.Enter(fate, change);
    const std::string complaint = book.Complaint({[](const auto&) { return true; }, {{"Coin", page.coins}}});
    EXPECT_EQ(complaint.empty(), page.complaint.empty()) << complaint;
    EXPECT_THAT(complaint, HasSubstr(page.complaint));
  }
}

}  // namespace
}  // namespace lumora
