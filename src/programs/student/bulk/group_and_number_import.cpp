// "Načtení dat ze souboru": reads lines "ID studia;hodnota" and writes each value into the study or its person: the
// study group, the next one, the number of the card's chip, or the personal number. What is not taken goes into a
// protocol.
#include <QDir>

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/rules/study_codes.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/pictures.h"
#include "programs/student/bulk/new_academic_year_window.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"
#include "shell/file_import_dialog.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/role_reach.h"
#include "shell/session_state.h"

namespace {

// Imports one value for each study from a text file, into a column chosen from a table of offered
// imports. Every run resets its counters and remembered answers, then hands each line to a look-up
// of the study, which refuses unknown or unsuitable ones. The rest go to the group or the number
// import, and both write through one method that counts the successes. A refused line is reported
// and reading goes on, whereas the user's "no" to a question stops it. The chosen entry of the
// table also supplies the wording of messages, the proposed file and the name of the protocol.
struct Imported {
  // Column is pasted into SQL as a name, so it must stay a constant. Protocol is only the middle
  // of a file name: "KRUHY" leads to PROTOKOL_KRUHY.TXT, which both kinds of groups share.
  QString Item, Caption, Label, Column, FileName, Protocol;
  // The value lies in OSOBA and thus holds for all studies of the person; otherwise it belongs to
  // the single study.
  bool OfPerson = false;
};

// The list depends on the installation, so an import has no fixed index; code that needs a
// particular one must compare Column.
std::vector<Imported> OfferedImports() {
  std::vector<Imported> offered{ { "Kruh", "kruhů", "kruh", "SKRUH", "Kruh", "KRUHY" },
                                 { "Nový kruh", "NOVÝCH kruhů", "nový kruh", "SNKRUH", "Kruh", "KRUHY" } };
  if (PersonTablePrefix.isEmpty())
    offered.push_back({ "Číslo čipu", "čísel čipů", "číslo čipu", "OCIPCISLO", "Prukaz", "PRUKAZ", true });
  if (AtInstallation(Settings().PersonalNumberImportInstallation))
    offered.push_back({ "Osobní číslo", "osobních čísel", "osobní číslo", "OOSCISLO", "OsCislo", "OSCISLO", true });
  return offered;
}

struct TFKruhImpo : FileImportDialog {
  UI(TRadioGroup, rgCo)
  bool Wrote = false;

  TFKruhImpo();

 private:
  // Valid only while an item is selected and the items stand in the order of offered_; the
  // constructor sees to both.
  const Imported& Chosen() const { return offered_[size_t(rgCo.ItemIndex())]; }
  void bPracujClick(TComponent*);
  QString MissingText() const override;
  void ImportLine(const QString& id, const QString& value);
  bool MayReplace(const QString& present, const QString& group);
  bool MayBeShorter(const QString& number);
  void ImportGroup(Dataset& study, const QString& value);
  void ImportNumber(Dataset& study, const QString& value);
  void Write(const QString& sql, const QVariantMap& values);

