/*
 * Types values into an application, saves it, and checks what the user was told, whether the edit
 * went on and what the database holds. A case sets up its rows with kOpenApplications and more
 * SQL, then Edit opens an application with the typed columns and Save runs the checks and the
 * computation of the result. A refused save leaves the edit open, so a case must end it with
 * EndApplicationEdit before it goes on to the next application. SQL that runs between Edit and
 * Save plays a colleague who changes the same row meanwhile. Settings and the flag
 * ExamPartsAreCoded are global, and change how other cases would behave if they stayed set.
 */
#include <QScopedValueRollback>

#include "all_or_nothing.h"
#include "common/feature_switches.h"
#include "domain/appeals/appeal_record.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/rules/application_result.h"
#include "domain/validation/checked_item.h"
#include "failing_statement.h"
#include "own_settings.h"
#include "programs/applicant/record/application_field_editors.h"
#include "programs/applicant/record/course_and_attachment_checks.h"
#include "programs/applicant/record/open_applications.h"
#include "programs/applicant/window/application_tabs.h"
#include "records_service_in_use.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"
#include "shell/session_registration.h"
#include "user_hand.h"
#include "window_hand.h"

// One row for each application of person 811, in the order of their numbers, so a position in the
// expected list stands for a certain application.
static const QString kPoints = "select UZK1, UZK, UVPR, UPRIJAT from PRIHLASKA where UOIDENT = 811 order by UIDENT";

TEST_CASE("application: a check that fails says why, and the edit goes on") {
  // The rows give some checks something to collide with: one address belongs to another applicant,
  // one is registered on the web by person 813, and the first examination is worth 60 points at
  // most.
  TestHouse house(kOpenApplications + R"(
    update PRIHLASKA set UMAIL = 'adam@posta.test' where UIDENT = 802;
    update FDOPARAM set MAXB1 = 60;
    insert into WUCHAMAIL (ID, EMAIL, OIDENT) values (901, 'cizi@posta.test', 813))");
  ApplicantWindow window;
  const QDate day(2026, 12, 1);
  // What is typed stands beside a part of the message it must cause; {} stands for an emptied
  // column. The last rows type UVPR 71 as well, so that the refusal comes from the second column
  // and not from a result that is missing. The address with a capital A has to match the stored
  // one in small letters.
  const std::pair<QVariantMap, const char*> cases[] = {
    { { { "USKR", "2026" } }, "nelze zpracovávat přihlášku za rok 2026" },
    { { { "UDPRIHL", {} } }, "datum přijetí přihlášky" },
    { { { "UODKUD", {} } }, "odkud" },
    { { { "URMAT", "2028" } }, "2027" },
    { { { "UICO", {} } }, "IZO střední školy" },
    { { { "UPRS2", 99 } }, "průměr za 2.ročník" },
    { { { "UCPRS", 5.5 } }, "Průměr ze SŠ musí být mezi 1 a 5" },
    { { { "UZASTAVENEPRIJRIZ", "A" } }, "zastavení" },
    { { { "UUJAKAADR", "2" } }, "musíte ji vyplnit" },
    { { { "UMAIL", "Adam@posta.test" } }, "již evidován u jiné osoby" },
    { { { "UMAIL", "cizi@posta.test" } }, "je zaregistrován jinou osobou" },
    { { { "UNELZEPR", "A" } }, "Důvod nepřijetí" },
    { { { "UZK1", 65 } }, "zadáno bodů: 65, nejvýš jich lze získat 60" },
    { { { "UPDAT1", QDateTime(QDate(2026, 2, 10), QTime(9, 0)) } }, "datum 10.02.2026 už dávno uplynulo" },
    { { { "UDROZH", QDate(2027, 12, 18) } }, "zadali jste budoucí datum 18.12.2027" },
    { { { "UDSTAV", QDate(2026, 2, 1) } }, "datum 01.02.2026 už dávno uplynulo" },
    { { { "UPREZKUM", "A" } }, "Nebylo vydáno rohodnutí děkana" },
    { { { "UZAPIS", "B" } }, "Zapsat lze jen přijatého uchazeče" },
    { { { "UVPR", "71" }, { "UPREZKUM", "A" } }, "nemůže být podáno odvolání" },
    { { { "UVPR", "71" }, { "UVPRDOPLNOVACI", "A" } }, "nemůže být nastaveno doplňovací řízení" },
    { { { "UVPR", "71" }, { "UDROZH", day }, { "UDSTAV", day.addDays(-1) } }, "Datum rozhodnutí děkana v 1. stupni" },
  };
  for (const auto& [typed, expected] : cases) {
    window.Edit(801, typed);
    Save(window);
    const std::string said = window.Said.Take();
    CHECK(said.c_str() == doctest::Contains(expected));
    // Without an open edit there would be nothing to end below, so the case stops here. Ending it
    // and refreshing lets the next row start from the stored values, not from what was typed
    // before.
    REQUIRE(window->Editing());
    EndApplicationEdit([] { RefreshApplicantSelection(); });
  }
  // After all the refused saves this column is still empty, so none of them has written its mark
  // into the row.
  CHECK(house.Value("select UKDO from PRIHLASKA where UIDENT = 801") == "");
}

TEST_CASE("application: a reason of refusal is confirmed for who was admitted by hand, whom it would leave undecided") {
  // Only 801 has the result 71, given by hand; the others get 90. The window has no answer ready,
  // so the question keeps the edit of 801 open, while 802 has nothing to lose and is saved.
  TestHouse house(kOpenApplications + "; update PRIHLASKA set UVPR = decode(UIDENT, 801, '71', '90')");
  ApplicantWindow window;
  for (const int application : { 801, 802 }) {
    window.Edit(application, { { "UNELZEPR", "A" }, { "UDUVODNELZEPR", "Nesplnil podmínku" } });
    Save(window);
    CHECK_MESSAGE(window->Editing() == (application == 801), window.Said.Take());
    if (window->Editing()) EndApplicationEdit([] {});
  }
}

TEST_CASE("application: who has withdrawn his appeal can be admitted in the supplementary procedure") {
  // The three differ in the state of the appeal: 801 has it stopped by the faculty, 802 has it
  // stopped after it was handed over, and 805 has it undecided with no date. An admission in the
  // supplementary procedure is accepted for the first two and refused for the last.
  TestHouse house(kOpenApplications + R"(
    update PRIHLASKA set UVPR = '30', UDROZH = date '2026-12-01', UPREZKUM = 'A', UPDPRIJETI = date '2026-12-05',
                         UVPRPREZKUM = 'S', UDVPRPREZKUM = date '2026-12-10';
    update PRIHLASKA set UPREZKUMPREDAN = 'A' where UIDENT = 802;
    update PRIHLASKA set UVPRPREZKUM = 'X', UDVPRPREZKUM = null where UIDENT = 805)");
  ApplicantWindow window;
  for (const int application : { 801, 802, 805 }) {
    window.Edit(application, { { "UVPRDOPLNOVACI", "A" }, { "UDVPRDOPLNOVACI", QDate(2026, 12, 15) } });
    Save(window);
    CHECK_MESSAGE(window->Editing() == (application == 805), window.Said.Take());  // there the appeal still runs
    if (window->Editing()) EndApplicationEdit([] {});
  }
}

TEST_CASE("application: one with an appeal against the stop of its admission can be saved, and admits nobody") {
  // The appeal of both is of 5 December. The resolution went to 801 on the 2nd, so that appeal is
  // in time, and to 802 on the 9th, so his came before there was anything to appeal against.
  TestHouse house(kOpenApplications + R"(
    update PRIHLASKA set UVPR = '90', UDROZH = null, UZASTAVENEPRIJRIZ = 'A', UDUVODZASTAVENI = 'P', UPLATBA = 'N',
                         UDZASTAVENEPRIJRIZ = date '2026-12-01', UPREZKUM = 'A', UPDPRIJETI = date '2026-12-05';
    delete from UZADOSTI; delete from DORUCOVANI;
    insert into UZADOSTI (ID, UIDENT, TYP, DZADOST) select UIDENT, UIDENT, 'P', date '2026-12-05' from PRIHLASKA;
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, DATUMODESLANI)
    values (801, 'USNENP', date '2026-12-02'), (802, 'USNENP', date '2026-12-09'))");
  ApplicantWindow window;
  // An empty string means the application was saved; otherwise it holds what the user was told.
  // The edit is ended before the messages are taken, so the next call can open one in either case.
  const auto saves = [&](int application, const QVariantMap& typed) {
    window.Edit(application, typed);
    Save(window);
    const bool saved = !window->Editing();
    if (!saved) EndApplicationEdit([] {});
    return saved ? std::string() : window.Said.Take();
  };
  CHECK(saves(801, { { "UPREZKUMPOZN", "postoupeno" } }) == "");
  // Granting would admit somebody whose procedure is stopped, so D is refused. To let the
  // procedure go on with the appeal undecided is refused as well, and only the result N can be
  // entered for 801.
  CHECK(saves(801, { { "UVPRPREZKUM", "D" }, { "UDVPRPREZKUM", QDate(2026, 12, 15) } }) != "");
  const QVariantMap resumed{ { "UZASTAVENEPRIJRIZ", "N" }, { "UDZASTAVENEPRIJRIZ", {} }, { "UDUVODZASTAVENI", {} } };
  CHECK(saves(801, resumed).c_str() == doctest::Contains("Předčasné odvolání"));
  CHECK(saves(801, { { "UVPRPREZKUM", "N" }, { "UDVPRPREZKUM", QDate(2026, 12, 15) } }) == "");
  CHECK(saves(802, { { "UPREZKUMPOZN", "předčasné" } }).c_str() == doctest::Contains("Nebylo vydáno rohodnutí děkana"));
  SettingsForTests().UniversityInstallation = "1";  // where resolutions leave on paper, and appeals are only ticked
  // The dispatch date is emptied and only KDY is left, which has to do as the day the resolution
  // went out. With 2 December it precedes the appeal of 802, which was refused just above for
  // being early.
  house.Run("delete from UZADOSTI; update DORUCOVANI set KDY = date '2026-12-02', DATUMODESLANI = null");
  CHECK(saves(802, { { "UPREZKUMPOZN", "postoupeno" } }) == "");
}

TEST_CASE("application: a stopped procedure goes on beside no new one for the field, and hears of corrections") {
  // The house starts on 25 November and the clock then moves to 10 December, with the stop on the
  // 1st between them. The first address of both is thus older than the stop and the new one in 805
  // is younger, and only the younger counts as a correction to be told.
  TestHouse house(kOpenApplications + R"(
    update PRIHLASKA set UMAIL = 'eva@posta.test' where UOIDENT = 811;
    update PRIHLASKA set UVPR = '90', UDROZH = null, UZASTAVENEPRIJRIZ = 'A', UDUVODZASTAVENI = 'V',
                         UDZASTAVENEPRIJRIZ = date '2026-12-01' where UIDENT = 801;
    update PRIHLASKA set (UFID, UDRUH, UFST, UOBOR) = (select UFID, UDRUH, UFST, UOBOR from PRIHLASKA where UIDENT = 801)
     where UIDENT = 805)",
                  "2026-11-25 10:00:00");
  house.SetNow("2026-12-10 10:00:00");
  house.Run("update PRIHLASKA set UMAIL = 'nova@posta.test' where UIDENT = 805");
  ApplicantWindow window;
  // First 805 is for the same field, and 801 may not go on beside it. With its field changed to
  // NMAT the save succeeds, and the message names 805 with the corrected address.
  for (const bool same : { true, false }) {
    CAPTURE(same);
    if (!same) house.Run("update PRIHLASKA set UOBOR = 'NMAT' where UIDENT = 805");
    window.Edit(801, { { "UZASTAVENEPRIJRIZ", "N" }, { "UDZASTAVENEPRIJRIZ", {} }, { "UDUVODZASTAVENI", {} } });
    Save(window);
    const std::string said = window.Said.Take();
    CHECK(said.c_str() == doctest::Contains(same
                                                ? "Taková přihláška na stejnou fakultu"
                                                : "od jejího zastavení opraveny v dalších přihláškách uchazeče:\n\n805 "
                                                  "(NMAT): e-mail"));
    CHECK(window->Editing() == same);
    if (same) EndApplicationEdit([] {});
  }
}

