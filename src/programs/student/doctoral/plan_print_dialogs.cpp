/*
 * Two modal dialogs collect what a doctoral print needs and hand it back as plain values; nothing
 * is printed here. ChooseIspDocument builds the larger one from an IspOffer, whose Study separates
 * one study from all listed ones. There each click on a document enables the fields that go with
 * it, and OK closes the form only when the check finds no fault. The controls are read into an
 * IspDocument after that, while any other end gives an empty optional. AskIspBulkPrintParams asks
 * for a single year in the same manner.
 */
#include "programs/student/doctoral/plan_print_dialogs.h"

#include "common/sql/statements.h"
#include "domain/documents/signing/signature_panel.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

namespace {

// Stands in the order of the items of rgDoklad, so item 3 gives kRecallPrint. The constructor also
// uses positions 1, 2 and 4 as numbers; a new document has to keep all of them in step.
constexpr int kKinds[] = { kPlanPrint, kEvaluationPrint, kAppointmentPrint, kRecallPrint, kDecreePrint };

struct TFTiskISP : TVanteroForm {
  UI(TRadioGroup, rgDoklad, rgKam)
  UI(TCheckListBox, clbRoky)
  UI(TComboBox, cbFunkce, cbUcitel)
  UI(TCheckBox, chbJazyk)
  UI(TGroupBox, gbPodpis)
  UI(TButton, BOK, BCancel)
  SignaturePanel Signature;

  explicit TFTiskISP(const IspOffer& offer);
  IspDocument Chosen();

 private:
  // Without a selection the kind is 0, which is no document, and Fault refuses it.
  int Kind() const { return rgDoklad.ItemIndex() < 0 ? 0 : kKinds[rgDoklad.ItemIndex()]; }
  QStringList Years() const;
  void OfferTeachers();
  void FollowChoice();
  QString Fault() const;

  // A copy, because the form may outlive the offer it was built from, as with the temporary one of
  // the picture below.
  const IspOffer offer_;
};

TFTiskISP::TFTiskISP(const IspOffer& offer) : TVanteroForm("FTiskISP", "Vyberte doklad pro tisk PDF"), offer_(offer) {
  rgDoklad.SetItems({ "Individuální studijní plán", "Roční hodnocení", "Jmenování do funkce", "Odvolání z funkce",
                      "Jmenovací dekret" });
  rgKam.SetItems({ "souboru", "TMP" });
  Body({ Row({ Fill(rgDoklad("Doklad")), Col({ Label("Roky hodnocení"), Fill(clbRoky) }) }),
         Lines({ { Label("Funkce"), cbFunkce }, { Label("Dekret pro"), cbUcitel } }),
         Row({ chbJazyk("v &anglickém jazyce"), Spring, rgKam(" Uložit do ") }),
         In(gbPodpis("Podpis dekretu"), { Signature.Layout(), Row({ Signature.btn2, Spring }) }),
         Buttons({}, { BOK("&OK"), BCancel("&Návrat") }) },
       520, 0);
  clbRoky.SetWidth(130);
  clbRoky.SetHeight(100);
  clbRoky.SetItems(offer.Years);
  // Ticks the last year offered, of 2024 and 2025 the latter. An empty list would give position
  // -1.
  if (!offer.Years.isEmpty()) clbRoky.SetChecked(clbRoky.Count() - 1, true);
  cbFunkce.Add("školitel", "S");
  cbFunkce.Add("konzultant", "K");
  cbFunkce.Add("školitel i konzultant", "S+K");
  cbFunkce.SetItemIndex(0);
  rgKam.SetColumns(2);
  rgKam.SetItemIndex(1);
  gbPodpis.SetVisible(AtUniversity());
  if (AtUniversity()) Signature.Load("DEKRET");

  if (offer.Study) {
    OfferTeachers();
    rgDoklad.SetItemEnabled(1, !offer.Years.isEmpty());
    rgDoklad.SetItemEnabled(4, AtUniversity() && cbUcitel.Count() > 0);
  } else {
    // With no single study just one document can be chosen, so it is selected at once: the decree
    // at a university, otherwise the appointment.
    const int only = AtUniversity() ? 4 : 2;
    for (int item = 0; item < rgDoklad.Count(); ++item) rgDoklad.SetItemEnabled(item, item == only);
    rgDoklad.SetItemIndex(only);
  }
  rgDoklad.OnClick = [this](TComponent*) { FollowChoice(); };
  // Brings the fields in line with the initial selection, before any click.
  FollowChoice();
  BOK.OnClick = [this](TComponent*) {
    if (const QString fault = Fault(); !fault.isEmpty()) {
      ShowMsg(fault);
    } else {
      ModalResult = mrOk;
    }
  };
}

void TFTiskISP::OfferTeachers() {
  // A function that ends today is still offered, and so is one that has yet to begin. Supervisors
  // come first, so the preselected first item is one of them if the study has any. Each item
  // carries the teacher's code and the kind of function, which Chosen takes apart.
  for (Dataset& row : Rows(R"(
         select s.ZAMKOD, s.TYP, z.NAZEV
           from ZAM2STUDIUM s join ZAM z on z.KOD = s.ZAMKOD
          where s.SIDENT = :STUDY and (s.DDO is null or s.DDO >= trunc(sysdate))
          order by decode(s.TYP, 'S', 0, 1), s.TYP, s.ID)",
                           { { "STUDY", offer_.Study } })) {
    const QString function = row["TYP"].Text();
    cbUcitel.Add(row["NAZEV"].Text() + (function == "S" ? " (školitel)" : " (konzultant)"),
                 QStringList{ row["ZAMKOD"].Text(), function });
  }
  if (cbUcitel.Count() > 0) cbUcitel.SetItemIndex(0);
}

