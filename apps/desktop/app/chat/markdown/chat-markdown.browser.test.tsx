import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import '../../core/kit/look.css';
import { saidBriefly } from '../../../../../scripts/said-briefly.ts';
import { ChatMarkdown, MarkdownDoc } from './chat-markdown.tsx';
import { checkedMathML, safeMathML } from './safe-mathml.ts';

afterEach(() => {
  vi.restoreAllMocks();
  return cleanup();
});

const answer = () => page.getByTestId('chat-answer').element() as HTMLElement;

test('a reply runs nothing and fetches nothing', async () => {
  const hostile = [
    '<script>window.harmed = 1</script> <img src=x onerror="window.harmed = 1">',
    '![a](https://example.com/a.png) [b](javascript:window.harmed=1) <iframe src=a.html>',
    '$\\href{javascript:window.harmed=1}{x}$ $\\includegraphics{https://example.com/a.png}$',
    '```"><img src=x onerror=window.harmed=1>\n</code><script>window.harmed = 1</script>\n```',
  ].join('\n\n');
  await render(<ChatMarkdown source={hostile} />);
  await expect.element(page.getByTestId('chat-math').first()).toBeInTheDocument();
  expect(answer().querySelector('script, img, iframe, [src], [onerror]')).toBeNull();
  expect(
    [...answer().querySelectorAll('a')].map((link) => [link.href, link.title, link.target, link.rel]),
  ).toEqual([['https://example.com/a.png', 'https://example.com/a.png', '_blank', 'noopener noreferrer']]);
  expect(window).not.toHaveProperty('harmed');
});

test('while an answer grows, only its end is drawn', async () => {
  const whole = '# Ferries\n\nThe *last* boat leaves at **nine**.\n\n- one\n- two\n\nThat is all of it.';
  const { rerender } = await render(<ChatMarkdown source={whole.slice(0, 60)} streaming />);
  expect(answer().querySelector('.cht-caret')).not.toBeNull();
  const changed = new Set<Node>();
  const watching = new MutationObserver((changes) => {
    for (const { target } of changes) changed.add(target);
  });
  watching.observe(answer(), { subtree: true, childList: true, characterData: true, attributes: true });
  for (let length = 61; length <= whole.length; length++)
    await rerender(<ChatMarkdown source={whole.slice(0, length)} streaming />);
  await rerender(<ChatMarkdown source={whole} />);
  await Promise.resolve();
  watching.disconnect();
  const [heading, ...others] = answer().children;
  expect([...changed].some((node) => heading!.contains(node) || others[0]!.contains(node))).toBe(false);
  expect([...answer().children].map(({ textContent }) => textContent)).toEqual([
    ...['Ferries', 'The last boat leaves at nine.', 'onetwo', 'That is all of it.'],
  ]);
  expect(answer().querySelector('.cht-caret')).toBeNull();
});

