/*
 * Draws the study contract once in Czech or, for an English letter, first in English and then in
 * Czech. For each version the inputs are copied and given their language and logo, the wording is
 * built, the page is drawn, and a PDF attachment may be added before the next version starts. The
 * application is read once and serves both versions; without a decision nothing is begun. Failures
 * to describe the study or to add an attachment are thrown as Error.
 */
#include "domain/letters/student/study_contract.h"

#include <QFile>

#include "common/text/separated_text.h"
#include "common/text/text_functions.h"
#include "domain/codelists/places.h"
#include "domain/documents/pdf/pdf_pages.h"
#include "domain/letters/admission/application_of_letter.h"
#include "domain/letters/czech_wording.h"
#include "domain/letters/engine/letter_frame.h"
#include "domain/letters/engine/letter_sample.h"
#include "domain/letters/print_graphics.h"
#include "domain/persons/person_facts.h"
#include "domain/rules/letter_texts.h"
#include "domain/rules/study_codes.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

static LetterWording ContractWording(const LetterInputs& letter, const StudyContract& contract,
                                     const LetterApplication& application) {
  const QString kind = letter.Person["DRUH"];
  // The dialog asks for the form of courses alone. A degree study has its own, which its description names. Left as it
  // opens, at full-time, the dialog says nothing of those in the list who have applied for another form.
  const QString own = letter.Person["FST"], chosen = contract.LifelongForm;
  // With "D" chosen and "E" applied for, "E" is used; with "E" chosen, the choice holds whatever
  // was applied for. If the application names no form, the choice stands too.
  const QString form = IsLifelongKind(kind) ? GetStudyFormText(chosen == "D" && !own.isEmpty() ? own : chosen,
                                                               { .English = letter.English })
                                            : QString();
  const QString study = GetStudyDescription(
      { .Record = application.Id.toInt(),
        .OfApplication = true,
        .Variant = 2,
        .English = letter.English,
        .Extra = form.isEmpty() ? form : form + (letter.English ? " form of study" : " forma studia") });
  // Thrown while the wording is built, before any of this version is drawn.
  if (study.isEmpty()) throw Error("Nepodařilo se zjistit popis studia.");
  // The setting holds the details of the school in a fixed order, parted by semicolons. An item
  // that is not there gives an empty string.
  const auto school = [](int item) { return Settings().ContractPartyC.section(';', item, item).trimmed(); };
  LetterWording text = WordingFor(letter, "study_contract");
  text.Add({ { "short", DefaultIfEmpty(Settings().SchoolNameShortC, "WQZ") },
             { "register", school(0) },
             { "companyNumber", school(1) },
             { "seat", school(2) },
             { "representative", school(3) },
             { "permitted", school(4) },
             { "rigorous", IsOneOf(kind, "R") },
             { "lifelong", IsLifelongKind(kind) },
             { "unaccredited", IsOneOf(kind, "7") },
             { "discount", contract.Discount },
             { "decided", application.Admitted },
             { "study", study } });
  return text;
}

static void PrintParties(const LetterInputs& letter, const LetterWording& text, int& y) {
  const int gap = LineHeight();
  const PostalAddress home = AddressOf(letter.Person);
  const QString town = JoinFilled({ FormatPostalCode(home.PostalCode, home.Country), home.Town }, "  ");
  const QString country = (letter.English ? GetForeignCountryNameEn : GetForeignCountryName)(home.Country);
  // The order must match that of the "labels" paragraphs in the wording, as the two are paired by
  // index.
  const QStringList values = { GetPersonNameWithTitles(letter.Person.Row(), "SMLOUVA").Name,
                               JoinFilled({ JoinFilled({ home.Street, home.Flat, town }, ",  "), country }),
                               letter.Person.Born() };
  SetLetterFont({ .Size = 10, .Bold = true });
  PrintLetterLine(GetFacultyNameInCase(InstallationCode, { .English = letter.English }), y);
  for (const QString& line : text.Paragraphs("school")) PrintWrappedText(line, y);
  y += gap;
  PrintLetterLine(text("and"), y);
  y += gap;
  const QStringList labels = text.Paragraphs("labels");
  for (qsizetype i = 0; i < values.size(); ++i) {
    // An empty value takes its label with it and uses no line. The index still moves on, so the
    // later labels stay with their values.
    if (values[i].isEmpty()) continue;
    PrintLineBeside(labels.value(i), y);
    const int x = GetAlignedX(values[i], 5);
    PrintTextFitted(values[i], y, { x, PrintPageWidth() - PrintLeftMargin() - x });
    y += gap;
  }
  PrintWrappedText(text("hereinafter"), y);
  y += gap;
  PrintLetterLine(text("concluded"), y, { .Code = kCentred });
  y += gap;
}

