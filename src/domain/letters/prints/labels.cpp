/*
 * Prints sticky labels in two halves. PrintAddressLabels and PrintIdentLabels choose the columns,
 * and PrintLabelsOf adds the table, conditions and order and passes the rows to PrepareLabelPrint.
 * PrintAddressLabel and PrintIdentLabel then draw one row each on the open page, in the rectangle
 * that AreaOf derives from CurrentLabelFormat. The column aliases join the halves: what a drawing
 * function reads by name, the select must supply.
 */
#include "domain/letters/prints/labels.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/code128_text.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/filters/filtered_list.h"
#include "domain/letters/engine/letter_address.h"
#include "domain/letters/engine/letter_lines.h"
#include "domain/letters/prints/label_formats.h"
#include "domain/letters/prints/print_reports_window.h"
#include "domain/persons/birth_numbers_and_addresses.h"
#include "domain/persons/person_facts.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

// ---- the rows

// "@" in the columns stands for the agenda's letter.
static void PrintLabelsOf(QString columns, const QString& ident, ReportType type) {
  const QString letter = WorksOnApplications() ? "U" : "S";
  const tCo list = !WorksOnApplications() ? tbSTUD : RunningProgram == 'O' ? tbODVONUCHA : tbNUCHA;
  const QString caption = "Nelze otevřít dotaz pro sestavu";
  // Without an ident the statement has no :LABEL_ID, so there is nothing to bind.
  const QVariantMap key = ident.isEmpty() ? QVariantMap() : QVariantMap{ { "LABEL_ID", ident } };
  QString table = TableNames[list];
  // A single application that is not in the list's own table is taken from AUCHA.
  if (WorksOnApplications() && !ident.isEmpty() &&
      Value("select count(*) from " + table + " where UIDENT = :LABEL_ID", key, caption).toInt() == 0)
    table = "AUCHA " + table;  // the filters may name the list's table
  const QString which = ident.isEmpty() ? OrderOfList(list, letter + "IDENT") : " and " + letter + "IDENT = :LABEL_ID";
  // The list's conditions hold for a single ident as well, so a record that fails them gives no
  // label. "1 = 1" lets them, and the condition on the ident, begin with "and".
  const QString listed = "1 = 1" + AndListConditions(list);
  QueryRows rows =
      Rows("select " + columns.replace('@', letter) + " from " + table + " where " + listed + which, key, caption);
  PrepareLabelPrint({ .Rows = rows, .Type = type, .Faculty = CurrentFaculty });
}

// Both places take the same column: for ULICE the choice is between UULICEP2 and UULICE.
static QString ApplicantsContact(const QString& column) {
  return QString("decode(UUJAKAADR, '2', U%1P2, U%1)").arg(column);
}

// As AddressOfHall gives it to letters.
static QString HallColumn(const QString& column) {
  // The code for which PrintAddressLabel leaves out the country.
  if (column == "STAT") return "'203'";
  if (column == "BYT") return "k.NAZEV || nvl2(SKOLPOKOJ, ', pokoj ' || SKOLPOKOJ, null)";
  if (column != "ULICE") return "k." + column;
  // The house number is added unless the street already ends in it: "Dlouhá" with 12 becomes
  // "Dlouhá 12", and "Dlouhá 12" stays. When CPORI is null the pattern is a bare '%', which
  // matches the street, so nothing is added.
  return "k.ULICE || case when k.ULICE not like '%' || k.CPORI then ' ' || k.CPORI end";
}

// Gives the SQL for one part of the address; the "@" is left for PrintLabelsOf to replace. For
// studies SJAKAADR chooses the source. With 'K' but a hall that has no MESTO, the case falls
// through to decode, where 'K' matches nothing and the plain S column is used.
static QString AddressColumn(const QString& column, bool permanent) {
  if (permanent) return "@" + column;
  if (WorksOnApplications()) return ApplicantsContact(column);
  return QString(R"(
      case when SJAKAADR = 'K' and SKOLEJ in (select KOD from KOLEJ where MESTO is not null)
           then (select %3 from KOLEJ k where k.KOD = SKOLEJ)
           else decode(SJAKAADR, '2', S%1P2, 'P', S%1P, 'S', %2, S%1) end)")
      .arg(column, column == "MESTO" ? "SDS" : "null", HallColumn(column));
}

