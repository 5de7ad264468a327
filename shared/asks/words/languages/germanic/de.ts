/*
 * Builds the German vocabulary used to interpret a person's request for a document: polite
 * padding, request openers, kinds of file, dates, statuses, amounts and document families. The
 * words sit in one literal typed as `WrittenLanguage`, mostly as compact strings in which `|`
 * separates alternatives. Two steps run when the module loads: `inEveryForm` processes the
 * document families while the literal is being built, then `typedPlainly` receives the finished
 * literal with two letter-replacement maps. Importers get only the result of that second step, so
 * an edit to the word lists reaches them through both helpers' handling.
 */
import type { WrittenLanguage } from '../../lexicon.ts';
import { typedPlainly } from '../typed-plainly.ts';
import { inEveryForm } from '../word-forms.ts';

/**
 * Square brackets hold a choice made in place, so pipes inside them do not end the phrase. The
 * first `frame` entry offers three verbs, two pronouns and five softeners, which makes 3 × 2 × 5 =
 * 30 openers, `kannst du mir bitte` among them. The notation used here has no mark for an optional
 * word, so the shorter form without a softener is written as a separate alternative. Adding one
 * word to a bracket therefore multiplies: a sixth softener would bring six more phrases, not one.
 */
const german: WrittenLanguage = {
  id: 'de',
  boundary: 'word',
  scripts: 'Latin',
  compounds: true,
  plural: { endings: 'en|n|e|er|s|es', not: 'pdf|excel|musik' },
  english:
    'video|film|clip|pdf|excel|email|mail|scan|audio|song|selfie|zip|code|text|script|screenshot|word|brief|slides|bild|tape',
  marks:
    'der|die|das|den|dem|und|mit|vom|zum|für|mir|meine|meinen|bitte|hast|habe|brauche|suche|schick|schicke|kannst|könntest|wo|wann|wieviel|letzten|letzte|vorigen|Rechnung|Vertrag|Monat|Jahr|Woche|nicht|noch|gestern',
  files: 'Datei|Dateien',
  stop: 'der|die|das|den|dem|des|ein|eine|einen|einem|einer|eines|und|oder|mit|von|vom|zu|zum|zur|für|auf|aus|im|in|ins|an|am|bei|beim|nach|vor|über|unter|um|bis|seit|als|wie|wo|was|wer|wen|wann|warum|welche|welcher|welches|welchen|ich|du|er|sie|es|wir|ihr|mir|mich|dir|dich|uns|euch|ihm|ihn|ihnen|mein|meine|meinen|meinem|meiner|dein|deine|deinen|unser|unsere|unseren|sein|seine|ihre|ist|sind|war|waren|bin|hat|hast|habe|haben|hatte|hatten|wird|wurde|kann|kannst|könntest|muss|soll|will|nicht|nur|auch|noch|schon|mal|so|da|hier|dort|dass|wenn|aber|alle|alles|diese|dieser|dieses|diesen|jene|etwas|irgendwo|sache|sachen|ding',
  filler:
    'bitte|bitte mal|danke|danke dir|danke schön|vielen Dank|vielen lieben Dank|danke im Voraus|hallo|hi|hey|moin|servus|guten [Morgen|Tag|Abend]|mal kurz|kurz|mal eben|schnell|entschuldigung|sorry|wenn du Zeit hast|wenn du [kurz Zeit|einen Moment|eine Minute|zwei Minuten|fünf Minuten] hast|wenn möglich|falls du [sie|es|ihn] noch hast|falls vorhanden|ist dringend|dringend|so bald wie möglich|ich glaube|glaube ich|vielleicht|liebe Grüße|LG',
  frame:
    '[kannst|könntest|würdest] du [mir|uns] [bitte|mal|bitte mal|kurz|noch mal]|[kannst|könntest|würdest] du [mir|uns|bitte|mal]|[können|könnten|würden] Sie [mir|uns|bitte]|[kannst|könntest] du|[schick|schicke|sende|gib|zeig|zeige|such|suche|such|find|finde|leite|besorg] [mir|uns] [bitte|mal]|[schick|schicke|sende|schicken Sie|gib|zeig|zeige|such|suche|find|finde|besorg] [mir|uns]|[ich|wir] [brauche|brauch|brauchen|bräuchte|suche|suchen|hätte gern|hätte gerne|möchte|will|benötige] [noch|mal|dringend]|[ich|wir] [brauche|brauch|brauchen|bräuchte|suche|suchen|hätte gern|hätte gerne|möchte|benötige]|ich finde [nicht|nirgends]|brauche|suche|[hast|habt|haben] [du|ihr|wir|Sie] [noch|vielleicht|zufällig|irgendwo|mal]|[hast|habt|haben] [du|ihr|wir|Sie]|haste|gibt es [noch|irgendwo]|gibt es|wo [ist|sind|liegt|liegen|steht|finde ich|hab ich|habe ich]|wer hat|was ist mit|zeig mal|such mal|find mal|[schicken|senden|zeigen|weiterleiten|heraussuchen|raussuchen|zuschicken|zukommen lassen]',
  months: 'Jänner|Jaenner;;;;;;;;;;;',
  monthNumber: 'Monat {N}|{N}. Monat',
  monthCue: {
    before:
      'im|vom|seit|bis|ab|Anfang|Mitte|Ende|letzten|diesen|nächsten|Monat|und|für|aus|Rechnung|Rechnungen|Abrechnung|Gehaltsabrechnung|Lohnabrechnung|Kontoauszug|Kontoauszüge|Miete|Gehalt',
    after: 'und|bis|diesen|letzten',
  },
  quarter: '{N}. Quartal|{N} Quartal|Quartal {N}|Q{N}|{N}. Vierteljahr',
  quarterWord: 'Quartal|Quartale|Quartals|Vierteljahr',
  rel: {
    lastYear:
      'letzten Jahres|letztem Jahr|letzten Jahr|vorigen Jahres|voriges Jahr|vorigen Jahr|vergangenen Jahr|vergangenes Jahr|Vorjahr|vor einem Jahr',
    thisYear: 'diesem Jahr|dieses Jahres|heuer|laufenden Jahr|aktuellen Jahr',
    lastMonth:
      'letzten Monats|letztem Monat|letzter Monat|vorigen Monat|vorigen Monats|vergangenen Monat|Vormonat|vor einem Monat',
    thisMonth: 'diesem Monat|dieses Monats|laufenden Monat|aktuellen Monat',
    nextMonth: 'nächsten Monat|kommenden Monat',
    lastWeek:
      'letzter Woche|letzten Woche|vorige Woche|voriger Woche|vorigen Woche|vergangene Woche|vergangener Woche|vergangenen Woche|vor einer Woche',
    thisWeek: 'dieser Woche',
    lastQuarter:
      'letzten Quartal|letztem Quartal|letzten Quartals|vorigen Quartal|vergangenen Quartal|Vorquartal',
    thisQuarter: 'diesem Quartal|aktuellen Quartal',
    yesterday:
      'gestern Abend|gestern früh|gestern Nachmittag|letzte Nacht|gestrige|gestrigen|gestriger|gestriges',
    today:
      'heute früh|heute Morgen|heute Abend|heute Nachmittag|vorhin|gerade eben|heutige|heutigen|heutiger|heutiges',
    tomorrow: 'morgen früh|morgen Abend',
    dayBeforeYesterday: 'vorgestern|neulich',
    lastWeekend:
      'letztes Wochenende|letztem Wochenende|letzten Wochenende|voriges Wochenende|vorigen Wochenende|vergangenen Wochenende|am Wochenende|vom Wochenende',
  },
  kinds: {
    photo: 'Foto|Fotos|Bild|Bilder|Bildern|Selfie|Aufnahme|Aufnahmen|Fotoalbum|Schnappschuss',
    screenshot: 'Screenshot|Screenshots|Bildschirmfoto|Bildschirmaufnahme|Bildschirmabdruck',
    video: 'Video|Videos|Film|Filme|Clip|Filmchen|Bildschirmvideo',
    audio: 'Audio|Lied|Lieder|Song|Musik|Sprachnachricht|Sprachnachrichten|Sprachmemo|Audiodatei|Podcast',
    recording: 'Tonaufnahme|Mitschnitt|Mitschnitte|Tonaufzeichnung|Aufzeichnung',
    pdf: 'PDF|PDFs|PDF-Datei|Scan|Scans|eingescannt',
    doc: 'Dokument|Dokumente|Word-Datei|Word-Dokument|Worddatei|Worddokument|Wordvorlage|Schreiben|Brief|Briefe|Unterlagen|Schriftstück',
    sheet:
      'Tabelle|Tabellen|Excel-Datei|Exceldatei|Excel-Tabelle|Exceltabelle|Excel|Excel-Liste|Kalkulationstabelle',
    slides: 'Präsentation|Präsentationen|Folien|PowerPoint|Powerpoint-Präsentation|Foliensatz',
    text: 'Textdatei|Notiz|Notizen',
    code: 'Quellcode|Quelltext|Skript|Code',
    archive: 'Zip-Datei|Zip|Archivdatei|Backup|Sicherungskopie',
    email: 'E-Mail|E-Mails|Mail|Mails|Nachricht per Mail',
  },
  kindTokens: {
    photo: 'Pics|Fotos',
    screenshot: 'Screens|Screenie',
    video: 'Vid|Vids',
    audio: 'Sprachi',
    slides: 'ppt',
    sheet: 'xls|xlsx',
  },
  notKinds:
    'Passfoto|Passfotos|Passbild|Passbilder|Röntgenbild|Röntgenbilder|Blutbild|Bildung|Ausbildung|Weiterbildung|Postleitzahl|Gutscheincode|QR-Code|Barcode|E-Mail-Adresse|Mailadresse|Anschreiben|Kündigungsschreiben|Arztbrief|Fahrzeugbrief|Führerschein|Musikschule|Musikunterricht|Zeugnisnoten|Bewerbungsfoto|Bewerbungsunterlagen|Filmkamera|Kostenaufnahme|Kreditaufnahme|Briefmarke|Briefkasten|Briefwahl',
  status: {
    signed:
      'unterschrieben|unterschriebene|unterschriebenen|unterschriebener|unterzeichnet|unterzeichnete|unterzeichneten|signiert|mit Unterschrift',
    unsigned: 'nicht unterschrieben|ohne Unterschrift|noch nicht unterschrieben|zum Unterschreiben',
    draft: 'Entwurf|Entwürfe|vorläufig|vorläufige|unfertig|Rohfassung',
    final: 'endgültig|endgültige|endgültigen|final|finale|finalen|fertige|fertigen|Endfassung',
    paid: 'bezahlt|bezahlte|bezahlten|beglichen|beglichene',
    unpaid:
      'unbezahlt|unbezahlte|unbezahlten|offen|offene|offenen|nicht bezahlt|überfällig|überfällige|überfälligen',
    expired: 'abgelaufen|abgelaufene|abgelaufenen|ungültig',
    valid: 'gültig|gültige|gültigen|aktuell gültige',
    cancelled: 'storniert|stornierte|gekündigt|gekündigte',
    edited: 'überarbeitet|überarbeitete|überarbeiteten|korrigiert|korrigierte|geändert',
    translated: 'übersetzt|übersetzte|Übersetzung',
    original: 'Original|originale|unbearbeitet',
  },
  version: 'Version|Versionen|Version {N}|v{N}|Fassung|alte Version|vorherige Version|Stand',
  latest:
    'neueste|neuesten|neuester|neuestes|neuste|neusten|aktuellste|aktuellsten|aktuellstes|letzte|letzten|letzter|letztes|jüngste|jüngsten|allerneueste',
  oldest: 'älteste|ältesten|ältester|ältestes|allererste|allerersten|früheste|frühesten',
  ordinals:
    'erste|ersten|erster|erstes;zweite|zweiten|zweites;dritte|dritten|drittes;vierte|vierten|viertes;fünfte|fünften;sechste|sechsten;siebte|siebten;achte|achten;neunte|neunten;zehnte|zehnten;elfte|elften;zwölfte|zwölften',
  numerals: 'ein|eine|einen|einem|einer|eins;zwei;drei;vier;fünf;sechs;sieben;acht;neun;zehn;elf;zwölf',
  value: {
    ask: 'was ist|was sind|was war|wie ist|wie lautet|wie heißt|wie war|welche|sag mir|weißt du|kannst du mir sagen|nenn mir|wer ist',
    askAmount:
      'wie viel|wieviel|wie hoch|wie teuer|was kostet|was kostete|was hat gekostet|was haben wir bezahlt|was zahle ich|was zahlen wir|was schulde ich|was verdiene ich|wie viel Geld',
    askDate:
      'wann|wann ist|wann war|wann läuft|wann muss|bis wann|seit wann|an welchem Tag|welches Datum|um wie viel Uhr|wie lange',
    amount:
      'Betrag|Gesamtbetrag|Rechnungsbetrag|Summe|Gesamtsumme|Preis|Kosten|Gebühr|Gebühren|Miete|Kaltmiete|Warmmiete|Gehalt|Brutto|Netto|Kaution|Guthaben|Kontostand|Saldo|Steuer|Mehrwertsteuer|Zinssatz|Zinsen|Rate|Beitrag|Selbstbeteiligung|Rabatt|Verbrauch',
    date: 'Datum|Fälligkeit|Fälligkeitsdatum|Rechnungsdatum|Ausstellungsdatum|Ablaufdatum|Frist|Termin|Geburtsdatum|Geburtstag|Abflug|Ankunft|Lieferdatum|Vertragsende|Kündigungsfrist',
    number:
      'Nummer|Kontonummer|Bankverbindung|IBAN|BIC|Kartennummer|Steuernummer|Steuer-ID|Steueridentifikationsnummer|Umsatzsteuer-ID|USt-ID|Sozialversicherungsnummer|Rentenversicherungsnummer|Krankenversicherungsnummer|Passnummer|Reisepassnummer|Ausweisnummer|Führerscheinnummer|Kennzeichen|Fahrgestellnummer|Versicherungsnummer|Vertragsnummer|Kundennummer|Bestellnummer|Rechnungsnummer|Buchungsnummer|Buchungscode|Aktenzeichen|Sendungsnummer|Seriennummer|Telefonnummer|Handynummer|Zählernummer',
    other:
      'Adresse|Anschrift|Mailadresse|E-Mail-Adresse|Name|Nachname|Vorname|Firmenname|Ansprechpartner|Kontoinhaber|Staatsangehörigkeit|Blutgruppe|Schuhgröße|Passwort|WLAN-Passwort|PIN|Türcode|Vermieter|Hausarzt|Dosierung|Garantie',
  },
  honorific: {
    before: 'Herr|Herrn|Frau|Dr|Doktor|Prof|Professor|Tante|Onkel|Oma|Opa|Cousin|Cousine|Familie',
    after: '',
  },
  time: {
    units: {
      minute: 'Minute|Minuten|Min',
      hour: 'Stunde|Stunden|Std',
      day: 'Tag|Tage|Tagen',
      week: 'Woche|Wochen',
      month: 'Monat|Monate|Monaten',
      quarter: 'Quartal|Quartale|Quartalen',
      year: 'Jahr|Jahre|Jahren',
    },
    ago: 'vor {N} {U}|vor etwa {N} {U}|vor ungefähr {N} {U}|vor ein paar {U}|vor einigen {U}|vor wenigen {U}',
    within:
      'letzten {N} {U}|letzte {N} {U}|vergangenen {N} {U}|der letzten {N} {U}|den letzten {N} {U}|in den letzten {N} {U}',
    early: 'Anfang|am Anfang|zu Beginn|Beginn|früh im',
    mid: 'Mitte|in der Mitte',
    late: 'Ende|am Ende|gegen Ende|spät im',
    recent:
      'letzten Tage|letzten Tagen|vergangenen Tage|vergangenen Tagen|kürzlich|neulich|vor kurzem|in letzter Zeit|letztens|unlängst',
    spring: 'Frühling|Frühjahr',
    summer: 'Sommer',
    autumn: 'Herbst',
    winter: 'Winter',
    morning: 'morgens|Vormittag|vormittags|früh',
    afternoon: 'Nachmittag|nachmittags|mittags',
    evening: 'Abend|abends',
    night: 'Nacht|nachts',
    before: 'vor|vor dem|bis|bis zum|bis Ende|früher als|älter als',
    after: 'nach|nach dem|seit|seit dem|ab|ab dem|später als|neuer als',
    around: 'um|um den|etwa|ungefähr|circa|ca|gegen|rund um|so um|so ungefähr|irgendwann im',
    aroundWeak: 'um|etwa|gegen|ungefähr',
    of: 'des|vom|im|von',
    on: 'im|am|den|der|dem|das|vom|in',
    weak: 'so|mo|di|mi|do|fr|sa|um|winter|früh|ende|morgens',
  },
  closed: {
    second: 'Sekunde|Sekunden|Sek',
    minute: 'Minute|Minuten|Min',
    hour: 'Stunde|Stunden|Std',
    page: 'Seite|Seiten|Blatt',
    over: 'über|mehr als|länger als|größer als|schwerer als|höher als|teurer als|mindestens|ab|von über',
    under:
      'unter|weniger als|kürzer als|kleiner als|niedriger als|billiger als|höchstens|maximal|bis zu|von unter',
    overAfter: 'oder mehr|oder länger|oder größer|aufwärts|mindestens',
    underAfter: 'oder weniger|oder kürzer|oder kleiner|höchstens|maximal',
    about: 'etwa|ungefähr|circa|ca|rund|beinahe|knapp|um die',
    self: 'mir|mich|ich|uns|wir|wir alle|meiner Familie|der Familie|der ganzen Familie|uns beiden',
    at: 'in|im|am|an|bei|beim|auf|vor|hinter|neben',
    biggest:
      'größte|größten|größtes|größter|schwerste|schwersten|teuerste|teuersten|höchste|höchsten|die am meisten Platz brauchen|am größten',
    smallest: 'kleinste|kleinsten|kleinstes|leichteste|billigste|billigsten|günstigste|niedrigste|am kleinsten',
    longest: 'längste|längsten|längstes|längster|am längsten',
    shortest: 'kürzeste|kürzesten|kürzestes|kürzester|am kürzesten',
    picture:
      'wie sieht aus|wie sah aus|lächelnd|lachend|Sonnenuntergang|Sonnenaufgang|im Hintergrund|beim Auspusten der Kerzen',
  },
  except: {
    before:
      'ohne|außer|nicht die|nicht das|nicht den|nicht von|nicht aus|nicht vom|aber nicht|aber kein|aber keine|bis auf|abgesehen von|ausgenommen|statt',
    after: 'ausgenommen|ausgeschlossen|nicht dabei',
    join: 'und|oder|noch|,|und nicht',
  },
  families: inEveryForm(
    {
      invoice: 'Rechnung|Handwerkerrechnung|Honorarrechnung',
      receipt: 'Quittung|Kassenbon|Kaufbeleg|Beleg|Kassenzettel|Zahlungsbeleg',
      'bank-statement': 'Kontoauszug|Bankauszug',
      'card-statement': 'Kreditkartenabrechnung|Kartenabrechnung',
      quote: 'Angebot|Kostenvoranschlag',
      'purchase-order': 'Bestellung|Auftragsbestätigung|Bestellbestätigung',
      'delivery-note': 'Lieferschein|Packzettel|Frachtbrief',
      loan: 'Kreditvertrag|Darlehensvertrag|Schuldschein',
      budget: 'Haushaltsplan|Budgetplan|Finanzplan',
      'expense-report': 'Reisekostenabrechnung|Spesenabrechnung',
      'home-insurance': 'Hausversicherung|Hausratversicherung|Gebäudeversicherung|Wohngebäudeversicherung',
      warranty: 'Garantieschein|Garantiekarte|Garantie',
      'tax-return': 'Steuererklärung|Steuerbescheid|Einkommensteuererklärung|Lohnsteuerbescheinigung',
      'vat-return': 'Umsatzsteuervoranmeldung|Umsatzsteuererklärung|Umsatzsteuer-Voranmeldung',
      passport:
        'Reisepass|mein Pass|meinen Pass|dein Pass|deinen Pass|der Pass|den Pass|Pass von;Reisepässe|unsere Pässe',
      'id-card': 'Personalausweis|Ausweis|Ausweiskopie|meinen Perso|mein Perso',
      'driving-licence': 'Führerschein',
      'birth-certificate': 'Geburtsurkunde',
      'marriage-certificate': 'Heiratsurkunde|Eheurkunde',
      'residence-permit': 'Aufenthaltstitel|Aufenthaltserlaubnis|Aufenthaltsgenehmigung|Arbeitserlaubnis',
      'household-book': 'Wohnsitznachweis|Adressnachweis|Meldebescheinigung|Meldebestätigung',
      'criminal-record': 'Führungszeugnis',
      'medical-record': 'Arztbrief|Befund|Krankenakte|Entlassungsbericht|Arztbericht',
      'lab-results': 'Blutbild|Laborbefund|Blutwerte|Laborergebnisse',
      prescription: 'Rezept vom Arzt|Brillenrezept|Medikamentenplan',
      vaccination: 'Impfpass|Impfausweis|Impfzertifikat',
      'health-insurance': 'Gesundheitskarte|Krankenkassenkarte|Versichertenkarte|Krankenversicherung',
      'medical-imaging': 'Röntgenbild|Ultraschallbild|Röntgenaufnahme|MRT-Befund|MRT vom|MRT von|MRT-Bilder',
      'sick-note': 'Krankmeldung|Krankschreibung|Arbeitsunfähigkeitsbescheinigung|Attest',
      lease: 'Mietvertrag|Pachtvertrag',
      'electric-bill': 'Stromrechnung|Stromabrechnung',
      'water-bill': 'Wasserrechnung|Wasserabrechnung',
      'gas-bill': 'Gasrechnung|Gasabrechnung|Heizkostenabrechnung',
      'internet-bill': 'Internetrechnung|DSL-Rechnung',
      'phone-bill': 'Telefonrechnung|Handyrechnung|Mobilfunkrechnung',
      'utility-bill': 'Nebenkostenabrechnung|Betriebskostenabrechnung',
      'property-deed': 'Grundbuchauszug|Kaufvertrag fürs Haus|Grundbucheintrag',
      manual: 'Bedienungsanleitung|Gebrauchsanweisung|Anleitung|Handbuch;Handbücher',
      recipe: 'Kochrezept|Rezept für|Einkaufsliste|Rezept von Oma',
      'vehicle-registration': 'Fahrzeugschein|Zulassungsbescheinigung|Fahrzeugbrief|Kfz-Schein',
      'car-insurance': 'Kfz-Versicherung|Autoversicherung',
      'parking-ticket': 'Strafzettel|Bußgeldbescheid|Knöllchen',
      payslip:
        'Gehaltsabrechnung|Lohnabrechnung|Gehaltszettel|Lohnzettel|Verdienstabrechnung|Entgeltabrechnung|Gehaltsnachweis|Einkommensnachweis',
      'employment-contract': 'Arbeitsvertrag|Dienstvertrag',
      resume: 'Lebenslauf;Lebensläufe',
      'cover-letter': 'Anschreiben|Bewerbungsschreiben|Motivationsschreiben',
      'reference-letter': 'Arbeitszeugnis|Empfehlungsschreiben|Zwischenzeugnis|Arbeitsbescheinigung',
      resignation: 'Kündigung|Kündigungsschreiben|Aufhebungsvertrag',
      timesheet: 'Stundenzettel|Arbeitszeitnachweis|Dienstplan|Stundennachweis',
      'meeting-notes': 'Protokoll|Besprechungsprotokoll|Sitzungsprotokoll|Tagesordnung',
      report:
        'den Bericht|der Bericht|Monatsbericht|Jahresbericht|Projektbericht|Abschlussbericht|Prüfbericht;die Berichte',
      diploma: 'Abschlusszeugnis|Diplom|Abiturzeugnis|Bachelorzeugnis',
      transcript: 'Notenspiegel|Leistungsnachweis|Notenübersicht',
      'report-card': 'Schulzeugnis|Zeugnis',
      certificate: 'Zertifikat|Bescheinigung|Teilnahmebescheinigung',
      thesis: 'Bachelorarbeit|Masterarbeit|Abschlussarbeit|Diplomarbeit|Doktorarbeit',
      homework: 'Hausaufgabe|Hausarbeit|Referat',
      contract: 'Vertrag|Vereinbarung',
      nda: 'Geheimhaltungsvereinbarung|Verschwiegenheitserklärung',
      'power-of-attorney': 'Vollmacht|Vorsorgevollmacht',
      will: 'Testament',
      'insurance-policy':
        'Versicherungspolice|Versicherungsschein|Lebensversicherung|Haftpflichtversicherung|Hausratversicherung',
      'flight-ticket': 'Flugticket|Flugbuchung|Flugbestätigung;Flugtickets',
      'boarding-pass': 'Bordkarte',
      visa: 'Visum|Visumsantrag;Visa',
      'hotel-booking': 'Hotelbuchung|Hotelreservierung|Buchungsbestätigung',
      'train-ticket': 'Bahnticket|Zugticket|Fahrkarte|Bahnfahrkarte;Bahntickets|Zugtickets',
      'event-ticket': 'Konzertkarte|Eintrittskarte|Konzertticket;Konzerttickets',
    },
    {
      endings:
        'ung>ungen|zug>züge|vertrag>verträge|schlag>schläge|brief>briefe|schein>scheine|zeugnis>zeugnisse|weis>weise|pass>pässe|bescheid>bescheide|befund>befunde|bericht>berichte|bild>bilder|plan>pläne|titel>titel|zettel>zettel|atz>ätze|voranschlag>voranschläge|beleg>belege|bon>bons|angebot>angebote|rezept>rezepte|attest>atteste|diplom>diplome|protokoll>protokolle|zertifikat>zertifikate|testament>testamente|referat>referate|arbeit>arbeiten|vollmacht>vollmachten|erlaubnis>erlaubnisse|akte>akten|karte>karten|liste>listen|urkunde>urkunden|police>policen|aufgabe>aufgaben|aufnahme>aufnahmen|spiegel>spiegel|>',
      ofOne: 0,
      head: /^\S+/,
    },
  ),
};

/**
 * The two maps describe how German is typed without its special letters. Replacing ß alone turns
 * `größte` into `grösste`; replacing the umlaut as well gives `groesste`. Each umlaut becomes two
 * letters, so a respelled word can be longer than its source, and positions in one do not carry
 * over to the other. Capital umlauts have their own entries because the lists contain capitalised
 * nouns: `Übersetzung` corresponds to `Uebersetzung`.
 */
export const de = typedPlainly(german, { ß: 'ss' }, { ä: 'ae', ö: 'oe', ü: 'ue', Ä: 'Ae', Ö: 'Oe', Ü: 'Ue' });
