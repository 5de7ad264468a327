// A deck that plays in a frame of the shell: it is found, driven and followed, and drawn over.
import { afterEach, expect, test, vi } from 'vitest';
import { cleanup, render, renderHook } from 'vitest-browser-react';
import { AnnotationLayer } from '../annotation/annotation-layer.tsx';
import { scrollerOf } from '../annotation/content-scroll.ts';
import type { Ink } from '../annotation/ink.ts';
import { takeFrameReport } from '../reports/frame-reports.ts';
import { isTypingTarget } from './deck-keys.ts';
import { PresenterView } from './presenter-view.tsx';
import { usePresenterView } from './presenter-window.tsx';
import {
  findPreviewFrame,
  forwardKeyToDeck,
  goToDeckSlide,
  readDeckPosition,
  stepDeck,
} from './preview-deck.ts';
import { useDeckPreviewPlace } from './preview-place.ts';

// Frames that a test appends itself are unknown to cleanup, so they are removed by hand. One left
// behind could be taken by findPreviewFrame in the next test, since it searches the whole
// document.
afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
  for (const frame of document.querySelectorAll('iframe[data-mine]')) frame.remove();
});

/** A frame that plays a deck of nine slides, in the shell's own origin. */
function playedFrame(): HTMLIFrameElement {
  const frame = document.createElement('iframe');
  frame.dataset.mine = '';
  // An iframe has a document only once it is connected, so this must come before contentDocument
  // is read. Its address stays about:blank, which makes addressOf fall back to the src attribute
  // that is faked below.
  document.body.append(frame);
  // It counts as a preview without loading one.
  frame.getAttribute = () => '/page?mode=preview';
  const doc = frame.contentDocument!;
  doc.body.innerHTML = '<div data-lumivex-presentation></div><b class="lxp-counter-text">1 / 9</b>';
  const counter = doc.querySelector('b')!;
  // Takes an index from 0 and writes a number from 1, so go(2) shows "3 / 9". Nothing is clamped
  // here, so the limits that the tests see come from preview-deck.ts.
  const go = (index: number) => {
    counter.textContent = `${index + 1} / 9`;
  };
  // These are the two hooks that call() looks up by name on the player. A step starts from the
  // counter: at "3 / 9", a step of 1 gives 3 - 1 + 1 = 3, and go(3) writes "4 / 9".
  Object.assign(doc.querySelector('div')!, {
    __lxpGo: go,
    __lxpStep: (by: number) => go(Number.parseInt(counter.textContent!, 10) - 1 + by),
  });
  return frame;
}

test('the newest preview is the one that counts', () => {
  const holder = document.createElement('div');
  // From the end: the last has a parameter x but no mode, "edit" is no reader's mode, and
  // capture=1 rules out the third. That leaves the published one, which is newer than the first.
  const frames = [
    'mode=preview&n=1',
    'mode=published',
    'mode=preview&capture=1',
    'mode=edit',
    'x=mode=preview',
  ];
  // The holder is never attached, so its frames have no window and are judged by their src alone.
  holder.innerHTML = frames
    .map((query) => `<iframe src="/page?${query.replace('&', '&amp;')}"></iframe>`)
    .join('');
  expect(findPreviewFrame(holder)?.getAttribute('src')).toBe('/page?mode=published');
  expect(findPreviewFrame(document.createElement('div'))).toBeNull();
});

