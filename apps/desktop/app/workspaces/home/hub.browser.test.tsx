// The hub with a stand-in for the service, which answers by route.
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import type { TreeNode } from '#shared/files/tree-node.ts';
import type { WorkspaceRole } from '#shared/service/workspace-admin.ts';
import { copyText } from '../../core/host/copy-text.ts';
import '../../core/kit/look.css';
import { RangeSwitch } from '../../core/kit/figures/range-switch.tsx';
import type { WorkspaceSummary } from '../../core/workspace/active-workspace.ts';
import type { HubHost } from './hub-host.ts';
import { useScrollReveal } from './scroll-reveal.ts';
import { WorkspaceHub } from './workspace-hub.tsx';

const STUDIO: WorkspaceSummary = {
  id: 'ws-1',
  slug: 'studio',
  name: 'Studio',
  publicId: 'ws-1',
  role: 'OWNER',
  kind: 'STANDARD',
  color: '',
  avatarUrl: null,
  publicUnpublishedAt: null,
};
const PAGE: TreeNode = { type: 'file', name: 'Plan.html', path: 'studio/Plan.html', updatedAt: Date.now() };

/** By the path below the API, with or without its query; a function answers later. */
let answers: Record<string, unknown>;
let asked: string[];
let host: HubHost;

beforeEach(() => {
  asked = [];
  answers = {
    '/datasets/hub': { datasets: [], active: [], empty: [], counts: {} },
    '/workspaces/ws-1/members': [
      { id: 'a', displayName: null, email: 'ada@x.test', avatarUrl: null, role: 'OWNER' },
      { id: 'b', displayName: 'Ben', email: null, avatarUrl: null, role: 'EDITOR' },
    ],
    '/workspaces/ws-1/folders': { myDrive: [], nextCursor: null },
    '/workspaces/ws-1/activity': { daily: [], pages: [], sources: [], people: [] },
  };
  vi.stubGlobal('fetch', async (address: string) => {
    const route = address.replace(/^.*\/api\/v1/, '');
    asked.push(route);
    const known = answers[route] ?? answers[route.split('?')[0]!];
    const answer = typeof known === 'function' ? await known() : known;
    return new Response(JSON.stringify(answer ?? {}), { status: answer === undefined ? 404 : 200 });
  });
  host = {
    openPage: vi.fn(),
    openFiles: vi.fn(),
    viewLive: vi.fn(),
    liveAddress: vi.fn(async () => null),
    create: vi.fn(),
    openAnalytics: vi.fn(),
  };
});
afterEach(async () => {
  await cleanup();
  vi.unstubAllGlobals();
  localStorage.clear();
});

const hub = (change: Partial<WorkspaceSummary> = {}, rootFiles: TreeNode[] = [PAGE]) =>
  render(
    <div style={{ display: 'grid', height: 600 }}>
      <WorkspaceHub
        workspace={{ ...STUDIO, ...change }}
        folders={[]}
        rootFiles={rootFiles}
        isLoading={false}
        opened={[]}
        host={host}
      />
    </div>,
  );
const routes = () => new Set(asked.map((route) => route.split('?')[0]));

test.each<[WorkspaceRole, boolean]>([
  ['EDITOR', true],
  ['VIEWER', false],
])('%s: nothing is asked for that the service would refuse', async (role, seesAnswers) => {
  await hub({ role });
  await expect.element(page.getByText('No visits yet')).toBeInTheDocument();
  await expect.element(page.getByText('ada', { exact: true })).toBeInTheDocument();
  expect(document.querySelector('[data-role="editor"]')?.textContent).toBe('Editor');
  expect(routes().has('/datasets/hub')).toBe(seesAnswers);
  expect(page.getByTestId('hub-submissions').elements()).toHaveLength(Number(seesAnswers));
});

