/**
 * What the marquee and the lasso have in common. A clear layer lies over the page and takes the press; what the shape
 * would take is marked while it is drawn; a press that draws nothing is a click on one element. Whoever has no pointer
 * goes through the elements with the arrow keys.
 */
import { __IS_TOUCH } from '../frame/frame-state.ts';
import { chromeElement } from '../frame/runtime-chrome.ts';
import { pageElementAt } from '../hover/hover-target.ts';
import { getElementId } from '../identity/element-ids.ts';
import { suppressNextClick } from '../input/click-flags.ts';
import { arriveHint } from '../teaching/arrive-hint.ts';
import { tkRoot } from '../tool-kit/tool-elements.ts';
import { type MeasuredPage, MULTI_FAB_ATTR, measurePage, type Point, type TextFragment } from './area-hits.ts';
import { createKeyPicker, type KeyPicker } from './key-picker.ts';
import { FINGER_DRAWS_ATTR, PREVIEW_ATTR, selectStyles } from './select-look.ts';
import type { SelectMode } from './selected-elements.ts';

export interface AreaModeOptions {
  /** Elements for which it answers true are never taken. */
  excludeFn(el: Element): boolean;
  /** What is taken when the element is hit: the element, or the object that it is a part of. */
  unitOf(el: Element): Element;
  /** Shown while the mode runs. */
  hint: string;
  onComplete(survivors: Element[], fragment?: TextFragment): void;
  /** The person gave up. */
  onCancel(): void;
}

/** What is drawn. All places are in viewport pixels. */
export interface DrawnShape {
  /** Shows the shape on the layer. */
  readonly el: Element;
  begin(at: Point): void;
  extend(to: Point): void;
  /** Where the button was released. */
  end(at: Point): void;
  /** The page has scrolled by so much; the shape stays on its content. */
  scrolled(dx: number, dy: number): void;
  /** Draws what there is. Answers whether it is large enough to say what it takes. */
  draw(): boolean;
  hide(): void;
  isClick(): boolean;
  /** What it takes on a page that was measured before, or on the page as it is now. */
  caught(page?: MeasuredPage): Element[];
  /** The words that it covers, when it takes one element. */
  fragmentIn?(survivor: Element): TextFragment | null;
}

