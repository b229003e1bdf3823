/*
 * Builds a form for one row out of whatever columns the query returns, so a new column of a table
 * appears without a change here. Code and names have edits of their own, and the other columns are
 * dealt out to numbered slots, each with a label, an edit and a button. All of them work on the
 * one row held by QNE, through Source. Opening decides the rights first, then reads, places and
 * binds the columns, and copies last. OK runs a chain of checks that stops at the first fault, and
 * the window closes with success only after the row is posted.
 */
#include "domain/codelists/code_list_row_editor.h"

#include "common/forms/form_entries.h"
#include "common/forms/grid_hints.h"
#include "common/program_kind.h"
#include "common/sql/code_table_columns.h"
#include "common/sql/row_helpers.h"
#include "common/sql/sql_execution.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/code_list_row_checks.h"
#include "domain/codelists/column_titles.h"
#include "domain/codelists/picker_window.h"
#include "domain/letters/czech_wording.h"
#include "domain/letters/options/signatory.h"
#include "domain/persons/birth_numbers_and_addresses.h"
#include "domain/validation/email_checks.h"
#include "platform/house.h"
#include "platform/ui/pictures.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"

static const QStringList basicColumns = { "KOD", "NAZEV", "ANAZEV", "DOD", "DDO", "NEPLATNOST", "KDO", "DT" };

namespace {
// Slots are counted from 1 and columns_ from 0, so slot n shows columns_[n - 1]. A slot is edited
// through its edit, through a check box put in its place, or through cb1.
struct TFNumEdit : TVanteroForm {
  static constexpr int Slots = 33, SlotsInRow = 3;
  UI(TPanel, pBasic, pGener, pDole)
  UI(TLabel, LKod, LNazev, LANazev, LKdo, LDT)
  UI(TDBEdit, DBKod, DBnazev, DBanazev)
  Numbered<TLabel, Slots> Label{ "Label" };
  Numbered<TDBEdit, Slots> Edit{ "Edit" };
  Numbered<TButton, Slots> bt{ "bt" };
  UI(TComboBox, cb1)
  UI(TButton, t01, t02)
  UI(TButton, Bok, BCancel, BZmiz)
  TOraQuery QNE;
  // Stands after QNE because it points to it: members are made in this order and destroyed in the
  // reverse one.
  DataSource Source{ &QNE };

  explicit TFNumEdit(const RowToEdit& row);
  ~TFNumEdit() override;
  bool Open();
  QString Code() { return QNE[keyColumn_].Text().trimmed(); }

 private:
  // Opening, in this order
  void DecideReadOnly();
  bool ReadRow();
  void TakeAccreditation();
  void PlaceColumns();
  void ShowSlot(int slot, const QString& column);
  void ApplyColumnRules(int slot, const QString& column);
  void ShowAsCheckBox(int slot, const QString& column);
  void BindSlot(int slot, const QString& column);
  void CopySource();
  void SetFixed(TDBEdit& edit);
  void PlaceOfficerButton(int slot, TButton& button, const QString& hint);

  TDBEdit* EditOf(const QString& column);
  void t01Click(TComponent* sender);
  void BokClick(TComponent* sender);
  bool Check();
  bool CheckEmail();
  bool CheckBindings();
  bool GiveCode();
  bool Refuse(const RowFault& fault);

  RowToEdit row_;
  QString keyColumn_, nameColumn_, englishColumn_;
  int longestCode_ = 0;  // 0 = any number
  bool readOnly_ = true, newAccreditation_ = false;
  QStringList columns_, copied_;  // of the slots in use, and those that a copy takes over
  int comboSlot_ = 0;             // the slot that cb1 stands in
};
}  // namespace

