// The family of whoever asks: "mom", "my kids", "bà nội".

import { foldText } from '#shared/text/fold.ts';
import { wordSet } from '../ask-words.ts';

/**
 * Offsets count in the very string given to readKin, with `end` just past the last character, so
 * that peopleOnly can blank a hit out and kinFrame can look to either side of it. `text` keeps the
 * case of the ask; `role` is a key of KIN.
 */
export interface KinHit {
  text: string;
  role: string;
  start: number;
  end: number;
}

/**
 * Entries are split at "|" and go into a regular expression unescaped, so none may hold a
 * character with a special meaning there. They must be composed and in lower case, or readKin
 * won't find them. A word put under two roles gets the later one.
 */
const KIN: Readonly<Record<string, string>> = {
  mother:
    'mom|moms|mommy|mum|mums|mummy|mother|mama|ma|mẹ|má|mẹ tôi|mamá|madre|maman|mère|mutter|mutti|mãe|mamma|moeder|matka|matki|mamy|mamą|мама|мамы|мамой|anne|annem|annemin|annemle|ibu|أمي|माँ|妈妈|媽媽|阿媽|お母さん|母の|엄마',
  father:
    'dad|dads|daddy|father|papa|pa|bố|bố tôi|ba tôi|ba mình|papá|padre|père|vater|vati|pai|papai|papà|vader|ojciec|ojca|tata|taty|tatą|папа|папы|папой|baba|babam|babamın|babamla|ayah|أبي|पापा|爸爸|阿爸|お父さん|父の|아빠',
  parents:
    'parents|ba mẹ|bố mẹ|ba má|cha mẹ|padres|mis padres|eltern|genitori|ouders|rodzice|родители|父母|両親|부모님',
  son: 'son|sons|boy|boys|con trai|hijo|fils|sohn|filho|figlio|zoon|syn|сын|сына|oğlum|儿子|息子|아들',
  daughter:
    'daughter|daughters|girl|girls|con gái|hija|fille|tochter|filha|figlia|dochter|córka|дочь|дочки|kızım|女儿|女兒|娘|딸',
  child:
    'kid|kids|child|children|baby|babies|toddler|bé|con tôi|con mình|mấy đứa nhỏ|niños|hijos|enfants|kinder|kind|baby|crianças|filhos|bambini|figli|kinderen|dzieci|дети|детей|çocuklar|anak|孩子|小朋友|子供|아이들|아기',
  wife: 'wife|vợ|vợ tôi|esposa|mujer|femme|ehefrau|frau|moglie|vrouw|żona|żony|żoną|жена|жены|eşim|eşimin|eşimle|istri|老婆|妻子|妻|아내',
  husband:
    'husband|hubby|chồng|chồng tôi|esposo|marido|mari|ehemann|marito|man|mąż|męża|mężem|муж|мужа|suami|老公|丈夫|夫|남편',
  partner: 'girlfriend|boyfriend|fiance|fiancee|bạn gái|bạn trai|novia|novio|freundin|freund',
  brother:
    'brother|brothers|bro|anh trai|em trai|hermano|frère|bruder|irmão|fratello|broer|brat|brata|bratem|брат|брата|kardeşim|kardeşimin|ağabeyim|ağabeyimin|哥哥|弟弟|兄の|弟の|兄|오빠|형',
  sister:
    'sister|sisters|sis|chị gái|em gái|hermana|soeur|sœur|schwester|irmã|sorella|zus|siostra|siostry|siostrą|сестра|сестры|сестрой|ablam|ablamın|ablamla|姐姐|妹妹|姉の|妹の|姉|언니|누나',
  grandmother:
    'grandma|grandmas|grandmother|granny|nana|nan|gran|bà nội|bà ngoại|abuela|grand-mère|mamie|oma|avó|vovó|nonna|babcia|babci|babcią|бабушка|бабушки|бабушкой|babaannem|babaannemin|anneannem|anneannemin|nenek|奶奶|外婆|婆婆|おばあちゃん|祖母|할머니',
  grandfather:
    'grandpa|grandpas|grandfather|granddad|grandad|ông nội|ông ngoại|abuelo|grand-père|papi|opa|avô|vovô|nonno|dziadek|dziadka|dziadkiem|дедушка|дедушки|dedem|dedemin|kakek|爷爷|外公|公公|おじいちゃん|祖父|할아버지',
  grandparents: 'grandparents|ông bà|abuelos|grands-parents|großeltern|avós|nonni|grootouders|dziadkowie',
  aunt: 'aunt|auntie|aunty|dì|mợ|thím|tía|tante|tia|zia|ciocia|тётя|тетя|teyzem|halam|阿姨|叔母|伯母|姑姑|이모|고모',
  uncle: 'uncle|cậu|dượng|tío|oncle|onkel|tio|zio|oom|wujek|дядя|amcam|dayım|paman|叔叔|叔父|伯父|舅舅|삼촌',
  cousin: 'cousin|cousins|anh họ|chị họ|em họ|primo|prima|cousine|cugino|cugina|kuzen|sepupu|表哥|表妹|사촌',
  grandchild:
    'grandson|granddaughter|grandkids|grandchildren|cháu nội|cháu ngoại|nieto|nieta|nietos|enkel|nipoti',
  nephew: 'nephew|nephews|niece|nieces|sobrino|sobrina|neveu|nièce|neffe|nichte',
  family:
    'family|gia đình|cả nhà|familia|famille|familie|familia|famiglia|família|rodzina|семья|семьи|ailem|keluarga|家人|家族|가족',
};

