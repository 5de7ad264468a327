/** Carries one end of the selected line to another shape, or to a free place. */
import type { Connector } from '#shared/draw/connector.ts';
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { countAsDrag } from '../../core/hover/gesture-phase.ts';
import { suppressNextClick } from '../../core/input/click-flags.ts';
import { holdPage } from '../../core/input/held-page.ts';
import { onEscape } from '../../core/input/on-escape.ts';
import { pointIn, shapesOf } from './canvas-places.ts';
import { keepAsWritten, paintConnector, readConnector } from './connector-box.ts';
import { followPointer } from './draw-connector.ts';
import { type EndName, HANDLE_ATTR, lineOfLayer, paintEndHandles, showEnd } from './end-handles.ts';
import { clearSites } from './sites.ts';

export interface EndDragAdapter {
  idOf(el: Element): string;
  /** Asked before a drag begins. */
  refuses(box: HTMLElement): boolean;
  /** Records the line as one step. */
  commit(slide: HTMLElement, box: HTMLElement, previousOuterHTML: string): void;
}

/**
 * Later calls do nothing, so the first adapter stays in use.
 */
export function installConnectorEndDrag(adapter: EndDragAdapter): void {
  if (isInstalled) return;
  isInstalled = true;
  // `cancel` is set only while an end is being carried, so it doubles as the sign that a drag is
  // under way.
  countAsDrag(
    () => cancel !== null,
    () => cancel?.(),
  );
  addEventListener(
    'pointerdown',
    (event) => {
      const handle = elementOf(event.target)?.closest<HTMLElement>(`[${HANDLE_ATTR}]`);
      const line = handle && event.button === 0 ? lineOfLayer() : null;
      const connector = line && readConnector(line.box);
      if (!handle || !line || !connector) return;
      // The press is stopped before the adapter is asked, so a refused one does not reach later
      // listeners either.
      event.preventDefault();
      event.stopImmediatePropagation();
      if (!adapter.refuses(line.box)) carryEnd(adapter, { ...line, handle, connector }, event);
    },
    true,
  );
}

interface PickedEnd {
  slide: HTMLElement;
  box: HTMLElement;
  handle: HTMLElement;
  connector: Connector;
}

let isInstalled = false;
/** Puts back the end that is being carried. */
let cancel: (() => void) | null = null;

function carryEnd(adapter: EndDragAdapter, picked: PickedEnd, { pointerId }: PointerEvent): void {
  const { slide, box, handle, connector } = picked;
  const name = handle.getAttribute(HANDLE_ATTR) as EndName;
  const other = connector[name === 'from' ? 'to' : 'from'];
  const shapes = shapesOf(slide);
  // Both copies must be taken before the first repaint: the markup goes to `commit` as the earlier
  // state, while `restore` puts attributes and children back on the same box.
  const before = box.outerHTML;
  const restore = keepAsWritten(box);
  const letPageGo = holdPage('grabbing');
  // The shape that the other end holds on to is passed as the exception when looking for a
  // connection; null when that end is free.
  const except = shapes.find((shape) => other.el && adapter.idOf(shape) === other.el) ?? null;
  let hasMoved = false;

  const move = (event: PointerEvent) => {
    if (event.pointerId !== pointerId) return;
    event.stopImmediatePropagation();
    const end = followPointer(slide, pointIn(slide, event.clientX, event.clientY), {
      shapes,
      except,
      other: other.at,
      shift: event.shiftKey,
      idOf: adapter.idOf,
    });
    hasMoved = true;
    // Built from the connector as it was picked up with one end replaced, so moves do not add up
    // and the other end keeps its binding.
    paintConnector(box, { ...connector, [name]: end }, slide);
    showEnd(handle, end);
  };
  // Release, Escape and a cancelled pointer all end here. Aborting the signal first takes away the
  // drag's pointer listeners, and `cancel` is cleared before the line is recorded or put back.
  const finish = (isKept: boolean) => {
    listening.abort();
    letPageGo();
    cancel = null;
    clearSites(slide);
    // A press that never moved is put back too, and no step is recorded for it.
    if (isKept && hasMoved) adapter.commit(slide, box, before);
    else restore();
    // The handles are drawn again where the ends are now, unless the box has left the page.
    if (box.isConnected) paintEndHandles(slide, box);
  };
  cancel = () => {
    suppressNextClick();
    finish(false);
  };
  const listening = new AbortController();
  const options = { capture: true, signal: listening.signal };
  addEventListener('pointermove', move, options);
  addEventListener(
    'pointerup',
    (event) => {
      // Other fingers or pens neither move nor drop the end.
      if (event.pointerId !== pointerId) return;
      event.stopImmediatePropagation();
      suppressNextClick();
      finish(true);
    },
    options,
  );
  addEventListener('pointercancel', () => finish(false), options);
  onEscape(listening.signal, () => cancel?.());
}
