/** Which elements of the open page an edit is about. */
import { authoredChildren } from '#shared/page/dom/authored-tree.ts';
import type { DomPath, UndoEntry } from '#shared/page/edit-operation.ts';
import { liveElementsByIds } from '../../core/identity/live-elements.ts';

/** For an element that came or went, its parent. */
export function opTargets(op: UndoEntry): Element[] {
  // Steps of a composite are resolved one by one, nested ones too; an element that two steps touch
  // comes out twice.
  if (op.type === 'composite') return op.operations.flatMap(opTargets);
  switch (op.type) {
    case 'aiEdit':
    case 'motionStudio':
    case 'deckRecolour':
    case 'docDesign':
    case 'pageDesign':
      return [];
  }
  const [byId] = liveElementsByIds([op.elementId ?? '']);
  if (byId) return [byId];
  if (op.type === 'sheetCells') return [];
  // Reached only when the id found nothing: an inserted element that still stands is returned
  // itself, not its parent.
  const isChild = op.type === 'elementDelete' || op.type === 'elementInsert';
  const found = isChild
    ? (elementAt(op.parentDomPath) ?? elementWith(op.parentCssSelector))
    : (elementAt(op.domPath) ?? elementWith(op.cssSelector));
  return found ? [found] : [];
}

/**
 * Indexes count authored children from the root element down: [1, 2] is the third child of its
 * second child.
 */
function elementAt(path: DomPath): Element | null {
  // Without this, an empty path would give the root element and the selector would never be tried.
  if (!path.length) return null;
  let at: Element | undefined = document.documentElement;
  for (const index of path) at = at && authoredChildren(at)[index];
  return at ?? null;
}

function elementWith(selector: string): Element | null {
  try {
    return selector ? document.querySelector(selector) : null;
  } catch {
    return null;
  }
}
