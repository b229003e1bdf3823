// Single answers about studies, persons and applications, and the pieces of SQL that lists are built with.
#include <doctest/doctest.h>

#include "common/feature_switches.h"
#include "domain/applicants/applicant_records.h"
#include "domain/ceremonies/ceremony_state.h"
#include "domain/fees/scholarship_accounts.h"
#include "domain/filters/control_agent_runs.h"
#include "domain/filters/control_panel_counts.h"
#include "domain/persons/person_facts.h"
#include "domain/requests/thesis_request_count.h"
#include "domain/rules/exam_conditions.h"
#include "domain/rules/study_history.h"
#include "domain/rules/study_labels.h"
#include "domain/services/records_service/records_service_values.h"
#include "domain/staff/committee_teachers.h"
#include "platform/data/query.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"
#include "shell/session_registration.h"
#include "shown_messages.h"
#include "test_house.h"

// Checks small look-ups on prepared rows: each case changes a few records, calls the function and
// compares its answer, often once more after a further change. Functions that return a piece of
// SQL are tested by running it, for which the helper here binds the values of the condition and
// returns the first column of each row. Several answers also depend on global state such as the
// faculty parameters, feature flags, running program and organisation settings, so a case sets
// these before the call. Parameters changed in the database have to be loaded again before they
// take effect.
static QStringList Found(const QString& sql, const Where& where = {}) {
  Query query;
  query.SetSql(sql);
  for (auto value = where.Values.begin(); value != where.Values.end(); ++value)
    query.Params[value.key()].Value = value.value();
  QStringList rows;
  for (query.Open(); !query.Eof(); query.Next()) rows << query.Fields()[0]->Text();
  return rows;
}

TEST_CASE("look-ups: register of diplomas and terms of ceremonies block what is in doubt") {
  TestHouse house(
      "insert into DIPLMAT_STUD (MSIDENT, MOBALKA) values (1, null);"
      " insert into DIPLMAT_STUD (MSIDENT, MOBALKA) values (2, null);"
      "insert into DIPLMAT_STUD (MSIDENT, MOBALKA) values (2, 1);"
      " insert into PROMOCE_TERMIN (TIDTERMIN, TSTAV, TUCEBNA) values (901, 'U', 'PM0');"
      "insert into PROMOCE_TERMIN (TIDTERMIN, TSTAV, TUCEBNA) values (902, 'O', 'A1')");
  // Study 1 has a row without a cover and is reported. Study 2 has such a row too, but its second
  // row has a cover, and that is enough to clear it.
  CHECK(HasDiplomaRecordWithoutCover(1));
  CHECK_FALSE(HasDiplomaRecordWithoutCover(2));
  CHECK_FALSE(HasDiplomaRecordWithoutCover(3));
  // Number 0 belongs to no study and is still reported, unlike study 3, which merely has no row.
  CHECK(HasDiplomaRecordWithoutCover(0));
  bool inRoom = false;
  CHECK(IsCeremonyTermStateU(901, &inRoom));
  CHECK(inRoom);
  // The flag still holds true from the term before, so this also proves that it is written when
  // the answer is no.
  CHECK_FALSE(IsCeremonyTermStateU(902, &inRoom));
  CHECK_FALSE(inRoom);
  // With the table gone the query fails, and the term then counts as being in state U. The second
  // argument may be left out.
  house.Run("drop table PROMOCE_TERMIN");
  CHECK(IsCeremonyTermStateU(902));
}

