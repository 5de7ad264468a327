/*
 * Three hundred pairs of made-up documents go through compareDocuments, and each result is held
 * against two laws: with insertions kept it reads like the other version, with deletions kept like
 * the base. The other version starts as a copy of the base and takes one to four edits. Both sides
 * of an assertion are read by the same function, so only words, their order and their cells count.
 */
import { expect, test } from 'vitest';
import { compareDocuments } from './compare-documents.ts';

const WORDS = 'tent stage lamp rope boat pier rain noon tide bell cake flag'.split(' ');

/** Paragraphs and tables of a few words. */
type Block = string | string[][];

/**
 * A seed gives the same documents on every run. Seed 1 moves the state to 1103527590, about 0.514
 * of 2 ** 31, so the first pick(5) is 2 and the base gets four blocks.
 */
function random(seed: number): (below: number) => number {
  let state = seed;
  return (below) => {
    state = (state * 1_103_515_245 + 12_345) % 2 ** 31;
    return Math.floor((state / 2 ** 31) * below);
  };
}

const pageOf = (blocks: readonly Block[]) => {
  const html = blocks.map((block) =>
    typeof block === 'string'
      ? `<p>${block}</p>`
      : `<table><tbody>${block.map((row) => `<tr>${row.map((cell) => `<td>${cell}</td>`).join('')}</tr>`).join('')}</tbody></table>`,
  );
  return `<!doctype html><body><article data-lx-doc><section data-lx-doc-tab>${html.join('')}</section></article>`;
};

/** All words in their order, and how they stand in tables, once everything is decided. */
function decided(html: string, kept: 'ins' | 'del'): string {
  const holder = new DOMParser().parseFromString(html, 'text/html');
  for (const mark of holder.querySelectorAll('ins, del'))
    if (mark.localName === kept) mark.replaceWith(...mark.childNodes);
    else mark.remove();
  // textContent runs blocks together, so ends are written in: a row reads "tent 4|3|250|". Lines
  // of bars alone drop out below, which makes an emptied paragraph or row equal to none.
  for (const end of holder.querySelectorAll('p, td')) end.append(end.localName === 'p' ? '\n' : '|');
  for (const end of holder.querySelectorAll('tr')) end.append('\n');
  return holder.body.textContent
    .split('\n')
    .filter((line) => /[^|\s]/.test(line))
    .join('\n');
}

test('whatever somebody has changed in texts and tables, accepting all says what they say, and rejecting all what stood there', () => {
  for (let seed = 1; seed <= 300; seed++) {
    const pick = random(seed);
    const some = (count: number) => Array.from({ length: count }, () => WORDS[pick(WORDS.length)]!).join(' ');
    const row = () => [`${some(1)} ${pick(90)}`, String(pick(9)), String(pick(900))];
    const block = (): Block => (pick(3) ? some(3 + pick(5)) : Array.from({ length: 2 + pick(4) }, row));
    const base = Array.from({ length: 2 + pick(5) }, block);
    // Rows are edited in place below, and a shallow copy would change the base along with them.
    const other: Block[] = structuredClone(base);
    for (let edits = 1 + pick(4); edits > 0; edits--) {
      const at = pick(other.length);
      const now = other[at]!;
      if (typeof now === 'string') {
        if (pick(3)) other.splice(at, pick(2), block());
        else other[at] = `${now} ${some(1)}`;
      } else if (pick(3)) now.splice(pick(now.length + 1), 0, row());
      else if (pick(2)) now[pick(now.length)]![2] = String(pick(900));
      else if (now.length > 2) now.splice(pick(now.length), 1);
    }
    const { html } = compareDocuments(pageOf(base), pageOf(other), 'Ada');
    // Shown on failure, so that the pair can be built again from its seed.
    const story = JSON.stringify([seed, base, other]);
    expect(decided(html, 'ins'), story).toBe(decided(pageOf(other), 'ins'));
    expect(decided(html, 'del'), story).toBe(decided(pageOf(base), 'ins'));
  }
});
