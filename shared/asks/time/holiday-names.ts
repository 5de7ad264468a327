// The holidays that people name when they ask for files, with their names in the app's languages. A name that is only
// one word becomes the holiday's key in an ask, whatever its language.

import { foldText } from '#shared/text/fold.ts';

/**
 * Each key is a holiday and each value its names, parted by '|' without spaces around it. The
 * names may be written with capitals and accents, since wordsOf folds them before they are
 * compared. A one-word name should stand under one key only: HOLIDAY_WORDS is a Map, so the later
 * key would win. The literal keys are kept by `as const`, while `satisfies` checks that the values
 * are strings.
 */
const NAMES = {
  newyear:
    'new year|new years|new years day|new year day|año nuevo|nouvel an|jour de l’an|Neujahr|capodanno|ano novo|nieuwjaar|nowy rok|новый год|новым годом|нового года|yılbaşı|tahun baru|tết dương lịch|tết tây|元旦|お正月|正月|신정|새해|رأس السنة|नया साल',
  newyearseve:
    'new years eve|new year eve|nye|nochevieja|noche vieja|réveillon|Silvester|véspera de ano novo|oudejaarsavond|sylwester|giao thừa|大晦日|跨年',
  valentines:
    'valentine|valentines|valentines day|san valentín|saint valentin|Valentinstag|san valentino|valentijnsdag|walentynki|lễ tình nhân|バレンタイン|情人节|情人節|발렌타인',
  womensday: 'womens day|international womens day|día de la mujer|Frauentag|8 марта|ngày quốc tế phụ nữ|妇女节',
  stpatrick: 'st patricks day|st patricks|saint patricks day|st paddys day',
  aprilfools: 'april fools|april fools day',
  mothersday:
    'mothers day|día de la madre|fête des mères|Muttertag|festa della mamma|dia das mães|moederdag|ngày của mẹ|母の日|母亲节',
  fathersday:
    'fathers day|día del padre|fête des pères|Vatertag|festa del papà|dia dos pais|vaderdag|ngày của cha|父の日|父亲节',
  mlkday: 'mlk day|martin luther king day',
  presidentsday: 'presidents day',
  memorialday: 'memorial day',
  juneteenth: 'juneteenth',
  july4: 'fourth of july|4th of july|july 4th|july fourth|independence day',
  bastilleday: 'bastille day|14 juillet|fête nationale',
  laborday: 'labor day',
  mayday:
    'may day|labour day|Tag der Arbeit|fête du travail|día del trabajo|primo maggio|劳动节|五一|quốc tế lao động',
  columbusday: 'columbus day|indigenous peoples day',
  halloween: 'halloween|ハロウィン|万圣节|할로윈|хэллоуин',
  allsaints: 'all saints day|toussaint|Allerheiligen|ognissanti|día de muertos|day of the dead',
  veteransday: 'veterans day|remembrance day',
  thanksgiving: 'thanksgiving|thanksgiving day|lễ tạ ơn|感恩节',
  blackfriday: 'black friday',
  christmaseve:
    'christmas eve|nochebuena|noche buena|Heiligabend|Heilig Abend|réveillon de noël|véspera de natal|wigilia|wigilii|julafton|сочельник|đêm giáng sinh|クリスマスイブ|平安夜',
  christmas:
    'christmas|christmas day|xmas|navidad|navidades|noël|noel|Weihnachten|natale|natal|kerst|kerstmis|boże narodzenie|bożego narodzenia|julen|рождество|рождества|giáng sinh|lễ giáng sinh|クリスマス|圣诞节|圣诞|聖誕節|聖誕|크리스마스|성탄절|الكريسماس|क्रिसमस',
  boxingday: 'boxing day',
  carnival: 'carnival|mardi gras|carnaval|Karneval|Fasching|carnevale',
  goodfriday: 'good friday|viernes santo|vendredi saint|Karfreitag',
  easter:
    'easter|easter sunday|easter monday|pascua|semana santa|pâques|Ostern|pasqua|páscoa|pasen|wielkanoc|wielkanocy|пасха|пасхи|lễ phục sinh|復活節|复活节',
  pentecost: 'pentecost|pentecôte|Pfingsten|pentecoste|pinksteren',
  cny: 'cny|chinese new year|lunar new year|spring festival|seollal|春节|春節|农历新年|農曆新年|新正|설날|구정',
  tet: 'tết|tết nguyên đán|tết âm lịch|tết ta|âm lịch|vietnamese new year|tet holiday',
  hungkings: 'giỗ tổ|giỗ tổ hùng vương|hung kings',
  reunification: 'ngày thống nhất|giải phóng miền nam|lễ 30/4|lễ 30 tháng 4|reunification day',
  vnnational: 'quốc khánh|lễ 2/9',
  cnnational: '国庆节|国庆|國慶節|國慶|国慶節',
  dragonboat: 'dragon boat festival|tết đoan ngọ|端午节|端午節|端午',
  midautumn:
    'mid autumn festival|mid autumn|moon festival|chuseok|trung thu|tết trung thu|中秋节|中秋節|中秋|추석',
  teachersday: 'ngày nhà giáo|ngày nhà giáo việt nam',
  goldenweek: 'golden week|ゴールデンウィーク',
  obon: 'obon|お盆',
  ramadan: 'ramadan|ramadhan|ramazan|رمضان|रमज़ान',
  eid: 'eid|eid al fitr|eid ul fitr|lebaran|idul fitri|ramazan bayramı|عيد الفطر|ईद',
  eidadha: 'eid al adha|eid ul adha|bakrid|idul adha|kurban bayramı|عيد الأضحى',
  passover: 'passover|pesach',
  hanukkah: 'hanukkah|chanukah',
  diwali: 'diwali|deepavali|दिवाली|दीवाली|दीपावली',
} as const satisfies Record<string, string>;

