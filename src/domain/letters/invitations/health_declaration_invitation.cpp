// To a written examination, with a declaration of health that the applicant signs and brings.
#include "domain/letters/engine/letter_head_and_signature.h"
#include "domain/letters/invitations/invitation_frame.h"

// The declaration ends with a ruled line at the right for the applicant's signature, and its
// caption below in a smaller size. The font is set back at the end, as the caller goes on printing
// after it.
static void PrintDeclaration(InvitationPage& page) {
  page.Font({ .Bold = true });
  page.Line(page.Text("declaration"), kCentred);
  page.Font();
  page.Y += 50;
  for (const QString& words : page.Text.Paragraphs("declared"))
    page.In.English ? page.Line(words) : page.Paragraph(words);
  page.Blank(5);
  page.Line(QString(20, '_'), kRightPart);
  page.Font({ 9 });
  page.Y += page.In.English ? 30 : 0;
  page.Line(page.Text("signature"), kRightPart);
  page.Font();
}

bool PrintInvitationHealthDeclaration(const Invitation& in) {
  InvitationPage page(in, { .Texts = "invitation_health_declaration", .Arial = false, .BodySize = 11 });
  const bool generalMedicine = in.ProgrammeCode == "VL";
  const ExamTerm& term = in.Term(1);
  // This layout prints the term of slot 1 alone, so completeness is decided here from that date.
  // An undated letter is still drawn in full, and the last line returns false.
  page.Complete = !term.When.isNull();
  page.Take(term);
  page.Text.Add({ { "withBuilding", generalMedicine } });
  page.Head({ .LargeLogo = true,
              .EnglishInCapitals = true,
              .AddressSize = 14,
              .Below = page.Text.Paragraphs("country"),
              .Barcode = in.Number.trimmed(),
              .Gap = 670 });
  page.RaiseForFlat();
  page.Addressee(in.Name);
  page.NumberForScanner(!generalMedicine);
  page.Line(page.Text("title"), kCentred);
  page.Y += in.Doctoral() ? 200 : 50;
  page.Font();
  for (const QString& line : page.Text.Paragraphs("study")) page.Line(line);
  page.Y += 50;
  page.Closing([&] {
    const InvitationSignature signature{ .FunctionSize = -2, .Picture = false };
    page.Paragraph(page.Text("term"));
    if (in.English) {
      page.Y += 800;
      page.Signatory(signature);
      page.Y += 500;
      PrintDeclaration(page);
      page.Y += 50;
    } else {
      // For "VL" the Czech letter has no declaration; the English one prints it for any programme.
      if (!generalMedicine) {
        page.Y += 150;
        PrintDeclaration(page);
      }
      // The signature stands low, but on this page while there is room for it.
      const int room = PrintPageHeight() - 10 * LineHeight() - page.Y;
      // The gap is at least two lines, even if room is negative. With a line height of 100 it is
      // at most 1375, or 2475 for a doctoral letter: room for 900 gives 900, room for 3000 gives
      // the limit.
      page.Y += std::clamp(room, 2 * LineHeight(), 8 * LineHeight() + (in.Doctoral() ? 1675 : 575));
      page.Signatory(signature);
    }
    page.Responsible(page.Text("responsible"));
    page.Y += 50;
    page.PlaceAndDate();
  });
  PrintGeneratedStamp();
  return page.Complete;
}
