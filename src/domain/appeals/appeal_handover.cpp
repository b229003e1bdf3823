/*
 * Lets a faculty mark appeals as handed over to the rectorate and names those that have to stay
 * behind. ShowAppealHandOver first reports the appeals that cannot go, asks whether open comments
 * shall be ended, then shows a window whose list and update share one condition, built by Waiting.
 * Ticked rows carry the application's number in their Data, which HandOver reads back. The answer
 * about the comments is fixed when the window is made, because the list, the reports and the
 * update must all follow the same one.
 */
#include "domain/appeals/appeal_handover.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/text_functions.h"
#include "domain/appeals/appeal_record.h"
#include "domain/applicants/applicant_records.h"
#include "domain/filters/filtered_list.h"
#include "domain/persons/birth_numbers_and_addresses.h"
#include "platform/ui/hourglass.h"
#include "platform/ui/list_view.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

namespace {
// HandedOver stays true once any round has changed a row, since the window remains open after a
// hand-over and its caller asks only at the end.
struct TFHrVypPrez : TVanteroForm {
  UI(TListView, lvHrom)
  UI(TButton, btnVse, btnInvert, BPredat, BZmiz)
  bool HandedOver = false;
  // Read both by Waiting, which then overlooks comments that may be ended, and by HandOver, which
  // ends them. If the two differed, appeals would be handed over with their comments still open.
  const bool EndsCommenting;

  explicit TFHrVypPrez(bool endsCommenting);
  bool LoadList();  // false = there is nothing to hand over
  QString Waiting(const QString& table) const;

 private:
  void HandOver();
  bool ticksAll_ = true;
};
}  // namespace

// These conditions name their columns without a table, so they fit the select from NUCHA as well
// as the update of PRIHLASKA.
static const QString kAppealed = "UPREZKUM = 'A' and UVPRPREZKUM = 'X' and UPREZKUMPREDAN = 'N'";
// No part of this can be unknown to SQL: a null UVPR becomes '-', which differs from '90'.
// Therefore "not (...)" around it is its exact complement, and an appeal without a decision cannot
// slip out of both the list and the reports.
static const QString kDecidedByDean = "UCJ is not null and UDROZH is not null and nvl(UVPR, '-') <> '90'";
// Statics of one source file are initialised in the order in which they stand, so this one has to
// follow the two it is made of.
static const QString kWaiting = kAppealed + " and " + kDecidedByDean + " and not " + AdmittedByDean();

// The faculty's own comments on an appeal that may end with the hand-over.
static const char kOpenComments[] = R"(VYSLEDEKF in ('N', 'X') and STAV in ('1', '6', '9', '10', '11')
       and nvl(DVYRIZENI, sysdate) > OBDRZENO and nvl(DNABYTI, sysdate) > OBDRZENO)";

// The captions stand in the order in which LoadList adds its nine texts; a new column has to be
// put at the same place in both.
TFHrVypPrez::TFHrVypPrez(bool endsCommenting)
    : TVanteroForm("FHrVypPrez", "Odvolání - hromadné předání rektorátu"), EndsCommenting(endsCommenting) {
  Body({ Fill(lvHrom), Flow({ btnVse("Označit / odznačit &vše"), btnInvert("&Invertovat výběr") }),
         Buttons({}, { BPredat("&Předat žádost(i) rektorátu"), BZmiz("&Zmiz") }) },
       955, 600);
  lvHrom.SetTicks(true);
  const std::pair<const char*, int> columns[] = { { "Jméno", 190 }, { "Narozen", 80 },    { "Druh", 130 },
                                                  { "FST", 90 },    { "Obor", 70 },       { "Č. jednací", 130 },
                                                  { "Př.", 34 },    { "Dat. rozh.", 80 }, { "Referent", 130 } };
  for (const auto& [caption, width] : columns) lvHrom.AddColumn(caption, width);
  BPredat.SetHint("U označených záznamů se nastaví příznak \"Žádost předána rektorátu\"");
  btnVse.OnClick = [this](TComponent*) {
    // ticksAll_ is what the next click will set: the first click ticks all rows, the second
    // unticks them. Ticks made by hand do not alter it, so after one of those the first click
    // still ticks the rest.
    for (const auto& item : lvHrom.ListItems()) item->SetChecked(ticksAll_);
    ticksAll_ = !ticksAll_;
  };
  btnInvert.OnClick = [this](TComponent*) {
    for (const auto& item : lvHrom.ListItems()) item->SetChecked(!item->Checked());
  };
  BPredat.OnClick = [this](TComponent*) { HandOver(); };
}

