// To the first term only, with the applicant's committee and the documents to bring.
#include "domain/letters/czech_wording.h"
#include "domain/letters/invitations/invitation_frame.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

static void PrintHead(InvitationPage& page) {
  page.Head({ .Below = { page.ContactLine() } });
  for (const QString& line : page.Text.Paragraphs("numbers")) page.Line(line);
  page.Blank();
  page.Font({ .Bold = true });
  page.Addressee(page.In.Name);
  page.Font({ .Underline = true });
  page.Blank(3);
  page.Line(page.Text("invitations.title"));
  page.Font();
  page.Blank();
}

static void PrintTerm(InvitationPage& page) {
  const Invitation& in = page.In;
  // Only the first exam with a slot counts. Without one, the page goes on with no term and
  // Complete stays as it was.
  const auto exam = std::ranges::find_if(in.Exams, [](const InvitedExam& one) { return one.Slot != 0; });
  if (exam == in.Exams.end()) return;
  const ExamTerm& term = in.Term(exam->Slot);
  // A term without a date marks the page incomplete and leaves out its text, but the caller still
  // prints the rest.
  page.Complete = !term.When.isNull();
  if (!page.Complete) return;
  page.Take(term);
  // Must come before the paragraphs below are filled, for a placeholder without a value throws.
  // The supervisor loses one final full stop: "CSc." becomes "CSc".
  page.Text.Add({ { "toForm", GetStudyFormText(in.Form, { 3 }) },
                  { "remote", SameCode(GetFacultyParams(in.Faculty).uchMistnDist, term.RoomCode) },
                  { "supervisor", in.Supervisor.chopped(in.Supervisor.endsWith('.')) } });
  page.Blank();
  page.Line(page.Text("invitations.dear"));
  for (const QString& paragraph : page.Text.Paragraphs(in.Doctoral() ? "doctoralTerm" : "term")) {
    page.Blank();
    page.Marked(paragraph);
  }
}

static void PrintEnd(InvitationPage& page) {
  const Invitation& in = page.In;
  const QString label = in.Doctoral() ? QString() : page.Text("invitations.responsible");
  page.Blank(6);
  if (in.Doctoral()) {
    const QString email = GetFacultyParams(in.Faculty).pmPrijMailPHD.trimmed();
    page.Line(in.ReferentName);
    page.Line(page.Text("doctoralOffice"));
    if (!email.isEmpty()) page.Line("e-mail: " + email);
  } else {
    // The signatory and the responsible person stand side by side: Y is set back so that both
    // begin at the same height.
    const int top = page.Y;
    page.Signatory({ .Suffix = in.ReferentName.isEmpty() ? "" : " v. r.", .Code = kRightPart });
    page.Y = top;
    page.Responsible(label);
  }
  page.ReferentPicture(label);
  page.Blank(2);
  page.PlaceAndDate();
  page.Blank();
  // A doctoral invitation ends with the place and date and lists no attachments.
  if (in.Doctoral()) return;
  page.MarkedLines("attachments");
  page.Blank();
}

bool PrintInvitationCommittee(const Invitation& in) {
  InvitationPage page(in,
                      { .Texts = "invitation_committee", .FooterLines = 12, .FooterSize = 10, .LowerCaseWords = true });
  page.Text.Add({ { "technician", in.ProgrammeCode != "FYTO" } });
  PrintHead(page);
  PrintTerm(page);
  page.Blank(in.Doctoral() ? 2 : 1);
  QStringList last;
  if (!in.Doctoral()) {
    // All paragraphs but the last are printed at once; the last is held back and printed within
    // Closing, together with the end of the letter.
    last = page.Text.Paragraphs("bring");
    while (last.size() > 1) page.Marked(last.takeFirst());
  } else if (const QString chair = GetBoardChairName({ .Record = in.Ident, .Kind = 'U' }); !chair.isEmpty()) {
    last << page.Text("chair") + " " + chair;
  }
  page.Closing([&] {
    // value(0) gives an empty text when nothing was held back, as for a doctoral applicant without
    // a known chair.
    page.Marked(last.value(0));
    PrintEnd(page);
  });
  return page.Footer();
}
