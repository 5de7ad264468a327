/*
 * Checks the two ways in which an answer leaves the chat: as plain HTML through answerHtml, and as
 * a quote without marks through plainQuote. Both are compared as exact strings, so that a change
 * in tags, line breaks between blocks or escaping shows up here. One sample answer serves both.
 */
import { expect, test } from 'vitest';
import { answerHtml } from './copied-answer.ts';
import { plainQuote } from './plain-quote.ts';

const ANSWER = `## 6. If it rains

**Ours** from *Friday*, [see](https://a.example/x).

- Tents & ropes
- Boots

| What | Each |
|---|---|
| Tea | 2 € |`;

test('a copied answer keeps its headings, lists and tables', () => {
  expect(answerHtml(ANSWER)).toBe(
    [
      '<h2>6. If it rains</h2>',
      '<p><strong>Ours</strong> from <em>Friday</em>, <a href="https://a.example/x">see</a>.</p>',
      '<ul><li>Tents &amp; ropes</li><li>Boots</li></ul>',
      '<table><tr><th>What</th><th>Each</th></tr><tr><td>Tea</td><td>2 €</td></tr></table>',
    ].join('\n'),
  );
  // Markup in the source has to come out as escaped words, not as an element.
  expect(answerHtml('<img src=x onerror=alert(1)>')).not.toContain('<img');
});

test('a copied list keeps what stands deeper in it, and goes on behind it', () => {
  expect(answerHtml('2. Pack\n   - Tents\n   - Boots\n3. Leave\n\nThen rest.')).toBe(
    '<ol start="2"><li>Pack<ul><li>Tents</li><li>Boots</li></ul></li><li>Leave</li></ol>\n<p>Then rest.</p>',
  );
});

test('the formulas of a copied answer are drawn, and those that can’t be are written', () => {
  const draw = (tex: string, display: boolean) =>
    tex === 'x^2' ? `<math>${display ? 'alone' : 'in the line'}</math>` : undefined;
  expect(answerHtml('So $x^2$ is $y<2$.\n\n$$x^2$$', draw)).toBe(
    '<p>So <math>in the line</math> is y&lt;2.</p>\n<p><math>alone</math></p>',
  );
});

// The sample is pressed into one line first, so heading, list and table marks no longer stand at
// the start of lines. In the second case the stars and angle brackets between figures have to
// survive.
test.each([
  [
    ANSWER.replace(/\s+/g, ' '),
    '6. If it rains Ours from Friday, see. - Tents & ropes - Boots What Each Tea 2 €',
  ],
  ['**Bring:** > a cup, 3 * 4 > 5 - 1 and snake_case_name', 'Bring: a cup, 3 * 4 > 5 - 1 and snake_case_name'],
])('a quote of %j shows no marks', (quote, shown) => {
  expect(plainQuote(quote)).toBe(shown);
});
