/*
 * Tests the prints around the result of an admission: decisions of three schools, notifications,
 * protocols and test results. DecisionHouse prepares application 1: After changes its row and
 * collects the inputs of the letter, Facts gives the result, a print function makes the text, and
 * Expect looks for passages, a leading ! marking one that must be absent. Changes made through
 * After stay in the database, so the order of steps within a case matters.
 */
#include <QScopedValueRollback>
#include <QTemporaryDir>

#include "domain/letters/admission/acceptance_certificate.h"
#include "domain/letters/admission/defect_notices.h"
#include "domain/letters/admission/distractor_statistics.h"
#include "domain/letters/admission/exam_protocol_letter.h"
#include "domain/letters/admission/installation_b_decision.h"
#include "domain/letters/admission/installation_c_decision.h"
#include "domain/letters/admission/points_protocol.h"
#include "domain/letters/admission/protocol_check.h"
#include "domain/letters/admission/result_notification.h"
#include "domain/letters/letter_house.h"
#include "platform/files/file_bytes.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"

namespace {
struct DecisionHouse : LetterHouse {
  // Puts the settings back when the house goes, so a case may write to SettingsForTests.
  const QScopedValueRollback<OrganisationSettings> Kept{ SettingsForTests() };
  explicit DecisionHouse(const QString& rows = {}) : LetterHouse(rows, { 4961, 7016 }) { RunningProgram = 'U'; }

  // Changes the row for good and only then reads the person, so that the letter sees the change.
  // Empty changes take the row as earlier calls left it.
  LetterInputs After(const QString& changes, bool english = false) {
    if (!changes.isEmpty()) Run("update PRIHLASKA set " + changes + " where UIDENT = 1");
    LetterInputs letter = For(1, "ROZH", english);
    letter.Signer = { SignerKind::Named, "Petr Děkan", "děkan", "Dean", "Jan Malý" };
    return letter;
  }
  static DecisionFacts Facts(const QString& result, const QString& kind = "B") {
    return { .Faculty = "90010", .Kind = kind, .Year = "2027/2028", .Result = result };
  }
};
}  // namespace

