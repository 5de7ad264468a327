/*
 * Plays stories drawn from seeds: Ben types in a line or a table cell while Ada cuts it at one
 * step and pastes it at the same or a later one. Typing, cut, paste and messages take turns in a
 * loop, until the typing is over and the paste is done. Then the story settles, and the words and
 * elements in each of its texts are compared with what both have made. Each player answers a list
 * of problems, empty if all is well, and the tests put the seed in front of each so that its story
 * can be played again.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { withWordsBack } from '#shared/page/carried-line.ts';
import { seedsToPlay } from '../../../../../scripts/seeded-random.ts';
import { meet, type Person } from './test-people.ts';
import { besideTyping, short, wordsIn } from './test-typing-beside.ts';

// Ada cuts the line in which Ben is writing, and pastes it elsewhere, all while their messages are on their way. It stands there once, with
// all words of both. `VITE_SEED=17 npx vitest run --project node carrying-law` tells one story again, and `VITE_SEED=1-500` many.
const SEEDS = seedsToPlay(310);
const line = (words: string, id = 'line') => `<p data-lumivex-ele-id="${id}">${words}</p>`;
const page = (middle: string) =>
  `<section data-lumivex-ele-id="t">\n${line('above', 'above')}\n${middle}\n${line('below', 'below')}\n${line('last', 'last')}\n</section>`;
/**
 * Finds the line only while it is a paragraph of its own. Once it is pasted into another line it
 * is a span, and this finds nothing.
 */
const LINE = /<p data-lumivex-ele-id="line">(.*?)<\/p>/;
afterEach(() => void vi.useRealTimers());

type Goal =
  'a line of its own' | 'the end of a line' | 'the middle of a line' | 'a line that goes on behind it';

