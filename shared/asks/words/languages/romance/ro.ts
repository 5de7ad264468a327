/*
 * Holds the Romanian phrases for asking after files as one constant of plain strings, with no
 * logic of its own. The import is type-only, so nothing from the lexicon is loaded at run time
 * through it. No inflection rules are used here: articles, cases and plurals are written out by
 * hand, so a form that isn't listed isn't derived from its neighbours. When the object goes
 * through `typedPlainly`, that function walks it by key, splits each string at ";" and then at
 * "|", and adds typed spellings, so these two separators are part of the data's structure and not
 * punctuation.
 */
import type { WrittenLanguage } from '../../lexicon.ts';

/**
 * In `families`, names of one thing stand before the ";" and names of several after it:
 * "factură|factura|facturii;facturi|facturile|facturilor". A name moved across it changes from one
 * to several. Shorter phrases recur inside longer ones: "factura" is an invoice and "factura de
 * curent" an electric bill, "poză" is a photo and "poză de pașaport" is in `notKinds`, so check
 * both places when changing either. `within` has a variant with "de" because Romanian puts it
 * after numbers such as 20: "ultimele 5 zile", but "ultimele 20 de zile". `over` takes "cel puțin"
 * beside "mai mult de", so the list doesn't tell "at least" from "more than".
 */
