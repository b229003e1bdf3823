// Parts of texts and single answers about fees, applicants and persons.

#include <doctest/doctest.h>

#include "common/sql/table_columns.h"
#include "common/text/separated_text.h"
#include "common/text/text_functions.h"
#include "domain/applicants/admission_finality.h"
#include "domain/fees/fee_payment_text.h"
#include "domain/persons/person_facts.h"
#include "domain/rules/duplicate_studies.h"
#include "shell/session_state.h"
#include "test_house.h"

// GetPart counts from 1 and holds the number within the text: 5 of three parts gives the last one,
// 0 gives the first. A separator at the end closes the last part and doesn't open an empty one, so
// "a;b;" has two parts.
TEST_CASE("small lookups: parts of separated texts") {
  CHECK(GetPart("a;b;c", 2, ';') == "b");
  CHECK(GetPart("a;b;c", 5, ';') == "c");
  CHECK(GetPart("a;b;", 3, ';') == "b");
  CHECK(GetPart("a;b;c", 0, ';') == "a");
  CHECK(GetPart("", 1, ';') == "");
  CHECK(CountParts("a;b;", ';') == 2);
  CHECK(CountParts("", ';') == 0);
  // Unlike GetPart, this index starts at 0, so b in "a;b;c" is 1. Case is ignored here, and an
  // empty part isn't found even after a closing separator.
  CHECK(IndexOfPart("B", "a;b;c", ';') == 1);
  CHECK(IndexOfPart("", "a;b;", ';') == -1);
  CHECK(TText::SetText("a;b;c", "X", 3, ';') == "a;b;X");
  // A third part can be set only where the text already reaches it: "a;b" stays as it is, while
  // "a;b;" has an open place at the end and becomes "a;b;X".
  CHECK(TText::SetText("a;b", "X", 3, ';') == "a;b");
  CHECK(TText::SetText("a;b;", "X", 3, ';') == "a;b;X");
  CHECK(IsInStarList("B", "*A*B*C*"));
  CHECK_FALSE(IsInStarList("b", "*A*B*C*"));
}

// Rows is the tail of the last insert: type, state and payment number of the fee with the closing
// bracket, sometimes followed by a further statement that adds a FISPRIJ row.
TEST_CASE("small lookups: how a fee was paid") {
  struct Case {
    const char* Rows;
    const char* Text;
  };
  // Ties fee 5 to payment 1 through ID_DLUH and ID_FIS. The FISPRIJ rows in the cases use the same
  // ID 1 and faculty 90010, and are found by them.
  const QString link =
      "insert into FISMEZI (ID_FIS, FAKULTA, ID_DLUH, DSPAROVANI, POUZITO) values (1, '90010', 5, sysdate, 10);";
  // For a fee in state F a payment number such as 77 means a card. Without one the FISPRIJ row
  // decides: the post office's account name gives a slip, a missing account number gives cash, a
  // filled one a transfer, and a missing row is said in the text.
  for (const Case& expected : {
           Case{ "'XX', 'S', null)", "neuhrazeno" },
           { "'UPRIZ', 'S', null)", "úhrada zaznamenána ručně v přihlášce" },
           { "'XX', 'F', 77)", "uhrazeno kartou" },
           { "'XX', 'F', null); insert into FISPRIJ (ID, FAKULTA, NAZEV_UCTU, CISLO_UCTU)"
             " values (1, '90010', 'Ceska Posta s.p.', '1')",
             "uhrazeno složenkou" },
           { "'XX', 'F', null); insert into FISPRIJ (ID, FAKULTA, NAZEV_UCTU) values (1, '90010', 'Novák')",
             "uhrazeno hotově pokladnou" },
           { "'XX', 'F', null); insert into FISPRIJ (ID, FAKULTA, NAZEV_UCTU, CISLO_UCTU)"
             " values (1, '90010', 'Novák', '1')",
             "uhrazeno převodem" },
           { "'XX', 'F', null)", "uhrazeno (chybí data FISPRIJ)" },
           { "'XX', 'X', null)", "" },
       }) {
    CAPTURE(expected.Text);
    // A new house for each case keeps the fee and payment rows of one case from answering the
    // next.
    TestHouse house("insert into PRIHLASKA (UIDENT, UPLATBA) values (900, 'A');" + link +
                    "insert into POPLATKY (ID, PIDENT, TYP, STAV, IDPLATBY) values (5, 900, " + expected.Rows);
    CHECK(GetFeePaymentText({ .FeeId = "5", .FisFaculty = "90010" }) == expected.Text);
  }
  // Asked by person, two fees are there: 5 in state O and 6 paid by card. The answer must come
  // from 6 although 5 comes first.
  const TestHouse removedFirst(
      "insert into POPLATKY (ID, PIDENT, TYP, STAV, IDPLATBY)"
      " select 5, 900, 'XX', 'O', null from DUAL union all select 6, 900, 'XX', 'F', 77 from DUAL");
  CHECK(GetFeePaymentText({ .PersonId = "900" }) == "uhrazeno kartou");
}

