// The steps and words that the letters to students and applicants share: how one begins, its reference line, title and
// paragraphs, its closing, and the values that every text may name.
#pragma once
#include "domain/letters/engine/letter_head_and_signature.h"
#include "domain/letters/engine/letter_text_layout.h"
#include "domain/letters/engine/letter_wording.h"
#include "domain/rules/letter_texts.h"

// The texts of a file in the letter's language. They may name the person, the faculty, the university and the study;
// texts/common.txt lists these values.
LetterWording WordingFor(const LetterInputs& letter,
                         const QString& file);  // Only the values that name the faculty and the university, for a print
                                                // that is not made from a list of persons.
QVariantMap NamesOfSchool(const QString& faculty, bool english);

// The names of the person's programme and field, with the words before them in this case. Many courses of lifelong
// learning may share one field, which names none of them: the course itself stands in place of a programme.
ProgrammeFieldNames NamesOfStudy(const LetterPerson& person, bool english, int grammaticalCase = 1);

// "bakalářského studijního programu Informatika, v prezenční formě studia". Throws Error when there is none.
QString StudyDescriptionOf(const LetterInputs& letter);

// BeginLetter and the head. Returns the y below it.
int BeginLetterWithHead(const LetterInputs& letter, const LetterHead& head = {});

QString PlaceAndToday(const QString& faculty, bool english);  // "Ve Zkušebově 21.12.2026"
// "Č.j.: UZ/1" at the left, when there is a number, the place and date at the right, two empty lines above and below.
void PrintReferenceLine(const QString& label, const QString& number, const QString& placeAndDate, int& y);

// What stands behind a caption: the value. LetterLacks, by the caption, when there is none.
QString Captioned(const QString& caption, const QString& value);

struct TitleStyle {
  int Code = kAtMargin;  // at the margin a long title is wrapped
  int Size = -1;         // -1 = that of the text
  int LinesBelow = 1;
};
// In bold, and never the last thing on a page. The regular font is current afterwards.
void PrintTitle(const QString& title, int& y, const TitleStyle& style = {});

void PrintParagraph(const QString& text, int& y, const ParagraphStyle& style = {});  // and an empty line below it
void PrintParagraphs(const QStringList& paragraphs, int& y, const ParagraphStyle& style = {});

struct LetterClosing {
  QStringList Paragraphs = {};  // an empty line stands between them
  ParagraphStyle Style = {};
  bool Marked = false;  // the paragraphs have marks; their style then does not count
  int LinesBelow = 1;
  SignatureBlock Signature = {};
};
// The rest of the letter with the signature, which never stands on a page without the words before it.
void PrintClosing(const LetterInputs& letter, int& y, const LetterClosing& closing);
