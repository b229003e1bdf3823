/*
 * Lays out four documents that share the letter engine but little else. Three start from the usual
 * letter head; the certificate for an exam builds its own bilingual heading and list instead. Each
 * function takes the common inputs and a small record from its window, adds what the wording
 * needs, and prints downwards through a running y. Where a document must differ from the inputs, a
 * copy is changed, so the caller's letter stays as it was. The samples at the end call the same
 * functions with made-up records.
 */
#include "domain/letters/student/student_confirmations.h"

#include "common/text/dates_and_holidays.h"
#include "common/text/separated_text.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/letters/czech_wording.h"
#include "domain/letters/engine/letter_frame.h"
#include "domain/letters/engine/letter_head_and_signature.h"
#include "domain/letters/engine/letter_sample.h"
#include "domain/letters/print_graphics.h"
#include "domain/rules/letter_texts.h"
#include "platform/house.h"
#include "shell/organisation_settings.h"

static LetterInputs InCzech(LetterInputs letter) {
  letter.English = false;
  return letter;
}

void GenerateVYZVRL(const LetterInputs& letter, const BirthCertificateRequest& request) {
  LetterWording text = WordingFor(letter, "student_confirmations");
  // The number of days is text. Only a value that reads as 1, such as " 1 ", chooses the singular;
  // "15" and anything that is not a number do not.
  text.Add({ { "notified", request.Notified },
             { "days", request.Days },
             { "oneDay", request.Days.trimmed().toInt() == 1 } });
  int y = BeginLetterWithHead(letter, { .ReferenceLine = true });
  PrintLineRepeated(2, y);
  PrintTitle(text("titleVYZVRL"), y);
  PrintParagraph(text("common.dearStudent") + ",", y);
  // The printer is chosen by language through a function pointer. Default arguments do not work
  // through one, so the empty style must be written out.
  for (const QString& paragraph : text.Paragraphs("VYZVRL"))
    (letter.English ? PrintParagraph : PrintFormattedParagraph)(paragraph, y, {});
  if (!letter.English) PrintLineRepeated(1, y);
  PrintClosing(letter, y, { .Paragraphs = { text("disregard") }, .LinesBelow = 2 });
}

// The fourth year is the first that passes, and only for kind M at a faculty named in the
// settings.
bool MayQualifyAsNurse(const QString& faculty, const QString& kind, int yearOfStudy) {
  return Settings().PracticalNurseFaculties.Contains(faculty) && kind == "M" && yearOfStudy > 3;
}

void GeneratePRSE(const LetterInputs& letter, const NurseQualification& qualification) {
  const LetterPerson& student = letter.Person;
  LetterWording text = WordingFor(letter, "student_confirmations");
  text.Add({ { "subject", qualification.SubjectName }, { "examined", qualification.ExamDate } });
  // Only the head is forced into Czech; the wording above was made from the inputs as they came.
  int y = BeginLetterWithHead(InCzech(letter));
  const QString placeAndDate = qualification.Place + " " + qualification.PrintDate;
  PrintReferenceLine("Č.j.:", letter.ReferenceNumber, placeAndDate, y);
  // Two lines back up, to stand beneath the date of the reference line. A variable of its own
  // keeps y where the text goes on.
  int belowDate = y - 2 * LineHeight();
  const QString sheets = "Počet listů: 1";
  // Starts level with the date, unless the count of sheets is the wider one and would run over the
  // right margin. If the date starts at 1500 and the count could start at 1600, 1500 is taken.
  PrintTextFitted(sheets, belowDate,
                  { .X = std::min(GetAlignedX(placeAndDate, kAtRight), GetAlignedX(sheets, kAtRight)) });
  PrintLineRepeated(1, y);
  PrintTitle(text("titlePRSE"), y, { .LinesBelow = 2 });
  PrintParagraph(text("confirms"), y);
  // The enrolment date is cut at its first space, which drops a time. The year gets its full stop
  // only when filled, so "3" becomes "3." and an empty one leaves no lone dot.
  const std::pair<QString, QString> rows[] = {
    { "jméno a příjmení:", student.Name() },
    { "datum a místo narození:", student.Born() + " " + student["RMISTO"] },
    { "datum zápisu do studia:", student["DSTUPR"].section(' ', 0, 0) },
    { "ročník:", student["ROC"].isEmpty() ? QString() : student["ROC"] + "." },
  };
  // Label and value share a line. The value starts at a fixed column and may take what is left up
  // to the right margin: with a page of 2100, a margin of 150 and x at 800, that is 1150.
  for (const auto& [label, value] : rows) {
    PrintLineBeside(label, y);
    Captioned(label, value);
    const int x = GetAlignedX(value, 15);
    PrintTextFitted(value, y, { x, PrintPageWidth() - PrintLeftMargin() - x });
  }
  PrintLineRepeated(1, y);
  PrintParagraphs({ text("qualified"), text("meetsConditions") }, y);
  PrintLineRepeated(1, y);
  // The copy loses the English function of the signer, so the closing is printed without it.
  LetterInputs signedBy = letter;
  signedBy.Signer.FunctionEn.clear();
  PrintClosing(
      signedBy, y,
      { .Paragraphs = { text("onRequest") }, .LinesBelow = 2, .Signature = { .PrintDate = qualification.PrintDate } });
}

