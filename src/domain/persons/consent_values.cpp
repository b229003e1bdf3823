/*
 * Adds one type of consent to all people in the current filter who do not have it yet. The dialog
 * collects the type, texts, stand and date; AddConsentToListedPeople has the user confirm a
 * summary, lists the people, creates the consents and mails those listed if mails are due. At the
 * end one message reports the counts and any errors from the mails. The stand passes through all
 * of this as a number from State, which decides about the date, the mails and the withdrawal.
 */
#include "domain/persons/consent_values.h"

#include "common/program_kind.h"
#include "common/text/separated_text.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/persons/consents_tab.h"
#include "domain/rules/consents.h"
#include "domain/validation/date_year_checks.h"
#include "platform/ui/hourglass.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

namespace {

struct TFOknoVyberHodnot02 : TVanteroForm {
  UI(TEdit, editTypSouhl, eTypSouhl, eDatumS)
  UI(TSpeedButton, bTypSouhl)
  UI(TLabel, LSouhlasVazba, LDatumS)
  UI(TMemo, mInfo, mInfoA)
  UI(TRadioGroup, rgStav)
  UI(TButton, bOK, bCancel)

  TFOknoVyberHodnot02();
  // The items from the left give -1, 0 and 1: no answer, refusal, agreement. With nothing selected
  // it is -2, also negative, so Check tests the item index before it relies on the state.
  int State() const { return rgStav.ItemIndex() - 1; }  // as in ConsentStateText
  QString Binding() const;
  NewConsents Values();

 private:
  QString OfType(const char* column) const { return GetCodeListColumn("SOUHLAS", editTypSouhl.Text(), column); }
  void rgStavClick(TComponent*);
  bool Check();
};

TFOknoVyberHodnot02::TFOknoVyberHodnot02() : TVanteroForm("FOknoVyberHodnot02", "Výběr hodnoty") {
  Body({ Lines({ { Label("Vyberte typ souhlasu"), Coded(editTypSouhl, eTypSouhl, bTypSouhl) } }), LSouhlasVazba,
         Label("Doplňující text k souhlasu"), Fill(mInfo), Label("Doplňující text k souhlasu (anglicky)"), Fill(mInfoA),
         rgStav("Vyjádření k souhlasu"), Row({ LDatumS("Vyjádření platné od"), eDatumS, Spring }),
         Buttons({}, { bOK("&OK"), bCancel("&Návrat") }) },
       520, 380);
  rgStav.SetItems({ "Nevyjádřil se", "Nesouhlasí", "Souhlasí" });
  rgStav.SetColumns(3);
  eDatumS.SetWidth(140);
  eDatumS.SetHint("Chybějící čas se doplní jako 00:00:00");
  SetVisible({ LDatumS, eDatumS }, false);
  editTypSouhl.OnChange = [this](TComponent*) {
    LSouhlasVazba.SetText(editTypSouhl.Text().isEmpty() ? QString() : "Souhlas se váže na " + Binding());
  };
  // Outside the work on studies just types bound to a person or a faculty are offered, so the
  // scope Study cannot arise there.
  BindCodeList({ .Table = "SOUHLAS",
                 .CodeEdit = &editTypSouhl,
                 .NameEdit = &eTypSouhl,
                 .Picker = &bTypSouhl,
                 .Condition = WorksOnStudies() ? "KOD <> 'SSP'" : "VAZBA in ('O', 'F')" });
  editTypSouhl.SetReadOnly(true);
  ON(rgStav, Click);
  bOK.OnClick = [this](TComponent*) {
    if (Check()) ModalResult = mrOk;
  };
}

QString TFOknoVyberHodnot02::Binding() const {
  const QString binding = OfType("VAZBA");
  if (binding == "F") return "fakultu (" + GetCodeName("FAK", CurrentFaculty) + ")";
  // An unknown binding is shown as question marks, while Values treats it as bound to the person.
  return binding == "O" ? "osobu" : binding == "S" ? "studium" : " ??? ";
}

void TFOknoVyberHodnot02::rgStavClick(TComponent*) {
  SetVisible({ LDatumS, eDatumS }, State() >= 0);
  // The current time is filled in just when the edit is blank, so a date already entered survives
  // switching between refusal and agreement.
  if (State() >= 0 && eDatumS.Text().trimmed().isEmpty())
    eDatumS.SetText(GetServerDateTime().toString("dd.MM.yyyy hh:mm"));
}

bool TFOknoVyberHodnot02::Check() {
  if (editTypSouhl.Text().isEmpty()) return Refuse({ editTypSouhl }, "Vyberte typ souhlasu");
  if (rgStav.ItemIndex() < 0) return Refuse({ rgStav }, "Vyberte \"Vyjádření k souhlasu\"");
  // Without an answer the hidden date is not checked. Otherwise it is required and may not lie in
  // the future.
  return State() < 0 || CheckDateEdit({ eDatumS, "\"Vyjádření platné od\"", true },
                                      { .Parts = DateParts::DateTime, .After = Future::Refused });
}

// Trimming comes first, so that a line of mere spaces becomes empty and is left out when the
// filled ones are joined.
QString WithoutBlankLines(const TMemo& memo) {
  QStringList lines = memo.Lines();
  for (QString& line : lines) line = line.trimmed();
  return JoinFilled(lines, "\r\n");
}

NewConsents TFOknoVyberHodnot02::Values() {
  const QString binding = OfType("VAZBA");
  return { .Type = editTypSouhl.Text(),
           .Scope = binding == "S"   ? ConsentScope::Study
                    : binding == "F" ? ConsentScope::Faculty
                                     : ConsentScope::Person,
           .Description = WithoutBlankLines(mInfo),
           .EnglishDescription = WithoutBlankLines(mInfoA),
           .ShownToTeachers = OfType("ZOBRUCITELI"),
           .Date = State() < 0 ? QDateTime() : EnteredDate(eDatumS),
           .Withdrawn = State() == 0 };
}

// Describes the whole action before anything is written, including the faculty for consents bound
// to one. The date is shown to the second, so a time that was completed becomes visible.
QString Question(TFOknoVyberHodnot02& dialog, bool mails) {
  QString text = "Do osobních údajů osob v nastaveném filtru bude přidán souhlas typu " +
                 Quoted(dialog.eTypSouhl.Text()) +
                 "\r\n(k těm, u kterých souhlas ještě není evidován).\r\nSouhlas se váže na " + dialog.Binding() +
                 ".\r\nVýchozí hodnota bude " + Quoted(dialog.rgStav.SelectedItem()) + ".";
  if (dialog.State() >= 0)
    text += "\r\nDatum vyjádření: " + EnteredDate(dialog.eDatumS).toString("dd.MM.yyyy hh:mm:ss");
  text += "\r\n\r\nUPOZORNĚNÍ !!!\r\nJedná se o hromadnou akci.";
  if (mails) {
    text += QString("\r\n\r\nPo vygenerování souhlasu se %1 odešle e-mail o založení nového souhlasu.")
                .arg(WorksOnApplications() ? "uchazečům" : "studentům");
  }
  return text + "\r\n\r\nMám pokračovat";
}

}  // namespace