// Colleagues may have granted or withdrawn the appeal since the list was read, or begun to comment on it, so the
// hand-over asks again.
QString TFHrVypPrez::Waiting(const QString& table) const {
  // A comment that may be ended gives 1 and so does not block the appeal. The case turns an
  // unknown result into 0: with a null VYSLEDEKF the comment still blocks, whereas a plain "not
  // (...)" would be unknown and let the appeal through.
  const QString ending = EndsCommenting ? QString(" and case when %1 then 1 else 0 end = 0").arg(kOpenComments) : "";
  // The bracket opened by "not exists (" is closed only behind the ending, which thus narrows the
  // comments searched for and not the appeals. The table's name is needed to tie the subquery to
  // the outer row.
  return kWaiting + (" and not " + EndedAtFaculty(table + ".UIDENT")) +
         QString(" and not exists (select 1 from SPREZKUMY s where s.UIDENT = %1.UIDENT and s.STAV not in ('3', '4')")
             .arg(table) +
         ending + ")";
}

bool TFHrVypPrez::LoadList() {
  const Hourglass wait;
  lvHrom.Clear();
  // The rows are new, so the next click on btnVse has to tick again.
  ticksAll_ = true;
  // The user's filter and order apply here, so an appeal outside the filter is neither listed nor
  // handed over.
  for (Dataset& row : Rows(R"(
         select UIDENT, UPRIJMENI || ' ' || UJMENO JMENO, URODC, UDATNAR, (select NAZEV from DRUH where KOD = UDRUH) DRUH,
                (select NAZEV from FST where KOD = UFST) FST, UOBOR, UCJ, UVPR, UDROZH,
                (select NAZEV from REFERENT where KOD = UREF) REFERENT
           from NUCHA
          where )" + Waiting("NUCHA") +
                               AndListConditions(tbNUCHA) + OrderOfList(tbNUCHA, "UPRIJMENI, UJMENO, UIDENT"),
                           {}, "CHYBA (Odvolání - předání rektorátu)")) {
    // The date of birth comes from the birth number; UDATNAR steps in when that gives no text.
    // Data must hold an int, as HandOver takes it out with any_cast<int>, which throws for another
    // type.
    const auto text = [&](const char* column) { return row[column].Text(); };
    lvHrom
        .Add({ text("JMENO"), DefaultIfEmpty(BirthNumberToDateText(text("URODC")), text("UDATNAR")), text("DRUH"),
               text("FST"), text("UOBOR"), text("UCJ"), text("UVPR"), text("UDROZH"), text("REFERENT") })
        .Data = row["UIDENT"].AsInt();
  }
  return lvHrom.Count() > 0;
}

void TFHrVypPrez::HandOver() {
  // The numbers are collected before anything is written, because LoadList clears the rows later.
  QVariantList chosen;
  for (const auto& item : lvHrom.ListItems()) {
    if (item->Checked()) chosen << std::any_cast<int>(item->Data);
  }
  if (chosen.isEmpty()) return void(ShowMsg("Není nic vybráno"));
  const bool oneFaculty = WorksForOneFaculty();
  int changed = 0;
  {
    // The inner block ends the transaction and the hourglass before the list is read again and the
    // message waits for the user.
    const Hourglass wait;
    DbTransaction together;
    for (const QVariant& application : chosen) {
      // The full condition is repeated in the update, so a row that has changed since the list was
      // read gives 0 and the steps below are left out for it. The branch for more faculties still
      // mentions FACULTY, so that the same parameters suit both texts.
      const int marked =
          Change("update PRIHLASKA set UPREZKUMPREDAN = 'A', UKDO = :WHO, UDT = sysdate where UIDENT = :ID and " +
                     Waiting("PRIHLASKA") + " and " + OpenFileCondition() +
                     (oneFaculty ? " and UFAK = :FACULTY" : " and :FACULTY is not null"),
                 { { "ID", application }, { "WHO", CurrentLogin }, { "FACULTY", CurrentFaculty } },
                 "nastavení příznaku \"odvolání předáno rektorátu\"");
      // The same kOpenComments that Waiting overlooked picks the rows here, so just those comments
      // that did not block the appeal are set to '3'.
      if (marked > 0 && EndsCommenting) {
        Change(
            QString(
                "update SPREZKUMY set STAV = '3', DSTAV = sysdate, DT = sysdate, KDO = :WHO where UIDENT = :ID and ") +
                kOpenComments,
            { { "ID", application }, { "WHO", CurrentLogin } }, "Nastavení příznaku \"odesláno rektorátu\"");
      }
      // Of several requests of type 'P' the one with the highest ID is marked. Without any,
      // max(ID) is null and the update matches no row.
      if (marked > 0 && AtUniversity()) {
        Change(R"(
          update UZADOSTI set PREDANO = 'A'
           where ID = (select max(ID) from UZADOSTI where UIDENT = :ID and TYP = 'P'))",
               { { "ID", application } });
      }
      if (marked > 0) {  // the rectorate's transfer may leave out those of former admissions
        CreateAppealRecords("NUCHA", "a.UIDENT = :ID and a.USKR <> :YEAR",
                            { { "ID", application }, { "YEAR", CurrentAdmissionYear } });
      }
      changed += marked;
    }
    // Reached only when the whole loop has passed; an exception from one application skips the
    // commit for the others, too.
    together.Commit();
  }
  HandedOver = HandedOver || changed > 0;
  LoadList();
  // With 5 rows ticked and 3 of them still waiting, changed is 3 and left is 2, and the message
  // tells both numbers. This counts on one changed row per application.
  const int left = int(chosen.size()) - changed;
  ShowMsg(
      left == 0
          ? QString("Hotovo")
          : QString(
                "Předáno: %1\r\nNepředáno: %2 (uzavřený spis, jiná fakulta, stažené, připomínkované nebo už vyřízené odvolání)")
                .arg(changed)
                .arg(left));
}

