// To a written examination after a registration; a doctoral applicant is invited to the second round.
#include "common/text/test_numbers_and_number_words.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/letters/invitations/invitation_frame.h"

static int MinutesOfExam(const Invitation& in) {
  // Only follow-up studies differ from 75 minutes. A code such as "F_A" gives 120. "F_U" is kept
  // out of that rule and gives 40 with a second faculty, otherwise 75.
  const QString& programme = in.ProgrammeCode;
  if (in.Kind == "N" && programme.startsWith('F') && !programme.startsWith("F_U")) return 120;
  return in.Kind == "N" && programme.mid(2, 1) == "U" && in.SecondFaculty ? 40 : 75;
}

static void TakeSecondTerm(InvitationPage& page, const ExamTerm& term) {
  // The second term has words of its own, ending in 2, so that one text can name both terms. Its
  // end is reckoned from the start: 9:00 gives 9:30. Without a date, date2 is "*" and both times
  // are empty, and the letter is printed all the same.
  constexpr int kRegistrationMinutes = 30;
  page.Text.Add({ { "date2", term.When.isNull() ? "*" : term.When.toString("d.M.yyyy") },
                  { "time2", page.TimeText(term.When) },
                  { "end2", page.TimeText(term.When.addSecs(60 * kRegistrationMinutes)) },
                  { "room2", term.Room },
                  { "building2", term.Building } });
}

static void PrintWrittenExam(InvitationPage& page) {
  const Invitation& in = page.In;
  // Added before the texts below are fetched, since they may use it. A start at 9:00 with 75
  // minutes ends at 10:15.
  page.Text.Add({ { "end", page.TimeText(in.Term(1).When.addSecs(60 * MinutesOfExam(in))) } });
  page.Line(page.Text("invitations.dear"));
  page.Blank();
  page.Paragraph(page.Text("opening"));
  page.Blank();
  // The title exists in Czech only; the blank line after it is left in both languages.
  if (!in.English) {
    page.Font({ .Bold = true });
    page.Line(page.Text("spacedTitle"), kCentred);
    page.Font();
  }
  page.Blank();
  page.Y += 50;
  page.MarkedLines("exam");
  page.Y += 100;
  page.Paragraph(page.Text("documents"));
  page.Blank();
  page.Marked(page.Text("results"));
  page.Blank();
}

static void PrintSecondRound(InvitationPage& page) {
  const Invitation& in = page.In;
  page.Text.Add({ { "points", in.English ? in.FirstRoundPoints : FormatCzechCount(in.FirstRoundPoints, "bod") },
                  { "waived", in.LanguageWaived } });
  page.Font({ .Bold = true }, 2);
  for (const QString& line : page.Text.Paragraphs("doctoralTitle")) page.Line(line, kCentred);
  page.Blank();
  page.Font();
  page.Line(page.Text("invitations.dear"));
  page.Blank();
  // MarkedLines would not do here: these paragraphs keep the blanks at their beginning, and an
  // empty line follows each.
  const auto print = [&](const QString& name) {
    for (const QString& paragraph : page.Text.Paragraphs(name)) {
      PrintMarkedText(paragraph, page.Y, { .KeepLeadingBlanks = true });
      page.Blank();
    }
  };
  print("professionalPart");
  // The rule between the two parts reaches beyond the text margins. On a page 4800 wide it stays
  // 137 from either edge.
  const int edge = qRound(PrintPageWidth() / 35.0);
  DrawHorizontalLine(edge, PrintPageWidth() - edge, page.Y);
  page.Blank();
  print("languagePart");
}

bool PrintInvitationRegistration(const Invitation& in) {
  InvitationPage page(in, { .Texts = "invitation_registration",
                            .Arial = false,
                            .FooterLines = 10,
                            .FooterSize = 10,
                            .LowerCaseWords = true });
  // A doctoral applicant's letter is built on terms 2 and 3, the others on 1 and 5.
  const ExamTerm& first = in.Term(in.Doctoral() ? 2 : 1);
  // Without a date for the main term no block is printed, and the caller learns it from the
  // result.
  if (first.When.isNull()) return false;
  page.Take(first);
  TakeSecondTerm(page, in.Term(in.Doctoral() ? 3 : 5));
  page.Head({ .LargeLogo = true,
              .EnglishInCapitals = true,
              .Office = page.Text("office"),
              .Below = { page.ContactLine() },
              .Gap = 300 });
  page.Font({ .Bold = true });
  page.RaiseForFlat();
  page.Addressee(in.Name);
  page.Font();
  page.Y += 400;
  page.ReferenceAndDate(page.Text("reference"));
  page.Blank();
  page.Y += 50;
  in.Doctoral() ? PrintSecondRound(page) : PrintWrittenExam(page);

  const QString email = ReferentColumn(in, "EMAIL");
  QStringList office = { page.Text("closingOffice"), GetCodeListColumn("FAK", in.Faculty, "ADRESATISK"),
                         GetCodeListColumn("FAK", in.Faculty, "TELEFONTISK"), email.isEmpty() ? "" : "e-mail: " + email,
                         page.Text("responsible") + " " + in.ReferentName };
  // Removes empty entries, so that a missing telephone or e-mail leaves no gap among the lines at
  // the foot.
  office.removeAll(QString());
  // These office lines stand where other layouts call Footer(). They are inside the block, so the
  // trial run measures them together with the signature.
  page.Closing([&] {
    page.Paragraph(page.Text(in.Doctoral() ? "reminder" : "noTelephone"));
    page.Y += 450;
    page.Signatory({ .Suffix = in.ReferentName.isEmpty() ? "" : " v. r.", .Picture = false });
    page.Y += 50;
    page.GoToFooter();
    for (const QString& line : office) page.Line(line);
  });
  PrintGeneratedStamp();
  // The only date that can stop this layout was tested at the start, so Complete is not consulted.
  return true;
}
