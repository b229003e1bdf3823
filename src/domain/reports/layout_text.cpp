/*
 * Reads and writes the text of report layouts and moves it between the rows of SESTAVA and the
 * report in memory. Loading parses the text, settles which sort is in force, and only then puts
 * the bands into the report, because group bands fit just the sort they were saved with. Saving
 * writes the text and the sort columns together, after checking that the row still holds the text
 * that was loaded. The definition carries that text from load to save, so the one returned by a
 * save must be used for the next.
 */
#include "domain/reports/layout_text.h"

#include "common/sql/row_helpers.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/reports/default_bands.h"
#include "domain/reports/layout_lines.h"
#include "platform/house.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

// ---- the text

QStringList SplitLayoutText(const QString& text) {
  QStringList lines = QString(text).replace("\r\n", "\n").split('\n');
  // The closing line break leaves one empty string at the end, which is no line of the layout.
  if (lines.last().isEmpty()) lines.removeLast();
  return lines;
}

static std::optional<TReportBand> ReadBandLine(const QString& line) {
  // The digit is the kind plus 1, so "*1" is kind 0. A character that is no digit gives -2 and is
  // refused below.
  const int kind = GetCharAt(line, 2).digitValue() - 1;
  bool isNumber = false;
  const int level = line.mid(3, 2).trimmed().toInt(&isNumber);
  if (!isNumber || kind < 0 || kind > int(BandKind::SubDetail)) return {};
  // Only groups are limited by kGroupLevels; the level of other bands is taken as it stands.
  if (BandKind(kind) == BandKind::Group && (level < 0 || level >= kGroupLevels)) return {};
  return TReportBand{ .Kind = BandKind(kind), .Level = level };
}

ReportLayout ReadLayoutText(const QString& text) {
  ReportLayout layout;
  QStringList* section = nullptr;
  for (const QString& line : SplitLayoutText(text).mid(1)) {  // the first line is reserved
    if (line.isEmpty()) continue;
    const QChar marker = GetLayoutMarker(line);
    if (marker == '*') {
      const auto band = ReadBandLine(line);
      layout.Damaged = !band || layout.Bands.size() == kMostBands;
      if (!layout.Damaged) layout.Bands.push_back(*band);
      // Items must wait for the next $ line. The old pointer would also be unusable, since
      // push_back may move the bands.
      section = nullptr;
    } else if (layout.Bands.empty()) {
      // Before the first band only one sort is accepted, opened by its % line; each line after it
      // must hold a column.
      if (marker == '%' && !layout.Sort) {
        layout.Sort.emplace();
      } else if (layout.Sort && !GetSortItemColumn(line).isEmpty()) {
        *layout.Sort << line;
      } else {
        layout.Damaged = true;
      }
    } else if (marker == '$') {
      // Any other $ line opens the footer.
      section = line.startsWith("$HLAVA") ? &layout.Bands.back().HeaderLines : &layout.Bands.back().FooterLines;
    } else if (section && IsLayoutItemWhole(line)) {
      *section << line;
    } else {
      layout.Damaged = true;
    }
    if (layout.Damaged) return layout;
  }
  // No band is ever written without items: such a text was cut short.
  layout.Damaged = !layout.Bands.empty() && (!section || section->isEmpty());
  return layout;
}

QString WriteLayoutText(const ReportLayout& layout) {
  // The empty string becomes the reserved first line, which ReadLayoutText skips.
  QStringList lines{ "" };
  if (layout.Sort) lines << "%Trideni" << *layout.Sort;
  for (const TReportBand& band : layout.Bands) {
    if (band.Kind == BandKind::Group && !layout.Sort) continue;
    // The level is padded to two places on the right, so kind 2 with level 0 gives "*3 0 ", as
    // ReadBandLine expects.
    lines << QString("*%1 %2").arg(int(band.Kind) + 1).arg(band.Level, -2);
    if (!band.HeaderLines.isEmpty()) lines << "$HLAVA" << band.HeaderLines;
    if (!band.FooterLines.isEmpty()) lines << "$PATA " << band.FooterLines;
  }
  return lines.join("\r\n") + "\r\n";
}

// ---- the row

bool MayChangeReportOf(const QString& owner) { return IsRestrictedMode || owner.isEmpty() || owner == CurrentLogin; }

static void TakeSavedSort(const QStringList& sort, Dataset& row, InformaceOSestavach& report) {
  report.SortLines = sort;
  // Rebuilds the select list from the saved sort, dropping the columns of the previous one.
  CollectSelectColumns(sort, report.Select, false);
  report.OrderBy = row["NADORDERBY"].Text();
  report.SortCaption = row["TEXTTRIDENI"].Text();
  // Without a stored order the clause and its caption are put together from the sort lines.
  if (report.OrderBy.isEmpty()) {
    QStringList columns, captions;
    for (const QString& line : sort) {
      // Taken raw from column 55, because GetSortItemColumn would strip DESC and NULLS LAST.
      columns << CopyFrom(line, 55);
      captions << GetSortItemCaption(line);
    }
    report.OrderBy = columns.join(',');
    report.SortCaption = captions.join(',');
  }
  // When the row has none, the value already in the report stays.
  if (!row["PODORDERBY"].IsNull()) report.PodOrderBy = row["PODORDERBY"].Text();
}

