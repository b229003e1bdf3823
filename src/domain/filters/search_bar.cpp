/*
 * Runs a search field with its three buttons, while the matching itself is left to the owner's
 * GoTo. Typing drops the running search, so the next Enter goes through Start; after a match found
 * by Step, or a text given to Take, Enter moves on to the next one. A miss shows a message in
 * place of the typed text until EndNotice, called by the timer, a key or the next step, puts that
 * text back.
 */
#include "domain/filters/search_bar.h"

#include "common/text/text_functions.h"

static constexpr Color NothingFound = Color::Rgb(255, 128, 128);

QString SoughtForm(const QString& text) { return RemoveDiacritics(text).toUpper(); }

SearchBar::SearchBar(const QString& place)
    : Text("edVyhledat" + place),
      Find("btnVyhledat" + place),
      FindNext("btnVyhledatDalsi" + place),
      FindPrior("btnVyhledatPredchozi" + place),
      notice_("tmVyhledat" + place) {
  const auto dress = [](TSpeedButton& button, Symbol symbol, const QString& hint) {
    button.SetSymbol(symbol);
    button.SetHint(hint);
  };
  dress(Find, Symbol::Search, "Vyhledat (Enter)");
  dress(FindNext, Symbol::Down, "Vyhledat další (F3)");
  dress(FindPrior, Symbol::Up, "Vyhledat předchozí (Shift+F3)");
  notice_.SetEnabled(false);
  notice_.OnTimer = [this](TComponent*) { EndNotice(); };
  Text.OnChange = [this](TComponent*) {
    if (silent_) return;
    continues_ = false;
    Find.SetEnabled(true);
    ShowSteps(false, false);
  };
  Text.OnKeyDown = [this](TComponent*, KeyStroke& key) { KeyDown(key); };
  Find.OnClick = [this](TComponent*) { Start(); };
  FindNext.OnClick = [this](TComponent*) { Step(SearchStep::Next); };
  FindPrior.OnClick = [this](TComponent*) { Step(SearchStep::Prior); };
  ShowSteps(false, false);
}

void SearchBar::ShowSteps(bool next, bool prior) {
  FindNext.SetEnabled(next && MayStep());
  FindPrior.SetEnabled(prior && MayStep());
}

// Keeps OnChange from taking a text set by code for typing. The former flag is put back, so a
// nested call stays silent.
void SearchBar::SetSilently(const QString& text) {
  const bool before = std::exchange(silent_, true);
  Text.SetText(text);
  silent_ = before;
}

void SearchBar::KeyDown(KeyStroke& key) {
  if (notice_.Enabled()) EndNotice();
  StepKey(key);
  if (!key.Plain()) return;
  if (key.Code == keyEnter) {
    continues_&& MayStep() ? Step(SearchStep::Next) : Start();
  } else if (key.Code == keyDown && OnLeave) {
    OnLeave();
  } else {
    return;
  }
  key.Code = 0;
}

void SearchBar::StepKey(KeyStroke& key) {
  if (key.Code != keyF3 || key.Ctrl || key.Alt) return;
  // F3 is used up even when its button is disabled.
  key.Code = 0;
  if ((key.Shift ? FindPrior : FindNext).Enabled()) Step(key.Shift ? SearchStep::Prior : SearchStep::Next);
}

void SearchBar::Step(SearchStep step) {
  if (notice_.Enabled()) EndNotice();
  continues_ = GoTo(step);
  if (continues_) return ShowSteps(true, true);
  ShowNothingFound();
  // After a miss only the way back stays open: a failed Next leaves FindPrior, a failed First
  // leaves neither.
  ShowSteps(step == SearchStep::Prior, step == SearchStep::Next);
}

void SearchBar::Take(const QString& text) {
  if (notice_.Enabled()) EndNotice();
  SetSilently(text);
  continues_ = true;
  ShowSteps(true, true);
}

void SearchBar::Reset() {
  if (notice_.Enabled()) EndNotice();
  SetSilently({});
  continues_ = false;
  ShowSteps(false, false);
}

void SearchBar::ShowNothingFound() {
  // Must come before the message overwrites the field, as EndNotice restores from here.
  kept_ = Text.Text();
  SetSilently(NothingFoundText);
  Text.SetGround(NothingFound);
  notice_.Restart();
  notice_.SetEnabled(true);
}

void SearchBar::EndNotice() {
  notice_.SetEnabled(false);
  Text.SetGround(clWindow);
  SetSilently(kept_);
  Text.SelectAll();
}

// A space counts only inside a word: "a", " ", "b" gives "a b", while a leading space returns ""
// and stays with the caller.
QString TypedWord::Add(QChar& character) {
  if (!Open()) word_.clear();
  if (!character.isLetterOrNumber() && (word_.isEmpty() || character != ' ')) return {};
  last_.start();
  word_ += std::exchange(character, QChar());
  return word_;
}
