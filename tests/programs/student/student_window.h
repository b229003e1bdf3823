// The student program's main window for one test, made but not yet activated: a test opens the list itself.
#pragma once
#include "domain/agenda/list_way.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/bulk/bulk_document_actions.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_list.h"
#include "shell/rights.h"

struct StudentWindow {
  StudentWindow() {
    LoadCodeListMetadata("TSTUDENT");
    MakeStudentWindow();
    FStudent->Started = true;
    FStudent->StudyFieldGroups = LoadFieldGroups(tbSTUD);
  }
  ~StudentWindow() {
    delete std::exchange(FStudent, nullptr);
    HostMainWindow = nullptr;
    CurrentWay = {};
    DocumentActionList = nullptr;
  }
  void OpenStudy(const QString& sident) {
    FStudent->QStud1.Close();
    FStudent->QStud1.SetSql("select * from STUDIUM where SIDENT = " + sident);
    FStudent->QStud1.Open();
  }
  TFStudent* operator->() { return FStudent; }
};
