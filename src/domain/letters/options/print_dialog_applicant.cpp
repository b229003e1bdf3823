// The print dialog's pages for letters to applicants.
#include "domain/letters/options/print_dialog_form.h"

namespace {

struct MedicalCall : LetterPage {
  UI(TEdit, edtKdyCZ, edtDolozitDo)
  using LetterPage::LetterPage;

  Items Layout() override {
    return { Lines(
        { { Label("Požadovaná platnost pro potvrzení od sportovního lékaře:"), Keeps(edtKdyCZ, Options.Medical.Validity) },
          { Label("Doložit nejpozději do:"), Keeps(edtDolozitDo, Options.Medical.Deadline) } }) };
  }
  // Both fields are needed before the buttons go on. Keeps asks again after each change, so
  // clearing one turns them off.
  bool Ready() const override { return Filled({ Options.Medical.Validity, Options.Medical.Deadline }); }
};

// The Czech memo is laid out first and therefore takes the focus, unless another control already
// has it.
struct ReasonedCall : LetterPage {
  UI(TMemo, mmoVYZVOVCZ, mmoVYZVOVEN)
  using LetterPage::LetterPage;

  Items Layout() override {
    return { Lines({ { Label("Důvod výzvy - česky:"), Reason(mmoVYZVOVCZ, Options.Reason.Czech) },
                     { Label("Důvod výzvy - anglicky:"), Reason(mmoVYZVOVEN, Options.Reason.English) } }) };
  }
};

// The position of the chosen item is itself the stored result, from 0 for approved to 3, so
// reordering the items would change the meaning of stored values.
struct RequestDecision : LetterPage {
  UI(TRadioGroup, rgVysledek, rgTypDokumentu)
  UI(TEdit, edtDatumRT, edtVyrizuje, edtKomuODV)
  UI(TMemo, mmoDuvody)
  UI(TCheckBox, chkTiskZahlaviROZHXXX)
  using LetterPage::LetterPage;

  Items Layout() override {
    auto& request = Options.Request;
    rgVysledek.SetItems({ "Bez problému - schváleno", "Pozdě", "Nedostatečné důvody", "Další NT" });
    rgVysledek.SetColumns(4);
    // Without a decision in Granted all four results are open. Granted true leaves only item 0,
    // and false leaves items 1 to 3.
    for (int result = 0; result < 4; ++result)
      rgVysledek.SetItemEnabled(result, !request.Granted || *request.Granted == (result == 0));
    rgVysledek.OnClick = [this](TComponent*) {
      Options.Request.Result = rgVysledek.ItemIndex();
      // The date belongs to the odd results, 1 "Pozdě" and 3 "Další NT". For 0 and 2 the field is
      // locked, but its text stays in the request.
      edtDatumRT.SetEnabled(Options.Request.Result % 2 == 1);
    };
    rgVysledek.SetItemIndex(request.Result);
    edtDatumRT.SetMaxLength(10);
    rgTypDokumentu.SetItems({ "Originál", "Originál + Stejnopis" });
    rgTypDokumentu.SetColumns(2);
    rgTypDokumentu.SetItemIndex(0);
    return { rgVysledek("Výsledek žádosti:"),
             Lines({ { Label("Datum:"), Keeps(edtDatumRT, request.Date) },
                     { Label("Vyřizuje:"), Keeps(edtVyrizuje, request.HandledBy), Label("Přezkoumání vyřizuje:"),
                       Keeps(edtKomuODV, request.ReviewHandledBy) },
                     { Label("Důvody žádosti:"), Area(mmoDuvody, request.Reasons) } }),
                                                 Row({ rgTypDokumentu("Typ dokumentu:"),
                                                       Keeps(chkTiskZahlaviROZHXXX,
                                                             Options.CopyHeading)("do záhlaví \"ORIGINAL/STEJNOPIS\""),
                                                       Spring }) };
  }
  // The form hides its own bands when just the page is asked for, but not controls inside the
  // page, so the page hides these itself.
  void SetUp() override { SetVisible({ rgTypDokumentu, chkTiskZahlaviROZHXXX }, !Asked.OnlyPage); }
  // The group starts at "Originál" whatever the options said, so while it is hidden this reading
  // gives false.
  void Read() override { Options.Counterpart = rgTypDokumentu.ItemIndex() == 1; }
};

struct Admission : LetterPage {
  UI(TEdit, eOd12, eDo12, eZapisStud12, eStip12)
  UI(TLabel, lblHromadne12)
  using LetterPage::LetterPage;

