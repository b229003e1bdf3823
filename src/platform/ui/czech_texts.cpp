/*
 * Gives Qt's own menus and dialogs Czech wording from a table compiled into the program, so no
 * translation file has to be loaded. Once the translator is registered with the application, Qt
 * passes it the English source texts it is about to show, and the translator looks them up in the
 * table. A text that the table lacks goes on to the other installed translators and in the end
 * appears in English. Many widgets fetch their texts while they are built, so the installation
 * belongs before the first window.
 */
#include "platform/ui/czech_texts.h"

#include <QCoreApplication>
#include <QTranslator>

// The table is built at the first lookup and then kept until the program ends; C++ constructs it
// just once even if two threads ask first.
static const QHash<QByteArray, QString>& Texts() {
  // A key must equal Qt's source text byte for byte, with its ampersand, colon, line breaks and
  // case: "Save" and "&Save" are two entries. One differing character leaves that text in English.
  // Placeholders have to stay in the Czech text, because Qt fills them after the lookup: "%1 File"
  // gives "Soubor %1", and with PDF filled in it reads "Soubor PDF".
  static const QHash<QByteArray, QString> texts = {
    { "&Undo", "&Zpět" }, { "&Redo", "Z&novu" }, { "Cu&t", "Vyj&mout" }, { "&Copy", "&Kopírovat" }, { "Copy &Link Location", "Kopírovat &odkaz" },
    { "&Paste", "&Vložit" }, { "Delete", "Odstranit" }, { "Select All", "Vybrat vše" },
    { "OK", "OK" }, { "Save", "Uložit" }, { "Save All", "Uložit vše" }, { "Open", "Otevřít" }, { "&Yes", "&Ano" }, { "Yes to &All", "Ano &všem" },
    { "&No", "&Ne" }, { "N&o to All", "N&e všem" }, { "Abort", "Přerušit" }, { "Retry", "Zkusit znovu" }, { "Ignore", "Přeskočit" }, { "Close", "Zavřít" },
    { "Cancel", "Zrušit" }, { "Discard", "Zahodit" }, { "Help", "Nápověda" }, { "Apply", "Použít" }, { "Reset", "Vrátit" }, { "Restore Defaults", "Výchozí hodnoty" },
    // files
    { "Look in:", "Složka:" }, { "File &name:", "&Jméno souboru:" }, { "Files of type:", "Druh souborů:" }, { "Directory:", "Složka:" }, { "&Choose", "&Vybrat" },
    { "&Open", "&Otevřít" }, { "&Save", "&Uložit" }, { "Save As", "Uložit jako" }, { "All Files (*)", "Všechny soubory (*)" }, { "Directories", "Složky" },
    { "Name", "Jméno" }, { "Size", "Velikost" }, { "Type", "Druh" }, { "Kind", "Druh" }, { "Date Modified", "Změněno" }, { "Create New Folder", "Nová složka" },
    { "Create a New Folder", "Vytvořit novou složku" }, { "New Folder", "Nová složka" }, { "&New Folder", "&Nová složka" }, { "&Rename", "&Přejmenovat" },
    { "&Delete", "&Odstranit" }, { "Show &hidden files", "Ukázat &skryté soubory" }, { "Back", "Zpět" }, { "Go back", "Zpět" }, { "Forward", "Vpřed" },
    { "Go forward", "Vpřed" }, { "Parent Directory", "O složku výš" }, { "Go to the parent directory", "O složku výš" }, { "List View", "Seznam" },
    { "Change to list view mode", "Jen jména" }, { "Detail View", "Podrobnosti" }, { "Change to detail view mode", "S velikostí a datem" }, { "Sidebar", "Místa" },
    { "List of places and bookmarks", "Seznam míst" }, { "Files", "Soubory" }, { "Drive", "Disk" }, { "File", "Soubor" }, { "%1 File", "Soubor %1" },
    { "File Folder", "Složka" }, { "Folder", "Složka" }, { "Alias", "Odkaz" }, { "Shortcut", "Odkaz" }, { "Unknown", "Neznámý" }, { "Computer", "Počítač" },
    { "My Computer", "Počítač" }, { "Recent Places", "Nedávná místa" }, { "Remove", "Odebrat" }, { "Find Directory", "Najít složku" },
    { "%1 already exists.\nDo you want to replace it?", "Soubor %1 už existuje.\nMá se přepsat?" },
    { "%1\nFile not found.\nPlease verify the correct file name was given.", "Soubor %1 neexistuje.\nZkontrolujte jeho jméno." },
    { "%1\nDirectory not found.\nPlease verify the correct directory name was given.", "Složka %1 neexistuje.\nZkontrolujte její jméno." },
    { "Are you sure you want to delete '%1'?", "Opravdu odstranit „%1“?" }, { "Could not delete directory.", "Složku nelze odstranit." },
    { "'%1' is write protected.\nDo you want to delete it anyway?", "„%1“ je chráněn proti zápisu.\nMá se přesto odstranit?" },
    { "%1 bytes", "%1 bajtů" }, { "%1 byte(s)", "%1 bajtů" },
    // colours and fonts
    { "Select Color", "Výběr barvy" }, { "&Basic colors", "&Základní barvy" }, { "&Custom colors", "&Vlastní barvy" }, { "&Add to Custom Colors", "&Přidat k vlastním" },
    { "&Pick Screen Color", "&Vzít barvu z obrazovky" }, { "Hu&e:", "&Odstín:" }, { "&Sat:", "&Sytost:" }, { "&Val:", "&Jas:" }, { "&Red:", "Č&ervená:" },
    { "&Green:", "&Zelená:" }, { "Bl&ue:", "&Modrá:" }, { "A&lpha channel:", "&Krytí:" }, { "&HTML:", "&HTML:" },
    { "Select Font", "Výběr písma" }, { "&Font", "&Písmo" }, { "Font st&yle", "Ř&ez" }, { "&Size", "&Velikost" }, { "Effects", "Úpravy" },
    { "Stri&keout", "Př&eškrtnuté" }, { "&Underline", "P&odtržené" }, { "Sample", "Ukázka" }, { "Wr&iting System", "P&ísmo jazyka" }, { "Any", "Libovolné" },
    { "Normal", "Obyčejné" }, { "Bold", "Tučné" }, { "Italic", "Kurzíva" }, { "Bold Italic", "Tučná kurzíva" }, { "Regular", "Obyčejné" },
    // printing
    { "Print", "Tisk" }, { "&Print", "&Tisk" }, { "Page Setup", "Vzhled stránky" }, { "Printer", "Tiskárna" }, { "&Name:", "&Jméno:" }, { "P&roperties", "&Vlastnosti" },
    { "Location:", "Umístění:" }, { "Preview", "Náhled" }, { "Type:", "Druh:" }, { "Output &file:", "Do &souboru:" }, { "Copies", "Kopie" }, { "Copies:", "Kopií:" },
    { "Options", "Možnosti" }, { "Properties", "Vlastnosti" }, { "Print range", "Rozsah" }, { "Print all", "Vše" }, { "Pages from", "Strany od" }, { "to", "do" },
    { "Current Page", "Tato strana" }, { "Selection", "Výběr" }, { "Paper", "Papír" }, { "Page size:", "Velikost:" }, { "Width:", "Šířka:" }, { "Height:", "Výška:" },
    { "Paper source:", "Zásobník:" }, { "Orientation", "Orientace" }, { "Portrait", "Na výšku" }, { "Landscape", "Na šířku" }, { "Margins", "Okraje" }, { "Print to File (PDF)", "Tisk do souboru (PDF)" },
    { "Color", "Barevně" }, { "Grayscale", "V odstínech šedi" }, { "Duplex Printing", "Oboustranný tisk" }, { "None", "Ne" }, { "Long side", "Podél delší strany" }, { "Short side", "Podél kratší strany" }
  };
  return texts;
}

// Replaces the file lookup of QTranslator, so load() is not needed.
struct CzechTexts : QTranslator {
  using QTranslator::QTranslator;
  // A QTranslator without a loaded file counts as empty, and installTranslator sends the
  // LanguageChange event only for one that is not. Without this override, widgets that already
  // exist would not be told of the new texts.
  bool isEmpty() const override { return false; }
  // The context, the disambiguation and the count are ignored. So a source text has one Czech
  // wording wherever it occurs ("None" is "Ne" beyond the print dialog, too), and "%1 bytes" has
  // one form for all numbers. For an unknown text value() returns a null string, which Qt takes as
  // "not translated"; an empty but non-null string would show up as a blank.
  QString translate(const char*, const char* source, const char*, int) const override { return Texts().value(QByteArray(source)); }
};

// The application object must exist already: it becomes the parent of the translator and deletes
// it at the end. Qt asks the newest translator first, so one installed later takes precedence over
// this table.
void InstallCzechTexts() { QCoreApplication::installTranslator(new CzechTexts(qApp)); }
