/*
 * Runs the general checks of typed values through tables of cases. Try puts a text into a control,
 * calls the check and compares the verdict, the message and the text left behind, as some checks
 * rewrite it; then it repeats the call with an empty optional item. Lambdas bring checks with
 * different arguments to the one signature that ValueCase stores. Checks that look into the
 * database need their rows and code lists loaded beforehand.
 */
#include "domain/validation/value_checks.h"

#include <doctest/doctest.h>

#include "common/feature_switches.h"
#include "domain/codelists/code_list_metadata.h"
#include "entry_form.h"
#include "shell/rights.h"
#include "shown_messages.h"
#include "test_house.h"

namespace {
// Written stays null where the control must keep the typed text and is given where the check trims
// or pads it. The texts are bare pointers, so their source must outlive the call of Try.
struct ValueCase {
  std::function<bool(const CheckedItem&)> Check;
  const char* Typed;
  const char* Said;  // "" = the value passes
  const char* Written = nullptr;
};
}  // namespace

// Each value in a required item "P", and the empty one in an item that need not be filled.
static void Try(const std::vector<ValueCase>& cases) {
  EntryForm form;
  for (const ValueCase& one : cases) {
    CAPTURE(std::string(one.Typed));
    ShownMessages said;
    form.First.SetText(one.Typed);
    // An empty Said starts with the terminating zero, so the negation gives true and the check is
    // expected to pass.
    CHECK(one.Check({ .Control = form.First, .Label = "P", .Required = true }) == !*one.Said);
    CHECK(said.Take() == one.Said);
    CHECK(form.First.Text() == (one.Written ? one.Written : one.Typed));
    form.First.SetText("");
    CHECK(one.Check({ form.First, "P" }));
    CHECK(said.Take() == "");
  }
}

TEST_CASE("checks: numbers") {
  TestHouse house;
  const auto digits = [](const CheckedItem& item) { return CheckDigits(item); };
  const auto signedDigits = [](const CheckedItem& item) { return CheckDigits(item, true); };
  const auto range = [](const CheckedItem& item) { return CheckIntRange(item, 1, 20, " let"); };
  const auto value = [](const CheckedItem& item) { return CheckIntValueRange(item, -5, 5); };
  const auto real = [](const CheckedItem& item) { return CheckRealNumber(item); };
  const auto limits = [](const CheckedItem& item) { return CheckRealRange(item, { .Min = 0.5, .Max = 3 }); };
  // Limits belong to their range: 20 passes, while 021 is read as 21 and refused. A number too
  // long for an int gets the message of the range too. Real numbers take a comma or a point, but
  // just one.
  Try({
      { digits, " 012 ", "", "012" },
      { digits, "", "Vyplňte položku: P" },
      { digits, "12a", "P: \nVyplňte pouze číslice" },
      { digits, "-12", "P: \nVyplňte pouze číslice" },
      { signedDigits, "-12", "" },
      { signedDigits, "-", "P: \nVyplňte pouze číslice" },
      { signedDigits, "1-2", "P: \nVyplňte pouze číslice" },
      { range, "20", "" },
      { range, "021", "P zadejte v rozsahu 1 až 20 let" },
      { range, "0", "P zadejte v rozsahu 1 až 20 let" },
      { range, "100000000000000000000", "P zadejte v rozsahu 1 až 20 let" },
      { value, "-5", "" },
      { value, "6", "P zadejte v rozsahu -5 až 5" },
      { real, "1,5", "" },
      { real, "1.5", "" },
      { real, "1,5,0", "P: \nVyplňte pouze číslo nebo reálné číslo" },
      { real, ",", "P: \nVyplňte pouze číslo nebo reálné číslo" },
      { limits, "0,5", "" },
      { limits, "3.01", "\"P\": zadaná hodnota musí být mezi 0,5 a 3." },
  });
}

