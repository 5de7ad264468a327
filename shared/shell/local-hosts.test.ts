/*
 * Checks how host names and origins of the local families map to one another: document to app, app
 * to demo and back, app to published sites. The functions under test work on strings alone, so no
 * server has to run. Near misses stand beside the valid hosts, because a pattern that matches too
 * much would merge origins that must stay apart.
 */
import { expect, test } from 'vitest';
import {
  appOriginBesideDemo,
  appOriginOf,
  demoOriginOf,
  isDemoHost,
  isDesktopAppPage,
  isDocumentHost,
  localFamilyOf,
  sitesHostBeside,
} from './local-hosts.ts';

/**
 * Sixteen digits twice give the 32 that a document label must have; the letters among them let the
 * upper-case row below test case folding.
 */
const ID = '0123456789abcdef'.repeat(2);

test('a document finds the app of its own family, and every other origin stays as it is', () => {
  const origins: [origin: string, app: string][] = [
    [`http://d-${ID}.lxlocal.localhost:47831`, 'http://app.lxlocal.localhost:47831'],
    [`http://D-${ID.toUpperCase()}.lxcloud.localhost`, 'http://app.lxcloud.localhost'],
    [`http://d-${ID}.lxservice.localhost:1`, 'http://app.lxservice.localhost:1'],
    [`lxlocal://d-${ID}`, 'lxlocal://app'],
  ];
  for (const [origin, app] of origins) expect(appOriginOf(origin)).toBe(app);
  // Here 33 digits fail the label, a trailing ".example" fails the anchored host pattern, and
  // "null" doesn't parse as a URL.
  for (const origin of [
    'http://app.lxlocal.localhost:1',
    `http://d-${ID}0.lxlocal.localhost`,
    `http://d-${ID}.lxlocal.localhost.example`,
    'https://lumivex.example',
    'null',
  ])
    expect(appOriginOf(origin)).toBe(origin);
});

test('hosts are told apart with and without their port', () => {
  expect(isDocumentHost(`d-${ID}.lxcloud.localhost:47831`)).toBe(true);
  expect(isDocumentHost('app.lxcloud.localhost')).toBe(false);
  // A label holds no dot, so "a.b" has no family.
  expect(['app.lxlocal.localhost:1', 'a.b.lxlocal.localhost', 'localhost'].map(localFamilyOf)).toEqual([
    'lxlocal',
    null,
    null,
  ]);
  const pages = [
    'http://app.lxcloud.localhost:1/a',
    'lxlocal://app/a',
    'file:///a',
    'http://app.lxservice.localhost:1/',
    'https://lumivex.example/',
  ];
  expect(pages.map((page) => isDesktopAppPage(new URL(page)))).toEqual([true, true, true, false, false]);
});

test('published sites lie beside the app, whatever its host', () => {
  const hosts = ['app.lxservice.localhost:5000', '127.0.0.1:5000', 'lumivex.example'];
  expect(hosts.map(sitesHostBeside)).toEqual(['localhost:5000', 'localhost:5000', 'lumivex.example']);
});

test.each([
  ['http://app.lxlocal.localhost:47831', 'http://demo.lxlocal.localhost:47831'],
  ['http://app.lxcloud.localhost', 'http://demo.lxcloud.localhost'],
  ['http://app.lxservice.localhost:5000', 'http://demo.localhost:5000'],
])('the demo of %s has an origin of its own, and finds back', (app, demo) => {
  expect(demoOriginOf(app)).toBe(demo);
  // Only protocol and host are read, so the query drops out.
  expect(appOriginBesideDemo(`${demo}/?lang=en`)).toBe(app);
  expect([isDemoHost(new URL(demo).host), isDemoHost(new URL(app).host)]).toEqual([true, false]);
});

test('elsewhere there is no demo', () => {
  for (const origin of ['https://lumivex.example', 'null', 'http://phone.localhost:1'])
    expect(demoOriginOf(origin), origin).toBeNull();
  expect(isDemoHost('demo.localhost.example')).toBe(false);
});
