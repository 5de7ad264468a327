// The open sheets of the page, one above the other: a new one comes on top, whoever has opened it.
import { type RefObject, useLayoutEffect } from 'react';
import { createLogger } from '../../../core/log/logger.ts';
import { liftAbove } from './stacking.ts';

export type SheetBox = RefObject<HTMLElement | null>;

/** The oldest first. */
const stack: SheetBox[] = [];
/** What else was open when a sheet came, such as the panel that finds files: the sheet lies above it. */
const below = new WeakMap<SheetBox, ReadonlySet<Element>>();

/** Keeps the sheet's place among the others for as long as it is shown. */
export function useSheetLayer(box: SheetBox): void {
  useLayoutEffect(() => {
    const element = box.current;
    for (const { current: other } of element ? stack : []) {
      if (!other?.isConnected) continue;
      try {
        liftAbove(layerOf(element!), layerOf(other));
      } catch (error) {
        log.warn('[sheet-stack] lift failed', { name: (error as Error)?.name ?? 'error' });
      }
    }
    below.set(box, new Set(document.querySelectorAll('[aria-modal="true"]')));
    stack.push(box);
    mark();
    log.debug('[sheet-stack] open', { depth: stack.length });
    return () => {
      const place = stack.lastIndexOf(box);
      if (place >= 0) stack.splice(place, 1);
      element?.removeAttribute(COVERED);
      element?.removeAttribute(OVER);
      mark();
    };
  }, [box]);
}

export function isTopSheet(box: SheetBox): boolean {
  return stack.at(-1) === box;
}

/** Another modal layer, such as a question or a menu, lies over the sheets. */
export function aboveThis(box: SheetBox): boolean {
  const { current: element } = box;
  const open = document.querySelectorAll(
    '[aria-modal="true"]:not([hidden] *), [role="menu"], :popover-open:not([popover="manual"])',
  );
  return [...open].some(
    (one) =>
      one !== element &&
      !one.contains(element) &&
      !below.get(box)?.has(one) &&
      !stack.some(({ current }) => current === one),
  );
}

const COVERED = 'data-sheet-covered';
const OVER = 'data-sheet-over';

function mark(): void {
  for (const [place, { current: element }] of stack.entries()) {
    const isTop = place === stack.length - 1;
    setMark(element, COVERED, !isTop);
    setMark(element, OVER, isTop && place > 0);
  }
}

function setMark(element: HTMLElement | null, name: string, isOn: boolean): void {
  if (isOn) element?.setAttribute(name, '1');
  else element?.removeAttribute(name);
}

/** The veil that holds the sheet. */
function layerOf(box: HTMLElement): HTMLElement {
  return box.closest<HTMLElement>('.qd-veil') ?? box.parentElement ?? box;
}

const log = createLogger('sheets');
