// Points of the examination's protocols: from a file into the protocols of one field ("Naplnění protokolu ze
// souboru..."), and from them into the exams of its applications ("Import bodů z protokolu do Uzk...").
#include <QRegularExpression>

#include "common/feature_switches.h"
#include "common/sql/sql_dialect.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/text_functions.h"
#include "domain/applicants/applicant_records.h"
#include "domain/applicants/exam_terms.h"
#include "domain/codelists/code_list_metadata.h"
#include "platform/one_of.h"
#include "platform/ui/dialogs.h"
#include "programs/applicant/admission/common_exam_parts.h"
#include "programs/applicant/admission/listed_applications.h"
#include "programs/applicant/admission/school_points.h"
#include "programs/applicant/tests/point_import_rules.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/applicant/window/list_commands.h"
#include "shell/grid_classes.h"
#include "shell/message_window.h"
#include "shell/rights.h"
#include "shell/session_state.h"

// Both the numbers of the file and the stored USTCISLO pass through here before they are compared
// in numbers_, so "00123" and "123" meet. A number made of zeros alone becomes empty.
static QString WithoutZeros(QString number) { return number.remove(QRegularExpression("^0+")); }

namespace {

// Begins with its own colon because it is appended straight to the protocol's key or to the
// applicant's name.
const QString kFormerProtocol = ": protokol je ze zkoušky předchozího oboru, přidělte nový termín a připravte nový";

// Fixed when the window is built. It decides which controls are shown and which half of
// bPracujClick runs.
enum class ProtocolPoints { FromFile, IntoApplications };

struct TrgZkData {  // a part of the examination that can be chosen
  // Kod comes from the field's UZKCASTn column when parts are coded; otherwise it is the made-up
  // text "Zk.n" and Zkratka stays empty.
  QString Kod, Zkratka;
  // From 1 to kExamParts. Column names such as UZK3 or MAXB3 are built from it, and as text it is
  // compared with UZKCIS in the protocols.
  int ZkCislo;
};

// One window for two jobs. The grid row gives the field, rgZk its part, and bPracujClick then
// either reads a file line by line into NUCHZKOUS (ImportPointsIntoProtocol, then ImportInto) or
// moves the points of a whole field into PRIHLASKA by one update (TransferPointsToApplications).
// Both jobs need former_ to be filled for the chosen part first, which is why FindFormerProtocols
// runs before they split.
struct TFUBImpo_Prot : FileImportDialog {
  UI(TOraQuery, qGrid)
  DataSource dsGrid{ &qGrid };
  UI(TDBGrid, DBGrid1)
  UI(TRadioGroup, rgZk, rgCast)
  UI(TCheckBox, chbVyplneno)
  UI(TLabel, LCelkem)
  UI(TButton, bNewImport)

  explicit TFUBImpo_Prot(ProtocolPoints mode);
  // False when the query of the fields has not opened; OpenProtocolPointsImport then does not show
  // the window.
  bool Opened() const { return qGrid.Active(); }

 private:
  bool FromFile() const { return mode_ == ProtocolPoints::FromFile; }
  void OpenCombinations();
  void ShowParts();
  void rgZkClick(TComponent*);
  void bPracujClick(TComponent*);
  void bNewImportClick(TComponent*);
  QString MissingText() const override;
  void ImportPointsIntoProtocol(const DataLine& line, const TrgZkData& part, int partialExam);
  void ImportInto(Dataset& application, const DataLine& line, const TrgZkData& part, int partialExam);
  bool MayTransfer(const TrgZkData& part);
  void TransferPointsToApplications(const TrgZkData& part);
  QString OfPresentField() const;  // a condition on the protocol "Z"
  void NoteFormerProtocols(const QVariantMap& field);
  bool AskWhetherProtocolsReplace(const QString& column, const QVariantMap& field) const;
  void NoteTooManyPoints(const TrgZkData& part, const QVariantMap& field);
  void NoteOtherPoints(const QString& column, const QVariantMap& field, bool replaces);
  void SumPartialExams(const TrgZkData& part, const QString& year);
  QueryRows SharedWithOthers(const TrgZkData& part, const QString& year);
  void FindFormerProtocols(const TrgZkData& part);
  bool IsCommon(const TrgZkData& part) const;
  QString OtherFieldOf(const QString& number, Dataset& application, const TrgZkData& part) const;
  void CopyCommonPart(QueryRows& before, const QString& column);
  void ListIncomplete(const TrgZkData& part, const QString& year);

