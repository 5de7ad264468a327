/*
 * Runs the consent modules against a fake page: a test sets `page.answer` to play the service and
 * counts what was sent in `page.sent`. The modules are imported only once the page is open,
 * because they keep region, answer and pending reads in module variables, and the reload case
 * needs a second page to start with none of them. The groups go from the region lookup, through
 * the cookie answer that builds on it, to AI sharing with its stored withdrawals and the guard on
 * outgoing requests.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { closeTestPage, openTestPage, type TestPageOptions } from '../analytics/test-page.ts';

// `void` keeps the hook from returning the spy: Vitest runs a function returned from `beforeEach`
// as a cleanup.
beforeEach(() => void vi.spyOn(console, 'warn').mockImplementation(() => {}));
afterEach(() => {
  closeTestPage();
  vi.restoreAllMocks();
});

/** A page whose service answers so about the region. */
async function open(policy: object | number, options: TestPageOptions = {}) {
  const page = openTestPage(options);
  // A number stands for a failing service with that status and no body; an object is sent as the
  // JSON answer.
  page.answer = () =>
    typeof policy === 'number' ? new Response(null, { status: policy }) : Response.json(policy);
  return { page, ...(await import('./region.ts')), ...(await import('./cookies.ts')) };
}

describe('the region', () => {
  // Values of the wrong type don't loosen anything: the text 'true' and a status 500 both end as
  // consent required with no country, while a `gpc` of 'yes' counts as no signal.
  it.each([
    [
      { requiresConsent: false, country: 'US', gpc: true },
      { requiresConsent: false, country: 'US', gpc: true },
    ],
    [
      { requiresConsent: false, gpc: 'yes' },
      { requiresConsent: false, country: null, gpc: false },
    ],
    [{ requiresConsent: 'true' }, { requiresConsent: true, country: null }],
    [500, { requiresConsent: true, country: null }],
  ])('answered with %j is %j', async (policy, region) => {
    const { page, resolveConsentRegion, settledRegion } = await open(policy);
    // Both calls start before either has settled, so they must share one request and get the very
    // same object, which `settledRegion()` then hands out without waiting.
    const [one, two] = await Promise.all([resolveConsentRegion(), resolveConsentRegion()]);
    expect(one).toEqual(region);
    expect(two).toBe(one);
    expect(settledRegion()).toBe(one);
    expect(page.sent.length).toBe(1);
  });

  it('that nobody tells in time wants to be asked', async () => {
    const { resolveConsentRegion } = await open({});
    // This fetch never answers and fails only when its signal is aborted, so the lookup can end
    // only through its own time limit, which must fall within the ten seconds below.
    vi.stubGlobal('fetch', (_address: string, { signal }: RequestInit) => {
      return new Promise((_, reject) => signal!.addEventListener('abort', () => reject(signal!.reason)));
    });
    const region = resolveConsentRegion();
    await vi.advanceTimersByTimeAsync(10_000);
    expect(await region).toEqual({ requiresConsent: true, country: null });
  });
});

