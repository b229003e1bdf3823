// "Odměny školitelům": the reward for a graduated doctoral student and the shares of his supervisors. The office types
// the sum; the amounts in force at the graduation stand beside it.
#include "common/sql/locked_row.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/validation/value_checks.h"
#include "platform/ui/pictures.h"
#include "programs/student/theses/supervisor_rewards.h"
#include "programs/student/window/main_window.h"
#include "shell/message_window.h"
#include "shell/record_editor.h"
#include "shell/rights.h"
#include "shell/session_state.h"

namespace {

// The shares are rows of ODMENAPODIL that RecordEditor adds, changes and deletes through the
// callbacks below. The total belongs to the reward in ODMENA, not to the edited share, so eSuma is
// filled, compared and stored by hand.
struct TFOdmeny : TVanteroForm {
  UI(TOraQuery, QPodily, QKomentare)
  DataSource DSKomentare{ &QKomentare };
  UI(TLabel, LStudent, LSazby, LOdmena)
  UI(TDBGrid, GPodily, GKomentare)
  UI(TPanel, pEdit)
  UI(TDBEdit, EditOPIDENT, EditOPCASTKA)
  UI(TEdit, eSkolitel, eSuma)
  UI(TBitBtn, btSkolitel)
  UI(TButton, bNovy, bOprava, bSmazat, bOK, bNavrat, bZmiz)

  TFOdmeny(int study, bool mayEdit);

 private:
  void ShowRates(const QDate& graduated);
  void OpenShares(const QString& teacher);
  bool Check();
  void Store();

  const int study_;
  // sum_ is the total as last read from the database. Store compares the typed total with it to
  // see whether the user changed it and whether someone else did.
  QString faculty_, sum_;
  RecordEditor editor_{ { .Rows = QPodily,
                          .Key = "OPIDENT",
                          .Ok = bOK,
                          .Cancel = bNavrat,
                          .New = &bNovy,
                          .Edit = &bOprava,
                          .Delete = &bSmazat,
                          .Grid = &GPodily,
                          .Fields = &pEdit,
                          .FirstField = &eSuma,
                          .Added = [this] { QPodily["OPID"].Set(study_); },
                          .Save = { .Check = [this] { return Check(); }, .Store = [this](QStringList&) { Store(); } },
                          .Reopen = [this](const QString& teacher) { OpenShares(teacher); },
                          .ModeChanged =
                              [this](bool editing) {
                                // Each change of mode puts the last read total back, so a typed
                                // one that was not saved does not stay for the next share.
                                eSuma.SetText(sum_);
                                pEdit.SetVisible(editing);
                              } } };
};

TFOdmeny::TFOdmeny(int study, bool mayEdit) : TVanteroForm("FOdmeny", "Odměny školitelům"), study_(study) {
  const Item fields =
      Lines({
      { Label("Celková odměna"), Row({ eSuma, Label("Kč"), Spring }) },
      { Label("Školitel"), Coded(EditOPIDENT, eSkolitel, btSkolitel) },
      { Label("Podíl"), Row({ EditOPCASTKA, Label("%"), Spring }) },
  });
  Body({ LStudent, LSazby, LOdmena, Fill(GPodily), In(pEdit, { fields }), Label("Komentáře"), Fill(GKomentare),
         Buttons({ bNovy("No&vý"), bOprava("O&prava"), bSmazat("&Smazat") },
                 { bOK("&OK"), bNavrat("&Návrat"), bZmiz("&Zmiz") }) },
       680, 480);
  AsksAtEscape = false;
  LStudent.SetBold();
  LStudent.SetAccelerator(false);
  LSazby.SetWordWrap(true);
  eSuma.SetMaxLength(10);
  EditOPCASTKA.SetWidth(44);
  GPodily.AddColumn("JMENO", "Školitel", 240);
  GPodily.AddColumn("OPFAK", "Fakulta", 60);
  GPodily.AddColumn("VZTAH", "Vztah", 70);
  GPodily.AddColumn("OPCASTKA", "Podíl (%)", 70);
  GPodily.AddColumn("OPCASTKAREF", "Částka (Kč)", 90);
  GKomentare.AddColumn("OKDATUM", "Datum", 130);
  GKomentare.AddColumn("OKTEXT", "Text", 440);
  GKomentare.SetDataSource(&DSKomentare);

  QueryRows student = Rows("select SPRIJMENI, SJMENO, SFAK, SDSTAV from STUD where SIDENT = :ID", { { "ID", study } });
  faculty_ = student["SFAK"].Text();
  LStudent.SetText(student["SPRIJMENI"].Text() + " " + student["SJMENO"].Text());
  // For a graduate the day the state began is the day of graduation, and the rates are chosen by
  // it.
  ShowRates(student["SDSTAV"].AsDay());
  QKomentare.ReadOnly = true;
  QKomentare.SetSql("select OKDATUM, OKTEXT from ODMENAKOM where OKID = :ID order by OKDATUM, OKTEXT",
                    { { "ID", study } });
  RunQuery(QKomentare);
  OpenShares({});
  editor_.Start(mayEdit);
  BindCodeList(
      { .Table = "ZAM", .CodeEdit = &EditOPIDENT, .NameEdit = &eSkolitel, .Picker = &btSkolitel, .Required = true });
}

void TFOdmeny::ShowRates(const QDate& graduated) {
  // A rate without an end is still in force, as nvl puts the asked day in its place. If several
  // rates cover the day, the one with the highest OKVER comes first and only that row is read.
  QueryRows rates = Rows(R"(
    select * from ODMENAKOEF
     where OKPLATNA = 'A' and OKDATUMOD <= :DAY and nvl(OKDATUMDO, :DAY) >= :DAY
     order by OKVER desc)",
                         { { "DAY", graduated } });
  QStringList amounts;
  for (int year = 1; year <= 7; ++year) {
    // The amounts stand in columns OKCASTKA1 to OKCASTKA7, one for each year; an empty one is left
    // out of the text and the others keep their year numbers.
    const Field& amount = rates["OKCASTKA" + QString::number(year)];
    if (!amount.IsNull()) amounts << QString("%1. rok %2 Kč").arg(year).arg(amount.DisplayText());
  }
  LSazby.SetText("Sazby ke dni absolvování: " + (amounts.isEmpty() ? "nejsou stanoveny" : amounts.join(", ")));
}