TFNumEdit::TFNumEdit(const RowToEdit& row) : TVanteroForm("FNumEdit", "Editace záznamu číselníku"), row_(row) {
  // The table name is compared with upper-case literals throughout, so it is brought to upper case
  // before anything uses it.
  row_.Table = row.Table.toUpper();
  const CodeTableColumns names = GetCodeTableKeyColumns(row_.Table);
  keyColumn_ = names.Key.toUpper();
  nameColumn_ = names.Name.toUpper();
  englishColumn_ = names.EnglishName.toUpper();
  std::vector<Items> lines;
  for (int slot = 1; slot <= Slots; ++slot) {
    // Slots 1, 4, 7 and so on begin a new line, which makes 11 lines of three for the 33 slots.
    if (slot % SlotsInRow == 1) lines.emplace_back();
    Items& line = lines.back();
    line.insert(line.end(), { Label[slot], Edit[slot], bt[slot] });
  }
  Body({ In(pBasic,
            { Lines({ { LKod("Kód"), DBKod, LKdo, LDT }, { LNazev("Název"), DBnazev },
                      { LANazev("Angl. název"), DBanazev } }) }),
         In(pGener, { Lines(lines), ::Row({ cb1, t01, t02 }) }),
         Spring,
         In(pDole, { Buttons({}, { Bok("&OK"), BCancel("&Návrat"), BZmiz("&Zmiz") }) }) },
       980);
  DBKod.SetLetters(Letters::Upper);
  SetVisible({ LKdo, LDT, cb1, t01, t02 }, false);
  for (TButton& button : bt) button.SetVisible(false);
  ON(Bok, Click);
  // Both buttons leave without saving. DecideReadOnly shows BCancel when the row can be edited and
  // BZmiz when it can only be viewed.
  for (TButton* button : { &BCancel, &BZmiz }) {
    button->SetCancel(true);
    button->ModalResult = mrCancel;
  }
  t01.OnClick = t02.OnClick = DO(t01Click);
}

TFNumEdit::~TFNumEdit() {
  // BindSlot may have bound any of these, depending on the table, so all are released here, while
  // the controls still exist.
  for (TButton& button : bt) UnbindCodeList(button);
  UnbindCodeList(cb1);
}

// ---- opening

bool TFNumEdit::Open() {
  // The order matters. ReadRow needs readOnly_ to choose between inserting, editing and viewing;
  // PlaceColumns needs newAccreditation_ to fix columns; CopySource needs the list copied_ that
  // PlaceColumns makes. As it runs last, copied values replace the defaults set on the way.
  DecideReadOnly();
  if (!ReadRow()) return false;
  if (row_.Table == "OBOR") TakeAccreditation();
  PlaceColumns();
  if (row_.New && row_.Source && !readOnly_) CopySource();
  FitHeight();
  if (!readOnly_) ActiveControl = DBKod.ReadOnly() ? &DBnazev : &DBKod;
  return true;
}

void TFNumEdit::DecideReadOnly() {
  // Foreign schools are the exception to the right akNum: whoever works on studies or applications
  // may edit them without it. MayEdit from the caller is needed in either case.
  const bool schools = row_.Table == "ZAHRSKOLA" && (WorksOnStudies() || WorksOnApplications());
  readOnly_ = !row_.MayEdit || !(CurrentRights.akNum || schools);
  Bok.SetVisible(!readOnly_);
  BCancel.SetVisible(!readOnly_);
  BZmiz.SetVisible(readOnly_);
  Source.AutoEdit = !readOnly_;
}

