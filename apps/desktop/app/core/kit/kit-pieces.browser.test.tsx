/*
 * Tries small pieces of the kit in a real browser, because they depend on layout, computed styles,
 * image loading, the address or session storage. The tests share one document and one address, so
 * what a test draws or adds to the query is cleared after it. Some pieces are called directly and
 * judged by the elements they leave behind, others are rendered through React and measured.
 */
import { afterEach, expect, onTestFinished, test } from 'vitest';
import { cdp } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import './look.css';
import './forced-colours.css';
import { describe, TOUCH_DIAGNOSTICS_KEY, touchDiagnosticsEnabled } from '../host/touch-diagnostics.ts';
import { _buildPageIdentifierChip } from './place/page-identifier-chip.ts';
import { TOAST_EDGE, toastLift } from './place/toast-lift.ts';
import { FitLabel } from './type/fit-label.tsx';
import { ensureFontFamilyLoaded } from './type/font-loading.ts';
import { splitEmphasis } from './type/stream-theme.ts';

afterEach(() => {
  // React takes down its own trees first, while their containers still stand in the body.
  cleanup();
  document.body.replaceChildren();
  history.replaceState(null, '', location.pathname);
});

test('a font family is asked for once, by a name that adds nothing to the query', () => {
  // Five calls leave two links: the repeated name, Inter and the empty name add none. Runs of
  // blanks shrink to one, and the ampersand is encoded, or it would begin a new parameter.
  for (const family of ['  Source  Serif 4 ', '  Source  Serif 4 ', 'A&B', 'Inter', ''])
    ensureFontFamilyLoaded(family);
  const links = [...document.querySelectorAll<HTMLLinkElement>('link[data-veskarune-lazy-font]')];
  expect(links.map(({ href }) => new URL(href).search)).toEqual([
    '?family=Source+Serif+4&display=swap',
    '?family=A%26B&display=swap',
  ]);
});

// The lead keeps its closing blank, so lead and accent join up to the text again. A single word is
// all lead.
test.each([
  ['The spring fair plan', 'The spring fair ', 'plan'],
  ['  Budget ', 'Budget', ''],
])('"%s" leans on its last word', (text, lead, accent) => {
  expect(splitEmphasis(text)).toEqual({ lead, accent });
});

test('a label shrinks to its room, and starts anew with other words', async () => {
  const label = (text: string, width: number) => (
    <div style={{ width, fontSize: 20, fontFamily: 'monospace' }}>
      <FitLabel>{text}</FitLabel>
    </div>
  );
  const screen = await render(label('ten letter', 400));
  const size = (): number => Number.parseFloat(getComputedStyle(document.querySelector('.ds-fit')!).fontSize);
  const range = document.createRange();
  // The words are measured at their full 20px, so half that width should bring them to about 10px.
  // Monospaced capitals are as wide as small letters, which is why the changed words may expect
  // the same size. Three times the text would need about 3px, and 9.5 shows where shrinking stops.
  range.selectNodeContents(document.querySelector('.ds-fit')!);
  const { width } = range.getBoundingClientRect();
  expect(size()).toBe(20);
  await screen.rerender(label('TEN LETTER', width / 2));
  expect(size()).toBeCloseTo(10, 0);
  await screen.rerender(label('ten letter ten letter ten letter', width / 2));
  expect(size()).toBe(9.5);
  await screen.rerender(label('ten', width / 2));
  expect(size()).toBe(20);
});

test('toasts rise above what stands at the foot of the window, and above nothing else', () => {
  const lifted = (style: string): number => {
    document.body.innerHTML = `<div data-toast-avoid style="position: fixed; ${style}"></div>`;
    return toastLift();
  };
  // The lift is the bar's height plus a gap of 8, less the edge that toasts keep anyway. A bar
  // exactly as high as that edge therefore leaves 8. An empty bar, one that floats 200px up and a
  // narrow one at the side lift nothing.
  expect(lifted('inset: auto 0 0; height: 60px')).toBe(60 + 8 - TOAST_EDGE);
  expect(lifted(`inset: auto 0 0; height: ${TOAST_EDGE}px`)).toBe(8);
  expect(lifted('inset: auto 0 0; height: 0')).toBe(0);
  expect(lifted('inset: auto 0 200px; height: 60px')).toBe(0);
  expect(lifted('left: 0; bottom: 0; width: 10px; height: 60px')).toBe(0);
});

test('a page is known by its picture, or by a letter where the picture is missing', async () => {
  const slotOf = (address?: string) => {
    const chip = _buildPageIdentifierChip('“Éclair” recipes', address);
    document.body.append(chip);
    return chip.querySelector<HTMLElement>('[data-testid="page-thumbnail"]')!;
  };
  expect(slotOf().dataset.thumb).toBe('fallback');
  // The image is there at first and goes only when loading fails, hence the polling. The letter
  // that replaces it skips the opening quotation mark and keeps its accent.
  const slot = slotOf('/no/such/picture.png');
  expect(slot.querySelector('img')?.dataset.thumb).toBe('image');
  await expect.poll(() => slot.querySelector('img')).toBeNull();
  expect([slot.dataset.thumb, slot.textContent]).toEqual([undefined, 'É']);
});

test('touch diagnostics hold for the tab, and name elements shortly', () => {
  const isOnAt = (query: string): boolean => {
    history.replaceState(null, '', location.pathname + query);
    return touchDiagnosticsEnabled();
  };
  // The order counts: the second and fourth calls have no query and answer from what the call
  // before them left in the tab.
  expect([isOnAt('?lxtouch=1'), isOnAt(''), isOnAt('?lxtouch=0'), isOnAt('')]).toEqual([
    true,
    true,
    false,
    false,
  ]);
  expect(sessionStorage.getItem(TOUCH_DIAGNOSTICS_KEY)).toBeNull();
  document.body.innerHTML = '<button class="a" data-testid="save"></button><div class="a b c"></div><i></i>';
  // A test id goes before classes, and no more than two classes are named.
  expect([null, ...document.body.children].map(describe)).toEqual(['none', 'button[save]', 'div.a.b', 'i']);
});

test('with the system’s own colours, what is pressed and what has the keyboard can be told', async () => {
  const look = (value: string) =>
    (cdp() as unknown as { send(name: string, at: object): Promise<void> }).send('Emulation.setEmulatedMedia', {
      features: [{ name: 'forced-colors', value }],
    });
  // Registered before the emulation starts, so that a failing test doesn't leave forced colours on
  // for the next one.
  onTestFinished(() => look(''));
  await look('active');
  const names = ['plain', 'pressed', 'here', 'pressed and here'];
  const screen = await render(
    names.map((name) => (
      <button key={name} type="button" aria-pressed={name.startsWith('pressed')}>
        {name}
      </button>
    )),
  );
  const frames = names.map((name) => {
    const button = screen.getByText(name, { exact: true }).element() as HTMLElement;
    // Each outline is read while its own button has focus, since the next focus takes it away.
    if (name.endsWith('here')) button.focus();
    const { outline, outlineOffset } = getComputedStyle(button);
    return `${outline} ${outlineOffset}`;
  });
  expect(new Set(frames).size).toBe(names.length);
});
