// The commands of a document's menus, as they are found by typing.
import type { Translate } from '../../core/words/translate.ts';
import type { LookSection } from '../design/look-panel.tsx';
import { FORM_COMMANDS } from './form-menu.ts';
import { MEDIA_COMMANDS } from './media-menu.ts';
import type { MenuItem, MenuRun } from './menu-item.ts';
import { OBJECT_COMMANDS, shapeItems } from './object-menu.ts';

/** Menu, name and what it does; `menus.NAME` is its text and `menus.NAME.words` finds it too. */
const COMMANDS: [menu: string, name: string, run: MenuRun][] = [
  ['insert', 'table', { act: 'insertTable', value: '3x3' }],
  ['insert', 'link', { act: 'insertLink' }],
  ['insert', 'checklist', { act: 'insertChecklist' }],
  ['insert', 'bullets', { act: 'insertUnorderedList' }],
  ['insert', 'numbers', { act: 'insertOrderedList' }],
  ['insert', 'divider', { act: 'insertHorizontalRule' }],
  ['format', 'bold', { act: 'bold' }],
  ['format', 'italic', { act: 'italic' }],
  ['format', 'underline', { act: 'underline' }],
  ['format', 'strikethrough', { act: 'strikethrough' }],
  ['format', 'superscript', { act: 'superscript' }],
  ['format', 'subscript', { act: 'subscript' }],
  ['format', 'clear', { act: 'removeFormat' }],
  ['format', 'indent', { act: 'indent' }],
  ['format', 'outdent', { act: 'outdent' }],
  ['styles', 'title', { act: 'setBlockType', value: 'title' }],
  ['styles', 'subtitle', { act: 'setBlockType', value: 'subtitle' }],
  ['styles', 'heading1', { act: 'setBlockType', value: 'h1' }],
  ['styles', 'heading2', { act: 'setBlockType', value: 'h2' }],
  ['styles', 'heading3', { act: 'setBlockType', value: 'h3' }],
  ['styles', 'text', { act: 'setBlockType', value: 'p' }],
  ['styles', 'quote', { act: 'setBlockType', value: 'blockquote' }],
];

/** Only a document has suggestions, columns and page ends. */
const IN_DOCUMENTS: typeof COMMANDS = [
  ['insert', 'pageBreak', { act: 'insertBreak', value: 'page' }],
  ['insert', 'columnBreak', { act: 'insertBreak', value: 'column' }],
  ['format', 'oneColumn', { act: 'docColumns', value: '{"count":1}' }],
  ['format', 'twoColumns', { act: 'docColumns', value: '{"count":2}' }],
  ['format', 'threeColumns', { act: 'docColumns', value: '{"count":3}' }],
  ['format', 'columnLine', { act: 'docColumns', value: '{"rule":true}' }],
  ['format', 'noColumnLine', { act: 'docColumns', value: '{"rule":false}' }],
  ['format', 'narrowColumnGap', { act: 'docColumns', value: '{"gap":"0.25in"}' }],
  ['format', 'columnGap', { act: 'docColumns', value: '{"gap":"0.5in"}' }],
  ['format', 'wideColumnGap', { act: 'docColumns', value: '{"gap":"0.75in"}' }],
  ['insert', 'cover', { act: 'insertDocCover' }],
  ['insert', 'contents', { act: 'insertContents' }],
  ['insert', 'footnote', { act: 'insertFootnote' }],
  ['insert', 'caption', { act: 'insertCaption' }],
  ['format', 'lineNumbers', { act: 'docLineNumbers', value: 'continuous' }],
  ['format', 'lineNumbersByPage', { act: 'docLineNumbers', value: 'page' }],
  ['format', 'noLineNumbers', { act: 'docLineNumbers', value: 'off' }],
  ['format', 'objectInLine', { act: 'docObjectFlow', value: 'inline' }],
  ['format', 'objectLeft', { act: 'docObjectFlow', value: 'wrap-left' }],
  ['format', 'objectRight', { act: 'docObjectFlow', value: 'wrap-right' }],
  ['format', 'objectAlone', { act: 'docObjectFlow', value: 'break' }],
  ['format', 'objectStart', { act: 'docObjectAlign', value: 'left' }],
  ['format', 'objectMiddle', { act: 'docObjectAlign', value: 'center' }],
  ['format', 'objectEnd', { act: 'docObjectAlign', value: 'right' }],
  ['view', 'ruler', { pref: 'ruler' }],
  ['view', 'liveCount', { pref: 'liveWordCount' }],
  ['view', 'linkedLook', { pref: 'linkedLook' }],
  ['view', 'wordCount', { ui: 'wordCount' }],
  ['review', 'suggesting', { toggle: 'suggesting' }],
  ['review', 'acceptAll', { act: 'docResolveSuggestions', value: '{"ids":[],"accept":true}' }],
  ['review', 'rejectAll', { act: 'docResolveSuggestions', value: '{"ids":[],"accept":false}' }],
];

