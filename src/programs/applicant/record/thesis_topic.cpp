// "Téma doktorské práce": the thesis that a doctoral applicant asks for, beside the topic that he wrote on the web.
#include "common/sql/statements.h"
#include "domain/theses/theses_grid.h"
#include "programs/applicant/record/application_before_post.h"
#include "programs/applicant/record/application_save.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/applicant/window/application_tabs.h"
#include "programs/applicant/window/list_commands.h"
#include "shell/message_window.h"
#include "shell/rights.h"

namespace {
// Works on the application selected in the main window and reads it again through main_ each time.
// Changed tells the opener whether an assignment was written.
struct TFUchDipl : TVanteroForm {
  UI(TMemo, mNazev, mWebText)
  UI(TButton, bDiplNovy, bDiplOprava, BZmiz)
  bool Changed = false;

  explicit TFUchDipl(TFUchazec& main);

 private:
  bool Editable() const { return ApplicationIsOpen() && CurrentRights.MayWrite(CurrentAgendaTable); }
  // Without an assigned thesis this is not positive, which the callers test with > 0.
  int Thesis() const { return main_.QUcha1["UDIPL"].AsInt(); }
  void Load();
  void Assign(const QVariant& thesis);
  void bDiplNovyClick(TComponent*);
  void bDiplOpravaClick(TComponent*);

  TFUchazec& main_;
};
}  // namespace

TFUchDipl::TFUchDipl(TFUchazec& main) : TVanteroForm("FUchDipl", "Téma doktorské práce"), main_(main) {
  Body({ Label("Přidělená práce"), Fill(mNazev), Label("Téma doktorské práce (webová přihláška)"), Fill(mWebText),
         Buttons({ bDiplNovy("Přidělit p&ráci"), bDiplOprava("Opr&ava práce") }, { BZmiz("&Zmiz") }) },
       560, 340);
  AsksAtEscape = false;
  for (TMemo* memo : { &mNazev, &mWebText }) memo->SetReadOnly(true);
  ON(bDiplNovy, Click);
  ON(bDiplOprava, Click);
  // Read once here and not in Load, because nothing in this window changes the web text.
  mWebText.SetText(Value("select UDIPL_TEXT from WUCHA where UIDENT = :WEB",
                         { { "WEB", main_.QUcha1["UWEBID"].Value() } },
                         "Chyba při zjišťování tématu práce z web. přihlášky")
                       .toString());
  Load();
}

void TFUchDipl::Load() {
  // Shows the topic DTEMA when the title DNAZEV is null. With no thesis assigned the condition
  // matches no row and the field stays empty.
  mNazev.SetText(Value("select nvl(DNAZEV, DTEMA) from DIPL where DID = :DID",
                       { { "DID", main_.QUcha1["UDIPL"].Value() } }, "Není přístup k seznamu studentských prací.")
                     .toString());
  const bool assigned = Thesis() > 0;
  // One button serves both directions; its caption must follow the same test as bDiplNovyClick.
  bDiplNovy.SetText(assigned ? "Z&rušit přidělení" : "Přidělit p&ráci");
  bDiplNovy.SetEnabled(Editable());
  bDiplOprava.SetEnabled(assigned && Editable() && CurrentRights.MayInsert(CurrentAgendaTable));
}

// An empty value removes the assignment. If the write is refused, the window and Changed stay as
// they were.
void TFUchDipl::Assign(const QVariant& thesis) {
  const bool written = ChangeApplication(main_.QUcha1["UIDENT"].AsInt(),
                                         [&](Dataset& application) { application["UDIPL"].Set(thesis); });
  if (!written) return void(ShowMsg("Akci nelze provést."));
  Changed = true;
  // Must precede Load, which takes UDIPL from the reloaded row.
  ReloadApplication();
  Load();
  // An application that already has a study gets a notice, since the change is made in the
  // application alone.
  if (const QString study = main_.QUcha1["USIDENT"].Text(); !study.isEmpty()) ShowMsg(NothingChangesInStudy(study));
}

void TFUchDipl::bDiplNovyClick(TComponent*) {
  if (Thesis() > 0) return Assign({});
  // A result of 0 from the grid means that no thesis was chosen, and nothing is written.
  if (const int thesis = ShowThesesGrid({ &main_.QUcha1, main_.QUcha1["UFAK2"].Text() })) Assign(thesis);
}

void TFUchDipl::bDiplOpravaClick(TComponent*) {
  // Only the title may differ now; UDIPL is the same, so Changed is not set.
  if (EditThesis({ .Thesis = Thesis() })) Load();
}

static const ApplicantCommands commands([](TFUchazec& f) {
  f.TTema.OnClick = WithApplication(
      [](TFUchazec& main) {
        TFUchDipl window(main);
        window.ShowModal();
        // The list is refreshed only if an assignment was written and the list shows that column.
        if (window.Changed && ListHasColumn("UDIPL")) RefreshApplicantSelection();
      },
      {});
});

static const ApplicantPicture picture("FUchDipl", [](TFUchazec& f) { return new TFUchDipl(f); });
