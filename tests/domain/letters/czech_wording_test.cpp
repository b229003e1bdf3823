/*
 * Compares the Czech and English phrases of letters with the exact text expected, down to spaces
 * and prepositions. Results of related calls are joined into one string, so a single comparison
 * covers a group of them. TestHouse supplies the rows behind the names of faculties and the dean's
 * gender. Where a function reports a fault as a message, ShownMessages has to exist before the
 * call in order to collect it.
 */
#include "domain/letters/czech_wording.h"

#include <doctest/doctest.h>

#include "common/text/code128_text.h"
#include "domain/codelists/code_list_metadata.h"
#include "shell/session_state.h"
#include "shown_messages.h"
#include "test_house.h"

namespace {
// Expected is a std::string because doctest can print one when a check fails, which it cannot do
// for a QString by itself.
struct Worded {
  QString Text;
  std::string Expected;
};
}  // namespace

static void Check(std::initializer_list<Worded> cases) {
  for (const Worded& one : cases) CHECK(one.Text.toStdString() == one.Expected);
}

TEST_CASE("persons are named in the case, gender and language of the sentence") {
  // All words of a man and of a woman, in the order of their codes: a misplaced one shows at once.
  QStringList men, women;
  for (const int code : { 0,  1,  2,  3,  4,  6,  7,  8,  9,  13, 17, 19,  23,  27,  32,  49, 51,
                          52, 56, 57, 61, 63, 66, 72, 74, 77, 93, 97, 103, 107, 205, 220, 230 }) {
    men << DeclinePersonWord({ .Code = code, .Gender = '1' });
    women << DeclinePersonWord({ .Code = code, .Gender = '2' });
  }
  // Without KeepCapital the name is put in small letters together with the words before it. A
  // blank gender gives the ending "/a".
  Check({
      { men.join(' '),
        " uchazeč uchazeče uchazeči uchazeče uchazeči uchazečem i vážený uchazeči studentovi studentem vážený studente zájemci zájemcem žadatele vážený pane on ho něm jím jeho jeho jeho něj něj ním děkanovi děkanem rektorovi rektorem kterého narozeného příslušný" },
      { women.join(' '),
        "a uchazečka uchazečky uchazečce uchazečku uchazečce uchazečkou y vážená uchazečko studentce studentkou vážená studentko zájemkyni zájemkyní žadatelky vážená paní ona jí ní jí její jejímu jejím ní ni ní děkance děkankou rektorce rektorkou kterou narozené příslušná" },
      { DeclinePersonWord({ .Code = 41, .Gender = '2', .Name = "Nováková" }), "vážená paní nováková" },
      { DeclinePersonWord({ .Code = 41, .Gender = '2', .KeepCapital = true, .Name = "Nováková" }),
        "Vážená paní Nováková" },
      { DeclinePersonWord({ .Code = 49, .Gender = '1', .English = true, .KeepCapital = true, .Name = "Novák" }),
        "Dear Mr Novák" },
      { DeclinePersonWord({ .Code = 5 }), "???" },
      { DeclinePersonWord({ .Code = 5, .English = true, .KeepCapital = true }), "The Applicant" },
      { DeclinePersonWord({ .Code = 51, .Gender = '2', .English = true }) +
            DeclinePersonWord({ .Code = 53, .English = true }) + DeclinePersonWord({ .Code = 32, .English = true }),
        "shehim" },
      { DeclinePersonWord({ .Code = 0, .Gender = ' ' }) + DeclinePersonWord({ .Code = 11, .Gender = ' ' }), "/a ???" },
  });
}

