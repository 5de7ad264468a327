// Every text that the shell shows is looked up here by key. Looking up never waits and never throws: what is not
// loaded yet reads English.

import { appLocaleFromTag } from '#shared/text/app-locale.ts';
import { pause } from '../pause.ts';
import { ENGLISH } from './english.ts';
import { englishIn, isRtlLocale, isSupportedLocale } from './locales.ts';

export type Dictionary = Record<string, string>;
/**
 * What fills the placeholders. A date, an age or whatever else has words of its own is given as a function: it is handed the locale
 * of the text around it, which may be English where the person's language is another.
 *
 *   t('folderHub.changed', { when: (locale) => editedAgo(time, locale) })
 */
export type TextParameters = Record<string, unknown> & { defaultValue?: string };
/** For parameters that are handed on. */
export type Written = (locale: string) => string;
export type Translate = (key: string, parameters?: TextParameters) => string;

export const LOCALE_STORAGE_KEY = 'veskarune_locale';
export const LOCALE_COOKIE_NAME = 'veskarune_locale';
export const TEAMMATE_PRODUCT = { name: 'Tiravel', fullName: 'Lumivex Tiravel' };

/** Loaders of the other languages' main dictionaries, by locale code. */
const localeLoaders = new Map(
  Object.entries(import.meta.glob<Dictionary>('../../i18n/main/*.json', { import: 'default' })).map(
    ([path, load]) => [codeOfFile(path), load],
  ),
);

/** The teammate screens' fragments of the other languages. */
const fragmentLoaders = Object.entries(
  import.meta.glob<Dictionary>('../../i18n/teammate-w3/*/*.json', { import: 'default' }),
);

/** Long enough for a file that the browser has kept, too short to be noticed. */
const AT_HAND_MS = 150;

const loadedLocales = new Map<string, Dictionary>([['en', ENGLISH]]);

/** The text under a key in a locale, else in English, else the default value, else the key; placeholders filled. */
export function translate(locale: string, key: string, parameters: TextParameters = {}): string {
  const own = textUnder(loadedLocales.get(locale), key);
  const text = own || textUnder(ENGLISH, key) || parameters.defaultValue || key;
  return filled(text, parameters, () => (own ? locale : englishIn(locale)));
}

/** Only what the dictionary itself holds: every object also has a `constructor`. */
export function textUnder(dictionary: Dictionary | undefined, key: string): string | undefined {
  return dictionary && Object.hasOwn(dictionary, key) ? dictionary[key] : undefined;
}

/** A text with its placeholders filled. Those without a parameter stay. */
export function filled(text: string, parameters: TextParameters = {}, localeOf = () => 'en'): string {
  let result = text;
  for (const [name, value] of Object.entries(parameters)) {
    if (name === 'defaultValue') continue;
    const write = () => String(typeof value === 'function' ? value(localeOf()) : value);
    result = result.replaceAll(`{${name}}`, write);
  }
  return result.replaceAll('{product}', TEAMMATE_PRODUCT.name);
}

/** For code outside screens: the locale that the person chose last on this device. */
export function translateStandalone(key: string, parameters?: TextParameters): string {
  return translate(storedLocale() ?? 'en', key, parameters);
}

/** Loads a locale on first use and gives its dictionary; English when it has none or cannot be loaded. */
export async function ensureLocaleLoaded(code: string): Promise<Dictionary> {
  const load = localeLoaders.get(code);
  const loaded = loadedLocales.get(code);
  if (loaded || !load) return loaded ?? ENGLISH;
  try {
    const [main, fragments] = await Promise.all([load(), w3Fragments(code)]);
    const dictionary = withW3(main, fragments);
    loadedLocales.set(code, dictionary);
    return dictionary;
  } catch {
    return ENGLISH;
  }
}

/** Settles when the locale's texts are here, or when waiting for them would hold up the first screen. */
export async function localeAtHand(code: string): Promise<void> {
  await Promise.race([ensureLocaleLoaded(code), pause(AT_HAND_MS)]);
}

/** The locale to start with: the address, the last choice on this device, the browser's language, English. */
export function detectLocale(): string {
  const browser =
    typeof navigator === 'undefined' ? '' : appLocaleFromTag(navigator.languages?.[0] ?? navigator.language);
  return urlLangParam() ?? storedLocale() ?? (isSupportedLocale(browser) ? browser : 'en');
}

/**
 * Sets the page's direction and language; writes only what differs. What lies below is English, except for the screens that
 * every language has: those name theirs.
 */
export function applyDocumentDirection(code: string): void {
  if (typeof document === 'undefined') return;
  const root = document.documentElement;
  const direction = isRtlLocale(code) ? 'rtl' : 'ltr';
  if (root.dir !== direction) root.dir = direction;
  if ('rtl' in root.dataset !== (direction === 'rtl')) root.toggleAttribute('data-rtl');
  if (root.lang !== code) root.lang = code;
  if (document.body && document.body.lang !== 'en') document.body.lang = 'en';
}

/** Remembers the person's choice where the next start and the service look for it. */
export function storeLocale(code: string): void {
  try {
    localStorage.setItem(LOCALE_STORAGE_KEY, code);
  } catch {
    // The cookie may still hold it.
  }
  try {
    // biome-ignore lint/suspicious/noDocumentCookie: the service reads the choice from this cookie.
    document.cookie = `${LOCALE_COOKIE_NAME}=${code}; path=/; max-age=31536000; SameSite=Lax`;
  } catch {
    // A page without cookies keeps the choice in its storage.
  }
}

function urlLangParam(): string | undefined {
  if (typeof location === 'undefined') return undefined;
  const asked = new URLSearchParams(location.search).get('lang');
  if (!asked) return undefined;
  const code = [asked.toLowerCase(), appLocaleFromTag(asked)].find(isSupportedLocale);
  return code;
}

function storedLocale(): string | undefined {
  try {
    const stored = localStorage.getItem(LOCALE_STORAGE_KEY);
    if (isSupportedLocale(stored)) return stored;
    const cookie = new RegExp(`(?:^|; *)${LOCALE_COOKIE_NAME}=([^;]*)`).exec(document.cookie)?.[1];
    return isSupportedLocale(cookie) ? cookie : undefined;
  } catch {
    return undefined;
  }
}

function w3Fragments(code: string): Promise<Dictionary[]> {
  return Promise.all(fragmentLoaders.filter(([path]) => codeOfFile(path) === code).map(([, load]) => load()));
}

/** The main dictionary wins over a fragment that holds the same key. */
function withW3(main: Dictionary, fragments: Dictionary[]): Dictionary {
  return Object.assign({}, ...fragments, main);
}

function codeOfFile(path: string): string {
  return path.slice(path.lastIndexOf('/') + 1, -'.json'.length);
}