TEST_CASE("checks: the wrong character is named") {
  TestHouse house;
  const auto ascii = [](const CheckedItem& item) { return CheckEditChars(item, Chars::Ascii); };
  // Replaces the label but passes Required on, because Try runs the same lambda with a required
  // and an optional item.
  const auto name = [](const CheckedItem& item) {
    return CheckEditChars({ .Control = item.Control, .Label = "Jméno", .Required = item.Required },
                          Chars::Ascii | Chars::Czech | Chars::Latin | Chars::NameMarks, " ");
  };
  Try({
      { ascii, "Ae", "" },
      { ascii, "Aé", "P: \nobsahuje chybný znak/-y.: é" },
      { ascii, "Aéx!", "P: \nobsahuje chybný znak/-y.: !" },
      { name, "Çelik O'Řeřicha", "" },
      { name, "Jan 2", "Jméno: \nobsahuje chybný znak/-y.: 2" },
  });
  // The flags are global, so this one is set between the two tables. With it the Cyrillic letters
  // of Ґалина pass, and the wrong characters of J4n_2 are named together as 4_2.
  FeatureFlags = QStringList{ "15838-0=A" };  // then the database knows the letters
  Try({
      { name, "Ґалина O'Řeřicha", "" },
      { name, "J4n_2", "Jméno: \nobsahuje chybný znak/-y.: 4_2" },
  });
}

TEST_CASE("checks: codes, subjects and unique values stand in the database") {
  TestHouse house(
      "insert into ICO (KOD, NAZEV) values ('000001234', 'Gymnázium');"
      "insert into POVINN (POVINN, PNAZEV, PSKUPINA, VPLATIOD, VPLATIDO)"
      " values ('XMAT1', 'Matematika', null, '2020', '2030');"
      "insert into POVINN (POVINN, PNAZEV, PSKUPINA, VPLATIOD, VPLATIDO)"
      " values ('XSK', 'Malá skupina', 'M', '2020', '2030');"
      "insert into SZSKUP (ID, NAZEV) values (15, 'Skupina')");
  LoadCodeListMetadata("TSTUDENT");
  // Takes XSK out of the user's rights: CheckCourseCode then reports it as not found, although
  // CourseExists below still finds the row.
  CurrentRights.UFiltr[tbPOVINN] = "POVINN <> \"XSK\"";
  const auto code = [](const CheckedItem& item) { return CheckCode(item, { .Table = "DRUH" }); };
  // The code is padded to nine digits even when it is refused: 99 stays in the control as
  // 000000099.
  const auto school = [](const CheckedItem& item) { return CheckIcoCode(item); };
  const auto subject = [](const CheckedItem& item) { return CheckCourseCode(item, 'Q', 2026); };
  const auto unique = [](const CheckedItem& item) {
    return CheckUniqueValue(item, { "OSOBA", "OLOGIN", { "OIDENT <> 4711" } });
  };
  // A login already in the table, so it must be refused as not unique. The variable keeps the text
  // alive while its case holds a pointer to it.
  const QByteArray login = house.Value("select OLOGIN from OSOBA where OLOGIN is not null").toUtf8();
  Try({
      { code, " B ", "", "B" },
      { code, "?", "P: \nzadaný kód není v číselníku" },
      { code, "", "Vyplňte položku: P" },
      { school, "1234", "", "000001234" },
      { school, "99", "P: \nzadaný kód není v číselníku", "000000099" },
      { subject, "XMAT1", "" },
      { subject, "XSK", "Nenalezen předmět (nebo nemáte právo ho použít): XSK" },
      { unique, "nikdo'", "" },
      { unique, login, "P: \nnesplňuje podmínku jedinečnosti" },
  });
  // XSK has M in PSKUPINA: the search with '*' accepts it, the one with 'S' does not.
  CHECK(CourseExists("XSK", '*', 2026));
  CHECK_FALSE(CourseExists("XSK", 'S', 2026));
  // The leading blank is ignored, and 2030, the VPLATIDO of the row, still counts as valid.
  CHECK(SubjectValidInYear(" XMAT1", 2030));
  CHECK_FALSE(SubjectValidInYear("XMAT1", 2031));
  // The row with ID 15 is found under its number with a minus sign; the plain 15 finds nothing.
  CHECK(SzSkupExists("-15"));
  CHECK_FALSE(SzSkupExists("15"));
  CHECK_FALSE(FeSkupinaExists("15 or 1=1"));
}
