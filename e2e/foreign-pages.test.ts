// Pages that other people wrote, in every way that browsers put up with. Whoever types a word in one changes that word:
// the file is otherwise the same, but for the ids that the editor gives.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Frame, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Program, startProgram } from './program.ts';

const SLOPPY = `<html><head><title>Garden</title>
<noscript><img src="count.gif" alt=""></noscript>
<link rel=stylesheet href="none.css">
</head>
<body bgcolor=white>
<h2 id=top>Beds <a href="#top">&para;</a></h2>
<P>Caf&eacute; &amp; tea &mdash; every day<BR>
<ul><li>Beans</li></li><li>Peas</ul></p>
<h5>Hours</h3>
<table><form action="/order"><tr><td>Name <input name=who></td></tr><tr><td><input name=what></td></tr></form></table>
<p><b>Bold <i>both</b> slanted</i> and more</p>
<p class=end>The last one
</body>
</html>
`;

const SCRIPTED = `<!DOCTYPE html>
<html><head><title>News</title></head>
<body>
<script>document.write("<p>Written by a script</p>")</script>
<p>First of all <span id="count"></span> things.</p>
<p id="second">Second to that.</p>
<p>Third and last.</p>
<script>
  document.getElementById('count').textContent = '12';
  const second = document.getElementById('second');
  const wrapper = document.createElement('div');
  second.replaceWith(wrapper);
  wrapper.append(second);
  for (const p of document.querySelectorAll('p')) {
    p.classList.add('seen');
    p.insertAdjacentHTML('beforeend', ' <a href="#">&para;</a>');
  }
</script>
</body></html>
`;

const XHTML = `<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE html PUBLIC "-//W3C//DTD XHTML 1.0 Strict//EN" "http://www.w3.org/TR/xhtml1/DTD/xhtml1-strict.dtd">
<html xmlns="http://www.w3.org/1999/xhtml">
<head><meta name="author" content="Ada" /><title>Notes</title></head>
<body><p>First line<br />and another.</p><hr /><p>Second line.</p></body>
</html>
`;

const OLD = `<html><head><title>Caf\xe9</title></head>\r\n<body><p>Caf\xe9 au lait.</p>\r\n<p>Th\xe9.</p></body></html>\r\n`;

/** On the screen, what stands between the rows of a table stands before it. */
const TEMPLATE = `<HTML><HEAD><TITLE>Prices</TITLE></HEAD>
<BODY BGCOLOR=white><DIV>Our prices today:
<TABLE BORDER=1>
{% for one in all %}
<TR><TD>{{ one.name }}</TD><TD>&euro; {{ one.price }}</TD></TR>
{% endfor %}
</TABLE></DIV>
<P>Come &amp; see.<BR/></P>
</BODY>
</HTML>
Counted by nobody
`;

let program: Program;
let page: Page;

beforeAll(async () => {
  program = await startProgram();
  page = await program.open();
}, 60_000);
afterAll(() => program.end());

test.each([
  ['sloppy', SLOPPY, ['Beds', 'tea', 'Peas', 'Name', 'slanted', 'last']],
  ['scripted', SCRIPTED, ['First', 'things', 'Second', 'Third']],
  ['XHTML', XHTML, ['another', 'Second']],
  ['in an old encoding', OLD, ['lait']],
  ['a template', TEMPLATE, ['prices', 'today', 'Come']],
])(
  'a page that is %s changes by the typed word alone',
  async (name, text, words) => {
    const file = join(program.workspace, 'Others', `${name}.html`);
    mkdirSync(join(program.workspace, 'Others'), { recursive: true });
    writeFileSync(file, text, 'latin1');
    await page.goto(new URL(`/app/~local/Others/${encodeURIComponent(name)}.html`, page.url()).href);
    const frame = await openedFrame();
    let expected = text;
    for (const word of words) {
      await typeBehind(frame, word);
      expected = expected.replace(word, `${word}TYPED`);
      await expect.poll(() => bare(readFileSync(file, 'latin1'))).toBe(expected);
    }
  },
  120_000,
);

async function openedFrame(): Promise<Frame> {
  const element = await page.locator('iframe[src*="mode=edit"]').elementHandle();
  const frame = (await element!.contentFrame())!;
  await frame.locator('[data-lumivex-ele-id]').first().waitFor({ state: 'attached' });
  return frame;
}

/** With the mouse and the keyboard, as a person would: who misses a word, because the page moved, presses again. */
async function typeBehind(frame: Frame, word: string): Promise<void> {
  const selected = async () => {
    const { x, y } = await middleOf(frame, word);
    const pane = (await page.locator('iframe[src*="mode=edit"]').boundingBox())!;
    await page.mouse.dblclick(pane.x + x, pane.y + y);
    return frame.evaluate(() => getSelection()?.toString().trim());
  };
  await expect.poll(selected, { interval: 1000 }).toBe(word);
  await page.keyboard.press('ArrowRight');
  await page.keyboard.type('TYPED');
}

function middleOf(frame: Frame, word: string): Promise<{ x: number; y: number }> {
  return frame.evaluate((word) => {
    const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
    while (texts.nextNode()) {
      const text = texts.currentNode as Text;
      const at = text.data.indexOf(word);
      if (at < 0 || text.parentElement!.closest('script, noscript')) continue;
      const range = document.createRange();
      range.setStart(text, at);
      range.setEnd(text, at + word.length);
      const { x, y, width, height } = range.getBoundingClientRect();
      return { x: x + width / 2, y: y + height / 2 };
    }
    throw new Error(`No "${word}" to be seen`);
  }, word);
}

function bare(text: string): string {
  return text.replace(/ data-lumivex-ele-id="[^"]*"/g, '');
}
