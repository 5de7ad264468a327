// The singular of a typed word, for looking it up where only singulars stand. A word that can't be told from a singular,
// or that is a name, stays as it is.

const set = (words: string): ReadonlySet<string> => new Set(words.split(' '));

/** Words that end in "s" and mean one thing, or no thing at all. */
export const NOT_PLURAL = set(
  'news series species always perhaps this does goes lens gas canvas atlas alias bias plus minus yes sometimes downstairs upstairs overseas besides towards afterwards whereas pants jeans trousers shorts glasses sunglasses scissors maths physics politics economics mathematics gymnastics aerobics electronics logistics analytics athletics headquarters christmas xmas chess less unless across cosmos chaos ethos asbestos rhinoceros pancreas texas kansas arkansas dallas vegas wales athens brussels philippines honduras maldives bahamas netherlands',
);

/** First names and surnames, which people type in small letters, too. */
export const S_NAMES = set(
  'james thomas lucas chris jones williams davis nicholas nicolas carlos andres mateus matias charles douglas silas jonas elias tobias lars hans frances agnes hughes adams evans edwards roberts richards phillips stevens collins jenkins perkins simmons hawkins parsons watkins harris hayes hodges myers rogers sanders summers waters wells woods brooks banks gates jobs moses hermes socrates',
);

/** Plurals of words that end in "u" or "i". */
export const U_PLURALS = set(
  'menus gurus emus gnus tutus thesauri haikus taxis skis bikinis alibis safaris kiwis',
);

export const SIS_PLURALS: ReadonlyMap<string, string> = new Map(
  'analyses diagnoses prognoses theses hypotheses syntheses crises parentheses oases emphases'
    .split(' ')
    .map((plural) => [plural, `${plural.slice(0, -2)}is`]),
);

/** Singulars in "s" that take "es". */
export const S_NOUNS = set(
  'bus gas lens canvas atlas alias bias bonus campus census virus status apparatus circus focus chorus octopus cactus walrus iris plus surplus pus sinus fetus genius',
);

export const CHE_NOUNS = set('caches niches quiches creches brioches avalanches psyches');

/** Plurals that change their last consonant: no rule finds their singular. */
export const F_PLURALS = set(
  'knives wives lives shelves leaves halves wolves calves loaves thieves scarves selves elves hooves housewives bookshelves midwives',
);

export const OE_NOUNS = set('canoes oboes horseshoes snowshoes tiptoes');

export const IE_NOUNS = set(
  'ties pies lies dies movies cookies selfies zombies brownies calories hoodies smoothies newbies rookies genies pixies prairies budgies veggies hippies cuties besties birdies foodies indies junkies goalies aunties cowries bookies neckties magpies potpies collies townies groupies freebies hankies',
);

export const VOWEL = /[aeiouy]/u;

const PLAIN_WORD = /^[\p{Ll}\p{M}'’-]+$/u;
const SHORTEST = 4;

/** The singular of a word, or the word itself. Languages other than English and Spanish go by the English rules. */
export function cutPlural(word: string, language?: string): string {
  const drop = (count: number): string => word.slice(0, -count);
  if (word.length < SHORTEST || !PLAIN_WORD.test(word)) return word;
  const low = word.toLowerCase();
  if (NOT_PLURAL.has(low) || S_NAMES.has(low) || !low.endsWith('s')) return word;
  if (U_PLURALS.has(low)) return drop(1);
  if (/(?:ss|us|is|['’]s)$/.test(low)) return word;
  const isEnglish = !language || language === 'en' || language === 'und';
  if (isEnglish && SIS_PLURALS.has(low)) return SIS_PLURALS.get(low)!;
  if (low.endsWith('es') && S_NOUNS.has(low.slice(0, -2))) return drop(2);
  if (language === 'es' && /[lrndjs]es$/.test(low)) return drop(2);
  if (low.endsWith('izzes') && low.length === 7) return drop(3);
  if (/[zt]zes$/.test(low)) return drop(2);
  if (low.endsWith('zes')) return drop(1);
  if (CHE_NOUNS.has(low) || /[^eo]aches$/.test(low) || /[^aeiou]oches$/.test(low)) return drop(1);
  if (/(?:ss|x|ch|sh)es$/.test(low)) return drop(2);
  if (F_PLURALS.has(low)) return word;
  if (low.endsWith('oes') && low.length >= 6 && !OE_NOUNS.has(low)) return drop(2);
  if (low.endsWith('ies')) {
    if (IE_NOUNS.has(low)) return drop(1);
    return low.length >= 5 && !VOWEL.test(low.at(-4)!) ? `${drop(3)}y` : drop(1);
  }
  return VOWEL.test(low.slice(0, -1)) ? drop(1) : word;
}
