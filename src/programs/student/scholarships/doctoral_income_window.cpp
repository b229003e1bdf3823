// The window "Doktorský studijní příjem": the decisions of one study, the monthly surcharges of each, and the student's
// other incomes. The clerk types the surcharges and confirms them; only then can the letter be made.
#include "common/sql/sql_execution.h"
#include "domain/fees/scholarship_claims.h"
#include "domain/filters/filtered_list.h"
#include "domain/letters/dispatcher/letters_dispatcher.h"
#include "platform/ui/pictures.h"
#include "programs/student/scholarships/current_scholarship_month.h"
#include "programs/student/scholarships/doctoral_decisions.h"
#include "programs/student/scholarships/doctoral_income_editors.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_commands.h"
#include "shell/message_window.h"
#include "shell/rights.h"

namespace {

// One list with its grid and three buttons. The window's handlers keep references to it, so it has
// to live as long as the window. Its query is read-only: changes go through the dialogs or
// separate statements, and the list is then read again.
struct EditedList {  // a member of the window
  TOraQuery Rows;
  DataSource Source{ &Rows };
  TGroupBox Box;
  TDBGrid Grid;
  TButton New, Edit, Delete;

  explicit EditedList(const QString& name)
      : Rows("Q" + name),
        Box("gb" + name),
        Grid("G" + name),
        New("bNovy" + name),
        Edit("bOprava" + name),
        Delete("bSmazat" + name) {
    Rows.ReadOnly = true;
    Grid.SetDataSource(&Source);
  }
  Item Layout(const QString& caption, const Items& more = {}) {
    Items buttons{ New("Nový"), Edit("Oprava"), Delete("Smazat") };
    buttons.insert(buttons.end(), more.begin(), more.end());
    return Fill(In(Box(caption), { Fill(Grid), Flow(buttons) }));
  }
  // 0 stands for no selected row. As an owner it is passed on for a list that has no parent row,
  // and in Allow it switches off the buttons that need a row.
  int Id() { return Rows.Active() && !Rows.Empty() ? Rows["ID"].AsInt() : 0; }
  void Open(const QString& sql, int owner, int id) {
    // The place is remembered before the query is closed, while the current row can still be read.
    // It is used when the wanted id is 0 or is no longer in the list.
    KeptPlace place(Rows, "ID");
    Rows.Close();
    Rows.SetSql(sql, { { "OWNER", owner } });
    RunQuery(Rows, "Nepodařilo se načíst doktorský studijní příjem");
    if (!Rows.Locate({ "ID" }, { QString::number(id) })) place.Return();
  }
  // Call it after Open, since it looks at the rows just loaded.
  void Allow(bool adding, bool changing) {
    New.SetEnabled(adding);
    SetEnabled({ Edit, Delete }, changing && Id());
  }
};

// Decisions and incomes hang on the study, the surcharges on the selected decision. A change in
// one of the lists ends in Reload, because it can alter the others: a saved income, for instance,
// takes away the confirmation of decisions.
struct TFGStudPrijem : TVanteroForm {
  EditedList Decisions{ "Rozhodnuti" }, Surcharges{ "Doplatky" }, Incomes{ "Prijmy" };
  UI(TButton, bPotvrdit, bPisemnost, BZmiz)

  TFGStudPrijem(int study, const QString& name);

 private:
  void AddColumns();
  void Connect(EditedList& list, const std::function<int(int id)>& edit, const std::function<QString(int id)>& remove);
  void Reload(const EditedList* changed = nullptr, int id = 0);
  void FollowDecision(int surcharge);
  QString RemoveDecision(int id);
  void Confirm();

