/*
 * Checks separate procedures around an application: carrying an appeal result over to it,
 * expanding the party words in a standard reason, choosing the code for the statistics, and
 * validating a test number. The transfer is checked through the tables that it changes, the others
 * by their return values.
 */
#include "domain/applicants/applicant_procedures.h"

#include <doctest/doctest.h>

#include "common/text/test_numbers_and_number_words.h"
#include "domain/appeals/appeal_reason_texts.h"
#include "domain/applicants/admission_outcome.h"
#include "test_house.h"

TEST_CASE("appeal: its result reaches the application, also in the archive") {
  TestHouse house(R"(
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, USKR, UVPR, UVZDELANI, UPODKLADY) values (801, 1, '90010', '2027', '30', 'A', 'A');
    delete from VZDELANIPRED;
    insert into VZDELANIPRED (PID, PUOIDENT, PUFAK, PUSKR, PVYSL, PKDOVYSL)
      select 1, 1, '90010', '2027', 'S', null from DUAL union all select 2, 1, '90010', '2027', 'S', 7 from DUAL;
    insert into AUCHA (UIDENT, USKR, UVPR, UVZDELANI, UPODKLADY) values (801, '2026', '30', 'A', 'N'))");
  // The same application is in the archive for 2026 and in the current table for 2027. Appeal
  // result R sets UPRIJAT to 'A' only where the documents are supplied, so the archived row gets
  // 'N'. A year found in neither table raises an error.
  for (const char* year : { "2026", "2027" })
    TransferAppealResultToApplication({ "801", year, "R", QDate(2026, 12, 1) });
  CHECK(house.Rows("select UVPRPREZKUM, UPRIJAT from PRIHLASKA where UIDENT = 801") == QStringList{ "R|A" });
  CHECK(house.Rows("select UVPRPREZKUM, UPRIJAT from AUCHA where UIDENT = 801") == QStringList{ "R|N" });
  CHECK_THROWS_AS(TransferAppealResultToApplication({ "801", "2025", "R" }), Error);
  // Only the first record changes from S to X; the second has PKDOVYSL filled in and keeps its S.
  CHECK(house.Rows("select PVYSL from VZDELANIPRED order by PID").join("") == "XS");  // his education is needed again

  // When it is taken back, so is the place at the matriculation.
  house.Run(R"(
    delete from IMAT2USA;
    insert into IMAT2USA (ID, UIDENT, SKR, IDIMAT) values (1, 801, '2027', 901);
    insert into IMAT2USA (ID, UIDENT, SKR, IDIMAT) values (2, 802, '2027', 901))");
  TransferAppealResultToApplication({ "801", "2027", "R", QDate(2026, 12, 1) });
  CHECK(house.Rows("select IDIMAT from IMAT2USA order by ID") == QStringList{ "901", "901" });
  // Taking the result back turns IDIMAT from 901 to -901, so the former number can still be read.
  // The row of applicant 802 with the same number is untouched.
  TransferAppealResultToApplication({ "801", "2027", "X" });
  CHECK(house.Rows("select IDIMAT from IMAT2USA order by ID") == QStringList{ "-901", "901" });
}

TEST_CASE("appeal: a standard reason takes the genders of its parties") {
  // The words are joined without a space, so "žádal" and #UCH0# make "žádala" for gender '2'. An
  // unknown mark such as #UCH9# stays in the text as it is.
  CHECK(ExpandPartyWords("#UCH1# žádal#UCH0# #dek4#, #UCH9#", { .Applicant = '2' }) ==
        "Uchazečka žádala děkana, #UCH9#");
}

TEST_CASE("admission: its outcome in the statistics") {
  // The order of the rules shows in the overlaps: a stop reason of P gives 90 even with the result
  // 10, and a successful appeal turns 30 into 12. The result 10 without documents counts as 23.
  const std::pair<AdmissionOutcome, const char*> cases[] = {
    { { .Result = "10", .Documented = true }, "10" },
    { { .Result = "10" }, "23" },
    { { .Result = "30", .Appeal = "R", .Documented = true }, "12" },
    { { .Result = "30" }, "22" },
    { { .Result = "21", .CannotBeAdmitted = true }, "24" },
    { { .StopReason = "P", .Result = "10" }, "90" },
    { { .Result = "90" }, "--" },
  };
  for (const auto& [outcome, code] : cases) CHECK(AdmissionOutcomeCode(outcome) == code);
}

TEST_CASE("admission: the number of a test belongs to this year, its kind and its term") {
  TestHouse house;
  CHECK(IsValidTestNumber("26110012", 'X', '5'));
  // The refused numbers differ from 26110012 in their leading digits, except 2611001, which is one
  // digit short. The valid number is then refused for another kind and for another term.
  for (const char* wrong : { "26210012", "25410012", "2611001", "26220012" })
    CHECK_FALSE(IsValidTestNumber(wrong, 'X', '5'));
  CHECK_FALSE(IsValidTestNumber("26110012", 'B', '5'));
  CHECK_FALSE(IsValidTestNumber("26110012", 'X', 'N'));
}
