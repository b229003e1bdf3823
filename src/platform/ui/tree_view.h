// A tree whose nodes carry data of the window's own, with a picture and a mark that can be clicked. The filter
// and sort dialogs, the saved definitions and the bulk-fill templates live in it.
#pragma once
#include <any>

#include "platform/ui/forms.h"

class QImage;
struct TTreeView;
struct TreeParts;

enum class Mark { None, Empty, Ticked, Partly, RadioOff, RadioOn };  // what stands before a node or list item

class TreeNode {  // valid until it is deleted, also while it is moved
 public:
  std::any Data = {};  // released with the node

  template <class T>
  T& As() {
    return std::any_cast<T&>(Data);
  }  // throws std::bad_any_cast for another type
  template <class T>
  const T& As() const {
    return std::any_cast<const T&>(Data);
  }

  QString Text() const { return text_; }
  void SetText(const QString& text);
  int Image() const { return image_; }  // -1 = none
  void SetImage(int index);
  int State() const { return state_; }  // 0 = none
  void SetState(int state);
  TreeNode* Parent() const;  // null at the top
  const std::vector<std::unique_ptr<TreeNode>>& Children() const { return children_; }
  bool HasChildren() const { return !children_.empty(); }
  int Index() const;  // among its siblings
  int Level() const;  // 0 at the top
  bool IsUnder(const TreeNode& other) const;
  TreeNode* Next() const;  // in the order of the whole tree; null at its end
  TreeNode* Prior() const;
  bool Expanded() const { return expanded_; }
  void Expand(int levels = 1);  // -1 = all
  void Collapse(bool descendants = false);
  void Edit();                                    // the user may change its text
  void MoveTo(TreeNode* parent, int index = -1);  // null = the top, -1 = last; keeps data and children

 private:
  friend struct TTreeView;
  friend struct TreeParts;
  TreeNode() = default;
  TTreeView* tree_ = nullptr;
  TreeNode* parent_ = nullptr;
  std::vector<std::unique_ptr<TreeNode>> children_;
  QString text_ = {};
  int image_ = -1, state_ = 0;
  bool expanded_ = false;
};

struct TTreeView : TControl {
  std::function<void(TreeNode* node)> OnSelect;     // another node is selected; null = none
  std::function<void(TreeNode& node)> OnMarkClick;  // the mark was clicked; unset: as any click
  std::function<void(TreeNode&node)> OnExpanded, OnCollapsed;
  std::function<bool(TreeNode& node)> OnEditing;                // false: its text is not to be changed
  std::function<void(TreeNode& node, QString& text)> OnEdited;  // may change the text; Abort keeps the old one
  // In place of the text.
  std::function<void(Canvas& canvas, const TreeNode& node, const QRect& area, bool selected)> OnDrawNode;
  // May it be dropped there? null = below the nodes.
  std::function<bool(TControl& source, TreeNode* target)> OnDragOver;
  std::function<void(TControl& source, TreeNode* target)> OnDrop;
  std::function<QImage(int index)> Images;  // the pictures, 16 x 16 at 100 %
  std::function<Mark(int state)> Marks;     // unset: 1 empty, 2 ticked, 3 partly

  explicit TTreeView(const QString& name, TForm* owner = Building);

  TreeNode& Add(TreeNode* parent, const QString& text, int index = -1);  // null = at the top, -1 = last
  void Delete(TreeNode& node);                                           // and all below it
  void Clear();
  const std::vector<std::unique_ptr<TreeNode>>& Nodes() const;  // those at the top
  TreeNode* First() const;                                      // then Next() walks the whole tree
  TreeNode* Last() const;
  int Count() const;  // of the whole tree
  TreeNode* Find(const std::function<bool(TreeNode& node)>& wanted) const;
  TreeNode* Selected() const;
  void Select(TreeNode* node);                  // brings it into view
  TreeNode* NodeAt(const QPoint& point) const;  // of the control's own pixels
  bool MarkAt(const QPoint& point) const;
  void ExpandAll();
  void CollapseAll();
  void SetReadOnly(bool readOnly);  // no editing of texts; the state unless told otherwise
  bool Editing() const;             // a text is just being changed; OnKeyDown sees its keys, too
  void SetDragging(bool dragging);  // nodes can be dragged

 private:
  friend class TreeNode;
  void Leaving() override;
  TreeParts* parts_;  // the widget
};
