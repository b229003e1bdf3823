/*
 * Lays out the resolutions that end an admissions procedure, all through one layout whose wording
 * depends on the letter code. GenerateUSNE completes a copy of the letter, ResolutionWording
 * gathers the values for the templates from the person, the database and the caller's resolution,
 * and a lambda then draws the whole letter at a given font size. That lambda runs directly or
 * through FitOnOnePage, so everything that depends on the size has to stay inside it. The samples
 * at the end draw each code with made-up data.
 */
#include "domain/letters/admission/admission_resolutions.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/fees/money.h"
#include "domain/letters/admission/application_of_letter.h"
#include "domain/letters/czech_wording.h"
#include "domain/letters/engine/letter_frame.h"
#include "domain/letters/engine/letter_sample.h"
#include "domain/letters/print_graphics.h"
#include "domain/persons/person_facts.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

// The running program decides which column and which kind of contact address apply. A filled
// choice leaves the address to DeliveryAddressOf; an empty one means the contact address, or the
// default address if the contact has no town.
static PostalAddress ResidenceOf(const LetterPerson& person) {
  const bool applicant = WorksOnApplications();
  const QString kind = person[applicant ? "UJAKAADR" : "JAKAADR"];
  if (!kind.isEmpty()) return DeliveryAddressOf(person);
  const PostalAddress contact = AddressOf(person, applicant ? "P2" : "P");
  return contact.Town.isEmpty() ? AddressOf(person) : contact;
}

// Of several fees the open one; a stopped procedure has cancelled it.
static QString AdmissionFee(const QString& application) {
  // The apostrophe only separates digits: the constant is 60000. It is used when the fee has no
  // amount.
  constexpr Money kUsual = 600'00;
  // Only the first row is read, so the sort makes the choice: S, then X, then other or empty
  // states, and O last. An S fee with ID 5 therefore beats an O fee with ID 9; within one state
  // the highest ID wins.
  QueryRows fee = Rows(R"(
    select CASTKA, MENA from POPLATKY where PIDENT = :ID and TYP like 'UPRIZ%'
     order by decode(STAV, 'S', 0, 'X', 1, 'O', 3, 2), ID desc)",
                       { { "ID", application } });
  return MoneyText(fee["CASTKA"].IsNull() ? kUsual : fee["CASTKA"].AsMoney()) + " " +
         DefaultIfEmpty(fee["MENA"].Text(), "CZK");
}

static LetterWording ResolutionWording(const LetterInputs& letter, const AdmissionResolution& resolution) {
  const LetterPerson& person = letter.Person;
  const LetterApplication application = ApplicationOf(person);
  QueryRows field = LastDayToApply(application.Id);
  QString missing = (letter.English ? resolution.MissingEn : resolution.Missing).trimmed();
  // The caller may give the text with or without a full stop: "podpis uchazeče" becomes "podpis
  // uchazeče.", while an empty text stays empty and does not turn into a lone stop.
  if (!missing.isEmpty() && !missing.endsWith('.')) missing += '.';
  LetterWording text = WordingFor(letter, "admission_resolutions");
  text.Add({ { "applicant", GetPersonNameWithTitles(person.Row(), letter.Code).Name },
             { "address", AddressInOneLine(ResidenceOf(person)) },
             { "study", StudyDescriptionOf(letter) },
             { "deanWoman", GetDeanGender(person["FAK"]) == '2' },
             { "letter", letter.Code == "USNEPP"   ? "b)"
                         : letter.Code == "USNEZR" ? "c)"
                                                   : "a)" },
             { "filed", application.Filed },
             { "deadline", DateToText(field["LHUTA"].AsDay()) },
             { "former", field["PRISTI"].AsFlag() },
             { "delivered", resolution.DeliveredToFaculty },
             { "posted", resolution.HandedToPost },
             { "fee", AdmissionFee(application.Id) },
             { "foreign", !person["VYJAZYK"].isEmpty() && person["VYJAZYK"] != "CZE" },
             { "unpaid", letter.Code == "USNENP" },
             { "defects", letter.Code == "USNEZR" },
             { "missing", missing },
             { "notice", resolution.NoticeReference },
             { "noticeDelivered", resolution.NoticeDelivered.section(' ', 0, 0) },
             { "atSecondInstitution", AtInstallation(Settings().InstallationB) } });
  return text;
}

