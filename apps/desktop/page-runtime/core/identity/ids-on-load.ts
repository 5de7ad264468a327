/**
 * The pass over a page that has just opened: every element that can be pointed at gets its id, the same one that the
 * shell's copy gives it, and half-marked slides are completed.
 */

import { elementIdOf, stripIdsInside } from '#shared/page/dom/id-marks.ts';
import { deterministicIdsFor } from '#shared/page/dom/id-paths.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { isBigSheetTable } from '#shared/sheets/dom/big-sheet-table.ts';
import { sendContentChanged } from '../frame/content-report.ts';
import { frameLog } from '../frame/frame-log.ts';
import { isRuntimeWrapper } from '../frame/runtime-chrome.ts';
import { canvas } from '../neighbours/canvas.ts';
import { generateVeskaruneId, getOrAssignElementId, UNIDENTIFIED_TAGS } from './element-ids.ts';

/**
 * An element without an id gets one when there is something in it or about it to point at. The shell's copy derives
 * the same ids by itself, so the report brings the page's markup only when it holds an id that nobody can derive.
 */
export function assignElementIdsOnLoad(): void {
  const met = new Set<string>();
  const positionId = deterministicIdsFor(document);
  let counted = 0;
  let underivable = 0;

  const give = (el: Element, id: string) => {
    el.setAttribute(ELEMENT_ID_ATTR, id);
    met.add(id);
    counted++;
  };
  const giveFresh = (el: Element) => {
    give(el, generateVeskaruneId());
    underivable++;
  };
  const visit = (el: Element) => {
    if (SKIPPED.has(el.localName) || el.hasAttribute(OVERLAY_ATTR)) return;
    if (!isRuntimeWrapper(el)) {
      const id = elementIdOf(el);
      if (id && met.has(id)) {
        giveFresh(el);
      } else if (id) {
        met.add(id);
        if (!el.getAttribute(ELEMENT_ID_ATTR)) el.setAttribute(ELEMENT_ID_ATTR, id);
      } else if (isWorthAnId(el)) {
        const derived = positionId(el);
        if (met.has(derived)) giveFresh(el);
        else give(el, derived);
      }
      if (el.localName === 'table' && isBigSheetTable(el)) {
        if (stripIdsInside(el)) counted++;
        return;
      }
    }
    for (let child = el.firstElementChild; child; child = child.nextElementSibling) visit(child);
  };

  visit(document.body);
  if (!counted) return;
  frameLog.info('[veskarune] Assigned', counted, 'element IDs on page load');
  sendContentChanged('body', underivable ? { machine: true } : { machine: true, attributeOps: [] });
}

export function repairSlideMarkersOnLoad(): void {
  try {
    const attributeOps = canvas.repairSlideMarkers(document.body).flatMap(({ element, attribute }) => {
      try {
        return [{ elementId: getOrAssignElementId(element), attribute, value: '' }];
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

const SKIPPED = new Set([...UNIDENTIFIED_TAGS, 'head', 'noscript']);

function isWorthAnId(el: Element): boolean {
  return (
    el.firstElementChild !== null ||
    (el.firstChild !== null && /\S/.test(el.textContent)) ||
    TABLE_PART_TAGS.has(el.localName) ||
    getComputedStyle(el).display !== 'inline'
  );
}
