/*
 * Exercises the checks of a study's record, from field parameters and specialisations to previous
 * education, dates of changes and decisions. TestHouse is filled first, then texts go into the
 * controls of an EntryForm and the check reads them from there. Several lambdas fold the outcome
 * into one string, a plus sign for a passed check and then the shown messages, so that one
 * comparison covers both. The answers given to ShownMessages stand for the user's clicks.
 */
#include "domain/validation/study_record_checks.h"

#include <doctest/doctest.h>

#include "entry_form.h"
#include "shell/faculty_parameters.h"
#include "shown_messages.h"
#include "test_house.h"

TEST_CASE("parameters of a field are found by its number or its codes") {
  // VYOBEC and CommonFacultyTown are both emptied, which leaves the faculty's row in FAK as the
  // source of the town. The second referent comes from FAK too, through FAKULTA2.
  TestHouse house(
      "update FDOPARAM set VYOBEC = null, UPLATI = null, FAKULTA2 = '90020', FDSREF = 'refx' where FID = 1");
  LoadCodeListMetadata("TSTUDENT");
  CommonFacultyTown = "";
  EntryForm form;
  // With a Fid given, faculty and field take no part in the search, hence values that match
  // nothing.
  const std::optional<FieldParams> params =
      FindFieldParams({ .Fid = "1", .Faculty = "ignored", .Field = "ignored" }, UsedFor::Students);
  // Ends the test when nothing was found, since the next lines dereference the optional.
  REQUIRE(params);
  CHECK(QStringList{ params->Fid, params->Language, params->Town, params->SecondFaculty, params->Referent,
                     params->SecondReferent }
            .join('|') == "1|CZE|" + house.Value("select Upper(OBEC) from FAK where KOD = '90010'") + "|90020|REFX|" +
                              house.Value("select Upper(REFERENT) from FAK where KOD = '90020'"));

  ShownMessages said;
  const auto find = [&](const char* form_, UsedFor program) {
    return FindFieldParams({ .Faculty = "90010", .Kind = "B", .Form = form_, .Field = "BINF" }, program, &form.First)
        .has_value();
  };
  // Form D is known and open to students but closed to applicants, while form E is not known at
  // all; the two refusals have different texts.
  CHECK(find("D", UsedFor::Students));
  CHECK_FALSE(find("E", UsedFor::Students));
  CHECK(
      said.Take() ==
      "Nelze zadat kombinaci\nobor: BINF, fakulta: 90010, druh studia: bakalářské, FST: kombinovaná\n(v parametrech oborů není tato kombinace známa).");
  CHECK_FALSE(find("D", UsedFor::Applicants));
  CHECK(
      said.Take() ==
      "Nelze zadat kombinaci\nobor: BINF, fakulta: 90010, druh studia: bakalářské, FST: prezenční\n(v parametrech oborů není tato kombinace pro aplikaci Uchazeč povolena).");

  form.First.SetText("4");
  // Field 1 allows years 1 to 3, so 4 is refused; without a Fid there is no range to compare with
  // and the same 4 passes.
  CHECK_FALSE(CheckStudyYear({ form.First }, "1"));
  CHECK(said.Take() == "Ročník zadejte v rozsahu 1 až 3");
  CHECK(CheckStudyYear({ form.First }, ""));
}