void GenerateUSNE(const LetterInputs& given, const AdmissionResolution& resolution) {
  LetterInputs letter = given;
  // An original does not name the person who administers it; the counterpart does. The change is
  // made in the copy, so the caller's letter stays as it was.
  if (resolution.Original) letter.Signer.AdministeredBy.clear();
  if (letter.ReferenceNumber.isEmpty()) letter.ReferenceNumber = DefaultIfEmpty(letter.Person["CJ"], "?");
  const LetterWording text = ResolutionWording(letter, resolution);
  const auto layOut = [&](int size) {
    // The head and the title shrink by as many points as the body. With a base size of 11 and a
    // size of 9, shrink is 2 and the title is set in 12.
    const int shrink = LetterBaseSize() - size;
    BeginLetter({ .FooterInEnglish = letter.English });
    SetLetterFont({ .Size = size });
    // The limit is a fraction of the page height. It is set before the body is printed, so that
    // the text stops above the faculty's footer.
    LetterState.Layout.BodyLimit = GetFooterLimit(GetFacultyParams(letter.Person["FAK"]), { 1, LineHeight() }).Fraction;
    int y = LineHeight();  // higher up a printer would cut the mark off
    if (resolution.MarkCopy)
      PrintLetterLine(text(resolution.Original ? "original" : "counterpart"), y, { .Code = kCentred });
    PrintLetterHead(letter, y, { .ReferenceLine = true, .AddressFontSize = size, .HeadShrink = shrink });
    PrintLineRepeated(2, y);
    PrintTitle(text("title"), y, { .Code = kCentred, .Size = 14 - shrink });
    PrintParagraph(text("decision"), y);
    PrintTitle(text("common.asFollows"), y, { .Code = kCentred });
    PrintParagraph(text("holding"), y);
    PrintTitle(text("reasoning"), y, { .Code = kCentred });
    // The last two letters of the code select the reasons: USNENP reads "reasonsNP" and USNEZR
    // "reasonsZR". Each code needs a text under such a key.
    PrintParagraphs(text.Paragraphs("receipt") + text.Paragraphs("reasons" + letter.Code.right(2)), y);
    // The advice, the appeal and the signature stay together. Inside the block only top may be
    // used, because y does not follow a move to another page.
    KeepOnOnePage(y, [&](int& top) {
      PrintTitle(text("common.advice"), top, { .Code = kCentred });
      PrintParagraph(text("appeal"), top);
      PrintLetterSignature(letter, top);
    });
  };
  if (resolution.FitOnOnePage)
    FitOnOnePage(LetterBaseSize(), layOut);
  else
    layOut(LetterBaseSize());
}

// The codes share these values, but USNEZP is drawn as a counterpart and USNEPP goes through the
// fitting, so that the samples cover both branches of each flag.
static void DrawSample(const LetterInputs& letter) {
  GenerateUSNE(letter, { .Original = letter.Code != "USNEZP",
                         .MarkCopy = true,
                         .FitOnOnePage = letter.Code == "USNEPP",
                         .DeliveredToFaculty = "08.12.2026",
                         .HandedToPost = "04.12.2026",
                         .Missing = "podpis uchazeče",
                         .MissingEn = "the signature of the applicant",
                         .NoticeReference = "UZ/PřF/104217/2026-2",
                         .NoticeDelivered = "01.12.2026" });
}
// Has to stand above the samples: statics of one file are initialised in the order of their
// definition, and the samples take it as an argument.
static const LetterSample::Setup applicant = { .Program = 'U',
                                               .Rows = "update FDOPARAM set DUPLATIDO = trunc(sysdate) - 25" };
static const LetterSample unpaid("USNENP", applicant, DrawSample);
static const LetterSample late("USNEPP", applicant, DrawSample);
static const LetterSample withdrawn("USNEZP", applicant, DrawSample);
static const LetterSample defective("USNEZR", applicant, DrawSample);
