/*
 * Drives the e-mail window through its controls and checks the mails it queues in JOB_MAIL and its
 * related tables. The Mailing fixture provides the database, a draft with an attachment and the
 * answers to questions; its Show opens the window modally and hands it to a function that acts as
 * the user. Filters, selection, program and rights are globals that decide who is listed, so a
 * test sets them before it opens the window. The draft is kept between calls of Show, and later
 * steps of a test start from its last state.
 */
#include "domain/documents/mail/email_form.h"

#include <doctest/doctest.h>

#include <QScopedValueRollback>

#include "../../../../workshop/partners/web_application.h"
#include "common/sql/statements.h"
#include "domain/documents/mail/email_window.h"
#include "domain/filters/filter_slots.h"
#include "failing_statement.h"
#include "platform/files/file_bytes.h"
#include "shell/rights.h"
#include "shell/session_state.h"
#include "shown_messages.h"
#include "user_hand.h"

namespace {
struct Mailing : TestHouse {
  // The rows parameter holds further SQL, run after the fixture's own statements. Of the two
  // aliases, B belongs to faculty 90020 and should not be offered in the window.
  explicit Mailing(const QString& rows = {})
      : TestHouse(
            "update PARAMS set PAUNIEMAIL = 'studijni@skola.test';"
            "insert into ALIAS_EMAIL (KOD, NAZEV, ALIAS, FAKULTA) values ('A', 'Senát', 'senat@skola.test', '90010');"
            "insert into ALIAS_EMAIL (KOD, NAZEV, ALIAS, FAKULTA) values ('B', 'Cizí', 'cizi@skola.test', '90020');" +
            rows) {
    ParSmtp = "smtp.skola.test";
    DocumentsDir = Folder.path() + '/';
    ClearCurrentFilters();
    SaveFile(Draft.AttachmentFile, "obsah");
  }
  // The handler and the filters are global. The handler also refers to a function passed to Show
  // that no longer exists by now, so neither may be left to the next test.
  ~Mailing() {
    AtModal = {};
    ClearCurrentFilters();
  }
  bool Show(const std::function<void(TFEmail&)>& hand) {
    AtModal = [&](TForm& form) {
      hand(dynamic_cast<TFEmail&>(form));
      // Closes the window if the user's part has not done so, since ShowEmailForm would otherwise
      // not return.
      if (form.ModalResult == mrNone) form.Close();
    };
    return ShowEmailForm(Draft);
  }
  QString Queue(const QString& columns) {
    return Rows("select " + columns + " from JOB_MAIL order by MAIL_ID").join(' ');
  }

  ShownMessages Said{ { "Ano" } };
  const QTemporaryDir Folder;
  // Must be declared after Folder, because members are initialised in the order of declaration and
  // the attachment's path is built from it.
  EmailDraft Draft{
    .Subject = "Zápis", .Message = "Přijďte.", .AttachmentFile = Folder.filePath("plan.txt"), .ResultWanted = true
  };
};

void Send(TFEmail& form) { form.bOdeslat.Click(); }
}  // namespace