export const ro: WrittenLanguage = {
  id: 'ro',
  boundary: 'word',
  scripts: 'Latin',
  plural: { endings: 'le|lor|ul|ului|uri|urile|i|ii|ele|a|e|ei|ului', not: 'muzică' },
  english: 'video|pdf|excel|word|email|mail|zip|selfie|podcast|powerpoint|film|document',
  marks:
    'și|să|îmi|mi|din|trecut|trecută|trimite|trimiți|arată|caută|găsește|nevoie|unde|care|este|sunt|meu|mea|mele|noastre|nostru|pentru|vă|rog|mulțumesc|ultima|ultimul|ultimele|luna|anul|săptămâna|factura|contractul|poze|pozele|chitanța|cât|când',
  files: 'fișier|fișiere|fișierele',
  stop: 'și|sau|în|la|de|din|cu|pe|pentru|despre|un|o|niște|al|a|ai|ale|cel|cea|cei|cele|care|ce|cine|cum|unde|când|eu|tu|el|ea|noi|voi|îmi|mi|îți|mă|te|se|ne|vă|meu|mea|mei|mele|tău|ta|nostru|noastră|noastre|este|e|sunt|era|am|ai|avem|nu|da|toate|toți|tot|acest|această|acestea',
  filler:
    'te rog|vă rog|te rog frumos|mulțumesc|mersi|mulțumesc mult|bună|salut|bună ziua|când ai timp|dacă poți|e urgent|cred că|poate',
  frame:
    '[îmi poți|mi-ai putea|poți să-mi|poți să îmi|puteți să-mi|ai putea să-mi] [trimite|trimiți|arăta|arăți|găsi|găsești|da|dai|căuta|cauți]|trimite-mi|arată-mi|găsește-mi|caută-mi|dă-mi|trimite|arată|găsește|caută|am nevoie de|caut|vreau|[ai|aveți|avem] [cumva]|[ai|aveți|avem]|unde [e|este|sunt|am]',
  rel: {
    lastYear: 'anul trecut|anului trecut|de anul trecut|anul precedent',
    thisYear: 'anul acesta|anul ăsta|acest an|anul curent',
    lastMonth: 'luna trecută|lunii trecute|de luna trecută|luna precedentă|ultima lună',
    thisMonth: 'luna aceasta|luna asta|această lună|luna curentă',
    lastWeek: 'săptămâna trecută|săptămânii trecute',
    thisWeek: 'săptămâna aceasta|săptămâna asta',
    yesterday: 'ieri|de ieri',
    today: 'azi|astăzi|de azi',
  },
  kinds: {
    photo: 'poză|poze|pozele|fotografie|fotografii|fotografiile|imagine|imagini|imaginile|selfie',
    screenshot: 'captură de ecran|capturi de ecran|capturile de ecran|screenshot',
    video: 'video|videoclip|videoclipuri|film|filmuleț|filmulețe|clip',
    audio: 'fișier audio|melodie|melodii|cântec|muzică|mesaj vocal|mesaje vocale',
    recording: 'înregistrare|înregistrări|înregistrarea|înregistrările',
    pdf: 'pdf|document scanat|scanare',
    doc: 'document|documente|documentele|scrisoare|document word|word',
    sheet: 'foaie de calcul|foi de calcul|excel|tabel|tabele',
    slides: 'prezentare|prezentări|prezentarea|prezentările|powerpoint',
    text: 'fișier text|notiță|notițe',
    code: 'cod sursă|script',
    archive: 'arhivă|arhiva|fișier zip|copie de rezervă',
    email: 'e-mail|email|mail|mesaj electronic',
  },
  notKinds:
    'poză de pașaport|scrisoare de intenție|scrisoare de recomandare|adresă de e-mail|adresa de e-mail|cod poștal|codul poștal',
  latest:
    'cel mai recent|cea mai recentă|cele mai recente|ultimul|ultima|ultimele|ultimii|cel mai nou|cea mai nouă|cele mai noi',
  oldest: 'cel mai vechi|cea mai veche|cele mai vechi',
  value: {
    ask: 'care este|care e|cum se numește',
    askAmount: 'cât|cât costă|cât a costat|cât am plătit|câți bani',
    askDate: 'când|ce dată|în ce dată|până când',
  },
  time: {
    units: { day: 'zi|zile', week: 'săptămână|săptămâni', month: 'lună|luni', year: 'an|ani' },
    within: 'ultimele {N} {U}|ultimii {N} {U}|ultimele {N} de {U}',
    summer: 'vara trecută|astă-vară|din vară',
    winter: 'iarna trecută|astă-iarnă|din iarnă',
  },
  closed: {
    second: 'secundă|secunde',
    minute: 'minut|minute',
    hour: 'oră|ore',
    page: 'pagină|pagini',
    over: 'peste|mai mult de|mai lungi de|mai lung de|mai mari de|mai mare de|cel puțin',
    under: 'sub|mai puțin de|mai scurte de|mai scurt de|mai mici de|mai mic de|cel mult',
    biggest: 'cel mai mare|cea mai mare|cele mai mari|cel mai scump|cea mai scumpă',
    smallest: 'cel mai mic|cea mai mică|cele mai mici|cel mai ieftin',
    longest: 'cel mai lung|cea mai lungă|cele mai lungi',
    shortest: 'cel mai scurt|cea mai scurtă|cele mai scurte',
  },
  except: {
    before: 'fără|în afară de|cu excepția|exceptând|dar nu|nu din|nu cele',
    after: '',
    join: 'și|sau|nici|,',
  },
  families: {
    invoice: 'factură|factura|facturii;facturi|facturile|facturilor',
    receipt: 'chitanță|chitanța|bon fiscal|bonul fiscal;chitanțe|chitanțele|bonuri fiscale',
    'bank-statement': 'extras de cont|extrasul de cont|extras bancar;extrase de cont|extrasele de cont',
    'tax-return':
      'declarație de venit|declarația de venit|declarația unică|declarație fiscală;declarații fiscale',
    passport: 'pașaport|pașaportul|pașaportului;pașapoarte|pașapoartele',
    'id-card': 'buletinul|carte de identitate|cartea de identitate|act de identitate;acte de identitate',
    'driving-licence': 'permis de conducere|permisul de conducere|carnet de conducere',
    'birth-certificate': 'certificat de naștere|certificatul de naștere;certificate de naștere',
    'marriage-certificate': 'certificat de căsătorie|certificatul de căsătorie',
    'medical-record': 'fișă medicală|fișa medicală|dosar medical|dosarul medical|scrisoare medicală',
    'lab-results': 'analize de sânge|analizele de sânge|analizele|rezultatele analizelor|analize medicale',
    prescription: 'rețetă medicală|rețeta medicală|rețeta de la doctor;rețete medicale',
    lease:
      'contract de închiriere|contractul de închiriere|contract de chirie|contractul de chirie;contracte de închiriere',
    'electric-bill':
      'factură de curent|factura de curent|factura la curent|factura de electricitate|factura la lumină;facturi de curent|facturile de curent|facturile la curent',
    'phone-bill':
      'factură de telefon|factura de telefon|factura la telefon;facturi de telefon|facturile de telefon',
    'vehicle-registration': 'talonul mașinii|talon auto|certificat de înmatriculare',
    'car-insurance': 'asigurare auto|asigurarea auto|asigurarea mașinii|polița rca',
    payslip:
      'fluturaș de salariu|fluturașul de salariu|fluturașul|stat de plată;fluturași de salariu|fluturașii de salariu|fluturașii',
    'employment-contract': 'contract de muncă|contractul de muncă',
    resume: 'curriculum vitae|cv-ul meu|cv-ul',
    diploma: 'diplomă|diploma de licență|diplomă de licență;diplome|diplomele',
    contract: 'contract|contractul|contractului;contracte|contractele',
    'insurance-policy': 'poliță de asigurare|polița de asigurare|asigurarea locuinței;polițe de asigurare',
    'flight-ticket': 'bilet de avion|biletul de avion;bilete de avion|biletele de avion',
    visa: 'viză|viza de turist|cerere de viză',
  },
};
