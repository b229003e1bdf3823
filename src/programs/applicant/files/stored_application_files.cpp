// "Pomocný soubor pro PŘ": the one file of an application that an outside service keeps, and the loading of auxiliary
// files from a folder as attachments.
#include <QDir>

#include "common/forms/zoom_and_forms.h"
#include "common/private_folder.h"
#include "common/sql/statements.h"
#include "domain/applicants/applicant_records.h"
#include "domain/documents/attachments/attachments.h"
#include "domain/services/thesis_files.h"
#include "platform/desktop/open_file.h"
#include "platform/files/file_bytes.h"
#include "platform/ui/dialogs.h"
#include "programs/applicant/tests/point_import_rules.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/applicant/window/application_tabs.h"
#include "programs/applicant/window/list_commands.h"
#include "shell/message_window.h"
#include "shell/progress_window.h"
#include "shell/role_reach.h"
#include "shell/session_state.h"

static const QString kFilter = "Word|*.doc|PDF|*.pdf|Všechny soubory|*.*";
// Counts the pairs of kFilter from one, so 3 is the last, "*.*". It has to follow when a pair is
// added or moved.
static constexpr int kAllFiles = 3;

static QString StoredId(TFUchazec& f) { return f.QUcha1["UFILEWEBID"].Text(); }

// The stored name may come from anywhere, and must not lead out of the folder that it is put into.
static QString StoredName(TFUchazec& f) {
  // Backslashes become slashes first, so that both kinds of path are cut alike: "..\a/b.pdf" gives
  // "b.pdf".
  const QString name = f.QUcha1["UFILENAME"].Text().replace('\\', '/').section('/', -1);
  // True for an empty name, "." and "..", which consist of nothing but dots. None of them can name
  // a file, so a fixed name is used.
  return name.count('.') == name.size() ? "soubor" : name;
}

// Called by the two commands that change the stored file. Opening and downloading work on a locked
// application too.
static void RequireOpenApplication() {
  if (!ApplicationIsOpen()) throw Error("Přihláška je uzamčena pro úpravy.");
}

// Writes straight to the table, past the row that the window holds, so the callers run under
// Refreshing. An empty id takes the link away.
static void Remember(TFUchazec& f, const QVariant& id, const QString& name, const QString& caption) {
  Change("update PRIHLASKA set UFILEWEBID = :FILEID, UFILENAME = :NAME, UDT = sysdate, UKDO = :KDO where UIDENT = :ID",
         { { "FILEID", id }, { "NAME", name }, { "KDO", CurrentLogin }, { "ID", f.CurrentKey().toInt() } }, caption);
}

static void Upload(TFUchazec& f) {
  // Asked before the dialog, so that nobody chooses a file for an application that is locked.
  RequireOpenApplication();
  TOpenDialog dialog;
  dialog.Filter = kFilter;
  dialog.FilterIndex = kAllFiles;
  if (!dialog.Execute()) return;
  // The stored id decides twice: whether the user must agree to a replacement, and whether the
  // service creates a file or updates the one it has.
  const QString stored = StoredId(f);
  if (!stored.isEmpty() && !AskYesNo("Opravdu chcete nahradit stávající soubor vybraným", true)) return;
  const ThesisFile file{ .Path = dialog.FileName,
                         .WorkId = f.QUcha1["USTCISLO"].Text(),
                         .WorkType = "PZ",
                         .DocumentType = "VT",
                         .DocumentName = "podkladový soubor k PŘ",
                         .AuthorName = CurrentLogin,
                         .AuthorNumber = CurrentUserId };
  const MainWindowLock lock;
  const int id = stored.isEmpty() ? CreateThesisFile(file) : UpdateThesisFile(stored, file);
  // With -1 there is no id to keep, and the row stays with the link that it had.
  if (id != -1) Remember(f, id, QFileInfo(file.Path).fileName(), "Nepodařilo se uložit ID a název ukládaného souboru.");
}

static void Retrieve(TFUchazec& f, const QString& path) {
  if (!RetrieveThesisFile(StoredId(f), path)) throw Error("Soubor se nepodařilo načíst a uložit.");
}

static void Open(TFUchazec& f) {
  if (StoredId(f).isEmpty()) return Beep();
  // The file is opened from a private copy. StoredName has cut the name down to its last part
  // before it is joined to the folder.
  const QString path = PrivateFileName(StoredName(f));
  Retrieve(f, path);
  OpenDocument(path);
}

static void Download(TFUchazec& f) {
  if (StoredId(f).isEmpty()) return Beep();
  // A cancelled dialog gives no path, and nothing is fetched.
  if (const auto path = ChooseSaveFile({ .Filter = kFilter, .FileName = StoredName(f), .FilterIndex = kAllFiles }))
    Retrieve(f, *path);
}

static void Delete(TFUchazec& f) {
  if (StoredId(f).isEmpty()) return Beep();
  RequireOpenApplication();
  if (!AskYesNo("Opravdu chcete smazat odkaz na uložený soubor", true)) return;
  const MainWindowLock lock;
  // The link is cleared only after the service has deleted the file. A failure there throws first,
  // so the application still points to a file that may exist.
  if (!DeleteThesisFile(StoredId(f))) throw Error("Soubor se nepodařilo vymazat.");
  Remember(f, {}, {}, "Nepodařilo se vymazat ID a název souboru z DB.");
}