TEST_CASE("application: where the records service brings the appeals, an early one is said to end by its own mark") {
  // None of the three has a day of decision, whatever the result is: 90 for 801, 30 for 802 and 71
  // for 803. So each appeal is early, and all of them must be refused with the same advice.
  TestHouse house(kOpenApplications + R"(
    update PRIHLASKA set USPIS = 'O', UPREZKUM = 'A', UPDPRIJETI = date '2026-12-05',
                         UVPR = decode(UIDENT, 801, '90', 802, '30', '71'))");
  RegisterDbSession();
  FeatureFlags.prepend("28007-0=A");
  RecordsServiceInUse service(house);
  ApplicantWindow window;
  for (const int application : { 801, 802, 803 }) {
    // The note alone is typed, so the refusal comes from the state of the appeal that is already
    // stored.
    window.Edit(application, { { "UPREZKUMPOZN", "brzy" } });
    Save(window);
    CHECK(window.Said.Take().c_str() == doctest::Contains("označte žádost o něm jako \"Předčasné odvolání\""));
    REQUIRE(window->Editing());
    EndApplicationEdit([] {});
  }
}

TEST_CASE("application: documents that come after the refusal for them admit nobody, but his appeal can be granted") {
  // Education and documents are complete, and 71 would admit, yet UPRIJAT is N because a refusal
  // was dispatched to 801 and 802 on 2 December. Only 801 has appealed, so the two show what an
  // appeal changes.
  TestHouse house(kOpenApplications + R"(
    update PRIHLASKA set UDPRIHL = date '2026-11-20', UVPR = '71', UDROZH = date '2026-12-01', UVZDELANI = 'A',
                         UPODKLADY = 'A', UPRIJAT = 'N';
    update PRIHLASKA set UPREZKUM = 'A', UPDPRIJETI = date '2026-12-05' where UIDENT = 801;
    insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, KLADNEROZH, DATUMODESLANI) values (951, 801, 'ROZH', 'N', date '2026-12-02');
    insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, KLADNEROZH, DATUMODESLANI) values (952, 802, 'ROZH', 'N', date '2026-12-02'))");
  ApplicantWindow window;
  // Tells whether the application counts as admitted after the save, read from the database and
  // not from the form. A save that does not go through is reported with its messages.
  const auto admits = [&](int application, const QVariantMap& typed) {
    window.Edit(application, typed);
    Save(window);
    CHECK_MESSAGE(!window->Editing(), window.Said.Take());
    return house.Value("select UPRIJAT from PRIHLASKA where UIDENT = " + QString::number(application)) == "A";
  };
  CHECK(!admits(801, { { "UPOZN", "volal" } }));
  // The admission must follow the appeal in both directions: granted it admits, undecided again it
  // does not, and granted anew on another day it admits once more.
  CHECK(admits(801, { { "UVPRPREZKUM", "D" }, { "UDVPRPREZKUM", QDate(2026, 12, 15) } }));
  CHECK(!admits(801, { { "UVPRPREZKUM", "X" }, { "UDVPRPREZKUM", QVariant() } }));
  CHECK(admits(801, { { "UVPRPREZKUM", "D" }, { "UDVPRPREZKUM", QDate(2026, 12, 16) } }));
  CHECK(!admits(802, { { "UPOZN", "doložil" } }));
  // Cancelling the refusal admits 802 without any save in the window, so the cancelling itself has
  // to compute the admission anew. 803 shows that others are not touched.
  CancelDocument(952);
  CHECK(house.Rows("select UPRIJAT from PRIHLASKA where UIDENT < 804 order by UIDENT") == QStringList{ "A", "A", "N" });
  house.Run("update PRIHLASKA set UPRIJAT = 'N'; update DORUCOVANI set STAV = null, KLADNEROZH = 'A'");
  CHECK(admits(802, { { "UPOZN", "" } }));  // a decision that only awaited them
}

TEST_CASE(
    "application: elsewhere a decision made before the deadline for documents only awaits them, a later one refuses") {
  const OwnSettings kept;
  // Everything was dispatched on 7 December, after the deadline, so only KDY tells the decisions
  // apart. 801 was decided on the 4th, the day before the deadline, and merely awaits the
  // documents; a decision on the 5th, the deadline itself, refuses already.
  TestHouse house(kOpenApplications + R"(
    update PARAMS set PAUCHDPODKLADY = date '2026-12-05';
    update PRIHLASKA set UDPRIHL = date '2026-11-20', UVPR = '71', UDROZH = date '2026-12-01', UVZDELANI = 'A',
                         UPODKLADY = 'A', UPRIJAT = 'N';
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, KLADNEROZH, KDY, DATUMODESLANI)
    select UIDENT, 'ROZH', 'N', decode(UIDENT, 801, date '2026-12-04', date '2026-12-05'), date '2026-12-07' from PRIHLASKA)");
  ApplicantWindow window;
  const auto admits = [&](int application) {
    window.Edit(application, { { "UPOZN", "doložil" } });
    Save(window);
    CHECK_MESSAGE(!window->Editing(), window.Said.Take());
    return house.Value("select UPRIJAT from PRIHLASKA where UIDENT = " + QString::number(application)) == "A";
  };
  SettingsForTests().UniversityInstallation = "1";
  CHECK(admits(801));
  CHECK(!admits(802));

  // Also when the faculty has gone on to its next admission.
  house.Run("update DORUCOVANI set KDY = decode(UIDENT, 801, date '2027-06-20', date '2027-10-01')");
  // The faculty's parameters now carry the deadline of some other admission, while the decisions
  // are of June and October 2027. Whichever of the three deadlines is set, the one of 20 June must
  // still count as awaiting documents and the one of 1 October as a refusal.
  for (const QString deadline : { "2028-09-15", "2028-01-31", "2027-09-15" }) {  // that of a second round, too
    house.Run("update PARAMS set PAUCHSKR = '" + deadline.left(4) + "', PAUCHDPODKLADY = date '" + deadline + "'");
    CHECK(!IsRefusalSent("801"));
    CHECK(IsRefusalSent("802"));
  }
  SettingsForTests().InstallationC = InstallationCode;  // which refuses nobody for them
  CHECK(admits(802));
}

TEST_CASE("application: who was refused for his documents on paper may appeal with them, and stays refused meanwhile") {
  // The refusal of 8 December comes after the deadline of the 5th, and it has no date of dispatch,
  // as it was handed over on paper.
  TestHouse house(kOpenApplications + R"(
    update PARAMS set PAUCHDPODKLADY = date '2026-12-05';
    update PRIHLASKA set UVPR = '71', UDROZH = date '2026-12-08', UVZDELANI = 'N', UPODKLADY = 'A', UPRIJAT = 'N'
     where UIDENT = 801;
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, KLADNEROZH, KDY) values (801, 'ROZH', 'N', date '2026-12-08'))");
  ApplicantWindow window;
  SettingsForTests().UniversityInstallation = "1";
  const auto admitted = [&](const QVariantMap& typed) {
    window.Edit(801, typed);
    Save(window);
    CHECK_MESSAGE(!window->Editing(), window.Said.Take());
    return house.Value("select UPRIJAT from PRIHLASKA where UIDENT = 801");
  };
  const QDate day(2026, 12, 15);
  // Proving the education together with the appeal must not admit him yet, because the refusal
  // still stands. Only the granted appeal does, and a later save of a mere note has to leave it
  // so.
  CHECK(admitted({ { "UPREZKUM", "A" }, { "UPDPRIJETI", day }, { "UVZDELANI", "A" } }) == "N");
  CHECK(admitted({ { "UVPRPREZKUM", "D" }, { "UDVPRPREZKUM", day } }) == "A");
  CHECK(admitted({ { "UPOZN", "volal" } }) == "A");
}

TEST_CASE("application: who was admitted in the supplementary procedure before his appeal was granted can be saved") {
  // The admission of the 8th is older than the appeal granted on the 10th, an order that the
  // checks of a newly typed result might object to. Only a note is typed here, and both results
  // have to come through unchanged. The row in UPREZKUM agrees with the application, so nothing is
  // to be taken over from it.
  TestHouse house(kOpenApplications + R"(
    update PRIHLASKA set UVPR = '30', UDROZH = date '2026-12-01', UPREZKUM = 'A', UPDPRIJETI = date '2026-12-05',
                         UPREZKUMPREDAN = 'A', UVPRPREZKUM = 'R', UDVPRPREZKUM = date '2026-12-10',
                         UVPRDOPLNOVACI = 'A', UDVPRDOPLNOVACI = date '2026-12-08', UPRIJAT = 'A';
    insert into UPREZKUM (UPID, UPUIDENT, UPSKR, UPNEPLATNY, UPZVEREJNIT, UPVYSLEDEK, UPDVYSLEDEK)
    values (901, 801, '2027', 'N', 'A', 'A', date '2026-12-10'))");
  ApplicantWindow window;
  window.Edit(801, { { "UPOZN", "volal" } });
  Save(window);
  CHECK_MESSAGE(!window->Editing(), window.Said.Take());
  CHECK(house.Rows("select UPOZN, UVPRPREZKUM, UVPRDOPLNOVACI, UPRIJAT from PRIHLASKA where UIDENT = 801") ==
        QStringList{ "volal|R|A|A" });
}

TEST_CASE(
    "application: whoever takes a supplementary admission back is asked about the appeal that was stopped for it") {
  // The question concerns an appeal that stays stopped and is in the faculty's hands. Once it was
  // handed over, or when the user opens it again in the same edit, there is nothing to ask. The
  // answer is Ne, so where the question comes the edit stays open.
  for (const auto& [result, passed, asked] : { std::tuple("S", "N", true), { "S", "A", false }, { "X", "N", false } }) {
    TestHouse house(kOpenApplications + QString(R"(
      update PRIHLASKA set UVPR = '30', UDROZH = date '2026-12-01', UPREZKUM = 'A', UPDPRIJETI = date '2026-12-05',
                           UPREZKUMPREDAN = '%2', UVPRPREZKUM = 'S', UDVPRPREZKUM = date '2026-12-10',
                           UVPRDOPLNOVACI = 'A', UDVPRDOPLNOVACI = date '2026-12-08', UPRIJAT = 'A')")
                                            .arg(passed));
    ApplicantWindow window({ "Ne" });
    QVariantMap typed{ { "UVPRDOPLNOVACI", "X" }, { "UDVPRDOPLNOVACI", {} }, { "UVPRPREZKUM", result } };
    // An appeal that is open again has no day of decision, so the date has to be emptied with it.
    if (*result == 'X') typed["UDVPRPREZKUM"] = QVariant();
    window.Edit(801, typed);
    Save(window);
    CHECK((window.Said.Take().find("Opravdu má zůstat zastavené") != std::string::npos) == asked);
    CHECK(window->Editing() == asked);
  }
}

