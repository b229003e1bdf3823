// Measures the transfer of admitted applicants on demonstration data with 100 000 studies.
#include <QTemporaryDir>

#include "common/sql/statements.h"
#include "database/demo/demo_database.h"
#include "platform/ui/forms.h"
#include "programs/student/changes/applicant_transfer_dialog.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "workshop/bench.h"
#include "workshop/demo_session.h"

// Times the transfer of admitted applicants into studies, 2 000 in a run. The first run makes the
// database, whose path as the session's server name marks it as ready, and sets all applications
// to not admitted. A run then admits as many as it needs and starts the transfer, with hooks
// answering the windows. Thirty times the applicants of one run are made, because runs use them
// up.
constexpr int kApplicants = BenchRows / 50;

// Every run admits the next applications of the faculty: neither students of the run before nor who has withdrawn.
static void Transfer(int count) {
  static const QTemporaryDir folder;
  const QString file = folder.filePath("transfer.db");
  if (MainSession().Server != file) {
    MakeDemoDatabase(file, { .Studies = BenchRows, .Applications = 30 * kApplicants });
    MainSession().Server = file;
    MainSession().AttachForTests(Connection::Open(file), "REFERENT");
    static const DemoSession referent;
    Change("update PRIHLASKA set UPRIJAT = 'N'");
  }
  const int admitted = Change(R"(
    update PRIHLASKA set UPRIJAT = 'A', UZAPIS = 'B'
     where UFAK = :FACULTY and UDRUH in ('B', 'N') and USIDENT is null and UPRIJAT = 'N' and UZASTAVENEPRIJRIZ = 'N'
       and rownum <= :COUNT)",
                              { { "FACULTY", CurrentFaculty }, { "COUNT", count } });
  // A run with fewer applicants would look faster than it is.
  if (admitted < count) throw Error("too few applications are left");
  // The former hooks are copied before they are replaced, and come back even if the transfer
  // throws.
  const auto restore = qScopeGuard([modal = AtModal, message = AtMessage] {
    AtModal = modal;
    AtMessage = message;
  });
  AtMessage = [](TForm& message, const QString&) { message.ModalResult = mrOk; };
  AtModal = [](TForm& dialog) {
    // Starts the work where the dialog has such a button; the result set afterwards closes the
    // dialog, which would otherwise wait for a user.
    if (auto* run = dynamic_cast<TButton*>(dialog.FindComponent("BPracuj"))) run->Click();
    dialog.ModalResult = mrCancel;
  };
  if (!TransferAdmittedApplicants(GetFacultyParams().uchSkR)) throw Error("nobody was transferred");
}

static const Bench transfer("transfer 2 000 admitted applicants", Within{ 20'000 }, [] { Transfer(kApplicants); });
static const Bench growth(
    "transfer ten times as many applicants", 12, [] { Transfer(kApplicants); }, [] { Transfer(kApplicants / 10); });
