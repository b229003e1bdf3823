/*
 * Starts a new study from the menu or from the import of trainees. MStNovyClick clears what an
 * earlier attempt left, lets the user choose a person and hands over to EnterNewStudy. That begins
 * an empty row with defaults and fills it from the last saved study and the field of study, or
 * from the trainee's application. Values of the study go straight into the open row, while those
 * of the person are gathered in TraineePersonChanges. Later steps overwrite earlier ones, so their
 * order decides which value wins.
 */
#include "programs/student/record/new_study.h"

#include "common/sql/journal_rows.h"
#include "common/sql/row_helpers.h"
#include "common/text/dates_and_holidays.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/persons/intern_import.h"
#include "domain/persons/notes_window.h"
#include "domain/persons/photo_window.h"
#include "domain/persons/specific_needs_summary.h"
#include "domain/rules/person_studies.h"
#include "platform/house.h"
#include "programs/student/record/study_edit.h"
#include "programs/student/record/study_post.h"
#include "programs/student/record/study_row_events.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_header.h"
#include "programs/student/window/study_tabs.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

// Writes into the current row of QStud1, so the row must have been inserted before. During a bulk
// change of state the saved values of the previous row are left alone.
void SetNewStudyDefaults(const QString& personId) {
  if (!BulkStateChangeInProgress) FreeFieldValues(SavedRowValues);
  Dataset& study = FStudent->QStud1;
  const std::pair<const char*, QString> values[] = {
    { "SOIDENT", personId },
    { "SNAVAZ", "N" },
    { "SPOPRVE", "N" },
    { "SREF", RoleReferent },
    { "SSKR", QString::number(StudyFacultyParams.pmAktSkr) },
    { "SFINANCE", "1" },
    { "SPLUSCSSZ", "N" },
    { "SNEPOPLATKY", "N" },
    { "SVYOBEC", CommonProgrammeTown.isEmpty() ? CommonFacultyTown : CommonProgrammeTown },
  };
  for (const auto& [column, value] : values) study[column].Set(value);
  SetPreferEnglish(false);
  for (const char* column : { "SSPLKONTROLA", "SSZKONTROLA", "SPRUKZDARMA", "SZAPLATIL", "SZVLASTNI", "SDIPLNE",
                              "SPOCHVALASP", "SPOCHVALASZZ", "SNEVEDOUCIRIGO" })
    study[column].Set("N");
  study["SNOTES"].Clear();
  study["SBEH"].Set("1");
}

// ---- the window

// Nothing of the study that was shown before may stay on the screen.
static void ShowEmptyStudy(TFStudent& f) {
  // The hints are emptied along with the texts, or the old study could still be read by pointing
  // at a label.
  for (TLabel* label : { &f.LStupr, &f.LStupr2, &f.LNObor1, &f.LNObor2 }) {
    label->SetText({});
    label->Hint.clear();
  }
  f.eSZdraviNavrh.SetText({});
  f.LZdravOmez.SetText(GetSpecificNeedsSummary({ .Kind = "S" }));
  f.LExInstitut.SetText("Spolupracující instituce (0 zázn.)");
  SetVisible({ f.EditSDDruhFST, f.EditSDObor, f.EditSDFinance, f.editSDFinanceDok, f.EditSDVyObec, f.EditSDVyJazyk },
             false);
  f.PanelCVysl1.SetEnabled(false);
  f.PanelDiplObor.SetVisible(false);
  SetVisible({ f.PanelSocka, f.chbPrukZdarma, f.LSPrukZdarma }, true);
}

static void BeginRow(TFStudent& f, const QString& person) {
  SetStudyEditMode(true, true);
  SetVisible({ f.EBarva, f.PanelID, f.PanelTools, f.pPrilohyDole }, false);
  ShowStatePanels(true, false, true);
  ShowEmptyStudy(f);
  f.QStud1.Open();  // the list may be empty
  // Must come before the defaults, which are written into this new row.
  f.QStud1.Insert();
  FollowWithPhotoWindow({});  // these windows may still show whom the list stands on
  LoadNotesTexts(0);
  SetNewStudyDefaults(person);
  // Done after the defaults, so that these controls show the values of the new row.
  for (const char* column : { "SMUS", "SCVYSL", "SDIPLOBOR", "SDIPLRODNEPRIJ" }) ShowUnboundControl(column);
}

