import { afterEach, expect, test, vi } from 'vitest';
import { besideTyping, short, wordsIn } from './test-typing-beside.ts';

// Ada cuts the line in which Ben is writing, and pastes it elsewhere, all while their messages are on their way. It stands there once, with
// all words of both. `VITE_SEED=17 npx vitest run --project node carrying-law` tells one story again.
const SEED = Number(process.env.VITE_SEED);
const seeds = SEED ? [SEED] : Array.from({ length: Number(process.env.VITE_SEEDS ?? 310) }, (_, at) => at + 1);
const line = (words: string, id = 'line') => `<p data-lumivex-ele-id="${id}">${words}</p>`;
const page = (middle: string) =>
  `<section data-lumivex-ele-id="t">\n${line('above', 'above')}\n${middle}\n${line('below', 'below')}\n${line('last', 'last')}\n</section>`;
const LINE = /<p data-lumivex-ele-id="line">(.*?)<\/p>/;
afterEach(() => void vi.useRealTimers());

function play(seed: number, isJoined: boolean): string[] {
  const story = besideTyping(seed, (words) => page(line(words)), SEED > 0);
  const { random, ada, wanted } = story;
  let known = '';
  const words = (text: string) => LINE.exec(text)?.[1] ?? '';
  const isUp = random(2) === 0;
  const cut = () => {
    known = words(ada.page);
    ada.write(ada.page.replace(/<p data-lumivex-ele-id="line">.*?<\/p>\n/, ''));
  };
  const paste = () => {
    ada.text.expectCarried(['line']);
    const there = LINE.exec(ada.page);
    const others = there?.[1];
    const said = `${known}${others ? ` ${others}` : ''}`;
    const without = ada.page.replace(/\n?<p data-lumivex-ele-id="line">.*?<\/p>/, '');
    if (isJoined) {
      const id = isUp ? 'above' : 'last';
      ada.write(
        without.replace(
          new RegExp(`(<p [^>]*"${id}">[^<]*)</p>`),
          (_, start) => `${start} <span data-lumivex-ele-id="line">${said}</span></p>`,
        ),
      );
    } else
      ada.write(
        isUp
          ? without.replace(/(?=<p [^>]*"above")/, `${line(said)}\n`)
          : without.replace(/(?=<p [^>]*"last")/, `${line(said)}\n`),
      );
  };
  const at = { cut: 1 + random(6), paste: 0 };
  at.paste = at.cut + random(8);
  for (let step = 0; story.isTyping() || step <= at.paste; step++) {
    if (story.isTyping() && !story.type()) return ['lost caret'];
    if (step === at.cut) cut();
    if (step === at.paste) paste();
    story.messages();
  }
  story.settle();
  const problems: string[] = [];
  for (const text of story.texts()) {
    const said = wordsIn(text);
    const count = text.match(/<p /g)!.length;
    if (count !== (isJoined ? 3 : 4)) problems.push(`LINES ${short(text)}`);
    const joined = isUp ? `above ${wanted} below last` : `above below last ${wanted}`;
    if (said !== (isJoined ? joined : isUp ? `${wanted} above below last` : `above below ${wanted} last`))
      problems.push(short(text));
  }
  return problems.slice(0, 1);
}

test.each([
  ['as a line', false],
  ['behind the words of another line', true],
])('a line that is cut while somebody writes in it, and pasted %s, stands there once', (_, isJoined) => {
  const wrong = seeds.flatMap((seed) => play(seed, isJoined).map((problem) => `VITE_SEED=${seed}: ${problem}`));
  expect(wrong).toEqual([]);
});
