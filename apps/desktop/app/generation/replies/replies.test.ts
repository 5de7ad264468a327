import { describe, expect, test } from 'vitest';
import { CLOSE, MID, OPEN } from '#shared/page/patch/patch-reply.ts';
import { composeEditPreview, LANE_RESET_MARK, partialReplace, readPatchStream } from './edit-preview.ts';
import { editedPage, replyFiles } from './reply-files.ts';
import { balancedPrefix, structuralSuffix } from './whole-elements.ts';

const begun = (search: string, soFar: string) => `${OPEN}\n${search}\n${MID}\n${soFar}`;
const block = (search: string, replace: string) => `${begun(search, replace)}\n${CLOSE}\n`;

test.each([
  [`${OPEN}\na\n${MID}`, null],
  [begun('a', 'b\n>>>>'), 'b'],
  [begun('a', 'b\n>> c'), 'b\n>> c'],
  [begun('a', '>>>>'), ''],
])('the replacement so far of %j is %j', (reply, replace) => {
  expect(readPatchStream(reply).partial?.replace ?? null).toBe(replace);
});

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
    expect(partialReplace(PAGE, '<h1>New</h1>\n<p>Uno</p>\n<p>')).toBe(
      '<h1>New</h1>\n<p>Uno</p>\n<p>One</p>\n<p>Two</p>',
    );
    expect(partialReplace(PAGE, '<h1>Old</h1>\n')).toBeNull();
  });

  test('passes over a block that does not fit, while the finished edit is refused', () => {
    const reply = block('Old', 'New') + block('<p>', '<div>') + block('Two', 'Due');
    expect(composeEditPreview(PAGE, reply)).toBe('<h1>New</h1>\n<p>One</p>\n<p>Due</p>');
    expect(composeEditPreview(PAGE, reply + LANE_RESET_MARK)).toBe(PAGE);
    expect(editedPage(PAGE, reply)).toBeNull();
  });

  test('by a whole new page goes on with the old one from where it has got to', () => {
    const rows = Array.from({ length: 12 }, (_, n) => `<p>Paragraph number ${n} of the page</p>`).join('\n');
    const [old, edited] = ['Old', 'A new'].map((title) => `<html><h1>${title}</h1>\n${rows}</html>`) as [
      string,
      string,
    ];
    for (let length = 70; length <= edited.length; length++) {
      expect(composeEditPreview(old, edited.slice(0, length))).toBe(edited);
    }
  });
});

test('no file of a reply leads out of its folder', () => {
  const names = ['My page.html', '../up.html', '/top.html', 'a/../../b', '.trash/x', 'a\\b', './css/look.css'];
  const reply = names.map((name) => `=== FILE: ${name} ===\nx`).join('\n');
  expect(replyFiles(reply, '').map(({ name }) => name)).toEqual(['My page.html', 'css/look.css']);
});
