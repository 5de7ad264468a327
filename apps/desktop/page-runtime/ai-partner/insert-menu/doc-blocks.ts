/**
 * Blocks of the page that are found by name: all that the menus over the page put into it, and a few more that only stand at
 * the caret.
 */
import type { FrameStringKey } from '#shared/frame/frame-strings.ts';
import {
  INSERTIONS,
  type Insertion,
  type InsertionName,
  type InsertionPage,
} from '#shared/frame/insertions.ts';
import { foldKindWord } from '#shared/page/making/element-kinds.ts';
import type { EditorAiBlock } from '#shared/telemetry/editor-ai.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import type { MenuIcon } from './look.ts';
import type { MenuSurface } from './state.ts';

export interface DocBlock {
  id: string;
  /** The key of its name. */
  name: FrameStringKey;
  words: readonly string[];
  icon: MenuIcon;
  run: Insertion['run'] | { puts: 'today' | 'person' };
  /** The pages that have a use for it; all when missing. */
  on?: readonly InsertionPage[];
  told?: EditorAiBlock;
}

/**
 * Those whose name or another word begins with the query. What is called so comes before others: by its name in the person's
 * language, or by its first word.
 */
export function docBlocksFor(query: string): DocBlock[] {
  const typed = asOneWord(query);
  // One letter says too little, but for a word such as "表".
  if (typed.length < 2 && !/\p{Script=Han}/u.test(typed)) return [];
  const isMeant = (word: string) => asOneWord(word).startsWith(typed) || typed === `${asOneWord(word)}s`;
  const isCalledSo = ({ name, words }: DocBlock) => isMeant(tr(name)) || isMeant(words[0]!);
  const found = DOC_BLOCKS.filter((block) => isCalledSo(block) || block.words.some(isMeant));
  const whole = query.trim().toLowerCase();
  const rank = (block: DocBlock) => (tr(block.name).toLowerCase() === whole ? 0 : isCalledSo(block) ? 1 : 2);
  return found.toSorted((a, b) => rank(a) - rank(b));
}

/** "To do" is "to-do", and "block quote" is "blockquote". */
function asOneWord(words: string): string {
  return foldKindWord(words).replace(/[\s-]+/g, '');
}

/** The query is all of a block's name, or of another word for it, and not just how a longer one begins. */
export function namesBlock(query: string): boolean {
  const typed = asOneWord(query);
  return DOC_BLOCKS.some(({ name, words }) => [tr(name), ...words].some((word) => asOneWord(word) === typed));
}

export function hasUseFor(surface: MenuSurface, { id, on }: DocBlock): boolean {
  if (surface === 'label') return LABEL_BLOCKS.includes(id);
  return !on || on.some((page) => SURFACES[page] === surface);
}

const SURFACES: Readonly<Record<InsertionPage, MenuSurface>> = {
  doc: 'doc',
  paged: 'doc',
  slides: 'deck',
  page: 'page',
};

/** Stand there before anything is typed. */
export const BASIC_BLOCKS: readonly string[] = [
  'heading1',
  'heading2',
  'bullets',
  'numbers',
  'checklist',
  'table',
  'picture',
  'quote',
];

/** For the words in a shape of a drawing. */
export const LABEL_BLOCKS: readonly string[] = ['today', 'people', 'emoji', 'symbols', 'equationinline'];

interface BlockLook extends Pick<DocBlock, 'words' | 'icon' | 'told'> {
  /** That of the insertion when missing. */
  id?: string;
}

