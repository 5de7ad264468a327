// Reports of what doesn't work: what goes with them, and that a refused one stays as it was written.
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import type { BugReport } from '#shared/service/support.ts';
import { branding, setBranding } from '../../core/account/branding.ts';
import { pushAddress } from '../../core/address/address-bar.ts';
import { currentNotices, dismissToast } from '../../core/kit/notices/notices.ts';
import { session } from '../../core/session/session.ts';
import { I18nProvider } from '../../core/words/provider.tsx';
import { TiravelFacts } from './bug-detail.tsx';
import { BugFilerOverlay } from './bug-filer-overlay.tsx';
import { BugReportOverlay } from './bug-report-overlay.tsx';
import { fileBug } from './file-bug.ts';
import { deriveReporterIdentity } from './reporter.ts';
import { SupportBugsPage } from './support-bugs-page.tsx';

/**
 * The texts of all toasts now shown. It reads them afresh at each call, so it can be polled.
 */
const told = () => currentNotices().toasts.map(({ message }) => message);
const alert = () => document.querySelector('[role="alert"]')?.textContent;
/**
 * Both are filled anew before each test: `sent` gathers the requests that had a body, in their
 * order, and `answers` maps the end of an address to the response it gets.
 */
let sent: { address: string; body: Record<string, unknown> }[];
let answers: Record<string, Response>;

// Drafts aren't cleared here, so a test that needs an empty one has to use words or a folder of
// its own.
beforeEach(() => {
  [sent, answers] = [[], {}];
  for (const { id } of currentNotices().toasts) dismissToast(id);
  session.set({ user: { id: 'ada', displayName: 'Ada', email: 'ada@x.test' }, authChecked: true });
  // Stands in for the service. A request is noted before its answer is picked, so refused ones are
  // in `sent` too. What no entry of `answers` matches succeeds with an empty object.
  vi.stubGlobal('fetch', async (address: string, { body }: RequestInit = {}) => {
    // Going through a Response reads the body as text whatever form it was given in.
    if (body) sent.push({ address, body: JSON.parse(await new Response(body).text()) });
    // An empty folder is enough for the share tick to be drawn, since its count of 0 is still a
    // number.
    if (address.includes('/dirs/')) return Response.json({ tree: [] });
    const route = Object.keys(answers).find((end) => address.endsWith(end));
    // A response's body can be read just once, so each request gets a copy and the entry can serve
    // again.
    return route ? answers[route]!.clone() : Response.json({});
  });
});
afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
});

// Walks through the refusals in the order in which `fileBug` checks them: length, consent, then
// the service's own answer.
test('a report needs some words and the consent; a refused one keeps all that was written', async () => {
  answers['/support/bugs'] = Response.json({ message: 'Too many today' }, { status: 429 });
  const onClose = vi.fn();
  // Mounted twice in this test, to show that the draft lives outside the component.
  const shown = () =>
    render(
      <I18nProvider>
        <BugFilerOverlay onClose={onClose} />
      </I18nProvider>,
    );
  const first = await shown();
  const send = page.getByRole('button', { name: 'Send' });
  const words = page.getByRole('textbox');
  // Seven characters as typed but four once trimmed, so this is refused; the five of the next try
  // pass the length check and fail on consent.
  await words.fill('  four ');
  await send.click();
  await expect.poll(alert).toContain('at least 5');
  await words.fill('  fives ');
  await send.click();
  await expect.poll(alert).toContain('look into your account');
  // Both refusals came before any request was made.
  expect(sent).toEqual([]);
  await page.getByText(/Support may look into my account/).click();
  await send.click();
  await expect.poll(alert).toContain('Too many today');

  await first.unmount();
  await shown();
  await expect.element(words).toHaveValue('  fives ');
  // The consent isn't ticked again after the second mount, so this press gets through only if the
  // tick was kept along with the words.
  answers['/support/bugs'] = Response.json({ publicId: 'BUG-1', status: 'open' });
  await send.click();
  await expect.poll(() => document.querySelector('[role="dialog"]')?.textContent).toContain('BUG-1');
  // The field still showed the spaces, while the report carries the trimmed words.
  expect(sent.at(-1)!.body).toMatchObject({ description: 'fives', accessConsent: true, url: location.href });
});

