/*
 * Compares a person's saved values with the current record and collects the items that need a
 * document, their date columns and a text of old and new values. Single, Phone and Address
 * describe related columns as a Block, which AddIfChanged hands to Add when one of its lines
 * differs. Add calls NeedDocument for a block with a date column, and both write into Changes,
 * which CompilePersonChanges returns. Blocks appear in the report in the order of the calls there.
 */
#include "domain/persons/person_change_report.h"

#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"

namespace {

// An empty CodeList means that the value is shown as it is stored, without a lookup.
struct Line {
  QString Name, Column, CodeList = {};
};

struct Block {
  QString Name;
  std::vector<Line> Lines;
  QString DateColumn = {};  // empty: the item needs no document
};

class Reporter {
 public:
  Reporter(Dataset& person, const SavedFieldValues& before) : person_(person), before_(before) {}
  PersonChanges Changes;

  bool Changed(const QString& column) const;
  void NeedDocument(const QString& name, const QString& dateColumn);
  void Add(const Block& block);
  void AddIfChanged(const Block& block, const QString& ignoredColumn = {});

 private:
  QString Before(const QString& column) const { return GetSavedFieldValue(column, before_); }
  Dataset& person_;
  const SavedFieldValues& before_;
};

}  // namespace

// Turns a heading into a line label by lowering all but its first letter: "RODINNÝ STAV" becomes
// "Rodinný stav". The names listed apart hold abbreviations that lowering would spoil.
static QString DisplayedName(const QString& name) {
  if (name == "TRVALÝ POBYT V ČR") return "Trvalý pobyt v ČR";
  if (name == "ČÍSLO OP") return "Číslo OP";
  return name == "URL" || name == "ZTP" ? name : name.left(1) + name.mid(1).toLower();
}

// The test on the ending catches both OBEC and COBEC, where the code is kept beside the name.
// Other lists give the name alone.
static QString DisplayedValue(const QString& value, const QString& codeList) {
  if (value.isEmpty() || codeList.isEmpty()) return value;
  const QString name = GetCodeName(codeList, value);
  return codeList.endsWith("OBEC") ? value + " (" + name + ")" : name;
}

bool Reporter::Changed(const QString& column) const {
  const QString before = Before(column), now = person_[column].Text();
  // Phone numbers are compared without spaces, so "777 123 456" rewritten as "777123456" is no
  // change. The prefix columns begin with OPRED and are compared exactly.
  const bool phone = column == "OMOBIL" || column.startsWith("OTELEF");
  return phone ? RemoveSpaces(before) != RemoveSpaces(now) : before != now;
}

void Reporter::NeedDocument(const QString& name, const QString& dateColumn) {
  Changes.Summary << "- " + name;
  Changes.DateColumns << dateColumn;
  // A date that is empty or can't be parsed becomes a null QDate, which sorts before every valid
  // one, so std::max keeps the latest real date, or null if there was none.
  const QDate previous = ParseDateTime(Before(dateColumn)).value_or(QDateTime()).date();
  Changes.PreviousChangeDate = std::max(Changes.PreviousChangeDate, previous);
}

void Reporter::Add(const Block& block) {
  if (!block.DateColumn.isEmpty()) NeedDocument(block.Name, block.DateColumn);
  // The heading is underlined to its own length. The empty first element of the second list
  // becomes the blank line between the old and the new record.
  QStringList former{ block.Name, QString(block.Name.size(), '-'), "Původní záznam:" }, present{ {}, "Nový záznam:" };
  for (const Line& line : block.Lines) {
    // The arrow marks changed lines. Unchanged ones are printed too, in both halves, so that the
    // reader sees the whole item.
    const QString head = (Changed(line.Column) ? "--> " : "    ") + DisplayedName(line.Name) + ": ";
    former << head + DisplayedValue(Before(line.Column), line.CodeList);
    present << head + DisplayedValue(person_[line.Column].Text(), line.CodeList);
  }
  Changes.Report += (former + present).join("\r\n") + "\r\n\r\n";
}

// The ignored column only has no say in whether the block is reported. If another line has
// changed, it is printed with the rest. An empty name matches no line, so nothing is ignored.
void Reporter::AddIfChanged(const Block& block, const QString& ignoredColumn) {
  const auto changed = [&](const Line& line) { return line.Column != ignoredColumn && Changed(line.Column); };
  if (std::any_of(block.Lines.begin(), block.Lines.end(), changed)) Add(block);
}

// The date column is the item's column with "OD" in place of its first letter: ORODST gives
// ODRODST. An item whose date column is named otherwise needs its Block written out.
static Block Single(const QString& name, const QString& column, const QString& codeList = {}) {
  return { name, { { name, column, codeList } }, "OD" + column.mid(1) };
}