void GenerateINFOS(const LetterInputs& given, const FileRecord& record) {
  const LetterInputs letter = InCzech(given);
  // Starts with one empty paragraph, so last() and the later takeLast() have something to work on
  // even when there are no lines. Lines are joined without a space: "a", "b", "", "c" give "ab"
  // and "c".
  QStringList paragraphs(1);  // an empty line follows each but the last
  for (const QString& line : record.Lines) {
    if (line.isEmpty())
      paragraphs << QString();
    else
      paragraphs.last() += line;
  }
  int y = BeginLetterWithHead(letter);
  PrintReferenceLine("Č.j.:", letter.ReferenceNumber, record.Place + " " + DateToText(Clock().date()), y);
  PrintTitle(LetterWording("student_confirmations", false)("titleINFOS"), y, { .LinesBelow = 2 });
  // Held back from the loop, to be kept on one page with the name below it.
  const QString last = paragraphs.takeLast();
  for (const QString& paragraph : paragraphs) {
    PrintMarkedText(paragraph, y);
    PrintLineRepeated(1, y);
  }
  KeepOnOnePage(y, [&](int& top) {
    PrintMarkedText(last, top);
    PrintLineRepeated(4, top);
    top -= LineHeight();  // the fourth has made sure of the room for the name
    // Name and function form a block as wide as the longer of them, set against the right margin,
    // with the shorter centred in it. Widths of 600 and 400 give a block of 600 and an indent of
    // 100 for the shorter. A text wider than the line is capped, gets no indent and is fitted.
    const int width = std::min(
        PrintLineWidth(), std::max(OutputCanvas().TextWidth(record.Name), OutputCanvas().TextWidth(record.Function)));
    for (const QString& line : { record.Name, record.Function }) {
      const int indent = std::max(0, (width - OutputCanvas().TextWidth(line)) / 2);
      PrintTextFitted(line, top, { PrintPageWidth() - PrintLeftMargin() - width + indent, width });
    }
  });
  PrintGeneratedStamp(letter.Stamp);
}

