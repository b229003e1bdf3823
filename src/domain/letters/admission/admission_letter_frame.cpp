/*
 * Draws the parts that admission letters share and prepares the data put into them. The drawing
 * functions work on the open page: each starts from a y or a box given by the caller or, for the
 * copy mark, from the top. The others draw nothing: they choose an address, collect gendered words
 * for the wording templates or build lines of text, and StudyDepartmentFooter's list has the form
 * that PrintAtFoot takes.
 */
#include "domain/letters/admission/admission_letter_frame.h"

#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/letters/czech_wording.h"
#include "platform/one_of.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

// y is a copy that the line lambda moves down with each printed line, so the caller must go on
// from the returned value. The stamp is printed without y and so does not change the result.
int PrintFacultyFooter(const QString& faculty, int y, const QString& stamp) {
  const TParamsF& parameters = GetFacultyParams(faculty);
  const auto column = [&](const char* name) { return GetCodeListColumn("FAK", faculty, name); };
  const auto line = [&](const QString& text) { PrintLetterLine(text, y, { .Code = kNoBreak }); };
  if (parameters.uchAdrTisk) line(column("ADRESATISK"));
  if (parameters.uchTelTisk) line(column("TELEFONTISK"));
  if (parameters.uchURLTisk) line(column("URL"));
  if (parameters.uchICOTisk) line("IČ " + column("ICO") + " DIČ " + column("DIC"));
  if (parameters.pmTiskDatumGenerovani == "A") PrintGeneratedStamp(stamp);
  return y;
}

QStringList StudyDepartmentFooter(const QString& unit, const TParamsF& switches) {
  const auto column = [&](const char* name) { return GetCodeListColumn("FAK", unit, name); };
  QStringList lines;
  // The address switch also governs the unit's name, the department wording and the e-mail. Only
  // an empty e-mail is left out.
  if (switches.uchAdrTisk) {
    lines << column("TEXT") << LetterWording("appeal_decision", false)("department") << column("ADRESATISK");
    if (!Settings().StudyDepartmentEmail.isEmpty()) lines << "e-mail: " + Settings().StudyDepartmentEmail;
  }
  if (switches.uchTelTisk) lines << column("TELEFONTISK");
  if (switches.uchURLTisk) lines << column("URL");
  if (switches.uchICOTisk) lines << "IČ " + column("ICO") + " DIČ " + column("DIC");
  return lines;
}

void PrintAtFoot(const QStringList& lines, int y) {
  // The block ends at 96 % of the page height unless the text above reaches too far down. With a
  // height of 1000 and five lines of 20 it starts at 860, but a y of 900 wins and the block then
  // ends lower.
  y = std::max(y, qRound(PrintPageHeight() * 0.96) - int(lines.size()) * LineHeight());
  for (const QString& line : lines) PrintLetterLine(line, y, { .Code = kNoBreak });
}

void DrawPictureInBox(const QImage& picture, const QRect& box) {
  if (picture.isNull() || box.isEmpty()) return;
  // Off PDF, a 400 x 200 picture in a 100 x 100 box is drawn as 100 x 50.
  const QSize size = PrintToPdf ? picture.size() : picture.size().scaled(box.size(), Qt::KeepAspectRatio);
  OutputCanvas().DrawPicture({ box.topLeft(), size }, picture);
}

void PrintCopyMark(const PrintOut& printOut, bool english) {
  if (!english && !printOut.Marked) return;
  // The mark changes the font of the canvas, so the caller's font is kept here and put back at the
  // end.
  const TextFont font = OutputCanvas().Font();
  SetLetterFont({ .Size = 14, .Bold = english });
  int y = LineHeight() / 2;  // higher up a printer would cut the mark off
  PrintLetterLine(english ? "Translation" : printOut.Number == 1 ? "ORIGINÁL" : "STEJNOPIS", y, { .Code = kCentred });
  OutputCanvas().SetFont(font);
}

PostalAddress ApplicantPostalAddress(const LetterPerson& applicant) {
  const PostalAddress contact = AddressOf(applicant, "P2");
  return applicant["UJAKAADR"] == "T" || contact.Town.isEmpty() ? AddressOf(applicant) : contact;
}

QVariantMap PersonWordsOfDecision(const DecisionParties& parties) {
  const QChar gender = parties.Woman ? '2' : '1', dean = GetDeanGender(parties.Faculty);
  // Lifelong applicants have their own words 20 codes higher: codes 1 to 3 become 21 to 23.
  const int applicant = parties.Lifelong ? 20 : 0;
  QVariantMap words = { { "woman", parties.Woman },
                        { "deanWoman", dean == '2' },
                        { "lifelong", parties.Lifelong },
                        { "atUniversity", AtUniversity() } };
  const auto add = [&](const QString& name, int code, QChar of) {
    words[name] = DeclinePersonWord({ code, of, parties.English });
    // The second form needs a key that differs from name, or it would replace the first.
    words[SetFirstLetterCase(name, false)] = DeclinePersonWord({ code, of, parties.English, true });
  };
  add("a", 0, gender);
  add("applicant", applicant + 1, gender);
  add("applicant2", applicant + 2, gender);
  add("applicant3", applicant + 3, gender);
  add("his", 61, gender);
  add("him", 53, gender);
  add("da", 0, dean);
  add("dean", 91, dean);
  add("dean2", 92, dean);
  return words;
}

QString JoinWithAnd(const QStringList& items, bool english) {
  // An empty list gives an empty string and a single item stands alone, so last() below is not
  // reached with an empty list.
  if (items.size() < 2) return items.join(QString());
  return items.first(items.size() - 1).join(", ") + (english ? " and " : " a ") + items.last();
}
