/** Gives the selected line on a slide another look or another way. */
import type { ConnectorStyle } from '#shared/frame/canvas-commands.ts';
import { LINE_ATTRS } from '#shared/page/format/drawing-values.ts';
import { buildElementReplaceOp } from '../../core/identity/element-operations.ts';
import { opOuterHTML } from '../../core/operations/outer-markup.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { recordGesture, refusesGesture } from '../placing/gesture-step.ts';
import { isConnector, paintConnector, readConnector } from './connector-box.ts';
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
  const names = Object.keys(LINE_ATTRS) as (keyof typeof LINE_ATTRS)[];
  const changed = names.filter((name) => patch[name] !== undefined).map((name) => LINE_ATTRS[name]);
  const before = changed.map((name) => box.getAttribute(name));
  for (const name of names) if (patch[name] !== undefined) setOrRemove(box, LINE_ATTRS[name], patch[name]);
  const connector = readConnector(box);
  if (!connector) {
    for (const [at, name] of changed.entries()) setOrRemove(box, name, before[at]!);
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

function setOrRemove(box: Element, name: string, value: string | null): void {
  if (value) box.setAttribute(name, value);
  else box.removeAttribute(name);
}
