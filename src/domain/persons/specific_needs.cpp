/*
 * Runs the window of specific needs: the person's SSP consents, the records of needs and, for
 * students, the forms of functional diagnostics. Records are read from a database function and
 * written back by NeedsQuery through package procedures. RecordEditor drives new, edit, delete and
 * save and calls back into the window for defaults, checks and the look of the controls. A move in
 * the list reaches ShowRecord, which also rereads the forms when the study changes. Saving a new
 * need of a student goes on to the consent. Which records are listed depends on whether the window
 * was opened for a study, an application or the person alone.
 */
#include "domain/persons/specific_needs.h"

#include "common/program_kind.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/agenda/beside_list.h"
#include "domain/applicants/applicant_records.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/persons/consents_tab.h"
#include "domain/persons/person_host.h"
#include "domain/persons/typed_characters.h"
#include "domain/rules/consents.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"
#include "shell/program_variant.h"
#include "shell/record_editor.h"
#include "shell/session_registration.h"
#include "shell/session_state.h"

namespace {

// Used both for the cells of the grids and for the swatches of the legends, so the two agree.
constexpr Color kArchived{ 0xE3E3E3 }, kUnapproved{ 0xD1F6FF }, kOfStudy{ 0xDFFFDF };

// The package functions used here take the user and his role row as values, and this adds both to
// the query's own.
QVariantMap WithUser(QVariantMap values) {
  values.insert({ { "XOIDENT", CurrentUserId }, { "XXID", RoleRowId } });
  return values;
}

// Rows that the package gives are written through the package, which checks the user's right.
class NeedsQuery : public TOraQuery {
 public:
  using TOraQuery::TOraQuery;

 protected:
  // The rows come from a function joined with other tables, yet all columns may be set. Only those
  // named in Store are sent, so a value put into FAK_NAZEV, for example, would not be saved.
  bool Writable(const ResultColumn&) const override { return true; }
  // Nothing is done in the database when an edit begins or ends. A colleague's change is noticed
  // at saving, by RefuseNewer.
  void RowEditBegins() override {}
  void RowEditEnds() override {}
  void Remove() override { Call("DeleteZdravOmezeni", {}); }
  // An update sends the four columns the user can influence. An insert adds the owner and the
  // links to an application or study, which later updates leave alone, and puts the new key into
  // the row.
  void Store() override {
    QStringList columns{ "ZDRAVI", "SCHVALENO", "DPREZKOUSENI", "POZDRAVI" };
    if (State() != DatasetState::Insert) {
      // Must precede the update, which would otherwise overwrite a colleague's values.
      RefuseNewer(columns);
      return void(Call("UpdateZdravOmezeni", columns));
    }
    columns << "OIDENT"
            << "UWEBID"
            << "UIDENT"
            << "SIDENT";
    (*this)["ZOID"].Set(Call("InsertZdravOmezeni", columns));
  }

 private:
  // The procedure writes the whole record, also what a colleague has entered since it was read.
  void RefuseNewer(const QStringList& columns) {
    // Gives "select ZOZDRAVI, ZOSCHVALENO, ZODPREZKOUSENI, ZOPOZDRAVI from ...". The loop below
    // finds the columns by this order.
    const QString sql =
        "select ZO" + columns.join(", ZO") +
        " from table(pkg_zdravomez.VratZdravOmezeni(:XOIDENT, null, null, :XXID, null, null, null, null, :OWNER))"
        " where ZOID = :ID";
    ParamList values{ { "XOIDENT", CurrentUserId },
                      { "XXID", RoleRowId },
                      { "OWNER", (*this)["ZOOIDENT"].Value() },
                      { "ID", (*this)["ZOID"].Value() } };
    // Run beside the dataset, so the typed values stay in the row while the stored ones are
    // compared.
    const std::shared_ptr<RowSet> stored = Database().Run(sql, values, Name).Rows;
    const QString changed = "Záznam mezitím změnil jiný uživatel.";
    // No row means that the record was deleted or is no longer given to this user; there is
    // nothing newer to take over.
    if (stored->Count() == 0) throw Error(changed);
    // The comparison is with the row as it was read, not with what the user typed. If only the
    // note differs in the database, one line is reported, even when the user changed the date as
    // well.
    Cells now = before_;
    QStringList lines;
    for (int i = 0; i < int(columns.size()); ++i) {
      const Field& field = (*this)["ZO" + columns[i]];
      QByteArray& cell = now[size_t(field.Index())];
      if (stored->Cell(0, i) == cell) continue;
      cell = stored->Cell(0, i).toByteArray();
      const QString text = stored->Text(0, i);
      lines << field.Label + ": " + (text.isEmpty() ? "nyní nevyplněno" : "nyní \"" + text + '"');
    }
    if (lines.isEmpty()) return;
    // Has to come before the throw. The newer row is taken over so that saving again, as the
    // message offers, starts from the values the user has now been told about.
    TakeNewerRow(now);
    throw Error(changed + "\r\n" + lines.join("\r\n") +
                "\r\nZadané hodnoty nebyly uloženy; mají-li platit, uložte je znovu.");
  }

