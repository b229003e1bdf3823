/*
 * Asks the user for options in one window that has three pages, of which a call shows one: a time
 * filter with the kind of output, the kind of output alone, or a note to be written. Inputs and
 * answers are lists of texts whose meaning depends on the page and the position, so NastavForm,
 * Answers and the callers must agree on the order. The handlers keep OK disabled while the dates
 * or the note would not do.
 */
#include "domain/codelists/document_option_dialog.h"

#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"

namespace {
struct TformUniDotaz : TVanteroForm {
  UI(TPanel, ts1, ts2, ts3, pnlFiltr, pnlVystup, pnlZL)
  UI(TRadioButton, rbBezOhledu, rbDleZalozeni, rbDleVypraveni, rbJedenSoubor, rbJednotlivaPDF, rbJednotliveZL,
     rbJedenSouborZL)
  UI(TEdit, edtDatumOd, edtCasOd, edtDatumDo, edtCasDo)
  UI(TLabel, lblInfo)
  UI(TMemo, mmoPoznamka)
  UI(TButton, btnOK, btnZmiz)
  explicit TformUniDotaz(const QString& caption);
  void NastavForm(int page, const QStringList& inputs);
  QStringList Answers(int page) const;

 private:
  void rbBezOhleduClick(TComponent*);
  void edtDatumChange(TComponent*);
  void mmoPoznamkaChange(TComponent*);
  // The order is that of inputs 1 to 4 on the first page, and Answers returns the texts in the
  // same one.
  std::array<TEdit*, 4> Times() { return { &edtDatumOd, &edtCasOd, &edtDatumDo, &edtCasDo }; }
};

TformUniDotaz::TformUniDotaz(const QString& caption) : TVanteroForm("formUniDotaz", caption) {
  Body({ In(ts1, {
           Label("Zvolte filtr pro stažení písemnosti:"),
           In(pnlFiltr, { rbBezOhledu("Bez ohledu na datum a čas"), rbDleZalozeni("Dle datumu a času založení"),
                          rbDleVypraveni("Dle datumu a času vypravení") }),
           Lines({ { Label("Datum od"), edtDatumOd, Label("Čas od"), edtCasOd },
                   { Label("Datum do"), edtDatumDo, Label("Čas do"), edtCasDo } }),
           Gap(6),
           Label("Zvolte druh výstupu:"),
           In(pnlVystup, { rbJedenSoubor("Uložit do jednoho souboru"), rbJednotlivaPDF("Uložit jednotlivá PDF") }) }),
         In(ts2, { Label("Zvolte druh výstupu:"),
                   In(pnlZL, { rbJednotliveZL("Generovat jednotlivé ZL"),
                               rbJedenSouborZL("Generovat do jednoho souboru") }) }),
         Fill(In(ts3, { lblInfo, Fill(mmoPoznamka) })),
         Buttons({}, { btnOK("&OK"), btnZmiz("&Zmiz") }) });
  // Each group starts with a choice made, so Answers finds one even if the user clicks nothing.
  // The click handlers are attached only afterwards.
  for (TRadioButton* button : { &rbBezOhledu, &rbJedenSoubor, &rbJednotliveZL }) button->SetChecked(true);
  for (TEdit* edit : Times()) {
    // Ten characters hold "24.12.2026" and eight hold "00:00:00".
    edit->SetMaxLength(edit == &edtDatumOd || edit == &edtDatumDo ? 10 : 8);
    edit->SetEnabled(false);
    edit->OnChange = DO(edtDatumChange);
  }
  for (TRadioButton* button : { &rbBezOhledu, &rbDleZalozeni, &rbDleVypraveni }) button->OnClick = DO(rbBezOhleduClick);
  lblInfo.SetWordWrap(true);
  ON(mmoPoznamka, Change);
  btnOK.ModalResult = mrOk;
  btnZmiz.ModalResult = mrCancel;
}

void TformUniDotaz::NastavForm(int page, const QStringList& inputs) {
  TPanel* const pages[] = { &ts1, &ts2, &ts3 };
  for (int i = 0; i < 3; ++i) pages[i]->SetVisible(i == page - 1);
  if (page == 1) {
    // Unless the first input is "1", the user cannot choose this filter, and so the answer "2"
    // does not occur.
    rbDleVypraveni.SetEnabled(inputs.value(0) == "1");
    for (int i = 0; i < 4; ++i) Times()[size_t(i)]->SetText(inputs.value(i + 1));
    // Comes after the texts are filled, because edtDatumChange sets the same button when an edit
    // changes.
    btnOK.SetEnabled(!edtDatumOd.Text().isEmpty() && !edtDatumDo.Text().isEmpty());
  } else if (page == 2) {
    ts2.SetVisible(inputs.value(0) == "1");
  } else {
    lblInfo.SetText(inputs.value(0));
    mmoPoznamka.SetMinWidth(380);
    // Called by hand so that OK starts disabled for the empty note.
    mmoPoznamkaChange(this);
    ActiveControl = &mmoPoznamka;
  }
}

void TformUniDotaz::rbBezOhleduClick(TComponent*) {
  for (TEdit* edit : Times()) edit->SetEnabled(!rbBezOhledu.Checked());
  if (rbBezOhledu.Checked()) {
    btnOK.SetEnabled(true);
  } else {
    // Going back to a filter by date must judge the dates again, since OK was enabled without
    // regard to them.
    edtDatumChange(this);
  }
}

void TformUniDotaz::edtDatumChange(TComponent*) {
  const auto valid = [](const TEdit& date, const TEdit& time) {
    // A time left out counts as midnight: "1.12.2026" is tested as "1.12.2026 00:00:00". A date
    // left out does not pass.
    return IsDateTimeText(date.Text() + " " + (time.Text().isEmpty() ? "00:00:00" : time.Text()));
  };
  btnOK.SetEnabled(valid(edtDatumOd, edtCasOd) && valid(edtDatumDo, edtCasDo));
}

// Six characters are the least: "omyl" leaves OK disabled, "doklad" enables it.
void TformUniDotaz::mmoPoznamkaChange(TComponent*) { btnOK.SetEnabled(mmoPoznamka.Text().size() > 5); }

QStringList TformUniDotaz::Answers(int page) const {
  if (page == 1) {
    // The dates and times go back as typed, also when the filter is "0", and a time left out stays
    // empty.
    return { rbBezOhledu.Checked()     ? "0"
             : rbDleZalozeni.Checked() ? "1"
                                       : "2",
             edtDatumOd.Text(),
             edtCasOd.Text(),
             edtDatumDo.Text(),
             edtCasDo.Text(),
             rbJednotlivaPDF.Checked() ? "1" : "0" };
  }
  // The empty text keeps the first place, so the choice is found at index 1.
  if (page == 2) return { "", rbJedenSouborZL.Checked() ? "1" : "0" };
  return { mmoPoznamka.Text() };
}
}  // namespace

std::optional<QStringList> AskOptions(int page, const QStringList& inputs, const QString& caption) {
  TformUniDotaz window(caption.isEmpty() ? "Dotaz" : caption);
  window.NastavForm(page, inputs);
  // With "0" there is nothing to ask: the window is not shown, and the preset choice gives an
  // empty text and "0".
  if (page == 2 && inputs.value(0) == "0") return window.Answers(page);
  // No value means that the user cancelled, which differs from a list of empty answers.
  return window.ShowModal() == mrOk ? window.Answers(page) : std::optional<QStringList>();
}

static const Picture picture("formUniDotaz", [](const QString& page) {
  auto* window = new TformUniDotaz("Dotaz");
  // An empty or unreadable page converts to 0 and becomes 1. The inputs for page 1 serve page 2
  // too, whose panel needs the leading "1".
  window->NastavForm(page.toInt() ?: 1, page == "3" ? QStringList{ "Důvod vrácení záznamu na podatelnu:" }
                                                    : QStringList{ "1", "1.12.2026", "", "24.12.2026", "" });
  return window;
});
