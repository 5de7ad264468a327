/** One edit of several elements: the shell hears every operation, and the person takes all of it back in one step. */
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import { sendContentChanged } from '../frame/content-report.ts';
import { buildCssSelector } from '../identity/element-selectors.ts';
import { recordSteps } from '../operations/record-edit.ts';

/** `touched` are the elements that changed; `reported` those whose markup goes with the report. */
export function commitMultiEdit(
  ops: readonly UndoEntry[],
  label: string,
  touched: readonly Element[],
  reported: readonly Element[] = touched,
): void {
  if (!ops.length) return;
  recordSteps(ops, label);
  const there = touched.filter((el) => el.isConnected);
  if (!there.length) return;
  const around = there.reduce<Element | null>(
    (above, el) => above && lowestCommonAncestor(above, el),
    there[0]!,
  );
  const elements = reported.filter((el) => el.isConnected && el !== document.body);
  // The operations have told all of it when no element's markup goes with the report.
  sendContentChanged(
    buildCssSelector(around ?? there[0]!),
    elements.length ? { elements } : { attributeOps: [] },
  );
}

/** The nearest element that contains both; one of them, when it contains the other. */
export function lowestCommonAncestor(a: Element, b: Element): Element | null {
  let above: Element | null = a;
  while (above && !above.contains(b)) above = above.parentElement;
  return above;
}