  // Returns the key of the record. Parameters are named after the columns.
  QVariant Call(const QString& procedure, const QStringList& columns) {
    // For an insert P_ID only brings the new key back; otherwise it names the record and returns
    // unchanged.
    ParamList params{ { "P_XOIDENT", CurrentUserId }, { "P_XXID", RoleRowId }, { "P_ID", (*this)["ZOID"].Value() } };
    if (State() == DatasetState::Insert) params["P_ID"].Direction = ParamDirection::Out;
    // A column is named without its prefix: "ZDRAVI" takes its value from ZOZDRAVI and passes it
    // as P_ZDRAVI.
    for (const QString& column : columns) params["P_" + column].Value = (*this)["ZO" + column].Value();
    Database().Call("PKG_ZDRAVOMEZ." + procedure.toUpper(), params);
    return params["P_ID"].Value;
  }
};

// The members are built in the order of their declaration: the consent setting is read from the
// database, then come the sources and the editor. The constructor body lays out the window and
// opens the data before the editor starts.
struct TFZdravOmez : TVanteroForm {
  UI(NeedsQuery, QZdravOmez)
  UI(TOraQuery, QSouhlas, QFD)
  UI(TDBGrid, GSouhlas, GZdravOmez, GFD)
  UI(TGroupBox, gbSouhlas, gbPotreby, gbFD)
  UI(TPanel, pEdit)
  UI(TLabel, LTyp, LDatum)
  UI(TDBEdit, EditZOZDRAVI, EditZODPREZKOUSENI, EditZOPOZDRAVI)
  UI(TEdit, eZdravi)
  UI(TSpeedButton, bZdravi)
  UI(TCheckBox, chSchvaleno, chBezMailu)
  UI(TShape, shStudium, shVyprsel, shArchiv, shNeschvaleno, shArchivFD, shNeschvalenoFD)
  UI(TButton, bNovy, bOprava, bSmazat, bOK, bNavrat, bZmiz)

  explicit TFZdravOmez(const NeedsOfPerson& needs);

 private:
  // True for work on students' records. It decides on the forms of diagnostics, the green consents
  // and the automatic consent.
  static bool OfStudents() { return Variant().Persons.KeepsRecords && !WorksOnApplications(); }
  void Arrange();
  void SetUpConsents();
  void SetUpGrids();
  void OpenConsents(const QString& study);
  void OpenRecords();
  void ShowRecord();
  void ShowMode(bool editing);
  void FillNewRecord();
  bool Check();
  bool CheckUnique();
  void CreateConsent();

