/*
 * Assembles the Slovenian phrases for asking after files, declining most kinds and all document
 * families with one shared set of endings when the module is loaded. `CASES` gives four forms for
 * each ending, in a fixed order: two for one thing, then two for several, and `ofOne` marks where
 * that split falls. Reordering the forms of a rule would therefore move singulars into the plural
 * list without any error. An empty fourth form is deliberate data: "a>o,e,e," turns "pogodba" into
 * "pogodbo", "pogodbe", "pogodbe" and "pogodb". "Izpisek" has its own rule because the catch-all
 * ending would make "izpiseka" and not "izpiska".
 */
import type { WrittenLanguage } from '../../lexicon.ts';
import { everyForm, type Inflection, inEveryForm } from '../word-forms.ts';

/** One thing that is asked for, or doesn't exist; then several. */
const CASES: Inflection = {
  endings:
    'izpisek>izpisek,izpiska,izpiski,izpiskov|ček>ček,čka,čki,čkov|tek>tek,tka,tki,tkov|račun>račun,računa,računi,računov|ska>sko,ske,ske,skih|ski>ski,skega,ski,skih|ška>ško,ške,ške,ških|ški>ški,škega,ški,ških|mna>mno,mne,mne,mnih|bna>bno,bne,bne,bnih|tna>tno,tne,tne,tnih|lna>lno,lne,lne,lnih|dna>dno,dne,dne,dnih|čni>čni,čnega,čni,čnih|tni>tni,tnega,tni,tnih|sko>sko,skega,ska,skih|no>no,nega,na,nih|ija>ijo,ije,ije,ij|ka>ko,ke,ke,k|a>o,e,e,|nje>nje,nja,nja,nj|ilo>ilo,ila,ila,il|o>o,a,a,|>,a,i,ov',
  ofOne: 2,
  head: /^(?:\S+(?:ska|ski|ška|ški|mna|bna|tna|lna|dna|čni|tni|sko|no) )*\S+/,
};

/**
 * For `lease`, "najemna pogodba" yields "najemna pogodba|najemno pogodbo" before the ";" and
 * "najemne pogodbe|najemnih pogodb" after it. The adjective follows the noun because "mna" is
 * among the endings in `head` as well as in the rules; an adjective ending known to the rules
 * alone would leave the noun unchanged. `notKinds`, `rel` and `closed` don't pass through `CASES`,
 * so their forms must be listed by hand: "potni list" in `notKinds` stands in that one form,
 * though `passport` gets "potnega lista" too. `units` includes the dual, as the number decides the
 * form: "zadnji 2 leti", "zadnja 3 leta", "zadnjih 5 let".
 */
