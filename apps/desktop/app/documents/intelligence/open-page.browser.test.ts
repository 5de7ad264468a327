/*
 * Runs the modules around an open page against parsed documents and a mocked fetch, from the
 * language of a page to the notice about a check. The tables feed one input at a time to a
 * function and compare its result. The two tests of the page watch drive it through fake timers,
 * with a page object whose place or document is changed midway, so the order of these changes and
 * of the clock's steps matters. They end the watch before they give back the real fetch and clock.
 */
import { expect, it, vi } from 'vitest';
import { parsePage } from '#shared/page/dom/parsed-html.ts';
import { checkNotice } from '../checks/check-notice.ts';
import { askJob } from './ask-job.ts';
import { isLinkedAlready, linkedGroups, linkedGroupsOf } from './linked-groups.ts';
import { pageLocaleOf } from './page-words.ts';
import { watchPage } from './watch-page.ts';

// The whole tag is tried first, in lower case, so "ZH-TW" comes to "zh-tw". "pt-BR" has no entry
// of its own and falls back to "pt", while "zh-HK" goes to "yue" before the bare "zh" is
// considered.
it.each([
  ['zh-HK', 'yue'],
  ['pt-BR', 'pt'],
  ['ZH-TW', 'zh-tw'],
  ['xx', null],
  ['', null],
])('a page in %j is spoken of in %j', (lang, locale) => {
  expect(pageLocaleOf(parsePage(`<html lang="${lang}"><body></body></html>`))).toBe(locale);
});

const ITEM = {
  id: 'look-123',
  job: 'look',
  type: 'change',
  title: 'A',
  change: { kind: 'ai-edit', prompt: 'A' },
};

// In the first row only the item of the job that was asked for survives: the one of job "start"
// and the bare 7 are dropped. A throttled job asks for a retry even with status 200, and a null
// answer with 200 counts as an empty list, not as a failure.
it.each([
  [{ suggestions: [ITEM, { ...ITEM, job: 'start' }, 7], jobs: { look: 'ok' } }, 200, [ITEM]],
  [{ jobs: { look: 'throttled' } }, 200, 'retry'],
  [{ reason: 'throttled' }, 200, 'retry'],
  [{ reason: 'user-off' }, 200, 'stop'],
  [null, 200, []],
  [{}, 500, 'retry'],
  [{}, 403, 'stop'],
])('the answer %j with %i comes to %j', async (answer, status, outcome) => {
  const fetched = vi.spyOn(window, 'fetch').mockResolvedValue(Response.json(answer, { status }));
  const reading = { pagePath: 'a/b.html', kind: 'doc', title: '', text: 'Words', locale: 'en' } as const;
  expect(await askJob('look', reading)).toEqual(outcome);
  // One call even where the outcome is "retry": askJob reports that it should be tried again and
  // leaves the trying to its caller.
  expect(fetched).toHaveBeenCalledTimes(1);
  fetched.mockRestore();
});

it('a slide that could not be looked at is looked at later', async () => {
  vi.useFakeTimers();
  let status = 'ok';
  const looks: number[] = [];
  const fetched = vi.spyOn(window, 'fetch').mockImplementation(async (_address, init) => {
    const { jobs, slide } = JSON.parse(String(init?.body));
    if (jobs[0] === 'look') looks.push(slide);
    return Response.json({ suggestions: [], jobs: { [jobs[0]]: status } });
  });
  // Each attempt moves the fake clock on by two seconds and compares again, so the test doesn't
  // depend on the exact delay after which the watch asks.
  const looksAre = (slides: number[]) =>
    vi.waitFor(async () => {
      await vi.advanceTimersByTimeAsync(2000);
      expect(looks).toEqual(slides);
    });
  const doc = parsePage(
    '<section data-lumivex-slide><h1>The river</h1><p>It rises in spring, and floods the lower meadows.</p></section>',
  );
  // The watch reads this same object through place(), so changing active below moves the stage. It
  // counts from 0 while the request counts from 1: active 0 is asked about as slide 1.
  const place = { active: 0, count: 2 };
  const page = { filePath: 'a/b.html', readPage: () => doc, locale: () => 'en', place: () => place };
  const watch = watchPage({ ...page, changed: () => undefined }, vi.fn(), vi.fn());
  await looksAre([1]);
  place.active = 1;
  // The second slide is asked about once in vain. Once the status is "ok" again it must be asked
  // about a second time, which gives 1, 2, 2, and slide 1 isn't repeated.
  status = 'failed';
  watch.askAgain();
  await looksAre([1, 2]);
  status = 'ok';
  await looksAre([1, 2, 2]);
  watch.end();
  fetched.mockRestore();
  vi.useRealTimers();
});

