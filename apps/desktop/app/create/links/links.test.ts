/*
 * Checks the way from a link's query to the text of a request: packed values are made here with
 * zlib and read back, and queries are captured, resolved and combined. The network and the page's
 * address are stubbed as globals, so nothing leaves the process. Length limits are tested at their
 * edge, with the same constants that the code uses.
 */
import { deflateRawSync, deflateSync, gzipSync } from 'node:zlib';
import { afterEach, expect, test, vi } from 'vitest';
import { decodePromptPayload, MAX_DECODED_BYTES } from './packed-prompt.ts';
import { MAX_PROMPT_CHARS } from './prompt-limits.ts';
import { capturePromptParams, combinePromptParts, resolvePromptParams } from './prompt-params.ts';

afterEach(() => vi.unstubAllGlobals());

const TEXT = 'Une page pour ma boulangerie, s’il vous plaît';

test.each([
  ['raw', deflateRawSync(TEXT)],
  ['zlib', deflateSync(TEXT)],
  ['gzip', gzipSync(TEXT)],
  ['plain', Buffer.from(TEXT)],
])('a %s request is unpacked', async (_, bytes) => {
  expect(await decodePromptPayload(bytes.toString('base64url'))).toEqual({ prompt: TEXT });
  // Standard base64 must work too, with each plus read as a space, as query parsing leaves it.
  expect(await decodePromptPayload(bytes.toString('base64').replaceAll('+', ' '))).toEqual({ prompt: TEXT });
});

test('it may tell where it comes from, and never unfolds without end', async () => {
  const pack = (text: string) => deflateRawSync(text).toString('base64url');
  const told = { prompt: 'A menu', src: 'x'.repeat(300), other: 1 };
  expect(await decodePromptPayload(pack(JSON.stringify(told)))).toEqual({
    prompt: 'A menu',
    src: 'x'.repeat(120),
  });
  // JSON without a prompt isn't an error: the whole text counts as the request.
  expect(await decodePromptPayload(pack('{"no":"prompt"}'))).toEqual({ prompt: '{"no":"prompt"}' });
  // 2,621,440 equal letters pack small enough to pass the length check, so it is the limit on
  // unpacked bytes that stops them. The packed value itself then comes back as the text.
  const bomb = pack('a'.repeat(MAX_DECODED_BYTES * 40));
  expect(await decodePromptPayload(bomb)).toEqual({ prompt: bomb });
  expect(await decodePromptPayload('x'.repeat(12_001))).toBe(null);
});

test('plain words win over a name, and a packed text that repeats them is left out', async () => {
  const fetched = vi.fn(async () => Response.json({ prompt: ' A named wish ' }));
  vi.stubGlobal('fetch', fetched);
  expect(await resolvePromptParams(capturePromptParams('?p=make+a+menu&p_id=fair'))).toBe('make a menu');
  expect(fetched).not.toHaveBeenCalled();
  expect(await resolvePromptParams(capturePromptParams('?p_id=Fair'))).toBe('A named wish');
  expect(capturePromptParams('?p=&prompt=x&p_id=no%20slug')).toEqual({ plain: null, packed: null, id: null });
  expect(combinePromptParts('make a landing page for my bakery', 'landing  page for my bakery')).not.toContain(
    '\n',
  );
  expect(combinePromptParts('a menu', 'with prices')).toBe('a menu\n\nwith prices');
});

test('a named request comes in the language of its link, also when the address has changed since', async () => {
  // The module is loaded afresh after the stubs are set, so what is read at load time comes from
  // them. The query stands only in href, while search is already empty.
  vi.resetModules();
  vi.stubGlobal('location', {
    href: 'http://lumivex.test/app?p_id=fair&lang=de',
    search: '',
    origin: 'http://lumivex.test',
  });
  vi.stubGlobal('document', { cookie: '' });
  const { localeForPromptId } = await import('./named-prompt.ts');
  expect(localeForPromptId()).toBe('de');
});

test('a request that is too long loses no half of a sign', async () => {
  // The flower takes two UTF-16 units, so the text is one unit too long and a bare slice would
  // keep half of it.
  const long = `${'a'.repeat(MAX_PROMPT_CHARS - 1)}🌻`;
  const whole = 'a'.repeat(MAX_PROMPT_CHARS - 1);
  expect(capturePromptParams(`?p=${encodeURIComponent(long)}`).plain).toBe(whole);
  expect(await decodePromptPayload(deflateRawSync(long).toString('base64url'))).toEqual({ prompt: whole });
  // One letter and two line breaks make up for the three units taken off, so the joined text is
  // again one too long.
  expect(combinePromptParts('b', long.slice(3))).toBe(`b\n\n${whole.slice(3)}`);
});
