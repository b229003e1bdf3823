// "Kontrola IZO": does the register know the school, field and year that an applicant gives? Marks those where it does
// not, and takes the newest register over.
#include <QJsonDocument>
#include <QJsonObject>

#include "common/forms/grid_layout_store.h"
#include "common/sql/statements.h"
#include "domain/agenda/agenda_list.h"
#include "domain/filters/batch_dialog.h"
#include "platform/web/json_writer.h"
#include "programs/applicant/tests/school_register.h"
#include "programs/applicant/window/applicant_window.h"
#include "shell/message_window.h"
#include "shell/rights.h"
#include "shell/session_state.h"

namespace {

// Where a mark goes, in the order of the choice; the last one marks nothing.
const QStringList kMarkColumns{ "USIGN", "USIGNR", "UUREZ1", "UUREZ2", "UUREZ3", "UUREZ4", "UUREZ5", "" };

// The work is split in two: CheckEntries examines the whole list and settles which marks to write,
// asking the user where needed, and Step then only looks each application up in findings_ and
// marks_. The register can be downloaded from the same window, and it shares the progress bar and
// the interrupt button with the check.
struct TFIzobrmat : BatchDialog {
  UI(TLabel, LVerze, LZnacka, LZnackaCh)
  UI(TEdit, EZnacka, EZnackaCh)
  UI(TRadioGroup, rgKam)
  UI(TCheckBox, CHBPrerus)
  UI(TMemo, MVysledek)
  UI(TButton, bStahnout)

  TFIzobrmat();
  // The settings are kept however the window is closed. The controls are members, so they still
  // exist while this body runs.
  ~TFIzobrmat() override { StoreSettings(); }

 private:
  struct Finding {
    QString Text = {};
    bool Missing = false;  // a value of the application, else the row of the register
  };

  void LoadSettings();
  void StoreSettings() const;
  void ShowVersion();
  void Examine();
  QString MarkOf(const Finding& finding) const;
  void ChooseMarks();
  bool CheckEntries() override;
  void Begin(ListWalk& walk) override;
  void Step(Dataset& application) override;
  void End(const WalkEnd& end) override;
  void bStahnoutClick(TComponent*);

