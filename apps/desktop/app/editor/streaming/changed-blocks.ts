// Notes what changes in a document, and finds the block of it that a reader would look at.

export interface ChangeWatcher {
  /** Each element that changed since the last call, once, in the order of the changes. */
  takeChanged(): Element[];
  disconnect(): void;
}

export function observeChanges(doc: Document): ChangeWatcher {
  let records: MutationRecord[] = [];
  const observer = new MutationObserver((more) => {
    records.push(...more);
  });
  observer.observe(doc.documentElement, {
    subtree: true,
    childList: true,
    characterData: true,
    attributeFilter: ['src', 'srcset', 'href', 'style', 'class'],
  });
  return {
    takeChanged() {
      const taken = [...records, ...observer.takeRecords()];
      records = [];
      return [
        ...new Set(
          taken
            .filter(isVisible)
            .map(changedElement)
            .filter((el) => el !== null),
        ),
      ];
    },
    disconnect: () => observer.disconnect(),
  };
}

/** White space between blocks changes the element around them, which may be the whole page. */
function isVisible({ type, addedNodes, removedNodes, target }: MutationRecord): boolean {
  if (type === 'attributes') return true;
  const nodes = type === 'characterData' ? [target] : [...addedNodes, ...removedNodes];
  return nodes.some((node) => node.nodeType !== Node.TEXT_NODE || node.nodeValue?.trim());
}

function changedElement({ type, addedNodes, target }: MutationRecord): Element | null {
  const node = (type === 'childList' && addedNodes[0]) || target;
  return node.nodeType === Node.ELEMENT_NODE ? (node as Element) : node.parentElement;
}

const CLIMBED = 4;

/** The last change that can be seen, or the nearest element around it that can. */
export function newestPaintedBlock(changed: readonly Element[], minHeight = 16): Element | null {
  for (const start of changed.toReversed()) {
    let el: Element | null = start;
    try {
      for (let step = 0; step < CLIMBED && el && isInBody(el); step++, el = el.parentElement) {
        const { width, height } = el.getBoundingClientRect();
        if (height >= minHeight && width > 0) return el;
      }
    } catch {
      // It can't be measured: the next one may be.
    }
  }
  return null;
}

function isInBody(el: Element): boolean {
  const { body, documentElement } = el.ownerDocument;
  return el.isConnected && el !== body && el !== documentElement;
}