  const ProtocolPoints mode_;
  // Runs parallel to the items of rgZk, so its ItemIndex is an index here. Whoever fills one must
  // fill the other in the same order.
  std::vector<TrgZkData> parts_;
  std::vector<int> partialExams_;  // in the order of rgCast
  // Handed to WhyTooEarly with each protocol and reset before a file is read, so nothing is
  // carried over from one file to the next.
  std::optional<bool> takesEarly_;
  QSet<QString> numbers_;  // of the file, without the zeros before them
  QSet<int> former_;       // applications whose protocol of the part is of a former field's examination
  int total_ = 0, ignored_ = 0;
};

// ---- the window

TFUBImpo_Prot::TFUBImpo_Prot(ProtocolPoints mode)
    : FileImportDialog("FUBImpo_Prot", mode == ProtocolPoints::FromFile ? "Import bodů do protokolu"
                                                                        : "Import bodů z protokolu do přihlášek"),
      mode_(mode) {
  NotFoundCaption = "Počet nenalezených čísel testu: ";
  chbVyplneno.SetText(FromFile() ? "Přerušit, jsou-li body již vyplněné a jsou rozdílné"
                                 : "Nevyplňovat, je-li zkouška již vyplněná");
  Body({ Fill(DBGrid1), Row({ Fill(rgZk(" Část přijímací zkoušky ")), Fill(rgCast(" Dílčí zkoušky ")) }), chbPrerus,
         chbVyplneno, LTextU, LError, Row({ Fill(LPocet), Fill(LCelkem) }),
         ImportButtons({ bNewImport("Nový import") }) },
       760, 560);
  if (!FromFile()) bPracuj.SetCaption("&Přenést body");
  AsksAtEscape = false;
  StopsAtDifference = &chbVyplneno;
  Choices = { &DBGrid1, &rgZk, &rgCast };
  const std::tuple<const char*, const char*, int> columns[] = {
    { "FAKULTA", "Fakulta", 60 }, { "DRUH2", "Druh studia", 120 }, { "FST2", "Forma", 100 },
    { "OBOR", "Obor", 80 },       { "OBOR2", "Název oboru", 260 },
  };
  for (const auto& [field, title, width] : columns) DBGrid1.AddColumn(field, title, width);
  DBGrid1.SetRowSelect(true);
  DBGrid1.SetDataSource(&dsGrid);
  qGrid.ReadOnly = true;
  chbPrerus.SetChecked(FromFile());
  SetVisible({ chbPrerus, rgCast, BPrerus, LError, LPocet, LCelkem }, FromFile());
  bNewImport.SetVisible(false);
  // A null field means that the row as a whole has changed, not one value in it. The handler is
  // set before OpenCombinations so that a change reported while the query opens is not lost.
  dsGrid.OnDataChange = [this](Field* field) {
    if (!field) ShowParts();
  };
  ON(rgZk, Click);
  ON(bPracuj, Click);
  ON(bNewImport, Click);
  OpenCombinations();
  ResetResults();
}

// The fields whose applications have protocols at the user's faculty and are seen by his role, with the parts that
// occur in these.
void TFUBImpo_Prot::OpenCombinations() {
  // An empty role filter adds no condition, so the user then sees all applications with protocols
  // at his faculty.
  const QString role = PrepareSql(CurrentRights.UFiltr[tbNUCHA]),
                seen = role.isEmpty() ? "" : " and A.UIDENT in (select UIDENT from NUCHA where " + role + ")";
  QStringList present;
  for (int part = 1; part <= kExamParts; ++part)
    present << QString("max(case when Z.UZKCIS = '%1' then 'A' end) JE%1").arg(part);
  // ZKCAST = 0 is the protocol of a whole part, higher values are its partial exams. Grouping by
  // UFID gives one row for a field with the flags JE1, JE2 and so on: JE2 is 'A' if at least one
  // application seen by the user has a protocol of part 2, otherwise null. The inner join to P
  // drops the fields without such protocols.
  qGrid.SetSql("select F.*, D.NAZEV DRUH2, S.NAZEV FST2, O.NAZEV OBOR2, P.* from FDOPARAM F join (select A.UFID, " +
                   present.join(", ") + R"(
      from NUCHZKOUS Z join PRIHLASKA A on A.UIDENT = Z.UIDENT
     where Z.FAKULTA = :FAK and Z.ZKCAST = 0)" +
                   seen + R"(
     group by A.UFID) P on P.UFID = F.FID
      left join DRUH D on D.KOD = F.DRUH left join FST S on S.KOD = F.FST left join OBOR O on O.KOD = F.OBOR
     order by F.FAKULTA, F.DRUH, F.FST, F.OBOR)",
               { { "FAK", CurrentFaculty } });
  ExecQuery(qGrid, { .Caption = "Nelze načíst protokoly o zkouškách" });
}

// Rebuilds the choice of parts for the current row of the grid. It clears the old lists even if
// there is no row, so a part of the previous field cannot remain selected by its index.
void TFUBImpo_Prot::ShowParts() {
  parts_.clear();
  partialExams_.clear();
  QStringList captions;
  for (int number = 1; number <= kExamParts && qGrid.Active() && !qGrid.Empty(); ++number) {
    if (!qGrid[QString("JE%1").arg(number)].AsFlag()) continue;
    const QString code =
        ExamPartsAreCoded ? qGrid[QString("UZKCAST%1").arg(number)].Text() : QString("Zk.%1").arg(number);
    // The field may have protocols of a part that has no code in its parameters; such a part is
    // not offered.
    if (code.isEmpty()) continue;
    // The reference is used up before the next round, where emplace_back may move the vector's
    // elements.
    const TrgZkData& part = parts_.emplace_back(
        TrgZkData{ code, ExamPartsAreCoded ? GetCodeListColumn("UZKCASTI", code, "ZKRATKA") : QString(), number });
    captions << (part.Zkratka.isEmpty() ? code : code + " - " + part.Zkratka);
  }
  rgZk.SetItems(captions);
  rgCast.SetItems({});
  LTextU.SetText({});
}

