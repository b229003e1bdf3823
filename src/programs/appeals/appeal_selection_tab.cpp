/*
 * Selects, computes and colours the rows of the list from which an application or a study is
 * picked. SetOpenQOdvVyber leads: it closes the queries, fits the grid columns to the agenda, has
 * the statement built from SelectedColumns, opens QOdvVyber and then tells the followers.
 * CalculateRow supplies the computed fields of a row, and MarkOf picks the legend swatch that
 * gives a cell both its colour and its hint. Most column names start with AgendaLetter(), so
 * tables and functions here must agree on it. During an edit nothing is read; Zmeneno in the
 * filter slot remembers that a reading is due.
 */
#include "programs/appeals/appeal_selection_tab.h"

#include "common/forms/grid_columns_and_drawing.h"
#include "common/program_kind.h"
#include "common/sql/sql_execution.h"
#include "common/sql/table_columns.h"
#include "common/text/text_functions.h"
#include "domain/appeals/appeal_record.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/filters/filter_slots.h"
#include "domain/filters/jump_window.h"
#include "domain/persons/birth_numbers_and_addresses.h"
#include "programs/appeals/appeal_tabs.h"
#include "programs/appeals/appeals_window.h"
#include "shell/rights.h"

// UIDENT for applications, SIDENT for studies.
QString KeyColumn() { return AgendaLetter() + QString("IDENT"); }

Item AppealListTab::ListPage() {
  QOdvVyber.ReadOnly = true;
  GOdvVyber.SetDataSource(&SOdvVyber);
  // These shapes are more than a key to the colours: MarkOf returns them, and the grid takes the
  // colour and the hint of a cell from the shape. A change of colour or text here thus changes the
  // cells too.
  SetLegend({
      { shLegOdv01, Color::Rgb(0x9A, 0x9A, 0x9A), "Vyřazeno" },
      { shLegOdv02, Color::Rgb(0xBE, 0x7E, 0x7E), "Nevyplněno datum výsledku odvolání" },
      { shLegOdv03, Color::Rgb(0xC7, 0xC7, 0x8D), "Výsledek odvolání = N" },
      { shLegOdv04, Color::Rgb(0xB0, 0xFF, 0xB0), "Má víc odvolání na fakultě" },
      { shLegOdv06, Color::Rgb(0xEF, 0x94, 0x94), "Má víc odvolání na univerzitě" },
      { shLegOdv05, clSkyBlue, "Přijat v doplňovacím řízení", false },
      { shLegOdv07, Color::Rgb(0x9B, 0x9B, 0xFF), "Má evidovaného zástupce" },
  });
  return In(TSVyber("Výběr"), { Fill(GOdvVyber), In(pLegVyber, { Legend({ Label("Barvy:"), shLegOdv01, shLegOdv02, shLegOdv03,
                                                          shLegOdv04, shLegOdv06, shLegOdv05, shLegOdv07 }) }) });
}

// ---- what the list selects

// Both agendas have these, named with their letter in front; studies lack some of them.
static const char* const kOfBothAgendas =
    "IDENT OIDENT FAK FAK2 DRUH FST VYJAZYK PRIJMENI JMENO TITUL TITULZA RODC DATNAR OBOR CJ VPR POHL REF WEBID STUPR SKR"
    " SPIS LOGIN MAIL VPRPREPOCITAT ZK6 PODKLADYPREPOCITAT VZDELANI ZASTAVENEPRIJRIZ PODKLADY DS STREDJMENO RMISTO";
// These names are written in full, with their commas, because they are selected for applications
// alone and need no letter put in front.
static const char* const kOfApplicants =
    "UPRIJAT, UPRIJETI, USIDENT, UUJAKAADR, UBYT, UULICE, USTAT, UPSC, UMESTO, UBYTP, UULICEP, USTATP, UPSCP, UMESTOP,"
    " UBYTP2, UULICEP2, USTATP2, UPSCP2, UMESTOP2, UNOBOR2, UNOBOR1, UKOLEJ, UKOLPOKOJ, UPVYRAZEN, UPDVYSLEDEK,"
    " UPVYSLEDEK, UVPRDOPLNOVACI, UPZKONTROLOVANO, DORUCENO_ROZHOD, DATUMDORUC_ROZHOD, UVPRPREZKUM, UPREFERENT,"
    " UPDPRIJETIVESK, UPZVEREJNIT, UPCISLOARCHU, UPIRNEOPR, DATUMODESLANI_ROZHOD, UPCJ, UPID, SUMODVOLANINAFAK,"
    " SUMODVOLANINAVQ, CJ_ROZHOD, DATUMODESLANI_VYZVOO, DATUMVYPRAVENI_ROZHOD, UPMTYPOSOBYAN, UPZKONTROLOVANO2,"
    " UPVRACENONAFAK, UPVRACENONAFAKST, ID, UCPORI, UDROZH, UFID, UCPORIP2, UDPRIHL";