TEST_CASE("studies, times, dates and counts are worded as letters need them") {
  // TEXT2 is the name that case 2 must return, while case 0 returns the plain name.
  TestHouse house("update FAK set TEXT2 = 'fakulty věd' where KOD = '90010'");
  LoadCodeListMetadata("TSTUDENT");
  // The forms serve 1, then 2 to 4, then the rest with 0. The sign is ignored in the choice, so -3
  // takes the second form.
  const PluralForms days = { "%d den", "%d dny", "%d dní" };
  // Midnight stands for no time at all: "0:00" and the English "12.00#am" add nothing to the
  // joined text, while "0:30" is worded. A date that cannot be read, with month 13 or without a
  // year, comes back unchanged.
  Check({
      { GetStudyFormText("M", { .Case = 3 }) + "|" + GetStudyFormText("E", { .Case = 7 }) + "|" +
            GetStudyFormText("Q", { .Case = 3 }) + "|" + GetStudyFormText("M", { .English = true }),
        "k prezenčnímu|kombinovanou|ke |full-time" },
      { GetStudyTypeText("N", { .Case = 2 }) + "|" + GetStudyTypeText("B", { .Case = 24 }) + "|" +
            GetStudyTypeText("", {}),
        "navazujícího magisterského|bakalářské|" },
      { GetStudyProgrammeWord({ .Case = 6 }) + "|" + GetStudyProgrammeWord({ .English = true, .KeepCapital = true }),
        "studijním programu|Study programme" },
      { GetFieldOfStudyWord("Specializace Dějiny", { .Case = 7 }) + "|" + GetFieldOfStudyWord("Dějiny", { .Case = 7 }) +
            "|" + GetFieldOfStudyWord("", {}),
        "specializací|studijním oborem|" },
      { GetLanguageAdjective("", { .Case = 6 }) + "|" + GetLanguageAdjective("FRE", {}) + "|" +
            GetLanguageAdjective("POL", {}),
        "českém|francouzský|POL" },
      { GetTeachingLanguageText("ENG") + GetTeachingLanguageText("POL", true),
        " vyučovaného v anglickém jazyce (in \"POL\" language)" },
      { GetFacultyNameInCase("90010", { .Case = 2 }) + "|" + GetFacultyNameInCase("90010", { .Case = 0 }) + "|" +
            GetFacultyNameInCase("90010", { .English = true }),
        "fakulty věd|Přírodovědecká fakulta|Faculty of Science" },
      { FormatTimeOfDay("9:00") + FormatTimeOfDay("12:30") + FormatTimeOfDay("21:00") + FormatTimeOfDay("0:30") +
            FormatTimeOfDay("0:00"),
        " v 9:00 hodin ve 12:30 hodin ve 21:00 hodin v 0:30 hodin" },
      { FormatTimeOfDay("14:00", { .OmitPreposition = true }) +
            FormatTimeOfDay("9.00#am", { .English = true, .AddCest = true }) +
            FormatTimeOfDay("12.00#am", { .English = true }),
        "14:00 hodin at 9.00 am CEST" },
      { FormatCzechDate("5.1.2024") + "|" + FormatCzechDate("5.13.2024") + "|" + FormatCzechDate("5.1"),
        "5.ledna 2024|5.13.2024|5.1" },
      { FormatCzechPlural(-3, days) + "|" + FormatCzechPlural(1, days) + "|" + FormatCzechPlural(0, days),
        "-3 dny|1 den|0 dní" },
      { GetDaysWord("1") + GetDaysWord("5") + GetDaysWord("") + GetDaysWord("5", true), "dnednůdays" },
  });
}

TEST_CASE("the dean's gender comes from the faculty, or from the one who signs") {
  TestHouse house("update FAK set DEKANPOHL = 'A' where KOD = '90010'");
  // The flag is shared by the whole program. The exchange turns it off and keeps its former value,
  // which the guard puts back even when a check ends the test early.
  const auto restore =
      qScopeGuard([before = std::exchange(UsesSignatoryTable, false)] { UsesSignatoryTable = before; });
  CHECK(GetDeanGender("90010") == '2');
  // From here on the signatory decides, so 90010 turns from '2' to '1' although its row in FAK is
  // the same.
  UsesSignatoryTable = true;
  CHECK(GetDeanGender("90010") == '1');  // Petr Děkan
  CHECK(GetDeanGender("90020") == '2');
  ShownMessages said;
  GetDeanGender("99999");
  CHECK(said.Take() == "Nepodařilo se zjistit přechylování (děkan).");
}

TEST_CASE("barcodes carry their check character") {
  // The check value is the start value 104 plus 33 for "A" at position 1, modulo 103: 137 leaves
  // 34, which is "B". The outer characters are start and stop.
  CHECK(EncodeCode128("A") == "ÌABÎ");
  // The weighted sum is 1435, and with the start value 1539, which leaves 97 modulo 103. Values
  // this high have no printable ASCII character, so 100 is added: 197 is "Å".
  CHECK(Code128CheckChar("2026/0012345") == QChar(u'Å'));
  ShownMessages said;
  // An empty text gives an empty barcode and a message, not a frame with nothing inside.
  CHECK(EncodeCode128("").isEmpty());
  CHECK(said.Take() == "Prázdný řetězec pro Code 128");
}
