/*
 * Runs readerWords against a stubbed fetch that gives whole, partial, missing or stalled answers
 * and, in the first test, notes the addresses asked for. Loaded words stay in the module between
 * tests, so the last test needs a language that the first has not asked for.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { BLOCK_WORDS } from '#shared/page/reader-words.ts';
import { readerWords } from './reader-words.ts';

const words = (language: string) =>
  Object.fromEntries(Object.keys(BLOCK_WORDS).map((word) => [word, `${language} ${word}`]));

afterEach(() => {
  vi.unstubAllGlobals();
  document.body.replaceChildren();
});

test('a reader loads the words of the page’s language alone, once, and English is never loaded', async () => {
  const asked: string[] = [];
  vi.stubGlobal('fetch', async (path: string) => {
    asked.push(path);
    if (path.includes('/fr.')) return Response.json({ tryAgain: 'Réessayer' });
    if (path.includes('/sv.')) return new Response('Not here', { status: 404 });
    return Response.json(words(path));
  });
  // The empty lang on the paragraph names no language, so the section's counts.
  const said = async (lang: string) => {
    document.body.innerHTML = `<section lang="${lang}"><p lang=""></p></section>`;
    const { words, language } = await readerWords(document.querySelector('p')!, BLOCK_WORDS);
    return [words.tryAgain, language];
  };
  expect(await said('en-GB')).toEqual(['Try again', 'en']);
  expect(asked).toEqual([]);
  expect(await said('de-AT')).toEqual(['/static/reader-words/de.json tryAgain', 'de']);
  expect(await said('de')).toEqual(await said('de-AT'));
  expect(await said('zh-Hant-HK')).toEqual(['/static/reader-words/yue.json tryAgain', 'zh-HK']);
  // French lacks some, Swedish can’t be had, and nobody has written any for Serbian: no mixture, and no failure.
  expect(await said('fr')).toEqual(['Try again', 'en']);
  expect(await said('sv')).toEqual(['Try again', 'en']);
  expect(await said('sr')).toEqual(['Try again', 'en']);
  // German was wanted three times and fetched once; English and Serbian never got as far as fetch.
  expect(asked.map((path) => path.slice(-8))).toEqual(['/de.json', 'yue.json', '/fr.json', '/sv.json']);
});

test('words that don’t come hold up no block', async () => {
  // The signal has run out beforehand, so the stub rejects at once. If no signal were passed on,
  // its promise would stay pending and the test would hang.
  vi.spyOn(AbortSignal, 'timeout').mockReturnValueOnce(AbortSignal.abort());
  vi.stubGlobal('fetch', (_: string, { signal }: RequestInit = {}) =>
    signal?.aborted ? Promise.reject(signal.reason) : new Promise(() => {}),
  );
  document.body.lang = 'it';
  expect((await readerWords(document.body, BLOCK_WORDS)).language).toBe('en');
  // The cleanup after each test empties the body but leaves its attributes.
  document.body.removeAttribute('lang');
});