// ---- trainees

namespace {

// Decides which contact values of an application may replace what is known of the person.
// ActiveStudy, MailMarker and Person must be filled before the first value is taken.
struct Trainee {
  Query Person;
  bool ActiveStudy = false;  // another one
  QString MailMarker = {};

  bool HasToldSince(const QString& column);  // of his e-mails
  // A person without a row lacks everything; testing that first also avoids reading a column of an
  // empty result.
  bool Lacks(const QString& column) { return Person.Empty() || Person[column].IsNull(); }
  bool TakePhone(const QString& key, const QString& value);
  void TakeMail(const QString& value);
};

// False unless the key is a number or a prefix. A number that is known keeps its own prefix, or none.
bool Trainee::TakePhone(const QString& key, const QString& value) {
  static const QMap<QString, QString> phones{ { "TELEFON", "TELEF1" }, { "TELEFON2", "TELEF2" }, { "MOBIL", "MOBIL" } };
  // "PREDTELEFON2" loses its first four letters, is found as TELEF2 and ends in OPREDTELEF2. The
  // number itself would go to OTELEF2.
  const bool isPrefix = key.startsWith("PRED");
  const QString phone = phones.value(isPrefix ? key.mid(4) : key);
  if (phone.isEmpty()) return false;
  // The key is used up even if nothing is stored. For a prefix, too, it is the number that is
  // looked at, so a known number does not get a foreign prefix.
  if (value.isEmpty() || !Lacks("O" + phone)) return true;
  TraineePersonChanges[(isPrefix ? "OPRED" : "O") + phone] = value;
  if (!isPrefix) TraineePersonChanges["OD" + phone] = Clock().date();
  return true;
}

// Since he sent his request, which may wait for months. What an earlier request has brought meanwhile was not told.
bool Trainee::HasToldSince(const QString& column) {
  // A missing request or application is bound as 0.
  const QVariantMap request{ { "REQUEST", CurrentIntern ? CurrentIntern->Request : 0 },
                             { "APPLICATION", TraineeApplicationId.toInt() } };
  const QVariant sent = Value(R"(
    select max(SENT) from (select STDT SENT from WSTUD where STID = :REQUEST
                           union all select UDUZAVRENO from WSTAZU where UIDENT = :APPLICATION))",
                              request);
  // Without a date of sending nothing can be shown to be newer, and the value of the application
  // may be taken.
  if (sent.isNull()) return false;
  const QString now = Person[column].Text();
  // Compares today's address with the one recorded when the request was sent. If it was the same
  // then, he has told nothing since.
  QueryRows then = RowAsOf(sent, { "OSOBA", "OIDENT" }, Person["OIDENT"].Value());
  if (then.Empty() || then[column].Text() == now) return false;
  QVariantMap earlier = request;
  earlier["MAIL"] = now;
  // An address found in an earlier request or application came from there. Only one that none of
  // them has counts as told by him.
  return Value(R"(
    select max(MAIL) from (select STEMAIL MAIL from WSTUD where STID < :REQUEST
                           union all select UMAIL from WSTAZU where UIDENT < :APPLICATION)
     where MAIL = :MAIL)",
               earlier)
      .isNull();
}

void Trainee::TakeMail(const QString& value) {
  // These two installations keep the address in another column, and for that one neither the
  // marker nor the date of change is written.
  const bool ofSchool = AtInstallation(Settings().InstallationC) || AtInstallation(Settings().InstallationD);
  const char* column = ofSchool ? "OUMAIL" : "OMAIL";
  if (value.isEmpty()) return;
  // A known address stays if he has another active study, if it is the same, or if he changed it
  // after sending the request.
  if (!Lacks(column) && (ActiveStudy || Person[column].Text() == value || HasToldSince(column))) return;
  TraineePersonChanges[column] = value;
  if (ofSchool) return;
  TraineePersonChanges["OCHMAIL"] = MailMarker;
  TraineePersonChanges["ODMAIL"] = Clock().date();
}

}  // namespace

static const QStringList kContactAddress{ "BYTP",  "ULICEP", "CPORIP", "MESTOP", "PSCP",
                                          "OBECP", "COBECP", "KROKP",  "STATP" };

