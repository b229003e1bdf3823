// What the shortcuts of the developers' window do in the student program.
#include "domain/letters/dispatcher/letters_dispatcher.h"
#include "domain/letters/options/print_templates.h"
#include "domain/persons/person_window.h"
#include "programs/student/window/main_window.h"
#include "shell/debug_window.h"

static const StudentCommands commands([](TFStudent& f) {
  TFLadeni* debug = DebugWindow();
  // Without a debug window there are no buttons to connect.
  if (!debug) return;
  debug->b2.OnClick = [&f](TComponent*) {
    f.MStOsoba.Click();
    // Tested after the click, because the person window may not have opened.
    if (FStudos && FStudos->Visible()) FStudos->TZdravOmez.Click();
  };
  debug->b3.OnClick = [&f](TComponent*) { f.TZdravOmez.Click(); };
  debug->b14.OnClick = [&f](TComponent*) {
    // The template is looked up silently for the current record first; if none is found, the
    // shortcut does nothing.
    if (LoadPrintTemplate({ .Record = f.QStudVyber, .Code = "PRODLVIZ", .ShowMessages = false }).Found())
      HromadnePIS({ .Code = "PRODLVIZ" });
  };
  debug->Button2.OnClick = [&f](TComponent*) { f.MStEmail.Click(); };
});
