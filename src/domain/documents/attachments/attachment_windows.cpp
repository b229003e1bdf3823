/*
 * Two modal windows for attachments: one asks for a type, the other lists what one owner has and
 * lets the user add, cancel and save. The choosing window is set up from an AttachmentTypeQuestion
 * in its constructor, and ChooseAttachmentType reads Chosen() after it closed with mrOk. The
 * listing window keeps its owner and one query; its buttons hand the current row to the operations
 * of attachments.cpp, and after an insertion or a cancellation the query runs again. Two static
 * Picture objects at the end can build the same windows with fixed arguments.
 */
#include "domain/documents/attachments/attachment_windows.h"

#include "common/program_kind.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/codelists/code_list_bindings.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"

namespace {

struct TFOknoVyberHodnot : TVanteroForm {
  UI(TLabel, LTyp, LZadost, LNutno)
  UI(TEdit, eKod, eNazev)
  UI(TSpeedButton, bVyber)
  UI(TCheckBox, chbBezSouboru)
  UI(TComboBox, cbZadost)
  UI(TButton, bOK, bNavrat)

  explicit TFOknoVyberHodnot(const AttachmentTypeQuestion& question);
  // A hidden box counts as not ticked, while a visible but locked one still counts. The request is
  // reported only while the combo is enabled, so a request that is merely shown comes back as 0.
  ChosenAttachmentType Chosen() const {
    return { .Type = eKod.Text().trimmed(),
             .NoFile = chbBezSouboru.Visible() && chbBezSouboru.Checked(),
             .Request = cbZadost.Enabled() ? cbZadost.Data(cbZadost.ItemIndex()).toInt() : 0 };
  }

