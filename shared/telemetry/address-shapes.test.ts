/*
 * Holds the shaping functions to what may remain of an address: known roots, hosts, counts of
 * segments and masks. Each table feeds one function and compares the whole result. Several rows
 * pass in an address that is already shaped and expect it back unchanged, so shaping twice must do
 * no harm.
 */
import { expect, it } from 'vitest';
import {
  redactUrlSecrets,
  shapeAbsoluteUrl,
  shapeAddress,
  shapeReferrer,
  shapeStoredPath,
} from './address-shapes.ts';

/**
 * Sixteen characters with digits and both cases, the shortest length that isSecret can take for a
 * key.
 */
const key = 'f3A9kQ27xLm0ZtR8';

// Below a named root the rest becomes a count, so three segments after "App" give "/app/:3".
// Elsewhere a masked key hides what follows it: two names after the key become ":2". The last row
// is 301 characters long and is cut to 200.
it.each([
  ['/login?next=/app/ada', '/login'],
  ['https://ada:pw@app.lumivex.test/guides/decks#x', '/guides/decks'],
  ['pricing', '/pricing'],
  ['//', '/'],
  [null, '/'],
  ['/App/harbour/Spring%20fair/Plan', '/app/:3'],
  ['/app/:3', '/app/:3'],
  ['/feed/', '/feed'],
  ['/a/class-7b', '/a/:1'],
  ['/reset/\u0000token/../x', '/reset/token/../x'],
  [`/verify/${key}`, '/verify/***'],
  [`/verify/${key}/ada/lovelace`, '/verify/***/:2'],
  ['/verify/***/:2', '/verify/***/:2'],
  ['/unsubscribe/ada@example.com', '/unsubscribe/***'],
  [`/${'long/'.repeat(60)}`, `/${'long/'.repeat(60)}`.slice(0, 200)],
])('stores the path %s as %s', (path, expected) => {
  expect(shapeStoredPath(path)).toBe(expected);
});

// Without a scheme the text must look like a dotted host, which a single word does not. With one,
// an empty authority gives null.
it.each([
  ['https://Ada:pw@News.Example.com:8080/ada/secret?q=1#x', 'https://news.example.com:8080'],
  ['News.example.com/ada', 'news.example.com'],
  ['HTTPS:///path', null],
  ['Ada Lovelace', null],
  ['secretword', null],
  ['', null],
  [{}, null],
])('shapes the referrer %s as %s', (referrer, expected) => {
  expect(shapeReferrer(referrer)).toBe(expected);
});

// A foreign address keeps just its host and depth, while an own host keeps its named root too. A
// person's subdomain counts as foreign.
it.each([
  ['HTTPS://ada@Example.com:81/ada/plan?x#y', 'https://example.com:81/:2'],
  ['https://example.com/ada', 'https://example.com/:1'],
  ['https://example.com/:2', 'https://example.com/:2'],
  ['https://example.com//', 'https://example.com/'],
  ['https://example.com?q=ada', 'https://example.com'],
  ['http://app.lxcloud.localhost:47831/app/ada/plan', 'http://app.lxcloud.localhost:47831/app/:2'],
  ['https://app.lumivex.test/feed/ada', 'https://app.lumivex.test/feed/:1'],
  ['https://ada.lumivex.test/my-plan', 'https://ada.lumivex.test/:1'],
  ['/app/ada', '/app/:1'],
])('shapes the address %s as %s', (address, expected) => {
  expect(shapeAbsoluteUrl(address)).toBe(expected);
});

// A link starting with two slashes borrows "https:" for the shaping and loses it again.
// "chapter-2.html" has no slash after it, so it is taken for a relative file and not for a host.
it.each([
  ['MailTo:ada@example.com', 'MailTo:***'],
  ['tel:+44123', 'tel:***'],
  ['data:text/plain,ada', 'data:***'],
  ['#ada', '#***'],
  ['//Cdn.example.com/a/b.js', '//cdn.example.com/:2'],
  ['/app/ada', '/app/:1'],
  ['example.com/ada/b', 'example.com/:2'],
  ['chapter-2.html', 'chapter-2.html'],
  ['chapter-2.html?who=ada', 'chapter-2.html'],
  [`parts/${key}/x.html#access_token=ada`, 'parts/***/x.html#access_token=***'],
])('shapes the link %s as %s', (link, expected) => {
  expect(shapeAddress(link)).toBe(expected);
});

// The long title has a digit and over 16 characters, yet its hyphens break up the runs and it has
// no capitals, so it stays readable.
it.each([
  ['https://ada:pw@example.com/x?a=1&api_key=2&b=3', 'https://***@example.com/x?a=1&api_key=***&b=3'],
  ['/share/0b1c2d3e-0000-4000-8000-00000000abcd/x', '/share/***/x'],
  ['/guides/how-to-write-2024-reports', '/guides/how-to-write-2024-reports'],
])('masks what opens something in %s', (address, expected) => {
  expect(redactUrlSecrets(address)).toBe(expected);
});