bool TFNumEdit::ReadRow() {
  const bool inserts = row_.New && !readOnly_;
  QVariantMap key = row_.Key;
  // For a new row the query serves to bring the columns, so it asks for the code "-1" and Insert
  // then begins the row. If a new row is asked for but the window is read-only, the row with the
  // given code is shown instead.
  if (inserts || key.isEmpty()) key = { { keyColumn_, inserts ? "-1" : row_.Code } };
  QStringList conditions;
  // A key of FAKULTA and KOD gives "FAKULTA = :FAKULTA and KOD = :KOD"; the values themselves are
  // bound as parameters.
  for (const QString& column : key.keys()) conditions << column + " = :" + column;
  QNE.SetSql("select * from " + row_.Table + " where " + conditions.join(" and "));
  QNE.Bind(key);
  if (!ExecQuery(QNE, { .Caption = "Chyba při dotazu na detail číselníkové položky" })) return false;
  if (inserts) {
    QNE.Insert();
    // An empty faculty leaves the column alone, so a table without FAKULTA must come with an empty
    // one.
    if (!row_.Faculty.isEmpty()) QNE["FAKULTA"].Set(row_.Faculty);
  } else if (!readOnly_) {
    QNE.Edit();
  }
  const std::pair<TDBEdit*, QString> edits[] = { { &DBKod, keyColumn_ },
                                                 { &DBnazev, nameColumn_ },
                                                 { &DBanazev, englishColumn_ } };
  for (const auto& [edit, column] : edits) {
    edit->DataField = column;
    edit->SetDataSource(&Source);
  }
  longestCode_ = GetFieldWidthChars(QNE, keyColumn_).Characters;
  // One more than fits: a code that is too long is refused, for cut it would be another one.
  DBKod.SetMaxLength(longestCode_ ? longestCode_ + 1 : 0);
  // The code of an existing row identifies it and stays as it is. For ZAHRSKOLA not even a new one
  // is typed, since GiveCode takes it from a sequence.
  DBKod.SetReadOnly(!inserts || row_.Table == "ZAHRSKOLA");
  return true;
}

void TFNumEdit::TakeAccreditation() {
  if (row_.New && !readOnly_) {
    static const QStringList columns = { "STUPR", "STUPR2", "NOBOR1", "NOBOR2", "JAZYK" };
    // From "A*B*C**CZ*77" STUPR gets A, STUPR2 B, NOBOR1 C and JAZYK CZ. The empty fourth part
    // leaves NOBOR2 untouched.
    for (int i = 0; i < columns.size(); ++i) {
      if (const QString part = row_.Accreditation.section('*', i, i); !part.isEmpty()) QNE[columns[i]].Set(part);
    }
    // Takes everything after the fifth star, so a code that contains stars itself stays whole.
    if (const QString accreditation = row_.Accreditation.section('*', int(columns.size())); !accreditation.isEmpty()) {
      QNE["ANAZEV"].Set(GetCodeNameEn("AKRFDOPARAM", accreditation));
      QNE["NAZEV"].Set(GetCodeName("AKRFDOPARAM", accreditation));
      QNE["OBOR"].Set(QNE["NAZEV"].Text());
    }
  }
  // Worked out for existing rows as well, from what was read. ApplyColumnRules fixes columns by it
  // and the checks word their message by it.
  newAccreditation_ = IsNewAccreditationCombination(QNE["STUPR"].Text(), QNE["NOBOR1"].Text(), QNE["NOBOR2"].Text());
}

void TFNumEdit::PlaceColumns() {
  // When the name column is not described, the index is -1 and value() gives an empty text, so the
  // caption from the constructor stays.
  const int name = int(row_.Columns.parSloupce.indexOf(nameColumn_));
  if (const QString caption = row_.Columns.parNazvy.value(name); !caption.isEmpty()) LNazev.SetCaption(caption);
  LNazev.Hint = row_.Columns.parLabel.value(name);
  LNazev.ShowHint = !LNazev.Hint.isEmpty();
  const auto tell = [this](TLabel& label, const char* column) {
    const Field* field = QNE.FindField(column);
    if (!field || field->IsNull()) return;
    label.SetCaption(field->Text());
    label.SetVisible(true);
  };
  tell(LKdo, "KDO");
  tell(LDT, "DT");

  for (const Field* field : QNE.Fields()) {
    const QString column = field->Name;
    // NOVY_SP of a field of study gets a slot only when the picker works for the faculty OrgFac07;
    // for the others it is neither shown nor copied.
    const bool ofTwoParts =
        column == "NOVY_SP" && row_.Table == "OBOR" && !SameCode(Settings().OrgFac07, row_.PickerFaculty);
    if (column == keyColumn_ || ofTwoParts) continue;
    const bool basic = basicColumns.contains(column) || column == nameColumn_ || column == englishColumn_;
    // Columns take slots in the order of the query. With 40 columns besides the basic ones the
    // first 33 are shown and copied, and the last 7 are neither. Basic columns are copied whatever
    // their number.
    if (basic || columns_.size() < Slots) copied_ << column;
    if (!basic && columns_.size() < Slots) columns_ << column;
  }
  for (int slot = 1; slot <= Slots; ++slot) {
    const bool used = slot <= columns_.size();
    Label[slot].SetVisible(used);
    Edit[slot].SetVisible(used);
    if (used) ShowSlot(slot, columns_[slot - 1]);
  }
  // A second pass, because a binding refers to the edit of FAKULTA, which may stand in a later
  // slot and must have its column by then. It also relies on ShowSlot having settled which edits
  // are fixed or replaced.
  for (int slot = 1; slot <= columns_.size(); ++slot) BindSlot(slot, columns_[slot - 1]);
  pGener.SetVisible(!columns_.isEmpty());
}

