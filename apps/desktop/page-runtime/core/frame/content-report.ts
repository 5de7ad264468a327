/** Tells the shell that something on the page changed, with what it needs to take the change into its copy. */
import type { ContentExtras, ContentReport } from '#shared/frame/content-report.ts';
import { collectUpdatedElements } from '../operations/changed-elements.ts';
import { stripTransientEditorChrome } from '../operations/clean-markup.ts';
import { flyMaybeBeacon } from '../operations/element-edit-events.ts';
import { opOuterHTML } from '../operations/outer-markup.ts';
import { postToHost } from './host-link.ts';

/** What callers add to a report: live elements instead of their markup, and the rest as it travels. */
export type ReportExtras = Omit<ContentExtras, 'elements'> & { elements?: Element[] };

/** Reports a change at a selector; "body" is the whole page. */
export function sendContentChanged(selector: string, extras: ReportExtras = {}): void {
  const { elements, ...told } = extras;
  const report: ContentReport = { selector, ...told };
  if (elements) report.elements = collectUpdatedElements(elements);
  if (!tellsTheChange(report)) {
    const html = markupAt(selector);
    if (html !== null) report.html = html;
  }
  postToHost('content-changed', report);
  if (!extras.machine) flyMaybeBeacon(selector);
}

/** Whether the extras say all that there is to know, so that no markup has to travel. */
function tellsTheChange(report: ContentReport): boolean {
  return (
    Boolean(report.elements?.length || report.attributeOps || report.cellOps || report.motionOps) ||
    'docDesign' in report ||
    'recolour' in report
  );
}

function markupAt(selector: string): string | null {
  let el: Element | null;
  try {
    el = document.querySelector(selector);
  } catch {
    return null;
  }
  return el && stripTransientEditorChrome(opOuterHTML(el));
}