/** In the order in which they are listed. */
const LOOKS: Readonly<Record<InsertionName, BlockLook>> = {
  heading1: { words: ['heading 1', 'h1', 'title'], icon: 'h1', told: 'heading' },
  heading2: { words: ['heading 2', 'h2', 'subheading'], icon: 'h2', told: 'heading' },
  heading3: { words: ['heading 3', 'h3'], icon: 'h3', told: 'heading' },
  bullets: { words: ['bulleted list', 'bullets', 'bullet list', 'list'], icon: 'bullets', told: 'list' },
  numbers: { words: ['numbered list', 'numbers', 'list'], icon: 'numbers', told: 'list' },
  checklist: { words: ['checklist', 'to-do list', 'todo', 'tasks', 'list'], icon: 'checklist', told: 'list' },
  quote: { words: ['quote', 'blockquote', 'citation'], icon: 'quote' },
  divider: {
    words: ['divider', 'line', 'horizontal line', 'rule', 'separator', 'hr'],
    icon: 'divider',
    told: 'divider',
  },
  table: { words: ['table', 'grid', 'rows', 'columns'], icon: 'table', told: 'table' },
  code: { words: ['code', 'code block', 'source code', 'pre'], icon: 'code', told: 'code' },
  equation: { words: ['equation', 'formula', 'math', 'tex', 'latex'], icon: 'equation' },
  inlineEquation: {
    id: 'equationinline',
    words: ['inline equation', 'equation in the line', 'inline formula', 'math'],
    icon: 'equation',
  },
  link: { words: ['link', 'url', 'web address', 'hyperlink'], icon: 'link' },
  picture: { words: ['picture', 'image', 'photo', 'upload'], icon: 'image', told: 'image' },
  video: { words: ['video', 'film', 'movie', 'youtube'], icon: 'video', told: 'video' },
  sound: { words: ['sound', 'audio', 'music', 'recording'], icon: 'audio' },
  button: { words: ['button', 'press'], icon: 'button' },
  drawing: {
    id: 'insertDrawing',
    words: ['drawing', 'draw', 'sketch', 'shapes', 'canvas'],
    icon: 'pen',
    told: 'drawing',
  },
  slides: { words: ['slides', 'presentation', 'deck'], icon: 'slides' },
  pageBreak: { words: ['page break', 'new page', 'break'], icon: 'break' },
  columnBreak: { words: ['column break', 'new column', 'break'], icon: 'break' },
  contents: { words: ['contents', 'table of contents', 'toc', 'outline'], icon: 'contents' },
  footnote: { words: ['footnote', 'note', 'reference'], icon: 'footnote' },
  caption: { words: ['caption', 'figure', 'label'], icon: 'caption' },
  cover: { words: ['cover', 'banner', 'title picture'], icon: 'cover' },
  header: { words: ['header', 'running head', 'top margin'], icon: 'header' },
  footer: { words: ['footer', 'bottom margin'], icon: 'footer' },
  pageNumbers: { words: ['page numbers', 'numbers'], icon: 'footer' },
  signatureLine: { words: ['signature line', 'sign here', 'signature'], icon: 'pen' },
  textField: { words: ['text field', 'field', 'input'], icon: 'field' },
  longField: { words: ['long answer', 'text area', 'field'], icon: 'field' },
  boxesField: { words: ['checkboxes', 'tick boxes', 'field'], icon: 'checklist' },
  choiceField: { words: ['multiple choice', 'radio buttons', 'choice', 'field'], icon: 'choice' },
  listField: { words: ['drop-down', 'dropdown', 'select', 'field'], icon: 'field' },
  dateField: { words: ['date field', 'calendar', 'field'], icon: 'date' },
  contactFields: { words: ['contact fields', 'name and e-mail', 'field'], icon: 'person' },
  addressUs: { words: ['address fields', 'field'], icon: 'field' },
  addressIntl: { words: ['address fields', 'field'], icon: 'field' },
  choiceChip: { words: ['state chip', 'status', 'priority'], icon: 'choice' },
  textBox: { words: ['text box', 'box'], icon: 'textBox' },
  arrow: { words: ['arrow', 'connector'], icon: 'arrow' },
  line: { words: ['line', 'connector'], icon: 'line' },
  elbowArrow: { words: ['elbow arrow', 'arrow', 'connector'], icon: 'elbow' },
  curvedArrow: { words: ['curved arrow', 'arrow', 'connector'], icon: 'curve' },
  characters: {
    id: 'symbols',
    words: ['symbols', 'special characters', 'sign', 'arrows'],
    icon: 'symbol',
  },
};

export const DOC_BLOCKS: readonly DocBlock[] = [
  ...(Object.keys(LOOKS) as InsertionName[]).map(
    (name): DocBlock => ({ id: name, name: `menus.${name}`, ...INSERTIONS[name], ...LOOKS[name] }),
  ),
  {
    id: 'today',
    name: 'toolDialogs.insertMenu.block.today',
    words: ['today', 'date', 'now'],
    icon: 'date',
    run: { puts: 'today' },
  },
  {
    id: 'people',
    name: 'toolDialogs.insertMenu.block.people',
    words: ['person', 'people', 'name', 'someone'],
    icon: 'person',
    run: { puts: 'person' },
    on: ['doc'],
  },
  {
    id: 'emoji',
    name: 'toolDialogs.insertMenu.block.emoji',
    words: ['emoji', 'smiley'],
    icon: 'smile',
    run: { ui: 'characters' },
  },
];
