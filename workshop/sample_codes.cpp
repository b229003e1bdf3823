// Coded values as windows have them: a code with its name and picker, and combo boxes: ./dev shot SampleCodes
// codes.png.
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/program_variant.h"

namespace {
struct SampleCodes : TVanteroForm {
  UI(TDBEdit, EditSFINANCE, EditSVYOBEC, EditSREF, EditSFAK, EditSSTAV, EditSVYJAZYK)
  UI(TEdit, ESFinance, ESVyObec, ESRef)
  UI(TSpeedButton, BTSFinance, BTSVyobec)
  UI(TBitBtn, BTSRef)
  UI(TComboBox, CBSStav, CBSVyJazyk)
  UI(TButton, BEdit, BClose)
  UI(TOraQuery, QStudy)
  DataSource DSStudy{ &QStudy };
  SampleCodes();
};
}  // namespace

SampleCodes::SampleCodes() : TVanteroForm("SampleCodes", "Kódované položky") {
  Body({
    Lines({
      { Label("&Financování"), EditSFINANCE, ESFinance, BTSFinance },
      { Label("&Místo výuky"), EditSVYOBEC, ESVyObec, BTSVyobec },
      { Label("&Referent"), EditSREF, ESRef, BTSRef },
      { Label("&Stav"), CBSStav, Label("&Jazyk výuky"), CBSVyJazyk } }),
    Spring,
    Buttons({}, { BEdit("&Oprava"), BClose("&Zavřít") }),
    EditSFAK, EditSSTAV, EditSVYJAZYK }, 620);
  // Hidden, but still needed: the two combo boxes work on the codes in EditSSTAV and EditSVYJAZYK,
  // and EditSFAK is the FacultyEdit of the REFERENT binding.
  for (TControl* hidden : { &EditSFAK, &EditSSTAV, &EditSVYJAZYK }) hidden->SetVisible(false);
  for (TEdit* code : { &EditSFINANCE, &EditSVYOBEC, &EditSREF }) code->SetMaxLength(10);
  BindFields(*this, DSStudy);
  // The chosen state is the one that the picture below marks invalid, so whichever study is shown
  // has an invalid item. The order by SIDENT keeps the first study the same from run to run.
  QStudy.SetSql("select * from STUDIUM where SSTAV = 'S' order by SIDENT");
  QStudy.Open();
  // Code, name and button are three controls here. The combo boxes below are the Picker themselves
  // and have no NameEdit.
  BindCodeListEdit({ .Table = "FINANCE", .CodeEdit = &EditSFINANCE, .NameEdit = &ESFinance, .Picker = &BTSFinance });
  BindCodeListEdit(
      { .Table = "OBEC", .CodeEdit = &EditSVYOBEC, .NameEdit = &ESVyObec, .Picker = &BTSVyobec, .Required = true });
  BindCodeListEdit(
      { .Table = "REFERENT", .CodeEdit = &EditSREF, .NameEdit = &ESRef, .Picker = &BTSRef, .FacultyEdit = &EditSFAK });
  BindCodeListEdit({ .Table = "STAV", .CodeEdit = &EditSSTAV, .Picker = &CBSStav, .Required = true });
  BindCodeListEdit({ .Table = "JAZYKST", .CodeEdit = &EditSVYJAZYK, .Picker = &CBSVyJazyk });
  // Puts the current study into edit mode; the window itself has no button that saves.
  BEdit.OnClick = [this](TComponent*) { QStudy.Edit(); };
  BClose.OnClick = [this](TComponent*) { Close(); };
}

static const Picture picture("SampleCodes", [](const QString&) {
  // The pictures have a copy of the data: one ended and one invalid item, to see their colours.
  MainSession().Run("update JAZYKST set DDO = sysdate - 10 where KOD = 'CZE'");
  // STAV gets the flag NEPLATNOST, while JAZYKST above gets an end date ten days back, so two
  // different reasons for an unusable code are there to be seen.
  MainSession().Run("update STAV set NEPLATNOST = 'A' where KOD = 'S'");
  // Comes after both updates and before the constructor, which binds the code lists.
  LoadCodeListMetadata(Variant().CodeTableColumn);
  return new SampleCodes;
});
