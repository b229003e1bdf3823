/*
 * Turns the shares of a test's answers into one table and puts it out twice, as a text file
 * separated by semicolons and as a drawn page. The file is written first and the page drawn after
 * it, both from the same DistractorStatistics. They share ShareText for the figures and kColumns
 * for the headings, whose order is that of QuestionShares, so these must change together.
 */
#include "domain/letters/admission/distractor_statistics.h"

#include "common/text/dates_and_holidays.h"
#include "common/text/text_file_output.h"
#include "common/text/text_functions.h"
#include "domain/letters/engine/letter_sample.h"
#include "domain/letters/engine/letter_text_layout.h"
#include "platform/house.h"
#include "shell/session_state.h"

static const QStringList kColumns = { "1", "2", "3", "4", "5", "0/nic", "Pl", "Ph", "ULI" };

// In the first six columns 0 gives an empty text; in the last three 0 is a real value and -1
// stands for none. Other shares are rounded to two places, so 54.167 is formatted as 54.17, and
// padded to the six characters of 100,00.
static QString ShareText(const QuestionShares& shares, int column) {
  const double share = shares[column];
  if (share == (column < 6 ? 0 : -1)) return {};
  const QString text = FormatDecimal(-2, true, std::nearbyint(share * 100) / 100);
  return PadLeft(share == std::trunc(share) ? text + ",00" : text, 6);
}

static void WriteTable(const DistractorStatistics& statistics) {
  QStringList lines = { statistics.Group + ";" + statistics.Applicants + ";;;;;;;;", ";" + kColumns.join(';') };
  for (const QuestionShares& shares : statistics.Questions) {
    // Two heading lines are in the list already, so the first question gets 2 - 1 = 1.
    QString line = QString::number(lines.size() - 1);
    for (int column = 0; column < kColumns.size(); ++column) line += ";'" + ShareText(shares, column) + "'";
    lines << line;
  }
  // A slash in the group or the subject would be read as a folder, so both kinds become hyphens;
  // WorkDir keeps its own.
  QString name = "distraktory_" + statistics.Group + "_" + statistics.Subject + ".csv";
  WriteTextFile(WorkDir + name.replace('/', '-').replace('\\', '-'), lines);
}

static void DrawTable(const DistractorStatistics& statistics) {
  BeginLetter({ .LetterFontName = "Arial" });
  SetLetterFont({ .Size = 11 });
  int y = LineHeight();
  const auto pair = [&](const QString& bold, const QString& beside, int code) {
    SetLetterFont({ .Bold = true });
    PrintLineBeside(bold, y);
    SetLetterFont({ .Bold = code == kCentred });
    PrintLetterLine(beside, y, { .Code = code });
    SetLetterFont({});
  };
  // The height is a copy, so the texts of one row leave y alone and the code below moves it on.
  const auto at = [&](int x, const QString& text, int top) { PrintTextFitted(text, top, { .X = x }); };
  PrintLetterLine("Statistika přijímacích testů - distraktory pro předmět", y);
  PrintLineRepeated(2, y);
  pair("Výsledky testů z PŘ - četnost distraktorů", CurrentLogin + ", " + DateToText(Clock().date()), kAtRight);
  PrintLineRepeated(1, y);
  pair(statistics.Group, "počet uchazečů: " + statistics.Applicants, kAtRight);
  pair("Rok " + statistics.Year, statistics.Subject.toUpper(), kCentred);
  DrawHorizontalLine(PrintLeftMargin(), PrintPageWidth() - PrintLeftMargin(), y);
  PrintLineRepeated(1, y);

  at(400, "Otázka", y + LineHeight() / 2);
  at(2000, "Odpověd (četnost v %)", y);
  y += LineHeight();
  const int heads[] = { 1125, 1525, 1925, 2325, 2725, 3075, 3525, 3925, 4300 };
  for (int column = 0; column < kColumns.size(); ++column) at(heads[column], kColumns[column], y);
  y += LineHeight();
  const int half = OutputCanvas().TextWidth("100,00") / 2;
  int number = 0;
  for (const QuestionShares& shares : statistics.Questions) {
    BreakPageIfFull(y);
    at(500, QString::number(++number), y);
    for (int column = 0; column < kColumns.size(); ++column) {
      // Trimmed, because the padding would count in the width measured below.
      const QString text = ShareText(shares, column).trimmed();
      SetLetterFont({ .Bold = column == 0 });
      // Aligns the right edges: whatever its length, a figure of column 2 ends at 1925 + half.
      at(1125 + column * 400 + half - OutputCanvas().TextWidth(text), text, y);
    }
    y += LineHeight();
  }
  PrintLineRepeated(1, y);
  SetLetterFont({ .Size = 10 });
  PrintFormattedParagraph(
      "Otázky jsou vztaženy k základní variantě a očíslovány relativně podle zařazení předmětu v testu. Odpověď č. 1 (druhý sloupec) je správná.",
      y, { .LineGap = 25, .Justify = false });
}

void PrintDistractorStatistics(const DistractorStatistics& statistics) {
  WriteTable(statistics);
  DrawTable(statistics);
}

static const LetterSample sample("TEST-distractors", { .Program = 'U', .On = LetterSample::Surface::FinePdf },
                                 [](const LetterInputs&) {
                                   // Calls DrawTable directly, so drawing the sample writes no
                                   // file.
                                   DrawTable({ "Biologie", "Všeobecné lékařství", "412", "2027",
                                               std::vector<QuestionShares>(
                                                   25, { 54.167, 12, 0, 12.5, 8.333, 12.999, 100, 25, 75 }) });
                                 });
