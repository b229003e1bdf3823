#include "domain/subjects/new_practice_dialog.h"

#include "common/sql/statements.h"
#include "domain/subjects/subject_picker.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/session_state.h"

namespace {

constexpr int kEarliestYear = 1348, kOpenEnd = 9999;

struct TFSkrPov : TVanteroForm {
  UI(TEdit, EditSkr, EditPovinn)
  UI(TSpeedButton, BPovinn)
  UI(TButton, BOK, BCancel)

  explicit TFSkrPov(const Practice& copied);

 private:
  bool CheckYear() {
    return CheckAcademicYearRange({ .Control = EditSkr, .Required = true }, { kEarliestYear, kOpenEnd });
  }
  bool CheckSubject();
  void BPovinnClick(TComponent*);
  void BOKClick(TComponent*);
};

TFSkrPov::TFSkrPov(const Practice& copied) : TVanteroForm("FSkrPov", "Nová praxe") {
  const Item fields = Lines({
      { Label("Akademický rok"), Row({ EditSkr, Spring }) },
      { Label("Kód předmětu"), Row({ EditPovinn, BPovinn, Spring }) },
  });
  Body({ fields, Spring, Buttons({}, { BOK("OK"), BCancel("Návrat") }) }, 340);
  EditSkr.SetMaxLength(4);
  EditPovinn.SetMaxLength(10);
  BPovinn.SetSymbol(Symbol::Pick);
  BPovinn.SetHint("Výběr předmětu (Alt+↓)");
  ON(BPovinn, Click);
  ON(BOK, Click);
  EditPovinn.OnKeyDown = [this](TComponent*, KeyStroke& key) {
    if (key.Alt && key.Code == keyDown && BPovinn.Visible()) BPovinn.Click();
  };
  if (copied.Subject.isEmpty()) return;
  SetCaption(QString("Nová praxe - kopie roku %1").arg(copied.Year));
  EditPovinn.SetText(copied.Subject);
  EditPovinn.SetReadOnly(true);
  BPovinn.SetVisible(false);
}

void TFSkrPov::BPovinnClick(TComponent*) {
  if (!CheckYear()) return;
  const auto chosen = ChooseOneSubject({ .Code = EditPovinn.Text(), .Year = kOpenEnd, .Faculty = CurrentFaculty });
  if (!chosen) return;
  EditPovinn.SetText(chosen->Code);
  EditPovinn.SetHint(chosen->Name);
}

bool TFSkrPov::CheckSubject() {
  if (EditPovinn.ReadOnly()) return true;
  if (!CheckFilled(EditPovinn, "Vyplňte kód předmětu")) return false;
  return CourseExists(TrimEntry(EditPovinn), 'Q', kOpenEnd) || Refuse({ EditPovinn }, "Zadaný předmět neexistuje");
}

void TFSkrPov::BOKClick(TComponent*) {
  if (!CheckYear() || !CheckSubject()) return;
  const QVariant stages = Value("select count(*) from PXEPOV where PPPOVINN = :SUBJECT and PPPLATIOD = :SKR",
                                { { "SUBJECT", EditPovinn.Text() }, { "SKR", EditSkr.Text() } });
  if (stages.toInt() == 0) {
    ModalResult = mrOk;
  } else {
    Refuse({ EditSkr }, "Pro zadaný akademický rok a kód předmětu už záznamy existují");
  }
}

}  // namespace

std::optional<Practice> AskNewPractice(const Practice& copied) {
  TFSkrPov dialog(copied);
  if (dialog.ShowModal() != mrOk) return {};
  return Practice{ dialog.EditPovinn.Text(), dialog.EditSkr.Text().toInt() };
}

static const Picture picture("FSkrPov", [](const QString& subject) { return new TFSkrPov({ subject, 2025 }); });
