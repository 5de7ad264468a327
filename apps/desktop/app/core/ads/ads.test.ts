/*
 * Checks what is reported to the Google tag and the Meta pixel and how campaign parameters travel
 * along, with mock functions in the page in place of gtag and fbq. The modules under test are
 * imported inside the tests, once openTestPage has set up the page. The report tests go through
 * open, which also hands over the labels; the campaign tests need none and open their own page.
 * closeTestPage runs after each test.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { closeTestPage, openTestPage, START, type TestPageOptions } from '../analytics/test-page.ts';

/**
 * The spaces around the signup label are trimmed off by normalise, and the 3 among the Meta events
 * is dropped because it is no string.
 */
const LABELS = {
  conversions: {
    googleAdsSignup: ' AW-1/a ',
    googleAdsPurchase: { sendTo: 'AW-1/b', value: 5, currency: 'EUR' },
  },
  metaEvents: ['Purchase', 3],
};
const DAY = 24 * 3600 * 1000;

/** A page with both platforms' functions, and the conversions that the service has set up. */
async function open(options: TestPageOptions = { choice: 'all' }) {
  const page = openTestPage(options);
  page.gtag = vi.fn();
  page.fbq = vi.fn();
  const labels = await import('./conversion-labels.ts');
  // Orders and returns wait for the labels, up to LABELS_WAIT_MS, so they have to arrive before a
  // test reports anything.
  labels.takeLabels(LABELS);
  return { page, gtag: page.gtag, fbq: page.fbq, ...labels, ...(await import('./conversions.ts')) };
}

afterEach(closeTestPage);

describe('a conversion', () => {
  it('is reported with its label; the fields of the caller win', async () => {
    const { gtag, reportConversion } = await open();
    // The 9 replaces the 5 that was set up, while the currency still comes from the label's own
    // entry.
    expect(reportConversion('googleAdsPurchase', { value: 9 })).toBe(true);
    expect(gtag).toHaveBeenCalledWith('event', 'conversion', { send_to: 'AW-1/b', value: 9, currency: 'EUR' });
    expect(reportConversion('googleAdsWeek2Return')).toBe(false);
  });

  it.each([
    ['the person said no', { choice: 'necessary' as const }],
    ['the browser asks for privacy', { choice: 'all' as const, navigator: { globalPrivacyControl: true } }],
  ])('is not reported when %s', async (_what, options) => {
    const { gtag, fbq, reportSignupConversion, reportGenerationRun, reportPurchase } = await open(options);
    expect(reportSignupConversion()).toBe(false);
    reportGenerationRun();
    // The order itself is valid, so the false comes from the consent checks in reportConversion
    // and sendMeta.
    expect(await reportPurchase({ orderId: '7', value: 3, currency: 'eur' })).toBe(false);
    expect(gtag).not.toHaveBeenCalled();
    expect(fbq).not.toHaveBeenCalled();
  });

  it('of a new account goes out once a page, as soon as it can', async () => {
    const { page, gtag, fbq, reportSignupConversion, reportGenerationRun } = await open();
    // With both functions gone nothing is sent, so isSignupReported stays false and a later call
    // may try again.
    delete page.gtag;
    delete page.fbq;
    expect(reportSignupConversion()).toBe(false);
    Object.assign(page, { gtag, fbq });
    // The first call sends; the second answers true from the flag alone, which is why gtag is
    // called only once.
    expect([reportSignupConversion(), reportSignupConversion()]).toEqual([true, true]);
    expect(gtag).toHaveBeenCalledOnce();
    reportGenerationRun();
    reportGenerationRun();
    expect((fbq as ReturnType<typeof vi.fn>).mock.calls).toEqual([
      ['track', 'CompleteRegistration'],
      ['trackCustom', 'RunGeneration'],
    ]);
  });
});

