// "Import dat": the group, the course of lifelong learning, or the time and room of an examination from a file into the
// applications.
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/applicants/applicant_records.h"
#include "domain/applicants/exam_terms.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/fees/fee_balance.h"
#include "domain/rules/application_result.h"
#include "domain/rules/offered_courses.h"
#include "domain/rules/state_register_codes.h"
#include "domain/validation/date_year_checks.h"
#include "platform/ui/dialogs.h"
#include "programs/applicant/admission/common_exam_parts.h"
#include "programs/applicant/record/application_before_post.h"
#include "programs/applicant/record/application_save.h"
#include "programs/applicant/record/course_and_attachment_checks.h"
#include "programs/applicant/tests/exam_sittings.h"
#include "programs/applicant/tests/point_import_rules.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/applicant/window/list_commands.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/role_reach.h"
#include "shell/session_state.h"

namespace {

// Reads a text file line by line and writes its values into applications, with the index of rgCo
// choosing the path. ImportItemValues takes groups and terms: it parses the line and finds the
// application, which ImportItem then compares and updates. ImportCourseFieldGroup looks the
// application up by its web number and changes course, field and group together. Lines without a
// usable application are reported and passed over, while an unreadable group or term throws. The
// answers and counters of a run are members that bPracujClick resets before reading.
constexpr int kGroup = 0, kCourse = 1, kFirstTerm = 2;

struct ItemValues {  // of one line; what is not imported stays unset
  std::optional<int> Group = {};
  QDateTime Time = {};
  // Tells an empty room in the file, which clears the stored one, from a file read without rooms,
  // which leaves it alone.
  bool HasRoom = false;
  QString Room = {}, Building = {};
};

struct TFUBImpo2 : FileImportDialog {
  UI(TRadioGroup, rgCo)
  UI(TCheckBox, chbVyplneno, chbMistnost)
  UI(TLabel, LFormat)

  TFUBImpo2();

 private:
  int Kind() const { return rgCo.ItemIndex(); }
  // Turns the radio index into the number of the term: index 2 is term 1, and index 4 gives 4 - 2
  // + 1 = 3.
  TermColumns Term() const { return GetTermColumns(Kind() - kFirstTerm + 1); }
  QString FormatOf(int kind) const;
  void SetFormatHints();
  void rgCoClick(TComponent*);
  void bPracujClick(TComponent*);
  void Finishing() override;
  ItemValues ReadValues(const DataLine& line) const;
  void ImportItemValues(const DataLine& line);
  bool AcceptsTerm(const QDateTime& time);
  void ImportItem(Dataset& application, const QString& key, const ItemValues& values);
  void ImportCourseFieldGroup(const DataLine& line);
  std::optional<QVariantMap> FieldColumns(Dataset& application, const QString& field, const QString& key);

