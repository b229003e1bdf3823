// Makes the demonstration database: a university with two faculties, its students and applicants, counted from the
// academic year that runs. `./dev run` makes it on first use; measuring asks for more studies.
#pragma once

struct DemoOptions {
  int Studies = 300;
  int Applications = 200;
  bool DifficultOffice = false;  // also the people of demo/difficult_office.sql, on whom the tools try every command
  // What the login makes of a typed password before it signs in with it.
  std::function<QString(const QString&)> DatabasePassword = [](const QString& typed) { return typed; };
  QString GuestPassword = {};  // of the account that asks the central login service; empty = nobody can sign in with it
};

// Whole or not at all: written beside `path` and renamed. Leaves a file that is there alone and answers false.
bool MakeDemoDatabase(const QString& path, const DemoOptions& options = {});

// Makes the database at `path` fit these programs, and answers where its earlier state was put; empty when it fitted or
// is not there. Demonstration data that are outdated or cannot be upgraded are moved aside, so that new ones can be
// made. Any other database is upgraded or refused, never replaced.
QString RenewDatabase(const QString& path);
