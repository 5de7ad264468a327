/*
 * Builds the Croatian phrases for asking after files, partly from literal lists and partly by
 * declining names while the module loads. `CASES` goes to `everyForm` for most kinds and to
 * `inEveryForm` for the document families, and both return ordinary "|" strings, so the finished
 * constant holds no rules. `CASES` has to be declared above the constant, which reads it at once.
 * The first matching ending wins, so "karta" must precede "a" to give "karata", and the empty
 * ending must stay last because it fits every word. Parsed rules are cached per object, so
 * changing `CASES` after its first use would have no effect.
 */
import type { WrittenLanguage } from '../../lexicon.ts';
import { everyForm, type Inflection, inEveryForm } from '../word-forms.ts';

/** One thing that is asked for, or doesn't exist; then several. */
const CASES: Inflection = {
  endings:
    'list>list,lista,listovi,listova|karta>kartu,karte,karte,karata|ska>sku,ske,ske,skih|ski>ski,skog,ski,skih|čka>čku,čke,čke,čkih|čki>čki,čkog,čki,čkih|bna>bnu,bne,bne,bnih|tna>tnu,tne,tne,tnih|dni>dni,dnog,dni,dnih|sni>sni,snog,sni,snih|čni>čni,čnog,čni,čnih|zna>znu,zne,zne,znih|ija>iju,ije,ije,ija|a>u,e,e,a|nje>nje,nja,nja,nja|je>je,ja,ja,ja|o>o,a,a,a|ak>ak,ka,ci,aka|>,a,i,a',
  ofOne: 2,
  head: /^(?:\S+(?:ska|ski|čka|čki|bna|tna|dni|sni|čni|zna) )*\S+/,
};

/**
 * The `families` entry "osobna iskaznica" shows the declension: both words are in the head, so
 * they change together into "osobnu iskaznicu", "osobne iskaznice" twice and "osobnih iskaznica".
 * With `ofOne` at 2 the last two mean several, and "osobne iskaznice", which could be either, is
 * kept only there. In "račun za struju" just the first word changes. Forms after a ";" are taken
 * as written, which is how "račune" gets in, since the rules don't make it. `everyForm` keeps one
 * and several in a single list: "slika|sliku|slike". The months are separated by ";", so their
 * order carries the meaning, and "studenom|studenog" are two forms of the eleventh.
 */