TEST_CASE(
    "application: a published refusal cancels the assessment of his education, and taken back it opens it again") {
  // The requests differ in what a refusal may do to them: the first is open, the second was
  // cancelled already and has 7 in PKDOVYSL, and the third belongs to another faculty. The
  // person's other applications are deleted, since one still running could keep the first request
  // alive.
  TestHouse house(kOpenApplications + R"(
    update PRIHLASKA set UVPR = '20', UVYSLVEREJNY = 'N' where UIDENT = 801;
    delete from PRIHLASKA where UOIDENT = 811 and UIDENT <> 801;
    delete from VZDELANIPRED;
    insert into VZDELANIPRED (PID, PUOIDENT, PUFAK, PUSKR, PVYSL, PKDOVYSL)
      select 1, 811, '90010', '2027', 'X', null from DUAL union all select 2, 811, '90010', '2027', 'S', 7 from DUAL
      union all select 3, 811, '90020', '2027', 'S', null from DUAL;
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, KLADNEROZH, DATUMODESLANI, STORNO)
    values (801, 'ROZH', 'N', date '2026-12-18', 'N'))");
  ApplicantWindow window;
  const auto publish = [&](const char* published) {
    window.Edit(801, { { "UVYSLVEREJNY", published } });
    Save(window);
    REQUIRE_MESSAGE(!window->Editing(), window.Said.Take());
    return house.Rows("select PVYSL from VZDELANIPRED order by PID").join("");
  };
  // Published, the refusal turns X into S; withdrawn, it turns just that one back, so "XSS"
  // follows "SSS". The second and the third must not be opened, since this refusal did not cancel
  // them.
  CHECK(publish("A") == "SSS");
  CHECK(publish("N") == "XSS");
  CHECK(publish("A") == "SSS");
  // The refusal is still published here, but an admission in the supplementary procedure overrides
  // it, and the request is needed again.
  window.Edit(801, { { "UVPRDOPLNOVACI", "A" }, { "UDVPRDOPLNOVACI", QDate(2026, 12, 20) } });
  Save(window);
  CHECK_MESSAGE(house.Rows("select PVYSL from VZDELANIPRED order by PID").join("") == "XSS", window.Said.Take());
  // Without a decision and with the result 90 there is no refusal to publish, so the same change
  // of UVYSLVEREJNY must leave the open request alone.
  house.Run(R"(
    delete from DORUCOVANI where UIDENT = 801;
    update PRIHLASKA set UVPR = '90', UVPRDOPLNOVACI = 'X', UDVPRDOPLNOVACI = null, UVYSLVEREJNY = 'N' where UIDENT = 801)");
  CHECK(publish("A") == "XSS");
}

TEST_CASE(
    "application: a contact address that is corrected after the hand-over holds for the decision on the appeal, too") {
  // The contact address is typed with every part filled in, since the later save checks it as a
  // whole.
  TestHouse house(kOpenApplications + R"(;
    delete from UPREZKUM;
    update PRIHLASKA set UUJAKAADR = '2', UULICEP2 = 'Krátká', UCPORIP2 = '7', UMESTOP2 = 'Zkušebov', UPSCP2 = '90010',
                         USTATP2 = '203', UKROKP2 = '9001', UPREZKUM = 'A',
                         UPREZKUMPREDAN = 'A', UVPR = '30', UDROZH = date '2026-12-01',
                         UPDPRIJETI = date '2026-12-05' where UIDENT = 801)");
  // The record is made before the edit, so it takes the street Krátká and there is something to
  // correct afterwards.
  CreateAppealRecord(801);
  ApplicantWindow window({ "Ano" });
  window.Edit(801, { { "UULICEP2", "Dlouhá" } });
  Save(window);
  INFO(window.Said.Take());
  // Street with number, town and the mark of the address are joined without a separator: "Dlouhá
  // 7", "Zkušebov" and "N". All three are read because a corrected street beside another town
  // would be wrong as well.
  CHECK(house.Value("select UPULICE || UPMESTO || UPTRVADR from UPREZKUM") == "Dlouhá 7ZkušebovN");
}

TEST_CASE("application: an appeal is not taken back once the rectorate has begun to work on it") {
  TestHouse house(kOpenApplications + R"(
    update PRIHLASKA set UVPR = '30', UDROZH = date '2026-12-01', UPREZKUM = 'A', UPDPRIJETI = date '2026-12-05',
                         UPREZKUMPREDAN = 'A' where UIDENT in (801, 802))");
  ApplicantWindow window;
  for (const int application : { 801, 802 }) {
    window.Edit(application, { { "UPREZKUMPREDAN", "N" } });
    // The rectorate's number is entered after the edit of 802 has begun, so it can only be noticed
    // by a check that reads the record at the time of saving.
    if (application == 802)
      house.Run("insert into UPREZKUM (UPUIDENT, UPSKR, UPNEPLATNY, UPCJ) values (802, '2027', 'N', 'VQVESK/1')");
    Save(window);
  }
  CHECK(window.Said.Take().c_str() == doctest::Contains("Rektorát už odvolání zpracovává"));
  CHECK(house.Rows("select UPREZKUMPREDAN from PRIHLASKA where UIDENT in (801, 802) order by UIDENT") ==
        QStringList{ "N", "A" });
}

TEST_CASE("application: a test's number and the marks of checks are held against the lists only when they are typed") {
  // Neither stored value is on the lists. An application with such old values must still be
  // editable, so the first save, which changes UPRAXE only, has to pass.
  TestHouse house(kOpenApplications + "update PRIHLASKA set UREZTXT2 = '25120504', UUREZ1 = 'X' where UIDENT = 801");
  SettingsForTests().ExamNumberFaculty = "90010";
  ApplicantWindow window;
  window.Edit(801, { { "UPRAXE", 1 } });
  Save(window);
  CHECK_MESSAGE(!window->Editing(), window.Said.Take());
  // The same two columns are refused as soon as they are typed. The messages are compared from
  // their start, so the refusal has to be the first thing said.
  window.Edit(801, { { "UREZTXT2", "25120505" } });
  Save(window);
  CHECK(window.Said.Take() == "Chybně vyplněné číslo testu: 25120505");
  EndApplicationEdit([] { RefreshApplicantSelection(); });
  window.Edit(801, { { "UUREZ1", "O" } });
  Save(window);
  CHECK(window.Said.Take().starts_with("rezervní údaj 1"));
}

TEST_CASE(
    "application: its fee comes back when the procedure goes on, also after the reason of the stop was corrected") {
  // So far he has only the average of his school, which gives him the result of a part missed.
  TestHouse house(kOpenApplications + R"(; delete from POPLATKY;
    update PRIHLASKA set UPLATBA = 'N', UVPR = '21', UDROZH = null where UIDENT = 801;
    insert into POPLATKY (ID, PIDENT, TYP, STAV, ACASTKA) values (1, 801, 'UPRIZ', 'S', 700))");
  ApplicantWindow window({ "Ano" });
  // Gives back the state of the fee after a save that has to succeed. The three columns of the
  // stop are set together, because a stop without its day or reason would be refused.
  const auto edit = [&](const QVariant& stop, const QVariant& day, const QVariant& reason) {
    window.Edit(801, { { "UZASTAVENEPRIJRIZ", stop }, { "UDZASTAVENEPRIJRIZ", day }, { "UDUVODZASTAVENI", reason } });
    Save(window);
    CHECK_MESSAGE(!window->Editing(), window.Said.Take());
    return house.Value("select STAV from POPLATKY where ID = 1");
  };
  // Stopped for P, the fee goes from S to X. The reason is then corrected to V, and when the
  // procedure goes on the fee must be S again, although the reason stored last is not the one it
  // was cancelled for.
  CHECK(edit("A", QDate(2026, 12, 20), "P") == "X");
  edit("A", QDate(2026, 12, 20), "V");
  CHECK(edit("N", {}, {}) == "S");

  // Now the fee is long overdue, but an attachment claims that it was paid. The next stop for P
  // has to point that out.
  house.Run(R"(
    update POPLATKY set ASPLATNOST = date '2026-12-01', SP1SPLATNOST = date '2026-12-01', SP1SPLATNOSTR = date '2026-12-01';
    insert into UPPRILOHA (UPPID, UPUIDENT, UPSKR, UPPAPLIKACE, UPPTYPS) values (901, 801, '2027', 'ZAPL', 'pdf'))");
  // Drops what the saves above have said, so that the check reads the messages of the last stop
  // alone.
  window.Said.Take();
  edit("A", QDate(2026, 12, 20), "P");
  CHECK(window.Said.Take().c_str() == doctest::Contains("Předložil doklad o zaplacení"));
}

TEST_CASE(
    "application: foreign education that the faculty has recognised stays proved when something else is corrected") {
  // The recognised document 25 in VZDELANIPRED is the same as the foreign one in the application,
  // and it is accepted with A. That is what proves the education.
  TestHouse house(kOpenApplications + R"(
    update PRIHLASKA set UABSSS_ZAHRDOKLAD = '25' where UIDENT = 802;
    insert into VZDELANIPRED (PID, PUOIDENT, PUFAK, PUSKR, PDOKLAD, PSTUPENVZD, PVYSL)
    values (901, 812, '90010', '2027', '25', 'S', 'A'))");
  ApplicantWindow window({ "Ne" });
  int practice = 0;
  // The number of years rises with each call, so every save has a change to store that has nothing
  // to do with education. An empty result means that no question came up.
  const auto said = [&] {
    window.Edit(802, { { "UPRAXE", ++practice } });
    Save(window);
    EndApplicationEdit([] {});
    return window.Said.Take();
  };
  CHECK(said() == "");  // his school has no code
  // The same for a field of the following degree: the document is now 60 for the degree B, while
  // the secondary school's document 25 is still named beside it and must not be mistaken for it.
  house.Run(R"(
    update PRIHLASKA set UABSVS_ZAHRDOKLAD = '60', UDRUH = 'N', UFID = 2, UOBOR = 'NINF', USTUPR = 'N9001' where UIDENT = 802;
    update VZDELANIPRED set PDOKLAD = '60', PSTUPENVZD = 'B')");
  CHECK(said() == "");  // he also names his secondary school
  // X means the request is undecided again, so nothing proves the education any more and the user
  // is told that the tick should go.
  house.Run("update VZDELANIPRED set PVYSL = 'X'");
  CHECK(said().c_str() == doctest::Contains("má být odškrtnuta"));
}

TEST_CASE("application: documents are complete only with the attachments that the field asks for") {
  // The attachment is compulsory for field 1 and there is none yet, so complete documents are
  // refused.
  TestHouse house(kOpenApplications + "insert into FDOP2PRILOHY (FPID, FPTYP, FPPOVINNA) values (1, 'DSS', '1')");
  ApplicantWindow window;
  window.Edit(801, { { "UPRAXE", 1 } });
  Save(window);
  CHECK(window.Said.Take().c_str() == doctest::Contains("Nejsou ještě schválené následující doklady"));
  house.Run(
      "insert into UPPRILOHA (UPPID, UPUIDENT, UPSKR, UPPAPLIKACE, UPSCHVALENO) values (901, 801, '2027', 'DSS', 'A')");
  // The same edit is saved a second time without typing anything. The attachment was approved
  // behind the window, so the check has to read the attachments again instead of relying on what
  // it found before.
  Save(window);
  CHECK_FALSE(window->Editing());
}

