/*
 * Supplies the Lithuanian phrases for asking after files as a literal constant, with only a type
 * import and nothing computed at load. Lithuanian changes its nouns by case, and here the cases
 * are typed out instead of being produced by `everyForm` or `inEveryForm`, so a new name needs its
 * own accusative and plural forms beside it. If `typedPlainly` is given the object, it keeps each
 * written phrase and appends the differing ones: for a habit of typing "a" for "ą",
 * "sąskaita|sąskaitą" becomes "sąskaita|sąskaitą|saskaita", the two equal results being merged. It
 * leaves `id`, `boundary` and `scripts` untouched, as they aren't phrases.
 */
import type { WrittenLanguage } from '../../lexicon.ts';

/**
 * Word choice keeps neighbouring entries apart. "Įrašas" alone is a recording, while "vaizdo
 * įrašas" is a video; "pasas" appears under `passport` only together with another word, and
 * "techninis pasas" belongs to `vehicle-registration`. Check such pairs before adding a shorter
 * name. `within` needs several variants because the adjective agrees with the unit: "paskutinius 3
 * mėnesius", "paskutines 2 savaites", "paskutinių 6 mėnesių", so each needs its matching case in
 * `units`. The twelve groups in `months` run from January to December, and a lost ";" would shift
 * all that follow. `biggest` also takes "brangiausias", so size and price share one list.
 */