// The partial exams are looked up only for an import from a file. A transfer works with the whole
// part and needs just the label.
void TFUBImpo_Prot::rgZkClick(TComponent*) {
  if (rgZk.ItemIndex() < 0) return;
  const TrgZkData& part = parts_[size_t(rgZk.ItemIndex())];
  if (!FromFile()) return LTextU.SetText("Načtení bodů do: Zk. " + QString::number(part.ZkCislo));
  partialExams_.clear();
  QStringList names;
  // Ids and names are filled from the same ordered rows, so the position in rgCast finds the id in
  // partialExams_. ID closes the ordering and keeps it stable for exams of the same name.
  for (Dataset& exam : Rows("select ID, NAZEV from UZKCASTIDZK where UZKKOD = :KOD order by PORADI, NAZEV, ID",
                            { { "KOD", part.Kod } }, "Chyba při zjišťování částí dílčích zkoušek")) {
    partialExams_.push_back(exam["ID"].AsInt());
    names << exam["NAZEV"].Text();
  }
  rgCast.SetItems(names);
}

void TFUBImpo_Prot::bNewImportClick(TComponent*) {
  bPracuj.SetEnabled(true);
  rgZk.SetItemIndex(-1);
  rgCast.SetItems({});
  bNewImport.SetVisible(false);
}

// The number in brackets is the share of ignored lines. A number that belongs to another field
// raises both counters, so two unknown numbers and one such line give "3 (1)". With nothing to
// report, the text of the base dialog is used.
QString TFUBImpo_Prot::MissingText() const {
  if (Missing + ignored_ == 0) return FileImportDialog::MissingText();
  return QString("Počet nenalezených (ignorovaných) přihlášek/protokolů: %1 (%2)").arg(Missing).arg(ignored_);
}

void TFUBImpo_Prot::bPracujClick(TComponent*) {
  total_ = ignored_ = 0;
  ResetResults();
  LCelkem.SetText({});
  if (rgZk.ItemIndex() < 0) {
    rgZk.SetFocus();
    return void(ShowMsg("Vyberte část přijímací zkoušky"));
  }
  // A copy, not a reference: ShowParts empties parts_ whenever the grid reports another row, and
  // the part is needed until the end of the run.
  const TrgZkData part = parts_[size_t(rgZk.ItemIndex())];
  FindFormerProtocols(part);
  const QString protocol = DocumentsDir + "PROTOKOL.TXT";
  if (!FromFile()) {
    if (!MayTransfer(part)) return;
    LTextU.SetText("Uložení bodů do: Zk. " + QString::number(part.ZkCislo));
    const auto again = qScopeGuard([this] { bPracuj.SetEnabled(true); });  // after a failed statement, too
    return RunWithProtocol(protocol, "Soubor " + protocol + " nelze otevřít, spočítání bodů bylo zrušeno.",
                           [&] { TransferPointsToApplications(part); });
  }
  if (rgCast.ItemIndex() < 0) {
    rgCast.SetFocus();
    return void(ShowMsg("Vyberte dílčí zkoušku"));
  }
  const int partialExam = partialExams_[size_t(rgCast.ItemIndex())];
  TOpenDialog file;
  file.Title = "Otevření souboru s výsledky zkoušek";
  file.Filter = "Textový soubor|*.TXT|CSV soubor|*.CSV|CSV, TXT soubor|*.CSV;*.TXT|Libovolný soubor|*.*";
  file.DefaultExt = "TXT";
  file.FileName = "Body";
  file.InitialDir = DocumentsDir;
  if (!file.Execute()) return;
  numbers_.clear();
  takesEarly_.reset();
  try {
    // The file is gone through once in advance, because a line may have to be judged by a number
    // that comes later in it. ImportPointsIntoProtocol asks numbers_ whether the applicant's own
    // number for this field is also there.
    for (const QString& line : ReadDataLines(file.FileName)) numbers_ << WithoutZeros(DataLine(line).At(0));
  } catch (const Error&) {  // the import says why
  }
  ImportFile({ .Path = file.FileName, .Protocol = protocol, .HasHead = true },
             [&](const DataLine& line) { ImportPointsIntoProtocol(line, part, partialExam); });
  LCelkem.SetText("Celkový počet záznamů: " + QString::number(total_));
  bNewImport.SetVisible(!FoundProblem());
}

// Asked once for the whole field, so that the check of a single line is a mere look into a set.
// Only applications whose former protocols include the chosen part are kept.
void TFUBImpo_Prot::FindFormerProtocols(const TrgZkData& part) {
  former_.clear();
  for (const auto& [application, parts] :
       ProtocolsOfFormerField({ "a.UFID = :FID", { { "FID", qGrid["FID"].Value() } } }))
    if (parts.contains(part.ZkCislo)) former_ << application;
}

// ---- from a file into the protocols

