// The buttons of the person window that work on the person who is shown: change dates, web passwords, steps through the
// main list, and the windows of parenthood, specific needs, titles and the like.
#include "common/feature_switches.h"
#include "common/online_help.h"
#include "common/program_kind.h"
#include "common/sql/row_helpers.h"
#include "common/sql/sql_execution.h"
#include "common/text/text_file_output.h"
#include "common/text/text_functions.h"
#include "domain/agenda/list_way.h"
#include "domain/persons/academic_titles.h"
#include "domain/persons/accounts_and_used_values.h"
#include "domain/persons/birth_numbers_and_addresses.h"
#include "domain/persons/change_date_dialog.h"
#include "domain/persons/duplicate_counts.h"
#include "domain/persons/employment.h"
#include "domain/persons/parenthood_periods.h"
#include "domain/persons/person_facts.h"
#include "domain/persons/person_host.h"
#include "domain/persons/person_last_change.h"
#include "domain/persons/person_payments_window.h"
#include "domain/persons/person_save.h"
#include "domain/persons/person_studies_window.h"
#include "domain/persons/person_window.h"
#include "domain/persons/specific_needs.h"
#include "domain/persons/visas.h"
#include "domain/rules/archive_names.h"
#include "domain/rules/study_codes.h"
#include "domain/staff/web_logins.h"
#include "platform/one_of.h"
#include "shell/main_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/program_variant.h"
#include "shell/rights.h"
#include "shell/session_state.h"

// ---- dates

static void CorrectChangeDate(TFStudos& f, const ChangeDateItem& item) {
  const QString column = item.Column;
  // Change dates of e-mail, mobile and telephone columns cannot be corrected while the program
  // works on applications; the test below leaves without a message.
  const bool contact = column == "ODMAIL" || column == "ODMOBIL" || column.startsWith("ODTELEF");
  if (!f.BOprava.Enabled() || (AtUniversity() && IsFeatureOn(Feature::DatedPersonChanges)) ||
      (WorksOnApplications() && contact))
    return;
  const QDate before = f.QOsoba[column].AsDay();
  // A date that was never recorded can be added only for items that have an edit field.
  if (before.isNull() && !item.HasEdit) return;
  if (item.Protected && PersonState.Facts.Protected()) return WarnEmployeeOrStudent(true);
  const std::optional<BirthNumberChange> answer = AskBirthNumberChange({ .Caption = QString("Datum změny ") + item.Of,
                                                                         .Date = before,
                                                                         .Column = column,
                                                                         .Person = f.QOsoba["OIDENT"].AsInt() });
  // An unchanged date still has to be written when the sex changed, because the same date then
  // also goes to ODPOHL.
  if (!answer || (answer->Since == before && !answer->SexChanged)) return;
  const auto change = [&](Dataset& person) {
    person[column].Set(answer->Since);
    if (answer->SexChanged) person["ODPOHL"].Set(answer->Since);
  };
  // The list is refreshed only after the change was stored, and for the changed column only.
  if (ChangeShownPerson({ change, QString("Nepodařilo se opravit datum změny %1: ").arg(item.Of) }))
    RefreshHostList(column);
}

// Finds controls by name. For ODMAIL, the control TODMAIL must exist and reacts to a double-click,
// while the button TDMAIL is optional and does the same on a click. The handlers hold references
// to the items, so the list from ChangeDateItems must outlive the window.
static void ConnectChangeDates(TFStudos& f) {
  for (const ChangeDateItem& item : ChangeDateItems()) {
    const QString column = item.Column;
    const Event correct = [&f, &item](TComponent*) { CorrectChangeDate(f, item); };
    dynamic_cast<TControl&>(*f.FindComponent("T" + column)).OnDblClick = correct;
    if (auto* button = dynamic_cast<TSpeedButton*>(f.FindComponent("T" + column.mid(1)))) {
      button->OnClick = correct;
      button->SetTabStop(true);
    }
  }
}

static void EnterCardHandOver(TFStudos& f) {
  if (!Variant().Persons.HandsOverCards) {
    ShowMsg("V Uchazeči nelze použít");
    return;
  }
  const QDate today = GetServerDateTime().date();
  const std::optional<QDateTime> date = AskDate({ .Label = "kdy student převzal průkaz", .Date = today.startOfDay() });
  // Cancelling or confirming the stored date ends here, without a write or a refresh of the list.
  if (!date || *date == f.QOsoba["ODPRUKAZ"].AsDate()) return;
  if (ChangeShownPerson({ .Change = [&](Dataset& person) { person["ODPRUKAZ"].Set(*date); },
                          .Failure = "Nepodařilo se opravit datum převzetí průkazu: ",
                          .Replicate = false })) {
    RefreshHostList("ODPRUKAZ");
  }
}

// ---- the web

