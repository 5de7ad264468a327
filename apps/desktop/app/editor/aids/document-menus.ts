// The commands of a document's menus, as they are found by typing.
import type { Translate } from '../../core/words/translate.ts';
import type { LookSection } from '../design/look-panel.tsx';
import type { MenuItem, MenuRun } from './menu-item.ts';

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

/** Only a document knows suggestions. */
const REVIEW: typeof COMMANDS = [
  ['review', 'suggesting', { toggle: 'suggesting' }],
  ['review', 'acceptAll', { act: 'docResolveSuggestions', value: '{"ids":[],"accept":true}' }],
  ['review', 'rejectAll', { act: 'docResolveSuggestions', value: '{"ids":[],"accept":false}' }],
];

/**
 * A name here is also the name of a menu item: 'watermark' becomes the item 'insert.watermark'
 * with the text 'menus.watermark', so a new name needs its words too.
 */
export type DocumentDialogName = 'watermark' | 'fileChip' | 'placeChip' | 'placeholderChip';

/** What the shell does itself. */
export interface MenuDoors {
  /**
   * Most of these functions are handed on by themselves, detached from this object, so they can't
   * rely on `this` being the doors.
   */
  undo(): void;
  redo(): void;
  find(): void;
  openFile(): void;
  shortcuts(): void;
  source(): void;
  preview(): void;
  /**
   * A shell that leaves this out gets no item for it at all, not a disabled one.
   */
  addTab?(): void;
  /**
   * Decides whether the review commands are listed.
   */
  isDocument: boolean;
  /** The dialogs that this page has a use for. */
  dialogs: readonly DocumentDialogName[];
  openDialog(name: DocumentDialogName): void;
  openLook?(section: LookSection): void;
}

/**
 * The last two parts act differently: without a call the item is left out, while isOffered being
 * false keeps it in the list but disabled.
 */
type Door = [menu: string, name: string, call: (() => void) | undefined, isOffered: boolean];

/**
 * Turns two kinds of entry into one flat list: commands that the page carries out, and doors that
 * the shell opens. Commands come first, then the review ones for a document, then the doors.
 * Without canEdit the editing items stay findable but disabled, while finding, opening a file, the
 * views and the shortcuts still work.
 */
export function documentMenus(t: Translate, canEdit: boolean, doors: MenuDoors): MenuItem[] {
  // Held in a constant so that the check for its presence still counts for the type inside the
  // later callbacks.
  const { openLook } = doors;
  const own: Door[] = [
    ['edit', 'undo', doors.undo, canEdit],
    ['edit', 'redo', doors.redo, canEdit],
    ['edit', 'find', doors.find, true],
    ['insert', 'tab', doors.addTab, canEdit],
    ...doors.dialogs.map((name): Door => ['insert', name, () => doors.openDialog(name), canEdit]),
    ['format', 'design', openLook && (() => openLook('design')), canEdit],
    ['format', 'colours', openLook && (() => openLook('colours')), canEdit],
    ['file', 'openFile', doors.openFile, true],
    ['view', 'source', doors.source, true],
    ['view', 'preview', doors.preview, true],
    ['help', 'shortcuts', doors.shortcuts, true],
  ];
  // The id joins menu and name, so a name may come back in another menu but not twice in the same
  // one. Where no extra search words exist, a single blank is the default.
  const item = (menu: string, name: string, run: MenuRun, isOffered: boolean): MenuItem => ({
    id: `${menu}.${name}`,
    label: t(`menus.${name}`),
    path: [t(`menus.menu.${menu}`)],
    keywords: t(`menus.${name}.words`, { defaultValue: ' ' }),
    disabled: !isOffered,
    run,
  });
  // Each command depends on canEdit alone, whereas a door brings its own answer.
  return [
    ...[...COMMANDS, ...(doors.isDocument ? REVIEW : [])].map(([menu, name, run]) =>
      item(menu, name, run, canEdit),
    ),
    ...own.flatMap(([menu, name, call, isOffered]) => (call ? [item(menu, name, { call }, isOffered)] : [])),
  ];
}