void TFUBImpo_Prot::ImportPointsIntoProtocol(const DataLine& line, const TrgZkData& part, int partialExam) {
  const QString number = line.At(0);
  ++total_;
  // A line with a number but no points counts in the total and changes nothing. To take points
  // away, the file must say NULL, see ImportInto.
  if (line.From(1).isEmpty()) return;
  // The person's application for the chosen field, whichever of his applications the file names. Who has withdrawn may
  // have applied for it again.
  const QString round = ExaminationRound("UBEH", "UOBOR"), named = HasApplicationNumber("USTCISLO", "NUMBER");
  // The inner select finds the person, year and round by the number in whatever field; the outer
  // one takes his applications for the chosen field. The first row is the one used: the latest
  // year, then one not withdrawn, then the one that bears the number itself, and UIDENT settles
  // the rest.
  QueryRows found = Rows(R"(
    select UPRIJMENI || ' ' || UJMENO JMENO, UIDENT, UOIDENT, UFAK, USKR, UDRUH, UBEH, USPIS, USTCISLO, UFID from NUCHA
     where UFID = :FID and (UOIDENT, USKR, )" +
                             round + R"() in
           (select UOIDENT, USKR, )" +
                             round + " from PRIHLASKA where " + named +
                             ") order by USKR desc, decode(UZASTAVENEPRIJRIZ, 'A', 1, 0), case when " + named +
                             " then 0 else 1 end, UIDENT",
                         { { "FID", qGrid["FID"].Value() }, { "NUMBER", number } }, "Chyba při dotazu do přihlášek");
  const QString nobody = ": nenalezen uchazeč s tímto číslem přihlášky.";
  if (number.isEmpty()) return NotFound(ImportProtocol::Key("číslo přihlášky chybí!", 23) + nobody);
  if (found.Empty()) {  // the applicant is not of this field, or the number is mistyped
    // Tells a mistyped number from a number of another field. min(1) gives null when the present
    // admission does not know the number, and that is reported; a known one is only counted as
    // ignored, since a file may cover more fields than the chosen one.
    const QVariant known = Value("select min(1) from PRIHLASKA where " + named + " and " + OfPresentAdmission(),
                                 { { "NUMBER", number } }, "Chyba při dotazu do přihlášek");
    if (known.isNull()) return NotFound(ImportProtocol::Key(number) + nobody);
    ++Missing;
    ++ignored_;
    return ShowMissing();
  }
  // Compares the other rows with the first. Two persons in the same year make the line ambiguous
  // and nothing is written; a different person in an earlier year does not matter, as the first
  // row is of the latest year.
  for (int row = 1; row < found.Count(); ++row) {
    const QString year = found["USKR"].Text(), person = found["UOIDENT"].Text();
    const Dataset::RowScope other(found, row);
    if (found["USKR"].Text() == year && found["UOIDENT"].Text() != person)
      return Untouched(ImportProtocol::Key(number) + ": odpovídá více uchazečům, body nelze přiřadit");
  }
  // The label also serves as the store of the name: the checks and messages below and in
  // ImportInto read it back, so it must be set before them.
  LTextU.SetText(found["JMENO"].Text());
  if (const QString why = WhyOver(found, LTextU.Text()); !why.isEmpty())
    return Untouched(ImportProtocol::Key(number) + why);
  if (const QString other = OtherFieldOf(number, found, part); !other.isEmpty()) {
    ++Missing;
    ++ignored_;
    ShowMissing();
    if (!numbers_.contains(WithoutZeros(found["USTCISLO"].Text())))
      Note(ImportProtocol::Key(number) + ": " + LTextU.Text() + " má v souboru body jen za obor " + other +
           ", sem se nezapsaly");
    return;
  }
  ImportInto(found, line, part, partialExam);
}

// Who has applied for several fields sits a part that is not common for each of them. The other one for which he has
// won the points of the line; empty when they count here.
QString TFUBImpo_Prot::OtherFieldOf(const QString& number, Dataset& application, const TrgZkData& part) const {
  // A common part is taken once for all of a person's applications, so points under whichever of
  // his numbers count here.
  if (IsCommon(part)) return {};
  const QString named = HasApplicationNumber("a.USTCISLO", "NUMBER");
  // Looks at the person's applications of that year which bear the number, are not withdrawn and
  // whose field has this part. If the chosen field is among them, the case gives null and the
  // points count here. If there are none at all, min is null too, with the same result. Otherwise
  // the lowest UOBOR is returned as the field the points belong to.
  return Value(R"(
    select case when count(decode(a.UFID, :FID, 1)) = 0 then min(a.UOBOR) end
      from PRIHLASKA a join FDOPARAM f on f.FID = a.UFID
     where a.UOIDENT = :PERSON and a.USKR = :YEAR and nvl(a.UZASTAVENEPRIJRIZ, 'N') <> 'A' and )" +
                   named + R"( and :PART in (f.UZKCAST1, f.UZKCAST2, f.UZKCAST3, f.UZKCAST4,
                                             f.UZKCAST5, f.UZKCAST6, f.UZKCAST7, f.UZKCAST8))",
               { { "FID", application["UFID"].Value() },
                 { "PERSON", application["UOIDENT"].Value() },
                 { "YEAR", application["USKR"].Value() },
                 { "NUMBER", number },
                 { "PART", part.Kod } },
               "Chyba při dotazu do přihlášek")
      .toString();
}

