/*
 * Deletes study 901 with DeleteStudyWithDependants and checks what refuses the deletion, what goes
 * with the study and what is kept or passed on. Study 902 has rows of the same kind and must come
 * through untouched. The silent flag decides whether the user is told and asked; the result says
 * whether the study was deleted, refused or insured. Several tests run the same data both ways, or
 * with one value changed, to show which condition makes the difference. ShownMessages supplies the
 * user's answers and collects the texts.
 */
#include "programs/student/record/study_deletion.h"

#include "domain/documents/stored_pdfs.h"
#include "domain/persons/intern_import.h"
#include "failing_statement.h"
#include "programs/student/running_window.h"
#include "records_service_in_use.h"
#include "shell/organisation_settings.h"
#include "window_hand.h"

// Both studies have the same rows; only the first came from an application.
static const QString kDependants = kStudies + R"(;
  delete from ZKOUS; delete from STIP; delete from DIPL; delete from POPLATKY; delete from PZAPIS; delete from ROZVST;
  update PRIHLASKA set USIDENT = 901, USPIS = 'P' where UIDENT = 1;
  insert into ROZVST (RSSTUDENT, RSZPOVINN, RSSKR, RSSEM) select SIDENT, 'X', '2026', '1' from STUDIUM;
  insert into HIST (HIDENT, HTAB, HTYP, HTRIDA) select SIDENT, 'S', 'A', '1' from STUDIUM;
  insert into HIST (HIDENT, HTAB, HTYP, HTRIDA) values (901, 'O', 'S', '1');
  insert into IMAT2USA (SIDENT, UIDENT) select SIDENT, decode(SIDENT, 901, 1) from STUDIUM)";

// Sums up the state in one string, so that before and after can be compared at once. The sum of
// study numbers is 1803 while both exist and 902 when 901 is gone. count(*) against count(SIDENT)
// shows rows that remain with their study number emptied.
static QString Remains(TestHouse& house) {
  return house
      .Rows(R"(
        select (select sum(SIDENT) from STUDIUM), (select sum(RSSTUDENT) from ROZVST), (select count(*) from HIST),
               (select count(*) || '/' || count(SIDENT) from IMAT2USA),
               (select USIDENT || USPIS from PRIHLASKA where UIDENT = 1) from DUAL)")
      .value(0);
}

TEST_CASE("deletion of a study: what must not disappear refuses it") {
  const QString exam = "insert into ZKOUS (ZIDENT, ZPOVINN, ZMARX, ZNSEM, ZSKR) values (901, 'X', 1, 1, '2026')";
  // The same exam refuses the deletion when the user is asked, together with other findings, but
  // not in a silent run. Among the fees the type matters: SDELSI refuses, UPRIHL does not. An
  // insured student has a result of his own.
  const struct {
    QString Rows;
    bool Silent;
    StudyDeletion Result;
    const char* Said;
  } cases[] = {
    { exam + "; insert into STIP (SIDENT) values (901); update HIST set HTYP = 'S'", false, StudyDeletion::Refused,
      "Má stipendium, záznamy v průběhu studia, zkoušky" },
    { exam, true, StudyDeletion::Deleted, "" },
    { "insert into POPLATKY (PIDENT, TYP, STAV) values (901, 'SDELSI', 'A')", true, StudyDeletion::Refused,
      "Má poplatky" },
    { "insert into POPLATKY (PIDENT, TYP, STAV) values (901, 'UPRIHL', 'A')", true, StudyDeletion::Deleted, "" },
    { "update STUDIUM set SPOJIST = '+'", true, StudyDeletion::Insured, "" },
  };
  for (const auto& one : cases) {
    CAPTURE(one.Rows);
    TestHouse house(kDependants + ";" + one.Rows);
    ShownMessages said;
    CHECK(DeleteStudyWithDependants(901, one.Silent) == one.Result);
    CHECK(said.Take().ends_with(one.Said));
  }
}

TEST_CASE("deletion of a study: its documents in the records service refuse it, one by one and in bulk") {
  const QString document = "insert into DORUCOVANI (SIDENT, TYPSOUBORU, CJ, STAV, UIDENT) values (901, 'SDELSZ', ";
  // One column changes at a time: a document refuses the deletion when it has a CJ, no STAV and no
  // UIDENT. Dropping the first or filling one of the others lets the study go.
  for (const auto& [rows, result] : { std::pair(document + "'VQUZ/777/2026-1', null, null)", StudyDeletion::Refused),
                                      { document + "null, null, null)", StudyDeletion::Deleted },
                                      { document + "'VQUZ/777/2026-1', 'S', null)", StudyDeletion::Deleted },
                                      { document + "'VQUZ/777/2026-1', null, 1)", StudyDeletion::Deleted } }) {
    for (const bool silent : { false, true }) {
      CAPTURE(rows);
      TestHouse house(kNoDeliveries + kDependants + ";update STUDIUM set SSKR = '2017';" + rows);  // without a file
      const RecordsServiceInUse service(house);
      ShownMessages said({ "Ano" });
      CHECK(DeleteStudyWithDependants(901, silent) == result);
      const bool named = said.Take().find("neodstraněné/nevystornované písemnosti") != std::string::npos;
      CHECK(named == (result == StudyDeletion::Refused));
    }
  }
}