TEST_CASE("look-ups: runs of checks that found something for the role") {
  TestHouse house(
      "update STUDIUM set SSKR = null where SIDENT = 3;"
      "insert into KOA_SPUSTENI (ID, DID, STAV) values (901, 1, 'P'); insert into KOA_SPUSTENI (ID, DID, STAV)"
      " values (902, 1, 'P');"
      "insert into KOA_DEFINICE (ID, STAV, ENTITA) values (2, 'A', 'STUD');"
      " insert into KOA_SPUSTENI (ID, DID, STAV, DATOMEZENI) values (903, 2, 'P', 'SROC = \"2\"');");
  // Runs 901 and 902 belong to the same definition, and only the later one is returned. The double
  // quotes in a condition stand for the quotes of SQL strings.
  CHECK(GetMatchingCheckRuns("SFAK = \"90020\"") == "\"902\",\"903\"");
  // The role's condition has to be taken as a whole. Put without brackets before another one, its
  // "or" would leave SFAK = '90010' sufficient by itself and let run 902 in as well.
  CHECK(GetMatchingCheckRuns("SFAK = \"90010\" or 1 = 0") == "\"903\"");
  CHECK(GetMatchingCheckRuns("SIDENT = 1") == "");
}

TEST_CASE("look-ups: names with titles") {
  TestHouse house("update PARAMS set PAUCHTITULTISK = 'A' where PATAG = '90010'");
  // The house has changed PARAMS only in the database, and the names are built from the loaded
  // copy.
  LoadFacultyParams();
  Query person;
  // The surname ends in a space on purpose, and none of the expected names keeps it.
  person.SetSql("select 'Jan' UJMENO, 'Nový ' UPRIJMENI, 'Ing.' UTITUL, 'Ph.D.' UTITULZA, '90010' UFAK from DUAL");
  person.Open();
  RunningProgram = 'U';
  struct Case {
    QString Document;
    bool SurnameFirst;
    QString Name;
  };
  // The document type decides about titles: "---" prints them around the name or, with the surname
  // first, all behind it. "---IDSTITEK" prints nothing but titles, and "ROZHOD" none.
  for (const Case& c : { Case{ "---", false, "Ing. Jan Nový, Ph.D." }, Case{ "---", true, "Nový Jan, Ing., Ph.D." },
                         Case{ "---IDSTITEK", false, "Ing., Ph.D." }, Case{ "ROZHOD", true, "Nový Jan" } }) {
    CHECK(GetPersonNameWithTitles(person, c.Document, c.SurnameFirst).Name == c.Name);
  }
  CHECK(GetPersonNameWithTitles(person, "---").PlainName == "Jan Nový");
  CHECK(GetSpecializationLabel("B9001", "", "B").Label == "Obor SIMS");
  // The two specialization codes differ only in their last digit: the one ending in 0000 means no
  // specialization in a bachelor's study, the one ending in 0001 a "Profilace" in a doctoral one.
  CHECK(GetSpecializationLabel("B0613A", "0613RA1400010000", "B").Label == "Bez special.");
  CHECK(GetSpecializationLabel("P0613D", "0613RA1400010001", "D").Label == "Profilace");
}

TEST_CASE("look-ups: answers without a word when there is nothing") {
  TestHouse house(
      "update PRIHLASKA set USIDENT = 1, UZVLASTNITXT = 'vozík' where UIDENT = 1;"
      "insert into WUCHA_DOCY (DOCID, DOCTYP, DOCUMENT) values (1, 'zvlastni', 'zrak'); update REFERENT"
      " set SPISID = '77' where KOD = 'REFP';"
      "insert into ALT_PERS_SESSION (PERS_SESSION_ID, STAV, DATABASE_LOGIN, DBKLIENT_APLIKACE, ZACATEK)"
      " values (901, '1ACT', 'REFERENT', 'VanteroStudentExe 1', sysdate - 1);"
      "insert into ALT_PERS_SESSION (PERS_SESSION_ID, STAV, DATABASE_LOGIN, DBKLIENT_APLIKACE, ZACATEK)"
      " values (902, '1ACT', 'REFERENT', 'VanteroStudentExe 1', sysdate);"
      "insert into ALT_PERS_SESSION (PERS_SESSION_ID, STAV, DATABASE_LOGIN, DBKLIENT_APLIKACE, ZACATEK)"
      " values (903, '2END', 'REFERENT', 'VanteroStudentExe 1', sysdate)");
  FeatureFlags = QStringList{};
  CHECK(GetSpecialNeedsText(1) == "vozík");
  CHECK(GetSpecialNeedsText(2) == "");
  // This flag moves the source of the text from the application itself to the documents in
  // WUCHA_DOCY.
  FeatureFlags = QStringList{ "15805-0=A" };
  CHECK(GetSpecialNeedsText(1) == "zrak");
  // Of three sessions 903 has ended and 901 started a day earlier, so the newest active one wins.
  // The stored name carries a suffix that the caller leaves out, and a program without a session
  // gets "-1".
  CHECK(GetPersSessionId("VanteroStudentExe") == "902");
  CHECK(GetPersSessionId("VanteroUchazecExe") == "-1");
  CHECK(GetPersonPhoneAndMail(2).Mail == house.Value("select OMAIL from OSOBAUZIV where OIDENT = 2"));
  CHECK(GetReferentSpisId("REFP", "0") == "77");
  // No SPISID was set for this referent here, and the number passed in comes back.
  CHECK(GetReferentSpisId("REFH", "12") == "12");
}