static void GiveWebPassword(TFStudos& f) {
  // The password is generated first but shown only after it was stored successfully, and this
  // message is the one time the user sees it.
  const QString password = RandomString(10);
  if (SetPersonLoginPassword({ .PersonId = f.Now("OIDENT"),
                               .Password = password,
                               .CreateIfMissing = true,
                               .NotChanged = true,
                               .Interactive = true })) {
    ShowMsg("Nové dočasné heslo: " + password + "\r\nPředejte je osobě, znovu je zobrazit nelze.");
  }
}

static void OpenRegistryPage(TFStudos& f) {
  ParamList params{ { "P_OIDOS", f.Now("OIDOS") }, { "RESULT", {}, ParamDirection::Result } };
  try {
    // A failure of the database function is passed on as a new Error, with a sentence saying which
    // step failed placed before the original text.
    MainSession().Call("STDOWNER.VESK_GET_NOMVAR_URL", params);
  } catch (const Error& error) {
    throw Error("Nepodařilo se zavolat funkci pro zjištění URL adresy\r\n" + error.Text);
  }
  const QString address = params["RESULT"].Value.toString();
  // The address comes from the database and goes to the system shell, which can open more than web
  // pages. Anything without an http or https prefix, including an empty answer, is therefore
  // reported as a missing page.
  if (!address.startsWith("https://") && !address.startsWith("http://"))
    throw Error("Osoba nemá stránku v externím IS.");
  OpenWithShell(address);
}

// ---- other windows

static void EditTitles(TFStudos& f) {
  if (PersonState.Facts.Protected()) return WarnEmployeeOrStudent(true);
  // The identifier is copied because the person's query is reopened twice below, and the guard
  // needs it at the end.
  const QString person = f.Now("OIDENT");
  if (!f.OpenQOsoba(person, true)) return;
  // Reopens the person without the extra argument on every way out after the first opening, also
  // when the titles window is cancelled or throws.
  const auto back = qScopeGuard([&] { f.OpenQOsoba(person); });
  if (!ShowTitles(f.Now("OID_OSOBA"), "OSOBA")) return;
  RefreshHostList();
  if (const QString kept = TitlesKeptOnDiplomas(person.toInt()); !kept.isEmpty()) ShowMsg(kept);
}

static void EditParenthood(TFStudos& f) {
  // Without a record, be it because this variant keeps none or none is listed, the file label
  // stays empty too. Record 123 gives a label starting with "123-", followed by the name without
  // diacritics.
  const QString record = Variant().Persons.KeepsRecords ? ListedRecordOf(f.Now("OIDENT")) : QString();
  const QString name = RemoveDiacritics(f.Now("OPRIJMENI") + " " + f.Now("OJMENO"));
  ShowParenthoodPeriods({ .RecordId = record,
                          .PersonId = f.Now("OIDENT"),
                          .Woman = f.Now("OPOHL") == "2",
                          .MayEdit = f.BOprava.Enabled(),
                          .FileLabel = record.isEmpty() ? QString() : record + "-" + name });
  // The periods may have changed in the window, so the count shown here is read again.
  f.ShowParenthoodCount();
}

static void EditSpecificNeeds(TFStudos& f) {
  // The right has levels: 0 keeps the window closed, 2 is needed for editing, and other values
  // allow viewing only.
  if (CurrentRights.akZdravOmez == 0) {
    ShowMsg("Nemáte nastavené právo \"Specifické potřeby\"");
    return;
  }
  const QString person = f.Now("OIDENT"), record = ListedRecordOf(person);
  // Only a study can count as ended here; for applications the state is not examined.
  const bool ended = !WorksOnApplications() && IsEnded(ListedValue("STAV"));
  // Editing needs all conditions at once: a variant that keeps records, a listed record, a study
  // that has not ended, right 2 and the feature switched on. If one is missing, the window still
  // opens for reading.
  ShowSpecificNeeds({ .Record = HostMainWindow ? HostMainWindow->Detail() : nullptr,
                      .RecordId = record,
                      .PersonId = person,
                      .Earliest = f.QOsoba["ODATNAR"].AsDay(),
                      .MayEdit = Variant().Persons.KeepsRecords && !record.isEmpty() && !ended &&
                                 CurrentRights.akZdravOmez == 2 && IsFeatureOn(Feature::SpecificNeeds) });
  // The person is reopened after the window closes, and then the host is told, if it registered a
  // callback.
  f.OpenQOsoba(person);
  if (PersonHost.SpecificNeedsChanged) PersonHost.SpecificNeedsChanged();
}

static void EditVisas(TFStudos& f) {
  // One of the three rights on STUD is enough to edit visas; the finer distinction is not passed
  // on.
  const bool mayEdit =
      CurrentRights.MayWrite(tbSTUD) || CurrentRights.MayInsert(tbSTUD) || CurrentRights.MayDelete(tbSTUD);
  ShowVisas(f.Now("OIDENT"), f.Now("OPRIJMENI") + " " + f.Now("OJMENO"), mayEdit);
  ShowVisaValidity(f.Now("OIDENT"), f.LVizum);
}

