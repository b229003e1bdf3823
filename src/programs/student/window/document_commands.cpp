// Fills the menus of the bulk actions on documents, and connects the external generator of reports.
#include "domain/documents/bulk/bulk_document_actions.h"
#include "domain/documents/bulk/document_menus.h"
#include "domain/documents/output/external_generator.h"
#include "domain/filters/filter_slots.h"
#include "programs/student/window/main_window.h"
#include "shell/faculty_parameters.h"
#include "shell/icon_message_windows.h"

// Both commands need a current row, even the one for a single student, so an empty list is refused
// for either.
static void RunGenerator(TFStudent& f, bool wholeList) {
  if (f.QStudVyber.Empty()) return ShowError("Není vybrán žádný student");
  // The generator gets the keys as one text: the listed SIDENT values joined as in "101,205", or
  // just the current key. The sort order of the list goes along in both cases.
  RunExternalGenerator(GetFacultyParams().pmExtGenerator,
                       wholeList ? ListFieldValues(f.QStudVyber, "SIDENT").join(',') : f.CurrentKey(),
                       CurrentFilters[tbSTUD].AktualniSQLTrideni);
}

static const StudentCommands commands([](TFStudent& f) {
  for (TMenuItem* menu :
       { &f.mniHromDodatElPodpis, &f.mniHromadndoruen1, &f.mniHromadnstaennedoruen1, &f.mniHromadnstaendoruen1,
         &f.mniHromadnexportnedoruenchpsemnosti1, &f.mniHromadnstaendoruenek1, &f.mniHromadnrezervaceslajednacho1,
         &f.MZaznamenaniDPMS, &f.MOpakovaneDoruceniS })
    BuildDocumentMenus(*menu, f.QStudVyber);
  // These two menus get doctoral dispatch types in addition to what the loop above has built, so
  // this loop must stay after it.
  for (TMenuItem* menu : { &f.mniHromadndoruen1, &f.MOpakovaneDoruceniS })
    AddDoctoralDispatchTypes(*menu, f.QStudVyber);
  f.MExtGenerator.OnClick = [&f](TComponent*) { RunGenerator(f, true); };
  f.MExtGenerator1.OnClick = [&f](TComponent*) { RunGenerator(f, false); };
});