test('a deck within reach is driven at once', async () => {
  const frame = playedFrame();
  const shown = async () => (await readDeckPosition(frame))?.index;
  // 2.7 is floored to 2, which the counter shows as "3 / 9" and which is read back as index 2.
  expect(goToDeckSlide(frame, 2.7)).toBe(true);
  expect(await shown()).toBe(2);
  // A delta of 0 counts as forward, because only a negative one steps back.
  stepDeck(frame, 0);
  expect(await shown()).toBe(3);
  // A negative index is raised to 0, the first slide.
  goToDeckSlide(frame, -3);
  expect(await shown()).toBe(0);
  const heard = vi.fn();
  // The key event is dispatched on the frame's window, not on an element in it, so the listener
  // has to sit there.
  frame.contentWindow!.addEventListener('keydown', (event) => heard(event.key, event.shiftKey));
  expect(forwardKeyToDeck(frame, ' ', true)).toBe(true);
  expect(heard).toHaveBeenCalledWith(' ', true);
  // The document can still be reached but has no player, so call() answers false instead of null.
  // Only null falls back to a message, hence both drives report failure.
  frame.contentDocument!.body.innerHTML = '';
  expect([goToDeckSlide(frame, 1), stepDeck(frame, 1), await shown()]).toEqual([false, false, undefined]);
});

test('keys that are typed somewhere turn no slide', () => {
  const target = (html: string) => {
    document.body.insertAdjacentHTML('beforeend', html);
    // The element just inserted is the last child of the body. It is taken out again at once, so
    // isTypingTarget gets a detached element and the page stays as it was.
    const el = document.body.lastElementChild!;
    el.remove();
    return el;
  };
  // The upper-case EMAIL checks that the spelling of the type attribute makes no difference.
  const typed = ['<input>', '<input type="EMAIL">', '<textarea></textarea>', '<select></select>'].map(target);
  const pressed = ['<input type="checkbox">', '<button></button>', '<p></p>'].map(target);
  expect(typed.map(isTypingTarget)).toEqual([true, true, true, true]);
  expect([...pressed, null].map(isTypingTarget)).toEqual([false, false, false, false]);
});

test('the place in a deck is followed and given back', async () => {
  const frame = playedFrame();
  const writeSlide = vi.fn();
  const onReturnToEditing = vi.fn();
  const options = { isDeck: true, writeSlide, onReturnToEditing };
  // The first render passes no argument and so counts as previewing; rerender(false) below is the
  // return to editing.
  const { rerender } = await renderHook((previewing?: boolean) =>
    useDeckPreviewPlace({ previewing: previewing ?? true, ...options }),
  );
  // The deck starts at "1 / 9", which is index 0, and writeSlide gets numbers from 1.
  await expect.poll(() => writeSlide.mock.calls).toEqual([[1]]);
  // Both the observer and the timer may notice this turn. The index already noted keeps the second
  // from writing 5 again.
  goToDeckSlide(frame, 4);
  await expect.poll(() => writeSlide.mock.calls).toEqual([[1], [5]]);
  // Without a counter, the last reading on return finds nothing. The hook must then hand back the
  // index it noted, 4, which counts from 0 unlike the 5 written before.
  frame.contentDocument!.body.innerHTML = '';
  await rerender(false);
  await expect.poll(() => onReturnToEditing.mock.calls).toEqual([[4]]);
});

test('a presenter window that the browser refuses is still a view, which ends with the presentation', async () => {
  // A blocked popup makes window.open answer null. The view has to count as open all the same.
  vi.spyOn(window, 'open').mockReturnValue(null);
  const { result, rerender, act } = await renderHook((active?: boolean) =>
    usePresenterView({ active: active ?? true, content: '', styles: '', baseUrl: '' }),
  );
  await act(() => result.current.toggle());
  expect(result.current.isOpen).toBe(true);
  await rerender(false);
  expect(result.current.isOpen).toBe(false);
});

