/*
 * Shows the photograph and the card coupons of the student on whom the main window stands, and
 * replaces, exports, deletes or prints that photograph. ShowStudentPhoto makes the window on first
 * use, adds the wanted panel and passes the student to Follow, which loads the visible panels;
 * FollowWithPhotoWindow repeats this for a window that is open. A coupon in edit stops the
 * loading, and CouponEditChanged makes up for it. New pictures are chosen in a separate dialog and
 * stored through photo_store.
 */
#include "domain/persons/photo_window.h"

#include <QFileInfo>
#include <QImage>

#include "common/sql/statements.h"
#include "common/workstation_settings.h"
#include "domain/agenda/beside_list.h"
#include "domain/agenda/list_way.h"
#include "domain/letters/prints/student_card.h"
#include "domain/persons/card_coupons.h"
#include "domain/persons/person_opening_modes.h"
#include "domain/persons/photo_store.h"
#include "platform/drawing/photograph.h"
#include "platform/files/file_bytes.h"
#include "platform/printing/printer.h"
#include "platform/ui/pictures.h"
#include "shell/form_edit_modes.h"
#include "shell/main_window.h"
#include "shell/message_window.h"
#include "shell/session_state.h"
#include "shell/window_list_window.h"

namespace {

// For display only; printing decodes the stored bytes again without this bound.
constexpr QSize kShownSize(900, 900);

struct TFObrNovy : TVanteroForm {
  UI(TImage, IObrNovy)
  UI(TButton, BSoubor, BOK, BNavrat)
  TOpenDialog OpenDialog;

  explicit TFObrNovy(const QString& proposed);
  void ChooseFile();
};

TFObrNovy::TFObrNovy(const QString& proposed) : TVanteroForm("FObrNovy", " Vyhledání nové fotografie studenta") {
  Body({ Fill(IObrNovy), Buttons({ BSoubor("Načíst &soubor") }, { BOK("&OK"), BNavrat("&Návrat") }) }, 380, 300);
  IObrNovy.SetStretch(true);
  // OK stays disabled until a picture has been read, so a result of mrOk implies a readable file.
  BOK.SetEnabled(false);
  BOK.ModalResult = mrOk;
  BSoubor.OnClick = [this](TComponent*) { ChooseFile(); };
  OpenDialog.Title = "Otevření souboru s obrázkem";
  OpenDialog.Filter = "Bitmapa|*.BMP|JPEG|*.JPG";
  OpenDialog.FilterIndex = 2;
  OpenDialog.DefaultExt = "JPG";
  OpenDialog.FileName = proposed;
}

// The folder chosen last is kept for the run of the program; PAUIV of the current faculty is used
// until there is one.
void TFObrNovy::ChooseFile() {
  static QString lastFolder;
  OpenDialog.InitialDir =
      !lastFolder.isEmpty()
          ? lastFolder
          : Value("select PAUIV from PARAMS where PATAG = :FAK", { { "FAK", CurrentFaculty } }).toString();
  if (!OpenDialog.Execute()) return;
  lastFolder = QFileInfo(OpenDialog.FileName).absolutePath();
  // Withdrawn before reading, because ReadPhotoFile throws on a refused file while
  // OpenDialog.FileName already names it. The refused file then cannot be confirmed.
  BOK.SetEnabled(false);
  IObrNovy.SetPicture({});
  IObrNovy.SetPicture(ReadPhotoFile(LoadFile(OpenDialog.FileName)));
  BOK.SetEnabled(true);
  BOK.SetFocus();
}

// Empty when the user confirmed no picture.
QString FindNewPhotoFile(const QString& proposed) {
  TFObrNovy window(proposed);
  // Deferred so that the file dialog opens over the shown window. The window lives on this
  // function's stack, so the callback first checks that it still exists.
  Later([&window, alive = window.Life()] {
    if (!alive.expired()) window.ChooseFile();
  });
  return window.ShowModal() == mrOk ? window.OpenDialog.FileName : QString();
}

// A negative CardPrinterIndex means that none has been chosen yet. Cancelling returns false and
// keeps the earlier choice.
bool ChooseCardPrinter() {
  Printer printer;
  if (CardPrinterIndex >= 0) printer.SetIndex(CardPrinterIndex);
  if (!AskForPrinter(printer)) return false;
  CardPrinterIndex = printer.Index();
  return true;
}

struct TFObrazek : TVanteroForm, CardCoupons {
  UI(TPanel, PanelFoto)
  UI(TImage, Foto)
  UI(TButton, BNoveFoto, BUlozFoto, BZrusFoto, BTisk, BPSD, BZmiz)
  UI(TSpeedButton, Bprior, Bnext)

