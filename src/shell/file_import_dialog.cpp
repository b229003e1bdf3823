#include "shell/file_import_dialog.h"

#include "common/text/text_functions.h"
#include "platform/files/dbf_table.h"
#include "platform/ui/screen.h"
#include "shell/message_window.h"

FileImportDialog::FileImportDialog(const QString& name, const QString& caption, const ImportNames& names)
    : TVanteroForm(name, caption), chbPrerus(names.StopBox, this), BPrerus(names.Interrupt, this) {
  chbPrerus.SetText("Přerušit při jiné chybě");
  LTextU.SetAccelerator(false);
  BPrerus.SetEnabled(false);
  BPrerus.SetTabStop(false);  // with the focus it would end the import at an impatient Enter
  BPrerus.OnClick = [this](TComponent*) { StopReading(); };
  OnCloseQuery = [this] {
    if (running_) StopReading();
    return !running_;
  };
}

Item FileImportDialog::ImportButtons(Items left) {
  return Buttons(std::move(left), { bPracuj("&Načíst soubor..."), BPrerus("Přer&uš"), BZmiz("&Zmiz") });
}

void FileImportDialog::ShowMissing() {
  LError.SetText(MissingText());
  LError.SetInk(Missing > 0 ? clRed : clWindowText);
}

void FileImportDialog::ResetResults() {
  Written = Missing = Faulty = 0;
  problem_ = false;
  LTextU.SetText({});
  LPocet.SetText({});
  ShowMissing();
}

void FileImportDialog::StopReading(const QString& message) {
  BPrerus.SetEnabled(false);
  if (!message.isEmpty()) ShowMsg(message);
}

void FileImportDialog::Note(const QString& line) {
  problem_ = true;
  if (protocol_) protocol_->Add(line);
}

void FileImportDialog::NotFound(const QString& line, bool counted) {
  Note(line);
  Missing += counted;
  ShowMissing();
  if (chbPrerus.Checked()) StopReading("Pozor: načítání bylo předčasně ukončeno!");
}

void FileImportDialog::Untouched(const QString& line) {
  Note(line);
  if (chbPrerus.Checked()) StopReading();
}

void FileImportDialog::Different(const QString& line) {
  Note(line);
  if (StopsAtDifference && StopsAtDifference->Checked()) StopReading();
}

static std::vector<DataLine> ReadRecords(const ImportedFile& file) {
  std::vector<DataLine> records;
  if (!file.IsTable) {
    for (const QString& line : ReadDataLines(file.Path)) records.emplace_back(line);
    return records;
  }
  const DbfTable table = DbfTable::Load(file.Path);
  QStringList columns;
  for (const DbfField& field : table.Fields()) columns << field.Name;
  for (int record = 0; record < table.Count(); ++record) {
    QStringList fields;
    for (int field = 0; field < int(table.Fields().size()); ++field) fields << table.Text(record, field);
    records.emplace_back(fields, columns);
  }
  return records;
}

bool FileImportDialog::TakeAll(const ImportedFile& file, const std::vector<DataLine>& records, const TakeRecord& take) {
  size_t read = 0;
  QStringList taken;
  for (; read < records.size() && Reading(); ++read) {
    const DataLine& record = records[read];
    if (!file.IsTable && record.Text().trimmed().isEmpty()) continue;  // between two groups
    if (file.HasHead && read == 0 && !ContainsDigit(record.At(file.KeyField))) continue;
    try {
      if (record.Count() < 2 && !file.IsTable) throw Error("Chybný záznam v souboru: " + record.Text());
      take(record);
      taken << (file.NamesRepeatedKeys ? record.At(file.KeyField) : record.Text());
    } catch (const Error& error) {
      ++Faulty;
      Note("   ????   : " + record.Text());
      Note(QString(13, ' ') + QString(error.Text).remove(record.Text()).simplified());
      StopReading(error.Text);
    }
    ProcessMessages();
  }
  for (const QString& line : RepeatedLines(taken)) {
    const QString key = file.NamesRepeatedKeys ? line : DataLine(line).At(file.KeyField);
    if (!key.isEmpty()) Note(ImportProtocol::Key(key) + ": " + kRepeatedLine);
  }
  return read == records.size();
}

void FileImportDialog::RunWithProtocol(const QString& path, const QString& refusal, const std::function<void()>& work) {
  SetEnabled({ bPracuj, BZmiz }, false);
  running_ = true;
  std::vector<TControl*> turnedOff = Choices;
  std::erase_if(turnedOff, [](TControl* control) { return !control->Enabled(); });
  for (TControl* control : turnedOff) control->SetEnabled(false);
  const auto idle = qScopeGuard([&] {
    for (TControl* control : turnedOff) control->SetEnabled(true);
    running_ = false;
    protocol_.reset();
    BPrerus.SetEnabled(false);
    BZmiz.SetEnabled(true);
    BZmiz.SetFocus();
  });
  try {
    protocol_.emplace(path);
  } catch (const Error&) {
    return void(ShowMsg(refusal));
  }
  BPrerus.SetEnabled(true);
  ProcessMessages();
  if (Reading()) work();
  if (problem_) Finishing();
  protocol_->Finish(problem_);
}

bool FileImportDialog::ImportFile(const ImportedFile& file, const TakeRecord& take) {
  bool whole = false;
  RunWithProtocol(file.Protocol, "Soubor " + file.Protocol + " nelze otevřít, načítání bylo zrušeno", [&] {
    std::vector<DataLine> records;
    try {
      records = ReadRecords(file);
    } catch (const Error& error) {
      const QString refusal = (file.IsTable ? "Tabulku " : "Soubor ") + file.Path + " nelze otevřít";
      Note(refusal + ": " + error.Text.simplified());
      return StopReading(refusal + "\r\n" + error.Text);
    }
    if (records.empty()) Note("Soubor " + file.Path + " je prázdný.");
    whole = TakeAll(file, records, take);
    LPocet.SetText("Počet nahraných záznamů: " + QString::number(Written) + (whole ? "" : ", soubor se nenačetl celý"));
    bPracuj.SetEnabled(!whole);
  });
  return whole;
}