static void CountStudies(TFStudos& f) {
  const QString person = f.Now("OIDENT");
  // The counts are stored first, so that the reopened person and the ODUPL column of the list both
  // show the new values.
  if (!StorePersonStudyCounts(person)) return;
  f.OpenQOsoba(person);
  RefreshHostList("ODUPL");
}

// The main window shows the row's person here by itself.
static void Step(TFStudos& f, bool forward) {
  // Does nothing when there is no main window, or when the record open there may not be left, for
  // instance because MayLeaveRecord refuses while it is being edited.
  if (!HostMainWindow || !MayLeaveRecord(HostMainWindow->Editing())) return;
  forward ? HostMainWindow->NextRecord() : HostMainWindow->PriorRecord();
  f.BringToFront();
}

// Connects each button through one wrapper that checks for a selected person, so the functions
// above can read the person without testing for one. The handlers keep a reference to the window,
// which must outlive its buttons' events.
void ConnectPersonTools(TFStudos& f) {
  const auto tool = [&f](TControl& button, const QString& hint, std::function<void(TFStudos&)> work) {
    if (!hint.isEmpty()) button.SetHint(hint);
    // The work is captured by value because the parameter is gone once the button has been set up.
    button.OnClick = [&f, work](TComponent*) {
      if (!f.HasPerson()) throw Error("Není vybrána žádná osoba");
      work(f);
    };
  };
  // Makes a handler for one mode. S, U and A only display records, so the returned identifier is
  // not used.
  const auto records = [](QChar mode) {
    return [mode](TFStudos& w) { ShowDuplicateStudies({ w.Now("OIDENT"), mode }); };
  };
  tool(f.bTituly, {}, EditTitles);
  tool(f.TRodic, "Evidence uznané doby rodičovství", EditParenthood);
  tool(f.TZdravOmez, "Evidence specifických potřeb", EditSpecificNeeds);
  tool(f.TVizum, {}, EditVisas);
  tool(f.TUvazky, {}, [](TFStudos& w) { ShowEmployment(w.Now("OIDOS"), CurrentFaculty); });
  // Passes the birth number as the key, then the identifier the student pays under and the
  // faculty; the mode stays at its default O.
  tool(f.TPlatby, "Zobrazení přijatých plateb osoby", [](TFStudos& w) {
    ShowPersonPayments({ w.Now("ORODC"), StudentPaysAs(w.Now("OIDOS"), w.Now("OIDENT")), CurrentFaculty });
  });
  tool(f.TStud, "Záznamy v databázi Student", records('S'));
  tool(f.TNUcha, "Záznamy v databázi Uchazeč", records('U'));
  tool(f.TAUcha, "Záznamy v archivu uchazečů", records('A'));
  tool(f.TDuplicStud, {}, CountStudies);
  tool(f.TDuplicNUcha, {}, [](TFStudos& w) { ListPersonApplications(w.Now("OIDENT")); });
  tool(f.TExterniOsData, "Odkaz na osobní údaje v externím IS", OpenRegistryPage);
  tool(f.TDPrukaz, {}, EnterCardHandOver);
  tool(f.bKdoKdyLog, {}, [](TFStudos&) { KdoKdyLog(true); });
  tool(f.TWebHeslo, {}, GiveWebPassword);
  // Sets an end of validity and passes no password, unlike the button that issues a new one.
  tool(f.TWebZrus, {}, [](TFStudos& w) {
    SetPersonLoginPassword({ .PersonId = w.Now("OIDENT"), .ValidTo = DateOrToday(true, {}), .Interactive = true });
  });
  tool(f.THesloCAS, {}, [](TFStudos& w) {
    const QString state = GetPasswordStatusText(w.Now("OIDOS"));
    if (state != "???") ShowMsg(state);
  });
  for (TSpeedButton* command : { &f.TDuplicStud, &f.TDuplicNUcha, &f.TDPrukaz }) command->SetTabStop(true);
  ConnectChangeDates(f);

  f.Bprior.SetHint("Předchozí záznam seznamu (Ctrl+Nahoru)");
  f.Bnext.SetHint("Další záznam seznamu (Ctrl+Dolů)");
  // These two bypass the wrapper, so stepping through the list also works while no person is
  // selected.
  f.Bprior.OnClick = [&f](TComponent*) { Step(f, false); };
  f.Bnext.OnClick = [&f](TComponent*) { Step(f, true); };
  f.TPodpora.SetSymbol(Symbol::Help);
  f.TPodpora.SetHint("Zákaznická podpora");
  f.TPodpora.OnClick = [](TComponent*) { OpenNewsPage('S'); };
  // Each handler captures its own pointer by value, since the loop variable no longer exists when
  // the double-click comes.
  for (TEdit* address : { &f.eEmail, &f.eEmailZZZL }) {
    address->SetFieldLabel("E-mail");
    address->OnDblClick = [address](TComponent*) { OpenMailTo(*address); };
  }
}
