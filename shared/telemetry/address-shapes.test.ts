import { expect, it } from 'vitest';
import { redactUrlSecrets, shapeReferrer, shapeStoredPath } from './address-shapes.ts';

const key = 'f3A9kQ27xLm0ZtR8';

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

it.each([
  ['https://ada:pw@example.com/x?a=1&api_key=2&b=3', 'https://***@example.com/x?a=1&api_key=***&b=3'],
  ['/share/0b1c2d3e-0000-4000-8000-00000000abcd/x', '/share/***/x'],
  ['/guides/how-to-write-2024-reports', '/guides/how-to-write-2024-reports'],
])('masks what opens something in %s', (address, expected) => {
  expect(redactUrlSecrets(address)).toBe(expected);
});
