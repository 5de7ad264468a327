/**
 * The pass over a page that has just opened: every element that can be pointed at gets its id, the same one that the
 * shell's copy gives it, and half-marked slides are completed.
 */

import { ensureElementIds } from '#shared/page/dom/ensure-element-ids.ts';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import {
  ELEMENT_ID_ATTR,
  LEGACY_ELEMENT_ID_ATTR,
  LEGACY_ID_ATTR_V1,
  LEGACY_ID_ATTR_V2,
} from '#shared/page/element-id.ts';
import { sendContentChanged } from '../frame/content-report.ts';
import { frameLog } from '../frame/frame-log.ts';
import { canvas } from '../neighbours/canvas.ts';
import { generateVeskaruneId, getOrAssignElementId } from './element-ids.ts';
import { takeSourceIds } from './source-ids.ts';

/**
 * An element without an id gets one when there is something in it or about it to point at. The shell's copy derives
 * the same ids by itself, so the report brings no markup. What a script has drawn is not in the copy.
 */
export function assignElementIdsOnLoad(): void {
  const hasSourceIds = takeSourceIds();
  const { addedCount, strippedCount } = ensureElementIds(document, {
    needsId: isWorthAnId,
    ...(hasSourceIds && { freshId: generateVeskaruneId }),
  });
  for (const el of document.querySelectorAll(ONLY_OLDER_IDS))
    el.setAttribute(ELEMENT_ID_ATTR, elementIdOf(el)!);
  if (!addedCount && !strippedCount) return;
  frameLog.info('[veskarune] Assigned', addedCount, 'element IDs on page load');
  sendContentChanged('body', { machine: true, attributeOps: [] });
}

export function repairSlideMarkersOnLoad(): void {
  try {
    const attributeOps = canvas.repairSlideMarkers(document.body).flatMap(({ el, attribute }) => {
      try {
        return [{ elementId: getOrAssignElementId(el), attribute, value: '' }];
      } catch {
        return [];
      }
    });
    if (!attributeOps.length) return;
    frameLog.warn('[veskarune] [slide-marker-repair] completed', attributeOps.length, 'half-marked slide(s)');
    sendContentChanged('body', { machine: true, attributeOps });
  } catch (error) {
    frameLog.warn('[veskarune] [slide-marker-repair] failed:', String(error).slice(0, 120));
  }
}

const ONLY_OLDER_IDS = [LEGACY_ELEMENT_ID_ATTR, LEGACY_ID_ATTR_V1, LEGACY_ID_ATTR_V2]
  .map((name) => `[${name}]:not([${name}=""], [${ELEMENT_ID_ATTR}]:not([${ELEMENT_ID_ATTR}=""]))`)
  .join(',');

/** The parts of a table count also while they are empty. */
const TABLE_PART_TAGS = new Set([
  'table',
  'thead',
  'tbody',
  'tfoot',
  'tr',
  'td',
  'th',
  'caption',
  'colgroup',
  'col',
]);

function isWorthAnId(el: Element): boolean {
  return (
    el.firstElementChild !== null ||
    (el.firstChild !== null && el.textContent.trim() !== '') ||
    TABLE_PART_TAGS.has(el.localName) ||
    // A drawing is told of as a whole: what has an id in the shell's copy alone would be taken for something new.
    el.closest('[data-lx-draw]') !== null ||
    // Asked last: the whole page is styled for the first answer.
    getComputedStyle(el).display !== 'inline'
  );
}