// The callback turns a bare column name into SQL, while the aliases are fixed here, so the drawing
// code reads the same names whatever the source.
static QStringList AddressColumns(const std::function<QString(const QString& column)>& address) {
  return {
    address("ULICE") + " ADR", address("PSC") + " PSC",
    address("MESTO") + " MES", address("STAT") + " KOD",
    address("BYT") + " BYT",   "(select nvl(z.ANAZEV, z.NAZEV) from ZEM z where z.KOD = " + address("STAT") + ") ZEM"
  };
}

QStringList AppealAddresseeColumns() {
  const auto own = [](const QString& column) {
    // This decode has no default: for another type of person the applicant's surname and titles
    // become null, and UJMENO alone carries the whole name from UPMJMENOZAST.
    return "decode(nvl(UPMTYPOSOBY, '0'), '0', U" + column + ") U" + column;
  };
  // Three sources in turn: the UPM columns when another person is named and UPMMESTO is filled,
  // the applicant's contact address when the appeal gives neither street nor town, and otherwise
  // the appeal's own UP columns.
  const auto address = [](const QString& column) {
    return QString(R"(
      case when nvl(UPMTYPOSOBY, '0') <> '0' and UPMMESTO is not null then %1
           when UPULICE is null and UPMESTO is null then %2 else UP%3 end)")
        .arg(column == "BYT" ? "null" : "UPM" + column, ApplicantsContact(column), column);
  };
  return QStringList{ "decode(nvl(UPMTYPOSOBY, '0'), '0', UJMENO, UPMJMENOZAST) UJMENO", own("PRIJMENI"), own("TITUL"),
                      own("TITULZA"), "decode(nvl(UPMTYPOSOBY, '0'), '0', URODC) RODC" } +
         AddressColumns(address);
}

void PrintAddressLabels(const QString& ident, bool permanentAddress) {
  const bool applicants = WorksOnApplications();
  QStringList columns = { applicants ? "UJMENO || ' ' || UPRIJMENI JM"
                                     : "trim(STITUL || ' ' || SJMENO || ' ' || SPRIJMENI) JM",
                          "@CJ CJ, @IDENT IDENT, @FAK" };
  // The rectorate writes to whom the appeal names.
  if (RunningProgram == 'O' && applicants && !permanentAddress)
    columns += AppealAddresseeColumns();
  else
    columns += QStringList("@RODC RODC, @TITUL, @JMENO, @PRIJMENI, @TITULZA") +
               AddressColumns([&](const QString& column) { return AddressColumn(column, permanentAddress); });
  PrintLabelsOf(columns.join(", "), ident, ReportType::AddressLabels);
}

// The names of codes come from subselects, so an unknown code leaves its cell empty, where a plain
// join would lose the label.
void PrintIdentLabels(const QString& ident) {
  PrintLabelsOf(
      QString("@PRIJMENI PRI, @JMENO JM, @TITUL TIT, @RODC RODC, @DATNAR NAR, ") +
          (WorksOnApplications() ? "UCJ CJ, UFAK, UTITUL, UTITULZA, " : "") +
          "(select d.NAZEV from DRUH d where d.KOD = @DRUH) DRU, (select f.NAZEV from FST f where f.KOD = @FST) FST, @OBOR OBO, @STUPR SPR",
      ident, ReportType::IdentLabels);
}

// ---- one label

namespace {
struct LabelArea {
  QRect Text;  // at least a millimetre inside the label, and inside what the printer reaches
  int Padding;
};
}  // namespace

