// "Statistiky PŘ": saves the faculty's statistics as spreadsheets into the folder of documents.
#include "domain/codelists/code_list_metadata.h"
#include "domain/reports/dbase_viewer.h"
#include "programs/applicant/statistics/faculty_statistics.h"
#include "programs/applicant/window/applicant_window.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

namespace {
// Two buttons save counts over the whole faculty, the two marked with a star save lists about the
// checked fields. All four end in Save, which builds a new table for each click.
struct TFStatistiky : TVanteroForm {
  UI(TCheckListBox, lbObory)
  UI(TCheckBox, cbBezPR)
  UI(TButton, bPrehled, bVicePrihlasek, bKombinace, bShody, BZmiz)

  TFStatistiky();

 private:
  using List = void (*)(MemoryTable&, const std::vector<OpenField>&, bool);
  void Save(const QString& name, const std::function<void(MemoryTable&)>& fill);
  void SaveChosen(const QString& name, List list, const QString& noFields);

  // Read once when the window is made. The items of lbObory are added in this order, and
  // SaveChosen relies on the same index in both, so the list must not be sorted or filtered by
  // itself.
  const std::vector<OpenField> fields_ = FieldsForStatistics();
};
}  // namespace

TFStatistiky::TFStatistiky() : TVanteroForm("FStatistiky", "Statistiky PŘ pro KVAM") {
  Body({ Label("Obory pro statistiky označené *"), Fill(lbObory),
         cbBezPR("mimo přijatých bez PŘ (pouze pro označené *)"),
         Grid(2, { bPrehled("&Počty přihlášek a uchazečů"), bVicePrihlasek("&Uchazeči s více přihláškami *"),
                   bKombinace("Počty &kombinací přihlášek"), bShody("&Shody jmen uchazečů *") }),
         Buttons({}, { BZmiz("&Zmiz") }) },
       560, 460);
  AsksAtEscape = false;
  for (const OpenField& field : fields_)
    lbObory.Add(field.Code + " (" + GetCodeName("FST", field.Form) + ", " + GetCodeName("DRUH", field.Kind) + ")");
  // The counts take no notice of the checked fields or of cbBezPR.
  bPrehled.OnClick = [this](TComponent*) { Save("prehled", CountApplications); };
  bKombinace.OnClick = [this](TComponent*) { Save("kombinace", CountCombinations); };
  bVicePrihlasek.OnClick = [this](TComponent*) {
    SaveChosen("vice_prihlasek", ListSeveralApplications, "Vyberte nějaké obory!");
  };
  bShody.OnClick = [this](TComponent*) {
    SaveChosen("shody_jmen", ListNamesakes, "Chybí povolené obory pro Uchazeče ve FDOPARAM!");
  };
}

void TFStatistiky::Save(const QString& name, const std::function<void(MemoryTable&)>& fill) {
  MemoryTable table;
  fill(table);
  // A list that found nobody has columns but no rows; it ends here and no file is written.
  if (!table.Active() || table.Empty()) return void(ShowMsg("Zadne zaznamy!"));
  const QString file = DocumentsDir + "statistiky_KVAM_" + name + ".xls";
  try {
    ExportDatasetToExcel(table, { .FileName = file });
  } catch (const Error& error) {
    // Returns, so that a failed export is not followed by the message about the saved file.
    return void(ShowMsg("Chyba ukládání do Excelu\r\n" + error.Text));
  }
  ShowMsg("Výsledky uloženy do souboru " + file);
}

void TFStatistiky::SaveChosen(const QString& name, List list, const QString& noFields) {
  std::vector<OpenField> chosen;
  for (size_t i = 0; i < fields_.size(); ++i) {
    if (lbObory.Checked(int(i))) chosen.push_back(fields_[i]);
  }
  // Stops before the applications are loaded; the text depends on the button.
  if (chosen.empty()) return void(ShowMsg(noFields));
  const bool withoutExempt = cbBezPR.Checked();
  // The suffix keeps both variants apart: shody_jmen and shody_jmen_bez71 go to different files.
  // The lambda may refer to local variables, as Save calls it before it returns.
  Save(name + (withoutExempt ? "_bez71" : ""), [&](MemoryTable& table) { list(table, chosen, withoutExempt); });
}

static const ApplicantCommands commands([](TFUchazec& f) {
  // A new window for each click, so the open fields are read again for the current faculty.
  f.MStatistiky.OnClick = [](TComponent*) { TFStatistiky().ShowModal(); };
});

static const ApplicantPicture picture("FStatistiky", [](TFUchazec&) { return new TFStatistiky; });
