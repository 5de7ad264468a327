/*
 * Checks the plain functions behind the picker without a page: how a request for a shelf is put
 * together, which chips are offered and what they switch, how designs of one name are labelled,
 * and when a touch counts as a swipe. Each takes values and returns values, so nothing has to be
 * set up or put back.
 */
import { expect, test } from 'vitest';
import type { DesignKit } from '#shared/service/designs.ts';
import { shelfRequest } from '../gallery/shelf-request.ts';
import { disambiguate, facetValueText } from './labels.ts';
import { swipeStep } from './peek.tsx';
import { isChipOn, SMART_CHIPS, smartChips, withChip } from './smart-chips.ts';

/**
 * Gives the key back, as if no text existed, so `facetValueText` falls back to the value itself.
 */
const untold = (key: string) => key;

test('a shelf is asked for in the words that narrow it', () => {
  const facets = { audience: ['child', 'student'], register: [] };
  const about = { uiLanguage: 'en', visualFormat: 'doc', manual: true };
  // The 100 letters lose their leading spaces and are then cut to 80. The empty `register` is left
  // out of the address.
  const popular = shelfRequest({ kind: 'popular', ...about }, facets, `  ${'a'.repeat(100)}`, 12, 6);
  const query = new URLSearchParams(popular.path.split('?')[1]);
  expect(Object.fromEntries(query)).toEqual({
    limit: '6',
    offset: '12',
    uiLanguage: 'en',
    visualFormat: 'doc',
    manual: '1',
    q: 'a'.repeat(80),
    audience: 'child,student',
  });
  // A search sends its facets whole in the body, the empty `register` included, and text made only
  // of spaces adds no `q`.
  expect(shelfRequest({ kind: 'search', prompt: 'Bees', ...about }, facets, '   ', 0, 6)).toEqual({
    method: 'POST',
    path: '/templates/search',
    body: { prompt: 'Bees', limit: 6, offset: 0, facets, ...about },
  });
});

test('chips stand for several values, and for no more than they change', () => {
  const facets = {
    audience: [
      { value: 'adult', count: 4 },
      { value: 'child', count: 1 },
      { value: 'teen', count: 1 },
    ],
    background: [{ value: 'dark', count: 1 }],
  };
  const offered = (total?: number) => smartChips(facets, total).map(({ id, count }) => `${id} ${count}`);
  expect(offered()).toEqual(['everybody 4', 'school 2']);
  // A chip that matches all 4 designs would narrow nothing, so it goes once the total is known.
  expect(offered(4)).toEqual(['school 2']);
  const [everybody, work, , , calm] = SMART_CHIPS;
  // Read from the inside out: everybody, then work, which takes its place, then calm, which stands
  // beside it.
  const both = withChip(calm!, withChip(work!, withChip(everybody!, {})));
  expect(SMART_CHIPS.filter((chip) => isChipOn(chip, both)).map(({ id }) => id)).toEqual(['work', 'calm']);
  // Pressing work a second time takes it off and leaves only what calm had set.
  expect(Object.keys(withChip(work!, both))).toEqual(['artDirection']);
});

test('designs that share a name are told apart by what differs first', () => {
  const kit = (slug: string, displayName: string, facets: Partial<DesignKit>): DesignKit => ({
    slug,
    displayName,
    previewUrl: '',
    ...facets,
  });
  // The two named Linen agree on `register`, so `audience` decides. Slate is alone and needs no
  // addition; the two named Same differ on no axis and keep the bare name.
  const labels = disambiguate(
    [
      kit('a', 'Linen', { register: 'business', audience: 'adult' }),
      kit('b', 'Linen', { register: 'business', audience: 'early-reader' }),
      kit('c', 'Slate', {}),
      kit('d', 'Same', { mode: 'dark' }),
      kit('e', 'Same', { mode: 'dark' }),
    ],
    untold,
  );
  expect([...labels.values()]).toEqual(['Linen · Adult', 'Linen · Early reader', 'Slate', 'Same', 'Same']);
  expect(facetValueText(() => 'Für Kinder', 'audience', 'child')).toBe('Für Kinder');
});

// The rows stand on either side of the limit: 48 is not enough, 49 is, unless the movement along
// is longer.
test.each([
  [48, 0, 0],
  [-49, 10, 1],
  [49, -10, -1],
  [49, 60, 0],
])('a swipe by %d across and %d along', (across, along, step) => {
  expect(swipeStep({ x: 100, y: 100 }, { x: 100 + across, y: 100 + along })).toBe(step);
  expect(swipeStep(null, { x: 100 + across, y: 100 })).toBe(0);
});