void TFNumEdit::SetFixed(TDBEdit& edit) {
  edit.SetReadOnly(true);
  edit.SetGround(clBtnFace);
}

void TFNumEdit::ShowSlot(int slot, const QString& column) {
  const int known = int(row_.Columns.parSloupce.indexOf(column));
  // The first column described and one that is not described at all both fall back to the usual
  // title.
  const QString caption = known > 0 ? row_.Columns.parNazvy.value(known) : QString();
  Label[slot].SetAccelerator(false);
  Label[slot].SetCaption(caption.isEmpty() ? UsualColumnTitle(column) : caption);
  Label[slot].Hint = row_.Columns.parLabel.value(known);
  Label[slot].ShowHint = !Label[slot].Hint.isEmpty();
  TDBEdit& edit = Edit[slot];
  edit.DataField = column;
  edit.SetMaxLength(GetFieldWidthChars(QNE, column).Characters);
  edit.SetDataSource(&Source);
  ApplyColumnRules(slot, column);
  if (column != "FAKULTA" && row_.Columns.TypL.contains(column)) ShowAsCheckBox(slot, column);
}

// Runs once for each slot. It gives a new row its defaults, and gathers in "fixed" the columns of
// this table that cannot be typed into; the slot is locked at the end if its column is among them.
void TFNumEdit::ApplyColumnRules(int slot, const QString& column) {
  const bool starts = row_.New && !readOnly_;
  const QString& table = row_.Table;
  QStringList fixed = { "FAKULTA" };
  if (table == "POTYPX") {
    if (column == "POUZITI" && starts) QNE[column].Set("S");
    fixed << "POUZITI";
  } else if (table == "USTAV" && ParBlokaceUstav && !QNE["IDORG"].IsNull()) {
    fixed << QStringList{ "ZKRATKA", "IDORG" };
    SetFixed(DBnazev);
    SetFixed(DBanazev);
  } else if (table == "FAK" && AtUniversity()) {
    // These are filled by choosing a person with t01 or t02, which writes to the row directly, so
    // the locked edits do not stand in the way.
    fixed << QStringList{ "DEKAN",         "DEKANTITUL",     "ADEKANTITUL", "PRODEKAN",
                          "PRODEKANTITUL", "APRODEKANTITUL", "IDDEKAN",     "IDPRODEKAN" };
    if (column == "IDDEKAN")
      PlaceOfficerButton(
          slot, t01,
          "Doplnění/výběr děkana platného k aktuálnímu datu\r\n(doplní se data: oident, jméno, funkce (čj, aj)).");
    if (column == "IDPRODEKAN")
      PlaceOfficerButton(
          slot, t02, "Výběr proděkana platného k aktuálnímu datu\r\n(doplní se data: oident, jméno, funkce (čj, aj))");
  } else if (table == "TSTIP") {
    // The same parameter makes FindMissingColumn accept this column in place of DISPONENT, so it
    // is open only where it counts.
    if (!GetFacultyParams(row_.Faculty).pmStipPovDisp) fixed << "FISKJ_FILTR";
  } else if (table == "OBOR") {
    // A copy is left out, as it brings its own BEH from the source row.
    if (column == "BEH" && starts && !row_.Source) QNE[column].Set("1");
    fixed << QStringList{ "BEH", "MATKA", "STUPR2" };
    // These four columns are the ones compared with AKRFDOPARAM, so the combination cannot be
    // broken up by typing.
    if (newAccreditation_) fixed << QStringList{ "STUPR", "NOBOR1", "NOBOR2", "JAZYK" };
  }
  if (fixed.contains(column)) SetFixed(Edit[slot]);
}

