/*
 * Decides what a user may add, copy or edit in a code list picker and carries it out. The offer is
 * worked out from table and rights, and the copies are narrowed by the current row. A command
 * first posts what was typed in the list, then opens the teacher editor, the short entry for a new
 * item or the general row editor. A code other than "-1" coming back makes the held table be read
 * again and the picker be rebuilt. New keys are checked separately, with a faculty prefix added
 * before the other tests.
 */
#include "domain/codelists/code_list_maintenance.h"

#include "common/feature_switches.h"
#include "common/forms/form_entries.h"
#include "common/program_kind.h"
#include "common/sql/code_table_columns.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/sql_execution.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/code_list_picker.h"
#include "domain/codelists/code_list_row_checks.h"
#include "domain/codelists/code_list_row_editor.h"
#include "domain/codelists/new_code_list_item.h"
#include "domain/codelists/picker_window.h"
#include "domain/fees/fee_type_restrictions.h"
#include "domain/staff/teacher_editor.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"

// Gives empty text for an empty list, a missing column and an empty field alike, so callers cannot
// tell these apart.
static QString ValueOf(CodeListPicker& picker, const QString& column) {
  const Field* field = picker.Rows().Empty() ? nullptr : picker.Rows().FindField(column);
  return field ? field->Text() : QString();
}

static QString CodeOf(CodeListPicker& picker) { return ValueOf(picker, GetCodeTableKeyColumns(picker.Table()).Key); }

QStringList CodeTableKey(const QString& table) { return MainSession().Database().PrimaryKey(table.toUpper()); }

// The key is complete or empty: one missing column discards the values already gathered, so that a
// partial key never goes to the editor.
static QVariantMap KeyOf(CodeListPicker& picker) {
  QVariantMap key;
  for (const QString& column : CodeTableKey(picker.Table())) {
    const Field* field = picker.Rows().Empty() ? nullptr : picker.Rows().FindField(column);
    if (!field) return {};
    key[column] = field->Value();
  }
  return key;
}

// ---- what the picker offers

static QStringList ProgrammeKinds() {  // those whose programmes the user maintains
  QStringList kinds;
  // "B*N" gives B and N. A lone "*" splits into empty parts and gives no kinds, which is why
  // OfferMaintenance tests for it separately.
  for (const QString& kind : CurrentRights.akDruh4FDOP.split('*')) {
    if (QStringList{ "B", "D", "M", "N" }.contains(kind)) kinds << kind;
  }
  return kinds;
}

MaintenanceOffer OfferMaintenance(const CodeListPicker& picker, bool allowEdit) {
  const QString table = picker.Table(), row = "Nová řádka jako kopie aktuálního záznamu";
  MaintenanceOffer offer;
  const bool maintainsProgrammes = CurrentRights.akDruh4FDOP == "*" || !ProgrammeKinds().isEmpty();
  // A table without a primary key counts as a view, because its rows could not be identified for
  // editing.
  const bool isView = table != "UCIT" && table != "ZAM" && CodeTableKey(table).isEmpty();  // those two have an editor
  offer.NewRow = allowEdit && !isView && CurrentRights.akNum && (table != "OBOR" || maintainsProgrammes);
  // Offered only when the ordinary new row is not, so the two commands exclude each other. Without
  // NewRow no copies are offered either.
  offer.NewOutsideParameters = !offer.NewRow && table == "ZAHRSKOLA" && (WorksOnStudies() || WorksOnApplications());
  if (!offer.NewRow) return offer;
  if (table == "TSTIP") offer.Copies[CopyKind::Standard] = row + ".";
  if (table != "OBOR") return offer;
  if (CurrentRights.akSpravaDat && CurrentRights.akFdoparam)
    offer.Copies[CopyKind::Standard] = row + ".\r\nLze použít jen u oboru nové akreditace.";
  offer.Copies[CopyKind::SecondRun] = row + " pro druhý běh přij. řízení";
  offer.Copies[CopyKind::Supplement] = row + " pro doplňovací přij. řízení";
  offer.Copies[CopyKind::Stay] = row + ". Vytvoří se obor pro stáž / DZS MŠMT.";
  return offer;
}

// Depends on the current row, so the result changes as the user moves through the list. In OBOR a
// row with MATKA filled allows no copy; with STUPR but no NOBOR1 only Supplement is left; with
// both, SecondRun joins it and the last two kinds have tests of their own.
QSet<CopyKind> UpdateCopyOptions(CodeListPicker& picker) {
  if (picker.Rows().Empty()) return {};
  if (picker.Table() != "OBOR") return { CopyKind::Standard };
  if (!ValueOf(picker, "MATKA").isEmpty()) return {};
  QSet<CopyKind> kinds = { CopyKind::Supplement };
  const QString programme = ValueOf(picker, "STUPR"), field = ValueOf(picker, "NOBOR1");
  if (programme.isEmpty() || field.isEmpty()) return kinds;
  kinds << CopyKind::SecondRun;
  if (ParVlastniOboryProStaz && ValueOf(picker, "PRO_STAZ") != "A") kinds << CopyKind::Stay;
  if (IsNewAccreditationCombination(programme, field, ValueOf(picker, "NOBOR2"))) kinds << CopyKind::Standard;
  return kinds;
}