TEST_CASE("a decision on admission: its verdict, its kinds and its copies") {
  DecisionHouse house(R"(
      update PARAMS set PAUCHZASTUPUJEPGS = 'Eva Zástupná', PAUCHPGSDIPL = 'A';
      update PRIHLASKA set UDROZH = date '2027-06-30';
      insert into DIPL (DTYP, DTEMA) values ('I', 'Barvení grafů');
      insert into CZV (KOD, FAKULTA, SKR, NAZEV) values ('HVEZDY', '90010', '2027', 'Noční obloha');
      insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, CJ) values (90, 1, 'ROZH', 'UZ-1/2027-4');
      insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, CJ, STORNO) values (91, 1, 'ROZH', 'UZ-9/2027-4', 'A'))");
  using enum DecisionKind;
  // The rows build on one another. The number comes from record 90, as 91 is cancelled, and
  // UZ-1/2027-4 is quoted as UZ-1/2027. Result 30 admits in a supplementary decision and in a
  // review, but not in the first instance, even though the marks of both are still on the
  // application. Without UCZV a course goes by the name of the field.
  const struct {
    const char *Changes, *Result, *Kind;
    DecisionPrint Print;
    bool Admitted;
    QStringList Passages;
  } cases[] = {
    { "",
      "10",
      "B",
      { .Copy = { 1, true, true } },
      true,
      { "ORIGINÁL", "Vyřizuje", "Uchazeč se P Ř I J Í M Á", "Poučení:", "Výtisk č. 1", "!v. r." } },
    { "",
      "",
      "B",
      { .Copy = { 2, true, true } },
      false,
      { "STEJNOPIS", "N E P Ř I J Í M Á", "Petr Děkan v. r.", "vyhotovení: Jan Malý", "!Vyřizuje" } },
    { "UVPRDOPLNOVACI = 'A'",
      "30",
      "B",
      { .Kind = Supplementary },
      true,
      { "§ 101 písm. b)", "č.j. UZ-1/2027 se mění tak", "z moci úřední nové řízení", "!N E P" } },
    { "UVPRPREZKUM = 'D'",
      "30",
      "B",
      { .Kind = Review },
      true,
      { "§ 87", "v zákonné lhůtě odvolání", "čl. 9 odst. 2" } },
    { "", "30", "B", {}, false, { "N E P Ř I J Í M Á", "!se mění" } },
    { "UDRUH = 'D', UDIPL = (select max(DID) from DIPL)",
      "10",
      "D",
      { .Copy = { 2, false, true } },
      true,
      { "Téma disertační práce: Barvení grafů.", "Petr Děkan děkan v zastoupení Eva Zástupná v. r." } },
    { "UDRUH = 'C', UCZV = 'HVEZDY'",
      "10",
      "C",
      {},
      true,
      { "§ 60", "sděluje ve věci zájemce", "toto:", "vzdělávání Noční obloha na Přírodovědecké", "nenese odpovědnost",
        "!ROZHODNUTÍ", "!Poučení" } },
    { "UCZV = null, USTUPR = null", "10", "C", {}, true, { "vzdělávání Obecná informatika na Přírodovědecké" } },
  };
  for (const auto& one : cases) {
    const LetterInputs letter = house.After(one.Changes);
    CHECK(PrintAdmissionDecision(letter, one.Print, house.Facts(one.Result, one.Kind)).Admitted == one.Admitted);
    house.Expect(one.Passages);
  }

  // The certificate of a course, whose field has no programme.
  PrintAcceptanceCertificate(house.After("UCZV = 'HVEZDY'"), { "Orast", "01.09.2027", "30.06.2028", "6. 9. 2027" });
  house.Expect({ "celoživotní vzdělávání", "Noční obloha / Noční obloha" });

  DecisionFacts wordy = house.Facts("21");
  // Long enough to need a second page, which has its own line with the copy and page number.
  // FitOnOnePage must bring the same text back to one.
  wordy.UnmetCondition = { QString("velmi dlouhá podmínka ").repeated(150).trimmed() };
  CHECK(PrintAdmissionDecision(house.After("UDRUH = 'B'"), {}, wordy).Pages == 2);
  house.Expect({ "Výtisk č. 1, stránka č. 2" });
  CHECK(PrintAdmissionDecision(house.After(""), { .FitOnOnePage = true }, wordy).Pages == 1);
}

