// The coupons that make a student's card valid for a school year: the lower half of the photo window. Each issue,
// return and loss is a row, and one row of a person at a faculty is the current one.
#pragma once
#include "domain/persons/photo_window.h"
#include "shell/base_window.h"

struct CardCoupons {  // a base of the window
  UI(TOraQuery, QK)
  DataSource SK{ &QK };
  UI(TPanel, PanelKupony, PanelCoKupony, PanelOprKupon)
  UI(TDBGrid, GKupony)
  UI(TButton, BKNovy, BKOprava, BKNepl, BKStorno, BOK, BCancel)
  UI(TLabel, LCo)
  UI(TEdit, EKSkr, EKKupon, eKDAkce)
  UI(TRadioGroup, RGKAkce)
  std::function<void()> CouponEditChanged;  // one has begun or ended

  Item CouponsPanel();
  void SetUpCoupons();
  void LoadCoupons(const PhotoSubject& holder);
  bool EditsCoupon() const { return PanelOprKupon.Visible(); }

 private:
  enum class Action { Issue, Correct, Invalidate, Cancel };
  void BeginAction(Action action);
  void EndAction();
  bool CheckNumber();
  bool CheckEntries();
  void Store();
  QString WhoElseHoldsNumber();
  int AcademicYear() const;

  PhotoSubject holder_;
  Action action_ = Action::Issue;
  int current_ = 0;   // KID; 0 = none
  int nextYear_ = 0;  // the earliest for which a coupon may be issued
  // Offices issue consecutive coupons to one student after another.
  int lastYear_ = 0;
  qint64 lastNumber_ = 0;
};