TEST_CASE("look-ups: previous studies of a person") {
  TestHouse house;
  const BachelorStudy before =
      FindPreviousBachelorStudy({ .Person = 1000004, .Year = 2025, .Programme = "N9001", .Faculty = "90010" });
  CHECK(before.Study == 6);
  CHECK(before.StudyYear == "3");
  // The same person and year find nothing here, because N9002 is not yet tied to a bachelor
  // programme. The row added below ties it to B9001.
  CHECK_FALSE(
      FindPreviousBachelorStudy({ .Person = 1000004, .Year = 2025, .Programme = "N9002", .Faculty = "90010" }).Found);
  house.Run("insert into NMGR_BC_VAZBY (FAKULTA, KOD_NMGR, KOD_BC) values ('90010', 'N9002', 'B9001')");
  CHECK(FindPreviousBachelorStudy({ .Person = 1000004, .Year = 2025, .Programme = "N9002", .Faculty = "90010" }).Found);

  CHECK(HasNoPreviousGraduation("0151099410"));  // a bachelor
  // State 'A' on study 4 turns the answer round, although the bachelor's study alone did not.
  house.Run("update STUDIUM set SSTAV = 'A' where SIDENT = 4");
  CHECK_FALSE(HasNoPreviousGraduation("0151099410"));

  const CalendarDate start{
    .Column = "OD", .Event = "AKADSEM", .Year = 2026, .Faculty = "90010", .Condition = { "SEM = '1'" }
  };
  CHECK(GetCalendarDate(start) == QDate(2026, 10, 1));
  CalendarDate end = start;
  end.Column = "DO";
  CHECK(GetCalendarDate(end) == QDate(2027, 2, 12));
  end.Year = 1990;
  // A year missing from the calendar gives a value that holds a null date, whereas a query that
  // fails, as with the unknown column below, gives no value at all. Callers have to tell the two
  // apart.
  CHECK(GetCalendarDate(end).value().isNull());
  end.Column = "NOTHERE";
  CHECK_FALSE(GetCalendarDate(end).has_value());
}

TEST_CASE("look-ups: studies and work of a person") {
  TestHouse house("insert into OSUVAZKY (OUIDOS, OUPOCET, OUKDE) values ('90001001', 2, 'Knihovna')");
  QString text;
  CHECK(GetStudentEmployment("90001001", text));
  CHECK(text == "Knihovna");
  CHECK_FALSE(GetStudentEmployment("90001002", text));
  // The text of the previous person has been cleared, so a caller never shows an old employer
  // beside a negative answer.
  CHECK(text == "");
  CHECK(GetActiveStudiesOfPerson(1000001, text));
  CHECK(text == house.Value("select NAZEV from FAK where KOD = '90010'"));
  CHECK_FALSE(GetActiveStudiesOfPerson(1000003, text));  // interrupted
  house.Run(
      "insert into PZAPIS (PZSIDENT, PZPOVINN, PZSKR, PZSEMZAC, PZVERSE, PZIGNORREQ)"
      " values (1, 'INF102', '2026', '2', '1', 'A')");
  // The enrolment row with PZIGNORREQ = 'A' waives the prerequisites for semester 2 only. Semester
  // 1 of the same subject and year has no such row and keeps them.
  CHECK_FALSE(PrerequisitesApply({ 1, "INF102", 2026, 2 }));
  CHECK(PrerequisitesApply({ 1, "INF102", 2026, 1 }));
}

