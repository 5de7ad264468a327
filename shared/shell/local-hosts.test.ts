import { expect, test } from 'vitest';
import { appOriginOf, isDesktopAppPage, isDocumentHost, localFamilyOf } from './local-hosts.ts';

const ID = '0123456789abcdef'.repeat(2);

test('a document finds the app of its own family, and every other origin stays as it is', () => {
  const origins: [origin: string, app: string][] = [
    [`http://d-${ID}.lxlocal.localhost:47831`, 'http://app.lxlocal.localhost:47831'],
    [`http://D-${ID.toUpperCase()}.lxcloud.localhost`, 'http://app.lxcloud.localhost'],
    [`lxlocal://d-${ID}`, 'lxlocal://app'],
  ];
  for (const [origin, app] of origins) expect(appOriginOf(origin)).toBe(app);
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
  expect(['app.lxlocal.localhost:1', 'a.b.lxlocal.localhost', 'localhost'].map(localFamilyOf)).toEqual([
    'lxlocal',
    null,
    null,
  ]);
  const pages = [
    'http://app.lxcloud.localhost:1/a',
    'lxlocal://app/a',
    'file:///a',
    'https://lumivex.example/',
  ];
  expect(pages.map((page) => isDesktopAppPage(new URL(page)))).toEqual([true, true, true, false]);
});
