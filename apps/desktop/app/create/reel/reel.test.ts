import { expect, test, vi } from 'vitest';
import type { DesignKit } from '#shared/service/designs.ts';
import { dealReel } from './deal.ts';
import { pickDirections } from './directions.ts';
import { createReelFeed } from './feed.ts';
import { planReelPages, spreadOffsets } from './plan.ts';
import { type ReelReading, reelQueries } from './queries.ts';

/** "a" is a kit named "A"; "b=A" another one of that name; ":business/adult/poster/dark" says what it is like. */
function kits(written: string): DesignKit[] {
  return written.split(' ').map((one) => {
    const [names = '', facets = ''] = one.split(':');
    const [slug = '', name = slug.toUpperCase()] = names.split('=');
    const [register, audience, artDirection, mode] = facets.split('/');
    return { slug, displayName: name, previewUrl: `/${slug}`, register, audience, artDirection, mode };
  });
}
const slugs = (list: readonly DesignKit[]) => list.map(({ slug }) => slug).join(' ');

test.each<[ReelReading, string]>([
  [
    { register: 'business', audience: 'adult' },
    'business/professional business/adult technical/professional editorial/professional editorial/adult elegant/adult',
  ],
  [{ register: 'business', audience: 'child' }, 'business/child technical/child editorial/child business/-'],
  [{ register: 'playful' }, 'playful/- friendly/- bold/-'],
  [{ audience: 'teen' }, '-/teen'],
  [{ audience: 'scholar' }, 'academic/scholar business/professional editorial/adult'],
  [{ register: 'baroque', audience: 'everyone' }, 'business/professional editorial/adult elegant/adult'],
])('for %j the reel looks for %s', (reading, expected) => {
  const queries = reelQueries(reading).map(({ register = '-', audience = '-' }) => `${register}/${audience}`);
  expect(queries.join(' ')).toBe(expected);
});

test.each([
  [[0, 30, 5], 4, '1:0 2:0 1:10 1:18'],
  [[0, Number.NaN, 'x'], 4, ''],
  [[12], 4, '0:0'],
  [[100, 100], 3, '0:0 1:0 0:50'],
])('of %j results %i pages are read: %s', (counts, pages, expected) => {
  const plan = planReelPages(counts, { pages, pageSize: 12, rand: () => 0 });
  expect(plan.map(({ query, offset }) => `${query}:${offset}`).join(' ')).toBe(expected);
});

test('pages lie all over a list, and never beyond its end', () => {
  expect(spreadOffsets(20, { pages: 2, pageSize: 12, rand: () => 0.99 })).toEqual([0, 8]);
  expect(spreadOffsets(100, { pages: 2, pageSize: 12, rand: () => 0.999 })).toEqual([37, 87]);
});

test.each([
  ['a b c d e', 3, 'a d | b e | c'],
  ['a=X b=X c=X', 3, 'a b c |  | '],
  ['a=X b=X c d', 3, 'a b | c | d'],
  ['a a b', 1, 'a | b | '],
])('%s are dealt as %s', (faces, perSlot, expected) => {
  expect(dealReel(kits(faces), 3, perSlot).map(slugs).join(' | ')).toBe(expected);
});

test('a design without a page is not dealt', () => {
  const [a, b] = kits('a b') as [DesignKit, DesignKit];
  expect(dealReel([{ ...a, previewUrl: '' }, b]).map(slugs)).toEqual(['b', '', '']);
});

test.each([
  ['a:business b:business', {}, 'a b'],
  ['a:business/adult b:business/adult c:bold/child d:bold/adult e:bold/adult', {}, 'a d b'],
  ['a:x/adult/poster b:x/adult/poster c=A:y/adult/classic d:x/adult/minimal', {}, 'a c d'],
  ['a:x//poster b:y//poster c:x//poster/dark d:x//minimal', {}, 'a b d'],
  ['a b c d', { inRankOrder: true, count: 2 }, 'a b'],
  ['a b c d e', { exclude: new Set(['a', 'c']) }, 'b d e'],
  ['a=A b=A c=A d=A', {}, 'a b c'],
  ['a b c d e f', { count: 5 }, 'a b c d e'],
])('of %s, %j', (ranked, options, expected) => {
  expect(slugs(pickDirections(kits(ranked), options))).toBe(expected);
});

test('only the newest search is heard, and nothing changes once the sheets know where to land', () => {
  const feed = createReelFeed();
  const old = feed.reset();
  const run = feed.reset();
  const [first, second] = [kits('a'), kits('b')];
  feed.setFaces(old, first, 'open');
  feed.setFaces(run, [], 'open');
  expect(feed.get()).toEqual({ run });

  expect([feed.cast(old, 'open'), feed.cast(run, 'open'), feed.cast(run, 'open')]).toEqual([
    false,
    true,
    false,
  ]);
  feed.setFaces(run, first, 'open');
  feed.setFaces(run, second, 'open');
  expect(feed.get().faces).toBe(first);
  feed.cast(run, 'read');
  feed.setFaces(run, second, 'read');
  expect(feed.get().faces).toBe(second);

  feed.setLanding(run, first);
  expect(feed.cast(run, 'late')).toBe(false);
  feed.setFaces(run, first, 'late');
  expect(feed.get()).toEqual({ run, faces: second, facesKind: 'read', landing: first });
});

test('whoever waits for the landing is woken by it, or at the cap; a new search wakes nobody early', async () => {
  vi.useFakeTimers();
  const feed = createReelFeed();
  const woken: string[] = [];
  const wait = (name: string) => void feed.waitLanded(1000).then(() => woken.push(name));
  wait('lost');
  feed.reset();
  wait('landed');
  feed.markLanded();
  await vi.advanceTimersByTimeAsync(999);
  expect(woken).toEqual(['landed']);
  await vi.advanceTimersByTimeAsync(1);
  expect(woken).toEqual(['landed', 'lost']);
  vi.useRealTimers();
});