TEST_CASE("look-ups: examinations that can still be passed") {
  // Study 1: one attempt used; study 2: all three used and failed; a state examination besides.
  TestHouse house(
      "update ZKOUS set ZVT = '3', ZKVYSL3 = '4' where ZIDENT = 2 and ZPOVINN = 'INF201';"
      "insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR, ZSKR2, ZSEM, ZTYP, ZVYSL, ZSPLSEM)"
      " values (2, '00009', '1', 'SZINF', '2026', '2026', '2', '1', '-', 'N');");
  // The pieces bring their own "where", so they follow the from clause directly. The tables must
  // be given under the aliases K, P and S.
  const auto exams = [](const UnfinishedExams& which) {
    return Found("select K.ZIDENT || K.ZPOVINN from ZKOUS K, POVINN P, STUD S " +
                 BuildUnfinishedExamsWhere(which).join('\n') + " order by 1")
        .join(' ');
  };
  // INF201 of study 2 is missing because its third attempt ended with a 4, while the state
  // examination has no result yet and stays.
  CHECK(exams({ .Year = 2026, .YearLimit = 2027 }) == "1INF101 2SZINF");
  CHECK(exams({ .Year = 2026, .YearLimit = 2027, .ByCurrentSubject = true, .StateExamsOnly = true }) == "2SZINF");
  // The limit itself is excluded: a YearLimit equal to the Year leaves nothing over.
  CHECK(exams({ .Year = 2026, .YearLimit = 2026 }) == "");
  house.Run("update ZKOUS set ZREPAK = '0' where ZIDENT = 2 and ZPOVINN = 'INF201'");  // the dean has granted a fourth
  CHECK(exams({ .Year = 2026, .YearLimit = 2027 }) == "1INF101 2INF201 2SZINF");
  house.Run("update ZKOUS set ZVT = '4' where ZIDENT = 2 and ZPOVINN = 'INF201'");  // and a fifth
  CHECK(exams({ .Year = 2026, .YearLimit = 2027 }) == "1INF101 2INF201 2SZINF");

  // One subject in two halves: the first ended with K in both the examination and the credit, the
  // second is still open.
  house.Run(R"(
    insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR, ZSKR2, ZSEM, ZTYP, ZVYSL, ZZAPVYSL, ZZAPVT, ZSPLSEM)
    values (1, '00010', '1', 'MAT101', '2026', '2026', '1', 'ZK', 'K', 'K', '1', 'N'),
           (1, '00010', '2', 'MAT101', '2026', '2026', '2', 'ZK', '-', null, '0', 'N'))");
  CHECK(exams({ .Year = 2026, .YearLimit = 2027 }) == "1INF101 2INF201 2SZINF");  // the second half cannot help him
  // Now the first half has been passed, so the open second half is worth sitting. The subject
  // appears once, as the passed half is not listed.
  house.Run("update ZKOUS set ZSPLSEM = 'S', ZVYSL = 'Z', ZZAPVYSL = 'Z' where ZMARX = '00010' and ZNSEM = '1'");
  CHECK(exams({ .Year = 2026, .YearLimit = 2027 }) == "1INF101 1MAT101 2INF201 2SZINF");

  house.Run(
      "insert into DIPLZADOSTI (DID, DTYP, DSTAV) values (1, 'A', null);"
      " insert into DIPLZADOSTI (DID, DTYP, DSTAV) values (1, 'B', 'Z');"
      "insert into DIPLZADOSTI (DID, DTYP, DSTAV) values (1, 'Q', 'P')");
  // The piece is a subquery for a select list and finds its thesis through the alias D of the
  // outer query. Only one of the three requests, which differ in type and state, is counted.
  CHECK(Found("select " + GetDiplomaRequestCountSql() + " from DIPL D where D.DID = 1").join(' ') == "1");
}