  const NeedsOfPerson needs_;
  const bool consentChangeable_ = Value("select LZEMENIT from SOUHLAS where KOD = 'SSP'").toString() == "A";
  // Whether the current or last edit was of a new record. It must outlive the edit, because
  // CreateConsent asks for it after saving, when the row is no longer in the Insert state.
  bool fresh_ = false;
  // Empty until the first record is shown, so the first study differs from it whatever its number.
  std::optional<int> diagnosedStudy_;  // whose forms are shown
  DataSource consents_{ &QSouhlas }, forms_{ &QFD };
  // Only rows of the current faculty may be changed. FAK_KOD comes from the joins in OpenRecords,
  // so that query has to keep supplying it.
  RecordEditor editor_{ { .Rows = QZdravOmez,
                          .Key = "ZOID",
                          .Ok = bOK,
                          .Cancel = bNavrat,
                          .New = &bNovy,
                          .Edit = &bOprava,
                          .Delete = &bSmazat,
                          .Grid = &GZdravOmez,
                          .Fields = &pEdit,
                          .MayChange = [this] { return QZdravOmez["FAK_KOD"].Text() == CurrentFaculty; },
                          .Added = [this] { FillNewRecord(); },
                          .Save = { .Check = [this] { return Check(); }, .Afterwards = [this] { CreateConsent(); } },
                          .ModeChanged = [this](bool editing) { ShowMode(editing); } } };
  DataSource moves_{ &QZdravOmez };  // follows the editor, so that it has the last word on the buttons
};

TFZdravOmez::TFZdravOmez(const NeedsOfPerson& needs) : TVanteroForm("FZdravOmez", "Specifické potřeby"), needs_(needs) {
  Arrange();
  SetUpConsents();
  SetUpGrids();
  // For a study the record is the study itself, for an application the study comes from its
  // USIDENT, so needs.Record must be set there. Otherwise the consents are not narrowed to a
  // study.
  OpenConsents(needs.Kind == 'S'   ? needs.RecordId
               : needs.Kind == 'U' ? QString::number((*needs.Record)["USIDENT"].AsInt())
                                   : QString());
  OpenRecords();
  // RecordId is the number of the application here; its file is asked for before both saving and
  // deleting.
  if (needs.Kind == 'U')
    QZdravOmez.BeforePost = QZdravOmez.BeforeDelete = [this] { RequireOpenFile(needs_.RecordId.toInt()); };
  BindFields(*this, editor_.Source);
  BindCodeListEdit({ .Table = "ZDRAVI", .CodeEdit = &EditZOZDRAVI, .NameEdit = &eZdravi, .Picker = &bZdravi });
  moves_.OnDataChange = [this](Field*) { ShowRecord(); };
  editor_.Start(needs.MayEdit);
  // Comes after the editor's start, so that a variant that keeps no records does not offer a new
  // one.
  bNovy.SetVisible(needs.MayEdit && Variant().Persons.KeepsRecords);
}

void TFZdravOmez::Arrange() {
  const auto swatch = [](TShape& shape, Color color, const QString& meaning) -> Item {
    shape.SetGround(color);
    shape.SetHint(meaning);
    return shape;
  };
  const QString whose = OfStudents() ? "studenta" : WorksOnApplications() ? "uchazeče" : "uchazeče/studenta";
  const Items consents = { Fill(GSouhlas),
                           Legend({ swatch(shStudium, kOfStudy, "Platí pro aktuální studium"),
                                    swatch(shVyprsel, kArchived, "Vypršela platnost souhlasu") }),
                           Label(" Editace souhlasů SSP: osobní údaje " + whose + ", záložka \"Souhlasy\"") };
  const Item fields =
      Lines({
      { LTyp("Typ specifické potřeby"), Coded(EditZOZDRAVI, eZdravi, bZdravi) },
      { LDatum("Funkční diagnostika spec. potřeby provedena dne"), EditZODPREZKOUSENI,
        Row({ chSchvaleno("Schváleno"), chBezMailu("Potlačit zaslání e-mailu"), Spring }) },
      { Label("Poznámka"), EditZOPOZDRAVI },
  });
  const Items records = { Fill(GZdravOmez),
                          Legend({ swatch(shArchiv, kArchived, "Archivní záznamy"),
                                   swatch(shNeschvaleno, kUnapproved, "Neschválené specifické potřeby") }),
                          In(pEdit, { fields }) };
  const Items forms = { Fill(GFD),
                        Legend({ swatch(shArchivFD, kArchived, "Archivní záznamy"),
                                 swatch(shNeschvalenoFD, kUnapproved, "Neschválená funkční diagnostika") }) };
  Body({ Fill(In(gbSouhlas("Souhlasy SSP"), consents)), Fill(In(gbPotreby("Specifické potřeby"), records)),
         Fill(In(gbFD("Funkční diagnostika"), forms)),
         Buttons({ bNovy("No&vý"), bOprava("O&prava"), bSmazat("&Smazat") },
                 { bOK("&OK"), bNavrat("&Návrat"), bZmiz("&Zmiz") }) },
       860, 660);
  AsksAtEscape = false;  // the editor asks
  // Forms and the green legend make sense for students only; elsewhere ShowRecord does not read
  // the forms either.
  SetVisible({ gbFD, shStudium }, OfStudents());
  GZdravOmez.SetMinHeight(120);
  eZdravi.SetReadOnly(true);
  // Approval is not entered by hand: it follows from the date of the diagnosis in ShowRecord and
  // Check.
  chSchvaleno.SetEnabled(false);
  EditZODPREZKOUSENI.SetWidth(86);
  EditZODPREZKOUSENI.OnKeyPress = AcceptsDigitsAnd(".S");
  bNovy.SetHint(WorksOnApplications() ? "Nový záznam v rámci aktuální přihlášky."
                                      : "Nový záznam v rámci aktuálního studia.");
  chBezMailu.SetHint(
      "Pokud u studia není evidován žádný souhlas SSP, systém jej při založení\r\nnového záznamu o specifické potřebě automaticky vytvoří a odešle studentovi\r\ninformační e-mail. Touto volbou lze odeslání notifikace vypnout.");
}

void TFZdravOmez::SetUpConsents() {
  GSouhlas.AddColumn("TYPNAZEV", "Typ souhlasu", 220);
  GSouhlas.AddColumn("CSTAVTEXT", "Stav", 96);
  GSouhlas.AddColumn("DUDELENI", "Souhlasil", 120);
  GSouhlas.AddColumn("DODVOLANI", "Odvolal", 120);
  GSouhlas.AddColumn("COIDSID", "Platný pro", 90, Align::Center);
  GSouhlas.AddColumn("CFAKZKRSOUHLAS", "Fak. studia", 120);
  GSouhlas.SetDataSource(&consents_);
  // Green is applied after grey. A valid consent of the window's study is green throughout, an
  // expired one is grey with only the COIDSID cell green, so it can still be told apart.
  GSouhlas.OnCellStyle = [this](Field& field, CellStyle& style) {
    const bool expired = QSouhlas["EXPIRACE"].AsInt() == 1;
    const bool own = OfStudents() && !needs_.RecordId.isEmpty() && QSouhlas["SIDENT"].Text() == needs_.RecordId;
    if (expired) style.Ground = kArchived;
    if (own && (!expired || field.Name == "COIDSID")) style.Ground = kOfStudy;
  };
  QSouhlas.ReadOnly = true;
  QSouhlas.CalcFields = [this] { CalculateConsentTexts(QSouhlas); };
}

void TFZdravOmez::SetUpGrids() {
  GZdravOmez.AddColumn("FAK_NAZEV", "Fakulta", 140);
  GZdravOmez.AddColumn("ZOUIDENT", "Přihláška", 70, Align::Left);
  GZdravOmez.AddColumn("ZOSIDENT", "Studium", 70, Align::Left);
  GZdravOmez.AddColumn("ZOZDRAVI", "Typ", 50);
  GZdravOmez.AddColumn("ZOSCHVALENO", "Schváleno", 70, Align::Center);
  GZdravOmez.AddColumn("ZODPREZKOUSENI", "Diagnostika", 86, Align::Center);
  GZdravOmez.AddColumn("ZOPOZDRAVI", "Poznámka", 220);
  // A row replaced by a newer diagnosis is grey throughout. The unapproved colour comes second and
  // so wins in the two cells that concern approval.
  GZdravOmez.OnCellStyle = [this](Field& field, CellStyle& style) {
    if (QZdravOmez["AKTUALNI"].Text() == "N") style.Ground = kArchived;
    if (!QZdravOmez["ZOSCHVALENO"].AsFlag() && (field.Name == "ZOSCHVALENO" || field.Name == "ZODPREZKOUSENI"))
      style.Ground = kUnapproved;
  };
  GFD.AddColumn("SIDENT", "Studium", 70, Align::Left);
  GFD.AddColumn("DZALOZENI", "Založeno", 100);
  GFD.AddColumn("DIAGNOSTIKNAZEV", "Diagnostik", 170);
  GFD.AddColumn("DPDF", "Podepsáno", 100);
  GFD.AddColumn("SOUHLAS", "Souhlas", 60, Align::Center);
  GFD.AddColumn("DSOUHLAS", "Datum souhlasu", 100);
  GFD.AddColumn("SOUHLASUCIT", "Pro učitele", 70, Align::Center);
  GFD.SetDataSource(&forms_);
  GFD.OnCellStyle = [this](Field& field, CellStyle& style) {
    if (QFD["AKTUALNIFD"].Text() == "N") style.Ground = kArchived;
    // The ending matches SOUHLAS and DSOUHLAS but not SOUHLASUCIT, so just the consent and its
    // date are marked while the date is missing.
    if (QFD["DSOUHLAS"].IsNull() && field.Name.endsWith("SOUHLAS")) style.Ground = kUnapproved;
  };
  GFD.OnCellHint = [this](Field& field) {
    return field.Name == "SOUHLASUCIT" && field.AsFlag() ? QFD["UCITINFOSSP"].Text() : QString();
  };
  QFD.ReadOnly = true;
}

// ---- reading

void TFZdravOmez::OpenConsents(const QString& study) {
  // The aliases sc and s2s belong to the query inside OpenConsentsOverview, to which this
  // condition is added.
  Where condition("sc.KOD = 'SSP'");
  if (!study.isEmpty()) AddCondition(condition, Where{ "s2s.SIDENT = :STUDY", { { "STUDY", study.toInt() } } });
  OpenConsentsOverview(QSouhlas, needs_.PersonId.toInt(), condition);
}

void TFZdravOmez::OpenRecords() {
  // Of two diagnoses of the same type and study, dated 1 March 2020 and 5 September 2022, the
  // earlier gets 'N'. A record without a date neither becomes archival nor makes another one so,
  // as the comparison with null does not hold. Records without a study are compared among
  // themselves through the zero.
  const char sql[] = R"(
    with POTREBY as (
      select * from table(pkg_zdravomez.VratZdravOmezeni(:XOIDENT, null, null, :XXID, :SIDENT, :UIDENT, null, null, :ID)))
    select z.*, nvl(s.SFAK, p.UFAK) FAK_KOD, f.NAZEV FAK_NAZEV,
           case when exists (select 1 from POTREBY n
                              where n.ZOZDRAVI = z.ZOZDRAVI and nvl(n.ZOSIDENT, 0) = nvl(z.ZOSIDENT, 0)
                                and n.ZODPREZKOUSENI > z.ZODPREZKOUSENI) then 'N' else 'A' end AKTUALNI
      from POTREBY z
      left join STUDIUM s on s.SIDENT = z.ZOSIDENT
      left join PRIHLASKA p on p.UIDENT = z.ZOUIDENT
      left join FAK f on f.KOD = nvl(s.SFAK, p.UFAK)
     order by z.ZOZDRAVI, z.ZODPREZKOUSENI desc, z.ZOID)";
  // At most one of the two numbers is given and the other stays null; the person is passed in
  // either case.
  const auto record = [this](char kind) { return needs_.Kind == kind ? needs_.RecordId.toInt() : QVariant(); };
  QZdravOmez.SetSql(
      sql, WithUser({ { "SIDENT", record('S') }, { "UIDENT", record('U') }, { "ID", needs_.PersonId.toInt() } }));
  RunQuery(QZdravOmez, "Nelze otevřít tabulku ZDRAVOMEZ");
}