void TFNumEdit::PlaceOfficerButton(int slot, TButton& button, const QString& hint) {
  button.PlaceAfter(Edit[slot]);
  button.SetSymbol(Symbol::Person);
  button.SetWidth(32);
  button.SetHint(hint);
  button.SetVisible(true);
}

void TFNumEdit::ShowAsCheckBox(int slot, const QString& column) {
  // In a new row all but "A" becomes "N", so the column is stored with a definite answer even if
  // nobody touches the box.
  if (row_.New && !readOnly_ && QNE[column].Text() != "A") QNE[column].Set("N");
  auto* box = new TDBCheckBox("Check" + QString::number(slot), this);  // freed with the form
  box->SetCaption(column + " (A/N)");
  box->PlaceInsteadOf(Edit[slot]);
  box->DataField = column;
  box->SetDataSource(&Source);
  // The box only shows the value, which CopySource sets when a copy is made for a stay.
  if (row_.Table == "OBOR" && column == "PRO_STAZ") box->SetEnabled(false);
}

void TFNumEdit::BindSlot(int slot, const QString& column) {
  TDBEdit& edit = Edit[slot];
  // Columns that are fixed, replaced by a check box or merely viewed get no picker, and
  // CheckBindings then passes them over.
  if (!edit.Visible() || edit.ReadOnly() || readOnly_) return;
  // The reference is cut at the first dot, so "NOBOR.KOD" would give NOBOR. A column without one
  // gives an empty table and is left as a plain edit.
  QString table = row_.Columns.odkaz.value(row_.Columns.odkazCol.indexOf(column)).section('.', 0, 0);
  if (table == "UCITNUM") table = "ZAM";
  if (table.isEmpty() || !IsKnownCodeList(table)) return;
  // Written as the edited table, a dot and the table referred to: SEKCE must be filled in a row of
  // USTAV. OIDOS of REFERENT is required only at a university.
  static const QStringList required = { "REFERENT.OIDOS", "TSTIP.TSTIPNAD", "USTAV.SEKCE" };
  CodeListBinding binding{ .Table = table,
                           .CodeEdit = &edit,
                           .Picker = &bt[slot],
                           .FacultyEdit = EditOf("FAKULTA"),
                           .Required =
                               required.contains(row_.Table + "." + table) && (table != "OIDOS" || AtUniversity()) };
  // There is one combo box for the whole form. The first column of these kinds takes it, and a
  // later one gets the usual button.
  if (QStringList{ "JAZYK", "REGION", "TYPKOM" }.contains(table) && comboSlot_ == 0) {
    binding.Picker = &cb1;
    binding.FacultyEdit = nullptr;
    cb1.PlaceInsteadOf(edit);
    comboSlot_ = slot;
  } else if (row_.Table == "PRTYP" && table == "PRTYP") {
    binding.Condition = "KOD = KMEN";
    binding.Required = true;
  } else if (row_.Table == "OBOR" && table == "STUPR4OBOR") {
    // Only codes of old accreditations are offered here and for NOBOR below; the limits 5 and 9
    // are those by which FindFieldOfStudyFault tells old from new.
    binding.Condition = "length(KOD) < 5";
  } else if (row_.Table == "OBOR" && table == "NOBOR") {
    binding.Condition = "length(KOD) < 9";
  }
  binding.Picker->SetVisible(true);
  BindCodeList(binding);
}

void TFNumEdit::CopySource() {
  // Columns that the source row lacks keep what the new row already has. The key is not in
  // copied_, so the copy needs a code of its own.
  for (const QString& column : copied_) {
    if (const Field* from = row_.Source->FindField(column)) QNE[column].Set(from->Value());
  }
  if (row_.Table != "OBOR") return;
  // These come after the loop, or the copied values would overwrite them. A second run and a
  // supplement remember in MATKA the code of the row they were made from.
  if (row_.Copy == CopyKind::Stay) QNE["PRO_STAZ"].Set("A");
  if (row_.Copy == CopyKind::SecondRun) QNE["BEH"].Set("2");
  if (row_.Copy == CopyKind::SecondRun || row_.Copy == CopyKind::Supplement) QNE["MATKA"].Set(row_.Code);
}

