// With the application's number, which the applicant writes on the scoring sheet of the test.
#include "domain/letters/invitations/invitation_frame.h"

static void PrintOpening(InvitationPage& page) {
  page.Head({ .Below = { page.ContactLine() } });
  page.ReferenceAndAddressee(false);
  page.Y += 350;
  if (!page.In.Doctoral()) {
    page.Font({}, 4);
    page.Marked(page.Text("number"));
    page.Font({ 9 });
    page.Marked(page.Text("keepNumber"));
    page.Font();
  }
  page.Blank();
  page.PlaceAndDate(kAtRight);
  page.Y += 50;
  page.Font({}, 1);
  page.Marked(page.Text("title"));
  page.Font();
  page.Blank();
  page.Marked(page.Text("opening"));
  page.Y += 100;
}

bool PrintInvitationScoringSheetId(const Invitation& in) {
  InvitationPage page(in, { .Texts = "invitation_scoring_sheet", .FooterLines = 10 });
  page.Text.Add({ { "master", in.Kind == "M" }, { "czechCertificate", in.NeedsCzechCertificate } });
  PrintOpening(page);
  QStringList directions;
  // Take hands the term to the page before its "term" paragraphs are read, so the order inside
  // this loop matters. The directions are only collected here and printed in the closing.
  for (const int slot : page.DatedSlots()) {
    page.Take(in.Term(slot));
    page.Font({ .Bold = true });
    for (const QString& line : page.Text.Paragraphs("term")) page.Line(line, kCentred);
    page.Font();
    page.Blank();
    directions << in.Term(slot).Directions;
  }
  // Terms that share their directions print them once, at the place of the first. A term without
  // any leaves an empty string, which is dropped so that no blank paragraph is printed.
  directions.removeDuplicates();
  directions.removeAll(QString());
  const auto list = [&](const QString& name) {
    // A paragraph "* pencil" becomes the bullet "pencil", its first two characters being cut off;
    // other paragraphs go out as marked text.
    for (const QString& line : page.Text.Paragraphs(name))
      line.startsWith("* ") ? page.Bullet(line.mid(2)) : page.Marked(line);
    page.Blank();
  };
  // The list is printed either here or in the closing: a doctoral letter gets it there, in place
  // of the enclosures.
  if (!in.Doctoral()) list("bring");
  page.Closing([&] {
    const QString label = page.Text("invitations.responsible");
    list(in.Doctoral() ? "bring" : "enclosures");
    page.Font({}, -1);
    for (const QString& way : directions) page.Paragraph(way);
    page.Y += 270;
    page.Signatory({ .Suffix = " v. r." });
    page.Y += 50;
    if (in.English) return;
    page.Y += 80;
    page.Responsible(label);
    if (page.ReferentPicture(label)) page.Y += 500;
  });
  return page.Footer();
}
