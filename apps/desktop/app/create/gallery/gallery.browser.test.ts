/*
 * Runs the gallery against a fetch that is answered by hand, so that replies can overtake one
 * another. A fresh gallery comes with its two stores, and the requests pile up in asked in the
 * order in which they were sent. The tests answer them by index and then read the picker, the
 * search or the callbacks. An index depends on the calls before it: one more request in between
 * shifts those that follow. The parked builds at the end are driven with mocks alone.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { DesignKit } from '#shared/service/designs.ts';
import { createStore } from '../../core/store.ts';
import { designGallery } from './design-gallery.ts';
import type { KitChoice, KitPickerState, KitSearchState } from './gallery-state.ts';
import { parkedBuilds } from './parked-builds.ts';
import { KIT_CHOICE_EARLY_TRIES } from './record-choice.ts';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

const kits = (...slugs: string[]): DesignKit[] =>
  slugs.map((slug) => ({ slug, displayName: slug, previewUrl: `/${slug}` }));

/** Each request waits until the test answers it, in whatever order. */
function openGallery() {
  // The gallery's closures push into this very array, so a test may empty it but can't replace it.
  const asked: { url: string; body: Record<string, unknown> | null; answer(value: unknown): void }[] = [];
  vi.stubGlobal('fetch', (url: string, { body }: { body?: string } = {}) => {
    return new Promise((resolve) => {
      // Null stands for a failure with status 500; anything else is a success with that value as
      // its JSON.
      const answer = (value: unknown) => resolve({ ok: value !== null, status: 500, json: async () => value });
      asked.push({ url, body: body ? JSON.parse(body) : null, answer });
    });
  });
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const picker = createStore<KitPickerState | null>(null);
  const search = createStore<KitSearchState | null>(null);
  const resumeParked = vi.fn();
  const host = { picker, search, streamOpen: () => false, resumeParked };
  const gallery = designGallery({ ...host, warmPicker: async () => {}, castReel: () => {} });
  // Reads the store anew at every call; undefined while no picker is open.
  const slugs = () => picker.get()?.results.map(({ slug }) => slug);
  return { asked, picker, search, resumeParked, gallery, slugs };
}

const open = async (found: ReturnType<typeof openGallery>, ...slugs: string[]) => {
  const offered = found.gallery.offerPopular('ws/Fair', { onChosen: () => {} });
  // The request is looked up right after the call, without an await: offerPopular has to send it
  // before it returns.
  found.asked.at(-1)!.answer({ enabled: true, results: kits(...slugs), matchCount: 9, hasMore: true });
  await offered;
};

test('of two offers only the last one opens, whichever is answered first', async () => {
  const found = openGallery();
  const [first, second] = ['ws/A', 'ws/B'].map((folder) =>
    found.gallery.offerPopular(folder, { onChosen: () => {} }),
  );
  // The second offer is answered first and opens ws/B. The answer for ws/A then comes too late and
  // must not replace it.
  found.asked[1]!.answer({ enabled: true, results: kits('b') });
  await second;
  found.asked[0]!.answer({ enabled: true, results: kits('a') });
  await first;
  expect(found.picker.get()).toMatchObject({ folderPath: 'ws/B', popular: true, prompt: '' });
  const onChosen = vi.fn();
  const none = found.gallery.offerPopular('ws/C', { onChosen });
  // Designs are switched off here: although a kit is in the answer, the caller hears null at once,
  // as if the person wanted no design.
  found.asked[2]!.answer({ enabled: false, results: kits('c') });
  await none;
  expect(onChosen).toHaveBeenCalledWith(null);
});

// Index 0 is the opening, 1 the further page, 2 the facet "child" and 3 the facet "adult". Number
// 3 is answered first, so 1 and 2 belong to a shelf that is gone.
test('what comes late for a shelf that has changed since is dropped', async () => {
  const found = openGallery();
  await open(found, 'a', 'b');
  const more = found.gallery.loadMore();
  const refined = found.gallery.refine({ audience: ['child'] });
  // The new facets and the busy mark are in the state before any answer has come.
  expect(found.picker.get()).toMatchObject({ busy: true, selectedFacets: { audience: ['child'] } });
  const again = found.gallery.refine({ audience: ['adult'] });
  found.asked[3]!.answer({ results: kits('x'), hasMore: true, matchCount: 3 });
  await again;
  found.asked[1]!.answer({ results: kits('c'), hasMore: true });
  found.asked[2]!.answer({ results: kits('late') });
  await Promise.all([more, refined]);
  expect(found.slugs()).toEqual(['x']);
  // loadingMore has to be false as well, although the page that it stood for was dropped;
  // otherwise the shelf would seem to load for good.
  expect(found.picker.get()).toMatchObject({ busy: false, loadingMore: false, hasMore: true, matchCount: 3 });

  const next = found.gallery.loadMore();
  // The page overlaps with what is shown: x is known already, so y alone is added.
  found.asked[4]!.answer({ results: kits('x', 'y'), hasMore: true });
  await next;
  expect(found.slugs()).toEqual(['x', 'y']);
  const known = found.gallery.loadMore();
  // A page that brings nothing new ends the list even though the service says there is more.
  // Otherwise the same page could be asked for again and again.
  found.asked[5]!.answer({ results: kits('x'), hasMore: true });
  await known;
  expect(found.picker.get()).toMatchObject({ hasMore: false });
  const failed = found.gallery.refine({});
  // A failed refinement leaves the designs that were there.
  found.asked[6]!.answer(null);
  await failed;
  expect(found.slugs()).toEqual(['x', 'y']);
});

