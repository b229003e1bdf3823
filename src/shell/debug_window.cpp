/*
 * Lays out three pages of test controls and itself wires up only the refresh button, the closing
 * button and F9. The remaining buttons depend on handlers set from outside. DebugWindow hands
 * every caller the same instance, so handlers set on it by different windows come together there.
 */
#include "shell/debug_window.h"

#include "common/feature_switches.h"
#include "common/sql/sql_execution.h"
#include "platform/ui/pictures.h"
#include "shell/main_window.h"
#include "shell/session_state.h"
#include "shell/window_list_window.h"

TFLadeni::TFLadeni() : TVanteroForm("FLadeni", "Ladící okno") {
  Body({ Fill(In(pgc1, {
           In(ts1("Student"), {
             In(grpStudent(" STUDENT "), {
               b1("#38336 - kontrola dat o absolvování"), b2("SSP osobní údaje"), b3("SSP studium / přihláška"),
               bRefresh01("refresh parametr"),
               chbOborSims("Vždy zobrazuj Obor SIMS") }),
             Row({ LText, eText }), Fill(MemoDebug),
             chbTestTiskSablona("tisknout dle šablony (LADĚNÍ)"), Button1("37529 ROZHUP - šablona 3.") }),
           In(ts2("Tisky 37797"), { LTmpcfFakulta("tmpcfFakulta"), LsFak("sFak"), LLCFak("LCFak"), LLSFak("LSFak") }),
           In(ts3("Písemnosti"), { b14("PRODLVIZ 14"), Button2("E-mail studentovi / uchazeci") }) })),
         Buttons({}, { bZmiz("&Zmiz") }) },
       435, 480);
  eText.SetMaxLength(250);
  LText.SetText("Edit s max. délkou max. znaků: 250");
  chbTestTiskSablona.SetChecked(true);
  chbOborSims.SetHint("Záložka \"Škola\", pod \"Stud. program\"");
  OnShow = [this] {
    // Checked at each showing, so a handler set after construction still counts, but one set while
    // the window is open shows its button only the next time.
    for (TButton* button : { &b1, &b2, &b3, &Button1, &b14, &Button2 }) button->SetVisible(bool(button->OnClick));
  };
  ON(bRefresh01, Click);
  bZmiz.OnClick = [this](TComponent*) { Close(); };
  OnKeyDown = [this](TComponent*, KeyStroke& key) {
    if (key.Code == keyF9) TFOkna::Ukaz(this);
  };
}

// Reads one column anew into the shared ParAbsDOdPovtrzovat; a failed query or an empty table
// makes it a null date.
void TFLadeni::bRefresh01Click(TComponent*) {
  Query parameters;
  parameters.SetSql("select PIABSDODPOVTRZOVAT from PARINST");
  const bool known = OpenQuery(parameters) && !parameters.Empty();
  ParAbsDOdPovtrzovat = known ? parameters["PIABSDODPOVTRZOVAT"].AsDate() : QDateTime();
  if (HostMainWindow && RunningProgram == 'S') HostMainWindow->RefreshList(HostMainWindow->CurrentKey());
}

TFLadeni* DebugWindow() {
  if (!IsDebugWorkstation) return nullptr;
  // Reached only past the test above, so elsewhere the window is not even constructed.
  static TFLadeni* const window = new TFLadeni;
  return window;
}

static const Picture picture("FLadeni", [](const QString&) { return new TFLadeni; });
