// The menus "Pojišťovna" and "Výpočty", as far as their work has no file of its own.
#include "domain/rules/identifiers.h"
#include "domain/rules/state_register_batches.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

static const StudentCommands commands([](TFStudent& f) {
  // The rules and formats of these belong to the state's offices, and the system has none of them.
  const std::pair<TMenuItem*, const char*> notDone[] = {
    { &f.MPojistVypocet, "Systém nepočítá, kdo je zdravotně pojištěn státem." },
    { &f.MPojistKontrola, "Systém nekontroluje zdravotní pojištění studentů." },
    { &f.MPojistVystup, "Systém nevytváří soubory pro zdravotní pojišťovnu." },
    { &f.MPojistUzavreni, "Systém neuzavírá měsíce zdravotního pojištění." },
    { &f.MHlaseni, "Systém nevytváří hlášení pro ČSSZ." },
    { &f.MMatrika, "Systém nevytváří soubor pro matriku SIMS." },
  };
  for (const auto& [item, text] : notDone) item->OnClick = [text = text](TComponent*) { ShowMsg(text); };

  f.MHromStuprK.OnClick = [](TComponent*) { RecalcSimsProgrammesBatch({}); };
  f.MHromFak2.OnClick = [](TComponent*) {
    if (FillSecondFacultyBatch()) RefreshIfListed({ "SFAK2", "SREF2" });
  };
  f.MHromVypLogin.OnClick = [](TComponent*) {
    GenerateMissingIdentifiers(CurrentFaculty);
    RefreshIfListed({ "SLOGIN", "SOSCISLO", "SSTCISLO", "SMAIL" });
  };
});
