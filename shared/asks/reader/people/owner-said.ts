// Whose thing an ask is after where no name says it: "my payslip" is the asker's, "your passport" that of who is asked.

import { foldText } from '#shared/text/fold.ts';
import { askLocales } from '../../words/ask-locales.ts';

export type OwnerSaid = 'asker' | 'asked';

/** A language's words for "my" and for "your". */
const OWNERS: Readonly<Record<string, readonly [my: string, your: string]>> = {
  en: ['my|mine', 'your|yours'],
  vi: ['của tôi|của mình|của em|của tui|của tớ', 'của bạn|của anh|của chị|của cậu'],
  es: ['mi|mis|mío|mía', 'tu|tus|tuyo|tuya|su|sus'],
  fr: ['mon|ma|mes', 'ton|ta|tes|votre|vos'],
  de: ['mein|meine|meinen|meinem|meiner|meines', 'dein|deine|deinen|deinem|deiner|ihr|ihre|ihren|ihrem|ihrer'],
  it: ['mio|mia|miei|mie', 'tuo|tua|tuoi|tue|suo|sua'],
  pt: ['meu|minha|meus|minhas', 'teu|tua|seu|sua|seus|suas'],
  nl: ['mijn', 'jouw|je|uw'],
  pl: ['mój|moja|moje|moją|mojego|mojej', 'twój|twoja|twoje|twoją|twojego|twojej'],
  ru: ['мой|моя|моё|мои|мою|моего|моей', 'твой|твоя|твоё|твои|твою|твоего|твоей|ваш|ваша|ваше|ваши|вашу'],
  tr: ['benim', 'senin|sizin'],
  id: ['saya|aku|gue', 'kamu|anda|lo'],
  hi: ['मेरा|मेरी|मेरे', 'आपका|आपकी|आपके|तुम्हारा|तुम्हारी'],
  sv: ['min|mitt|mina', 'din|ditt|dina'],
  da: ['min|mit|mine', 'din|dit|dine'],
  nb: ['min|mitt|mine', 'din|ditt|dine'],
  ja: ['私の|僕の|俺の|わたしの', 'あなたの|君の'],
  ko: ['내|제|나의|저의', '네|너의|당신의'],
  zh: ['我的', '你的|您的'],
  'zh-tw': ['我的', '你的|您的'],
  yue: ['我嘅', '你嘅'],
};
const UNSPACED: ReadonlySet<string> = new Set(['ja', 'zh', 'zh-tw', 'yue']);
const MOST = 2000;

const patterns = new Map<string, readonly [RegExp, RegExp]>();

export function ownerSaid(ask: string): OwnerSaid | null {
  const text = ask.slice(0, MOST).normalize('NFC');
  const folded = foldText(text);
  const known = askLocales(text);
  // "My CV" and "my visa" have nothing else that is English; in Vietnamese, "my" is America.
  const isEnglish = known.length === 0 || (/^\s*(?:my|your)\s/i.test(text) && !known.includes('vi'));
  const locales = [...new Set([...known, ...(isEnglish ? ['en'] : [])])].filter((locale) => OWNERS[locale]);
  const places = (locales.length > 0 ? locales : ['en']).map((locale) =>
    patternsOf(locale).map((pattern) => folded.search(pattern)),
  );
  const asker = Math.max(...places.map(([my]) => my!));
  const asked = Math.max(...places.map(([, your]) => your!));
  if (asker === asked) return null;
  // "Your copy of my contract" is after the contract.
  return asker > asked ? 'asker' : 'asked';
}

function patternsOf(locale: string): readonly [RegExp, RegExp] {
  let found = patterns.get(locale);
  if (!found) {
    const [my, your] = OWNERS[locale]!;
    const compiled = (words: string): RegExp => {
      const source = foldText(words).replaceAll(' ', '\\s{1,3}');
      const isWhole = !UNSPACED.has(locale);
      return new RegExp(isWhole ? `(?<![\\p{L}\\p{M}])(?:${source})(?![\\p{L}\\p{M}])` : source, 'u');
    };
    found = [compiled(my), compiled(your)];
    patterns.set(locale, found);
  }
  return found;
}