void TFUBImpo_Prot::ImportInto(Dataset& application, const DataLine& line, const TrgZkData& part, int partialExam) {
  const QString number = line.At(0), key = ImportProtocol::Key(number);
  // NULL in upper or lower case stands for no points. A blank value does not get this far, because
  // the caller has already left the line out.
  const QString points = line.From(1).toUpper() == "NULL" ? QString() : PointsText(line.From(1));
  const QVariantMap record{ { "ID", application["UIDENT"].Value() },
                            { "SKR", application["USKR"].Value() },
                            { "PART", QString::number(part.ZkCislo) },
                            { "EXAM", partialExam } };
  // Shared by the select and the update, so that the row that was checked is the row that is
  // written. Both take its four values from record.
  const QString ofRecord = " where UIDENT = :ID and USKR = :SKR and UZKCIS = :PART and ZKCAST = :EXAM";
  QueryRows protocol = Rows("select BODY, DATUM from NUCHZKOUS" + ofRecord, record, "Chyba při dotazu do protokolů");
  if (protocol.Empty())
    return NotFound(key + ": nenalezen protokol pro obor " + qGrid["OBOR"].Text() + " s tímto číslem přihlášky ");

  if (const QString why = WhyTooEarly(LTextU.Text(), protocol["DATUM"].AsDay(), takesEarly_); !why.isEmpty())
    return Untouched(key + why);
  const QString stored = PointsText(protocol["BODY"].Text());
  // An empty protocol is no difference. Equal points are none either, but the line still goes on
  // to the update, which sets ZAMEK.
  if (!stored.isEmpty() && stored != points) {
    Different(key + ": uchazeč s tímto číslem přihlášky má jiné body (" + stored + ").");
    // If Different has ended the reading, this line must not be written any more. Otherwise the
    // new points replace the stored ones and the difference stays in the protocol of the import.
    if (!Reading()) return;
  }
  if (former_.contains(application["UIDENT"].AsInt())) return NotFound(key + kFormerProtocol);

  // This is about the applicant's file, judged by USPIS, and has nothing to do with ZAMEK, which
  // belongs to the single protocol and does not stop an import.
  const bool closed = IsApplicantFileElsewhere(application["USPIS"].Text());
  // A lock ("1") keeps the points when the protocols are prepared again. Only a file sets it, and another file corrects
  // it.
  if (closed) {
    ++ignored_;
    return NotFound(key + ": přihláška je uzamčena pro úpravy. Body nelze doplnit.", false);
  }
  // Too many points are only noted; the update below stores them all the same.
  if (const QString why = WhyTooMany(qGrid, record["ID"], part.ZkCislo, points.toDouble()); !why.isEmpty())
    Note(key + ": " + LTextU.Text() + why);
  QVariantMap values = record;
  values["BODY"] = PointsValue(points);
  Change("update NUCHZKOUS set BODY = :BODY, ZAMEK = '1'" + ofRecord, values,
         LTextU.Text() + " (číslo přihl.: " + number + "): nepodařilo se zapsat body za test.");
  ++Written;
}

// ---- from the protocols into the applications

// Debug accounts find the statement in a file.
int ChangeTraced(const QString& sql, const QVariantMap& values) {
  // Saved before it is run, so a statement that fails can be found in the file as well.
  if (IsDebugAccount()) {
    Query traced;
    traced.SetSql(sql, values);
    SaveDebugSql(traced, "Import bodu z protokolu", "txt");
  }
  return Change(sql, values, "Zápis bodů se nezdařil (3)");
}

// A condition on the application A: its points were those of the protocol, and somebody has put them right since.
static QString CorrectedSince(const QString& column) {
  // The protocol has 40. If ZZZL_PRIHLASKA has a row of the application with 40 and the
  // application now has 45, somebody has corrected it. Without such a row the 45 merely differs.
  // The condition needs the alias A outside and :PART among the values; the column name is put in
  // as text because it cannot be bound.
  return QString(R"(A.%1 is not null and exists (
    select 1 from NUCHZKOUS Z join ZZZL_PRIHLASKA J on J.UIDENT = Z.UIDENT and J.%1 = Z.BODY
     where Z.UIDENT = A.UIDENT and Z.USKR = A.USKR and Z.UZKCIS = :PART and Z.ZKCAST = 0 and Z.BODY <> A.%1))")
      .arg(column);
}

// Latecomers get their points by a run through the whole field.
bool TFUBImpo_Prot::AskWhetherProtocolsReplace(const QString& column, const QVariantMap& field) const {
  // When only empty columns are filled, no correction can be overwritten and there is nothing to
  // ask. The false does no harm in the update, as CorrectedSince concerns only columns that are
  // filled.
  if (chbVyplneno.Checked()) return false;
  const int corrected = Value("select count(*) from PRIHLASKA A where A.UFID = :FID and A.USKR = :SKR and " +
                                  OpenFileCondition("A.") + " and " + CorrectedSince(column),
                              field, "Zápis bodů se nezdařil (3)")
                            .toInt();
  // With no corrected application the answer is yes without a question.
  return corrected == 0 ||
         AskYesNo(
             QString(
                 "Počet přihlášek, kde jsou body převzaté z protokolu od té doby opravené, v přihlášce nebo v protokolu jiného oboru: %1\r\nPo odpovědi Ne jim opravené zůstanou. Chcete je přepsat body z tohoto protokolu")
                 .arg(corrected),
             true);
}