// Those that the rectorate does not get would wait for ever.
static void NameAppeals(const QString& condition, const QString& why) {
  // Shows nothing when no appeal meets the condition, so the caller need not test first. Like the
  // list, it keeps to the user's filter.
  QStringList names;
  for (Dataset& row : Rows("select UIDENT, UPRIJMENI || ' ' || UJMENO JMENO from NUCHA where " + condition +
                           AndListConditions(tbNUCHA) + " order by UPRIJMENI, UJMENO, UIDENT"))
    names << "- " + row["JMENO"].Text() + " (" + row["UIDENT"].Text() + ")";
  if (!names.isEmpty()) ShowMsg(why + "\r\n\r\n" + names.join("\r\n"), { .AsMemo = true });
}

bool ShowAppealHandOver() {
  NameAppeals(
      kWaiting + " and " + EndedAtFaculty("NUCHA.UIDENT"),
      "O těchto odvoláních rozhodla podle žádosti nebo odeslaného usnesení už fakulta, rektorátu se nepředávají.\r\n"
      "Doplňte jejich výsledek v přihlášce:");
  // The nvl keeps the condition from becoming unknown for a null flag; otherwise "not" before it
  // would be unknown as well, and the appeal would be named in neither of the two reports that
  // follow.
  const QString againstStop = "(nvl(UZASTAVENEPRIJRIZ, 'N') = 'A' and " + AppealsAgainstStop("NUCHA.UIDENT") + ")";
  const QString undecided = kAppealed + " and not (" + kDecidedByDean + ") and not " + EndedAtFaculty("NUCHA.UIDENT");
  NameAppeals(undecided + " and not " + againstStop,
              "Tato odvolání nelze předat rektorátu, u přihlášky chybí rozhodnutí děkana, jeho datum nebo č.j.:");
  NameAppeals(undecided + " and " + againstStop,
              "Tato odvolání směřují proti zastavení přijímacího řízení, zde se rektorátu nepředávají.\r\n"
              "Předejte mu jejich spisy mimo program a výsledek pak doplňte v přihlášce:");
  NameAppeals(kAppealed + " and " + kDecidedByDean + " and " + AdmittedByDean(),
              "Tito uchazeči jsou přijatí, jejich odvolání se rektorátu nepředává.\r\n"
              "Přišlo-li dřív než rozhodnutí, označte žádost o něm jako \"Předčasné odvolání\":");
  // The window is made before the last two reports because its Waiting depends on the answer given
  // here.
  TFHrVypPrez window(AskYesNo(
      "Chcete nejprve změnit stav žádosti\r\nu vnitrofakultního připomínkování odvolání (\"sluníčko\") na \"odesláno rektorátu\"",
      true));
  // The first two parts already hold for these rows, so the negated bracket can be true only on
  // account of comments that still block.
  NameAppeals(kWaiting + " and not " + EndedAtFaculty("NUCHA.UIDENT") + " and not (" + window.Waiting("NUCHA") + ")",
              "Tato odvolání nelze předat rektorátu, dokud jejich připomínkování (\"sluníčko\") nemá stav \"odesláno "
              "rektorátu\":");
  // One against the stop of an admission that went on, or against a decision that was only expected.
  NameAppeals(window.Waiting("NUCHA") + " and trunc(UPDPRIJETI) < trunc(UDROZH)",
              "Tato odvolání přišla dřív, než děkan rozhodl. Předejte je, jen nejsou-li předčasná:");
  // The window is not shown for an empty list, and false tells the caller that its own list is
  // still up to date.
  if (!window.LoadList()) {
    ShowMsg("V uživatelském filtru není žádné odvolání,\r\nkteré je možné předat rektorátu.");
    return false;
  }
  window.ShowModal();
  return window.HandedOver;
}

// The result of LoadList is not asked for here, so the window appears even when it is empty.
static const Picture picture("FHrVypPrez", [](const QString&) {
  auto* window = new TFHrVypPrez(false);
  window->LoadList();
  return window;
});