// Runs at the start and again when the editor reopens the rows. The reward is read anew as well,
// because saving a share may have founded it or changed its total.
void TFOdmeny::OpenShares(const QString& teacher) {
  QueryRows reward = Rows("select ODELKA, OSUMA from ODMENA where ID = :ID", { { "ID", study_ } });
  sum_ = reward["OSUMA"].Text();
  LOdmena.SetText(reward.Empty() ? "Odměna zatím není založena."
                                 : QString("Délka studia: %1 dní, celková odměna: %2")
                                       .arg(reward["ODELKA"].Text(), sum_.isEmpty() ? "nezadána" : sum_ + " Kč"));
  QPodily.Close();
  // The inner query uses max to give one name at most, so a share whose teacher is not in ZAM is
  // still listed, without a name.
  QPodily.SetSql(R"(
    select p.*, (select max(NAZEV) from ZAM where KOD = p.OPIDENT) JMENO,
           decode(OPVZTAH, 'E', 'externí', 'I', 'interní') VZTAH
      from ODMENAPODIL p
     where OPID = :ID
     order by OPIDENT)",
                 { { "ID", study_ } });
  RunQuery(QPodily);
  // Returns to the share just worked on; at the first opening there is none to look for.
  QPodily.Locate({ "OPIDENT" }, { teacher });
}

bool TFOdmeny::Check() {
  // The total is checked together with the share, because one OK stores both.
  return CheckIntRange({ eSuma, "Celková odměna" }, 0, 9'999'999) && CheckCodeListBinding(btSkolitel, "Školitel") &&
         CheckIntRange({ EditOPCASTKA, "Podíl", true }, 0, 100);
}

void TFOdmeny::Store() {
  // Comes first, so that the reward exists before its total is locked and updated below.
  EnsureReward(study_);
  const QString teacher = QPodily["OPIDENT"].Text();
  const QVariantMap share{ { "ID", study_ }, { "KOD", teacher } };
  // Asked only when the teacher was changed or newly entered. For a mere change of the share the
  // query would find the edited row itself and refuse it.
  if (QPodily["OPIDENT"].Changed() &&
      !Value("select OPID from ODMENAPODIL where OPID = :ID and OPIDENT = :KOD", share).isNull())
    throw Error("Tento školitel už svůj podíl má.");
  QPodily.Post();
  // Summed after Post, so that the new share counts: 60 stored and 50 added give 110 and are
  // refused. Less than 100 is accepted, since the shares are entered one by one.
  if (Value("select sum(OPCASTKA) from ODMENAPODIL where OPID = :ID", { { "ID", study_ } }).toInt() > 100)
    throw Error("Součet podílů nesmí být větší než 100 %.");
  // An untouched total is not written, so a change made meanwhile by someone else survives.
  if (eSuma.Text() != sum_) {
    const QString stored = LockedRow("ODMENA", study_)["OSUMA"].Text();
    // Suppose 1000 was read, another user stored 2000 and 3000 is typed here. The first OK puts
    // 2000 into sum_ and reports it; at the second OK sum_ equals the stored value, so 3000 is
    // written. If both users typed the same total there is no error.
    if (std::exchange(sum_, stored) != stored && eSuma.Text() != stored) {
      throw Error("Celkovou odměnu mezitím změnil někdo jiný, nyní je " + DefaultIfEmpty(stored, "0") +
                  " Kč. Dalším stiskem \"OK\" ji přepíšete.");
    }
    Change("update ODMENA set OSUMA = :SUMA where ID = :ID", { { "SUMA", eSuma.Text() }, { "ID", study_ } });
  }
  VlozSkolitele(study_, teacher);
  // Comes last, when the share and the total that the amounts depend on have been written.
  ComputeRewardAmounts(study_, faculty_);
}

}  // namespace

static const StudentCommands commands([](TFStudent& f) {
  f.mOdmenyS.OnClick = [&f](TComponent*) {
    const bool graduated =
        !f.CurrentKey().isEmpty() && f.QStud1["SDRUH"].Text() == "D" && f.QStud1["SSTAV"].Text() == "A";
    // Restricted mode also opens the window for a study that is not a graduated doctorate, but a
    // study must be chosen in any case.
    if (!graduated && (!IsRestrictedMode || f.CurrentKey().isEmpty())) {
      ShowMsg("Není to absolvovaný doktorand");
    } else {
      // Without the right to write studies the window still opens, with mayEdit false.
      TFOdmeny(f.CurrentKey().toInt(), CurrentRights.MayWrite(tbSTUD)).ShowModal();
    }
  };
});

// The key of the picture is that of a study.
static const Picture picture("FOdmeny", [](const QString& key) {
  // Without a key the study with the lowest ID in ODMENA is shown, so the picture has a reward to
  // display.
  return new TFOdmeny(key.isEmpty() ? Value("select min(ID) from ODMENA").toInt() : key.toInt(), true);
});