TEST_CASE("the notification of a result names what is missing, the deadline and the enrolment") {
  DecisionHouse house;
  DecisionFacts facts = house.Facts("71", "N");
  facts.EducationMissing = true;
  // Foto and posudek are printed. Esej has its flag set and the third has no Czech name, so both
  // are left out; the English letter at the end skips the third as well, though it has an English
  // name.
  facts.Documents = {
    { { "foto", "a photo" } }, { { "esej" }, true }, { { "", "nothing" } }, { { "posudek", "a report" } }
  };
  // UBEH 1 in the year 2027/2028 gives the deadline 30 September 2027. The star separates the day
  // of enrolment from its hour.
  PrintResultNotification(house.After("UDRUH = 'N', UBEH = '1'"), {}, facts, { "6.9.2027*9:00", "Velká aula 1" });
  house.Expect({ "podmínku pro upuštění", "§ 48 odst. 5", "doložit foto a posudek.", "(netýká se absolventů",
                 "do 30.září 2027.", "v 9:00 hodin v místnosti: Velká aula 1." });
  for (const auto& [result, kind, told] :
       { std::tuple("30", DecisionKind::Review, "že můžete být přijat v rámci"),  // the dean has granted his appeal
         std::tuple("89", DecisionKind::FirstInstance, "ostatní podmínky v rámci") }) {
    facts.Result = result;
    PrintResultNotification(house.After(""), { .Kind = kind }, facts, {});
    house.Expect({ told, "!přijímací zkoušku" });
  }
  facts.Result = "30";
  PrintResultNotification(house.After("", true), { .Kind = DecisionKind::Review }, facts, {});
  house.Expect({ "that you may be admitted to the" });
  facts.Result = "10";
  // The letter speaks of an examination only if there was one; neither an empty list of parts nor
  // the average in part 7 counts as one.
  facts.Parts = {};  // there was no examination
  PrintResultNotification(house.After(""), {}, facts, {});
  house.Expect({ "ostatní podmínky v rámci", "!přijímací zkoušku" });
  facts.Parts[7] = { .Active = true, .Points = "80" };  // the average of the school
  PrintResultNotification(house.After(""), {}, facts, {});
  house.Expect({ "ostatní podmínky v rámci", "!přijímací zkoušku" });
  DecisionFacts transferred = house.Facts("89", "N");
  transferred.EducationMissing = true;
  PrintResultNotification(house.After(""), {}, transferred, {});
  house.Expect({ "ostatní podmínky v rámci", "!přijímací zkoušku" });
  transferred.EducationMissing = false;
  transferred.DocumentsMissing = true;
  // A note that begins with nepředložil reads on from Dosud jste, and its full stop is not
  // doubled. The other two notes would not fit that sentence, so it is not printed.
  for (const auto& [note, told] :
       { std::pair("nepředložil výpis z rejstříku.", "Dosud jste nepředložil výpis z rejstříku. Vzhledem"),
         std::pair("nebyl doložen výpis", "!Dosud"), std::pair("přinese 7. 6.", "!Dosud") }) {
    transferred.Reason = note;
    PrintResultNotification(house.After(""), {}, transferred, {});
    house.Expect({ told });
  }
  SettingsForTests().FacultyCodeD = "90010";
  PrintResultNotification(house.After("UBEH = '2'", true), {}, facts, {});
  house.Expect(
      { "Translation", "a photo and a report too.", "31 March 2028", "You must book", "!section 48", "!Enroll to" });
}

TEST_CASE("the decisions of the two other schools") {
  DecisionHouse house(R"(
      update PRIHLASKA set UDDO_PODKLADY = date '2027-07-15', UOBOR = 'PSY', UDRUH = 'B', UDROZH = date '2027-06-30',
                           UPDPRIJETI = date '2027-07-10')");
  PrintInstitutionCAdmissionDecision(house.After(""), {});
  house.Expect({ "§ 50", "p ř i j í m á m", "do konce měsíce října", "čl. 38 odst. 3", "§ 83" });
  // The field PSY now counts as psychology, and UDDO_PODKLADY replaces the end of October as the
  // last day.
  SettingsForTests().PsychologyProgrammeCode = "PSY";
  PrintInstitutionCAdmissionDecision(house.After(""), {});
  house.Expect({ "do 15.07.2027 úředně", "do 15.07.2027 uhradíte školné" });
  // Without UDDO_PODKLADY no last day is named for a Date of 16 July 2027, nor below for one of 20
  // June when the clock stands at 5 July. The letter in between, with no Date, names 30 June 2027.
  PrintInstitutionCAdmissionDecision(house.After("UDDO_PODKLADY = null"), { .Date = "16.07.2027" });
  house.Expect({ "doložíte úředně", "programu uhradíte školné", "!nejpozději" });
  PrintInstitutionCAdmissionDecision(house.After("", true), {});
  house.Expect(
      { "pay the tuition fee (or its first instalment) at the latest 30. 6. 2027 and sign the Study Contract" });
  house.SetNow("2027-07-05 10:00:00");
  PrintInstitutionCAdmissionDecision(house.After(""), { .Date = "20.06.2027" });
  house.Expect({ "programu uhradíte školné", "!nejpozději" });

  // The result is 20 in every row, so the outcome follows from the kind and UVPRPREZKUM: the first
  // instance refuses, D and R admit by a change from the dean or the rector, and N rejects the
  // appeal.
  const std::tuple<const char*, DecisionKind, bool, QStringList> cases[] = {
    { "X", DecisionKind::FirstInstance, false, { "n e p ř i j í m á m", "nedostatečný počet bodů", "Poučení" } },
    { "D", DecisionKind::Review, true, { "Č.j. : R/1", "R O Z H O D N U T Í", "měním své rozhodnutí", "děkan" } },
    { "R", DecisionKind::Review, true, { "Věc:", "měním rozhodnutí děkana fakulty", "p ř i j í m á m", "rektor" } },
    { "N", DecisionKind::Review, false, { "Věc:", "z a m í t á m", "konečné", "!p ř i j" } },
  };
  for (const auto& [review, kind, admitted, passages] : cases) {
    const LetterInputs letter = house.After(QString("UVPRPREZKUM = '%1'").arg(review));
    CHECK(PrintInstitutionADecision(letter, { .Kind = kind }, house.Facts("20"), "R/1").Admitted == admitted);
    house.Expect(passages);
  }
  PrintInstitutionADecision(house.After("UVPRPREZKUM = 'X'", true), {}, house.Facts("71"), {});
  house.Expect({ "I am pleased to inform" });  // admitted without an examination
  house.Run("insert into CZV (KOD, FAKULTA, SKR, NAZEV) values ('HVEZDY', '90010', '2027', 'Noční obloha')");
  const LetterInputs course = house.After("UDRUH = 'C', UCZV = 'HVEZDY'");
  PrintInstitutionADecision(course, {}, house.Facts("10", "C"), {});
  house.Expect({ "ke studiu ve studijním programu Noční obloha uskutečňovaném" });
}

