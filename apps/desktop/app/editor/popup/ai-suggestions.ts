// The requests to Vyr that the menu over the page offers with one click, for each kind of element.
import type { ContextMenuContext } from '#shared/frame/element-selection.ts';
import { isVideoPlatformUrl } from '#shared/page/video-platforms.ts';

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
  const tag = context.tagName.toLowerCase();
  const { attributes } = context;
  if ('data-veskarune-embed' in attributes || tag === 'iframe') {
    const address = attributes['data-embed-src'] ?? attributes.src ?? '';
    return isVideoPlatformUrl(address) ? 'video' : 'embed';
  }
  return KIND_OF_TAG[tag] ?? 'other';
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

const KIND_OF_TAG: Readonly<Record<string, SuggestionKind>> = {
  h1: 'heading',
  h2: 'heading',
  h3: 'heading',
  h4: 'heading',
  h5: 'heading',
  h6: 'heading',
  p: 'text',
  span: 'text',
  blockquote: 'text',
  figcaption: 'text',
  dd: 'text',
  dt: 'text',
  button: 'button',
  a: 'link',
  ul: 'list',
  ol: 'list',
  li: 'list',
  img: 'image',
  picture: 'image',
  video: 'video',
  audio: 'embed',
  input: 'field',
  textarea: 'field',
  select: 'field',
  table: 'table',
  tr: 'table',
  td: 'table',
  th: 'table',
};

function suggestion(id: string, isOpenEnded = false): AiSuggestion {
  return { id, label: `aiSuggestion.${id}`, request: `aiSuggestion.${id}.request`, isOpenEnded };
}
