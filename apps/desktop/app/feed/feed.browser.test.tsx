// The feed's screen over a service that answers as each test says.
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { type FeedAnswer, type FeedItem, TOP_COUNT } from '#shared/service/feed.ts';
import { KNOWN_ACCOUNT_KEY } from '../core/account/prior-session.ts';
import { NoticeHost } from '../core/kit/notices/notice-host.tsx';
import { clearAuthToken } from '../core/session/auth-token.ts';
import { session } from '../core/session/session.ts';
import { PENDING_KIND_KEY, PENDING_PROMPT_KEY } from '../create/onboarding/feed-stash.ts';
import { siteHost } from '../marketing/frame/site-host.ts';
import { loadSafety } from '../reader-safety/reader-safety.ts';
import { toggleLike } from './cards/likes.ts';
import { FeedHome, FeedScreen } from './feed-screen.tsx';
import { getLikeAnonId, LIKE_ANON_KEY } from './like-id.ts';
import { ensureToken } from './start/guest-token.ts';

/**
 * An object goes out as JSON with status 200, and a promise holds the response back until the test
 * settles it. With undefined the service refuses: status 500 and an empty object.
 */
type Answer = object | Promise<object> | undefined;

/** By what the address has in it; null fails. */
let answers: [has: string, answer: () => Answer | null][] = [];
/**
 * Each request in the order it was made, as method and path, also those that no entry in `answers`
 * matches.
 */
let asked: string[] = [];

const item = (slug: string, more: Partial<FeedItem> = {}): FeedItem => ({
  slug,
  publicId: `page-${slug}`,
  title: `Page ${slug}`,
  category: 'events',
  url: 'about:blank',
  picture: null,
  likedByMe: false,
  likeCount: 0,
  publishedAt: '',
  author: { id: 'ben', displayName: 'Ben', avatarUrl: null },
  ...more,
});
/**
 * One page for each character: list('ab') holds the pages a and b. `cards` joins slugs into the
 * same kind of string, so the two can be compared directly.
 */
const list = (slugs: string, more: Partial<FeedAnswer> = {}): FeedAnswer => ({
  items: [...slugs].map((slug) => item(slug)),
  ...more,
});

beforeEach(async () => {
  localStorage.clear();
  sessionStorage.clear();
  clearAuthToken();
  session.set({ user: null, authChecked: true });
  asked = [];
  answers = [];
  vi.spyOn(window, 'fetch').mockImplementation(async (address, options) => {
    // All up to and including "/api/v1" is cut off, so a plain request for the feed reads "GET
    // /feed?limit=…". An address without that part, such as about:blank, stays whole behind its
    // method.
    const route = `${options?.method ?? 'GET'} ${String(address).replace(/^.*\/api\/v1/, '')}`;
    asked.push(route);
    // The first entry that fits wins. A narrow one like 'cursor=next' therefore has to stand
    // before 'GET /feed', which its route contains as well, and a later `unshift` overrides what
    // was there.
    const found = answers.find(([has]) => route.includes(has));
    const answer = found ? found[1]() : {};
    // A rejected fetch is what the browser gives without a connection; a refusal by the service is
    // the 500 below. The screen has to cope with both, so tests can choose either.
    if (answer === null) throw new TypeError('no connection');
    const body = await answer;
    return Response.json(body ?? {}, { status: body ? 200 : 500 });
  });
  // Comes after fetch is replaced, so that any request it makes meets the answers above and not
  // the network.
  await loadSafety(false);
});
afterEach(() => {
  // The preload hangs on the window, which all tests here share; left there, it could give the
  // next test a list it never set.
  delete window.__qzFeedPreload;
  cleanup();
  vi.restoreAllMocks();
});

/**
 * Slugs in the order of the document, within one part of the screen. A part that isn't there gives
 * '', the same as one without cards.
 */
const cards = (place: string) =>
  [...document.querySelectorAll<HTMLElement>(`[data-testid="${place}"] [data-slug]`)]
    .map((card) => card.dataset.slug)
    .join('');
const requests = (has: string) => asked.filter((route) => route.includes(has));