TEST_CASE("a specialisation belongs to its field and programme") {
  // OBOR keeps the programme without the letter of its kind: B0613A0 is kind B and STUPR 0613A0.
  TestHouse house(
      "insert into SPEC (KOD, NAZEV, SPDRUH, SPOBOR) values ('S1', 'Optika', 'B', 'BINF');"
      "insert into OBOR (KOD, NAZEV, STUPR) values ('SP1', 'Specializace', '0613A0');"
      "insert into FDOPARAM (FID, OBOR, SPLATI, NOBOR1) values (901, 'SP1', 'T', '0613RA0000000001')");
  LoadCodeListMetadata("TSTUDENT");
  EntryForm form;
  const auto spec = [&](const char* code, const char* field) {
    ShownMessages said;
    form.First.SetText(code);
    return CheckSpecialization({ form.First }, { .Faculty = "90010", .Kind = "B", .Field = field }) ? "+" : said.Take();
  };
  CHECK(spec("S1", "BINF") == "+");
  CHECK(spec("S1", "NINF") == "Vyplněné zaměření nepřísluší k oboru");

  // The text left in the control stands between the plus sign and the messages, so a result that
  // begins with "+Chyba" proves that the field was emptied.
  const auto programme = [&](const char* code, const char* mainField, bool askToClear = false) {
    ShownMessages said({ "Ano" });
    form.First.SetText(code);
    const bool passes = CheckSpecializationForProgramme({ form.First }, { .Faculty = "90010",
                                                                          .Programme = "B0613A0",
                                                                          .MainField = "HL",
                                                                          .MainFieldInRegister = mainField,
                                                                          .AskToClear = askToClear });
    return (passes ? "+" + form.First.Text().toStdString() : "-") + said.Take();
  };
  // The registered codes differ in the last digit: the one ending in 0 counts as a main field,
  // while the one ending in 1, which is the NOBOR1 of SP1 itself, does not and is refused.
  const char* const mainField = "0613RA0000000000";
  CHECK(programme("SP1", mainField) == "+SP1");
  CHECK(
      programme("BINF", mainField) ==
      "-Chyba: Nepovolená specializace pro studijní program B0613A0. Změňte specializaci nebo vyplňte \"Nové zaměření vybrané studentem\"");
  CHECK(programme("SP1", "0613RA0000000001") == "-Chyba: \"HL\" není kmenový obor, specializaci nelze zadat.");
  CHECK(programme("BINF", mainField, true).starts_with("+Chyba: Nepovolená specializace"));  // emptied
}

TEST_CASE("results, financing and other programmes") {
  TestHouse house(
      "insert into STUDIUM (SIDENT, SOIDENT, SFAK, SSTUPR, SDSTUPR)"
      " values (901, 911, '90010', 'B9001', date '2026-09-01')");
  EntryForm form;
  const auto result = [&](const char* typed) {
    ShownMessages said;
    form.First.SetText(typed);
    return CheckStateExamResult({ form.First }, "90010");
  };
  for (const char* good : { "", "1", "3", "P", "S" }) CHECK(result(good));
  for (const char* bad : { "4", "F", "B" }) CHECK_FALSE(result(bad));
  house.Run("update PARAMS set PAAFROKOD = '2020' where PATAG = '90010'");
  // The updated PAAFROKOD has to be loaded before the check can see it; from then on B is a valid
  // result, while F stays refused.
  LoadFacultyParams();
  CHECK(result("B"));
  CHECK_FALSE(result("F"));

  // Changing a single value, the programme to B7502 or the year to 2015, is enough to lose
  // financing 12.
  CHECK(AllowsFinancing12(2014, "B", "B7501"));
  CHECK_FALSE(AllowsFinancing12(2014, "B", "B7502"));
  CHECK_FALSE(AllowsFinancing12(2015, "B", "B7501"));
  // For this faculty and programme 29 February 2016 is the last day of the duty; a day later it is
  // gone.
  CHECK(RequiresFinancing13("90160", "N SPPG", { 2016, 2, 29 }));
  CHECK_FALSE(RequiresFinancing13("90160", "N SPPG", { 2016, 3, 1 }));

  DuplicateProgramme study{ .Faculty = "90010",
                            .Programme = "B9001",
                            .Kind = "B",
                            .Person = 911,
                            .Enrolled = { 2026, 9, 1 },
                            .Purpose = DuplicateFor::NewStudy };
  ShownMessages said;
  // True means here that a duplicate was found, the reverse of the checks where true means that
  // the value passes.
  CHECK(CheckDuplicateProgramme(study));
  CHECK(
      said.Take() ==
      "Studium nelze založit.\nU osoby nalezeno shodné studium se stejným stud. programem (B9001) a zápisem do stud. programu (01.09.2026).");
  study.Study = 901;  // itself
  CHECK_FALSE(CheckDuplicateProgramme(study));
}