test('no half of a mark flickers by', async () => {
  const whole =
    '- Leaves at **nine o’clock**, see [the `timetable`, page 2](https://example.com/ferries), or *call*';
  const { rerender } = await render(<ChatMarkdown source="" streaming />);
  const seen = new Set<string>();
  for (let length = 1; length <= whole.length; length++) {
    await rerender(<ChatMarkdown source={whole.slice(0, length)} streaming />);
    seen.add(answer().textContent!);
  }
  expect([...seen].filter((text) => /\w\*|\*\*\w|\]\(|`\w|example/.test(text))).toEqual([]);
  expect(answer().querySelector('li a')!.textContent).toBe('the timetable, page 2');
});

test.each(
  String.raw`\frac{a}{b}+\sqrt[3]{x^2}
\begin{align}a&=b\\c&=d\end{align}
\begin{aligned}a&=b\\&=d\end{aligned}
\begin{pmatrix}1&2\\3&4\end{pmatrix}
f(x)=\begin{cases}1&x>0\\0&\text{otherwise}\end{cases}
\label{e} a \tag{1}
\cancel{x}\boxed{E=mc^2}\textcolor{red}{y}
\int_0^\infty e^{-x^2}\,dx=\frac{\sqrt\pi}{2}
\underbrace{a+b}_{n}\overline{x}\widehat{abc}\vec{v}f'
\mathbb{R}\mathcal{L}\mathfrak{g}\mathbf{v}\boldsymbol{\alpha}
\begin{array}{|c|r|}\hline a&b\\\hline\end{array}
\ce{2H2 + O2 -> 2H2O}\xrightarrow[a]{b}\binom{n}{k}
\text{if } x \text{ is } \textbf{odd} \left(\frac12\right]`.split('\n'),
)('an ordinary formula is drawn: %s', (tex) => {
  // These two have a line of their own, always.
  for (const display of /align}|tag/.test(tex) ? [true] : [true, false]) {
    const markup = safeMathML(tex, display);
    expect(markup).toContain('application/x-tex');
    // Read as HTML it is the same formula.
    const place = document.createElement('div');
    place.innerHTML = markup!;
    const asXml = new DOMParser().parseFromString(markup!, 'application/xml');
    const names = (root: ParentNode) => [...root.querySelectorAll('*')].map(({ localName }) => localName);
    expect(names(place)).toEqual(names(asXml));
  }
});

test.each([
  ['another namespace', '<math><mi>x</mi></math>'],
  ['an element of another one', `${math('<svg xmlns="http://www.w3.org/2000/svg"/>')}`],
  ['foreign content', math('<semantics><annotation-xml encoding="text/html"/></semantics>')],
  ['an element in a text', math('<mtext><mspace/></mtext>')],
  ['a script in capitals', math('<mi class="tml-a" mathcolor="JavaScript:x">x</mi>')],
  ['an address', math('<mrow style="color:URL(a)"/>')],
  ['a link', math('<mrow href="https://example.com"/>')],
  ['a place on the page', math('<mrow style="position:fixed"/>')],
  ['a class of the program', math('<mrow class="ds-button"/>')],
  ['a handler', math('<mrow onclick="x"/>')],
  ['broken markup', math('<mrow>')],
])('no formula with %s', (_, markup) => {
  expect(checkedMathML(math('<mi>x</mi>'))).toContain('<mi>x</mi>');
  expect(checkedMathML(markup)).toBeUndefined();
});

function math(inside: string): string {
  return `<math xmlns="http://www.w3.org/1998/Math/MathML">${inside}</math>`;
}

test('what can’t be drawn shows its source, and what is too large stays in its place', async () => {
  const long = (length: number) => `x${'+x'.repeat(2000)}`.slice(0, length).padEnd(length, 'x');
  const source = `$${long(4000)}$\n\n$${long(4001)}$\n\n$a \\rule{9999em}{9999em}$\n\n$$\\rule{9999em}{9999em}$$`;
  await render(<MarkdownDoc source={source} />);
  await expect.element(page.getByTestId('chat-math').first()).toBeInTheDocument();
  expect(
    page
      .getByTestId('chat-math-raw')
      .elements()
      .map((raw) => raw.textContent!.length),
  ).toEqual([4001]);
  const doc = page.getByTestId('viewer-md-rendered').element();
  expect(doc.firstElementChild!.localName).toBe('style');
  expect(doc.scrollWidth).toBeLessThanOrEqual(doc.clientWidth);
  expect(doc.querySelectorAll('p')[2]!.getBoundingClientRect().height).toBeLessThan(200);
  for (const formula of page.getByTestId('chat-math').elements())
    expect(formula.getBoundingClientRect().height).toBeLessThanOrEqual(innerHeight * 0.6 + 1);
});

test('code is copied whole, and its button says so for a moment', async () => {
  const write = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue();
  await render(<ChatMarkdown source={'```\nlet a = "<b>";\n\nb()\n```'} />);
  await expect.element(page.getByText('text', { exact: true })).toBeVisible();
  await saidBriefly(expect.element(page.getByRole('button', { name: 'Copied' })).toBeVisible(), () =>
    page.getByRole('button', { name: 'Copy code' }).click(),
  );
  await page.getByRole('button', { name: /^Cop(ied|y code)$/ }).click();
  expect(write.mock.calls).toEqual([['let a = "<b>";\n\nb()'], ['let a = "<b>";\n\nb()']]);
  await expect.element(page.getByRole('button', { name: 'Copy code' })).toBeVisible();

  write.mockRejectedValue(new DOMException('no', 'NotAllowedError'));
  vi.spyOn(document, 'execCommand').mockReturnValue(false);
  await page.getByRole('button', { name: 'Copy code' }).click();
  await vi.waitFor(() => expect(document.execCommand).toHaveBeenCalled());
  await expect.element(page.getByRole('button', { name: 'Copy code' })).toBeVisible();
});
