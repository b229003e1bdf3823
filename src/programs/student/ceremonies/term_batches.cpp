// The listed students get their terms of the matriculation, or of the graduation ceremony.
#include "domain/ceremonies/matriculation_dialog.h"
#include "domain/ceremonies/term_assignment.h"
#include "domain/rules/study_codes.h"
#include "domain/rules/visiting_students.h"
#include "platform/ui/pictures.h"
#include "programs/student/bulk/listed_studies.h"
#include "programs/student/tabs/study_ceremony.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"
#include "shell/message_window.h"

namespace {

// Students whom the ceremony seldom awaits; the user says whether they get a term, too.
struct SeldomInvited {
  // Goes into the SQL of CheckEntries after an "and", as Without below does, so each has to be a
  // complete condition by itself.
  QString Condition;  // on STUDIUM
  QString Question, Why;
  // Letters of SSTAV that the question counts. P, N and X are absent because RequireInvited leaves
  // those students out without asking.
  QString States = "DORSUV";
};

struct InvitedStudents {
  QString Kinds, What;  // the kinds of study that have this ceremony
  QString Without;      // on STUDIUM: he has no term yet
  std::vector<SeldomInvited> Seldom;
};

// The part shared by both ceremonies. CheckEntries asks about whole groups of students and notes
// those the user refuses; PresentTerm of the derived window then calls RequireInvited for one
// student, which turns such a note into a LeftOut with its reason.
class StudentTermAssignment : public TermAssignment {
 public:
  StudentTermAssignment(const QString& name, Ceremony ceremony, const InvitedStudents& invited)
      : TermAssignment(name, ceremony), invited_(invited) {}

 protected:
  void RequireInvited(Dataset& study) const;  // throws LeftOut

 private:
  QString Surname(Dataset& listed) override { return listed["SPRIJMENI"].Text(); }
  bool CheckEntries() override;
  void Begin(ListWalk& walk) override {
    TermAssignment::Begin(walk);
    // Set after the call of the base class, so this name stands whatever the base has put there.
    walk.Name = NameOfListedStudent;
  }
  void End(const WalkEnd& end) override {
    RefreshIfListed({});
    TermAssignment::End(end);
  }
  const InvitedStudents invited_;
  // Keyed by SIDENT. CheckEntries fills it and RequireInvited reads it.
  std::map<int, QString> notInvited_;  // and why
};

bool StudentTermAssignment::CheckEntries() {
  if (!TermAssignment::CheckEntries()) return false;
  // The window object lives on between openings, so refusals from an earlier run would otherwise
  // still count.
  notInvited_.clear();
  for (const SeldomInvited& seldom : invited_.Seldom) {
    std::map<int, QString> found;
    // The first %1 is left for ReadListed to fill with the listed students. Visitors and kinds
    // without the ceremony are excluded because RequireInvited refuses them anyway, and the number
    // in the question should not include them. Unless chbPrepsat is ticked, Without also drops
    // those who have a term already.
    ReadListed("select SIDENT from STUDIUM where SIDENT in (%1) and instr('" + seldom.States +
                   "', SSTAV) > 0 and not " + kVisiting +
                   " and SOIDENT not in (select OIDENT from OSOBA where OZEMREL = 'A') and instr('" + invited_.Kinds +
                   "', SDRUH) > 0 and " + seldom.Condition +
                   (chbPrepsat.Checked() ? QString() : " and " + invited_.Without),
               [&](Dataset& study) {
                 // Whoever was refused at an earlier question is not counted again at a later one,
                 // and keeps the first reason.
                 if (!notInvited_.contains(study["SIDENT"].AsInt())) found[study["SIDENT"].AsInt()] = seldom.Why;
               });
    // A "yes" leaves no trace, so the same student may still be refused at the next question. A
    // "no" moves the whole group to notInvited_. No question is asked for an empty group.
    if (!found.empty() && !AskYesNo(seldom.Question.arg(found.size()), true)) notInvited_.merge(found);
  }
  return true;
}

// Reasons that no answer can change come first; the user's refusals are looked up last. The caller
// has to test for ended studies itself, since no state of that sort is handled here.
void StudentTermAssignment::RequireInvited(Dataset& study) const {
  const QChar state = study["SSTAV"].AsLetter();
  if (state == 'P') throw LeftOut{ "má přerušené studium" };
  if (IsOneOf(state, "NX")) throw LeftOut{ "ještě není zapsán/a do studia" };
  if (IsVisiting(study)) throw LeftOut{ "je na stáži ze zahraničí" };
  if (!invited_.Kinds.contains(study["SDRUH"].Text())) throw LeftOut{ "tento druh studia " + invited_.What + " nemá" };
  if (const auto why = notInvited_.find(study["SIDENT"].AsInt()); why != notInvited_.end())
    throw LeftOut{ why->second };
}

// The matriculation window: its two questions concern students outside the first year and those
// whose term was taken away.
struct TFImatrHromStud : StudentTermAssignment {
  TFImatrHromStud()
      : StudentTermAssignment(
            "FImatrHromStud", Ceremony::Matriculation,
            { .Kinds = kKindsWithMatriculation,
              .What = "imatrikulaci",
              .Without = "SIDENT not in (select SIDENT from IMAT2USA where SIDENT is not null and DATIMAT is not null)",
              .Seldom = {
                  { .Condition = "SROC <> '1'",
                    .Question =
                        "Počet studentů v seznamu, kteří nejsou v 1. ročníku: %1\r\n\r\nMá se termín imatrikulace přidělit i jim",
                    .Why = "není v 1. ročníku" },
                  { .Condition = QString("SIDENT in (select SIDENT from IMAT2USA where %1)").arg(kTermTakenAway),
                    .Question = kAskAboutTakenAway,
                    .Why = kWhyTakenAway } } }) {}