TEST_CASE("look-ups: supervisors come from the committees of the field") {
  TestHouse house(
      "insert into TKOMISE (KOD, OBLAST) values ('TI', 'I');"
      "insert into KOMISE (KOD, TYP, OBOR, FST) values ('K1', 'TI', 'DINF', 'D');"
      " insert into KOMISE (KOD, TYP, OBOR, FST) values ('K2', 'TI', 'DHIS', 'E');"
      "insert into KOMISE_UCIT (KOMISE, UCIT, FUNKCE, PLATNOSTDO) values ('K1', '00021', 'X', to_date('21.12.2026'));"
      "insert into KOMISE_UCIT (KOMISE, UCIT, FUNKCE, PLATNOSTDO) values ('K1', '00022', 'X', to_date('20.12.2026'));"
      "insert into KOMISE_UCIT (KOMISE, UCIT, FUNKCE) values ('K2', '00023', 'X')");
  struct Case {
    QString Rule, Form, Teachers;
  };
  for (const Case& c : { Case{ "I", "D", "00021 00023" }, Case{ "O", "E", "00021" }, Case{ "F", "D", "00021" },
                         Case{ "F", "K", "" } }) {
    CAPTURE(c.Rule);
    house.Run(QString("update PARAMS set PASKOLITELPGS = '%1' where PATAG = '90010'").arg(c.Rule));
    // The loaded parameters still hold the rule of the previous round until they are read again.
    LoadFacultyParams();
    const Where where = MakeCommitteeTeacherCondition("90010", "DINF", c.Form);
    // The condition speaks of a column KOD, hence the renaming in the inner query. Its filter
    // keeps other teachers of the house out. Teacher 00022, whose membership ended on 20 December,
    // appears in none of the results, but 00021, with one more day, does.
    CHECK(Found("select KOD from (select distinct UCIT KOD from KOMISE_UCIT where UCIT like '0002%') where " +
                    where.Text + " order by 1",
                where)
              .join(' ') == c.Teachers);
  }
}

TEST_CASE("look-ups: counts of the control panel") {
  TestHouse house;
  // The extra condition contains an "or" and must be bracketed, or studies of 90010 in other
  // states would be counted too.
  CHECK(CountControlPanelCheck(
            { .Number = 5, .Condition = "SSTAV = \"S\"", .ExtraCondition = "SFAK = \"90020\" or SFAK = \"90010\"" }) ==
        4);
  CHECK(CountControlPanelCheck({ .Number = 4, .Condition = "SSTAV = \"S\"" }) == 0);
  CHECK(CountControlPanelCheck({ .Number = 5, .Condition = "SSTAV = \"S\"", .Enabled = false }) == 0);
  ShownMessages said;
  // A condition that the database rejects also counts as 0, so only the message tells a broken
  // check from one that found nothing.
  CHECK(CountControlPanelCheck({ .Number = 7, .Condition = "NOTHERE = 1" }) == 0);
  CHECK(QString::fromStdString(said.Take()).startsWith("Kontrolní panel: chyba při kontrole č. 7\nORA-00904"));
}