test.each([
  ['', undefined],
  ['x'.repeat(40_000), 30_000],
])('of the console’s messages, the newest are sent', async (consoleLog, length) => {
  // Called without any screen; the translator hands back its key, as no message matters here. An
  // empty log must leave the field out of the body, and 40,000 characters must be cut to 30,000.
  await fileBug({ description: 'It hangs', hasConsent: true, consoleLog }, (key) => key);
  expect((sent[0]!.body.consoleLog as string | undefined)?.length).toBe(length);
});

// Each row gives the status that the share is answered with, the `sharedWithSupport` expected in
// the report, and a piece of the toast that must follow.
test.each([
  ['a refused share', 403, false, "couldn't share"],
  ['a share', 200, true, 'thank you'],
])('after %s the page’s errors are sent all the same', async (_, status, sharedWithSupport, said) => {
  // Without a support account in the branding the share tick isn't offered, and the click below
  // would find nothing.
  setBranding({ ...branding(), support: { email: 'help@x.test', account: 'help@x.test' } });
  answers['/ws/share'] = Response.json({}, { status });
  const onSent = vi.fn();
  // More than the 30 that are sent, so the cut shows: `Error 0` to `Error 29` go, the other 15
  // don't.
  const errors = Array.from({ length: 45 }, (_, index) => `Error ${index}`);
  const place = {
    workspaceId: 'ws',
    folderPath: 'ada/Fair',
    folderName: 'Fair',
    pageAddress: 'http://x.test/p',
  };
  await render(
    <I18nProvider>
      <BugReportOverlay {...place} consoleErrors={errors} mayShare onSent={onSent} onClose={() => {}} />
    </I18nProvider>,
  );
  await page.getByText(/Share the folder “Fair”/).click();
  await page.getByRole('button', { name: 'Send' }).click();
  await expect.poll(told).toEqual([expect.stringContaining(said)]);
  expect(onSent).toHaveBeenCalledOnce();
  // The share must come first, as the report states its outcome. The folder's listing was asked
  // for as well, but without a body, so it isn't among these.
  const [share, report] = sent;
  expect(share!.body).toMatchObject({ folderId: 'ada/Fair', emailOrUserId: 'help@x.test', role: 'EDITOR' });
  // Compared whole, which also proves that a report without words has no `description`.
  expect(report!.body).toEqual({
    url: place.pageAddress,
    consoleErrors: errors.slice(0, 30),
    allowPageAccess: false,
    sharedWithSupport,
  });
});

// The share has no entry in `answers` and so succeeds, while the report fails. The second press
// must not share again.
test('whoever has shared the folder hears of it when the report isn’t taken; it is shared once', async () => {
  setBranding({ ...branding(), support: { email: 'help@x.test', account: 'help@x.test' } });
  answers['/page-error'] = Response.json({}, { status: 500 });
  const place = {
    workspaceId: 'ws',
    folderPath: 'ada/Hall',
    folderName: 'Hall',
    pageAddress: 'http://x.test/p',
  };
  await render(
    <I18nProvider>
      <BugReportOverlay {...place} consoleErrors={['No']} mayShare onSent={() => {}} onClose={() => {}} />
    </I18nProvider>,
  );
  await page.getByText(/Share the folder “Hall”/).click();
  await page.getByRole('button', { name: 'Send' }).click();
  await expect.poll(told).toEqual([expect.stringContaining('Support can edit the folder “Hall” already')]);
  // The dialog is still mounted and remembers its share, so this press sends just the report.
  answers['/page-error'] = Response.json({});
  await page.getByRole('button', { name: 'Send' }).click();
  await expect
    .poll(() => sent.map(({ address }) => address.split('/').at(-1)))
    .toEqual(['share', 'page-error', 'page-error']);
  expect(sent.at(-1)!.body.sharedWithSupport).toBe(true);
});

// The first account has no names, so its trimmed email serves as name and its username as handle.
// In the second, 7 isn't a text and counts as no email. A null account gives three empty texts
// instead of throwing.
test.each([
  [{ username: 'ada', email: ' a@x.test ' }, ['a@x.test', 'ada', 'a@x.test']],
  [{ firstName: 'Ada', displayName: ' AL ', email: 7 }, ['Ada', 'AL', '']],
  [null, ['', '', '']],
])('%j reports as %j', (account, [name, handle, email]) => {
  expect(deriveReporterIdentity(account)).toEqual({ name, handle, email });
});

