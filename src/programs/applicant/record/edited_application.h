// The application in edit as its checks and its save read it: now, and as it was when the edit began.
#pragma once
#include "domain/rules/study_codes.h"
#include "platform/one_of.h"
#include "programs/applicant/record/application_edit_mode.h"
#include "programs/applicant/window/applicant_window.h"
#include "shell/faculty_parameters.h"
#include "shell/saved_field_values.h"

struct EditedApplication {
  TFUchazec& Window = *FUchazec;
  Dataset& Row = Window.QUcha1;
  const bool IsNew = ApplicationEdit.Inserting;

  QString Now(const QString& column) const { return Row[column].Text(); }
  QString Before(const QString& column) const { return IsNew ? QString() : GetSavedFieldValue(column); }
  bool Changed(const QString& column) const { return Now(column) != Before(column); }
  bool Flag(const QString& column) const { return Row[column].AsFlag(); }
  // The procedure, which was stopped. Meanwhile he may have applied anew, or have corrected his other applications.
  bool IsResumed() const { return Before("UZASTAVENEPRIJRIZ") == "A" && !Flag("UZASTAVENEPRIJRIZ"); }
  // The rectorate may grant the appeal of somebody who was admitted in the supplementary procedure: then both stand,
  // and only who changes one of them is told that they exclude each other.
  bool StoodBesideAppeal() const {
    return Flag("UPREZKUMPREDAN") && !Changed("UPREZKUMPREDAN") && !Changed("UVPRPREZKUM") &&
           !Changed("UVPRDOPLNOVACI");
  }
  QString Kind() const { return Now("UDRUH").left(1); }
  bool IsCourse() const { return !HasNoCourse(Kind()); }  // of lifelong learning
  const TParamsF& Rules() const { return GetFacultyParams(Now("UFAK")); }
};