TEST_CASE("small lookups: applicants") {
  TestHouse house(
      "insert into UCHADUPLICITY (FAKULTA, DRUH, DUPLICITA) values ('90010', '3', 1);"
      "insert into PRIHLASKA (UIDENT, UFAK, UVPR, UPRIJAT, UVPRPREZKUM) values (900, '90010', '10', 'N', 'D');"
      "update PARAMS set PAUCHDPODKLADY = to_date('22.12.2026', 'dd.mm.yyyy')",
      "2026-12-21 10:00:00");
  CHECK(GetDuplicityLevel("90010", "3").Level == 1);
  // No row exists for this faculty, so the level falls back to 4. Kind C is reported as fixed
  // without a row of its own.
  CHECK(GetDuplicityLevel("90020", "3").Level == 4);
  CHECK(GetDuplicityLevel("90010", "C").Fixed);
  CHECK(IsAdmissionFinal("900", "ROZH"));
  CHECK(IsAdmissionFinal("900", "ROZH2"));
  CHECK_FALSE(IsAdmissionFinal("900", "ROZHD"));
  // The day in PAUCHDPODKLADY no longer counts: on 21 December the answer was true, at midnight of
  // the 22nd it is false.
  house.SetNow("2026-12-22 00:00:00");
  CHECK_FALSE(IsAdmissionFinal("900", "ROZH"));
  // The clock stands before the new date, so the date alone would give true again. The applicant's
  // year 2026 differs from 2027 in the parameters, and that must win.
  house.Run(R"(
    update PRIHLASKA set USKR = '2026', UDRUH = 'B';
    update PARAMS set PAUCHSKR = '2027', PAUCHDPODKLADY = date '2027-08-31')");
  CHECK_FALSE(IsAdmissionFinal("900", "ROZH"));  // that is the next admission's
  CHECK_FALSE(IsAdmissionFinal("901", "ROZH"));
  CHECK(GetPersonOidos("REFERENT", PersonKey::Login) == "90000002");
}

TEST_CASE("small utilities: identifiers and what the schema holds") {
  CHECK(IsValidIdentifier("A_1#", true));
  CHECK_FALSE(IsValidIdentifier("1A", true));
  CHECK_FALSE(IsValidIdentifier("A-B", false));
  CHECK(RandomString(15).size() == 15);
  TestHouse house;
  // The column name is given in small letters and is still found; without a column the question is
  // about the table itself.
  CHECK(TableColumnExists("STUDIUM", "sident"));
  CHECK_FALSE(TableColumnExists("STUDIUM", "NENI"));
  CHECK(TableColumnExists("STUDIUM"));
  Query query;
  query.SetSql("select UPPER(KOD) as KOD from STAZ");
  query.Describe();
  // UPPER(KOD) is an expression that merely bears the name of a column. After this call, with the
  // table given, the column must have a size above zero.
  NastavSize(query, "STAZ");
  CHECK(query["KOD"].Size > 0);
}
