/**
 * The selection, while thousands of an element's children are exchanged. Where one of its ends stands between them, not in a
 * text, the browser counts through all of them for each one that goes and each new one that it lays out: in a book, for half a
 * minute. An end gets there as soon as what held it goes. So the selection is let go of before, and set again where it would be
 * by then.
 */
export class SelectionAside {
  readonly #parent: Element;
  #ends: Range[] = [];

  constructor(parent: Element) {
    this.#parent = parent;
    this.#letGo((end) => end === parent);
  }

  /** To be told of a child that is about to go. */
  leave(child: Node): void {
    this.#letGo((end) => child.contains(end));
  }

  putBack(): void {
    const [anchor, focus] = this.#ends;
    if (!anchor || !focus) return;
    // What is new is laid out before there is a selection again.
    this.#parent.getBoundingClientRect();
    const { startContainer, startOffset } = anchor;
    getSelection()?.setBaseAndExtent(startContainer, startOffset, focus.startContainer, focus.startOffset);
  }

  #letGo(isThere: (end: Node) => boolean): void {
    const selection = this.#ends.length ? null : getSelection();
    const { anchorNode, focusNode } = selection ?? {};
    if (!selection || !anchorNode || !focusNode || ![anchorNode, focusNode].some(isThere)) return;
    this.#ends = [placeAt(anchorNode, selection.anchorOffset), placeAt(focusNode, selection.focusOffset)];
    selection.removeAllRanges();
  }
}

/** It follows the page from here on. */
function placeAt(node: Node, offset: number): Range {
  const place = new Range();
  place.setStart(node, offset);
  place.collapse(true);
  return place;
}
