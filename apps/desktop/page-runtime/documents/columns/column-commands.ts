/** Sets what is selected in columns, and changes the section that the caret is in. */
import { COLUMN_GAP_ATTR, COLUMN_RULE_ATTR, COLUMNS_ATTR } from '#shared/documents/document-markup.ts';
import { lengthToInches } from '#shared/documents/page-setup.ts';
import type { ColumnChange } from '#shared/documents/tool-commands.ts';
import { DOC_DEFAULTS } from '#shared/page/format/document-values.ts';
import { elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { BESIDE_TEXT } from '../../editing/session/text-hosts.ts';
import { registerToolbarCommands } from '../../editing/toolbar/dispatcher.ts';
import { keepingSelection } from '../pages/column-split.ts';
import { changeAtCaret } from '../writing/at-caret.ts';
import { reshapeColumns, shapeNewColumns, unshapeColumns } from './column-breaks.ts';

/**
 * The command's value is JSON text. Without one it parses to an empty object, and since count, gap
 * and rule are then all undefined, no section is made or altered.
 */
export function installColumnCommands(): void {
  registerToolbarCommands({ docColumns: ({ value = '{}' }) => setColumns(JSON.parse(value) as ColumnChange) });
}

function setColumns({ count, gap, rule }: ColumnChange): void {
  changeAtCaret('Columns', (range, host) => {
    let section = elementOf(range.startContainer)?.closest<HTMLElement>(`[${COLUMNS_ATTR}]`) ?? null;
    // One column means no section at all: the wrapper goes, and a gap or rule sent along is
    // dropped with it.
    if (section && count === 1) {
      takeAway(section);
      return;
    }
    // A gap or a line alone has no columns to change.
    if (!section) section = count ? newSection(range, host, count) : null;
    else if (count && String(count) !== section.getAttribute(COLUMNS_ATTR)) {
      // The attribute is text, so 3 is compared as "3". An equal count skips this branch, which
      // leaves the breaks where they are.
      section.setAttribute(COLUMNS_ATTR, String(count));
      reshapeColumns(section, count);
    }
    if (!section) return;
    // The default gap is stored as no attribute. Any other gap must convert to a length of zero or
    // more; text that can't be read counts as -1 and changes nothing.
    if (gap === DOC_DEFAULTS.columnGap) section.removeAttribute(COLUMN_GAP_ATTR);
    else if (gap && (lengthToInches(gap) ?? -1) >= 0) section.setAttribute(COLUMN_GAP_ATTR, gap);
    // An undefined rule leaves the line as it is, while false takes it away.
    if (typeof rule === 'boolean') section.toggleAttribute(COLUMN_RULE_ATTR, rule);
  });
}

/**
 * The breaks go while the section still holds the blocks; only then do its children take its
 * place. Both steps run inside keepingSelection because they move nodes the selection may lie in.
 */
function takeAway(section: HTMLElement): void {
  keepingSelection(() => {
    unshapeColumns(section);
    section.replaceWith(...section.childNodes);
  });
}

/** The blocks of the tab that the selection touches move into it. */
function newSection(range: Range, host: HTMLElement, count: number): HTMLElement | null {
  if (count < 2) return null;
  const blocks = [...host.children].filter(
    (el) => range.intersectsNode(el) && !isOverlayElement(el) && !el.matches(`header, footer, ${BESIDE_TEXT}`),
  ) as HTMLElement[];
  if (!blocks.length) return null;
  const section = document.createElement('div');
  section.setAttribute(COLUMNS_ATTR, String(count));
  keepingSelection(() => {
    // The section must be placed before the blocks move. Once blocks[0] is inside it, this call
    // would try to insert the section into itself, and the DOM throws on that.
    blocks[0]!.before(section);
    section.append(...blocks);
  });
  // Heights are measured only now, so they are those the blocks have inside the section.
  shapeNewColumns(section, blocks, count, blocks.map(heightInColumns), pageRoom(host));
  return section;
}

/** A block may begin in one column and end in the next. */
function heightInColumns(block: HTMLElement): number {
  const { marginTop, marginBottom } = getComputedStyle(block);
  const margin = Math.max(Number.parseFloat(marginTop) || 0, Number.parseFloat(marginBottom) || 0);
  // A block split over two columns has one rectangle for each part. Parts of 40 and 20 with
  // margins of 8 and 12 give 72: the larger margin counts once.
  return [...block.getClientRects()].reduce((sum, { height }) => sum + height, margin);
}

function pageRoom(tab: HTMLElement): number {
  const { minHeight, paddingTop, paddingBottom } = getComputedStyle(tab);
  // A minimum height that is no number, such as "auto", or is zero falls back to the height of the
  // window. 1000 with 90 of padding above and below leaves 820.
  const [height, top, bottom] = [minHeight, paddingTop, paddingBottom].map(Number.parseFloat);
  return (height || innerHeight) - (top || 0) - (bottom || 0);
}