  const std::vector<Imported> offered_ = OfferedImports();
  int taken_ = 0;                       // numbers that somebody else has
  bool replaces_ = false;               // other groups, or numbers by former ones; asked once in a run
  std::optional<QString> padded_ = {};  // a stored number that begins with a zero; none until it is looked for
};

TFKruhImpo::TFKruhImpo()
    : FileImportDialog("FKruhImpo", "Načtení dat ze souboru", { .StopBox = "chbPrerusit", .Interrupt = "BAbort" }) {
  Body({ rgCo("Načíst"), Label("Každý řádek souboru obsahuje ID studia, středník a hodnotu."), chbPrerus("Přerušit při chybě"),
         LTextU, LError, LPocet, Spring, ImportButtons() },
       400);
  AsksAtEscape = false;
  Choices = { &rgCo };
  QStringList items;
  for (const Imported& each : offered_) items << each.Item;
  rgCo.SetItems(items);
  rgCo.OnClick = [this](TComponent*) { SetCaption("Načtení " + Chosen().Caption + " ze souboru"); };
  rgCo.SetItemIndex(0);
  ON(bPracuj, Click);
}

// Chooses the wording by how many of the missing are numbers held by others. With 5 missing,
// taken_ 0 names studies not found, 5 names duplicates, and 2 names both.
QString TFKruhImpo::MissingText() const {
  if (Missing == 0) return {};
  const QString what = taken_ == 0         ? "nenalezených studií"
                       : taken_ == Missing ? "duplicitních čísel"
                                           : "nenalezených studií / duplicitních čísel";
  return QString("Počet %1: %2").arg(what).arg(Missing);
}

// The person's name comes from LTextU, which ImportLine fills beforehand. The two wordings agree
// with the Czech gender of the label, "číslo" or "kruh".
void TFKruhImpo::Write(const QString& sql, const QVariantMap& values) {
  const QString failed = Chosen().OfPerson ? ": nepodařilo se zapsat " : ": nepodařil se zapsat ";
  Change(sql, values, LTextU.Text() + failed + Chosen().Label + ": ");
  ++Written;
  // Not reset between runs, so the list is refreshed after closing even if only an earlier run
  // wrote something.
  Wrote = true;
}

// The present groups would be lost to those of the next year when the item was not changed.
bool TFKruhImpo::MayReplace(const QString& present, const QString& group) {
  if (replaces_ || present.isEmpty() || present == group) return true;
  const QString question = "%1 už má %2 %3, v souboru je %4.\r\nMá se přepsat, i u dalších studentů";
  replaces_ = AskYesNo(question.arg(LTextU.Text(), Chosen().Label, present, group), true);
  return replaces_;
}

// A spreadsheet drops the zeros at the beginning of a number.
bool TFKruhImpo::MayBeShorter(const QString& number) {
  if (!padded_) {
    const QString column = Chosen().Column;
    padded_ = Value("select min(" + column + ") from OSOBA where " + column + " like '0%'").toString();
  }
  const bool isNumber = std::ranges::all_of(number, [](QChar letter) { return letter.isDigit(); });
  if (!isNumber || number.size() >= padded_->size()) return true;
  const QString question =
      "%1: %2 %3 je kratší než dosavadní (%4), zřejmě mu chybí nuly na začátku.\r\nMá se přesto zapsat, i u dalších studentů";
  if (!AskYesNo(question.arg(LTextU.Text(), Chosen().Label, number, *padded_), true)) return false;
  padded_ = "";
  return true;
}

// The group goes through an integer, so "007" is compared and stored as "7"; otherwise equal
// groups would look different. A value that is no integer goes to the protocol and the next line
// is read.
void TFKruhImpo::ImportGroup(Dataset& study, const QString& value) {
  bool isNumber = false;
  const int group = value.toInt(&isNumber);
  if (isNumber) {
    if (!MayReplace(study[Chosen().Column].Text(), QString::number(group))) return StopReading();
    return Write(
        "update STUDIUM set SDT = sysdate, SKDO = :LOGIN, " + Chosen().Column + " = :VALUE where SIDENT = :STUDY",
        { { "LOGIN", CurrentLogin }, { "VALUE", QString::number(group) }, { "STUDY", study["SIDENT"].Value() } });
  }
  Untouched(ImportProtocol::Key(study["SIDENT"].Text()) + ": špatný formát kruhu (" + value + ") pro toto ID studia ");
}

// Who has no new card keeps the number of his present one.
void TFKruhImpo::ImportNumber(Dataset& study, const QString& value) {
  const QString key = ImportProtocol::Key(study["SIDENT"].Text());
  if (value.isEmpty()) return Untouched(key + ": chybí " + Chosen().Label);
  if (value.contains(';'))
    return Untouched(key + ": chybné " + Chosen().Label + " (" + value + ")");  // further columns
  if (!MayBeShorter(value)) return StopReading();
  const QVariantMap values{ { "VALUE", value }, { "PERSON", study["SOIDENT"].Value() } };
  // The person himself is excluded, so importing the same file again does not report his own
  // number as taken.
  QueryRows holder = Rows("select OIDENT, OPRIJMENI || ' ' || OJMENO NAME from OSOBA where " + Chosen().Column +
                              " = :VALUE and OIDENT <> :PERSON",
                          values);
  if (holder.Empty()) {
    // One that he had before comes from an older file.
    QueryRows later = Rows(QString(R"(
      select %1 from OSOBA
       where OIDENT = :PERSON and %1 <> :VALUE
         and exists (select 1 from ZZZL_OSOBA z where z.OIDENT = :PERSON and z.%1 = :VALUE))")
                               .arg(Chosen().Column),
                           values);
    if (!later.Empty() && !MayReplace(later[Chosen().Column].Text(), value)) return StopReading();
    // The prefix applies only to the write; the look-ups above read OSOBA without it.
    return Write("update " + PersonTablePrefix + "OSOBA set " + Chosen().Column + " = :VALUE where OIDENT = :PERSON",
                 values);
  }
  // Counted apart from the studies not found so that MissingText can name the right cause.
  ++taken_;
  NotFound("   " + Chosen().Item + " " + Quoted(value) + " (" + LTextU.Text() +
           ") je již přiřazeno osobě OIDENT: " + holder["OIDENT"].Text() + " (" + holder["NAME"].Text() + ")");
}

// Finds the study, tells apart the cases that must not be written, and passes on the rest. Outside
// the user's faculty or the reach of his role a study is reported just like one that does not
// exist.
void TFKruhImpo::ImportLine(const QString& id, const QString& value) {
  const bool oneFaculty = WorksForOneFaculty();
  bool isNumber = false;
  const int key = id.toInt(&isNumber);
  // An id that is not a number is looked up as -1 and so is reported as not found. RUNNING counts
  // the person's studies in states other than 'A' and 'Z'; nvl makes those without a state count
  // too.
  QueryRows study = Rows(R"(
    select SIDENT, SOIDENT, SPRIJMENI, SJMENO, SKRUH, SNKRUH, SSTAV,
           (select count(*) from STUDIUM o where o.SOIDENT = s.SOIDENT and nvl(o.SSTAV, '-') not in ('A', 'Z')) RUNNING
      from STUD s
     where SIDENT = :STUDY and (:FAK is null or SFAK = :FAK))",
                         { { "STUDY", isNumber ? key : -1 }, { "FAK", oneFaculty ? CurrentFaculty : QString() } });
  if (study.Empty() || !IsInReachOfRole(key)) {
    return NotFound((id.isEmpty() ? QString("SIDENT chybí!") : ImportProtocol::Key(id)) +
                    ": nenalezen student s tímto ID studia ");
  }
  // Must come before the steps below, since their questions and messages take the name from this
  // label.
  LTextU.SetText(study["SPRIJMENI"].Text() + " " + study["SJMENO"].Text());
  // A mistyped number mostly is that of a former student. The card is his other study's, too.
  if (IsEnded(study["SSTAV"].Text()) && (!Chosen().OfPerson || study["RUNNING"].AsInt() == 0))
    return Untouched(ImportProtocol::Key(id) + ": studium už skončilo (" + LTextU.Text() + ")");
  // The advance gives him the new group as his first one.
  if (Chosen().Column == "SKRUH" && study["SSTAV"].IsNull())
    return Untouched(ImportProtocol::Key(id) + ": začne studovat až v novém akad. roce, načtěte mu nový kruh (" +
                     LTextU.Text() + ")");
  Chosen().OfPerson ? ImportNumber(study, value) : ImportGroup(study, value);
}

