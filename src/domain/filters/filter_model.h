// What a filter and a sort of an agenda table are made of, and those that are in force. The filter dialog, the quick
// selection and the lists of records work on these values; domain/filters/filter_sql_builder turns them into SQL.
#pragma once
#include "shell/agenda_tables.h"

enum ConditionKind {  // stored as TYPPODM
  ckCode = 1,         // equal to a code or value
  ckVariant,          // a ready condition of the table VARIANTY
  ckMatch,            // a text: equal, begins, contains, ends
  ckInterval,
  ckList,  // one line of a list of values: a value, a pattern or a range
  ckVariantWithArguments,
  ckPlaceholder  // values that a letter or e-mail puts in later
};

struct TPodm_Row {  // one condition of an item
  tCo PolTabulka = tbNic;
  QString PolTyp = {}, PolCislo = {};    // typ and cislo of the item
  QString Vztah = "OR";                  // how it joins the condition before it
  QString Identifikator = {};            // number in the field catalogue (BCISLO), or ID of the variant
  QString Promenna = {};                 // left side of the comparison; #POCET# for the number of linked rows
  QString PodminkaText = {};             // how the user reads it
  QString Relace = {};                   // MatchCode, RangeCode or ListCode
  QString Hodnota1 = {}, Hodnota2 = {};  // kinds 3 to 6 hold them as StoredValue makes them, code values are plain
  QString SQL = {};                      // BuildConditionSql, made anew when it is loaded or entered
  int Typ = 0;                           // ConditionKind
  int Poradi = 0;
  QChar Expirace = ' ';
  bool Lost = false;  // its variant was deleted
};

struct TPolozka_Row {               // one item of a filter, also a node of the dialog's tree
  QString druh = {};                // X root, Y folder, Z item
  QString typ = {};                 // F a ready condition, P a field that needs conditions
  QString ikona = {};               // 1 ready condition, A text, I number or link, D date
  QString bcislo = {}, cislo = {};  // in the whole field catalogue, and within its table and type
  QString numname = {};             // code table of the field
  QString nazev = {}, nazevUziv = {};
  QString SQLDotaz = {};   // the column, the ready condition, or the count of the linked rows
  QString DTyp = {};       // "" text, D date, I number, V link, G and H expressions around the value
  QString DPodTyp = {};    // what the value must look like; also decides whether it is quoted
  QString Vazba = {};      // the linked tables on the way to the field, as in ZKOUS.POVINN
  QString DBFNadpis = {};  // of a link: the name of the linked table
  QString USTyp = {};
  bool ciselnik = false, varianty = false, rozsah = false;  // has a code table, may have variants, allows intervals
  bool aktivni = false, zmeneno = false;
  bool negace = false, vyplneno = false, nevyplneno = false;  // not the conditions; the field is filled; it is empty
  bool PresnaShoda = false, Diakritika = false, Pismena = false;
  bool Sablona = false;   // to be filled in before it can be used
  bool Translit = false;  // names are also found in another spelling
  std::vector<TPodm_Row> podminky = {};
  QString PodminkyText = {}, Nadpis = {};
  int PoradiVeStromu = 0;
  bool Lost = false;  // saved, but no longer in the field catalogue

  bool IsSameItem(const TPolozka_Row& other) const {
    return typ == other.typ && cislo == other.cislo && Vazba == other.Vazba;
  }
};

struct TFiltryN_Row {  // the filter of one table
  std::vector<TPolozka_Row> Polozky = {};
  QString SQL = {};
  bool Zmeneno = false;
  int Trvani = 0;  // milliseconds of its last count
};

struct TTrideniPol_Row {  // one field of a sort, also a node of the dialog's tree
  QString Druh = {};      // as druh of an item
  QString DTyp = {}, DPodTyp = {};
  QString Cislo = {};  // of the predefined sort that it comes from
  QString Kod = {};    // CISLO of the field
  QString Nazev = {}, Ikona = {}, SQLVysledek = {}, Ciselnik = {}, Inum = {};
  int poradi = 0;                                        // from 1
  bool TrCiselnik = false, TrInum = false;               // has a code table; its names stand in INUM
  bool TrNazev = false, TrDesc = false, TrNull = false;  // by the code's name; descending; empty values last
};

struct TTrideniN_Row {  // the sort of one table
  std::vector<TTrideniPol_Row> Polozky = {};
  QString SQL = {};
  QString Cislo = {};       // of the predefined sort; "-1" = the user's own, "" = none
  QString DocSloupec = {};  // column whose title was clicked, in capitals
  bool Zmeneno = false;
  bool Pracovni = false;  // composed by the user
  bool Zadne = true;      // no sort
  int Docasne = 0;        // sorted by a click on a title: 1 so, 2 reversed
};

template <class Row>
class TableRows {  // one row for each table; made without a count it holds nothing yet
 public:
  TableRows() = default;
  explicit TableRows(int count) : rows_(size_t(count)) {}
  bool Empty() const { return rows_.empty(); }
  Row& GetValue(tCo table) { return rows_[Place(table)]; }  // to be changed in place
  const Row& GetValue(tCo table) const { return rows_[Place(table)]; }
  void SetValue(tCo table, const Row& row) { rows_[Place(table)] = row; }

 private:
  size_t Place(tCo table) const {
    if (table < 0 || size_t(table) >= rows_.size()) throw Error("Tabulka nemá filtr ani třídění.");
    return size_t(table);
  }
  std::vector<Row> rows_;
};

struct TFiltryN : TableRows<TFiltryN_Row> {
  using TableRows::TableRows;
  QString GetSQLWhere(tCo table) const;       // in brackets; never empty
  QString GetFilterCaption(tCo table) const;  // at most 500 characters
};

struct TTRideniN : TableRows<TTrideniN_Row> {
  using TableRows::TableRows;
  QString GetSQLOrderBy(tCo table) const;  // without "order by"; empty without a sort
  QString GetTrideniCaption(tCo table) const;
  QString GetSingleItems(tCo table) const;
  QStringList GetActualItems(tCo table) const;  // lines as in FilTrid::AktualniPolozkyTrideni
};

// In force. domain/filters/filter_loading reads them at the login; the dialog edits them in place.
inline TFiltryN CurrentFilterHolder{ FilterableTables };
inline TTRideniN CurrentSortHolder{ FilterableTables };
inline TTRideniN TemporarySortHolder{ FilterableTables };  // by a click on a title, see domain/filters/title_sorting
inline TFiltryN LinkItemHolder{ FilterableTables };        // for each table the ways to its linked tables

// Put aside; empty until something was.
inline TFiltryN DialogFilterBackup;
inline TTRideniN DialogSortBackup;
inline TFiltryN AgendaFilterHolder;  // filters of the calendar and other special agendas

// What the user typed, as a condition of kinds 3 to 6 keeps it: every ' doubled and every @ as ZAVINAC; and back.
QString StoredValue(const QString& typed);
QString TypedValue(const QString& stored);
