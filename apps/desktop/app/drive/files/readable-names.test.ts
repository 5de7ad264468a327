/*
 * Pins down which names count as machine-made and which name a page or data view ends up with. The
 * first lists feed `isHashy` directly, and the later tables show the order in which sources are
 * tried.
 */
import { expect, test } from 'vitest';
import { friendlyDataViewName, friendlyPageName, isHashy, type PageNameSources } from './readable-names.ts';

const MACHINE_MADE = [
  ...[undefined, '  ', 'Index', 'Q3-2024-11', 'bcdfghjk', 'deadbeef42'],
  ...['clx3k2v9p0000qwer5tyuiop1', 'index-k2v9p0qw', '1b4e28ba-2fa1-11d2-883f-0016d3cca427'],
];
/**
 * `bcdfghj` has no vowel either, but its 7 characters are below the 8 from which vowels and digits
 * are weighed.
 */
const GIVEN = [
  'bcdfghj',
  'Quarterly plan 2024',
  'Отчёт-план',
  '会議の記録について',
  'Donaudampfschifffahrtsgesellschaft',
];

test.each([...MACHINE_MADE.map((name) => [name, true]), ...GIVEN.map((name) => [name, false])])(
  '%s is machine-made: %s',
  (name, isMade) => {
    expect(isHashy(name as string | undefined)).toBe(isMade);
  },
);

test.each<[PageNameSources, string | null]>([
  [{ pageName: 'index', title: 'Trips to Rome | Lumivex', h1: 'Rome' }, 'Trips to Rome'],
  [{ title: 'Lumivex', pageName: '  my-first_page ' }, 'My first page'],
  [{ folderName: 'a1b2c3d4e5', fileSlug: 'summer-menu.html' }, 'Summer menu'],
  [{ fileSlug: 'index.html' }, null],
  [{}, null],
])('%j is called %s', (sources, name) => {
  expect(friendlyPageName(sources)).toBe(name);
});

// `index-k2` passes `isHashy` and is refused for its `index-` prefix, so the heading is used.
// `data-id` is no `id`, hence null.
test.each([
  [
    'ws/.data/a.html',
    "<title>index-k2</title><h1 class=x id='qz-dash-title'>Sales <b>by</b> region</h1>",
    'Sales by region',
  ],
  ['.data/a.html', '<TITLE>“R&amp;D” &amp;lt; 5</TITLE>', '"R&D" < 5'],
  ['ws/a.html', '<title>Sales by region</title>', null],
  ['ws/.data/a.html', '<h1 data-id="qz-dash-title">Sales by region</h1>', null],
])('the data view %s with %s is called %s', (path, content, name) => {
  expect(friendlyDataViewName(path, content)).toBe(name);
});