TEST_CASE("a call about the defects of an appeal has each paragraph once, in the order of its program") {
  LetterHouse house;
  // The power of attorney is not chosen, so T1 stays out. Days is trimmed, and 1 takes the
  // singular dne. The line break inside the fourth text vanishes without leaving a space.
  const AppealDefectNotice notice = { .Appealed = "12.7.2027",
                                      .Days = " 1 ",
                                      .PowerOfAttorney = { false, "T1.", "T2.", "T3." },
                                      .Reasons = { true, "T\r\n4.", "T5.", "T6." },
                                      .Signature = { true, "T7.", "T8.", "T9." } };
  RunningProgram = 'U';
  PrintAppealDefectNotice(house.For(1, "VYZVOO"), notice);
  // Reasons and signature are both chosen, but the opening text is printed once, from the first of
  // them: T4 and no T7. The texts T5 and T8 say what to do about each, so both are there.
  house.Expect({ "o přijetí ke studiu, které", "T4. T5. T8. Podle ustanovení", "do 1 dne od doručení této výzvy. T9.",
                 "!T1", "!T7" });
  const QScopedValueRollback ofApplicants(CurrentRights.akOdvolani, 2);
  RunningProgram = 'O';
  PrintAppealDefectNotice(house.For(1, "VYZVOO"), notice);
  // In this program T5 and T8 come after the time limit instead of before it.
  house.Expect({ "T4. Podle ustanovení", "lhůtu. T5. T8. Uvedené" });
}

TEST_CASE("the protocol of an examination follows the topics of the field") {
  DecisionHouse house("update PRIHLASKA set UOBOR = '1PSY', UDRUH = 'B'");
  // A is a topic of the written part, B and C are oral ones. With A alone the total is a plain
  // Celkem; with B added, each part has a total of its own.
  const std::pair<QString, QStringList> cases[] = {
    { "A",
      { "Písemná část zkoušky 50 bodů: 1) A", "Celkem 38 bodů", "písemná část", "!Ústní", "!podpis uchazeče",
        "!obecné" } },
    { "AB",
      { "Celkem za písemnou část zkoušky 38 bodů", "Ústní část zkoušky: 1) B", "Celkem za ústní část",
        "podpis uchazeče" } },
    { "BC", { "Podčást A (max. 30 bodů) 1) B", "Podčást B (max. 20 bodů) 1) C", "Složení komisí", "!Písemná část" } },
    { "", { "1) obecné", "Celkem . ." } },
  };
  for (const auto& [parts, passages] : cases) {
    // Starts each case with the general topic alone, whose second column is null. It is printed
    // where the field has no topics of its own, as in the last case, and not beside A.
    house.Run("delete from KATEDRA_TEMA; insert into KATEDRA_TEMA values ('1PSY', null, 'B', 1, 'obecné')");
    for (const QChar part : parts)
      house.Run(QString("insert into KATEDRA_TEMA values ('1PSY', 'B', '%1', 1, '%1')").arg(part));
    PrintExamProtocol(house.After(""), { .WrittenPoints = "38", .WrittenMaximum = "50", .OralMaximum = "0" });
    house.Expect(passages);
  }
}

