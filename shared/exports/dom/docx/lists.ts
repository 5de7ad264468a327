// The items of lists, each as a paragraph that knows its place in the list.
import { DOC_TAB_ATTR } from '../../../documents/document-markup.ts';
import { type DocxListPosition, LIST_STEP } from '../../docx-model.ts';
import { emitParagraph, paragraphOf, UNREAD } from './paragraphs.ts';
import type { Walk } from './walk.ts';

export function emitList(walk: Walk, list: Element): void {
  let run = { id: nextId++, start: (list as HTMLOListElement).start || 1 };
  let count = 0;
  for (const child of list.children) {
    if (child.localName !== 'li') {
      if (!child.matches(UNREAD)) walk.visit(child);
      continue;
    }
    // What isn't shown has no number.
    if (getComputedStyle(child).display === 'none') continue;
    const own = child.getAttribute('value');
    if (own && Number(own) !== run.start + count) {
      run = { id: nextId++, start: Number(own) || 1 };
      count = 0;
    }
    count++;
    emitItem(walk, child, run);
  }
}

let nextId = 1;

function emitItem(walk: Walk, item: Element, run: { id: number; start: number }): void {
  const position = listDepth(item);
  if (!position) return;
  const { within } = walk;
  const list = { ...position, ...run, ...formatOf(item) };
  // Further paragraphs of the item stand below its first words.
  walk.within = { ...within, indent: { start: LIST_STEP * (position.level + 1) } };
  walk.lead = { ...walk.lead, list, indent: undefined };
  const before = walk.out.length;
  emitParagraph(walk, item);
  // An empty one is there to be filled in, and the next ones keep their numbers.
  if (walk.out.length === before && list.format !== 'none' && item.closest(`[${DOC_TAB_ATTR}]`))
    walk.out.push(paragraphOf(walk, item, []));
  const { list: _, indent: __, ...left } = walk.lead;
  walk.lead = left;
  walk.within = within;
}

/** The place of an item, or null outside lists. */
export function listDepth(element: Element): Pick<DocxListPosition, 'ordered' | 'level'> | null {
  let lists = 0;
  let nearest = '';
  for (let at = element.parentElement; at; at = at.parentElement) {
    if (at.localName !== 'ul' && at.localName !== 'ol') continue;
    nearest ||= at.localName;
    lists++;
  }
  return lists ? { ordered: nearest === 'ol', level: Math.min(4, lists - 1) } : null;
}

function formatOf(item: Element): Partial<DocxListPosition> {
  if (item.parentElement?.getAttribute('data-lx-list') === 'check')
    return { checked: item.hasAttribute('data-lx-checked') };
  const { listStyleType, display } = getComputedStyle(item);
  return { format: display === 'list-item' ? listStyleType : 'none' };
}
