// Which language a text is written in, told by its letters and its smallest words.
import { appLocaleFromTag } from './app-locale.ts';

/** In the order in which they are tried: Japanese has Chinese letters, too. */
const SCRIPTS: readonly [code: string, letters: RegExp][] = [
  ['ja', /[\p{Script=Hiragana}\p{Script=Katakana}]/gu],
  ['ko', /\p{Script=Hangul}/gu],
  ['zh', /\p{Script=Han}/gu],
  ['th', /\p{Script=Thai}/gu],
  ['ar', /\p{Script=Arabic}/gu],
  ['he', /\p{Script=Hebrew}/gu],
  ['hi', /\p{Script=Devanagari}/gu],
  ['bn', /\p{Script=Bengali}/gu],
  ['ta', /\p{Script=Tamil}/gu],
  ['el', /\p{Script=Greek}/gu],
  ['ru', /\p{Script=Cyrillic}/gu],
  ['ka', /\p{Script=Georgian}/gu],
];

const LETTERS = /\p{L}/gu;
/** Letters of Vietnamese, and those that no other language has. */
const VI_CHARS = /[ăâđêôơưàảãáạằẳẵắặầẩẫấậèẻẽéẹềểễếệìỉĩíịòỏõóọồổỗốộờởỡớợùủũúụừửữứựỳỷỹýỵ]/giu;
const VI_UNIQUE_CHARS = /[ảạằẳẵắặầẩẫấậẻẽẹềểễếệỉịỏọồổỗốộờởỡớợủụừửữứựỷỹỵơư]/giu;

const STOPWORDS: readonly [code: string, words: ReadonlySet<string>][] = Object.entries({
  en: 'the and of to in is that it for was with as on are this be at by have from not but they you which we',
  de: 'der die das und ist nicht ein eine zu den mit von dem für auf sich auch es im wird wir sie werden aus',
  fr: 'le la les et est des une un du que dans pour qui sur pas au plus avec ce il elle nous sont ne se',
  es: 'el la los las y es de que en un una por con para del se no su al lo como más pero sus este',
  it: 'il la di che e è un una per non sono del della con si le i gli nel alla più come anche dei da',
  pt: 'o a os as de que e do da em um uma para com não por dos se na no mais como ao são seu',
  nl: 'de het een en van is dat niet op te in voor met zijn er aan ook als maar om door bij wordt naar',
  sv: 'och att det som en på är av för med den till inte om ett har de var från vi kan ska eller',
  da: 'og at det som en på er af for med den til ikke om et har de var fra vi kan skal eller blev',
  nb: 'og å det som en på er av for med den til ikke om et har de var fra vi kan skal eller ble',
  fi: 'ja on ei että se oli ovat mutta kun hän joka myös tai niin kuin olla sen mukaan nyt jos vain',
  pl: 'i w na z do nie to jest o jak po co ale za od przez dla oraz tak czy tym ich sa byl',
  tr: 've bir bu da de ile olarak daha en olan gibi kadar sonra ama ne var o her ise ya',
  id: 'yang dan di dengan untuk dari ini itu pada tidak dalam adalah akan ke oleh juga atau karena ada kami',
  ro: 'de la cu pe din nu este un o care mai pentru sunt au ca se prin sau fost lui',
}).map(([code, words]) => [code, new Set(words.split(' '))]);

/** Nothing when the text is too short or too mixed to tell. */
export function detectTextLanguage(text: string, minLength = 24): string | undefined {
  const trimmed = text.trim();
  const count = (letters: RegExp) => trimmed.match(letters)?.length ?? 0;
  for (const [code, letters] of SCRIPTS) {
    const found = count(letters);
    if (found >= 8 || (trimmed.length >= 12 && found > 0.08 * trimmed.length)) return code;
  }
  const onlyVietnamese = count(VI_UNIQUE_CHARS);
  if (onlyVietnamese >= 2) return 'vi';
  if (trimmed.length < minLength) return undefined;
  const all = count(LETTERS);
  if (all >= 20 && onlyVietnamese >= 1 && count(VI_CHARS) > 0.02 * all) return 'vi';

  const words = trimmed.toLowerCase().match(/[a-zà-ÿ]+/g) ?? [];
  if (words.length < 12) return undefined;
  const [best, next] = STOPWORDS.map(([code, small]) => ({
    code,
    rate: words.filter((word) => small.has(word)).length / words.length,
  })).sort((a, b) => b.rate - a.rate);
  return best!.rate >= 0.04 && best!.rate >= 1.35 * next!.rate ? best!.code : undefined;
}

/** A tag as a code that prompts know; empty for what is none. */
export function normalizeLocale(tag: unknown): string {
  if (typeof tag !== 'string') return '';
  const code = tag.trim().toLowerCase();
  if (code.startsWith('yue') || code.includes('-yue')) return 'yue';
  const known = appLocaleFromTag(code);
  return known === 'zh-tw' || known === 'nb' ? known : (/^[a-z]+/.exec(code)?.[0] ?? '');
}

/** In English, as prompts name it. */
export function languageName(code: string): string {
  const named: Record<string, string> = {
    'zh-tw': 'Traditional Chinese',
    zh: 'Simplified Chinese',
    yue: 'Cantonese',
  };
  if (named[code]) return named[code];
  try {
    return new Intl.DisplayNames(['en'], { type: 'language' }).of(code) ?? code;
  } catch {
    return code;
  }
}
