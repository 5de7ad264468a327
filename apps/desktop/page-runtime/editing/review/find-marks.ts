/** The marks that "find in page" puts around matches. They never leave the frame. */

export const FIND_MARK_ATTR = 'data-lxp-find';

/** Puts the text of every mark below the root back in place. */
export function unwrapFindMarks(root: ParentNode): void {
  const parents = new Set<Node>();
  for (const mark of root.querySelectorAll(`mark[${FIND_MARK_ATTR}]`)) {
    if (mark.parentNode) parents.add(mark.parentNode);
    mark.replaceWith(...mark.childNodes);
  }
  for (const parent of parents) parent.normalize();
}
