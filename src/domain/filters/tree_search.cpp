/*
 * Searches the leaves of a tree in three ways that share Matches: steps from the selected node, a
 * list of all hits, and a word typed into the tree. While the list is visible, a search fills it
 * instead of stepping. The list and opened_ hold bare pointers to nodes, so Forget has to be
 * called when the nodes of the tree go away. NameOf and OnChosen must be set before use, since
 * they are called without a test.
 */
#include "domain/filters/tree_search.h"

#include "domain/filters/tree_pictures.h"

TreeSearch::TreeSearch(TTreeView& tree, const QString& place)
    : SearchBar(place),
      Funnel("btnTrychtyr" + place),
      Found("pnTrychtyr" + place),
      List("lvTrychtyr" + place),
      Choose("btnVyber" + place),
      Close("btnZavriVyber" + place),
      tree_(tree) {
  GoTo = [this](SearchStep step) { return GoToMatch(step); };
  OnLeave = [this] { Found.Visible() && List.Count() > 0 ? List.SetFocus() : tree_.SetFocus(); };
  Funnel.SetSymbol(Symbol::Filter);
  Funnel.SetCheckable(true);
  Funnel.SetHint("Ukázat položky obsahující vybraný řetězec");
  Funnel.OnClick = [this](TComponent*) { ShowFunnel(!Found.Visible()); };
  Close.OnClick = [this](TComponent*) { ShowFunnel(false); };
  Choose.OnClick = List.OnDblClick = [this](TComponent*) { ChooseCurrent(); };
  List.SetSorted(true);
  List.Images = TreePictures(List);
  List.OnSelect = [this](ListItem* item) {
    if (item && OnShown) OnShown(*item->As<TreeNode*>());
  };
  List.OnKeyDown = [this](TComponent*, KeyStroke& key) {
    if (key.Code != keyEnter || !key.Plain()) return;
    // A code of 0 marks the key as dealt with; TreeKey tells its caller the same way.
    key.Code = 0;
    ChooseCurrent();
  };
  tree.OnKeyPress = [this](TComponent*, QChar& character) {
    if (const QString word = typed_.Add(character); !word.isEmpty()) FindTyped(word);
  };
  Found.SetVisible(false);
}

Items TreeSearch::Parts() {
  Items parts = SearchBar::Parts();
  parts.push_back(Funnel);
  return parts;
}

Item TreeSearch::FoundPanel() {
  return In(Found, { Fill(List), Row({ Choose("Vyber označenou položku"), Close("Zavři výběr") }) });
}

bool TreeSearch::Matches(TreeNode& node, const QString& sought) {
  // The sought text must already have gone through SoughtForm, as the node's text does here. An
  // empty one fits each leaf that has a name.
  return !node.HasChildren() && SoughtForm(node.Text()).contains(sought) && !NameOf(node).isEmpty();
}

bool SelectMatchingNode(TTreeView& tree, SearchStep step, const std::function<bool(TreeNode& node)>& matches) {
  const bool back = step == SearchStep::Prior;
  const auto beside = [back](TreeNode* node) { return back ? node->Prior() : node->Next(); };
  TreeNode* node = tree.Selected();
  // A step starts beside the selected node, so that node itself is not found again, and the search
  // ends at the end of the tree without going round.
  node = step == SearchStep::First || !node ? tree.First() : beside(node);
  while (node && !matches(*node)) node = beside(node);
  if (node) tree.Select(node);
  return node;
}

bool TreeSearch::GoToMatch(SearchStep step) {
  const QString sought = SoughtForm(Text.Text());
  return SelectMatchingNode(tree_, step, [&](TreeNode& node) { return Matches(node, sought); });
}

// ---- the funnel

void TreeSearch::Start() { Found.Visible() ? FunnelSearch() : SearchBar::Start(); }

void TreeSearch::ShowFunnel(bool shown) {
  Found.SetVisible(shown);
  Funnel.SetDown(shown);
  if (shown) {
    ShowSteps(false, false);
    FunnelSearch();
  } else {
    List.Clear();
  }
}

void TreeSearch::Forget() {
  List.Clear();
  // The folders are dropped without being closed, as the pointers may no longer be followed.
  opened_.clear();
  typed_ = {};
}

void TreeSearch::FunnelSearch() {
  List.Clear();
  const QString sought = SoughtForm(Text.Text());
  for (TreeNode* node = tree_.First(); node; node = node->Next()) {
    if (!Matches(*node, sought)) continue;
    ListItem& item = List.Add({ NameOf(*node) });
    item.Data = node;
    item.SetImage(node->Image());
  }
  if (List.Count() == 0) return ShowNothingFound();
  List.SetItemIndex(0);
  List.SetFocus();
}

void TreeSearch::ChooseCurrent() {
  if (const ListItem* item = List.Current()) {
    TreeNode& node = *std::any_cast<TreeNode*>(item->Data);
    // The node is selected before OnChosen runs, so the handler finds it as the current one.
    tree_.Select(&node);
    tree_.SetFocus();
    OnChosen(node);
  }
}

// ---- typing into the tree

bool TreeSearch::TreeKey(KeyStroke& key) {
  StepKey(key);
  QChar space = ' ';
  // A space joins the word only while one is being typed and the longer word is found. Otherwise
  // the key keeps its code, and the next line ends the word.
  if (key.Code == keySpace && key.Plain() && typed_.Open() && FindTyped(typed_.Add(space))) key.Code = 0;
  if (key.Code == keyEnter || key.Code == keySpace) typed_ = {};
  return key.Code == 0;
}

bool TreeSearch::FindTyped(const QString& word) {
  // One letter means that a new word has begun; folders opened for the word before then stay open.
  if (word.size() == 1) opened_.clear();
  const QString sought = SoughtForm(word);
  TreeNode* best = nullptr;
  int bestRank = 3;  // 0 begins with the word, 1 a word in it does, 2 holds it
  for (TreeNode* node = tree_.First(); node && bestRank > 0; node = node->Next()) {
    if (!Matches(*node, sought)) continue;
    const QString text = SoughtForm(node->Text());
    // For "rok", "rok studia" has rank 0, "akademicky rok" 1 and "prorok" 2. Among equals the
    // first in the tree wins, and a rank of 0 ends the loop.
    const int rank = text.startsWith(sought) ? 0 : text.contains(' ' + sought) ? 1 : 2;
    if (rank < bestRank) best = node, bestRank = rank;
  }
  if (!best) return false;
  ShowTyped(*best);
  Take(word);
  return true;
}

void TreeSearch::ShowTyped(TreeNode& node) {
  // Folders that the last hit opened are closed again unless the new one lies in them too. Those
  // kept are still open, so the loop below does not add them twice.
  for (TreeNode* folder : std::exchange(opened_, {})) {
    node.IsUnder(*folder) ? opened_.push_back(folder) : folder->Collapse();
  }
  for (TreeNode* folder = node.Parent(); folder; folder = folder->Parent()) {
    if (!folder->Expanded()) opened_.push_back(folder);
  }
  // Selecting comes last: the closed folders above must be noted while Expanded() still tells them
  // apart.
  tree_.Select(&node);
}
