/** Tells the shell that something on the page changed, with what it needs to take the change into its copy. */
import type { ContentExtras, ContentReport } from '#shared/frame/content-report.ts';
import { isJustTold } from '../collaboration/own-changes.ts';
import { isKeptWhole, keepElement, replacing } from '../collaboration/unheard-operations.ts';
import { collectUpdatedElements } from '../operations/changed-elements.ts';
import { stripTransientEditorChrome } from '../operations/clean-markup.ts';
import { flyMaybeBeacon } from '../operations/element-edit-events.ts';
import { tellOperation } from '../operations/emit-operation.ts';
import { opOuterHTML } from '../operations/outer-markup.ts';
import { drawsItself } from './drawing-scripts.ts';
import { postToHost } from './host-link.ts';

/** What callers add to a report: live elements instead of their markup, and the rest as it travels. */
export type ReportExtras = Omit<ContentExtras, 'elements'> & { elements?: Element[] };

/** Reports a change at a selector; "body" is the whole page. */
export function sendContentChanged(selector: string, extras: ReportExtras = {}): void {
  const { elements, ...told } = extras;
  const report: ContentReport = { selector, ...told };
  const tellsMarkup = !tellsTheChange(report) && !extras.machine;
  if (!tellsMarkup || !drawsItself() || holdsUntold((elements ?? elementsAt(selector)).filter(Boolean))) {
    if (elements) report.elements = collectUpdatedElements(elements);
    if (!tellsTheChange(report)) {
      const [el] = elementsAt(selector);
      if (el) report.html = stripTransientEditorChrome(opOuterHTML(el));
    }
    postToHost('content-changed', report);
  }
  if (!extras.machine) flyMaybeBeacon(selector);
}

/**
 * Where scripts draw, more stands in an element than the person has written. So it is reported only for what no operation tells; then all of
 * it counts as theirs.
 */
function holdsUntold(elements: readonly Element[]): boolean {
  if (elements.some(isKeptWhole)) return true;
  const untold = elements.filter((el) => !isJustTold(el));
  for (const el of untold) keepElement(el);
  return untold.length > 0;
}

/** Reports what no operation tells, or none that the shell has taken in. All of it counts as the person's, also where scripts draw. */
export function sendUntold(selector: string, elements?: Element[]): void {
  for (const el of elements ?? elementsAt(selector)) keepElement(el);
  sendContentChanged(selector, elements ? { elements } : {});
}

/** On a page whose scripts draw, something was written beside all elements. */
export function sendWrittenBeside(): void {
  const { body } = document;
  tellOperation(replacing(body, opOuterHTML(body), withoutOwnWords()));
}

/** The page without what stands beside all its elements. */
function withoutOwnWords(): string {
  const copy = document.body.cloneNode(true) as HTMLElement;
  for (const node of [...copy.childNodes]) if (node instanceof Text && node.data.trim()) node.remove();
  return opOuterHTML(copy);
}

/** Whether the extras say all that there is to know, so that no markup has to travel. */
function tellsTheChange(report: ContentReport): boolean {
  return (
    Boolean(report.elements?.length || report.attributeOps || report.cellOps || report.motionOps) ||
    'docDesign' in report ||
    'recolour' in report
  );
}

function elementsAt(selector: string): Element[] {
  try {
    return [document.querySelector(selector)].filter((el) => el !== null);
  } catch {
    return [];
  }
}