  const int study_;
};

TFGStudPrijem::TFGStudPrijem(int study, const QString& name)
    : TVanteroForm("FGStudPrijem", "Doktorský studijní příjem - " + name), study_(study) {
  Body({ Decisions.Layout("&Rozhodnutí", { bPotvrdit("&Potvrdit doplatky"), bPisemnost("&Tisk rozhodnutí") }),
         Fill(Row({ Surcharges.Layout("&Doplatky rozhodnutí"), Incomes.Layout("Příjmy od &institucí") })),
         Buttons({}, { BZmiz("&Zmiz") }) },
       1000, 600);
  AddColumns();
  Connect(
      Decisions, [this](int id) { return EditDoctoralDecision(study_, id); },
      [this](int id) { return RemoveDecision(id); });
  Connect(
      Surcharges, [this](int id) { return EditSurcharge(Decisions.Id(), id); },
      [this](int id) {
        // Reopening comes first, so a dispatched decision throws before anything is deleted. The
        // proposals are adjusted after the deletion, when the surcharge is no longer there.
        // Connect wraps the three steps in a transaction.
        ReopenDecision(Decisions.Id());
        Change("delete from DP_DOPLATEK where ID = :ID", { { "ID", id } });
        return PassSurchargesOn(Decisions.Id());
      });
  Connect(
      Incomes, [this](int id) { return EditDoctoralIncome(study_, id); },
      [this](int id) {
        Change("delete from DP_FINANCE where ID = :ID", { { "ID", id } });
        ReopenDecisionsOfStudy(study_);
        return QString();
      });
  bPotvrdit.OnClick = [this](TComponent*) { Confirm(); };
  bPisemnost.SetHint("Písemnost se tvoří k nejnovějšímu rozhodnutí, jehož doplatky jsou potvrzeny");
  bPisemnost.OnClick = [this](TComponent*) {
    // Making the letter can change the number and the state of the decision, so the lists are read
    // again afterwards.
    HromadnePIS(DoctoralDecisionOf(QString::number(study_)));
    Reload();
  };
  Reload();
}

void TFGStudPrijem::AddColumns() {
  Decisions.Grid.AddColumn("SKR", "Akad. rok", 70);
  Decisions.Grid.AddColumn("OBDOBIOD", "Od měsíce", 76);
  Decisions.Grid.AddColumn("HODNOCENI", "Hodnocení OR", 90, Align::Center);
  Decisions.Grid.AddColumn("CASTKA", "Měsíční částka", 100);
  Decisions.Grid.AddColumn("NAVYSENIOR", "Navýšení OR", 90);
  // The tick is turned round: N in PREPOCITAT means that nothing waits to be recomputed, which is
  // what the caption calls confirmed.
  Decisions.Grid.AddColumn("PREPOCITAT", "Doplatky potvrzeny", 120).SetTicks("N", "A");
  Decisions.Grid.AddColumn("CJ", "Č. j. písemnosti", 170);
  Decisions.Grid.AddColumn("DATUMODESLANI", "Vypraveno", 86);
  Decisions.Grid.AddColumn("PLATNE", "Platné", 56).SetTicks();
  Surcharges.Grid.AddColumn("ROKMESOD", "Měsíc", 70);
  Surcharges.Grid.AddColumn("CASTKA", "Doplatek", 90);
  Surcharges.Grid.AddColumn("VYPLATIT", "Vyplatit", 90);
  Incomes.Grid.AddColumn("NAZEV", "Instituce", 170);
  Incomes.Grid.AddColumn("ODKDY", "Od", 86);
  Incomes.Grid.AddColumn("DOKDY", "Do", 86);
  Incomes.Grid.AddColumn("CASTKA", "Částka", 80);
}

void TFGStudPrijem::Connect(EditedList& list, const std::function<int(int id)>& edit,
                            const std::function<QString(int id)>& remove) {
  // A dialog that was left without saving returns 0 and nothing is reloaded. Otherwise the list
  // moves to the saved row, which for a new record is the only way to find it.
  const auto open = [this, &list, edit](int id) {
    if (const int saved = edit(id)) Reload(&list, saved);
  };
  list.New.OnClick = [open](TComponent*) { open(0); };
  list.Edit.OnClick = list.Grid.OnDblClick = [&list, open](TComponent*) {
    // A double-click reaches this even while the button is disabled, so the test also keeps it
    // from opening a decision that may not be changed.
    if (list.Edit.Enabled()) open(list.Id());
  };
  list.Delete.OnClick = [this, &list, remove](TComponent*) {
    if (!AskYesNo("Zrušit vybraný záznam", true)) return;
    QString note;
    // The removal may take several statements, and an error in any of them skips the commit. The
    // message waits until the transaction is over, so no lock is held while the clerk reads it.
    try {
      DbTransaction together;
      note = remove(list.Id());
      together.Commit();
    } catch (const Error& error) {
      note = "Záznam se nepodařilo zrušit.\r\n" + error.Text;
    }
    // Read again after a failure too, since the reason may be that a colleague has changed or
    // deleted the row.
    Reload();
    if (!note.isEmpty()) ShowMsg(note);
  };
}

// For the list that was changed the id given by the caller is looked up, for the other lists the
// row they are on. Without arguments all three keep their rows.
void TFGStudPrijem::Reload(const EditedList* changed, int id) {
  const auto kept = [&](EditedList& list) { return &list == changed ? id : list.Id(); };
  const int surcharge = kept(Surcharges);
  // While the decisions are read again, the moving cursor would call FollowDecision(0) and the
  // surcharge to be selected would be lost. The handler is put back afterwards and the surcharges
  // are opened once with the right id.
  Decisions.Source.OnDataChange = nullptr;
  Decisions.Open(BuildDecisionsSelect() + "where r.SIDENT = :OWNER order by r.ID desc", study_, kept(Decisions));
  Decisions.Source.OnDataChange = [this](Field*) { FollowDecision(0); };
  FollowDecision(surcharge);
  Incomes.Open(R"(
    select f.*, nvl(i.NAZEV, f.INSTITUCE) NAZEV from DP_FINANCE f left join INSTITUCE i on i.KOD = f.INSTITUCE
     where f.SIDENT = :OWNER order by f.ODKDY desc, f.ID)",
               study_, kept(Incomes));
  // Incomes depend on the right alone: they may be changed even when a decision has been
  // dispatched, which then stays as it is.
  Incomes.Allow(CurrentRights.akDP == 1, CurrentRights.akDP == 1);
}

