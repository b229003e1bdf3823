// The window in which a file for another office is made. It knows the names of the files and sees that they are written
// whole or not at all; what stands in them is the caller's.
//
//   PrepareExportFile({ .Kind = ExportKind::Addresses, .Source = &rows, .Write = [](ExportRun& run) {
//     for (run.Source->First(); !run.Source->Eof(); run.Source->Next()) { run.Step(); run.WriteExportLine(…); }
//   } });
#pragma once
#include "platform/files/dbf_table.h"
#include "shell/session_state.h"
class Dataset;

// For the first and the last two the system knows no layout; it says so and writes nothing.
enum class ExportKind {
  LibraryReaders = 0,
  Addresses = 2,
  Statistics = 3,
  StatisticsOfLastYear = 4,
  NotAdmitted = 5,
  BarcodeLabels = 6,
  PostSheet = 16,
  LifelongLearning = 17
};

struct ExportRun {
  Dataset* Source = nullptr;
  QString Faculty = {};
  int Year = 0;                        // that the statistics are about
  std::optional<DbfTable> Table = {};  // of the statistics
  std::function<void()> Step = {};     // before each record: counts it, and throws Abort once the user has interrupted
  QStringList Lines = {};
  void WriteExportLine(const QString& text) { Lines << text; }
};

struct ExportRequest {
  ExportKind Kind = ExportKind::LibraryReaders;
  Dataset* Source = nullptr;  // an empty one is refused
  QString Faculty = CurrentFaculty;
  int Year = 0;  // of the admission
  std::function<void(ExportRun& run)> Write = {};
};
bool PrepareExportFile(const ExportRequest& request);  // whether the files were written
