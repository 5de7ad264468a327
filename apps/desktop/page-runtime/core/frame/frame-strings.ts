/** The texts of the runtime in the person's language, as far as the shell has sent them, else in English. */
import { FRAME_LANGUAGE_KEY } from '#shared/frame/frame-language.ts';
import { FRAME_STRINGS } from '#shared/frame/frame-strings.ts';

/** What the shell has sent. Texts are added and replaced, never removed. */
export const __I18N__: Record<string, string> = Object.create(null);

/** The text under a key; a key without a text comes back itself. */
export function i18n(key: string): string {
  return textOf(key) ?? key;
}

/** The text for a number of things, with the number in it. */
export function i18nCount(key: string, count: number): string {
  const language = __I18N__[FRAME_LANGUAGE_KEY] ?? 'en';
  const form = new Intl.PluralRules(language).select(count);
  const text = textOf(`${key}.${form}`) ?? textOf(`${key}.other`) ?? i18n(key);
  // A text that isn't translated yet has English figures.
  const isEnglish = text === english[`${key}.${form}`] || text === english[`${key}.other`];
  return text.replace('{count}', new Intl.NumberFormat(isEnglish ? 'en' : language).format(count));
}

/** Takes in a table of texts; whatever in it is no text is passed over. */
export function mergeFrameStrings(strings: object): void {
  for (const [key, text] of Object.entries(strings)) if (typeof text === 'string') __I18N__[key] = text;
}

const english: Record<string, string> = FRAME_STRINGS;

function textOf(key: string): string | undefined {
  return __I18N__[key] ?? (Object.hasOwn(english, key) ? english[key] : undefined);
}
