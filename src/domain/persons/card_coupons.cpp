/*
 * Keeps the coupons of one person at one faculty, where issues and invalidations add rows to
 * KUPONY and one row at a time is the current one. LoadCoupons takes the holder, finds the current
 * row and works out the earliest year for the next coupon. A button then leads through
 * BeginAction, which fills the edit panel, to CheckEntries, Store and EndAction. The checks made
 * in the panel can be outdated by the time of saving, so Store repeats those that depend on other
 * users under a table lock. SetUpCoupons has to run first, because it connects the grid, the
 * buttons and their handlers.
 */
#include "domain/persons/card_coupons.h"

#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/rules/study_codes.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/house.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"

// Letters and radio items are converted by position: index 1 is stored as "P", and a row with "P"
// opens at index 1. A new reason must be added at the same place in both. A letter not found here
// gives -1, which hides the group.
static const QString kInvalidations = "VPZ";  // in the order of RGKAkce
// Each statement that includes this condition must bind both PERSON and FACULTY.
static const QString kOfHolder = "KOIDENT = :PERSON and KFAK = :FACULTY";

Item CardCoupons::CouponsPanel() {
  const Item fields =
      Row({ Label("Školní rok"), EKSkr, Label("Číslo kupónu"), EKKupon, Label("Datum"), eKDAkce, Spring });
  return In(PanelKupony,
            { Fill(GKupony),
              In(PanelCoKupony,
                 { Flow({ BKNovy("&Vydání nového"), BKOprava("&Oprava"), BKNepl("Zn&eplatnění"), BKStorno("&Storno") }) }),
              In(PanelOprKupon, { LCo, fields, RGKAkce, Row({ Spring, BOK("&OK"), BCancel("&Návrat") }) }) });
}

void CardCoupons::SetUpCoupons() {
  const std::tuple<const char*, const char*, int> columns[] = {
    { "KSKR", "Šk.rok", 45 },  { "KKUPON", "Kupón", 60 }, { "KAKCE", "Akce", 36 },
    { "KDAKCE", "Datum", 76 }, { "KKDO", "Kdo", 80 },     { "KDT", "Kdy", 108 },
  };
  for (const auto& [field, title, width] : columns) GKupony.AddColumn(field, title, width);
  GKupony.SetDataSource(&SK);
  GKupony.SetMinHeight(90);
  GKupony.OnCellStyle = [this](Field&, CellStyle& style) {
    // Cancellation is tested first, so a cancelled row is grey whatever its KPLATNY says.
    if (QK["KAKCE"].Text() == "S") {
      style.Ground = Color::Rgb(224, 224, 224);
    } else if (QK["KPLATNY"].Text() == "T") {
      style.Ground = clAqua;
    }
  };
  QK.ReadOnly = true;
  // Correction and cancellation need the current row; invalidation also needs it to have no event
  // yet. A current row with "Z" can thus be corrected or cancelled, but not reported lost again.
  // With the query closed the fields are not read at all. Issuing does not depend on the row, so
  // LoadCoupons decides about BKNovy.
  SK.OnDataChange = [this](Field*) {
    const bool current = QK.Active() && QK["KPLATNY"].Text() == "T";
    SetEnabled({ BKOprava, BKStorno }, current && QK["KAKCE"].Text() != "S");
    BKNepl.SetEnabled(current && QK["KAKCE"].IsNull());
  };
  EKSkr.SetMaxLength(4);
  EKKupon.SetMaxLength(20);
  EKKupon.SetWidth(100);
  EKKupon.SetLetters(Letters::Upper);
  eKDAkce.SetMaxLength(10);
  LCo.SetBold();
  RGKAkce.SetItems({ "V = Vrácení kupónu", "P = Vrácení poškozeného", "Z = Ztráta kupónu" });
  PanelOprKupon.SetVisible(false);

  const std::pair<TButton*, Action> actions[] = { { &BKNovy, Action::Issue },
                                                  { &BKOprava, Action::Correct },
                                                  { &BKNepl, Action::Invalidate },
                                                  { &BKStorno, Action::Cancel } };
  for (const auto& [button, action] : actions)
    button->OnClick = [this, action = action](TComponent*) { BeginAction(action); };
  BOK.SetDefault(true);
  BCancel.SetCancel(true);
  BCancel.OnClick = [this](TComponent*) { EndAction(); };
  // A refused entry leaves the panel open. So does an error thrown by Store, because EndAction is
  // then skipped and the entries stay in view.
  BOK.OnClick = [this](TComponent*) {
    if (!CheckEntries()) return;
    Store();
    EndAction();
  };
}

int CardCoupons::AcademicYear() const { return GetFacultyParams(holder_.Faculty).pmAktSkr; }