// ---- the heads of a faculty

void TFNumEdit::t01Click(TComponent* sender) {
  const bool dean = sender == &t01;
  // Whoever works for the whole installation may edit any faculty, so the code of the edited row
  // tells which one. The prefix composes the column names: with "PRO" they are PRODEKAN,
  // PRODEKANTITUL, APRODEKANTITUL and IDPRODEKAN.
  const QString faculty = !WorksForWholeInstallation() ? CurrentFaculty : Code(), who = dean ? "" : "PRO";
  try {
    if (!ChooseSignatory({ .Faculty = faculty, .Kind = dean ? '1' : '2' })) return;
    const TUdaje& person = SignatoryData;
    QNE[who + "DEKAN"].Set(person.Jmeno);
    QNE[who + "DEKANTITUL"].Set(person.Fce);
    QNE["A" + who + "DEKANTITUL"].Set(person.FceA);
    QNE["ID" + who + "DEKAN"].Set(person.Oident);
    // The flag is only ever turned off here: "A" becomes "N" for a dean whose Pohl is "M", and in
    // other cases it stays.
    if (dean && QNE["DEKANPOHL"].Text() == "A" && person.Pohl == "M") QNE["DEKANPOHL"].Set("N");
  } catch (const Error& error) {
    ShowMsg(QString("Chyba při načítání ") + (dean ? "děkana" : "proděkana") + ": " + error.Text);
  }
}

// ---- saving

TDBEdit* TFNumEdit::EditOf(const QString& column) {
  const int place = int(columns_.indexOf(column));
  // Null means that the column has no slot, which also holds for the basic ones. The third column,
  // at index 2, has Edit[3].
  return place < 0 ? nullptr : &Edit[place + 1];
}

// Leads the user to the column and then tells him the fault. It always returns false, so that a
// check can end with it. NAZEV is named apart because the basic columns have no slot for EditOf to
// find.
bool TFNumEdit::Refuse(const RowFault& fault) {
  TDBEdit* edit = fault.Column == "NAZEV" ? &DBnazev : EditOf(fault.Column);
  if (edit && edit->CanFocus()) edit->SetFocus();
  if (!fault.Message.isEmpty()) ShowMsg(fault.Message);
  return false;
}

bool TFNumEdit::CheckEmail() {
  TDBEdit* email = EditOf("EMAIL");
  if (!email) return true;
  const QString label = Label[int(columns_.indexOf("EMAIL")) + 1].Caption();
  // The domain is looked at only once the address itself has passed.
  return CheckEmailField({ .Text = email->Text(), .Control = email }) &&
         CheckEmailDomain({ .Mode = MailDomain::Faculty, .Email = email, .Label = label, .Faculty = row_.Faculty });
}

bool TFNumEdit::CheckBindings() {
  for (int slot = 1; slot <= columns_.size(); ++slot) {
    // A visible button marks a slot that BindSlot has bound. comboSlot_ is 0 when cb1 is not used,
    // which matches no slot.
    TControl* picker = slot == comboSlot_ ? static_cast<TControl*>(&cb1) : bt[slot].Visible() ? &bt[slot] : nullptr;
    if (picker && !CheckCodeListBinding(*picker, Label[slot].Caption())) return false;
  }
  return true;
}

bool TFNumEdit::Check() {
  if (QNE[nameColumn_].Text().trimmed().isEmpty()) return Refuse({ "Název musí být vyplněn!", "NAZEV" });
  if (row_.Table == "REFERENT" && !CheckEmail()) return false;
  if (const auto fault = FindMissingColumn(row_.Table, QNE)) return Refuse(*fault);
  if (!CheckBindings()) return false;
  if (row_.Table == "OBOR") {
    if (const auto fault =
            FindFieldOfStudyFault(QNE, { .NewAccreditation = newAccreditation_, .Faculty = row_.PickerFaculty }))
      return Refuse(*fault);
  }
  if (row_.New) {
    // The code comes last, so a row refused by an earlier check takes no number from the sequence.
    if (GiveCode()) return true;
    (DBKod.CanFocus() ? DBKod : DBnazev).SetFocus();
    return false;
  }
  // For existing rows only; a new fee type is judged by FindNewCodeFault within GiveCode.
  if (row_.Table == "POTYPX" && IsFixedFeeType(Code()))
    return Refuse({ "Není možné upravovat kódy začínající písmenem S, U a W.", {} });
  return true;
}