TEST_CASE("previous education and the school that gave it") {
  TestHouse house;
  EntryForm form;
  ShownMessages said;
  // A null control is accepted. Education K is enough for kind B, but kind N asks for a bachelor's
  // degree at least.
  CHECK(CheckPreviousEducation(nullptr, 'K', "B", "vzdělání"));
  CHECK_FALSE(CheckPreviousEducation(nullptr, 'K', "N", "vzdělání"));
  CHECK(said.Take() ==
        "Vyplňte položku: vzdělání:\n u navazujícího studia se vyžaduje\nvzdělání minimálně \"bakalářské\"");
  // Refused without a message: nothing is taken here, and a leftover text would spoil the first
  // comparison made through check below.
  CHECK_FALSE(CheckPreviousEducation(&form.Combo, 'K', "B", "vzdělání", false));  // nothing chosen
  CHECK(CheckPreviousEducation(&form.Combo, ' ', "C", "vzdělání"));

  TEdit abroad("Abroad", &form);
  // Fills all three controls anew, so the cases do not depend on each other. Country 203 is
  // Czechia and 703 Slovakia in ISO 3166; a foreign school needs the code 999999999 besides its
  // name.
  const auto check = [&](const char* country, const char* school, const char* foreign, QChar education,
                         const char* kind) {
    form.First.SetText(country);
    form.Second.SetText(school);
    abroad.SetText(foreign);
    const bool passes = CheckSecondarySchool({ .Country = form.First,
                                               .School = form.Second,
                                               .ForeignSchool = abroad,
                                               .Kind = kind,
                                               .Education = education,
                                               .Year = 2020,
                                               .CountryLabel = "Stát",
                                               .SchoolLabel = "Škola" });
    return (passes ? "+" : "") + said.Take();
  };
  CHECK(check("", "000001234", "", 'S', "B") == "Vyplňte položku: Stát");
  CHECK(check("203", "000001234", "", 'S', "B") == "+");
  CHECK(check("203", "000001234", "Lyceum", 'S', "B") ==
        "Jedná-li se o školu v ČR, nemůže být vyplněna položka \"Absolvovaná SŠ (zahraniční)\"");
  CHECK(check("703", "000001234", "", 'S', "B") == "Jedná-li se o školu v ČR,\n\"Stát\" musí být také ČR!");
  CHECK(check("703", "", "Lyceum", 'S', "B") == "Jedná-li se o zahraniční školu,\nvyplňte do \"Škola\" kód 999999999");
  CHECK(check("703", "999999999", "Lyceum", 'S', "B") == "+");
  // A Czech country contradicts the name of a foreign school, and either of them can be the
  // mistake, so the message offers both ways out.
  CHECK(
      check("203", "", "Sorbonne", 'V', "N") ==
      "Jedná-li se o zahraniční školu,\n\"Stát\" nemůže být ČR!\nJedná-li se o školu v ČR, vyplňte položku\n\"Absolvovaná fakulta - VŠ\"");
  CHECK(check("", "", "", 'V', "N") == "+");
}

