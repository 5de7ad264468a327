// The queue as staff use it: what they press is what they see, and only what was shown is repaired.
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { NoticeHost } from '../../core/kit/notices/notice-host.tsx';
import { I18nProvider } from '../../core/words/provider.tsx';
import { SysAdminTickets } from './tickets.tsx';

/**
 * Renders the real queue in a browser against a stubbed `fetch` that plays the server. The stub
 * reads `tickets` and `repair` anew at each request, so a test changes what the server says next
 * by assigning to them midway, and `asked` records what was requested. `beforeEach` puts all three
 * back, then renders, so each test begins with three open tickets and none opened.
 */
const ticket = (publicId: string, subject: string) => ({
  publicId,
  kind: 'SUPPORT',
  status: 'OPEN',
  product: 'lumivex',
  createdAt: new Date().toISOString(),
  metadata: { subject },
  sourceType: 'SupportTicket',
  sourceId: publicId,
});

let tickets: ReturnType<typeof ticket>[];
let asked: string[];
let repair: (body: { dryRun: boolean }) => Response | Promise<Response>;

beforeEach(async () => {
  await page.viewport(1400, 900);
  // Filters and the opened ticket live in the address, so without this a test would begin with the
  // ticket that the one before had opened. It has to come before rendering.
  history.replaceState(null, '', '/sys-admin/tickets');
  tickets = [ticket('T-1', 'First'), ticket('T-2', 'Second'), ticket('T-3', 'Third')];
  asked = [];
  repair = () =>
    Response.json({ preview: [{ before: '', find: 'a', replace: 'b', after: '' }], editsApplied: 1 });
  vi.stubGlobal('fetch', async (address: string, { method = 'GET', body }: RequestInit) => {
    // Leaves what follows the section: '/api/v1/sys-admin/tickets/T-1' becomes 'tickets/T-1'.
    const path = address.replace(/^.*\/sys-admin\//, '');
    asked.push(`${method} ${path}`);
    // This and the next check come before the id is read, because the pattern below takes
    // everything after 'tickets/' as an id.
    if (path.endsWith('/repair')) return repair(JSON.parse(String(body)));
    if (path.endsWith('/page')) return Response.json({ id: 'page-1', filePath: 'quay/a.html' });
    const id = /^tickets\/(.+)$/.exec(path)?.[1];
    if (method === 'PATCH') {
      const { status } = JSON.parse(String(body));
      // Its person has written again meanwhile.
      if (id === 'T-2') return Response.json({ success: true, status: 'OPEN' });
      // The decided ticket is missing from the next list, as in a queue that holds only what is
      // undecided.
      tickets = tickets.filter(({ publicId }) => publicId !== id);
      return Response.json({ success: true, status });
    }
    return Response.json(id ? ticket(id, 'Opened') : { items: tickets });
  });
  // Comes after the stub, since the queue asks for its list as soon as it is rendered.
  await open();
  // Vitest runs a function returned from `beforeEach` after the test.
  return () => {
    cleanup();
    vi.unstubAllGlobals();
  };
});

const open = () =>
  render(
    <I18nProvider>
      <SysAdminTickets />
      <NoticeHost />
    </I18nProvider>,
  );
const press = (name: string | RegExp) => page.getByRole('button', { name }).click();

test('a decision takes its ticket off the list at once, and the list is asked for without filters nobody has set', async () => {
  expect(asked).toEqual(['GET tickets?limit=50']);
  await press(/^First/);
  await press('Done');
  await expect.element(page.getByRole('button', { name: /^First/ })).not.toBeInTheDocument();
  expect(asked).toContain('PATCH tickets/T-1');
});

test('whoever closes what they haven’t read to its end hears that it stays open', async () => {
  await press(/^First/);
  await press('Done');
  const notice = page.getByText(/^There is more to read/);
  await expect.element(page.getByRole('button', { name: /^First/ })).not.toBeInTheDocument();
  // The stub confirms DONE for T-1, so there is nothing to say yet. T-2 is answered with OPEN, and
  // only that brings the notice.
  await expect.element(notice).not.toBeInTheDocument();
  await press(/^Second/);
  await press('Done');
  await expect.element(notice.first()).toBeVisible();
});

test('a list that has room for no more says that there may be older tickets', async () => {
  const note = page.getByText(/^These are the newest 50\./);
  await expect.element(page.getByRole('button', { name: /^Third/ })).toBeVisible();
  await expect.element(note).not.toBeInTheDocument();
  // Exactly as many as the limit of the request, which is what makes the note appear; the three
  // from before were too few.
  tickets = Array.from({ length: 50 }, (_, at) => ticket(`T-${at}`, `Question ${at}`));
  await press('Refresh');
  await expect.element(note).toBeInTheDocument();
});

test('another edit takes the preview away, also one that is still on its way', async () => {
  await press(/^First/);
  await press(/Repair the page/);
  await expect.element(page.getByRole('textbox', { name: 'Find' })).toHaveFocus();
  const apply = page.getByRole('button', { name: 'Apply' });
  await page.getByRole('textbox', { name: 'Find' }).fill('a');
  await press('Preview');
  await expect.element(apply).toBeEnabled();
  await press('Apply');
  await expect.element(page.getByText('A reason is required to apply.')).toBeVisible();
  // The preview was made for 'a'. With 'ab' typed it no longer shows what would be applied, so
  // Apply must close again.
  await page.getByRole('textbox', { name: 'Find' }).fill('ab');
  await expect.element(apply).toBeDisabled();
  // Held back by hand, so that the next edit surely happens while the preview is still being asked
  // for.
  const late = Promise.withResolvers<Response>();
  repair = () => late.promise;
  await press('Preview');
  await page.getByRole('textbox', { name: 'Replace with' }).fill('x');
  late.resolve(Response.json({ preview: [], editsApplied: 1 }));
  // Waits until the late answer has been dealt with. Without it the last check could pass merely
  // because the answer hadn't arrived.
  await expect.element(page.getByRole('button', { name: 'Preview' })).not.toHaveAttribute('aria-busy');
  await expect.element(apply).toBeDisabled();
});

test('after a repair the keyboard is where the next one begins', async () => {
  await press(/^Second/);
  await press(/Repair the page/);
  // Typed without choosing a field: it reaches Find only because opening the panel puts the focus
  // there.
  await userEvent.keyboard('a');
  await press('Preview');
  await page.getByRole('textbox', { name: 'Reason' }).fill('T-1');
  // Replaced only after the preview, so the same stub now answers the real repair.
  repair = () => Response.json({ versionCreated: 3, republished: false });
  await press('Apply');
  await expect.element(page.getByText('Repaired — v3', { exact: true })).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Preview' })).toHaveFocus();
});

test('whoever looks at the page in between finds what they have typed; a page that has changed is shown anew', async () => {
  await press(/^Third/);
  await press(/Repair the page/);
  await page.getByRole('textbox', { name: 'Find' }).fill('Soup');
  // Unmounts everything, but the address still names T-3. After rendering again the ticket opens
  // by itself, and its panel too, because a typed repair is kept for it.
  await cleanup();
  await open();
  await expect.element(page.getByRole('textbox', { name: 'Find' })).toHaveValue('Soup');
  await press('Preview');
  await page.getByRole('textbox', { name: 'Reason' }).fill('T-1');
  const preview = [{ before: 'Fish ', find: 'Soup', replace: '', after: '' }];
  // The dry run succeeds and the real one is refused with 409, so applying has to lead to a fresh
  // preview, here 'Fish ' followed by 'Soup'.
  repair = ({ dryRun }) =>
    dryRun ? Response.json({ preview }) : Response.json({ message: 'It isn’t as it was.' }, { status: 409 });
  await press('Apply');
  await expect.element(page.getByText(/^It isn’t as it was\. Preview OK/)).toBeVisible();
  await expect.element(page.getByRole('list', { name: 'What changes' })).toHaveTextContent('…Fish Soup…');
});
