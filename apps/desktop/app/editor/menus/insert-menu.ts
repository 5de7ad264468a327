import { CANVAS_COMMANDS } from '#shared/frame/canvas-commands.ts';
import { SHORTCUTS } from '#shared/frame/shortcuts.ts';
import { type MenuPart, WITH_TEXT } from './menu-part.ts';

/** A sheet takes charts and formulas only, which its own bar offers. */
export const INSERT_MENU: readonly MenuPart[] = [
  {
    menu: 'insert',
    on: WITH_TEXT,
    rows: [
      ['picture', { act: 'insertImage' }],
      ['table', { act: 'insertTable', value: '3x3' }],
      ['link', { act: 'insertLink' }, SHORTCUTS.link],
    ],
  },
  {
    menu: 'insert',
    under: 'media',
    on: WITH_TEXT,
    rows: [
      ['video', { act: 'insertVideo' }],
      ['sound', { act: 'insertAudio' }],
      ['button', { act: 'insertButton' }],
    ],
  },
  {
    menu: 'insert',
    under: 'drawn',
    on: ['doc', 'slides', 'page'],
    rows: [
      ['drawing', { act: CANVAS_COMMANDS.insertDrawing }],
      ['textBox', { act: CANVAS_COMMANDS.insertTextBox }],
      ['arrow', { act: CANVAS_COMMANDS.insertLine, value: 'arrow' }],
      ['line', { act: CANVAS_COMMANDS.insertLine, value: 'line' }],
      ['elbowArrow', { act: CANVAS_COMMANDS.insertLine, value: 'elbow' }],
      ['curvedArrow', { act: CANVAS_COMMANDS.insertLine, value: 'curve' }],
    ],
  },
  {
    menu: 'insert',
    under: 'lists',
    on: WITH_TEXT,
    rows: [
      ['checklist', { act: 'insertChecklist' }],
      ['bullets', { act: 'insertUnorderedList' }],
      ['numbers', { act: 'insertOrderedList' }],
    ],
  },
  {
    menu: 'insert',
    under: 'form',
    on: WITH_TEXT,
    rows: [
      ['textField', { act: 'insertInput' }],
      ['longField', { act: 'insertTextarea' }],
      ['boxesField', { act: 'insertCheckbox' }],
      ['choiceField', { act: 'insertRadio' }],
      ['listField', { act: 'insertDropdown' }],
      ['dateField', { act: 'insertDatePicker' }],
      ['contactFields', { act: 'insertContactFields' }],
      ['addressUs', { act: 'insertAddressUS' }],
      ['addressIntl', { act: 'insertAddressIntl' }],
    ],
  },
  {
    menu: 'insert',
    on: WITH_TEXT,
    rows: [
      ['equation', { ui: 'equation' }],
      ['inlineEquation', { ui: 'inlineEquation' }],
      ['characters', { ui: 'characters' }],
      ['divider', { act: 'insertHorizontalRule' }],
    ],
  },
  {
    menu: 'insert',
    on: ['doc'],
    rows: [
      ['cover', { act: 'insertDocCover' }],
      ['contents', { act: 'insertContents' }],
      ['footnote', { act: 'insertFootnote' }],
      ['caption', { act: 'insertCaption' }],
      ['signatureLine', { act: 'insertSignatureLine' }],
      ['slides', { act: CANVAS_COMMANDS.insertPresentation }],
    ],
  },
  { menu: 'insert', on: ['page'], rows: [['slides', { act: CANVAS_COMMANDS.insertPresentation }]] },
  {
    menu: 'insert',
    under: 'breaks',
    on: ['doc'],
    rows: [
      ['pageBreak', { act: 'insertBreak', value: 'page' }],
      ['columnBreak', { act: 'insertBreak', value: 'column' }],
    ],
  },
  {
    menu: 'insert',
    under: 'margins',
    on: ['paged'],
    rows: [
      ['header', { act: 'insertRunningHeader' }],
      ['footer', { act: 'insertRunningFooter' }],
      ['pageNumbers', { act: 'docPageNumbers', value: '{"add":true,"align":"center"}' }],
    ],
  },
  { menu: 'insert', rows: [['comment', { act: 'comment' }, SHORTCUTS.comment]] },
];
