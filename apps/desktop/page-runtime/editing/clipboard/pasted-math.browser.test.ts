/*
 * Runs pasted web markup and plain text through the conversion into equations, in a real browser,
 * and compares the outcome in a short bracket notation. The TeX converter is handed over once,
 * before the first test. Markup is made into a fragment, which equationsFromPaste changes in place
 * and shown then reads.
 */
import { expect, test } from 'vitest';
import { texToMathML } from '#shared/math/tex-to-mathml.ts';
import { pastedFragment } from './clean-paste.ts';
import { convertTexWith } from './live-equation.ts';
import { equationsFromPaste, texOfRendered, texParagraphs } from './pasted-math.ts';

convertTexWith(texToMathML);

/** Equations as "[tex]", display ones as "[[tex]]"; what came without its source as "[?]". */
function shown(nodes: Iterable<Node>): string {
  const holder = document.createElement('div');
  // Takes the nodes out of their fragment, so whatever is to be checked on the fragment itself
  // comes before.
  holder.append(...nodes);
  for (const equation of holder.querySelectorAll('[data-lx-equation]')) {
    const tex = equation.getAttribute('data-lx-tex') ?? '?';
    expect(equation.querySelectorAll('math')).toHaveLength(1);
    equation.replaceWith(equation.getAttribute('data-lx-equation') === 'block' ? `[[${tex}]]` : `[${tex}]`);
  }
  return holder.innerHTML;
}

/**
 * The drawn part is x whatever the source, so y or E=mc^{2} in a result can only come from the
 * annotation.
 */
const math = (tex: string, attributes = '') =>
  `<math ${attributes}><semantics><mi>x</mi><annotation encoding="application/x-tex">${tex}</annotation></semantics></math>`;

// The containers of one formula lie inside each other and all match, yet only the outermost is
// converted, hence a count of 1. In the last case $$x$$ is alone in its paragraph and replaces it
// as a display equation, $$y$$ stands between words and goes into the line, and code is left
// alone: 2.
test.each([
  [
    `<p>a <span class="katex"><span class="katex-mathml">${math('x^2')}</span><span class="katex-html" aria-hidden="true">x2</span></span></p>`,
    '<p>a [x^2]</p>',
    1,
  ],
  [
    `<span class="katex-display"><span class="katex"><span class="katex-mathml">${math('y', 'display="block"')}</span></span></span>`,
    '[[y]]',
    1,
  ],
  [
    `<mjx-container jax="CHTML" display="true"><mjx-assistive-mml><math><mi>z</mi></math></mjx-assistive-mml></mjx-container>`,
    '[[?]]',
    1,
  ],
  [`<span class="mwe-math-element">${math('{\\displaystyle E=mc^{2}}')}</span>`, '[E=mc^{2}]', 1],
  [
    '<span class="mwe-math-element"><img src="https://w.example/x.svg" class="mwe-math-fallback-image-inline" alt="{\\displaystyle a}"></span>',
    '[a]',
    1,
  ],
  ['<p>$$x$$</p><p>so $$y$$ is</p><code>$z$</code>', '[[x]]<p>so [y] is</p><code>$z$</code>', 2],
])('%s', (html, equations, count) => {
  const fragment = pastedFragment(html);
  expect(equationsFromPaste(fragment, document)).toBe(count);
  expect(shown(fragment.childNodes)).toBe(equations);
});

test('a formula may say its source in an attribute', () => {
  const rendered = document.createElement('div');
  rendered.innerHTML = '<math alttext="{\\textstyle{a}{b}}"><mi>a</mi></math>';
  expect(texOfRendered(rendered)).toBe('{a}{b}');
  // Here the first and the last brace are no pair. What lies between them, "}{b", closes before it
  // opens, the depth falls to -1, and the source stays whole.
  rendered.innerHTML = '<math alttext="{\\textstyle}{b}"><mi>a</mi></math>';
  expect(texOfRendered(rendered)).toBe('{\\textstyle}{b}');
});

test('plain text with formulas', () => {
  // Breaks inside the formula become single spaces, so it stays on one line. The blank line is
  // kept as an empty paragraph, while the empty piece after the last break is dropped.
  expect(shown(texParagraphs(document, 'Let $x$ be\r\n\\[\n a\n+b \\]\n\nend\n')!)).toBe(
    '<p>Let [x] be</p>[[a +b]]<p><br></p><p>end</p>',
  );
  expect(texParagraphs(document, 'no formula for $5 and $6')).toBe(null);
});
