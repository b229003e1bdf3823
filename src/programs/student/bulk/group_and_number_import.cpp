// "Načtení dat ze souboru": reads lines "ID studia;hodnota" and writes each value into the study or its person: the
// study group, the next one, the number of the card's chip, or the personal number. What is not taken goes into a
// protocol.
#include <QDir>
#include <QRegularExpression>
#include <QScopedValueRollback>

#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/text_file_output.h"
#include "common/text/text_functions.h"
#include "platform/files/code_page.h"
#include "platform/files/file_bytes.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/pictures.h"
#include "platform/ui/screen.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

namespace {

struct Imported {
  QString Item, Caption, Label, Column, FileName, Protocol;
  bool OfPerson = false;
};

std::vector<Imported> OfferedImports() {
  std::vector<Imported> offered{ { "Kruh", "kruhů", "kruh", "SKRUH", "Kruh", "KRUHY" },
                                 { "Nový kruh", "NOVÝCH kruhů", "nový kruh", "SNKRUH", "Kruh", "KRUHY" } };
  if (PersonTablePrefix.isEmpty())
    offered.push_back({ "Číslo čipu", "čísel čipů", "číslo čipu", "OCIPCISLO", "Prukaz", "PRUKAZ", true });
  if (AtInstallation(Settings().PersonalNumberImportInstallation))
    offered.push_back({ "Osobní číslo", "osobních čísel", "osobní číslo", "OOSCISLO", "OsCislo", "OSCISLO", true });
  return offered;
}

struct TFKruhImpo : TVanteroForm {
  UI(TRadioGroup, rgCo)
  UI(TCheckBox, chbPrerusit)
  UI(TLabel, LTextU, LError, LPocet)
  UI(TButton, BPracuj, BAbort, BZmiz)
  bool Wrote = false;

  TFKruhImpo();

 private:
  const Imported& Chosen() const { return offered_[size_t(rgCo.ItemIndex())]; }
  void BPracujClick(TComponent*);
  bool Import(const QStringList& lines);  // true: all were read
  void ImportLine(const QString& id, const QString& value);
  void ImportGroup(Dataset& study, const QString& value);
  void ImportNumber(Dataset& study, const QString& value);
  void Write(const QString& sql, const QVariantMap& values);
  void CountProblem(int& counter, const QString& line);
  void Stop(const QString& message);

