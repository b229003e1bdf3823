/*
 * Keeps an application's dependent fields in step while it is edited, and shows names beside
 * codes, counts the letters left for a reason and limits the keys some fields accept. A changed
 * column arrives through OnDataChange of SUcha and goes to FieldChanged, which calls the Take
 * functions; these write the columns that follow back into QUcha1. That path is open only while
 * both the window and the dataset are editing and ApplicationEdit.Untouched is filled, so reading
 * a row alters nothing. The follower at the end locks the ranks and notes the starting need of
 * education whenever the edit mode changes.
 */
#include "programs/applicant/record/application_field_editors.h"

#include "domain/codelists/code_list_combos.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/places.h"
#include "domain/rules/study_codes.h"
#include "platform/house.h"
#include "programs/applicant/record/application_edit_mode.h"
#include "programs/applicant/record/course_and_attachment_checks.h"
#include "programs/applicant/tests/school_grades.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/applicant/window/application_tabs.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/saved_field_values.h"
#include "shell/session_state.h"

static const QString kHomeCountry = "203";

static Field& Column(const QString& name) { return FUchazec->QUcha1[name]; }
static bool Typing() { return FUchazec->Editing() && FUchazec->QUcha1.Editing(); }

// ---- names beside codes

static void ShowNameOf(TDBEdit& code, TEdit& name, const QString& table) {
  // The table is captured by value because the parameter is gone when the handler runs. An empty
  // code clears the name without a lookup.
  code.OnChange = [&code, &name, table](TComponent*) {
    name.SetText(code.Text().isEmpty() ? QString() : GetCodeName(table, code.Text()));
  };
}

static void ShowNames(TFUchazec& f) {
// The macro builds both control names from the column, so EditUFak is paired with eUFak; a renamed
// control breaks its line.
#define NAME_OF(column, table) ShowNameOf(f.Edit##column, f.e##column, table)
  NAME_OF(UFak, "FAK");
  NAME_OF(UDruh, "DRUH");
  NAME_OF(UFst, "FST");
  NAME_OF(UObor, "OBOR");
  NAME_OF(UOborZapis, "OBOR");
  NAME_OF(USpec, "SPEC");
  NAME_OF(UCZV, "CZV");
  NAME_OF(UUcit, "ZAM");
  NAME_OF(UUcit2, "ZAM");
  NAME_OF(UAbsSS_Zahr, "ZAHRSKOLA");
  NAME_OF(UAbsVS_Zahr, "ZAHRSKOLA");
  NAME_OF(UAbsSS_ZahrDoklad, "VZDZAHRDOKLAD");
  NAME_OF(UAbsVS_ZahrDoklad, "VZDZAHRDOKLAD");
  NAME_OF(UAbsVS_StupVzd, "DRUH");
  NAME_OF(UObecP2, "OBEC");
  NAME_OF(UCObecP2, "COBEC");
  for (int term = 1; term <= kExamTerms; ++term) {
    // The term must be captured by value, or each handler would refer to a loop variable that no
    // longer exists.
    f.EditUKomise[term].OnChange = [&f, term](TComponent*) {
      const QString code = f.EditUKomise[term].Text();
      f.eUKomise[term].SetText(code.isEmpty() ? code : GetCodeName("KOMISE", code));
      f.LzUKomise[term].SetText(code.isEmpty() ? code : GetCodeListColumn("KOMISE", code, "ZKRATKA"));
    };
  }
}

// ---- what follows from a value

void NastavAnglictinu(bool english) {
  Column("UTEVORJAZYKENG").Set(english ? "T" : "");
  FUchazec->chbUTevorJazykEng.SetChecked(english);
}

void NastavJazykVyukyPrihlasky() {
  QString language = GetCodeListColumn("OBOR", Column("UOBOR").Text(), "JAZYK").toUpper();
  // A field of study with no language, or with one that is not in JAZYKST, counts as taught in
  // CZE.
  if (!CodeExists({ .Table = "JAZYKST", .Code = language, .Required = true, .ReportErrors = true })) language = "CZE";
  // Compared before the column is set, since afterwards the two would be equal.
  const bool changed = Column("UVYJAZYK").Text() != language;
  Column("UVYJAZYK").Set(language);
  // The flag is touched only without a web application, and only when the language changed or the
  // application is new. Going from CZE to ENG sets T; choosing another CZE field in an existing
  // application leaves the flag as the user set it.
  if (Column("UWEBID").IsNull() && (changed || ApplicationEdit.Inserting)) NastavAnglictinu(language != "CZE");
}

void TakeFieldParameters(const QString& fid) {
  Column("UFID").Set(fid);
  for (const auto& [column, source] :
       { std::pair("UFAK", "FAKULTA"), { "UDRUH", "DRUH" }, { "UFST", "FST" }, { "UOBOR", "OBOR" } })
    Column(column).Set(GetCodeListColumn("FDOP", fid, source));
  // Must come after the loop, because the language is looked up by the UOBOR just written.
  NastavJazykVyukyPrihlasky();
  LoadApplicationExamParams();
  if (FUchazec->Editing()) LockDerivedPoints();
}