TEST_CASE("application: documents that another field does not ask for are counted anew") {
  // Field 98 is a copy of field 1 in another form of study. Both ask for DSS, and field 1 asks for
  // ZIV as well. With an approved DSS only, 801 is incomplete in field 1 and complete in 98,
  // whereas 802 has no attachment and stays incomplete in either.
  TestHouse house(kOpenApplications + R"(;
    insert into FDOPARAM (FID, FAKULTA, DRUH, FST, OBOR, SPLATI, UPLATI) select 98, FAKULTA, DRUH, 'E', OBOR, 'T', 'T' from FDOPARAM where FID = 1;
    insert into FDOP2PRILOHY (FPID, FPTYP, FPPOVINNA) select FID, 'DSS', '1' from FDOPARAM;
    insert into FDOP2PRILOHY (FPID, FPTYP, FPPOVINNA) values (1, 'ZIV', '1');
    insert into UPPRILOHA (UPUIDENT, UPSKR, UPPAPLIKACE, UPSCHVALENO) values (801, '2027', 'DSS', 'A');
    update PRIHLASKA set UPODKLADY = 'N' where UIDENT in (801, 802))");
  // Loading the parameters changes the folder too, so the present one is kept and put back.
  const QString folder = WorkDir;
  LoadFacultyParams();
  WorkDir = folder;  // failed statements are written there
  ApplicantWindow window({ "Ano" });
  for (const int application : { 801, 802 }) {
    window.Edit(application);
    TakeFieldParameters("98");
    Save(window);
    CHECK_MESSAGE(!window->Editing(), window.Said.Take());
  }
  // UPODKLADY itself stays N for both. What tells them apart is the mark to count anew, which only
  // 801 gets.
  CHECK(house.Rows(
            "select UFID, UPODKLADY, UPODKLADYPREPOCITAT from PRIHLASKA where UIDENT in (801, 802) order by UIDENT") ==
        QStringList{ "98|N|A", "98|N|" });
}

TEST_CASE("application: what the next admission asks for, or no longer offers, takes nothing from those of this one") {
  // The faculty's parameters are already those of 2028: attachments are asked for, field 1 is no
  // longer open and the deadline lies far ahead. 801 is of 2026 and refused, 802 of 2027 and
  // admitted though its attachment was rejected. A save of something else has to keep N for the
  // one and A for the other.
  TestHouse house(kOpenApplications + R"(
    update PRIHLASKA set USKR = '2026', UVPR = '71', UPODKLADY = 'N', UPRIJAT = 'N', UDROZH = date '2026-10-10',
                         UPREZKUM = 'A', UPDPRIJETI = date '2026-10-20' where UIDENT = 801;
    update PRIHLASKA set UVPR = '71', UPODKLADY = 'A', UPRIJAT = 'A' where UIDENT = 802;
    insert into FDOP2PRILOHY (FPID, FPTYP, FPPOVINNA) select FID, 'DSS', '1' from FDOPARAM;
    insert into UPPRILOHA (UPPID, UPUIDENT, UPSKR, UPPAPLIKACE, UPSCHVALENO) values (902, 802, '2027', 'DSS', 'N');
    update FDOPARAM set UPLATI = null where FID = 1;
    update PARAMS set PAUCHSKR = '2028', PAUCHDPODKLADY = date '2028-09-30')");
  const QString folder = WorkDir;
  LoadFacultyParams();
  WorkDir = folder;  // failed statements are written there
  ApplicantWindow window;
  for (const int application : { 801, 802 }) {
    window.Edit(application, { { "UPRAXE", 1 } });
    Save(window);
    CHECK_MESSAGE(!window->Editing(), window.Said.Take());
  }
  CHECK(house.Rows("select UPODKLADY, UPRIJAT from PRIHLASKA where UIDENT in (801, 802) order by UIDENT") ==
        QStringList{ "N|N", "A|A" });

  // The first one brings what his own year lacked; only the office knows what that was.
  house.Run("update PRIHLASKA set UPREZKUM = 'N', UPDPRIJETI = null where UIDENT = 801");
  // Empties the messages, so the next check cannot be met by something said during the saves
  // above.
  window.Said.Take();
  window.Edit(801, { { "UPODKLADY", "A" } });
  Save(window);
  CHECK(window.Said.Take().c_str() == doctest::Contains("už patří k dalšímu přijímacímu řízení"));
  EndApplicationEdit([] {});

  house.Run("insert into DORUCOVANI (UIDENT, TYPSOUBORU, DATUMODESLANI) values (802, 'ROZH', date '2026-12-02')");
  // The decision has just been entered as dispatched, so changing the result of 802 is held up by
  // it. The edit is then given up and 71 stays.
  window.Edit(802, { { "UVPR", "30" } });
  Save(window);
  CHECK(window.Said.Take().c_str() == doctest::Contains("rozhodnutí děkana už bylo odesláno"));
  EndApplicationEdit([] {});
  window.Edit(801, { { "UVPR", "10" } });  // what the points would be worth next year is nothing to ask about
  Save(window);
  CHECK(window.Said.Take() == "");
  CHECK(house.Rows("select UVPR from PRIHLASKA where UIDENT in (801, 802) order by UIDENT") ==
        QStringList{ "10", "71" });
}

TEST_CASE(
    "application: who studies already, and loses his admission or gets another field, is to be told to his office") {
  TestHouse house(
      kOpenApplications +
      "update PRIHLASKA set UVPR = '71', UPODKLADY = 'A', UVZDELANI = 'A', UPRIJAT = 'A' where UIDENT = 802");
  // The round without a study is the control: the same changes are saved, and nothing may be said
  // about one.
  for (const bool studies : { false, true }) {
    CAPTURE(studies);
    // Each round starts from the same admitted applicant, with the stop of the round before
    // cleared. UMAIL and UROC are not reset here, which is why different values are typed for them
    // in the two rounds: a repeated one would be no change.
    house.Run(
        "update PRIHLASKA set UVPR = '71', UPODKLADY = 'A', UPRIJAT = 'A', UUCIT = '12', UZASTAVENEPRIJRIZ = 'N',"
        " UUJAKAADR = '2', UULICEP2 = 'Krátká', UCPORIP2 = '7', UMESTOP2 = 'Zkušebov', UPSCP2 = '90010', USTATP2 = '203',"
        " UKROKP2 = '9001',"
        " UDZASTAVENEPRIJRIZ = null, UDUVODZASTAVENI = null, USIDENT = " +
        QString(studies ? "901" : "null") + " where UIDENT = 802");
    ApplicantWindow window;
    const auto tells = [&](const QVariantMap& typed) {
      window.Edit(802, typed);
      Save(window);
      CHECK_FALSE(window->Editing());
      return window.Said.Take().find("převeden do studia (ID studia 901)") != std::string::npos;
    };
    // What matters to the office is told one by one: the titles column emptied, the address, the
    // mail, the year, and last the admission that is lost. Years of practice are no such thing and
    // must stay silent even when he studies.
    CHECK(tells({ { "UUCIT", "" } }) == studies);
    CHECK_FALSE(tells({ { "UPRAXE", 1 } }));
    CHECK(tells({ { "UUJAKAADR", "T" } }) == studies);
    CHECK(tells({ { "UMAIL", studies ? "nova@posta.test" : "jina@posta.test" } }) == studies);
    CHECK(tells({ { "UROC", studies ? 2 : 1 } }) == studies);
    CHECK(tells({ { "UPODKLADY", "N" } }) == studies);
    CHECK(house.Value("select UPRIJAT from PRIHLASKA where UIDENT = 802") == "N");
    CHECK(tells({ { "UVPR", "90" },
                  { "UZASTAVENEPRIJRIZ", "A" },
                  { "UDZASTAVENEPRIJRIZ", "1.9.2026" },
                  { "UDUVODZASTAVENI", "V" } }) == studies);
    house.Run("update PRIHLASKA set UDIPL = 1 where UIDENT = 802");
    // The row was changed by SQL, so the window has to find and load it again; otherwise it would
    // not know of the topic that is about to be taken away.
    LocateApplication(802);
    ReloadApplication();
    // Set up before the click, because the dialog opens during it and the button has to be pressed
    // from within.
    const InWindow topic("FUchDipl", [](TForm& form) { Click(form, "bDiplNovy"); });
    window->TTema.Click();
    CHECK(house.Value("select UDIPL from PRIHLASKA where UIDENT = 802") == "");
    CHECK((window.Said.Take().find("převeden do studia (ID studia 901)") != std::string::npos) == studies);
  }
}

TEST_CASE("application: corrected points whose percentile stays as it was are told") {
  // UZK1 holds the percentile 85 and UBODY1 the 40 points it was found for, so the two can be
  // corrected independently.
  TestHouse house(kOpenApplications + R"(;
    update FDOPARAM set PERCENTIL = 'A'; update PRIHLASKA set UBODY1 = 40, UZK1 = 85, UBODY2 = 20 where UIDENT = 802)");
  ApplicantWindow window;
  const auto tells = [&](const QVariantMap& typed) {
    window.Edit(802, typed);
    Save(window);
    CHECK_FALSE(window->Editing());
    return window.Said.Take().find("Body 1 se změnily, ale percentil, ze kterého se počítá výsledek, zůstal 85") !=
           std::string::npos;
  };
  // Points raised from 40 to 44 with the percentile left at 85 bring the warning. When the
  // percentile is typed as well, from 85 to 88, there is nothing to warn of.
  CHECK(tells({ { "UBODY1", 44 }, { "UBODY2", 22 } }));
  CHECK(!tells({ { "UBODY1", 45 }, { "UZK1", 88 } }));
}

TEST_CASE("application: what is put right in one names the person's others that keep it as it was") {
  // Besides 805, only 806 is of the same faculty and year with an open file. 807 has another state
  // of the file, 808 another faculty and 809 another year, so none of these may be named. 806 has
  // the average 110 where the rest have 120, and the phone in 801 differs from the others in
  // blanks only.
  TestHouse house(kOpenApplications + R"(
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, USPIS, UFID, UDRUH, UFST, UOBOR, USKR, UPLATBA, UVPR)
    select U, 811, F, S, 2, 'N', 'D', 'NINF', Y, 'A', '90'
      from (select 806 U, '90010' F, 'O' S, '2027' Y from DUAL union all select 807, '90010', 'U', '2027' from DUAL
            union all select 808, '90020', 'O', '2027' from DUAL union all select 809, '90010', 'O', '2026' from DUAL);
    update PRIHLASKA set UPRS1 = 150, UPRS6 = decode(UIDENT, 806, 110, 120), UMAIL = 'eva@posta.test', UUJAKAADR = 'T',
                         UMOBIL = decode(UIDENT, 801, '601 222 333', '601222333') where UOIDENT = 811)");
  // The rows build on each other. UPRS6 goes from 120 to 220, which 805 still has as 120 and 806
  // never had; from 220 to 230 nobody shares the former value. The new address is silent while
  // UUJAKAADR is T, and is told once post is to go there.
  const struct {
    QVariantMap Typed;
    std::string Told;
  } cases[] = {
    { { { "UPRS6", 220 }, { "UPRS2", 130 } }, "jako dřív:\n\n805 (NINF): průměr ze střední školy\n\nPlatí-li" },
    { { { "UPRS6", 230 } }, "" },  // which no other has
    { { { "UMAIL", "eva.cerna@posta.test" } }, "805 (NINF): e-mail\n806 (NINF): e-mail\n\n" },
    { { { "UULICEP2", "Nová" },
        { "UCPORIP2", "1" },
        { "UMESTOP2", "Zkušebov" },
        { "UPSCP2", "90010" },
        { "UKROKP2", "9001" },
        { "USTATP2", "203" } },
      "" },  // to which nothing is sent yet
    { { { "UUJAKAADR", "2" } }, "805 (NINF): doručovací adresa\n806 (NINF): doručovací adresa\n\n" },
  };
  ApplicantWindow window;
  for (const auto& [typed, told] : cases) {
    window.Edit(801, typed);
    Save(window);
    const std::string said = window.Said.Take();
    CAPTURE(said);
    // An empty expectation asks for complete silence, not merely for a message without a certain
    // text.
    CHECK((told.empty() ? said.empty() : said.find(told) != said.npos));
  }
}

