/** A line on a slide knows its ends by their places: when its box is moved, they are told. */

import { elementsHolding } from '#shared/page/dom/id-marks.ts';
import type { AttributeChangeEntry, DomPath } from '#shared/page/edit-operation.ts';
import { LINE_ATTRS } from '#shared/page/format/drawing-values.ts';
import { getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { buildCssSelector, buildDomPath } from '../../core/identity/element-selectors.ts';
import { aspectOf } from '../lines/canvas-places.ts';
import { isConnector } from '../lines/connector-box.ts';
import { followBox, SLIDE } from '../lines/following.ts';

/**
 * Those of the elements that are moved together which have to be moved themselves. A line that holds on to a box at each end only follows
 * these, unless lines alone are moved. The other lines come last: they go on holding on to a box that has gone the same way.
 */
export function movedAmong<T extends Element>(chosen: readonly T[]): T[] {
  const boxes = chosen.filter((el) => !isConnector(el));
  const lines = chosen.filter((el) => isConnector(el) && (!boxes.length || heldEnds(el) < 2));
  return [...boxes, ...lines];
}

/** At how many of its ends a line holds on to a box. */
export function heldEnds(line: Element): number {
  const ids = isConnector(line)
    ? [LINE_ATTRS.fromEl, LINE_ATTRS.toEl].map((name) => line.getAttribute(name))
    : [];
  return ids.filter((id) => id && elementsHolding(document, id).length > 0).length;
}

/** The changes are on the page already. */
export function connectorFollowOps(
  el: Element,
  elementId: string = getOrAssignElementId(el),
  domPath: DomPath = buildDomPath(el),
  cssSelector: string = buildCssSelector(el),
): AttributeChangeEntry[] {
  const slide = isConnector(el) ? el.closest(SLIDE) : null;
  if (!slide) return [];
  try {
    const timestamp = Date.now();
    return followBox(el, aspectOf(slide)).map((change) => ({
      type: 'attributeChange',
      timestamp,
      elementId,
      domPath,
      cssSelector,
      ...change,
    }));
  } catch (error) {
    console.warn('[connector-move] endpoints not updated:', (error as Error).message);
    return [];
  }
}