static LabelArea AreaOf(const LabelPlace& place) {
  const LabelFormat& format = CurrentLabelFormat;
  // Printer units in a millimetre, with the resolution rounded to whole hundreds per inch: a page
  // 4716 units wide gives 6, so 600 / 25.4 = 23.62.
  const double millimetre = qRound(PrintPageWidth() / 786.0) * 100 / 25.4;
  // Half the difference between the sheet and the drawable width, taken as the strip that the
  // printer cannot reach on either side. In the same example (4960.6 - 4716) / 2 gives 122.
  const int borderX = qRound((210 * millimetre - PrintPageWidth()) / 2);
  const int borderY = qRound((298 * millimetre - PrintPageHeight()) / 2);
  // The part of that strip which the sheet's own margin doesn't cover, but at least a millimetre.
  // With a border of 122, a margin of 0 gives 122; a margin of 5 mm leaves 4, so 24 is used.
  const int padX = std::max(qRound(borderX - format.LeftMargin * millimetre), qRound(millimetre));
  const int padY = std::max(qRound(borderY - format.TopMargin * millimetre), qRound(millimetre));
  // Places count from 1 and drawing starts at the printable corner, hence the - 1 and the
  // subtracted border.
  const QRect label(
      qRound(((format.Width + format.ColumnGap) * (place.Column - 1) + format.LeftMargin) * millimetre - borderX),
      qRound(((format.Height + format.RowGap) * (place.Row - 1) + format.TopMargin) * millimetre - borderY),
      qRound(format.Width * millimetre), qRound(format.Height * millimetre));
  return { label.adjusted(padX, padY, -padX, -padY), padX };
}

// Sets the largest size, from the font's own down, whose line is lower than the limit.
static int SetFontLowerThan(int limit, PrintFont font) {
  // Each size is set before it is measured, so the chosen font is still set on return and callers
  // can ask for LineHeight at once. Size 1 is accepted even if it is too high.
  for (SetPrintFont(font); font.Size > 1 && LineHeight() >= limit; SetPrintFont(font)) --font.Size;
  return font.Size;
}

namespace {
struct CodeLine {
  QString Barcode = {}, Reference = {};
};
}  // namespace

static CodeLine CodeLineOf(Dataset& row, const AddressLabelOptions& options) {
  const QString number = row["CJ"].Text().trimmed();
  if (!SameCode(Settings().UniversityInstallation, options.Faculty))
    return { options.Barcode ? row["IDENT"].Text().trimmed() : QString(),
             options.ReferenceNumber ? "č.j. " + number : QString() };
  // The prefix is added only where it is missing. From "PŘ VQVESK/123/2024 X" the bar code takes
  // what follows the office, up to four characters after the first slash: "123/2024".
  const QString reference = number.startsWith("PŘ") ? number : "PŘ " + number;
  const QString office = "VQVESK/";
  const QString code = reference.contains(office) ? reference.section(office, 1) : reference.mid(5);
  return { code.contains('/') ? code.left(code.indexOf('/') + 5) : code, reference };
}

// Returns the y below the line, which stays inside the room.
static int PrintLabelCodeLine(const CodeLine& line, const QRect& room, int addressSize) {
  int x = room.left();
  int y = room.top();
  int belowBars = y;
  if (!line.Barcode.isEmpty()) {
    // The limit itself is excluded, so + 1 allows bars exactly as high as the room.
    SetFontLowerThan(room.height() + 1, { .Size = 21, .Name = "Code 128" });
    // PrintTextFitted moves the y it is given below the text. The bars therefore get their own
    // copy, and y goes down only a third of their height, so the reference stands beside them.
    x = PrintTextFitted(EncodeCode128(line.Barcode), belowBars, { x, room.width() });
    y += LineHeight() / 3;
  }
  SetLetterFont({ .Size = std::min(9, addressSize) });
  if (!line.Reference.isEmpty())
    PrintTextFitted((line.Barcode.isEmpty() ? "" : " ") + line.Reference, y, { x, std::max(1, room.right() - x) });
  return std::max(y, belowBars);
}

