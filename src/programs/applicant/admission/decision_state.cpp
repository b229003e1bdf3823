/*
 * Fills those controls of the applicant window that are worked out from the current application,
 * and only on the tab that is open. A follower, registered when the program starts, hears the
 * window's events; a new row, another tab or the start of an insertion leads to ZobrazRozhodnuti,
 * which chooses what to fill by the active page. The values come through Stored, which gives empty
 * text when there is no saved row, so the same assignments that show an applicant also wipe the
 * former one.
 */
#include "programs/applicant/admission/decision_state.h"

#include "common/feature_switches.h"
#include "common/sql/statements.h"
#include "domain/applicants/admission_outcome.h"
#include "domain/ceremonies/matriculation_dialog.h"
#include "domain/fees/fee_payment_text.h"
#include "domain/letters/admission/decision_statements.h"
#include "programs/applicant/record/application_before_post.h"
#include "programs/applicant/record/application_edit_mode.h"
#include "programs/applicant/record/web_access_check.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/applicant/window/application_tabs.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"

// A row still being inserted does not count, so the tabs stay blank until it is saved. The dataset
// is asked for rows only once it is known to be open.
static bool IsStored() {
  const Dataset& application = FUchazec->QUcha1;
  return application.Active() && !application.Empty() && !ApplicationEdit.Inserting;
}

// Empty text means either an empty column or no stored row. Where the difference matters, as for
// "Nepřijat" in ShowDecision, IsStored must be asked as well.
static QString Stored(const char* column) { return IsStored() ? FUchazec->QUcha1[column].Text() : QString(); }

void ZobrazTerminImatrikulace() {
  TFUchazec& f = *FUchazec;
  const MatriculationData data =
      IsStored() ? LoadMatriculationData({ Stored("UIDENT").toInt(), Stored("USKR") }) : MatriculationData();
  f.eUIdImatUSA.SetText(data.Row ? QString::number(data.Row) : QString());
  f.eUIdImat.SetText(data.Term);
  f.eUDatImat.SetText(data.Date.toString("dd.MM.yyyy hh:mm"));
  f.stUDMail.SetText(data.Mailed.isNull() ? QString() : "Info uchazeči: " + data.Mailed.toString("dd.MM.yyyy HH:mm"));
  // The faculty's parameter can show the term before UPRIJAT is 'A'. IsStored stands first, so
  // that IsAdmitted is not asked about a row that is not there.
  const bool beforeDocuments = IsStored() && ApplicationFacultyParams.pmImatBezPodklad && IsAdmitted(f.QUcha1, true);
  f.TUIdImat.SetVisible(IsFeatureOn(Feature::MatriculationTerms) && (Stored("UPRIJAT") == "A" || beforeDocuments));
  // A term already assigned keeps its date visible even where the term control is hidden.
  f.eUDatImat.SetVisible(f.TUIdImat.Visible() || !data.Term.isEmpty());
  ShowCeremonyTerm(FindListedTerm(data.Term), &f.LUIdImatKde, &f.LUIdImatKdy);
}

static void ShowWebAccess(TFUchazec& f) {
  f.eRegMail.SetText(IsStored() ? RegistrationMailOrLogin(Stored("UOIDENT")) : QString());
  PovolOpravuRegMailu(!f.Editing() && ApplicationIsOpen());
  f.TPristupPPR.SetEnabled(!f.Editing() && IsStored() && CurrentRights.MayWrite(tbNUCHA));
  // The aggregates without grouping give one row even when no web account matches, so both fields
  // can be read below. With several accounts, one that has the value is enough for the tick.
  QueryRows identity =
      Rows("select max(NIA) NIA, max(BANKID) BANKID from WUCHAMAIL, PRIHL2WUCHAMAIL where ID = IDU and IDPRIHL = :WEB",
           { { "WEB", Stored("UWEBID") } }, "Chyba při zjišťování ověřené identity");
  f.chbNIA.SetChecked(!identity["NIA"].IsNull());
  f.chbBankID.SetChecked(!identity["BANKID"].IsNull());
}

static void ShowDecision(TFUchazec& f) {
  f.eUPoradi.SetText(Stored("UPORADI").isEmpty() ? QString() : Stored("UPORADI") + " - " + Stored("UPORADI2"));
  f.LUVprPrepocitat.SetVisible(Stored("UVPRPREPOCITAT") == "A");
  f.stPrijat.SetText(!IsStored() ? "" : Stored("UPRIJAT") == "A" ? "Přijat" : "Nepřijat");
  f.stStavUIV.SetText(IsStored() ? "Kód pro statistiku: " + AdmissionOutcomeCode(AdmissionOutcomeOf(f.QUcha1))
                                 : QString());
  // Cleared before the early return, and before the facts are gathered, so the former applicant's
  // reason cannot remain.
  f.mDuvodR.SetText({});
  if (!IsStored()) return;
  const DecisionFacts facts = DecisionFactsOf(f.QUcha1, f.Listed("UPOHL") == "2");
  f.mDuvodR.SetText(AtInstallation(Settings().FourGradeInstallation) ? BuildDecisionJustification(facts, false)
                                                                     : DecisionReasonText(facts));
}

void ZobrazRozhodnuti() {
  TFUchazec& f = *FUchazec;
  const TTabSheet* page = f.UNotes.ActivePage();
  if (page == &f.TSSkola) {
    f.LUPodkladyPrepocitat.SetVisible(Stored("UPODKLADYPREPOCITAT") == "A");
    f.LUSouhlas.SetVisible(Stored("USOUHLAS") == "A");
    f.LUTiskPrihl.SetVisible(Stored("UTISKPRIHL") == "A");
    f.LJakZaplatil.SetText(GetFeePaymentText({ .PersonId = Stored("UIDENT"), .FisFaculty = Stored("UFAK") }));
  } else if (page == &f.TSInfo) {
    // Whatever fails below, nothing of the applicant before stays.
    for (TEdit* edit : { &f.eRegMail, &f.eUIdImat, &f.eUIdImatUSA, &f.eUDatImat }) edit->SetText({});
    ShowWebAccess(f);
    if (IsFeatureOn(Feature::MatriculationTerms)) ZobrazTerminImatrikulace();
  } else if (page == &f.tsInfoVPR) {
    ShowDecision(f);
  }
}

static const ApplicationFollower follower([](ApplicationEvent event) {
  if (event == ApplicationEvent::Role && IsFeatureOn(Feature::MatriculationTerms)) NactiPromoce();
  // Of the changes of edit mode only the start of an insertion repaints: IsStored turns false
  // then, and the tab must drop what it shows.
  const bool entering = event == ApplicationEvent::EditMode && ApplicationEdit.Inserting;
  if (event == ApplicationEvent::Row || event == ApplicationEvent::Tab || entering) ZobrazRozhodnuti();
});