test('the early list is shown at once, and what was asked for this visitor replaces it', async () => {
  // Stays open until the test resolves it, which leaves time to see the early list alone on the
  // screen.
  const own = Promise.withResolvers<object>();
  answers = [[`limit=${TOP_COUNT}&lang`, () => own.promise]];
  window.__qzFeedPreload = { lang: 'en', list: Promise.resolve(list('a')) };
  render(<FeedScreen />);
  await expect.poll(() => cards('feed-top')).toBe('a');
  own.resolve(list('b'));
  await expect.poll(() => cards('feed-top')).toBe('b');
  // The list is taken out of the preload object when it is used, so a later screen can't show it a
  // second time.
  expect(window.__qzFeedPreload!.list).toBeNull();
});

test.each([
  ['another language', 'fr', undefined],
  ['the examples', 'en', 'demos' as const],
])('an early list for %s stays where it is', async (_, lang, mode) => {
  // Kept in a variable of its own, because the last line asks whether this very object was
  // touched: a list that doesn't fit must not be used up.
  const early = { lang, list: Promise.resolve(list('a')) };
  window.__qzFeedPreload = early;
  answers = [['GET /feed', () => list('b')]];
  render(<FeedScreen mode={mode} />);
  await expect.poll(() => cards('feed-top')).toBe('b');
  expect(early.list).not.toBeNull();
});

test('a list that failed is no empty one, and comes with another try', async () => {
  answers = [['GET /feed', () => null]];
  render(<FeedScreen mode="demos" />);
  // More than one part of the screen may offer another try, so the first is taken. Without it the
  // locator would fail on two matches.
  await expect.element(page.getByTestId('feed-retry').first()).toBeVisible();
  answers = [['GET /feed', () => list('a')]];
  await page.getByTestId('feed-retry').first().click();
  await expect.poll(() => cards('feed-top')).toBe('a');
});

test('a further part of the list that was refused comes with another try', async () => {
  answers = [
    ['cursor=next', () => undefined],
    ['GET /feed', () => list('a', { nextCursor: 'next' })],
  ];
  render(<FeedScreen mode="demos" />);
  const retry = page.getByTestId('feed-retry');
  await expect.element(retry).toBeVisible();
  // Goes in front of the entry that refuses, so the same cursor now succeeds. The grid then has to
  // read 'ab': the first part stays and the further one is added behind it.
  answers.unshift(['cursor=next', () => list('b')]);
  await retry.click();
  await expect.poll(() => cards('feed-grid')).toBe('ab');
});

// The first part brings a and cursor 1; that brings a again and cursor 2; only that one brings b.
// Nobody presses anything in between, so a part without news must not end the loading, and a must
// not appear twice.
test('the list goes on behind a part that brought only known pages', async () => {
  answers = [
    ['cursor=2', () => list('b')],
    ['cursor=1', () => list('a', { nextCursor: '2' })],
    ['GET /feed', () => list('a', { nextCursor: '1' })],
  ];
  render(<FeedScreen mode="demos" />);
  await expect.poll(() => cards('feed-grid')).toBe('ab');
});

test('a page that somebody tries stays open when another list comes', async () => {
  const own = Promise.withResolvers<object>();
  answers = [[`limit=${TOP_COUNT}&lang`, () => own.promise]];
  window.__qzFeedPreload = { lang: 'en', list: Promise.resolve(list('a')) };
  render(<FeedScreen />);
  await page.getByTestId('feed-try').click();
  // The element itself is kept, not the locator. If the screen built the frame anew, the page in
  // it would start over, and the comparison at the end would see another element under the same
  // test id.
  const live = page.getByTestId('feed-live').element();
  own.resolve(list('ba'));
  // The early list had one page and this one has two, so the button for the next page shows that
  // the new list has arrived. Only then does the comparison mean something.
  await expect.element(page.getByTestId('feed-top-next')).toBeVisible();
  expect(page.getByTestId('feed-live').element()).toBe(live);
});

