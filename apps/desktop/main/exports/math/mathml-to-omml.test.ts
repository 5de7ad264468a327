import { expect, test } from 'vitest';
import { parseMarkup } from '#shared/math/mathml-tree.ts';
import { texToMathML } from '#shared/math/tex-to-mathml.ts';
import { lastLeaf } from './math-rows.ts';
import { mathmlToOmml } from './mathml-to-omml.ts';

const tex = String.raw;

/** `f(num[a] den[p:sin])`: constructs with their arguments, runs with their styles, settings only where they say a sign. */
function outline(omml: string): string {
  return omml
    .replace(
      /<m:r>(?:<m:rPr><m:(nor|sty)(?: m:val="(\w+)")?\/><\/m:rPr>)?<m:t[^>]*>(.*?)<\/m:t><\/m:r>/g,
      (_, kind, style, text) => (kind ? `{${style ?? 'words'}:${text}}` : text),
    )
    .replace(/<m:(?:chr|begChr|sepChr|endChr) m:val="([^"]*)"\/>/g, '‹$1›')
    .replace(/<m:\w+ m:val="[^"]*"\/>|<\/?m:\w+Pr>|<m:mcs>.*?<\/m:mcs>/g, '')
    .replace(/<m:(\w+)\/>/g, '$1[]')
    .replace(/<m:(\w+)>/g, '$1[')
    .replace(/<\/m:\w+>/g, ']')
    .replaceAll('\u200b', '·')
    .replace(/^oMath\[(.*)\]$/, '$1');
}

test.each([
  [tex`\frac{a}{2}`, 'f[num[a]den[2]]'],
  [tex`\sin x`, '{p:sin}{words:\u2009}x'],
  [tex`\sum_{i=1}^n i^2 = m`, 'nary[‹∑›sub[i=1]sup[n]e[sSup[e[i]sup[2]]]]=m'],
  [tex`\int f`, 'nary[‹∫›sub[]sup[]e[f]]'],
  [tex`\bigcup_i A`, 'limLow[e[⋃]lim[i]]A'],
  [tex`\left(\frac a b\right]^2`, 'sSup[e[d[‹(›‹]›e[f[num[a]den[b]]]]]sup[2]]'],
  [tex`\left(a\middle|b\right)`, 'd[‹(›‹|›‹)›e[a]e[b]]'],
  [tex`\left.x\right|_0`, 'sSub[e[d[‹›‹|›e[x]]]sub[0]]'],
  [tex`a)+(b`, 'a{words:)}+{words:(}b'],
  [tex`\sqrt[3]{x}\sqrt y`, 'rad[deg[3]e[x]]rad[deg[]e[y]]'],
  [tex`\vec x \overbrace{a}^n \overline{b}`, 'acc[‹\u20d7›e[x]]limUpp[e[groupChr[‹⏞›e[a]]]lim[n]]bar[e[b]]'],
  [tex`\ce{H2O}`, 'sSub[e[{p:H}]sub[2]]{p:O}'],
  [tex`\ce{(NH4)2}`, 'sSub[e[d[‹(›‹)›e[sSub[e[{p:NH}]sub[4]]]]]sub[2]]'],
  [tex`\ce{^{14}_6C}`, 'sPre[sub[6]sup[14]e[{p:C}]]'],
  [tex`\begin{pmatrix}a&b\\c&d\end{pmatrix}`, 'd[‹(›‹)›e[m[mr[e[a]e[b]]mr[e[c]e[d]]]]]'],
  [tex`\begin{aligned}a&=b\\&=c\end{aligned}`, 'm[mr[e[a]e[{words:·}=b]]mr[e[{words:·}]e[{words:·}=c]]]'],
  [tex`\begin{gather}a\\b\tag{7}\end{gather}`, 'eqArr[e[a]e[b{words:\u2003\u2003}{words:(7)}]]'],
  [tex`x^{=} \text{ if } \not=`, 'sSup[e[x]sup[{words:·}={words:·}]]{words:\u00a0if\u00a0}≠'],
  [tex`x^+ - 1`, 'sSup[e[x]sup[+{words:·}]]−1'],
  [tex`\underset{x}{\operatorname{argmax}}`, 'limLow[e[{p:argmax}]lim[x]]'],
])('%s', (formula, omml) => {
  expect(outline(mathmlToOmml(texToMathML(formula, { display: true })))).toBe(omml);
});

test.each([
  ['<math><mi mathvariant="normal">x</mi><mi mathvariant="Bold">y</mi><mi>𝑎</mi></math>', '{p:x}{b:y}𝑎'],
  [' a &lt; b ', '{p:a &lt; b}'],
  ['<p>Let <m:math><m:mi>x</m:mi></m:math></p>', 'x'],
  ['<mfrac><mn>1</mn></mfrac>', 'f[num[1]den[{words:·}]]'],
  ['<math><mo>(</mo><mi>a</mi><msup><mo>)</mo><mn>2</mn></msup></math>', 'sSup[e[d[‹(›‹)›e[a]]]sup[2]]'],
])('MathML of other programs: %s', (mathml, omml) => {
  expect(outline(mathmlToOmml(mathml))).toBe(omml);
});

test('MathML without an end of its nesting is its text', () => {
  expect(outline(mathmlToOmml(`${'<mrow>'.repeat(20_000)}x`))).toBe('{p:x}');
});

test('run properties reach all that is drawn, and only in their own formula', () => {
  const runProps = '<a:rPr i="0"/>';
  const omml = mathmlToOmml('<math><mfrac><mn>1</mn><mi>x</mi></mfrac></math>', true, { runProps });
  expect(omml).toMatch(/^<m:oMathPara><m:oMath>.*<\/m:oMath><\/m:oMathPara>$/);
  expect(omml.split(runProps)).toHaveLength(4);
  expect(mathmlToOmml('<math><mi>x</mi></math>')).toBe('<m:oMath><m:r><m:t>x</m:t></m:r></m:oMath>');
});

test('an expression ends with its last visible part', () => {
  const leaf = (mathml: string) => lastLeaf(parseMarkup(mathml))?.tag;
  expect(leaf('<mrow><mi>a</mi><msup><mi>b</mi><mn>2</mn></msup><mspace/></mrow>')).toBe('msup');
  expect(leaf('<mrow><mstyle><mi>a</mi><mrow></mrow></mstyle></mrow>')).toBe('mi');
  expect(leaf('<mrow><mspace/></mrow>')).toBe(undefined);
});
