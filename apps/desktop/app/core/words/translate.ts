// Every text that the shell shows is looked up here by key. Looking up never waits and never throws: what is not
// loaded yet reads English.

import { appLocaleFromTag } from '#shared/text/app-locale.ts';
import { pause } from '../pause.ts';
import { ENGLISH } from './english.ts';
import { findLocale, storedLocale } from './find-locale.ts';
import { englishIn, isRtlLocale, isSupportedLocale, toBcp47 } from './locales.ts';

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

/**
 * The start page asks for the texts together with the shell's code (`scripts/texts-ahead.ts`), so they are mostly here first. Whoever
 * has chosen a language waits this long for it on a slow line, and then begins in English.
 */
const AT_HAND_MS = 2500;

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
    const write = () => {
      if (typeof value === 'number') return inOwnDigits(value, localeOf());
      return String(typeof value === 'function' ? value(localeOf()) : value);
    };
    result = result.replaceAll(`{${name}}`, write);
  }
  return result.replaceAll('{product}', TEAMMATE_PRODUCT.name);
}

/** Only these may have digits of their own. The first such question takes a browser 20 ms, for which a page that opens would wait. */
const OWN_DIGITS = /^(?:ar|bn|hi|mr|ta|te|ur)$/;
const digitsOf = new Map<string, string[]>();

/** As the dates and figures beside it are written, but as it stands: it may be a year. */
function inOwnDigits(value: number, locale: string): string {
  if (!OWN_DIGITS.test(locale)) return String(value);
  let digits = digitsOf.get(locale);
  if (!digits) {
    const written = (1234567890).toLocaleString(toBcp47(locale), { useGrouping: false });
    digits = [...written.slice(-1), ...written.slice(0, -1)];
    digitsOf.set(locale, digits);
  }
  return digits[1] === '1' ? String(value) : String(value).replace(/\d/g, (digit) => digits[Number(digit)]!);
}

/** For code outside screens: the locale that the person chose last on this device, else that of the screens. */
export function translateStandalone(key: string, parameters?: TextParameters): string {
  return translate(storedLocale(isSupportedLocale) ?? localeOfScreens, key, parameters);
}

let localeOfScreens = 'en';

export function noteLocaleOfScreens(code: string): void {
  localeOfScreens = code;
}

/** Loads a locale on first use and gives its dictionary; English when it has none or cannot be loaded. */
export async function ensureLocaleLoaded(code: string): Promise<Dictionary> {
  const loaded = loadedLocales.get(code);
  if (loaded) return loaded;
  try {
    const asked = addressesAsked(code);
    const addresses = asked.length ? asked : (await import('./text-addresses.ts')).textAddresses(code);
    if (addresses.length === 0) return ENGLISH;
    const dictionary: Dictionary = Object.assign({}, ...(await Promise.all(addresses.map(fetchTexts))));
    if (isRtlLocale(code)) readFromTheRight(dictionary);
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

export function detectLocale(): string {
  return typeof location === 'undefined' ? 'en' : findLocale(isSupportedLocale, appLocaleFromTag, storedLocale);
}

/** Sets the page's direction and language; writes only what differs. What is in another one says so itself. */
export function applyDocumentDirection(code: string): void {
  if (typeof document === 'undefined') return;
  const root = document.documentElement;
  const direction = isRtlLocale(code) ? 'rtl' : 'ltr';
  if (root.dir !== direction) root.dir = direction;
  if ('rtl' in root.dataset !== (direction === 'rtl')) root.toggleAttribute('data-rtl');
  if (root.lang !== code) root.lang = code;
}

/** Remembers the person's choice where the next start and the service look for it. */
export function storeLocale(code: string): void {
  try {
    localStorage.setItem(LOCALE_STORAGE_KEY, code);
  } catch {
    // The cookie may still hold it.
  }
  try {
    const kept = `${code}; path=/; max-age=31536000; SameSite=Lax`;
    // biome-ignore-start lint/suspicious/noDocumentCookie: the service reads the choice from this cookie.
    document.cookie = `${LOCALE_COOKIE_NAME}=${kept}`;
    document.cookie = `__Host-${LOCALE_COOKIE_NAME}=${kept}; Secure`;
    // biome-ignore-end lint/suspicious/noDocumentCookie: the service reads the choice from this cookie.
  } catch {
    // A page without cookies keeps the choice in its storage.
  }
}

/** The start page's own language: no list of all languages is needed for it. */
function addressesAsked(code: string): string[] {
  if (typeof document === 'undefined') return [];
  const links = document.querySelectorAll<HTMLLinkElement>(`link[as="fetch"][hreflang="${code}"]`);
  return [...links].map(({ href }) => href);
}

async function fetchTexts(address: string): Promise<Dictionary> {
  const answer = await fetch(address);
  if (!answer.ok) throw new Error(`No texts at ${address}`);
  return answer.json();
}

/**
 * Each text on the screen is read from the side that its first letter belongs to, so that names and whatever else is in Latin letters
 * stay as they are. A sentence that merely begins with such a name ("{name} …", "PDF …") says itself that it is read from the right.
 */
function readFromTheRight(dictionary: Dictionary): void {
  for (const [key, text] of Object.entries(dictionary)) {
    if (BEGINS_OTHERWISE.test(text)) dictionary[key] = RIGHT_TO_LEFT_MARK + text;
  }
}

const BEGINS_OTHERWISE = /^[^\u0590-\u08ff]*[A-Za-z{][^\u0590-\u08ff]*[\u0590-\u08ff]/;
const RIGHT_TO_LEFT_MARK = '\u200f';