test('of two categories that are pressed, only the second one’s pages show, however late the first answers', async () => {
  const late = Promise.withResolvers<object>();
  const categories = [
    { category: 'events', count: 1 },
    { category: 'knitting', count: 2 },
  ];
  answers = [
    ['category=events', () => late.promise],
    ['category=knitting', () => list('k')],
    ['GET /feed', () => list('a', { categories })],
  ];
  render(<FeedScreen mode="demos" />);
  await page.getByRole('button', { name: 'Events 1' }).click();
  // The dictionary has no word for it.
  await page.getByRole('button', { name: 'knitting 2' }).click();
  await expect.poll(() => cards('feed-grid')).toBe('k');
  late.resolve(list('e'));
  // An answer that is dropped leaves no trace to wait for, and polling for 'k' would succeed at
  // once. A fixed pause gives the late list its chance to do harm.
  await new Promise((done) => setTimeout(done, 50));
  expect(cards('feed-grid')).toBe('k');
  // Pressing the chosen category again gives it up, and the whole list is back.
  await page.getByRole('button', { name: 'knitting 2' }).click();
  await expect.poll(() => cards('feed-grid')).toBe('a');
});

test.each(['feed', 'demos'] as const)(
  'without the gallery, the %s has only the field for a page of one’s own',
  async (mode) => {
    answers = [['GET /feed', () => ({ items: [], galleryDisabled: true })]];
    render(<FeedScreen mode={mode} />);
    await expect.element(page.getByTestId('feed-prompt')).toBeVisible();
    await expect.element(page.getByText(/writes a first version\. Then change every word/)).toBeVisible();
    await expect.element(page.getByTestId('feed-discover')).not.toBeInTheDocument();
  },
);

// The page a stands both at the top and in the grid, hence two buttons for one page. The first
// press raises 0 to 1 in both before the service answers. The second finds the request still open
// and is ignored, else both would read '0 false'. The answer then puts its own count, 8, in place
// of the guess.
test('a page is liked wherever it stands; two presses ask once, and a refusal takes it back', async () => {
  const sent = Promise.withResolvers<object>();
  answers = [
    ['/like', () => sent.promise],
    ['GET /feed', () => list('a')],
  ];
  render(<FeedScreen mode="demos" />);
  const likes = page.getByTestId('feed-like');
  await expect.poll(() => likes.elements().length).toBe(2);
  const shown = () =>
    likes.elements().map((one) => `${one.lastElementChild?.textContent} ${one.getAttribute('aria-pressed')}`);
  await likes.first().click();
  await likes.last().click();
  expect(shown()).toEqual(['1 true', '1 true']);
  sent.resolve({ liked: true, likeCount: 8 });
  await expect.poll(shown).toEqual(['8 true', '8 true']);
  expect(requests('/like')).toHaveLength(1);
  // Now the request fails on the way. Whatever the press changed has to be undone, back to the
  // count and state from before it.
  answers.unshift(['/like', () => null]);
  await likes.first().click();
  await expect.poll(shown).toEqual(['8 true', '8 true']);
});

// The page is liked by this visitor though its count is 0, so a plain subtraction would give -1.
// Both changes are recorded, the one made ahead of the answer and the one made with it, and each
// must leave 0.
test('a count never falls below nothing', async () => {
  let shown = item('a', { likedByMe: true, likeCount: 0 });
  const seen: number[] = [];
  const places = {
    find: () => shown,
    patch: (change: (one: FeedItem) => FeedItem) => {
      shown = change(shown);
      seen.push(shown.likeCount);
    },
  };
  answers = [['/like', () => ({ liked: false, likeCount: 0 })]];
  await toggleLike('a', () => places, new Set());
  expect(seen).toEqual([0, 0]);
});

test('a page for adults is covered: its card opens nothing but the question', async () => {
  answers = [['GET /feed', () => ({ items: [item('a', { mature: true })] })]];
  render(<FeedScreen mode="demos" />);
  await page.getByTestId('mature-show').first().click();
  // The press has only brought up the question. After the yes the page opens without a second
  // press on its card.
  await expect.element(page.getByTestId('feed-live')).not.toBeInTheDocument();
  await page.getByTestId('age-yes').click();
  await expect.element(page.getByTestId('feed-live')).toBeInTheDocument();
});

