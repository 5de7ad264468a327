/**
 * Blocks of the page that are found by name, and how each is put in: by a command of the frame, or by something that the shell
 * opens.
 */
import type { DocUiRequest } from '#shared/frame/doc-ui-message.ts';
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { foldKindWord } from '#shared/page/making/element-kinds.ts';
import type { EditorAiBlock } from '#shared/telemetry/editor-ai.ts';
import type { MenuIcon } from './look.ts';
import type { MenuSurface } from './state.ts';

export interface DocBlock {
  /** Its text stands under "toolDialogs.insertMenu.block." and this. */
  id: string;
  words: readonly string[];
  icon: MenuIcon;
  run: ToolbarAction | { ui: DocUiRequest } | { text: () => string };
  /** Where it can stand; anywhere when missing. */
  on?: readonly MenuSurface[];
  told?: EditorAiBlock;
}

/** Those that have a word which begins with the query; their own names, which stand first, come before others. */
export function docBlocksFor(query: string): DocBlock[] {
  const folded = foldKindWord(query.replace(/\s/g, ' '));
  // One letter says too little.
  if (folded.length < 2) return [];
  const found = DOC_BLOCKS.map((block) => ({
    block,
    at: block.words.findIndex((word) => foldKindWord(word).startsWith(folded)),
  }));
  return found
    .filter(({ at }) => at >= 0)
    .sort((a, b) => Math.min(a.at, 1) - Math.min(b.at, 1))
    .map(({ block }) => block);
}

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

const TEXT: readonly MenuSurface[] = ['doc', 'deck', 'page'];
const DOC: readonly MenuSurface[] = ['doc'];
const FORMS: readonly MenuSurface[] = ['doc', 'page'];

const type = (value: string): ToolbarAction => ({ command: 'setBlockType', value });

export const DOC_BLOCKS: readonly DocBlock[] = [
  { id: 'heading1', words: ['heading 1', 'h1', 'title'], icon: 'h1', run: type('h1'), told: 'heading' },
  { id: 'heading2', words: ['heading 2', 'h2', 'subheading'], icon: 'h2', run: type('h2'), told: 'heading' },
  { id: 'heading3', words: ['heading 3', 'h3'], icon: 'h3', run: type('h3'), told: 'heading' },
  {
    id: 'bullets',
    words: ['bulleted list', 'bullets', 'list'],
    icon: 'bullets',
    run: { command: 'insertUnorderedList' },
    told: 'list',
  },
  {
    id: 'numbers',
    words: ['numbered list', 'numbers', 'list'],
    icon: 'numbers',
    run: { command: 'insertOrderedList' },
    told: 'list',
  },
  {
    id: 'checklist',
    words: ['checklist', 'to-do list', 'todo', 'tasks', 'list'],
    icon: 'checklist',
    run: { command: 'insertChecklist' },
    told: 'list',
  },
  { id: 'quote', words: ['quote', 'blockquote', 'citation'], icon: 'quote', run: type('blockquote') },
  {
    id: 'divider',
    words: ['divider', 'line', 'rule', 'separator', 'hr'],
    icon: 'divider',
    run: { command: 'insertHorizontalRule' },
    told: 'divider',
  },
  {
    id: 'table',
    words: ['table', 'grid', 'rows', 'columns'],
    icon: 'table',
    run: { command: 'insertTable', value: '3x3' },
    told: 'table',
  },
  { id: 'code', words: ['code', 'source code', 'pre'], icon: 'code', run: type('pre'), told: 'code' },
  {
    id: 'equation',
    words: ['equation', 'formula', 'math', 'tex', 'latex'],
    icon: 'equation',
    run: { ui: 'equation' },
    on: TEXT,
  },
  {
    id: 'equationinline',
    words: ['inline equation', 'equation in the line', 'inline formula', 'math'],
    icon: 'equation',
    run: { ui: 'inlineEquation' },
  },
  {
    id: 'link',
    words: ['link', 'url', 'web address', 'hyperlink'],
    icon: 'link',
    run: { command: 'insertLink' },
  },
  {
    id: 'picture',
    words: ['picture', 'image', 'photo', 'upload'],
    icon: 'image',
    run: { command: 'insertImage' },
    told: 'image',
  },
  {
    id: 'video',
    words: ['video', 'film', 'movie', 'youtube'],
    icon: 'video',
    run: { command: 'insertVideo' },
    told: 'video',
  },
  {
    id: 'insertDrawing',
    words: ['drawing', 'draw', 'sketch', 'shapes', 'canvas'],
    icon: 'pen',
    run: { command: 'insertDrawing' },
    told: 'drawing',
  },
  {
    id: 'pagebreak',
    words: ['page break', 'new page', 'break'],
    icon: 'break',
    run: { command: 'insertBreak', value: 'page' },
    on: DOC,
  },
  {
    id: 'columnbreak',
    words: ['column break', 'new column', 'break'],
    icon: 'break',
    run: { command: 'insertBreak', value: 'column' },
    on: DOC,
  },
  {
    id: 'contents',
    words: ['contents', 'table of contents', 'toc', 'outline'],
    icon: 'contents',
    run: { command: 'insertContents' },
    on: DOC,
  },
  {
    id: 'footnote',
    words: ['footnote', 'note', 'reference'],
    icon: 'footnote',
    run: { command: 'insertFootnote' },
    on: DOC,
  },
  {
    id: 'signature',
    words: ['signature line', 'sign here', 'signature'],
    icon: 'pen',
    run: { command: 'insertSignatureLine' },
    on: DOC,
  },
  {
    id: 'textfield',
    words: ['text field', 'field', 'input'],
    icon: 'field',
    run: { command: 'insertInput' },
    on: FORMS,
  },
  {
    id: 'longfield',
    words: ['long answer', 'text area', 'field'],
    icon: 'field',
    run: { command: 'insertTextarea' },
    on: FORMS,
  },
  {
    id: 'boxesfield',
    words: ['checkboxes', 'tick boxes', 'field'],
    icon: 'checklist',
    run: { command: 'insertCheckbox' },
    on: FORMS,
  },
  {
    id: 'choicefield',
    words: ['multiple choice', 'radio buttons', 'choice', 'field'],
    icon: 'choice',
    run: { command: 'insertRadio' },
    on: FORMS,
  },
  {
    id: 'listfield',
    words: ['drop-down', 'dropdown', 'select', 'field'],
    icon: 'field',
    run: { command: 'insertDropdown' },
    on: FORMS,
  },
  {
    id: 'datefield',
    words: ['date field', 'calendar', 'field'],
    icon: 'date',
    run: { command: 'insertDatePicker' },
    on: FORMS,
  },
  { id: 'today', words: ['today', 'date', 'now'], icon: 'date', run: { text: today } },
  {
    id: 'people',
    words: ['person', 'people', 'name', 'someone'],
    icon: 'person',
    run: { command: 'docInsertChip', value: 'person' },
    on: ['doc', 'label'],
  },
  { id: 'emoji', words: ['emoji', 'smiley'], icon: 'smile', run: { ui: 'characters' } },
  {
    id: 'symbols',
    words: ['symbols', 'special characters', 'sign', 'arrows'],
    icon: 'symbol',
    run: { ui: 'characters' },
  },
];

/** In the language of the page. */
function today(): string {
  const { lang } = document.documentElement;
  const written = (locale?: string) => new Date().toLocaleDateString(locale, { dateStyle: 'long' });
  try {
    return written(lang || undefined);
  } catch {
    // A page can name a language that there isn't.
    return written();
  }
}