  std::optional<bool> movesTerms_;  // of common parts in the person's other applications, too; asked once in a run
  QSet<QString> called_;            // applications that have got a term
  int invitedBefore_ = 0;           // of them those that had been invited to another one
  bool acceptsOver_ = false, acceptsNoHour_ = false;  // terms that are long over, or lack their hour; likewise
  // Applies to terms only; a group file is matched by UIDENT whatever this says.
  const bool byNumber_ = SameCode(Settings().FacultyImportByApplicationNumber, CurrentFaculty);
};

// ---- the window

TFUBImpo2::TFUBImpo2() : FileImportDialog("FUBImpo2", "Import dat") {
  Body({ rgCo(" Načtení dat ze souboru "), LFormat, chbMistnost("místnost"), chbPrerus,
         chbVyplneno("Přerušit, je-li položka již vyplněná"), LTextU, LError, LPocet, Spring, ImportButtons() },
       500);
  AsksAtEscape = false;
  LFormat.SetWordWrap(true);
  StopsAtDifference = &chbVyplneno;
  Choices = { &rgCo, &chbMistnost };
  rgCo.SetItems({ "položka SKUPINA", "položky KURZ ČZV, OBOR, SKUPINA", "den a hodina - termín I.",
                  "den a hodina - termín II.", "den a hodina - termín III.", "den a hodina - termín IV.",
                  "den a hodina - termín V." });
  const bool groups = SameCode(Settings().FacultyGroupImport, CurrentFaculty);
  const bool courses = SameCode(Settings().FacultyCourseImport, CurrentFaculty);
  rgCo.SetItemEnabled(kGroup, groups);
  rgCo.SetItemEnabled(kCourse, courses);
  chbMistnost.SetChecked(byNumber_);
  chbMistnost.OnClick = [this](TComponent*) { SetFormatHints(); };
  ON(rgCo, Click);
  ON(bPracuj, Click);
  // Preselects an item that can be used: the terms are not switched off here, so they serve when
  // neither groups nor courses are allowed.
  rgCo.SetItemIndex(groups ? kGroup : courses ? kCourse : kFirstTerm);
  // Called directly so that the check boxes and hints fit the preselected item before the window
  // is shown.
  rgCoClick(nullptr);
  ResetResults();
}

QString TFUBImpo2::FormatOf(int kind) const {
  const QString format = "formát vstupních dat: ";
  if (kind == kGroup) return format + R"("UIDENT";"UKOM")";
  if (kind == kCourse) return format + R"("UWEBID";"UCZV";"UOBOR";"UKOM")";
  const TermColumns columns = GetTermColumns(kind - kFirstTerm + 1);
  const QString time = format + QString(R"("%1";"%2", datum a čas ve tvaru "d.m.rrrr h:n";)")
                                    .arg(byNumber_ ? "USTCISLO" : "UIDENT", columns.Date);
  if (!chbMistnost.Checked()) return time;
  return time + QString("\"%1\";\r\nProgram ještě automaticky doplní \"%2\".").arg(columns.Room, columns.Building);
}

void TFUBImpo2::SetFormatHints() {
  for (int kind = 0; kind < rgCo.Count(); ++kind) rgCo.SetItemHint(kind, FormatOf(kind));
  LFormat.SetText(FormatOf(Kind()));
}

void TFUBImpo2::rgCoClick(TComponent*) {
  // StopsAtDifference still points to this box when it is hidden, so it is cleared first;
  // otherwise an unseen tick would stay in force.
  if (Kind() == kCourse) chbVyplneno.SetChecked(false);
  chbVyplneno.SetVisible(Kind() != kCourse);
  chbMistnost.SetEnabled(Kind() >= kFirstTerm);
  SetFormatHints();
}

void TFUBImpo2::bPracujClick(TComponent*) {
  if (Kind() < 0 || !rgCo.ItemEnabled(Kind())) return void(ShowMsg("Zvolte druh importu."));
  ResetResults();
  TOpenDialog file;
  file.Title = "Otevření souboru pro načtení";
  file.Filter = "CSV soubor|*.CSV|Textový soubor|*.TXT|CSV, TXT soubor|*.CSV;*.TXT|Libovolný soubor|*.*";
  file.DefaultExt = "CSV";
  file.InitialDir = DocumentsDir;
  if (!file.Execute()) return;
  // A second run in the same window must ask its questions again and count from zero. This waits
  // until a file is chosen, so cancelling the file dialog leaves these members as they were.
  movesTerms_.reset();
  acceptsOver_ = acceptsNoHour_ = false;
  called_.clear();
  invitedBefore_ = 0;
  ImportFile(
      { .Path = file.FileName, .Protocol = DocumentsDir + "IMPORT.TXT", .HasHead = true },
      [this](const DataLine& line) { Kind() == kCourse ? ImportCourseFieldGroup(line) : ImportItemValues(line); });
  ShowCalledTwiceAtOnce(called_);
}

void TFUBImpo2::Finishing() {
  Note({});
  if (Kind() < kFirstTerm) return;
  if (invitedBefore_ > 0)
    Note(QString("Jiný termín nebo místnost, než o jakých už odešla pozvánka, má uchazečů: %1. Pošlete jim novou.")
             .arg(invitedBefore_));
  Note(byNumber_ ? R"(Identifikace uchazeče dle "Čísla přihlášky" (USTCISLO).)"
                 : R"(Identifikace uchazeče dle "ID přihlášky" (UIDENT))");
}

// ---- the lines

QString StripDoubleQuotes(QString text) { return text.remove('"').trimmed(); }

QString ShownKey(const QString& key) { return ImportProtocol::Key(key); }

ItemValues TFUBImpo2::ReadValues(const DataLine& line) const {
  // Builds the exception and leaves throwing to the caller, with the whole line in the message so
  // that it can be found in the file.
  const auto refuse = [&](const QString& value) {
    return Error("Chybná data v souboru:\r\n" + line.Text() + " (" + value + ")");
  };
  const QString value = StripDoubleQuotes(line.At(1));
  ItemValues values;
  if (Kind() == kGroup) {
    bool isNumber = false;
    values.Group = value.toInt(&isNumber);
    // The whole text has to be an integer; 12a stops here instead of being stored as group 0.
    if (!isNumber) throw refuse(value);
    return values;
  }
  const std::optional<QDateTime> time = ParseDateTime(value);
  if (!time) throw refuse(value);
  values.Time = *time;
  if (!chbMistnost.Checked()) return values;
  values.HasRoom = true;
  values.Room = StripDoubleQuotes(line.At(2));
  // A line short of this column must not pass for an empty room, since that would clear the stored
  // one. The described format puts a semicolon after the room, hence at least four parts.
  if (line.Count() < 4) throw refuse(values.Room);
  // Returns with HasRoom set and both texts empty, which makes ImportItem clear room and building
  // together.
  if (values.Room.isEmpty()) return values;
  if (!CodeExists({ .Table = "MISTN", .Code = values.Room, .Faculty = CurrentFaculty })) throw refuse(values.Room);
  values.Building = GetCodeListColumn("MISTN", values.Room, "BUDOVA");
  return values;
}

void TFUBImpo2::ImportItemValues(const DataLine& line) {
  if (StripDoubleQuotes(line.At(1)).isEmpty()) return;  // the file may be that of the latecomers
  const QString key = StripDoubleQuotes(line.At(0));
  const bool byId = !byNumber_ || Kind() < kFirstTerm;
  const ItemValues values = ReadValues(line);
  // Sorted with the latest year first, so the current row is the one to be changed if a number
  // recurs in several years.
  QueryRows found =
      Rows("select N.* from NUCHA N where " + (byId ? "UIDENT = :KEY" : HasApplicationNumber("USTCISLO")) +
               FacultyCondition("UFAK") + " order by nvl(USKR, '0') desc, UIDENT",
           { { "KEY", byId ? NumberKey(key) : QVariant(key) } }, "Chyba při dotazu do přihlášek");
  if (found.Empty() || !IsInReachOfRole(found["UIDENT"].Value()))
    return NotFound(ShownKey(key.isEmpty() ? "přihláška chybí!" : key) + ": tato přihláška nenalezena");
  const QString year = found["USKR"].Text();
  // Compares the years only: rows of 2025 and 2024 let the newer one be taken, whereas two of 2025
  // leave it open which is meant, and neither is touched. The year is copied beforehand because
  // RowScope moves found to another row.
  for (int row = 1; row < found.Count(); ++row) {
    const Dataset::RowScope other(found, row);
    if (found["USKR"].Text() == year) return Untouched(ShownKey(key) + ": toto číslo má více přihlášek");
  }
  ImportItem(found, key, values);
}

// A spreadsheet completes a day that is typed without its year by the present one, and may leave out the hours.
bool TFUBImpo2::AcceptsTerm(const QDateTime& time) {
  // In a group import time is unset; isValid keeps that from being taken for a term without its
  // hour.
  const bool over = IsLongOver(time.date()), noHour = time.isValid() && time.time() == QTime(0, 0);
  // A yes is remembered and ends the asking for the run. A no returns false, on which ImportItem
  // stops reading, so the question does not come back with the next line.
  acceptsOver_ = acceptsOver_ || (over && AcceptsDeadline("Termín", time.date()));
  if (over && !acceptsOver_) return false;
  acceptsNoHour_ =
      acceptsNoHour_ || (noHour && AskYesNo("Termín " + DateToText(time.date()) +
                                                " je v souboru bez hodiny, v pozvánkách bude chybět. Je to v pořádku",
                                            true));
  return !noHour || acceptsNoHour_;
}

// Works in three steps: it refuses applications that may not be changed, reports what would be
// overwritten, then writes. If the values equal the stored ones, nothing is written but the line
// still counts in Written.
void TFUBImpo2::ImportItem(Dataset& application, const QString& key, const ItemValues& values) {
  const QString name = application["UPRIJMENI"].Text() + " " + application["UJMENO"].Text();
  LTextU.SetText(name);
  if (const QString why = WhyOver(application, name); !why.isEmpty()) return Untouched(ShownKey(key) + why);
  if (IsApplicantFileElsewhere(application["USPIS"].Text()))
    return Untouched(ShownKey(key) + ": přihláška je uzamčena pro úpravy");

  const TermColumns term = Term();
  const QString target = values.Group ? "UKOM" : term.Date;
  const Field& stored = application[target];
  // The file may be the former one again, with latecomers.
  if (!values.Group && application[term.Substitute].AsFlag() && !stored.IsNull() && values.Time < stored.AsDate())
    return Untouched(ShownKey(key) + ": má náhradní termín, zůstává mu");
  // A group is compared as a number, so a stored 07 equals 7 in the file. An empty stored group
  // also reads as 0, which is why the later test for writing asks IsNull as well.
  const bool same = values.Group ? stored.Text().toInt() == *values.Group : stored.AsDate() == values.Time;
  // A term that is already stored raises no question; only one about to be written does, and a
  // refusal ends the reading.
  if (!same && !AcceptsTerm(values.Time)) return StopReading();
  QStringList differences;
  if (!stored.IsNull() && !same) differences << (values.Group ? "jinou skupinu" : "jiný termín");
  // Without imported rooms both texts are empty, so neither comparison of rooms below finds a
  // difference.
  const QString room = values.HasRoom ? application[term.Room].Text() : QString();
  if (!room.isEmpty() && room != values.Room)
    differences << (values.Room.isEmpty() ? "místnost (smazáno)" : "jinou místnost");
  if (!differences.isEmpty()) {
    const bool sent = !values.Group &&
                      Value("select " + LettersWithTerm(":ID") + " from DUAL",
                            { { "ID", application["UIDENT"].Value() } }, "Nepodařilo se zjistit, komu odešla pozvánka")
                              .toInt() > 0;
    Different(ShownKey(key) + ": osoba s touto přihláškou (" + PadOrCut(name, 20) + ") " +
              (chbVyplneno.Checked() ? "má " : "měla ") + differences.join(", ") + "." +
              (sent ? " Pozvánka nebo rozhodnutí už odešly." : ""));
    // Different may have ended the reading, and then the stored values must stay.
    if (!Reading()) return;
    invitedBefore_ += sent;
  }
  if (!same || stored.IsNull() || room != values.Room) {
    QVariantMap written{ { target, values.Group ? QVariant(QString::number(*values.Group)) : QVariant(values.Time) } };
    if (values.HasRoom) written.insert({ { term.Room, values.Room }, { term.Building, values.Building } });
    QStringList assignments{ "UKDO = :LOGIN", "UDT = sysdate" }, changed, notes;
    for (const auto& [column, value] : written.asKeyValueRange()) {
      assignments << column + " = :" + column;
      // Set only to learn through Changed which columns differ; the storing is done by the update
      // statement, and Cancel drops these edits.
      application[column].Set(value);
      if (application[column].Changed()) changed << column;
    }
    // Has to be made before Cancel, while application still carries the new values.
    const CommonPartsCopy others(application, changed, &movesTerms_);
    application.Cancel();
    // Added after the loop, which makes an assignment of each key in written; LOGIN and ID are
    // parameters of the statement, not columns to be set.
    written.insert({ { "LOGIN", CurrentLogin }, { "ID", application["UIDENT"].Value() } });
    // The change and its copies in the other applications are committed together, and the notes
    // are passed on only after that.
    DbTransaction together;
    Change("update PRIHLASKA set " + assignments.join(", ") + " where UIDENT = :ID", written,
           name + ": nepodařilo se upravit data.\r\n");
    others.Store(notes);
    together.Commit();
    for (const QString& note : notes) Note(note);
  }
  if (!values.Group) called_ << application["UIDENT"].Text();
  ++Written;
}

// With another field go its parameters, by which the result is computed, and its codes in the register of students.
// None: the application cannot have the field, which was noted.
std::optional<QVariantMap> TFUBImpo2::FieldColumns(Dataset& application, const QString& field, const QString& key) {
  // An empty map says that the field stays, unlike the empty optional returned below, on which the
  // caller gives the line up.
  if (field.isEmpty() || field == application["UOBOR"].Text()) return QVariantMap();
  const QVariant parameters = Value(R"(
    select max(FID) from FDOPARAM
     where FAKULTA = :FACULTY and DRUH = :KIND and FST = :FORM and OBOR = :FIELD and UPLATI = 'T')",
                                    { { "FACULTY", application["UFAK"].Text() },
                                      { "KIND", application["UDRUH"].Text() },
                                      { "FORM", application["UFST"].Text() },
                                      { "FIELD", field } });
  // DeriveSimsCodes runs only when parameters were found; without them a prepared Error text takes
  // its place, so one branch reports both failures.
  const SimsCodes codes = parameters.isNull() ? SimsCodes{ .Error = "obor " + field + " nelze u přihlášky zvolit" }
                                              : DeriveSimsCodes(parameters.toString(), application["USKR"].AsInt(),
                                                                { .ShowErrors = false });
  if (parameters.isNull() || !codes.Ok()) {
    Untouched(key + ": " + codes.Error.simplified());
    return {};
  }
  return QVariantMap{ { "UOBOR", field },
                      { "UFID", parameters },
                      { "USTUPR", codes.Programme },
                      { "USTUPR2", codes.Programme2 },
                      { "UNOBOR1", codes.Field1 },
                      { "UNOBOR2", codes.Field2 } };
}

