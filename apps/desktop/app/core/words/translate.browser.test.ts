import { createElement } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { editedAgo } from './dates.ts';
import { I18nProvider } from './provider.tsx';
import {
  applyDocumentDirection,
  detectLocale,
  ensureLocaleLoaded,
  LOCALE_STORAGE_KEY,
  storeLocale,
  translate,
  translateStandalone,
} from './translate.ts';

afterEach(() => {
  localStorage.removeItem(LOCALE_STORAGE_KEY);
  history.replaceState(null, '', location.pathname);
});

test.each([
  ['common.cancel', {}, 'Cancel'],
  ['nowhere.at.all', {}, 'nowhere.at.all'],
  // Every object has these.
  ['constructor', {}, 'constructor'],
  ['valueOf', { defaultValue: 'Value' }, 'Value'],
  ['nowhere', { defaultValue: '{n} of {n}, {left}', n: '$&' }, '$& of $&, {left}'],
  ['nowhere', { defaultValue: 'Ask {product}' }, 'Ask Tiravel'],
  ['nowhere', { defaultValue: 'Ask {product}', product: 'us' }, 'Ask us'],
])('%s with %j reads "%s"', (key, parameters, text) => {
  expect(translate('xx', key, parameters)).toBe(text);
});

test('the address comes before the stored choice, and outside screens only the choice counts', () => {
  localStorage.setItem(LOCALE_STORAGE_KEY, 'fr');
  expect(detectLocale()).toBe('fr');
  history.replaceState(null, '', '?lang=he');
  expect(detectLocale()).toBe('he');
  expect(translateStandalone('common.cancel')).toBe(translate('fr', 'common.cancel'));
  applyDocumentDirection('he');
  const { documentElement: root } = document;
  expect([root.dir, root.lang]).toEqual(['rtl', 'he']);
  expect(root.matches('[data-rtl]')).toBe(true);
  applyDocumentDirection('en');
  expect(root.matches('[data-rtl]')).toBe(false);
});

test('whoever has never chosen a language reads the same one outside screens as on them', async () => {
  const cancel = () => translateStandalone('common.cancel');
  expect(cancel()).toBe('Cancel');
  history.replaceState(null, '', '?lang=de');
  await render(createElement(I18nProvider, null, 'Text'));
  await expect.poll(cancel).toBe('Abbrechen');
  expect(localStorage.getItem(LOCALE_STORAGE_KEY)).toBeNull();
  localStorage.setItem(LOCALE_STORAGE_KEY, 'en');
  expect(cancel()).toBe('Cancel');
});

test('who has chosen a language has it without a look at the cookies, which takes a browser long', () => {
  localStorage.setItem(LOCALE_STORAGE_KEY, 'fr');
  const cookies = vi
    .spyOn(document, 'cookie', 'get')
    .mockReturnValue('veskarune_locale=he; __Host-veskarune_locale=he');
  expect(detectLocale()).toBe('fr');
  expect(cookies).not.toHaveBeenCalled();
  localStorage.removeItem(LOCALE_STORAGE_KEY);
  expect(detectLocale()).toBe('he');
  // A page has written the one cookie that it can.
  for (const theirs of ['veskarune_locale=ar', 'veskarune_locale=ar; __Host-veskarune_locale=he']) {
    cookies.mockReturnValue(theirs);
    expect(detectLocale(), theirs).toBe('en');
  }
  cookies.mockRestore();
  storeLocale('fr');
  localStorage.removeItem(LOCALE_STORAGE_KEY);
  expect(detectLocale()).toBe('fr');
  for (const name of ['', '__Host-']) {
    // biome-ignore lint/suspicious/noDocumentCookie: as it was written.
    document.cookie = `${name}${LOCALE_STORAGE_KEY}=; Path=/; Secure; Max-Age=0`;
  }
});

test.each([
  ['bn', '২০২৬'],
  ['mr', '२०२६'],
  ['de', '2026'],
])('a bare number is written in the digits of %s, without separators', async (locale, year) => {
  await ensureLocaleLoaded(locale);
  expect(translate(locale, 'drive.moveManyTitle', { count: 2026 })).toContain(year);
  // What another language lacks is English as a whole.
  expect(translate(locale, 'nowhere', { defaultValue: 'In {year}', year: 2026 })).toBe('In 2026');
});

test('a language without a dictionary reads English', async () => {
  expect(await ensureLocaleLoaded('xx')).toBe(await ensureLocaleLoaded('en'));
});

test('a language that the start page has asked for is taken from there', async () => {
  const link = document.createElement('link');
  const href = 'data:application/json,{"common.cancel":"Asked"}';
  document.head.append(Object.assign(link, { rel: 'preload', as: 'fetch', hreflang: 'yy-zz', href }));
  await ensureLocaleLoaded('yy-zz');
  link.remove();
  expect(translate('yy-zz', 'common.cancel')).toBe('Asked');
  expect(translate('yy', 'common.cancel')).toBe('Cancel');
});

test('a sentence from right to left that begins with a Latin name says how it is read', async () => {
  const texts = await ensureLocaleLoaded('ar');
  const isMarked = (key: string) => texts[key]!.startsWith('\u200f');
  // "Vyr …" and "{name} …"; "{count} …" in a language of the same letters alone needs none.
  const begins = Object.keys(texts).filter((key) =>
    /^\u200f?(?:Vyr|\{\w+\}) [\u0600-\u06ff]/.test(texts[key]!),
  );
  expect(begins.length).toBeGreaterThan(10);
  expect(begins.filter((key) => !isMarked(key))).toEqual([]);
  expect(isMarked('common.cancel')).toBe(false);
});

test('an age is written in the language of the text around it', async () => {
  await ensureLocaleLoaded('de');
  const age = (locale: string) => editedAgo(0, locale, 'long', 3 * 86_400_000);
  const english = { defaultValue: 'Changed {when}', when: age };
  expect(translate('de', 'nowhere', english)).toBe('Changed 3 days ago');
  // The German text has a gap for the address.
  expect(translate('de', 'auth.didYouMean', { email: age })).toBe('Meintest du vor 3 Tagen?');
});
