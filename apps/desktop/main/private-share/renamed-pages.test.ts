/*
 * Runs renamedPages over small made-up folders and checks which gone pages get which new names.
 * Short strings are turned into HTML bytes, one map for the folder before and one for now, and the
 * pairs found are compared without their file endings. The last cases feed in huge broken markup
 * and limit the time instead.
 */
import { expect, test } from 'vitest';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { renamedPages } from './renamed-pages.ts';

/** Elements with these ids and texts: "a Harbour, b Terms", or "- Harbour" without an id. */
const page = (elements: string) =>
  elements.split(', ').map((element) => {
    const [id, ...words] = element.split(' ');
    // With "-" the element has no id, so the page can only be told by its words.
    return `<p${id === '-' ? '' : ` ${ELEMENT_ID_ATTR}="${id}"`}>${words.join(' ')}</p>`;
  });
const files = (pages: Record<string, string>) =>
  new Map(
    Object.entries(pages).map(([name, elements]) => [
      `${name}.html`,
      new TextEncoder().encode(page(elements).join('')),
    ]),
  );

/**
 * Both pages have the ids a, b and c, so ids alone decide nothing. Meyer is told by "a Meyer" and
 * "c Oak Street", as "b Terms" stands in both: a new page needs more than half of those two, so
 * both.
 */
const CLIENTS = { Meyer: 'a Meyer, b Terms, c Oak Street', Novak: 'a Novak, b Terms, c Mill Lane' };

test.each<
  [what: string, before: Record<string, string>, now: Record<string, string>, names: Record<string, string>]
>([
  ['written on', { One: 'a Sea, b Lake' }, { Two: 'a The sea, b The lake, c More' }, { One: 'Two' }],
  ['another page', { One: 'a Sea, b Lake' }, { Two: 'c Sea, d Lake' }, {}],
  [
    'another copy of the page that both were made of',
    CLIENTS,
    { Novak: CLIENTS.Novak, Olsen: 'a Olsen, b Terms, c High Street' },
    {},
  ],
  [
    'one of several copies, written on',
    CLIENTS,
    { Novak: CLIENTS.Novak, 'Meyer AG': `${CLIENTS.Meyer}, d Paid` },
    { Meyer: 'Meyer AG' },
  ],
  [
    'all of a folder',
    CLIENTS,
    { 'Old/Meyer': CLIENTS.Meyer, 'Old/Novak': `${CLIENTS.Novak}, d Paid` },
    { Meyer: 'Old/Meyer', Novak: 'Old/Novak' },
  ],
  [
    'opened here for the first time, and written on',
    { Lake: '- The hotel lies by the lake, - Terms', Sea: '- The hotel lies by the sea, - Terms' },
    {
      Sea: '- The hotel lies by the sea, - Terms',
      Beds: 'a The old hotel lies by the lake, b Terms, c Ask for May',
    },
    { Lake: 'Beds' },
  ],
  [
    'another page on the same subject',
    { Lake: '- The hotel by the lake has forty beds' },
    { Boats: 'a To the hotel, b the boats leave at ten, c forty people fit in' },
    {},
  ],
])('%s', (_, before, now, names) => {
  // All held pages go in, also those that stay: a mark counts for a gone page only if no other
  // held page has it.
  const [held, came] = [files(before), files(now)];
  const gone = [...held.keys()].filter((path) => !came.has(path));
  const found = [...renamedPages(gone, held, came)].map((pair) => pair.map((path) => path.slice(0, -5)));
  expect(Object.fromEntries(found)).toEqual(names);
});

// Looking for the missing ">" again from each of the 40,000 ids would read the rest of the page
// every time.
test.each([
  ['tags that never end', ` ${ELEMENT_ID_ATTR}="a"`, 40_000],
  ['nothing but ends of tags', '>', 16_000_000],
])('a page with %s holds nobody up', (_, piece, times) => {
  const page = new TextEncoder().encode(piece.repeat(times));
  const begun = performance.now();
  expect(renamedPages(['One.html'], files({ One: 'a Sea' }), new Map([['Two.html', page]])).size).toBe(0);
  expect(performance.now() - begun).toBeLessThan(2000);
});
