// A window without buttons that shows how far a long preparation has come. It stands while the object lives:
//
//   ProcessState progress("Příprava zkoušek. Prosím čekejte.", rows.Count());
//   for (…) progress.Step();
#pragma once

struct TStavProcesu;

class ProcessState {
 public:
  ProcessState(const QString& action, int steps);
  ~ProcessState();
  void Step();  // the bar moves about two hundred times in all, and only then do the windows answer

 private:
  std::unique_ptr<TStavProcesu> window_;
  const int stride_;
  int done_ = 0;
};
