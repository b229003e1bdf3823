// The report that is being defined or run: its agenda, the conditions of its two queries and its bands. The chooser
// owns one and hands it to the definition dialog and to the run window.
#pragma once
#include "domain/reports/field_catalogue.h"

enum class BandKind { Report, Page, Group, Detail, SubDetail };  // in the order in which they stand in a layout

struct TReportBand {
  BandKind Kind = BandKind::Detail;
  int Level = -1;                                  // of a group, 0 to 3
  QStringList HeaderLines = {}, FooterLines = {};  // the rows of both kinds of detail are their header
  bool operator==(const TReportBand&) const = default;
};
inline constexpr int kGroupLevels = 4, kMostBands = 8;

struct AgendaPair {  // a plain agenda is its own detail
  tCo Master = tbSTUD, Detail = tbSTUD;
  QString LinkColumn = {}, KeyColumn = {};    // the first, of the detail, equals the second, of the master
  QString LinkColumn2 = {}, KeyColumn2 = {};  // likewise, where one key is not enough
  tCo Through = tbNic;                        // the table that joins the two
  bool Paired() const { return Master != Detail; }
};

struct GroupLevel {  // a field of the sort by which the rows can be grouped
  int Level = 0;
  CatalogueField Field = {};
};

struct InformaceOSestavach {
  tCo Chosen = tbSTUD;  // the agenda or pair; its name in TableNames is the code under which its reports are kept
  AgendaPair Agenda = {};
  QString ReportKey = {};         // of the one record to print; empty = the list in force
  FieldCatalogue Catalogue = {};  // of the master

  QStringList Select = {}, PodSelect = {};  // of the master and the detail, without the columns of the items
  QStringList Where = {}, PodWhere = {};    // each in brackets; all of them must hold
  QString OrderBy = {}, PodOrderBy = {};
  QStringList SortLines = {};  // the sort as FilTrid::AktualniPolozkyTrideni
  QString FilterCaption = {}, SortCaption = {};
  std::vector<GroupLevel> Groups = {};

  std::vector<TReportBand> TZ = {};
  const TReportBand* Band(BandKind kind, int level = -1) const;  // null = none
  // An empty list removes the section, and the band with its last one.
  void SetSection(BandKind kind, int level, bool footer, const QStringList& lines);
};