// TELEF1 as the item gives OPREDTELEF1, OTELEF1 and the date column ODTELEF1.
static Block Phone(const QString& name, const QString& line, const QString& item) {
  return { name, { { "Předčíslí", "OPRED" + item }, { line, "O" + item } }, "OD" + item };
}

// The suffix picks the address: "" reads OULICE and dates it by ODADR, "P" reads OULICEP and
// ODADRP.
static Block Address(const QString& name, const QString& suffix) {
  return { name,
           { { "Ulice", "OULICE" + suffix },
             { "Č.p.", "OCPORI" + suffix },
             { "Obec", "OMESTO" + suffix },
             { "PSČ", "OPSC" + suffix },
             { "Stát", "OSTAT" + suffix, "ZEM" },
             { "Okres", "OKROK" + suffix, "KROK" },
             { "Obec-kód", "OOBEC" + suffix, "OBEC" },
             { "Část obce-kód", "OCOBEC" + suffix, "COBEC" } },
           "ODADR" + suffix };
}

PersonChanges CompilePersonChanges(Dataset& person, const SavedFieldValues& before, const ReportedItems& reported) {
  Reporter report(person, before);
  report.AddIfChanged(Single("RODINNÝ STAV", "ORODST", "RODST"));
  // Surname and first name each have a date of their own, so they are noted here one by one. The
  // block below has no date column and only prints them together; a new middle name alone is
  // therefore reported without asking for a document.
  if (report.Changed("OPRIJMENI")) report.NeedDocument("PŘÍJMENÍ", "ODPRIJMENI");
  if (report.Changed("OJMENO")) report.NeedDocument("JMÉNO", "ODJMENO");
  report.AddIfChanged(
      { "JMÉMO A PŘÍJMENÍ",
        { { "Jméno", "OJMENO" }, { "Prostřední jméno", "OSTREDJMENO" }, { "Příjmení", "OPRIJMENI" } } });
  report.AddIfChanged({ "ÚMRTÍ", { { "Datum úmrtí", "ODZEMREL" } } });
  report.AddIfChanged(Single("DALŠÍ OBČANSTVÍ", "OOBC2", "ZEM"));
  report.AddIfChanged(Single("ČÍSLO OP", "OOP"));
  report.AddIfChanged(Single("ČÍSLO PASU 1", "OCPAS1"));
  report.AddIfChanged(Single("ČÍSLO PASU 2", "OCPAS2"));
  report.AddIfChanged(Phone("TELEFON 1", "Telefon 1", "TELEF1"));
  report.AddIfChanged(Phone("TELEFON 2", "Telefon 2", "TELEF2"));
  report.AddIfChanged(Phone("MOBIL", "Mobil", "MOBIL"));
  report.AddIfChanged(Single("E-MAIL - student", "OMAIL"));
  if (reported.ApplicantMail) report.AddIfChanged({ "E-MAIL - uchazeč", { { "E-MAIL - uchazeč", "OUMAIL" } } });
  report.AddIfChanged(
      { "BANKOVNÍ ÚČET", { { "Banka", "OBANKA" }, { "Účet", "OUCET" }, { "Spec. symbol", "OSPECSYM" } } });
  report.AddIfChanged(Single("URL", "OURL"));
  report.AddIfChanged(Single("ZTP", "OZTP", "ZTP"));
  report.AddIfChanged({ "ZDRAVOTNÍ ZNEVÝHODNĚNÍ",
                        { { "Diag. 1.", "OZDRAVI", "ZDRAVI" },
                          { "Diag. 2.", "OZDRAVI2", "ZDRAVI" },
                          { "Diag. 3.", "OZDRAVI3", "ZDRAVI" } },
                        "ODZDRAVI" });
  report.AddIfChanged(Single("STÁTNÍ OBČANSTVÍ", "OOBC", "ZEM"));
  report.AddIfChanged(Single("KVALIFIKÁTOR OBČANSTVÍ", "OOBCQ", "OBCQ"));
  report.AddIfChanged(Single("TRVALÝ POBYT V ČR", "OTRVCR"));
  // A town code filled by the save itself must not make the address look changed, so it is ignored
  // here when TownCode is false.
  report.AddIfChanged(Address("TRVALÁ ADRESA", ""), reported.TownCode ? "" : "OOBEC");
  report.AddIfChanged(Address("DORUČOVACÍ ADRESA", "P"));
  if (reported.Education) report.AddIfChanged(Single("NEJVYŠŠÍ DOSAŽENÉ VZDĚLÁNÍ", "OVZDPR", "VZDPR"));
  return report.Changes;
}