static QStringList SelectedColumns() {
  // The names are split once and kept without a letter, as the agenda may change between calls:
  // RMISTO becomes URMISTO or SRMISTO. The literal continues over several lines, and the space
  // that opens each further line keeps two names from running together.
  static const QStringList names = QString(kOfBothAgendas).split(' ');
  QStringList columns;
  for (const QString& name : names) {
    const QString column = AgendaLetter() + name;
    // For applications the names are taken unchecked. For studies a column that the table lacks is
    // left out, since naming it would make the whole statement fail; CalculateRow copes with the
    // gap.
    if (WorksOnApplications() || TableColumnExists(TableNames[CurrentAgendaTable], column)) columns << column;
  }
  // The whole text goes in as one element with commas inside, so the length of the list is not the
  // number of columns.
  if (WorksOnApplications()) columns << kOfApplicants;
  return columns;
}

// ---- what it shows

static const QString kYesNo = "\r\rA...Ano\rN...Ne";
// The hint texts must stay above the column tables. Statics of one file are initialised from top
// to bottom, and the tables copy these texts while they are being initialised.
static const QString kAdmissionResults =
    "Výsledek přijímacího řízení:\r\n\r\n"
    "10...přijat(a) - na základě přijímací zkoušky\r\n"
    "20...nepřijat(a) - nesplnil(a) minimální bodovou hranici\r\n"
    "21...nepřijat(a) - nesplnil(a) jiné podmínky\r\n"
    "30...nepřijat(a) - dle počtu bodů či pořadí\r\n"
    "31...nepřijat(a) - kapacitní důvody (CŽV)\r\n"
    "32...nepřijat(a) - neotevření programu (CŽV)\r\n"
    "40...přijat(a) - děkan upustil od konání přijímací zkoušky\r\n"
    "50...přijat(a) - mimo přijímací řízení (CŽV)\r\n"
    "71...přijat(a) - bez přijímací zkoušky dle prospěchu\r\n"
    "79...přijat(a) - bez přijímací zkoušky dle jiných podmínek\r\n"
    "89...přijat(a) - přestupem či převodem\r\n"
    "90...rozhodnutí nebylo vydáno\r\n"
    "91...nepřijat(a) - uchazeč(ka) se nedostavil(a) k přijímací zkoušce\r\n";
static const QString kAppealResults =
    "Vysledek odvolání:\r\n\r\n"
    "S...řízení zastaveno\r\n"
    "Z...rektor zrušil rozhodnutí děkana\r\n"
    "P...vydání kladného rozhodnutí po zrušení původního rozhodnutí\r\n"
    "M...vydání záporného rozhodnutí po zrušení původního rozhodnutí\r\n"
    "X...rozhodnutí nebylo vydáno\r\n"
    "D...přijat(a) - děkan změnil rozhodnutí (autoremedura)\r\n"
    "R...přijat(a) - rektor změnil rozhodnutí děkana\r\n"
    "N...nepřijat(a) - odvolání se zamítá, rozhodnutí děkana se potvrzuje\r\n"
    "I...nepřijat(a) – irelevantní/nepřípustná  žádost\r\n";

namespace {
// The tables fill this by position, so a new member belongs at the end and needs a default.
struct ListColumn {
  QString Field, Title;  // a leading "#" stands for the letter of the agenda
  // A width in characters, which AddColumns converts for the grid.
  int Characters;
  bool Centred = false;
  QString Hint = {};  // "#" stands for the person
};
}  // namespace