/** Starts one mode. It ends with what was taken, by the Escape key, or by `cancel`, which tells nobody. */
export function startAreaMode(options: AreaModeOptions, shape: DrawnShape): SelectMode {
  selectStyles();
  const layer = chromeElement('div', 'select-layer');
  layer.tabIndex = -1;
  layer.setAttribute('role', 'application');
  layer.setAttribute('aria-label', options.hint);
  const hint = tkRoot('lxk-bar lxk-select-hint', 'select-hint');
  hint.setAttribute('role', 'status');
  hint.textContent = options.hint;
  layer.append(shape.el);
  document.body.append(layer, hint);
  arriveHint(hint);
  if (__IS_TOUCH) document.documentElement.setAttribute(FINGER_DRAWS_ATTR, '');

  const end = new AbortController();
  const previews = new Set<Element>();
  let dragging = false;
  let frame = 0;
  let scroll = { x: 0, y: 0 };
  let keys: KeyPicker | null = null;
  /** Where everything stands, for as long as nothing scrolls. */
  let measured: MeasuredPage | null = null;

  const unitsOf = (els: readonly Element[]) => [...new Set(els.map(options.unitOf))];
  const preview = (els: readonly Element[]) => {
    const now = new Set(unitsOf(els));
    for (const el of previews) if (!now.has(el)) el.removeAttribute(PREVIEW_ATTR);
    for (const el of now) if (!previews.has(el)) el.setAttribute(PREVIEW_ATTR, '');
    previews.clear();
    for (const el of now) previews.add(el);
  };
  const redraw = () => {
    frame ||= requestAnimationFrame(() => {
      frame = 0;
      if (dragging) preview(shape.draw() ? shape.caught((measured ??= measurePage())) : []);
      else keys?.redraw();
    });
  };
  const stopDrawing = () => {
    dragging = false;
    measured = null;
    cancelAnimationFrame(frame);
    frame = 0;
    hint.removeAttribute('data-lx-quiet');
  };
  const teardown = () => {
    if (end.signal.aborted) return;
    end.abort();
    stopDrawing();
    preview([]);
    document.documentElement.removeAttribute(FINGER_DRAWS_ATTR);
    layer.remove();
    hint.remove();
  };
  const finish = (survivors: Element[], fragment?: TextFragment | null) => {
    teardown();
    options.onComplete(unitsOf(survivors), fragment ?? undefined);
  };
  const cancel = () => {
    teardown();
    options.onCancel();
  };

  const press = (event: PointerEvent) => {
    if (event.button !== 0 || !event.isPrimary) return;
    take(event);
    capture(layer, event.pointerId);
    keys?.stop();
    dragging = true;
    scroll = { x: scrollX, y: scrollY };
    hint.setAttribute('data-lx-quiet', '');
    shape.hide();
    shape.begin(placeOf(event));
  };
  const move = (event: PointerEvent) => {
    if (!dragging || !event.isPrimary) return;
    shape.extend(placeOf(event));
    redraw();
  };
  const release = (event: PointerEvent) => {
    if (!dragging || !event.isPrimary) return;
    stopDrawing();
    shape.end(placeOf(event));
    // The browser's click comes when the layer has gone, and must not hit what lay under it.
    suppressNextClick();
    const { clientX: x, clientY: y } = event;
    const survivors = shape.isClick() ? identifiedAt(x, y, options.excludeFn) : shape.caught();
    // Words are looked for at the corners of the shape, where the layer would be found instead.
    teardown();
    const only = survivors.length === 1 ? survivors[0] : undefined;
    finish(survivors, only && !shape.isClick() ? shape.fragmentIn?.(only) : null);
  };
  const giveUpPress = () => {
    if (!dragging) return;
    stopDrawing();
    shape.hide();
    preview([]);
  };
  const followScroll = () => {
    const dx = scrollX - scroll.x;
    const dy = scrollY - scroll.y;
    scroll = { x: scrollX, y: scrollY };
    measured = null;
    if (dragging && (dx || dy)) shape.scrolled(dx, dy);
    redraw();
  };
  const key = (event: KeyboardEvent) => {
    if (event.key === 'Escape') {
      take(event);
      cancel();
      return;
    }
    if (dragging) return;
    keys ??= createKeyPicker({ layer, hint, excludeFn: options.excludeFn, preview });
    const outcome = keys.press(event);
    if (outcome) take(event);
    if (outcome !== 'done') return;
    finish(keys.chosen());
    document.querySelector<HTMLElement>(`[${MULTI_FAB_ATTR}] [aria-haspopup]`)?.focus();
  };

  const { signal } = end;
  layer.addEventListener('pointerdown', press, { signal });
  addEventListener('pointermove', move, { signal });
  addEventListener('pointerup', release, { signal });
  addEventListener('pointercancel', giveUpPress, { signal });
  addEventListener('scroll', followScroll, { signal, capture: true, passive: true });
  document.addEventListener('keydown', key, { signal, capture: true });
  // The keys are for the mode, wherever the person has started it.
  layer.focus({ preventScroll: true });
  return { cancel: teardown };
}

function placeOf({ clientX: x, clientY: y }: MouseEvent): Point {
  return { x, y };
}

/** The nearest element with an id at or above what lies at a point, if it may be taken. */
function identifiedAt(x: number, y: number, excludeFn: (el: Element) => boolean): Element[] {
  for (let at = pageElementAt(x, y); at && at !== document.body; at = at.parentElement) {
    if (getElementId(at)) return excludeFn(at) ? [] : [at];
  }
  return [];
}

function take(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

function capture(el: Element, pointerId: number): void {
  try {
    el.setPointerCapture(pointerId);
  } catch {
    // The pointer has gone already; its release is still heard.
  }
}
