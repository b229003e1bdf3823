/*
 * Shows how the value behind a label on a form has changed, who changed it and when.
 * ShowFieldHistory resolves the label to a column, checks the journal and the column, and opens
 * TFOldVal, which compares neighbouring journal rows of one record and keeps those where a shown
 * column differs. For a payment the related columns are shown alongside. Table and column names
 * become part of the SQL text, so they have to pass the checks before the window is built.
 */
#include "domain/persons/field_history.h"

#include <QRegularExpression>

#include "common/forms/form_texts.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/sql/table_columns.h"
#include "common/text/separated_text.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "platform/ui/bound_controls.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"

namespace {

struct ShownColumn {
  QString Name = {}, Title = {}, CodeTable = {};
};

const QStringList kJournals = { "ZZZL_OSOBA",    "ZZZL_STUDIUM",     "ZZZL_PRIHLASKA",
                                "ZZZL_POPLATKY", "ZZZL_OSOBA2RODIC", "ZZZL_DIPL" };
const QStringList kPayment = { "UHRAZENO",     "DUHRAZENO",    "SP1SPLACENO",  "SP1VYZVACJ",
                               "SP1VYZVAODES", "SP1VYZVADORU", "SP1EVIDOVANO", "SP1STAV" };

// Returns the column of a person that says since when the value holds; most columns have none.
QString ValidFromColumnOf(const QString& column) {
  // Whole names are compared. The first group swaps the leading O for OD, so ORODC gives ODRODC;
  // the second drops five letters, so OPREDTELEF1 gives ODTELEF1, the same column as for OTELEF1.
  // The parts of an address share ODADR.
  const auto among = [&](const QString& names) { return names.split(' ').contains(column); };
  if (among("ORODC OPRIJMENI OJMENO OOP OCPAS1 OCPAS2 OZTP OMAIL OURL ORODST OOBC OOBCQ OTRVCR OTELEF1 OTELEF2 OMOBIL"))
    return "OD" + column.mid(1);
  if (among("OPREDTELEF1 OPREDTELEF2 OPREDMOBIL")) return "OD" + column.mid(5);
  if (among("OULICE OCPORI OMESTO OPSC OSTAT OKROK OOBEC OCOBEC")) return "ODADR";
  return among("OZDRAVI OZDRAVI2 OZDRAVI3") ? "ODZDRAVI" : "";
}

QString ColumnOfHint(const QString& hint) {
  const QString named = hint.contains('@') ? GetAtPart(hint, 3) : QString();
  return named.isEmpty() ? hint : named;
}

// The name stays empty when the label belongs to no column.
ShownColumn ResolveLabelColumn(const TLabel& label) {
  const TControl* control = label.FocusControl();
  const auto* bound = dynamic_cast<const BoundControl*>(control);
  const bool box = dynamic_cast<const TCheckBox*>(control);
  ShownColumn column;
  // A name from FindWlangText goes first; the control is asked only if that gives none.
  if (GetFormTextIndex(label.Owner->Name) == 0) column.Name = FindWlangText(label.Name);
  if (column.Name.isEmpty()) {
    column.Title = box ? control->Caption() : label.Caption();
    if (dynamic_cast<const TComboBox*>(control)) return {};
    if (bound) {
      if (const Field* field = bound->BoundField()) column.Name = field->Name;
      if (column.Title.isEmpty() || column.Title == "?") column.Title = control->Hint;
    } else if (box) {
      column.Name = ColumnOfHint(control->Hint);
    } else if (dynamic_cast<const TEdit*>(control) || dynamic_cast<const TMemo*>(control)) {
      column.Name = ColumnOfHint(label.Hint);
    }
  }
  // A hint may be plain help, and the name goes into the text of a statement.
  static const QRegularExpression identifier("\\A[A-Z][A-Z0-9_]*\\z");
  // Upper case comes before the test, so a column written in small letters passes, while help of
  // several words fails. A hint of one word can still pass, and ShowFieldHistory then drops it if
  // the journal has no such column.
  column.Name = column.Name.trimmed().toUpper();
  if (!identifier.match(column.Name).hasMatch()) return {};
  column.Title = column.Title.remove('&').trimmed();
  if (column.Title.isEmpty() || column.Title == "?") column.Title = column.Name;
  if (bound) column.CodeTable = GetBoundCodeList(*control);
  return column;
}

QString ColumnLabelOnForm(const TForm& form, const QString& column) {
  for (TComponent* component : form.Components) {
    const auto* label = dynamic_cast<TLabel*>(component);
    const auto* edit = label ? dynamic_cast<TDBEdit*>(label->FocusControl()) : nullptr;
    if (edit && edit->BoundField() && edit->BoundField()->Name == column) return label->Caption().remove('&');
  }
  return column;
}

std::vector<ShownColumn> RestOfPayment(const TForm& form, const QString& chosen) {
  QMap<QString, QString> lists;
  for (Dataset& row : Rows("select upper(SLOUPEC) SLOUPEC, trim(ODKAZ) ODKAZ from TABULKY where TABULKA = 'POPLATKY'",
                           {}, "Chyba při přípravě historie položky")) {
    const QString link = row["ODKAZ"].Text();
    // The prefix of five characters and everything from the first dot on are cut off: INUM_FAK.KOD
    // gives FAK. A column without a link gets an empty code list and is shown by its value.
    lists[row["SLOUPEC"].Text()] = link.mid(link.contains("INUM_") ? 5 : 0).section('.', 0, 0);
  }
  std::vector<ShownColumn> rest;
  for (const QString& name : kPayment) {
    if (name != chosen) rest.push_back({ name, ColumnLabelOnForm(form, name), lists.value(name) });
  }
  return rest;
}

struct TFOldVal : TVanteroForm {
  UI(TOraQuery, QOld)
  UI(TDBGrid, DBGrid1)
  UI(TButton, BZmiz)