  TFObrazek();
  void AddPanel(PhotoPanel panel);
  void Follow(const PhotoSubject& subject);

 private:
  void LoadPhoto();
  void Step(bool forward);
  void BNoveFotoClick(TComponent*);
  void BUlozFotoClick(TComponent*);
  void BZrusFotoClick(TComponent*);
  void BTiskClick(TComponent*);

  // The student last announced. During a coupon edit it can be ahead of what the window shows,
  // since Follow stores it before it returns early.
  PhotoSubject subject_;
  StoredPhoto photo_;
};

// Remains set after the window is closed, which is why FollowWithPhotoWindow also tests Visible().
TFObrazek* shown = nullptr;

TFObrazek::TFObrazek() : TVanteroForm("FObrazek", "Fotografie studenta") {
  const Item commands = Col({ BNoveFoto("&Nová"), BUlozFoto("U&ložit"), BZrusFoto("Zr&ušit"), BTisk("Tisk &průkazu"),
                              BPSD("&Tiskárna"), Spring });
  Body({ Fill(In(PanelFoto, { Fill(Row({ Fill(Foto), commands })) })), Fill(CouponsPanel()),
         Buttons({ Bprior, Bnext }, { BZmiz("&Zmiz") }) },
       500, 320);
  ClosesWithMainWindow = true;
  SetPosition(DesktopArea().left(), DesktopArea().top());
  SetUpCoupons();
  // Both panels start hidden; AddPanel reveals the one that was asked for.
  SetVisible({ PanelFoto, PanelKupony }, false);
  Foto.SetStretch(true);
  Foto.SetMinHeight(180);
  Foto.SetText("bez fotografie");
  Bprior.SetSymbol(Symbol::Up);
  Bprior.SetHint("Předchozí student (Ctrl+Nahoru)");
  Bnext.SetSymbol(Symbol::Down);
  Bnext.SetHint("Další student (Ctrl+Dolů)");

  ON(BNoveFoto, Click);
  ON(BUlozFoto, Click);
  ON(BZrusFoto, Click);
  ON(BTisk, Click);
  BPSD.OnClick = [](TComponent*) { ChooseCardPrinter(); };
  Bprior.OnClick = Bnext.OnClick = [this](TComponent* sender) { Step(sender == &Bnext); };
  KeepCommandsBesideList(*this, [this] { return EditsCoupon(); });
  // Runs at both ends of a coupon edit. At the start Follow returns early; at the end it loads the
  // student announced meanwhile. The photograph's panel is disabled in between, so its commands
  // cannot act on a student who is not shown.
  CouponEditChanged = [this] {
    SetEnabled({ PanelFoto, Bprior, Bnext, BZmiz }, !EditsCoupon());
    Follow(subject_);
  };
  OnCloseQuery = [this] { return MayCloseInMode(EditsCoupon()); };
  // The next opening thus starts with just the panel that is asked for.
  OnClose = [this] { SetVisible({ PanelFoto, PanelKupony }, false); };
  OnKeyDown = [this](TComponent*, KeyStroke& key) {
    if (key.Code == keyF9 && key.Plain()) TFOkna::Ukaz(this);
    if (key.Ctrl && !key.Shift && !key.Alt && (key.Code == keyUp || key.Code == keyDown))
      Step(std::exchange(key.Code, 0) == keyDown);
  };
}

// Moves the record of the main window and loads nothing here; the new student comes in through
// Follow.
void TFObrazek::Step(bool forward) {
  if (!HostMainWindow || !MayLeaveRecord(EditsCoupon() || HostMainWindow->Editing())) return;
  forward ? HostMainWindow->NextRecord() : HostMainWindow->PriorRecord();
  BringToFront();
}

void TFObrazek::AddPanel(PhotoPanel panel) {
  TPanel& added = panel == PhotoPanel::Photo ? PanelFoto : PanelKupony;
  if (added.Visible()) return;
  added.SetVisible(true);
  // The second panel of an open window needs room: a height of 320 grows by 213 to 533. A window
  // not shown yet keeps its size.
  if (Visible()) SetSize(Width(), Height() + Height() * 2 / 3);
}

// A coupon that is being entered keeps its student; the window catches up afterwards.
void TFObrazek::Follow(const PhotoSubject& subject) {
  subject_ = subject;
  if (EditsCoupon()) return;
  SetCaption(subject.Person ? subject.FirstName + " " + subject.Surname + " - " + subject.BirthNumber
                            : QString("Fotografie studenta"));
  SetVisible({ BTisk, BPSD }, IsRestrictedMode);
  SetVisible({ BNoveFoto, BZrusFoto }, subject.MayEdit);
  // Hidden panels are not loaded, so a panel has to be added before Follow is called.
  if (PanelKupony.Visible()) LoadCoupons(subject);
  if (PanelFoto.Visible()) LoadPhoto();
}

void TFObrazek::LoadPhoto() {
  photo_ = {};
  Foto.SetPicture({});
  const auto enable = qScopeGuard([this] {  // a damaged photograph can still be replaced or deleted
    const bool has = !photo_.Bytes.isEmpty();
    BNoveFoto.SetEnabled(!ParOsFoto && subject_.Person);
    BZrusFoto.SetEnabled(has && !ParOsFoto);
    SetEnabled({ BUlozFoto, BTisk, BPSD }, has);
  });
  Attempt([this] {
    // Assigned before the picture is decoded, so if decoding fails the bytes are still there and
    // the guard enables the buttons that need them.
    photo_ = LoadLargePhoto(subject_.Person);
    if (!photo_.Bytes.isEmpty()) Foto.SetPicture(ReadPicture(photo_.Bytes, kShownSize));
  });
}

void TFObrazek::BNoveFotoClick(TComponent*) {
  const QString file = FindNewPhotoFile(PhotoFileName(subject_.Person, subject_.BirthNumber, true));
  if (file.isEmpty()) return;
  // The type comes from the ending of the file, "photo.jpg" giving "JPG". LoadPhoto then reads the
  // stored picture back instead of trusting the dialog's copy.
  StorePhotoFile(subject_.Person, file, QFileInfo(file).suffix().toUpper());
  LoadPhoto();
  if (RunningProgram == 'S') CloseShownPerson();
}

void TFObrazek::BUlozFotoClick(TComponent*) {
  // Proposes the birth number as the name, or the person's number when there is none, with the
  // stored type as the ending.
  const std::optional<QString> file =
      ChooseSaveFile({ .DefaultExt = photo_.Type,
                       .Filter = "Bitmapa (*.bmp)|*.BMP|JPEG (*.jpg)|*.JPG|Libovolný (*.*)|*.*",
                       .Title = "Výběr adresáře pro uložení fotografie",
                       .FileName = PhotoFileName(subject_.Person, subject_.BirthNumber, false) + "." + photo_.Type,
                       .FilterIndex = photo_.Type == "JPG" ? 2 : 1 });
  if (file) ExportPhoto(photo_, *file);
}

void TFObrazek::BZrusFotoClick(TComponent*) {
  if (!AskYesNo("Opravdu chcete tuto fotografii zrušit", true)) return;
  // Without a condition on FSIZE the small picture goes too, along with the card's letter and code
  // kept in the row.
  Change("delete from STUDFOTO where OIDENT = :ID", { { "ID", subject_.Person } });
  LoadPhoto();
}

// Every new card of a person gets the next letter, so that a lost one can be told from it.
void TFObrazek::BTiskClick(TComponent*) {
  if (CardPrinterIndex < 0 && !ChooseCardPrinter()) return;
  // Read anew, so that the letter is the one now in the database and not the one from when the
  // student was shown.
  LoadPhoto();
  const QString citizenship = subject_.Citizenship == "203" ? "S" : "R";
  QString letter = photo_.CardLetter, code = photo_.CardCode;
  // Confirming a repeat prints the stored letter and code again and writes nothing. A first card
  // skips the question.
  if (letter.isEmpty() ||
      !AskYesNo("Chcete zopakovat tisk průkazu s kódem " + letter + citizenship + subject_.BirthNumber, true)) {
    // No letter gives A, and A gives B.
    letter = letter.isEmpty() ? QChar('A') : QChar(letter[0].unicode() + 1);
    // With AdmissionYear "1234", letter B, Faculty "56789" and Person 57 the code is "34B789", the
    // programme and "0057". Of a longer number the last four digits count: 123456 gives "3456".
    code = subject_.AdmissionYear.mid(2, 2) + letter + subject_.Faculty.mid(2, 3) + subject_.Programme +
           QString::number(subject_.Person).rightJustified(4, '0').right(4);
    // Saved before printing, so a card that fails to print has its letter already and can be
    // repeated under the same code.
    Change("update STUDFOTO set PRUKZNAK = :ZNAK, PRUKRKOD = :KOD where OIDENT = :ID and FSIZE = 'L'",
           { { "ZNAK", letter }, { "KOD", code }, { "ID", subject_.Person } },
           "Nelze aktualizovat údaje o vydaném průkazu: ");
  }
  PrintStudentCard({ .Photo = ReadPicture(photo_.Bytes),
                     .CardCode = code,
                     .BirthNumber = subject_.BirthNumber,
                     .IssueSign = letter + citizenship,
                     .FirstName = subject_.FirstName,
                     .Surname = subject_.Surname,
                     .ThirdLine = "LOGIN" });
}

}  // namespace