// During an edit the approval shows what the typed date will lead to, outside one what is stored.
void TFZdravOmez::ShowRecord() {
  if (!QZdravOmez.Active()) return;
  const bool diagnosed = !QZdravOmez["ZODPREZKOUSENI"].IsNull();
  const bool approved = QZdravOmez.Editing() ? diagnosed : QZdravOmez["ZOSCHVALENO"].AsFlag();
  chSchvaleno.SetChecked(approved);
  chSchvaleno.SetGround(approved ? clMoneyGreen : clBtnFace);
  if (QZdravOmez.Editing()) return;
  // A diagnosed need may not be deleted. The button is only switched off here, after the editor
  // has set it, so the editor's own refusals remain.
  if (diagnosed) bSmazat.SetEnabled(false);

  const int study = needs_.Kind == 'S' ? needs_.RecordId.toInt() : QZdravOmez["ZOSIDENT"].AsInt();
  // Moving between two records of the same study does not read the forms again. The first test
  // stops the evaluation, so outside students' work the remembered study is not touched.
  if (!OfStudents() || std::exchange(diagnosedStudy_, study) == study) return;
  // A form whose consent is older than the newest one among the listed forms is archival. One
  // without a consent date counts as current.
  const char sql[] = R"(
    with FORMULARE as (select * from table(pkg_zdravomez.VratFdForm(:XOIDENT, null, null, :XXID, :STUDY)))
    select f.SIDENT, f.DZALOZENI, o.ONAZEV DIAGNOSTIKNAZEV, f.DPDF, nvl(f.SOUHLAS, 'N') SOUHLAS, f.DSOUHLAS,
           nvl(f.SOUHLASUCIT, 'N') SOUHLASUCIT, f.UCITINFOSSP,
           case when f.DSOUHLAS < (select max(DSOUHLAS) from FORMULARE) then 'N' else 'A' end AKTUALNIFD
      from FORMULARE f
      left join OSOBAUZIV o on o.OIDENT = f.DIAGNOSTIK
     order by f.DZALOZENI desc, f.DSOUHLAS desc)";
  QFD.Close();
  QFD.SetSql(sql, WithUser({ { "STUDY", study } }));
  ExecQuery(QFD, { .Caption = "Nelze otevřít tabulku FDFORM" });
}

