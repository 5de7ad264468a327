/*
 * Drives the analytics modules against a simulated page with a fake clock and checks what reaches
 * the service. Most tests open a page, track something or ask for the session id, move the clock
 * on and then read the requests that the page has recorded. The page's answer function plays the
 * service, so a test can refuse, delay or accept requests, and its stored map stands for what the
 * browser keeps between page loads. A visit's start travels as an event of its own, session_start,
 * which is why the expected numbers are often one higher than the number of track calls.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { closeTestPage, openTestPage, START, type TestPage, type TestPageOptions } from './test-page.ts';

const HOUR = 3_600_000;

/**
 * The page has to exist before track.ts, visit.ts and cookies.ts are imported, which is why they
 * are loaded here and not at the top. Without options the person has already agreed to everything;
 * passing an empty object leaves the question about cookies open.
 */
async function open(options: TestPageOptions = { choice: 'all' }) {
  const page = openTestPage(options);
  const { track } = await import('./track.ts');
  const visit = await import('./visit.ts');
  const { recordConsent } = await import('../consent/cookies.ts');
  return { page, track, recordConsent, ...visit };
}

/** Names without the starts of visits. */
const namesOf = (page: TestPage) =>
  page.events().flatMap(({ name }) => (name === 'session_start' ? [] : [name]));
/**
 * Starts are looked at apart from other events, because asking for a session id is enough to cause
 * one.
 */
const startsOf = (page: TestPage) => page.events().filter(({ name }) => name === 'session_start');

afterEach(closeTestPage);

describe('an event', () => {
  // The start of the visit goes first in the batch and shares its sessionId with the event. Both
  // the path and the query of the referrer are gone, leaving its origin. A held token shows up in
  // the Authorization header, yet userType is still guest, so the token alone doesn't make
  // somebody registered.
  it('carries the visit, the device and what the caller says', async () => {
    const { page, track } = await open({ choice: 'all', referrer: 'https://news.example/ada?q=1' });
    page.stored.set('veskarune_token', 'held');
    track('page_made', {
      surface: 'app',
      status: 'succeeded',
      pageId: 'p1',
      properties: { count: 3, kind: 'deck' },
    });
    await vi.advanceTimersByTimeAsync(5000);
    const [start, event] = page.events();
    expect(event).toMatchObject({
      name: 'page_made',
      surface: 'app',
      userType: 'guest',
      status: 'succeeded',
      anonId: page.stored.get('veskarune_anon_id'),
      sessionId: start!.sessionId,
      pageId: 'p1',
      workspaceId: null,
      properties: { count: 3, kind: 'deck' },
      ts: START,
      context: {
        browserName: 'chrome',
        os: 'macos',
        deviceType: 'desktop',
        langHeader: 'en-GB',
        viewportW: 1200,
        screenW: 1600,
        dpr: 1.33,
        referrer: 'https://news.example',
      },
    });
    expect(page.sent.find(({ address }) => address === '/api/v1/log')!.headers.Authorization).toBe(
      'Bearer held',
    );
  });

  // Of the 151 events tracked before the answer, 100 arrive, and the very first is among them:
  // what exceeds the limit is turned away, not what has waited longest. Its ts is still START,
  // although it leaves more than an hour later.
  it('waits for the answer about cookies and keeps its time', async () => {
    const { page, track, recordConsent } = await open({});
    page.answer = (address) =>
      address.endsWith('consent-policy') ? Response.json({ requiresConsent: true }) : new Response();
    track('first');
    await vi.advanceTimersByTimeAsync(HOUR);
    for (let at = 0; at < 150; at++) track('later');
    expect(page.events()).toEqual([]);
    recordConsent('all');
    await vi.advanceTimersByTimeAsync(60_000);
    expect(namesOf(page).length).toBe(100);
    expect(page.events().find(({ name }) => name === 'first')!.ts).toBe(START);
  });

  // A no empties what was waiting and also stops second. A later yes brings neither back; it only
  // opens the way for what is tracked from then on. The service accepts requests again before the
  // clock moves, so anything still held would show up in the list.
  it('is forgotten when the answer is no', async () => {
    const { page, track, recordConsent } = await open({});
    page.answer = () => new Response(null, { status: 500 });
    track('first');
    recordConsent('necessary');
    track('second');
    recordConsent('all');
    track('third');
    page.answer = () => new Response();
    await vi.advanceTimersByTimeAsync(60_000);
    expect(namesOf(page)).toEqual(['third']);
  });

  // Nobody calls recordConsent here: the answer of the consent policy alone releases the waiting
  // event.
  it('leaves by itself once the region turns out to need no answer', async () => {
    const { page, track } = await open({});
    page.answer = (address) =>
      address.endsWith('consent-policy') ? Response.json({ requiresConsent: false }) : new Response();
    track('first');
    await vi.advanceTimersByTimeAsync(5000);
    expect(namesOf(page)).toEqual(['first']);
  });

  // Both calls fall into one row with n 2 although only the first has a pageId and properties, so
  // those don't tell rows apart. A missing status is counted as an empty text. The list of
  // requests has one entry, which means that no event goes to the log address.
  it('is counted whatever the answer, without anything about the person', async () => {
    const { page, track } = await open({ choice: 'necessary' });
    track('made', { surface: 'app', pageId: 'p1', properties: { a: 1 } });
    track('made', { surface: 'app' });
    await vi.advanceTimersByTimeAsync(10_000);
    expect(page.sent).toMatchObject([
      {
        address: '/api/v1/log/counts',
        body: { counts: [{ name: 'made', surface: 'app', status: '', n: 2 }] },
      },
    ]);
  });
});

