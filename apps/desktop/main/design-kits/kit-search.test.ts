/*
 * Runs the kits that come with the program through the search, the shelf and the samples, and
 * checks order, counts and paging. The expected slugs and numbers depend on those kits and on the
 * table of telling words, so a new kit or word can change them. The kits are loaded once and
 * shared by all tests, which only read them. The last test checks the kits themselves, and how
 * names of formats become faces.
 */
import { expect, test } from 'vitest';
import { FACET_VOCAB } from '#shared/service/designs.ts';
import { isFacet, readFacetLine } from '#shared/service/facet-line.ts';
import { type KitWish, kitPageOf, popularKits, sampleKits, searchKits } from './kit-search.ts';
import { SHIPPED_SLUGS, shippedKits } from './shipped-kits.ts';

const kits = await shippedKits();
const slugsOf = ({ results }: { results: { slug: string }[] }) => results.map(({ slug }) => slug);

test.each([
  ['Quarterly results for the board', 'report', 'business'],
  ['Invitation to the summer festival', 'poster', 'festive'],
  ['A lesson about bees for small children', 'crayons', 'playful'],
  ['Our thesis on salt marshes', 'notebook', 'academic'],
  ['Wine list for the gala dinner', 'evening', 'elegant'],
  ['Der Sommer meiner Großmutter', 'journal', 'editorial'],
])('"%s" is given the design %s', (prompt, slug, register) => {
  const found = searchKits(kits, { prompt, visualFormat: 'document' });
  expect(found.results[0]!.slug).toBe(slug);
  const tags = readFacetLine(found.searchText!);
  // One tag each for register, audience, art direction, density, palette and background; a value
  // that can't be read back would be missing here.
  expect(tags).toHaveLength(6);
  expect(tags[0]).toEqual({ axis: 'register', value: register });
  // The next page is asked for with the reading, and goes on where this one ended.
  const again: KitWish = { prompt, searchText: found.searchText, visualFormat: 'document', limit: 3 };
  // The first three and then the rest must join up to the full list, without a gap or a repeat.
  const pages = [searchKits(kits, again), searchKits(kits, { ...again, offset: 3 })];
  expect(pages.flatMap(slugsOf)).toEqual(slugsOf(found));
  expect(pages.map(({ hasMore }) => hasMore)).toEqual([true, false]);
});

test('facets narrow the shelf, and each counts what it would show', () => {
  const found = popularKits(kits, { facets: { audience: ['child', 'student'], mode: [] } });
  expect(slugsOf(found).toSorted()).toEqual(['crayons', 'notebook']);
  expect(found).toMatchObject({ matchCount: 2, total: SHIPPED_SLUGS.length, hasMore: false });
  expect(found.facets!.background).toEqual([{ value: 'paper', count: 2 }]);
  // An axis is counted without its own choice, so these add up to all kits although only two are
  // found.
  expect(found.facets!.audience!.reduce((sum, { count }) => sum + count, 0)).toBe(SHIPPED_SLUGS.length);
  expect(slugsOf(popularKits(kits, { q: ' JOUR ' }))).toEqual(['journal']);
  expect(popularKits(kits, { visualFormat: 'spreadsheet' }).results).toEqual([]);
});

test('while somebody waits, designs for their readers come first, and then the others', () => {
  // One of six kits matches; with four shown, two remain, hence `hasMore`.
  const first = sampleKits(kits, { facets: { audience: ['child'] }, visualFormat: 'presentation', limit: 4 });
  expect(first).toMatchObject({ totalKits: 6, total: 6, matched: 1, hasMore: true });
  expect(slugsOf(first)[0]).toBe('crayons');
  expect(first.results[0]!.previewUrl).toContain('face=presentation');
});

test('every design is described in the words that are searched', () => {
  for (const { facets, slug } of kits) {
    for (const axis of Object.keys(FACET_VOCAB) as (keyof typeof FACET_VOCAB)[])
      expect(isFacet(axis, facets[axis]), `${slug} ${axis}`).toBe(true);
  }
  expect(['presentation@v1', 'doc@v1', 'form', 'sheet@v1', null].map(kitPageOf)).toEqual([
    ...['presentation', 'doc', 'webpage', null, 'doc'],
  ]);
});
