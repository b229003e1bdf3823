// "Hromadné zpracování fotografií": takes the photographs of the listed students from a folder, or writes them there.
// Each file is named by the birth number.
#include <QDir>

#include "common/forms/zoom_and_forms.h"
#include "domain/filters/batch_dialog.h"
#include "domain/persons/photo_store.h"
#include "domain/validation/value_checks.h"
#include "platform/files/file_bytes.h"
#include "platform/ui/pictures.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

namespace {

// Begin prepares a run, Step deals with one study and End reports. The counter and the answer
// about replacing belong to one run, whereas named_ and whole_ outlive it, so that a list worked
// through in several runs can still be compared with the folder.
struct TFPriPruk : BatchDialog {
  UI(TRadioGroup, rgJak)
  UI(TEdit, eAdresar, eTypF)
  UI(TLabel, LTypF, LVysledek)
  UI(TButton, bAdresar)

  TFPriPruk();

 private:
  // Depends on the order of the items given to rgJak in the constructor: 0 imports, 1 exports.
  bool Imports() const { return rgJak.ItemIndex() == 0; }
  bool CheckEntries() override;
  void Begin(ListWalk& walk) override;
  bool MayReplace(Dataset& study, const QString& file);
  void Step(Dataset& study) override;
  void End(const WalkEnd& end) override;

  int OthersInFolder() const;