// One value of the trainee's application; those that no study has are passed over.
static void TakeTransferred(Dataset& study, Trainee& trainee, const QString& key, const QString& value) {
  const bool university = AtUniversity();
  // Phone keys end here even when their value was not wanted; they must not reach the branches
  // below.
  if (trainee.TakePhone(key, value)) return;
  if (key == "SMLOUVA") {
    study["SSTAZSML"].Set(value);
    // The type and country of the stay are derived from the contract.
    study["SSTAZ"].Set(GetCodeListColumn("SMLOUVY", value, "TYPSTAZE"));
    study["SSTAZSTAT"].Set(GetCodeListColumn("SMLOUVY", value, "STAZSTAT"));
  } else if (key == "PHOTO") {
    TraineePhotoId = value;
  } else if (key == "SKR") {
    study["SSKR"].Set(value);
    study["SROKP"].Set(value);
  } else if (key == "IDENT") {
    TraineeApplicationId = value;
  } else if (QStringList{ "DSTUPR", "DSTAV", "DOSTAV" }.contains(key)) {  // the stay that the request is for
    // The key lacks the leading S of its column: DSTUPR goes to SDSTUPR. An empty value leaves the
    // date that FillTrainee has set.
    if (!value.isEmpty()) study["S" + key].Set(TextToDate(value));
  } else if (key == "PST_OD" && university && !value.isEmpty()) {
    study["SDSTAV"].Set(TextToDate(value));
    study["SDSTUPR"].Set(TextToDate(value));
  } else if (key == "PST_DO" && university && !value.isEmpty()) {
    study["SDOSTAV"].Set(TextToDate(value));
  } else if (key == "MAIL") {
    trainee.TakeMail(value);
  } else if (kContactAddress.contains(key) || key == "STATSS" || key == "BONIFIKACE") {
    // Empty values are stored as well, so a part of the address that the application leaves blank
    // clears the old one.
    TraineePersonChanges["O" + key] = value;
  }
}

// Today's date and the fixed codes come first, then the defaults of the field of study, and the
// lines of the application last, so that they win over both.
static void FillTrainee(TFStudent& f, const ChosenPerson& person) {
  Dataset& study = f.QStud1;
  const QDate today = Clock().date();
  study["SSTAV"].Set("S");
  study["SFINANCE"].Set("11");
  study["SROC"].Set("1");
  study["SDSTAV"].Set(today);
  study["SDSTUPR"].Set(today);
  Trainee trainee;
  const PersonStudies others = CountPersonStudies(person.Id.toInt(), 'Z', -1);  // besides the new one
  // A negative count reports a failed query. Going on would treat him as having no other study and
  // might replace his e-mail.
  if (others.Count < 0) throw Error("Nepodařilo se zjistit, zda osoba už studuje.");
  trainee.ActiveStudy = others.Any;
  if (CurrentIntern) trainee.MailMarker = CurrentIntern->MailMarker;
  trainee.Person.SetSql("select * from OSOBA where OIDENT = :ID");
  trainee.Person.Params["ID"].Value = person.Id;
  trainee.Person.Open();
  ApplyFieldOfStudyDefaults(person.FieldId, true);
  // The first character of a line is skipped, the next 29 hold the key padded with spaces, and the
  // value starts at position 30, counted from zero.
  for (const QString& line : person.Transfer)
    TakeTransferred(study, trainee, line.mid(1, 29).trimmed(), line.mid(30).trimmed());
  if (!TraineePersonChanges.value("OMESTOP").toString().isEmpty()) {  // nothing of the address before it stays
    // Parts that did not come are added as empty values. If only the town and the postcode came,
    // the street is still written as empty and the old one disappears.
    for (const QString& item : kContactAddress)
      TraineePersonChanges.insert("O" + item, TraineePersonChanges.value("O" + item));
  }
  // K is used when the person has no education recorded. For a study with SDRUH N both this K and
  // a recorded one become R, while other recorded values are kept.
  QString education = trainee.Lacks("OVZDPR") ? "K" : trainee.Person["OVZDPR"].Text();
  if (education == "K" && study["SDRUH"].Text() == "N") education = "R";
  study["SVZDPREDCH"].Set(education);
}

