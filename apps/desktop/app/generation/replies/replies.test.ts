/*
 * Follows a model's reply from its first characters to the finished result. Replies cut short go
 * through the preview functions, which must show something sensible at each stage; complete ones
 * go through editedPage, finishedFile and replyFiles, which may refuse them. The functions under
 * test take strings and share no state, so the cases can stand in any order. Patch replies are
 * built from the shared OPEN, MID and CLOSE markers, so the tests follow a change of the format.
 */
import { describe, expect, test } from 'vitest';
import { CLOSE, MID, OPEN } from '#shared/page/patch/patch-reply.ts';
import { composeEditPreview, LANE_RESET_MARK, partialReplace, readPatchStream } from './edit-preview.ts';
import { editedPage, finishedFile, replyFiles } from './reply-files.ts';
import { balancedPrefix, structuralSuffix } from './whole-elements.ts';

/**
 * Leaves out the closing marker, so the block counts as still being written and turns up in
 * `partial`.
 */
const begun = (search: string, soFar: string) => `${OPEN}\n${search}\n${MID}\n${soFar}`;
const block = (search: string, replace: string) => `${begun(search, replace)}\n${CLOSE}\n`;

// A last line that could grow into CLOSE is held back together with the line break before it, so
// "b\n>>>>" gives "b". ">> c" can no longer become the marker and stays. After MID alone there is
// no partial yet, hence null, while a begun marker directly behind it gives an empty replacement.
test.each([
  [`${OPEN}\na\n${MID}`, null],
  [begun('a', 'b\n>>>>'), 'b'],
  [begun('a', 'b\n>> c'), 'b\n>> c'],
  [begun('a', '>>>>'), ''],
])('the replacement so far of %j is %j', (reply, replace) => {
  expect(readPatchStream(reply).partial?.replace ?? null).toBe(replace);
});

// In the first case `ul` is still open at the end, so the cut falls before it although its `li` is
// whole. The second shows that a stray closing tag, `br` and a self-closed tag open nothing, and
// that the torn "<di" is dropped. The suffix cases are read from the end: a closing tag without
// its opener keeps everything up to it out of the result.
test.each([
  [balancedPrefix, '<p>a</p> b <ul><li>c</li>', '<p>a</p> b '],
  [balancedPrefix, 'a</p><br><img/>b<di', 'a</p><br><img/>b'],
  [structuralSuffix, 'a</b><i>b</i></p><p>c</p>', '<p>c</p>'],
  [structuralSuffix, 'a</p>', ''],
])('%o of %j is %j', (cut, text, part) => {
  expect(cut(text)).toBe(part);
});

describe('the preview of an edit', () => {
  const PAGE = '<h1>Old</h1>\n<p>One</p>\n<p>Two</p>';

  test('keeps the old elements behind those that are written', () => {
    // The unfinished last `<p>` is cut off. Old and new part inside the heading, so the rest of
    // the old heading is skipped and both old paragraphs follow, even the one that "Uno" may be
    // about to replace.
    expect(partialReplace(PAGE, '<h1>New</h1>\n<p>Uno</p>\n<p>')).toBe(
      '<h1>New</h1>\n<p>Uno</p>\n<p>One</p>\n<p>Two</p>',
    );
    // What has arrived only repeats the old beginning, so there is nothing new to show.
    expect(partialReplace(PAGE, '<h1>Old</h1>\n')).toBeNull();
  });

  test('passes over a block that does not fit, while the finished edit is refused', () => {
    // `<p>` stands twice in PAGE, so the middle quote names no single place. The preview still
    // applies the blocks around it, whereas editedPage gives up the whole edit.
    const reply = block('Old', 'New') + block('<p>', '<div>') + block('Two', 'Due');
    expect(composeEditPreview(PAGE, reply)).toBe('<h1>New</h1>\n<p>One</p>\n<p>Due</p>');
    // Only what follows the last reset mark counts; here that is nothing, so the old page is back.
    expect(composeEditPreview(PAGE, reply + LANE_RESET_MARK)).toBe(PAGE);
    expect(editedPage(PAGE, reply)).toBeNull();
  });

  test('by a whole new page goes on with the old one from where it has got to', () => {
    const rows = Array.from({ length: 12 }, (_, n) => `<p>Paragraph number ${n} of the page</p>`).join('\n');
    const [old, edited] = ['Old', 'A new'].map((title) => `<html><h1>${title}</h1>\n${rows}</html>`) as [
      string,
      string,
    ];
    // The two pages differ in the title alone. From 70 characters on, the last 40 before the final
    // `>` lie behind the title and hold a paragraph number, so they are found in one place of the
    // old page, and its remainder completes the edited page exactly.
    for (let length = 70; length <= edited.length; length++) {
      expect(composeEditPreview(old, edited.slice(0, length))).toBe(edited);
    }
  });
});