static const std::vector<ListColumn> kColumnsOfBoth = {
  { "#FAK", "Fak", 5, false, "Fakulta" },
  { "CDRUH", "Druh", 20, false, "Druh studia" },
  { "CFST", "FST", 11, false, "Forma studia" },
  { "CJMENO", "Jméno", 30, false, "Úplné jméno #" },
  { "#IDENT", "ID přihl.", 8, false, "ID přihlášky" },
  { "#SPIS", "Sp.", 2, true,
    "Stav spisu:\r\rO...Otevřený\rP...Převedený\rK...K uzavření\rU...Uzavřený\rR...Otevřený pro rektorát" },
  { "CDATUMNAR", "Narozen", 10, false, "Datum narození #" },
  { "#OBOR", "Obor", 11, false, "Obor studia" },
  { "#STUPR", "Stud. prog.", 12, false, "Studijní program" },
  { "#SKR", "Rok", 4, false, "Akademický rok" },
  { "#CJ", "Č. spisu", 16, false, "Číslo jednací přihlášky" },
  { "#VPR", "Př.", 2, false, kAdmissionResults },
};
// The fields without a leading U are results of the query or of CalculateRow.
// CDATUMODESLANI_VYZVOO, for one, is computed: it turns the date of the same name into the A or N
// that its hint explains.
static const std::vector<ListColumn> kColumnsOfApplicants = {
  { "UPZKONTROLOVANO2", "Zk.br.", 4, true, "Zkontrolováno brigádnikem:" + kYesNo },
  { "UPVRACENONAFAKST", "St.-vr. na FAK", 4, true, "Storno - vráceno na fakultu:" + kYesNo },
  { "UPVRACENONAFAK", "Vr. na FAK", 4, true, "Vráceno na fakultu:" + kYesNo },
  { "UPZKONTROLOVANO", "Zk.ref.", 5, true, "Zkontrolováno referentem:" + kYesNo },
  { "DORUCENO_ROZHOD", "Doručeno", 2, true, "Bylo rozhodnutí o přijetí doručeno:" + kYesNo },
  { "DATUMDORUC_ROZHOD", "Ne/doručeno dne", 19, false,
    "Datum kdy bylo doručeno/nedoručeno/neodesláno rozhodnutí - souvisí se sloupcem Doručeno" },
  { "UVPRPREZKUM", "Výsl.odv.", 2, true, kAppealResults },
  { "CREFVQ", "Referent VESK", 12, false, "Rektorátní referent" },
  { "UPDPRIJETIVESK", "Datum př. na VESK", 11, false, "Datum přijetí žádosti na rektorát" },
  { "UPVYSLEDEK", "Přijat", 5, true, "Výsledek odvolání:" + kYesNo },
  { "UPDVYSLEDEK", "Datum rozh.", 10, false, "Datum rozhodnutí" },
  { "UPZVEREJNIT", "Zveřejnit", 2, true, "Zveřejnit výsledek odvolání:" + kYesNo },
  { "UPCISLOARCHU", "Číslo archu", 20, false, "Číslo archu" },
  { "UPMTYPOSOBYAN", "Plná moc", 2, true, "Plná moc:" + kYesNo },
  { "DATUMODESLANI_ROZHOD", "Datum před. rozh.", 19, false, "Datum předání písemnosti ROZHOD do ESS" },
  { "DATUMVYPRAVENI_ROZHOD", "Datum vypr. rozh.", 19, false, "Datum vypravení z ESS písemnosti ROZHOD" },
  { "UWEBID", "ID web. přihl.", 8, false, "ID webové přihlášky" },
  { "CJ_ROZHOD", "Číslo jednací ROZHOD", 19, false, "Číslo jednací písemnosti ROZHOD" },
  { "CDATUMODESLANI_VYZVOO", "Odeslaná výzva", 2, true, "Odeslaná výzva:" + kYesNo },
};
// Only for filters over the grid, and for those who look for them among its columns.
static const std::vector<ListColumn> kHiddenColumns = {
  { "CREF", "Referent Fak", 12, false, "Fakultní referent #" },
  { "SUMODVOLANINAFAK", "Poč. odv.", 4 },
  { "SUMODVOLANINAVQ", "Poč. odv. na VQ", 5 },
  { "CSTAVDORUCROZHOD", "Stav doručení ROZHOD", 20 },
  { "ID", "ID zadosti", 5 },
};