/**
 * Taken from the keys above, so a holiday added there compiles only once RULES in holidays.ts has
 * an entry for it.
 */
export type HolidayKey = keyof typeof NAMES;

/**
 * Stands for one name, so a holiday has as many of these as it has names, and they can lie under
 * different first words.
 */
interface HolidayName {
  key: HolidayKey;
  /** As canonical tokens have them. */
  words: string[];
}

/** Names that are a person's, too, or a word of another language. */
export const WEAK_HOLIDAYS: ReadonlySet<string> = new Set(['noel', 'natal', 'natale', 'carnival', 'kerst']);

/** A holiday's name that is one word, to its key. */
export const HOLIDAY_WORDS: ReadonlyMap<string, HolidayKey> = new Map(
  Object.entries(NAMES).flatMap(([key, list]) =>
    list
      .split('|')
      .map(wordsOf)
      .filter((words) => words.length === 1 && !WEAK_HOLIDAYS.has(words[0]!))
      .map((words): [string, HolidayKey] => [words[0]!, key as HolidayKey]),
  ),
);

/**
 * One such character is enough for a name to count as unspaced. Hangul is not among the scripts,
 * so '설날' stays out while 'お正月' is in. There is no g flag, so the test carries no position over
 * from one name to the next.
 */
const UNSPACED = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}]/u;

/** The names of languages that are written without spaces. */
export const UNSPACED_HOLIDAYS: readonly string[] = Object.values(NAMES).flatMap((list) =>
  list.split('|').filter((name) => UNSPACED.test(name)),
);

/** The names by their first word, the longest first. */
export const HOLIDAY_NAMES: ReadonlyMap<string, readonly HolidayName[]> = namesByFirstWord();

/**
 * Runs while the module loads and reads HOLIDAY_WORDS, so that constant has to be set before
 * HOLIDAY_NAMES is. Moving it below would throw at import.
 */
function namesByFirstWord(): Map<string, HolidayName[]> {
  const byWord = new Map<string, HolidayName[]>();
  for (const [key, list] of Object.entries(NAMES) as [HolidayKey, string][]) {
    // The key counts as a name too, because canonical.ts puts it in place of a one-word name.
    // "Silvester" arrives here as 'newyearseve', which is in no list of names and would not be
    // found without this.
    for (const name of list.split('|').concat(key)) {
      // Words inside longer names are replaced just as canonical.ts replaces tokens, or the two
      // would not match. "Réveillon de noël" becomes 'newyearseve', 'de', 'noel' and is filed
      // under 'newyearseve'; 'noel' stays as it is because it is a weak name.
      const words = wordsOf(name).map((word) => HOLIDAY_WORDS.get(word) ?? word);
      const names = byWord.get(words[0]!) ?? [];
      names.push({ key, words });
      byWord.set(words[0]!, names);
    }
  }
  // A reader that goes through the list in order meets the more exact name first. Under 'tet',
  // "tết tây" with two words is New Year's Day and has to come before the bare 'tet', which is
  // another holiday.
  for (const names of byWord.values()) names.sort((a, b) => b.words.length - a.words.length);
  return byWord;
}

function wordsOf(name: string): string[] {
  // NFC joins letters and their combining marks first, so both spellings of an accented name fold
  // from the same form. Apostrophes and dots go, as they do from the stems in canonical.ts. The
  // split is at single spaces, so a double space in a name would leave an empty word that matches
  // no token.
  return foldText(name.normalize('NFC')).replace(/['’.]/g, '').split(' ');
}