void TakePostcode(ApplicationAddress address) {
  const QString which = address == ApplicationAddress::Payer ? "F" : "P2";
  Field& country = Column("USTAT" + which);
  QString postcode = Column("UPSC" + which).Text().trimmed();
  if (country.Text() == kHomeCountry || country.Text() == "703") postcode.remove(' ');
  Column("UPSC" + which).Set(postcode);
  // The district is overwritten even when none is found, so that the one of the former postcode
  // does not stay beside the new one.
  const QString district = GetDistrictByPostcode(postcode);
  Column("UKROK" + which).Set(district);
  if (address == ApplicationAddress::Payer && !district.isEmpty() && country.IsNull()) country.Set(kHomeCountry);
}

// Only a value that begins with N frees the applicant; an empty one counts as a need.
static bool CourseNeedsEducation() { return !CourseColumn("CPOVZD").startsWith('N'); }

void TakeCourse() {
  const QString kind = Column("UDRUH").Text().left(1), course = Column("UCZV").Text();
  if (Settings().CourseYearInstallations.Contains(InstallationCode) && !course.isEmpty() && !IsOneOf(kind, "26BDMNR"))
    Column("USKR").Set(CourseColumn("SKR"));
  if (!course.isEmpty()) CheckCourseCapacity(false);
  const bool needed = CourseNeedsEducation();
  // The exchange stores the new need and returns the former one, so UVZDELANI is rewritten only
  // when the need flips and a value set by hand survives a change between two similar courses.
  // From needed to not needed it becomes A, but N for the kinds B, D, M and N; the opposite way it
  // becomes N.
  if (needed != std::exchange(ApplicationEdit.CourseNeededEducationAtEntry, needed))
    Column("UVZDELANI").Set(!needed && !IsOneOf(kind, "BDMN") ? "A" : "N");
}

void TakeFieldOfEnrolment() {
  // R replaces an earlier mark only; an empty one stays empty.
  if (!Column("UOBORZAPISKDO").IsNull()) Column("UOBORZAPISKDO").Set("R");
  FUchazec->tUOborZapisKdo.SetText(KdoVyplnilText(Column("UOBORZAPISKDO").Text()));
  ZobrazStudijniProgram();
}

void TakeSupervisor() {
  if (Column("UUSTAV").IsNull() && !Column("UUCIT").IsNull())
    Column("UUSTAV").Set(GetCodeListColumn("ZAM", Column("UUCIT").Text(), "USTAV"));
}

void TakeHomeCountry(const QString& school, const QString& country) {
  const QString code = Column(school).Text();
  if (Column(country).IsNull() && !code.isEmpty() && code != "999999999") Column(country).Set(kHomeCountry);
}

// Typed or picked, a value is taken when it reaches its field.
static void FieldChanged(TFUchazec& f, const Field& field) {
  // The Take functions write columns themselves, which raises the same event again: TakePostcode
  // sets the very postcode that called it. The flag stops that recursion, and the guard clears it
  // even when a lookup throws. Columns written this way therefore do not start rules of their own.
  static bool following = false;
  if (following || !Typing() || ApplicationEdit.Untouched.isEmpty()) return;
  following = true;
  const auto done = qScopeGuard([] { following = false; });
  const QString& name = field.Name;
  if (name == "UOBORZAPIS") TakeFieldOfEnrolment();
  if (name == "UUCIT") TakeSupervisor();
  if (name == "UICO") TakeHomeCountry("UICO", "USTATSS");
  if (name == "UABSVS") TakeHomeCountry("UABSVS", "UABSSTATVS");
  if (name == "UCZV") TakeCourse();
  if (name == "UPSCP2") TakePostcode(ApplicationAddress::Delivery);
  if (name == "UPSCF") TakePostcode(ApplicationAddress::Payer);
  if (name == "UPLATCEF") f.LUPlatceF.SetHint(field.Text());
  // A date already filled in is kept, and taking the flag back does not clear it.
  if (name == "UZASTAVENEPRIJRIZ" && field.AsFlag() && Column("UDZASTAVENEPRIJRIZ").IsNull())
    Column("UDZASTAVENEPRIJRIZ").Set(Clock().date());
  for (int term = 1; term <= kExamTerms; ++term) {
    const TermColumns columns = GetTermColumns(term);
    if (name == columns.Room) Column(columns.Building).Set(GetCodeListColumn("MISTN", field.Text(), "BUDOVA"));
  }
}

// ---- the decision

static void CountReasons(TFUchazec& f) {
  // Goes below zero when the text is too long: three letters over the limit show -3 in red.
  // Nothing is cut here.
  const auto count = [](const TMemo& reason, TLabel& counter, TControl& title) {
    const auto left = DecisionTab::kReasonLength - reason.Text().size();
    counter.SetText(QString::number(left));
    counter.SetInk(left < 0 ? clRed : clBlack);
    title.SetHint(reason.Text());
  };
  count(f.MemoUDuvodNelzePr, f.LZbyva01, f.chbUNelzePr);
  count(f.MemoUDuvodNelzePrA, f.LZbyva02, f.LUDuvodNelzePrA);
  if (Typing()) SetVisible({ f.LZbyva01, f.LZbyva02 }, true);
}

