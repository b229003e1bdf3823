// The pages of the window of a request that have rows of their own. Both are members of that window.
#pragma once
#include "shell/grid_classes.h"

// The person's other requests, the steps of this one and the subjects that it names; all only to be read.
class RequestLists {
 public:
  struct Shown {
    int Request = 0, Person = 0;
    bool Steps = false, Subjects = false;
  };
  RequestLists();
  Items Pages();
  void Show(const Shown& shown);

 private:
  UI(TOraQuery, QHistorie, QKroky, QPredmety)
  UI(TTabSheet, tsHistorie, tsKroky, tsPredmety)
  UI(TDBGrid, GHistorie, GKroky, GPredmety)
  DataSource history_{ &QHistorie }, steps_{ &QKroky }, subjects_{ &QPredmety };
};

// The reasons that an applicant gave, each with a note.
class RequestReasons {
 public:
  explicit RequestReasons(int application);
  Item Page();
  void Load();
  void SetEditing(bool editing);
  void Store();  // those that were changed; a part of the request's save

 private:
  struct Reason {
    QString Code;
    TCheckBox Chosen;
    TEdit Note;
    explicit Reason(const QString& code) : Code(code), Chosen("chbDuvod" + code), Note("eDuvod" + code) {}
  };
  UI(TTabSheet, tsDuvody)
  UI(TScrollBox, sbDuvody)
  QHash<QString, QString> ReadGiven() const;  // the notes by the codes

  const int application_;
  std::vector<std::unique_ptr<Reason>> reasons_;
  QHash<QString, QString> given_;  // as they were read
};
