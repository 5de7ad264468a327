// What the languages are called that the application speaks, for whoever chooses one.

export interface SupportedLanguage {
  code: string;
  /** The language's name in English, and in itself. */
  name: string;
  nativeName: string;
}

const ROWS = `
en English|English
es Spanish|Español
fr French|Français
de German|Deutsch
pt Portuguese|Português
vi Vietnamese|Tiếng Việt
zh Chinese (Simplified)|简体中文
ja Japanese|日本語
ko Korean|한국어
ar Arabic|العربية
hi Hindi|हिन्दी
ru Russian|Русский
id Indonesian|Bahasa Indonesia
tr Turkish|Türkçe
bn Bengali|বাংলা
mr Marathi|मराठी
ta Tamil|தமிழ்
te Telugu|తెలుగు
ur Urdu|اردو
sw Swahili|Kiswahili
yue Cantonese|粵語
it Italian|Italiano
nl Dutch|Nederlands
pl Polish|Polski
ro Romanian|Română
cs Czech|Čeština
el Greek|Ελληνικά
hu Hungarian|Magyar
sv Swedish|Svenska
da Danish|Dansk
fi Finnish|Suomi
sk Slovak|Slovenčina
bg Bulgarian|Български
hr Croatian|Hrvatski
lt Lithuanian|Lietuvių
sl Slovenian|Slovenščina
lv Latvian|Latviešu
et Estonian|Eesti
nb Norwegian|Norsk bokmål
he Hebrew|עברית
is Icelandic|Íslenska
ca Catalan|Català
ms Malay|Bahasa Melayu
zh-tw Chinese (Traditional)|繁體中文`;

/** In the order of `LOCALES`. */
export const SUPPORTED_LANGUAGES: readonly SupportedLanguage[] = ROWS.trim()
  .split('\n')
  .map((row) => {
    const code = row.slice(0, row.indexOf(' '));
    const [name = '', nativeName = ''] = row.slice(code.length + 1).split('|');
    return { code, name, nativeName };
  });