/** The folded words for kin that are one word. */
export const KIN_WORDS: ReadonlySet<string> = new Set(
  Object.values(KIN)
    .flatMap((list) => list.split('|'))
    .filter((word) => !/\s/.test(word))
    .map(foldText),
);

/** Around kin in any ask. */
export const KIN_FRAME = wordSet(
  'of with and my our for from the a photos pictures photo picture videos video selfie selfies pics cua voi va anh hinh toi minh chup cung de con mi mis y mon ma mes et mein meine meinen und von mit',
);
/** The same, where a text without any accents can't be another language's. */
export const KIN_FRAME_PLAIN = wordSet('me us i we him her at in on both all her his their together alone');

// Short words are another language's everyday ones: "ma", "man", "pa", "fille". They count with a word before them.
const NEEDS_OWNER = wordSet(
  'son ma pa man frau mari kind femme mujer prima primo gran nan sis bro tia boy boys girl girls freund freundin anne tata papi',
);
/**
 * Tested on the text cut off where the kin begins, so the owner has to stand right before it. The
 * lookbehind keeps the end of "tommy" from passing for "my".
 */
const OWNER_BEFORE =
  /(?<![\p{L}\p{M}])(?:my|our|his|her|their|your|mi|mis|tu|su|mon|ma|mes|sa|son|mein|meine|meinem|meiner|meinen|minha|meu|mio|mia|mijn)\s+$/iu;

/**
 * Keys keep their accents, unlike KIN_WORDS, so a lookup needs the word as typed, only in lower
 * case.
 */
const ROLES: ReadonlyMap<string, string> = new Map(
  Object.entries(KIN).flatMap(([role, list]) => list.split('|').map((word): [string, string] => [word, role])),
);
const UNSPACED = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}]/u;

/**
 * Built at the first call and then shared. matchAll works on a copy, so no position is carried
 * over from one text to the next.
 */
let pattern: RegExp | undefined;

/** The kin that a composed text names, from left to right. */
export function readKin(text: string): KinHit[] {
  pattern ??= kinPattern();
  return [...text.matchAll(pattern)].flatMap((match): KinHit[] => {
    const [word] = match;
    const role = ROLES.get(word.toLowerCase());
    // In "the man in the photo" nothing owns "man", so the match is dropped; in "my man" it is a
    // husband. Twenty characters hold the longest owner and its spaces. Without Math.max, a
    // negative start would count from the end of the text.
    const isOwned =
      !NEEDS_OWNER.has(foldText(word)) ||
      OWNER_BEFORE.test(text.slice(Math.max(0, match.index - 20), match.index));
    return role && isOwned ? [{ text: word, role, start: match.index, end: match.index + word.length }] : [];
  });
}

/** The folded words that frame kin in a text: up to two before each, the nearest first, and up to two after it. */
export function kinFrame(typed: string, kin: readonly KinHit[]): string[] {
  // The offsets in `kin` are compared with places in the composed text, so they must come from
  // readKin on that same composed form.
  const text = typed.normalize('NFC');
  const isPlain = /^[\0-\x7f]*$/.test(text);
  const isFrame = (word: string): boolean => KIN_FRAME.has(word) || (isPlain && KIN_FRAME_PLAIN.has(word));
  const runs = [...text.matchAll(/[\p{L}\p{M}]+/gu)].map(({ 0: run, index }) => ({
    word: foldText(run.toLowerCase()),
    start: index,
    end: index + run.length,
  }));
  const framing = (near: typeof runs): string[] => {
    const words = near.slice(0, 2).map(({ word }) => word);
    // The first word that is no frame ends the side, even if a frame word follows it. In "mom's"
    // the "s" is a run of its own and no frame word, so nothing counts after it.
    const stop = words.findIndex((word) => !isFrame(word));
    return stop < 0 ? words : words.slice(0, stop);
  };
  // A run that overlaps the kin belongs to neither side. A word between two kin is returned for
  // both: "mom and dad" gives "and" twice.
  return kin.flatMap(({ start, end }) => [
    ...framing(runs.filter((run) => run.end <= start).toReversed()),
    ...framing(runs.filter((run) => run.start >= end)),
  ]);
}

function kinPattern(): RegExp {
  // An alternation takes the first alternative that fits, so longer words must come first.
  // Otherwise "mẹ" would win over "mẹ tôi" and leave "tôi" behind as a word that is not kin.
  const words = [...ROLES.keys()].toSorted((a, b) => b.length - a.length);
  const source = (list: string[]): string => list.map((word) => word.replaceAll(' ', '\\s+')).join('|');
  const spaced = source(words.filter((word) => !UNSPACED.test(word)));
  // One character may be a part of any other word.
  const unspaced = source(words.filter((word) => UNSPACED.test(word) && word.length > 1));
  // Spaced words may not touch a letter, mark or digit, which keeps "son" out of "person". The
  // others need no such edge, so 妈妈 is found inside 我妈妈的照片.
  return new RegExp(`(?<![\\p{L}\\p{M}\\p{N}])(?:${spaced})(?![\\p{L}\\p{M}\\p{N}])|(?:${unspaced})`, 'giu');
}