// ---- editing in the list itself

void PrepareInPlaceEditing(CodeListPicker& picker) {
  Dataset& rows = picker.Rows();
  // Abort stops the operation without a message. Rows are added through BEditClick, which opens an
  // editor. The handlers below keep references to the picker and its rows, so the picker has to
  // outlive them.
  rows.BeforeInsert = rows.BeforeDelete = [] { throw Abort(); };
  rows.BeforePost = [&picker, &rows] {
    const auto refuse = [](const char* message) {
      ShowMsg(message);
      throw Abort();
    };
    // The faculty is trimmed and put in upper case before the test, so spaces alone count as
    // empty. It may stay empty unless it is part of the key.
    if (Field* faculty = picker.HasFaculty() ? rows.FindField("FAKULTA") : nullptr) {
      const QString text = faculty->Text().trimmed().toUpper();
      if (text != faculty->Text()) faculty->Set(text);
      if (picker.FacultyInKey() && text.isEmpty()) refuse("Vyplňte fakultu");
    }
    if (const Field* name = rows.FindField("NAZEV"); name && name->Text().trimmed().isEmpty()) refuse("Vyplňte název");
    // Comes after the refusals, so a refused row keeps its other fields as they were typed.
    TrimDataSetFields(rows);
  };
  rows.AfterPost = [&picker] { ReloadCachedCodeList(picker.Table()); };
}

void OpenCodeListBrowser(const CodeListBrowser& browser) {
  PickerRequest request;
  request.Table = browser.Table;
  request.Faculty = browser.Faculty;
  request.Caption = (browser.Browse ? "Prohlížení číselníku " : "Oprava číselníku ") + browser.Caption;
  request.Required = request.OrderByCode = true;
  // Browse sets the caption and the selection mode only; whether rows can be edited or added comes
  // from the separate flags below.
  request.SelectionMode = browser.Browse;
  request.OffersChoice = false;
  request.AllowEdit = browser.AllowEdit;
  request.AllowNew = browser.AllowNew;
  request.AllowFacultyChange = browser.AllowFacultyChange;
  ShowCodeListPicker(request);
}

// ---- a row of its own

static bool RequestTypeHasForeignAttachments(const QString& requestType) {
  const bool wholeUniversity = WorksForWholeInstallation();
  Query attachments;
  attachments.SetSql(QString(
                         R"(
            select count(*)
              from PRTYP2PRILOHY
             where PRTYP is null and trunc(sysdate) between DOD and DDO and TYPZADOSTI = :TYPE)") +
                     (wholeUniversity ? "" : " and FAKULTA <> :FACULTY"));
  attachments.Params["TYPE"].Value = requestType;
  // Bound under the same condition that puts :FACULTY into the text; the two have to change
  // together.
  if (!wholeUniversity) attachments.Params["FACULTY"].Value = CurrentFaculty;
  // A failed query counts as a yes, so the request type stays closed to editing when the answer is
  // unknown.
  return !ExecQuery(attachments, { .ShowError = false }) || attachments.Fields()[0]->AsInt() > 0;
}

// The first test must precede OffersNewRow, since NewOutsideParameters is offered just when a new
// row is not. The answer mostly does not stop the command: BEdit_Click hands it to the row editor
// as MayEdit.
static bool MayChange(CodeListPicker& picker, MaintenanceCommand command) {
  const QString code = CodeOf(picker);
  if (picker.Table() == "ZAHRSKOLA" && command == MaintenanceCommand::NewOutsideParameters) return true;
  if (!picker.OffersNewRow()) return false;
  if (picker.Table() == "FAK") return WorksForWholeInstallation() || code == CurrentFaculty;
  if (picker.Table() == "PRTYP")
    return command != MaintenanceCommand::Edit ||
           (code != ValueOf(picker, "KMEN") && !RequestTypeHasForeignAttachments(code));
  return true;
}

static QString EditTeacherRow(CodeListPicker& picker, bool isNew) {
  if (isNew) {
    // An empty code becomes "-1", the one value that BEdit_Click takes for no result.
    const QString code = NewTeacher(picker.Faculty()).Code;
    return code.isEmpty() ? "-1" : code;
  }
  EditTeacher({ .Code = CodeOf(picker),
                .Faculty = ValueOf(picker, "FAKULTA"),
                .ByPerson = IsFeatureOn(Feature::TeachersArePersons) });
  return "-1";
}