TEST_CASE("application: what is typed for one applicant after another replaces the value, wherever the focus was") {
  TestHouse house(kOpenApplications + "; update PRIHLASKA set UZK1 = 56, UZK2 = 20");
  ApplicantWindow window;
  window->NastavActivePage(window->TSZkousky);
  for (const int application : { 801, 802 }) {
    window.Edit(application);
    // Typing with the focus just set must replace the stored 20 by 31; digits added to it would
    // give another number. For 801 the focus is then led to the first examination before Enter,
    // and its 56 must survive that. 804 is not edited and shows the values everybody began with.
    window->EditUZk[2].SetFocus();
    Type("31");
    if (application == 801) LeadTo(window->EditUZk[1]);  // by a question about it
    Press("Enter");
    CHECK(window.Said.Take() == "");
  }
  CHECK(house.Rows("select UZK1, UZK2 from PRIHLASKA where UIDENT in (801, 802, 804) order by UIDENT") ==
        QStringList{ "56|31", "56|31", "56|20" });
}

TEST_CASE("application: points are saved with the result and the person's other applications, or not at all") {
  // 806 is of 2026, 807 of round 2, and BINFX in 808 is derived from BINF through MATKA, so all
  // three look related to 801 but must not get its points.
  TestHouse house(kOpenApplications + R"(
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, USPIS, UFID, UDRUH, UFST, UOBOR, USKR, UVPR)
    values (806, 811, '90010', 'O', 1, 'B', 'P', 'BINF', '2026', '30');
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, USKR, UBEH, UVPR) values (807, 811, '90010', 1, '2027', '2', '90');
    insert into OBOR (KOD, MATKA) values ('BINFX', 'BINF');
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, UOBOR, USKR, UVPR) values (808, 811, '90010', 1, 'BINFX', '2027', '90'))");
  ApplicantWindow window;
  // The last ones are of an earlier year, of the next round, and of the supplementary procedure.
  QStringList expected{ "35|55|10|A", "35|55|10|N", "||30|", "||90|", "||90|" };
  SUBCASE("fields with one examination") {}
  SUBCASE("fields with a common part") {
    // With coded parts only the common first one passes over to 805: its total is 35 alone, and
    // the result 21 stands for a part that is missing.
    ExamPartsAreCoded = true;
    expected[1] = "35|35|21|N";
  }
  // The save is tried with failing statements, and after each failure the rows must be as before.
  // That is why typing starts anew every time: it ends the edit a failed save has left open, reads
  // the rows again and enters the same points.
  const int refused = CheckAllOrNothing(house, { .Row = window->QUcha1,
                                                 .Type =
                                                     [&] {
                                                       if (window->Editing()) EndApplicationEdit([] {});
                                                       RefreshApplicantSelection();
                                                       window.Edit(801, { { "UZK1", 35 }, { "UZK2", 20 } });
                                                     },
                                                 .Save = [&] { Save(window); } });
  ExamPartsAreCoded = false;
  // With no refused save, nothing would have been proved about failures.
  CHECK(refused > 0);
  CHECK(house.Rows(kPoints) == expected);
}

TEST_CASE("application: points of a written test are put right for all applications of the person") {
  // Both applications of the person have 12 points in the written test. Correcting it to 15 in one
  // has to correct UZK1 and the test's own column in both.
  TestHouse house(kOpenApplications + "; update PRIHLASKA set UDRUH = 'B', UREZC1 = 12 where UIDENT in (801, 805)");
  // Settings and flag are put back when the case ends, even if a check stops it early.
  const QScopedValueRollback settings(SettingsForTests());
  const QScopedValueRollback coded(ExamPartsAreCoded, true);
  SettingsForTests().FacultyCodeE = "90010";
  ApplicantWindow window;
  window.Edit(801, { { "UREZC1", 15 } });
  Save(window);
  CHECK_MESSAGE(!window->Editing(), window.Said.Take());
  CHECK(house.Rows("select UREZC1, UZK1 from PRIHLASKA where UIDENT in (801, 805)") == QStringList{ "15|15", "15|15" });
}

TEST_CASE("application: education that is no longer proven takes no admission that has left from another one") {
  for (const bool sent : { true, false }) {
    // 805 is admitted with proven education, and 801 is for a field that needs the same proof.
    // Only the dispatch of the decision on 805 changes between the rounds.
    TestHouse house(kOpenApplications + R"(;
      update PARAMS set PAUCHVZDSPOL = 'A';
      update PRIHLASKA set UDRUH = 'N', UVPR = '40', UPRIJAT = 'A', UVZDELANI = 'A', UPODKLADY = 'A' where UIDENT = 805;
      update PRIHLASKA set UDRUH = 'N', UFID = 2, UOBOR = 'NINF', USTUPR = 'N9001' where UIDENT = 801)");
    if (sent)
      house.Run("insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, DATUMODESLANI) values (951, 805, 'ROZH', sysdate)");
    ApplicantWindow window;
    window.Edit(801, { { "UVZDELANI", "N" } });
    Save(window);
    const std::string said = window.Said.Take();
    CHECK_MESSAGE(!window->Editing(), said);
    // With the decision sent, 805 keeps "A|A" and the user is told of it. Without one it loses
    // both, as 801 does, since the education is the same person's.
    CHECK((said.find("805: uchazeč je přijat odeslaným rozhodnutím") != std::string::npos) == sent);
    CHECK(house.Rows("select UVZDELANI, UPRIJAT from PRIHLASKA where UIDENT in (801, 805) order by UIDENT").join(' ') ==
          (sent ? "N|N A|A" : "N|N N|N"));
  }
}

TEST_CASE("application: who sits an examination again after a decision keeps the points that it rests on") {
  // The decision on 805 is of 1 December and rests on 14 points from 20 November. 801 was filed in
  // between, on 25 November, and its examination on 10 December is a second attempt.
  TestHouse house(kOpenApplications + R"(;
    update FDOPARAM set TERM1 = 1 where FID in (1, 2);
    update PRIHLASKA set UDPRIHL = date '2026-11-25', UPDAT1 = date '2026-12-10' where UIDENT = 801;
    update PRIHLASKA set UZK1 = 14, UVPR = '30', UDROZH = date '2026-12-01', UPDAT1 = date '2026-11-20' where UIDENT = 805;
    insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, KLADNEROZH, DATUMODESLANI) values (951, 805, 'ROZH', 'N', date '2026-12-02'))");
  ApplicantWindow window;
  SUBCASE("fields with one examination") {}
  SUBCASE("fields with a common part") { ExamPartsAreCoded = true; }
  // Changes the rows behind the window, refreshes it, saves the points typed into 801 and gives
  // back those of 805. What returns shows whether the points have passed over.
  const auto decided = [&](const QString& rows, const QVariantMap& typed) {
    house.Run(rows);
    RefreshApplicantSelection();
    window.Edit(801, typed);
    Save(window);
    CHECK_MESSAGE(!window->Editing(), window.Said.Take());
    return house.Value("select UZK1 from PRIHLASKA where UIDENT = 805");
  };
  // The 35 of the new attempt stay in 801. With no date of its own 801 merely carries the old 14,
  // so emptying it leaves 805 alone, but correcting it to 16 corrects the result that was carried,
  // in both.
  CHECK(decided({}, { { "UZK1", 35 } }) == "14");
  const QString broughtAlong = "update PRIHLASKA set UPDAT1 = null, UZK1 = 14 where UIDENT = 801";
  CHECK(decided(broughtAlong, { { "UZK1", QVariant() } }) == "14");  // to sit it anew
  CHECK(decided(broughtAlong, { { "UZK1", 16 } }) == "16");          // a correction concerns both
  // A substitute term is the same examination.
  CHECK(decided("update PRIHLASKA set UPDAT1 = date '2026-12-10', UNT1 = 'A' where UIDENT = 801", { { "UZK1", 35 } }) ==
        "35");
  // Nor does a decision on an examination that he missed, or had recognised, get the points of a later application.
  const QString appliedSince = R"(
    update PRIHLASKA set UDPRIHL = date '2026-12-05', UNT1 = 'N' where UIDENT = 801;
    update PRIHLASKA set UZK1 = null, UPDAT1 = null where UIDENT = 805)";
  CHECK(decided(appliedSince, { { "UZK1", 36 } }) == "");
  // One installation makes no refusals here.
  const QScopedValueRollback settings(SettingsForTests());
  // Where no refusal is issued there is no dispatched decision to go by, so the letters are
  // deleted and UDROZH is empty. The 14 points must be kept all the same, on the strength of the
  // result 30 alone.
  SettingsForTests().UniversityInstallation = "1";
  SettingsForTests().InstallationC = InstallationCode;
  CHECK(decided(R"(
    delete from DORUCOVANI;
    update PRIHLASKA set UZK1 = 14, UVPR = '30', UDROZH = null, UPDAT1 = date '2026-11-20' where UIDENT = 805)",
                { { "UZK1", 37 } }) == "14");
  // Somebody absent at the first examination keeps empty points too, even though 38 are typed in
  // the later application.
  CHECK(decided("update PRIHLASKA set UZK1 = null, UVPR = '90' where UIDENT = 805", { { "UZK1", 38 } }) == "");
  // Whoever gets his points only after he has applied once more was not absent.
  CHECK(decided(R"(
    update PRIHLASKA set UZK1 = null, UVPR = '90', UDPRIHL = date '2026-11-01', UPDAT1 = date '2026-11-20' where UIDENT = 801;
    update PRIHLASKA set UDPRIHL = date '2026-12-05', UPDAT1 = date '2026-12-10' where UIDENT = 805)",
                { { "UZK1", 39 } }) == "39");
  ExamPartsAreCoded = false;
}

TEST_CASE(
    "application: whose admission without the examination is taken back has the common part that he sat meanwhile") {
  // 801 was admitted without an examination and so has no points, while the same person has 35 in
  // 805.
  TestHouse house(kOpenApplications + R"(;
    update PRIHLASKA set UVPR = '40', UPRIJAT = 'A', UZK1 = null where UIDENT = 801; update PRIHLASKA set UZK1 = 35 where UIDENT = 805)");
  ApplicantWindow window;
  ExamPartsAreCoded = true;
  const auto points = [&](const QVariantMap& typed) {
    window.Edit(801, typed);
    Save(window);
    CHECK_MESSAGE(!window->Editing(), window.Said.Take());
    return house.Value("select UZK1 from PRIHLASKA where UIDENT = 801");
  };
  // Under 71 the admission still does without the examination, so no points are fetched. Under 90
  // it is open again, and the common part is taken from 805.
  CHECK(points({ { "UVPR", "71" } }) == "");
  CHECK(points({ { "UVPR", "90" } }) == "35");
  ExamPartsAreCoded = false;
}

TEST_CASE(
    "application: a common part that is recognised in one application only is named, so that nobody is absent there") {
  TestHouse house(kOpenApplications);
  ApplicantWindow window;
  SUBCASE("fields with one examination") {}
  SUBCASE("fields with a common part") { ExamPartsAreCoded = true; }
  const auto named = [&](const QVariantMap& typed) {
    window.Edit(801, typed);
    Save(window);
    CHECK(!window->Editing());
    return window.Said.Take().find("Zk. 1 v přihlášce 805") != std::string::npos;
  };
  // The mark differs from 805 after the first save, and that is told once. Saving a note changes
  // neither mark and says nothing, although they still differ. When both are A, removing one makes
  // them differ again, and setting it back ends that.
  CHECK(named({ { "UZK1UZN", "A" } }));
  CHECK(!named({ { "UPOZN", "volal" } }));
  house.Run("update PRIHLASKA set UZK1UZN = 'A' where UIDENT = 805");
  CHECK(named({ { "UZK1UZN", "N" } }));
  CHECK(!named({ { "UZK1UZN", "A" } }));  // now they agree
  ExamPartsAreCoded = false;
}

