/*
 * Checks how commands are found by typing and what each form of them does. The search runs over
 * small menus written as lines of text; the forms run against recorders that put every call into
 * one list, so its order is checked as well.
 */
import { expect, test, vi } from 'vitest';
import { type MenuItem, type MenuRun, provideDocumentTools, runMenuItem, searchMenus } from './menu-item.ts';

/** "Insert > Table: grid" is an item with its path and keywords; "!" in front disables it. Its label is its id. */
function items(...lines: string[]): MenuItem[] {
  return lines.map((line) => {
    // "!Insert > Table note" becomes the label "Table note" under the path "Insert", disabled;
    // without ": " the keywords stay undefined.
    const [place = '', keywords] = line.replace('!', '').split(': ');
    const path = place.split(' > ');
    const label = path.pop()!;
    return { id: label, label, path, keywords, disabled: line.startsWith('!'), run: { call() {} } };
  });
}

const MENUS = items(
  'Insert > Table: grid cells',
  'Insert > Table of contents',
  'Format > Table > Borders',
  'Format > Café look',
  'Tools > Word count',
  '!Insert > Table note',
);

// For "table", the item Table gets 30 + 40 points, Table of contents 40, and Borders 8 through its
// path, each less a hundredth per letter of the label. Every word has to match somewhere, so
// "table xyz" finds nothing.
test.each([
  ['table', 'Table, Table of contents, Borders'],
  ['  TABLE   con ', 'Table of contents'],
  ['grid', 'Table'],
  ['cafe', 'Café look'],
  ['count word', 'Word count'],
  ['table xyz', ''],
  ['ells', 'Table'],
])('"%s" finds %s', (query, labels) => {
  expect(
    searchMenus(MENUS, query)
      .map(({ label }) => label)
      .join(', '),
  ).toBe(labels);
});

test('an empty query shows what was used last and can be used now; one place shows once', () => {
  // "gone" is no item and "Table note" is disabled, so both drop out; the others keep this order.
  const recent = ['Word count', 'gone', 'Table note', 'Table'];
  expect(searchMenus(MENUS, ' ', recent).map(({ id }) => id)).toEqual(['Word count', 'Table']);
  const twice = items('Insert > Line', 'Insert > Line', 'Draw > Line');
  expect(searchMenus(twice, 'line')).toEqual([twice[0], twice[2]]);
});

test('each form of an item does its own thing', () => {
  const done: unknown[] = [];
  const note =
    (name: string) =>
    (...args: unknown[]) =>
      void done.push([name, ...args]);
  // The getters' answers are fixed, so each switch must send the opposite: ruler false, suggesting
  // true, writing false.
  provideDocumentTools({
    openDocUi: note('ui'),
    docTypingPrefs: () => ({ ruler: true }) as never,
    setDocTypingPrefs: note('prefs'),
    suggestModeOn: () => false,
    setSuggestMode: note('suggesting'),
    writingSuggestionsEnabled: () => true,
    setWritingSuggestions: note('suggestions') as () => void,
  });
  const deps = { act: note('act'), setup: note('setup'), openTools: note('tools') };
  const run = (form: MenuRun<string>, caret?: string) =>
    runMenuItem({ id: '', label: '', path: [], run: form }, { ...deps, caret });
  const call = vi.fn();
  run({ call });
  expect(call).toHaveBeenCalledOnce();
  // Of the three insertText runs, only the one in a cell gets through: the first has no caret, and
  // "text" is answered with null.
  const value = (caret: string) => (caret === 'cell' ? 'row' : null);
  run({ act: 'bold' });
  run({ act: 'insertText', value });
  run({ act: 'insertText', value }, 'text');
  run({ act: 'insertText', value }, 'cell');
  run({ ui: 'citations' });
  run({ setup: 'page' });
  run({ open: true });
  run({ pref: 'ruler' });
  run({ toggle: 'suggesting' });
  run({ toggle: 'writing' });
  expect(done).toEqual([
    ['act', 'bold', undefined],
    ['act', 'insertText', 'row'],
    ['ui', 'citations'],
    ['setup', 'page'],
    ['tools'],
    ['prefs', { ruler: false }],
    ['suggesting', true],
    ['suggestions', false],
  ]);
});