test('whoever reports a page of their own is asked first what they want', async () => {
  answers = [
    ['/report', () => ({})],
    ['GET /feed', () => list('a')],
    ['about:blank', () => ({ page: '<p>Buy my pills</p>' })],
  ];
  // 'ben' is also the author that `item` gives each page, which makes the reported page the
  // visitor's own. That is why the menu has no entry for blocking its author.
  await loadSafety(true, 'ben');
  render(<FeedScreen mode="demos" />);
  await page.getByTestId('feed-card-more').first().click();
  await expect.element(page.getByTestId('menu-block-author')).not.toBeInTheDocument();
  await page.getByTestId('menu-report-page').click();
  await page.getByTestId('own-page-notice').getByRole('button').click();
  await page.getByTestId('report-send').click();
  await expect.poll(() => requests('POST /feed/a/report')).toHaveLength(1);
  const [, sent] = vi.mocked(fetch).mock.calls.find(([address]) => String(address).includes('/report'))!;
  // Wrapped in a Response to read the body back as JSON, whatever form it was handed to fetch in.
  expect(await new Response(sent!.body).json()).toMatchObject({ pageText: expect.stringContaining('pills') });
});

test('what was written of a page stays until it has arrived, also when its dialog closes', async () => {
  const sent = vi.fn(() => ({}));
  answers = [
    ['/report', sent],
    ['GET /feed', () => list('a')],
  ];
  render(<FeedScreen mode="demos" />);
  const open = async () => {
    await page.getByTestId('feed-card-more').first().click();
    await page.getByTestId('menu-report-page').click();
  };
  // A locator looks anew each time it is used, so this one serves for every opening of the dialog,
  // though the field is a new element each time.
  const words = page.getByTestId('report-page').getByRole('textbox');
  await open();
  await words.fill('My address is on it');
  await userEvent.keyboard('{Escape}');
  await expect.element(words).not.toBeInTheDocument();
  await open();
  await expect.element(words).toHaveValue('My address is on it');
  await page.getByTestId('report-send').click();
  await expect.element(words).not.toBeInTheDocument();
  await open();
  await expect.element(words).toHaveValue('');
});

test('a request outlasts a reload until it is sent; what a chip has written doesn’t', async () => {
  answers = [
    ['platform-flags/public', () => ({ chat: true, motionExplainers: true })],
    ['GET /feed', () => list('')],
  ];
  const field = page.getByTestId('feed-prompt');
  // Takes the screen down and builds it again. Storage and the state of the modules stay, so this
  // shows what the screen itself keeps and restores.
  const reload = async () => {
    await cleanup();
    await render(<FeedScreen onSpaCreate={async () => {}} />);
  };
  await reload();
  await field.fill('A page about tea');
  await reload();
  await expect.element(field).toHaveValue('A page about tea');
  await page.getByTestId('feed-send').click();
  await expect.poll(() => sessionStorage.getItem(PENDING_PROMPT_KEY)).toBe('A page about tea');
  await reload();
  await expect.element(field).toHaveValue('');
  await page.getByTestId('feed-kind-explainer').click();
  // Here the chip has filled the field and nobody has typed. Such words are not the visitor's own,
  // so the next screen begins empty.
  await expect.element(field).not.toHaveValue('');
  await reload();
  await expect.element(field).toHaveValue('');
});

test('a stranger’s page never gets what is typed on the feed, however its script reaches for the keyboard', async () => {
  // Reaches for the focus every 20 ms and reports once to the parent when it begins to run. The
  // message tells whether the page's scripts were let loose at all.
  const script =
    'setInterval(() => document.querySelector("input").focus(), 20);parent.postMessage("runs", "*")';
  const url = `data:text/html,${encodeURIComponent(`<input autofocus><script>${script}</script>`)}`;
  answers = [['GET /feed', () => ({ items: [item('a', { url })] })]];
  const running = vi.fn();
  window.addEventListener('message', ({ data }) => data === 'runs' && running());
  render(<FeedScreen />);
  const [field, attempt] = [page.getByTestId('feed-prompt'), page.getByTestId('feed-try')];
  // The pause of 30 ms after each letter is longer than the script's 20, so it gets a turn between
  // any two letters. Typed in one go, the words could arrive before it ever tried.
  const write = async (words: string) => {
    await field.click();
    for (const letter of words) {
      await userEvent.keyboard(letter);
      await new Promise((resolve) => setTimeout(resolve, 30));
    }
  };
  // Waits until the page at the top has loaded. Before that, a silent script would prove nothing.
  await expect.poll(() => document.querySelector('.fd-top-media[data-loaded]')).not.toBeNull();
  await write('Tea');
  expect(running).not.toHaveBeenCalled();
  await attempt.click();
  await expect.poll(() => running.mock.calls.length).toBe(1);
  await write(' for two');
  await expect.element(field).toHaveValue('Tea for two');
  await expect.element(attempt).toBeVisible();
});