TEST_CASE("deletion of a study: it goes whole or not at all, and the application keeps what they shared") {
  TestHouse house(kDependants);
  house.Run("insert into WSTAZU (UIDENT, USIDENT) values (1, 901)");
  ShownMessages said({ "Ano" });
  const QString before = Remains(house);
  // Pass n lets statement n fail, and a refused deletion must leave the state as it was. The loop
  // ends with the first deletion that succeeds, which may happen only when the failure was not
  // reached.
  for (int n = 1;; ++n) {
    CAPTURE(n);
    // An optional lets the failure end before Remains runs its own query. Reached has to be read
    // before that.
    std::optional<FailingStatement> failing(std::in_place, house, n);
    const StudyDeletion result = DeleteStudyWithDependants(901, false);
    const bool reached = failing->Reached();
    failing.reset();
    if (result == StudyDeletion::Deleted) {
      CHECK_FALSE(reached);
      break;
    }
    REQUIRE(Remains(house) == before);
  }
  // Study 902 keeps its rows. Both IMAT2USA rows remain, one without a study number, and the
  // application has lost its USIDENT while USPIS went from P to O.
  CHECK(Remains(house) == "902|902|2|2/1|O");
  CHECK(house.Value("select USIDENT from WSTAZU") == "");
}

TEST_CASE("deletion of a study: the user hears that the next transfer of applicants makes it again") {
  // An accepted application without an enrolment decision would be transferred again, so the user
  // is warned; with N there is no such warning. He answers no in both runs, hence the refusal.
  for (const QString enrolment : { "null", "'N'" }) {
    TestHouse house(kDependants + ";update PRIHLASKA set UPRIJAT = 'A', UZAPIS = " + enrolment + " where UIDENT = 1");
    ShownMessages said({ "Ne" });
    CHECK(DeleteStudyWithDependants(901, false) == StudyDeletion::Refused);
    const bool again = said.Take().find("založí studium znovu") != std::string::npos;
    CHECK(again == (enrolment == "null"));
  }
}

TEST_CASE("deletion of a study: the request of a trainee waits for the import again, unless he never came") {
  for (const bool silent : { false, true }) {
    TestHouse house(kDependants +
                    "; insert into WSTUD (STID, STSTAV) select level, '1' from DUAL connect by level <= 2");
    ShownMessages said({ "Ano" });
    const InWindow import("FImportWstud", [](TForm&) {});
    // Links request 1 to study 901 and request 2 to study 902, which brings both to P.
    for (const int request : { 1, 2 }) {
      house.SetNow(QString("2026-12-21 10:0%1:00").arg(request));
      CurrentIntern = InternTransfer{ .Request = request };
      ReturnToInternImport(900 + request);
    }
    CHECK(DeleteStudyWithDependants(901, silent) == StudyDeletion::Deleted);
    // After the confirmed deletion request 1 is back at 1 and can be imported again. A silent
    // deletion leaves it at P, and request 2 is not touched either way.
    CHECK(house.Rows("select STSTAV from WSTUD order by STID") == QStringList{ silent ? "P" : "1", "P" });
    CHECK(house.Rows("select SISIDENT from STAZINFO") == QStringList("902"));
  }
}

TEST_CASE("deletion of a study: preliminary enrolments pass only to another running study of the same person") {
  TestHouse house(kDependants + R"(;
    insert into STUDIUM (SIDENT, SOIDENT, SFAK, SSTAV)
      select 903, 911, '90010', 'S' from DUAL union all select 904, 911, '90010', 'Z' from DUAL;
    insert into PZAPIS (PZSIDENT, PZPOVINN, PZSKR, PZSEMZAC, PZVERSE)
      select 901, 'X', '2026', '1', to_char(level) from DUAL connect by level <= 2;
    insert into PZAPIS (PZSIDENT, PZPOVINN, PZSKR, PZSEMZAC, PZVERSE)
      select SIDENT, 'Y', '2026', '1', '1' from STUDIUM where SIDENT in (901, 903);
    insert into ROZVST (RSSTUDENT, RSZPOVINN, RSSKR, RSSEM) values (903, 'X', '2026', '1'))");
  SettingsForTests().PreliminaryEnrolmentFaculty = "90010";
  ShownMessages said({ "Ano" });
  const InWindow dialog("FZapis", [&](TForm& form) {
    // 902 belongs to another person, 901 is the study being deleted and 904 has ended, so the
    // dialog must stay open after each of them. 903 is accepted as the target.
    for (const char* target : { "902", "901", "904", "903" }) {
      CHECK(form.ModalResult == mrNone);
      Fill(form, "EDatum", target);
      Click(form, "BOK");
    }
  });
  CHECK(DeleteStudyWithDependants(901, false) == StudyDeletion::Deleted);
  // Study 901 had two versions of X and one Y, and 903 already had Y. What arrives is one X, and Y
  // is not doubled.
  CHECK(house.Rows("select PZSIDENT, PZPOVINN, PZVERSE from PZAPIS order by PZPOVINN") ==
        QStringList{ "903|X|1", "903|Y|1" });
  // 903 had its own row for X in ROZVST, so none is added, and the one of 901 is gone.
  CHECK(house.Rows("select RSSTUDENT from ROZVST order by RSSTUDENT") == QStringList{ "902", "903" });
}
