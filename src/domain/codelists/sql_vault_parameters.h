// The parameters of saved queries. A query defines up to nine of them in its comments:
//
//   -- *name*kind*source*label*default*value
//
// and uses them as ":name", or as "::name" where the value becomes a part of the text. The SQL Vault and its result
// window read, check and bind them here.
#pragma once
#include "shell/grid_classes.h"

struct VaultParameter {
  QString Name = {};
  // N whole number, F number, D date, T date and time, V code, W1 and W2 from a list, S fixed; else any text.
  QString Kind = {};
  QString Source = {}, Label = {}, Default = {}, Value = {};

  bool FromList() const { return Kind.startsWith('W'); }
  bool Several() const { return FromList() && Kind.mid(2, 1) == "M"; }  // a list of values: 'A', 'B'
  bool Picked() const { return Kind == "V" || FromList(); }             // a button offers the values
  bool Fixed() const { return Kind == "S"; }                            // follows from the session
  bool InText() const { return Kind == "T" || Several(); }              // replaces "::name"; the others are bound
};
inline std::vector<VaultParameter> VaultParameters;  // of the query that the vault showed last; written by its window

// With their default values; problems: of those that could not be had.
std::vector<VaultParameter> ReadVaultParameters(const QStringList& query, QStringList& problems);
QString MissingVaultParameters(const QStringList& query);  // ":A, :B": defined, but not used; empty = none

// The reason why a typed value cannot be used, else nothing and the parameter has it.
std::optional<QString> TakeVaultValue(VaultParameter& parameter, const QString& typed);

struct VaultValue {
  QString Code = {}, Text = {};
};
// For W1 and W2; throws.
std::vector<VaultValue> ListVaultValues(const VaultParameter& parameter, const QStringList& query);
QStringList SplitVaultValues(const QString& list, bool* wellFormed = nullptr);  // 'A', 'B' → A, B
QString JoinVaultValues(const QStringList& values);

QStringList VaultRunText(const QStringList& query);  // without comments and empty lines
// The values of those InText().
QStringList FillVaultText(const std::vector<VaultParameter>& parameters, const QStringList& runText);
void BindVaultValues(const std::vector<VaultParameter>& parameters, Query& query);  // the other ones; throws

// A query whose text somebody typed: it reads and changes nothing, whatever it begins with.
struct UsersQuery : TOraQuery {
  using TOraQuery::TOraQuery;

 protected:
  std::shared_ptr<RowSet> Load() override;
};