// Prints both languages whatever the letter asks for. The items are gathered first, as Czech
// label, value and English gloss, and one loop then prints them alike.
void GenerateZKPOTV(const LetterInputs& letter, const ExamParticipation& exam) {
  const LetterPerson& student = letter.Person;
  const auto programme = [&](bool english) { return NamesOfStudy(student, english).Programme; };
  const auto type = [&](bool english) {  // lifelong learning and exchange stays have only the name of their kind
    const QString kind = student["DRUH"];
    // The name from the code list steps in where the kind has no study type text.
    return DefaultIfEmpty(GetStudyTypeText(kind, { .English = english }),
                          (english ? GetCodeNameEn : GetCodeName)("DRUH", kind));
  };
  // JoinFilled leaves out empty parts, so a value known in one language stands without a stray
  // slash. Date and time are joined by a space before the place is added.
  std::vector<std::array<QString, 3>> items = {
    { "Jméno a příjmení studenta:", FormatNameWithTitles(student.Name(), student["TITUL"], student["TITULZA"]),
      "(Name and surname of the student)" },
    { "Datum narození:", student.Born(), "(Date of birth)" },
    { "Státní příslušnost:",
      JoinFilled({ GetCodeName("ZEM", student["OBC"]), GetCodeNameEn("ZEM", student["OBC"]) }, " / "),
      "(Nationality)" },
    { "Typ programu:", JoinFilled({ type(false), type(true) }, " / "), "(Type of programme)" },
    { "Název studijního programu:", JoinFilled({ programme(false), programme(true) }, " / "),
      "(Name of the study programme)" },
    { "Název zkoušky:", exam.Exam, "(Name of examination)" },
    { "Termín, čas a místo konání:",
      JoinFilled({ JoinFilled({ exam.Date.trimmed(), exam.Time.trimmed() }, " "), exam.Place.trimmed() }),
      "(Date, time and place of duty)" },
  };
  // Without a name for the handler the whole item is dropped, not printed empty.
  if (const QString contact = NameOfHandler(exam.Contact); !contact.isEmpty())
    items.push_back({ "Kontaktní osoba na fakultě:", contact, "(Contact person at the faculty)" });

  BeginLetter({ .BodyLimit = 0.95 });
  // A base size of 8 is kept and gets a left margin of 100; every other base size is printed at
  // 11.
  const int size = LetterBaseSize() == 8 ? 8 : 11;
  if (size == 8) SetPrintLeftMargin(100);
  SetLetterFont({ .Size = size });
  // Measured once at the body size, so the later gaps do not change with the larger fonts of the
  // headings.
  const int line = LineHeight();
  const QImage logo = letter.Logo.isNull()
                          ? LoadReportPicture({ .Faculty = student["FAK"], .Type = "L", .English = true })
                          : letter.Logo;
  int y = 0;
  PrintCertificateHeading({ .Faculty = student["FAK"], .Logo = logo, .English = true, .Size = size }, y);
  // The fraction is cut off: a line of 50 gives 112.
  y += int(2.25 * line);
  SetLetterFont({ .Size = size });
  PrintLetterLine(exam.PlaceAndDate + " / " + letter.ReferenceNumber.trimmed(), y);
  for (const QString& text : QStringList{ "(Place and date of issue / Ref. No.)", "", QString(47, '-'), "" })
    PrintLetterLine(text, y);
  SetLetterFont({ .Size = size + 3, .Bold = true });
  for (const QString text : { "POTVRZENÍ O ÚČASTI NA ZKOUŠCE", "(CERTIFICATE OF PARTICIPATION IN EXAMINATION)", "" })
    PrintLetterLine(text, y, { .Code = kCentred });
  SetLetterFont({ .Size = size });
  for (const auto& [label, value, gloss] : items) {
    Captioned(label, value);
    PrintMarkedText("<B>" + label + "</B> " + value, y);
    PrintLetterLine(gloss, y);
    PrintLineRepeated(1, y);
  }
  y += 3 * line;
  PrintLetterLine(QString("…").repeated(19), y);
  PrintMarkedText("<B>Odpovědná osoba za fakultu</B>", y);
  PrintLetterLine("(Responsible person at the faculty)", y);
}

// Fifteen days show the plural wording.
static const LetterSample birthCertificate("VYZVRL", { .Condition = "SPOHL = '2'" }, [](const LetterInputs& letter) {
  GenerateVYZVRL(letter, { .Notified = "03.03.2026", .Days = "15" });
});
static const LetterSample nurse("PRSE", {}, [](const LetterInputs& letter) {
  GeneratePRSE(letter, { .Place = "Ve Zkušebově dne",
                         .PrintDate = DateToText(Clock().date()),
                         .SubjectName = "Ošetřovatelství",
                         .ExamDate = "12.06.2026" });
});
// The empty line in the middle makes two paragraphs, so both the loop and the kept-together end
// are exercised.
static const LetterSample fileRecord("INFOS", {}, [](const LetterInputs& letter) {
  GenerateINFOS(
      letter,
      { .Place = "Ve Zkušebově dne",
        .Name = "Bc. Tomáš Referent",
        .Function = "referent studijního oddělení",
        .Lines = {
            "Dnešního dne bylo na studijním oddělení osobně předloženo <B>potvrzení o praxi</B>. Jeho kopie byla založena do spisu a originál vrácen.",
            "", "Další doklady nebyly požadovány." } });
});
static const LetterSample participation("ZKPOTV", {}, [](const LetterInputs& letter) {
  GenerateZKPOTV(letter, { .PlaceAndDate = "Ve Zkušebově 21.12.2026",
                           .Exam = "Matematická analýza I",
                           .Date = "18.01.2027",
                           .Time = "9:00",
                           .Place = "posluchárna M1, Školní 2",
                           .Contact = "Bc. Tomáš Referent" });
});
