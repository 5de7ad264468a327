/*
 * Opens small documents in the page runtime and drives signing from the two ends that the shell
 * uses: the `doc:ui` messages that the page posts, and the commands that go through the toolbar
 * dispatcher. Most tests start from a line of `line`, and those that need a sheet click it through
 * `ask`. The selector and the fingerprint in the answer can go straight into the command that
 * signs. What counts afterwards is the figure's text and attributes, the undo stack, or the
 * fingerprint of a later request.
 */
import { expect, test, vi } from 'vitest';
import type { SignatureSheetRequest } from '#shared/frame/doc-ui-message.ts';
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import { setReadOnlyState } from '../../core/frame/frame-state.ts';
import { performUndo, undoManager } from '../../core/history/undo-history.ts';
import { applyToolbarAction } from '../toolbar/dispatcher.ts';
import { openPage, type WrittenPage } from '../written-page.ts';
import { drawingTime } from './signature-drawing.ts';
import { buildSignatureBlock } from './signing.ts';

const line = (role: string) => buildSignatureBlock(document, role, 'Signature').outerHTML;

/** Clicks a line and answers what its sheet is given. */
async function ask(page: WrittenPage, at = 0): Promise<SignatureSheetRequest> {
  // `find` below takes the earliest `doc:ui` message, so one that is left from a former click
  // would pass for the answer to this one.
  page.posted.length = 0;
  page.tab.querySelectorAll<HTMLElement>('figure')[at]!.click();
  const sheet = () => page.posted.find(({ channel }) => channel === 'doc:ui')?.payload.signature;
  // The sheet is posted only once the digests have resolved, which is after `click` has returned.
  await expect.poll(sheet).toBeTruthy();
  return sheet() as SignatureSheetRequest;
}

const run = (command: CommandName, value: object) =>
  applyToolbarAction({ command, value: JSON.stringify(value) });

/**
 * Complete enough to be accepted as it stands, so a test of a refusal has to spoil one field only.
 */
const signed = (selector: string, documentSha256: string) => ({
  selector,
  id: 'record-1',
  signedAt: '2026-05-04T10:00:00.000Z',
  method: 'draw',
  documentSha256,
  name: 'Ann Lee',
  paths: ['M0 0 L10 10'],
});

test('a line is signed, checked and unsigned; the words that were signed stay the same', async () => {
  const page = openPage(`<p>We agree. ${'<img src="a.png">'}</p>${line('Tenant')}${line('')}<p>^</p>`);
  const first = await ask(page);
  // An unsigned line shows its role where the name will stand, hence the name "Tenant".
  expect(first).toMatchObject({ role: 'Tenant', name: 'Tenant', id: null, markDigest: null, readOnly: false });
  run('applySignature', signed(first.selector, first.fingerprint));
  const figure = page.tab.querySelector('figure')!;
  expect(figure.textContent).toBe('Ann LeeTenant');

  const again = await ask(page);
  expect(again).toMatchObject({ id: 'record-1', name: 'Ann Lee', blockId: first.blockId, method: 'draw' });
  // Signing puts a name and a mark into the page, and still the fingerprint must not move, or each
  // signed document would look changed.
  expect([again.fingerprint, again.savedFingerprint]).toEqual([first.fingerprint, first.fingerprint]);
  expect(again.markDigest).toMatch(/^[0-9a-f]{64}$/);
  // The second line has no role and is unsigned. Its request carries the same fingerprint because
  // that belongs to the document, not to the line.
  expect((await ask(page, 1)).fingerprint).toBe(first.fingerprint);

  expect(undoManager.undoStack.map((step) => 'label' in step && step.label)).toEqual(['Sign']);
  run('removeSignature', { selector: first.selector });
  expect([figure.textContent, figure.hasAttribute('data-lx-signature-id')]).toEqual(['TenantSignature', false]);
  // Nothing is signed any more, so the markup stays as it is and no third step joins "Sign" and
  // "Remove signature".
  run('removeSignature', { selector: first.selector });
  expect(undoManager.undoStack.length).toBe(2);
  performUndo();
  expect(page.tab.querySelector('figure')!.textContent).toBe('Ann LeeTenant');
  page.tab.querySelector('p')!.append(' Not.');
  expect((await ask(page)).fingerprint).not.toBe(first.fingerprint);
});

