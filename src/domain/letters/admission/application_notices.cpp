/*
 * Prints two notices to an applicant: VYZVOV lists what the application lacks, and VYZVPR asks for
 * a sports doctor's confirmation. Both build their wording on NoticeWording, print the head and
 * title, and leave the remaining paragraphs and the signature to PrintClosing. VYZVPR also sets a
 * row of reference details in four columns below the head.
 */
#include "domain/letters/admission/application_notices.h"

#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/separated_text.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/letters/admission/application_of_letter.h"
#include "domain/letters/engine/letter_frame.h"
#include "domain/letters/engine/letter_sample.h"
#include "platform/house.h"
#include "shell/faculty_parameters.h"

static LetterWording NoticeWording(const LetterInputs& letter) {
  LetterWording text = WordingFor(letter, "application_notices");
  // An application without a filing day prints "?", so that the gap shows in the sentence.
  text.Add({ { "filed", DefaultIfEmpty(ApplicationOf(letter.Person).Filed, "?") } });
  return text;
}

void GenerateVYZVOV(const LetterInputs& letter, const MissingElements& missing) {
  LetterWording text = NoticeWording(letter);
  // Only the text in the letter's language is used, so the caller has to fill that one.
  text.Add({ { "missing", letter.English ? missing.English : missing.Czech } });
  int y = BeginLetterWithHead(letter, { .ReferenceLine = true, .ExtraLine = text("common.aboveAddress") });
  PrintLineRepeated(2, y);
  PrintTitle(text("title"), y);
  PrintClosing(letter, y, { .Paragraphs = text.Paragraphs("VYZVOV"), .LinesBelow = 0 });
}

static QString ReferentLine(const QString& code) {
  QueryRows referent = Rows("select NAZEV, TELEFON, EMAIL from REFERENT where KOD = :CODE", { { "CODE", code } });
  const QStringList parts = { referent["NAZEV"].Text(), referent["TELEFON"].Text(), referent["EMAIL"].Text() };
  // Without an e-mail the empty parts are dropped, so a name alone has no trailing slashes. With
  // an e-mail every part keeps its place, and a missing telephone leaves two slashes in a row.
  return parts.last().isEmpty() ? JoinFilled(parts, "/") : parts.join('/');
}

// Each cell keeps to its column.
static void PrintReferenceRow(const std::array<QString, 4>& cells, int& y) {
  // The first three columns start at fixed places; the last start is worked out from its own text,
  // so that the cell ends at the right edge.
  const int starts[] = { PrintLeftMargin(), GetAlignedX({}, 15), PrintPageWidth() / 2,
                         GetAlignedX(cells[3], kAtRight) };
  for (size_t i = 0; i < cells.size(); ++i) {
    // Each cell gets its own copy of y, so all four start at the same height and y moves down
    // once, after the loop.
    int top = y;
    // A cell may reach to the next column less half a line: starts of 100 and 300 with a line of
    // 20 leave a width of 190. The last cell has no next column and passes 0.
    PrintTextFitted(cells[i], top, { starts[i], i == 3 ? 0 : starts[i + 1] - starts[i] - LineHeight() / 2 });
  }
  y += LineHeight();
}

void GenerateVYZVPR(const LetterInputs& letter, const SportsDoctorNotice& notice) {
  const LetterPerson& person = letter.Person;
  // These parameters are read without naming a faculty, while the address below is that of the
  // applicant's faculty.
  const TParamsF& office = GetFacultyParams();
  LetterWording text = NoticeWording(letter);
  text.Add({ { "validUntil", notice.ValidUntil },
             { "submitBy", notice.SubmitBy },
             { "nextYear", person["SKR"] },
             { "facultyAddress", GetCodeListColumn("FAK", person["FAK"], "ADRESATISK") } });
  // The letter's own number comes first, then the one stored with the person, then "?".
  const QString number = DefaultIfEmpty(letter.ReferenceNumber, DefaultIfEmpty(person["CJ"], "?"));

  int y = BeginLetterWithHead(letter);
  SetLetterFont({ .Size = LetterBaseSize() - 1 });
  PrintLineRepeated(4, y);
  // The labels and the values are two separate calls, so the order of the cells must match: the
  // second label belongs to number, the third to the referent. The first value stays blank.
  PrintReferenceRow({ text("yourReference"), text("ourReference"), text("responsible"),
                      letter.English ? office.KdeTiskA : office.KdeTisk },
                    y);
  PrintReferenceRow({ "", number, ReferentLine(person["REF"]), DateToText(Clock().date()) }, y);
  PrintLineRepeated(2, y);
  PrintTitle(text("titleVYZVPR"), y);
  PrintParagraph(text("receipt"), y);
  PrintClosing(letter, y, { .Paragraphs = text.Paragraphs("VYZVPR"), .Marked = true, .LinesBelow = 4 });
}

static const LetterSample defects("VYZVOV", { .Program = 'U' }, [](const LetterInputs& letter) {
  GenerateVYZVOV(letter, { "chybí podpis uchazeče a adresa místa trvalého pobytu.",
                           "the signature and the address of permanent residence." });
});
static const LetterSample doctor("VYZVPR", { .Program = 'U' }, [](const LetterInputs& letter) {
  GenerateVYZVPR(letter, { .ValidUntil = "31.08.2027", .SubmitBy = "15.01.2027" });
});
