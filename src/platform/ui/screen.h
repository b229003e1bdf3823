// What belongs to the running program and not to one window: its forms, the mouse pointer, pending events,
// queued work, the clipboard.
#pragma once
#include "platform/ui/controls.h"

void StartScreen(int& argc, char** argv);  // once, before the first form
int RunScreen();                           // until QuitScreen; the exit code
void QuitScreen(int exitCode = 0);
void HushScreenless();  // before the application, in tools and tests: no remarks about what a missing screen cannot do

const std::vector<TForm*>& Forms();    // all that exist, in order of creation
TForm* FindForm(const QString& name);  // without regard to case; null = none
TForm* ActiveForm();
bool CloseDependentWindows();  // those that say ClosesWithMainWindow; false = one of them refused

enum class Pointer { Default, Wait, Hand, Cross, Busy };
Pointer ScreenPointer();  // one value for all windows: set and put back, not a stack
void SetScreenPointer(Pointer pointer);

void ProcessMessages();  // lets windows paint and answer during a long loop
// The same for a loop that waits for the user: sleeps until something comes; Abort when the program ends.
void WaitForMessages();
void Later(std::function<void()> work);  // after the present event; exceptions are shown
bool Painting();                         // a window is just being drawn: no other may open now
void Beep();
QRect DesktopArea();  // of all screens, without task bars
QString ClipboardText();
void SetClipboardText(const QString& text);
QByteArray ClipboardData(const QString& format);
void SetClipboardData(const QString& text, const QString& format, const QByteArray& data);