TEST_CASE("a changed value needs a date later than its history") {
  // The history belongs to subtype O, so known gets 1.2.2026 as its lower limit and fresh, of
  // subtype N, gets none.
  TestHouse house(
      "insert into HIST (HIDENT, HTAB, HTYP, HPODTYP, HDATUM, HTRIDA)"
      " values (901, 'S', 'M', 'O', date '2026-02-01', '6')");
  EntryForm form;
  // Ne is the default answer, so a question ends in refusal unless the case passes Ano.
  const auto check = [&](const char* date, const TrackedValue& value, const char* answer = "Ne") {
    ShownMessages said({ answer });
    form.First.SetText(date);
    const bool passes = CheckHistoryValidFrom({ form.First, "obor" }, value);
    return (passes ? "+" + form.First.Text().toStdString() : "") + said.Take();
  };
  const QDate enrolled(2025, 9, 1), end(2026, 12, 31);
  const TrackedValue known{ .Id = 901, .Type = "M", .Subtype = "O", .Enrolled = enrolled, .End = end };
  TrackedValue fresh = known;
  fresh.Subtype = "N";
  // The date must be strictly later: the day of the last entry itself is refused.
  CHECK(check("1.2.2026", known) ==
        "Datum od kdy platí obor vyplňte větší než nejvyšší datum \"Od\" v Průběhu studia 01.02.2026");
  CHECK(check("2.4.2026", known) == "+02.04.2026");
  CHECK(check("2.2.", known) ==  // of the coming spring
        "Datum od kdy platí obor: datum 02.02.2026 už dávno uplynulo. Je to v pořádku ?");
  // An empty date is an error where a history exists; without one it passes once the user
  // confirms.
  CHECK(check("", known) == "Vyplňte položku: Datum od kdy platí obor");
  CHECK(
      check("", fresh, "Ano") ==
      "+\"Datum od kdy platí obor\": původní hodnota může být zachována jen při změně od zápisu do st. programu. Opravdu je to oprava chyby ?");
  // Both dates miss by one day, as enrolment is 1.9.2025 and the end 31.12.2026.
  CHECK(check("31.8.2025", fresh) == "Datum od kdy platí obor nesmí být menší než datum zápisu do st. programu");
  CHECK(check("1.1.2027", fresh) == "Datum od kdy platí obor nesmí být větší než datum konce studia");
  // The day on which the replaced value began is itself allowed, the day before is not.
  fresh.Replaced = { 2026, 5, 1 };
  CHECK(check("1.5.2026", fresh) == "+01.05.2026");
  CHECK(check("30.4.2026", fresh) ==
        "Datum od kdy platí obor nesmí být menší než datum, od kdy platí nahrazovaná hodnota (01.05.2026)");
  // Replaced is still 1.5.2026, yet 5.4.2026 passes: with an unchanged value that limit does not
  // apply and the user is asked instead.
  fresh.ValueChanged = false;
  CHECK(check("5.4.2026", fresh, "Ano") ==  // a corrected date stays
        "+05.04.2026Opravdu chcete změnit Datum od kdy platí obor a ne údaj obor ?");
  // A date without a year takes the current one: 15.12. becomes 15.12.2027 and is questioned as a
  // future date, while 1.2. is just three weeks ahead and passes.
  house.SetNow("2027-01-11 10:00:00");
  TrackedValue changed{ .Id = 901, .Type = "M", .Subtype = "N", .Enrolled = enrolled };
  CHECK(check("15.12.", changed) == "Datum od kdy platí obor: zadali jste budoucí datum. Je to v pořádku ?");
  CHECK(check("1.2.", changed) == "+01.02.2027");
}

TEST_CASE("a decision belongs to the study") {
  TestHouse house("insert into DORUCOVANI (ID, SIDENT) values (990001, 901)");
  EntryForm form;
  const auto check = [&](const char* id, int study = 901) {
    ShownMessages said;
    form.First.SetText(id);
    return CheckDecisionId({ form.First }, study) ? "+" : said.Take();
  };
  // Read back from the table, so the test relies on what is stored and not on the number inserted.
  const QString id = house.Value("select Max(ID) from DORUCOVANI where SIDENT = 901");
  CHECK(check(id.toUtf8()) == "+");
  CHECK(check("0") == "+");
  // Other characters than digits get a message of their own; the valid number under another study
  // and the missing study below get theirs.
  CHECK(check("12 or 1=1") == "Do id.rozhodnutí vyplňujte jen číslice");
  CHECK(check(id.toUtf8(), 902) == "Chybné id.rozhodnutí");
  CHECK(check("1", 0) == "Neznámé id.studia");
}
