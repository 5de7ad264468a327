import { CANVAS_COMMANDS } from '#shared/frame/canvas-commands.ts';
import { SHORTCUTS } from '#shared/frame/shortcuts.ts';
import type { DocumentDialogName } from './document-menus.ts';
import { type MenuPart, type MenuRow, WITH_TEXT } from './menu-part.ts';

/**
 * What is wanted often stands in the menu itself, which fits in a low window. `own` has the rows of what the shell puts in
 * by itself, as far as this page has a use for them. A sheet takes charts and formulas only, which its own bar offers.
 */
export function insertMenu(own: (...names: ('tab' | DocumentDialogName)[]) => MenuRow[]): MenuPart[] {
  return [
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
      under: 'chips',
      on: ['doc'],
      rows: [
        ...own('fileChip', 'placeChip', 'placeholderChip'),
        ['choiceChip', { act: 'docInsertChip', value: '{"kind":"choice"}' }],
      ],
    },
    {
      menu: 'insert',
      under: 'signs',
      on: WITH_TEXT,
      rows: [
        ['equation', { ui: 'equation' }],
        ['inlineEquation', { ui: 'inlineEquation' }],
        ['characters', { ui: 'characters' }],
      ],
    },
    {
      menu: 'insert',
      on: ['doc'],
      rows: [
        ['cover', { act: 'insertDocCover' }],
        ['contents', { act: 'insertContents' }],
        ['footnote', { act: 'insertFootnote' }],
        DIVIDER,
      ],
    },
    { menu: 'insert', on: ['slides', 'page'], rows: [DIVIDER] },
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
        ...own('watermark'),
      ],
    },
    {
      menu: 'insert',
      under: 'marks',
      on: ['doc'],
      rows: [['caption', { act: 'insertCaption' }], ...own('bookmark', 'reference')],
    },
    { menu: 'insert', rows: [['comment', { act: 'comment' }, SHORTCUTS.comment], ...own('tab')] },
    {
      menu: 'insert',
      under: 'more',
      on: WITH_TEXT,
      rows: [
        ['video', { act: 'insertVideo' }],
        ['sound', { act: 'insertAudio' }],
        ['button', { act: 'insertButton' }],
      ],
    },
    {
      menu: 'insert',
      under: 'more',
      on: ['doc'],
      rows: [['signatureLine', { act: 'insertSignatureLine' }], SLIDES],
    },
    { menu: 'insert', under: 'more', on: ['page'], rows: [SLIDES] },
  ];
}

const DIVIDER: MenuRow = ['divider', { act: 'insertHorizontalRule' }];
const SLIDES: MenuRow = ['slides', { act: CANVAS_COMMANDS.insertPresentation }];