 private:
  void OfferRequests(int requestOrApplication);
  void Confirm(const QString& currentType);
};

// The faculty setting goes into the condition as SQL text, so it has to be a comma-separated list
// of quoted codes: "A","B" becomes KOD in ('A','B'). With neither condition in force the result
// stays empty and the whole code list is offered.
Where OfferedTypes(int ownerKind) {
  Where types;
  const QString ofInternships = QString(GetFacultyParams().pmWebStazTypyPriloh).replace('"', '\'');
  if (ownerKind == kAttachmentOfInternship && !ofInternships.isEmpty()) types.Text = "KOD in (" + ofInternships + ")";
  if (WorksOnApplications()) AddCondition(types, "PARENT is null");
  return types;
}

TFOknoVyberHodnot::TFOknoVyberHodnot(const AttachmentTypeQuestion& question)
    : TVanteroForm("FOknoVyberHodnot",
                   question.Caption.isEmpty() ? "Výběr hodnoty" : "Výběr hodnoty pro " + question.Caption) {
  Body({ LTyp("Vyberte typ přílohy"), Coded(eKod, eNazev, bVyber), chbBezSouboru("příloha nemá soubor"), LZadost, cbZadost,
         LNutno("Nutno typ přílohy vybrat - akci nelze vrátit"), Buttons({}, { bOK("&OK"), bNavrat("&Návrat") }) },
       460);
  AsksAtEscape = false;
  LTyp.SetFocusControl(eKod);
  LZadost.SetFocusControl(cbZadost);
  eKod.SetMaxLength(10);
  eKod.SetLetters(Letters::Upper);
  BindCodeList({ .Table = "TYPYPRILOH",
                 .CodeEdit = &eKod,
                 .NameEdit = &eNazev,
                 .Picker = &bVyber,
                 .Required = true,
                 .Condition = OfferedTypes(question.OwnerKind),
                 .NameTypeable = true });
  chbBezSouboru.SetHint("K příloze se neuloží žádný soubor.");
  // Free shows the box only when it is offered, and leaves it to the user. The other two values
  // show it locked: NeverTicked empty, AlwaysTicked ticked.
  chbBezSouboru.SetVisible(question.OffersNoFile || question.NoFile != NoFileBox::Free);
  chbBezSouboru.SetChecked(question.NoFile == NoFileBox::AlwaysTicked);
  chbBezSouboru.SetEnabled(question.NoFile == NoFileBox::Free);
  OfferRequests(WorksOnApplications() ? question.RequestOrApplication : 0);
  LNutno.SetInk(clRed);
  LNutno.SetBold();
  LNutno.SetVisible(!question.MayCancel);
  bNavrat.SetVisible(question.MayCancel);
  // The current type is captured by value because question is a reference and may be gone by the
  // time the button is pressed.
  bOK.OnClick = [this, current = question.CurrentType](TComponent*) { Confirm(current); };
  // Without the Návrat button the window refuses to close until Confirm has set mrOk, so a type
  // that must be chosen cannot be skipped.
  OnCloseQuery = [this] { return bNavrat.Visible() || ModalResult == mrOk; };
}

// The sign carries the meaning. With 120 the requests of application 120 are offered; with -35
// only request 35 is shown and the combo is locked; with 0 both controls are hidden and disabled,
// so Chosen() reports request 0.
void TFOknoVyberHodnot::OfferRequests(int requestOrApplication) {
  SetVisible({ LZadost, cbZadost }, requestOrApplication != 0);
  cbZadost.SetEnabled(requestOrApplication > 0);
  if (requestOrApplication == 0) return;
  const bool fixed = requestOrApplication < 0;
  LZadost.SetText(fixed ? "Příloha přiřazená k žádosti" : "Vyberte žádost, ke které patří příloha");
  // The blank entry stands first and is preselected, so a user who picks nothing attaches to no
  // request, reported as 0.
  if (!fixed) cbZadost.Add({}, 0);
  // Without nvl a request whose STAV is null would drop out, because "null not in (...)" is not
  // true in SQL.
  const QString which =
      fixed ? "Z.ID = :ID" : "Z.UIDENT = :ID and Z.CJZ is not null and nvl(Z.STAV, '-') not in ('10', '2', '9')";
  for (Dataset& request : Rows("select Z.ID, Z.CJZ, T.NAZEV from UZADOSTI Z join TZADOSTI T on T.KOD = Z.TYP where " +
                                   which + " order by Z.ID desc",
                               { { "ID", std::abs(requestOrApplication) } }))
    cbZadost.Add(request["CJZ"].Text() + " - " + request["NAZEV"].Text(), request["ID"].AsInt());
  cbZadost.SetItemIndex(0);
}

// ModalResult is set only after all three checks, so a refused type leaves the window open. For a
// new attachment currentType is empty; that case never reaches the comparison, as an empty answer
// is caught before it.
void TFOknoVyberHodnot::Confirm(const QString& currentType) {
  const QString type = Chosen().Type;
  if (type.isEmpty()) {
    ShowMsgAndFocus(eKod, "Vyberte typ přílohy");
  } else if (type == currentType) {
    ShowMsgAndFocus(eKod, "Zvolený Typ přílohy je stejný jako současný. Vyberte jiný");
  } else if (CheckCodeListBinding(bVyber, "Typ přílohy")) {
    ModalResult = mrOk;
  }
}

struct TFUPPriloha : TVanteroForm {
  UI(TOraQuery, QPrilohy)
  DataSource Source{ &QPrilohy };
  UI(TDBGrid, GPrilohy)
  UI(TShape, shZrusena)
  UI(TButton, bVymazat, bNova, bUlozit, bZmiz)

  explicit TFUPPriloha(const AttachmentsOf& owner);
  bool Open(int attachment = 0);

