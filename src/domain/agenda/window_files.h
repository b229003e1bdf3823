// A main window knows neither its commands nor who shows more of the current record: their files add themselves.
//   static const StudentCommands commands([](TFStudent& window) { window.MObnova.OnClick = MObnovaClick; });
//   static const StudyFollower follower([](StudyEvent event) { if (event == StudyEvent::Row) … });
// What nobody has connected says that it is not available.
#pragma once
#include "shell/message_window.h"

template <class Window, class Argument>
class AddedByFiles {  // what the files of a window's program add
 public:
  using Function = void (*)(Argument argument);
  explicit AddedByFiles(Function function) { All().push_back(function); }

 protected:
  static std::vector<Function>& All() {
    static std::vector<Function> all;
    return all;
  }
};

template <class Window>
struct CommandsOf : AddedByFiles<Window, Window&> {
  using AddedByFiles<Window, Window&>::AddedByFiles;
  static void Connect(Window& window) {  // once it has all its components
    for (const auto connect : CommandsOf::All()) connect(window);
  }
};

enum class AgendaEvent {
  Row,       // the list stands on another row, or its record was read again
  Tab,       // another tab is active
  Refresh,   // the user asked for the newest data
  NewList,   // the list was made anew: its filter or sort may be another one
  EditMode,  // an edit has begun or ended
  Role,      // the window was set up for a role, at the start too
};
template <class Window>
struct FollowerOf : AddedByFiles<Window, AgendaEvent> {
  using AddedByFiles<Window, AgendaEvent>::AddedByFiles;
  static void Tell(AgendaEvent event) {  // what one of them throws is shown, and the others follow all the same
    for (const auto follow : FollowerOf::All()) Attempt([&] { follow(event); });
  }
};
