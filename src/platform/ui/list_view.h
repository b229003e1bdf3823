// A list of items with columns, tick boxes and data of the window's own: conditions of a filter, groups of a
// study plan, attachments of an e-mail.
#pragma once
#include <any>

#include "platform/ui/forms.h"

class QImage;
struct TListView;
struct ListParts;

class ListItem {  // valid until it is deleted, also while the list is sorted
 public:
  std::any Data = {};

  template <class T>
  T& As() {
    return std::any_cast<T&>(Data);
  }

  QString Caption() const { return Text(0); }
  void SetCaption(const QString& text) { SetText(0, text); }
  QString Text(int column) const { return texts_.value(column); }  // column 0 is the caption, the others are sub-items
  void SetText(int column, const QString& text);
  bool Checked() const { return checked_; }
  void SetChecked(bool checked);  // runs OnCheck
  int Image() const { return image_; }
  void SetImage(int index);
  bool Selected() const;
  void SetSelected(bool selected);
  int Index() const;

 private:
  friend struct TListView;
  friend struct ListParts;
  ListItem() = default;
  TListView* list_ = nullptr;
  QStringList texts_ = {};
  int image_ = -1;
  bool checked_ = false, selected_ = false;
};

struct TListView : TControl {
  std::function<void(ListItem* item)> OnSelect;  // another item is the current one; null = none
  std::function<void(ListItem& item)> OnCheck;
  std::function<void(int column)> OnColumnClick;
  std::function<void(const ListItem& item, int column, Color& ground, Color& ink)> OnItemColors;
  // May it be dropped there? null = below the items.
  std::function<bool(TControl& source, ListItem* target)> OnDragOver;
  std::function<void(TControl& source, ListItem* target)> OnDrop;
  std::function<QImage(int index)> Images;

  explicit TListView(const QString& name, TForm* owner = Building);

  void AddColumn(const QString& caption, int width = 100, Align align = Align::Left);
  void ClearColumns();
  int ColumnCount() const;
  int ColumnWidth(int column) const;
  void SetColumnWidth(int column, int width);
  ListItem& Add(const QStringList& texts, int index = -1);  // -1 = last, or where its order puts it
  void Delete(ListItem& item);
  void Clear();
  void Exchange(int first, int second);
  const std::vector<std::unique_ptr<ListItem>>& ListItems() const;
  int Count() const { return int(ListItems().size()); }
  ListItem& operator[](int index) const { return *ListItems().at(index); }
  ListItem* Current() const;  // null = none
  int ItemIndex() const;      // of the current one; -1 = none
  void SetItemIndex(int index);
  std::vector<ListItem*> SelectedItems() const;
  ListItem* ItemAt(const QPoint& point) const;
  void SetTicks(bool shown);  // tick boxes before the captions
  void SetMultiSelect(bool several);
  void SetSorted(bool sorted);  // by caption, in Czech order
  void SetHeader(bool shown);
  void SetDragging(bool dragging);

 private:
  friend class ListItem;
  void Scaled(double factor) override;
  ListParts* parts_;  // the widget
};
