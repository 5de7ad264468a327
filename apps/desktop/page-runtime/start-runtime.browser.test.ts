/*
 * Starts the runtime inside a real iframe and checks, from the host's side, which messages it
 * posts and what it does to the page's markup. Each test goes through openPage, whose query picks
 * preview or edit mode, and gets back the frame's document, `hears` to wait for a message and
 * `tell` to send one. Tests that send commands or events wait for frame:ready first, because the
 * runtime posts it after its handlers are installed.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { PAGE_COMMANDS } from '#shared/frame/toolbar-action.ts';
import { stripElementIdAttrs } from '#shared/page/editor-marks.ts';
import { stripTransientEditorChrome } from './core/operations/clean-markup.ts';
import { INLINE_FMT_CRUFT_CMDS, NEEDS_IFRAME_FOCUS } from './editing/toolbar/format-command.ts';

/**
 * Written just as innerHTML gives it back, tbody and quotes included, since the tests compare it
 * as text.
 */
const PAGE = `<h1>Harvest</h1><p onmouseover="x()">The first <a href="apples.html">apples</a>.</p>
<button onclick="y()" style="color: red">Go</button><img src="/no-such.jpg" alt="Press"><table><tbody><tr><td></td></tr></tbody></table>`;
const SHEET = `<article data-lx-visual="sheet@v1" data-lx-sheet><section data-lx-sheet-tab><table data-lx-grid="">
<tbody><tr><td>Bread</td></tr></tbody></table></section></article>`;

afterEach(() => {
  for (const frame of document.querySelectorAll('iframe')) frame.remove();
});

async function openPage(search: string, html = PAGE, first = '') {
  const frame = document.createElement('iframe');
  frame.src = `about:blank${search}`;
  document.body.append(frame);
  const heard: { channel: string; args: unknown[] }[] = [];
  // Listens before the import below, so messages posted while the runtime starts are kept too.
  addEventListener('message', ({ source, data }) => {
    if (source === frame.contentWindow) heard.push(data);
  });
  const inside = frame.contentWindow as Window & { eval(code: string): Promise<unknown> };
  frame.contentDocument!.body.innerHTML = html;
  // The frame's own eval makes the import run with the frame's window and document, not the
  // test's. `first` runs before it in the same script.
  await inside.eval(`${first}import(${JSON.stringify(new URL('./start-runtime.ts', import.meta.url).href)})`);
  const hears = (channel: string) =>
    vi.waitFor(() => {
      const message = heard.find((one) => one.channel === channel);
      if (!message) throw new Error(`no "${channel}" yet`);
      return message.args[0];
    });
  const tell = (channel: string, ...args: unknown[]) =>
    inside.postMessage({ type: 'veskarune-ipc', channel, args }, '*');
  return { page: frame.contentDocument!, hears, tell };
}

test('a page that is only looked at stays exactly as it is', async () => {
  const { page, hears, tell } = await openPage('?mode=preview');
  await hears('frame:ready');
  tell('frame:draw');
  await hears('frame:drawn');
  page.querySelector('p')!.dispatchEvent(new MouseEvent('mousemove', { bubbles: true }));
  // That nothing changes can't be waited for, so late changes get a fixed 100 ms to show
  // themselves.
  await new Promise((done) => setTimeout(done, 100));
  expect(page.body.innerHTML).toBe(PAGE);
});

test('what is typed for slides that wait with their first picture is written', async () => {
  const deck = '<section data-lumivex-slide><div data-lumivex-box><h1>Bees</h1></div></section>';
  const { page, hears, tell } = await openPage('?mode=edit', deck);
  await hears('frame:ready');
  // Offset 4 is the end of the four letters of "Bees", so the typed "!" has to land behind them.
  tell('page:write-on', { id: '', words: 'Bees', at: 4 });
  tell('toolbar:action', { command: 'pressKeys', value: '!' });
  await vi.waitFor(() => expect(page.querySelector('h1')!.textContent).toBe('Bees!'), 5000);
});

test('the runtime makes no error while it starts: with developer tools open, each would have the whole script read again', async () => {
  // `extends Error` is read before the assignment, so the class builds on the frame's native
  // Error. The kept stacks tell where each one was made.
  const count = `window.made = [];
    window.Error = class extends Error {
      constructor(message) {
        super(message);
        made.push(this.stack);
      }
    };`;
  const { page } = await openPage('?mode=edit', PAGE, count);
  expect((page.defaultView as Window & { made?: string[] }).made).toEqual([]);
});

test('an editing frame answers a click, and nothing but ids is new in the page that leaves it', async () => {
  const { page, hears } = await openPage('?mode=edit');
  await hears('frame:ready');
  page.querySelector('h1')!.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1 }));
  expect(await hears('element-selected')).toMatchObject({ tagName: 'h1' });
  page
    .querySelector('p')!
    .dispatchEvent(new MouseEvent('mousemove', { bubbles: true, clientX: 5, clientY: 60 }));
  await vi.waitFor(() => expect(page.querySelector('[data-lxp-hover]')).not.toBeNull());
  // Takes off the editor's own marks first, then the ids; what is left must hold PAGE unchanged
  // inside the added body tags.
  const left = stripTransientEditorChrome(`<body>${page.body.innerHTML}</body>`);
  expect(stripElementIdAttrs(left)).toContain(PAGE);
});

test.each([true, false])(
  'a sheet shows when its cells stay where they are (tools of documents: %s)',
  async (enabled) => {
    const { page, hears, tell } = await openPage('?mode=edit', SHEET);
    await hears('frame:ready');
    // A cell that isn't rendered, or stands in something that isn't, has no client rects.
    const isShown = () => page.querySelector('td')!.getClientRects().length > 0;
    expect(isShown()).toBe(false);
    tell('doc:configure', { enabled });
    await vi.waitFor(() => expect(isShown()).toBe(true));
    expect(page.querySelector('[data-lxp-row]') !== null).toBe(enabled);
  },
);

test('whatever a bar can ask of a page is a format of its text, or some part of the runtime does it', async () => {
  const { hears } = await openPage('?mode=edit');
  const { commands } = (await hears('frame:ready')) as { commands: string[] };
  // A name is covered by a registered command or by either format list; the filter leaves the
  // uncovered names, so a failure prints them.
  const done = new Set<string>([...commands, ...NEEDS_IFRAME_FOCUS, ...INLINE_FMT_CRUFT_CMDS]);
  expect(PAGE_COMMANDS.filter((name) => !done.has(name))).toEqual([]);
});
