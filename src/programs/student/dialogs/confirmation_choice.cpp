/*
 * Asks which confirmation to print and how, and gives back the choice, or nothing when the user
 * leaves without OK. Offer sets once what the study permits, while FollowChoice switches the
 * options each time another document is picked. BtnOKClick closes the window only when the choice
 * is complete, and Chosen then reads it from the controls.
 */
#include "programs/student/dialogs/confirmation_choice.h"

#include "domain/rules/study_codes.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

namespace {

// The order is that of the radio buttons: rb_[n] stands for kDocuments[n - 1]. None of the codes
// may be 0, which Document returns for no choice.
constexpr int kDocuments[] = { kStudyConfirmation,      kCourseConfirmation, kInterruptionConfirmation,
                               kGraduationConfirmation, kVisaConfirmation,   kAttendanceConfirmation };
// The values are the positions of the items in rgKam and must keep their order.
enum { kToFile, kToWorkFolder };

struct TFTiskPotvrzeni : TVanteroForm {
  Numbered<TRadioButton, 6> rb_{ "rb_" };
  UI(TGroupBox, gbDoklad)
  UI(TComboBox, cbRok)
  UI(TEdit, eRok, eDoplnek, eMisto)
  UI(TCheckBox, chbJazyk, chbPodpis, chbLogo)
  UI(TRadioGroup, rgKam)
  UI(TButton, BtnOK, BtnNavrat)

  explicit TFTiskPotvrzeni(const ConfirmationOffer& offer);
  ChosenConfirmation Chosen();

 private:
  int Document();
  void Offer();
  void FollowChoice();
  void BtnOKClick(TComponent* sender);

