// Applicants who come through a recruitment agency: its contacts, and their order among its applicants.
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "domain/applicants/applicant_records.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/applicant/window/list_commands.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

namespace {

// Shows the contacts of a recruitment agency in a read-only form and renumbers the applicants
// within each agency. The form reads its row from AGENTURA by the code that it is given and writes
// nothing back. The renumbering is a separate menu command that compares the stored places with
// freshly counted ones and updates the differences in one transaction. Both are attached to the
// applicant window at the end.
struct TFUchAgent : TVanteroForm {
  UI(TEdit, eNazev, eOsoba, eMail, eTelefon)
  UI(TButton, BZmiz)

  explicit TFUchAgent(const QString& agency) : TVanteroForm("FUchAgent", "Agentura") {
    Body({ Lines({ { Label("Název"), eNazev },
                   { Label("Kontaktní osoba"), eOsoba },
                   { Label("E-mail"), eMail },
                   { Label("Telefon"), eTelefon } }),
           Buttons({}, { BZmiz("&Zmiz") }) },
         420);
    QueryRows contacts = Rows("select NAZEV, OSOBA, MAIL, TELEFON from AGENTURA where KOD = :KOD",
                              { { "KOD", agency } }, "Není přístup k číselníku Agentury");
    const std::pair<TEdit&, const char*> fields[] = {
      { eNazev, "NAZEV" }, { eOsoba, "OSOBA" }, { eMail, "MAIL" }, { eTelefon, "TELEFON" }
    };
    for (const auto& [edit, column] : fields) {
      edit.SetReadOnly(true);
      edit.SetText(contacts[column].Text());
    }
  }
};

void RenumberApplicantsOfAgencies() {
  const QString failure = "Chyba při přepočtu pořadí uchazečů u agentury";
  QueryRows applications = Rows(R"(
    select UIDENT, UAGENTURA, UAGPORADI from PRIHLASKA
     where UFAK = :FACULTY and UAGENTURA is not null
     order by UAGENTURA, UIDENT)",
                                { { "FACULTY", Settings().LanguagePreparationFaculty } }, failure);
  if (applications.Empty()) return void(ShowMsg("Žádné přihlášky k přepočtu pořadí nenalezeny."));
  QVariantList keys, places;
  QString agency;
  int place = 0;
  for (Dataset& application : applications) {
    // Relies on the order by agency: the count restarts whenever the code differs from the row
    // before. Agencies A, A, B give the places 1, 2, 1.
    place = application["UAGENTURA"].Text() == agency ? place + 1 : 1;
    agency = application["UAGENTURA"].Text();
    // A row whose place is already right is not written, but it has been counted, so the next one
    // still gets the following number.
    if (application["UAGPORADI"].AsInt() == place) continue;
    keys << application["UIDENT"].Value();
    places << place;
  }
  // The two lists run in parallel: the place at one position belongs to the key at the same
  // position. When nothing differs, no statement is sent.
  if (!keys.isEmpty()) {
    DbTransaction together;
    // The select above does not filter by the state of the file, so applications that this
    // condition excludes take a place in the count but keep their stored number.
    Change("update PRIHLASKA set UAGPORADI = :PORADI where UIDENT = :ID and " + OpenFileCondition(),
           { { "PORADI", places }, { "ID", keys } }, failure);
    together.Commit();
  }
  ShowMsg("Hotovo");
  RefreshApplicantSelection();
}

}  // namespace

static const ApplicantCommands commands([](TFUchazec& f) {
  f.TUAgentura.OnClick = [&f](TComponent*) {
    // The field is read only from an open query. A closed one is treated like an applicant without
    // an agency and ends in the same message.
    const QString agency = f.QUcha1.Active() ? f.QUcha1["UAGENTURA"].Text() : QString();
    if (agency.isEmpty())
      return void(ShowMsg("Kontakty na agenturu nelze zobrazit.\r\nUchazeč není přiřazen k žádné agentuře."));
    TFUchAgent(agency).ShowModal();
  };
  f.MPoradiUjop.OnClick = [](TComponent*) { RenumberApplicantsOfAgencies(); };
});

static const ApplicantPicture picture("FUchAgent", [](TFUchazec&) { return new TFUchAgent("A1"); });