const CLAUSE = 'The tenant also pays 50,000.';

// Each row shows the reader the same clause by another way, and each has to change the
// fingerprint.
test.each([
  ['beside the text', `<p>${CLAUSE}</p>`],
  ['as a part of the editor', `<p data-veskarune-overlay="x">${CLAUSE}</p>`],
  ['as a page number', `<p data-lxp-shown-number="${CLAUSE}">1</p>`],
  ['by a style', `<style>p::after { content: "${CLAUSE}" }</style>`],
  [
    'by a style, as a part of the editor',
    `<style>b::after { content: attr(title) }</style><b data-veskarune-overlay="x" title="${CLAUSE}"></b>`,
  ],
  ['in a shadow root', `<div><template shadowrootmode="open"><p>${CLAUSE}</p></template></div>`],
  ['in a frame', `<iframe srcdoc="<p>${CLAUSE}</p>"></iframe>`],
])('a clause that came %s since then is no part of what was signed', async (_how, clause) => {
  const page = openPage(`<p>We agree.</p>${line('Tenant')}`);
  const text = document.querySelector('article')!.outerHTML;
  const { fingerprint } = await ask(page);
  const fingerprintOf = async (html: string) => {
    // The message comes first, as its HTML is what the next fingerprint looks through for marked
    // parts and shadow roots. `innerHTML` alone leaves a declarative shadow root as a mere
    // template.
    page.hear('set-content', `<!doctype html><body>${html}</body>`, {});
    document.body.innerHTML = html;
    const tab = document.querySelector<HTMLElement>('[data-lx-doc-tab]')!;
    return (await ask({ ...page, tab })).fingerprint;
  };
  expect(await fingerprintOf(text + clause)).not.toBe(fingerprint);
  // Back at the old text the old digest returns, so nothing noted for the page with the clause may
  // linger.
  expect(await fingerprintOf(text)).toBe(fingerprint);
});

test('the bar asks for the sheet of a line that was reached by keyboard', async () => {
  const page = openPage(`<p>^</p>${line('Tenant')}`);
  // The selector names the caption, and the command finds the figure around it.
  applyToolbarAction({ command: 'openSignature', value: 'figure figcaption' });
  await expect
    .poll(() => page.posted.find(({ channel }) => channel === 'doc:ui')?.payload)
    .toMatchObject({ open: 'signature', signature: { role: 'Tenant' } });
});

// The rows override fields of a valid drawing. "Two marks" adds a picture to its paths, while the
// picture from elsewhere has to take the paths away to be the only mark.
test.each([
  ['a name that is none', { name: ' ' }],
  ['two marks', { image: 'data:image/png;base64,AA==' }],
  ['a picture from elsewhere', { paths: undefined, image: 'https://example.com/a.png' }],
  ['a path that is none', { paths: ['M0 0"><script>'] }],
  ['no digest', { documentSha256: 'x' }],
])('%s is refused', (_, wrong) => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const page = openPage(line('Tenant'));
  run('applySignature', { ...signed('figure', 'a'.repeat(64)), ...wrong });
  expect(warn).toHaveBeenCalledWith('[signature] payload refused');
  expect(page.tab.querySelector('[data-lx-signature-id]')).toBeNull();
  warn.mockRestore();
});

test('nobody signs in a read-only frame', async () => {
  const page = openPage(line('Tenant'));
  setReadOnlyState(true, 'offline');
  expect((await ask(page)).readOnly).toBe(true);
  run('applySignature', signed('figure', 'a'.repeat(64)));
  // Lifted before the last check, so that a failure there doesn't leave the frame read-only for
  // other tests.
  setReadOnlyState(false, 'offline');
  expect(page.tab.querySelector('[data-lx-signature-id]')).toBeNull();
});

test('a drawing takes its time, within limits', () => {
  expect([500, 1000, 3000].map(drawingTime)).toEqual([700, 900, 1600]);
});
