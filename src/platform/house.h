// What the ground needs of the house above it. Each is a replaceable function with a plain default;
// shell/ sets them at the start, so that the ground also runs alone, in its tests.
#pragma once

// An error that ended an action.
inline std::function<void(const std::exception& error)> ReportError = [](const std::exception& error) {
  std::fprintf(stderr, "%s\n", error.what());
};
inline std::function<int()> ZoomPercent = [] { return 100; };         // the user's zoom of all windows
inline std::function<QString()> UserName = [] { return QString(); };  // login of the signed-in user, for traces
inline std::function<QDateTime()> Clock = [] { return QDateTime::currentDateTime(); };  // tests set it
// A question that is answered by yes or no.
inline std::function<bool(const QString& question)> AskUser = [](const QString&) { return true; };
