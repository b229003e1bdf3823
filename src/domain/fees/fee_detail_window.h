// What the two fee details share: the fee's row and its payer, the review requests, the stored periods of study, the
// rules that fill dependent fields, and the frame of the save. The row is in edit for the whole showing.
#pragma once
#include "domain/fees/fee_balance.h"
#include "domain/fees/fee_context.h"
#include "domain/fees/fee_detail.h"
#include "domain/fees/price_list.h"
#include "shell/base_window.h"

// The Tag of a control says who may change it.
enum EditRight { kAnybody = 1111, kNobody = 3333, kUniversityOnly = 8888, kFacultyOnly = 9999 };

struct FeeDetailWindow : TVanteroForm {
  UI(TOraQuery, QPop, QPrezk, QPopsimsa, StudyInfo)
  DataSource dsPop{ &QPop }, dsPrezk{ &QPrezk }, dsPopsimsa{ &QPopsimsa };
  UI(TPageControl, pgHlavni)
  UI(TTabSheet, tsPoplatek, tsPrezkumy, tsVypocet, tsPlatby)
  UI(TLabel, LJmeno, LRodC, LStudium)
  UI(TDBText, dbPopID, dbPrezkKdo, dbPrezkDt)
  UI(TDBEdit, EditTyp, EditStav, DBneplatna, DBcisjed, DBvars, DBspecsymb, DBcastka, EditMena, DBvznik, DBplatnostod,
     DBplatnostdo, DBrozhodnuti, dbRok, dbRokPopceny, dbedtPISMENO, dbedtBod, dbUhrazeno, dbDUhrazeno)
  UI(TDBEdit, DBsplatnostr1, DBzadostdo1, DBodpoveddo1, DBtisk1, DBrozhOdes1, DBrozhDoru1, DBsplaceno1, DBevidovano1,
     DBvyzvaCJ1, DBvyzvaOdes1, DBvyzvaDoru1, EditSpStav1, EditSpTyp1)
  UI(TDBEdit, DBaSplatnostr1, DBaSplaceno, EditXStav1, EditXSpTyp1)
  UI(TComboBox, CBtyp, cbStav, cbMena, cbSpStav1, cbSpTyp1, cbXSpStav1, cbXSpTyp1)
  UI(TLabel, LSp1Splatnostr, Lzadostdo1, Lodpoveddo1)
  UI(TDBRadioGroup, rgSemestr)
  UI(TGroupBox, pOstatni)
  UI(TCheckBox, cbSpecEdit)
  UI(TDBGrid, DBprezk, gPopsimsa, gPlatby)
  UI(TButton, btnVlozCJ, bDejCenu, bDopoctiOd, bDopoctiDo, bNebudeVymahan, bParovani, BprZalozit, BprUpravit,
     BprVymazat)
  UI(TButton, BstudPop, PdnesniDatum, bOKbasic, bCancelBasic, bZmiz)

  FeeDetailWindow(const QString& name, const QString& caption, const FeeDetailRequest& request);
  virtual bool Save() = 0;  // false: the user knows why, and all that he typed is still there
  int SavedFee() { return saved_ ? FeeId() : 0; }

 protected:
  // Laying out.
  TLabel& Named(const QString& caption);  // a label whose double click shows the history of its field
  template <class Control>
  Control& Of(Control& control, const char* column) {
    control.DataField = column;
    return control;
  }
  Item DateOf(TDBEdit& edit, const char* column, Items more = {});
  Item ComboOf(TDBEdit& code, const char* column, TComboBox& combo);  // the code itself stays out of sight
  Item ReviewsPage();
  Item PeriodsPage();
  Item BottomRow(Items left = {});

  // Opening; each throws Error with the reason why the window cannot be shown.
  void OpenFee();
  void OpenPayer();
  void BindCodes(std::initializer_list<std::tuple<QString, TDBEdit*, TComboBox*>> lists, bool required = true);
  void OpenReviews();
  void Begin();  // last: connects the shared commands; what changes from now on is the user's doing

  static void SetTags(const ComponentList& controls, int tag);
  static void SetWritable(TComponent& control, bool writable);
  bool MayChange(int tag) const;

  Field& Fee(QAnyStringView column) { return QPop[column]; }
  QString Type() { return Fee("TYP").Text(); }
  int FeeId() { return Fee("ID").AsInt(); }
  void SetIfEmpty(QAnyStringView column, const QVariant& value);
  void OnLeaving(const ComponentList& edits, const std::function<void()>& rule);  // only while the row is edited
  // Passing through the field changes nothing: the rule runs once it has another value than on entering.
  void OnRetyping(TDBEdit& edit, const std::function<void()>& rule);
  // What was filled in for the type that a new fee had before goes with it; what was typed stays.
  void FillIn(const char* column, const QVariant& value);  // unless it was typed
  void RememberFilledIn(std::initializer_list<const char*> columns);
  void ForgetFormerType();

  // Rules.
  virtual bool IsOtherKind() = 0;
  virtual bool MayBegin(const QString& type) = 0;  // may a new fee be of this type?
  virtual void CheckEnabled() = 0;
  virtual QDate ValidityDate(bool, const QDate& proposed) { return proposed; }  // true asks for the start
  void FillDependentFields(bool withDueDate);
  QDate DueDate();
  QDate EndOfPeriod();
  void FillDeadlines(bool request, bool answer);
  void MarkPaid();
  void MarkNotCollected();
  void TakeBackPaid();      // the fee is open again, unless it was invalid or cancelled
  void FollowCollection();  // before the save: a fee that is given up or opened again by one of its states only
  bool AllInstalmentsPaid();
  int FeeYear();       // 0 = none is known
  QString PriceKey();  // empty for a type without prices
  std::optional<FeePrice> ListedPrice(int year);
  void SetLetterAndPoint(const std::optional<FeePrice>& price);
  void ComputeStudyFee(const QString& year);
  virtual void SetToday();

  // Saving.
  QStringList DaysInFuture();
  QStringList MissingItems(
      bool finalAmount);  // also empties what belongs to a second instalment or refund that is not there
  bool RefuseForeignType(TControl& chooser);  // always false
  bool IsTyped(const char* column);           // by the user, and not filled in by the window
  QDate TypedDueDate();
  bool AcceptsComingDays();  // of period, origin, decision and legal force
  // Asks about a study that has ended meanwhile, a study fee beside another, and a fee that a colleague has entered.
  bool MayChargeAgain();
  void PostFee();  // with the periods behind a new study fee
  void Balance(const QString& chosenState, const FeeTerms& before, QStringList& notes);  // after PostFee
  QString PaymentOfApplication();
  void MarkApplication();  // one that was paid in another way keeps its flag until PaymentOfApplication changes
  bool SaveTyped();        // before work that reads the stored fee
  void RereadFee();        // after work that changed it; what was typed stays
  virtual void FeeReread() {}
  virtual bool HasTypedElsewhere() { return false; }  // than into the fee's row, and it is saved with that

  QVariantMap filledIn_;  // by column
  const FeeDetailRequest request_;
  const bool editable_;
  const bool isNew_;
  TStudP payer_;
  QString loadedState_;
  QChar loadedFamily_;

 private:
  void ShowReview(bool add);
  void Accept();
  bool HasTyped();
  int NewestFee();  // in force, of this payer and type

  std::vector<std::unique_ptr<TLabel>> labels_;
  QStringList untouched_;
  QString formerType_;
  int seenFee_ = 0;  // the newest one when the window was opened, or that the clerk was asked about
  bool saved_ = false;
};