// The code of the row that was made or edited; "-1" = none. One of several: the list is not read again after each.
static QString BEdit_Click(CodeListPicker& picker, MaintenanceCommand command, const QString& accreditation = {},
                           bool oneOfSeveral = false) {
  const bool isNew = command != MaintenanceCommand::Edit;
  const QString table = picker.Table();
  if (!isNew && picker.Rows().Empty()) return "-1";
  QString result;
  if (table == "UCIT" || table == "ZAM") {
    result = EditTeacherRow(picker, isNew);
  } else {
    // A new row takes the faculty chosen in the picker, an edited one keeps its own, and a table
    // without faculties passes none.
    const QString faculty = !picker.HasFaculty() ? QString() : isNew ? picker.Faculty() : ValueOf(picker, "FAKULTA");
    const bool mayChange = MayChange(picker, command);
    // Only here does a missing right end the command before an editor opens.
    if (isNew && table == "FAK" && !mayChange) {
      ShowMsg("Nelze přidat novou řádku");
      return "-1";
    }
    if (table == "SELKLIC" && command == MaintenanceCommand::NewRow) {
      result = NewCodeListItem(
          { .Table = table, .Faculty = faculty, .FacultyInKey = picker.FacultyInKey(), .Columns = picker.Columns() });
    } else {
      // Only NewRow copies. Source points at the picker's own rows, so the list must stay on the
      // row to be copied until the editor returns.
      const CopyKind copy = command == MaintenanceCommand::NewRow ? picker.Copy() : CopyKind::None;
      result = EditCodeListRow({ .Table = table,
                                 .Code = CodeOf(picker),
                                 .Key = isNew ? QVariantMap() : KeyOf(picker),
                                 .Faculty = faculty,
                                 .PickerFaculty = picker.Faculty(),
                                 .Columns = picker.Columns(),
                                 .FacultyInKey = picker.FacultyInKey(),
                                 .MayEdit = mayChange,
                                 .New = isNew,
                                 .Source = copy == CopyKind::None ? nullptr : &picker.Rows(),
                                 .Copy = copy,
                                 .Accreditation = accreditation });
    }
  }
  if (result == "-1") return result;
  ReloadCachedCodeList(table);
  if (!oneOfSeveral) picker.Rebuild(result);
  return result;
}

// New fields of study come from accredited programmes that have none yet.
static void AddFieldsOfProgrammes(CodeListPicker& picker, MaintenanceCommand command) {
  QStringList keys;
  PickerRequest request;
  request.Table = "AFDOP_BEZ_O";
  request.Faculty = picker.Faculty();
  request.Caption =
      "Výběr z číselníku Akreditované stud. programy a jejich specializace pro založení v číselníku Obory";
  // Kinds B and N give DRUH in ('B', 'N'). With no kinds the condition is left out and all
  // programmes are listed, as for the right "*". Joining the text works because ProgrammeKinds
  // lets through only four fixed letters.
  if (const QStringList kinds = ProgrammeKinds(); !kinds.isEmpty())
    request.Condition = Where("DRUH in ('" + kinds.join("', '") + "')");
  request.OrderByCode = request.ExtendedSelection = request.Browsing = true;
  request.Selected = &keys;
  if (!ShowCodeListPicker(request)) return;
  QString last = "-1";
  for (const QString& key : keys) {
    // A cancelled item does not end the loop, and the last code made is remembered.
    if (const QString code = BEdit_Click(picker, command, key, keys.size() > 1); code != "-1") last = code;
  }
  // With one key BEdit_Click has rebuilt the list already. With three, the held table is read
  // after each row made but the list is rebuilt once, here.
  if (keys.size() > 1 && last != "-1") picker.Rebuild(last);
}

void BEditClick(CodeListPicker& picker, MaintenanceCommand command) {
  // When BeforePost refuses the row, its Abort leaves this function too and the command does not
  // start.
  picker.Rows().Post();  // what was typed into the list itself, which is read again afterwards
  if (picker.Table() != "OBOR" || command == MaintenanceCommand::Edit) {
    BEdit_Click(picker, command);
  } else if (picker.Copy() != CopyKind::None) {
    // The key drops the first character of STUPR: XABC with NOBOR1 F1 and an empty NOBOR2 gives
    // ABC**F1***.
    BEdit_Click(
        picker, command,
        ValueOf(picker, "STUPR").mid(1) + "**" + ValueOf(picker, "NOBOR1") + "*" + ValueOf(picker, "NOBOR2") + "**");
  } else if (WorksForWholeInstallation() && AskYesNo("Chcete založit nový kód pro obor dle staré akreditace", true)) {
    BEdit_Click(picker, command);
  } else {
    AddFieldsOfProgrammes(picker, command);
  }
}

