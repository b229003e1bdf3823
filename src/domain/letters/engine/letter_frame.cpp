/*
 * Supplies what letters have in common: the values that their texts may name, and the steps that
 * print them down the page. The printing steps share one y, which each moves below what it has
 * printed, so they have to be called in the order of the page, with BeginLetterWithHead first. A
 * title and a closing look ahead for room before they print, so that neither is cut off from the
 * text it belongs to.
 */
#include "domain/letters/engine/letter_frame.h"

#include "common/program_kind.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/separated_text.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/letters/czech_wording.h"
#include "domain/rules/offered_courses.h"
#include "domain/rules/study_codes.h"
#include "platform/house.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

QVariantMap NamesOfSchool(const QString& faculty, bool english) {
  QVariantMap names;
  // The Czech cases by their usual numbers, without the vocative, 5. The nominative has no number
  // in its key: "faculty" is the nominative, "faculty2" the genitive.
  for (const int grammaticalCase : { 1, 2, 3, 4, 6, 7 }) {
    const QString number = grammaticalCase == 1 ? QString() : QString::number(grammaticalCase);
    names["faculty" + number] = GetFacultyNameInCase(faculty, { grammaticalCase, english });
    names["university" + number] = GetFacultyNameInCase(InstallationCode, { grammaticalCase, english });
  }
  // Has to follow the loop, because it falls back to the genitive stored there.
  names["school2"] = DefaultIfEmpty(english ? Settings().UniversityNameEn : Settings().UniversityNameGenitive,
                                    names["university2"].toString());
  return names;
}

ProgrammeFieldNames NamesOfStudy(const LetterPerson& person, bool english, int grammaticalCase) {
  ProgrammeFieldNames names = GetProgrammeFieldNames({ .Fid = person["FID"],
                                                       .Programme = person["STUPR"],
                                                       .Field = person["NOBOR1"],
                                                       .Case = grammaticalCase,
                                                       .English = english });
  if (!IsLifelongKind(person["DRUH"].left(1))) return names;
  const QString course =
      GetCourseColumn(english ? "nvl(ANAZEV, NAZEV)" : "NAZEV",
                      { person["CZV"], person["FAK"], DefaultIfEmpty(person["ROKP"], person["SKR"]) });
  // A course that is not found leaves the programme's names, if there are any. Otherwise the
  // course, or failing that the field, takes the programme's place, and Field stays empty so that
  // the same thing is not named twice.
  if (course.isEmpty() && !names.Programme.isEmpty()) return names;
  const QString field = DefaultIfEmpty(names.Field, (english ? GetCodeNameEn : GetCodeName)("OBOR", person["OBOR"]));
  return { .ProgrammeWord = names.ProgrammeWord, .Programme = DefaultIfEmpty(course, field) };
}

static QVariantMap WordsOfStudy(const LetterPerson& person, bool english) {
  const ProgrammeFieldNames names = NamesOfStudy(person, english, 2);
  QString type = GetStudyTypeText(person["DRUH"], { 2, english });
  // The name from the code list is in no particular case, so it is quoted instead of being
  // declined.
  if (type.isEmpty()) type = Quoted((english ? GetCodeNameEn : GetCodeName)("DRUH", person["DRUH"]));
  const int year = person["SKR"].toInt();
  return { { "type2", type },
           { "form6", GetStudyFormText(person["FST"], { 6, english }) },
           { "programmeWord", names.ProgrammeWord.toLower() },
           { "programme", names.Programme },
           { "fieldWord", names.FieldWord.toLower() },
           { "field", names.Field },
           { "year", QString("%1/%2").arg(year).arg(year + 1) } };
}

LetterWording WordingFor(const LetterInputs& letter, const QString& file) {
  const LetterPerson& person = letter.Person;
  // "a" is the Czech feminine ending, which a text can put behind a participle: "přijat" becomes
  // "přijata". In English it is empty for everybody.
  LetterWording wording(file, letter.English,
                        { { "woman", person.IsWoman() },
                          { "a", person.IsWoman() && !letter.English ? "a" : "" },
                          { "name", person.Name() },
                          { "surname", person["PRIJMENI"] },
                          { "born", person.Born() },
                          { "atUniversity", AtUniversity() } });
  wording.Add(NamesOfSchool(person["FAK"], letter.English));
  wording.Add(WordsOfStudy(person, letter.English));
  return wording;
}

QString StudyDescriptionOf(const LetterInputs& letter) {
  const QString description = GetStudyDescription(
      { .Record = letter.Person["IDENT"].toInt(), .OfApplication = WorksOnApplications(), .English = letter.English });
  if (description.isEmpty()) throw Error("Nepodařilo se zjistit popis studia.");
  return description;
}

