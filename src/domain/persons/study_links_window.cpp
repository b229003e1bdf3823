/*
 * Lets the user link entries of a code list to one study or application. A Links value describes
 * the link table, its columns and the optional actions, and StudyLinksWindow builds all its SQL
 * from that, so a new kind of link needs only another description. Adding and removing each run in
 * a transaction of their own that calls RequireOpenFile before it changes anything, and the list
 * is read again after the commit.
 */
#include "domain/persons/study_links_window.h"

#include "common/forms/rows_window.h"
#include "common/sql/statements.h"
#include "domain/applicants/applicant_records.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/code_list_picker.h"
#include "domain/persons/agreement_window.h"
#include "domain/persons/foreign_contracts.h"
#include "platform/ui/pictures.h"
#include "shell/message_window.h"

namespace {

struct Links {
  QString Window = {}, Caption = {};
  QString Table = {}, CodeColumn = {}, CodeList = {};
  QString OwnerColumn = "SIDENT";
  int Owner = 0;
  int AlsoStudy = 0;  // written beside the key of an application
  bool Editable = true;
  std::function<void(const QString& code)> Detail = {};
  std::function<void(const QString& code)> Remove = {};  // unset = the row is deleted
};

struct StudyLinksWindow : RowsWindow {
  UI(TButton, bPridat, bOdebrat, bDetail)

  explicit StudyLinksWindow(const Links& links);

 private:
  void Open(const QString& code = {});
  void Add();
  void Remove();
  QVariantMap Keys(const QString& code) const { return { { "OWNER", links_.Owner }, { "CODE", code } }; }
  QString Named(const QString& sql) const;

