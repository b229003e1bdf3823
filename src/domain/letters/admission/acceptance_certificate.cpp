/*
 * Prints a certificate of acceptance in Czech and English, from the heading down to the signature
 * and the note on validity. The facts come from the person, the letter and the certificate's own
 * values, the wording from the "acceptance_certificate" texts. One position y runs through all the
 * printing, so the order of the calls is the order on the page. A sample with made-up values at
 * the end calls the same routine.
 */
#include "domain/letters/admission/acceptance_certificate.h"

#include "common/sql/statements.h"
#include "common/text/separated_text.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/letters/czech_wording.h"
#include "domain/letters/engine/letter_frame.h"
#include "domain/letters/engine/letter_head_and_signature.h"
#include "domain/letters/engine/letter_sample.h"
#include "domain/letters/print_graphics.h"
#include "domain/persons/person_facts.h"
#include "domain/rules/letter_texts.h"
#include "domain/rules/study_codes.h"
#include "domain/rules/study_length.h"
#include "shell/organisation_settings.h"

// The university's own board has authorised the programme, and the national bureau has no date for it.
static bool IsAuthorisedByBoard(const LetterPerson& person) {
  // The outer joins keep a field of study that has no accreditation; its STUPR is then empty and
  // fails the test on length below. The number of the accreditation is the first run of digits in
  // a.ID, so "AB123" would give 123.
  QueryRows accreditations = Rows(R"(
      select a.STUPR, i.RVH_DNAU, i.DRVH2NAU
        from FDOPARAM f
        left join AKRFDOPARAM a on a.AFID = f.AFID
        left join IAKREDITACE i on i.ID = to_number(regexp_substr(a.ID, '[0-9]+'))
       where f.FAKULTA = :FACULTY and f.DRUH = :KIND and f.FST = :FORM and f.OBOR = :FIELD)",
                                  { { "FACULTY", person["FAK"] },
                                    { "KIND", person["DRUH"] },
                                    { "FORM", person["FST"] },
                                    { "FIELD", person["OBOR"] } });
  for (Dataset& row : accreditations) {
    // One row with a short code or with either date is enough for a no.
    if (row["STUPR"].Text().size() <= 5 || !row["RVH_DNAU"].IsNull() || !row["DRVH2NAU"].IsNull()) return false;
  }
  // Without rows the loop has refused nothing, so the empty result must be turned down here.
  return !accreditations.Empty();
}

static QString StandardLength(const LetterPerson& person) {
  const std::optional<FieldLengths> lengths = ReadFieldLengthParams(person["FID"].toInt());
  return lengths && !lengths->Length.isEmpty() ? FormatDecimal(-1, true, StrToFloatSafe(lengths->Length) / 10) : "???";
}

static QString InBoth(const std::function<QString(bool english)>& name) {
  // The same function is asked twice, so the Czech name stands before the English one in each
  // field that uses this.
  return JoinFilled({ name(false), name(true) }, " / ");
}

