import { expect, test } from 'vitest';
import { fillEquations } from './fill-equations.ts';
import { mathmlToLinear } from './mathml-linear.ts';
import { type MathMLNode, parseMathML } from './mathml-tree.ts';
import { siunitxToPu } from './si-units.ts';
import { equationHtml, MAX_TEX, texToMathML } from './tex-to-mathml.ts';

const tex = String.raw;

test.each([
  [tex`\SI[per-mode=symbol]{3 x 10^8}{\metre\per\second}`, tex`\pu{3*10^8 m/s}`],
  [tex`\SIrange{1}{2}{\kilo\gram}`, tex`\pu{1}\text{–}\pu{2 kg}`],
  [tex`\qty{5}{\percent} of \num{1 000}`, tex`\pu{5 \%} of \pu{1000}`],
  [tex`\si{\kilo\square \metre\per\second\cubed \mole\tothe{-1}\odd}`, tex`\pu{km^2/s^3 mol^{-1}\odd}`],
  [tex`\ang{ 45 } + \angle \sin x`, tex`45^\circ + \angle \sin x`],
])('%s', (written, rewritten) => {
  expect(siunitxToPu(written)).toBe(rewritten);
});

/** `mfrac(mi(a) mn(2))` */
function outline({ tag, kids, text }: MathMLNode): string {
  return tag === '#text' ? text : `${tag}(${kids.map(outline).join(' ')})`;
}

test.each([
  [tex`\frac a2`, tex`math(semantics(mfrac(mi(a) mn(2)) annotation(\frac a2)))`],
  ['a<b', 'math(semantics(mrow(mi(a) mo(<) mi(b)) annotation(a<b)))'],
  [tex`\C`, tex`math(semantics(mi(ℂ) annotation(\C)))`],
  [tex`\num{7}`, tex`math(semantics(mn(7) annotation(\pu{7})))`],
  [' ', 'math(mrow())'],
  [tex`\frac{<i>`, tex`math(mtext(\frac{<i>))`],
  [tex`\def\a{\a}\a`, tex`math(mtext(\def\a{\a}\a))`],
])('%s is drawn', (written, drawn) => {
  const math = parseMathML(texToMathML(written, { display: true }))!;
  expect(outline(math)).toBe(drawn);
  expect(math.attrs).toMatchObject({ xmlns: 'http://www.w3.org/1998/Math/MathML', display: 'block' });
});

test('a mistake is red, and a text that is too long is only text', () => {
  expect(texToMathML('{')).toContain('<mtext style="color:#b22222;">{</mtext>');
  expect(texToMathML('x'.repeat(MAX_TEX + 1))).toContain('<mtext>xxx');
});

test('a formula reaches neither out of the page nor into the next formula', () => {
  expect(texToMathML(tex`\href{javascript:go()}{a}\includegraphics{//b.example/c.png}`)).not.toMatch(
    /href=|src=/,
  );
  texToMathML(tex`\gdef\C{7}\C`);
  expect(texToMathML(tex`\C`)).toContain('ℂ');
});

test('only an equation on a line of its own has a number', () => {
  expect(equationHtml('"', { display: true, numbered: true })).toMatch(
    /^<div data-lx-equation="block" data-lx-tex="&quot;" data-lx-equation-number><math/,
  );
  expect(equationHtml('x', { numbered: true })).toMatch(
    /^<span data-lx-equation="inline" data-lx-tex="x"><math/,
  );
});