test('no file of a reply leads out of its folder', () => {
  // Each step of a path must begin with something other than a dot, which rules out "..", hidden
  // folders and the empty step before a leading slash. Only a leading "./" is taken off.
  const names = ['My page.html', '../up.html', '/top.html', 'a/../../b', '.trash/x', 'a\\b', './css/look.css'];
  const reply = names.map((name) => `=== FILE: ${name} ===\nx`).join('\n');
  expect(replyFiles(reply, '').map(({ name }) => name)).toEqual(['My page.html', 'css/look.css']);
});

// Whether a fence is wrapping or content depends on the file: a README keeps its `sh` example but
// loses a `markdown` fence around the whole, and fences inside a Python string or a script's
// comment stay.
test.each([
  [
    'style.css',
    'Here are the styles:\n\n```css\nbody { color: red }\n```\n\nThey are small; enjoy.',
    'body { color: red }',
  ],
  ['app.js', 'Voici le script, comme prévu :\n```js\nlet a = 1;\n```', 'let a = 1;'],
  ['data.json', 'The data:\n```json\n{ "a": 1 }\n```', '{ "a": 1 }'],
  ['data.json', 'The data:\n{ "a": 1 }', '{ "a": 1 }'],
  ['list.csv', 'Die Liste:\n```csv\nName;Betrag\nAda;5\n```', 'Name;Betrag\nAda;5'],
  ['app.js', 'let a = 1;\n\nIt is used so:\n```js\na++;\n```', 'let a = 1;\n'],
  [
    'README.md',
    'To begin:\n```sh\nnpm start\n```\nThat is all.',
    'To begin:\n```sh\nnpm start\n```\nThat is all.',
  ],
  ['README.md', '```sh\nnpm start\n```\nThat is all.', '```sh\nnpm start\n```\nThat is all.'],
  ['README.md', '```markdown\n# Plan\n```', '# Plan'],
  [
    'README.md',
    'The README:\n```markdown\n# Plan\n```sh\nx\n```\nEnd\n```\nEnjoy!',
    '# Plan\n```sh\nx\n```\nEnd',
  ],
  ['README', 'To begin:\n```sh\nx\n```\nEnd', 'To begin:\n```sh\nx\n```\nEnd'],
  ['main.py', 'Das Programm:\n```python\nprint(1)\n```', 'print(1)'],
  [
    'main.py',
    '"""\nUsage:\n```\nrun()\n```\n"""\ndef run(): pass',
    '"""\nUsage:\n```\nrun()\n```\n"""\ndef run(): pass',
  ],
  ['app.js', '/* Usage:\n```\nrun()\n```\n*/\nlet a = 1', '/* Usage:\n```\nrun()\n```\n*/\nlet a = 1'],
])('the file %s holds the work alone', (name, content, kept) => {
  expect(finishedFile({ name, content })).toBe(kept);
});

const NEW_PAGE = '<!doctype html>\n<html><body><p>New</p></body></html>';

// A page counts only if it begins a line and reaches `</html>`. A tag named in a sentence, a
// sample with dots for its body, or two pages for before and after all give null.
test.each([
  [`Here is the updated page:\n\n${NEW_PAGE}`, NEW_PAGE],
  [`I put it into \`<html>\`.\n\n\`\`\`html\n${NEW_PAGE}\n\`\`\`\nEnjoy!`, NEW_PAGE],
  ['Your page begins with <html> and ends with </html>.', null],
  ['It says:\n<html lang="en">\nand nothing more.', null],
  ['Pages are made so:\n<html>\n...\n</html>\nWhat shall I change?', null],
  [`Before:\n${NEW_PAGE}\nAfter:\n${NEW_PAGE}`, null],
])('the page in the reply %j', (reply, page) => {
  expect(editedPage('<html><p>Old</p></html>', reply)).toBe(page);
});
