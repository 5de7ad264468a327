// The surface as a person meets it: which cards come and go, what they say, and who moves the view.
import axe from 'axe-core';
import { afterEach, expect, test, vi } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import '../../core/kit/look.css';
import { I18nProvider } from '../../core/words/provider.tsx';
import { readingStops } from './analysis/reading.ts';
import { followCards } from './follow-scroll.ts';
import { GenFlowStream, type GenFlowStreamProps } from './gen-flow-stream.tsx';
import { useGlidingNumber } from './gliding-number.ts';
import type { StreamPage } from './page-order.ts';

const PAGE = '<!doctype html><html><body><h1>Opening hours</h1><p>Every day from nine.</p></body></html>';
/**
 * A run at work on something new, with no page yet. Each test states only what differs from it.
 */
const BASE: GenFlowStreamProps = {
  open: true,
  editRun: false,
  genActive: true,
  finished: false,
  pages: [],
  shownPages: [],
  genFolderPath: 'ws/Fair',
  genFilePath: 'ws/Fair/index.html',
  onClose: () => {},
};
const written = (path: string, more: Partial<StreamPage> = {}): StreamPage => ({
  path,
  length: 90,
  lastAt: Date.now(),
  ...more,
});

// Unmounting comes first, so that effects are cleaned up while the stubbed globals are still in
// place.
afterEach(async () => {
  await cleanup();
  vi.unstubAllGlobals();
});

async function show(first: Partial<GenFlowStreamProps>) {
  const element = (props: Partial<GenFlowStreamProps>) => (
    <I18nProvider>
      <div style={{ height: '700px' }}>
        <GenFlowStream {...BASE} {...props} />
      </div>
    </I18nProvider>
  );
  const screen = await render(element(first));
  return {
    screen,
    // Builds on the first props, not on those of the previous call. What an earlier call added is
    // gone unless it is given again, which is why the tests repeat `editRun` and `pages`.
    next: (props: Partial<GenFlowStreamProps>) => screen.rerender(element({ ...first, ...props })),
  };
}
const cards = () =>
  [...document.querySelectorAll<HTMLElement>('.gss-card')].map(
    ({ dataset }) => `${dataset.kind} ${dataset.status}`,
  );
/**
 * Undefined as long as there is no frame for the path, so the callers poll it.
 */
const frameText = (path: string) =>
  document.querySelector<HTMLIFrameElement>(`[data-path="${path}"] iframe`)?.contentDocument?.body.textContent;

test('a new page is watched as it grows, and read back as it was saved', async () => {
  // The first read answers with a page that still carries `data-lx-sk`, later ones with the page
  // that says ten. The test can only pass if reading goes on after the first answer.
  const readFile = vi
    .fn()
    .mockResolvedValueOnce({ success: true, content: '<p data-lx-sk="title">Title</p>' })
    .mockResolvedValue({ success: true, content: PAGE.replace('nine', 'ten') });
  vi.stubGlobal('veskarune', { readFile });
  const { screen, next } = await show({});
  await expect.element(screen.getByText('Reading your request')).toBeVisible();
  const pages = [written('index.html')];
  const shownPages = [{ path: 'index.html', html: PAGE }];
  await next({ pages, shownPages });
  await expect.poll(() => frameText('index.html')).toContain('from nine');
  expect(cards()).toEqual(['viewers active']);
  // `shownPages` still says nine, so "from ten" can only come from the file that was read back.
  await next({ pages: [written('index.html', { done: true })], shownPages, genActive: false, finished: true });
  await expect.poll(() => frameText('index.html')).toContain('from ten');
  expect(cards()).toEqual(['viewers done']);
  expect(readFile).toHaveBeenCalledWith('ws/Fair/index.html');
});

test('a change is read for first; the reading leaves when the pages come, and never comes back', async () => {
  vi.stubGlobal('veskarune', { readFile: async () => ({ success: true, content: PAGE }) });
  // Only a folder listing gets a tree, with two pages in it; any other address is answered with an
  // empty object.
  vi.stubGlobal('fetch', async (address: string) =>
    Response.json(
      address.includes('/media') || !address.includes('/dirs/')
        ? {}
        : { tree: ['b.html', 'index.html'].map((name) => ({ name, type: 'file' })) },
    ),
  );
  const { screen, next } = await show({ editRun: true, analyzeWaits: true });
  // A change has no card for its pages until there are some, and the reading is told to wait, so
  // nothing is open.
  expect(cards()).toEqual([]);
  await next({ editRun: true, analyzeWaits: false });
  await expect.element(screen.getByRole('progressbar')).toBeVisible();
  await expect.element(screen.getByText('Main page')).toBeVisible();
  await next({ editRun: true, analyzeWaits: false, pages: [written('b.html', { kind: 'edit' })] });
  // Polled because the reading card is dropped only 360 ms after the pages come; until then both
  // cards stand there.
  await expect.poll(cards).toEqual(['viewers active']);
  // Leaves `pages` out, so the list is empty again. The reading happens once for each mounted
  // stream, and in a change the viewers stay even when the pages go.
  await next({ editRun: true, analyzeWaits: false });
  expect(cards()).toEqual(['viewers active']);
});