void TFTiskISP::FollowChoice() {
  const bool decree = Kind() == kDecreePrint;
  clbRoky.SetEnabled(Kind() == kEvaluationPrint);
  // Without a study there is no teacher to pick, so the function stays open for the decree too and
  // is what Chosen returns.
  cbFunkce.SetEnabled(Kind() == kAppointmentPrint || Kind() == kRecallPrint || !offer_.Study);
  cbUcitel.SetEnabled(decree && offer_.Study);
  rgKam.SetEnabled(!decree && offer_.Study);  // a decree is stored among the study's documents
  gbPodpis.SetEnabled(decree);
}

QStringList TFTiskISP::Years() const {
  QStringList years;
  for (int item = 0; item < clbRoky.Count(); ++item) {
    // Positions in the list box are those of offer_.Years, since the constructor filled it from
    // there in the same order.
    if (clbRoky.Checked(item)) years << offer_.Years[item];
  }
  return years;
}

QString TFTiskISP::Fault() const {
  if (Kind() == 0) return "Vyberte doklad!";
  if (Kind() == kEvaluationPrint && Years().isEmpty()) return "Vyberte alespoň jeden rok!";
  if (Kind() == kDecreePrint && Signature.chkElPodpis.Checked() && !Signature.Complete())
    return "Doplňte údaje elektronického podpisu.";
  return {};
}

IspDocument TFTiskISP::Chosen() {
  // Disabled controls are read as well: the year ticked at the start comes along even with a study
  // plan. Whoever takes the result has to go by Kind.
  IspDocument chosen{ .Kind = Kind(),
                      .Language = chbJazyk.Checked() ? "ENG" : "CZE",
                      .Years = Years(),
                      .Function = cbFunkce.Data(cbFunkce.ItemIndex()).toString(),
                      .ToWorkFolder = rgKam.ItemIndex() == 1 };
  if (chosen.Kind != kDecreePrint) return chosen;
  const KeyFileChoice key = Signature.Take();
  chosen.Signing = { .KeyFile = key.SignatureFile, .Password = key.Password, .Token = Signature.chkelToken.Checked() };
  if (offer_.Study) {
    const QStringList teacher = cbUcitel.Data(cbUcitel.ItemIndex()).toStringList();
    // For one study the teacher's code replaces the S, K or S+K read above, and his kind of
    // function goes to AppointmentType.
    chosen.Function = teacher.value(0);
    chosen.AppointmentType = teacher.value(1);
  }
  return chosen;
}

struct TFTiskISPHrom : TVanteroForm {
  UI(TComboBox, cbRok)
  UI(TButton, BOK, BCancel)

  TFTiskISPHrom(int kind, const QStringList& years)
      : TVanteroForm("FTiskISPHrom",
                     kind == kPlanPrint ? "Parametry pro tisk: ISP" : "Parametry pro tisk: Roční hodnocení") {
    Body({ Row({ Label("Akademický &rok:"), cbRok, Spring }), Buttons({}, { BOK("&OK"), BCancel("&Návrat") }) }, 380, 0);
    AsksAtEscape = false;
    cbRok.SetWidth(86);
    cbRok.SetItems(years);
    // If the current year is not offered, the last one is preselected; with no years at all the
    // position is -1.
    const qsizetype current = years.indexOf(QString::number(GetFacultyParams().pmAktSkr));
    cbRok.SetItemIndex(int(current >= 0 ? current : years.size() - 1));
    BOK.ModalResult = mrOk;
  }
};

}  // namespace

std::optional<IspDocument> ChooseIspDocument(const IspOffer& offer) {
  TFTiskISP dialog(offer);
  if (dialog.ShowModal() != mrOk) return {};
  return dialog.Chosen();
}

std::optional<QString> AskIspBulkPrintParams(int kind, const QStringList& years) {
  TFTiskISPHrom dialog(kind, years);
  if (dialog.ShowModal() != mrOk) return {};
  return dialog.cbRok.SelectedItem();
}

static const Picture picture("FTiskISP", [](const QString&) {
  // An empty table gives 0, which would turn the form into the one for all listed studies; at
  // least 1 keeps the fields of a single study.
  const int study = Value("select min(SIDENT) from ZAM2STUDIUM").toInt();
  return new TFTiskISP({ .Study = std::max(study, 1), .Years = { "2024", "2025" } });
});
static const Picture bulkPicture("FTiskISPHrom", [](const QString&) {
  return new TFTiskISPHrom(kEvaluationPrint, { "2025", "2026" });
});
