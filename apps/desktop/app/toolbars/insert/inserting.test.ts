/*
 * Checks the helpers behind the insert tools by tables of inputs and results: relative addresses,
 * QR targets, dataset views, equation snippets and requests, and repeated uploads. Location, fetch
 * and the timers are replaced where a test depends on them.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { branding } from '../../core/account/branding.ts';
import { uploadMediaAuto } from '../../drive/uploads/media-upload.ts';
import { currentEquationRequest, openEquationEditor } from '../equation/equation-request.ts';
import { insertSnippet } from '../equation/snippets.ts';
import { datasetViewValue } from './dataset-menu.tsx';
import { addressFrom } from './from-computer.ts';
import { qrTargets } from './qr-targets.ts';

// Runs after failed tests too, so a stubbed location or fetch can't leak into the next one.
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

// The second row guards the folder border: "site/pages-old" begins with "site/pages" but lies
// beside it, so the address has to climb one step.
test.each([
  ['site/pages', 'site/pages/media/a.png', 'media/a.png'],
  ['site/pages', 'site/pages-old/media/a.png', '../pages-old/media/a.png'],
  ['site/pages/deep', 'site/media/a.png', '../../media/a.png'],
  ['', 'media/a.png', 'media/a.png'],
])('a page in "%s" names the file %s as %s', (folder, file, address) => {
  expect(addressFrom(folder, file)).toBe(address);
});

// The first folder becomes the host's first label, a space is encoded, slashes at the ends don't
// count, and index.html is left out of the address.
test.each([
  ['team/reports/2024/q 1.html', 'team.sites.localhost:5000/reports/2024/q%201.html'],
  ['/team/index.html/', 'team.sites.localhost:5000/'],
])('a QR code of %s leads to %s', (path, address) => {
  const { page, workspace } = qrTargets(path);
  expect(page).toBe(`http://${address}`);
  expect(workspace).toBe('http://team.sites.localhost:5000/');
});

test('in the desktop program’s window on a service, addresses are those of the service', () => {
  // The local port must not show up in the result: https and the branding's domain are expected
  // instead.
  vi.stubGlobal('location', {
    protocol: 'http:',
    host: 'app.lxcloud.localhost:47831',
    hostname: 'app.lxcloud.localhost',
  });
  expect(qrTargets('team/index.html').page).toBe(`https://team.sites.${branding().domain}/`);
});

test('without an open file there is nothing for a QR code to lead to', () => {
  expect(qrTargets(undefined)).toEqual({ page: '', workspace: '' });
});

// The first and third rows differ in the workspace: without one, a booking falls back to its page.
test.each([
  [{ kind: 'booking', workspaceId: 'w', rawViewPageId: 'p' }, 'ensure:w:d'],
  [{ kind: 'form', workspaceId: 'w', createdFromPageId: 'c' }, 'pageId:c'],
  [{ kind: 'booking', rawViewPageId: 'p', createdFromPageId: 'c' }, 'pageId:p'],
  [{ kind: 'form' }, null],
])('the dataset %j is seen at %s', (dataset, value) => {
  expect(datasetViewValue({ id: 'd', name: '', ...dataset })).toBe(value);
});

/** Selections and carets stand between bars. */
test.each([
  ['a + |b|', '\\frac{}{}', 'a + \\frac{|}{}'],
  ['a||', '\\pi ', 'a\\pi |'],
  ['||', 'x^{}', 'x^{|}'],
])('%s with %s is %s', (before, snippet, after) => {
  // "a + |b|" becomes "a + ", "b" and "", a selection from 4 to 5. The snippet replaces the b, and
  // the caret lands at 10, inside the first braces.
  const [start = '', selected = '', end = ''] = before.split('|');
  const { tex, caret } = insertSnippet(
    start + selected + end,
    start.length,
    start.length + selected.length,
    snippet,
  );
  expect(`${tex.slice(0, caret)}|${tex.slice(caret)}`).toBe(after);
});

// In the first row each field is unusable and gets its default: "Edit" fails on its capital
// letter, and 7 isn't text.
test.each([
  [
    { mode: 'Edit', display: 'line', tex: 7, selector: null },
    { mode: 'insert', display: 'block', tex: '' },
  ],
  [
    { mode: 'edit', display: 'inline', tex: 'x', selector: '#e' },
    { mode: 'edit', display: 'inline', tex: 'x', selector: '#e' },
  ],
])('the wish %j opens %j', (wish, request) => {
  openEquationEditor(wish);
  expect(currentEquationRequest()).toEqual(request);
});

test('a film is stored although the service is busy at first, and its own refusal is told', async () => {
  vi.useFakeTimers();
  // Answers are used up in order: three for the first upload, the 400 for the second. Each needs
  // its own Response because a body can be read only once.
  const answers = [503, 429, 200, 400].map(
    (status) => new Response(JSON.stringify({ key: 'team/media/1.webm', message: 'too_large' }), { status }),
  );
  const fetch = vi.fn(async () => answers.shift()!);
  vi.stubGlobal('fetch', fetch);
  const file = new File(['film'], 'a.webm');
  const stored = uploadMediaAuto(file, 'team/media/a.webm', '');
  // Steps through the two waits, 300 and 600 ms, without real time passing.
  await vi.advanceTimersByTimeAsync(300 + 600);
  await expect(stored).resolves.toEqual({ key: 'team/media/1.webm' });
  expect(fetch).toHaveBeenCalledTimes(3);
  // No answer is left after the 400, so the message has to come from its body.
  await expect(uploadMediaAuto(file, 'a', '')).rejects.toThrow('too_large');
});
