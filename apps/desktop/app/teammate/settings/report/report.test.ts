/*
 * Checks the parts of a report that need no page: the system and browser read from a user agent,
 * the body made from the form, and the words chosen for a failure.
 */
import { expect, test } from 'vitest';
import { browserFacts } from './report-facts.ts';
import { type ReportForm, reportPayload, sendFailure } from './report-payload.ts';

const MAC = 'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/537.36 (KHTML, like Gecko)';

// User agents name more than one system or browser: Edge also says Chrome, Android says Linux, and
// an iPhone says “like Mac OS X”. Safari's number comes from `Version/18.1`, not from
// `Safari/604.1`.
test.each([
  [`${MAC} Chrome/140.0.0.0 Safari/537.36`, 'macOS Chrome 140'],
  ['Mozilla/5.0 (Windows NT 10.0) Chrome/140.0.0.0 Safari/537.36 Edg/139.0.1', 'Windows Edge 139'],
  [
    'Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) Version/18.1 Mobile/15E148 Safari/604.1',
    'iOS Safari 18',
  ],
  ['Mozilla/5.0 (Linux; Android 15) Chrome/140.0.0.0 Mobile Safari/537.36', 'Android Chrome 140'],
  ['Mozilla/5.0 (X11; Linux x86_64; rv:143.0) Gecko/20100101 Firefox/143.0', 'Linux Firefox 143'],
  ['', undefined],
])('%s is %s', (userAgent, os) => expect(browserFacts(userAgent).os).toBe(os));

test('only what the person has left in goes, and no address that is known', () => {
  const form: ReportForm = {
    kind: 'idea',
    text: '  ',
    from: null,
    email: ' ada@lumivex.test ',
    removed: ['errorTags'],
    log: 'lines',
    screenshot: null,
  };
  // An idea leaves out the log, and blank text is left out as well. `errorTags` goes because the
  // form lists it as removed.
  const given = { surface: 'browser', facts: { os: 'Linux', errorTags: ['api'] }, honeypot: '' } as const;
  expect(
    reportPayload(form, { ...given, facts: { os: 'Linux', errorTags: ['api'] }, knownEmail: 'x@y.test' }),
  ).toEqual({
    surface: 'browser',
    kind: 'idea',
    facts: { os: 'Linux' },
  });
  // The same form as a problem does carry the log. Without a known address the typed one goes,
  // trimmed, and the honeypot travels as `website`.
  const problem = { ...form, kind: 'problem', text: ' it hangs ' } as const;
  expect(reportPayload(problem, { ...given, facts: {}, knownEmail: null, honeypot: 'buy' })).toMatchObject({
    text: 'it hangs',
    email: 'ada@lumivex.test',
    log: 'lines',
    website: 'buy',
  });
});

// The status can outweigh the code: 429 is “busy” even with `EmailNeeded`. An error without a
// status counts as offline, as does 408.
test.each([
  [{ status: 429, data: { error: 'EmailNeeded' } }, 'busy'],
  [{ status: 400, data: { error: 'EmailNeeded' } }, 'email'],
  [{ status: 413 }, 'shot'],
  [{ status: 400, code: 'InvalidScreenshot' }, 'shot'],
  [{ status: 408 }, 'offline'],
  [{ status: 500 }, 'failed'],
  [new Error('timed out'), 'offline'],
])('%o is said as “%s”', (error, words) => expect(sendFailure(error)).toBe(words));
