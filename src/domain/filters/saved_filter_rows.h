// Saved filters and sorts and their folders, as rows of FILTRY and TRIDENI: what a user sees of them, and every change
// of the tree in which domain/filters/saved_filter_tree shows them. A change is done whole or not at all, and no folder
// goes while it holds anything, be it shown or not.
#pragma once
#include "domain/filters/filter_model.h"
#include "platform/data/query.h"

struct TSeznam_Row {  // a definition or a folder
  int id = 0;
  int predekid = 0;  // the folder around it; 0 = none
  int fidxx = 0, zobrazeni = 0;
  bool slozka = false;
  QString nazev = {}, poznamka = {}, popis = {}, kdo = {}, zmeneno = {};
  int trideniDef = 0, trideniPrac = 0;  // saved with a filter: number of a predefined sort, key of the user's own

  bool chranena() const { return slozka && zobrazeni < FolderOfUser; }
  enum { University = 1, Faculty = 2, Users = 3, Role = 5, FolderOfUser = 6 };  // kinds of folders, column ZOBRAZENI
};

struct SavedPlace {  // a folder, and whose what lies in it becomes
  int Folder = 0;
  bool Public = false;
  QString Faculty = {};
};

class SavedRows {  // what fails throws Error
 public:
  const bool Sorts;
  const tCo Table;  // whose definitions are shown
  SavedRows(bool sorts, tCo table) : Sorts(sorts), Table(table) {}

  void EnsureRoleFolder() const;  // of the signed-in user in his role; shows its own errors
  // What the user may see, each folder before what lies in it. When he does not see the folder around something, it
  // stands in the next one further out.
  std::vector<TSeznam_Row> Read(const QString& user, const QString& faculty) const;
  // Whatever its case.
  std::optional<TSeznam_Row> Find(const SavedPlace& place, const QString& name, const QString& user) const;

  struct New {
    QString Name = {}, Note = {};
    bool WithSort = false;
    const TSeznam_Row* InPlaceOf = nullptr;  // a definition that goes
  };
  int Save(const SavedPlace& place, const New& definition) const;  // what is in force in the table; the key
  int MakeFolder(const SavedPlace& place, const New& folder) const;
  void Rename(int id, const QString& name, const QString& note) const;
  void Move(int id, const SavedPlace& place, const QString& user) const;  // with all that lies in it
  void Remove(const TSeznam_Row& definition) const;
  bool RemoveFolder(int id) const;  // false = it holds something
  bool IsEmpty(int folder) const;

 private:
  void Set(Query& query, QString sql, const QVariantMap& values) const;
  QString Value(const QString& sql, const QVariantMap& values = {}) const;
  int Change(const QString& sql, const QVariantMap& values) const;  // the number of rows
  int Insert(const QVariantMap& values) const;                      // the key
  void FolderMustBeThere(const SavedPlace& place) const;
  void RemoveWithSort(const TSeznam_Row& definition) const;
};
