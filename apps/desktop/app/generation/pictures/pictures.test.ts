/*
 * Drawing and redrawing run for real down to `fetch`, which is stubbed to play both the engine and
 * the service that stores the result. Each test may swap the engine's answer, and the recorded
 * requests show what was sent and in which order. The figure's markup and the reading of media
 * addresses are checked without any request.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { mediaKeyOf } from '#shared/files/media-address.ts';
import { drawOnDevice } from './draw.ts';
import { pictureFigureHtml } from './figure.ts';
import { type OldPicture, redrawOnDevice } from './redraw.ts';

/**
 * In base 36 this seed is "zzz", the highest number of three digits, which is why the names below
 * end in "-zzz.png".
 */
const PICTURE = { done: true, png: btoa('png'), seed: 46_655, width: 8, height: 6, alt: 'A gull' };
let asked: { path: string; body: Record<string, unknown> }[];
let engine: () => Response | Promise<Response>;
/**
 * Writes each record as an event of a stream: a "data:" line and a blank line after it.
 */
const frames = (...records: object[]) =>
  new Response(records.map((record) => `data: ${JSON.stringify(record)}\n\n`).join(''));

// Both are set anew for each test, so a row that changes the engine doesn't affect the next.
beforeEach(() => {
  asked = [];
  engine = () => frames({ phase: 'drawing', step: 1, steps: 4 }, PICTURE);
  vi.stubGlobal('fetch', async (address: string, { body }: RequestInit) => {
    // Host and prefix go, so that the routes compare alike wherever the engine listens.
    const path = address.replace(/.*\/api\/v1/, '');
    asked.push({ path, body: JSON.parse(String(body)) });
    return path === '/ai/image/draw' ? engine() : Response.json({});
  });
});
afterEach(() => vi.unstubAllGlobals());

test('a drawing tells how far it is, and ends with the picture', async () => {
  const onEvent = vi.fn();
  expect(await drawOnDevice({ request: 'a gull', place: 'picture' }, { onEvent })).toEqual(PICTURE);
  expect(onEvent).toHaveBeenCalledWith({ phase: 'drawing', step: 1, steps: 4 });
});

// A 503 means busy, and another bad status is a failure, as is a stream that ends without a
// closing record. A rejected request means that there is no engine. In the last row the refusal
// counts although a picture came before it.
test.each<[string, () => Response | Promise<Response>]>([
  ['busy', () => new Response('', { status: 503 })],
  ['failed', () => new Response('', { status: 500 })],
  ['failed', () => frames({ phase: 'drawing' })],
  ['unavailable', () => Promise.reject(new TypeError('no engine'))],
  ['refused', () => frames(PICTURE, { done: true, error: 'refused' })],
])('a drawing that is %s says so', async (error, answer) => {
  engine = answer;
  expect(await drawOnDevice({ request: 'a gull', place: 'picture' })).toMatchObject({ error });
});

/**
 * 800 by 600 is a shape of 1.33, which makes the place "picture".
 */
const old: OldPicture = {
  key: 'ws/Trip/media/old.png',
  src: 'media/old.png',
  width: 800,
  height: 600,
  style: '',
  brief: '',
  alt: 'A gull',
  language: 'en',
};
// Without a brief the alt text is the base, and the change is trimmed and added to it. A brief is
// sent as the description too. 900 by 200 is 4.5, more than 2, so the place is "banner"; with no
// words at all, "a picture" is asked for.
test.each([
  [{ change: ' in snow ' }, { request: 'A gull. Change: in snow', kind: 'any', place: 'picture' }],
  [{ brief: 'A gull in oils' }, { request: 'A gull in oils', description: 'A gull in oils' }],
  [
    { alt: '', width: 900, height: 200 },
    { request: 'a picture', place: 'banner' },
  ],
])('a picture is drawn again with %j', async (more, request) => {
  expect(await redrawOnDevice({ ...old, ...more })).toEqual({
    src: expect.stringMatching(/^media\/.*-zzz\.png$/),
  });
  expect(asked[0]!.body).toMatchObject(request);
  // The second request is the upload. It goes to the old picture's folder under a new name, so the
  // old file isn't overwritten.
  expect(asked[1]!.body.key).toMatch(/^ws\/Trip\/media\/.*-zzz\.png$/);
});

test('a figure holds whatever is said of it as text', () => {
  const html = pictureFigureHtml({
    ...PICTURE,
    name: 'a.png',
    alt: '"><b>',
    description: 'x'.repeat(2000),
    deck: true,
  });
  // The quote is escaped as well, or it would end the attribute and let the tag out.
  expect(html).toContain('alt="&quot;&gt;&lt;b&gt;"');
  expect(html).toContain('object-fit:cover');
  // The description of 2000 letters is cut to 1200, which leaves under 400 for the rest.
  expect(html.length).toBeLessThan(1600);
});

// An address relative to the page is decoded and put under its folder. One of the media route
// holds the key itself, without the query. Another host or inline data has no key.
test.each([
  ['media/a%20b.png', 'ws/Trip/media/a b.png'],
  ['/api/v1/media/raw/ws/x.png?v=2', 'ws/x.png'],
  ['https://elsewhere.test/api/v1/media/raw/ws/x.png', null],
  ['data:image/png;base64,xx', null],
])('the page’s picture %s lies at %s', (src, key) => {
  expect(mediaKeyOf(src, 'ws/Trip')).toBe(key);
});
