import { afterEach, expect, test, vi } from 'vitest';
import { randomFrom } from '../../../../../scripts/seeded-random.ts';
import { meet, type Person } from './test-people.ts';

// Ada cuts the line in which Ben is writing, and pastes it elsewhere, all while their messages are on their way. It stands there once, with
// all words of both. `VITE_SEED=17 npx vitest run --project node carrying-law` tells one story again.
const SEED = Number(process.env.VITE_SEED);
const seeds = SEED ? [SEED] : Array.from({ length: Number(process.env.VITE_SEEDS ?? 310) }, (_, at) => at + 1);
const line = (words: string, id = 'line') => `<p data-lumivex-ele-id="${id}">${words}</p>`;
const page = (middle: string) =>
  `<section data-lumivex-ele-id="t">\n${line('above', 'above')}\n${middle}\n${line('below', 'below')}\n${line('last', 'last')}\n</section>`;
const LINE = /<p data-lumivex-ele-id="line">(.*?)<\/p>/;
const short = (text: string) => text.replace(/ data-lumivex-ele-id="([^"]*)"/g, ' $1').replace(/\n/g, '~');
const TYPED = 'αβγ δεζηθ ικλμ ';
afterEach(() => void vi.useRealTimers());

function play(seed: number, isJoined: boolean): string[] {
  const random = randomFrom(seed);
  vi.useFakeTimers({ now: 0, toFake: ['Date'] });
  const [before, after] = [
    ['', 'ZEBRAS WALK'],
    ['ZEBRAS ', 'WALK'],
    ['ZEBRAS WALK ', ''],
  ][random(3)]!;
  const start = page(line(before! + after!));
  const tell = SEED ? (news: string) => console.log(short(news)) : undefined;
  const { people, deliver, exchange, shared } = meet(['ada', 'ben'], start, tell);
  const [ada, ben] = people as [Person, Person];
  let typed = 0;
  const type = (letters: number) => {
    const last = TYPED.slice(0, typed);
    const at = typed
      ? ben.page.lastIndexOf(last.trimEnd().at(-1)!)
      : ben.page.indexOf(before! + after!) + before!.length;
    const place = typed ? at + 1 + (last.endsWith(' ') ? 1 : 0) : at;
    const next = TYPED.slice(typed, typed + letters);
    typed += next.length;
    if (at >= 0) ben.write(ben.page.slice(0, place) + next + ben.page.slice(place));
    return at >= 0;
  };
  let known = '';
  const words = (text: string) => LINE.exec(text)?.[1] ?? '';
  const isUp = random(2) === 0;
  const cut = () => {
    known = words(ada.page);
    ada.write(ada.page.replace(/<p data-lumivex-ele-id="line">.*?<\/p>\n/, ''));
  };
  const paste = () => {
    ada.text.expectCarried([{ id: 'line', words: null }]);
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
  const messages = () => {
    for (let count = random(6); count > 0; count--) deliver([ada, ben][random(2)]!, random(2) === 0);
    vi.setSystemTime(Date.now() + 100);
  };
  const at = { cut: 1 + random(6), paste: 0 };
  at.paste = at.cut + random(8);
  for (let step = 0; typed < TYPED.length || step <= at.paste; step++) {
    if (typed < TYPED.length && !type(1 + random(2))) return ['lost caret'];
    if (step === at.cut) cut();
    if (step === at.paste) paste();
    messages();
  }
  vi.setSystemTime(Date.now() + 100);
  exchange(() => random(2) === 0);
  const wanted = `${before}${TYPED}${after}`.trim();
  const problems: string[] = [];
  for (const text of [shared(), ada.page, ben.page]) {
    const said = text
      .replace(/<[^>]*>/g, ' ')
      .replace(/\s+/g, ' ')
      .trim();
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