// The panel must be visible before Follow, which loads visible panels only.
void ShowStudentPhoto(const PhotoSubject& subject, PhotoPanel panel) {
  if (!shown) shown = new TFObrazek;
  shown->AddPanel(panel);
  shown->Follow(subject);
  shown->Show();
}

// A closed window is left alone; ShowStudentPhoto brings its own subject when it opens again.
void FollowWithPhotoWindow(const PhotoSubject& subject) {
  if (shown && shown->Visible()) shown->Follow(subject);
}

// True tells the caller that a coupon is still being entered and that its window has been brought
// forward.
bool ShowCouponInEdit() {
  if (!shown || !shown->EditsCoupon()) return false;
  shown->BringToFront();
  return true;
}

// The key of the picture is that of a person.
static const Picture picture("FObrazek", [](const QString& person) {
  // Without a key the lowest person number with a coupon at the current faculty is taken; if there
  // is none, the key is 0 and Follow shows the general caption.
  const QVariant first = Value("select min(KOIDENT) from KUPONY where KFAK = :FAK", { { "FAK", CurrentFaculty } });
  const int key = person.isEmpty() ? first.toInt() : person.toInt();
  // Not stored in shown, so this window stays apart from the one that ShowStudentPhoto uses.
  auto* window = new TFObrazek;
  window->AddPanel(PhotoPanel::Photo);
  window->AddPanel(PhotoPanel::Coupons);
  // AddPanel does not enlarge a window that is not shown yet, so the room for both panels is set
  // here.
  window->SetSize(window->Width(), 530);
  window->Follow({ .Person = key, .Surname = "Student", .Faculty = CurrentFaculty, .Kind = "B", .MayEdit = true });
  return window;
});
static const Picture choice("FObrNovy", [](const QString&) { return new TFObrNovy({}); });