// ---- editing

void TFZdravOmez::ShowMode(bool editing) {
  // Set only when an edit begins; on its end the value is left for CreateConsent.
  if (editing) fresh_ = QZdravOmez.State() == DatasetState::Insert;
  // Once a diagnosis is stored the type is fixed. This is judged when the mode changes, so a date
  // typed during the edit does not lock the type.
  const bool typeOpen = editing && QZdravOmez["ZODPREZKOUSENI"].IsNull();
  EditZOZDRAVI.SetReadOnly(!typeOpen);
  bZdravi.SetVisible(typeOpen);
  chBezMailu.SetVisible(editing && fresh_ && OfStudents() && consentChangeable_);
  ShowRecord();
  if (!editing) return;
  // Reset for each edit, so that suppressing one e-mail does not carry over to the next record.
  chBezMailu.SetChecked(false);
  (fresh_ ? EditZOZDRAVI : EditZOPOZDRAVI).SetFocus();
}

// RecordId is stored as an application or as a study according to the kind of work, and the other
// link is left unset. The record starts unapproved, and Check decides anew at saving.
void TFZdravOmez::FillNewRecord() {
  QZdravOmez["ZOOIDENT"].Set(needs_.PersonId);
  QZdravOmez[WorksOnApplications() ? "ZOUIDENT" : "ZOSIDENT"].Set(needs_.RecordId);
  QZdravOmez["ZOSCHVALENO"].Set("N");
}

