import { expect, test } from 'vitest';
import { randomFrom, seedsToPlay } from '../../../../../scripts/seeded-random.ts';
import { performUndo, undoManager } from '../../core/history/undo-history.ts';
import { stopTextEditing } from '../session/text-session.ts';
import { openPage } from '../written-page.ts';
import { copied, paste } from './test-clipboard.ts';

/**
 * Whatever is chosen in one document and pasted into another: all its words arrive, cutting and pasting take no others, and undo leads
 * back in both.
 *
 * When it breaks it prints its seed. `VITE_SEED=7` runs that one again, and `VITE_SEED=1-500` many.
 */
const SEEDS = seedsToPlay(8);

const SOURCE = `<h1>Aa heading</h1><p>one <strong>two</strong> three <em>four</em><br>more</p>
<ul><li>five</li><li>six<ol><li>seven</li><li>seven a</li></ol></li><li>seven b</li></ul><blockquote><p>eight</p><p>eight a</p></blockquote>
<pre><code>nine {
  ten
}</code></pre><table><tbody><tr><td>eleven</td><td>twelve</td></tr><tr><td>eleven a</td><td>twelve a</td></tr></tbody></table>
<ul data-lx-list="check"><li data-lx-checked="">done</li><li>open</li></ul>
<p>thirteen<sup data-lx-fn="a" contenteditable="false"></sup> <a href="https://a.b">fourteen</a></p><div data-lx-doc-columns="2"><p>col a</p><p>col b</p></div><p>fifteen <span data-lx-var="v">120 USD</span></p>
<section data-lx-footnotes=""><p data-lx-fn-note="a">sixteen</p></section>`;
const TARGET = SOURCE.replace(/[a-z]+(?=[^<>]*<)/g, (word) => word.toUpperCase()).replace(/"a"/g, '"b"');

for (const seed of SEEDS) {
  test(`words that are carried elsewhere arrive whole (seed ${seed})`, () => {
    const random = randomFrom(seed);
    const source = openPage(SOURCE);
    const [from, to] = select(source.tab, random, true);
    const way = random(2) ? 'copy' : 'cut';
    const chosen = squeezed(getSelection()!.toString());
    const whole = letters(source.tab);
    const clipboard = copied(way);
    const story = () => `seed ${seed}: ${way} ${from} ${to} "${chosen}"`;
    if (way === 'cut') {
      expect(letters(source.tab).length, story()).toBeLessThanOrEqual(whole.length - chosen.length);
      while (undoManager.undoStack.length) performUndo();
      expect(letters(source.tab), story()).toBe(whole);
    }
    const target = openPage(TARGET);
    const there = letters(target.tab);
    const [at] = select(target.tab, random, false);
    paste(clipboard);
    const after = letters(target.tab);
    const more = `${story()} into ${at}\n${clipboard.html}\n${target.tab.innerHTML}`;
    expect(after.length - there.length, more).toBeGreaterThanOrEqual(chosen.length);
    expect(after.replace(/[^a-z0-9]/g, ''), more).toContain(chosen.replace(/[^a-z0-9]/g, ''));
    stopTextEditing();
    while (undoManager.undoStack.length) performUndo();
    expect(letters(target.tab), more).toBe(there);
  });
}

function squeezed(text: string): string {
  return text.replace(/[\s\u200B]+/g, '');
}

function letters(tab: Element): string {
  return squeezed(tab.textContent!);
}

function select(tab: HTMLElement, random: (below: number) => number, isRange: boolean): string[] {
  const walker = document.createTreeWalker(tab, NodeFilter.SHOW_TEXT);
  const texts: Text[] = [];
  while (walker.nextNode()) {
    const text = walker.currentNode as Text;
    if (/\S/.test(text.data) && !text.parentElement!.closest('[data-lx-footnotes]')) texts.push(text);
  }
  const place = () => {
    const text = texts[random(texts.length)]!;
    const ends = [0, text.length, random(text.length + 1)];
    return { text, offset: ends[random(3)]! };
  };
  const one = place();
  const other = isRange ? place() : one;
  getSelection()!.setBaseAndExtent(one.text, one.offset, other.text, other.offset);
  const range = getSelection()!.getRangeAt(0);
  if (getSelection()!.isCollapsed !== !isRange) getSelection()!.selectAllChildren(one.text.parentElement!);
  return [`${one.text.data}:${one.offset}`, `${other.text.data}:${other.offset}`, String(range.collapsed)];
}
