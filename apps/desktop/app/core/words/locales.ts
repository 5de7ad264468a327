// The languages that the application speaks.

export interface SupportedLanguage {
  code: string;
  /** The language's name in English, and in itself. */
  name: string;
  nativeName: string;
  /** The tag under which the page head announces the language's address. */
  tag: string;
}

const ROWS = `
en English|English|en
es Spanish|Español|es
fr French|Français|fr
de German|Deutsch|de
pt Portuguese|Português|pt
vi Vietnamese|Tiếng Việt|vi
zh Chinese (Simplified)|简体中文|zh-Hans
ja Japanese|日本語|ja
ko Korean|한국어|ko
ar Arabic|العربية|ar
hi Hindi|हिन्दी|hi
ru Russian|Русский|ru
id Indonesian|Bahasa Indonesia|id
tr Turkish|Türkçe|tr
bn Bengali|বাংলা|bn
mr Marathi|मराठी|mr
ta Tamil|தமிழ்|ta
te Telugu|తెలుగు|te
ur Urdu|اردو|ur
sw Swahili|Kiswahili|sw
yue Cantonese|粵語|zh-HK
it Italian|Italiano|it
nl Dutch|Nederlands|nl
pl Polish|Polski|pl
ro Romanian|Română|ro
cs Czech|Čeština|cs
el Greek|Ελληνικά|el
hu Hungarian|Magyar|hu
sv Swedish|Svenska|sv
da Danish|Dansk|da
fi Finnish|Suomi|fi
sk Slovak|Slovenčina|sk
bg Bulgarian|Български|bg
hr Croatian|Hrvatski|hr
lt Lithuanian|Lietuvių|lt
sl Slovenian|Slovenščina|sl
lv Latvian|Latviešu|lv
et Estonian|Eesti|et
nb Norwegian|Norsk bokmål|nb
he Hebrew|עברית|he
is Icelandic|Íslenska|is
ca Catalan|Català|ca
ms Malay|Bahasa Melayu|ms
zh-tw Chinese (Traditional)|繁體中文|zh-TW`;

export const SUPPORTED_LANGUAGES: readonly SupportedLanguage[] = ROWS.trim()
  .split('\n')
  .map((row) => {
    const code = row.slice(0, row.indexOf(' '));
    const [name = '', nativeName = '', tag = ''] = row.slice(code.length + 1).split('|');
    return { code, name, nativeName, tag };
  });

const CODES = new Set(SUPPORTED_LANGUAGES.map((language) => language.code));
const RIGHT_TO_LEFT = new Set(['ar', 'he', 'ur']);

export function isSupportedLocale(code: string | null | undefined): code is string {
  return typeof code === 'string' && CODES.has(code);
}

export function isRtlLocale(code: string): boolean {
  return RIGHT_TO_LEFT.has(code);
}

/** The tag that the platform's own formatters take for a locale code, or for what `englishIn` answers. */
export function toBcp47(code: string): string {
  if (code.startsWith(ENGLISH_IN)) return code;
  return SUPPORTED_LANGUAGES.find((language) => language.code === code)?.tag ?? 'en';
}

/**
 * For dates and ages within English sentences, which many a screen has in every language: English words, in the order and by the
 * clock of the country in which the language is spoken. "28 Dec 2026, 14:05" in German, "Dec 28, 2026, 2:05 PM" in Korean.
 */
export function englishIn(code: string): string {
  if (code === 'en' || code.startsWith(ENGLISH_IN)) return code;
  let english = known.get(code);
  if (!english) {
    english = ENGLISH_IN + (new Intl.Locale(toBcp47(code)).maximize().region ?? 'US');
    known.set(code, english);
  }
  return english;
}

/** A list asks for each of its rows. */
const known = new Map<string, string>();

/** For dates and ages that stand alone: most screens have their texts in English only, whatever the person's language is. */
export const screenLocale = (code: string): string => englishIn(code);

const ENGLISH_IN = 'en-';
