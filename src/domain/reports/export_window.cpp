/*
 * Asks for a folder and a file name, lets the caller's writer collect the lines, and puts them
 * into a file, for statistics into a text file and a DBF table. PrepareExportFile turns down
 * requests without data or without a file to write, then shows the window. Run checks the input,
 * calls the writer and saves only after it has finished. While the writer works, its calls of Step
 * keep the window alive and carry an interruption back as an exception.
 */
#include "domain/reports/export_window.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>

#include "common/text/counted_words.h"
#include "common/text/text_file_output.h"
#include "platform/data/dataset.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"

namespace {

bool IsStatistics(ExportKind kind) {
  return kind == ExportKind::Statistics || kind == ExportKind::StatisticsOfLastYear;
}

// The comparison counts as 1 or 0: a request for 2026 gives 2025 for the statistics of last year.
int YearOf(const ExportRequest& request) { return request.Year - (request.Kind == ExportKind::StatisticsOfLastYear); }

struct Target {
  QString Caption = {}, FileName = {};  // without a name the caption says what the system does not write
};

// Gives both the title of the window and the suggested file name. Kinds without a name do not get
// a window, because PrepareExportFile shows their caption as a message.
Target TargetOf(const ExportRequest& request) {
  const QString& faculty = request.Faculty;
  switch (request.Kind) {
    case ExportKind::Addresses:
      return { "Příprava souboru pro tisk adres", "ADR" + faculty + ".TXT" };
    case ExportKind::Statistics:
    case ExportKind::StatisticsOfLastYear:
      // The name ends with the last digit of the year: faculty "ABCDE" and 2026 give UCHABCD6.TXT,
      // the statistics of last year UCHABCD5.TXT.
      return { "Příprava souboru pro UIV",
               "UCH" + faculty.left(4) + QString::number(YearOf(request)).right(1) + ".TXT" };
    case ExportKind::NotAdmitted:
      return { "Příprava souboru pro VESK", faculty.left(4) + "_NEP.TXT" };
    case ExportKind::BarcodeLabels:
      return { "Příprava souboru pro tisk čárových kódů", "BT_" + faculty + ".TXT" };
    case ExportKind::PostSheet:
      return { "Systém nevytváří soubor pro elektronický podací arch pošty." };
    case ExportKind::LifelongLearning:
      return { "Systém nevytváří soubor o celoživotním vzdělávání pro MŠMT." };
    case ExportKind::LibraryReaders:
      break;
  }
  return { "Systém nevytváří soubor čtenářů pro knihovní systém." };
}

// Builds an empty table afresh for each run. The writer fills it beside the text lines; only names
// and sizes are set here, the types stay at the default of DbfField.
DbfTable StatisticsTable() {
  static const std::pair<const char*, int> columns[] = {
    { "RDAT", 8 },     { "RID", 5 },      { "RODC", 10 },    { "STATB", 3 }, { "OBECB", 6 },   { "PSCB", 5 },
    { "STAT", 3 },     { "ODHL", 1 },     { "IZOS", 9 },     { "OBSS", 8 },  { "RMAT", 4 },    { "TYP_ST", 1 },
    { "FORMA_ST", 1 }, { "PROGRAM", 12 }, { "OBOR1", 8 },    { "OBOR2", 8 }, { "OBOR3", 8 },   { "OBOR4", 8 },
    { "OBOR5", 8 },    { "APRO1", 2 },    { "APRO2", 2 },    { "APRO3", 2 }, { "DAT_REG", 8 }, { "VYPR", 2 },
    { "DAT_VYPR", 8 }, { "ZAPS", 1 },     { "DAT_ZAPS", 8 },
  };
  std::vector<DbfField> fields;
  for (const auto& [name, size] : columns) fields.push_back({ .Name = name, .Size = size });
  return DbfTable(fields);
}

// Written tells PrepareExportFile the outcome after the window is gone. running_ and interrupted_
// connect the buttons with the Step callback during a run.
struct TFTinlib : TVanteroForm {
  UI(TEdit, EAdresar, ESoubor)
  UI(TSpeedButton, BAdresar)
  UI(TLabel, LPocitadlo)
  UI(TButton, BPracuj, BPrerusit, BZmiz)

  bool Written = false;

  explicit TFTinlib(const ExportRequest& request);

 private:
  QStringList Files() const;  // the text file, and the table beside it
  void Run();
  void Save(const ExportRun& run) const;
  void ShowRunning(bool running);

