/**
 * The nearest element around all that changes when a line becomes a row, or a row leaves its lists: what stands around the
 * outermost of them. Its inside is what such a change is recorded on.
 */
export function aroundLists(line: Element): Element {
  let at = line.closest('ul, ol') ?? line;
  while (at.parentElement?.matches('li, ul, ol')) at = at.parentElement;
  return at.parentElement ?? document.body;
}