// At the university the faculty sets only its own decisions, and those that follow a return by the rectorate.
static void AppealDecisionChanged(TFUchazec& f) {
  const QString chosen = Column("UVPRPREZKUM").Text().left(1);
  // Without saved values the former state counts as X, so only D, S or X can be chosen then.
  const QString old = SavedRowValues ? GetSavedFieldValue("UVPRPREZKUM").left(1) : "X";
  // The choice stands outside the university, when it equals the saved one, when it is D, S or X,
  // or when both lie among M, P and Z. With Z saved, P passes; with X saved, P is put back to X
  // and the message appears.
  if (!AtUniversity() || chosen == old || IsOneOf(chosen, "DSX") || (IsOneOf(chosen, "MPZ") && IsOneOf(old, "MPZ")))
    return PovolDatumRozhodnutiOdvolani(chosen);
  // This raises the change event once more. The value then equals the saved one, so the second
  // pass ends in the branch above and sets the date of the decision to match.
  Column("UVPRPREZKUM").Set(old);
  SelectComboCode("VPRP", old, f.cbUVPRPrezkum);
  const auto name = [](const char* code) { return '"' + GetCodeName("VPRP", code) + '"'; };
  ShowMsg(QStringList{ f.LUVPRPrezkum.Caption() + ": lze nastavit pouze stavy", name("X") + ",", name("D") + " a",
                       name("S") + " nebo ", name("P") + " a ", name("S") + " po předchozím", name("Z") + "." }
              .join("\r\n"));
}

static void UnlockRanks(TFUchazec& f, bool open) {
  const auto unlock = [open](TDBEdit& rank) {
    rank.SetReadOnly(!open);
    rank.SetTabStop(open);
    rank.SetGround(open ? clYellow : clWindow);
  };
  for (TDBEdit& rank : f.EditUZkPoradi) unlock(rank);
  unlock(f.EditUZk_Poradi);
  f.btnEditaceUzkX.SetInk(open ? clRed : clBlack);
}

// ---- keys

static void Accept(std::initializer_list<TDBEdit*> edits, const QString& besideDigits) {
  for (TDBEdit* edit : edits) {
    edit->OnKeyPress = [besideDigits](TComponent*, QChar& typed) {
      // Characters below the space, such as Backspace, must pass, or the field could not be
      // corrected. With ".S" a digit, a dot and S are kept, while a comma becomes zero.
      if (typed >= ' ' && !typed.isDigit() && !besideDigits.contains(typed)) typed = QChar(0);
    };
  }
}

static const ApplicantCommands commands([](TFUchazec& f) {
  ShowNames(f);
  f.SUcha.OnDataChange = [&f](Field* field) {
    if (!field) return;
    FieldChanged(f, *field);
    // Stands outside FieldChanged, whose recursion flag would otherwise swallow the second pass
    // that follows a refused decision.
    if (field->Name == "UVPRPREZKUM" && Typing() && !ApplicationEdit.Untouched.isEmpty()) AppealDecisionChanged(f);
  };
  f.MemoUDuvodNelzePr.OnChange = f.MemoUDuvodNelzePrA.OnChange = [&f](TComponent*) { CountReasons(f); };
  // One rank field speaks for them all, since UnlockRanks switches them together.
  f.btnEditaceUzkX.OnClick = [&f](TComponent*) { UnlockRanks(f, f.EditUZk_Poradi.ReadOnly()); };
  f.EditUPrS[6].OnDblClick = [](TComponent*) {
    if (!Typing()) return;
    // When no average can be computed, the points already there stay.
    if (const std::optional<int> average = ComputeLeavingExamAverage()) Column("UPRS6").Set(*average);
  };
  Accept({ &f.EditUDPosta, &f.EditUDDo_Podklady, &f.EditUZamekCV }, ".S");
  Accept({ &f.EditUMobil, &f.EditUTelefon, &f.EditUTelefon2 }, " S");
  Accept({ &f.EditUPredMobil, &f.EditUPredTelefon, &f.EditUPredTelefon2 }, "+S");
  Accept({ &f.EditUICF }, "");
  Accept({ &f.EditUZdravPojDoba }, "S");
});

static const ApplicationFollower follower([](ApplicationEvent event) {
  if (event != ApplicationEvent::EditMode) return;
  // Runs on entering and on leaving the edit, so ranks unlocked in one edit are never open in the
  // next.
  UnlockRanks(*FUchazec, false);
  // TakeCourse compares against this starting value. Without it the first change of course would
  // be measured against the need left by another application.
  if (FUchazec->Editing() && FUchazec->QUcha1.Active())
    ApplicationEdit.CourseNeededEducationAtEntry = CourseNeedsEducation();
});