export const hr: WrittenLanguage = {
  id: 'hr',
  boundary: 'word',
  scripts: 'Latin',
  plural: { endings: 'a|e|i|u|om|em|ama|ima|ovi|ove|ova|eve|evi' },
  english: 'video|pdf|excel|word|email|mail|zip|selfie|podcast|powerpoint|film|plan',
  marks:
    'mi|molim|pošalji|pošaljite|nađi|pronađi|pokaži|trebam|treba|tražim|gdje|koji|koja|koje|je|su|moj|moja|moje|moju|možeš|možete|prošli|prošlog|prošle|prošli|zadnji|zadnja|zadnju|posljednji|najnoviji|mjesec|mjeseca|godine|godina|tjedan|hvala|ugovor|račun|slike|koliko|kada|imaš|što',
  files: 'datoteka|datoteke|datoteku',
  stop: 'a|i|ili|u|iz|s|sa|na|do|od|o|po|za|pri|pod|nad|bez|k|ja|ti|mi|vi|me|mene|te|tebe|nam|nas|vam|moj|moja|moje|moju|mog|tvoj|naš|naša|naše|svoj|je|su|bio|bila|bilo|sam|smo|imam|imaš|imamo|ne|da|to|taj|ta|tu|toga|što|tko|gdje|kad|kada|kako|koji|koja|koje|sve|neki',
  filler:
    'molim te|molim vas|molim|hvala|hvala puno|unaprijed hvala|bok|pozdrav|dobar dan|oprosti|kad stigneš|ako možeš|hitno je|možda|mislim',
  frame:
    '[možeš li|možete li|možeš|možete|bi li mogao|bi li mogla] [mi|nam] [poslati|naći|pronaći|pokazati|dati|proslijediti]|[možeš li|možete li|možeš] [poslati|naći|pronaći|pokazati]|[pošalji|pošaljite|pronađi|pokaži|pokažite] [mi|nam]|[nađi|daj] [mi|nam]|pošalji|nađi|pronađi|pokaži|potraži|trebam|treba mi|trebaju mi|tražim|želim|htio bih|htjela bih|[imaš li|imate li|imamo li]|gdje [je|su]',
  months:
    'siječnju;veljači;ožujku;travnju;svibnju;lipnju;srpnju;kolovozu;rujnu;listopadu;studenom|studenog;prosincu',
  monthsLowercase: true,
  rel: {
    lastYear: 'prošle godine|prošla godina|prošlu godinu|lani|lanjski|lanjska|prethodne godine',
    thisYear: 'ove godine|ova godina|ovogodišnji',
    lastMonth: 'prošli mjesec|prošlog mjeseca|prošlom mjesecu|prethodnog mjeseca',
    thisMonth: 'ovaj mjesec|ovog mjeseca|ovom mjesecu',
    lastWeek: 'prošli tjedan|prošlog tjedna|prošlom tjednu',
    thisWeek: 'ovaj tjedan|ovog tjedna',
    yesterday: 'jučerašnji|jučerašnje|od jučer',
    today: 'današnji|današnje|od danas',
  },
  kinds: {
    photo: everyForm('slika|fotografija|fotka|foto|selfie', CASES),
    screenshot: everyForm('snimka zaslona|screenshot|slika ekrana', CASES),
    video: everyForm('video|film|videosnimka|klip', CASES),
    audio: everyForm('pjesma|glazba|glasovna poruka|zvučni zapis', CASES),
    recording: everyForm('snimka razgovora|snimka', CASES),
    pdf: everyForm('pdf|sken|skenirani dokument', CASES),
    doc: everyForm('dokument|pismo|word dokument|word', CASES),
    sheet: everyForm('proračunska tablica|tablica|excel', CASES),
    slides: everyForm('prezentacija|powerpoint', CASES),
    text: everyForm('tekstualna datoteka|bilješka', CASES),
    code: 'izvorni kod|skripta',
    archive: 'zip datoteka|zip|sigurnosna kopija',
    email: 'e-mail|e-mailovi|mail|mailovi|e-pošta',
  },
  notKinds:
    'slika za putovnicu|rodni list|vjenčani list|motivacijsko pismo|pismo preporuke|e-mail adresa|poštanski broj',
  latest:
    'zadnji|zadnja|zadnje|zadnju|zadnjih|posljednji|posljednja|posljednje|posljednju|najnoviji|najnovija|najnovije|najnoviju',
  oldest: 'najstariji|najstarija|najstarije|najstariju|prvi ikad',
  value: {
    ask: 'koji je|koja je|koje je|kako se zove',
    askAmount: 'koliko|koliko košta|koliko je koštao|koliko smo platili',
    askDate: 'kada|kad|do kada|koji datum',
  },
  time: {
    units: {
      day: 'dan|dana',
      week: 'tjedan|tjedna|tjedana',
      month: 'mjesec|mjeseca|mjeseci',
      year: 'godina|godine|godinu',
    },
    within: 'zadnja {N} {U}|zadnje {N} {U}|zadnjih {N} {U}|posljednja {N} {U}|posljednjih {N} {U}',
    summer: 'ljeto|ljeta|prošlo ljeto|prošlog ljeta|ljetos',
    winter: 'zimus|prošle zime',
  },
  closed: {
    second: 'sekunda|sekunde|sekundi',
    minute: 'minuta|minute|minuti',
    hour: 'sat|sata|sati',
    page: 'stranica|stranice',
    over: 'preko|iznad|više od|duži od|duže od|dulji od|veći od|veće od|barem',
    under: 'ispod|manje od|kraći od|kraće od|manji od|najviše',
    biggest: 'najveći|najveća|najveće|najveću|najskuplji|najskuplja',
    smallest: 'najmanji|najmanja|najmanje|najjeftiniji',
    longest: 'najduži|najduža|najduže|najdulji',
    shortest: 'najkraći|najkraća|najkraće',
  },
  except: { before: 'bez|osim|izuzev|ali ne|ne iz|ne one', after: '', join: 'i|ili|ni|,' },
  families: inEveryForm(
    {
      invoice: 'faktura|račun za uslugu|račun;računi|račune|računa',
      receipt: 'potvrda o plaćanju|potvrda o kupnji|blagajnički račun',
      'bank-statement': 'izvod iz banke|bankovni izvod|izvadak po računu|izvod računa',
      'tax-return': 'porezna prijava|prijava poreza',
      passport: 'putovnica',
      'id-card': 'osobna iskaznica|osobna karta',
      'driving-licence': 'vozačka dozvola',
      'birth-certificate': 'rodni list',
      'marriage-certificate': 'vjenčani list',
      'medical-record': 'otpusno pismo|liječnički nalaz|medicinska dokumentacija',
      'lab-results': 'nalaz krvi;krvni nalazi|nalazi krvi|nalaze krvi|laboratorijski nalazi',
      prescription: 'recept od liječnika|liječnički recept',
      lease: 'ugovor o najmu|ugovor o najmu stana|najamni ugovor',
      'electric-bill': 'račun za struju;računi za struju|račune za struju|računa za struju',
      'phone-bill': 'račun za mobitel|račun za telefon;računi za mobitel|računi za telefon|račune za telefon',
      'vehicle-registration': 'prometna dozvola',
      'car-insurance': 'osiguranje auta|osiguranje automobila|auto osiguranje',
      payslip: 'platna lista|isplatna lista',
      'employment-contract': 'ugovor o radu',
      resume: 'životopis',
      diploma: 'diploma',
      contract: 'ugovor',
      'insurance-policy': 'polica osiguranja',
      'flight-ticket': 'avionska karta|karta za avion',
      visa: 'zahtjev za vizu|turistička viza',
    },
    CASES,
  ),
};
