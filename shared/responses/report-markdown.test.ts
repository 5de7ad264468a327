/*
 * Holds the markup of reports to exact strings: blocks through `mdToHtml`, marks and links within
 * a line through `inlineHtml`, and several reports with their index through `reportSections`. Long
 * repeated input has a time limit, and findings blocks must vanish. The cases share no state.
 */
import { expect, test } from 'vitest';
import { workedMs } from '../../scripts/worked-ms.ts';
import { inlineHtml, mdToHtml, reportSections, withoutFindings } from './report-markdown.ts';

// Seven marks are one too many for a heading. A list keeps the kind of its first item, so '2. b'
// stays in the `ul`, and rows without a separator line become paragraphs.
test.each([
  ['## Two  \n####### Seven', '<h2>Two  </h2>\n<p>####### Seven</p>'],
  ['a\nb\n\nc\n---\nd', '<p>a b</p>\n<p>c</p>\n<hr>\n<p>d</p>'],
  ['- a\n2. b\n* c\nd', '<ul><li>a</li><li>b</li><li>c</li></ul>\n<p>d</p>'],
  ['1. a\n- b', '<ol><li>a</li><li>b</li></ol>'],
  ['```js\n<b>\n# no\n```\nafter', '<pre>&lt;b&gt;\n# no</pre>\n<p>after</p>'],
  ['```\nnever\n\nclosed', '<pre>never\n\nclosed</pre>'],
  ['| a | b |\n| c | d |', '<p>| a | b |</p>\n<p>| c | d |</p>'],
  ['|', '<p>|</p>'],
  ['text\r\n# Head', '<p>text</p>\n<h1>Head</h1>'],
])('%j reads as markup', (markdown, html) => {
  expect(mdToHtml(markdown)).toBe(html);
});

test('a table takes the rows below its line, and shows numbers and verdicts as such', () => {
  const html = mdToHtml('| Name | Marks |\n|:--|--:|\n| **Aino** | 72 % |\n| Leo | needs work |\nafter');
  expect(html).toContain('<div class="tw"><table><thead><tr><th>Name</th><th>Marks</th></tr></thead>');
  expect(html).toContain('<td class="t"><strong>Aino</strong></td><td class="n">72 %</td>');
  expect(html).toContain('<td class="weak">needs work</td></tr></tbody></table></div>\n<p>after</p>');
});

// Stars and backticks turn into character references, or the later steps for bold and code would
// put tags inside the `href`.
test.each([
  ['[a](https://x.example/?a=1&b=2)', 'href="https://x.example/?a=1&amp;b=2"'],
  ['[a](https://x.example/**b**`c`)', 'href="https://x.example/&#42;&#42;b&#42;&#42;&#96;c&#96;"'],
  ['**[a](HTTPS://x.example)**', '<strong><a href="HTTPS://x.example"'],
])('%j is a link with that very address', (line, part) => {
  expect(inlineHtml(line)).toContain(part);
});

// An address ends at the first ')', so 'javascript:alert(1' is dropped and the last ')' stays as
// text.
test.each([
  ['[a](javascript:alert(1))', 'a)'],
  ['[a](//x.example) [b](mailto:c)', 'a b'],
  ['<img src=x onerror="alert(1)">', '&lt;img src=x onerror=&quot;alert(1)&quot;&gt;'],
  ['`**a**`', '<code><strong>a</strong></code>'],
])('%j holds nothing that runs or loads', (line, html) => {
  expect(inlineHtml(line)).toBe(html);
});

// Without its limit of 2000 characters, the address pattern would run from each '[a](' to the end
// of the text.
test.each(['[', '[a](', '**', '`', '| ', '- ', '```\n', '# ', '-'])(
  'a report that repeats %j without end is read at once',
  (piece) => {
    const began = workedMs();
    mdToHtml(piece.repeat(60_000));
    expect(workedMs() - began).toBeLessThan(1000);
  },
);

// A findings fence that isn't closed hides the lines up to the end.
test('what is written for programs is left out, also while it is still being written', () => {
  const findings = '```findings\n{"weak":["q1"]}\n```\n';
  expect(withoutFindings(`a\n${findings}b\n\`\`\`\ncode\n\`\`\``)).toBe('a\nb\n```\ncode\n```');
  expect(withoutFindings('a\n```findings\n{"we')).toBe('a');
});

// Both names shorten to 'ann-b-md'; only the index at the end keeps the anchors apart.
test('each report is reached by its place in the index, whatever its name', () => {
  const html = reportSections([
    { name: 'Ann <b>.MD', markdown: '# One' },
    { name: 'Ann <b>.md', markdown: 'Two' },
  ]);
  expect(html).toContain('<h2>2 reports</h2><ol><li><a href="#ann-b-md-0">Ann &lt;b&gt;</a></li>');
  expect(html).toContain(
    '<section class="lx-rep" id="ann-b-md-1"><p class="lx-name">Ann &lt;b&gt;.md</p><p>Two</p>',
  );
});