 private:
  static Matriculated Who(Dataset& listed) { return { listed["SIDENT"].AsInt(), listed["SROKP"].Text() }; }
  QString PresentTerm(Dataset& listed, const ChosenTerm&) override {
    Dataset& study = ReadListedStudy(listed);
    // Tested before RequireInvited, so that an ended study is reported as such and not by its kind
    // or as a visit.
    if (IsEnded(study["SSTAV"].AsLetter())) throw LeftOut{ "už skončil studium" };
    RequireInvited(study);
    const MatriculationData present = LoadMatriculationData(Who(listed));
    // The result describes what the student has now, either the term or, failing that, the day;
    // the offered term plays no part in it.
    return TermOrDay(present.Term, present.Date.date());
  }
  void Assign(Dataset& listed, const ChosenTerm& term) override { SaveMatriculationTerm(Who(listed), term); }
};

// The graduation window. Its first question covers the letters D, O, R, S and V, as U is excluded
// by the condition; the second narrows States to A and asks about those whose state is more than
// twelve months old and who have no diploma data yet.
struct TFPromoceHrom : StudentTermAssignment {
  TFPromoceHrom()
      : StudentTermAssignment(
            "FPromoceHrom", Ceremony::Graduation,
            { .Kinds = kKindsWithGraduation,
              .What = "promoci",
              .Without = "(SIDDIPL is null and SDDIPLPREDAN is null or SDDIPL < trunc(sysdate))",
              .Seldom = {
                  { .Condition = "SSTAV <> 'U' and nvl(SDIPLNE, 'N') <> 'A'",
                    .Question =
                        "Počet studentů v seznamu, kteří ještě studují: %1\r\n\r\nMá se termín promoce přidělit i jim",
                    .Why = "ještě studuje" },
                  { .Condition = "SDSTAV < add_months(trunc(sysdate), -12) and nvl(SDIPLNE, 'N') <> 'A'"
                                 " and SIDDIPL is null and SDDIPL is null and SDDIPLPREDAN is null",
                    .Question = "Počet absolventů v seznamu, kteří absolvovali už před více než rokem: %1\r\n\r\n"
                                "Má se termín promoce přidělit i jim",
                    .Why = "absolvoval/a už před více než rokem",
                    .States = "A" } } }) {}

 private:
  QString PresentTerm(Dataset& listed, const ChosenTerm& offered) override;
  void Assign(Dataset& listed, const ChosenTerm& term) override;
};

QString TFPromoceHrom::PresentTerm(Dataset& listed, const ChosenTerm& offered) {
  Dataset& study = ReadListedStudy(listed);
  // Z is refused here because RequireInvited does not know that state; A passes, as graduates are
  // the ones awaited.
  if (study["SSTAV"].AsLetter() == 'Z') throw LeftOut{ "zanechal studia" };
  RequireInvited(study);
  if (study["SDIPLNE"].AsFlag()) throw LeftOut{ "nezúčastní se promoce" };
  // An empty result stands for "no term yet", so a missed ceremony does not count as a present
  // term. This return also skips the comparison of days below.
  if (MissedCeremony(study)) return {};
  // With a state dated 12 June, a term on 10 June is refused, while one on 12 June passes.
  if (study["SDSTAV"].AsDay() > offered.Time.date()) throw LeftOut{ "termín předchází datu jeho studijního stavu" };
  // SDDIPLPREDAN takes precedence over SDDIPL whenever it is filled.
  return TermOrDay(study["SIDDIPL"].Text(), study[study["SDDIPLPREDAN"].IsNull() ? "SDDIPL" : "SDDIPLPREDAN"].AsDay());
}

// The listed row is ignored and the main window's QStud1 is edited instead, so that dataset has to
// stand on the student whose turn it is.
void TFPromoceHrom::Assign(Dataset&, const ChosenTerm& term) {
  Dataset& study = FStudent->QStud1;
  // Thrown before the edit is opened, so a student with a fixed ceremony leaves nothing half
  // changed.
  if (const QString why = WhyCeremonyIsFixed(study); !why.isEmpty()) throw LeftOut{ JoinLines(why) };
  BatchEdit edit(BatchEdit::None);
  SetCeremonyTerm(study, term);
  edit.Post();
}

template <class Window>
Window& The() {
  // One window per class, created at first use and kept until the program ends. Start and Pictured
  // therefore share the same object and its entries.
  static Window* const window = new Window;
  return *window;
}

template <class Window>
void Start(const QString& ceremony) {
  // The list is tested first, so an empty one opens nothing. A window that is already open is only
  // brought forward, not shown a second time.
  if (HasListedStudies("Není komu přidělovat termín " + ceremony) && !BroughtToFront(The<Window>()))
    The<Window>().ShowForm();
}

template <class Window>
TForm* Pictured(const QString&) {
  The<Window>().ShowForm();
  return &The<Window>();
}

}  // namespace

// Setting the handlers creates no window yet; that waits for the first click.
static const StudentCommands commands([](TFStudent& f) {
  f.MHromTerminImat.OnClick = [](TComponent*) { Start<TFImatrHromStud>("imatrikulace"); };
  f.MHromTerminPromoce.OnClick = [](TComponent*) { Start<TFPromoceHrom>("promoce"); };
});

static const Picture matriculation("FImatrHromStud", Pictured<TFImatrHromStud>),
    graduation("FPromoceHrom", Pictured<TFPromoceHrom>);
