// Measures letters and decisions from the print dialog to their stored PDF, and a preview.
#include <sqlite3.h>

#include <QFile>

#include "common/private_folder.h"
#include "common/sql/statements.h"
#include "database/database_image.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/letters/dispatcher/letters_dispatcher.h"
#include "platform/desktop/open_file.h"
#include "programs/applicant/admission/closing_letters.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "workshop/bench.h"

// Prints letters and decisions with hooks in place of the user, and compares the number made with
// the number asked for. OpenStudies provides 1 000 copies of one study, which serve the letters
// directly and the decisions as a source of numbers for their applications. StoreLetters also
// watches how much memory the batch leaves taken, while the preview goes through MakeLetters with
// another button.
static constexpr int kLetters = 1000;

static void OpenStudies() {
  const QString file = PrivateFolder() + "dispatcher.db";
  // Asked before the database is made, since the file exists afterwards. The loop below has the
  // same condition, so the studies are added just once.
  const bool fresh = !QFile::exists(file);
  if (MainSession().Server == file) return;
  if (fresh) MakeDatabase(file);
  MainSession().Server = file;
  MainSession().AttachForTests(Connection::Open(file), "REFERENT");
  RunningProgram = 'S';
  InstallationCode = "90000";
  CurrentFaculty = "90010";
  LoadFacultyParams();
  LoadCodeListMetadata("TSTUDENT");
  for (int study = 1; fresh && study <= kLetters; ++study) {
    // Study 1 is copied under the numbers 1001 to 2000, and the copies keep its person.
    Change(R"(
      insert into STUDIUM (SIDENT, SOIDENT, SFAK, SFID, SDRUH, SFST, SSTUPR, SNOBOR1, SSKR, SREF, SSTAV, SZSTAV, SDSTAV)
      select 1000 + :STUDY, SOIDENT, SFAK, SFID, SDRUH, SFST, SSTUPR, SNOBOR1, SSKR, SREF, 'Z', '3', sysdate
        from STUDIUM where SIDENT = 1)",
           { { "STUDY", study } });
  }
}

// An English letter has two pages: the Czech one follows it.
static void MakeLetters(int count, const QString& button) {
  OpenStudies();
  QueryRows list = Rows("select * from STUD where SIDENT between 1001 and 1000 + :MANY", { { "MANY", count } });
  // The hooks below refer to variables of this call, so the former ones must return before it
  // ends, also after an error.
  const auto putBack = qScopeGuard([modal = AtModal, message = AtMessage, open = OpenOnDesktop] {
    AtModal = modal;
    AtMessage = message;
    OpenOnDesktop = open;
  });
  int shown = 0;
  // Counts the documents to be opened instead of opening them, and reports success.
  OpenOnDesktop = [&](const QUrl&) { return ++shown > 0; };
  AtMessage = [](TForm& window, const QString&) { window.ModalResult = mrOk; };
  AtModal = [&](TForm& dialog) {
    static_cast<TCheckBox*>(dialog.FindComponent("chkAnglictina"))->SetChecked(true);
    static_cast<TCheckBox*>(dialog.FindComponent("chkHromadne"))->SetChecked(count > 1);
    static_cast<TButton*>(dialog.FindComponent(button))->Click();
    if (!dialog.ModalResult) dialog.ModalResult = mrCancel;  // it stays open behind a preview
  };
  const int stored = HromadnePIS({ .Code = "SDELZS", .List = &list });
  // A letter is either stored or shown: 1 000 + 0 for the batch, 0 + 1 for the preview.
  if (stored + shown != count) throw Error("letters are missing");
}

// Without the engine's cache of pages, which fills with the stored letters up to its own limit.
static qint64 KilobytesInUse() {
  QFile status("/proc/self/status");
  if (!status.open(QIODevice::ReadOnly)) return 0;
  // From "RssAnon: 20480 kB" this takes 20480. SQLite reports bytes, hence the division before its
  // share is subtracted. Without /proc the result is 0, the growth comes out as 0 too, and the
  // limit does not act.
  const qint64 all = QString(status.readAll()).section("RssAnon:", 1).trimmed().section(' ', 0, 0).toLongLong();
  return all - sqlite3_memory_used() / 1024;
}

static void StoreLetters() {
  MakeLetters(50, "btnPDF");  // fonts and caches
  // Measured after the first 50 letters, so what they load once does not count as growth. What
  // grows with the number of letters shows in the next 1 000.
  const qint64 before = KilobytesInUse();
  MakeLetters(kLetters, "btnPDF");
  const qint64 grown = (KilobytesInUse() - before) / 1024;
  // The division drops the remainder, so 15.9 MB still passes and 16 MB does not.
  if (grown > 15) throw Error(QString("the memory has grown by %1 MB").arg(grown));
}

static void StoreDecisions() {
  OpenStudies();
  // The program is put back here as well, because OpenStudies returns early on the same file and
  // would not set it to 'S' for the letters.
  const auto putBack = qScopeGuard([modal = AtModal, message = AtMessage] {
    AtModal = modal;
    AtMessage = message;
    RunningProgram = 'S';
  });
  RunningProgram = 'U';
  // Clears what an earlier run stored, so that the same numbers can be inserted again and their
  // decisions made anew.
  Change("delete from DORUCOVANI where UIDENT > 1000");
  Change("delete from PRIHLASKA where UIDENT > 1000");
  // Of the year before: their results rest on no points, and today's limits would ask for some.
  Change(R"(
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, UDRUH, UFST, UOBOR, USTUPR, UNOBOR1, USKR, UVPR, UVZDELANI, UPODKLADY, UZK)
    select s.SIDENT, u.UOIDENT, u.UFAK, u.UFID, u.UDRUH, u.UFST, u.UOBOR, u.USTUPR, u.UNOBOR1, u.USKR - 1, '10', 'A', 'A', 74
      from PRIHLASKA u, STUDIUM s where u.UIDENT = 1 and s.SIDENT > 1000)");
  // One application was made for each copied study, so the list has 1 000 rows, as the count below
  // expects.
  QueryRows list = Rows("select UIDENT from PRIHLASKA where UIDENT > 1000");
  AtMessage = [](TForm& window, const QString&) { window.ModalResult = mrOk; };
  AtModal = [](TForm& dialog) {
    static_cast<TEdit*>(dialog.FindComponent("eDatum2"))->SetText("21.06.2027");
    static_cast<TButton*>(dialog.FindComponent("btnPDF"))->Click();
  };
  if (MakeDecisionLetters(list, true) != kLetters) throw Error("decisions are missing");
}

static const Bench decisions("lay out and store 1 000 decisions", Within{ 60'000 }, StoreDecisions);
static const Bench stored("lay out and store 1 000 letters", Within{ 60'000 }, StoreLetters);
static const Bench preview("the preview of a letter", Within{ 300 }, [] { MakeLetters(1, "btnTisk"); });