void CardCoupons::LoadCoupons(const PhotoSubject& holder) {
  holder_ = holder;
  PanelCoKupony.SetVisible(holder.MayEdit && holder.Person);
  QK.Close();
  // Restricted mode lists the cancelled rows, too. The nvl is needed because in SQL a null KAKCE
  // compared with 'S' is not true, and coupons without an event would drop out of the list.
  QK.SetSql("select * from KUPONY where " + kOfHolder + (IsRestrictedMode ? "" : " and nvl(KAKCE, '-') <> 'S'") +
                " order by KSKR, KDAKCE, KDT, KID",
            { { "PERSON", holder.Person }, { "FACULTY", holder.Faculty } });
  RunQuery(QK);
  const bool has = QK.Locate({ "KPLATNY" }, { "T" });
  // Store compares this KID with the database to learn whether somebody has changed the coupons
  // since.
  current_ = has ? QK["KID"].AsInt() : 0;
  // With academic year 2024, a current coupon for 2024 without an event moves the next one to
  // 2025, which may still be issued. One for 2025 moves it to 2026 and turns the button off. A
  // coupon for 2024 that was lost or returned leaves 2024, so that a replacement for the same year
  // can be issued.
  nextYear_ = has && QK["KSKR"].Text().toInt() ? QK["KSKR"].Text().toInt() : AcademicYear();
  if (has && QK["KAKCE"].IsNull()) ++nextYear_;
  BKNovy.SetEnabled(nextYear_ <= AcademicYear() + 1);
}

// All actions except an issue take their values from the row on which QK stands. Their buttons are
// enabled just on the current row, so it is the row of current_.
void CardCoupons::BeginAction(Action action) {
  if (!IsDegreeStudy(holder_.Kind) && !AskYesNo("Opravdu chcete měnit kupóny u nematričního studenta", true)) return;
  action_ = action;
  const bool issue = action == Action::Issue;
  // Indexed by the value of Action, so the order must follow the enum.
  const QStringList titles{ "Vydání nového kupónu", "Oprava kupónu", "Zneplatnění kupónu",
                            "Stornování chybného kupónu" };
  LCo.SetText(titles[int(action)]);
  // The year of the last saved change is carried over to the next student if it is later.
  // CheckNumber still decides whether this student may have it.
  EKSkr.SetText(issue ? QString::number(std::max({ nextYear_, lastYear_, AcademicYear() })) : QK["KSKR"].Text());
  // After coupon 24001057 the next student is offered 24001058. A last number that is not numeric
  // counts as 0 and leaves the edit empty.
  EKKupon.SetText(!issue ? QK["KKUPON"].Text() : lastNumber_ ? QString::number(lastNumber_ + 1) : QString());
  eKDAkce.SetText(DateToText(issue || action == Action::Invalidate ? Clock().date() : QK["KDAKCE"].AsDay()));
  for (TEdit* edit : { &EKSkr, &EKKupon }) edit->SetReadOnly(!issue);
  eKDAkce.SetReadOnly(action == Action::Cancel);
  // The index also decides what Store writes. An invalidation starts at "V", and a correction at
  // the letter of the row. Correcting a coupon without an event gives -1, so the group stays
  // hidden and KAKCE stays empty.
  RGKAkce.SetItemIndex(action == Action::Invalidate ? 0
                       : action == Action::Correct  ? int(kInvalidations.indexOf(QK["KAKCE"].AsLetter()))
                                                    : -1);
  RGKAkce.SetVisible(RGKAkce.ItemIndex() >= 0);
  // Yellow warns that the coupon is for a year after the current one.
  PanelOprKupon.SetGround(EKSkr.Text().toInt() > AcademicYear() ? clYellow : clAqua);
  PanelOprKupon.SetVisible(true);
  (issue ? EKKupon : action == Action::Cancel ? static_cast<TControl&>(BOK) : eKDAkce).SetFocus();
  PanelCoKupony.SetVisible(false);
  GKupony.SetEnabled(false);
  CouponEditChanged();
}

// The panel is hidden before the owner is told, so EditsCoupon already answers false in its
// handler. The action buttons stay hidden until LoadCoupons shows them again.
void CardCoupons::EndAction() {
  GKupony.SetEnabled(true);
  GKupony.SetFocus();
  PanelOprKupon.SetVisible(false);
  CouponEditChanged();
}

// The message about him; empty when nobody does.
QString CardCoupons::WhoElseHoldsNumber() {
  QueryRows other = Rows(R"(
    select KFAK, OPRIJMENI, OJMENO, ORODC from KUPONY, OSOBA
     where KOIDENT = OIDENT and KKUPON = :NUMBER and KSKR = :SKR and nvl(KAKCE, '-') <> 'S'
       and (KOIDENT <> :PERSON or KFAK <> :FACULTY)
     order by KID)",
                         { { "NUMBER", EKKupon.Text() },
                           { "SKR", EKSkr.Text() },
                           { "PERSON", holder_.Person },
                           { "FACULTY", holder_.Faculty } });
  // The query leaves out the holder's rows at this faculty, but the same person at another faculty
  // counts as somebody else. The lowest KID is the one reported.
  if (other.Empty()) return {};
  return "Ve stejném roce už má stejné číslo kupónu student: " + GetCodeName("FAK", other["KFAK"].Text()) + " " +
         other["OPRIJMENI"].Text() + " " + other["OJMENO"].Text() + " - " + other["ORODC"].Text();
}