  // Filters keys while typing. Characters below the space pass, so Backspace still works; others
  // must be digits or listed in `others`. With ". S" the text "1. 9." can be typed, while "x"
  // becomes a null character and is dropped. The list is captured by value because the handler
  // outlives this call.
  TControl& Digits(TEdit& edit, QString& value, const QString& others) {
    edit.OnKeyPress = [others](TComponent*, QChar& typed) {
      if (typed >= ' ' && !typed.isDigit() && !others.contains(typed)) typed = QChar(0);
    };
    return Keeps(edit, value);
  }
  Items Layout() override {
    auto& admission = Options.Admission;
    std::vector<Items> lines = { { Label("Pobyt od:"), Digits(eOd12, admission.StayFrom, ". S"), Label("do:"),
                                   Digits(eDo12, admission.StayTo, ". S") },
                                 { Label("Zápis do studia (den, hodina, místo):"),
                                   Keeps(eZapisStud12, admission.Enrolment) } };
    eStip12.SetMaxLength(10);
    // The scholarship field joins the page only where one is offered.
    if (admission.OffersScholarship) {
      lines.push_back({ Label("Přiznáno stipendium v případě prezenčního studia:"),
                        Row({ Digits(eStip12, admission.Scholarship, " S"), Label("CZK"), Spring }) });
    }
    return { Lines(lines), lblHromadne12("V případě hrom. tisku bude pro volby referenta (podpis/správnost) použitý "
                                         "skutečný referent uchazeče") };
  }
  // The form stores Options.Bulk before it calls this, and calls it once at the end of its
  // constructor, so the note is right from the start.
  void BulkChanged() override { lblHromadne12.SetVisible(Options.Bulk); }
  void Read() override {
    // Turns "5000" into "5000,- CZK" and leaves an empty amount empty. The suffix goes into the
    // same field the edit writes to, so two readings in a row would add it twice; Answers
    // therefore puts the typed values back after each of its readings.
    if (!Options.Admission.Scholarship.isEmpty()) Options.Admission.Scholarship += ",- CZK";
  }
};

// Shares Options.Reason with the reasoned call: here the two texts say what is to be supplied, not
// why the letter is sent.
struct Waiver : LetterPage {
  UI(TEdit, edtDolozitCZ, edtDolozitEN)
  using LetterPage::LetterPage;

  Items Layout() override {
    return { Lines({ { Label("Co doložit - česky:"), Keeps(edtDolozitCZ, Options.Reason.Czech) },
                     { Label("Co doložit - anglicky:"), Keeps(edtDolozitEN, Options.Reason.English) } }) };
  }
};

}  // namespace

std::unique_ptr<LetterPage> MedicalCallPage(TfrmTiskVyzvy& form) { return MakePage<MedicalCall>(form); }
std::unique_ptr<LetterPage> ReasonedCallPage(TfrmTiskVyzvy& form) { return MakePage<ReasonedCall>(form); }
std::unique_ptr<LetterPage> RequestDecisionPage(TfrmTiskVyzvy& form) { return MakePage<RequestDecision>(form); }
std::unique_ptr<LetterPage> AdmissionPage(TfrmTiskVyzvy& form) { return MakePage<Admission>(form); }
std::unique_ptr<LetterPage> WaiverPage(TfrmTiskVyzvy& form) { return MakePage<Waiver>(form); }