TEST_CASE(
    "application: what was decided by hand for the former field holds for another one only if the office says so") {
  // Field 98 is a copy of field 1 in another form of study, so the examinations do not differ and
  // only the decisions made by hand are left to ask about.
  TestHouse house(kOpenApplications + R"(;
    insert into FDOPARAM (FID, FAKULTA, DRUH, FST, OBOR, SPLATI, UPLATI) select 98, FAKULTA, DRUH, 'E', OBOR, 'T', 'T' from FDOPARAM where FID = 1)");
  ApplicantWindow window({ "Ne" });
  // Moves 801 to the given field from a stored state and tells whether the save was held up. The
  // check ties that to the question, so an edit left open for another reason counts as a failure.
  const auto asked = [&](const QString& stored, const QString& field) {
    house.Run("update PRIHLASKA set " + stored + " where UIDENT = 801");
    window.Edit(801);
    TakeFieldParameters(field);
    Save(window);
    const bool stays = window->Editing();
    if (stays) EndApplicationEdit([] {});
    const std::string said = window.Said.Take();
    CHECK_MESSAGE(stays == (said.find("Platí to i pro nový obor") != std::string::npos), said);
    return stays;
  };
  // A result 71 and a refusal with its own reason are both somebody's decision and are asked
  // about. With 90 and no such reason nothing was decided, and the change passes.
  CHECK(asked("UVPR = '71'", "98"));
  CHECK(asked("UVPR = '21', UNELZEPR = 'A', UDUVODNELZEPR = 'bez praxe'", "98"));
  CHECK(!asked("UVPR = '90', UNELZEPR = 'N', UDUVODNELZEPR = null", "98"));
}

TEST_CASE("application: the points of a certificate and those of the examination sat for another field stay apart") {
  // 802 is given to person 811 and takes the place of 805, so the two belong together but are for
  // different fields.
  TestHouse house(kOpenApplications + R"(;
    delete from PRIHLASKA where UIDENT = 805; update PRIHLASKA set UOIDENT = 811 where UIDENT = 802;
    update PRIHLASKA set UZK1 = null)");
  ApplicantWindow window;
  SUBCASE("fields with one examination") {}
  SUBCASE("fields with a common part") { ExamPartsAreCoded = true; }
  const auto points = [&](int application, const QVariantMap& typed) {
    RefreshApplicantSelection();
    window.Edit(application, typed);
    Save(window);
    CHECK_MESSAGE(!window->Editing(), window.Said.Take());
    return house.Rows("select UZK1 from PRIHLASKA where UIDENT in (801, 802) order by UIDENT").join(' ');
  };
  // The points 30 come from a certificate and stay in 801, and the 22 from an examination in 802
  // do not replace them. Once the certificate is withdrawn and its points emptied, 801 takes the
  // 22, and from then on a correction to 23 is shared by both.
  CHECK(points(801, { { "UZK1UZN", "A" }, { "UZK1", 30 } }) == "30 ");
  CHECK(points(802, { { "UZK1", 22 } }) == "30 22");
  CHECK(points(801, { { "UZK1UZN", "N" }, { "UZK1", QVariant() } }) == "22 22");
  CHECK(points(801, { { "UZK1", 23 } }) == "23 23");
  // The certificate counts again in 801, with 802 keeping the 23. Emptying 802 must not empty the
  // 30, and only its own mark of recognition brings them over.
  CHECK(points(801, { { "UZK1UZN", "A" }, { "UZK1", 30 } }) == "30 23");
  CHECK(points(802, { { "UZK1", QVariant() } }) == "30 ");
  CHECK(points(802, { { "UZK1UZN", "A" } }) == "30 30");  // it holds there, too
  // Recognised without points of its own, the one has those of the examination.
  house.Run("update PRIHLASKA set UZK1 = 23, UZK1UZN = decode(UIDENT, 801, 'A', 'N') where UIDENT in (801, 802)");
  // Both have 23 and only 801 is marked, so its points are not the certificate's own. They follow
  // the examination: emptied in both, then 25 in both.
  CHECK(points(802, { { "UZK1", QVariant() } }) == " ");
  CHECK(points(802, { { "UZK1", 25 } }) == "25 25");
  ExamPartsAreCoded = false;
}

TEST_CASE(
    "application: after a change of the field no points count for another examination, and a wrong fee is named") {
  // Fields 98 and 99 are copies of field 1. In 98 the examinations are in the same order, so the
  // points keep their meaning, but the price list asks for 1200 where 850 were paid. In 99 the two
  // examinations have changed places with their limits, so 45 and 12 would each count for the
  // wrong one.
  TestHouse house(kOpenApplications + R"(;
    update PARAMS set PAPOPLATKYPR = 'A';
    insert into POPLATKY (PIDENT, TYP, STAV, ACASTKA, MENA) values (801, 'UPRIZP', 'F', 850, 'CZK');
    insert into POPCENY (FAK, SKROK, TYP, STUPR, DRUH, FST, OBOR, USTAV, JAZYK, CID, CENA, MENA)
    values ('90010', '2027', 'UPRIZP', '-', '-', '-', 'BSAME', '-', '-', '-', 1200, 'CZK');
    insert into OBOR (KOD, NAZEV, FAKULTA, STUPR, NOBOR1, JAZYK)
    select decode(N, 1, 'BSAME', 'BOTHER'), NAZEV, FAKULTA, STUPR, NOBOR1, JAZYK
      from OBOR, (select 1 N from DUAL union all select 2 from DUAL) where KOD = 'BINF';
    insert into FDOPARAM (FID, FAKULTA, DRUH, FST, OBOR, SPLATI, UPLATI, MINPRIJAT, UCHAZKOUS, UZK1NAZ, TYP1, TERM1, MINB1,
                          UZK2NAZ, TYP2, TERM2, MINB2)
    select 98, FAKULTA, DRUH, FST, 'BSAME', 'T', 'T', MINPRIJAT, UCHAZKOUS, UZK1NAZ, TYP1, TERM1, MINB1, UZK2NAZ, TYP2, TERM2,
           MINB2 from FDOPARAM where FID = 1
    union all
    select 99, FAKULTA, DRUH, FST, 'BOTHER', 'T', 'T', MINPRIJAT, 'POH*MAT*', UZK2NAZ, TYP2, TERM2, MINB2, UZK1NAZ, TYP1, TERM1,
           MINB1 from FDOPARAM where FID = 1;
    update PRIHLASKA set UZK1 = 45, UZK2 = 12, UZK = 57, UVPR = '10', UPRIJAT = 'A', UPDAT1 = date '2027-06-14' where UIDENT = 801)");
  ApplicantWindow window({ "Ne" });
  const auto change = [&](const QString& field) {
    window.Edit(801);
    TakeFieldParameters(field);
    Save(window);
    return window.Said.Take();
  };
  const std::string said = change("98");
  CHECK(said.find("předchozího oboru") == std::string::npos);
  CHECK(said.c_str() == doctest::Contains("je 850 CZK, pro opravenou přihlášku má podle ceníku být 1200 CZK"));
  // The message names the old and the new examination of the points, and the save is held up until
  // they are dealt with.
  CHECK(change("99").c_str() == doctest::Contains("Zk. 1: 45 - Matematika, nyní Ústní pohovor"));
  REQUIRE(window->Editing());
  // Exchanged by hand, the points belong to the right examinations again: 12 and 45 still make 57,
  // and the result is 10 under the limits of the new field.
  window->QUcha1["UZK1"].Set(12);
  window->QUcha1["UZK2"].Set(45);
  Save(window);
  CHECK_MESSAGE(!window->Editing(), window.Said.Take());
  CHECK(house.Rows("select UOBOR, UZK, UVPR from PRIHLASKA where UIDENT = 801").join(' ') == "BOTHER|57|10");

  house.Run("update PRIHLASKA set UOBORZAPIS = 'BSAME' where UIDENT = 801");
  // The field of enrolment was chosen beside the former one, so going to field 1 is told. Going to
  // BSAME itself is not, as the two then agree.
  CHECK(change("1").c_str() == doctest::Contains("(BSAME) byla zvolena k předchozímu oboru"));
  CHECK(change("98").find("byla zvolena k předchozímu") == std::string::npos);  // it is where he enrols
}

TEST_CASE("application: who goes to a field that admits by order gets no place there with that of his former field") {
  // Field 98 is copied without MINPRIJAT, so it has no limit and admits by order. The 57 points
  // that gave a place in field 1 say nothing about a place there.
  TestHouse house(kOpenApplications + R"(;
    insert into OBOR (KOD, NAZEV, FAKULTA, STUPR, NOBOR1, JAZYK)
    select 'BORDER', NAZEV, FAKULTA, STUPR, NOBOR1, JAZYK from OBOR where KOD = 'BINF';
    insert into FDOPARAM (FID, FAKULTA, DRUH, FST, OBOR, SPLATI, UPLATI, UCHAZKOUS, UZK1NAZ, TYP1, UZK2NAZ, TYP2)
    select 98, FAKULTA, DRUH, FST, 'BORDER', 'T', 'T', UCHAZKOUS, UZK1NAZ, TYP1, UZK2NAZ, TYP2 from FDOPARAM where FID = 1;
    update PRIHLASKA set UZK1 = 45, UZK2 = 12, UZK = 57, UVPR = '10', UPRIJAT = 'A', UVZDELANI = 'A', UPODKLADY = 'A'
     where UIDENT = 801)");
  const char decided[] =
      "insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, DATUMODESLANI) values (9, 801, 'ROZH', sysdate)";
  // Before a decision the user may keep the admission with Ano or let it fall to 30 with Ne. Once
  // one was dispatched, the question is the opposite, whether to change the result, and Ne keeps
  // 10.
  const std::tuple<const char*, const char*, const char*, std::string> cases[] = {
    { "", "Ano", "BORDER|10|A", "Má být přesto přijat už teď" },
    { "", "Ne", "BORDER|30|N", "Má být přesto přijat už teď" },
    { decided, "Ne", "BORDER|10|A", "Má se výsledek změnit" },
  };
  for (const auto& [before, answer, expected, question] : cases) {
    if (*before) house.Run(before);
    ApplicantWindow window({ answer });
    for (const char* field : { "1", "98" }) {
      // The round before may have changed the result, so each move starts from an admitted
      // applicant again.
      house.Run("update PRIHLASKA set UVPR = '10', UPRIJAT = 'A' where UIDENT = 801");
      window.Said.Take();
      window.Edit(801);
      TakeFieldParameters(field);
      Save(window);
      const std::string said = window.Said.Take();
      CHECK((said.find(question) != std::string::npos) == (QString(field) == "98"));  // the other one has a limit
      // The first and the last find give the same place when the mark occurs once. They also agree
      // when it does not occur, which suits field 1, where nothing is asked.
      CHECK(said.find(" ?") == said.rfind(" ?"));                                     // one question
    }
    CHECK(house.Rows("select UOBOR, UVPR, UPRIJAT from PRIHLASKA where UIDENT = 801") == QStringList{ expected });
  }
}