  QHash<int, Finding> findings_;  // by application
  // An empty text clears the mark. An application that is not here keeps whatever it has in the
  // column.
  QHash<int, QString> marks_;     // that are to be written; likewise
  // Asked once since the first row.
  std::optional<bool> replaces_;  // what others have entered
  std::optional<bool> removes_;   // marks of those whose data have been put right
  // The first keeps the window open during a download, the second is how the interrupt button
  // reaches the progress function.
  bool downloading_ = false, stopDownload_ = false;
};

TFIzobrmat::TFIzobrmat()
    : BatchDialog("FIzobrmat", "Kontrola IZO,  oboru SŠ a roku maturity",
                  { .Start = "rgZacatek", .Run = "bSpustit", .Interrupt = "bPrerusit" }) {
  Verb = "Z&kontrolovat";
  Body({ LVerze, Row({ rgKam("Označit přihlášku s chybou do položky"), Fill(RGod("Kontrolovat od")) }),
         Row({ LZnacka("Značka pro nesoulad"), EZnacka, LZnackaCh(" a pro chybějící údaj"), EZnackaCh, Gap(16),
               CHBPrerus("Přerušit po každé chybě"), Spring }),
         Fill(MVysledek), Progress(),
         Buttons({ bStahnout("S&táhnout") }, { BPracuj(Verb), BAbort("Př&erušit"), BZmiz("&Zmiz") }) },
       760, 560);
  RGod.SetItems({ "Prvního záznamu", "Aktuálního záznamu" });
  // The order must match kMarkColumns, as the index of the choice picks the column: 0 is USIGN, 2
  // is UUREZ1, and 7 writes nothing.
  rgKam.SetItems(
      { "Ozn. společné", "Ozn. referent", "Rezerva 1", "Rezerva 2", "Rezerva 3", "Rezerva 4", "Rezerva 5", "(nic)" });
  rgKam.SetColumns(4);
  for (TEdit* mark : { &EZnacka, &EZnackaCh }) mark->SetMaxLength(10);
  MVysledek.SetReadOnly(true);
  MVysledek.SetFieldLabel("Výsledek kontroly");
  bStahnout.SetEnabled(CurrentRights.akUchSpec);
  ON(bStahnout, Click);
  // One button ends both the check and the download, so it sets both signals; bStahnoutClick
  // clears its own before it starts.
  BAbort.OnClick = [this](TComponent*) {
    Interrupt();
    stopDownload_ = true;
  };
  // The download processes messages while it runs, so a click on the close button could get
  // through and end the window under it.
  OnCloseQuery = [this] { return !Running() && !downloading_; };
  Prepare();
  LoadSettings();
  ShowVersion();
}

void TFIzobrmat::LoadSettings() {
  // Missing or unreadable settings give an empty object, and then the defaults apply: from the
  // current record, no column, X and O, stop after each finding. Indexes are clamped, so a stored
  // 12 for the column becomes 7.
  const QJsonObject kept = QJsonDocument::fromJson(LoadRoleData(MakeRoleDataKey(Name + "_DATA")).toUtf8()).object();
  RGod.SetItemIndex(std::clamp(kept["kontrolovatOd"].toInt(1), 0, 1));
  rgKam.SetItemIndex(std::clamp(kept["znackaCil"].toInt(7), 0, 7));
  EZnacka.SetText(kept["znackaNes"].toString("X"));
  EZnackaCh.SetText(kept["znackaChyb"].toString("O"));
  CHBPrerus.SetChecked(kept["prerusit"].toBool(true));
}

void TFIzobrmat::StoreSettings() const {
  // The member names must be those that LoadSettings reads. The choices are stored by index, so a
  // change in the order of the items alters the meaning of what is already stored.
  JsonWriter kept;
  kept.BeginObject()
      .Member("kontrolovatOd", RGod.ItemIndex())
      .Member("znackaCil", rgKam.ItemIndex())
      .Member("znackaNes", EZnacka.Text())
      .Member("znackaChyb", EZnackaCh.Text())
      .Member("prerusit", CHBPrerus.Checked())
      .EndObject();
  UlozRoleData(kept.Text(), MakeRoleDataKey(Name + "_DATA", KeyFor::Writing));
}

// ---- the register

void TFIzobrmat::ShowVersion() {
  // A register that cannot be reached is only reported in the label; the window opens and the
  // check against the stored register can still be run.
  try {
    const RegisterVersion version = CompareSchoolRegister();
    const auto text = [](const QDateTime& time) { return time.toString("dd.MM.yyyy HH:mm:ss"); };
    LVerze.SetText(
        "K dispozici je číselník z " + text(version.Offered) + ", " +
        (version.Stored.isValid() ? "v DB aktualizováno " + text(version.Stored) + "." : "v DB je neznámá verze."));
    // Green needs a stored time later than the offered one. An equal or unknown time is shown in
    // red.
    LVerze.SetInk(version.Stored.isValid() && version.Stored > version.Offered ? clGreen : clRed);
  } catch (const Error& error) {
    LVerze.SetText("Číselník MŠMT není k dispozici. " + error.Text.simplified());
    LVerze.SetInk(clRed);
  }
}

void TFIzobrmat::bStahnoutClick(TComponent*) {
  if (!CurrentRights.akUchSpec) return void(ShowMsg("Chyba oprávnění"));
  stopDownload_ = false;
  QString end;
  {
    const auto show = [this](bool running) {
      downloading_ = running;
      SetEnabled({ bStahnout, BPracuj, BZmiz }, !running);
      BAbort.SetEnabled(running);
    };
    show(true);
    // Gives the buttons back even when an exception passes through. The inner block ends before
    // ShowMsg, so they work again before the message appears.
    const auto idle = qScopeGuard([&] { show(false); });
    try {
      const RegisterUpdate update = UpdateSchoolRegister([this](qint64 received, qint64 total) {
        // The total may be unknown or too small, so the larger number is used and the position
        // never passes the maximum. With 512000 bytes received and a total of -1 the maximum is
        // 501 and the position 500. The added 1 keeps the maximum above zero.
        Prubeh.SetMax(int(std::max(total, received) / 1024 + 1));
        Prubeh.SetPosition(int(received / 1024));
        // Lets the click on the interrupt button in; without it stopDownload_ could not change
        // during the download. The exception then leaves UpdateSchoolRegister from within.
        ProcessMessages();
        if (stopDownload_) throw Abort();
      });
      end = QString("Načteno %1 záznamů, %2 doplněno do číselníku IZOBRMAT (trvání DB operací: %3 s)")
                .arg(update.Read)
                .arg(update.Added)
                .arg(update.Seconds, 0, 'f', 2);
    } catch (const Abort&) {
      end = "Přerušeno.";
    } catch (const Error& error) {
      end = error.Text;
    }
  }
  Prubeh.SetPosition(0);
  // Asked again, as the update may have changed the stored version.
  ShowVersion();
  ShowMsg(end);
}

// ---- the check

// All listed applications are held against the register by one statement, before the first of them is marked.
void TFIzobrmat::Examine() {
  findings_.clear();
  // Null never equals anything in SQL, so an application lacking any of the three values is always
  // found by "not exists". The two nvl calls keep such rows from being dropped earlier: a missing
  // year counts as 9999 and passes the limit of 1999, whereas 1998 is left out.
  for (Dataset& row : Rows(R"(
        select UIDENT, UFAK, UDRUH, UFST, UOBOR, UPRIJMENI, UJMENO, UICO, UOBORSK, URMAT
          from )" + QString(TableNames[CurrentAgendaTable]) +
                               R"(
         where nvl(UICO, '-') <> '999999999' and nvl(URMAT, '9999') >= '1999' and )" +
                               ShownListCondition() + R"(
           and not exists (select 1 from IZOBRMAT where IZO = UICO and OBOR = UOBORSK and RMAT = URMAT))",
                           {}, "Chyba načítání číselníku.")) {
    QStringList missing;
    for (const auto& [column, name] :
         { std::pair("UICO", "IZO školy"), std::pair("UOBORSK", "obor"), std::pair("URMAT", "rok maturity") }) {
      // Any missing value decides the kind of the finding: the text then names what is missing
      // instead of blaming the combination.
      if (row[column].IsNull()) missing << name;
    }
    const QString head = QString("Přihláška %1, fak: %2, druh: %3, FST: %4, obor: %5, %6 %7 – ")
                             .arg(row["UIDENT"].Text(), row["UFAK"].Text(), row["UDRUH"].Text(), row["UFST"].Text(),
                                  row["UOBOR"].Text(), row["UPRIJMENI"].Text(), row["UJMENO"].Text());
    findings_[row["UIDENT"].AsInt()] = { head + (missing.isEmpty() ? "kombinace IZO, OBOR, RMAT není v číselníku"
                                                                   : "chybí údaje (" + missing.join(", ") + ")"),
                                         !missing.isEmpty() };
  }
}

