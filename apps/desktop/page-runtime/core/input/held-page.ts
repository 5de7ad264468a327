/** While something is dragged, the whole page shows the cursor of that and no words are selected on the way. */
import { writeStyle } from '#shared/page/dom/written-style.ts';
import { holdPointer } from './held-pointer.ts';

/** Answers how to let the page go; its own style is then what it was, letter for letter. */
export function holdPage(cursor: string): () => void {
  holdPointer();
  const { body } = document;
  const before = body.getAttribute('style');
  writeStyle(body, 'cursor', cursor);
  writeStyle(body, 'userSelect', 'none');
  document.getSelection()?.removeAllRanges();
  let held = true;
  return () => {
    if (!held) return;
    held = false;
    if (before === null) body.removeAttribute('style');
    else body.setAttribute('style', before);
  };
}
