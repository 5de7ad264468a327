// Which language a text is written in, told by its letters and its smallest words.
import { appLocaleFromTag } from './app-locale.ts';

/**
 * In the order in which they are tried: Japanese has Chinese letters, too. Where several languages share a script, the ones before the
 * last are known by letters that the others don't have.
 */
const SCRIPTS: readonly [code: string, letters: RegExp, own?: RegExp][] = [
  ['ja', /[\p{Script=Hiragana}\p{Script=Katakana}]/gu],
  ['ko', /\p{Script=Hangul}/gu],
  ['yue', /\p{Script=Han}/gu, /[嘅唔咗喺佢哋嗰啲冇]/g],
  [
    'zh-tw',
    /\p{Script=Han}/gu,
    /[們個來時說國會為對學過開關點嗎麼這還沒讓請長見門問間東電話語書買數據應該實發經機場動務員進選遠連號邊處體檔無與從設]/g,
  ],
  ['zh', /\p{Script=Han}/gu],
  ['th', /\p{Script=Thai}/gu],
  ['ur', /\p{Script=Arabic}/gu, /[ٹڈڑےںہ]/g],
  ['fa', /\p{Script=Arabic}/gu, /[پچژگیک]/g],
  ['ar', /\p{Script=Arabic}/gu],
  ['he', /\p{Script=Hebrew}/gu],
  ['mr', /\p{Script=Devanagari}/gu, /ळ|आहे|आणि/g],
  ['hi', /\p{Script=Devanagari}/gu],
  ['bn', /\p{Script=Bengali}/gu],
  ['ta', /\p{Script=Tamil}/gu],
  ['te', /\p{Script=Telugu}/gu],
  ['el', /\p{Script=Greek}/gu],
  ['be', /\p{Script=Cyrillic}/gu, /ў/giu],
  ['uk', /\p{Script=Cyrillic}/gu, /[іїєґ]/giu],
  ['sr', /\p{Script=Cyrillic}/gu, /[ђћџљњј]/giu],
  ['ru', /\p{Script=Cyrillic}/gu, /[ыэё]/giu],
  ['bg', /\p{Script=Cyrillic}/gu, /ъ/giu],
  ['ru', /\p{Script=Cyrillic}/gu],
  ['ka', /\p{Script=Georgian}/gu],
];

const LETTERS = /\p{L}/gu;
/** Letters of Vietnamese, and those that no other language has. */
const VI_CHARS = /[ăâđêôơưàảãáạằẳẵắặầẩẫấậèẻẽéẹềểễếệìỉĩíịòỏõóọồổỗốộờởỡớợùủũúụừửữứựỳỷỹýỵ]/giu;
/**
 * Only ơ, ư and letters with Vietnamese tone marks. Plain ă, â, đ, ê and ô, or à and é, are left
 * out, since Romanian, Croatian or French have them, too.
 */
const VI_UNIQUE_CHARS = /[ảạằẳẵắặầẩẫấậẻẽẹềểễếệỉịỏọồổỗốộờởỡớợủụừửữứựỷỹỵơư]/giu;

/**
 * The words must be in small letters, without apostrophes or hyphens, and one blank apart: they
 * are looked up among runs of letters from a lowercased text. Near relatives such as `da` and `nb`
 * share most of their list, so the few words at its end decide between them.
 */
const STOPWORDS: readonly [code: string, words: ReadonlySet<string>][] = Object.entries({
  en: 'the and of to in is that it for was with as on are this be at by have from not but they you which we',
  de: 'der die das und ist nicht ein eine zu den mit von dem für auf sich auch es im wird wir sie werden aus',
  fr: 'le la les et est des une un du que dans pour qui sur pas au plus avec ce il elle nous sont ne se',
  es: 'el la los las y es de que en un una por con para del se no su al lo como más pero sus este si sin está sobre ser puede',
  it: 'il la di che e è un una per non sono del della con si le i gli nel alla più come anche dei da',
  pt: 'o a os as de que e do da em um uma para com não por dos se na no mais como ao são seu',
  nl: 'de het een en van is dat niet op te in voor met zijn er aan ook als maar om door bij wordt naar',
  sv: 'och att det som en på är av för med den till inte om ett har de var från vi kan ska eller inte när också',
  da: 'og at det som en på er af for med den til ikke om et har de var fra vi kan skal eller blev efter hvad noget nogle meget bliver op ud ind mig dig',
  nb: 'og å det som en på er av for med den til ikke om et har de var fra vi kan skal eller ble etter hva noe noen mye blir opp ut inn meg deg',
  fi: 'ja on ei että se oli ovat mutta kun hän joka myös tai niin kuin olla sen mukaan nyt jos vain ole voi tämä jotka sekä',
  pl: 'i w na z do nie to jest o jak po co ale za od przez dla oraz tak czy tym ich są był się że lub',
  tr: 've bir bu da de ile olarak daha en olan gibi kadar sonra ama ne var o her ise ya için çok',
  id: 'yang dan di dengan untuk dari ini itu pada tidak dalam adalah akan ke oleh juga atau karena ada kami',
  sw: 'na ya wa kwa ni katika za la au kama hii hiyo cha vya si ili yako hizo huu lakini kuwa kila tu yake',
  ro: 'de la cu pe din nu este un o care mai pentru sunt au ca se prin sau fost lui și în să că fi',
  cs: 'a se v na je že s z do o k ale jako za by pro tak ve jsou byl nebo které který při podle není bude si aby',
  sk: 'a sa v na je že s z do o k ale ako za by pre tak vo sú bol alebo ktoré ktorý pri podľa nie bude si aby',
  sl: 'in je se v na da so za z s ki bi pa ne po ni to kot ali ter lahko pri bil tudi če iz ob',
  hr: 'i je u se na da za su od s koji ne bi kao ili iz to što ako nije biti može sa koja samo',
  lt: 'ir yra iš į kad su bei tai už ar bet nuo iki kaip buvo jis ne po dėl apie taip pat jei arba šis',
  lv: 'un ir ar uz no ka kas par lai to tas ja vai bet pēc pie līdz nav tika tiek arī šis šo kā',
  et: 'ja on ei et see ka kui ning oli või mis ta oma selle kes aga siis pole saab seda kas',
  hu: 'a az és hogy nem is egy van ez meg de volt csak már ha vagy el mint azt sem lehet',
  ca: 'de la i el que les els a en un una per amb del és no es al com més però són aquest si',
  eu: 'eta da ez bat ere du dira edo dago baina hau izan den dute',
  af: 'die en nie van is in wat het vir dit met op te sy aan om hy word ek',
  sq: 'e të në dhe i për një me nga që është u si më nuk',
  is: 'og að í á er sem ekki um það við til með af en var eru',
}).map(([code, words]) => [code, new Set(words.split(' '))]);

