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
 * Whether a line that is moved together with other elements only follows its boxes: it holds on to one at each end, moved or not. Lines that
 * are moved by themselves let go of theirs.
 */
export function isCarriedBy(line: Element, moved: readonly Element[]): boolean {
  const ends = [LINE_ATTRS.fromEl, LINE_ATTRS.toEl].map((name) => line.getAttribute(name));
  const holdsBoth = isConnector(line) && ends.every((id) => id && elementsHolding(document, id).length > 0);
  return holdsBoth && moved.some((el) => !isConnector(el));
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
