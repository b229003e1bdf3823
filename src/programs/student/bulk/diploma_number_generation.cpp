// "Generování čísla diplomu": the database gives each listed graduate without a diploma number the next one.
#include "common/sql/statements.h"
#include "domain/filters/batch_dialog.h"
#include "domain/rules/diploma_number.h"
#include "platform/ui/pictures.h"
#include "programs/student/bulk/listed_studies.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"

namespace {

// Goes through the listed studies and has a diploma number made for each graduate who lacks one.
// Step reads the study afresh, leaves it out with a reason or passes it to FillDiplomaNumber, and
// End reports how many were done. One window serves all runs, and ShowForm readies it for the
// next.
struct TFDiplCisVQ : BatchDialog {
  UI(TLabel, LTextSt)

  TFDiplCisVQ();
  static TFDiplCisVQ& The();
  void ShowForm();

 private:
  void Begin(ListWalk& walk) override { walk.Name = NameOfListedStudent; }
  void Step(Dataset& listed) override;
  void End(const WalkEnd& end) override { ShowBatchEnd(QString("Vygenerováno čísel diplomů: %1").arg(end.Done), end); }
};

TFDiplCisVQ::TFDiplCisVQ() : BatchDialog("FDiplCisVQ", "Generování čísla diplomu") {
  Verb = "Očís&lovat";
  Body({ Label("Číslo dostanou absolventi, kteří je ještě nemají."), Row({ Fill(RGod), Fill(RGzmena) }), LTextSt, Spring,
         Progress(), BatchButtons() },
       420);
  LTextSt.SetAccelerator(false);
}

TFDiplCisVQ& TFDiplCisVQ::The() {
  static TFDiplCisVQ* const window = new TFDiplCisVQ;
  return *window;
}

void TFDiplCisVQ::ShowForm() {
  Prepare();
  LTextSt.SetText({});
  Show();
}

void TFDiplCisVQ::Step(Dataset& listed) {
  // The list may be older than the database, so the tests rely on this row: a number given
  // meanwhile is not replaced, and a deleted study is left out.
  QueryRows study = Rows("select SIDENT, SDRUH, SSTAV, SDSTAV, SDIPL from STUDIUM where SIDENT = :STUDY",
                         { { "STUDY", listed["SIDENT"].Value() } });
  if (study.Empty()) throw LeftOut{ "studium mezitím někdo smazal" };
  if (!study["SDIPL"].IsNull()) throw LeftOut{ "už má číslo diplomu " + study["SDIPL"].Text() };
  if (study["SSTAV"].Text() != "A") throw LeftOut{ "neabsolvoval" };
  const QString number = FillDiplomaNumber(study);
  // The result is a text in which -1 is a failure, while 0 and -2 mean that this study gets no
  // number and is merely left out.
  if (number == "-1") throw Error("číslo diplomu se nepodařilo vygenerovat");
  if (number == "0" || number == "-2") throw LeftOut{ "pro toto studium se číslo diplomu negeneruje" };
  LTextSt.SetText("Student: " + listed["CJMENO"].Text() + " - " + number);
}

}  // namespace

static const StudentCommands commands([](TFStudent& f) {
  f.MHromSDipl.OnClick = [](TComponent*) {
    // A window already open is only brought forward, so ShowForm does not reset it.
    if (HasListedStudies("Není komu generovat číslo diplomu") && !BroughtToFront(TFDiplCisVQ::The()))
      TFDiplCisVQ::The().ShowForm();
  };
});

static const Picture picture("FDiplCisVQ", [](const QString&) {
  TFDiplCisVQ::The().ShowForm();
  return &TFDiplCisVQ::The();
});