// ---- from a folder

// The folder is loaded again when more files have come.
static bool IsAttached(int application, const QFileInfo& file) {
  // A file counts as attached when an uncancelled attachment has both its name and its bytes. The
  // same name with other contents is loaded again, and so is a file whose attachment was
  // cancelled.
  for (Dataset& attachment : Rows(R"(
         select UPPSOUBOR from UPPRILOHA
          where UPUIDENT = :ID and UPPAPLIKACE = 'POMPR' and UPPNAZEVS = :NAME and UPSTORNO is null)",
                                  { { "ID", application }, { "NAME", file.completeBaseName() } })) {
    if (attachment["UPPSOUBOR"].AsBytes() == LoadFile(file.filePath())) return true;
  }
  return false;
}

// The file is named after the number of its application. Those that no application can take are added to `left`.
static bool AttachByNumber(const QFileInfo& file, QStringList& left) {
  // The part before the first dot is the number, whereas IsAttached compares the name up to the
  // last dot. So "123.pdf" and "123.b.pdf" both go to application 123 as two attachments.
  const QString number = file.baseName();
  bool isNumber = false;
  const qint64 value = number.toLongLong(&isNumber);
  if (!isNumber) throw Error("Neznámé USTCISLO: " + number);
  // Faculties number their applications each by itself, and may begin anew every year.
  const QString numbered = "ltrim(USTCISLO, '0') = :CISLO and (UFAK = :FAKULTA or :VSECHNY = 1)";
  // Zeros in front are ignored on both sides, so "00123" finds "0123". The condition is repeated
  // in the inner select because the latest year must be that of the same number within the same
  // reach; a later year of another faculty would otherwise hide the application.
  QueryRows application = Rows("select UIDENT, UFAK, USKR, UDRUH, UBEH, USIDENT, USPIS from PRIHLASKA where " +
                                   numbered + " and USKR = (select max(USKR) from PRIHLASKA where " + numbered + ")",
                               { { "CISLO", QString::number(value) },
                                 { "FAKULTA", CurrentFaculty },
                                 { "VSECHNY", IsMultiFaculty && IsFacultyView ? 0 : 1 } },
                               "Nepodařilo se otevřít kontrolní dotaz na USTCISLO");
  // Two applications in the latest year leave no way to choose, so this is an error of the one
  // file and not a guess.
  if (application.Count() > 1) throw Error("Číslo " + number + " má více přihlášek, soubor nebyl načten.");
  // Emptiness is tested first, since the other conditions read the row. A text from WhyOver means
  // that the admission procedure is over for this application.
  if (application.Empty() || !IsInReachOfRole(application["UIDENT"].Value()) ||
      IsApplicantFileElsewhere(application["USPIS"].Text()) || !WhyOver(application, {}).isEmpty()) {
    left << file.fileName();
    return false;
  }
  // A file loaded earlier is neither counted as loaded nor named among those left.
  if (IsAttached(application["UIDENT"].AsInt(), file)) return false;
  return InsertAttachment({ .OwnerKind = kAttachmentOfApplication,
                            .Owner = application["UIDENT"].AsInt(),
                            .Year = application["USKR"].Text(),
                            .Type = "POMPR",
                            .FileName = file.filePath(),
                            .AskType = false })
      .Done;
}

static void LoadFolder() {
  const std::optional<QString> folder = ChooseFolder("Vyberte adresář");
  if (!folder) return;
  // Files of the folder itself, in order of name; subfolders are not entered.
  const QFileInfoList files = QDir(*folder).entryInfoList(QDir::Files, QDir::Name);
  int loaded = 0;
  QStringList left;
  for (const QFileInfo& file : files) {
    // Each file has its own try, so a wrong name or an ambiguous number is reported and the next
    // file still gets its turn.
    try {
      loaded += AttachByNumber(file, left);
    } catch (const Error& error) {
      ShowMsg(error.Text);
    }
  }
  const QString without =
      left.isEmpty() ? QString() : "\r\nPřihláška nenalezena, uzamčena nebo z dřívějšího řízení: " + left.join(", ");
  // The two numbers may differ by more than the files named: those attached earlier and those
  // reported as errors are in the total as well.
  ShowMsg(QString("Celkový počet souborů: %1\r\nNačteno: %2").arg(files.size()).arg(loaded) + without);
  RefreshApplicantSelection();
}

static const ApplicantCommands commands([](TFUchazec& f) {
  // Commands that change the row refresh the window afterwards; the two that only read the file
  // just need an application.
  f.bNahrat.OnClick = Refreshing(Upload, {});
  f.bOtevrit.OnClick = WithApplication(Open, {});
  f.bStahnout.OnClick = WithApplication(Download, {});
  f.bSmazat.OnClick = Refreshing(Delete, {});
  f.MNacteniSouboruPR.OnClick = [](TComponent*) { LoadFolder(); };
});