  std::optional<bool> replaces_;  // other photographs; asked once in a run
  int files_ = 0;
  QSet<QString> named_;  // the files of the students
  bool whole_ = false;   // those of the list from its first one, perhaps in several runs
};

TFPriPruk::TFPriPruk()
    : BatchDialog("FPriPruk", "Hromadné zpracování fotografií",
                  { .Start = "rgStart", .Run = "bPracuj", .Interrupt = "bPrerus", .Close = "bZmiz" }) {
  const Item entries = Lines({
      { Label("V adresáři:"), Row({ Fill(eAdresar), bAdresar("&Vybrat...") }) },
      { LTypF("Typ obrázku"), Row({ eTypF, Spring }) },
  });
  Body({ Row({ Fill(rgJak("Fotografie")), Fill(RGod("Kde začít")) }), entries, RGzmena, LVysledek, Progress(),
         BatchButtons() },
       480);
  rgJak.SetItems({ "importovat", "exportovat" });
  rgJak.SetItemIndex(0);
  // An export takes the file type from the stored photograph, so the entry is offered for imports
  // only.
  rgJak.OnClick = [this](TComponent*) { SetVisible({ LTypF, eTypF }, Imports()); };
  RGod.SetItems({ "První záznam", "Aktuální záznam" });
  eTypF.SetMaxLength(3);
  eTypF.SetText("JPG");
  eAdresar.SetText(DocumentsDir);
  bAdresar.OnClick = [this](TComponent*) {
    // When no folder is chosen, the present text stays.
    eAdresar.SetText(ChooseFolder("Adresář s fotografiemi", eAdresar.Text()).value_or(eAdresar.Text()));
  };
  Prepare();
  RGzmena.SetVisible(false);
}

bool TFPriPruk::CheckEntries() {
  if (TrimEntry(eAdresar).isEmpty()) {
    return Refuse({ eAdresar }, Imports() ? "Není zadán adresář s požadovanými soubory pro načtení fotografií"
                                          : "Není zadán adresář pro uložení fotografií");
  }
  // The folder must exist for an export too; it is not created here.
  if (!QDir(eAdresar.Text()).exists()) return Refuse({ eAdresar }, "Adresář " + eAdresar.Text() + " neexistuje.");
  return !Imports() || CheckEditChars({ eTypF, "Typ obrázku", true }, Chars::Ascii | Chars::Digits);
}

void TFPriPruk::Begin(ListWalk& walk) {
  files_ = 0;
  // A run from the first record starts the set anew, one from the current record adds to it. If
  // the first run stops after 40 students and the second goes on from there, the set holds the
  // names of both.
  if (walk.FromFirst) named_.clear();
  whole_ = whole_ || walk.FromFirst;
  replaces_.reset();
  walk.Name = NameOfListedStudent;
  // A fault at one student does not end the run; End shows the faults together.
  walk.StopAtFault = false;
  walk.InTransaction = false;
}

// The folder is read again for latecomers, and somebody may have brought a better photograph since.
bool TFPriPruk::MayReplace(Dataset& study, const QString& file) {
  // With nothing stored there is nothing to lose, so no question is asked. Identical bytes give
  // false, and Step then leaves the file uncounted: a second import of an unchanged folder reports
  // 0.
  const QByteArray stored = LoadLargePhoto(study["SOIDENT"].AsInt()).Bytes;
  if (stored.isEmpty()) return true;
  if (stored == LoadFile(file)) return false;
  // The first differing photograph brings the question, and the answer holds for the rest of the
  // run. After a "no", this student and each later one with a different photograph is reported as
  // left out.
  if (!replaces_) {
    replaces_ = AskYesNo(
        NameOfListedStudent(study) + " už má jinou fotografii než v adresáři.\r\nMá se přepsat, i u dalších studentů",
        true);
  }
  if (!*replaces_) throw LeftOut{ "už má jinou fotografii" };
  return true;
}

void TFPriPruk::Step(Dataset& study) {
  const int person = study["SOIDENT"].AsInt();
  const QString number = study["SRODC"].Text();
  // Only an import at the installation that names photographs by the person's id can do without
  // the birth number; an export needs it everywhere.
  if (number.isEmpty() && !(Imports() && AtInstallation(Settings().PhotoNameByPersonIdInstallation)))
    throw LeftOut{ "nemá rodné číslo" };
  const QString name = PhotoFileName(person, number, Imports());
  const QString base = QDir(eAdresar.Text()).filePath(name) + ".";
  // Noted before the file is looked for and before MayReplace can refuse it, so that a file which
  // is skipped still counts as belonging to a student.
  named_ << name;
  if (Imports()) {
    const QString type = eTypF.Text();
    // File names may be case-sensitive: for the entry "Jpg" the endings Jpg, jpg and JPG are tried
    // in this order, and the first existing file is taken.
    const QStringList names{ base + type, base + type.toLower(), base + type.toUpper() };
    const auto file = std::ranges::find_if(names, [](const QString& name) { return QFile::exists(name); });
    // A student without a file is passed over without a fault.
    if (file == names.end() || !MayReplace(study, *file)) return;
    StorePhotoFile(person, *file, type);
  } else {
    const StoredPhoto photo = LoadLargePhoto(person);
    if (photo.Bytes.isEmpty()) return;
    ExportPhoto(photo, base + photo.Type);
  }
  // Reached only when a photograph was really stored or written.
  ++files_;
}

// A mistyped name is nobody's.
int TFPriPruk::OthersInFolder() const {
  // Only files of the entered type are looked at. The base name is cut at the last dot, which
  // matches the names in named_, kept without dot and ending.
  const QStringList files = QDir(eAdresar.Text()).entryList({ "*." + eTypF.Text() }, QDir::Files);
  return int(std::ranges::count_if(
      files, [this](const QString& file) { return !named_.contains(QFileInfo(file).completeBaseName()); }));
}

void TFPriPruk::End(const WalkEnd& end) {
  // Foreign files can be told only after an import that began at the first record and reached the
  // end; earlier, the files of students still to come would be counted among them. In the other
  // cases 0 suppresses that part of the text.
  const int others = Imports() && whole_ && end.Why == WalkEnd::Finished ? OthersInFolder() : 0;
  LVysledek.SetText(QString(Imports() ? "Načteno fotografií: %1" : "Uloženo fotografií: %1").arg(files_) +
                    (others > 0 ? QString(", souborů, které nepatří nikomu z nich: %1").arg(others) : ""));
  ShowWalkFaults(end);
}

}  // namespace

static const StudentCommands commands([](TFStudent& f) {
  f.MHromFoto.OnClick = [&f](TComponent*) {
    if (f.CurrentKey().isEmpty()) throw Error("Není komu ...");
    TFPriPruk().ShowModal();
  };
});

static const Picture picture("FPriPruk", [](const QString&) { return new TFPriPruk; });
