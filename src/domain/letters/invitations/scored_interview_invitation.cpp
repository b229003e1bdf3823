// To a written test in the sciences, or to a doctoral interview whose parts are scored.
#include "domain/letters/invitations/invitation_frame.h"

static void PrintInterview(InvitationPage& page) {
  // The matter is one size larger than the body: 10 in a doctoral letter, whose body is 9.
  page.Font({}, 1);
  page.Marked(page.Text("matter"));
  page.Font();
  page.Blank();
  page.Line(page.Text("dear"));
  page.Blank();
  page.Marked(page.Text("interview"));
  page.Y += 100;
  // Each term is printed once, however many parts share it. Take must come before the two texts,
  // because it supplies their date, time and room.
  for (const int slot : page.DatedSlots()) {
    page.Take(page.In.Term(slot));
    page.Font({ .Bold = true });
    page.Line(page.Text("interviewDay"), kCentred);
    page.Font();
    page.Line(page.Text("interviewPlace"), kCentred);
    page.Blank();
  }
  page.Y += 40;
  page.Blank();
  page.Paragraph(page.Text("scored"));
  for (const QString& part : page.Text.Paragraphs("parts")) page.Bullet(part);
  page.Blank();
  page.Marked(page.Text("alternativeTerm"), 65);
  page.Blank();
}

static void PrintTest(InvitationPage& page) {
  page.Font({ .Bold = true });
  page.Paragraph(page.Text("title"));
  page.Font();
  page.Blank();
  page.MarkedLines("study");
  page.Y += 100;
  for (const int slot : page.DatedSlots()) {
    page.Take(page.In.Term(slot));
    page.Line(page.Text("invitations.dear"));
    page.Blank();
    page.Marked(page.Text("asFollows"), 100);
    page.Paragraph(page.Text("term"));
    page.Blank();
  }
  page.Y += 40;
  page.MarkedLines("bring");
  page.Blank();
  page.Paragraph(page.Text("rules"));
  page.Blank();
}

bool PrintInvitationScoredInterview(const Invitation& in) {
  const bool doctoral = in.Doctoral();
  // The doctoral letter is set smaller throughout, body 9 and footer 8, against 10 and 9 for the
  // test.
  const int size = doctoral ? 9 : 10;
  InvitationPage page(in, { .Texts = "invitation_scored_interview",
                            .BodySize = size,
                            .FooterLines = 10,
                            .FooterSize = size - 1,
                            .LowerCaseWords = true });
  page.Head({ .Below = { page.ContactLine() } });
  // The day of birth stands behind the name only in the letter for the written test.
  page.ReferenceAndAddressee(!doctoral);
  page.Y += 400;
  page.PlaceAndDate(kAtRight);
  page.Blank();
  page.Y += 50;
  doctoral ? PrintInterview(page) : PrintTest(page);
  page.Closing([&] {
    // The same label goes to Responsible and ReferentPicture, which measures it to place the
    // picture just behind it.
    const QString label = page.Text("invitations.responsible");
    page.Marked(page.Text(doctoral ? "doctoralResults" : "results"), doctoral ? 65 : 0);
    page.Blank(doctoral ? 1 : 2);
    page.Line(page.Text("wish"));
    page.Y += 200;
    page.Signatory({ .Suffix = " v. r." });
    if (doctoral) page.Supervisor(page.Text("invitations.supervisor"));
    page.Y += 80;
    page.Responsible(label);
    // The 500 is the height of the box that ReferentPicture draws in. Without a picture no room is
    // left.
    if (page.ReferentPicture(label)) page.Y += 500;
  });
  // The letter is printed either way; a date that DatedSlots found missing shows only in this
  // result.
  return page.Footer();
}