void bPopTypOmezClick(CodeListPicker& picker) { OpenFeeTypeRestrictions(CodeOf(picker)); }

// ---- new keys

static QString FacultyPrefix(const NewCode& code) {
  // Outside a university only these tables get a prefix. USTAV takes the third and fourth
  // characters of the faculty, so ABCD gives "CD-"; other tables take the letter from the faculty
  // parameters, and without one the prefix is empty.
  static const QStringList everywhere = { "SREZ1", "SREZ2", "SREZ3", "UREZ1", "UREZ2", "UREZ3", "UREZ4", "UREZ5" };
  if (!code.HasFaculty || (!AtUniversity() && !everywhere.contains(code.Table))) return {};
  if (code.Table == "USTAV") return code.Faculty.mid(2, 2) + "-";
  const QChar letter = GetFacultyParams(code.Faculty).pmCharFak;
  return letter.isNull() || letter == ' ' ? QString() : QString(letter);
}

static bool AddFacultyPrefix(NewCode& code) {
  const QString prefix = FacultyPrefix(code);
  // A faculty in the key already separates equal codes, so no prefix is needed. A code that begins
  // with the prefix is left alone, which keeps a second check from adding it twice; an empty
  // prefix passes here as well.
  if (code.FacultyInKey || !IsMultiFaculty || !code.HasFaculty || code.Code.startsWith(prefix)) return true;
  code.Code.prepend(prefix);
  // With prefix P and a key length of 3, the code 12 becomes P12 and fits, while 123 becomes P123
  // and is refused.
  if (code.Code.size() <= code.KeyLength) return true;
  ShowMsg("Při pokusu o automatické oprefixování kódu písmenem fakulty byla přesažena max. délka položky (" +
          QString::number(code.KeyLength) + " znaků). Zkraťte kód nebo ho rovnou zadejte s písmenem fakulty (" +
          prefix + ") na začátku.");
  return false;
}

static bool HasAllowedCharacters(const QString& code) {
  // Accented letters are refused, as the ranges cover plain ASCII only. The search runs from the
  // end, so A/1* reports the asterisk and not the slash.
  const auto wrong = std::find_if(code.rbegin(), code.rend(), [](QChar character) {
    return !((character >= 'A' && character <= 'Z') || (character >= 'a' && character <= 'z') ||
             (character >= '0' && character <= '9') || QString("-. _").contains(character));
  });
  if (wrong == code.rend()) return true;
  ShowFieldMsg(25, "Kód číselníku", code, QString(": ") + *wrong);
  return false;
}

static bool IsUnique(const NewCode& code) {
  const CodeTableColumns columns = GetCodeTableKeyColumns(code.Table);
  const bool ofFaculty = IsMultiFaculty && code.FacultyInKey;
  Where where(columns.Key + " = :CODE", { { "CODE", code.Code } });
  // A row without a faculty clashes with every faculty: for F1, rows of F1 and rows with none
  // count, rows of F2 do not.
  if (ofFaculty) AddCondition(where, { "nvl(FAKULTA, :FACULTY) = :FACULTY", { { "FACULTY", code.Faculty } } });
  AddCondition(where, code.Among);
  Query same;
  same.SetSql("select " + columns.Name + " from " + code.Table + " where " + where.Text);
  same.Bind(where.Values);
  // If the query fails the code is not accepted, because its uniqueness is unproven.
  if (!OpenQuery(same)) return false;
  if (same.Empty()) return true;
  ShowMsg("Řádka s tímto kódem již existuje");
  return false;
}

static bool IsAccepted(NewCode& code) {
  // A caller may leave the table empty while FNum is set; all four properties are then taken from
  // it together, so that they describe the same table.
  if (code.Table.isEmpty() && FNum) {
    code.Table = FNum->Table();
    code.KeyLength = FNum->KeyLength();
    code.HasFaculty = FNum->HasFaculty();
    code.FacultyInKey = FNum->FacultyInKey();
  }
  if (code.Table.isEmpty() || code.KeyLength <= 0) {
    ShowMsg("Nelze zkontrolovat jedinečnost kódu - chybí potřebné parametry");
    return false;
  }
  if (code.Code.isEmpty()) {
    ShowMsg("Vyplňte kod");
    return false;
  }
  // The prefix goes first because it changes the code, and the other two tests must see the final
  // form. Each test reports its own refusal, and the first one ends the chain, so the user gets
  // one message.
  return AddFacultyPrefix(code) && HasAllowedCharacters(code.Code) && IsUnique(code);
}

// The caller's structure is changed: after success it holds the code with its prefix, after a
// refusal an empty code, so a rejected or half-prefixed code cannot be used by mistake.
bool KontrolaNumKodu(NewCode& code) {
  const bool accepted = IsAccepted(code);
  if (!accepted) code.Code.clear();
  return accepted;
}
