/*
 * Checks the colouring of a source line by turning its markup back into a short notation that can
 * be read in a table. The rows cover whole tags, comments and doctypes, and also what stays plain:
 * anything cut off by the line's end, and a tag whose quoted value holds an ampersand.
 */
import { expect, test } from 'vitest';
import { highlightHtmlLine } from './source-line.tsx';

const SIGNS: Record<string, string> = {
  '#6A737D': 'c',
  '#7C8FA0': '',
  '#E06C75': 't',
  '#D19A66': 'a',
  '#98C379': 'v',
};

/** Names the colour of each token: t[ag], a[ttribute], v[alue], c[omment]. */
function shown(line: string): string {
  // The spans are unwrapped while the text is still escaped, so a bracket of the line can't be
  // taken for markup. Slate has an empty sign and gets no brackets. Escaped ampersands stay as
  // they are, hence the doubled amp in one row.
  return highlightHtmlLine(line)
    .replace(/<span style="color:(#\w+)">(.*?)<\/span>/g, (_, colour, text) =>
      SIGNS[colour] ? `${SIGNS[colour]}[${text}]` : text,
    )
    .replaceAll('&lt;', '<')
    .replaceAll('&gt;', '>')
    .replaceAll('&quot;', '"')
    .replaceAll('&#39;', "'");
}

test.each([
  [
    '<a href="x.html" title="one two three">go</a>',
    '<t[a] a[href]=v["x.html"] a[title]=v["one two three"]>go</t[a]>',
  ],
  ["<input type='text' disabled value=3 />", "<t[input] a[type]=v['text'] a[disabled] a[value]=v[3] />"],
  ['<br/>', '<t[br]/>'],
  ['<p title="a &amp; b">', '<p title="a &amp;amp; b">'],
  ['<!DOCTYPE html><!-- <b> --> x', 'c[<!DOCTYPE html>]c[<!-- <b> -->] x'],
  ['<!-- begins here', '<!-- begins here'],
  ['<section', '<section'],
  ['1 < 2 > 0', '1 < 2 > 0'],
])('%s', (line, expected) => {
  expect(shown(line)).toBe(expected);
});

test('nothing of the line is markup in the answer', () => {
  expect(highlightHtmlLine('<img src=x onerror="a()">').replace(/<\/?span[^>]*>/g, '')).not.toMatch(/[<>]/);
});