// Every save fills some parts from other columns, and a percentile is computed from points that have their own.
bool TFUBImpo_Prot::MayTransfer(const TrgZkData& part) {
  const QString field = qGrid["OBOR"].Text();
  // One application stands for the whole field, as DerivedParts is asked by faculty, kind, form
  // and field of study. Without an application this check is skipped.
  QueryRows application = Rows("select UFAK, UDRUH, UFST, UOBOR from PRIHLASKA where UFID = :FID and rownum = 1",
                               { { "FID", qGrid["FID"].Value() } }, "Zápis bodů se nezdařil (3)");
  if (!application.Empty() && DerivedParts(application).contains(part.ZkCislo))
    return !ShowMsg(QString("Zk.%1 se u oboru %2 počítá z jiných údajů přihlášky, body z protokolu se nepřevedly.")
                        .arg(part.ZkCislo)
                        .arg(field));
  // A part computed from other columns has been refused above. Where the part's points column is
  // not one of the UZK columns, UZK holds a percentile and the user may still decide to overwrite
  // it.
  return PointsColumn(qGrid, part.ZkCislo).startsWith("UZK") ||
         AskYesNo("U oboru " + field +
                      " je výsledkem této zkoušky percentil. Převod ho přepíše body z protokolu.\r\nChcete pokračovat",
                  true);
}

void TFUBImpo_Prot::TransferPointsToApplications(const TrgZkData& part) {
  const QString column = "UZK" + QString::number(part.ZkCislo);
  const QVariant field = qGrid["FID"].Value();
  // Applications of earlier years belong to the same field, and keep what their admission rested on.
  const QString year =
      Value(R"(
    select max(Z.USKR) from NUCHZKOUS Z join PRIHLASKA A on A.UIDENT = Z.UIDENT where A.UFID = :FID and Z.UZKCIS = :PART)",
            { { "FID", field }, { "PART", QString::number(part.ZkCislo) } }, "Zápis bodů se nezdařil (3)")
          .toString();
  QVariantMap values{ { "PART", QString::number(part.ZkCislo) }, { "FID", field }, { "SKR", year } };
  SumPartialExams(part, year);  // prepared again, a protocol has the points of the application in place of their sum
  // Asked after the sums are stored, because the count compares applications with the protocols of
  // the whole part, and before the transaction opens, so that it does not wait for an answer.
  const bool replaces = AskWhetherProtocolsReplace(column, values);
  DbTransaction together;  // a second run would not see which points are new
  // Read before the update, since CopyCommonPart needs the former points. The notes that follow
  // must come before it too: afterwards the replaced points could no longer be told.
  QueryRows before = SharedWithOthers(part, year);
  NoteOtherPoints(column, values, replaces);
  NoteTooManyPoints(part, values);
  NoteFormerProtocols(values);
  // Added only now, because the statements above do not use :LOGIN.
  values["LOGIN"] = CurrentLogin;
  // A protocol without points takes none away: they may have been won elsewhere, or stand in the person's protocol of
  // another field.
  const QString inProtocol =
      " from NUCHZKOUS Z where Z.UIDENT = A.UIDENT and Z.USKR = A.USKR and Z.UZKCIS = :PART and Z.ZKCAST = 0" +
      OfPresentField();
  // The same inProtocol stands in the set and in the exists; without the exists, applications with
  // no points in the protocol would be set to null. Take 45 in the application, corrected from the
  // protocol's 40: it stays 45 if the user has answered no, and also if only empty columns are
  // filled. Applications that already have the same points are updated and counted too, so taken
  // is not the number of changes.
  const int taken = ChangeTraced("update PRIHLASKA A set UVPRPREPOCITAT = 'A', UKDO = :LOGIN, UDT = sysdate, " +
                                     column + " = (select Z.BODY" + inProtocol +
                                     ") where A.UFID = :FID and A.USKR = :SKR and exists (select 1" + inProtocol +
                                     " and Z.BODY is not null) and " + OpenFileCondition() +
                                     (chbVyplneno.Checked() ? " and A." + column + " is null" : QString()) +
                                     (replaces ? QString() : " and not (" + CorrectedSince(column) + ")"),
                                 values);
  // Within the same transaction, so a failure here does not leave the field updated and the
  // persons' other applications behind.
  CopyCommonPart(before, column);
  together.Commit();
  ListIncomplete(part, year);
  ShowMsg(QString("Hotovo\r\nPočet přihlášek s body z protokolu: %1").arg(taken));
}

QString TFUBImpo_Prot::OfPresentField() const {
  QStringList former;
  for (const int application : former_) former << QString::number(application);
  // With no former protocols the condition is left out altogether, as an empty list in "not in" is
  // not valid SQL.
  return former.isEmpty() ? QString() : " and Z.UIDENT not in (" + former.join(", ") + ")";
}

