/*
 * Checks the three steps that make page errors countable and fit to pass on: merging reports into
 * a digest, giving an error a class, and masking the private parts of a message. The digest cases
 * build on one shared error and change single fields, so that each shows which field decides. The
 * two tables after them pair raw browser wordings with exact results.
 */
import { describe, expect, it } from 'vitest';
import { buildClientErrorDigest, MAX_CLIENT_ERRORS } from './client-errors.ts';
import { classifyError } from './error-class.ts';
import { maskMessage } from './message-mask.ts';

describe('the digest', () => {
  const error = { kind: 'error', message: 'x is not defined', source: 'a.js' };

  it('counts equal reports in one entry with the details of the first', () => {
    const long = 'y'.repeat(80);
    // The first report counts 1, the second 5, and the three with useless counts 1 each, which
    // makes 9. The second merges because runs of white space shrink to one space. The two network
    // messages differ after their 80th character, beyond what the signature compares.
    const reports = [
      { ...error, line: 3.7, col: Number.NaN, method: '', status: '500' },
      { ...error, message: ' x  is\nnot defined', count: 5, line: 9 },
      ...[0, -2, 'three'].map((count) => ({ ...error, count })),
      { kind: 'network', message: `${long}1`, method: 'PROPFIND-AND-MORE', status: 503 },
      { kind: 'network', message: `${long}2` },
    ];
    expect(buildClientErrorDigest(reports)).toEqual([
      { ...error, count: 9, line: 3 },
      { kind: 'network', message: `${long}1`, count: 2, method: 'PROPFIND-AND', status: 503 },
    ]);
  });

  it('leaves out what is no fault of the page', () => {
    // In turn: no report, an unknown kind, a message that is blank once trimmed, a harmless
    // browser notice, and a script added on the way to the reader.
    const reports = [
      null,
      { kind: 'console', message: 'x' },
      { kind: 'error', message: ' \n' },
      { kind: 'error', message: 'ResizeObserver loop completed with undelivered notifications.' },
      { kind: 'resource', message: 'failed', source: 'https://ada.example/cdn-cgi/scripts/x.js' },
    ];
    expect(buildClientErrorDigest(reports)).toEqual([]);
    expect(buildClientErrorDigest('reports')).toEqual([]);
  });

  it('takes no new entries when it is full, and goes on counting', () => {
    const reports = Array.from({ length: MAX_CLIENT_ERRORS + 5 }, (_, at) => ({ ...error, message: `m${at}` }));
    // The first message is known, so its count rises to 2. The last one came after the 50 places
    // were taken, so it has no entry to count in.
    const digest = buildClientErrorDigest([...reports, reports[0], reports.at(-1)]);
    expect(digest.length).toBe(MAX_CLIENT_ERRORS);
    expect(digest[0]!.count).toBe(2);
  });

  it('never cuts a character in two', () => {
    // The emoji takes two UTF-16 units, at 299 and 300. The cut at 300 would keep half of it, so
    // that half is dropped as well.
    const [entry] = buildClientErrorDigest([{ ...error, message: `${'a'.repeat(299)}🙂` }]);
    expect(entry!.message).toBe('a'.repeat(299));
  });
});

// Rows that look alike guard the precedence. A load that timed out is a network timeout and not a
// missing script, but a variable called "timeout" or "timeoutId" must stay a reference error.
it.each([
  ['resource', 'x', 'https://a/b.PNG?1', 'resource.404.img'],
  ['resource', 'loading the script failed', null, 'resource.404.script'],
  ['', 'net::ERR_FAILED', 'main.css#x', 'resource.404.css'],
  ['', 'Failed to load resource: timed out', 'a.js', 'network.timeout'],
  ['error', 'Request timeout', null, 'network.timeout'],
  ['error', 'a broken-link', null, 'link.broken-fragment'],
  ['', 'Fragment "x" was not found', null, 'link.broken-fragment'],
  ['unhandledrejection', 'TypeError: x', null, 'rejection.unhandled'],
  ['error', 'SyntaxError: Unexpected identifier', null, 'js.syntax.apostrophe'],
  ['error', "SyntaxError: expected ';'", null, 'js.syntax.unexpected-token'],
  ['error', 'SyntaxError: bad', null, 'js.syntax.other'],
  ['error', "ReferenceError: Cannot access 'x' before initialization", null, 'js.reference.tdz'],
  ['error', "Can't find variable: x", null, 'js.reference.undefined'],
  ['error', 'ReferenceError: timeoutId is not defined', null, 'js.reference.undefined'],
  ['error', "Can't find variable: timeout", null, 'js.reference.undefined'],
  ['error', "Cannot access 'timeout' before initialization", null, 'js.reference.tdz'],
  ['error', "TypeError: Cannot read properties of undefined (reading 'x')", null, 'js.type.null'],
  ['error', "Cannot set property 'x' of null", null, 'js.type.null'],
  ['error', 'TypeError: x is not a function', null, 'js.type.other'],
  [' Console-Error ', 'hm', null, 'js.error.other'],
  [undefined, 'hm', undefined, 'unknown'],
])('classes %s "%s" (%s) as %s', (kind, message, source, expected) => {
  expect(classifyError(kind, message, source)).toBe(expected);
});

// The apostrophes in "Can't" and "Ada's" must not open or close a quotation, and a quotation cut
// off before its end is masked to the end. "deadbeef1" has a digit and is masked as hexadecimal,
// while "deadbeef" could be a word and stays.
it.each([
  [
    'Could not load "My plan.html" from https://a.example/ada?x=1 for ada.l+x@mail.example.co, 12 tries\n',
    'Could not load "<str>" from <url> for <email>, 0 tries',
  ],
  ["Can't read 'Ada's plan' of `Ada`", "Can't read '<str>' of `<str>`"],
  ['{"name":"Ada \\"the first\\" Lovelace"}', '{"<str>":"<str>"}'],
  ['Unexpected token in "Dear Ada, the pl', 'Unexpected token in "<str>'],
  [
    'id 0B1c2d3e-0000-4000-8000-00000000abcd at 0xFF, deadbeef1, deadbeef',
    'id <uuid> at <hex>, <hex>, deadbeef',
  ],
  ['zoë@büro.example wrote', '<email> wrote'],
  [undefined, ''],
])('masks %s', (message, expected) => {
  expect(maskMessage(message)).toBe(expected);
});