export const lt: WrittenLanguage = {
  id: 'lt',
  boundary: 'word',
  scripts: 'Latin',
  plural: { endings: 'a|ą|os|ų|as|ai|ui|us|is|io|į|iai|ius|ių|ys|ė|ę|ės|ės|es|ės|oje|ose|uose|omis|ais' },
  english: 'pdf|excel|word|email|zip|selfie|powerpoint',
  marks:
    'ir|man|mums|prašau|atsiųsk|atsiųskite|surask|rask|parodyk|reikia|ieškau|kur|kuris|kuri|yra|mano|mūsų|gali|galite|praėjusių|praėjusio|praeitų|praeito|paskutinė|paskutinis|paskutinę|naujausia|naujausias|mėnesio|metų|savaitės|ačiū|sutartis|sutartį|sąskaita|sąskaitą|nuotraukos|nuotraukas|kiek|kada|turi|su|iš',
  files: 'failas|failai|failą|failus|failų',
  stop: 'ir|ar|arba|į|iš|su|be|už|nuo|iki|apie|po|prie|per|ant|aš|tu|mes|jūs|man|mane|mano|tau|tavo|mums|mūsų|jums|jūsų|savo|yra|buvo|esu|turiu|turi|turime|ne|taip|tai|tas|ta|tą|kas|ką|kur|kada|kaip|kuris|kuri|kurie|visi|visas|visos|kažkoks',
  filler:
    'prašau|prašyčiau|ačiū|labai ačiū|dėkoju|iš anksto ačiū|labas|sveiki|laba diena|atsiprašau|kai turėsi laiko|jei gali|skubu|gal|manau',
  frame:
    '[ar gali|ar galite|gal gali|gali|galėtum|galėtumėte] [man|mums] [atsiųsti|rasti|surasti|parodyti|duoti|persiųsti]|[ar gali|gali|galėtum] [atsiųsti|rasti|surasti|parodyti]|[atsiųsk|atsiųskite|surask|rask|parodyk|duok] [man|mums]|atsiųsk|surask|rask|parodyk|paieškok|man reikia|mums reikia|reikia|ieškau|noriu|norėčiau|[ar turi|ar turite|ar turime]|kur [yra|mano]',
  months: 'sausį;vasarį;kovą;balandį;gegužę;birželį;liepą;rugpjūtį;rugsėjį;spalį;lapkritį;gruodį',
  monthsLowercase: true,
  rel: {
    lastYear: 'praėjusiais metais|praėjusių metų|praeitų metų|praeitais metais|pernai|pernykštis|pernykštė',
    thisYear: 'šiais metais|šių metų|šiemet',
    lastMonth: 'praėjusį mėnesį|praėjusio mėnesio|praeito mėnesio|praeitą mėnesį',
    thisMonth: 'šį mėnesį|šio mėnesio',
    lastWeek: 'praėjusią savaitę|praėjusios savaitės|praeitos savaitės|praeitą savaitę',
    thisWeek: 'šią savaitę|šios savaitės',
    yesterday: 'vakar|vakarykštis|vakarykštė',
    today: 'šiandien|šiandienos',
  },
  kinds: {
    photo: 'nuotrauka|nuotraukos|nuotraukas|nuotraukų|fotografija|paveikslėlis|paveikslėliai|asmenukė',
    screenshot: 'ekrano nuotrauka|ekrano nuotraukos|ekrano nuotraukas|ekrano kopija',
    video: 'vaizdo įrašas|vaizdo įrašai|vaizdo įrašus|vaizdo įrašą|video|filmas|filmukas|filmukai',
    audio: 'garso failas|daina|dainos|muzika|balso žinutė|balso žinutės',
    recording: 'garso įrašas|garso įrašai|pokalbio įrašas|įrašas|įrašai',
    pdf: 'pdf|nuskenuotas dokumentas|skenuotas dokumentas',
    doc: 'word|word dokumentas|dokumentas|dokumentai|dokumentus|dokumentą|laiškas|laiškai',
    sheet: 'skaičiuoklė|skaičiuoklės|lentelė|lentelės|lentelę|excel',
    slides: 'pristatymas|pristatymą|pristatymai|prezentacija|skaidrės|skaidres|powerpoint',
    text: 'tekstinis failas|užrašai|užrašas',
    code: 'programos kodas|išeities kodas',
    archive: 'zip failas|archyvas|atsarginė kopija',
    email: 'el. laiškas|el. laiškai|el. laiškus|el. paštas|elektroninis laiškas',
  },
  notKinds: 'paso nuotrauka|motyvacinis laiškas|rekomendacinis laiškas|el. pašto adresas|pašto kodas',
  latest:
    'paskutinis|paskutinė|paskutinį|paskutinę|paskutiniai|paskutinės|paskutinius|paskutines|naujausias|naujausia|naujausią|naujausi|naujausios',
  oldest: 'seniausias|seniausia|seniausią|seniausi|seniausios|pats pirmas|pati pirma',
  value: {
    ask: 'koks yra|kokia yra|koks|kokia|kaip vadinasi',
    askAmount: 'kiek|kiek kainuoja|kiek kainavo|kiek sumokėjome',
    askDate: 'kada|iki kada|nuo kada|kurią dieną',
  },
  time: {
    units: {
      day: 'diena|dienos|dienas|dienų',
      week: 'savaitė|savaitės|savaites|savaičių',
      month: 'mėnuo|mėnesiai|mėnesius|mėnesių',
      year: 'metai|metus|metų',
    },
    within:
      'paskutinius {N} {U}|paskutines {N} {U}|paskutinių {N} {U}|per pastaruosius {N} {U}|pastarųjų {N} {U}',
    summer: 'vasara|vasaros|praėjusią vasarą',
    winter: 'žiema|žiemos|praėjusią žiemą',
  },
  closed: {
    second: 'sekundė|sekundės|sekundžių|sekundes',
    minute: 'minutė|minutės|minučių|minutes',
    hour: 'valanda|valandos|valandų|valandas',
    page: 'puslapis|puslapiai|puslapių|puslapius',
    over: 'virš|daugiau nei|daugiau kaip|ilgesni nei|ilgesnis nei|didesni nei|didesnis nei|bent',
    under: 'mažiau nei|mažiau kaip|trumpesni nei|trumpesnis nei|mažesni nei|mažesnis nei|daugiausia',
    biggest: 'didžiausias|didžiausia|didžiausią|didžiausi|brangiausias|brangiausia',
    smallest: 'mažiausias|mažiausia|mažiausią|mažiausi|pigiausias',
    longest: 'ilgiausias|ilgiausia|ilgiausią|ilgiausi',
    shortest: 'trumpiausias|trumpiausia|trumpiausią|trumpiausi',
  },
  except: { before: 'be|išskyrus|bet ne|ne iš', after: '', join: 'ir|arba|nei|,' },
  families: {
    invoice:
      'sąskaita faktūra|sąskaitą faktūrą|sąskaita|sąskaitą;sąskaitos faktūros|sąskaitas faktūras|sąskaitos|sąskaitas|sąskaitų',
    receipt: 'čekis|čekį|kvitas|kvitą|pirkimo čekis;čekiai|čekius|kvitai|kvitus',
    'bank-statement':
      'banko išrašas|banko išrašą|sąskaitos išrašas|sąskaitos išrašą;banko išrašai|banko išrašus',
    'tax-return':
      'pajamų deklaracija|pajamų deklaraciją|mokesčių deklaracija|mokesčių deklaraciją;deklaracijos',
    passport: 'mano pasas|mano pasą|užsienio pasas|paso kopija',
    'id-card': 'asmens tapatybės kortelė|asmens tapatybės kortelę|tapatybės kortelė|tapatybės kortelę',
    'driving-licence': 'vairuotojo pažymėjimas|vairuotojo pažymėjimą|vairuotojo teisės|vairuotojo teises',
    'birth-certificate': 'gimimo liudijimas|gimimo liudijimą',
    'marriage-certificate': 'santuokos liudijimas|santuokos liudijimą',
    'medical-record': 'ligos istorija|ligos istoriją|medicininė pažyma|medicininiai dokumentai',
    'lab-results': 'kraujo tyrimas|kraujo tyrimai|kraujo tyrimus|kraujo tyrimų rezultatai|tyrimų rezultatai',
    prescription: 'gydytojo receptas|gydytojo receptą|vaistų receptas|vaistų receptą',
    lease: 'nuomos sutartis|nuomos sutartį;nuomos sutartys|nuomos sutartis',
    'electric-bill':
      'sąskaita už elektrą|sąskaitą už elektrą|elektros sąskaita|elektros sąskaitą;sąskaitos už elektrą|sąskaitas už elektrą|elektros sąskaitos',
    'phone-bill':
      'sąskaita už telefoną|sąskaitą už telefoną|telefono sąskaita;sąskaitos už telefoną|sąskaitas už telefoną',
    'vehicle-registration': 'automobilio registracijos liudijimas|registracijos liudijimas|techninis pasas',
    'car-insurance': 'automobilio draudimas|automobilio draudimą',
    payslip:
      'atlyginimo lapelis|atlyginimo lapelį|algalapis|algalapį;atlyginimo lapeliai|atlyginimo lapelius|algalapiai',
    'employment-contract': 'darbo sutartis|darbo sutartį;darbo sutartys',
    resume: 'gyvenimo aprašymas|gyvenimo aprašymą',
    diploma: 'diplomas|diplomą;diplomai',
    contract: 'sutartis|sutartį|sutarties;sutartys|sutarčių',
    'insurance-policy': 'draudimo polisas|draudimo polisą|draudimo sutartis;draudimo polisai',
    'flight-ticket': 'lėktuvo bilietas|lėktuvo bilietą|skrydžio bilietas;lėktuvo bilietai|lėktuvo bilietus',
    visa: 'vizos prašymas|vizos paraiška',
  },
};