// Two needs of the same type may stand side by side only with different dates of diagnosis. The
// record itself is left out by its key.
bool TFZdravOmez::CheckUnique() {
  const char sql[] = R"(
    select count(*)
      from table(pkg_zdravomez.VratZdravOmezeni(:XOIDENT, null, null, :XXID, :SIDENT, :UIDENT, null, :UWEBID, :OIDENT))
     where ZOZDRAVI = :ZDRAVI and ZOID <> :ID and nvl(to_char(ZODPREZKOUSENI, 'dd.mm.yyyy'), '-') = :DIAGNOSED)";
  // The format has to agree with the to_char mask in the query: 5 March 2024 is "05.03.2024" on
  // both sides. A missing date becomes "-" on both, because nulls would not compare as equal and
  // two undated records would pass.
  const QString date = QZdravOmez["ZODPREZKOUSENI"].AsDay().toString("dd.MM.yyyy");
  QVariantMap values = WithUser({ { "ID", QZdravOmez["ZOID"].AsInt() }, { "DIAGNOSED", date.isEmpty() ? "-" : date } });
  // The values are named after the columns without their prefix, as in NeedsQuery, so the search
  // covers the same person and the same links as the record being saved.
  for (const QString column : { "SIDENT", "UIDENT", "UWEBID", "OIDENT", "ZDRAVI" })
    values[column] = QZdravOmez["ZO" + column].Value();
  if (Value(sql, values, "Nepodařil se dotaz do databáze").toInt() == 0) return true;
  const QString when = date.isEmpty() ? "s nevyplněným datem diagnostiky" : "s datem diagnostiky " + date;
  return Refuse({ EditZODPREZKOUSENI },
                LTyp.Caption() + ": zadaný kód (" + QZdravOmez["ZOZDRAVI"].Text() + ") " + when + " je již použit");
}