it('a page that is written while nobody answers is read now and then, and not without end', async () => {
  vi.useFakeTimers();
  const fetched = vi.spyOn(window, 'fetch').mockImplementation(async () => Response.json({}, { status: 500 }));
  let doc = parsePage('<h1>The river</h1>');
  let reads = 0;
  const readPage = () => {
    reads++;
    return doc;
  };
  const page = { filePath: 'a/b.html', readPage, locale: () => 'en', place: () => null };
  const watch = watchPage({ ...page, changed: () => undefined }, vi.fn(), vi.fn());
  await vi.advanceTimersByTimeAsync(2000);
  doc = parsePage('<h1>The river</h1><p>It rises in spring, and floods the lower meadows.</p>');
  await vi.advanceTimersByTimeAsync(120_000);
  watch.end();
  fetched.mockRestore();
  vi.useRealTimers();
  // The lower bound shows that the watch goes on reading after a failure, the upper one that two
  // minutes of failures don't turn into constant polling.
  expect(reads).toBeGreaterThan(2);
  expect(reads).toBeLessThan(12);
});

// The label stands on just one of the two marks and still names the group. The unmarked "9 EUR" is
// no place of it, and the language "EN" is listed as "en".
it('lists each linked value with its places, and the pairs together', () => {
  const page = parsePage(`<p>At <b data-lx-var="a" data-lx-var-label="Price">9 EUR</b> each</p>
    <p>or <b data-lx-var="a">9 EUR</b>, not 9 EUR</p>
    <p data-lx-pair="p" data-lx-pair-lang="EN">Hello</p><p data-lx-pair="p" data-lx-pair-lang="es">Hola</p>`);
  const [price, pairs] = linkedGroupsOf(page);
  expect(price).toMatchObject({
    label: 'Price',
    value: '9 EUR',
    places: [{ before: 'At ' }, { after: ', not 9 EUR' }],
  });
  expect(pairs).toMatchObject({ kind: 'pairs', langs: ['en', 'es'], places: [{ pairId: 'p', text: 'Hello' }] });
  expect(linkedGroups(page)).toBe(2);
  const link = (spot: string) => ({ values: [{ label: 'Price', spots: [spot] }], pairs: [] });
  const proposal = (spot: string) =>
    ({ ...ITEM, change: { kind: 'link', link: link(spot), prompt: '' } }) as never;
  expect(isLinkedAlready(proposal('9 EUR'), page)).toBe(false);
  // Removes the text ", not 9 EUR", the last spot where the value stood without a mark. Until then
  // the proposal still had something to link, so it didn't count as done.
  page.querySelectorAll('p')[1]!.lastChild!.remove();
  expect(isLinkedAlready(proposal('9 EUR'), page)).toBe(true);
});

// The id joins the path and the job, as in "a.html#1", so an answer given to job 1 doesn't silence
// job 2. A check that is still running is shown even if its id was answered.
it('an answered notice stays away, and a new check brings a new one', () => {
  const fixed = (jobId: string) => ({ status: 'fixed', jobId, classes: [] });
  expect(checkNotice('a.html', fixed('1'), null, new Set())).toMatchObject({
    id: 'a.html#1',
    count: 1,
    reload: false,
  });
  expect(checkNotice('a.html', fixed('1'), null, new Set(['a.html#1']))).toBeNull();
  expect(checkNotice('a.html', fixed('2'), 'a.html', new Set(['a.html#1']))).toMatchObject({ reload: true });
  expect(checkNotice('a.html', { ...fixed('1'), status: 'verifying' }, null, new Set(['a.html#1']))).toEqual({
    kind: 'checking',
  });
});
