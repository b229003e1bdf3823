// How an edited appeal is checked and saved, and what follows from it.
#include "common/forms/form_entries.h"
#include "common/sql/row_helpers.h"
#include "domain/appeals/appeal_pages.h"
#include "domain/appeals/appeal_return.h"
#include "domain/appeals/appeal_rules.h"
#include "domain/applicants/appeal_request_result.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/value_checks.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/program_variant.h"
#include "shell/record_editor.h"
#include "shell/session_state.h"

// ---- before

void AppealPages::SyncExclusion() {
  // Carries the UPIRNENI tick over to UPVYRAZEN, from which the result is worked out.
  if (!QUPrezkum.Editing() || QUPrezkum["UPIRNENI"].ReadOnly) return;  // only who decides changes a decision
  const QString excluded = QUPrezkum["UPIRNENI"].AsFlag() ? "A" : "N";
  // Being in step already ends it here. CheckAppeal calls this again on every save, and without
  // this line it would clear a publication that the user has ticked again after the message.
  if (QUPrezkum["UPVYRAZEN"].Text() == excluded) return;
  QUPrezkum["UPVYRAZEN"].Set(excluded);
  // Only an exclusion that is new against the stored "N" takes back the publication; lifting one,
  // or an appeal stored as excluded, leaves it alone.
  if (excluded == "N" || !QUPrezkum["UPZVEREJNIT"].AsFlag() || QUPrezkum["UPVYRAZEN"].OldText() != "N") return;
  QUPrezkum["UPZVEREJNIT"].Set("N");
  LeadTo(chbZverejnit);
  ShowMsg(
      "Z důvodu vyřazení odvolání bylo zrušeno zveřejnění na webu. Pokud jej přesto chcete zveřejnit, opět zaškrtněte \"Zveřejnit výsledek\".");
}

// Dates are entered in their calendars.
TControl* AppealPages::EntryOf(const QString& column) {
  for (AppealDate* date : Dates()) {
    if (date->Column == column) return &date->Picker;
  }
  // Other columns are found by the control bound to them in this data source. With none the result
  // is null, and Refuse then only shows its text.
  for (TComponent* component : TSzakladni.Owner->Components) {
    const auto* bound = dynamic_cast<BoundControl*>(component);
    if (bound && bound->Source() == &DSUPrezkum && bound->DataField == column) return static_cast<TControl*>(component);
  }
  return nullptr;
}

// Returns false in every case, so that a check can end with it. An empty text means the user has
// just answered a question, and only the focus moves.
bool AppealPages::Refuse(const QString& column, const QString& text) {
  if (TControl* entry = EntryOf(column)) LeadTo(*entry);
  if (!text.isEmpty()) ShowMsg(text);
  return false;
}

// Collects everything that is missing into one message and leads to the first of it. The referent
// is needed once there is a day of decision, the days of receipt only where the whole record is
// edited.
bool AppealPages::CheckRequired() {
  QStringList names;
  QString first;
  const auto need = [&](const QString& column, const QString& name) {
    if (!QUPrezkum[column].IsNull()) return;
    if (names.isEmpty()) first = column;
    names << QString(name).remove(':');
  };
  if (Variant().Appeals.WholeRecord) {
    for (const AppealDate* date : { &AtFaculty, &AtRectorate }) need(date->Column, date->Label.Caption());
  }
  if (!QUPrezkum["UPDVYSLEDEK"].IsNull()) need("UPREFERENT", "Referent");
  return names.isEmpty() || Refuse(first, "Vyplňte:\r\n" + names.join("\r\n"));
}

bool AppealPages::CheckReceiptDates() {
  const QDate atFaculty = QUPrezkum["UPDPRIJETI"].AsDay(), atRectorate = QUPrezkum["UPDPRIJETIVESK"].AsDay();
  // The rectorate may receive the appeal on the same day as the faculty, but not sooner. Blank
  // days are normally named by CheckRequired before this runs.
  if (atFaculty.isValid() && atRectorate.isValid() && atFaculty <= atRectorate) return true;
  return Refuse(AtRectorate.Column, AtRectorate.Label.Caption() + " nesprávně vyplněné datum.");
}