void PrintAcceptanceCertificate(const LetterInputs& letter, const AcceptanceCertificate& certificate) {
  const LetterPerson& person = letter.Person;
  const auto programme = [&](bool english) { return NamesOfStudy(person, english).Programme; };
  const LetterWording text("acceptance_certificate", false, { { "degree", IsBachelorOrMaster(person["DRUH"]) } });
  // The database is asked last, after the two cheaper tests: without a statement to print its
  // answer would not matter.
  const bool accredited = AtUniversity() && !Settings().AccreditationStatement.isEmpty() && IsAuthorisedByBoard(person);

  BeginLetter();
  // A base size of 8 is kept, and any other becomes 11. The sizes of the titles and of the
  // signer's function are reckoned from this one.
  const int size = LetterBaseSize() == 8 ? 8 : 11;
  if (size == 8) SetPrintLeftMargin(100);
  int y = 0;
  PrintCertificateHeading({ person["FAK"], letter.Logo, false, size }, y);
  SetLetterFont({ .Size = size });
  // The height is read after the font is set, since the gaps below are parts of it: with a line of
  // 40 the next one adds 90.
  const int line = LineHeight();
  y += line * 9 / 4;
  PrintLetterLine(certificate.PlaceAndDate + " / " + letter.ReferenceNumber.trimmed(), y);
  PrintParagraph(text("issued"), y);
  PrintTitle(text("title"), y, { .Code = kCentred, .Size = size + 2, .LinesBelow = 0 });
  PrintTitle(text("titleInEnglish"), y, { .Code = kCentred, .Size = size + 2 });

  // Prints one entry: the first paragraph of the text is the bold label before the value, the
  // second goes on the line beneath. A long text or one that needs its own line is passed as
  // `below`, which is printed without the narrower width of 0.84.
  const auto field = [&](const QString& name, const QString& value, const QString& below = {}) {
    const QStringList labels = text.Paragraphs(name);
    // Captioned gets both parts joined; in the calls here at least one of them is empty. value()
    // returns an empty text when the label is missing, so a wording with one paragraph does not
    // fail.
    Captioned(labels.value(0), value + below);
    PrintMarkedText("<B>" + labels.value(0) + "</B> " + value, y, { .Fraction = 0.84 });
    PrintLetterLine(labels.value(1), y);
    PrintMarkedText(below, y);
    // With a line of 40 this leaves a gap of 30.
    y += line - line / 4;
  };
  field("name", GetPersonNameWithTitles(person.Row(), letter.Code).Name);
  field("born", person.Born());
  field("nationality",
        InBoth([&](bool english) { return (english ? GetCodeNameEn : GetCodeName)("ZEM", person["OBC"]); }));
  field("type", InBoth([&](bool english) {  // lifelong learning has only the name of its kind
          return DefaultIfEmpty(GetStudyTypeText(person["DRUH"], { 1, english }),
                                (english ? GetCodeNameEn : GetCodeName)("DRUH", person["DRUH"]));
        }));
  field("form", InBoth([&](bool english) { return GetStudyFormText(person["FST"], { 1, english }); }));
  field("programme", InBoth(programme));
  if (accredited) field("accreditation", {}, Settings().AccreditationStatement);
  field("language", DefaultIfEmpty(person["VYJAZYK"], "CZE"));
  field("length", StandardLength(person));
  // The stay needs both dates. With one missing the labels are still printed, with nothing below
  // them.
  const bool stays = !certificate.StayFrom.isEmpty() && !certificate.StayTo.isEmpty();
  field("stay", {}, stays ? "od " + certificate.StayFrom + "    do " + certificate.StayTo : QString());
  // Enrolment is printed even when empty, unlike the scholarship and the contact, which are left
  // out with their labels.
  field("enrolment", certificate.Enrolment);
  if (!certificate.Scholarship.isEmpty()) field("scholarship", certificate.Scholarship);
  if (const QString contact = NameOfHandler(letter.Signer.AdministeredBy); !contact.isEmpty())
    field("contact", contact);

  y += line + line / 4;
  PrintLetterLine(letter.Signer.Name, y, { .Code = kNoBreak + 11 });
  // The signer's function is two sizes smaller, 9 for a letter of 11. The size has to be set back
  // before the closing line, because the font stays in force.
  SetLetterFont({ .Size = size - 2 });
  PrintLetterLine(JoinFilled({ letter.Signer.Function, letter.Signer.FunctionEn }, " / "), y,
                  { .Code = kNoBreak + 11 });
  SetLetterFont({ .Size = size });
  y += line;
  PrintLetterLine(text("validity"), y, { .Code = kNoBreak });
}

// The letter comes by value, so the signer and the logo can be replaced here without touching the
// caller's inputs.
static const LetterSample sample("STUDPOTV", { .Program = 'U' }, [](LetterInputs letter) {
  letter.Signer = { SignerKind::Named, "doc. Mgr. Eva Proděkanová, Ph.D.", "proděkanka pro studium",
                    "Vice-Dean for Studies", letter.Signer.AdministeredBy };
  letter.Logo = LoadReportPicture({ .Faculty = letter.Person["FAK"], .Type = "L" });
  // None of the literal values is empty, so the sample also shows the stay and the scholarship.
  PrintAcceptanceCertificate(letter, { PlaceAndToday(letter.Person["FAK"], false), "01.09.2027", "30.09.2030",
                                       "6. 9. 2027, 9:00, aula fakulty", "12000,- CZK" });
});
