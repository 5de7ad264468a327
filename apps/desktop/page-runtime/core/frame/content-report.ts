/** Tells the shell that something on the page changed, with what it needs to take the change into its copy. */
import type { ContentExtras, ContentReport } from '#shared/frame/content-report.ts';
import { isJustTold } from '../collaboration/own-changes.ts';
import { keepElement, replacing } from '../collaboration/unheard-operations.ts';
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
  if (!extras.machine && !tellsTheChange({ selector, ...told }) && drawsItself()) {
    // More stands there than the person has written, so an operation tells it better.
    const untold = (elements ?? elementsAt(selector)).filter((el) => el && !isJustTold(el));
    for (const el of untold) keepElement(el);
    if (untold.length) post(selector, extras);
  } else post(selector, extras);
  if (!extras.machine) flyMaybeBeacon(selector);
}

/** Reports what no operation tells, or none that the shell has taken in. All of it counts as the person's, also where scripts draw. */
export function sendUntold(selector: string, elements?: Element[]): void {
  for (const el of elements ?? elementsAt(selector)) keepElement(el);
  post(selector, elements ? { elements } : {});
  flyMaybeBeacon(selector);
}

/** On a page whose scripts draw, something was written beside all elements. */
export function sendWrittenBeside(): void {
  const { body } = document;
  tellOperation(replacing(body, opOuterHTML(body), withoutOwnWords()));
}

function post(selector: string, { elements, ...told }: ReportExtras): void {
  const report: ContentReport = { selector, ...told };
  if (elements) report.elements = collectUpdatedElements(elements);
  if (!tellsTheChange(report)) {
    const [el] = elementsAt(selector);
    if (el) report.html = stripTransientEditorChrome(opOuterHTML(el));
  }
  postToHost('content-changed', report);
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
