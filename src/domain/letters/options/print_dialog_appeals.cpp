// The print dialog's pages for letters about appeals. In the appeals program the vice-rector signs them at first.
#include "domain/letters/admission/appeal_letters.h"
#include "domain/letters/engine/letter_wording.h"
#include "domain/letters/options/letter_signers.h"
#include "domain/letters/options/print_dialog_form.h"
#include "shell/session_state.h"

namespace {

// Shared behaviour of the appeal pages: the vice-rector as first signer, and the dean recorded as
// the one represented.
struct OfAppeal : LetterPage {
  using LetterPage::LetterPage;
  void SetUp() override {
    if (RunningProgram != 'O') return;
    SignerBand& signer = Form.Signer;
    // The deputy must be in place before the choice is made and applied, or the band would apply
    // its former one.
    signer.Deputy = ViceRector(signer.PrintDate());
    signer.rbPodpisRef.SetEnabled(false);
    signer.rbPodpisProDekan.SetChecked(true);
    signer.Apply();
  }
  void Read() override {
    // Works on the kind that the signature band has just stored, which is why it relies on the
    // form reading the page last. Other kinds of signer leave Represented as it was.
    if (Options.Signer.Kind != SignerKind::Named) return;
    const TUdaje dean = DeanOf(CurrentFaculty, Form.Signer.PrintDate());
    Options.Represented = { SignerKind::Dean, dean.Jmeno, dean.Fce, dean.FceA };
  }
};

struct Defects : OfAppeal {
  UI(TPageControl, pgcVYZVOO)
  UI(TTabSheet, tsPlnaMoc, tsDuvody, tsPodpis)
  Numbered<TMemo, 3> mmoPlnaMoc{ "mmoPlnaMoc" }, mmoDuvody{ "mmoDuvody" }, mmoPodpis{ "mmoPodpis" };
  UI(TLabel, pnlPodpisInfo)
  using OfAppeal::OfAppeal;

  // Replaces the three texts with the stored wording and keeps only Present from the options. For
  // the name "attorney" the keys are attorneyGrounds, attorneyDetail and attorneyConsequence. The
  // texts must be set before Area, which copies them into the memos and binds them by reference.
  Item Paragraphs(Numbered<TMemo, 3>& memos, AppealDefect& defect, const QString& name) {
    const LetterWording text("print_dialog", false);
    defect = { defect.Present, text(name + "Grounds"), text(name + "Detail"), text(name + "Consequence") };
    return Lines({ { Label("Náležitost:"), Area(memos[1], defect.Grounds) },
                   { Label("Vada:"), Area(memos[2], defect.Detail, 2) },
                   { Label("Následek:"), Area(memos[3], defect.Consequence, 2) } });
  }
  Items Layout() override {
    auto& defects = Options.Defects;
    return {
      In(pgcVYZVOO,
                { In(tsPlnaMoc("Chybějící plná moc"), { Paragraphs(mmoPlnaMoc, defects.PowerOfAttorney, "attorney") }),
                  In(tsDuvody("Chybějící důvody odvolání"), { Paragraphs(mmoDuvody, defects.Reasons, "reasons") }),
                  In(tsPodpis("Chybějící podpis"), { Paragraphs(mmoPodpis, defects.Signature, "signature") }) }),
                         pnlPodpisInfo("První odstavec textu o důvodech odvolání platí i pro chybějící podpis.") };
  }
  void SetUp() override {
    OfAppeal::SetUp();
    const auto& defects = Options.Defects;
    const bool attorney = defects.PowerOfAttorney.Present, reasons = defects.Reasons.Present;
    tsPlnaMoc.SetTabVisible(attorney);
    tsDuvody.SetTabVisible(reasons);
    // With no defect marked, the signature tab still shows, so the control is not left without a
    // tab. The active page is the first one shown, in the order attorney, reasons, signature.
    tsPodpis.SetTabVisible(defects.Signature.Present || !(attorney || reasons));
    pgcVYZVOO.SetActivePage(attorney ? tsPlnaMoc : reasons ? tsDuvody : tsPodpis);
    // When reasons and signature are both missing, one first paragraph serves both. The
    // signature's own is emptied and locked, and the note explains why. A missing attorney has no
    // part in this.
    const bool shared = reasons && defects.Signature.Present;
    pnlPodpisInfo.SetVisible(shared);
    mmoPodpis[1].SetEnabled(!shared);
    if (shared) mmoPodpis[1].SetText({});
  }
};

struct Stop : OfAppeal {
  UI(TMemo, mmoUSNEZPO)
  UI(TLabel, lblInfoUSNEZPO)
  using OfAppeal::OfAppeal;

  Items Layout() override {
    // The default paragraph replaces whatever text the options brought, and has to be there before
    // Area binds the memo to it.
    Options.Text = DefaultAppealCallParagraph();
    mmoUSNEZPO.SetFieldLabel("Odůvodnění");
    lblInfoUSNEZPO.SetWordWrap(true);
    return { Area(mmoUSNEZPO, Options.Text, 6),
             lblInfoUSNEZPO(
                 "Zkratky budou nahrazeny skutečnými údaji: <R> děkana/rektorky, <B> byl/a, <O> odvolatel/ka, "
                 "<V> vyzván/a, <O3> odvolateli/ce, <DV> datum výzvy, <DDV> datum doručení výzvy.") };
  }
};

// Built on LetterPage directly, so the vice-rector is not preselected. The handler starts as
// nobody, though the user can choose one.
struct Notice : LetterPage {
  using LetterPage::LetterPage;
  void SetUp() override { Form.Handler.Choose(HandlerChoice::Nobody); }
  void Read() override {  // the letter prints the name from the dialog, also the dean's
    if (Options.Signer.Kind == SignerKind::Dean) Options.Signer.Kind = SignerKind::Named;
  }
};

// Uses the language box for another question: whether "Vyřizuje" is added to the decision. The
// form still stores the answer in Options.English, so for this kind the caller must read that
// field in the new sense. The box starts ticked whatever the options brought.
struct Decision : LetterPage {
  using LetterPage::LetterPage;
  void SetUp() override {
    Form.chkAnglictina.SetCaption("Přidat do ROZHOD text \"Vyřizuje\"");
    Form.chkAnglictina.SetChecked(true);
    Form.btnTisk.SetCaption("&OK");
    // Enter confirms here, while the constructor has taken the default away from the PDF button.
    Form.btnTisk.SetDefault(true);
  }
};

}  // namespace

// The pages are local to this file, so these functions are how the form gets one; it picks them
// through Kind.Make.
std::unique_ptr<LetterPage> AppealDefectsPage(TfrmTiskVyzvy& form) { return MakePage<Defects>(form); }
std::unique_ptr<LetterPage> AppealStopPage(TfrmTiskVyzvy& form) { return MakePage<Stop>(form); }
std::unique_ptr<LetterPage> AppealNoticePage(TfrmTiskVyzvy& form) { return MakePage<Notice>(form); }
std::unique_ptr<LetterPage> AppealDecisionPage(TfrmTiskVyzvy& form) { return MakePage<Decision>(form); }
