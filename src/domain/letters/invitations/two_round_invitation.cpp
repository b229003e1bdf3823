// To the first or the second round, or to an alternative date: each term as four labelled lines.
#include "domain/letters/invitations/invitation_frame.h"

static void PrintHeading(InvitationPage& page, const QString& name) { page.Marked("<B>" + page.Text(name) + "</B>"); }

static void PrintTerms(InvitationPage& page) {
  QSet<QString> printed;
  for (const InvitedExam& exam : page.DatedExams()) {
    page.Take(page.In.Term(exam.Slot));
    const QString block = page.Text("term");
    // Exams are compared by their finished text and not by slot: two slots that yield the same
    // block are printed once, and any difference in the text gives a block of its own.
    if (printed.contains(block)) continue;
    printed << block;
    KeepOnOnePage(page.Y, [&](int& y) {
      for (const QString& line : page.Text.Paragraphs("term")) PrintMarkedText(line, y);
    });
    page.Blank(2);
  }
}

static void PrintFurtherLines(InvitationPage& page) {
  const QString& programme = page.In.ProgrammeCode;
  // Only a first-round letter of a programme other than these two ends with the numbered items.
  // BP_KS therefore gets past this branch in the second round only, and its "reading" and "letter"
  // conditions below matter just there.
  if (!page.In.SecondRound && programme != "NP_NSS" && programme != "NP_POL") {
    page.Blank(2);
    PrintHeading(page, "other");
    page.Numbered("otherItems");
    page.Blank(page.In.English ? 3 : 0);
    return;
  }
  const bool reading = QStringList{ "BP_KS", "NP_NSS", "NP_POL", "SCO", "VERASP", "VERASPK" }.contains(programme);
  page.Text.Add({ { "reading", reading }, { "letter", programme == "BP_KS" } });
  page.MarkedLines("moreThings");
}

bool PrintInvitationTwoRounds(const Invitation& in) {
  InvitationPage page(in, { .Texts = "invitation_two_rounds", .FooterLines = 1, .FooterSize = 10 });
  page.Text.Add({ { "secondRound", in.SecondRound } });
  page.Head({ .AddressSize = 14, .Below = { "" } });
  page.Addressee(in.Name);
  page.Blank(3);
  page.ReferenceAndDate(page.Text("invitations.reference"));
  page.Font({ 14, true });
  page.Blank();
  page.Line(page.Text("title"));
  page.Blank();
  page.Font();
  page.Line(page.Text("invitations.dear"));
  page.Paragraph(page.Text("opening"));
  page.Blank();
  page.MarkedLines("study");
  page.Blank(2);
  if (in.SecondRound) PrintHeading(page, "secondRound");
  PrintTerms(page);
  if (in.SecondRound && in.ProgrammeCode == "BP_KS") page.Marked(page.Text("registration"));
  const QString telephone = ReferentColumn(in, "TELEFON"), email = ReferentColumn(in, "EMAIL");
  page.Closing([&] {
    PrintHeading(page, "bring");
    page.MarkedLines("things");
    PrintFurtherLines(page);
    page.Blank(2);
    page.Line(page.Text("wish"));
    page.Blank(4);
    // The contact lines stand beside the signature, not under it. Y is put back to two lines below
    // the start of the signature, and at the end the lower of both columns counts: with a start at
    // 2000 and lines of 40 the contacts begin at 2080, and if they end at 2200 but the signature
    // at 2400, Y becomes 2400.
    const int below = page.Y + 2 * LineHeight();
    page.Signatory({ .Suffix = " " + page.Text("invitations.signed"), .FunctionSize = 0 });
    const int belowPicture = std::exchange(page.Y, below);
    page.Line(page.Text("invitations.responsible") + " " + in.ReferentName);
    if (!email.isEmpty()) page.Line("E-mail: " + email);
    if (!telephone.isEmpty()) page.Line("Tel.: " + telephone);
    page.Y = std::max(page.Y, belowPicture);
  });
  return page.Footer();
}
