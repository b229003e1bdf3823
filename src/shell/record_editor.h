// Browse mode and edit mode of a window that lists records and edits one at a time. The editor connects the buttons,
// binds the grid and the fields, saves by SaveRecord, and asks before typed values are lost.
//
//   RecordEditor editor_{ { .Rows = QPlans, .Key = "ID", .Ok = bOK, .Cancel = bNavrat, .New = &bNovy, .Edit = &bOprava,
//                           .Delete = &bSmazat, .Grid = &GPlans, .Fields = &pEdit, .Save = { .Check = … } } };
//
// It is a member of the window, declared after the components. Call Start once the rows are open.
#pragma once
#include "platform/ui/data_grid.h"
#include "shell/safe_save.h"

// While it lives, every menu item, button and tool of the form is off, except those named and those that their Tag
// keeps for edit mode (-1 and -100, see SetFormEditMode). At its end each is as it was.
class CommandsOff {
 public:
  CommandsOff(TForm& form, const std::vector<TComponent*>& stayOn);
  ~CommandsOff();
  CommandsOff(const CommandsOff&) = delete;

 private:
  std::vector<std::pair<TComponent*, std::weak_ptr<const void>>> turnedOff_;
};

// Pieces of the editor for a window that runs its edit mode itself.
// Moves the focus to the button that saves. False means that the last field refused its text and has shown why.
bool LeaveFieldFor(TButton& ok);
// Compares the edited row, with the text still in its controls, to earlier values from SaveFieldValues.
bool HasTypedChanges(Dataset& row, const QStringList& untouched);
// Whoever edits the record again that he has just saved may have forgotten the step to the next one, whose values would
// replace it: he hears a beep. A record is named by its window or table, and its key.
inline QString SavedRecord;             // last, while nobody has looked for another one
void HearSaved(const QString& record);  // at the begin of an edit
// Gives the row's fields the labels of their controls, so that messages name them as the user knows them.
void NameFieldsByLabels(TForm& form, Dataset& row);

struct EditedRecords {
  Dataset& Rows;
  QString Key = {};  // after a save the rows are read again and the cursor returns by this column; empty = they are not
  TButton& Ok;
  TButton& Cancel;
  TControl* New = nullptr;
  TControl* Edit = nullptr;
  TControl* Delete = nullptr;
  DataGrid* Grid = nullptr;
  // The box with the entry fields. Inside it all that is not read-only and has no Tag opens in edit mode only.
  TControl* Fields = nullptr;
  TControl* FirstField = nullptr;        // gets the focus when an edit begins
  std::vector<TComponent*> StayOn = {};  // commands outside Fields that work during an edit
  std::function<bool()> MayAdd = {};     // asked at the click; when it refuses, it has shown why
  std::function<bool()> MayChange = {};  // may the current row be edited and deleted? Asked at every move
  std::function<void()> Added = {};      // fills the new row
  SaveSteps Save = {};
  QString DeleteQuestion = "Zrušit vybraný záznam";
  std::function<void()> Remove = {};                    // in one transaction; unset = Rows.Delete()
  std::function<void(const QString& key)> Reopen = {};  // the window's own way to read the rows again
  std::function<void(bool editing)> ModeChanged = {};   // whatever else differs between the modes
};

class RecordEditor {
 public:
  DataSource Source;  // of the grid and of every bound control that has no other

  explicit RecordEditor(const EditedRecords& records);
  void Start(bool mayEdit = true);  // browse mode; without the right, the buttons that change records are hidden
  bool Editing() const { return commandsOff_.has_value(); }

  // What the buttons do.
  void Add();
  void Edit();
  void Delete();
  bool Save();    // false = the edit goes on
  bool Cancel();  // likewise: the user wants to keep what he typed. Closing the window calls it

 private:
  void MarkFields();
  void BeginEdit();
  void EndEdit();
  void ShowMode();
  void EnableButtons();
  bool MayChange() const;
  void Reopen();
  QString Record() const;  // see SavedRecord

  const EditedRecords records_;
  TForm& form_;
  DataSource moves_;  // leaves the handlers of Source to the window
  bool mayEdit_ = true;
  QStringList untouched_;  // the row's values when the user began to type
  std::optional<CommandsOff> commandsOff_;
};