bool TFNumEdit::GiveCode() {
  if (row_.Table == "ZAHRSKOLA") {
    // A result of -1 means that no number was obtained, and the row is then not saved.
    const int number = GetNextSequenceValue("STDOWNER.ZAHRSKOLA_GEN");
    if (number == -1) return false;
    QNE[keyColumn_].Set(number);
    return true;
  }
  NewCode code{ .Code = Code().toUpper(), .Faculty = row_.Faculty };
  // Where SKR belongs to the key, a code alone does not identify a row, so the check is given the
  // SKR of this row as a condition.
  if (CodeTableKey(row_.Table).contains("SKR")) code.Among = { "SKR = :SKR", { { "SKR", QNE["SKR"].Text() } } };
  if (!KontrolaNumKodu(code)) return false;
  // The edit takes one character more than the column: with a column of 4 a code of 5 can be
  // typed, and is refused here. A width of 0 sets no limit.
  if (longestCode_ && code.Code.size() > longestCode_) {
    ShowMsg("Kód může mít nejvýše " + FormatCzechPlural(longestCode_, { "%d znak.", "%d znaky.", "%d znaků." }));
    return false;
  }
  // Written back before the last check, so after a refusal the edit shows the code in the form in
  // which it was judged.
  QNE[keyColumn_].Set(code.Code);
  const QString fault = FindNewCodeFault({ .Table = row_.Table, .Code = code.Code, .Faculty = row_.PickerFaculty });
  if (!fault.isEmpty()) ShowMsg(fault);
  return fault.isEmpty();
}

void TFNumEdit::BokClick(TComponent*) {
  // Text still being typed must reach the row first, because the checks read most values from QNE
  // and not from the edits.
  Source.StoreTypedText();
  if (!Check()) return;
  try {
    // Not every table has these two columns, so each is set only if it is found. In a copied row
    // they replace what came from the source.
    if (Field* who = QNE.FindField("KDO")) who->Set(CurrentLogin);
    if (Field* when = QNE.FindField("DT")) when->Set(Clock());
    TrimDataSetFields(QNE);
    QNE.Post();
  } catch (const Error& error) {
    ShowMsg("Nepovedlo se uložit záznam: " + error.Text);
    return;  // the window still holds all that was typed
  }
  ModalResult = mrOk;
}

QString EditCodeListRow(const RowToEdit& row) {
  TFNumEdit window(row);
  // If the row cannot be read, no window is shown and the caller gets back the code it handed in.
  // A window left without saving gives "-1".
  if (!window.Open()) return row.Code;
  return window.ShowModal() == mrOk ? window.Code() : "-1";
}

// "TABLE CODE", or "TABLE" for a new row
static const Picture picture("FNumEdit", [](const QString& key) {
  PickerRequest request;
  request.Table = key.isEmpty() ? "USTAV" : key.section(' ', 0, 0);
  // Takes everything after the first space, so "OBOR AB 1" means the code "AB 1". A key without a
  // space gives an empty code and with it a new row.
  const QString code = key.section(' ', 1);
  auto* picker = new TFNum;
  // Opened first, because the table, its columns and the use of faculties are then asked of it.
  picker->Open(request);
  auto* window = new TFNumEdit({ .Table = picker->Table(),
                                 .Code = code,
                                 .Faculty = picker->HasFaculty() ? CurrentFaculty : QString(),
                                 .PickerFaculty = CurrentFaculty,
                                 .Columns = picker->Columns(),
                                 .FacultyInKey = picker->FacultyInKey(),
                                 .MayEdit = true,
                                 .New = code.isEmpty() });
  window->Open();
  return window;
});
