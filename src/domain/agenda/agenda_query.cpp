#include "domain/agenda/agenda_query.h"

#include "common/program_kind.h"
#include "common/sql/transactions.h"

constexpr size_t kMostRows = 20;
constexpr int kSteps = 30, kRounds = 8;

// The database alone knows the order of the list. So it is asked for the person's rows together with a few others, from
// round to round with closer ones.
struct AgendaQuery::PersonRows {
  struct Gap {  // where one of his rows belongs: at least From of the others stand before it, and at most To
    int From, To;
  };

  AgendaQuery& List;
  const Field &Key, &Owner;
  const QString Person;
  const QByteArray Cell = CellOfValue(Person, Owner);
  std::vector<int> Others = {};  // the rows of the list without his
  std::set<int> Beside = {};     // places of Others: those that are read with his rows
  std::shared_ptr<RowSet> Now = {};
  std::vector<Gap> Gaps = {};

  bool IsHis(const RowSet& rows, int row) const { return rows.Cell(row, Owner.Index()) == QByteArrayView(Cell); }
  void PutAside();
  bool Read();
  bool FindGaps(const std::map<QByteArray, int>& placeOf);
  void ChooseOthers();
  void Insert();
};

void AgendaQuery::PersonRows::PutAside() {
  for (const int row : List.order_) {
    if (IsHis(*List.stored_, row)) {
      Beside.insert({ int(Others.size()) - 1, int(Others.size()) });
    } else {
      Others.push_back(row);
    }
  }
}

bool AgendaQuery::PersonRows::Read() {
  std::map<QByteArray, int> placeOf;  // by the key
  QStringList keys;
  for (const int place : Beside) {
    if (place < 0 || place >= int(Others.size())) continue;
    const QByteArray key = List.stored_->Cell(Others[size_t(place)], Key.Index()).toByteArray();
    placeOf[key] = place;
    keys << QString::fromUtf8(key);
  }
  ParamList params = List.Params;
  params["LISTED_PERSON"].Value = Person;
  const QString others = keys.isEmpty() ? "" : " or " + Key.Name + " in (" + keys.join(", ") + ")";
  try {
    const MayFail reading;
    Now = List.Database()
              .Run("select * from (\n" + List.SqlText() + "\n) where " + Owner.Name + " = :LISTED_PERSON" + others,
                   params, List.Name)
              .Rows;
  } catch (const DbError&) {
    return false;
  }
  return Now->Columns.size() == List.stored_->Columns.size() && FindGaps(placeOf);
}

// False = the others follow each other in another way by now.
bool AgendaQuery::PersonRows::FindGaps(const std::map<QByteArray, int>& placeOf) {
  Gaps.clear();
  size_t open = 0;  // the first gap that has no end yet
  int last = -1;
  for (int row = 0; row < Now->Count(); ++row) {
    if (IsHis(*Now, row)) {
      Gaps.push_back({ last + 1, int(Others.size()) });
      continue;
    }
    const int place = placeOf.at(Now->Cell(row, Key.Index()).toByteArray());
    if (place <= last) return false;
    last = place;
    for (; open < Gaps.size(); ++open) Gaps[open].To = place;
  }
  return Gaps.size() <= kMostRows;
}

void AgendaQuery::PersonRows::ChooseOthers() {
  Beside.clear();
  for (const auto& [from, to] : Gaps) {
    if (from == to) continue;
    Beside.insert({ from - 1, to });
    for (int step = 0; step < kSteps; ++step) Beside.insert(from + (to - from) * step / kSteps);
  }
}

void AgendaQuery::PersonRows::Insert() {
  RowSet& stored = *List.stored_;
  List.order_.clear();
  auto next = Others.begin();
  auto gap = Gaps.begin();
  for (int row = 0; row < Now->Count(); ++row) {
    if (!IsHis(*Now, row)) continue;
    const auto place = Others.begin() + (gap++)->From;
    List.order_.insert(List.order_.end(), std::exchange(next, place), place);
    for (int column = 0; column < int(stored.Columns.size()); ++column) stored.AddCell(Now->Cell(row, column));
    stored.EndRow();
    List.order_.push_back(stored.Count() - 1);
  }
  List.order_.insert(List.order_.end(), next, Others.end());
  List.RowsMoved();
}

bool AgendaQuery::ReadRowsOf(const QString& person) {
  const Field* key = FindField(AgendaLetter() + QString("IDENT"));
  const Field* owner = FindField(AgendaLetter() + QString("OIDENT"));
  if (!Active() || !key || !owner) return false;
  PersonRows rows{ *this, *key, *owner, person };
  rows.PutAside();
  for (int round = 0; round < kRounds; ++round) {
    if (!rows.Read()) return false;
    rows.ChooseOthers();
    if (rows.Beside.empty()) return rows.Insert(), true;
  }
  return false;
}
