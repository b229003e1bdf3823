// Gives each term in large letters, and asks for an identity document.
#include "domain/letters/czech_wording.h"
#include "domain/letters/invitations/invitation_frame.h"

// Takes its texts from the term last given to the page, so the caller must call Take first. An
// English letter ends after the place and has no separate line for the time.
static void PrintTerm(InvitationPage& page) {
  page.Font({ .Bold = true }, 3);
  page.Line(page.Text("day"), kCentred);
  page.Font();
  page.Blank();
  page.Line(page.Text("place"), page.In.English ? kCentred : kAtMargin);
  page.Blank();
  if (page.In.English) return;
  page.Font({ .Bold = true }, 3);
  page.Line(page.Text("from"), kCentred);
  page.Font();
  page.Blank();
}

bool PrintInvitationIdentityDocument(const Invitation& in) {
  InvitationPage page(in, { .Texts = "invitation_identity_document", .FooterLines = 10, .LowerCaseWords = true });
  // The word is chosen by the applicant's sex, and added before any text is composed.
  page.Text.Add({ { "his", DeclinePersonWord({ 61, in.Woman ? '2' : '1', true, true }) } });
  page.Head({ .FacultySize = 12, .Office = page.Text("office"), .Below = { page.ContactLine() } });
  page.ReferenceAndAddressee(true);
  page.Y += 330;
  page.Line(page.Text("number"));
  if (in.English) {
    page.Font({ .Bold = true }, 1);
    page.Line(page.Text("title"), kCentred);
    page.Font();
  }
  page.Line(page.Text("invitations.dear"));
  page.Blank();
  page.Marked(page.Text("opening"));
  page.Blank();
  page.Y += 50;
  for (const InvitedExam& exam : page.DatedExams()) {
    page.Take(in.Term(exam.Slot));
    // A term needs about six lines, and a new page is begun rather than splitting it. With a page
    // height of 10000, a body limit of 0.9 and lines of 200, a term may start at 7800 but not
    // lower.
    if (page.Y + 6 * LineHeight() > PrintPageHeight() * LetterState.Layout.BodyLimit) BreakLetterPage(page.Y);
    PrintTerm(page);
  }
  page.Y += 60;
  // The requests, the notes and the signature are handed over as one block to the closing.
  page.Closing([&] {
    page.Marked(page.Text("identity"));
    for (const QString& note : page.Text.Paragraphs("notes")) {
      page.Blank();
      page.Paragraph(note);
    }
    page.Blank(3);
    page.Line(page.Text("wish"));
    page.Y += 200;
    page.Signatory();
    page.Y += 80;
    page.Line(page.Text("invitations.responsible") + " " + in.ReferentName);
    page.Blank();
    page.PlaceAndDate();
  });
  return page.Footer();
}