test('a run that failed says why', async () => {
  const { next } = await show({});
  await next({ genActive: false, finished: true, problem: { kind: 'failed', message: 'The line broke.' } });
  await expect.poll(() => document.querySelector('[role="alert"]')?.textContent).toContain('The line broke.');
  // The failure cancels the viewers instead of settling them, and the notice is opened after that,
  // so it stands last.
  expect(cards()).toEqual(['viewers cancelled', 'notice active']);
});

test('everybody can use it', async () => {
  vi.stubGlobal('veskarune', { readFile: async () => ({ success: true, content: PAGE }) });
  await show({
    pages: [written('index.html', { done: true }), written('our-team.html')],
    shownPages: [{ path: 'index.html', html: PAGE }],
    lede: 'A site for our fair',
  });
  // What is still coming in is paler.
  const entrances = document.getAnimations().filter(({ effect }) => effect?.getTiming().iterations === 1);
  // Endless animations were filtered out above, because their `finished` promise would never
  // resolve.
  await Promise.all(entrances.map(({ finished }) => finished));
  // Limits the check to the surface itself: the documents inside the page frames are not examined.
  const { violations } = await axe.run(document.querySelector('.gss-root')!, {
    preload: false,
    iframes: false,
  });
  expect(violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id} ${html.slice(0, 120)}`))).toEqual(
    [],
  );
});

test('the newest card is followed until the person scrolls, and again when they are back at it', async () => {
  const box = document.createElement('div');
  box.style.cssText = 'height:400px;overflow:auto';
  // This child has to exist before the following begins: the box keeps its height of 400 px, so
  // only the child's growth tells the observer of a new card.
  box.innerHTML = '<div></div>';
  document.body.append(box);
  const add = (height: number) => {
    const card = document.createElement('p');
    card.dataset.testid = 'gen-stream-card-x';
    card.style.cssText = `height:${height}px;margin:0`;
    box.firstElementChild!.append(card);
  };
  const follower = followCards(box);
  for (const height of [600, 380]) add(height);
  // The cards fill 980 px, so 980 - 400 = 580 is as far as the box scrolls. The newest card starts
  // at 600, and less the gap of 10 the target would be 590, which is cut to 580.
  await expect.poll(() => box.scrollTop).toBe(580);
  box.dispatchEvent(new WheelEvent('wheel'));
  // Longer than the 160 ms in which a scroll counts as the box's own, so the jump to 100 is taken
  // for the person's.
  await new Promise((resolve) => setTimeout(resolve, 200));
  box.scrollTop = 100;
  add(380);
  // Gives a wrongly resumed following the time to move the box; without the wait the next check
  // would prove nothing.
  await new Promise((resolve) => setTimeout(resolve, 200));
  expect(box.scrollTop).toBe(100);
  // With three cards the target is 1360 - 400 = 960. 940 is 20 px away, within the 48 px that
  // count as being back at the newest card.
  box.scrollTop = 940;
  // The scroll must be noted before the next card is added. Measured against the grown content,
  // 940 would be 400 px short of the target, and the following would not resume.
  await new Promise((resolve) => box.addEventListener('scroll', resolve, { once: true }));
  add(380);
  await expect.poll(() => box.scrollTop).toBe(1340);
  follower.stop();
  box.remove();
});

test('a page is read by its sections, and a short one at once', () => {
  const frame = document.createElement('iframe');
  frame.style.cssText = 'width:800px;height:400px';
  document.body.append(frame);
  const stopsOf = (heights: number[]) => {
    const parts = heights.map((height) => `<section style="height:${height}px"></section>`).join('');
    frame.contentDocument!.body.innerHTML = `<main>${parts}<script></script></main>`;
    frame.contentDocument!.body.style.margin = '0';
    return readingStops(frame.contentDocument!, 400);
  };
  expect(stopsOf([300])).toEqual([0]);
  // The sections start at 0, 400, 450 and 950 and end at 1550, so 1150 is the last position of a
  // view 400 px high. The section of 50 px gets no stop of its own, and the empty script adds
  // none.
  expect(stopsOf([400, 50, 500, 600])).toEqual([0, 450, 790, 950, 1150]);
  frame.remove();
});

function Shown({ to }: { to: number }) {
  // An `output` element has the role `status`, by which the test finds it. 40 ms keeps the glide
  // short.
  return <output>{useGlidingNumber(to, 40)}</output>;
}

test('a number glides up, and never back but to nothing', async () => {
  const screen = await render(<Shown to={40} />);
  const shown = () => Number(screen.getByRole('status').element().textContent);
  await screen.rerender(<Shown to={25} />);
  expect(shown()).toBe(40);
  await screen.rerender(<Shown to={90} />);
  await expect.poll(shown).toBe(90);
  await screen.rerender(<Shown to={0} />);
  // Needs no polling: 0 is shown at once, without an animation frame, while the rise to 90 takes
  // several.
  expect(shown()).toBe(0);
});