// Loads the surcharges of the current decision and sets the buttons. It runs whenever the current
// decision changes; with 0 no particular surcharge is looked for.
void TFGStudPrijem::FollowDecision(int surcharge) {
  Dataset& decision = Decisions.Rows;
  if (!decision.Active()) return;
  Surcharges.Open(R"(
    select ID, ROKMESOD, CASTKA, cast(VYPLATIT as number(12, 2)) VYPLATIT
      from DP_DOPLATEK
     where IDROZHODNUTI = :OWNER
     order by ROKMESOD, ID)",
                  Decisions.Id(), surcharge);
  // A decision can be changed with the right akDP, if one is selected and it has not been
  // dispatched.
  const bool open = CurrentRights.akDP == 1 && Decisions.Id() && !decision["VYPRAVENO"].AsFlag();
  // An empty PREPOCITAT counts as not confirmed.
  const bool confirmed = decision["PREPOCITAT"].Text() == "N";
  Decisions.Allow(CurrentRights.akDP == 1, open);
  Surcharges.Allow(open, open);
  // Confirming needs at least one surcharge.
  bPotvrdit.SetEnabled(open && !confirmed && Surcharges.Id());
  // The decisions are sorted from the newest, so row 0 is the newest one. The letter is made for
  // the study and not for a chosen row, so the button is off on older rows.
  bPisemnost.SetEnabled(open && confirmed && decision.Row() == 0);
}

QString TFGStudPrijem::RemoveDecision(int id) {
  const QVariantMap key{ { "ID", id } };
  // The condition is part of the deletion, so a letter made at the last moment still prevents it.
  // It has to go before the surcharges: if it deletes nothing, the exception leaves them alone.
  if (Change("delete from DP_ROZHODNUTI where ID = :ID and ID_ROZHODNUTI is null", key) == 0)
    throw Error("K rozhodnutí byla vytvořena písemnost. Nejprve ji smažte na záložce Písemnosti.");
  Change("delete from DP_DOPLATEK where IDROZHODNUTI = :ID", key);
  return {};
}

// One that is entered for some months only ends the former decision all the same.
static QString NameMonthsLeftOut(Dataset& decision) {
  QStringList granted, left;
  for (Dataset& month :
       Rows("select ROKMESOD from DP_DOPLATEK where IDROZHODNUTI = :ID", { { "ID", decision["ID"].AsInt() } }))
    granted << month["ROKMESOD"].Text();
  // The decision's period ends with September of the following year. For 2024 from 202410, with
  // surcharges for the last three months of 2024, the months 202501 to 202509 are named. Without a
  // valid first month the loop does not start.
  const QDate last(decision["SKR"].AsInt() + 1, 9, 1);
  for (QDate day = FirstDayOfMonth(decision["OBDOBIOD"].Text()); day.isValid() && day <= last; day = day.addMonths(1)) {
    const QString month = day.toString("yyyyMM");
    if (!granted.contains(month)) left << MonthText(month);
  }
  return left.isEmpty() ? QString() : "Bez doplatku jsou " + left.join(", ") + ", za ně se studentovi nic nevyplatí.";
}