  // The first column is the one that the user has asked for.
  TFOldVal(const FieldHistory& history, std::vector<ShownColumn> columns);

 private:
  // The first column is recognised by its address, so this works only with references to elements
  // of columns_; a copy of the first one would get the wrong name.
  QString ShownName(const ShownColumn& column) const { return &column == &columns_[0] ? "CPOL" : "C" + column.Name; }
  void SetUpGrid();
  void OpenChanges(const FieldHistory& history);
  QString FacultiesOf(int author);

  // Must stay declared before validFrom_, whose initialiser reads columns_[0], as members are
  // initialised in the order of declaration. The list must not be empty.
  const std::vector<ShownColumn> columns_;
  const QString validFrom_;
  QMap<int, QString> faculties_;
  DataSource source_{ &QOld };
};

TFOldVal::TFOldVal(const FieldHistory& history, std::vector<ShownColumn> columns)
    : TVanteroForm("FOldVal", "Změny v údaji"),
      columns_(std::move(columns)),
      validFrom_(history.ReasonColumn.isEmpty() ? QString() : ValidFromColumnOf(columns_[0].Name)) {
  Body({ Fill(DBGrid1), Buttons({}, { BZmiz("&Zmiz") }) }, 960, 320);
  BZmiz.SetDefault(true);
  // The calculated fields have to be defined before OpenChanges opens the query.
  SetUpGrid();
  OpenChanges(history);
}

void TFOldVal::SetUpGrid() {
  DBGrid1.AddColumn("KDY", "Datum", 130);
  DBGrid1.AddColumn("CPOL", columns_[0].Title, 170);
  if (!validFrom_.isEmpty()) DBGrid1.AddColumn(validFrom_, "Platnost od", 86);
  DBGrid1.AddColumn("KDO", "Kdo: login", 90);
  DBGrid1.AddColumn("JMENOPRIJMENI", "Kdo: jméno, příjmení", 140);
  DBGrid1.AddColumn("CFAKULTA", "Kdo: fakulta", 110);
  DBGrid1.AddColumn("MAIL", "Kdo: e-mail", 150);
  for (const ShownColumn& column : columns_) {
    QOld.AddCalculated(ShownName(column), DataType::Text, 4000);
    if (&column != &columns_[0]) DBGrid1.AddColumn(ShownName(column), column.Title, 100);
  }
  QOld.AddCalculated("CFAKULTA", DataType::Text, 4000);
  QOld.CalcFields = [this] {
    for (const ShownColumn& column : columns_) {
      const QString value = QOld[column.Name].DisplayText();
      const QString name = column.CodeTable.isEmpty() ? QString() : GetCodeName(column.CodeTable, value);
      QOld[ShownName(column)].Set(name.isEmpty() ? JoinLines(value) : name);
    }
    if (!QOld["XOIDENT"].IsNull()) QOld["CFAKULTA"].Set(FacultiesOf(QOld["XOIDENT"].AsInt()));
  };
  DBGrid1.SetDataSource(&source_);
}

void TFOldVal::OpenChanges(const FieldHistory& history) {
  QStringList names, differences;
  for (const ShownColumn& column : columns_) {
    names << column.Name;
    // In SQL a comparison with null is never true, so a value that appeared or vanished needs its
    // own two tests.
    differences << QString("a.%1 <> z.%1 or a.%1 is null and z.%1 is not null or a.%1 is not null and z.%1 is null")
                       .arg(column.Name);
  }
  // Only selected, not compared: a change of this date alone makes no line in the history.
  if (!validFrom_.isEmpty()) names << validFrom_;
  // Each row z is compared with its predecessor a, the one whose NEXT_MASTER_ID points to it. The
  // row with the lowest MASTER_ID is shown regardless, as the starting value. With rows 10, 11 and
  // 12 holding A, A and B, the window lists 12 and then 10.
  const QString sql = R"(
    with ZM as (select MASTER_ID, NEXT_MASTER_ID, %1 from %2 where %3)
    select z.%4, p.KDO, p.KDY, p.OIDENT XOIDENT, p.NAZEV JMENOPRIJMENI, p.MAIL
      from ZM z, table(fce_vrat_pachatele(z.MASTER_ID)) p
     where z.MASTER_ID = (select min(MASTER_ID) from ZM)
        or exists (select 1 from ZM a where a.NEXT_MASTER_ID = z.MASTER_ID and (%5))
     order by z.MASTER_ID desc)";
  QOld.ReadOnly = true;
  // The join puts z. before the second and later names, while the text has it before the first.
  // The markers are replaced in one call, so a % inside the condition is not taken for one of
  // them.
  QOld.SetSql(sql.arg(names.join(", "), history.JournalTable, history.Record.Text, names.join(", z."),
                      differences.join(" or ")),
              history.Record.Values);
  if (IsDebugAccount()) SaveDebugSql(QOld, "old_valnew", "txt");
  ExecQuery(QOld, { .Caption = "Chyba dotazu na historii položky" });
}

