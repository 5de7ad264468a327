// What the bar of a document is about, and the tools for it.
import type { ElementSelectionDTO } from '#shared/frame/element-selection.ts';
import type { DocCaretFormat } from '#shared/frame/formatting-state.ts';

export type DocBarKind = 'page' | 'image' | 'object' | 'table' | 'text';

export type DocTool =
  | 'pageMode'
  | 'paper'
  | 'orientation'
  | 'margins'
  | 'pageColor'
  | 'pageSetup'
  | 'sign'
  | 'wrap'
  | 'objAlign'
  | 'crop'
  | 'caption'
  | 'delete'
  | 'paint'
  | 'format'
  | 'style'
  | 'font'
  | 'size'
  | 'marks'
  | 'script'
  | 'color'
  | 'link'
  | 'align'
  | 'spacing'
  | 'lists'
  | 'indent'
  | 'clear'
  | 'table'
  | 'cellFill';

export type Selection = Pick<ElementSelectionDTO, 'tagName' | 'attributes' | 'outerHTML' | 'docObject'>;

const PICTURES = new Set(['img', 'picture', 'svg']);
const OBJECTS = new Set('video audio iframe canvas form object embed figure'.split(' '));

/**
 * The order of the checks decides. With `page` set, a selected paragraph or nothing at all gives
 * 'page', while a selected picture or object still gets its own kind. Only when neither is
 * selected does the caret choose between 'table' and 'text', and a missing caret means 'text'.
 */
export function docBarKind(
  selection: Partial<Selection> | null,
  caret: Pick<DocCaretFormat, 'cell'> | null | undefined,
  { page = false } = {},
): DocBarKind {
  const tag = (selection?.tagName ?? '').toLowerCase();
  // Without a tag nothing counts as an object; with one, any `docObject` but undefined does, even
  // null.
  const isObject = tag !== '' && selection?.docObject !== undefined;
  if (page && !isObject && !PICTURES.has(tag) && !OBJECTS.has(tag)) return 'page';
  if (PICTURES.has(tag)) return 'image';
  const markup = selection?.outerHTML ?? '';
  // A figure that holds just an img is an image; one with an img and a canvas stays an object.
  if (tag === 'figure' && /<img\b/i.test(markup) && !/<(?:canvas|video|iframe)\b/i.test(markup)) return 'image';
  if (OBJECTS.has(tag) || isObject) return 'object';
  return caret?.cell ? 'table' : 'text';
}

const TEXT: readonly DocTool[] = [
  ...(['paint', 'format', 'style', 'font', 'size', 'marks', 'script', 'color', 'link', 'align'] as const),
  ...(['spacing', 'lists', 'indent', 'clear'] as const),
];
/**
 * Left out when the caret is in a cell: 14 text tools less these 3, plus 'table' and 'cellFill',
 * make 13, in the same order.
 */
const NOT_IN_CELLS = new Set<DocTool>(['style', 'spacing', 'indent']);

export function docToolsFor(
  kind: DocBarKind,
  has: { paged?: boolean; signature?: boolean; wrap?: boolean; align?: boolean } = {},
): DocTool[] {
  // Used for images and objects alone; for the other kinds `wrap` and `align` change nothing.
  const placed: DocTool[] = [];
  if (has.wrap) placed.push('wrap');
  if (has.align) placed.push('objAlign');
  switch (kind) {
    case 'page':
      return has.paged
        ? ['pageMode', 'paper', 'orientation', 'margins', 'pageColor', 'pageSetup']
        : ['pageMode', 'margins', 'pageSetup'];
    case 'image':
      return [...placed, 'crop', 'caption', 'delete'];
    case 'object':
      return has.signature ? ['sign', ...placed, 'delete'] : [...placed, 'delete'];
    case 'table':
      return [...TEXT.filter((tool) => !NOT_IN_CELLS.has(tool)), 'table', 'cellFill'];
    default:
      // A copy, so a caller that changes its list leaves `TEXT` as it was.
      return [...TEXT];
  }
}
