// "Záloha dat": makes the backup file of applicants, or checks one.
#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/text_file_output.h"
#include "common/text/text_functions.h"
#include "platform/files/code_page.h"
#include "platform/files/file_bytes.h"
#include "programs/applicant/statistics/applicant_backup.h"
#include "programs/applicant/window/applicant_window.h"
#include "shell/agenda_tables.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

namespace {
// One window for both jobs: BPracujClick asks for a file, Work makes the backup or the protocol,
// and the result is opened. The run blocks the handler of the button, so Step calls
// ProcessMessages to let clicks on BAbort through, and throws Abort once interrupted_ is set.
struct TFZaloha : TVanteroForm {
  UI(TRadioGroup, RGCo)
  UI(TLabel, LFakulty, LPocet, LZmeneno)
  UI(TListBox, RGFakulty)
  UI(TButton, BPracuj, BAbort, BZmiz)

  TFZaloha();

 private:
  bool Creates() const { return RGCo.ItemIndex() == 0; }
  QString ChosenFaculty() const;
  QString AskFile() const;
  QString Work(const QString& file);  // the file to be shown
  void ShowRunning(bool running);
  void BPracujClick(TComponent*);

  const QString table_ = TableNames[CurrentAgendaTable];
  bool running_ = false, interrupted_ = false;
};
}  // namespace

TFZaloha::TFZaloha() : TVanteroForm("FZaloha", "Záloha dat") {
  Body({ RGCo("Co provést"), LFakulty("Fakulty"), Fill(RGFakulty),
         Lines({ { Label("Počet zpracovaných záznamů:"), LPocet("0") }, { Label("Počet změněných záznamů:"), LZmeneno("0") } }),
         Buttons({}, { BPracuj, BAbort("Přer&uš"), BZmiz("&Zmiz") }) },
       460);
  AsksAtEscape = false;
  RGCo.SetItems({ "Vytvořit zálohu", "Zkontrolovat zálohu" });
  RGCo.SetItemIndex(0);
  QStringList faculties{ "            Všechny" };
  // The code is padded to seven places because ChosenFaculty cuts it out of the line again with
  // left(7).
  for (Dataset& row : Rows("select KOD, NAZEV from FAK order by KOD"))
    faculties << PadRight(row["KOD"].Text(), 7) + row["NAZEV"].Text();
  RGFakulty.SetItems(faculties);
  RGFakulty.SetItemIndex(0);
  SetVisible({ LFakulty, RGFakulty }, AtInstallation(Settings().BackupFacultyChoiceInstallation));
  // Closing during a run is refused, but asks the run to stop. When nothing runs, interrupted_
  // becomes false and the window may close.
  OnCloseQuery = [this] { return !(interrupted_ = running_); };
  BAbort.OnClick = [this](TComponent*) { interrupted_ = true; };
  RGCo.OnClick = [this](TComponent*) { BPracuj.SetCaption(Creates() ? "&Vytvořit zálohu..." : "Z&kontrolovat..."); };
  // Gives BPracuj its caption for the item chosen in advance.
  RGCo.Click();
  ON(BPracuj, Click);
  ShowRunning(false);
}

void TFZaloha::ShowRunning(bool running) {
  running_ = running;
  SetEnabled({ RGCo, RGFakulty, BPracuj, BZmiz }, !running);
  BAbort.SetEnabled(running);
}

QString TFZaloha::ChosenFaculty() const {
  if (WorksForOneFaculty()) return CurrentFaculty;
  // An empty result means all faculties: that is the case for the first item, and also where the
  // list is hidden.
  return RGFakulty.Visible() && RGFakulty.ItemIndex() > 0 ? RGFakulty.SelectedItem().left(7).trimmed() : QString();
}

QString TFZaloha::AskFile() const {
  if (Creates())
    return ChooseSaveFile({ .DefaultExt = "TXT",
                            .Filter = "Textový (*.txt)|*.TXT",
                            .Title = "Výběr souboru pro zálohu",
                            .FileName = table_ + ".TXT" })
        .value_or(QString());
  TOpenDialog dialog;
  dialog.Title = "Výběr souboru se zálohou";
  dialog.Filter = "Textový soubor|*.TXT";
  dialog.InitialDir = WorkDir;
  dialog.FileName = table_ + ".TXT";
  return dialog.Execute() ? dialog.FileName : QString();
}

QString TFZaloha::Work(const QString& file) {
  const BackupRows rows{ .Table = table_, .Faculty = ChosenFaculty(), .Step = [this](int done) {
                          // The count is shown for the first nine records and then for each
                          // fiftieth. Messages are processed only then, so a click on BAbort after
                          // record 51 takes effect at record 100.
                          if (done % 50 == 0 || done < 10) {
                            LPocet.SetText(QString::number(done));
                            ProcessMessages();
                          }
                          if (interrupted_) throw Abort();
                        } };
  if (Creates()) {
    // The whole backup is built in memory before SaveFile, so an interrupted run leaves the chosen
    // file as it was.
    const QByteArray backup = BackupOfApplicants(rows);
    // Step last showed a multiple of 50, so 523 records would stay at 500. The final number comes
    // from the line ends, since the last value of a line also has its "|".
    LPocet.SetText(QString::number(backup.count("|\r\n")));
    SaveFile(file, backup);
    return file;
  }
  // The table "NUCHA" gives "NUCH_PRO.TXT" in WorkDir.
  const QString protocol = WorkDir + table_.left(4) + "_PRO.TXT";
  const BackupCheck check = CompareWithBackup(LoadFile(file), rows);
  LZmeneno.SetText(QString::number(check.Changed));
  SaveFile(protocol, ToCodePage(check.Protocol.join("\r\n") + "\r\n", 1250));
  return protocol;
}

void TFZaloha::BPracujClick(TComponent*) {
  const QString file = AskFile();
  if (file.isEmpty()) return;
  for (TLabel* count : { &LPocet, &LZmeneno }) count->SetText("0");
  // A flag left over from a stopped run would end the new one at its first record.
  interrupted_ = false;
  ShowRunning(true);
  QString made, failure;
  try {
    made = Work(file);
  } catch (const Abort&) {
    failure = "Přerušeno, soubor nebyl vytvořen.";
  } catch (const Error& error) {
    failure = "Soubor nebyl vytvořen.\r\n" + error.Text;
  }
  // Reached after success, Abort and Error alike. It must come before SetFocus, as BZmiz is
  // disabled during the run.
  ShowRunning(false);
  BZmiz.SetFocus();
  failure.isEmpty() ? OpenWithShell(made) : void(ShowMsg(failure));
}

static const ApplicantCommands commands([](TFUchazec& f) {
  f.MZaloha.OnClick = [](TComponent*) { TFZaloha().ShowModal(); };
});

static const ApplicantPicture picture("FZaloha", [](TFUchazec&) { return new TFZaloha; });