// Each author is looked up once, however many changes are his.
QString TFOldVal::FacultiesOf(int author) {
  if (faculties_.contains(author)) return faculties_[author];
  // The number in the first column puts the faculties from UCITNUM before those of the studies; a
  // faculty found in both keeps its first place when the duplicates go.
  const char sql[] = R"(
    select 1 PORADI, UFAKULTA FAKULTA from UCITNUM where UOIDENT = :ID
     union
    select 2, SFAK from STUDIUM where SOIDENT = :ID
     order by 1, 2)";
  QStringList names;
  for (Dataset& row : Rows(sql, { { "ID", author } })) names << GetCodeName("FAK", row["FAKULTA"].Text());
  names.removeDuplicates();
  return faculties_[author] = names.join(' ').trimmed();
}

}  // namespace

void ShowFieldHistory(const FieldHistory& history) {
  const auto* label = dynamic_cast<TLabel*>(history.Label);
  if (!label) throw Error("Chybné volání");
  const ShownColumn chosen = ResolveLabelColumn(*label);
  if (chosen.Name.isEmpty()) return;
  const QString journal = history.JournalTable.toUpper();
  if (!kJournals.contains(journal)) throw Error("Pro tabulku " + history.JournalTable + " není definováno...");
  if (!TableColumnExists(journal, chosen.Name)) return;  // of another table: the text of an e-mail
  std::vector<ShownColumn> columns;
  if (journal == "ZZZL_POPLATKY" && history.EditForm && kPayment.contains(chosen.Name))
    columns = RestOfPayment(*history.EditForm, chosen.Name);
  // TFOldVal takes the first column for the one asked for, so the chosen one goes in front of the
  // rest.
  columns.insert(columns.begin(), chosen);
  TFOldVal window(history, columns);
  if (window.QOld.Active()) window.ShowModal();
}

// The key of the picture is that of a person.
static const Picture picture("FOldVal", [](const QString& key) {
  const Where person{ "OIDENT = :ID", { { "ID", key.isEmpty() ? "1000001" : key } } };
  // The constructor tests ReasonColumn only for being filled; here that brings in ODPRIJMENI as
  // the column Platnost od.
  return new TFOldVal({ .JournalTable = "ZZZL_OSOBA", .Record = person, .ReasonColumn = "ODUVODZMEN" },
                      { { "OPRIJMENI", "Příjmení" } });
});
