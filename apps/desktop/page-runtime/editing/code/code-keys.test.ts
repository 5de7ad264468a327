/*
 * Runs the key rules of the code editor on short strings in which "^" marks the selection, and
 * compares the outcome written in the same way. Each row's marks become offsets, the rule gets the
 * text without them, and `shown` puts marks back into its answer. A row that expects null is one
 * where the rule declines the key.
 */
import { expect, test } from 'vitest';
import { type CodeEdit, closerInCode, enterInCode, pasteInCode, tabInCode } from './code-keys.ts';

/** "^" marks the caret, or the two ends of a selection. */
type Rule = (text: string, start: number, end: number) => CodeEdit | null;

const enter: Rule = enterInCode;
const tab: Rule = (...at) => tabInCode(...at, false);
const back: Rule = (...at) => tabInCode(...at, true);
const close: Rule = (...at) => closerInCode(...at, '}');

test.each<[string, Rule, string, string | null]>([
  ['goes on as deep', enter, '  a;^', '  a;\n  ^'],
  ['goes deeper behind a colon', enter, '    if x:^', '    if x:\n        ^'],
  ['splits a pair', enter, 'f {^}', 'f {\n    ^\n}'],
  ['shows an empty last line', enter, 'a^', 'a\n^\n'],
  ['leaves from an empty last line', enter, 'a\n^\n', 'a^ exit'],
  ['stays on the first line of code that is empty yet', enter, '^\n', '\n^\n'],
  ['stays on an empty line in the middle', enter, 'a\n^\nb', 'a\n\n^\nb'],
  ['types a step', tab, 'a\n  b^', 'a\n  b  ^'],
  ['indents every selected line', tab, '^a\n  b\nc^c', '^  a\n    b\n  c^c'],
  ['indents an empty first line, too', tab, '^\nf^oo', '^    \n    f^oo'],
  ['takes a step off', back, '  a^', 'a^'],
  ['takes a tab off', back, '\ta\n\tb^', '\ta\nb^'],
  ['closes one step further out', close, '    a\n        ^', '    a\n    }^'],
  ['shows the line behind a pasted one', (...at) => pasteInCode(...at, 'b\r\n'), 'a^', 'ab\n^\n'],
  ['is an ordinary letter behind words', close, 'a ^', null],
])('%s', (_, rule, before, after) => {
  const [head = '', selected, tail] = before.split('^');
  // One mark leaves `tail` undefined, so both ends fall on the caret. Two marks in '^a\n  b\nc^c'
  // give an empty head and seven selected characters: 0 to 7.
  const [start, end] =
    tail === undefined ? [head.length, head.length] : [head.length, head.length + selected!.length];
  // Offsets were counted without the marks, so the rule must get the text without them too.
  const edit = rule(before.replaceAll('^', ''), start, end);
  expect(edit && shown(edit)).toBe(after);
});

function shown({ text, start, end, exit }: CodeEdit): string {
  const marked =
    start === end
      ? `${text.slice(0, start)}^${text.slice(end)}`
      : `${text.slice(0, start)}^${text.slice(start, end)}^${text.slice(end)}`;
  // The suffix lets a plain string comparison also check that the caret leaves the block.
  return exit ? `${marked} exit` : marked;
}
