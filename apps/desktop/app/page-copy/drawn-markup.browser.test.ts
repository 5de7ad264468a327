import { expect, test } from 'vitest';
import { authoredAfter } from './drawn-markup.ts';

test.each([
  ['one here.', 'one here.', 'one X here.', 'one X here.'],
  // A filled counter, a mark at the end, and typing on both sides of them and between.
  ['a <i></i> b.', 'a <i>12</i> b.<a href="#x">¶</a>', 'aX <i>12</i> b.<a href="#x">¶</a>', 'aX <i></i> b.'],
  ['a <i></i> b.', 'a <i>12</i> b.<a href="#x">¶</a>', 'a <i>12</i> b.X<a href="#x">¶</a>', 'a <i></i> b.X'],
  [
    'a <i></i> b.',
    'a <i>12</i> b.<a href="#x">¶</a>',
    'a <i>12</i> <b>b</b>.<a href="#x">¶</a>',
    'a <i></i> <b>b</b>.',
  ],
  // Words that a script has put into elements of its own.
  ['if x then y', '<b>if</b> x <b>then</b> y', '<b>if</b> x is <b>then</b> y', 'if x is then y'],
  ['Loading', '3 new', '3 new X', 'Loading X'],
  ['a b c', '<u>a</u> b c', '<u>a</u> c', 'a c'],
  // Into what was drawn: the words stay.
  ['a <i></i>', 'a <i>12</i>', 'a <i>12X</i>', 'a <i>12X</i>'],
  // The shell has heard of the first of two words.
  ['a one b', 'a b<a>¶</a>', 'a one two b<a>¶</a>', 'a one two b'],
])('%s, drawn as %s and edited to %s, is %s', (authored, before, now, after) => {
  const p = (inner: string, drawn = '') => `<p id="p"${drawn}>${inner}</p>`;
  expect(authoredAfter(p(authored), p(before), p(now))).toBe(p(after));
  expect(authoredAfter(p(authored), p(before, ' class="seen"'), p(now, ' class="seen"'))).toBe(p(after));
});

test('an element keeps its id when attributes that stood in another order go', () => {
  const el = (attributes: string, word = 'a') => `<p ${attributes}>${word}</p>`;
  const [id, style] = ['data-lumivex-ele-id="x"', 'style="color: red;"'];
  expect(authoredAfter(el(`${style} ${id}`), el(`${id} ${style}`), el(id, 'b'))).toBe(el(id, 'b'));
  expect(authoredAfter(el(`${style} ${id}`), el(`${id} ${style}`), el(`${id} ${style}`, 'b'))).toBe(
    el(`${style} ${id}`, 'b'),
  );
});

test('a whole body keeps its script, and not what the script has written', () => {
  const script = '\n<script>document.write("<p>1</p>")</script>';
  const body = (drawn: string, added = '') =>
    `<body>${script}${drawn}\n<p>one</p>${added}\n<p>two</p>\n\n</body>`;
  expect(authoredAfter(body(''), body('<p>1</p><p>2</p>'), body('<p>1</p><p>2</p>', '<p><br></p>'))).toBe(
    body('', '<p><br></p>'),
  );
});
