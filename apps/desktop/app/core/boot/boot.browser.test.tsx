/*
 * Tries the parts around the app's start and its failures in a real browser, with real layout,
 * history and events. Network, shell bridge and motion preference are replaced where a test needs
 * a certain answer. All tests share one document and one address, so each must leave both as it
 * found them, which the hook after each test sees to.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import type { LocalWorkspaceBridge, ShellCapabilities } from '#shared/shell/shell-capabilities.ts';
import '../kit/look.css';
import { recordConsent } from '../consent/cookies.ts';
import { SysAdminRoot } from './admin-root.tsx';
import { inAppPath } from './app-links.ts';
import { AppErrorBoundary } from './crash.tsx';
import { shouldWarmEditorAssets } from './editor-assets.ts';
import { armPrivateTheme, DIM_MS, DIMMING_ATTR, PRIVATE_ATTR } from './private-theme.ts';
import { BootUnreachable } from './service-unreachable.tsx';
import { installTranslateSafeDom } from './translate-safe-dom.ts';

const home = location.pathname + location.search;

afterEach(() => {
  // Unmounting comes first, so no component still listens when the address changes back.
  cleanup();
  vi.restoreAllMocks();
  history.replaceState(null, '', home);
  // These sit on the root element, which unmounting doesn't touch; a mark left over would change
  // what the next test reads.
  for (const name of [PRIVATE_ATTR, DIMMING_ATTR]) document.documentElement.removeAttribute(name);
});

test('nodes that a translation has moved take nothing down', () => {
  installTranslateSafeDom();
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const [parent, child, stranger] = [
    document.createElement('div'),
    document.createElement('b'),
    document.createElement('i'),
  ];
  parent.appendChild(child);
  // The plain DOM method throws a NotFoundError for a node that is no child; here the node just
  // comes back.
  expect(parent.removeChild(stranger)).toBe(stranger);
  expect(parent.insertBefore(document.createElement('u'), stranger).isConnected).toBe(false);
  parent.removeChild(stranger);
  // Three misplaced calls have been made by now, but only two warnings are expected.
  expect(warn).toHaveBeenCalledTimes(2);
  // Proper calls must still work: `i` goes before `b`, `s` to the end, then `b` leaves. The `u`
  // from above is missing in the result, as its reference node was not in the parent.
  parent.insertBefore(stranger, child);
  parent.insertBefore(document.createElement('s'), null);
  parent.removeChild(child);
  expect(parent.innerHTML).toBe('<i></i><s></s>');
  // Leniency is for real nodes only; a wrong argument still throws.
  expect(() => parent.removeChild(null as never)).toThrow(TypeError);
});

// '/apple' fails because a slash or the end must follow '/app'. The script address has an opaque
// origin, which never equals the page's.
test.each([
  ['/app/harbour/Plan?slide=2#x', '/app/harbour/Plan?slide=2#x'],
  ['https://app.test/app', '/app'],
  ['/apple', null],
  ['/api/v1/files/a', null],
  ['https://other.test/app/', null],
  ['javascript:alert(1)', null],
])('%s leads inside the app to %s', (href, path) => {
  expect(inAppPath(href, { href: 'https://app.test/app/here', origin: 'https://app.test' })).toBe(path);
});

test('Private Mode dims the window in, and at once for those who want less motion', async () => {
  const root = document.documentElement;
  // Dimming first, private second.
  const marks = () => [root.hasAttribute(DIMMING_ATTR), root.hasAttribute(PRIVATE_ATTR)];
  // Collects the callbacks that are handed over, so the test decides when the window is shown
  // again.
  const shown: (() => void)[] = [];
  armPrivateTheme(document, window, () => false);
  expect(marks()).toEqual([false, false]);

  armPrivateTheme(
    document,
    window,
    () => true,
    (run) => shown.push(run),
  );
  await expect.poll(marks).toEqual([true, true]);
  await expect.poll(marks, { timeout: DIM_MS + 1000 }).toEqual([false, true]);
  // Showing the window again takes the private mark away at once and starts the dimming anew, so
  // the same two steps follow.
  shown[0]!();
  expect(marks()).toEqual([true, false]);
  await expect.poll(marks, { timeout: DIM_MS + 1000 }).toEqual([false, true]);

  // The mark is still there from the run before; without this the last check would pass even if
  // nothing happened.
  root.removeAttribute(PRIVATE_ATTR);
  vi.spyOn(window, 'matchMedia').mockReturnValue({ matches: true } as MediaQueryList);
  armPrivateTheme(
    document,
    window,
    () => true,
    () => {},
  );
  // Read without polling: with less motion wanted, the mark must be there when the call returns.
  expect(marks()).toEqual([false, true]);
});

test('the start without a service offers another try, and the workspace on this computer where there is one', async () => {
  const status = vi.fn(async () => ({ available: true, hasIdentity: true }));
  const enter = vi.fn(async () => ({ entered: true }));
  const localWorkspace = { isLocalContext: false, status, enter } as unknown as LocalWorkspaceBridge;
  // The bridge reaches the screen through this claim, and 'darwin' goes with the button's words
  // 'On this Mac'.
  window.lxShellClaim = () => ({ localWorkspace, platform: { os: 'darwin' } }) as ShellCapabilities;
  // Held open by the test, so that the busy state can be seen before the retry ends.
  const answers = [Promise.withResolvers<void>()];
  const screen = await render(<BootUnreachable onRetry={() => answers[0]!.promise} />);
  await expect.element(screen.getByRole('heading')).toHaveTextContent('Lumivex can’t be reached');
  const retry = screen.getByRole('button', { name: 'Try again' });
  await retry.click();
  await expect.element(retry).toHaveAttribute('aria-busy', 'true');
  answers[0]!.resolve();
  await expect.element(retry).not.toHaveAttribute('aria-busy');
  await screen.getByRole('button', { name: 'On this Mac' }).click();
  await vi.waitFor(() => expect(enter).toHaveBeenCalledOnce());
  expect(status).toHaveBeenCalledOnce();
});

function Broken(): never {
  // Has a quoted title and a mail address, the two things that the report must mask.
  throw new Error('no page "Payroll of Ada" for ada@example.com');
}

test.each(['necessary', 'all'] as const)(
  'a broken screen says so, and tells the service with "%s"',
  async (choice) => {
    vi.spyOn(console, 'error').mockImplementation(() => {});
    recordConsent(choice);
    const send = vi.spyOn(window, 'fetch').mockResolvedValue(new Response(null, { status: 204 }));
    history.replaceState(null, '', '/app/harbour/Payroll');
    const screen = await render(
      <AppErrorBoundary>
        <Broken />
      </AppErrorBoundary>,
    );
    await expect.element(screen.getByRole('heading')).toHaveTextContent('Something went wrong');
    await expect.element(screen.getByRole('button', { name: 'Reload' })).toBeVisible();

    // The report is sent from a module that loads later, so it has to be waited for. Other
    // requests may go through the same spy, hence the filter by address.
    const reports = await vi.waitFor(() => {
      const sent = send.mock.calls.filter(([address]) => address === '/api/v1/log');
      expect(sent).toHaveLength(1);
      return sent;
    });
    const text = String(reports[0]![1]!.body);
    const { events } = JSON.parse(text);
    expect(events[0]).toMatchObject({
      name: 'runtime_error',
      properties: { message: 'no page "<str>" for <email>' },
    });
    // Looks at the whole body, since the title could also slip in through the address or through
    // the stack, whose first line repeats the message.
    expect(text).not.toMatch(/payroll|ada@/i);
    expect(events[0].properties.stack).toMatch(/boot\.browser\.test/);
    // Path and browser are told only with full consent, and the path only as a shape:
    // '/app/harbour/Payroll' becomes '/app/:2'.
    expect(events[0].properties.path).toBe(choice === 'all' ? '/app/:2' : undefined);
    expect(Object.keys(events[0].context)).toEqual(choice === 'all' ? ['userAgent'] : []);
    // Without consent the stored id isn't read; one made from the time takes its place.
    if (choice === 'necessary') expect(events[0].anonId).toMatch(/^boundary-/);
  },
);

test('the admin console follows its own addresses', async () => {
  // Must come before the render, as the root reads its first path from the address.
  history.replaceState(null, '', '/sys-admin/accounts');
  expect(shouldWarmEditorAssets()).toBe(false);
  const screen = await render(<SysAdminRoot SysAdminShell={({ path }) => <p>{path}</p>} />);
  await expect.element(screen.getByText('/sys-admin/accounts')).toBeVisible();
  history.pushState(null, '', '/sys-admin/logs');
  // `pushState` fires no `popstate` itself, so the root would keep the old path without this.
  window.dispatchEvent(new PopStateEvent('popstate'));
  await expect.element(screen.getByText('/sys-admin/logs')).toBeVisible();
});