TEST_CASE("a protocol may be made for a term of an open file until it is dispatched") {
  DecisionHouse house(R"(
      insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, POZNAMKA, STORNO) values (91, 1, 'PROT', 'UPROT4', 'N');
      update PRIHLASKA set UUDAT1 = sysdate, UUDAT2 = null, UKOMISE4 = null, UPROT4 = null, USPIS = 'O')");
  // The steps add up, as nothing is undone between them. Setting UUDAT2 makes a protocol possible,
  // and linking record 91 does not prevent one until it is dispatched. Cancelling the record after
  // that does not open the way again.
  const std::pair<const char*, const char*> steps[] = {
    { "PRIHLASKA set UPROT3 = null", "nesplňuje parametry pro generování" },
    { "PRIHLASKA set UUDAT2 = sysdate", "" },
    { "PRIHLASKA set UPROT4 = 91", "" },
    { "DORUCOVANI set DATUMODESLANI = sysdate", "má už vypravený protokol" },
    { "DORUCOVANI set STORNO = 'A'", "má už vypravený protokol" },
    { "PRIHLASKA set USPIS = 'U'", "přihláška je uzamčena pro úpravy (uzavřený spis)" },
  };
  for (const auto& [change, reason] : steps) {
    house.Run(QString("update ") + change);
    const ProtocolVerdict verdict = CheckProtocolPreconditions(house.After("").Person.Row(), 4, true);
    CHECK(verdict.Reason == reason);
    CHECK(bool(verdict) == !*reason);
  }
  // The 91 is from UPROT4; the place after the x is empty because the record is cancelled by then.
  CHECK(house.Said.Take() == "Neshoda dat: ID písemnosti v přihlášce a doručování se liší (91 x )");
}

TEST_CASE("the prints of a written test") {
  DecisionHouse house;
  // Seventy cells of three characters: fifty with 1, ten with F and ten with M. Choice M must
  // print the last ten and leave out the F cells before them.
  const TestRows rows = { QString("  1").repeated(50) + QString("  F").repeated(10) + QString("  M").repeated(10) };
  PrintPointsProtocol({ .Variant = 'A', .Choice = 'M', .Points = { "1", "2", "3" }, .Further = "4", .Test = rows });
  house.Expect({ "Chemie 25 2 Matematika 10 3 Ústní zkouška 40 4", "Matematika M M", "NEPŘIJAT", "!F F", "!Pozn." });
  house.Proof.Wipe();
  PrintPointsProtocol({ .Variant = 'B', .Further = "0", .Result = "71" });
  house.Expect({ "Bonifikace 50 Celkem", "Pozn.", "fakulty: PŘIJAT" });

  const QTemporaryDir folder;
  // Declared after the folder, so WorkDir is restored before the folder is deleted.
  const QScopedValueRollback work(WorkDir, folder.path() + "/");
  house.Proof.Wipe();
  // The slash in A/B becomes a hyphen in the file name. Numbers are padded to six characters and
  // have a decimal comma: 12 gives 12,00, but 12.5 gives 12,5 and 12.999 gives 13. A zero is empty
  // in column 3 and 0,00 in Ph, and the -1 of Pl is empty.
  PrintDistractorStatistics({ "Bio", "A/B", "40", "2027", { { 12, 12.5, 0, 33.333, 12.999, 0.125, -1, 0, 100 } } });
  CHECK(
      LoadFile(WorkDir + "distraktory_A-B_Bio.csv") ==
      "A/B;40;;;;;;;;\r\n;1;2;3;4;5;0/nic;Pl;Ph;ULI\r\n1;' 12,00';'  12,5';'';' 33,33';'    13';'  0,12';'';'  0,00';'100,00'\r\n");
}
