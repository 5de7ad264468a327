// A lease that was signed, and what a page with it may say since.
import { expect, test } from 'vitest';
import type { SignatureSheetRequest } from '#shared/frame/doc-ui-message.ts';
import type { SignatureRecord } from '#shared/page/signature-request.ts';
import { signedNow } from './signed-copy.ts';
import { signatureStatus } from './verdict.ts';

/**
 * The mark is a single path and the name is a parameter, so one row can change the name alone.
 * `more` stands behind the article, where the words aren't read.
 */
const lease = (rent: string, more = '', name = 'Ada Lindqvist') => `<!doctype html><html><head></head><body>
  <article data-lx-doc><section data-lx-doc-tab><h1>Lease</h1><p>The rent is ${rent} a month.</p>
  <figure data-lx-signature data-lx-signature-id="sig_1" data-lumivex-ele-id="e1">
    <div data-lx-signature-mark><svg><path d="M0 0L9 9"></path></svg></div>
    <figcaption><span data-lx-signature-name>${name}</span></figcaption></figure></section></article>${more}</body></html>`;
const ask = (fingerprint: string) => ({ id: 'sig_1', blockId: 'e1', fingerprint }) as SignatureSheetRequest;
const script = '<script>parent.postMessage({}, "*")</script>';

/** What a page without scripts is believed to be; `ask` is then what the shell works out by itself. */
async function fingerprintOf(html: string): Promise<string> {
  // The added script and the missing record make `signedNow` return its own hash, as nothing
  // matches and `ask` isn't believed.
  const read = await signedNow(html + script, ask(''), null);
  return read.fingerprint;
}

// `says` is what the page reports of itself: the signed fingerprint or another one. For "changed,
// with a script that says it wasn’t", the page reports the signed one, but something can run and
// the copy's hash for 50,000 differs from the record, so that hash is used and the verdict is
// "changed". With `<i></i>` nothing can run, so the page's "other" is believed although the copy
// still reads 500.
test.each<[what: string, page: string, says: 'signed' | 'other', verdict: string]>([
  ['as it was signed', lease('500'), 'signed', 'verified'],
  ['as it was signed, with a script', lease('500', script), 'signed', 'verified'],
  ['changed', lease('50,000'), 'other', 'changed'],
  ['changed, with a script that says it wasn’t', lease('50,000', script), 'signed', 'changed'],
  [
    'as it was signed, with a script of the program',
    lease('500', '<script src="/static/deck.js"></script>'),
    'signed',
    'verified',
  ],
  ['changed by an attribute that runs', lease('50,000', '<img src="x" onerror="say()">'), 'signed', 'changed'],
  ...[
    'src="/static/../api/v1/preview/harbour/Lease/rent.js"',
    'src="/static/%2e%2e/rent.js"',
    'src="/static\\..\\rent.js"',
    'src="https://away.test/static/rent.js"',
    'type="importmap"',
  ].map((script): [string, string, 'signed', 'changed'] => [
    `changed, with a script (${script}) that says it wasn’t`,
    lease('50,000', `<script ${script}></script>`),
    'signed',
    'changed',
  ]),
  [
    'with words that are given out as the program’s',
    lease('500', `<p data-veskarune-overlay="x">From May on 50,000</p>${script}`),
    'signed',
    'changed',
  ],
  ['with words in its styles, which only the page knows', lease('500', '<i></i>'), 'other', 'changed'],
  ['with another name below the mark', lease('500', script, 'Ben Okafor'), 'signed', 'altered'],
])('a lease %s', async (_what, page, says, verdict) => {
  // Each row is judged against the same signing: the lease at 500, without anything added.
  const documentSha256 = await fingerprintOf(lease('500'));
  // Without an image hash the mark isn't compared. The printed name is, and before the words,
  // which is why another name gives "altered" and not "changed".
  const record = { blockId: 'e1', printedName: 'Ada Lindqvist', documentSha256 } as SignatureRecord;
  const { fingerprint, ...line } = await signedNow(
    page,
    ask(says === 'signed' ? documentSha256 : 'other'),
    record,
  );
  expect(signatureStatus({ record, blockId: 'e1', ...line, fingerprintNow: fingerprint })).toBe(verdict);
});
