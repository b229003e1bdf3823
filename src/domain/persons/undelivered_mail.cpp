/*
 * Keeps the list of undelivered letters of one student or applicant and computes their dates.
 * RecordEditor drives the editing: Check validates and notes whether the row is new, Store stamps
 * and posts it, and SendUndeliveredNotice then mails the addressee about a new one. Marking a
 * letter as picked up bypasses the editor and updates the table directly. Apart from this, resting
 * the mouse on the attachment column starts a timer that opens a preview of the stored copy.
 */
#include "domain/persons/undelivered_mail.h"

#include "common/forms/form_entries.h"
#include "common/program_kind.h"
#include "common/sql/row_helpers.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/applicants/applicant_records.h"
#include "domain/documents/mail/templated_mail.h"
#include "domain/documents/window/document_preview.h"
#include "domain/validation/date_year_checks.h"
#include "platform/files/file_bytes.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "platform/ui/pictures.h"
#include "shell/faculty_parameters.h"
#include "shell/icon_message_windows.h"
#include "shell/record_editor.h"

namespace {

// A letter deposited on 1 March counts as delivered on 16 March (15 days) and is published until
// 14 April (29 days more).
constexpr int kDaysToDelivery = 15, kDaysPublished = 29, kPreviewDelay = 200;
// 50 << 20 is 52,428,800 bytes, the limit handed to LoadFile.
constexpr qint64 kLargestCopy = 50 << 20;

// The letter also starts the column names: S leads to SIDENT, U to UIDENT.
struct Addressee {
  QString Letter, Record, Person;  // Letter: S a study, U an application
};

struct TFNeZasil : TVanteroForm {
  UI(TOraQuery, QSuloz)
  UI(TDBGrid, GSuloz)
  UI(TPanel, PDetail)
  UI(TDBEdit, EditDULOZ, EditMULOZ, EditTEXT, EditDDORUC, EditDWEB)
  UI(TLabel, LPriloha)
  UI(TButton, btnNova, btnDelete, bNova, bOprava, bZrusit, bVyzvednuta, bStahnout, bUlozit, bNavrat, bZmiz)
  UI(TTimer, tmrViewDoc)

  TFNeZasil(const Addressee& to, const QString& name, bool mayEdit);

 private:
  void LayOut();
  void FollowRow();
  void DepositDateLeft();
  void PublishFromDelivery();
  bool Check();
  void Store();
  void SendUndeliveredNotice();
  void MarkPickedUp();
  void AttachFile();
  void SaveAttachment();
  void PointAt(const QPoint& point);