TEST_CASE("application: who was told by mistake that he has paid must hear that he has not") {
  TestHouse house(kOpenApplications +
                  "update PARAMS set PAUCHZAPLMAIL = 'A'; update PRIHLASKA set UMAIL = 'e@posta.test'");
  ApplicantWindow window;
  std::vector<std::string> said;
  for (const char* paid : { "A", "N" }) {
    // Marking the fee paid sends the mail without a word to the user. Taking it back writes no
    // second mail, so the count stays 1 and the user is asked to let the applicant know himself.
    window.Edit(801, { { "UPLATBA", paid } });
    Save(window);
    REQUIRE_FALSE(window->Editing());
    said.push_back(window.Said.Take());
  }
  CHECK(house.Value("select count(*) from JOB_MAIL where KOMU_UIDENT = 801") == "1");
  CHECK(said[0] == "");
  CHECK(said[1].c_str() == doctest::Contains("Dejte mu vědět, že ho má ještě zaplatit"));
}

TEST_CASE("application: who has been invited to an examination must hear of another time") {
  // Both have the examination on 1 June, but only 802 was sent an invitation with it. The same new
  // time must therefore be saved silently for 801.
  TestHouse house(kOpenApplications + R"(
    update PRIHLASKA set UPDAT1 = date '2027-06-01' where UIDENT in (801, 802);
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, DATUMODESLANI) values (802, 'POZV', date '2026-12-10'))");
  ApplicantWindow window;
  for (const int application : { 801, 802 }) {
    window.Edit(application, { { "UPDAT1", QDateTime(QDate(2027, 6, 8), QTime(9, 0)) } });
    Save(window);
    REQUIRE_FALSE(window->Editing());
    CHECK((window.Said.Take().find("s předchozím termínem zkoušky") != std::string::npos) == (application == 802));
  }
}

TEST_CASE("application: a dispatched decision keeps its day and total when the user gives up what he typed") {
  // 10 and 16 points make the total 26 and the result 20, which has been dispatched with the date
  // 1 December.
  TestHouse house(kOpenApplications + R"(
    update PRIHLASKA set UZK1 = 10, UZK2 = 16, UZK = 26, UVPR = '20', UDROZH = date '2026-12-01' where UIDENT = 802;
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, STORNO, DATUMODESLANI) values (802, 'ROZH', 'N', sysdate))");
  ApplicantWindow window({ "Ne" });
  // The new result would change a dispatched decision, and the answer Ne gives it up. Total and
  // result must then be in the database as they were, including the total, which was not typed.
  window.Edit(802, { { "UVPR", "40" } });
  Save(window);
  CHECK(house.Rows("select UZK, UVPR from PRIHLASKA where UIDENT = 802") == QStringList{ "26|20" });

  window.Said.Take();
  window.Edit(802, { { "UDROZH", QDate(2026, 12, 5) } });
  Save(window);
  CHECK(window.Said.Take().starts_with("Rozhodnutí děkana s datem 01.12.2026 už bylo odesláno."));
  CHECK(window->Editing());
}

TEST_CASE("application: a later admission is taken back only after a question once the applicant has been told") {
  // A way of being admitted later goes with the letter that announces it, the letter of the other
  // way and the columns that take it back. Told is the default for decisions; the invitation to
  // enrol has a sentence of its own.
  const struct {
    const char *Admission, *Letter, *Other;
    QMap<QString, QVariant> TakenBack;
    const char* Told = "už bylo odesláno.";
  } cases[] = {
    { "UPREZKUM = 'A', UPDPRIJETI = date '2026-12-05', UVPRPREZKUM = 'D', UDVPRPREZKUM = date '2026-12-08'",
      "ROZH2",
      "ROZHD",
      { { "UVPRPREZKUM", "S" } } },
    { "UPREZKUM = 'A', UPDPRIJETI = date '2026-12-05', UVPRPREZKUM = 'D', UDVPRPREZKUM = date '2026-12-08'",
      "POZVZAP2",
      "POZVZAPD",
      { { "UVPRPREZKUM", "S" } },
      "Pozvánka k zápisu už byla odeslána." },
    { "UDOPLNOVACI = 'A', UVPRDOPLNOVACI = 'A', UDVPRDOPLNOVACI = date '2026-12-08'",
      "ROZHD",
      "ROZH2",
      { { "UVPRDOPLNOVACI", "X" }, { "UDVPRDOPLNOVACI", {} } } },
  };
  for (const auto& by : cases) {
    TestHouse house(kOpenApplications + QString(R"(
      update PRIHLASKA set UZK1 = 10, UZK2 = 16, UZK = 26, UVPR = '20', UDROZH = date '2026-12-01', UVZDELANI = 'A',
                           UPODKLADY = 'A', UPRIJAT = 'A', %1 where UIDENT = 802;
      insert into DORUCOVANI (UIDENT, TYPSOUBORU, STORNO, DATUMODESLANI) values (802, '%2', 'N', sysdate))")
                                            .arg(by.Admission, by.Letter));
    ApplicantWindow window({ "Ne" });
    // Used twice with the same columns, so the only difference between the two results is the kind
    // of letter that is on file.
    const auto isAdmittedAfter = [&] {
      window.Edit(802, by.TakenBack);
      Save(window);
      return house.Value("select UPRIJAT from PRIHLASKA where UIDENT = 802");
    };
    // The letter tells of this admission, so there is a question, and Ne keeps him admitted.
    CHECK(isAdmittedAfter() == "A");
    CHECK(window.Said.Take().c_str() ==
          doctest::Contains((by.Told + std::string("\nMá se výsledek přesto změnit")).c_str()));
    EndApplicationEdit([] {});
    // The letter now belongs to the other way and says nothing of this admission. Taking it back
    // raises no question and UPRIJAT falls to N.
    house.Run(QString("update DORUCOVANI set TYPSOUBORU = '%1' where TYPSOUBORU = '%2'").arg(by.Other, by.Letter));
    CHECK(isAdmittedAfter() == "N");
  }
}

TEST_CASE("application: a colleague's points are not overruled by a result that was computed without them") {
  TestHouse house(kOpenApplications);
  ApplicantWindow window;
  window.Edit(802, { { "UZK1", 35 } });
  // A colleague enters 20 points and the result 21 while 35 are typed here but not saved. Together
  // they make 55 and the result 10, which neither of the two could have computed alone.
  house.Run("update PRIHLASKA set UZK2 = 20, UZK = 20, UVPR = '21' where UIDENT = 802");
  Save(window);
  CHECK(window.Said.Take() != "");
  REQUIRE(window->Editing());
  // The first save is refused because the row has changed; the second one works with both values.
  // Only the typed 35 comes from this window, and the colleague's 20 must not be overwritten.
  Save(window);
  CHECK(house.Rows("select UZK1, UZK2, UZK, UVPR from PRIHLASKA where UIDENT = 802") == QStringList{ "35|20|55|10" });
}

TEST_CASE("application: corrected points take away the place that a colleague has just given by the former ones") {
  TestHouse house(kOpenApplications);
  ApplicantWindow window;
  window.Edit(802, { { "UZK1", 35 } });
  // The places are given after the edit has begun, so the window does not know of them. They rest
  // on the former points, and the save has to empty both in 802, while 801 keeps its own.
  house.Run("update PRIHLASKA set UPORADI = 1, UPORADI2 = 2 where UIDENT in (801, 802)");
  Save(window);
  CHECK(house.Rows("select UIDENT, UPORADI, UPORADI2 from PRIHLASKA where UIDENT in (801, 802) order by UIDENT") ==
        QStringList{ "801|1|2", "802||" });
}

TEST_CASE("application: the rectorate's published result is taken over, and a late payment is confirmed by mail") {
  // The rectorate has published that the appeal is granted, but the application has no result of
  // it yet. 20 and 10 points were not enough, so only that result can admit him.
  TestHouse house(kOpenApplications + R"(
    update PARAMS set PAUCHZAPLMAIL = 'A';
    update PRIHLASKA set UZK1 = 20, UZK2 = 10, UVPR = '30', UDROZH = date '2026-12-01', UPREZKUM = 'A',
                         UPDPRIJETI = date '2026-12-05', UMAIL = 'adam@posta.test' where UIDENT = 802;
    insert into UPREZKUM (UPID, UPUIDENT, UPSKR, UPZVEREJNIT, UPVYSLEDEK, UPDVYSLEDEK)
    values (901, 802, '2027', 'A', 'A', date '2026-12-15'))");
  // The first save brings the difference to the user and leaves the edit open; the second takes
  // the result over as R and he is admitted.
  ApplicantWindow window({ "Ne", "Ano" });
  window.Edit(802, { { "UPLATBA", "A" } });
  Save(window);
  CHECK(window.Said.Take().starts_with("Výsledek a datum odvolání v přihlášce se neshoduje"));
  REQUIRE(window->Editing());
  Save(window);
  CHECK(house.Rows("select UVPRPREZKUM, UPRIJAT from PRIHLASKA where UIDENT = 802") == QStringList{ "R|A" });
  // Exactly one mail, though the application was saved twice: a save that does not go through must
  // not confirm the payment.
  CHECK(house.Rows("select SUBJECT from JOB_MAIL_TEXT") == QStringList{ "Poplatek za přihlášku byl uhrazen" });
}

TEST_CASE("application: what the faculty decides after an annulment has a day of its own") {
  // The rectorate annulled the decision on 15 December, which is Z in the application. What the
  // faculty decides then has a later day, which must not be overwritten by the rectorate's.
  TestHouse house(kOpenApplications + R"(
    update PRIHLASKA set UZK1 = 20, UZK2 = 10, UVPR = '30', UDROZH = date '2026-12-01', UPREZKUM = 'A',
                         UPREZKUMPREDAN = 'A', UPDPRIJETI = date '2026-12-05', UVPRPREZKUM = 'Z',
                         UDVPRPREZKUM = date '2026-12-15' where UIDENT = 802;
    insert into UPREZKUM (UPID, UPUIDENT, UPSKR, UPZVEREJNIT, UPZRUSENOVPR, UPDVYSLEDEK)
    values (901, 802, '2027', 'A', 'A', date '2026-12-15');
    insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ) values (31, 802, 'P', 'X'))");
  ApplicantWindow window({ "Ano" });
  const QString request = "select VYSLEDEKZ, to_char(DVYSLEDEKZ, 'DD.MM.') from UZADOSTI where ID = 31";
  // The new decision closes the open request as well, with the result S and the faculty's own day,
  // 20 December.
  window.Edit(802, { { "UVPRPREZKUM", "P" }, { "UDVPRPREZKUM", QDate(2026, 12, 20) } });
  Save(window);
  CHECK(house.Rows("select UVPRPREZKUM, to_char(UDVPRPREZKUM, 'DD.MM.') from PRIHLASKA where UIDENT = 802") ==
        QStringList{ "P|20.12." });
  CHECK(house.Rows(request) == QStringList{ "S|20.12." });
  window.Edit(802, { { "UVPRPREZKUM", "Z" } });
  Save(window);
  CHECK(house.Rows(request) == QStringList{ "X|" });  // open again, as the decision is

  // He is refused anew, and the day of his appeal was entered late. Then he appeals against that, too.
  house.Run("update UZADOSTI set DZADOST = date '2026-12-21' where ID = 31");
  // The request bears the date of 21 December, after the decision of the 20th. It is the only one
  // there is, so it is still closed by it.
  window.Edit(802, { { "UVPRPREZKUM", "M" }, { "UDVPRPREZKUM", QDate(2026, 12, 20) } });
  Save(window);
  CHECK(house.Rows(request) == QStringList{ "Z|20.12." });
  house.Run(R"(
    update UZADOSTI set DZADOST = date '2026-12-05' where ID = 31;
    insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ, DZADOST) values (32, 802, 'P', 'X', date '2026-12-21'))");
  // Moving the decision to the 19th moves the day of request 31, which it has decided. Request 32
  // is of the 21st and directed against that decision, so it has to stay open.
  window.Edit(802, { { "UDVPRPREZKUM", QDate(2026, 12, 19) } });
  Save(window);
  CHECK(house.Rows("select ID, VYSLEDEKZ, to_char(DVYSLEDEKZ, 'DD.MM.') from UZADOSTI where UIDENT = 802 order by ID")
            .join(' ') == "31|Z|19.12. 32|X|");
}

