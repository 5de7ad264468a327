/*
 * Tests the phone numbers and the requests of a sign-in by phone, without a service. The numbers
 * go through the real rules of the library. For the requests, `answer` replaces `fetch` with one
 * that gives the same status and body to each call, and the tests compare what the functions make
 * of it. The replacement is undone after each test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { countryOptions, e164If, formatAsTyped } from './phone-numbers.ts';
import { fetchPhoneConfig, PHONE_OFF, sendPhoneCode, signInWithPhoneCode } from './phone-requests.ts';

/**
 * Builds a new Response for each call, since a body can be read just once. Returns the mock so
 * that a test can look at what was sent.
 */
const answer = (status: number, body: unknown) => {
  const ask = vi.fn(async (_address: string, _request?: RequestInit) => Response.json(body, { status }));
  vi.stubGlobal('fetch', ask);
  return ask;
};
afterEach(() => vi.unstubAllGlobals());

// A number counts by its calling code, not by its exact country: 787 belongs to Puerto Rico, which
// shares +1 with the United States, and +44 7797 to Jersey. "+49 …" fails for "FR", whose code is
// +33.
test.each([
  ['(415) 555-2671', 'US', '+14155552671'],
  ['506-234-5678', 'CA', '+15062345678'],
  ['0170 1234567', 'DE', '+491701234567'],
  ['+49 170 1234567', 'DE', '+491701234567'],
  ['+49 170 1234567', 'FR', null],
  ['787-234-5678', 'US', '+17872345678'],
  ['+44 7797 712345', 'GB', '+447797712345'],
  ['555', 'US', null],
  ['', 'US', null],
])('"%s" is a number of %s: %s', (typed, country, e164) => expect(e164If(typed, country)).toBe(e164));

test('countries stand in the order of their names, without those that can’t be called', () => {
  // "AQ" drops out because the library has no calling code for it, so `dialCodeOf` gives null.
  expect(countryOptions(['AT', 'AQ', 'DE'], 'en').map(({ label }) => label)).toEqual([
    '🇦🇹 Austria +43',
    '🇩🇪 Germany +49',
  ]);
  // The same two codes change places with the language: Austria stands before Germany, but
  // Deutschland before Österreich.
  expect(countryOptions(['AT', 'DE'], 'de').map(({ name }) => name)).toEqual(['Deutschland', 'Österreich']);
  expect(formatAsTyped('4155552671', 'US')).toBe('(415) 555-2671');
});

// "us", "USA" and 4 aren't two capital letters and are dropped. "FR" isn't among the countries
// left, so the first of them, "US", becomes the default.
test.each([
  [
    { enabled: true, countries: ['US', 'us', 'USA', 4], defaultCountry: 'FR' },
    { enabled: true, countries: ['US'], defaultCountry: 'US' },
  ],
  [{ enabled: true }, PHONE_OFF],
  [{ enabled: false, countries: ['US'] }, PHONE_OFF],
  [null, PHONE_OFF],
])('%o offers %o', async (body, config) => {
  answer(200, body);
  expect(await fetchPhoneConfig('/api')).toEqual(config);
});

// A string in the third column is the end of the expected text's key. "Bad Request" is no known
// reason, so the search goes on to the error inside `message`.
test.each([
  [200, { phone: '+14155552671' }, { ok: true, e164: '+14155552671' }],
  [200, {}, 'sendFailed'],
  [400, { error: 'InvalidPhone' }, 'invalid'],
  [400, { error: 'Bad Request', message: { error: 'TextsStopped' } }, 'stopped'],
  [403, { code: 'INVITATION_REQUIRED' }, 'invitation'],
  [500, null, 'sendFailed'],
])('a code that is answered %i %o', async (status, body, sent) => {
  answer(status, body);
  const problem = { ok: false, problem: `phoneSignIn.errors.${sent}` };
  // " 415 " is no whole number, but `sendPhoneCode` merely trims it; judging it is left to the
  // form and the service.
  expect(await sendPhoneCode('/api', ' 415 ', 'US', 'en')).toEqual(typeof sent === 'string' ? problem : sent);
});

test('a code lets in whom the service names, and tells only what is known of the visit', async () => {
  const ask = answer(200, { token: 't', user: { id: 'mia' }, firstSignIn: true });
  const input = { phone: '+1', country: 'US', code: '123456', acceptedTerms: true, campaign: null } as const;
  expect(await signInWithPhoneCode('/api', input)).toMatchObject({ ok: true, result: { firstSignIn: true } });
  // A null `campaign` is left out of the body altogether rather than sent as null.
  expect(JSON.parse(String(ask.mock.calls[0]![1]!.body))).not.toHaveProperty('campaign');
  // Status 200 isn't enough: without the user's id the answer doesn't count as a sign-in.
  answer(200, { token: 't', user: {} });
  expect(await signInWithPhoneCode('/api', input)).toMatchObject({ ok: false });
});