// A stored answer goes before the region and the signal. With 'all' and `gpc: true`,
// `hasAnalyticsConsent()` returns true before it looks at the signal, but `mayReportAdEvents()`
// checks the signal again and gives false. A record with `v: 0` is below `CONSENT_VERSION` 1 and
// counts as no answer, so the person is asked again.
describe('the answer about cookies', () => {
  // What may be counted, whether the person has still to be asked, and what ad platforms may be told.
  it.each([
    ['no answer, no region yet', null, undefined, [false, true, false]],
    ['no answer where one is needed', null, { requiresConsent: true }, [false, true, false]],
    ['no answer where none is needed', null, { requiresConsent: false }, [true, false, true]],
    ['no answer and a privacy signal', null, { requiresConsent: false, gpc: true }, [false, false, false]],
    ['yes', { v: 1, choice: 'all' }, { requiresConsent: true }, [true, false, true]],
    [
      'yes and a privacy signal',
      { v: 1, choice: 'all' },
      { requiresConsent: true, gpc: true },
      [true, false, false],
    ],
    ['yes to an older question', { v: 0, choice: 'all' }, { requiresConsent: true }, [false, true, false]],
    ['no', { v: 1, choice: 'necessary' }, { requiresConsent: false }, [false, false, false]],
    ['something else', { v: 1, choice: 'none' }, undefined, [false, true, false]],
  ])('%s', async (_what, record, policy, expected) => {
    const stored = new Map(record ? [['lx_cookie_consent', JSON.stringify(record)]] : []);
    const opened = await open(policy ?? 500, { stored });
    // Without a policy the region stays unresolved: `requiresConsent` is then undefined, which is
    // not `false`, so the prompt is still needed and analytics stay off.
    if (policy) await opened.resolveConsentRegion();
    expect([opened.hasAnalyticsConsent(), opened.needsConsentPrompt(), opened.mayReportAdEvents()]).toEqual(
      expected,
    );
    // Only an explicit 'necessary' is a refusal; no record, an unknown choice or an outdated yes
    // is not.
    expect(opened.hasDeclinedAnalytics()).toBe(record?.choice === 'necessary');
  });

  it('is stored, set as a cookie, announced and passed on to the ad tags', async () => {
    const { page, recordConsent, parseRecord } = await open(500);
    const heard: unknown[] = [];
    page.addEventListener('veskarune:cookie-consent', (event) => heard.push((event as CustomEvent).detail));
    // The tags must be there before `recordConsent` runs, since it looks for them at that moment
    // and skips the ones it doesn't find.
    page.gtag = vi.fn();
    page.fbq = vi.fn();
    const record = recordConsent('all');
    expect(parseRecord(page.stored.get('lx_cookie_consent'))).toEqual(record);
    // The expiry is `CONSENT_COOKIE_DAYS`, 365 days, after the page's clock, so this pattern
    // relies on that clock being fixed. %7B and %7D are the encoded braces of the JSON, and
    // `Secure` is there only because the page's address is https.
    expect(document.cookie).toMatch(
      /^lx_cookie_consent=%7B.*%7D; expires=Wed, 01 Jan 2031 00:00:00 GMT; path=\/; SameSite=Lax; Secure$/,
    );
    expect(heard).toEqual([{ choice: 'all' }]);
    expect(page.gtag).toHaveBeenCalledWith('set', 'ads_data_redaction', false);
    expect(page.gtag).toHaveBeenCalledWith('consent', 'update', {
      ad_storage: 'granted',
      ad_user_data: 'granted',
      ad_personalization: 'granted',
      analytics_storage: 'granted',
    });
    expect(page.fbq).toHaveBeenCalledWith('consent', 'grant');
  });

  it('grants the ad tags nothing against a privacy signal of the browser', async () => {
    // The region is unknown here, so the signal comes from `navigator` alone. It turns even 'all'
    // into a refusal for the tags, and redaction, the opposite of the grant, is switched on.
    const { page, recordConsent } = await open(500, { navigator: { globalPrivacyControl: true } });
    page.gtag = vi.fn();
    recordConsent('all');
    expect(page.gtag).toHaveBeenCalledWith('set', 'ads_data_redaction', true);
  });

  it('holds for the page where nothing can be stored', async () => {
    const { recordConsent, hasAnalyticsConsent, parseRecord } = await open(500, {
      address: 'http://127.0.0.1/',
    });
    // Storage calls now throw and are caught, which leaves the cookie and the module's own copy.
    // The cookie is checked first, then the document is replaced by one without cookies, so that
    // the last check can be met only by the copy in memory.
    vi.stubGlobal('localStorage', undefined);
    recordConsent('all');
    expect(document.cookie).not.toContain('Secure');
    vi.stubGlobal('document', { cookie: '' });
    expect(hasAnalyticsConsent()).toBe(true);
    expect(parseRecord('{"v":1,"choice":"all"}')).toEqual({ v: 1, choice: 'all', ts: 0 });
    expect(parseRecord('{"v":"1","choice":"all"}')).toBeUndefined();
  });
});