// Where proposals are made once for the whole year, nobody runs their generation again for one who gets none by then.
static QString NameMonthWithoutProposals(Dataset& decision) {
  // Looks for the earliest month with a payable surcharge for which a study of the same faculty
  // has a doctoral proposal and this one has none. Months up to the faculty's ROKMES are left out:
  // with 202411 there, 202412 is the first that can be named.
  const QString month = Value(R"(
    select min(m.ROKMESOD)
      from DP_DOPLATEK m
      join STUDIUM s on s.SIDENT = :STUDY
      join WSTIP w on nvl(w.ROKMESOD, w.ROKMES) = m.ROKMESOD and w.TYPSTIP in (select TYPSTIP from DP_MFVS)
      join STUDIUM o on o.SIDENT = w.WIDENT and o.SFAK = s.SFAK
     where m.IDROZHODNUTI = :ID and m.VYPLATIT > 0
       and m.ROKMESOD > (select ROKMES from STIP_MESIC where FAKULTA = s.SFAK)
       and not exists (select 1 from WSTIP
                        where WIDENT = s.SIDENT and nvl(ROKMESOD, ROKMES) = m.ROKMESOD
                          and TYPSTIP in (select TYPSTIP from DP_MFVS)))",
                              { { "STUDY", decision["SIDENT"].AsInt() }, { "ID", decision["ID"].AsInt() } })
                            .toString();
  return month.isEmpty() ? QString()
                         : "Ostatní už mají návrhy stipendií na " + MonthText(month) +
                               ", tento student ne. Až rozhodnutí nabude právní moci, vygenerujte je.";
}

// Only what the clerk sees is confirmed: a colleague's change meanwhile has moved KDY.
void TFGStudPrijem::Confirm() {
  if (!AskYesNo("Potvrdit, že doplatky odpovídají rozhodnutí a příjmům studenta", true)) return;
  // KDY is compared with the value loaded into the list. MarkForRecomputation moves it with each
  // change, so an update of no row means that the clerk was looking at old data.
  const int confirmed =
      Change("update DP_ROZHODNUTI set PREPOCITAT = 'N', KDY = sysdate where ID = :ID and (KDY is null or KDY = :SEEN)",
             { { "ID", Decisions.Id() }, { "SEEN", Decisions.Rows["KDY"].AsDate() } });
  // Reloading comes before the outcome is shown. After a refusal the clerk sees the current data,
  // and after a success the notes below are worked out from the fresh row.
  Reload();
  if (!confirmed) return void(ShowMsg("Rozhodnutí mezitím změnil jiný uživatel. Zkontrolujte je a potvrďte znovu."));
  QStringList notes{ NameMonthsLeftOut(Decisions.Rows), NameMonthWithoutProposals(Decisions.Rows) };
  // PassSurchargesOn leaves these names out while the decision has no letter, so they are given
  // here.
  if (Decisions.Rows["ID_ROZHODNUTI"].IsNull()) notes << NamePaidOtherwise(Decisions.Id());
  // The helpers return an empty text when there is nothing to say; these would appear as blank
  // lines.
  notes.removeAll(QString());
  if (!notes.isEmpty()) ShowMsg(notes.join("\r\n"));
}

}  // namespace

static const StudentCommands commands([](TFStudent& f) {
  f.mniDoktStudPrijem.OnClick = [&f](TComponent*) {
    const int study = RequireStudy();
    if (f.QStud1["SDRUH"].Text() != "D") RefuseCommand("Jen pro doktorandské studium.");
    TFGStudPrijem(study, f.QStudVyber["CJMENO"].Text()).ShowModal();
    // The study and the list behind are refreshed after the window closes, whether or not anything
    // was saved in it.
    RefreshStudyAndList();
  };
});

static const Picture picture("FGStudPrijem", [](const QString&) {
  // Takes the lowest study that has a decision, so that the lists have something to show, or 1 if
  // there is none.
  return new TFGStudPrijem(Value("select nvl(min(SIDENT), 1) from DP_ROZHODNUTI").toInt(), "Nováková Jana");
});