QString TFIzobrmat::MarkOf(const Finding& finding) const {
  // An empty mark means that this kind of finding is reported but not marked. "XY" becomes "X" for
  // USIGN and stays "XY" for UUREZ1.
  const QString mark = (finding.Missing ? EZnackaCh : EZnacka).Text().trimmed();
  return rgKam.ItemIndex() < 2 ? mark.left(1) : mark;  // those columns have one letter
}

// The columns hold marks that the office has entered by hand, and those of former checks.
void TFIzobrmat::ChooseMarks() {
  marks_.clear();
  const QString column = kMarkColumns.value(rgKam.ItemIndex());
  if (column.isEmpty()) return;
  // A check is recognised only by the letters entered now. Marks made earlier with different
  // letters count as entered by others.
  const QStringList own{ MarkOf({ .Missing = false }), MarkOf({ .Missing = true }) };
  QHash<int, QString> others, former;
  for (Dataset& row : Rows("select UIDENT, " + column + " ZNACKA from " + QString(TableNames[CurrentAgendaTable]) +
                               " where " + ShownListCondition(),
                           {}, "Chyba načítání značek.")) {
    const int application = row["UIDENT"].AsInt();
    const QString present = row["ZNACKA"].Text();
    const bool isOwn = !present.isEmpty() && own.contains(present);
    // With X for a mismatch and O for a missing value, take an application that lacks its year: an
    // empty column or X becomes O without asking, O needs no change, and A waits for the user's
    // consent. Without a finding, X or O is offered for removal and A is left alone.
    if (const auto found = findings_.constFind(application); found == findings_.constEnd()) {
      if (isOwn) former[application] = {};
    } else if (const QString mark = MarkOf(*found); !mark.isEmpty() && mark != present) {
      (present.isEmpty() || isOwn ? marks_ : others)[application] = mark;
    }
  }
  const auto take = [this](const QHash<int, QString>& marks, std::optional<bool>& agreed, const QString& question) {
    if (marks.isEmpty()) return;
    // The answer is remembered, so a check that goes on after an interruption does not ask again.
    // An empty group asks nothing and leaves the question open.
    if (!agreed) agreed = AskYesNo(question.arg(marks.size()), true);
    if (*agreed) marks_.insert(marks);
  };
  take(others, replaces_,
       "Počet přihlášek s chybou, které už mají ve zvolené položce něco jiného: %1\r\nChcete to přepsat značkou");
  take(former, removes_, "Počet přihlášek, které mají značku, ale chybu už ne: %1\r\nChcete jim značku smazat");
}

