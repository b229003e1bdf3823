// To a written and an oral examination, with what to bring to each; a talent examination has a letter of its own.
#include "domain/letters/invitations/invitation_frame.h"

static void PrintTerm(InvitationPage& page, ExamTerm term, bool oral) {
  if (!term.Building.isEmpty() || !term.RemoteNote.isEmpty()) {
    if (term.When.isNull()) page.Complete = false;
    term.Room = term.RoomShort;
    page.Take(term, true);
    page.Text.Add({ { "oral", oral && !page.In.Doctoral() } });
    page.Marked(page.Text("term"));
    if (!term.RemoteNote.isEmpty()) {
      page.Blank();
      page.Paragraph(term.RemoteNote);
    } else if (!page.In.Doctoral()) {
      page.Line(page.Text("bring"));
      for (const QString& item : page.Text.Paragraphs("things")) page.Marked("•     " + item);
    }
  }
  page.Blank(2);
}

static void PrintOpening(InvitationPage& page) {
  const Invitation& in = page.In;
  page.Head({ .LargeLogo = true, .EnglishInCapitals = true, .AddressSize = 14, .Gap = 250 });
  page.Blank(-2);
  page.AtAddress(in.ProgrammeCode);
  page.Blank(in.Address.Flat.isEmpty());
  page.Addressee(in.Name);
  page.NumberForScanner(true);
  page.Line(page.Text("title"), kCentred);
  page.Font();
  page.Blank();
  page.Line(page.Text("invitations.dear"));
  page.Paragraph(page.Text("opening"));
  page.Blank(2);
  page.Text.Add({ { "language", in.LanguageName } });
  page.MarkedLines("study");
  page.Blank(2);
}

static bool PrintLetter(const Invitation& in) {
  InvitationPage page(in, { .Texts = "invitation_written_and_oral", .Arial = false, .BodySize = 9 });
  PrintOpening(page);
  PrintTerm(page, in.Term(1), false);
  if (in.Talent) {
    page.MarkedLines("furtherParts");
    page.Blank(2);
  } else {
    PrintTerm(page, in.Term(2), true);
  }
  page.Closing([&] {
    if (!in.Doctoral()) {
      page.Marked(page.Text("conditions"));
      page.Blank();
      page.Marked(page.Text("alternativeTerm"));
      page.Blank(2);
    }
    page.Line(page.Text("wish"));
    page.Blank(5);
    page.Signatory({ .Picture = false });
    page.Y += 50;
    page.Responsible(page.Text("responsible"));
    page.PlaceAndDate();
    // The picture stands left of the line that counts the copies, in the room that the page has left.
    DrawLogoInBox(in.Signature, { 150, page.Y, 1800, std::min(700, PrintPageHeight() - page.Y - 150) });
    page.Blank();
    page.Font({ 8 });
    page.Line(page.Text("copy", { { "copy", in.Copy } }), kCentred);
  });
  PrintGeneratedStamp();
  return page.Complete;
}

// The third term is that of the talent examination. Whoever has the written and the oral part recognised is invited to
// it alone, and so is everybody by an invitation to talent examinations, which would give it the day of the written
// one.
bool PrintInvitationWrittenOral(const Invitation& invitation) {
  const auto isHeld = [&](int slot) {
    return !invitation.Term(slot).Building.isEmpty() || !invitation.Term(slot).RemoteNote.isEmpty();
  };
  ExamTerm term = invitation.Term(3);
  if (invitation.Talent && term.Building.isEmpty() && invitation.Exams.empty()) return false;
  const bool first = term.Building.isEmpty() || (!invitation.Talent && (isHeld(1) || isHeld(2)));
  const bool complete = !first || (PrintLetter(invitation) && (isHeld(1) || isHeld(2) || !term.Building.isEmpty()));
  if (term.Building.isEmpty()) return complete;
  term.RoomShort = term.RoomCode;
  Invitation talent = invitation;
  talent.Talent = true;
  talent.Terms = { term };
  if (first) NewLetterPage();
  return PrintLetter(talent) && complete;
}
