// The listed students get their terms of the matriculation, or of the graduation ceremony.
#include "domain/ceremonies/matriculation_dialog.h"
#include "domain/ceremonies/term_assignment.h"
#include "domain/rules/study_codes.h"
#include "platform/ui/pictures.h"
#include "programs/student/bulk/listed_studies.h"
#include "programs/student/tabs/study_ceremony.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"
#include "shell/message_window.h"

namespace {

struct StudentTermAssignment : TermAssignment {
  using TermAssignment::TermAssignment;

 private:
  QString Surname(Dataset& listed) override { return listed["SPRIJMENI"].Text(); }
  void Begin(ListWalk& walk) override {
    TermAssignment::Begin(walk);
    walk.Name = NameOfListedStudent;
  }
  void End(const WalkEnd& end) override {
    RefreshIfListed({});
    TermAssignment::End(end);
  }
};

struct TFImatrHromStud : StudentTermAssignment {
  TFImatrHromStud() : StudentTermAssignment("FImatrHromStud", Ceremony::Matriculation) {}

 private:
  static Matriculated Who(Dataset& listed) { return { listed["SIDENT"].AsInt(), listed["SROKP"].Text() }; }
  QString PresentTerm(Dataset& listed, const ChosenTerm&) override {
    if (IsEnded(listed["SSTAV"].AsLetter())) throw LeftOut{ "už skončil studium" };
    const MatriculationData present = LoadMatriculationData(Who(listed));
    return TermOrDay(present.Term, present.Date.date());
  }
  void Assign(Dataset& listed, const ChosenTerm& term) override { SaveMatriculationTerm(Who(listed), term); }
};

struct TFPromoceHrom : StudentTermAssignment {
  TFPromoceHrom() : StudentTermAssignment("FPromoceHrom", Ceremony::Graduation) {}

 private:
  QString PresentTerm(Dataset& listed, const ChosenTerm& offered) override;
  void Assign(Dataset& listed, const ChosenTerm& term) override;
};

QString TFPromoceHrom::PresentTerm(Dataset& listed, const ChosenTerm& offered) {
  Dataset& study = ReadListedStudy(listed);
  if (study["SSTAV"].AsLetter() == 'Z') throw LeftOut{ "zanechal studia" };
  if (study["SDIPLNE"].AsFlag()) throw LeftOut{ "nezúčastní se promoce" };
  if (study["SDSTAV"].AsDay() > offered.Time.date()) throw LeftOut{ "termín předchází datu jeho studijního stavu" };
  return TermOrDay(study["SIDDIPL"].Text(), study[study["SDDIPLPREDAN"].IsNull() ? "SDDIPL" : "SDDIPLPREDAN"].AsDay());
}

void TFPromoceHrom::Assign(Dataset&, const ChosenTerm& term) {
  Dataset& study = FStudent->QStud1;
  if (const QString why = WhyCeremonyIsFixed(study); !why.isEmpty()) throw LeftOut{ JoinLines(why) };
  BatchEdit edit(BatchEdit::None);
  SetCeremonyTerm(study, term);
  edit.Post();
}

template <class Window>
Window& The() {
  static Window* const window = new Window;
  return *window;
}

template <class Window>
void Start(const QString& ceremony) {
  if (HasListedStudies("Není komu přidělovat termín " + ceremony) && !BroughtToFront(The<Window>()))
    The<Window>().ShowForm();
}

template <class Window>
TForm* Pictured(const QString&) {
  The<Window>().ShowForm();
  return &The<Window>();
}

}  // namespace

static const StudentCommands commands([](TFStudent& f) {
  f.MHromTerminImat.OnClick = [](TComponent*) { Start<TFImatrHromStud>("imatrikulace"); };
  f.MHromTerminPromoce.OnClick = [](TComponent*) { Start<TFPromoceHrom>("promoce"); };
});

static const Picture matriculation("FImatrHromStud", Pictured<TFImatrHromStud>),
    graduation("FPromoceHrom", Pictured<TFPromoceHrom>);
