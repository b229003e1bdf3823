// The general invitation: it names the parts of the examination, and gives the term of each in a sentence.
#include "common/text/dates_and_holidays.h"
#include "domain/letters/invitations/invitation_frame.h"
#include "shell/organisation_settings.h"

// With sports set the office stays empty, and the marked web identifier stands between the title
// and the study lines. Otherwise the office is named and the study lines follow the title
// directly.
static void PrintOpening(InvitationPage& page, bool sports) {
  const Invitation& in = page.In;
  page.Head({ .Office = sports ? QString() : page.Text("invitations.office"), .Below = { page.ContactLine() } });
  page.ReferenceAndAddressee(true);
  page.Y += 450;
  page.Blank();
  page.Font({ in.AlternativeDate ? 14 : 15 });
  page.Line(page.Text("invitations.title"));
  page.Blank();
  page.Font();
  if (sports) {
    page.Marked(page.Text("webId"));
    page.Blank();
  }
  page.MarkedLines("study");
  page.Blank();
  page.Line(page.Text("invitations.dear"));
}

// Returns the number of parts with a term.
static size_t PrintParts(InvitationPage& page) {
  page.Paragraph(page.Text("opening"));
  page.Blank();
  page.Font({ .Bold = true, .Italic = true });
  // This runs over all the exams of the invitation, so a part with Slot 0 is still named here. The
  // sentences below go through DatedExams() instead.
  for (const InvitedExam& exam : page.In.Exams) {
    if (!exam.Name.isEmpty()) page.Line(exam.Name);
  }
  page.Font();
  page.Y += 150;
  const std::vector<InvitedExam> exams = page.DatedExams();
  for (const InvitedExam& exam : exams) {
    const ExamTerm& term = page.In.Term(exam.Slot);
    // The page is given this part's term before the sentence is composed, anew in each pass.
    page.Take(term);
    const QString sentence = page.Text("term", { { "exam", exam.Name.toLower() }, { "remote", term.IsRemote() } });
    KeepOnOnePage(page.Y, [&](int& y) { PrintMarkedText(sentence, y); });
    page.Blank();
  }
  return exams.size();
}

// The talent examinations take two days, from that of the earliest part.
static void PrintTalentDays(InvitationPage& page) {
  QDate first;
  for (const InvitedExam& exam : page.DatedExams()) {
    // Term() throws for slot 0, so the loop relies on DatedExams() to leave out a part without a
    // slot.
    const QDate day = page.In.Term(exam.Slot).When.date();
    // The parts need not come in the order of their days: with 12 June and then 10 June, first
    // ends as 10 June.
    if (first.isNull() || day < first) first = day;
  }
  // With no dated part the letter is marked as incomplete, yet it is drawn to its end.
  if (first.isNull()) page.Complete = false;
  page.Y += 150;
  // The second day is counted from the first, not read from a term: 30 June gives 1 July.
  page.Marked(page.Text("talentDays", { { "first", DateToText(first) }, { "second", DateToText(first.addDays(1)) } }));
  page.Blank();
  page.MarkedLines("talentGroup");
}

static void PrintEnd(InvitationPage& page, bool ownAddresses) {
  const QString label = page.Text("invitations.responsible");
  page.Blank(2);
  page.Line(page.Text("wish"));
  page.Blank(3);
  const int top = page.Y;
  page.Signatory({ .Suffix = ownAddresses ? "" : " " + page.Text("invitations.signed") });
  // Returns to the height where the signatory began, so that the block of the responsible person
  // starts level with it, and keeps the height below the signature for the end.
  const int belowSignature = std::exchange(page.Y, top);
  page.Font({}, -1);
  page.Responsible(label);
  if (page.ReferentPicture(label)) page.Y += 500;
  page.Y += 100;
  page.PlaceAndDate();
  // Goes on below the taller of the two blocks: if the signature ends at 5200 and the place and
  // date at 4900, Y becomes 5200.
  page.Y = std::max(page.Y, belowSignature);
}

bool PrintInvitationExamParts(const Invitation& in) {
  const OrganisationSettings& settings = Settings();
  const bool sports = IsAt(in, settings.FacultyCodeT), ownAddresses = IsAt(in, settings.FacultyCodeS);
  InvitationPage page(
      in,
      { .Texts = "invitation_exam_parts", .BodySize = in.BodySize, .FooterLines = 10, .FooterSize = in.BodySize - 1 });
  // These conditions are added before the first text is printed, because the opening and the parts
  // already draw on the wording.
  page.Text.Add({ { "sports", sports },
                  { "sportsTalent", sports && in.Talent },
                  { "ownAddresses", ownAddresses },
                  { "noPen", in.Doctoral() && IsAt(in, settings.FacultyCodeM) } });
  PrintOpening(page, sports);
  size_t parts = 0;
  if (sports && in.Talent)
    PrintTalentDays(page);
  else
    parts = PrintParts(page);
  if (sports && !in.Talent && !in.English && !in.Doctoral()) {
    page.Paragraph(page.Text("comeEarly"));
    page.Blank();
  }
  page.Y += 100;
  // The count is known only after PrintParts, and the closing texts come after this line. Two
  // dated parts set "two", three set "many", one sets neither. Sports letters set neither,
  // whatever the count.
  page.Text.Add({ { "two", !sports && parts == 2 }, { "many", !sports && parts > 2 } });
  page.Closing([&] {
    page.Line(page.Text("bring"));
    page.Numbered("things");
    if (const QString note = page.Text(sports ? "sportsNote" : "further"); !note.isEmpty()) {
      // The condition serves as the number of blank lines, 1 or 0: a sports letter that is not for
      // talents puts its note right under the numbered things.
      page.Blank(!sports || in.Talent);
      page.Marked(note);
    }
    PrintEnd(page, ownAddresses);
  });
  return page.Footer();
}
