/** Changes on a free page that move, add or remove what stands inside an element: recorded as one step of that element. */
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { stripTransientEditorChrome } from '../../core/operations/clean-markup.ts';
import { pushUndo } from '../../core/operations/record-edit.ts';
import { sendReorderContentChanged } from '../../core/operations/report-reorder.ts';

/** Nothing is recorded when the element is as it was. */
export function changeInside<T>(container: Element, change: () => T): T {
  const elementSelector = buildCssSelector(container);
  const before = container.innerHTML;
  const result = change();
  if (container.innerHTML === before) return result;
  const inner = (html: string) => `<PARENT_INNER>${stripTransientEditorChrome(html)}`;
  pushUndo({ elementSelector, previousHTML: inner(before), newHTML: inner(container.innerHTML) });
  sendReorderContentChanged(container, before);
  return result;
}
