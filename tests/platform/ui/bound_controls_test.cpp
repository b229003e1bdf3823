// Controls over a dataset: what the user types reaches the field, and nothing is lost or written by accident.
#include <doctest/doctest.h>

#include "platform/data/memory_table.h"
#include "platform/ui/widget_support.h"
#include "user_hand.h"

namespace {

// A form with two study rows, a lookup list of programmes and one or more controls of each bound
// kind. SOBOR is shown by three controls at once: as text to edit, as a looked-up name and as
// plain text.
struct Record : TForm {
  MemoryTable Study, Programmes;
  // Declared after the tables they point to, so the sources are destroyed first.
  DataSource Source{ &Study }, List{ &Programmes };
  UI(TDBEdit, EditSOBOR, EditSROC)
  UI(TDBMemo, MemoSPOZN)
  UI(TDBCheckBox, Credit)
  UI(TDBRadioGroup, Form)
  UI(TDBLookupComboBox, Programme)
  UI(TDBText, Shown)
  Record() : TForm("Record", "") {
    Body({ EditSOBOR, EditSROC, MemoSPOZN, Credit, Form, Programme, Shown });
    for (const char* name : { "SOBOR", "SPOZN", "SKREDIT", "SFORMA" }) Study.AddField(name, DataType::Text, 10);
    Study.AddField("SROC", DataType::Number);
    Study.Open();
    // Values follow the order of the AddField calls, which is why SROC comes last.
    Study.Append({ "UC", "první", "A", "P", 2 });
    Study.Append({ "MA", "druhý", "N", "K", 3 });
    Study.First();
    Programmes.AddField("KOD", DataType::Text, 10);
    Programmes.AddField("NAZEV", DataType::Text, 60);
    Programmes.Open();
    Programmes.Append({ "UC", "Učitelství" });
    Programmes.Append({ "MA", "Matematika" });
    Credit.DataField = "SKREDIT";
    Form.DataField = "SFORMA";
    Form.SetItems({ "prezenční", "kombinovaná" });
    // Runs parallel to the items: a stored P selects the first one, K the second.
    Form.Values = QStringList{ "P", "K" };
    Programme.DataField = Shown.DataField = "SOBOR";
    Programme.SetList(&List, "KOD", "NAZEV");
    // The edits and the memo have no DataField set above; after this call they show the fields
    // named after their prefixes.
    BindFields(*this, Source);
    Show();
  }
  // An unticked box reads as N, so a closed dataset gives N among empty texts.
  std::string All() {
    return QStringList{ EditSOBOR.Text(),    EditSROC.Text(),  MemoSPOZN.Text(), Credit.Checked() ? "A" : "N",
                        Form.SelectedItem(), Programme.Text(), Shown.Text() }
        .join('|')
        .toStdString();
  }
};

}  // namespace

TEST_CASE("ui: bound controls follow the row") {
  Record form;
  CHECK(form.All() == "UC|2|první|A|prezenční|Učitelství|UC");
  form.Study.Next();
  CHECK(form.All() == "MA|3|druhý|N|kombinovaná|Matematika|MA");
  CHECK(form.Study.State() == DatasetState::Browse);  // showing is no editing
  form.Study.Close();
  CHECK(form.All() == "|||N|||");
}

TEST_CASE("ui: typing starts an edit, and the text is in the field when the control is left or the row is posted") {
  Record form;
  form.EditSOBOR.SetFocus();
  // Changes another field while the edit is just starting. Refreshing the controls for it must not
  // wipe out the x being typed.
  form.Study.AfterEdit = [&] { form.Study["SROC"].Set(5); };
  Press("End");
  Type("x");
  CHECK(form.Study.State() == DatasetState::Edit);
  CHECK(form.EditSOBOR.Text() == "UCx");
  CHECK(form.EditSROC.Text() == "5");
  CHECK(form.Study["SOBOR"].Text() == "UC");
  bool modified = false;
  // By the time OnExit runs, the text has reached the field but the control still counts as
  // modified.
  form.EditSOBOR.OnExit = [&](TComponent*) {
    modified = form.EditSOBOR.Modified() && form.Study["SOBOR"].Text() == "UCx";
  };
  form.EditSROC.SetFocus();
  CHECK(modified);

  form.EditSROC.SelectAll();
  Type("7");
  form.Study.Post();  // a shortcut saves without the focus moving
  CHECK(form.Study["SROC"].AsInt() == 7);

  // Unlike typed text, a click on the box changes its field at once, and Cancel brings the A back.
  ClickOn(form.Credit);
  CHECK(form.Study["SKREDIT"].Text() == "N");
  form.Study.Cancel();
  CHECK(form.Credit.Checked());
}

TEST_CASE("ui: what a field cannot hold keeps the focus and the text") {
  Record form;
  form.EditSROC.SetFocus();
  form.EditSROC.SelectAll();
  Type("dva");
  // The failed conversion is reported during the focus change, which is then taken back.
  const std::string shown = ErrorsShown([&] { form.EditSOBOR.SetFocus(); });
  CHECK(shown != "");
  CHECK(form.EditSROC.Focused());
  CHECK(form.EditSROC.Text() == "dva");
}

TEST_CASE("ui: without automatic edit, or when the edit is refused, typing changes nothing") {
  Record form;
  form.Source.AutoEdit = false;
  form.Study.Next();
  form.EditSOBOR.SetFocus();
  Type("x");
  CHECK(form.EditSOBOR.Text() == "MA");
  form.Source.AutoEdit = true;
  form.Study.Prior();
  // Abort thrown here refuses the edit, so the typed x must vanish and the dataset stay in Browse.
  form.Study.BeforeEdit = [] { throw Abort(); };
  Type("x");
  CHECK(form.EditSOBOR.Text() == "UC");
  CHECK(form.Study.State() == DatasetState::Browse);
}

TEST_CASE("ui: amounts look alike wherever they are shown, and can be typed as they look") {
  Record form;
  Field& amount = form.Study["SROC"];
  amount.Precision = 12;
  amount.Scale = 2;
  const QString shown[] = { "12 000,00", "-1 250,50", "0,00" };
  const char* const stored[] = { "12000", "-1250.5", "0" };
  for (int i = 0; i < 3; ++i) {
    amount.Set(stored[i]);
    // The control groups thousands with no-break spaces, while the text typed below has ordinary
    // ones; both have to lead to the same stored value.
    CHECK(form.EditSROC.Text() == QString(shown[i]).replace(' ', QChar(0xA0)));
    form.EditSROC.SetFocus();
    form.EditSROC.SelectAll();
    Type(shown[i]);
    form.EditSOBOR.SetFocus();
    CHECK(amount.Text() == stored[i]);
  }
  // Neither text is read as 10 or 1.5; the field keeps the 0 from the last round.
  CHECK_THROWS(SetTyped(amount, "10.000"));
  CHECK_THROWS(SetTyped(amount, "1,500"));
  CHECK(amount.Text() == "0");
}