describe('sharing with AI', () => {
  async function openSharing(stored = new Map<string, string>()) {
    const page = openTestPage({ stored });
    const account = { acknowledged: false, isDown: false };
    // Reads `account` at each request, so a test can change the service's state midway without
    // setting a new answer.
    page.answer = (address) => {
      if (account.isDown) return new Response(null, { status: 500 });
      return address.includes('acknowledgments')
        ? Response.json({ acknowledged: account.acknowledged, acceptedAt: null })
        : new Response();
    };
    return {
      page,
      account,
      ...(await import('./ai-sharing.ts')),
      ...(await import('../session/auth-token.ts')),
    };
  }

  it('is read once, and again after a failure or for the next person', async () => {
    const { page, account, aiSharingAllowed, clearAuthToken } = await openSharing();
    // A failed read answers false but leaves the view unknown. The two calls share one request,
    // and the next call asks again; the true it gets is kept, so the count stops at 2.
    account.isDown = true;
    expect(await Promise.all([aiSharingAllowed(), aiSharingAllowed()])).toEqual([false, false]);
    expect(page.sent.length).toBe(1);
    Object.assign(account, { isDown: false, acknowledged: true });
    expect([await aiSharingAllowed(), await aiSharingAllowed()]).toEqual([true, true]);
    expect(page.sent.length).toBe(2);
    account.acknowledged = false;
    clearAuthToken();
    expect(await aiSharingAllowed()).toBe(false);
    // A 401 gives 'signed-out' rather than false, and the guard holds a request back only on
    // false.
    page.answer = () => new Response(null, { status: 401 });
    clearAuthToken();
    expect(await aiSharingAllowed()).toBe('signed-out');
  });

  it('stays withdrawn after a reload when the service could not be told', async () => {
    const before = await openSharing();
    before.account.isDown = true;
    await before.setAiSharing(false);
    expect(await before.aiSharingAllowed()).toBe(false);

    // Passing on the same stored entries plays the reload: the withdrawal mark survives, the view
    // in memory does not.
    const after = await openSharing(before.page.stored);
    after.account.acknowledged = true;
    const answer = after.page.answer;
    after.page.answer = (address, body) => {
      // The first request is the withdrawal being sent again; from then on the service no longer
      // has the consent. The read follows as the second request, and the mark is removed once the
      // withdrawal has got through.
      if (after.page.sent.length === 1) after.account.acknowledged = false;
      return answer(address, body);
    };
    expect(await after.aiSharingAllowed()).toBe(false);
    expect(after.page.sent.length).toBe(2);
    expect(after.page.stored.size).toBe(0);
  });

  it('stays withdrawn for the person who signed out before the service could be told, and for nobody else', async () => {
    const { account, page, aiSharingAllowed, setAiSharing, clearAuthToken } = await openSharing();
    const { session } = await import('../session/session.ts');
    const signIn = (id: string) => {
      clearAuthToken();
      session.set({ user: { id, displayName: null, email: null }, authChecked: true });
    };
    signIn('ada');
    account.isDown = true;
    await setAiSharing(false);
    Object.assign(account, { isDown: false, acknowledged: true });
    // The mark carries the id of the person who withdrew, so it stays with 'ada' and the service's
    // yes counts for 'ben'.
    signIn('ben');
    expect(await aiSharingAllowed()).toBe(true);
    signIn('ada');
    const answer = page.answer;
    const before = page.sent.length;
    page.answer = (address, body) => {
      if (page.sent.length === before + 1) account.acknowledged = false;
      return answer(address, body);
    };
    expect(await aiSharingAllowed()).toBe(false);
  });

  // The exceptions are tried first, then background, then the wide AI pattern.
  // `ai/acknowledgments` would match the last one too, and saving a yes would then itself wait for
  // a yes. Queries don't matter, as only the path is matched, while another origin, an unreadable
  // address or a method such as GET ends the check early.
  it.each([
    ['POST', '/api/v1/chat/send', 'action'],
    ['put', '/api/v1/ai/page-edit-inline/7', 'action'],
    ['POST', '/api/v1/ai/doc-autocomplete/stream?x=1', 'background'],
    ['GET', '/api/v1/ai/gen/runs', undefined],
    ['GET', '/api/v1/ai/gen/job?filePath=a', undefined],
    ['DELETE', '/api/v1/ai/stream', undefined],
    ['POST', '/api/v1/audio/script', 'action'],
    ['POST', '/api/v1/motion/explainers', 'action'],
    ['POST', '/api/v1/motion/explainers/7/cancel', undefined],
    ['POST', '/api/v1/slides-video/plan', 'action'],
    ['POST', '/api/v1/pages/p1/responses/analysis/runs', 'action'],
    ['POST', '/api/v1/workspaces/maja/responses/analysis/runs?includeTest=1', 'action'],
    ['POST', '/api/v1/folders/f1/responses/assessment/regrade', 'action'],
    ['POST', '/api/v1/pages/p1/responses/grade', undefined],
    ['POST', '/api/v1/workspaces/maja/profile/generate', 'action'],
    ['POST', '/api/v1/ai/acknowledgments', undefined],
    ['POST', '/api/v1/ai/intake/cancel', undefined],
    ['POST', '/api/v1/files/ai/plan', undefined],
    ['POST', 'https://else.example/api/v1/chat/send', undefined],
    ['POST', 'https://', undefined],
  ])('%s %s is asked about as %s', async (method, address, kind) => {
    openTestPage();
    const { aiRequestKind } = await import('./ai-guard.ts');
    expect(aiRequestKind(method, address)).toBe(kind);
  });

  it('is asked for on the phone before anything leaves, once for all that waits', async () => {
    const { page } = await openSharing();
    const { installAiConsentGuard } = await import('./ai-guard.ts');
    const { currentNotices } = await import('../kit/notices/notices.ts');
    const send = (path: string) => window.fetch(`/api/v1/${path}`, { method: 'POST', body: '{}' });
    const leaving = () =>
      page.sent.map(({ address }) => address).filter((address) => !address.includes('acknowl'));
    Object.assign(page, { fetch: globalThis.fetch });
    // Without `LXNative` this returns before the installed flag is set, so the later call can
    // still install; the one after that must not wrap `fetch` a second time.
    installAiConsentGuard();
    expect(window.fetch).toBe(globalThis.fetch);

    Object.assign(page, { LXNative: {} });
    installAiConsentGuard();
    installAiConsentGuard();
    // Nobody asked for a background request, so it is refused without a question.
    expect((await send('ai/doc-autocomplete/stream')).status).toBe(403);
    expect(currentNotices().questions).toEqual([]);

    const refused = send('chat/send');
    // Lets the consent read finish and the question appear before it is answered. Here `null` is
    // the no and an empty text the yes.
    await vi.advanceTimersByTimeAsync(0);
    currentNotices().questions[0]!.answer(null);
    expect((await refused).status).toBe(403);
    expect(leaving()).toEqual([]);

    const waiting = [send('chat/send'), send('ai/stream')];
    await vi.advanceTimersByTimeAsync(0);
    expect(currentNotices().questions.length).toBe(1);
    currentNotices().questions[0]!.answer('');
    expect((await Promise.all(waiting)).map(({ status }) => status)).toEqual([200, 200]);
    // The same background request now passes, because a yes holds in the page at once, although
    // this service still reports no consent.
    await send('ai/doc-autocomplete/stream');
    expect(leaving()).toEqual(['/api/v1/chat/send', '/api/v1/ai/stream', '/api/v1/ai/doc-autocomplete/stream']);
  });

  it('may be thought about for longer than the request would wait', async () => {
    const { page } = await openSharing();
    Object.assign(page, { fetch: globalThis.fetch, LXNative: {} });
    const { installAiConsentGuard } = await import('./ai-guard.ts');
    const { currentNotices } = await import('../kit/notices/notices.ts');
    const { apiFetch } = await import('../service/api-client.ts');
    installAiConsentGuard();
    const answer = apiFetch('POST', '/chat/send', {}, { timeoutMs: 1000 });
    // Sixty times the request's own limit goes by while the question is open, so the limit must
    // not run until the person has answered.
    await vi.advanceTimersByTimeAsync(60_000);
    expect(currentNotices().questions.length).toBe(1);
    currentNotices().questions[0]!.answer('');
    await expect(answer).resolves.toBeDefined();
  });
});