describe('the buffer', () => {
  it('sends fifty at a time, and at once when it is full', async () => {
    const { page, track } = await open();
    const batches = () =>
      page.sent.flatMap(({ address, body }) => (address === '/api/v1/log' ? [body.events.length] : []));
    // With the start of the visit, 198 events make 199 and nothing leaves yet. The next one makes
    // 200, which sends the first fifty without waiting for the timer; the other 150 follow within
    // thirty seconds.
    for (let at = 0; at < 198; at++) track('e');
    expect(batches()).toEqual([]);
    track('e');
    await vi.advanceTimersByTimeAsync(0);
    expect(batches()).toEqual([50]);
    await vi.advanceTimersByTimeAsync(30_000);
    expect(batches()).toEqual([50, 50, 50, 50]);
  });

  it('tries a batch again ever later, gives it up in the end and goes on with the next', async () => {
    const { page, track } = await open();
    page.answer = (address) => new Response(null, { status: address === '/api/v1/log' ? 503 : 200 });
    // The start and e1 to e59 make 60 events: the first batch runs from session_start to e49, the
    // second begins with e50. Each is sent six times, once and then five retries, before it is
    // given up. A batch that keeps failing therefore holds up the next one only for a while.
    for (let at = 1; at < 60; at++) track(`e${at}`);
    await vi.advanceTimersByTimeAsync(HOUR);
    const firsts = page.sent.flatMap(({ address, body }) =>
      address === '/api/v1/log' ? [body.events[0].name] : [],
    );
    expect(firsts).toEqual([...Array(6).fill('session_start'), ...Array(6).fill('e50')]);
  });

  it('keeps the oldest five hundred while nothing arrives', async () => {
    const { page, track } = await open();
    page.answer = () => new Response(null, { status: 503 });
    track('e1');
    await vi.advanceTimersByTimeAsync(5000);
    // The start, e1 and these 548 events exceed the limit of 500, so e500 to e549 are turned away
    // while the older ones stay.
    for (let at = 2; at < 550; at++) track(`e${at}`);
    await vi.advanceTimersByTimeAsync(10_000);
    page.answer = () => new Response();
    // Failed tries are in the record too; without clearing it, the names they carried would be
    // listed twice.
    page.sent.length = 0;
    await vi.advanceTimersByTimeAsync(HOUR);
    expect(namesOf(page)).toEqual(Array.from({ length: 499 }, (_, at) => `e${at + 1}`));
  });

  // The 61 events are more than one batch of fifty, yet all go as the page hides. The second
  // check, a minute later, makes sure that no timer sends them again.
  it('hands what is left to a beacon when the page goes', async () => {
    const { page, track } = await open();
    for (let at = 0; at < 60; at++) track('e');
    page.dispatchEvent(new Event('pagehide'));
    await vi.advanceTimersByTimeAsync(0);
    expect(page.events().length).toBe(61);
    await vi.advanceTimersByTimeAsync(60_000);
    expect(page.events().length).toBe(61);
  });
});

