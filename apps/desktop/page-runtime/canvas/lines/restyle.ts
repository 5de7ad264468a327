/** Gives the selected line on a slide another look or another way. */
import type { ConnectorStyle } from '#shared/frame/canvas-commands.ts';
import { LINE_ATTRS } from '#shared/page/format/drawing-values.ts';
import { buildElementReplaceOp } from '../../core/identity/element-operations.ts';
import { opOuterHTML } from '../../core/operations/outer-markup.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { recordGesture, refusesGesture } from '../placing/gesture-step.ts';
import { isConnector, keepAsWritten, paintConnector, readConnector } from './connector-box.ts';
import { paintEndHandles } from './end-handles.ts';
import { SLIDE } from './following.ts';

/** Values by the names of `LINE_ATTRS`; an empty one takes the attribute away. */
export type ConnectorPatch = Partial<Record<keyof typeof LINE_ATTRS, string>>;

/** One undo step. What would no longer be a line is put back. */
export function styleSelectedConnector(patch: ConnectorPatch): void {
  const box = selectedElement;
  const slide = box?.closest<HTMLElement>(SLIDE);
  if (!(box instanceof HTMLElement) || !slide || !isConnector(box) || !readConnector(box)) return;
  if (refusesGesture(box)) return;
  const previous = opOuterHTML(box);
  const restore = keepAsWritten(box);
  for (const [name, attribute] of Object.entries(LINE_ATTRS)) {
    const value = patch[name as keyof typeof LINE_ATTRS];
    if (value) box.setAttribute(attribute, value);
    else if (value === '') box.removeAttribute(attribute);
  }
  const connector = readConnector(box);
  if (!connector) {
    restore();
    return;
  }
  paintConnector(box, connector, slide);
  recordConnector(box, previous);
  try {
    paintEndHandles(slide, box);
  } catch {
    // They come back with the next selection.
  }
}

/** The value of the command "styleConnector". */
export function patchOf(value: string): ConnectorPatch {
  let style: ConnectorStyle;
  try {
    style = JSON.parse(value) ?? {};
  } catch {
    return {};
  }
  return Object.fromEntries(Object.entries(style).map(([name, given]) => [name, String(given ?? '')]));
}

export function recordConnector(box: HTMLElement, previousOuterHTML: string): void {
  const step = buildElementReplaceOp(box, previousOuterHTML, STEP);
  if (step.previousOuterHTML !== step.newOuterHTML) recordGesture([step], STEP, [box]);
}

const STEP = 'Restyle connector';