void PrintAddressLabel(Dataset& row, const LabelPlace& place, const AddressLabelOptions& options) {
  const auto column = [&](const char* name) { return row[name].Text().trimmed(); };
  const QRect area = AreaOf(place).Text;
  const CodeLine code = CodeLineOf(row, options);
  const bool hasCode = !code.Barcode.isEmpty() || !code.Reference.isEmpty();
  QString name = WorksOnApplications() ? GetPersonNameWithTitles(row, "---").Name : column("JM");
  if (const QString born = BirthNumberToYear(column("RODC")); options.YearOfBirth && !born.isEmpty())
    name += ", *" + born;
  QStringList lines = { name, column("BYT"), column("ADR") };
  // Without this an address with no BYT would have a blank line in the middle.
  if (lines[1].isEmpty()) lines.removeAt(1);

  // Name, flat, street, town and country make five lines at most; the rest of the divisor is
  // space, larger when a code line is needed. An area 540 high gives a limit of 100, or 94 with a
  // code.
  const int size =
      SetFontLowerThan(qRound(area.height() / (hasCode ? 5.75 : 5.4)), { .Size = 12, .Bold = true, .Name = "Arial" });
  const int line = LineHeight();
  int y = area.top() + qRound(line * 0.2);
  // The code gets what remains above the address lines, the town and the country. The country's
  // line is kept free even when it is not printed.
  if (hasCode) y = PrintLabelCodeLine(code, area.adjusted(0, 0, 0, -int(lines.size() + 2) * line), size);
  // The code line has changed the font, so the address font must be set again.
  SetLetterFont({ .Size = size, .Bold = true });
  for (const QString& text : lines) PrintTextFitted(text, y, { area.left(), area.width() });
  // The postal code moves only this copy, so the town is printed on the same line.
  int sameLine = y;
  const int x = PrintTextFitted(FormatPostalCode(column("PSC"), column("KOD")), sameLine, { .X = area.left() });
  PrintTextFitted("  " + column("MES"), y, { x, std::max(1, area.right() - x) });
  if (column("KOD") != "203") PrintTextFitted(column("ZEM"), y, { area.left(), area.width() });
}

void PrintIdentLabel(Dataset& row, const LabelPlace& place) {
  constexpr int kSmallest = 14;
  const auto column = [&](const char* name) { return row[name].Text().trimmed(); };
  const auto [area, padding] = AreaOf(place);
  const int width = (area.width() - padding) / 2;
  const int main = SetFontLowerThan(qRound(area.height() / 4.4), { .Size = 20, .Bold = true, .Name = "Arial" });
  const int small = std::min(main, kSmallest);
  // Measured while the main font is still set; the next line changes it.
  const int line = LineHeight();
  SetLetterFont({ .Size = small, .Bold = true });
  // Small text starts lower by the difference in line height, to end level with the large text
  // beside it. It is 0 when the main size is already 14 or less.
  const int shift = line - LineHeight();
  const QString title = WorksOnApplications() ? GetPersonNameWithTitles(row, "---IDSTITEK").Name : column("TIT");
  const QString born = DefaultIfEmpty(BirthNumberToDateText(column("RODC")), DateToText(row["NAR"].AsDay()));
  const std::tuple<QString, QString, int> lines[] = { { column("DRU"), column("PRI"), main },
                                                      { column("FST"), column("JM"), main },
                                                      { column("OBO"), title, small },
                                                      { column("SPR"), born, main } };
  int y = area.top() + qRound(shift * 0.2);
  const auto cell = [&, shift](const QString& text, int x, int size) {
    SetLetterFont({ .Size = size, .Bold = true });
    // A copy, so the first cell of a row does not move y for the second.
    int top = y + (size == main ? 0 : shift);
    PrintTextFitted(text, top, { x, width });
  };
  for (const auto& [study, person, size] : lines) {
    cell(study, area.left(), small);
    cell(person, area.left() + width + padding, size);
    y += line;
  }
}