/**
 * The reply address carries a `?bcc=` part, with which the first test of the page checks how the
 * mail link is escaped.
 */
const report = (publicId: string): BugReport => ({
  publicId,
  status: 'open',
  product: 'lumivex',
  surface: 'browser',
  description: `About ${publicId}`,
  replyTo: 'eve@x.test?bcc=me@x.test',
  createdAt: new Date().toISOString(),
});

test('whoever goes back to the list stays there, though a report was still loading', async () => {
  // Held open by the test, so that the answer for A comes after the person has gone back to the
  // list.
  const late = Promise.withResolvers<Response>();
  vi.stubGlobal('fetch', async (address: string) => {
    if (address.endsWith('/bugs/A')) return late.promise;
    if (address.endsWith('/bugs/B')) return Response.json(report('B'));
    return Response.json({ items: [report('A'), report('B')] });
  });
  const before = location.href;
  pushAddress('/support/bugs/B');
  await render(
    <I18nProvider>
      <SupportBugsPage />
    </I18nProvider>,
  );
  // The answer goes to this address alone, whatever somebody has typed there.
  const answerTo = page.getByRole('link', { name: 'eve@x.test?bcc=me@x.test' });
  await expect.element(answerTo).toHaveAttribute('href', 'mailto:eve@x.test%3Fbcc%3Dme@x.test');
  // B stays in the address while A loads, because the address changes only when the answer is
  // there. Going to the list then changes it from B to none, which drops the request for A.
  await page.getByRole('button', { name: /^About A/ }).click();
  pushAddress('/support/bugs');
  await expect.poll(() => document.querySelector('[data-testid="bug-detail"]')).toBeNull();
  late.resolve(Response.json(report('A')));
  // The test is that nothing happens, and polling would pass at once. The pause gives the late
  // answer time to open the report, if it were going to.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect([location.pathname, document.querySelector('[data-testid="bug-detail"]')]).toEqual([
    '/support/bugs',
    null,
  ]);
  // The address outlasts the test, so it is put back for the next one.
  pushAddress(before);
});

// The change to A is held while B is opened. When it is saved, the list must be read again but A
// must not, or it would take B's place.
test('whoever opens another report stays with it when the status of the first is saved', async () => {
  const late = Promise.withResolvers<Response>();
  const asked: string[] = [];
  vi.stubGlobal('fetch', async (address: string, { method = 'GET' }: RequestInit = {}) => {
    // Noted as method and last part of the address, such as `GET A`, so the reads can be counted
    // by report.
    asked.push(`${method} ${address.split('/').at(-1)}`);
    if (method === 'PATCH') return late.promise;
    const one = /\/bugs\/(.)$/.exec(address)?.[1];
    return Response.json(one ? report(one) : { items: [report('A'), report('B')] });
  });
  const before = location.href;
  pushAddress('/support/bugs/A');
  await render(
    <I18nProvider>
      <SupportBugsPage />
    </I18nProvider>,
  );
  await page.getByRole('button', { name: 'triaged' }).click();
  await page.getByRole('button', { name: /^About B/ }).click();
  await expect.element(page.getByRole('heading', { name: 'B', exact: true })).toBeVisible();
  late.resolve(Response.json({}));
  // Matched by its beginning, as the filters may follow in the query. The two reads are the first
  // one and the one after the saved change.
  await expect.poll(() => asked.filter((one) => one.startsWith('GET bugs')).length).toBe(2);
  await new Promise((resolve) => setTimeout(resolve, 100));
  // A was read once, when its address was opened. A second read would mean that the saved change
  // had fetched it again.
  expect([location.pathname, asked.filter((one) => one === 'GET A').length]).toEqual(['/support/bugs/B', 1]);
  pushAddress(before);
});

// Surface and reply address come first, then the facts as the record orders them. A list is joined
// with commas, and label and value run together because only the text is compared.
test('the facts of the teammate stand in their order', async () => {
  const { container } = await render(
    <TiravelFacts metadata={{ surface: 'mac', facts: { os: 'macOS', tags: ['a', 'b'] } }} />,
  );
  const rows = [...container.querySelectorAll('dl > div')].map((row) => row.textContent);
  expect(rows).toEqual(['Surfacemac', 'Reply-totyped, not verified', 'osmacOS', 'tagsa, b']);
});
