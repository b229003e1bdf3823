// What the person window needs of a program's main window beyond HostMainWindow. Each main window fills in what its
// program has when it is made; what stays empty is left out.
#pragma once
class Dataset;

struct InboxPerson {  // the sender of a document from the filing office
  QString FirstName = {}, Surname = {}, Street = {}, OrientationNumber = {}, DescriptiveNumber = {};
  QString Town = {}, Postcode = {}, Country = {};
};

struct PersonWindowHost {
  std::function<void()> QuickSelection = {};  // over the main list
  // The command "Obnova dat". The appeals program leaves it empty: no save of the window touches its list.
  std::function<void()> RefreshData = {};
  std::function<void()> SpecificNeedsChanged = {};  // its own summary is shown anew
  std::function<void()> PersonShown = {};           // windows that show data of the person follow

  // The applicant program
  std::function<std::optional<InboxPerson>()> Inbox = {};   // of the application that is being entered
  std::function<void()> ForgetInboxPerson = {};             // the person is registered already
  std::function<void()> DeleteNewApplication = {};          // the one just made from a web application
  std::function<void(bool inFront)> ShowImportWindow = {};  // that of the bulk import of web applications
  std::function<void(const QString& condition, const QVariantMap& values)> RecomputeApplications = {};  // on PRIHLASKA
};
inline PersonWindowHost PersonHost;

// A column of the main list's row, named without the letter of the agenda: "IDENT", "OIDENT". Empty without one.
QString ListedValue(const QString& column);
QString ListedRecordOf(const QString& person);  // the key of the list's row; empty when it is somebody else's
// Reads the main list again after the person has changed; with a column, only when the list uses it.
void RefreshHostList(const QString& personColumn = {});
void RefreshHostData();
