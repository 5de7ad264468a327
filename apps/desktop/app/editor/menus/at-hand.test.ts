/*
 * Checks which menu commands have something to act on, from a made-up state of the page. The state
 * goes through thingsAtHand, its words go into documentMenus, and the tests read isIdle from the
 * resulting items. The last group leaves the things out, so nothing is idle, and checks the search
 * with the English texts instead.
 */
import { expect, test } from 'vitest';
import texts from '../../i18n/en/menus.json' with { type: 'json' };
import type { PageState } from '../reports/page-state.ts';
import { thingsAtHand } from './at-hand.ts';
import { documentMenus, type MenuDoors } from './document-menus.ts';
import { searchMenus } from './menu-item.ts';

const DOORS = { kind: 'doc', dialogs: [] as readonly string[], hasForm: false } as MenuDoors;

// In the web page's text, editing without doc means the place is untold, so a table is assumed;
// its paragraph does tell that it isn't numbered, so restartList stays idle.
test.each<[where: string, formatting: object, markup: string | null, can: string]>([
  ['in a paragraph', { editing: 'p', doc: { list: null } }, null, ''],
  ['in a numbered list', { editing: 'p', doc: { list: 'ol' } }, null, 'restartList'],
  ['in a table', { editing: 'p', doc: { list: null, cell: {} } }, null, 'deleteRow'],
  ['at a picture', { editing: 'p', doc: { list: null } }, '<img src="a">', 'cropPicture deleteObject'],
  ['at a film', {}, '<video src="a"></video>', 'deleteObject'],
  ['in the text of a web page', { editing: 'p', paragraph: { isNumbered: false } }, null, 'deleteRow'],
  [
    'in a numbered list of one',
    { editing: 'li', paragraph: { isNumbered: true } },
    null,
    'deleteRow restartList',
  ],
])('%s, what has nothing to act on can’t be pressed', (_, formatting, markup, can) => {
  // A null markup stays null here, which matters: thingsAtHand takes anything but null for a
  // selected object.
  const selected = markup && { outerHTML: markup };
  const things = thingsAtHand({ formatting, selected } as unknown as PageState);
  const rows = documentMenus((key) => key, true, DOORS, undefined, things);
  const pressed = rows.filter(({ isIdle }) => !isIdle).map(({ id }) => id.split('.')[1]!);
  // The filter keeps this order, so the expected names have to be written in it, too.
  // fieldSettings is expected nowhere: forms are judged by the doors' hasForm, which is false.
  const asked = ['cropPicture', 'deleteObject', 'deleteRow', 'fieldSettings', 'restartList'];
  expect(asked.filter((name) => pressed.includes(name)).join(' ')).toBe(can);
});

test.each<[what: string, kind: 'slides' | 'doc', markup: string | null, canList: boolean]>([
  ['nothing', 'slides', null, false],
  ['a picture', 'slides', '<div data-lumivex-box><img src="a"></div>', false],
  ['an empty box', 'slides', '<div data-lumivex-box><p></p></div>', true],
  ['a shape', 'slides', '<div data-lx-shape="oval"><svg></svg><div data-lx-shape-text=""></div></div>', true],
  ['a new box, open for writing,', 'slides', '<div data-lumivex-box class="open"></div>', true],
  ['words', 'slides', '<div data-lumivex-box>Rivers</div>', true],
  ['nothing', 'doc', null, true],
])(
  'with %s selected (%s), a list can only be begun where there is a line for it',
  (_, kind, markup, canList) => {
    const selected = markup && { outerHTML: markup, cssSelector: '#it' };
    // Only the new box has "open" in its markup. Its caret is then at the selected element's own
    // selector, which makes up for the missing line and words.
    const formatting = markup?.includes('open') ? { editing: '#it' } : null;
    const page = { formatting, selected, count: markup ? 1 : 0 };
    const things = thingsAtHand(page as unknown as PageState);
    const rows = documentMenus((key) => key, true, { ...DOORS, kind }, undefined, things);
    const idle = rows.filter(({ isIdle }) => isIdle).map(({ id }) => id);
    // The id goes into both sides of the comparison, so a failure names the command.
    for (const id of ['insert.checklist', 'insert.bullets', 'format.bold', 'format.title'])
      expect([id, idle.includes(id)]).toEqual([id, !canList]);
  },
);

test.each([
  ['quiz', 'choiceField'],
  ['survey', 'choiceField'],
  ['poll', 'choiceField'],
  ['signature', 'signatureLine'],
  ['flowchart', 'drawing'],
  ['todo', 'checklist'],
  ['portrait', 'pageSetup'],
  ['add comment', 'comment'],
  ['add table', 'table'],
  ['bullets', 'bullets'],
])('people who look for “%s” find %s', (query, name) => {
  const english = (key: string) => (texts as Record<string, string>)[key] ?? '';
  // pageSetup has to be among the dialogs, or its row is left out and "portrait" can't find it.
  const rows = documentMenus(english, true, { ...DOORS, dialogs: ['pageSetup'], openDialog() {} } as MenuDoors);
  expect(searchMenus(rows, query).map(({ id }) => id.split('.')[1])).toContain(name);
});
