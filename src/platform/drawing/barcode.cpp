/*
 * Turns text into the widths of bars and gaps by looking up each character's pattern. AddElement
 * and AddGap join the patterns into one list, in which even indexes are bars and odd ones gaps;
 * neighbours of the same sort are merged to keep that order.
 */
#include "platform/drawing/barcode.h"

// One line a symbol value, 0 to 106: bar, gap, bar, gap, bar, gap.
static constexpr std::string_view kCode128[] = {
  "212222", "222122", "222221", "121223", "121322", "131222", "122213", "122312", "132212", "221213", "221312",
  "231212", "112232", "122132", "122231", "113222", "123122", "123221", "223211", "221132", "221231", "213212",
  "223112", "312131", "311222", "321122", "321221", "312212", "322112", "322211", "212123", "212321", "232121",
  "111323", "131123", "131321", "112313", "132113", "132311", "211313", "231113", "231311", "112133", "112331",
  "132131", "113123", "113321", "133121", "313121", "211331", "231131", "213113", "213311", "213131", "311123",
  "311321", "331121", "312113", "312311", "332111", "314111", "221411", "431111", "111224", "111422", "121124",
  "121421", "141122", "141221", "112214", "112412", "122114", "122411", "142112", "142211", "241211", "221114",
  "413111", "241112", "134111", "111242", "121142", "121241", "114212", "124112", "124211", "411212", "421112",
  "421211", "212141", "214121", "412121", "111143", "111341", "131141", "114113", "114311", "411113", "411311",
  "113141", "114131", "311141", "411131", "211412", "211214", "211232", "2331112"
};

// The place of a letter here is its index in kCode39, so both must keep the same order.
static constexpr std::string_view kCode39Letters = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ-. $/+%*";
// Nine elements a letter, bar and gap in turn; w is wide.
static constexpr std::string_view kCode39[] = {
  "nnnwwnwnn", "wnnwnnnnw", "nnwwnnnnw", "wnwwnnnnn", "nnnwwnnnw", "wnnwwnnnn", "nnwwwnnnn", "nnnwnnwnw", "wnnwnnwnn",
  "nnwwnnwnn", "wnnnnwnnw", "nnwnnwnnw", "wnwnnwnnn", "nnnnwwnnw", "wnnnwwnnn", "nnwnwwnnn", "nnnnnwwnw", "wnnnnwwnn",
  "nnwnnwwnn", "nnnnwwwnn", "wnnnnnnww", "nnwnnnnww", "wnwnnnnwn", "nnnnwnnww", "wnnnwnnwn", "nnwnwnnwn", "nnnnnnwww",
  "wnnnnnwwn", "nnwnnnwwn", "nnnnwnwwn", "wwnnnnnnw", "nwwnnnnnw", "wwwnnnnnn", "nwnnwnnnw", "wwnnwnnnn", "nwwnwnnnn",
  "nwnnnnwnw", "wwnnnnwnn", "nwwnnnwnn", "nwnwnwnnn", "nwnwnnnwn", "nwnnnwnwn", "nnnwnwnwn", "nwnnwnwnn"
};

// An even size means that the last entry is a gap, which grows. An empty list first gets a bar of
// width 0: a gap of 11 gives 0, 11.
static void AddGap(std::vector<int>& bars, int modules) {
  if (bars.empty()) bars.push_back(0);
  if (bars.size() % 2 == 0)
    bars.back() += modules;
  else
    bars.push_back(modules);
}

static void AddElement(std::vector<int>& bars, bool bar, int modules) {
  if (!bar)
    AddGap(bars, modules);
  else if (bars.size() % 2 == 1)
    bars.back() += modules;
  else
    bars.push_back(modules);
}

std::vector<int> Code128Bars(const QString& fontText) {
  std::vector<int> bars;
  for (const QChar letter : fontText) {
    // "A" is 65 and gives value 33. Codes from 195 hold the values from 95 on, so 206 gives 106,
    // the stop pattern; codes 127 to 194 have no bars.
    const int code = letter.unicode(), value = code >= 195 ? code - 100 : code - 32;
    if (value < 0 || value > 106 || (code < 195 && value > 94)) {
      // As wide as a symbol, whose six widths add up to 11.
      AddGap(bars, 11);
      continue;
    }
    bool bar = true;
    for (const char width : kCode128[value]) {
      AddElement(bars, bar, width - '0');
      bar = !bar;
    }
  }
  return bars;
}

std::vector<int> Code39Bars(const QString& fontText) {
  std::vector<int> bars;
  for (const QChar letter : fontText) {
    const size_t at =
        letter.unicode() < 128 ? kCode39Letters.find(letter.toUpper().toLatin1()) : std::string_view::npos;
    if (at == std::string_view::npos) {
      // As wide as a letter: six narrow elements of 1, three wide ones of 3, and the closing gap
      // of 1 make 16.
      AddGap(bars, 16);
      continue;
    }
    bool bar = true;
    for (const char width : kCode39[at]) {
      AddElement(bars, bar, width == 'w' ? 3 : 1);
      bar = !bar;
    }
    // A pattern begins and ends with a bar; without this gap the next letter's first bar would
    // merge with the last one.
    AddGap(bars, 1);
  }
  return bars;
}