static void AddColumns(TDBGrid& grid, const std::vector<ListColumn>& columns, bool shown) {
  for (const ListColumn& column : columns) {
    // The replacement works on a copy, because the tables are constant and serve both agendas:
    // "#FAK" gives UFAK or SFAK. The width is 10 plus 7 for each character, so 5 characters make
    // 45 and 30 make 220.
    GridColumn& made = grid.AddColumn(QString(column.Field).replace('#', AgendaLetter()), column.Title,
                                      10 + column.Characters * 7, column.Centred ? Align::Center : Align::Left);
    // In a hint the same sign becomes a word, so "Datum narození #" ends in "uchazeče" or
    // "studenta".
    made.SetTitleHint(QString(column.Hint).replace('#', WorksOnApplications() ? "uchazeče" : "studenta"));
    made.SetVisible(shown);
  }
}

// Each agenda has columns of its own.
static void ArrangeColumns(TFOdvolani& f) {
  // Within one agenda the grid is left as it is, so a mere refresh does not undo what was changed
  // on its columns. The new letter is stored by the same call that compares it.
  if (std::exchange(f.ColumnsOf, AgendaLetter()) == AgendaLetter()) return;
  f.GOdvVyber.ClearColumns();
  // MarkOf colours nothing for studies, so the legend would explain colours that do not occur.
  f.pLegVyber.SetVisible(WorksOnApplications());
  AddColumns(f.GOdvVyber, kColumnsOfBoth, true);
  // SIDENT comes from the "#IDENT" entry of kColumnsOfBoth. The found column is used without a
  // test, so that entry has to stay in the table.
  if (!WorksOnApplications()) return f.GOdvVyber.FindColumn("SIDENT")->SetTitle("ID studia");
  AddColumns(f.GOdvVyber, kColumnsOfApplicants, true);
  AddColumns(f.GOdvVyber, kHiddenColumns, false);
}

static void CalculateRow(Dataset& row) {
  const QString letter = AgendaLetter();
  // A field that the statement did not select reads as empty text. This lets one function serve
  // both agendas, although studies lack some of the columns.
  const auto text = [&](const QString& column) {
    const Field* field = row.FindField(column);
    return field ? field->Text() : QString();
  };
  const auto name = [&](const char* table, const QString& column) {
    // An empty code is returned as it is, without a lookup in the code list.
    const QString code = text(column);
    return code.isEmpty() ? code : GetCodeName(table, code);
  };
  row["CDRUH"].Set(name("DRUH", letter + "DRUH"));
  row["CFST"].Set(name("FST", letter + "FST"));
  row["CJMENO"].Set(text(letter + "PRIJMENI") + ' ' + text(letter + "JMENO"));
  // The birth number is the first source of the date; DATNAR stands in when the number yields
  // none.
  row["CDATUMNAR"].Set(DefaultIfEmpty(BirthNumberToDateText(text(letter + "RODC")), text(letter + "DATNAR")));
  row["CREF"].Set(name("REFERENT", letter + "REF"));
  row["CREFVQ"].Set(name("ZAM_BEZ_RC", "UPREFERENT"));
  // Any date at all gives "A". For studies the field is missing and the result is "N", which no
  // column there shows.
  row["CDATUMODESLANI_VYZVOO"].Set(text("DATUMODESLANI_VYZVOO").isEmpty() ? "N" : "A");
  // The date of sending is tested first, so a decision not yet sent reads "Neodesláno" whatever
  // DORUCENO_ROZHOD holds. Once sent, anything but "A" in that field, an empty value included,
  // reads "Nedoručeno".
  row["CSTAVDORUCROZHOD"].Set(text("DATUMODESLANI_ROZHOD").isEmpty() ? "Neodesláno"
                              : text("DORUCENO_ROZHOD") == "A"       ? "Doručeno"
                                                                     : "Nedoručeno");
}

