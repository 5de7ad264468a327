/**
 * What can be put into a page, with the command that does it and the pages that have a use for it. The menus over a page, the
 * insert palette and the menu that "/" opens within the page all offer these, each under its name in the menus: "menus.NAME".
 */
import { CANVAS_COMMANDS } from './canvas-commands.ts';
import type { DocUiRequest } from './doc-ui-message.ts';
import type { CommandName } from './toolbar-action.ts';

/** "paged": a document that is laid out in pages. */
export type InsertionPage = 'doc' | 'paged' | 'slides' | 'page';

export interface Insertion {
  /** A command of the page, or something that the shell opens. */
  run: { act: CommandName; value?: string } | { ui: DocUiRequest };
  on: readonly InsertionPage[];
}

const TEXT: readonly InsertionPage[] = ['doc', 'slides', 'page'];

export const INSERTIONS = {
  heading1: on(TEXT, 'setBlockType', 'h1'),
  heading2: on(TEXT, 'setBlockType', 'h2'),
  heading3: on(TEXT, 'setBlockType', 'h3'),
  quote: on(TEXT, 'setBlockType', 'blockquote'),
  code: on(TEXT, 'setBlockType', 'pre'),

  checklist: on(TEXT, 'insertChecklist'),
  bullets: on(TEXT, 'insertUnorderedList'),
  numbers: on(TEXT, 'insertOrderedList'),

  picture: on(TEXT, 'insertImage'),
  table: on(TEXT, 'insertTable', '3x3'),
  link: on(TEXT, 'insertLink'),
  divider: on(TEXT, 'insertHorizontalRule'),
  video: on(TEXT, 'insertVideo'),
  sound: on(TEXT, 'insertAudio'),
  button: on(TEXT, 'insertButton'),

  drawing: on(TEXT, CANVAS_COMMANDS.insertDrawing),
  textBox: on(TEXT, CANVAS_COMMANDS.insertTextBox),
  arrow: on(TEXT, CANVAS_COMMANDS.insertLine, 'arrow'),
  line: on(TEXT, CANVAS_COMMANDS.insertLine, 'line'),
  elbowArrow: on(TEXT, CANVAS_COMMANDS.insertLine, 'elbow'),
  curvedArrow: on(TEXT, CANVAS_COMMANDS.insertLine, 'curve'),
  slides: on(['doc', 'page'], CANVAS_COMMANDS.insertPresentation),

  equation: { run: { ui: 'equation' }, on: TEXT },
  inlineEquation: { run: { ui: 'inlineEquation' }, on: TEXT },
  characters: { run: { ui: 'characters' }, on: TEXT },

  textField: on(TEXT, 'insertInput'),
  longField: on(TEXT, 'insertTextarea'),
  boxesField: on(TEXT, 'insertCheckbox'),
  choiceField: on(TEXT, 'insertRadio'),
  listField: on(TEXT, 'insertDropdown'),
  dateField: on(TEXT, 'insertDatePicker'),
  contactFields: on(TEXT, 'insertContactFields'),
  addressUs: on(TEXT, 'insertAddressUS'),
  addressIntl: on(TEXT, 'insertAddressIntl'),

  choiceChip: on(['doc'], 'docInsertChip', '{"kind":"choice"}'),
  cover: on(['doc'], 'insertDocCover'),
  contents: on(['doc'], 'insertContents'),
  footnote: on(['doc'], 'insertFootnote'),
  caption: on(['doc'], 'insertCaption'),
  signatureLine: on(['doc'], 'insertSignatureLine'),
  pageBreak: on(['doc'], 'insertBreak', 'page'),
  columnBreak: on(['doc'], 'insertBreak', 'column'),
  header: on(['paged'], 'insertRunningHeader'),
  footer: on(['paged'], 'insertRunningFooter'),
  pageNumbers: on(['paged'], 'docPageNumbers', '{"add":true,"align":"center"}'),
} satisfies Record<string, Insertion>;

export type InsertionName = keyof typeof INSERTIONS;

function on(pages: readonly InsertionPage[], act: CommandName, value?: string): Insertion {
  return { run: { act, ...(value !== undefined && { value }) }, on: pages };
}