  const Links links_;
};

// The base class is constructed before links_, so it has to take its texts from the parameter.
StudyLinksWindow::StudyLinksWindow(const Links& links)
    : RowsWindow(links.Window, links.Caption, "GVybrane"), links_(links) {
  Body({ Fill(Grid), Buttons({ bPridat("&Přidat..."), bOdebrat("O&debrat"), bDetail("D&etail") }, { BZmiz("&Zmiz") }) },
       640, 320);
  Grid.AddColumn("KOD", "Kód", 80);
  Grid.AddColumn("NAZEV", "Název", 480);
  ::SetVisible({ bPridat, bOdebrat }, links.Editable);
  bDetail.SetVisible(bool(links.Detail));
  bPridat.OnClick = [this](TComponent*) { Add(); };
  bOdebrat.OnClick = [this](TComponent*) { Remove(); };
  // The button is disabled on an empty list and hidden without a Detail, but a double click
  // arrives regardless, hence both tests.
  bDetail.OnClick = Grid.OnDblClick = [this](TComponent*) {
    if (links_.Detail && !Shown.Empty()) links_.Detail(Shown["KOD"].Text());
  };
  Open();
}

// Table and column names cannot be bound, so they replace placeholders in the text. They come from
// the descriptions in this file; codes and keys are always bound.
QString StudyLinksWindow::Named(const QString& sql) const {
  return QString(sql)
      .replace("{links}", links_.Table)
      .replace("{code}", links_.CodeColumn)
      .replace("{owner}", links_.OwnerColumn)
      .replace("{list}", links_.CodeList);
}

void StudyLinksWindow::Open(const QString& code) {
  Shown.Close();
  // The left join keeps a link whose code is no longer in the list, with an empty name. Several
  // rows with the same code show as one because of distinct.
  OpenRows(Named(R"(
    select distinct l.{code} KOD, c.NAZEV
      from {links} l left join {list} c on c.KOD = l.{code}
     where l.{owner} = :OWNER
     order by 2, 1)"),
           { { "OWNER", links_.Owner } });
  Shown.Locate({ "KOD" }, { code });
  SetEnabled({ bOdebrat, bDetail }, !Shown.Empty());
}

void StudyLinksWindow::Add() {
  CodeChoice choice{ .Table = links_.CodeList, .Required = true };
  // The choice is made before the transaction starts, so no lock is held while the user looks
  // through the list.
  if (!PickCode(choice) || choice.Code.isEmpty()) return;
  QVariantMap values = Keys(choice.Code);
  DbTransaction together;
  RequireOpenFile(links_.Owner);
  // The lock keeps other sessions from writing to the table until the commit. Without it two users
  // could both count 0 and insert the same code twice.
  Change(Named("lock table {links} in share row exclusive mode"));
  const bool there =
      Value(Named("select count(*) from {links} where {owner} = :OWNER and {code} = :CODE"), values).toInt();
  if (!there && links_.AlsoStudy) {
    values["STUDY"] = links_.AlsoStudy;
    Change(Named("insert into {links} ({owner}, {code}, SIDENT) values (:OWNER, :CODE, :STUDY)"), values);
  } else if (!there) {
    Change(Named("insert into {links} ({owner}, {code}) values (:OWNER, :CODE)"), values);
  }
  together.Commit();
  Open(choice.Code);
  // Shown after the commit, so that an open message does not hold the lock. The cursor already
  // stands on the existing row.
  if (there) ShowMsg("Tato položka už je vybrána.");
}

void StudyLinksWindow::Remove() {
  const QString code = Shown["KOD"].Text();
  if (!AskYesNo("Odebrat z výběru \"" + Shown["NAZEV"].Text() + "\"", true)) return;
  DbTransaction together;
  RequireOpenFile(links_.Owner);
  if (links_.Remove) {
    links_.Remove(code);
  } else {
    // Removes every row with this code, matching the single line that the list shows for them.
    Change(Named("delete from {links} where {owner} = :OWNER and {code} = :CODE"), Keys(code));
  }
  together.Commit();
  Open();
}

// The application takes precedence as owner. Application 7 with study 12 gives UIDENT = 7 and
// writes SIDENT = 12 beside it; study 12 alone gives SIDENT = 12. AlsoStudy must then be 0, or the
// insert would name SIDENT twice.
Links Agreements(const AgreementsOf& record) {
  const int owner = record.Application ? record.Application : record.Study;
  const QString column = record.Application ? "UIDENT" : "SIDENT";
  return { .Window = "FSmlouvyVyber",
           .Caption = "Výběr z číselníku Smlouvy se zahraničními univerzitami",
           .Table = "STUDIUM2SMLOUVA",
           .CodeColumn = "SMLKOD",
           .CodeList = "SMLOUVY",
           .OwnerColumn = column,
           .Owner = owner,
           .AlsoStudy = record.Application ? record.Study : 0,
           .Editable = record.Editable,
           .Detail = [](const QString& code) { ShowAgreementDetail({ .Code = code }); },
           .Remove =
               [owner, column](const QString& code) {
                 const QString sql = "select ID from STUDIUM2SMLOUVA where " + column + " = :OWNER and SMLKOD = :CODE";
                 for (Dataset& link : Rows(sql, { { "OWNER", owner }, { "CODE", code } }))
                   DeleteForeignContracts(owner, link["ID"].AsInt(), true);
               } };
}

}  // namespace

void OpenAgreementChooser(const AgreementsOf& record) { StudyLinksWindow(Agreements(record)).ShowModal(); }

void ShowPartnerSchools(const QString& interUniversityCode, int study) {
  StudyLinksWindow(
      { .Window = "FMus",
        .Caption = "Výběr z číselníku meziuniverzitních studií - " + GetCodeName("MUS", interUniversityCode),
        .Table = "STUDIUM2ZAHRVS",
        .CodeColumn = "ZAHRVSKOD",
        .CodeList = "ZAHRVS",
        .Owner = study })
      .ShowModal();
}

void ShowExternalInstitutions(int study) {
  StudyLinksWindow({ .Window = "FExInstituce",
                     .Caption = "Externí instituce pro akreditace",
                     .Table = "STUDIUM2EXT_INST",
                     .CodeColumn = "EXINKOD",
                     .CodeList = "EXT_INST",
                     .Owner = study })
      .ShowModal();
}

static const Picture picture("FSmlouvyVyber", [](const QString&) {
  // Without any agreement the minimum is null, which becomes study 0 and an empty list.
  return new StudyLinksWindow(Agreements({ .Study = Value("select min(SIDENT) from STUDIUM2SMLOUVA").toInt() }));
});