// The swatch of the legend that the cell takes its colour from; null = none.
static const TShape* MarkOf(TFOdvolani& f, const QString& column) {
  // This has to come before the fields are read, since the statement for studies does not select
  // the ones used below.
  if (!WorksOnApplications()) return nullptr;
  Dataset& row = f.QOdvVyber;
  const auto is = [&](const char* field, const char* value) { return row[field].Text() == value; };
  if (column == "UFAK") {
    // The faculty is tested before the university: with 2 appeals at the faculty and 3 at the
    // university the cell takes shLegOdv04, with 1 and 3 it takes shLegOdv06.
    if (row["SUMODVOLANINAFAK"].AsInt() >= 2) return &f.shLegOdv04;
    if (row["SUMODVOLANINAVQ"].AsInt() >= 2) return &f.shLegOdv06;
  } else if (column == "CJMENO") {
    // The first match wins. An excluded row without a date of result takes shLegOdv01, and a
    // result "N" shows its colour only once the date is filled in.
    if (is("UPVYRAZEN", "A")) return &f.shLegOdv01;
    if (row["UPDVYSLEDEK"].IsNull()) return &f.shLegOdv02;
    if (is("UPVYSLEDEK", "N")) return &f.shLegOdv03;
  } else if (column == "USKR") {
    // The swatch has to be visible as well, so that no cell bears a colour missing from the
    // legend.
    if (f.shLegOdv05.Visible() && is("UVPRDOPLNOVACI", "A")) return &f.shLegOdv05;
  } else if (column == "CFST") {
    if (is("UPMTYPOSOBYAN", "A")) return &f.shLegOdv07;
  }
  return nullptr;
}

// ---- reading it

void SetOpenQOdvVyber() {
  TFOdvolani& f = *FOdvolani;
  if (f.Editing()) {
    // The row under an edit must not change, so the wish is only noted. The cancel button of the
    // edit looks at this mark once the edit has ended and refreshes the list then.
    CurrentFilters[CurrentAgendaTable].Zmeneno = true;
    return;
  }
  f.ShowFilterAndSort();
  // It lasts to the end of the function and so covers the closing, the new columns, the reopening
  // and the followers.
  const Dataset::Hold hold(f.QOdvVyber);
  f.QOdvVyber.Close();
  f.QOdv1.Close();
  // The columns are arranged while the query is closed, before the statement for the same agenda
  // is built.
  ArrangeColumns(f);
  if (WorksOnApplications()) FollowCorrectedApplications();
  f.SelectionColumns = BuildListStatement(f.QOdvVyber, SelectedColumns());
  // The tags are applied to an opened query; after a failed opening there are no new fields to
  // tag.
  if (OpenQuery(f.QOdvVyber)) ApplyFieldGroupTags(f.QOdvVyber, f.AppealFieldGroups);
  CurrentFilters[CurrentAgendaTable].Zmeneno = false;
  // The jump window gets the reopened query only if it exists and is visible; otherwise The() is
  // not called at all.
  if (const TForm* jump = FindForm("FSkok"); jump && jump->Visible()) TFSkok::The().NapojNaData(f.QOdvVyber);
  // The followers come after the opening, because they read the current key and load their own
  // data by it.
  AppealFollower::Tell(AgendaEvent::NewList);
  NastavONotes();
}

void RefreshAppealSelection(const SelectionRefresh& refresh) {
  // The edit is tested here too, before RefreshSelection receives QOdvVyber and could move it away
  // from the edited row.
  if (FOdvolani->Editing()) {
    CurrentFilters[CurrentAgendaTable].Zmeneno = true;
  } else {
    RefreshSelection(FOdvolani->QOdvVyber, refresh, SetOpenQOdvVyber);
  }
}

static const AppealCommands commands([](TFOdvolani& f) {
  // These names must match the fields that CalculateRow sets. A field added there needs an entry
  // here, and one in a column table if the grid is to have it.
  const std::pair<const char*, int> calculated[] = {
    { "CDRUH", 25 },
    { "CFST", 13 },
    { "CJMENO", 60 },
    { "CDATUMNAR", 10 },
    { "CREF", 20 },
    { "CREFVQ", 20 },
    { "CDATUMODESLANI_VYZVOO", 20 },
    { "CSTAVDORUCROZHOD", 20 },
  };
  for (const auto& [name, size] : calculated) f.QOdvVyber.AddCalculated(name, DataType::Text, size);
  f.GOdvVyber.SetRowSelect(true);
  f.QOdvVyber.CalcFields = [&f] { CalculateRow(f.QOdvVyber); };
  // Colour and hint both ask MarkOf, so they cannot disagree; a cell without a mark keeps its
  // usual look and has an empty hint.
  f.GOdvVyber.OnCellStyle = [&f](Field& field, CellStyle& style) {
    if (const TShape* mark = MarkOf(f, field.Name)) DrawColoredCell(field, style, mark->Ground());
  };
  f.GOdvVyber.OnCellHint = [&f](Field& field) {
    const TShape* mark = MarkOf(f, field.Name);
    return mark ? mark->Hint : QString();
  };
  f.MoveIn(f.GOdvVyber);
});