  const Addressee to_;
  // Set in Check and read in Store and SendUndeliveredNotice, since the dataset leaves its insert
  // state once it is posted.
  bool isNew_ = false;
  QDate deposited_;  // what the other dates were computed from
  // ID of the row whose copy is under the mouse, -1 when there is none.
  int pointedAt_ = -1;
  QPoint pointer_;
  std::unique_ptr<TFViewDoc> viewer_;
  // Stands after the controls and fields because its initializer takes their addresses, and so it
  // is also destroyed before them.
  RecordEditor editor_{ { .Rows = QSuloz,
                          .Key = "ID",
                          .Ok = bUlozit,
                          .Cancel = bNavrat,
                          .New = &bNova,
                          .Edit = &bOprava,
                          .Delete = &bZrusit,
                          .Grid = &GSuloz,
                          .Fields = &PDetail,
                          .FirstField = &EditDULOZ,
                          .Added =
                              [this] {
                                QSuloz[to_.Letter + "IDENT"].Set(to_.Record);
                                QSuloz["DULOZ"].Set(Clock().date());
                              },
                          .Save = { .Check = [this] { return Check(); },
                                    .Store = [this](QStringList&) { Store(); },
                                    .Afterwards = [this] { SendUndeliveredNotice(); },
                                    .Failure = "Záznam se nepodařilo uložit" },
                          .DeleteQuestion = "Zrušit vybraný záznam o zásilce",
                          .ModeChanged =
                              [this](bool) {
                                // Remembers the stored deposit date whenever the mode changes, so
                                // that merely passing through the field of an existing record does
                                // not count as a change.
                                deposited_ = QSuloz["DULOZ"].AsDay();
                                FollowRow();
                              } } };
};

void TFNeZasil::LayOut() {
  const Item fields = Lines({
      { Label("Datum uložení:"), Row({ EditDULOZ, Spring }) },
      { Label("Místo uložení:"), EditMULOZ },
      { Label("Popis zásilky:"), EditTEXT },
      { Label("Datum doručení:"), Row({ EditDDORUC, Label("Datum zveřejnění do:"), EditDWEB, Spring }) },
      { Label("Příloha:"), Row({ LPriloha, btnNova("N&ová"), btnDelete("&Smazat"), Spring }) },
  });
  Body({ Fill(GSuloz), Flow({ bVyzvednuta("&Vyzvednutá"), bStahnout("S&táhnout soubor") }), In(PDetail, { fields }),
         Buttons({ bNova("&Nová"), bOprava("Opr&ava"), bZrusit("Z&rušit") },
                 { bUlozit("&Uložit"), bNavrat("&Návrat"), bZmiz("&Zmiz") }) },
       720, 440);
  AsksAtEscape = false;
  for (TDBEdit* date : { &EditDULOZ, &EditDDORUC, &EditDWEB }) date->SetWidth(86);
  // The date follows from the delivery date in PublishFromDelivery and is not typed.
  EditDWEB.SetReadOnly(true);
  btnNova.SetHint("Nahraje přílohu ze souboru do databáze");
  btnDelete.SetHint("Odstraní přílohu z databáze");
  bStahnout.SetHint("Stáhne přílohu z databáze do souboru");
  GSuloz.AddColumn("DULOZ", "Datum uložení", 86, Align::Center);
  GSuloz.AddColumn("MULOZ", "Místo uložení", 150);
  GSuloz.AddColumn("TEXT", "Popis zásilky", 175);
  GSuloz.AddColumn("DDORUC", "Doručeno", 80);
  GSuloz.AddColumn("DWEB", "Zvěřejněno do", 86);
  GSuloz.AddColumn("DOCUMENT", "Příloha", 62, Align::Center);
  GSuloz.SetRowSelect(true);
  GSuloz.OnCellStyle = [](Field& field, CellStyle& style) {
    if (field.Name == "DOCUMENT") style.Text = field.IsNull() ? "" : "PDF";
  };
}

TFNeZasil::TFNeZasil(const Addressee& to, const QString& name, bool mayEdit)
    : TVanteroForm("FNeZasil", "Nedoručené zásilky - " + name), to_(to) {
  LayOut();
  // The nvl is needed because a comparison of null with 'T' is not true in SQL, and letters never
  // marked would drop out of the list.
  QSuloz.SetSql(
      "select * from SULOZ where " + to.Letter + "IDENT = :ID and nvl(VYZVEDL, '-') <> 'T' order by DULOZ, ID",
      { { "ID", to.Record } });
  RunQuery(QSuloz, "Chyba při načítání nedoručených zásilek: ");
  // Deleting does not pass through Store, so the check has to be repeated here.
  QSuloz.BeforeDelete = [this] { RequireOpenFile(to_.Record.toInt()); };
  bVyzvednuta.SetVisible(mayEdit);
  editor_.Start(mayEdit);
  editor_.Source.OnDataChange = [this](Field*) { FollowRow(); };

  EditDULOZ.OnExit = [this](TComponent*) { DepositDateLeft(); };
  EditDDORUC.OnExit = [this](TComponent*) { PublishFromDelivery(); };
  bVyzvednuta.OnClick = [this](TComponent*) { MarkPickedUp(); };
  bStahnout.OnClick = [this](TComponent*) { SaveAttachment(); };
  btnNova.OnClick = [this](TComponent*) { AttachFile(); };
  btnDelete.OnClick = [this](TComponent*) {
    // Empties only the field of the row being edited; the table keeps the copy until Store posts
    // the row.
    if (AskIcon("Skutečně si přejete odstranit přílohu ze záznamu?")) QSuloz["DOCUMENT"].Clear();
  };
  GSuloz.OnMouseMove = [this](TComponent*, const MousePoint& mouse) { PointAt(mouse.At); };
  // A point outside the grid stands for no cell. It cancels a waiting preview and hides an open
  // one when the mouse moves from the grid to the panel.
  PDetail.OnMouseMove = [this](TComponent*, const MousePoint&) { PointAt({ -1, -1 }); };
  tmrViewDoc.SetInterval(kPreviewDelay);
  tmrViewDoc.SetEnabled(false);
  tmrViewDoc.OnTimer = [this](TComponent*) {
    // Switched off first, so the preview opens once for each stay on a cell and not at every
    // interval.
    tmrViewDoc.SetEnabled(false);
    if (!viewer_) viewer_ = std::make_unique<TFViewDoc>();
    viewer_->InitPos(pointer_.x(), pointer_.y());
    ShowWaitAndRun("Vytvářím náhled na uloženou přílohu",
                   [this] { viewer_->Open(pointedAt_, ViewedDocument::UndeliveredMail); });
  };
}

// Runs on each data change and each change of mode, possibly before the query is open, hence the
// test of Active. An attachment can be removed only while editing, but downloaded or its letter
// marked as picked up only outside it, when the row holds no unsaved changes.
void TFNeZasil::FollowRow() {
  const bool attached = QSuloz.Active() && !QSuloz["DOCUMENT"].IsNull();
  LPriloha.SetText(attached ? "PDF" : "žádná");
  btnDelete.SetEnabled(attached && editor_.Editing());
  bStahnout.SetEnabled(attached && !editor_.Editing());
  bVyzvednuta.SetEnabled(!QSuloz.Empty() && !editor_.Editing());
}

void TFNeZasil::PublishFromDelivery() {
  if (editor_.Editing() && !QSuloz["DDORUC"].IsNull())
    QSuloz["DWEB"].Set(QSuloz["DDORUC"].AsDay().addDays(kDaysPublished));
}

// Dates that were computed or typed before are replaced only with the user's consent.
void TFNeZasil::DepositDateLeft() {
  const QDate day = QSuloz["DULOZ"].AsDay();
  const bool computed = !QSuloz["DWEB"].IsNull();
  // The exchange stores the new day even if the user then declines, so the same date is not asked
  // about twice. An unchanged day is skipped only if the dates are already there: a new record
  // with today's date preset still gets them, without a question.
  if (!editor_.Editing() || day.isNull() || (std::exchange(deposited_, day) == day && computed)) return;
  if (computed && !AskYesNo(QString("Změnili jste datum uložení.\r\nChcete přepočítat datum %1zveřejnění")
                                .arg(QSuloz["DDORUC"].IsNull() ? "" : "doručení a "),
                            true))
    return;
  QSuloz["DDORUC"].Set(day.addDays(kDaysToDelivery));
  // Must follow the line above, as the publication date is counted from the new delivery date.
  PublishFromDelivery();
}

bool TFNeZasil::Check() {
  TrimDataSetFields(QSuloz);
  isNew_ = QSuloz.State() == DatasetState::Insert;
  if (!CheckDateEdit({ EditDULOZ, "Datum uložení", true }) ||
      !CheckDateEdit({ EditDDORUC, "Datum doručení" }, { .After = Future::Allowed }))
    return false;
  // Without a delivery date there is nothing to compare. Both dates on the same day are accepted.
  return QSuloz["DDORUC"].IsNull() || QSuloz["DULOZ"].AsDay() <= QSuloz["DDORUC"].AsDay() ||
         Refuse({ EditDULOZ }, "Datum uložení nemůže být větší než datum doručení.");
}

void TFNeZasil::Store() {
  RequireOpenFile(to_.Record.toInt());
  if (isNew_) QSuloz["ID"].Set(0);
  QSuloz["KDO"].Set(CurrentLogin);
  QSuloz["DT"].Set(GetServerDateTime());
  QSuloz.Post();
}

void TFNeZasil::SendUndeliveredNotice() {
  // A later correction of the record sends no second e-mail.
  if (!isNew_ || !GetFacultyParams().pmMailNeZasilka) return;
  const bool student = to_.Letter == "S";
  QStringList causes;
  TemplatedMail mail{ .Application = student ? "student" : "uchazec",
                      .Template = student ? "nedorucena_zasilka_stud" : "nedorucena_zasilka_ucha",
                      .Faculty = CurrentFaculty,
                      .Tags = { { student ? "<sident>" : "<uident>", to_.Record } },
                      .Persons = { to_.Person },
                      .Errors = &causes };
  (student ? mail.Studies : mail.Applications) << to_.Record;
  // Each column becomes a tag of the template, for example <duloz> with the deposit date as text.
  for (const QString column : { "duloz", "muloz", "text", "ddoruc", "dweb" })
    mail.Tags.push_back({ "<" + column + ">", QSuloz[column].Text() });
  const QString whom = student ? "studentovi" : "uchazeči";
  // The record is already posted by now, so a failed e-mail is only reported and undoes nothing.
  ShowMsg(SendMailNG(mail) ? "Byl odeslán e-mail " + whom + " o nedoručené zásilce"
                           : "Odeslání e-mailu " + whom + " (nedoručená zásilka) se nezdařilo.");
}

void TFNeZasil::MarkPickedUp() {
  if (!AskYesNo("Označit vybranou zásilku jako VYZVEDNUTOU", true)) return;
  DbTransaction together;
  RequireOpenFile(to_.Record.toInt());
  // The row stays in the table. It leaves the list at the Refresh below, because the query passes
  // over letters with VYZVEDL = 'T'.
  Change("update SULOZ set VYZVEDL = 'T', KDO = :LOGIN, DT = trunc(sysdate) where ID = :ID",
         { { "LOGIN", CurrentLogin }, { "ID", QSuloz["ID"].Value() } }, "Záznam se nepodařilo označit.");
  together.Commit();
  GSuloz.SetFocus();
  QSuloz.Refresh();
}

void TFNeZasil::AttachFile() {
  TOpenDialog dialog;
  dialog.Filter = "*.PDF|*.PDF";
  // The file goes into the edited row and reaches the database when Store posts it.
  if (dialog.Execute()) QSuloz["DOCUMENT"].Set(LoadFile(dialog.FileName, kLargestCopy));
}

void TFNeZasil::SaveAttachment() {
  TSaveDialog dialog;
  dialog.Filter = "*.PDF|*.PDF";
  dialog.DefaultExt = "PDF";
  // The description is free text, so it is reduced to characters fit for a file name before being
  // offered as one.
  dialog.FileName = KeepFileNameChars(QSuloz["TEXT"].Text());
  if (!dialog.Execute()) return;
  SaveFile(dialog.FileName + (dialog.FileName.contains(".PDF") ? "" : ".PDF"), QSuloz["DOCUMENT"].AsBytes());
}

// The copy is shown while the mouse rests on its cell.
void TFNeZasil::PointAt(const QPoint& point) {
  const GridColumn* column = GSuloz.ColumnAt(point);
  int item = -1;
  if (const int row = GSuloz.RowAt(point); row >= 0 && column && column->FieldName == "DOCUMENT") {
    // The row under the mouse need not be the selected one, so the scope covers just the reading
    // of its fields.
    const Dataset::RowScope scope(QSuloz, row);
    if (!QSuloz["DOCUMENT"].IsNull()) item = QSuloz["ID"].AsInt();
  }
  // Kept current on each move, even within the same cell, so the preview opens where the mouse is
  // when the timer fires.
  pointer_ = GSuloz.ScreenArea().topLeft() + point;
  // Moving within one cell ends here and leaves the timer running. Going from the copy of letter 5
  // to that of letter 8 hides the first preview and starts the wait afresh.
  if (std::exchange(pointedAt_, item) == item) return;
  if (viewer_) viewer_->Hide();
  tmrViewDoc.SetEnabled(false);
  tmrViewDoc.SetEnabled(item >= 0);
}

}  // namespace

void ShowUndeliveredMail(Dataset& listRow, const QString& name, bool mayEdit) {
  const QString letter = AgendaLetter();
  // The letter becomes part of column names and of the query, so any other agenda has to stop
  // here.
  if (!IsOneOf(letter, "SU")) throw Error("Neznámý typ aplikace.");
  TFNeZasil({ letter, listRow[letter + "IDENT"].Text(), listRow[letter + "OIDENT"].Text() }, name, mayEdit).ShowModal();
}

// The key is that of a study, with 1 in its absence. The person stays empty.
static const Picture picture("FNeZasil", [](const QString& study) {
  return new TFNeZasil({ "S", study.isEmpty() ? "1" : study, {} }, "student", true);
});
