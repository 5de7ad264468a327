// What somebody reads who looks at a signature, once the page that it stands in can run something.
import { afterEach, expect, test, vi } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import { SignatureDetails } from './signature-details.tsx';
import type { SignatureSheetProps } from './signature-tool.tsx';
import { signedNow } from './signed-copy.ts';

afterEach(async () => {
  await cleanup();
  vi.unstubAllGlobals();
});

/**
 * `more` lands behind the article, outside the part whose words are read, so both rows of the test
 * have the same signed words.
 */
const lease = (more = '') => `<!doctype html><html><body><article data-lx-doc><p>The rent is 500 a month.</p>
  <figure data-lx-signature data-lx-signature-id="sig_1" data-lumivex-ele-id="e1"></figure></article>${more}</body></html>`;
const SCRIPT = '<script>document.querySelector("p").dataset.more = "00"</script>';

test.each([
  ['without a script', '', 'The words are those that were signed.'],
  ['with a script', SCRIPT, 'The words are those that were signed, but a script in this page can show others.'],
])('a signed lease %s', async (_what, more, says) => {
  const ask = { id: 'sig_1', blockId: 'e1', selector: '#e1' } as SignatureSheetProps['ask'];
  // The fingerprint to expect is worked out by `signedNow` itself: with a script in the page and
  // no record to match, it returns its own hash of the words rather than the one in `ask`.
  const { fingerprint } = await signedNow(lease(SCRIPT), ask, null);
  // The record has neither an image hash nor a printed name, so `signatureStatus` skips both
  // checks and only the line and the words decide.
  vi.stubGlobal('fetch', async () => Response.json({ blockId: 'e1', documentSha256: fingerprint }));
  const page = { readText: () => lease(more), filePath: 'ws/lease.html' } as SignatureSheetProps['page'];
  const { getByTestId } = await render(
    <SignatureDetails ask={{ ...ask, fingerprint }} page={page} account="" onClose={() => {}} />,
  );
  // The sheet begins as "asking", so this waits until the effect has judged.
  await expect.element(getByTestId('signature-verdict')).toHaveTextContent(says);
});