TEST_CASE("application: the faculty does not grant an appeal that a colleague has handed over meanwhile") {
  TestHouse house(kOpenApplications + R"(
    update PRIHLASKA set UZK1 = 20, UZK2 = 10, UVPR = '30', UDROZH = date '2026-12-01', UPREZKUM = 'A',
                         UPDPRIJETI = date '2026-12-05' where UIDENT = 802)");
  ApplicantWindow window({ "Ano" });
  window.Edit(802, { { "UVPRPREZKUM", "D" }, { "UDVPRPREZKUM", QDate(2026, 12, 20) } });
  // The appeal passes to the rectorate while the edit is open, so the faculty's D was typed when
  // it was still allowed.
  house.Run(R"(
    update PRIHLASKA set UPREZKUMPREDAN = 'A' where UIDENT = 802;
    insert into UPREZKUM (UPID, UPUIDENT, UPSKR) values (901, 802, '2027'))");
  // Saving again must not get the result through either, though the reason given is a different
  // one. X in the database after both attempts shows that nothing was stored.
  for (const char* refusal : { "Odvolání předáno rektorátu", "fakulta o něm už nerozhoduje" }) {
    Save(window);
    const std::string said = window.Said.Take();
    CHECK_MESSAGE(said.find(refusal) != std::string::npos, said);
    CHECK(house.Value("select UVPRPREZKUM from PRIHLASKA where UIDENT = 802") == "X");
  }
}

TEST_CASE("application: a course that goes on under its code counts as in the year of the application") {
  // The same code has 27 places in 2027 and 26 in 2026. The row of 2028 belongs to another faculty
  // and must not be used, though it is the newest.
  TestHouse house(kOpenApplications + R"(
    insert into CZV (KOD, FAKULTA, SKR, MAXPOC) values ('K1', '90010', '2027', 27);
    insert into CZV (KOD, FAKULTA, SKR, MAXPOC) values ('K1', '90010', '2026', 26);
    insert into CZV (KOD, FAKULTA, SKR, MAXPOC) values ('K1', '90020', '2028', 5);
    update PRIHLASKA set UCZV = 'K1' where UIDENT = 801)");
  ApplicantWindow window;
  window.Edit(801);
  // A year with a row of its own gets that row. For 2030 there is none, and the latest one of the
  // same faculty, 2027, answers with 27.
  for (const auto& [year, places] : { std::pair("2027", "27"), std::pair("2026", "26"), std::pair("2030", "27") }) {
    window->QUcha1["USKR"].Set(year);
    CHECK(CourseColumn("MAXPOC") == places);
  }
  EndApplicationEdit([] { RefreshApplicantSelection(); });
}

TEST_CASE("application: a course that runs takes participants also when the faculty has moved on to the next year") {
  // The faculty is at 2028 already, but the course is listed for 2027. That makes 2027 a permitted
  // year for its participants, whereas 2026 has no course and is refused as usual.
  TestHouse house(kOpenApplications + R"(
    update PARAMS set PAUCHSKR = '2028'; update FDOPARAM set DRUH = 'C' where FID = 1;
    insert into CZV (KOD, FAKULTA, SKR) values ('K1', '90010', '2027');
    update PRIHLASKA set UCZV = 'K1', UDRUH = 'C', USKR = '2028' where UIDENT = 801)");
  ApplicantWindow window;
  for (const auto& [year, refused] : { std::pair("2026", true), { "2027", false } }) {
    window.Edit(801, { { "USKR", year } });
    Save(window);
    const std::string said = window.Said.Take();
    CHECK_MESSAGE((said.find("nelze zpracovávat přihlášku za rok") != std::string::npos) == refused, said);
    CHECK_MESSAGE(window->Editing() == refused, said);
    if (refused) EndApplicationEdit([] { RefreshApplicantSelection(); });
  }
}

TEST_CASE("application: attachments go with their application to another year") {
  // 801 has attachments of two years, and 805 belongs to the same person. Only the one of 801 from
  // the year it leaves, 2027, may move to 2028.
  TestHouse house(kOpenApplications + R"(
    update PARAMS set PAUCHSKR = '2028'; delete from UPPRILOHA;
    insert into UPPRILOHA (UPPID, UPUIDENT, UPSKR) select UIDENT, UIDENT, '2027' from PRIHLASKA where UIDENT in (801, 805);
    insert into UPPRILOHA (UPPID, UPUIDENT, UPSKR) values (1, 801, '2026'))");
  ApplicantWindow window;
  window.Edit(801, { { "USKR", "2028" } });
  Save(window);
  CHECK(window.Said.Take() == "");
  CHECK(house.Rows("select UPPID, UPSKR from UPPRILOHA order by 1") == QStringList{ "1|2026", "801|2028", "805|2027" });
}

TEST_CASE("application: who moves to another course, or withdraws, is named with the fee of the former one") {
  // Both fees are of the same type and unpaid, and differ in VYROZUMENI besides the amount. Only
  // the 3000 belongs to the application; the 4000 must not turn up in the message.
  TestHouse house(kOpenApplications + R"(
    insert into CZV (KOD, FAKULTA, SKR) values ('K1', '90010', '2027');
    insert into CZV (KOD, FAKULTA, SKR) values ('K2', '90010', '2027');
    update PRIHLASKA set UCZV = 'K1' where UIDENT = 801;
    insert into POPLATKY (PIDENT, TYP, STAV, ACASTKA, VYROZUMENI) values (801, 'XCZVZ', 'S', 3000, 'U');
    insert into POPLATKY (PIDENT, TYP, STAV, ACASTKA, VYROZUMENI) values (801, 'XCZVZ', 'S', 4000, 'S'))");  // a
                                                                                                             // study's
  ApplicantWindow window;
  window.Edit(801, { { "UCZV", "K2" } });
  Save(window);
  CHECK(window.Said.Take().c_str() == doctest::Contains("vzdělávání 3000 CZK, založený k předchozímu kurzu"));
  // The message about the fee does not hold up the save: the new course is stored and the next
  // edit can begin.
  CHECK(house.Value("select UCZV from PRIHLASKA where UIDENT = 801") == "K2");
  window.Edit(801, { { "UZASTAVENEPRIJRIZ", "A" }, { "UDUVODZASTAVENI", "Z" }, { "UDZASTAVENEPRIJRIZ", "1.12.2026" } });
  Save(window);
  CHECK(window.Said.Take().c_str() == doctest::Contains("vzdělávání 3000 CZK, řízení je ale zastavené"));
}

TEST_CASE("an edit that cannot begin leaves nothing open to type in") {
  TestHouse house(kOpenApplications + R"(
    update PRIHLASKA set UPREZKUM = 'A', UCJ = '1', UVPR = '20', UDROZH = date '2026-12-01' where UIDENT = 801)");
  ApplicantWindow window({ "Ano" });
  LocateApplication(801);
  bool failed = true;
  // The click is repeated with its first statement failing, then its second and so on, until it
  // needs fewer statements than the number set to fail. The limit of 200 ends the case if that
  // point does not come.
  for (int number = 1; failed; ++number) {
    CAPTURE(number);
    REQUIRE(number < 200);
    {
      // Limited to this block, so that ending the edit below runs without a failing statement.
      const FailingStatement failing(house, number);
      ErrorsShown([&] { window->MStEdit.Click(); });
      failed = failing.Reached();
    }
    // The window and its query must agree on whether an edit is open, wherever the start was
    // broken off. If only the query were editing, the user could type into fields that no save
    // would take up.
    CHECK(window->Editing() == window->QUcha1.Editing());
    if (window->Editing()) EndApplicationEdit([] {});
  }
}

TEST_CASE("application: who awaits his result in a field without an examination may withdraw at other schools, too") {
  // The field has no examination, he has no points or place, and 30 stands without a day of
  // decision, so it is no refusal he was given. The stop must therefore be accepted, and the
  // result goes back to 90.
  TestHouse house(kOpenApplications + R"(; update FDOPARAM set UCHAZKOUS = null;
    update PRIHLASKA set UVPR = '30', UDROZH = null, UPORADI = null, UZK1 = null, UZK2 = null, UZK3 = null, UZK4 = null,
                         UZK5 = null, UZK6 = null, UZK7 = null, UZK8 = null where UIDENT = 801)");
  SettingsForTests().UniversityInstallation = "1";  // where a save gives him the result of who did not place
  ApplicantWindow window({ "Ano" });
  window.Edit(
      801, { { "UZASTAVENEPRIJRIZ", "A" }, { "UDZASTAVENEPRIJRIZ", QDate(2026, 12, 20) }, { "UDUVODZASTAVENI", "V" } });
  Save(window);
  CHECK_MESSAGE(!window->Editing(), window.Said.Take());
  CHECK(house.Value("select UVPR from PRIHLASKA where UIDENT = 801") == "90");
}

TEST_CASE("application: after a graduate's save his own education comes into view, not that of the first one listed") {
  TestHouse house(kOpenApplications + R"(
    update OSOBA set OVZDPR = 'K' where OIDENT = 812;
    update PRIHLASKA set UVZDELANI = 'N';
    update PRIHLASKA set UABSROK = '2024' where UIDENT = 802)");
  ApplicantWindow window;
  // The list shows only applications whose education is not proved, so proving it in the last
  // round takes 802 out of the list during its own save.
  CurrentFilters[tbNUCHA].AktualniSQLFiltr = QStringList("nvl(UVZDELANI, \"N\") = \"N\"");
  SetOpenQUchaVyber();
  for (const char* note : { "chosen", "N", "A" }) {  // by the last one he leaves the list
    CAPTURE(note);
    // Only "chosen" has a second character, so this is true in the first round alone. That round
    // writes N for the education; the other two use the note itself as the value.
    const bool chosen = note[1];
    const char* documented = chosen ? "N" : note;
    window->NastavActivePage(window->TSInfo);
    window.Edit(802, { { "UPOZN", note }, { "UVZDELANI", documented } });
    Save(window);
    REQUIRE_FALSE(window->Editing());
    CHECK(window.Said.Take().c_str() == doctest::Contains("Uchazeč je absolventem VŠ"));
    // While 802 is still listed, its page of earlier education comes up. Once it has left, that
    // page would show somebody else's, so the list is shown.
    CHECK(window->UNotes.ActivePage() == (*documented == 'N' ? &window->TSAbsVS : &window->TSVyber));
    if (chosen) window->ShowListTab();
    // Another application becomes current before the edit, to see which page it opens on. If the
    // user went to the page of education himself it stays there; if the save had brought it up,
    // the edit returns to the page he worked on before.
    window->QUchaVyber.Last();
    if (chosen) window->NastavActivePage(window->TSAbsVS);
    window->MStEdit.Click();  // the next one is edited where the user was, or where he has gone himself
    CHECK((window->Editing() && window->UNotes.ActivePage() == (chosen ? &window->TSAbsVS : &window->TSInfo)));
    EndApplicationEdit([] {});
  }
}