static ReportDefinition TakeRow(Dataset& row, InformaceOSestavach& report, bool offerSort) {
  const ReportLayout layout = ReadLayoutText(row["POPIS"].Text());
  // A layout saved without a sort matches only a report that has no sort lines.
  bool sortMatches = layout.Sort.value_or(QStringList()) == report.SortLines;
  const QString question =
      "Sestava byla vytvořena pro třídění " + row["TEXTTRIDENI"].Text() + "; chcete použít uložené třídění";
  if (layout.Sort && !sortMatches && offerSort && AskYesNo(question, true)) {
    TakeSavedSort(*layout.Sort, row, report);
    sortMatches = true;
  }
  // Must follow the question above, which may have replaced the sort.
  FillGroupLevels(report);
  report.TZ = layout.Bands;
  // Groups of another sort do not fit the one in force, so they are removed, and a report with a
  // detail band gets default bands instead.
  if (!sortMatches) {
    std::erase_if(report.TZ, [](const TReportBand& band) { return band.Kind == BandKind::Group; });
    if (report.Band(BandKind::Detail)) AddDefaultBands(report, false);
  }
  if (layout.Damaged) ShowMsg("Chyba v uloženém popisu sestavy");
  // A damaged layout may not be saved over the row, because the bands after the fault would be
  // lost.
  return { .Rid = row["RID"].AsInt(),
           .Name = row["NAZEV"].Text(),
           .Graphic = row["TYPTISKU"].Text() == "G",
           .Columns = row["SLOUPCU"].IsNull() ? 80 : row["SLOUPCU"].AsInt(),
           .SaveSort = layout.Sort && sortMatches,
           .MaySave = !layout.Damaged && MayChangeReportOf(row["RKDO"].Text()),
           .StoredText = row["POPIS"].Text() };
}

ReportDefinition LoadReportLayout(int rid, InformaceOSestavach& report, bool offerSort) {
  const QString unreadable = "Nelze otevřít popis sestavy";
  report.TZ.clear();
  try {
    for (Dataset& row : Rows("select * from SESTAVA where RID = :RID", { { "RID", rid } }, unreadable))
      return TakeRow(row, report, offerSort);
    ShowMsg(unreadable);
  } catch (const Error& error) {
    ShowMsg(error.Text);
  }
  // Reached after a message, when there is no such row or reading failed; the number is kept, but
  // saving over the row is barred.
  return { .Rid = rid, .MaySave = false };
}

ReportDefinition NewReportLayout(InformaceOSestavach& report) {
  report.TZ.clear();
  FillGroupLevels(report);
  AddDefaultBands(report, true);
  // Rid stays 0, which makes SaveReportLayout insert a row.
  return { .Name = "Sestava - " + Clock().toString("dd.MM.yyyy hh:mm:ss") };
}

bool LosesGroups(const ReportDefinition& definition, const InformaceOSestavach& report) {
  const ReportLayout stored = ReadLayoutText(definition.StoredText);
  // Reads the stored text rather than the report, since TakeRow may already have removed the
  // groups from it.
  return definition.Rid != 0 && (!definition.SaveSort || stored.Sort != report.SortLines) &&
         std::ranges::any_of(stored.Bands, [](const TReportBand& band) { return band.Kind == BandKind::Group; });
}

static void RefuseIfChangedMeanwhile(const ReportDefinition& definition, Dataset& row) {
  const QString wayOut = " Změňte název a použijte \"Uložit jako\".";
  if (row.Empty()) throw Error("Sestavu mezitím někdo vymazal." + wayOut);
  // The owner is checked again, as it may have changed since loading.
  if (row["POPIS"].Text() != definition.StoredText || !MayChangeReportOf(row["RKDO"].Text()))
    throw Error("Sestavu mezitím změnil jiný uživatel." + wayOut);
}

ReportDefinition SaveReportLayout(ReportDefinition definition, const InformaceOSestavach& report) {
  const bool sort = definition.SaveSort;
  const ReportLayout layout{ .Sort = sort ? std::optional(report.SortLines) : std::nullopt, .Bands = report.TZ };
  Query row;
  row.SetSql("select * from SESTAVA where RID = :RID", { { "RID", definition.Rid } });
  try {
    row.Open();
    // Throws inside the try block, so its message also gets the heading added below.
    if (definition.Rid != 0) RefuseIfChangedMeanwhile(definition, row);
    definition.Rid == 0 ? row.Insert() : row.Edit();
    row["NAZEV"].Set(definition.Name.trimmed());
    row["VSELE"].Set(QString(TableNames.at(report.Chosen)));
    // When the sort is not to be saved, these columns are emptied, even if the row had one before.
    row["NADORDERBY"].Set(sort ? report.OrderBy : QString());
    row["PODORDERBY"].Set(sort ? report.PodOrderBy : QString());
    row["TEXTTRIDENI"].Set(sort ? report.SortCaption : QString());
    row["TYPTISKU"].Set(definition.Graphic ? "G" : "T");
    row["SLOUPCU"].Set(definition.Columns);
    // Outside restricted mode whoever saves becomes the owner; in restricted mode the owner in the
    // row is left alone.
    if (!IsRestrictedMode) row["RKDO"].Set(CurrentLogin);
    row["RDT"].Set(GetServerDateTime());
    row["POPIS"].Set(WriteLayoutText(layout));
    row.Post();
  } catch (const Error& error) {
    const QString what = definition.Rid == 0 ? "Novou sestavu se nepodařilo založit" : "Nelze uložit popis sestavy";
    throw Error(what + "\r\n" + error.Text);
  }
  // Read after Post, so that a new report carries its number and the next save edits the same row.
  definition.Rid = row["RID"].AsInt();
  definition.MaySave = true;
  // Taken back from the row, because the next save compares it with what the database returns.
  definition.StoredText = row["POPIS"].Text();
  return definition;
}