bool CardCoupons::CheckNumber() {
  if (!CheckAcademicYearRange({ EKSkr, "Akademický rok", true }, { nextYear_, AcademicYear() + 1 }) ||
      !CheckFilled(EKKupon, "Číslo kupónu"))
    return false;
  const QString year = EKSkr.Text();
  // A coupon for 2025 must begin with "25"; years up to 2010 are exempt. Comparing as text works
  // because the years have four digits.
  if (year > "2010" && !EKKupon.Text().startsWith(year.mid(2)))
    return Refuse({ EKKupon }, "Číslo kuponu pro rok " + year + " musí začínat " + year.mid(2));
  const QString other = WhoElseHoldsNumber();
  return other.isEmpty() || Refuse({ EKKupon }, other);
}

bool CardCoupons::CheckEntries() {
  // When cancelling, the user can change no value, so there is nothing to check.
  if (action_ == Action::Cancel) return true;
  return (action_ != Action::Issue || CheckNumber()) && CheckDateEdit({ eKDAkce, "Datum", true }) &&
         (action_ != Action::Invalidate ||
          CheckDateNotBefore(eKDAkce, "Datum nesmí být menší než", QK["KDAKCE"].AsDay()));
}

void CardCoupons::Store() {
  const QVariantMap holder{ { "PERSON", holder_.Person }, { "FACULTY", holder_.Faculty } };
  const auto with = [](QVariantMap values, const QVariantMap& more) {
    values.insert(more);
    return values;
  };
  const QVariantMap coupon = with(holder, { { "NUMBER", EKKupon.Text() }, { "SKR", EKSkr.Text() } });
  const QVariantMap event{ { "AKCE", action_ == Action::Cancel ? "S"
                                     : RGKAkce.Visible()       ? kInvalidations.mid(RGKAkce.ItemIndex(), 1)
                                                               : QString() },
                           { "DAY", EnteredDate(eKDAkce) },
                           { "LOGIN", CurrentLogin } };

  DbTransaction together;
  // This Oracle lock keeps other sessions from changing the table until the transaction ends, so
  // the two checks below still hold when the rows are written. Reading is not blocked.
  Change("lock table KUPONY in share row exclusive mode");
  // Without a current row the maximum is null and becomes 0, which matches current_ = 0.
  if (Value("select max(KID) from KUPONY where KPLATNY = 'T' and " + kOfHolder, holder).toInt() != current_)
    throw Error("Kupóny studenta mezitím změnil někdo jiný. Zvolte \"Návrat\" a zadejte změnu znovu.");
  if (const QString other = action_ == Action::Issue ? WhoElseHoldsNumber() : QString(); !other.isEmpty())
    throw Error(other);

  // A correction rewrites the current row in place and adds none to the history.
  if (action_ == Action::Correct) {
    Change("update KUPONY set KAKCE = :AKCE, KDAKCE = :DAY, KKDO = :LOGIN, KDT = sysdate where KID = :ID",
           with(event, { { "ID", current_ } }));
    return together.Commit();
  }
  // The mark is taken from all rows of the holder first, so that a single row gets it below.
  Change("update KUPONY set KPLATNY = null where " + kOfHolder, holder);
  if (action_ == Action::Cancel) {
    // Cancelling marks every row of this number and year, both the issue and a later loss. The
    // newest row left becomes current again: after 2025 is cancelled, the coupon for 2024 returns.
    // The row inserted below merely records the cancellation and is not current.
    Change("update KUPONY set KAKCE = 'S' where KKUPON = :NUMBER and KSKR = :SKR and " + kOfHolder, coupon);
    const QVariant previous = Value("select KID from KUPONY where nvl(KAKCE, '-') <> 'S' and " + kOfHolder +
                                        " order by KSKR desc, KDAKCE desc, KDT desc, KID desc",
                                    holder);
    Change("update KUPONY set KPLATNY = 'T' where KID = :ID", { { "ID", previous.toInt() } });
  }
  Change(R"(
    insert into KUPONY (KID, KFAK, KOIDENT, KKUPON, KSKR, KAKCE, KDAKCE, KPLATNY, KKDO, KDT)
    values (0, :FACULTY, :PERSON, :NUMBER, :SKR, :AKCE, :DAY, :PLATNY, :LOGIN, sysdate))",
         with(with(coupon, event), { { "PLATNY", action_ == Action::Cancel ? "" : "T" } }),
         "Nepodařil se zápis nového záznamu");
  together.Commit();
  // Remembered after the commit, so a failed save does not shift what the next student is offered.
  lastYear_ = EKSkr.Text().toInt();
  if (action_ == Action::Issue) lastNumber_ = EKKupon.Text().toLongLong();
}