/** `lines`: what stands in the line, if it is to be a certain one. */
function play(seed: number, goal: Goal, lines?: string[][]): string[] {
  const isJoined = goal !== 'a line of its own';
  // What stands behind the words that are pasted into a line may go on in another one.
  const isParted = goal === 'the middle of a line';
  // How many letters of the other line go behind the pasted words: with 2, "above" is parted into
  // "abo" and "ve".
  const behind = isParted || goal === 'a line that goes on behind it' ? 2 : 0;
  const story = besideTyping(seed, (words) => page(line(words)), SEEDS.length === 1, lines);
  const { random, ada, wanted } = story;
  let known = '';
  const words = (text: string) => LINE.exec(text)?.[1] ?? '';
  // Each draw moves the seed's sequence on, so another draw, or another order of them, makes a
  // different story of the same seed.
  const isUp = random(2) === 0;
  // The words are kept before the line goes, as the paste needs them when the page no longer has
  // them.
  const cut = () => {
    known = words(ada.page);
    ada.write(ada.page.replace(/<p data-lumivex-ele-id="line">.*?<\/p>\n/, ''));
  };
  // What Ben has typed since the cut may have brought the line back with his words alone. The
  // paste then says both, and takes that line away first, or its id would stand on the page twice.
  const paste = () => {
    const there = LINE.exec(ada.page);
    const others = there?.[1];
    const said = others ? withWordsBack(known, others) : known;
    const without = ada.page.replace(/\n?<p data-lumivex-ele-id="line">.*?<\/p>/, '');
    if (isJoined) {
      const id = isUp ? 'above' : 'last';
      ada.write(
        without.replace(
          new RegExp(`(<p [^>]*"${id}">[^<]*)([^<]{${behind}})</p>`),
          (_, start, rest) =>
            `${start} <span data-lumivex-ele-id="line">${said}</span>${isParted ? `</p>\n${line(rest, 'rest')}` : ` ${rest}</p>`}`,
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
  // A draw of 0 puts both into one step. The cut still comes first there, and no messages pass
  // between the two.
  at.paste = at.cut + random(8);
  for (let step = 0; story.isTyping() || step <= at.paste; step++) {
    // Of a line in which nothing but a space was new, nothing is left to go on in.
    if (story.isTyping() && !story.type()) return story.isBetweenWords() ? [] : ['lost caret'];
    if (step === at.cut) cut();
    if (step === at.paste) paste();
    story.messages();
  }
  story.settle();
  const problems: string[] = [];
  for (const text of story.texts()) {
    const said = wordsIn(text);
    const count = text.match(/<p /g)!.length;
    // Above, below and last make three. A fourth is the line itself, or the rest of the one that
    // it has parted.
    if (count !== (isJoined && !isParted ? 3 : 4)) problems.push(`LINES ${short(text)}`);
    // With 2 letters behind, "above" becomes "abo", the words and "ve". With none, the words
    // follow the whole word, and the space left at the end is trimmed.
    const parted = (word: string) =>
      `${word.slice(0, word.length - behind)} ${wanted} ${word.slice(word.length - behind)}`.trimEnd();
    const joined = isUp ? `${parted('above')} below last` : `above below ${parted('last')}`;
    if (said !== (isJoined ? joined : isUp ? `${wanted} above below last` : `above below ${wanted} last`))
      problems.push(short(text));
  }
  return problems.slice(0, 1);
}

/**
 * Matches just the words between the tags, so that replacing them leaves the cell and its id as
 * they are.
 */
const CELL = /(?<=<td data-lumivex-ele-id="line">).*?(?=<\/td>)/;
const TABLE = /<table .*?<\/table>/;
const table = (words: string) =>
  `<table data-lumivex-ele-id="table"><tbody data-lumivex-ele-id="body"><tr data-lumivex-ele-id="row"><td data-lumivex-ele-id="beside">beside</td><td data-lumivex-ele-id="line">${words}</td></tr></tbody></table>`;

/** Ben is in a cell of the table that goes elsewhere, perhaps with the line above it. */
function playInTable(seed: number, isWithLine: boolean): string[] {
  // Also used as the beginning of a pattern below, which works as long as nothing in it has a
  // meaning of its own there.
  const cut = isWithLine ? `${line('with', 'with')}\n` : '';
  const story = besideTyping(seed, (words) => page(cut + table(words)), SEEDS.length === 1);
  const { random, ada, wanted } = story;
  const isUp = random(2) === 0;
  let known = '';
  const at = { cut: 1 + random(6), paste: 0 };
  at.paste = at.cut + random(8);
  for (let step = 0; story.isTyping() || step <= at.paste; step++) {
    if (story.isTyping() && !story.type())
      return story.isBetweenWords() ? [] : [`lost caret ${short(ada.page)}`];
    if (step === at.cut) {
      known = TABLE.exec(ada.page)![0];
      ada.write(ada.page.replace(new RegExp(`${cut}${TABLE.source}\n`), ''));
    }
    if (step === at.paste) {
      const others = CELL.exec(ada.page)?.[0];
      // The table is pasted as it was when it was cut, with whatever has come back in the cell
      // since then behind the cell's old words.
      const all = cut + known.replace(CELL, (said) => (others ? `${said} ${others}` : said));
      // Any table that has come back goes first, so that the page has one after the paste.
      const without = ada.page.replace(new RegExp(`\n?${TABLE.source}`), '');
      ada.write(without.replace(isUp ? /(?=<p [^>]*"above")/ : /(?=<p [^>]*"last")/, `${all}\n`));
    }
    story.messages();
  }
  story.settle();
  const there = `${isWithLine ? 'with ' : ''}beside ${wanted}`;
  const all = isUp ? `${there} above below last` : `above below ${there} last`;
  return story
    .texts()
    .filter((text) => wordsIn(text) !== all || text.match(/<table/g)!.length !== 1)
    .map(short)
    .slice(0, 1);
}

test.each([
  ['', false],
  [' with the line above it', true],
])(
  'a table that is cut%s while somebody writes in it, and pasted elsewhere, stands there once',
  (_, isWithLine) => {
    // Problems of all seeds are gathered before the check, so one run names every seed that fails.
    const wrong = SEEDS.flatMap((seed) =>
      playInTable(seed, isWithLine).map((problem) => `VITE_SEED=${seed}: ${problem}`),
    );
    expect(wrong).toEqual([]);
  },
);

const GOALS: Goal[] = [
  'a line of its own',
  'the end of a line',
  'the middle of a line',
  'a line that goes on behind it',
];

test.each(GOALS)(
  'a line that is cut while somebody writes in it, and pasted in %s, stands there once',
  (goal) => {
    const wrong = SEEDS.flatMap((seed) => play(seed, goal).map((problem) => `VITE_SEED=${seed}: ${problem}`));
    expect(wrong).toEqual([]);
  },
);

test('a line of a few letters that is cut while somebody writes in it, and pasted elsewhere, stands there once', () => {
  const lines = [
    ['X ', ''],
    ['TEA ', ''],
  ];
  const wrong = SEEDS.flatMap((seed) =>
    play(seed, 'a line of its own', lines).map((problem) => `VITE_SEED=${seed}: ${problem}`),
  );
  expect(wrong).toEqual([]);
});

test.each(GOALS)(
  'a line with bold words that is cut while somebody writes in it, and pasted in %s, stands there once',
  (goal) => {
    const bold = (word: string) => `<b data-lumivex-ele-id="bold">${word}</b>`;
    // The same words, with the break between the two parts in front of them, among them, behind
    // them, and behind bold words that end the line.
    const lines = [
      ['', `ZEBRAS ${bold('WALK')} HOME`],
      [`ZEBRAS ${bold('WALK')} `, 'HOME'],
      [`ZEBRAS ${bold('WALK')} HOME `, ''],
      [`${bold('ZEBRAS WALK')} `, ''],
    ];
    const wrong = SEEDS.flatMap((seed) =>
      play(seed, goal, lines).map((problem) => `VITE_SEED=${seed}: ${problem}`),
    );
    expect(wrong).toEqual([]);
  },
);

test('the next words of a line that is cut go along with it, though only the space before them had come by then', () => {
  const { people, deliver, exchange, shared } = meet(['ada', 'ben'], page(line('ZEBRAS')));
  const [ada, ben] = people as [Person, Person];
  // A space at the end of a line, with nothing behind it yet.
  ben.write(page(line('ZEBRAS&nbsp;')));
  ada.write(ada.page.replace(`${line('ZEBRAS')}\n`, ''));
  deliver(ben, true);
  deliver(ada, false);
  // Written after Ada got the space, so her paste in the next step can't know of this word.
  ben.write(page(line('ZEBRAS WALK')));
  // She pastes the line as she cut it, without the space, though that has reached her. The word
  // still has to follow in the span and not in a line of its own.
  ada.write(ada.page.replace('last</p>', 'last <span data-lumivex-ele-id="line">ZEBRAS</span></p>'));
  exchange();
  // Either kind of space may stand between the words in the end.
  for (const text of [shared(), ada.page, ben.page])
    expect(wordsIn(text.replaceAll('&nbsp;', ' '))).toBe('above below last ZEBRAS WALK');
});
