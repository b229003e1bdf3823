// To written tests, grouped by their terms, or to a doctoral interview.
#include "domain/codelists/code_list_metadata.h"
#include "domain/letters/invitations/invitation_frame.h"

static QString TypeOf(const InvitationPage& page, const InvitedExam& exam) {
  if (page.In.English) return GetCodeNameEn("TYPUZK", exam.Type).toLower();
  const bool language =
      exam.Type.startsWith('I', Qt::CaseInsensitive) || exam.Type.startsWith('J', Qt::CaseInsensitive);
  return (language ? page.Text("languageTest") : GetCodeName("TYPUZK", exam.Type)).toLower();
}

// The type stands behind each examination only when they differ in it.
static void TakeExams(InvitationPage& page, const std::vector<InvitedExam>& all, int slot) {
  QStringList names, typed, types;
  bool oneRound = true;
  for (const InvitedExam& exam : all) {
    if (exam.Slot != slot) continue;
    names << (exam.Name.isEmpty() ? "???" + exam.ShortName : exam.Name);
    types << TypeOf(page, exam);
    typed << names.last() + " (" + types.last() + ")";
    // One exam that is not of the first round is enough to clear this for the whole slot.
    oneRound = oneRound && exam.FirstRound;
  }
  // The typed names are complete by now, so dropping repeated types does not touch them. Two tests
  // of one type leave a single entry: the names then stand plain and the type is given once. Two
  // different types give "name (type), name (type)" in Czech, but plain names in English.
  types.removeDuplicates();
  // No exam in the slot leaves no type either; alike is then false and types.first() is not called
  // on an empty list.
  const bool alike = types.size() == 1;
  page.Text.Add({ { "exams", (alike || page.In.English ? names : typed).join(", ") },
                  { "examType", alike ? types.first() : QString() },
                  { "several", names.size() > 1 },
                  { "oneRound", oneRound } });
}

// The texts here tell of the term and exams that the caller has just given to the page, so Take
// and TakeExams must come before this.
static void PrintTerm(InvitationPage& page, bool first) {
  if (page.In.Doctoral()) {
    page.Font({ .Bold = true });
    page.Line(page.Text("interviewDay"), kCentred);
    page.Font();
    page.Line(page.Text("interviewPlace"), kCentred);
    page.Blank();
    page.Font({ .Bold = true, .Italic = true, .Underline = true });
    page.Line(page.Text("tutor"), kCentred);
    page.Font();
  } else if (page.In.English) {
    page.Marked(page.Text("term", { { "first", first } }));
    // In an English letter the text about the tests follows the first term only; later terms end
    // here.
    if (!first) return;
    page.Blank();
    page.Marked(page.Text("tests"));
  } else {
    const QString label = page.Text("place");
    page.Marked(page.Text("term"));
    PrintLineBeside(label, page.Y);
    for (const QString& line : page.Text.Paragraphs("buildingAndRoom"))
      page.Marked(line, std::max(520, OutputCanvas().TextWidth(label + " ")));
    page.Marked(page.Text("examForm"));
  }
}

static void PrintOpening(InvitationPage& page) {
  const Invitation& in = page.In;
  page.Head({ .FacultySize = in.Doctoral() ? 9 : 14,
              .Office = page.Text(in.Doctoral() ? "scienceOffice" : "invitations.office"),
              .Below = { page.ContactLine() } });
  page.ReferenceAndAddressee(!in.Doctoral());
  page.Y += 400;
  page.PlaceAndDate(kAtRight);
  if (in.Doctoral()) {
    page.Font({}, 1);
    page.Marked(page.Text("matter"));
    page.Font();
    page.Blank();
    page.Line(page.Text("invitations.dear"));
    page.Blank();
    page.Marked(page.Text("interview"));
    // A doctoral letter has its matter and the interview in place of the title and opening lines
    // below.
    return;
  }
  page.Font({ .Bold = true }, in.English ? 0 : 2);
  page.Line(page.Text("title"));
  page.Blank();
  page.Font();
  page.MarkedLines("opening");
  page.Blank();
}

// An item that begins with "* " gets a bullet; "a) " and "b) " stand under the one before.
static void PrintNotes(InvitationPage& page, const QStringList& notes) {
  for (const QString& note : notes) {
    if (note.startsWith("* ")) {
      page.Bullet(note.mid(2));
    } else if (note.startsWith("a) ") || note.startsWith("b) ")) {
      page.Marked(note, 65);
    } else {
      page.Marked(note);
      // No blank line follows a note that ends in a bold colon, so that the items it introduces
      // stand right under it. Bullets and lettered items add no blank line either.
      page.Blank(!note.endsWith(":</B>"));
    }
  }
}

bool PrintInvitationGroupedTerms(const Invitation& in) {
  InvitationPage page(in, { .Texts = "invitation_grouped_terms", .BodySize = 8, .FooterLines = 1, .FooterSize = 7 });
  page.Text.Add({ { "secondRun", in.SecondRun } });
  PrintOpening(page);
  const std::vector<InvitedExam> exams = page.DatedExams();
  bool first = true;
  for (const int slot : page.DatedSlots()) {
    // The order matters: the page takes the term, TakeExams replaces the exam values of the
    // previous slot, and only then does PrintTerm compose its texts.
    page.Take(in.Term(slot));
    TakeExams(page, exams, slot);
    // Passes true for the first slot and false from then on.
    PrintTerm(page, std::exchange(first, false));
    page.Blank();
  }
  page.Blank(in.Doctoral() ? 2 : 1);
  const QStringList notes = page.Text.Paragraphs(in.Doctoral() ? "doctoralNotes" : "notes");
  // Of five notes three are printed here and two go into the closing. A single note gives 0
  // instead of -1, which first() does not accept, and goes wholly into the closing.
  const qsizetype kept = std::max<qsizetype>(0, notes.size() - 2);  // with the signature
  PrintNotes(page, notes.first(kept));
  page.Closing([&] {
    PrintNotes(page, notes.mid(kept));
    page.Blank();
    page.Marked(page.Text("wish"));
    page.Blank(6);
    page.Signatory({ .Suffix = " v. r." });
    if (in.Doctoral()) page.Supervisor(page.Text("supervisor"));
    // An English letter that is not doctoral ends with the costs and names no responsible person.
    if (in.English && !in.Doctoral()) {
      page.Blank(2);
      return page.Marked(page.Text("costs"));
    }
    page.Y += 80;
    page.Responsible(page.Text("responsible"));
    if (page.ReferentPicture(page.Text("responsible"))) page.Y += 500;
  });
  return page.Footer();
}