int BeginLetterWithHead(const LetterInputs& letter, const LetterHead& head) {
  BeginLetter({ .FooterInEnglish = letter.English });
  int y = 0;
  PrintLetterHead(letter, y, head);
  return y;
}

QString PlaceAndToday(const QString& faculty, bool english) {
  const TParamsF& parameters = GetFacultyParams(faculty);
  return JoinFilled({ english ? parameters.KdeTiskA : parameters.KdeTisk, DateToText(Clock().date()) }, " ");
}

void PrintReferenceLine(const QString& label, const QString& number, const QString& placeAndDate, int& y) {
  const QString reference = number.trimmed().isEmpty() ? QString() : label + " " + number;
  PrintLineRepeated(2, y);
  const int x = GetAlignedX(placeAndDate, kAtRight);
  // Both texts start at the same height, so the reference gets a y of its own, and only the place
  // and date move the letter on. The reference has the width up to the date, less a gap of one
  // line height.
  int referenceY = y;
  PrintTextFitted(reference, referenceY, { PrintLeftMargin(), x - PrintLeftMargin() - LineHeight() });
  PrintTextFitted(placeAndDate, y, { .X = x });
  PrintLineRepeated(2, y);
}

QString Captioned(const QString& caption, const QString& value) {
  if (value.trimmed().isEmpty()) throw LetterLacks({ SetFirstLetterCase(QString(caption).remove(':'), true) }, false);
  return value;
}

void PrintTitle(const QString& title, int& y, const TitleStyle& style) {
  // The font is kept here and the room measured before the bold one is set, so that the lines
  // below count in the height of the text.
  const TextFont text = OutputCanvas().Font();
  // With one line below, the title needs three line heights above the body's limit: that line and
  // two of text. Otherwise it moves to the next page.
  const int withTwoLinesOfText = (style.LinesBelow + 2) * LineHeight();
  if (style.Code < kNoBreak && y + withTwoLinesOfText > PrintPageHeight() * LetterState.Layout.BodyLimit)
    BreakLetterPage(y);
  SetLetterFont({ .Size = style.Size, .Bold = true });
  // kNoBreak is added on top of an alignment code. The remainder gives the alignment back, while
  // the full code still goes to the printing functions.
  if (style.Code % kNoBreak == kAtMargin) {
    PrintFormattedParagraph(title, y, { .Code = style.Code });
  } else if (style.Code % kNoBreak == kCentred && WordProcessorInUse()) {
    // A word processor centres the paragraph itself. Taking kCentred off leaves the code at the
    // margin, with kNoBreak if it was there.
    PrintLetterLine(title, y, { .Code = style.Code - kCentred, .ParaAlign = ParagraphAlignment::Centre });
  } else {
    PrintLetterLine(title, y, { .Code = style.Code });
  }
  OutputCanvas().SetFont(text);
  SetLetterFont({});
  PrintLineRepeated(style.LinesBelow, y, { .Code = style.Code });
}

// The empty line never opens a page: the next text does, if there is one.
void PrintParagraph(const QString& text, int& y, const ParagraphStyle& style) {
  PrintFormattedParagraph(text, y, style);
  PrintLetterLine({}, y, { .Code = kNoBreak });
}

void PrintParagraphs(const QStringList& paragraphs, int& y, const ParagraphStyle& style) {
  for (const QString& paragraph : paragraphs) PrintParagraph(paragraph, y, style);
}

void PrintClosing(const LetterInputs& letter, int& y, const LetterClosing& closing) {
  constexpr int kGreeting = 40;  // characters: so short a paragraph does not count as the letter's last words
  QStringList before = closing.Paragraphs;
  // Paragraphs are taken from the end until the first one taken has at least 40 characters. Of
  // three with 200, 60 and 20 characters the last two stay with the signature, and the first is
  // printed before them.
  QStringList kept;
  while (!before.isEmpty() && (kept.isEmpty() || kept.first().size() < kGreeting)) kept.prepend(before.takeLast());
  // PrintParagraphs leaves an empty line below each paragraph; for marked text the same line has
  // to be added by hand.
  const auto print = [&](const QStringList& paragraphs, int& top) {
    if (!closing.Marked) return PrintParagraphs(paragraphs, top, closing.Style);
    for (const QString& paragraph : paragraphs) {
      PrintWrappedText(paragraph, top);
      top += LineHeight();
    }
  };
  print(before, y);
  // The block prints from the top it is given and not from y, because KeepOnOnePage decides where
  // it begins.
  KeepOnOnePage(y, [&](int& top) {
    print(kept, top);
    // One empty line already stands below the last paragraph, so LinesBelow = 3 adds two more.
    top += (closing.LinesBelow - 1) * LineHeight();
    PrintLetterSignature(letter, top, closing.Signature);
  });
}