void TFUBImpo_Prot::NoteFormerProtocols(const QVariantMap& field) {
  if (former_.isEmpty()) return;
  // Goes through the applications of the transferred year in order of their numbers, so former_
  // entries of other years are passed over.
  for (Dataset& one : Rows("select UIDENT, USTCISLO, UPRIJMENI || ' ' || UJMENO JMENO from NUCHA"
                           " where UFID = :FID and USKR = :SKR order by USTCISLO, UIDENT",
                           { { "FID", field["FID"] }, { "SKR", field["SKR"] } })) {
    if (former_.contains(one["UIDENT"].AsInt()))
      Note(ImportProtocol::Key(one["USTCISLO"].Text()) + ": " + one["JMENO"].Text() + kFormerProtocol);
  }
}

// Whoever has other points in his application than in the protocol, and which of them hold now.
void TFUBImpo_Prot::NoteOtherPoints(const QString& column, const QVariantMap& field, bool replaces) {
  // The condition on former protocols belongs to the join, not to the where: such an applicant
  // stays in the list as one without points in the protocol. nvl turns missing points into -1, so
  // 45 in the application against nothing in the protocol is listed as well, while a plain
  // comparison with null would drop it.
  QueryRows different = Rows(QString(R"(
    select A.USTCISLO, A.UPRIJMENI || ' ' || A.UJMENO JMENO, A.%1 PRED, Z.BODY, case when %4 then 'A' end OPRAVENO
      from NUCHA A left join NUCHZKOUS Z
        on Z.UIDENT = A.UIDENT and Z.USKR = A.USKR and Z.UZKCIS = :PART and Z.ZKCAST = 0%3
     where A.UFID = :FID and A.USKR = :SKR and A.%1 is not null and nvl(Z.BODY, -1) <> A.%1 and %2
     order by A.USTCISLO, A.UIDENT)")
                                 .arg(column, OpenFileCondition("A."), OfPresentField(), CorrectedSince(column)),
                             field, "Zápis bodů se nezdařil (3)");
  for (Dataset& one : different) {
    const QString was = PointsText(one["PRED"].Text()), now = PointsText(one["BODY"].Text());
    const QString who = ImportProtocol::Key(one["USTCISLO"].Text()) + ": " + one["JMENO"].Text();
    if (now.isEmpty()) {
      Note(who + " nemá body v protokolu, v přihlášce zůstává " + was);
    } else {
      // Repeats the last two conditions of the update in TransferPointsToApplications. If one of
      // them changes, this must change with it, or the note will say the opposite of what happens.
      const bool stays = chbVyplneno.Checked() || (!replaces && one["OPRAVENO"].AsFlag());
      Note(who + " má v protokolu " + now + ", v přihlášce " + (stays ? "zůstává " : "bylo ") + was);
    }
  }
}

void TFUBImpo_Prot::NoteTooManyPoints(const TrgZkData& part, const QVariantMap& field) {
  // The select narrows the field down to those above its MAXB value; if that value is null, nobody
  // is selected. WhyTooMany then decides for the single applicant and may find nothing wrong. The
  // points are transferred in any case.
  for (Dataset& one : Rows(R"(
         select A.UIDENT, A.USTCISLO, A.UPRIJMENI || ' ' || A.UJMENO JMENO, Z.BODY
           from NUCHA A join NUCHZKOUS Z on Z.UIDENT = A.UIDENT and Z.USKR = A.USKR and Z.UZKCIS = :PART and Z.ZKCAST = 0
          where A.UFID = :FID and A.USKR = :SKR and Z.BODY > :MOST
          order by A.USTCISLO, A.UIDENT)",
                           { { "PART", field["PART"] },
                             { "FID", field["FID"] },
                             { "SKR", field["SKR"] },
                             { "MOST", qGrid["MAXB" + QString::number(part.ZkCislo)].Value() } })) {
    const QString why = WhyTooMany(qGrid, one["UIDENT"].Value(), part.ZkCislo, one["BODY"].AsNumber());
    if (!why.isEmpty()) Note(ImportProtocol::Key(one["USTCISLO"].Text()) + ": " + one["JMENO"].Text() + why);
  }
}

// Where every partial exam has its points, the part has their sum.
void TFUBImpo_Prot::SumPartialExams(const TrgZkData& part, const QString& year) {
  // Used three times in the update below, for the sum, for the check that there are partial exams
  // at all and for the check that none of them lacks points. With 10 and 15 the part gets 25. With
  // 10 and null it keeps what it had, whereas sum alone would skip the null and give 10.
  const QString partial = R"( from NUCHZKOUS P where P.UIDENT = W.UIDENT and P.USKR = W.USKR and P.UZKCIS = W.UZKCIS
                                and P.ZKCAST > 0)";
  ChangeTraced("update NUCHZKOUS W set BODY = (select sum(P.BODY)" + partial + R"()
     where W.UZKCIS = :PART and W.ZKCAST = 0 and W.USKR = :SKR
       and W.UIDENT in (select UIDENT from PRIHLASKA where UFID = :FID and USKR = :SKR)
       and exists (select 1)" +
                   partial + ") and not exists (select 1" + partial + " and P.BODY is null)",
               { { "PART", QString::number(part.ZkCislo) }, { "SKR", year }, { "FID", qGrid["FID"].Value() } });
}

// It is taken once for all applications of a person.
bool TFUBImpo_Prot::IsCommon(const TrgZkData& part) const {
  // Parts without codes are not in the code list, so none of them is common.
  return ExamPartsAreCoded && GetCodeListColumn("UZKCASTI", part.Kod, "SPOLECNA") == "A";
}