/** A drawn formula is "⟨tex⟩", or "⟪tex⟫" on a line of its own. */
test.each([
  [tex`<p>1 &lt; \(a&lt;b\) < \[c\], $d$</p>`, '<p>1 &lt; ⟨a&lt;b⟩ &lt; ⟨c⟩, $d$</p>', 2],
  [
    '<div id=e data-lx-equation=BLOCK> a&amp;b </div>',
    '<div id=e data-lx-equation=BLOCK data-lx-tex="a&amp;b">⟪⟫</div>',
    1,
  ],
  [
    `<span data-lx-equation="inline" data-lx-tex='a>b'>old</span>`,
    `<span data-lx-equation="inline" data-lx-tex='a>b'>⟨a&gt;b⟩</span>`,
    1,
  ],
  [
    tex`<pre><code>\(a\)</code>\(b\)</pre></code><code/>\(c\)`,
    tex`<pre><code>\(a\)</code>\(b\)</pre></code><code/>⟨c⟩`,
    1,
  ],
  // What somebody has typed is written with references.
  [tex`<p>C:&#92;(a&#92;) \b \(&#92;pi\)</p>`, tex`<p>C:&#92;(a&#92;) \b ⟨\pi⟩</p>`, 1],
  [tex`<script>if (a<code) b = /\(c\)/</script>\(d\)`, tex`<script>if (a<code) b = /\(c\)/</script>⟨d⟩`, 1],
])('%s is filled', (html, shown, count) => {
  const page = fillEquations(html);
  const drawn = page.html
    .replace(/<math[^>]*"block".*?<\/math>/g, '⟪⟫')
    .replace(/<math.*?x-tex">(.*?)<.*?<\/math>/g, '⟨$1⟩')
    .replace(/<span data-lx-equation="inline" data-lx-tex="[^"]*">(.*?)<\/span>/g, '$1');
  expect([drawn, page.filled]).toEqual([shown, count]);
  expect(fillEquations(page.html)).toEqual({ html: page.html, filled: 0 });
});

test.each([
  tex`<title>\(a\)</title><!-- \(b\) --><p title="c > \(d\)">e \ f&nbsp;\(</p>`,
  `<script>add('<span data-lx-equation="inline">x</span>')</script>`,
  '<span data-lx-equation="inline"> </span><span data-lx-equation="other">x</span>',
])('%s stays', (html) => {
  expect(fillEquations(html)).toEqual({ html, filled: 0 });
});

test('MathML of other programs is read, however it is written', () => {
  const math = parseMathML(
    `<?xml version="1.0"?></stray><m:MATH a='1>0'>\n <!-- <mi> --><m:mi>&#x3C0;&#960;&amp;lt;&#9999999;</x><m:mspace/> </m:math>`,
  )!;
  expect([outline(math), math.attrs]).toEqual(['math(mi(ππ&lt;&#9999999;) mspace()  )', { a: '1>0' }]);
  expect(parseMathML('<p><math></math></p>')).toBe(null);
});

test.each([
  [tex`x = \frac{-b \pm \sqrt{b^2-4ac}}{2a}`, 'x = (−b ± √(b^2 − 4ac))/(2a)'],
  [tex`\sum_{i=1}^{n} i^2 = \frac{n(n+1)}{2}`, '∑_(i = 1)^n i^2 = (n(n + 1))/2'],
  [tex`\frac{\frac{a}{b}}{c} \le \sqrt[3]{x+1}`, '(a/b)/c ≤ ∛(x + 1)'],
  [tex`\begin{pmatrix}a&b\\c&d\end{pmatrix}`, '(a, b; c, d)'],
  [tex`\begin{aligned}a&=b\\c&<-d\end{aligned}`, 'a = b; c < −d'],
  [tex`\lim_{x\to 0} \sin^2 x`, 'lim_(x → 0) sin^2 x'],
  [tex`\vec{F} f'(\hat y) \overbrace{a+b}^{n} 90^\circ`, 'F⃗f′(ŷ)a + b [n]90°'],
  [tex`\pu{3 m/s} \text{ if } x_{i,j}>\binom{n}{k}`, '3 m/s if x_(i,j) > (n; k)'],
  [tex`2\frac{1}{2} + \frac{a}{b}\frac{c}{d}`, '2 1/2 + (a/b)(c/d)'],
  [tex`\frac12 mv^2, 3\frac{x}{2} = \frac{x}{y}(z)`, '(1/2)mv^2,3 x/2 = (x/y)(z)'],
  [tex`3\tfrac{1}{4}, 2\frac{1}{2}x`, '3 1/4,2 1/2 x'],
  [tex`\overline{A} + 0.\overline{3}`, 'A\u0305 + 0.3\u0305'],
  [tex`\sqrt{2}x + e^x y - x_i y_i + x^2y`, '√2 x + e^x y − x_i y_i + x^2y'],
  [tex`\frac{a}{b}!`, '(a/b)!'],
  [tex`p = 50% + 3`, 'p = 50% + 3'],
  [tex`\SI{3}{\um}, \SI{5}{\kohm}, \SI{3}{\GB}`, '3 µm,5 kΩ,3 GB'],
  [tex`\SI{5}{\kg}, \unit{\kWh}`, '5 kg,kWh'],
  ['', ''],
])('%s reads %s on one line', (formula, line) => {
  expect(mathmlToLinear(texToMathML(formula))).toBe(line);
});