/** Only pages have numbers, and margins for a header. */
const IN_PAGES: typeof COMMANDS = [
  ['insert', 'pageNumbers', { act: 'docPageNumbers', value: '{"add":true,"align":"center"}' }],
  ['insert', 'header', { act: 'insertRunningHeader' }],
  ['insert', 'footer', { act: 'insertRunningFooter' }],
  ['format', 'pagesInDigits', { act: 'docPageNumbers', value: '{"format":"decimal"}' }],
  ['format', 'pagesInRoman', { act: 'docPageNumbers', value: '{"format":"roman"}' }],
  ['format', 'pagesInLetters', { act: 'docPageNumbers', value: '{"format":"alpha"}' }],
  ['format', 'pagesRestart', { act: 'docPageNumbers', value: '{"numbering":"restart"}' }],
  ['format', 'pagesContinue', { act: 'docPageNumbers', value: '{"numbering":"continue"}' }],
  ['format', 'firstPageBare', { act: 'docPageNumbers', value: '{"firstPage":false}' }],
  ['format', 'firstPageNumbered', { act: 'docPageNumbers', value: '{"firstPage":true}' }],
];

export type DocumentDialogName =
  'pageSetup' | 'bookmark' | 'reference' | 'watermark' | 'fileChip' | 'placeChip' | 'placeholderChip';

/** What the shell does itself. */
export interface MenuDoors {
  undo(): void;
  redo(): void;
  find(): void;
  openFile(): void;
  shortcuts(): void;
  source(): void;
  preview(): void;
  addTab?(): void;
  isDocument: boolean;
  /** A document that is laid out in pages. */
  isPaged: boolean;
  /** The dialogs that this page has a use for. */
  dialogs: readonly DocumentDialogName[];
  openDialog(name: DocumentDialogName): void;
  openLook?(section: LookSection): void;
}

type Door = [menu: string, name: string, call: (() => void) | undefined, isOffered: boolean];

export function documentMenus(t: Translate, canEdit: boolean, doors: MenuDoors): MenuItem[] {
  const { openLook, isDocument, isPaged } = doors;
  const commands = [
    ...COMMANDS,
    ...MEDIA_COMMANDS,
    ...FORM_COMMANDS,
    ...OBJECT_COMMANDS,
    ...(isDocument ? IN_DOCUMENTS : []),
    ...(isPaged ? IN_PAGES : []),
  ];
  const own: Door[] = [
    ['edit', 'undo', doors.undo, canEdit],
    ['edit', 'redo', doors.redo, canEdit],
    ['edit', 'find', doors.find, true],
    ['insert', 'tab', doors.addTab, canEdit],
    ...doors.dialogs.map(
      (name): Door => [name === 'pageSetup' ? 'file' : 'insert', name, () => doors.openDialog(name), canEdit],
    ),
    ['format', 'design', openLook && (() => openLook('design')), canEdit],
    ['format', 'colours', openLook && (() => openLook('colours')), canEdit],
    ['file', 'openFile', doors.openFile, true],
    ['view', 'source', doors.source, true],
    ['view', 'preview', doors.preview, true],
    ['help', 'shortcuts', doors.shortcuts, true],
  ];
  const item = (menu: string, name: string, run: MenuRun, isOffered: boolean): MenuItem => ({
    id: `${menu}.${name}`,
    label: t(`menus.${name}`),
    path: [t(`menus.menu.${menu}`)],
    keywords: t(`menus.${name}.words`, { defaultValue: ' ' }),
    disabled: !isOffered,
    run,
  });
  return [
    ...commands.map(([menu, name, run]) => item(menu, name, run, canEdit)),
    ...shapeItems(t, canEdit),
    ...own.flatMap(([menu, name, call, isOffered]) => (call ? [item(menu, name, { call }, isOffered)] : [])),
  ];
}
