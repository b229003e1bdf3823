// The base of the windows that take the records of a file behind one button. It owns the buttons, the boxes that say
// when to stop, the results, and the protocol of what was not taken as it stands. It cannot be closed while it runs.
//
//   ImportFile({ .Path = file, .Protocol = DocumentsDir + "PROTOKOL.TXT" }, [this](const DataLine& line) {
//     QueryRows study = Rows(…);
//     if (study.Empty()) return NotFound(ImportProtocol::Key(line.At(0)) + ": nenalezen student");
//     Change(…);
//     ++Written;
//   });
//
// What a record throws ends the run, and stands in the protocol with the record; what was written before it stays.
#pragma once
#include "common/text/data_lines.h"
#include "shell/base_window.h"

struct ImportedFile {
  QString Path = {}, Protocol = {};
  bool IsTable = false;  // dBASE; else lines with ";" between their fields
  bool HasHead = false;  // the first line is passed over when its key has no digit
  int KeyField = 0;
  bool NamesRepeatedKeys = false;  // else only repeated lines: Different tells of another value
};

struct ImportNames {  // of the components, for a window that has others
  QString StopBox = "chbPrerus", Interrupt = "BPrerus";
};

struct FileImportDialog : TVanteroForm {
  TCheckBox chbPrerus;
  UI(TLabel, LTextU, LError, LPocet)
  UI(TButton, bPracuj)
  TButton BPrerus;
  UI(TButton, BZmiz)
  QString NotFoundCaption = "Počet nenalezených přihlášek: ";
  int Written = 0, Missing = 0, Faulty = 0;  // records of the run; a faulty one has ended it

  FileImportDialog(const QString& name, const QString& caption, const ImportNames& names = {});

  // For what takes the records. The protocol is shown at the end when one of these said something.
  bool Reading() const { return BPrerus.Enabled(); }  // false = the run ends after this record
  void StopReading(const QString& message = {});
  void Note(const QString& line);
  void NotFound(const QString& line, bool counted = true);  // the first box stops the run, with a message
  void Untouched(const QString& line);                      // the first box stops the run
  // The record holds another value than the database. The window's second box stops the run; else it is written all the
  // same.
  void Different(const QString& line);

 protected:
  TCheckBox* StopsAtDifference = nullptr;
  std::vector<TControl*> Choices = {};  // off during a run

  using TakeRecord = std::function<void(const DataLine& record)>;

  Item ImportButtons(Items left = {});
  void ResetResults();  // before a file is chosen
  bool Running() const { return running_; }
  bool FoundProblem() const { return problem_; }
  // True when the file was read to its end; its button then stays off.
  bool ImportFile(const ImportedFile& file, const TakeRecord& take);
  // The same for work that reads no file.
  void RunWithProtocol(const QString& protocol, const QString& refusal, const std::function<void()>& work);
  virtual void Finishing() {}  // may add to a protocol that will be shown
  virtual QString MissingText() const { return NotFoundCaption + QString::number(Missing); }
  void ShowMissing();

 private:
  bool TakeAll(const ImportedFile& file, const std::vector<DataLine>& records, const TakeRecord& take);

  std::optional<ImportProtocol> protocol_;
  bool running_ = false, problem_ = false;
};