// The applications of the field whose persons have others, where these may have the part in common.
QueryRows TFUBImpo_Prot::SharedWithOthers(const TrgZkData& part, const QString& year) {
  // For a part that is not common, :COMMON is 0 and no row comes back, which makes CopyCommonPart
  // end at once. Whole rows are read because CommonPartsCopy is given the application, not just
  // its points.
  return Rows(R"(
    select * from PRIHLASKA
     where UFID = :FID and USKR = :SKR and :COMMON = 1
       and (UOIDENT, USKR) in (select UOIDENT, USKR from PRIHLASKA group by UOIDENT, USKR having count(*) > 1)
     order by UIDENT)",
              { { "FID", qGrid["FID"].Value() }, { "SKR", year }, { "COMMON", int(IsCommon(part)) } });
}

// As when each of them is saved: the former points tell which of the others have them, and are corrected, too.
void TFUBImpo_Prot::CopyCommonPart(QueryRows& before, const QString& column) {
  if (before.Empty()) return;
  // The points after the update, by UIDENT. The rows in before still hold the former ones.
  QHash<QString, QVariant> now;
  for (Dataset& row : Rows("select UIDENT, " + column + " BODY from PRIHLASKA where UFID = :FID and USKR = :SKR",
                           { { "FID", before["UFID"].Value() }, { "SKR", before["USKR"].Value() } }))
    now[row["UIDENT"].Text()] = row["BODY"].Value();
  QStringList notes;
  for (Dataset& application : before) {
    const QVariant points = now.value(application["UIDENT"].Text());
    if (points.isNull()) continue;  // a protocol takes none away
    // Puts the new points into the old row, so that it knows both values while CommonPartsCopy is
    // built. With 30 before and 42 now the column is passed on as changed; with 42 both times the
    // list is empty.
    application[column].Set(points);
    const CommonPartsCopy others(application, application[column].Changed() ? QStringList{ column } : QStringList());
    // The update has already stored the points of this application, so the edit of the row is
    // dropped and only the others are stored.
    application.Cancel();
    others.Store(notes);
  }
  for (const QString& note : notes) Note(note);
}

void TFUBImpo_Prot::ListIncomplete(const TrgZkData& part, const QString& year) {
  const int exams = Value("select count(*) from UZKCASTIDZK where UZKKOD = :KOD", { { "KOD", part.Kod } },
                          "Kontrola chybějících dat 1.")
                        .toInt();
  // Counts the partial exams that have points and compares them with the number the part should
  // have. Of three exams, an applicant with two is listed. One with none is not, because the where
  // removes his rows before they are grouped.
  QueryRows incomplete = Rows(R"(
    select A.USTCISLO, A.USPIS
      from PRIHLASKA A join NUCHZKOUS Z on Z.UIDENT = A.UIDENT and Z.USKR = A.USKR
     where A.UFID = :FID and A.USKR = :SKR and Z.UZKCIS = :PART and Z.ZKCAST > 0 and Z.BODY is not null
     group by A.UIDENT, A.USTCISLO, A.USPIS
    having count(*) < :EXAMS
     order by A.USTCISLO, A.UIDENT)",
                              { { "FID", qGrid["FID"].Value() },
                                { "SKR", year },
                                { "PART", QString::number(part.ZkCislo) },
                                { "EXAMS", exams } },
                              "Kontrola chybějících dat 2.");
  if (incomplete.Empty()) return;
  const QString heading =
      QString("Čísla přihlášek s nekompletními body v protokolu (fak.: %1, druh: %2, FST: %3, obor: %4)")
          .arg(qGrid["FAKULTA"].Text(), qGrid["DRUH"].Text(), qGrid["FST"].Text(), qGrid["OBOR"].Text());
  Note(heading);
  // Underlines the heading with as many dashes as it has characters.
  Note(QString(heading.size(), '-'));
  for (Dataset& application : incomplete) {
    // An empty USPIS counts as open, too; the others get a remark that the application is locked.
    const bool open = IsOneOf(application["USPIS"].Text(), "OPR") || application["USPIS"].IsNull();
    Note(PadOrCut(application["USTCISLO"].Text(), 10) + (open ? "" : " - přihláška je uzamčena pro úpravy"));
  }
}

// The selection of applicants is refreshed after the window closes, and also when it could not be
// opened.
void OpenProtocolPointsImport(ProtocolPoints mode) {
  TFUBImpo_Prot window(mode);
  if (window.Opened()) window.ShowModal();
  RefreshApplicantSelection();
}

}  // namespace

// Ties the two menu commands to the same window, each in its own mode.
static const ApplicantCommands commands([](TFUchazec& f) {
  f.MCistBodyProt.OnClick = [](TComponent*) { OpenProtocolPointsImport(ProtocolPoints::FromFile); };
  f.MImportBodyProt.OnClick = [](TComponent*) { OpenProtocolPointsImport(ProtocolPoints::IntoApplications); };
});

// Makes a new window in the mode that reads a file, the one in which all its controls for the
// import are visible.
static const ApplicantPicture picture("FUBImpo_Prot",
                                      [](TFUchazec&) { return new TFUBImpo_Prot(ProtocolPoints::FromFile); });