TEST_CASE("e-mail form: everybody of the filter who has an address gets one mail, and it can be cancelled") {
  Mailing house("update OSOBA set OMAIL = null where OIDENT = 1000002");
  // One person in this filter has no address and is listed in qNemaji. Two students and the alias
  // clicked below remain, which gives the three recipients of the final report.
  CurrentFilters[tbSTUD].AktualniSQLFiltr = { "SDRUH = \"B\" or SDRUH = \"N\"" };
  house.Draft.Notice = true;
  WebApplicationStandIn web(house.File());
  CHECK(house.Show([](TFEmail& form) {
    CHECK(form.qNemaji.Count() == 1);
    REQUIRE(form.lvAlias.Count() == 1);
    ClickAt(form.lvAlias, { 90, 34 });
    ProcessMessages();
    Send(form);
  }));
  CHECK(
      QString::fromStdString(house.Said.Take()).simplified() ==
      "Počet studentů, kterým bude odeslán e-mail: 2 studijících: 2 přerušených: 0 nestudujících: 0 Ostatním příjemcům: 1 Opravdu odeslat ? Hromadný e-mail byl odeslán");
  // The last row is the report to the user. It goes to no address and, unlike the others, is not
  // marked as one that can be cancelled.
  CHECK(house.Queue("KOMU, KOMU_OIDENT, KOMU_SIDENT, OD_OIDENT, PRIORITY, STORNOVATELNY") ==
        "|1000004|6|-90010|3|T |1000001|1|-90010|3|T senat@skola.test|||-90010|3|T |2||-90010|3|");
  CHECK(web.Stored(house.Value("select FFSID from JOB_MAIL_FILES where FNAME = 'plan.txt'")) == "obsah");
  CHECK(house.Value("select TEXT from JOB_MAIL_TEXT order by MAIL desc").contains("Adresáti (počet: 3)"));

  house.Show([&](TFEmail& form) {
    form.PageControl.SelectPage(form.tsStorno);
    form.gStorno.SelectAll();
    // The mail to study 1 goes out after the list was loaded and selected. The cancellation must
    // notice this, leave its T alone and say that one of the three was too late.
    house.Run("update JOB_MAIL set POSLANO = 'T' where KOMU_SIDENT = 1");
    form.bStorno.Click();
    CHECK_FALSE(form.bStorno.Enabled());
  });
  CHECK(house.Said.Take() ==
        "Chcete opravdu stornovat 3 vybrané e-maily ?\nVybrané e-maily byly stornovány, ale 1 z nich již byl odeslán.");
  // 4 marks the cancelled mails. The report in the last row was not among the three selected and
  // keeps its F.
  CHECK(house.Queue("POSLANO") == "4 T 4 F");

  const QScopedValueRollback selection(QuickSelectionWhere, QString("SIDENT = 1 or SIDENT = 0"));
  house.Show([](TFEmail& form) { CHECK(form.qMaji.Count() == 1); });
}

TEST_CASE("e-mail form: Enter after a mail has been sent closes the window, and does not send it to all once more") {
  Mailing house;
  house.Draft.AttachmentFile.clear();
  house.Draft.ResultWanted = false;
  house.Show([](TFEmail& form) {
    form.bOdeslat.SetFocus();
    // The first Enter presses the focused button and sends. The second must close the window, so
    // only one text may be stored.
    Press("Enter");
    Press("Enter");
    CHECK_FALSE(form.Visible());
  });
  CHECK(house.Value("select count(*) from JOB_MAIL_TEXT") == "1");
}

TEST_CASE("e-mail form: who has no address gets the message in the web application when the user says so") {
  // Neither person has an address, but 1000004 is also marked in OZEMREL. With the box ticked,
  // only 1000002 is reached through the web application.
  Mailing house(
      "update OSOBA set OMAIL = null where OIDENT in (1000002, 1000004);"
      "update OSOBA set OZEMREL = 'A' where OIDENT = 1000004");
  CurrentFilters[tbSTUD].AktualniSQLFiltr = { "SOIDENT in (1000001, 1000002, 1000004)" };
  for (const bool ticked : { false, true }) {
    house.Show([&](TFEmail& form) {
      form.chbNeniEmail.SetChecked(ticked);
      Send(form);
    });
    CHECK(house.Queue("KOMU_OIDENT") == (ticked ? "1000001 1000002" : "1000001"));
    house.Run("delete from JOB_MAIL");
  }
}

TEST_CASE("e-mail form: who wants no mails gets none with a list, unless he studies or is written to alone") {
  // Both have declined mails and both have an address. Only the state of their studies differs, so
  // 1000002, who studies, stays in the list and 1000001 is moved out with a remark.
  Mailing house(R"(
      update OSOBA set OMAILNE = 'A', OMAIL = 'osoba' || OIDENT || '@skola.test' where OIDENT in (1000001, 1000002);
      update STUDIUM set SSTAV = 'A' where SOIDENT = 1000001;
      update STUDIUM set SSTAV = 'S' where SOIDENT = 1000002)");
  CurrentFilters[tbSTUD].AktualniSQLFiltr = { "SOIDENT in (1000001, 1000002)" };
  house.Show([](TFEmail& form) {
    CHECK((form.qMaji.Count() == 1 && form.qMaji["OIDENT"].AsInt() == 1000002));
    CHECK(form.qNemaji["JMENO"].Text().endsWith(" (nepřeje si e-maily)"));
  });
  // Written to alone, the same person 1000001 is accepted despite having declined.
  house.Draft.Ident = house.Value("select max(SIDENT) from STUDIUM where SOIDENT = 1000001");
  house.Show([](TFEmail& form) { CHECK(form.qMaji.Count() == 1); });
}