/** A word that several languages have says the less for each of them. */
const WEIGHTS = new Map<string, number>();
for (const word of STOPWORDS.flatMap(([, words]) => [...words])) {
  // The n-th language that has a word brings its weight to 1/n. The first finds none, and 1 / (1 +
  // 1/∞) is 1; the second makes it 1 / (1 + 1) = 1/2, the third 1 / (1 + 2) = 1/3. "the" stays at
  // 1, and "die", which is German and Afrikaans, counts half. As the lists are sets, a word
  // repeated within one counts once.
  WEIGHTS.set(word, 1 / (1 + 1 / (WEIGHTS.get(word) ?? Number.POSITIVE_INFINITY)));
}

/** Nothing when the text is too short or too mixed to tell. */
export function detectTextLanguage(text: string, minLength = 24): string | undefined {
  const trimmed = text.trim();
  // With the `g` flag, `match` gives all the matches and starts at the beginning each time, so the
  // shared patterns carry nothing from one call to the next.
  const count = (letters: RegExp) => trimmed.match(letters)?.length ?? 0;
  // The first row that fits wins, so the order of the rows decides. Belarusian has і as well, and
  // is asked for ў before Ukrainian; Russian has ъ, and is asked for ы, э and ё before Bulgarian.
  for (const [code, letters, own] of SCRIPTS) {
    const found = count(letters);
    // Eight letters are enough at any length. Fewer count only from 12 characters on, when they
    // are more than 8% of the text: 1 of 12 is enough, and of 50 it takes 5.
    const isWritten = found >= 8 || (trimmed.length >= 12 && found > 0.08 * trimmed.length);
    // Below 200 letters of the script, a single one of the language's own is enough; at 200 it
    // takes two. Without them the search goes on to the next row, and the last one of a shared
    // script asks for none.
    if (isWritten && (!own || count(own) > 0.005 * found)) return code;
  }
  const onlyVietnamese = count(VI_UNIQUE_CHARS);
  // Stands before the check of the length, so that a greeting of two or three words is told, too.
  if (onlyVietnamese >= 2) return 'vi';
  if (trimmed.length < minLength) return undefined;
  const all = count(LETTERS);
  // Exactly one such letter is left here, and it might come from a name. So the wider set must
  // also be more than 2% of the letters: 3 of 100, not 2.
  if (all >= 20 && onlyVietnamese >= 1 && count(VI_CHARS) > 0.02 * all) return 'vi';

  const words = trimmed.toLowerCase().match(/\p{L}+/gu) ?? [];
  // Among so few words, a single one would decide: 1 of 11 is already a rate of 0.09.
  if (words.length < 12) return undefined;
  // The rate is the summed weight of the small words for each word of the text, so that long and
  // short texts are held to the same limits.
  const [best, next] = STOPWORDS.map(([code, small]) => ({
    code,
    rate: words.reduce((sum, word) => sum + (small.has(word) ? WEIGHTS.get(word)! : 0), 0) / words.length,
  })).sort((a, b) => b.rate - a.rate);
  // The best must reach 0.04, which is one unshared word in 25, and lead the next by 35%: 0.15
  // wins over 0.11, but not over 0.12. Where no word is known, all rates are 0 and the first
  // condition fails.
  return best!.rate >= 0.04 && best!.rate >= 1.35 * next!.rate ? best!.code : undefined;
}

/** A tag as a code that prompts know; empty for what is none. */
export function normalizeLocale(tag: unknown): string {
  if (typeof tag !== 'string') return '';
  const code = tag.trim().toLowerCase();
  // Must come before the rest, which would make "zh" of "zh-yue".
  if (code.startsWith('yue') || code.includes('-yue')) return 'yue';
  const known = appLocaleFromTag(code);
  // Only these two answers of the app's own locales are taken. Any other tag keeps its leading
  // letters, also for languages that the app itself isn't shown in: "pt-br" gives "pt".
  return known === 'zh-tw' || known === 'nb' ? known : (/^[a-z]+/.exec(code)?.[0] ?? '');
}

/** In English, as prompts name it. */
export function languageName(code: string): string {
  // `Intl` calls "zh" just "Chinese", which leaves open which characters are meant.
  const named: Record<string, string> = {
    'zh-tw': 'Traditional Chinese',
    zh: 'Simplified Chinese',
    yue: 'Cantonese',
  };
  if (named[code]) return named[code];
  try {
    return new Intl.DisplayNames(['en'], { type: 'language' }).of(code) ?? code;
  } catch {
    // `of` throws a RangeError for what isn't built like a tag. A caller gets the code back and
    // needn't catch anything.
    return code;
  }
}