test('on this computer, pages and answers are all there is', async () => {
  const sourcePage = { filePath: PAGE.path, fileName: PAGE.name, deleted: false };
  answers['/datasets'] = [
    { id: 'd1', name: 'Lunch', createdFromPageId: 'p1', sourcePage, _count: { rows: 3 } },
  ];
  await hub({ kind: 'LOCAL' });
  await userEvent.click(page.getByRole('button', { name: /Lunch.*3 answers/ }));
  await userEvent.click(page.getByTestId('hub-stage'));
  expect(host.openPage).toHaveBeenCalledTimes(2);
  expect([...routes()]).toEqual(['/datasets']);
  // A service without the rollup does as well.
  delete answers['/datasets/hub'];
  await cleanup();
  await hub();
  await expect.element(page.getByRole('button', { name: /Lunch.*3 answers/ })).toBeInTheDocument();
});

test('the answer to an earlier search never takes the place of a later one’s', async () => {
  const form = (id: string) => ({ id, name: `Form ${id}`, createdFromPageId: id, realCount: 1 });
  const found = (...ids: string[]) => ({
    datasets: ids.map(form),
    active: ids,
    empty: [],
    counts: { activeCount: 9, matchedActive: ids.length, responses: 9 },
  });
  let answerFirst = (): void => {};
  answers['/datasets/hub'] = found('one', 'two');
  answers['/datasets/hub?workspaceId=ws-1&q=t'] = () =>
    new Promise((resolve) => {
      answerFirst = () => resolve(found('late'));
    });
  answers['/datasets/hub?workspaceId=ws-1&q=tw'] = found('two');
  await hub();
  const search = page.getByRole('searchbox');
  await userEvent.type(search, 't');
  await expect.poll(() => asked.some((route) => route.endsWith('&q=t'))).toBe(true);
  await userEvent.type(search, 'w');
  await expect.element(page.getByText('Form one')).not.toBeInTheDocument();
  answerFirst();
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(
    page
      .getByText(/^Form /)
      .elements()
      .map((element) => element.textContent),
  ).toEqual(['Form two']);
});

test('whoever has used the way to something new is not told about it again', async () => {
  const screen = await hub();
  await expect.element(page.getByText(/your own words/)).toBeInTheDocument();
  await userEvent.click(page.getByTestId('hub-create'));
  expect(host.create).toHaveBeenCalledOnce();
  await screen.unmount();
  await hub();
  await expect.element(page.getByTestId('hub-create')).toBeVisible();
  expect(page.getByText(/your own words/).elements()).toHaveLength(0);
});

function Blocks({ last }: { last: boolean }) {
  const scroller = useScrollReveal(false);
  return (
    <div ref={scroller} data-testid="blocks" style={{ height: 200, overflow: 'auto' }}>
      <div data-reveal="" data-testid="first" style={{ height: 900 }} />
      {last && <div data-reveal="" data-testid="last" style={{ height: 50 }} />}
    </div>
  );
}

test('a block that comes later waits below the fold until it is scrolled to', async () => {
  const screen = await render(<Blocks last={false} />);
  await expect.element(page.getByTestId('first')).toHaveAttribute('data-reveal', 'shown');
  await screen.rerender(<Blocks last />);
  const last = page.getByTestId('last');
  await expect.element(last).toHaveAttribute('data-reveal', 'wait');
  page.getByTestId('blocks').element().scrollTo(0, 900);
  await expect.element(last).toHaveAttribute('data-reveal', 'shown');
});

test('the keys choose a range in the direction in which people read', async () => {
  const choose = vi.fn();
  await render(
    <div dir="rtl">
      <RangeSwitch value={7} onChange={choose} labels={['7', '30', '90']} aria="Days" />
    </div>,
  );
  await userEvent.click(page.getByRole('radio', { name: '7', exact: true }));
  choose.mockClear();
  await userEvent.keyboard('{ArrowRight}');
  expect(choose).not.toHaveBeenCalled();
  await userEvent.keyboard('{ArrowLeft}{End}');
  expect(choose.mock.calls).toEqual([[30], [90]]);
  await expect.element(page.getByRole('radio', { name: '90' })).toHaveFocus();
});

test('a window of the program that can’t copy says so, and nothing else is tried', async () => {
  const writeText = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue();
  const clipboardWrite = vi.fn(async () => ({ success: false }));
  vi.stubGlobal('veskarune', { clipboardWrite });
  expect(await copyText('https://x.test')).toBe(false);
  expect(writeText).not.toHaveBeenCalled();
  vi.stubGlobal('veskarune', undefined);
  expect(await copyText('https://x.test')).toBe(true);
});