// ---- the command

// Values of a study saved before that further ones begin with. What was entered about that person is not among them:
// his former education, fees and insurance, and the notes. The country of that education is seen where it is typed.
static const QString keptColumns =
    "*SFID*SSTAZ*SSTAZSTAT*SSTAZSML*SCZV*SMUS*STYPDIPL*SDSTUPR*SPOPRVE*SPRUKZDARMA*SFINANCE*SROKP*SSTATVZDPR"
    "*SVYOBEC*SVYJAZYK*STEVORJAZYKENG*SSKR*SSTAV*SDSTAV*SDOSTAV*SROC*SKRUH*SSPEC*SPSTAV*SZSTAV*SNSTAV*SDNSTAV"
    "*SDONSTAV*SNROC*SNKRUH*SNPSTAV*SNZSTAV*SREF*";

void EnterNewStudy(const ChosenPerson& person) {
  TFStudent& f = *FStudent;
  // Values of the last saved study are not used for a trainee, whose data come from the
  // application.
  const bool saved = !TraineeNewStudy && SavedNewStudyDefaults;
  BeginRow(f, person.Id);
  SetVisible({ f.bStudDefault, f.chbStudDefault }, saved);
  f.chbStudDefault.SetChecked(false);
  // Overwrites the defaults from BeginRow, but only in the kept columns. The defaults of the field
  // of study follow, because the field may differ from the saved one.
  if (saved) RestoreFieldValues(f.QStud1, SavedNewStudyDefaults, keptColumns);
  try {
    if (TraineeNewStudy) {
      FillTrainee(f, person);
    } else {
      ApplyFieldOfStudyDefaults(person.FieldId, true);
    }
    // Any language other than CZE switches the preference on, an empty one included. If an error
    // comes first, it stays off as SetNewStudyDefaults left it.
    SetPreferEnglish(f.QStud1["SVYJAZYK"].Text() != "CZE");
  } catch (const Error& error) {
    // The new row stays open with whatever was filled in before the error, and the user can go on
    // typing.
    ShowMsg(TraineeNewStudy ? "Chyba při přenosu stážisty:\r\n" + error.Text : error.Text);
  }
  f.NastavActivePage(f.TSSkola);
  f.EditSSkr.SetReadOnly(false);
  f.EditSSkr.SetBold(false);
  BeginTyping();
}

// One handler serves several commands and tells them apart by the sender. The leftovers of an
// earlier trainee are cleared before the choice of a person, so they are gone even if that choice
// is given up.
void MStNovyClick(TComponent* sender) {
  TFStudent& f = *FStudent;
  const bool imported = sender == &f.MStazisti;
  if (!imported) CurrentIntern.reset();  // of an import whose study was given up
  TraineeNewStudy = imported || sender == &f.MStNovyStaz;
  TraineePersonChanges.clear();
  TraineePhotoId.clear();
  TraineeApplicationId.clear();
  PersonOpening opening;
  if (TraineeNewStudy) {
    opening.Mode = PersonMode::Trainee;
    if (imported && CurrentIntern) opening.Id = CurrentIntern->Key;
  } else if (SavedNewStudyDefaults) {
    // Offers the field of study of the last saved study as the first choice.
    opening.FieldId = GetSavedFieldValue("SFID", SavedNewStudyDefaults);
  }
  ChosenPerson person = UkazOsoba(opening);
  f.BringToFront();
  // No person was chosen; the study on the screen has not been touched yet.
  if (person.Id.isEmpty()) return;
  // Added after the choice, because UkazOsoba returns a new ChosenPerson.
  if (imported && CurrentIntern) person.Transfer = CurrentIntern->Lines;
  EnterNewStudy(person);
}

static const StudentCommands commands([](TFStudent& f) {
  f.MStNovy.OnClick = f.TStNovy.OnClick = f.MStNovyStaz.OnClick = MStNovyClick;
  // The menu item itself only opens the import. The import starts a study through
  // BeginInternStudy, which passes this same item as the sender so that MStNovyClick recognises an
  // imported trainee.
  f.MStazisti.OnClick = [](TComponent*) { ShowInternImport(); };
  BeginInternStudy = [] { MStNovyClick(&FStudent->MStazisti); };
});