describe('an order', () => {
  const order = { orderId: 'ada-7', value: 12.5, currency: 'eur' };

  it('is reported once, under a number that says nothing', async () => {
    const { page, gtag, fbq, reportPurchase } = await open();
    // The first call puts its key into inProgress before it waits for anything, so the second
    // finds it there and gives up.
    expect(await Promise.all([reportPurchase(order), reportPurchase(order)])).toEqual([true, false]);
    // Twelve bytes of the digest, two hex digits each, make 24.
    const id = expect.stringMatching(/^[0-9a-f]{24}$/);
    const paid = { value: 12.5, currency: 'EUR' };
    expect(gtag).toHaveBeenCalledWith('event', 'conversion', {
      send_to: 'AW-1/b',
      ...paid,
      transaction_id: id,
    });
    expect(fbq).toHaveBeenCalledWith('track', 'Purchase', paid, { eventID: id });
    // The key has left inProgress by now, so only the remembered key in the storage handed over
    // can make this false.
    const later = await open({ choice: 'all', stored: page.stored });
    expect(await later.reportPurchase(order)).toBe(false);
  });

  // Each row spoils one field of a valid order; the text '3' fails because the value must be a
  // number.
  it.each([{ value: 0 }, { value: '3' as unknown as number }, { currency: '' }, { orderId: undefined }])(
    'with %j is none',
    async (change) => {
      const { reportPurchase } = await open();
      expect(await reportPurchase({ ...order, ...change })).toBe(false);
    },
  );

  it('goes out without a number where there are no digests, and again when nobody was there', async () => {
    const { page, gtag, fbq, reportPurchase } = await open();
    // Without crypto.subtle the digest throws, opaqueOrderId answers undefined, and fbq gets three
    // arguments instead of four.
    vi.stubGlobal('crypto', { randomUUID: () => 'u' });
    delete page.gtag;
    delete page.fbq;
    // A report that reached nobody is not remembered, so the same order can go out below.
    expect(await reportPurchase(order)).toBe(false);
    Object.assign(page, { gtag, fbq });
    expect(await reportPurchase(order)).toBe(true);
    expect(fbq).toHaveBeenCalledWith('track', 'Purchase', { value: 12.5, currency: 'EUR' });
  });
});

// The second week includes its first moment, 7 days, and excludes its last, 14 days.
it.each([
  [6.9, false],
  [7, true],
  [13.9, true],
  [14, false],
])('who comes back after %d days is reported: %s', async (days, isReported) => {
  const { takeLabels, reportSecondWeekReturn } = await open();
  // This replaces the set of Meta events and leaves the conversions as they were.
  // googleAdsWeek2Return has no label, so a true can come only from Meta.
  takeLabels({ metaEvents: ['ReturnedWeekTwo'] });
  const user = { id: 'u', createdAt: new Date(START - days * DAY).toISOString() };
  const report = reportSecondWeekReturn(user, START);
  // The report passes through pause(0) before it sends, so the clock is moved on before the answer
  // is awaited.
  await vi.advanceTimersByTimeAsync(10);
  expect(await report).toBe(isReported);
  // Another id is used so that the false is due to isGuest and not to an earlier report for 'u'.
  expect(await reportSecondWeekReturn({ ...user, id: 'g', isGuest: true }, START)).toBe(false);
});

describe('the campaign', () => {
  it('is read from the query: eight keys, cut to what they need', async () => {
    openTestPage();
    const { campaignParams } = await import('./campaign.ts');
    const many = ['a', 'b', 'c', 'd', 'e', 'f', 'g'].map((name) => `${name}clid=1`).join('&');
    const params = campaignParams(
      `?UTM_Campaign=${'x'.repeat(300)}&q=ada&utm_term=&gclid=${'y'.repeat(300)}&${many}`,
    );
    // q is no campaign key and the empty utm_term is skipped without counting. Two keys and six
    // from the list make eight, so the final gclid=1 is never reached and cannot overwrite the
    // long one.
    expect(Object.keys(params)).toEqual([
      'utm_campaign',
      'gclid',
      'aclid',
      'bclid',
      'cclid',
      'dclid',
      'eclid',
      'fclid',
    ]);
    expect([params.utm_campaign!.length, params.gclid!.length]).toEqual([100, 200]);
    expect(campaignParams('wbraid=1&wbraid=2')).toEqual({ wbraid: '2' });
  });

  it('goes along to the next page', async () => {
    openTestPage({ address: 'https://app.lumivex.test/feed?utm_source=news&q=ada' });
    const { withCampaign, currentCampaign, visitCampaign } = await import('./campaign.ts');
    expect(withCampaign('/app?step=1#x')).toBe('/app?step=1&utm_source=news#x');
    expect(withCampaign('/app?utm_source=own')).toBe('/app?utm_source=own');
    // visitCampaign looks at utm_campaign, c and p_id, none of which this address has.
    expect([currentCampaign(), visitCampaign()]).toEqual([{ utm_source: 'news' }, undefined]);
  });

  // The value of p_id moves to c unless c is already there. Without prompt parameters replaceState
  // is not called, hence the undefined.
  it.each([
    ['?p=hi&p_id=talk&x=1#y', '/app?x=1&c=talk#y', true],
    ['?p_id=talk&c=kept', '/app?c=kept', true],
    ['?x=1', undefined, false],
  ])('of a prompt link %s leaves %s', async (query, left, isChanged) => {
    openTestPage({ address: `https://app.lumivex.test/app${query}` });
    const replaceState = vi.fn();
    vi.stubGlobal('history', { state: null, replaceState });
    const { spendPromptParams } = await import('./campaign.ts');
    expect(spendPromptParams(['p', 'p_id'])).toBe(isChanged);
    expect(replaceState.mock.calls[0]?.[2]).toBe(left);
  });
});