bool TFZdravOmez::Check() {
  // A locked type was checked when it was entered and is not looked up again, so an older code
  // does not prevent a change of the note.
  if (!EditZOZDRAVI.ReadOnly()) {
    if (!CheckFilled(EditZOZDRAVI, '"' + LTyp.Caption() + '"')) return false;
    if (!CodeExists({ .Table = "ZDRAVI", .Code = QZdravOmez["ZOZDRAVI"].Text() }))
      return Refuse({ EditZOZDRAVI }, LTyp.Caption() + ": zadaný kód není v číselníku");
  }
  const CheckedItem diagnosis{ EditZODPREZKOUSENI, '"' + LDatum.Caption() + '"' };
  if (!CheckDateEdit(diagnosis, { .After = Future::Refused })) return false;
  const QDate date = QZdravOmez["ZODPREZKOUSENI"].AsDay();
  // needs_.Earliest itself is still accepted; only a day before it is refused. An empty date is
  // allowed and means a need not yet diagnosed.
  if (!date.isNull() && date < needs_.Earliest) return Refuse(diagnosis, diagnosis.Label + ": Příliš nízké datum");
  if (!CheckUnique()) return false;
  TrimEntry(EditZOPOZDRAVI);
  // Left to the end, when no check can refuse any more, so a refused record keeps its previous
  // approval.
  QZdravOmez["ZOSCHVALENO"].Set(date.isNull() ? "N" : "A");
  return true;
}

// Runs after a successful save and does something only for a new need of a student. RecordId must
// therefore be a study here.
void TFZdravOmez::CreateConsent() {
  if (!fresh_ || !OfStudents()) return;
  // The mail goes out only if the consent type is changeable, because otherwise the box to
  // suppress it was not shown to the user.
  CreateSspConsent(
      { .Study = needs_.RecordId.toInt(), .SendMail = consentChangeable_ && !chBezMailu.Checked(), .Refresh = true });
  // Without a study the list is no longer narrowed, so it then holds the SSP consents of all the
  // person's studies, the new one among them.
  OpenConsents({});
}

}  // namespace

// The window exists just for this call; by the time ShowModal returns, everything has been saved
// or dropped through the editor.
void ShowSpecificNeeds(const NeedsOfPerson& needs) {
  NameWhoStandsIn();
  TFZdravOmez(needs).ShowModal();
}

// The key of the picture is that of a person.
static const Picture picture("FZdravOmez", [](const QString& key) {
  // Without a key the person with the lowest number among the records of needs is taken, and the
  // study with the highest number stands as the record.
  const QString person = key.isEmpty() ? Value("select min(ZOOIDENT) from ZDRAVOMEZ").toString() : key;
  const QVariant study = Value("select max(SIDENT) from STUDIUM where SOIDENT = :ID", { { "ID", person.toInt() } });
  return new TFZdravOmez({ .RecordId = study.toString(), .PersonId = person, .MayEdit = true });
});