  const ExportRequest request_;
  bool running_ = false, interrupted_ = false;
};

TFTinlib::TFTinlib(const ExportRequest& request)
    : TVanteroForm("FTinlib", TargetOf(request).Caption), request_(request) {
  Body({ Lines({ { Label("&Adresář:"), EAdresar, BAdresar }, { Label("&Soubor:"), ESoubor } }), LPocitadlo,
         Buttons({}, { BPracuj, BPrerusit("Př&erušit"), BZmiz("&Zmiz") }) },
       520, 0);
  AsksAtEscape = false;
  EAdresar.SetText(WorkDir);
  ESoubor.SetText(TargetOf(request).FileName);
  BAdresar.SetSymbol(Symbol::Open);
  BAdresar.SetHint("Výběr adresáře");
  BAdresar.OnClick = [this](TComponent*) {
    FolderDialog dialog;
    dialog.Folder = EAdresar.Text();
    if (dialog.Execute()) EAdresar.SetText(dialog.Folder);
  };
  BPracuj.OnClick = [this](TComponent*) { Run(); };
  BPrerusit.OnClick = [this](TComponent*) { interrupted_ = true; };
  // Closing during a run only asks for an interruption and keeps the window, because Run is still
  // using it. When nothing runs, the flag becomes false and the window may close.
  OnCloseQuery = [this] { return !(interrupted_ = running_); };
  // Without a source the number of records is not known, so the button speaks of a file.
  BPracuj.SetCaption(
      "Z&apsat " + (request.Source ? Counted(request.Source->Count(), { "záznam", "záznamy", "záznamů" }) : "soubor"));
  ShowRunning(false);
}

// During a run just the interrupt button works. Step lets clicks through, so an enabled BPracuj
// could start a second run inside the first, and changed names would reach Save.
void TFTinlib::ShowRunning(bool running) {
  running_ = running;
  SetEnabled({ EAdresar, BAdresar, ESoubor, BPracuj, BZmiz }, !running);
  BPrerusit.SetEnabled(running);
}

// For statistics the typed ending is replaced: "x.dat" gives x.TXT and x.DBF. Other kinds keep the
// name as typed.
QStringList TFTinlib::Files() const {
  const QDir folder(EAdresar.Text().trimmed());
  const QString name = ESoubor.Text().trimmed();
  if (!IsStatistics(request_.Kind)) return { folder.filePath(name) };
  const QString base = folder.filePath(QFileInfo(name).completeBaseName());
  return { base + ".TXT", base + ".DBF" };
}

void TFTinlib::Save(const ExportRun& run) const {
  const QStringList files = Files();
  // Everything is first written to drafts beside the targets, so an error while writing leaves the
  // old files untouched.
  const auto draft = [](const QString& file) { return file + ".part"; };
  // Runs on success and on exceptions alike; drafts that were already renamed are no longer there
  // to remove.
  const auto tidy = qScopeGuard([&] {
    for (const QString& file : files) QFile::remove(draft(file));
  });
  WriteTextFile(draft(files[0]), run.Lines);
  // Files gives a second name only for statistics, the same kinds for which Run creates the table.
  if (run.Table) run.Table->Save(draft(files[1]));
  for (const QString& file : files) {
    // QFile::rename does not overwrite, so the old file has to go first.
    QFile::remove(file);
    if (!QFile::rename(draft(file), file)) throw Error("Soubor " + file + " nelze zapsat.");
  }
}

// Wrong input is reported with the focus on its field, and nothing is written yet.
void TFTinlib::Run() {
  if (!QFileInfo(EAdresar.Text().trimmed()).isDir())
    return void(ShowMsgAndFocus(EAdresar, "Zadaný adresář neexistuje."));
  if (ESoubor.Text().trimmed().isEmpty()) return void(ShowMsgAndFocus(ESoubor, "Zadejte název souboru."));
  // Asks separately about each existing file; one refusal ends the whole attempt.
  for (const QString& file : Files()) {
    if (QFile::exists(file) && !AskYesNo("Soubor " + file + " už existuje. Přepsat", true)) return;
  }
  int records = 0;
  ExportRun run{ .Source = request_.Source, .Faculty = request_.Faculty, .Year = YearOf(request_) };
  if (IsStatistics(request_.Kind)) run.Table = StatisticsTable();
  // The writer calls this as it goes on. ProcessMessages lets a click set interrupted_, and Abort
  // then leaves the writer before Save is reached. The lambda refers to `records`, which lives
  // until Run ends.
  run.Step = [&] {
    LPocitadlo.SetText(QString::number(++records));
    ProcessMessages();
    if (interrupted_) throw Abort();
  };
  // Clears a request left from an earlier run, which would stop this one at its first step.
  interrupted_ = false;
  ShowRunning(true);
  QString end;
  try {
    request_.Write(run);
    Save(run);
    // Reached only when both writing and saving went through.
    Written = true;
    end = "Hotovo: " + Files().join(", ");
  } catch (const Abort&) {
    end = "Přerušeno, soubor nebyl vytvořen.";
  } catch (const Error& error) {
    end = "Soubor nebyl vytvořen.\r\n" + error.Text;
  }
  // The controls come back before the message, so after a failure the user can correct the name
  // and try again.
  ShowRunning(false);
  ShowMsg(end);
  // Only a written file ends the window.
  if (Written) ModalResult = mrOk;
}

}  // namespace

bool PrepareExportFile(const ExportRequest& request) {
  // A request without a source is accepted, as its writer brings its own data; a given source must
  // be open and have rows.
  if (request.Source && (!request.Source->Active() || request.Source->Empty()))
    return !ShowMsg("Není z čeho sestavit požadovaný soubor");
  if (const Target target = TargetOf(request); target.FileName.isEmpty()) return !ShowMsg(target.Caption);
  TFTinlib window(request);
  window.ShowModal();
  return window.Written;
}

static const Picture picture("FTinlib", [](const QString&) {
  // The writer does nothing and there is no source, so the window can be shown without any data.
  return new TFTinlib({ .Kind = ExportKind::Statistics, .Year = 2026, .Write = [](ExportRun&) {} });
});