  const std::vector<Imported> offered_ = OfferedImports();
  struct {
    int Written = 0, Missing = 0, Taken = 0;
    QStringList Protocol;
  } run_;
  bool running_ = false;
};

TFKruhImpo::TFKruhImpo() : TVanteroForm("FKruhImpo", "Načtení dat ze souboru") {
  Body({ rgCo("Načíst"), Label("Každý řádek souboru obsahuje ID studia, středník a hodnotu."), chbPrerusit("Přerušit při chybě"),
         LTextU, LError, LPocet, Spring, Buttons({}, { BPracuj("&Pracuj"), BAbort("Přer&uš"), BZmiz("&Zmiz") }) },
       400);
  AsksAtEscape = false;
  LTextU.SetAccelerator(false);
  LError.SetInk(clRed);
  QStringList items;
  for (const Imported& each : offered_) items << each.Item;
  rgCo.SetItems(items);
  rgCo.OnClick = [this](TComponent*) { SetCaption("Načtení " + Chosen().Caption + " ze souboru"); };
  rgCo.SetItemIndex(0);
  BAbort.SetEnabled(false);
  BAbort.OnClick = [this](TComponent*) { BAbort.SetEnabled(false); };
  OnCloseQuery = [this] {
    BAbort.SetEnabled(false);
    return !running_;
  };
  ON(BPracuj, Click);
}

void TFKruhImpo::Stop(const QString& message) {
  BAbort.SetEnabled(false);
  if (!message.isEmpty()) ShowMsg(message);
}

void TFKruhImpo::CountProblem(int& counter, const QString& line) {
  ++counter;
  run_.Protocol << line;
  const QString what = run_.Taken == 0     ? "nenalezených studií"
                       : run_.Missing == 0 ? "duplicitních čísel"
                                           : "nenalezených studií / duplicitních čísel";
  LError.SetText(QString("Počet %1: %2").arg(what).arg(run_.Missing + run_.Taken));
  if (chbPrerusit.Checked()) Stop("Pozor: načítání bylo předčasně ukončeno!");
}

void TFKruhImpo::Write(const QString& sql, const QVariantMap& values) {
  const QString failed = Chosen().OfPerson ? ": nepodařilo se zapsat " : ": nepodařil se zapsat ";
  Change(sql, values, LTextU.Text() + failed + Chosen().Label + ": ");
  ++run_.Written;
  Wrote = true;
}

void TFKruhImpo::ImportGroup(Dataset& study, const QString& value) {
  bool isNumber = false;
  const int group = value.toInt(&isNumber);
  if (isNumber) {
    return Write("update STUDIUM set " + Chosen().Column + " = :VALUE where SIDENT = :STUDY",
                 { { "VALUE", QString::number(group) }, { "STUDY", study["SIDENT"].Value() } });
  }
  run_.Protocol << FitToWidth(study["SIDENT"].Text(), 10, true) + ": špatný formát kruhu (" + value +
                       ") pro toto ID studia ";
  if (chbPrerusit.Checked()) Stop({});
}

void TFKruhImpo::ImportNumber(Dataset& study, const QString& value) {
  const QVariantMap values{ { "VALUE", value }, { "PERSON", study["SOIDENT"].Value() } };
  QueryRows holder = Rows("select OIDENT, OPRIJMENI || ' ' || OJMENO NAME from OSOBA where " + Chosen().Column +
                              " = :VALUE and OIDENT <> :PERSON",
                          values);
  if (holder.Empty())
    return Write("update " + PersonTablePrefix + "OSOBA set " + Chosen().Column + " = :VALUE where OIDENT = :PERSON",
                 values);
  CountProblem(run_.Taken, "   " + Chosen().Item + " " + Quoted(value) + " (" + LTextU.Text() +
                               ") je již přiřazeno osobě OIDENT: " + holder["OIDENT"].Text() + " (" +
                               holder["NAME"].Text() + ")");
}

void TFKruhImpo::ImportLine(const QString& id, const QString& value) {
  const bool oneFaculty = IsMultiFaculty && CurrentFaculty != InstallationCode;
  bool isNumber = false;
  const int key = id.toInt(&isNumber);
  QueryRows study = Rows(
      "select SIDENT, SOIDENT, SPRIJMENI, SJMENO from STUD where SIDENT = :STUDY and (:FAK is null or SFAK = :FAK)",
      { { "STUDY", isNumber ? key : -1 }, { "FAK", oneFaculty ? CurrentFaculty : QString() } });
  if (study.Empty()) {
    return CountProblem(run_.Missing, (id.isEmpty() ? QString("SIDENT chybí!") : FitToWidth(id, 10, true)) +
                                          ": nenalezen student s tímto ID studia ");
  }
  LTextU.SetText(study["SPRIJMENI"].Text() + " " + study["SJMENO"].Text());
  Chosen().OfPerson ? ImportNumber(study, value) : ImportGroup(study, value);
}

bool TFKruhImpo::Import(const QStringList& lines) {
  static const QRegularExpression digit("[0-9]");
  qsizetype read = 0;
  for (; read < lines.size() && BAbort.Enabled(); ++read) {
    const QString& line = lines[read];
    const QString id = line.section(';', 0, 0).trimmed();
    try {
      if (!line.contains(';')) {
        run_.Protocol << "   ????   : " + line;
        Stop("Chybný záznam v souboru: " + line);
      } else if (read > 0 || id.contains(digit)) {  // else it names the columns
        ImportLine(id, line.section(';', 1).trimmed());
      }
    } catch (const Error& error) {
      run_.Protocol << "   Chyba při zápisu do databáze: " + error.Text;
      Stop(error.Text);
    }
    ProcessMessages();
  }
  LPocet.SetText(QString("Počet nahraných záznamů: %1").arg(run_.Written));
  return read == lines.size();
}

QStringList ReadLines(const QString& file) {
  const QByteArray bytes = LoadFile(file);
  const QString text = bytes.startsWith("\xEF\xBB\xBF") ? QString::fromUtf8(bytes.mid(3)) : FromCodePage(bytes, 1250);
  QStringList lines = QString(text).remove('\r').split('\n');
  while (!lines.isEmpty() && lines.last().trimmed().isEmpty()) lines.removeLast();
  return lines;
}

void TFKruhImpo::BPracujClick(TComponent*) {
  for (TLabel* result : { &LTextU, &LError, &LPocet }) result->SetText({});
  TOpenDialog file;
  file.Title = "Otevření souboru pro načtení dat";
  file.Filter = "CSV soubor|*.CSV|Libovolný soubor|*.*|Textový soubor|*.TXT|CSV, TXT soubor|*.CSV;*.TXT";
  file.DefaultExt = "CSV";
  file.FileName = Chosen().FileName;
  file.InitialDir = DocumentsDir;
  if (!file.Execute()) return;

  const QString protocol = QDir(DocumentsDir).filePath("PROTOKOL_" + Chosen().Protocol + ".TXT");
  QString refusal = "Soubor " + protocol + " nelze otevřít, načítání bylo zrušeno";
  QStringList lines;
  try {
    WriteTextFile(protocol, {});
    refusal = "Soubor " + file.FileName + " nelze otevřít";
    lines = ReadLines(file.FileName);
  } catch (const Error&) {
    return Stop(refusal);
  }
  run_ = {};
  const QScopedValueRollback running(running_, true);
  BAbort.SetEnabled(true);
  BAbort.SetFocus();
  SetEnabled({ BPracuj, BZmiz, rgCo }, false);
  const bool whole = Import(lines);
  SetEnabled({ BZmiz, rgCo }, true);
  BPracuj.SetEnabled(!whole);
  BZmiz.SetFocus();
  BAbort.SetEnabled(false);
  if (run_.Protocol.isEmpty()) return;
  WriteTextFile(protocol, run_.Protocol);
  OpenWithShell(protocol);
}

}  // namespace

static const StudentCommands commands([](TFStudent& f) {
  f.MImportDatStud.OnClick = [](TComponent*) {
    TFKruhImpo dialog;
    dialog.ShowModal();
    if (dialog.Wrote) RefreshIfListed({ "SKRUH", "SNKRUH" });
  };
});

static const Picture picture("FKruhImpo", [](const QString&) { return new TFKruhImpo; });