test('a choice waits for a build that is about to begin, and takes up one that has stopped', async () => {
  vi.useFakeTimers();
  const found = openGallery();
  const answerAll = async (reason: string) => {
    // The length is read again in every round. A second of fake time is the pause between two
    // early tries, so a repeated request is in the array before the loop looks for it.
    for (let at = 0; at < found.asked.length; at++) {
      found.asked[at]!.answer({ ok: false, reason });
      await vi.advanceTimersByTimeAsync(1000);
    }
  };
  // Not awaited: it can't settle before answerAll has replied and moved the clock.
  void found.gallery.recordChoice('ws/Fair', 'report', { theme: { colour: 'sea' } });
  await answerAll('no-job');
  // The first request counts as a try: one and seven repeats make eight. Then it gives up, without
  // taking the build for a parked one.
  expect(found.asked).toHaveLength(KIT_CHOICE_EARLY_TRIES);
  expect(found.asked[0]!.body).toEqual({ folderPath: 'ws/Fair', slug: 'report', theme: { colour: 'sea' } });
  expect(found.resumeParked).not.toHaveBeenCalled();
  found.asked.length = 0;
  void found.gallery.recordChoice('ws/Fair', null);
  // "parked" is not an early answer, so nothing is repeated and the build is taken up at once,
  // here without a design.
  await answerAll('parked');
  expect(found.resumeParked).toHaveBeenCalledWith('ws/Fair', null);
});

test('a design that is chosen without a connection reaches the build later', async () => {
  const found = openGallery();
  // Keeps the stub that records requests. The failing one that takes its place records nothing, so
  // asked holds just the try that gets through.
  const online = fetch;
  vi.stubGlobal('fetch', async () => {
    throw new TypeError('Failed to fetch');
  });
  void found.gallery.recordChoice('ws/Fair', 'report');
  // Leaves the first try time to fail. The working stub must be back before the "online" event, or
  // the next try would fail, too.
  await new Promise((resolve) => setTimeout(resolve, 20));
  vi.stubGlobal('fetch', online);
  window.dispatchEvent(new Event('online'));
  await expect.poll(() => found.asked.map(({ body }) => body?.slug)).toEqual(['report']);
});

test('only a build that waits for the choice is stopped with the gallery', async () => {
  const found = openGallery();
  await open(found, 'a');
  // An open gallery alone holds up no build, so there is no folder to stop.
  expect(found.gallery.cancel()).toBeNull();
  found.gallery.awaitChoice('ws/Fair');
  // The first cancel hands over the folder and forgets it; the second finds nothing.
  expect([found.gallery.cancel(), found.gallery.cancel()]).toEqual(['ws/Fair', null]);
});

test('samples are gathered page after page, as long as the search is on', async () => {
  const found = openGallery();
  // The search has to be on before the gathering starts: null in this store means that it is over.
  found.search.set({ samples: [] });
  const gathered = found.gallery.gatherSamples({ audience: 'child' }, new AbortController().signal);
  const answer = async (at: number, ...slugs: string[]) => {
    found.asked[at]!.answer({ results: kits(...slugs), total: 9, matched: 2, hasMore: true });
    // Goes on when the next request is out, or at once when the search has been closed and no
    // further one is expected.
    await vi.waitFor(() => expect(found.asked.length > at + 1 || !found.search.get()).toBe(true));
  };
  await answer(0, 'a', 'b');
  await answer(1, 'b', 'c');
  expect(found.search.get()).toMatchObject({ total: 9, matched: 2, facetLabel: 'child' });
  expect(found.search.get()!.samples.map(({ slug }) => slug)).toEqual(['a', 'b', 'c']);
  // The offset grows by the page size of 6, not by the designs received: 0, 6, 12, though each
  // answer held two.
  expect(found.asked[2]!.url).toContain('offset=12');
  found.search.set(null);
  // This answer says that there is more, but the search is closed: d is dropped and no fourth
  // request follows.
  await answer(2, 'd');
  await gathered;
  expect([found.asked.length, found.search.get()]).toEqual([3, null]);
});

test('a parked build goes on with a design, without one, or stays as it is', () => {
  const resume = vi.fn();
  let choose: (choice: KitChoice | null) => void = () => {};
  const offerDesigns = vi.fn((_folder: string, _title: string, onChosen: typeof choose) => {
    choose = onChosen;
  });
  const builds = parkedBuilds({ offerDesigns, resume });
  const run = { id: 'r', filePath: 'ws/Fair/index.html' };
  // Without a folder or file path there is no folder to build in, so nothing is offered.
  builds.chooseDesign({ id: 'r' });
  expect(offerDesigns).not.toHaveBeenCalled();
  builds.chooseDesign(run);
  // Closing the gallery leaves the build parked; the same callback can still bring a design
  // afterwards.
  choose(null);
  expect(resume).not.toHaveBeenCalled();
  choose({ slug: 'report' });
  builds.buildNow({ ...run, title: 'Our fair' });
  builds.resumeWithPick('ws/Fair', null);
  // The folder comes from the file's path. Without a title the whole path serves as one, whereas
  // resumeWithPick uses the last part, "Fair", and knows no run id.
  expect(resume.mock.calls).toEqual([
    ['ws/Fair', 'ws/Fair', { slug: 'report' }, 'r'],
    ['ws/Fair', 'Our fair', null, 'r'],
    ['ws/Fair', 'Fair', null],
  ]);
});