export const sl: WrittenLanguage = {
  id: 'sl',
  boundary: 'word',
  scripts: 'Latin',
  plural: { endings: 'a|e|i|o|u|ov|om|em|am|ami|ah|ih|ev' },
  english: 'video|pdf|excel|word|email|mail|zip|selfie|podcast|powerpoint|film',
  marks:
    'mi|prosim|pošlji|pošljite|najdi|poišči|pokaži|potrebujem|rabim|iščem|kje|kateri|katera|katero|je|so|moj|moja|moje|mojo|lahko|prejšnji|prejšnjega|lanski|zadnji|zadnja|zadnjo|najnovejši|mesec|meseca|leto|leta|teden|hvala|pogodba|pogodbo|račun|slike|koliko|kdaj|imaš|kaj',
  files: 'datoteka|datoteke|datoteko|datotek',
  stop: 'a|in|ali|v|iz|z|s|na|do|od|o|po|za|pri|pod|nad|brez|k|h|jaz|ti|mi|vi|me|mene|te|nam|nas|vam|moj|moja|moje|mojo|mojega|tvoj|naš|naša|naše|svoj|je|so|bil|bila|bilo|sem|smo|imam|imaš|imamo|ne|ja|da|to|ta|te|tega|kaj|kdo|kje|kdaj|kako|kateri|katera|katere|vse|neki',
  filler:
    'prosim|prosim te|hvala|najlepša hvala|hvala vnaprej|živjo|pozdravljeni|dober dan|oprosti|ko boš imel čas|če lahko|nujno je|mogoče|mislim',
  frame:
    '[mi lahko|lahko|a lahko|ali lahko|bi lahko] [pošlješ|pošljete|najdeš|poiščeš|pokažeš|daš|deliš]|[pošlji|pošljite|najdi|poišči|pokaži|pokažite|daj] [mi|nam]|pošlji|najdi|poišči|pokaži|potrebujem|rabim|iščem|želim|rad bi|rada bi|[imaš|imate|imamo|a imaš|ali imaš]|kje [je|so|imam]',
  months:
    'januarja|januarju;februarja|februarju;marca|marcu;aprila|aprilu;maja|maju;junija|juniju;julija|juliju;avgusta|avgustu;septembra|septembru;oktobra|oktobru;novembra|novembru;decembra|decembru',
  monthsLowercase: true,
  rel: {
    lastYear: 'lansko leto|lanskega leta|lani|lanski|lanska|lanske|prejšnje leto|prejšnjega leta',
    thisYear: 'letos|letošnji|letošnja|letošnje|to leto|tega leta',
    lastMonth: 'prejšnji mesec|prejšnjega meseca|prejšnjem mesecu|zadnji mesec',
    thisMonth: 'ta mesec|tega meseca|tem mesecu',
    lastWeek: 'prejšnji teden|prejšnjega tedna',
    thisWeek: 'ta teden|tega tedna',
    yesterday: 'včerajšnji|od včeraj',
    today: 'današnji|od danes',
  },
  kinds: {
    photo: everyForm('slika|fotografija|fotka|foto|selfie', CASES),
    screenshot: everyForm('posnetek zaslona|zaslonska slika|screenshot', {
      ...CASES,
      endings: `posnetek>posnetek,posnetka,posnetki,posnetkov|${CASES.endings}`,
    }),
    video: everyForm('video|film|videoposnetek|klip', CASES),
    audio: everyForm('pesem|glasba|glasovno sporočilo|zvočna datoteka', CASES),
    recording: everyForm('zvočni posnetek|posnetek pogovora|posnetek', {
      ...CASES,
      endings: `posnetek>posnetek,posnetka,posnetki,posnetkov|${CASES.endings}`,
    }),
    pdf: everyForm('pdf|sken|skeniran dokument', CASES),
    doc: everyForm('dokument|pismo|wordov dokument|word', CASES),
    sheet: everyForm('preglednica|tabela|excel', CASES),
    slides: everyForm('predstavitev|prezentacija|powerpoint', CASES),
    text: everyForm('besedilna datoteka|zapisek', CASES),
    code: 'izvorna koda|skripta',
    archive: 'zip datoteka|zip|varnostna kopija',
    email: 'e-pošta|e-mail|mail|maili|elektronsko sporočilo',
  },
  notKinds:
    'slika za potni list|potni list|rojstni list|poročni list|motivacijsko pismo|priporočilno pismo|e-poštni naslov|poštna številka',
  latest: 'zadnji|zadnja|zadnje|zadnjo|zadnjih|najnovejši|najnovejša|najnovejše|najnovejšo',
  oldest: 'najstarejši|najstarejša|najstarejše|najstarejšo|čisto prvi',
  value: {
    ask: 'kateri je|katera je|kakšna je|kakšen je|kako se imenuje',
    askAmount: 'koliko|koliko stane|koliko je stal|koliko smo plačali',
    askDate: 'kdaj|do kdaj|kateri datum',
  },
  time: {
    units: {
      day: 'dan|dni|dneva',
      week: 'teden|tedna|tedne|tednov',
      month: 'mesec|meseca|mesece|mesecev',
      year: 'leto|leti|leta|let',
    },
    within: 'zadnja {N} {U}|zadnje {N} {U}|zadnji {N} {U}|zadnjih {N} {U}',
    summer: 'poletje|poletja|lansko poletje',
    winter: 'lansko zimo|pozimi',
  },
  closed: {
    second: 'sekunda|sekunde|sekund',
    minute: 'minuta|minute|minut|minuti',
    hour: 'ura|ure|ur',
    page: 'stran|strani',
    over: 'nad|čez|več kot|daljši od|daljše od|večji od|večje od|vsaj',
    under: 'pod|manj kot|krajši od|krajše od|manjši od|manjše od|največ',
    biggest: 'največji|največja|največje|največjo|najdražji|najdražja',
    smallest: 'najmanjši|najmanjša|najmanjše|najcenejši',
    longest: 'najdaljši|najdaljša|najdaljše',
    shortest: 'najkrajši|najkrajša|najkrajše',
  },
  except: { before: 'brez|razen|z izjemo|ampak ne|ne iz|ne tiste', after: '', join: 'in|ali|niti|,' },
  families: inEveryForm(
    {
      invoice: 'račun|faktura',
      receipt: 'potrdilo o plačilu|potrdilo o nakupu|blagajniški račun',
      'bank-statement': 'bančni izpisek|izpisek računa|izpisek z računa',
      'tax-return': 'dohodninska napoved|davčna napoved|napoved dohodnine',
      passport: 'potni list',
      'id-card': 'osebna izkaznica|osebni dokument',
      'driving-licence': 'vozniško dovoljenje',
      'birth-certificate': 'rojstni list',
      'marriage-certificate': 'poročni list',
      'medical-record': 'zdravniško spričevalo|zdravstvena kartoteka|odpustno pismo',
      'lab-results': 'krvni izvid|laboratorijski izvid',
      prescription: 'zdravniški recept|recept za očala|recept za zdravila',
      lease: 'najemna pogodba|pogodba o najemu',
      'electric-bill': 'račun za elektriko|račun za elektriko',
      'phone-bill': 'račun za telefon',
      'vehicle-registration': 'prometno dovoljenje',
      'car-insurance': 'avtomobilsko zavarovanje|zavarovanje avta',
      payslip: 'plačilna lista',
      'employment-contract': 'pogodba o zaposlitvi',
      resume: 'življenjepis',
      diploma: 'diploma',
      contract: 'pogodba',
      'insurance-policy': 'zavarovalna polica',
      'flight-ticket': 'letalska karta|letalska vozovnica',
      visa: 'turistična viza|prošnja za vizum',
    },
    CASES,
  ),
};