  const ConfirmationOffer offer_;
  // Initialised from offer_, so it has to stay declared after it.
  const bool courseOrStay_ = IsOneOf(offer_.Kind, "IOPU");
};

TFTiskPotvrzeni::TFTiskPotvrzeni(const ConfirmationOffer& offer)
    : TVanteroForm("FTiskPotvrzeni", "Vyberte doklad pro tisk PDF"), offer_(offer) {
  const QString visa = "Potvrzení o studiu - prodloužení víza";
  Body({ In(gbDoklad("Doklad"),
            { Row({ rb_[1]("Potvrzení o studiu za akad. rok:"), cbRok, eRok, Spring }),
              rb_[2]("Potvrzení o průběhu studia"), rb_[3]("Potvrzení o přerušení"), rb_[4]("Potvrzení o absolvování"),
              rb_[5](offer.VisaTemplate ? visa + " (tisk přes šablonu)" : visa), rb_[6]("Potvrzení o účasti na studiu") }),
         Row({ Col({ chbJazyk("v anglickém jazyce"), chbPodpis("s elektronickým podpisem"), chbLogo("s logem") }),
               Spring, rgKam(" Uložit do ") }),
         Lines({ { Label("Doplň. text:"), eDoplnek }, { Label("Místo výkonu:"), eMisto } }),
         Buttons({}, { BtnOK("&OK"), BtnNavrat("&Návrat") }) },
       480, 0);
  if (offer.VisaTemplate) rb_[5].SetHint("Po stisku tlač. \"OK\" se otevře okno pro tisk přes šablonu");
  for (TControl* year : std::initializer_list<TControl*>{ &cbRok, &eRok }) {
    year->SetFieldLabel("Akademický rok");
    year->SetWidth(86);
  }
  eRok.SetReadOnly(true);
  eDoplnek.SetMaxLength(1000);
  eDoplnek.SetHint("Doplňující text k potvrzení.\r\nMax. 1000 znaků");
  eDoplnek.OnExit = [this](TComponent*) { eDoplnek.SetText(eDoplnek.Text().trimmed()); };
  rgKam.SetItems({ "souboru", "TMP" });
  // Offer may tick a button, so it comes before the handlers are attached, and FollowChoice is
  // then called once by hand to bring the options in line.
  Offer();
  for (TRadioButton& button : rb_) button.OnClick = [this](TComponent*) { FollowChoice(); };
  FollowChoice();
  ON(BtnOK, Click);
}

void TFTiskPotvrzeni::Offer() {
  // The years are listed in reverse: 2025 and 2026 are offered as 2026, 2025.
  cbRok.SetItems({ offer_.Years.rbegin(), offer_.Years.rend() });
  const bool oneYear = offer_.Years.size() == 1;
  // A single year is selected in the hidden combo and merely shown in eRok, because Chosen reads
  // the combo. With several years, or none, nothing is selected and the user cannot confirm a
  // study confirmation yet.
  cbRok.SetItemIndex(oneYear ? 0 : -1);
  cbRok.SetVisible(!oneYear);
  eRok.SetText(offer_.Years.value(0));
  eRok.SetVisible(oneYear);

  const QString& state = offer_.State;
  const bool any = !offer_.GraduationOnly;
  // Each document depends on the state of the study. In state "P", for example, the first button
  // is off, the third is on and the fourth is off, unless only graduation is offered.
  rb_[1].SetEnabled(any && !IsOneOf(state, "APZ"));
  rb_[2].SetEnabled(any);
  rb_[3].SetEnabled(any && state == "P");
  rb_[4].SetEnabled(state == "A");
  rb_[5].SetEnabled(any && !IsEnded(state) && offer_.NeedsVisa);
  rb_[6].SetEnabled(AtUniversity() && IsStudyingOrClosed(state));
  rb_[4].SetChecked(offer_.GraduationOnly);
  chbLogo.SetChecked(offer_.Kind != "I");
  rgKam.SetVisible(any && !courseOrStay_);
  rgKam.SetItemIndex(offer_.GraduationOnly && !courseOrStay_ ? kToFile : kToWorkFolder);
}

int TFTiskPotvrzeni::Document() {
  for (int number = 1; number <= 6; ++number) {
    if (rb_[number].Checked()) return kDocuments[number - 1];
  }
  return 0;
}

void TFTiskPotvrzeni::FollowChoice() {
  const int document = Document();
  const bool own = document != kVisaConfirmation || !offer_.VisaTemplate;  // a template has its own dialog
  const bool graduation = document == kGraduationConfirmation;
  SetEnabled({ cbRok, eRok }, document == kStudyConfirmation);
  // Relies on the numeric order of the document codes: apart from graduation, those below
  // kGraduationConfirmation take the extra text, and 0, no choice, does not.
  eDoplnek.SetEnabled(graduation ? !offer_.GraduationOnly : document != 0 && document < kGraduationConfirmation);
  eMisto.SetEnabled(document == kAttendanceConfirmation);
  chbJazyk.SetEnabled(own && !(graduation && offer_.GraduationOnly && offer_.Kind == "C"));
  chbPodpis.SetEnabled(own && !offer_.GraduationOnly && offer_.State != "D");
  chbLogo.SetEnabled(own && offer_.Kind != "I");
  rgKam.SetEnabled(own);
}

// Leaving ModalResult unset keeps the dialog open after a message. The year is demanded only for
// the study confirmation; a single offered year is already selected and passes.
void TFTiskPotvrzeni::BtnOKClick(TComponent*) {
  if (Document() == 0) {
    ShowMsg("Vyberte doklad");
  } else if (Document() == kStudyConfirmation && cbRok.ItemIndex() < 0) {
    ShowMsgAndFocus(cbRok, "Vyberte akademický rok");
  } else {
    ModalResult = mrOk;
  }
}

ChosenConfirmation TFTiskPotvrzeni::Chosen() {
  // A hidden rgKam counts as the work folder. Only files put there are to be opened, and not for
  // the kinds in courseOrStay_.
  const bool toWorkFolder = !rgKam.Visible() || rgKam.ItemIndex() == kToWorkFolder;
  // Texts left in a disabled field are dropped, so words typed for one document do not get into
  // another that does not take them.
  return { .Document = Document(),
           .Year = Document() == kStudyConfirmation ? cbRok.SelectedItem() : QString(),
           .Language = chbJazyk.Checked() ? "ENG" : "CZE",
           .Signed = chbPodpis.Checked(),
           .Logo = chbLogo.Checked(),
           .ToWorkFolder = toWorkFolder,
           .Open = toWorkFolder && !courseOrStay_,
           .ExtraText = eDoplnek.Enabled() ? eDoplnek.Text().trimmed() : QString(),
           .Place = eMisto.Enabled() ? eMisto.Text().trimmed() : QString() };
}

}  // namespace

std::optional<ChosenConfirmation> AskConfirmationPrint(const ConfirmationOffer& offer) {
  TFTiskPotvrzeni dialog(offer);
  // Every way out other than OK gives an empty result, which the caller must tell from a choice.
  if (dialog.ShowModal() != mrOk) return {};
  return dialog.Chosen();
}

static const Picture picture("FTiskPotvrzeni", [](const QString&) {
  return new TFTiskPotvrzeni({ .Years = { "2025", "2026" }, .Kind = "B", .State = "S", .NeedsVisa = true });
});