test('a request that can’t go yet stays in its field; the host gets it with its kind', async () => {
  answers = [
    ['platform-flags/public', () => ({ chat: true, motionExplainers: true })],
    ['GET /feed', () => list('')],
  ];
  // Only the first call is rejected; later ones return undefined, which counts as success.
  const onSpaCreate = vi.fn().mockRejectedValueOnce(new Error('No line'));
  render(
    <>
      <FeedScreen onSpaCreate={onSpaCreate} />
      <NoticeHost />
    </>,
  );
  const field = page.getByTestId('feed-prompt');
  await page.getByTestId('feed-kind-explainer').click();
  await expect.element(field).toHaveValue('A short video that explains ');
  // Typed without a click on the field: the chip has to put the focus there, with the cursor
  // behind its words.
  await userEvent.keyboard('locks');
  // Another chip doesn't take one's own words away.
  await page.getByTestId('feed-kind-explainer').click();
  await expect.element(field).toHaveValue('A short video that explains locks');
  await page.getByTestId('feed-send').click();
  await expect.element(page.getByText('No line')).toBeVisible();
  await expect.element(field).toHaveValue('A short video that explains locks');
  await page.getByTestId('feed-send').click();
  await expect
    .poll(() => onSpaCreate.mock.lastCall)
    .toEqual(['A short video that explains locks', { kind: 'video-slides', materialIds: [] }]);
  expect(onSpaCreate).toHaveBeenCalledTimes(2);
  // After the request has gone, its words lie in the session's storage, while its kind went to the
  // host alone.
  expect(sessionStorage.getItem(PENDING_PROMPT_KEY)).toBe('A short video that explains locks');
  expect(sessionStorage.getItem(PENDING_KIND_KEY)).toBeNull();
});

test('a request that is sent before it is known who answers it waits for that', async () => {
  answers = [['GET /feed', () => list('')]];
  const run = vi.fn();
  const found = Promise.withResolvers<typeof run>();
  const feedRun = vi.spyOn(siteHost(), 'feedRun').mockReturnValue(found.promise);
  render(<FeedHome />);
  await page.getByTestId('feed-prompt').fill('A page about tea');
  await page.getByTestId('feed-send').click();
  // The words are put away while `feedRun` is still open, so they are not lost if the answer takes
  // long. `run` gets them once it is found, without another press.
  await expect.poll(() => sessionStorage.getItem(PENDING_PROMPT_KEY)).toBe('A page about tea');
  expect(feedRun).toHaveBeenCalledOnce();
  found.resolve(run);
  await expect.poll(() => run.mock.lastCall?.[0]).toBe('A page about tea');
});

// Each row gives what the browser has stored, what the service would answer and the token
// expected. Null means that no guest is needed: the service would hand one out in all three cases,
// but is asked only for the newcomer.
test.each([
  ['a newcomer', {}, { token: 'new' }, 'new'],
  ['somebody with an account here', { [KNOWN_ACCOUNT_KEY]: '1' }, { token: 'new' }, null],
  ['a guest whose token the browser keeps', { lx_session: '1' }, { token: 'new' }, null],
])('%s runs a request as themselves', async (_, kept, answer, token) => {
  for (const [key, value] of Object.entries(kept)) localStorage.setItem(key, value);
  answers = [['/auth/guest', () => answer]];
  expect(await ensureToken()).toBe(token);
  expect(requests('/auth/guest')).toHaveLength(token ? 1 : 0);
});

test('without a guest, the visitor hears why', async () => {
  answers = [['/auth/guest', () => undefined]];
  await expect(ensureToken()).rejects.toThrow('Could not create a guest session.');
});

// The first id has seven characters, one too few. The second is long enough, but an underscore
// isn't allowed. The second call has to return what the first has stored.
test.each(['abcdefg', 'abcd_efgh'])('the like id %s is replaced, and the new one stays', (kept) => {
  localStorage.setItem(LIKE_ANON_KEY, kept);
  const made = getLikeAnonId();
  expect(made).toMatch(/^[A-Za-z\d-]{8,64}$/);
  expect([made === kept, getLikeAnonId()]).toEqual([false, made]);
});