// Another one of the person, for the same field and course.
static bool HasSuchApplication(Dataset& application, const QVariantMap& field, const QString& course) {
  // min(1) gives null if there is no match. nvl makes two missing courses equal, and a field or
  // course that the file does not change is taken from the application itself.
  return !Value(R"(
      select min(1) from PRIHLASKA
       where UOIDENT = :PERSON and USKR = :YEAR and UIDENT <> :OWN and UFID = :FID and nvl(UCZV, '-') = nvl(:COURSE, '-')
         and nvl(UZASTAVENEPRIJRIZ, 'N') <> 'A')",
                { { "PERSON", application["UOIDENT"].Value() },
                  { "YEAR", application["USKR"].Value() },
                  { "OWN", application["UIDENT"].Value() },
                  { "FID", field.value("UFID", application["UFID"].Value()) },
                  { "COURSE", course.isEmpty() ? application["UCZV"].Text() : course } },
                "Chyba při dotazu do přihlášek")
              .isNull();
}

void TFUBImpo2::ImportCourseFieldGroup(const DataLine& line) {
  const QString key = StripDoubleQuotes(line.At(0));
  QString group = StripDoubleQuotes(line.At(3));
  bool isNumber = false;
  // A spreadsheet may write the group as 12,0; the comma is replaced so that it reads as a number
  // and is put into one form before it is compared. Text such as A1 stays as typed.
  if (const double number = QString(group).replace(',', '.').toDouble(&isNumber); isNumber)
    group = FormatDecimal(0, false, number);
  QVariantMap values{ { "UCZV", StripDoubleQuotes(line.At(1)) }, { "UKOM", group } };
  values.removeIf([](const auto& item) { return item.value().toString().isEmpty(); });  // as with terms
  QueryRows found = Rows(
      "select UIDENT, UOIDENT, UFID, UPRIJMENI || ' ' || UJMENO JMENO, USPIS, USKR, UBEH, UFAK, UDRUH, UFST, UCZV, UOBOR, UKOM, USIDENT from NUCHA"
      " where UWEBID = :KEY" +
          FacultyCondition("UFAK"),
      { { "KEY", NumberKey(key) } }, "Chyba při dotazu do přihlášek");
  if (found.Empty() || !IsInReachOfRole(found["UIDENT"].Value())) {
    return NotFound(ShownKey(key.isEmpty() ? "přihláška chybí!" : key) +
                    ": přihláška s tímto ID web. přihlášky nenalezena");
  }
  const QString name = found["JMENO"].Text();
  LTextU.SetText(name);
  if (const QString why = WhyOver(found, name); !why.isEmpty()) return Untouched(ShownKey(key) + why);
  if (IsApplicantFileElsewhere(found["USPIS"].Text()))
    return Untouched(ShownKey(key) + ": přihláška je uzamčena pro úpravy");
  const QString course = values.value("UCZV").toString(), faculty = found["UFAK"].Text(), year = found["USKR"].Text();
  const bool arrives = !course.isEmpty() && course != found["UCZV"].Text();
  if (arrives && GetCourseColumn("KOD", { course, faculty, year }).isEmpty())
    return Untouched(ShownKey(key) + ": kurz ČŽV " + course + " neexistuje");
  const auto field = FieldColumns(found, StripDoubleQuotes(line.At(2)), ShownKey(key));
  if (!field) return;
  // Asked only when course or field changes, as these are what the query compares; a new group
  // alone cannot make a duplicate.
  if ((arrives || !field->isEmpty()) && HasSuchApplication(found, *field, course))
    return Untouched(ShownKey(key) + ": " + name + " už takovou přihlášku má");
  // With neither course nor group in the line, all_of runs over nothing and is true, so a line
  // that keeps the field too changes nothing.
  const bool same = field->isEmpty() && std::ranges::all_of(values.keys(), [&](const QString& column) {
                      return found[column].Text() == values[column].toString();
                    });
  // Merged after the comparison, because found was read without columns such as USTUPR and
  // UNOBOR1.
  values.insert(*field);
  QStringList replaced;  // the file may be the former one again, with latecomers
  for (const auto& [column, what] :
       { std::pair("UCZV", "jiný kurz"), { "UOBOR", "jiný obor" }, { "UKOM", "jinou skupinu" } }) {
    const QString stored = found[column].Text();
    if (values.contains(column) && !stored.isEmpty() && stored != values[column].toString())
      replaced << QString("%1 (%2)").arg(what, stored);
  }
  if (!replaced.isEmpty()) {
    const bool decided = (arrives || !field->isEmpty()) &&
                         !Value("select 1 from PRIHLASKA where UIDENT = :ID and " + DecisionDispatched(":ID"),
                                { { "ID", found["UIDENT"].Value() } }, "Nepodařilo se zjistit, komu odešlo rozhodnutí")
                              .isNull();
    // The import goes on after this report and replaces the values; the box for stopping is
    // cleared for this kind in rgCoClick.
    Different(ShownKey(key) + ": osoba s touto přihláškou (" + PadOrCut(name, 20) + ") měla " + replaced.join(", ") +
              (decided ? ". Rozhodnutí o předchozí přihlášce už odešlo" : ""));
  }
  // A full course does not refuse the application, it is only noted.
  if (arrives && PlacesOfCourse(course, year, faculty).Full())
    Note(ShownKey(key) + ": kapacita kurzu ČŽV " + course + " je naplněna, přihláška je nad stanovený limit");
  if (!same) {
    const bool moves = arrives || !field->isEmpty();
    QStringList kept, notes;
    ChangeApplication(found["UIDENT"].AsInt(), [&](Dataset& application) {
      for (const auto& [column, value] : values.asKeyValueRange()) application[column].Set(value);
      if (!field->isEmpty()) kept = PartsOfFormerField(application);
      const QString enrols = field->isEmpty() ? QString() : application["UOBORZAPIS"].Text();
      if (!enrols.isEmpty() && enrols != application["UOBOR"].Text())
        notes << name + " se má zapsat do oboru " + enrols + ", zvoleného k předchozímu oboru. Zkontrolujte to";
      if (moves && KeepsAdmissionFees(faculty)) notes << OtherPriceOfAdmission(application);
    });
    // found still holds the values read before the change, so it tells whether there was a former
    // course.
    if (arrives && !found["UCZV"].IsNull()) notes << FeeOfFormerCourse(found["UIDENT"].AsInt());
    if (moves && !found["USIDENT"].IsNull()) notes << NothingChangesInStudy(found["USIDENT"].Text());
    // Empty texts are passed over, so a helper with nothing to say adds no line.
    for (const QString& note : notes)
      if (!note.isEmpty()) Note(ShownKey(key) + ": " + note.simplified());
    if (!kept.isEmpty())
      Note(ShownKey(key) + ": zkouška zůstala z předchozího oboru, zkontrolujte ji: " + kept.join("; "));
  }
  ++Written;
}

}  // namespace

// The selection is refreshed however the dialog was left, because lines may have been written
// before the import stopped.
static const ApplicantCommands commands([](TFUchazec& f) {
  f.MImportDat.OnClick = [&f](TComponent*) {
    TFUBImpo2().ShowModal();
    RefreshApplicantSelection();
  };
});

static const ApplicantPicture picture("FUBImpo2", [](TFUchazec&) { return new TFUBImpo2; });
