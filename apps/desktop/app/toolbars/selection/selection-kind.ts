// What is selected, and which tools suit it.
import type { ElementSelectionDTO } from '#shared/frame/element-selection.ts';

/**
 * 'multi' depends on the count alone; the other kinds are read from one element's tag, attributes
 * and class.
 */
export type SelectionKind =
  | 'multi'
  | 'embed'
  | 'video'
  | 'image'
  | 'heading'
  | 'button'
  | 'link'
  | 'list'
  | 'table'
  | 'field'
  | 'text'
  | 'box'
  | 'element';

export const TEXT_TOOLS = ['font', 'size', 'style', 'align', 'lists', 'link', 'clear'] as const;
/**
 * toolsFor returns tools in this order, and SelectionTool is derived from the list, so a tool
 * added here is at once part of the type.
 */
export const SELECTION_TOOLS = [
  'editText',
  ...TEXT_TOOLS,
  'color',
  'layer',
  'animate',
  'duplicate',
  'delete',
] as const;
export type SelectionTool = (typeof SELECTION_TOOLS)[number];

const HEADINGS = new Set(['h1', 'h2', 'h3', 'h4', 'h5', 'h6']);
const FIELDS = new Set(['input', 'textarea', 'select', 'label', 'fieldset']);
const TEXTS = new Set(
  'p span blockquote pre li dt dd td th figcaption caption em strong b i u small code'.split(' '),
);
const BOXES = new Set('div section article aside header footer main nav figure form details'.split(' '));
const KIND_OF_TAG: Readonly<Record<string, SelectionKind>> = {
  button: 'button',
  a: 'link',
  ul: 'list',
  ol: 'list',
  table: 'table',
  tr: 'table',
  tbody: 'table',
  thead: 'table',
};
/**
 * Kinds left out of this set count as holding text, 'multi' and 'element' among them.
 */
const WITHOUT_TEXT = new Set<SelectionKind>(['embed', 'video', 'image', 'field']);

export function selectionKind(
  selection: Pick<ElementSelectionDTO, 'tagName' | 'attributes'> | null,
  count = 1,
): SelectionKind {
  // The count wins over the selection, so two paragraphs are 'multi' and not 'text'.
  if (count > 1) return 'multi';
  const { attributes = {} } = selection ?? {};
  const tag = (selection?.tagName ?? '').toLowerCase();
  // Markers are read before plain tags: a div with the embed attribute would else end as 'box'.
  if ('data-veskarune-embed' in attributes || tag === 'iframe') return 'embed';
  // Matches a whole class name: 'a lx-motion-embed' counts, 'lx-motion-embedded' doesn't.
  const isMotion = /(?:^|\s)lx-motion-embed(?:\s|$)/.test(attributes.class ?? '');
  if ('data-veskarune-audio' in attributes || tag === 'audio' || tag === 'video' || isMotion) return 'video';
  if (['img', 'svg', 'canvas', 'picture'].includes(tag)) return 'image';
  if (HEADINGS.has(tag)) return 'heading';
  // hasOwn keeps a tag named like something that objects inherit, such as 'constructor', from
  // finding a value here.
  if (Object.hasOwn(KIND_OF_TAG, tag)) return KIND_OF_TAG[tag]!;
  if (FIELDS.has(tag)) return 'field';
  if (TEXTS.has(tag)) return 'text';
  return BOXES.has(tag) ? 'box' : 'element';
}

export function holdsText(kind: SelectionKind): boolean {
  return !WITHOUT_TEXT.has(kind);
}

export interface ToolOptions {
  /** A game or the like that runs in the page. */
  played?: boolean;
  onSlide?: boolean;
  canLayer?: boolean;
  canAnimate?: boolean;
}

export function toolsFor(kind: SelectionKind, options: ToolOptions = {}): SelectionTool[] {
  const { played = false, onSlide = false, canLayer = true, canAnimate = false } = options;
  const isOne = kind !== 'multi';
  const isThere = (tool: SelectionTool): boolean => {
    if (tool === 'editText') return (kind === 'button' || kind === 'link') && !played;
    // A selected link gets the other text tools but not 'link'.
    if (isTextTool(tool)) return holdsText(kind) && !played && !(tool === 'link' && kind === 'link');
    if (tool === 'color') return kind !== 'video' && kind !== 'embed';
    // Several elements can be layered only on a slide, and canLayer: false takes the tool from one
    // and many alike.
    if (tool === 'layer') return (isOne || onSlide) && canLayer;
    if (tool === 'animate') return isOne && canAnimate;
    // Only 'duplicate' and 'delete' get this far; 'delete' stays for several, 'duplicate' needs a
    // single element.
    return tool === 'delete' || isOne;
  };
  return SELECTION_TOOLS.filter(isThere);
}

export function isTextTool(tool: SelectionTool): boolean {
  return (TEXT_TOOLS as readonly string[]).includes(tool);
}