bool TFIzobrmat::CheckEntries() {
  // Starting from the first record is a new check, so the earlier answers are dropped; going on
  // from the current record keeps them.
  if (RGod.ItemIndex() == 0) {
    replaces_.reset();
    removes_.reset();
  }
  // Repeated at each start, so data corrected during an interruption are seen. ChooseMarks relies
  // on the findings and must come second.
  Examine();
  ChooseMarks();
  return true;
}

void TFIzobrmat::Begin(ListWalk& walk) {
  walk.Key = "UIDENT";
  MVysledek.SetText({});
}

void TFIzobrmat::Step(Dataset& application) {
  const int key = application["UIDENT"].AsInt();
  // Looked up apart from the findings, since an application without any may still have an old mark
  // to be cleared.
  if (const auto mark = marks_.constFind(key); mark != marks_.constEnd()) {
    Change("update PRIHLASKA set " + kMarkColumns[rgKam.ItemIndex()] + " = :MARK where UIDENT = :ID",
           { { "MARK", *mark }, { "ID", key } }, "Chyba při ukládání značky.");
  }
  const auto found = findings_.constFind(key);
  if (found == findings_.constEnd()) return;
  MVysledek.Append(found->Text);
  // Stops only for a kind that has a mark entered, even if no column is chosen. Leaving the mark
  // for missing values empty thus lets the check run past them.
  if (CHBPrerus.Checked() && !MarkOf(*found).isEmpty()) Interrupt();
}

void TFIzobrmat::End(const WalkEnd& end) {
  MVysledek.Append(end.Why == WalkEnd::Finished ? "Hotovo." : "Přerušeno.");
  ShowWalkFaults(end);
}

}  // namespace

static const ApplicantCommands commands([](TFUchazec& f) {
  f.MHromIZOKontrola.OnClick = [](TComponent*) {
    // The window lives only for this statement, so its settings are stored as soon as it closes.
    if (!ParMsmtUrlUch.isEmpty()) return void(TFIzobrmat().ShowModal());
    ShowMsg("Není definováno URL pro stažení číselníku. Kontaktujte Vantero.");
  };
});

static const ApplicantPicture picture("FIzobrmat", [](TFUchazec&) { return new TFIzobrmat; });