test('a deck covers nothing of the speaker’s window, whatever its styles say', async () => {
  const frame = document.body.appendChild(document.createElement('iframe'));
  frame.dataset.mine = '';
  frame.style.cssText = 'width: 1000px; height: 600px';
  const content =
    '<main data-lx-visual="presentation@v1"><section data-lumivex-slide><h1>Points</h1></section></main>';
  const all = 'position: fixed !important; inset: 0 !important; z-index: 9999 !important';
  // The slide hosts a shadow root, so a :host rule in the deck's styles applies to the slide
  // element itself, and !important lets it win over ordinary rules from outside.
  const styles = `<style>:host { ${all}; width: 100vw !important; height: 100vh !important }</style>`;
  const props = { content, styles, baseUrl: '', onClose: () => {} };
  await render(<PresenterView window={frame.contentWindow} {...props} />);
  const doc = frame.contentDocument!;
  const now = () => doc.querySelector('.ps-now')!.getBoundingClientRect();
  await expect.poll(() => now().height).toBeGreaterThan(300);
  // One digit of precision allows a difference of less than 0.05 from 16 / 9.
  expect(now().width / now().height).toBeCloseTo(16 / 9, 1);
  const slide = doc.querySelector('.ps-now .ps-slide')!;
  // Proves that the hostile rule did take effect; without this the checks on position could pass
  // for the wrong reason.
  expect(doc.defaultView!.getComputedStyle(slide).position).toBe('fixed');
  const { top, left } = slide.getBoundingClientRect();
  expect([top, left]).toEqual([now().top, now().left]);
  // Strict containment makes the parent the containing block even for fixed descendants and clips
  // what they paint. That is why inset: 0 means the corner of the box and not of the window.
  expect(doc.defaultView!.getComputedStyle(slide.parentElement!).contain).toBe('strict');
});

test('the speaker sees faded what the audience doesn’t see yet', async () => {
  const frame = document.body.appendChild(document.createElement('iframe'));
  frame.dataset.mine = '';
  const list = '<ul><li>One</li><li>Two</li><li>Three</li></ul>';
  const content = `<main data-lx-visual="presentation@v1"><section data-lumivex-slide><h1>Points</h1><div data-lx-anim="fade-in click 100ms by-paragraph #1">${list}</div></section></main>`;
  const props = { content, styles: '', baseUrl: '', onClose: () => {} };
  await render(<PresenterView window={frame.contentWindow} {...props} />);
  // Opacity isn't inherited as a computed value, so this lists just the elements that are faded
  // themselves, not those inside a faded box.
  const faded = () => {
    const slide = frame.contentDocument!.querySelector('.ps-now .ps-slide')!.shadowRoot!;
    return [...slide.querySelectorAll('div, h1, li')]
      .filter((el) => getComputedStyle(el).opacity === '0.25')
      .map((el) => el.textContent);
  };
  // The box comes with its first point.
  takeFrameReport('deck:counter', { id: '', text: '1 / 1', away: [0, 2, 3] });
  await vi.waitFor(() => expect(faded()).toEqual(['OneTwoThree']));
  // Here 0 stands for the box, and 2 and 3 for its later points. While the box is away it alone is
  // faded, so that its points don't fade twice; once it is there, they fade one by one.
  takeFrameReport('deck:counter', { id: '', text: '1 / 1', away: [2, 3] });
  await vi.waitFor(() => expect(faded()).toEqual(['Two', 'Three']));
});

test('the speaker goes to any slide, and the keys go on turning them', async () => {
  const played = playedFrame();
  // The desk comes later in the document than the played frame, but it has no src and so no mode,
  // and findPreviewFrame passes over it.
  const desk = document.body.appendChild(document.createElement('iframe'));
  desk.dataset.mine = '';
  const slides = ['One', 'Two', 'Three'].map(
    (name) => `<section data-lumivex-slide><h1>${name}</h1></section>`,
  );
  const content = `<main data-lx-visual="presentation@v1">${slides.join('')}</main>`;
  const props = { content, styles: '', baseUrl: '', onClose: () => {} };
  await render(<PresenterView window={desk.contentWindow} {...props} />);
  const places = () => desk.contentDocument!.querySelector('select')!;
  expect([...places().options].map(({ text }) => text)).toEqual([
    'Slide 1 of 3 · One',
    'Slide 2 of 3 · Two',
    'Slide 3 of 3 · Three',
  ]);
  places().focus();
  // dispatchEvent answers false when a listener prevented the default. So PageDown is taken by the
  // view even while the list has the focus, and ArrowDown is left to the list.
  const press = (key: string) =>
    places().dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
  // A list that was opened and closed again keeps the keyboard.
  expect([press('PageDown'), press('ArrowDown')]).toEqual([false, true]);
  places().value = '2';
  // Setting the value from a script fires no event, so the change is sent by hand. It must bubble
  // to reach React's listener at the root.
  places().dispatchEvent(new Event('change', { bubbles: true }));
  expect((await readDeckPosition(played))?.index).toBe(2);
  // Choosing a slide gives up the list's focus, so that the next arrow key isn't spent on the
  // list.
  expect(desk.contentDocument!.activeElement).toBe(desk.contentDocument!.body);
});

