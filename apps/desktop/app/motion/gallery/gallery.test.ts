import { expect, it, vi } from 'vitest';
import { mediaRawUrl } from '#shared/files/media-address.ts';
import { classifyDrawError, findLandedDraw } from './draw.ts';
import { explainerToMedia, type GalleryMedia, type MediaItem } from './media-item.ts';
import { mediaSearch } from './media-search.ts';
import { foldPlacedCopies } from './placed-copies.ts';
import { youtubeThumbUrl } from './thumbnails.ts';

/**
 * The title doubles as the address, so a result can be told apart by either.
 */
const picture = (title: string): MediaItem => ({ type: 'image', url: title, title });

/** Each search is answered by the test, in any order. */
function searching(mediaType: GalleryMedia = 'image') {
  // From each query to the function that answers it. A query gets in here at the moment it is
  // sent, so the keys also show what has been asked.
  const asked = new Map<string, (provider: string, ...titles: string[]) => void>();
  const importFromUrl = vi.fn();
  const search = mediaSearch({
    mediaType,
    importFromUrl,
    onBegin() {},
    search: (query) =>
      new Promise((resolve) =>
        asked.set(query, (provider, ...titles) => resolve({ provider, results: titles.map(picture) })),
      ),
  });
  return { ...search, asked, importFromUrl };
}

it('shows only what answers the last query', async () => {
  const { runSearch, asked, state } = searching();
  // The space after 'boats' is gone by the time it is asked, as the next line relies on.
  const runs = [runSearch('boat'), runSearch('boats ')];
  // The later query is answered first. The answer to 'boat' then arrives last and must not replace
  // it.
  asked.get('boats')!('samples', 'two');
  asked.get('boat')!('samples', 'one');
  await Promise.all(runs);
  expect(state.get()).toMatchObject({ outcome: 'ok', isSearching: false, results: [{ title: 'two' }] });
});

it.each([
  ['rate-limited', [], 'limited'],
  ['error', [], 'failed'],
  ['unknown', [], 'empty'],
])('an answer of %j is told as what it is', async (provider, titles, outcome) => {
  // All three answers have no results; the provider alone makes the difference. 'error' is what
  // `searchMedia` gives for a failure, 'unknown' what it gives when the service names nobody.
  const { runSearch, asked, state } = searching();
  const run = runSearch('boat');
  asked.get('boat')!(provider, ...titles);
  await run;
  expect(state.get().outcome).toBe(outcome);
});

it('searches when the person rests, and fetches a picture only from a confirmed address', () => {
  vi.useFakeTimers();
  const { scheduleSearch, asked, importFromUrl } = searching();
  // Each text starts the wait again, so three of them lead to one search.
  for (const typed of ['b', 'bo', 'boat']) scheduleSearch(typed);
  // The wait is 350 ms: nothing is sent after 349, and the search goes out with one more.
  vi.advanceTimersByTime(349);
  expect(asked.size).toBe(0);
  vi.advanceTimersByTime(1);
  expect([...asked.keys()]).toEqual(['boat']);
  // A scheme in capitals counts as an address too. Typed without confirming, it isn't fetched
  // however long the person rests.
  scheduleSearch('HTTPS://a.test/b.png');
  vi.runAllTimers();
  expect(importFromUrl).not.toHaveBeenCalled();
  scheduleSearch('HTTPS://a.test/b.png', true);
  expect(importFromUrl).toHaveBeenCalledWith('HTTPS://a.test/b.png');
  // Still just 'boat': the address was fetched and not searched for as well.
  expect(asked.size).toBe(1);
  const films = searching('video');
  // For films an address isn't fetched but goes to the search like any other words.
  films.scheduleSearch('https://a.test/b', true);
  expect([...films.asked.keys()]).toEqual(['https://a.test/b']);
  // The fake clock would otherwise stay in place for the tests after this one.
  vi.useRealTimers();
});

