const PARAGRAPH = 'p, li, h1, h2, h3, h4, h5, h6, blockquote';

/** The paragraphs of a box, which can play one after another. What stands in a paragraph belongs to it. */
export function paragraphsIn(box: Element): HTMLElement[] {
  return [...box.querySelectorAll<HTMLElement>(PARAGRAPH)].filter((el) => {
    const outer = el.parentElement!.closest(PARAGRAPH);
    return !outer || !box.contains(outer) || outer === box;
  });
}