test('the deck’s own element scrolls its content when it is longer than the window', () => {
  const frame = playedFrame();
  const doc = frame.contentDocument!;
  const deck = doc.querySelector<HTMLElement>('[data-lumivex-presentation]')!;
  expect(scrollerOf(frame)).toBe(doc.scrollingElement);
  deck.style.cssText = 'height:50px;overflow:auto';
  // An overflow of a single pixel, 51 in 50, doesn't yet make the deck the scroller; two pixels
  // do.
  deck.innerHTML = '<p style="height:51px;margin:0"></p>';
  expect(scrollerOf(frame)).toBe(doc.scrollingElement);
  deck.innerHTML = '<p style="height:52px;margin:0"></p>';
  expect(scrollerOf(frame)).toBe(deck);
  expect(scrollerOf(null)).toBeNull();
});

test('one pointer draws; the resting hand doesn’t, and a second finger takes the line back', async () => {
  let ink: Ink = [];
  const changed = vi.fn((next: Ink) => {
    ink = next;
  });
  const layer = () => <AnnotationLayer tool="pen" color="#f00" size={4} ink={ink} onInkChange={changed} />;
  // The wrapper fills the window from its corner, so clientX and clientY equal the coordinates on
  // the canvas.
  await render(<div style={{ position: 'fixed', inset: 0 }}>{layer()}</div>);
  const canvas = document.querySelector('canvas')!;
  // The real method throws for a pointer that isn't active, and dispatched events don't make one
  // active.
  canvas.setPointerCapture = () => {};
  const send = (type: string, pointerType: string, pointerId: number, x: number, more = {}) =>
    canvas.dispatchEvent(
      new PointerEvent(type, {
        pointerType,
        pointerId,
        clientX: x,
        clientY: 10,
        pressure: 0.8,
        bubbles: true,
        ...more,
      }),
    );
  // Button 2 is the right mouse button, which must not start a line.
  send('pointerdown', 'mouse', 1, 10, { button: 2 });
  send('pointerup', 'mouse', 1, 10);
  expect(changed).not.toHaveBeenCalled();

  send('pointerdown', 'touch', 2, 10);
  send('pointerdown', 'touch', 3, 90);
  // Lifting the first finger must not finish the line that the second one cancelled.
  send('pointerup', 'touch', 2, 40);
  expect(changed).not.toHaveBeenCalled();

  // While the pen draws, touch 5 counts as the resting hand: it neither cancels the line nor adds
  // its 90 and 95.
  send('pointerdown', 'pen', 4, 10);
  send('pointerdown', 'touch', 5, 90);
  send('pointermove', 'pen', 4, 50);
  send('pointermove', 'touch', 5, 95);
  send('pointerup', 'pen', 4, 50);
  expect(ink).toHaveLength(1);
  // Pressure is kept as a 32-bit float, so 0.8 comes back slightly off and is compared as a
  // rounded 8.
  expect(ink[0]!.points.map(({ x, p }) => [x, Math.round(p * 10)])).toEqual([
    [10, 8],
    [50, 8],
  ]);
  // The box reaches 4 beyond the points on each side: 10 - 4 = 6, 50 + 4 = 54, and 10 ± 4 for y.
  expect(ink[0]!.bbox).toEqual({ x0: 6, y0: 6, x1: 54, y1: 14 });
});
