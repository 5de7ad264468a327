// The requests to Vyr that the menu over the page offers with one click, for each kind of element.
import type { ContextMenuContext } from '#shared/frame/element-selection.ts';
import { isVideoPlatformUrl } from '#shared/page/video-platforms.ts';
import { elementKindOf } from './selection-words.ts';

export interface AiSuggestion {
  id: string;
  /** Text keys: what the button says, and the request that it stands for. */
  label: string;
  request: string;
  /** The request waits for a word of the person's own before it is sent. */
  isOpenEnded: boolean;
}

export type SuggestionKind = keyof typeof OFFERED | 'other';

export function suggestionsFor(kind: SuggestionKind, options: { textRange?: boolean } = {}): AiSuggestion[] {
  if (options.textRange) return FOR_WORDS;
  return kind === 'other' ? FOR_OTHERS : OFFERED[kind];
}

/** What the menu's element counts as here. */
export function suggestionKindOf(context: ContextMenuContext): SuggestionKind {
  if (context.multi) return 'multi';
  const kind = elementKindOf(context.tagName);
  const { attributes } = context;
  if ('data-veskarune-embed' in attributes || kind === 'embed') {
    const address = attributes['data-embed-src'] ?? attributes.src ?? '';
    return isVideoPlatformUrl(address) ? 'video' : 'embed';
  }
  return KIND_OF_ELEMENT[kind] ?? 'other';
}

const TRANSLATE = suggestion('translate', true);
const FOR_WORDS = [suggestion('shorter'), suggestion('fixSpelling'), TRANSLATE];
const FOR_OTHERS = [suggestion('moreSpace'), suggestion('simplify'), suggestion('rewrite')];
const FOR_PLAYERS = [suggestion('fullWidth'), suggestion('roundCorners'), suggestion('addCaption')];

const OFFERED = {
  heading: [suggestion('punchier'), suggestion('asQuestion'), TRANSLATE],
  text: [suggestion('shorter'), suggestion('friendlier'), suggestion('asList'), TRANSLATE],
  button: [suggestion('clearerLabel'), suggestion('moreUrgent'), TRANSLATE],
  link: [suggestion('clearerLink'), suggestion('shorter'), TRANSLATE],
  list: [suggestion('addItem'), suggestion('shorterItems'), TRANSLATE],
  image: [suggestion('altText'), suggestion('roundCorners'), suggestion('fullWidth')],
  video: FOR_PLAYERS,
  embed: FOR_PLAYERS,
  field: [suggestion('clearerLabel'), suggestion('addPlaceholder'), suggestion('makeRequired')],
  table: [suggestion('addRow'), suggestion('addTotals'), suggestion('sortFirst')],
  multi: [suggestion('consistent'), suggestion('tighter'), suggestion('rewrite')],
};

/** By what people call the element. */
const KIND_OF_ELEMENT: Readonly<Record<string, SuggestionKind>> = {
  heading: 'heading',
  paragraph: 'text',
  text: 'text',
  quote: 'text',
  caption: 'text',
  button: 'button',
  link: 'link',
  list: 'list',
  listRow: 'list',
  picture: 'image',
  video: 'video',
  audio: 'embed',
  field: 'field',
  table: 'table',
  tableRow: 'table',
  cell: 'table',
};

function suggestion(id: string, isOpenEnded = false): AiSuggestion {
  return { id, label: `aiSuggestion.${id}`, request: `aiSuggestion.${id}.request`, isOpenEnded };
}
