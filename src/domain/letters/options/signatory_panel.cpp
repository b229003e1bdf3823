/*
 * Shows the signing officer in three text fields, opens the list of officers from a button and
 * checks the officer before printing. The last officer shown is kept whole, so his id, term and
 * sex survive beside the texts that the fields can hold. The window must assign Faculty and
 * PrintDate before the button is used or the officer is checked.
 */
#include "domain/letters/options/signatory_panel.h"

#include "domain/validation/checked_item.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

SignatoryPanel::SignatoryPanel() {
  bPodpis.SetSymbol(Symbol::Person);
  bPodpis.SetHint("Výběr osoby pro podpis");
  bPodpis.SetTabStop(true);  // the only way to a name where the fields just show it
  bPodpis.SetVisible(AtUniversity());
  for (TEdit* edit : { &ePodpisJmeno, &eFunkce, &eFunkceA }) edit->SetReadOnly(AtUniversity());
  bPodpis.OnClick = [this](TComponent*) {
    // The choice window expects ids between asterisks, as in "*11*".
    const QString current = shown_.Oident.isEmpty() ? QString() : "*" + shown_.Oident + "*";
    if (ChooseSignatory({ .Faculty = Faculty(), .Kind = '0', .PrintDate = PrintDate(), .PreselectIds = current }))
      Show(SignatoryData);
  };
}

std::vector<Items> SignatoryPanel::Rows() {
  return { { LPodpisJmeno("Jméno"), Row({ Fill(ePodpisJmeno), bPodpis }) },
           { LFunkce("Funkce"), eFunkce },
           { LFunkceA("Funkce (aj)"), eFunkceA } };
}

void SignatoryPanel::Show(const TUdaje& officer) {
  shown_ = officer;
  ePodpisJmeno.SetText(officer.Jmeno);
  eFunkce.SetText(officer.Fce);
  eFunkceA.SetText(officer.FceA);
  ePodpisJmeno.SetHint(
      officer.Oident.isEmpty() && UsesSignatoryTable
          ? "Osoba pro podpis není vybraná z číselníku.\r\nNelze ověřit, zda funkční období této osoby je platné k datu tisku."
          : "");
}

// Typed texts replace the name and functions, while the id and term remain those of the officer
// last shown.
TUdaje SignatoryPanel::Officer() const {
  TUdaje officer = shown_;
  officer.Jmeno = ePodpisJmeno.Text().trimmed();
  officer.Fce = eFunkce.Text().trimmed();
  officer.FceA = eFunkceA.Text().trimmed();
  return officer;
}

bool SignatoryPanel::Confirmed() {
  // Passing the term of the shown officer makes the check accept that term alone. Where the table
  // of officers is not used, nothing is checked.
  if (!UsesSignatoryTable || CheckSignatory({ Faculty(), shown_.Oident, PrintDate(), shown_.FOd, shown_.FDo }))
    return true;
  LeadTo(bPodpis);
  return false;
}