describe('a visit', () => {
  it('ends after a pause or when it is old, and says how the next one began', async () => {
    const { page, getSessionId } = await open({ choice: 'all', address: 'https://app.lumivex.test/feed/x' });
    const first = getSessionId();
    await vi.advanceTimersByTimeAsync(29 * 60_000);
    expect(getSessionId()).toBe(first);
    // The pause of 3.2 hours is reported as 3 whole hours.
    await vi.advanceTimersByTimeAsync(3.2 * HOUR);
    const second = getSessionId();
    expect(second).not.toBe(first);
    // Thirty steps of 25 minutes make 12.5 hours without a pause long enough to end the visit, so
    // the third one begins because of age alone. Its hoursSinceLast is 0, since the last activity
    // was only minutes before.
    for (let at = 0; at < 30; at++) {
      await vi.advanceTimersByTimeAsync(25 * 60_000);
      getSessionId();
    }
    expect(startsOf(page).map(({ sessionId, properties }) => [sessionId, properties])).toMatchObject([
      [first, { sessionOrdinal: 1, hoursSinceLast: 0, returning: false, entry: 'feed', daysSinceSignup: null }],
      [second, { sessionOrdinal: 2, hoursSinceLast: 3, returning: true }],
      [expect.any(String), { sessionOrdinal: 3, hoursSinceLast: 0 }],
    ]);
  });

  // The first page goes before the service has confirmed anything, so the next page, on the same
  // stored values, tells the start again. The ordinal stays 1 because it is still the same visit.
  // Once the start is delivered, a third page keeps quiet about it.
  it('tells of its start until the service has it', async () => {
    const before = await open();
    before.getSessionId();
    before.page.dispatchEvent(new Event('pagehide'));
    const next = await open({ choice: 'all', stored: before.page.stored });
    next.track('e');
    await vi.advanceTimersByTimeAsync(5000);
    expect(startsOf(next.page)).toMatchObject([{ ts: START, properties: { sessionOrdinal: 1 } }]);
    const last = await open({ choice: 'all', stored: next.page.stored });
    last.track('e');
    await vi.advanceTimersByTimeAsync(5000);
    expect(startsOf(last.page)).toEqual([]);
  });

  it('ends with a sign-out; the visitor stays the same', async () => {
    const { page, getSessionId, clearAnalyticsState, sessionHeaders } = await open();
    const first = getSessionId();
    expect(sessionHeaders()).toEqual({
      'X-LX-Anon': page.stored.get('veskarune_anon_id'),
      'X-LX-Session': first,
    });
    clearAnalyticsState();
    // Asking for headers doesn't begin a visit: the session header is missing until getSessionId
    // is called again.
    expect(Object.keys(sessionHeaders())).toEqual(['X-LX-Anon']);
    expect(getSessionId()).not.toBe(first);
    await vi.advanceTimersByTimeAsync(5000);
    const [one, two] = startsOf(page);
    expect(two!.anonId).toBe(one!.anonId);
    // The count of visits outlives the sign-out along with the visitor's id, so the new visit is
    // the second one and returning.
    expect(two!.properties).toMatchObject({ sessionOrdinal: 2, hoursSinceLast: 0, returning: true });
  });

  // The campaign's medium is trimmed and lower-cased before it counts, so "%20Email" becomes
  // email. A workspace address alone is direct, a page below it a deeplink. A referrer of the
  // app's own origin doesn't change direct; a foreign one gives other.
  it.each([
    ['/app/team?utm_medium=%20Email', '', 'email'],
    ['/invite?token=x', '', 'email'],
    ['/access-request/x', '', 'email'],
    ['/s/x', '', 'share'],
    ['/share-invite?token=x', '', 'share'],
    ['/join/x', '', 'share'],
    ['/support', '', 'direct'],
    ['/app/team/page', '', 'deeplink'],
    ['/app/team', 'https://app.lumivex.test/feed', 'direct'],
    ['/app/team', 'https://else.example/', 'other'],
  ])('at %s from "%s" was entered by %s', async (path, referrer, entry) => {
    const { deriveSessionEntry } = await open({ address: `https://app.lumivex.test${path}`, referrer });
    expect(deriveSessionEntry()).toBe(entry);
  });

  // The first start leaves without the account's age, as the answer isn't there yet. An hour later
  // a new visit has begun, and 51 hours since sign-up make 2 full days. The stored value spares a
  // second request and goes with the sign-out.
  it('learns once when the account was made', async () => {
    const { page, getSessionId, clearAnalyticsState } = await open();
    page.stored.set('veskarune_token', 'held');
    page.answer = (address) =>
      address.endsWith('/auth/me')
        ? Response.json({ user: { createdAt: new Date(START - 50 * HOUR).toISOString() } })
        : new Response();
    getSessionId();
    await vi.advanceTimersByTimeAsync(HOUR);
    getSessionId();
    await vi.advanceTimersByTimeAsync(5000);
    expect(startsOf(page).map(({ properties }) => properties.daysSinceSignup)).toEqual([null, 2]);
    expect(page.sent.filter(({ address }) => address.endsWith('/auth/me')).length).toBe(1);
    clearAnalyticsState();
    expect(page.stored.has('lx_signed_up')).toBe(false);
  });

  it('knows nothing of an account whose answer comes after the sign-out', async () => {
    const { page, getSessionId, clearAnalyticsState } = await open();
    page.stored.set('veskarune_token', 'held');
    // The answer is held back until after the sign-out; storing it then would give the next person
    // on this browser somebody else's sign-up date.
    const account = Promise.withResolvers<Response>();
    page.answer = (address) => (address.endsWith('/auth/me') ? account.promise : new Response());
    getSessionId();
    clearAnalyticsState();
    account.resolve(Response.json({ createdAt: new Date(START - 50 * HOUR).toISOString() }));
    await vi.advanceTimersByTimeAsync(0);
    expect(page.stored.has('lx_signed_up')).toBe(false);
  });
});

