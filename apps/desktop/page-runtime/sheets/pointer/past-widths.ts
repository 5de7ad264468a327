/** The way back to the widths of columns and the heights of rows, for a drag that is given up. */

/** Answers the way back to the widths that the columns have now. */
export function columnsNow(table: HTMLTableElement): () => void {
  const groupOf = () => table.querySelector(':scope > colgroup');
  const group = groupOf()?.cloneNode(true);
  const putBackStyle = styleNow(table);
  return () => {
    putBackStyle();
    const now = groupOf();
    if (now && group) now.replaceWith(group);
    else if (group) table.prepend(group);
    else now?.remove();
  };
}

/** The same for the element's own style. */
export function styleNow(el: Element | null): () => void {
  const style = el?.getAttribute('style') ?? null;
  return () => (style === null ? el?.removeAttribute('style') : el?.setAttribute('style', style));
}