// Draws one box with its caption. The x of the point counts from the left margin, the y from the
// top of the page. The y moved here is local, so two boxes can be placed side by side at the same
// height.
static void PrintTickBox(const QString& caption, bool ticked, const QPoint& fromMargin) {
  const QString box = "□";
  // The height of the caption's line, taken before the larger font of the box is set.
  const int line = LineHeight();
  SetLetterFont({ .Size = 16 });
  // Lifts the taller box so that it sits level with its caption: with lines of 42 and 67, it goes
  // up by 25 and down again by 9.
  int y = fromMargin.y() + line - LineHeight() + 9;
  if (ticked) DrawCrossMark(fromMargin.x(), y, box);
  const int x = PrintTextFitted(box, y, { .X = PrintLeftMargin() + fromMargin.x() });
  SetLetterFont({ .Size = 10 });
  y = fromMargin.y();
  PrintTextFitted(" " + caption, y, { .X = x });
}

static void PrintStudyContract(const LetterInputs& letter, const LetterWording& text) {
  BeginLetter({ .FooterInEnglish = letter.English });
  const int margin = PrintPageWidth() / 9;
  SetPrintLeftMargin(margin);
  // Set only to measure: the box of the logo is four lines of this size high, less half the
  // margin. The text goes on in size 10.
  SetLetterFont({ .Size = 22, .Bold = true });
  DrawLogoInBox(letter.Logo, { margin, margin / 2, (PrintPageWidth() - margin) / 3, 4 * LineHeight() - margin / 2 });
  SetLetterFont({ .Size = 10 });
  const int gap = LineHeight();
  int y = PrintPageHeight() / 12;
  PrintLetterLine(text("number"), y, { .Code = kAtRight });
  // The title starts at a quarter of the page whatever stands above it; from there on the text
  // flows.
  y = PrintPageHeight() / 4;
  SetLetterFont({ .Size = 12, .Bold = true });
  PrintCentredFitted(text("title").trimmed().toUpper(), y);
  y += gap;
  SetLetterFont({ .Size = 10 });
  PrintParties(letter, text, y);

  const auto heading = [&](const QString& name) {
    for (const QString& line : text.Paragraphs(name)) PrintTitle(line, y, { .Code = kCentred, .LinesBelow = 0 });
  };
  heading("subjectTitle");
  PrintWrappedText(text("admission"), y);
  for (const QString& clause : text.Paragraphs("subject")) {
    PrintWrappedText(clause, y);
    y += gap;
  }
  heading("paymentTitle");
  // Kind R gets neither the clause on the payment plan nor the boxes.
  if (!IsOneOf(letter.Person["DRUH"], "R")) {
    PrintWrappedText(text("plan"), y);
    y += gap / 2;  // the boxes are higher than their line
    // The boxes take a fixed height and cannot move y, so the page must be broken before them, for
    // both at once.
    BreakPageIfFull(y);
    const int indent = OutputCanvas().TextWidth("3. ");
    // "000" ticks the first box and "005" the second; with any other plan both stay empty.
    const QString plan = letter.Person["UREZ1"];
    PrintTickBox(text("atOnce"), plan == "000", { indent, y });
    PrintTickBox(text("inInstalments"), plan == "005", { PrintPageWidth() / 3 + indent, y });
    y += gap;
  }
  PrintWrappedText(text("details"), y);
  // The footnote and its rule are placed from the bottom of the page, three lines up, not after
  // the text.
  y = PrintPageHeight() - 3 * gap;
  for (const QString& line : { QString(37, '_'), text("footnote") }) PrintLetterLine(line, y, { .Code = kNoBreak });
  PrintGeneratedStamp(letter.Stamp);
}

bool GenerateSMLOUVA(const LetterInputs& letter, const StudyContract& contract) {
  const LetterApplication application = ApplicationOf(letter.Person);
  if (application.Admitted.isEmpty()) return false;
  // English comes first, and is skipped unless the letter asks for it. The Czech version is always
  // made.
  for (const bool english : { true, false }) {
    if (english && !letter.English) continue;
    LetterInputs version = letter;
    version.English = english;
    if (english) version.Logo = contract.LogoEn;
    // For a version that was given no logo, the one of the current faculty is loaded in its
    // language.
    if (version.Logo.isNull())
      version.Logo = LoadReportPicture({ .Faculty = CurrentFaculty, .Type = "L", .English = english });
    PrintStudyContract(version, ContractWording(version, contract, application));
    // Added at once, so that each attachment follows its own version. It needs an open PDF and a
    // file name; a result of 0 counts as failure.
    const QString attachment = english ? contract.AttachmentEn : contract.Attachment;
    if (CurrentPdfInfo.lpdf && !attachment.isEmpty() && AppendPdfFile(CurrentPdfInfo, false, attachment) == 0)
      throw Error("Soubor " + Quoted(attachment) + " se nepodařilo připojit");
    // Only between the two versions, and after the English attachment, so the Czech contract
    // starts on a page of its own.
    if (english) NewLetterPage();
  }
  return true;
}

// The plan written here is the code that PrintStudyContract compares with for the box of
// instalments, and the discount brings in its wording.
static const LetterSample sample(
    "SMLOUVA",
    { .Program = 'U',
      .On = LetterSample::Surface::FinePdf,
      .Rows = "update PRIHLASKA set UDROZH = trunc(sysdate) - 10, UUREZ1 = '005' where UIDENT = :ID" },
    [](const LetterInputs& letter) { GenerateSMLOUVA(letter, { .Discount = true }); });