TEST_CASE("look-ups: accounts and reasons of scholarships") {
  TestHouse house(
      "insert into TSTIP (KOD, DISPONENT, FISKJ_FILTR) values ('S1', 'fff/310', 'NAZEV like \"A%\"');"
      " insert into TSTIP (KOD, FISKJ_FILTR) values ('S2', 'KOD = \"1\"');"
      "insert into DSTIP2TSTIP (TYP, DUVOD) values ('S1', '1'); insert into DSTIP2TSTIP (TYP, DUVOD)"
      " values ('S2', '1'); insert into DSTIP2TSTIP (TYP, DUVOD) values ('S2', '2')");
  OrganisationSettings& settings = SettingsForTests();
  const OrganisationSettings before = settings;
  CHECK(AdjustFeeAccountCode("90010", "fff/310") == "fff/310");
  settings.InstallationB = InstallationCode;
  settings.AccountingNumbersB = "90010=123";
  // The accounting numbers name only 90010, so another faculty gets "xxx" for the "fff" of the
  // pattern.
  CHECK(AdjustFeeAccountCode("90020", "fff/310") == "xxx/310");
  const Where accounts = MakeScholarshipAccountFilter("S1", "90010");
  // The account of the scholarship is added to its own filter as a bound parameter, with "fff"
  // already replaced by 123 for faculty 90010.
  CHECK(accounts.Text == "(KOD = :ACCOUNT or NAZEV LIKE 'A%')");
  CHECK(accounts.Values["ACCOUNT"] == "123/310");
  // S2 has no account of its own, so the filter stands alone, and an unknown scholarship gives no
  // condition.
  CHECK(MakeScholarshipAccountFilter("S2", "90010").Text == "(KOD = '1')");
  CHECK(MakeScholarshipAccountFilter("S3", "90010").Text == "");
  CHECK(GetDefaultScholarshipReason("S1") == "1");
  // S2 has two reasons, and a default exists only where there is no choice.
  CHECK(GetDefaultScholarshipReason("S2") == "");
  settings = before;
}

TEST_CASE("look-ups: decisions and file states of applications") {
  TestHouse house;
  const ApplicantDecision decision{ .Applicant = 1, .Date = QDate(2026, 12, 1), .DocumentType = "rozh2" };
  // The call reports success even though nothing is written, so its result does not prove that the
  // date was stored.
  CHECK(SetApplicantDecisionField(decision));
  CHECK(house.Value("select UDVPRPREZKUM from PRIHLASKA where UIDENT = 1") == "");  // not the program for applicants
  RunningProgram = 'U';
  SetApplicantDecisionField(decision);
  // The type is matched in either case, as "rozh2" stored the first date. Without Overwrite a date
  // already there stays, so 1 December survives this call.
  SetApplicantDecisionField({ .Applicant = 1, .Date = QDate(2026, 12, 2), .DocumentType = "ROZH2" });
  CHECK(house.Value("select UDVPRPREZKUM from PRIHLASKA where UIDENT = 1") == "2026-12-01 00:00:00");
  SetApplicantDecisionField({ .Applicant = 1, .Date = QDate(2026, 12, 3), .DocumentType = "ROZH2", .Overwrite = true });
  CHECK(house.Value("select UDVPRPREZKUM from PRIHLASKA where UIDENT = 1") == "2026-12-03 00:00:00");

  SetApplicantFileState(1, 0, "U");
  CHECK(house.Value("select USPIS from PRIHLASKA where UIDENT = 1") == "U");
  CHECK(IsApplicantFileElsewhere("K1"));
  CHECK(IsApplicantFileElsewhere("R"));
  // State R depends on where the program runs: it means elsewhere until the current faculty is the
  // installation itself.
  CurrentFaculty = InstallationCode;
  CHECK_FALSE(IsApplicantFileElsewhere("R"));

  OrganisationSettings& settings = SettingsForTests();
  const OrganisationSettings before = settings;
  settings.MailLinkHashPrefix = "";
  CHECK(MakeMailLinkHash("1") == "");
  settings.MailLinkHashPrefix = "ab";
  ParSaltMail = "";
  CHECK(MakeMailLinkHash("c") == "8eb208f7e05d987a9b044a8e98c6b087f15a0bfc");
  settings = before;
}
