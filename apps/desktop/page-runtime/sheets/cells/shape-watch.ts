/**
 * Tells whether the rows, cells or merges of a table, or which rows are hidden, have changed since somebody last read them. A change made earlier in
 * the same task counts at once.
 */

export interface SheetShapeWatch {
  /** True until the pass has been settled, and again after each change of the shape. */
  dirty(table: Element, pass: string): boolean;
  settle(table: Element, pass: string): void;
}

/** `ignored` names the elements that are no part of the shape: what the runtime itself draws around a sheet. */
export function createSheetShapeWatch(ignored: (el: Element) => boolean): SheetShapeWatch {
  const watched = new WeakMap<Element, { observer: MutationObserver; clean: Set<string> }>();

  function cleanPasses(table: Element): Set<string> {
    const known = watched.get(table);
    if (known) {
      if (known.observer.takeRecords().some(isRelevant)) known.clean.clear();
      return known.clean;
    }
    const clean = new Set<string>();
    const observer = new MutationObserver((records) => {
      if (records.some(isRelevant)) clean.clear();
    });
    observer.observe(table, {
      childList: true,
      subtree: true,
      attributeFilter: ['colspan', 'rowspan', 'hidden'],
    });
    watched.set(table, { observer, clean });
    return clean;
  }

  function isRelevant({ type, target, addedNodes, removedNodes }: MutationRecord): boolean {
    const { localName, parentElement } = target as Element;
    // What stands for parked rows gets its width anew each time that the sheet is scrolled.
    if (type === 'attributes') return !(parentElement && ignored(parentElement));
    if (!SHAPE_PARENTS.has(localName)) return false;
    return [...addedNodes, ...removedNodes].some((node) => node instanceof Element && !ignored(node));
  }

  return {
    dirty: (table, pass) => !cleanPasses(table).has(pass),
    settle: (table, pass) => void cleanPasses(table).add(pass),
  };
}

/** The elements whose children make up the shape of a table. */
const SHAPE_PARENTS = new Set(['table', 'thead', 'tbody', 'tfoot', 'tr']);
