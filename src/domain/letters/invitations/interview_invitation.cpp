// To an examination by subjects or to a doctoral interview, which may be held remotely.
#include "common/text/separated_text.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/letters/czech_wording.h"
#include "domain/letters/invitations/invitation_frame.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

namespace {

// Prints one letter in the order of Print(). Nearly every step asks asMatter_, which chooses
// between two forms of the letter. The steps also pass on what they found: PrintSubjects and
// PrintTerms leave values that PrintThings reads, so it must come after both.
class Interview {
 public:
  explicit Interview(const Invitation& in) : in_(in) {}
  bool Print();

 private:
  void PrintHead();
  void PrintOpening();
  void PrintSubjects();
  void PrintTerms();
  void PrintThings();
  void PrintEnd();

  // Only a reference, so the invitation must outlive this object. It is declared before page_,
  // which is built from it, and page_ before text_, which refers into it; members are initialised
  // in this order.
  const Invitation& in_;
  InvitationPage page_{
    in_,
    { .Texts = "invitation_interview", .Arial = false, .FooterLines = 10, .FooterSize = 10, .LowerCaseWords = true }
  };
  LetterWording& text_ = page_.Text;
  const bool asMatter_ = IsAt(in_, Settings().FacultyCodeC);  // its doctoral office writes the letter
  // Set by PrintTerms as soon as one term is remote.
  bool remote_ = false;
  // Filled by PrintSubjects, and so empty in a doctoral letter, which has no list of subjects.
  QStringList withCalculator_;
};

void Interview::PrintHead() {
  page_.Head(
      { .LargeLogo = true,
        .Office = asMatter_ ? QString() : text_("office"),
        .OfficeLine = asMatter_ ? text_("doctoralOffice") : QString(),
        .Below = { asMatter_ ? JoinFilled({ text_("doctoralTelephone"), "e-mail: " + in_.ContactEmail }) : QString() },
        .Gap = 300 });
  page_.Font({ .Bold = true });
  page_.RaiseForFlat();
  if (asMatter_) page_.AtAddress(text_("reference"));
  page_.Addressee(in_.Name);
  page_.Font();
  page_.Y += 400;
  // The reference is printed once: at the address when asMatter_ is set, otherwise here. The date
  // stands here in both forms.
  page_.ReferenceAndDate(asMatter_ ? QString() : text_("reference"));
  page_.Blank();
  page_.Y += 50;
}

void Interview::PrintOpening() {
  if (asMatter_) {
    page_.Marked(text_("matter"));
    page_.Blank();
  }
  page_.Line(text_("dear"));
  page_.Blank();
  page_.Paragraph(text_(asMatter_ ? "openingOfMatter" : "opening"));
  page_.Blank();
  // The rest names what was studied and the subjects or interview, which this form of the letter
  // leaves out.
  if (asMatter_) return;
  page_.Font({ .Bold = true, .Italic = true });
  page_.Line(text_("studied"), kCentred);
  page_.Blank();
  page_.Font();
  if (!in_.Doctoral()) return PrintSubjects();
  page_.Line(text_("interview"));
  page_.Blank();
}

void Interview::PrintSubjects() {
  QStringList subjects;
  for (const InvitedExam& exam : in_.Exams) {
    // A chosen exam narrows the list to the part with that code; an empty one lets every named
    // part through.
    if (exam.Name.isEmpty() || (!in_.ChosenExam.isEmpty() && exam.Code != in_.ChosenExam)) continue;
    subjects << exam.Name + " (" + (in_.English ? GetCodeNameEn : GetCodeName)("TYPUZK", exam.Type).toLower() + ")";
    // Only kind "B" is told of a calculator, and only for these three codes, compared in capitals
    // so that "mbi" counts as well.
    if (in_.Kind == "B" && QStringList{ "MCH", "MMAT", "MBI" }.contains(exam.Code.toUpper()))
      withCalculator_ << exam.Name.toLower();
  }
  page_.Line(text_("subjects", { { "several", subjects.size() > 1 } }));
  page_.Blank();
  page_.Font({ .Bold = true, .Italic = true });
  for (const QString& subject : subjects) PrintFormattedParagraph(subject, page_.Y, { .Indent = true });
  page_.Font();
  page_.Blank();
}

void Interview::PrintTerms() {
  const std::vector<InvitedExam> exams = page_.DatedExams(in_.ChosenExam);
  // The date is only there to carry the time, 7:50.
  const QDateTime preparation(QDate(2000, 1, 1), QTime(7, 50));
  // One exam sets neither "two" nor "many", so the wording can tell one, two and more apart.
  text_.Add({ { "two", exams.size() == 2 },
              { "many", exams.size() > 2 },
              { "prepares", in_.ProgrammeCode == "N-MEDCH" || in_.ProgrammeCode == "N-ORGCH" },
              { "preparesAt", FormatTimeOfDay(page_.TimeText(preparation)) } });
  for (const InvitedExam& exam : exams) {
    const ExamTerm& term = in_.Term(exam.Slot);
    // Here the room's code decides, compared with the faculty's room for remote examinations, and
    // not ExamTerm::IsRemote(), which looks for a missing room and building.
    const bool remote = SameCode(GetFacultyParams(in_.Faculty).uchMistnDist, term.RoomCode);
    // Once true it stays true, so one remote term among several changes what PrintThings asks for.
    remote_ = remote_ || remote;
    page_.Take(term);
    const QString sentence = text_(remote ? "remoteTerm" : "term", { { "exam", exam.Name } });
    KeepOnOnePage(page_.Y, [&](int& y) { PrintMarkedText(sentence, y); });
    page_.Blank();
    // The paragraph on the dissertation follows only a term held in person.
    if (!asMatter_ || remote) continue;
    page_.Paragraph(text_("dissertation"));
    page_.Blank();
  }
}

void Interview::PrintThings() {
  // A remote term takes precedence over the doctoral kind: a remote doctoral interview gets the
  // remote text on identity. The numbered things are left for examinations in person.
  if (remote_ || in_.Doctoral()) {
    page_.Marked(text_(remote_ ? "remoteIdentity" : "doctoralIdentity"));
  } else {
    page_.Line(text_("bring"));
    page_.Numbered("things");
  }
  page_.Blank();
  if (withCalculator_.isEmpty()) return;
  page_.Paragraph(text_("calculator", { { "subjects", withCalculator_.join(", ") } }));
  page_.Blank();
}

void Interview::PrintEnd() {
  if (!asMatter_) {
    page_.Font({ .Bold = true, .Underline = true }, 2);
    PrintFormattedParagraph(text_("further"), page_.Y, { .Justify = false });
    page_.Font();
    page_.Blank(2);
  }
  page_.Line(asMatter_ ? QString() : text_("wish"));
  page_.Y += 450;
  page_.Signatory({ .Suffix = in_.ReferentName.isEmpty() ? "" : " " + text_("invitations.signed"), .Picture = false });
  page_.Y += 50;
  if (in_.Doctoral() && !in_.Supervisor.isEmpty()) {
    page_.Supervisor(text_("invitations.supervisor"));
    page_.Blank();
  }
  page_.Responsible(text_("responsible"));
}

bool Interview::Print() {
  const ProgrammeFieldNames& names = in_.Programme;
  text_.Add({ { "matter", asMatter_ },
              { "description", in_.Description },
              { "email", in_.Email },
              { "telephone", GetCodeListColumn("FAK", in_.Faculty, "TELEFONTISK") } });
  // When a field is named and its word is not one for a specialization, the programme's name is
  // emptied in the wording. "Specializace" keeps it, as case is ignored.
  if (!names.Field.isEmpty() && !names.FieldWord.contains("specializa", Qt::CaseInsensitive))
    text_.Add({ { "programme", "" } });
  PrintHead();
  PrintOpening();
  page_.Y += 50;
  PrintTerms();
  page_.Y += 100;
  // The things are printed once in either form: here in the body, or inside the closing when
  // asMatter_ is set. Both places come after PrintTerms, which settles remote_.
  if (!asMatter_) PrintThings();
  page_.Closing([&] {
    if (asMatter_) PrintThings();
    PrintEnd();
  });
  return page_.Footer();
}

}  // namespace

// Each letter needs a new Interview, since remote_ and the calculator list are not reset between
// prints.
bool PrintInvitationDoctoralInterview(const Invitation& invitation) { return Interview(invitation).Print(); }