// Fills `publication` for the store step. The signature and time are set only after the last
// question, so a refusal leaves them as they were.
bool AppealPages::CheckAppeal(AppealPublication& publication) {
  const bool whole = Variant().Appeals.WholeRecord;
  if (!CheckDateEdit({ dbeUPDVYSLEDEK, "Datum rozhodnutí" })) return false;
  // Has to come before CheckAppealDecision, which reads UPVYRAZEN and UPZVEREJNIT.
  SyncExclusion();
  const QString country = QUPrezkum["UPSTAT"].Text();
  if (!country.isEmpty() && !CodeExists({ .Table = "ZEM", .Code = country }))
    return Refuse("UPSTAT", "Stát - nesprávná hodnota.");
  if (QUPrezkum["UPVRACENONAFAK"].OldText() == "A") return Refuse("UPVRACENONAFAK", kReturnedByColleague);
  if (const auto fault = CheckAppealDecision(QUPrezkum, whole)) return Refuse(fault->Column, fault->Text);
  if (!CheckRequired() || (whole && !CheckReceiptDates())) return false;
  if (QUPrezkum["UPODPOVEDDO"].Changed() && !CheckIntRange({ dbeUPODPOVEDDO, "Počet dní na odpověď" }, 5, 15))
    return false;
  if (const auto fault = CheckAppealReferent(QUPrezkum)) return Refuse(fault->Column, fault->Text);
  try {
    publication = PublicationOf(QUPrezkum);
  } catch (const Error& error) {
    return Refuse("UPDVYSLEDEK", error.Text);
  }
  const bool returns = QUPrezkum["UPVRACENONAFAK"].AsFlag() && QUPrezkum["UPVRACENONAFAK"].OldText() != "A";
  if (returns && !ConfirmReturn(QUPrezkum)) return false;
  if (QUPrezkum["UPPID"].IsNull() && !QUPrezkum["UPDVYPRAVENI"].IsNull() &&
      QUPrezkum["UPDVYPRAVENI"].OldText().isEmpty())
    QUPrezkum["UPPID"].Set(0);
  TrimDataSetFields(QUPrezkum);
  QUPrezkum["UPKDO"].Set(CurrentLogin);
  // The server's time, because WhyPerhapsNotLate compares UPDT with the times of changes recorded
  // in the database.
  QUPrezkum["UPDT"].Set(GetServerDateTime());
  return true;
}

// ---- inside the transaction

void AppealPages::StoreAppeal(const AppealPublication& publication, bool cancels) {
  // The order matters: CancelAppeal removes a published result from the application, and
  // StorePublication run after it could put the result back.
  QUPrezkum.Post();
  MarkReasonsUsed();
  StorePublication(QUPrezkum, publication);
  if (cancels) CancelAppeal(application_);
}

bool AppealPages::SaveAppealEdit() {
  if (!editing_) return true;
  if (!LeaveFieldFor(host_->Ok)) return false;
  AppealPublication publication;
  const auto becomes = [this](const char* column) {
    return QUPrezkum[column].AsFlag() && QUPrezkum[column].OldText() != "A";
  };
  bool returned = false, cancelled = false;
  const SaveSteps steps{ .Check =
                             [&] {
                               if (!CheckAppeal(publication)) return false;
                               // Noted before the store step posts the row, while old and new
                               // values can still be told apart. A cancellation counts as a
                               // return, too, since the documents go back to the faculty either
                               // way.
                               cancelled = becomes("UPVRACENONAFAKST");
                               returned = cancelled || becomes("UPVRACENONAFAK");
                               return true;
                             },
                         .Store = [&](QStringList&) { StoreAppeal(publication, cancelled); },
                         .Failure = "Nepodařilo se uložit detail odvolání." };
  if (!SaveRecord(QUPrezkum, steps)) return false;
  // Read before EndEdit, for use after it.
  const QString referent = QUPrezkum["UPREFERENT"].Text();
  ReasonsWereUsed();
  EndEdit();
  // Runs once the save has succeeded, so trouble in the records service cannot undo it. A returned
  // appeal goes to the faculty and is not handed to the referent as well.
  Attempt([&] { returned ? ReturnDocumentsToFaculty(application_) : HandAppealToReferent(application_, referent); });
  const bool told = !publication.Published && (publication.Withdrawn || publication.Changed);
  if (told) ShowMsg("Údaje o výsledku odvolání byly v přihlášce uchazeče aktualizovány");
  if (host_->Saved) {
    // The caller hears one outcome, the weightiest: a cancellation that also withdrew the result
    // is reported as Cancelled.
    host_->Saved(cancelled  ? SavedAppeal::Cancelled
                 : returned ? SavedAppeal::Returned
                 : told     ? SavedAppeal::ResultChanged
                            : SavedAppeal::Changed);
  }
  return true;
}