describe('feature use', () => {
  // A second use in the same visit is dropped, whatever its variant. Numbers are kept between 0
  // and 100,000, so 250,000.4 is cut to the upper end and -3 becomes 0. Variants with a space
  // inside or 25 characters are left out, as is a number given as text, but the use itself still
  // counts. The casts get values past the types that callers are normally held to.
  it('is told once a visit, with the first use ever marked', async () => {
    const { page } = await open();
    const { trackFeature } = await import('./feature-use.ts');
    trackFeature('media.upload', { variant: ' Image ', n: 250_000.4 });
    trackFeature('media.upload', { variant: 'video' });
    trackFeature('template.pick', { variant: 'my own', n: -3 });
    trackFeature('ada.lovelace' as 'template.pick');
    await vi.advanceTimersByTimeAsync(HOUR);
    trackFeature('media.upload', { variant: 'x'.repeat(25), n: '3' as unknown as number });
    await vi.advanceTimersByTimeAsync(5000);
    const used = page.events().filter(({ name }) => name === 'feature_used');
    expect(used.map(({ properties }) => properties)).toEqual([
      { feature: 'media.upload', firstEverForUser: true, variant: 'image', n: 100_000 },
      { feature: 'template.pick', firstEverForUser: true, n: 0 },
      { feature: 'media.upload', firstEverForUser: false },
    ]);
  });

  it('of another visitor of this browser does not count', async () => {
    // The list of features begins with the visitor's id. As somebody isn't this visitor, the old
    // list is replaced and not added to.
    const stored = new Map([['lx_features_seen', 'somebody|media.upload']]);
    const { page } = await open({ choice: 'all', stored });
    const { trackFeature } = await import('./feature-use.ts');
    trackFeature('media.upload');
    expect(stored.get('lx_features_seen')).toBe(`${stored.get('veskarune_anon_id')}|media.upload`);
    await vi.advanceTimersByTimeAsync(5000);
    expect(page.events().at(-1)!.properties.firstEverForUser).toBe(true);
  });
});

it('nothing is done where there is no window', async () => {
  // Modules loaded by earlier tests had a page around them; they must be loaded afresh to see that
  // there is none.
  vi.resetModules();
  const { track } = await import('./track.ts');
  const { getSessionId } = await import('./visit.ts');
  const { captureContext } = await import('./device-context.ts');
  track('e');
  expect([getSessionId(), captureContext()]).toEqual(['ssr', {}]);
});