bool AddConsentToListedPeople() {
  TFOknoVyberHodnot02 dialog;
  if (dialog.ShowModal() != mrOk) return false;
  // Settled before the question, because the user must be told that mails will go out.
  const bool mails = BudeMailSouhlas(true, -1, dialog.State());
  if (!AskYesNoLarge(Question(dialog, mails))) return false;

  const NewConsents consents = dialog.Values();
  QStringList report;
  int added = 0;
  {
    // The block ends the hourglass before the result is shown.
    const Hourglass busy;
    // The list must be read before the consents are created: afterwards these people have one and
    // would no longer be found for the mails. No value means that the listing failed; an empty
    // list goes on to a report of 0 added.
    const std::optional<std::vector<PersonWithoutConsent>> people = ListPeopleWithoutConsent(consents);
    if (!people) return false;
    if (!people->empty()) added = CreateConsentsForFilteredRecords(consents);
    // A negative count stands for a failure and ends without the report.
    if (added < 0) return false;
    if (mails && added > 0) {
      // The count rises for each mail that was sent, while the errors of the others gather in the
      // report.
      const auto sent = std::ranges::count_if(*people, [&](const PersonWithoutConsent& each) {
        return SendConsentChangeMail({ .Record = each.Record,
                                       .Person = each.Person,
                                       .Type = consents.Type,
                                       .Now = dialog.State(),
                                       .Errors = &report });
      });
      report.prepend(QString("Odesláno e-mailů: %1").arg(sent));
    }
  }
  // Prepended after the mail count, so the report reads: consents added, mails sent, then errors.
  report.prepend(QString("Přidáno souhlasů: %1").arg(added));
  ShowMsg(report.join("\r\n"));
  return added > 0;
}

static const Picture picture("FOknoVyberHodnot02", [](const QString&) { return new TFOknoVyberHodnot02; });