 private:
  // NoFile stays false because Open lists only rows that have content or a storage number.
  // CancelAttachment therefore marks such a row as cancelled and does not detach it from its
  // owner.
  ListedAttachment Listed() {
    return { .Id = QPrilohy["UPPID"].AsInt(),
             .OwnerKind = owner_.OwnerKind,
             .Name = QPrilohy["UPPNAZEVS"].Text(),
             .Extension = QPrilohy["UPPTYPS"].Text(),
             .Type = QPrilohy["UPPAPLIKACE"].Text() };
  }
  // A copy, because the button handlers and each later Open need it after the constructor's
  // argument is gone.
  const AttachmentsOf owner_;
};

TFUPPriloha::TFUPPriloha(const AttachmentsOf& owner) : TVanteroForm("FUPPriloha", "Přílohy"), owner_(owner) {
  shZrusena.SetGround(clSilver);
  shZrusena.SetHint("Zrušená");
  Body({ Fill(GPrilohy), Legend({ shZrusena }),
         Buttons({ bVymazat("&Vymazat"), bNova("Nová") }, { bUlozit("&Uložit soubor"), bZmiz("&Zmiz") }) },
       560, 300);
  AsksAtEscape = false;
  QPrilohy.ReadOnly = true;
  GPrilohy.SetDataSource(&Source);
  GPrilohy.AddColumn("UPPTYPS", "Typ souboru", 90);
  GPrilohy.AddColumn("UPPNAZEVS", "Název", 290);
  GPrilohy.AddColumn("UPPAPLIKACE", "Typ přílohy", 100);
  GPrilohy.OnCellStyle = [this](Field&, CellStyle& style) {
    if (QPrilohy["UPSTORNO"].Text() == "T") style.Ground = clSilver;
  };
  // Runs as the current row changes. A cancelled attachment can still be saved as a file, but not
  // cancelled a second time.
  Source.OnDataChange = [this](Field*) {
    const bool any = QPrilohy.Active() && !QPrilohy.Empty();
    bUlozit.SetEnabled(any);
    bVymazat.SetEnabled(any && QPrilohy["UPSTORNO"].IsNull());
  };
  // For an owner of no kind the type is not asked: it is the Application the window was opened
  // with. For other kinds that value, when filled, also spares the user the question.
  bNova.OnClick = [this](TComponent*) {
    const InsertedAttachment added = InsertAttachment({ .OwnerKind = owner_.OwnerKind,
                                                        .Owner = owner_.Owner,
                                                        .Year = owner_.Year,
                                                        .Type = owner_.Application,
                                                        .AskType = owner_.OwnerKind != kAttachmentOfNoKind });
    if (added) Open(added.Id);
  };
  bVymazat.OnClick = [this](TComponent*) {
    // The Id is read from the current row before Open closes the query, so the list returns to the
    // same attachment, now grey.
    if (CancelAttachment(Listed())) Open(Listed().Id);
  };
  bUlozit.OnClick = [this](TComponent*) {
    if (QPrilohy.Empty()) {
      ShowMsg("Není co uložit do souboru");
    } else {
      SaveAttachmentAsFile(Listed());
    }
  };
}

// Loads the list anew and moves to the given attachment. Cancelled rows are included, and a null
// :APLIKACE admits all types. False means the query failed, and ShowAttachments then does not show
// the window.
bool TFUPPriloha::Open(int attachment) {
  QPrilohy.Close();
  QPrilohy.SetSql(QString(R"(
      select UPPID, UPPTYPS, UPPNAZEVS, UPPAPLIKACE, UPSTORNO
        from UPPRILOHA
       where (UPPSOUBOR is not null or UPULOZISTEID is not null) and %1 = :ID
         and (UPPAPLIKACE = :APLIKACE or :APLIKACE is null)
       order by %2)")
                      .arg(AttachmentOwnerColumn(owner_.OwnerKind),
                           owner_.OwnerKind == kAttachmentOfNoKind ? "UPPID" : "UPPAPLIKACE, UPPNAZEVS, UPPID"),
                  { { "ID", owner_.Owner }, { "APLIKACE", owner_.Application } });
  if (!ExecQuery(QPrilohy, { .Caption = QString("Přílohy k č. %1 nelze otevřít").arg(owner_.Owner) })) return false;
  QPrilohy.Locate({ "UPPID" }, { QString::number(attachment) });
  return true;
}

}  // namespace

// An empty optional means the user went back, which callers must tell apart from a chosen type.
std::optional<ChosenAttachmentType> ChooseAttachmentType(const AttachmentTypeQuestion& question) {
  TFOknoVyberHodnot window(question);
  if (window.ShowModal() != mrOk) return {};
  return window.Chosen();
}

void ShowAttachments(const AttachmentsOf& owner) {
  TFUPPriloha window(owner);
  if (window.Open()) window.ShowModal();
}

static const Picture choice("FOknoVyberHodnot",
                            [](const QString&) { return new TFOknoVyberHodnot({ .OffersNoFile = true }); });

// Takes the lowest study number found among the attachments; in an empty table the null turns into
// 0 and the list is empty.
static const Picture list("FUPPriloha", [](const QString&) {
  const auto window = new TFUPPriloha({ kAttachmentOfStudy, Value("select min(UPSIDENT) from UPPRILOHA").toInt() });
  window->Open();
  return window;
});