it('shows each film of an explainer once, and none that the list has already', () => {
  // The spaces around the path go, the blank title gives way to the file's name, and 61.6 seconds
  // become 62.
  const listed = explainerToMedia({ filePath: ' w/How hearts beat.html ', title: ' ', seconds: 61.6 })!;
  expect(listed).toMatchObject({ title: 'How hearts beat', seconds: 62 });
  expect(explainerToMedia({ filePath: 'w/notes.md' })).toBeNull();
  expect(explainerToMedia({ filePath: 'w/a.HTM', seconds: 0 })).not.toHaveProperty('seconds');
  // Its film can't be recognised by the path, which says 'Talk (2)'; the title is what leads to
  // 'how-planes-fly'.
  const renamed = explainerToMedia({ filePath: 'w/Talk (2)/index.html', title: 'How planes fly' })!;
  const files = [
    'how-planes-fly.0123abcd.landscape.mp4',
    ...['jet.0123abcd.short.mp4', 'boat.mp4', 'jet.0123abcd.landscape.mp4', 'jet.0123abcd.portrait.mp4'],
    ...['how-hearts-beat.0123abcd.landscape.mp4', 'jet.ffffffff.round.mp4'],
  ];
  const scanned = files.map((name) => ({ path: `w/media/${name}` }));
  // Seven files become three. The films of the two explainers go, as they are listed already. The
  // three shapes of 'jet.0123abcd' become one, with the landscape file as its address and the
  // place of the first. 'jet.ffffffff' has another mark and stays by itself.
  expect(foldPlacedCopies(scanned, [listed, renamed], (path) => path)).toMatchObject([
    {
      url: 'w/media/jet.0123abcd.landscape.mp4',
      thumbnailUrl: 'w/media/jet.0123abcd.poster.jpg',
      title: 'Jet',
    },
    { url: 'w/media/boat.mp4', title: 'boat.mp4' },
    { url: 'w/media/jet.ffffffff.round.mp4', source: 'generated' },
  ]);
});

it.each([
  ['w/a/media/red-boat.png', true],
  ['w/a/media/red-boat-2.WEBP', true],
  ['w/a/media/old/red-boat.png', false],
  ['w/a/media/red-boats.png', false],
  ['w/a/media/red-boat-1.png', false],
])('of a drawing of a red boat, %s is it: %s', (key, isIt) => {
  // Goes through the real address builder, so reading the key back out of an address is tested
  // along with the name.
  const after = [{ type: 'image' as const, title: '', url: mediaRawUrl(key) }];
  // 'red-boat-1.png' has the right name and folder but was there before, which alone rules it out.
  expect(findLandedDraw(['w/a/media/red-boat-1.png'], after, 'w/a/', 'Red boat!') !== null).toBe(isIt);
});

it.each([
  [403, '', 'denied'],
  [429, '', 'busy'],
  [400, 'That is a Real named thing', 'vetoed'],
  [400, 'Too short', 'failed'],
  [502, '', 'transport'],
  [undefined, '', 'transport'],
  [500, '', 'failed'],
])('a drawing that ends with %s %j is %s', (status, message, problem) => {
  // The two rows with 400 differ in their message, and 'Real' with a capital shows that case
  // doesn't matter.
  expect(classifyDrawError(status, message)).toBe(problem);
});

it.each([
  ['https://youtu.be/abc123?t=4', 'abc123'],
  ['https://www.youtube.com/watch?v=abc123', 'abc123'],
  ['https://www.youtube-nocookie.com/embed/abc123', 'abc123'],
  ['https://youtube.com/feed', null],
  ['https://nottube.com/watch?v=abc123', null],
  ['no address', null],
])('%s has the still of %s', (address, id) => {
  // A null id stays null through the `&&`; otherwise the address of the still is built around it.
  expect(youtubeThumbUrl(address)).toBe(id && `https://img.youtube.com/vi/${id}/mqdefault.jpg`);
});