void TFKruhImpo::bPracujClick(TComponent*) {
  // The next advance would bring them back over later ones.
  if (Chosen().Column == "SNKRUH" && !ConfirmYearThatBegins("nové kruhy načíst")) return;
  // Answers apply to one run only. The remembered padded number must go as well, because another
  // column may have been chosen since.
  taken_ = 0;
  replaces_ = false;
  padded_.reset();
  ResetResults();
  TOpenDialog file;
  file.Title = "Otevření souboru pro načtení dat";
  file.Filter = "CSV soubor|*.CSV|Libovolný soubor|*.*|Textový soubor|*.TXT|CSV, TXT soubor|*.CSV;*.TXT";
  file.DefaultExt = "CSV";
  file.FileName = Chosen().FileName;
  file.InitialDir = DocumentsDir;
  // Cancelling the file dialog ends the run before anything is read.
  if (!file.Execute()) return;
  // The first field is the id and everything after it is the value, with quotation marks removed:
  // 1234;"12" gives 1234 and 12. Any further columns stay in the value, where the number import
  // recognises them by the semicolon and the group import fails to read an integer.
  ImportFile({ .Path = file.FileName,
               .Protocol = QDir(DocumentsDir).filePath("PROTOKOL_" + Chosen().Protocol + ".TXT"),
               .HasHead = true,
               .NamesRepeatedKeys = true },
             [this](const DataLine& line) { ImportLine(line.At(0).remove('"'), line.From(1).remove('"')); });
}

}  // namespace

static const StudentCommands commands([](TFStudent& f) {
  f.MImportDatStud.OnClick = [](TComponent*) {
    // A named variable, because Wrote is still needed after the dialog has closed.
    TFKruhImpo dialog;
    dialog.ShowModal();
    if (dialog.Wrote) RefreshIfListed({ "SKRUH", "SNKRUH" });
  };
});

static const Picture picture("FKruhImpo", [](const QString&) { return new TFKruhImpo; });