TEST_CASE("e-mail form: nothing is queued without its text and file, and what is queued is not called a failure") {
  Mailing house;
  house.Draft.Ident = "1";
  house.Draft.Notice = true;
  // Each entry spoils one field of an otherwise valid draft, so the message shown can be traced to
  // that field. A subject of one blank counts as empty.
  const std::pair<std::function<void(TFEmail&)>, std::string> refusals[] = {
    { [](TFEmail& form) { form.ESub.SetText(" "); }, "Vyplňte předmět e-mailu!" },
    { [](TFEmail& form) { form.eFrom.SetText("nikdo"); }, "e-mail odesílatele zprávy!" },
    { [](TFEmail& form) { form.msg.SetText({}); }, "Vyplňte text zprávy!" },
    { [](TFEmail& form) { form.LNazevSouboru.SetText("/neni"); }, "soubor neexistuje." },
  };
  for (const auto& refusal : refusals) {
    CHECK_FALSE(house.Show([&](TFEmail& form) { refusal.first(form), Send(form); }));
    CHECK(house.Said.Take().ends_with(refusal.second));
  }
  // Lets the first, second, third and so on statement of the sending fail in turn. Each time
  // either the mail exists together with its attachment and the window reports success, or neither
  // is there. The loop ends once the sending needs fewer than n statements and goes through
  // undisturbed.
  for (int n = 1;; ++n) {
    bool reached = false;
    const bool queued = house.Show([&](TFEmail& form) {
      const FailingStatement failing(house, n);
      Send(form);
      reached = failing.Reached();
    });
    CHECK(house.Value("select count(*) from JOB_MAIL M join JOB_MAIL_ATTACH A on A.MAIL = M.MAIL") ==
          QString::number(queued));
    if (!reached) break;
    house.Run("delete from JOB_MAIL");
  }
}

TEST_CASE("e-mail form: applicants get one mail for each application, and of a list all who have an address") {
  Mailing house("update PRIHLASKA set UOIDENT = 1000007, UMAIL = 'osoba7@skola.test' where UIDENT = 3");
  RunningProgram = 'U';
  house.Draft.Agenda = tbNUCHA;
  CurrentFilters[tbNUCHA].AktualniSQLFiltr = { "UIDENT < 4" };
  CHECK(house.Show([](TFEmail& form) {
    // One person stands for two applications, 1 and 3. Unticking the box makes that two mails,
    // each with the text for its own application.
    CHECK(form.qMaji.Count() == 1);
    form.chbJeden.SetChecked(false);
    Send(form);
  }));
  CHECK(house.Said.Take().find("(= 2 přihlášek)") != std::string::npos);
  CHECK(house
            .Rows("select KOMU_UIDENT from JOB_MAIL M join JOB_MAIL_TEXT T on T.MAIL = M.MAIL"
                  " where T.TEXT like 'Přihláška: BINF - %' order by 1")
            .join(' ') == "1 3");

  house.Run(
      "delete from JOB_MAIL; insert into WUCHA (UIDENT, UFAK, UDRUH, UMAIL) values (77, '90010', 'B', 'web@jinde.test')");
  house.Draft.Agenda = tbWUCHA;
  house.Draft.Ident = "77";
  CHECK(house.Show(Send));
  house.Draft.Ident.clear();
  // The address of application 2 is spoilt. It is reported by its text, while 1 and 3 each get a
  // mail although their address is the same, because a list is not reduced to distinct people.
  QueryRows list = Rows("select decode(UIDENT, 2, 'chybná', UMAIL) UMAIL from PRIHLASKA order by UIDENT");
  house.Draft.List = &list;
  house.Draft.MailField = "UMAIL";
  // Discards the earlier messages, so that the checks below see only those of the mailing to the
  // list.
  house.Said.Take();
  CHECK(house.Show(Send));
  const std::string told = house.Said.Take();
  CHECK_MESSAGE(told.find("zprávu nedostali: 1") != std::string::npos, told);
  CHECK(told.ends_with("chybná"));
  CHECK(house.Queue("KOMU, KOMU_UWEBID").startsWith("|77 osoba7@skola.test| osoba7@skola.test|"));

  RunningProgram = 'O';
  CurrentRights.akOdvolani = 2;
  // A fresh draft also drops the pointer to the list and the name of its address column, which
  // would otherwise still decide the recipients.
  house.Draft = { .Agenda = tbODVONUCHA, .Ident = "3" };
  house.Run("update PRIHLASKA set UPREZKUM = 'A', UPREZKUMPREDAN = 'A' where UIDENT = 3");
  house.Show([](TFEmail& form) {
    CHECK(form.qMaji.Count() == 1);
    CHECK_FALSE(form.chbOdpovedRef.Visible());
  });
}
