import { afterEach, expect, test, vi } from 'vitest';
import { seedsToPlay } from '../../../../../scripts/seeded-random.ts';
import { storyFrom } from './test-people.ts';
import { twoWriters } from './test-two-writers.ts';
import { besideTyping, short, TYPED, wordsIn } from './test-typing-beside.ts';

// Ada deletes a line, or its words, while Ben is writing in it, and takes that back, all while their messages are on their way. In the end
// the line reads as if she had done neither.
// `VITE_SEED=17 npx vitest run --project node undoing-law` tells one story again, and `VITE_SEED=1-500` many.
const SEEDS = seedsToPlay(300);

const line = (words: string, id = 'line') => `<li data-lumivex-ele-id="${id}">${words}</li>`;
const page = (middle: string) =>
  `<ul data-lumivex-ele-id="list">${line('above', 'above')}${middle}${line('below', 'below')}</ul>`;
const LINE = /<li data-lumivex-ele-id="line">(.*?)<\/li>/;
/** All words of all lines, and what is left when they have been selected and deleted. */
const LINES = /(?<=^<ul [^>]*><li [^>]*>).*(?=<\/li><\/ul>$)/;

afterEach(() => void vi.useRealTimers());

function play(seed: number): string[] {
  const story = besideTyping(seed, (words) => page(line(words)), SEEDS.length === 1);
  const { random, ada, wanted, settle } = story;
  const deletes = ['line', 'words', 'lines'][random(3)]!;
  let known = '';
  const words = (text: string) => (LINE.exec(text)?.[1] ?? '').replace('<br>', '');
  const takeAway = () => {
    known = deletes === 'lines' ? LINES.exec(ada.page)![0] : words(ada.page);
    if (deletes === 'lines') ada.write(ada.page.replace(LINES, '<br>'));
    else ada.write(ada.page.replace(LINE, deletes === 'words' ? line('<br>') : ''));
  };
  const takeBack = () => {
    if (deletes === 'lines') {
      const others = LINES.exec(ada.page)![0].replace('<br>', '');
      const isApart = others.includes('<');
      if (!isApart) ada.write(ada.page.replace(LINES, `${known}${others ? ` ${others}` : ''}`));
      return !isApart;
    }
    const others = words(ada.page);
    // Without any home, they stand there bare.
    if (LINE.test(ada.page)) ada.write(ada.page.replace(LINE, line(`${known}${others ? ` ${others}` : ''}`)));
    else ada.write(ada.page.replace(/(?=<li [^>]*"below")/, line(known)));
    return true;
  };
  const at = { delete: 1 + random(6), back: 0 };
  at.back = at.delete + 1 + random(8);
  for (let step = 0; story.isTyping() || step <= at.back; step++) {
    // Of a word that only just begins, nothing may be left, and a line that Ben has his own of again is another story.
    if (story.isTyping() && !story.type()) return [];
    if (step === at.delete) takeAway();
    if (step === at.back && !takeBack()) return [];
    story.messages();
  }
  settle();
  const problems: string[] = [];
  const check = (when: string) => {
    for (const text of story.texts()) {
      const said = wordsIn(text);
      if (said !== `above ${wanted} below`) problems.push(`${when}: ${short(text)}`);
    }
  };
  check('taken back');
  for (const time of deletes === 'lines' ? [] : ['again', 'a third time']) {
    // Her page leaves the words that are new to her, and brings back what it has first taken away.
    const rest = TYPED.trim()
      .split(' ')
      .filter((word) => !known.includes(word));
    ada.write(ada.page.replace(LINE, line(`${rest.join(' ')} `)));
    settle();
    takeBack();
    settle();
    check(`taken back ${time}`);
  }
  return problems.slice(0, 1);
}

test('a deletion that is taken back while somebody writes in the line leaves no trace', () => {
  const wrong = SEEDS.flatMap((seed) => play(seed).map((problem) => `VITE_SEED=${seed}: ${problem}`));
  expect(wrong).toEqual([]);
});

const WORDS = [
  'one',
  'two',
  'I',
  'a',
  '&amp;',
  '\u{1f600}',
  'fish&nbsp;swims',
  '<b>bold word</b>',
  'walking home',
];

interface Line {
  id: string;
  kind: 'p' | 'ul' | 'table';
  words: string[];
}

const KINDS = ['p', 'p', 'p', 'ul', 'table'] as const;
const marked = (tag: string, id: string) => `<${tag} data-lumivex-ele-id="${id}">`;

function written({ id, kind, words }: Line): string {
  const said = words.join(' ') || '<br>';
  if (kind === 'p') return `${marked('p', id)}${said}</p>`;
  if (kind === 'ul') return `${marked('ul', `ul${id}`)}${line(said, id)}</ul>`;
  const row = `${marked('tr', `tr${id}`)}${marked('td', id)}${said}</td></tr>`;
  return `${marked('table', `table${id}`)}<tbody>${row}</tbody></table>`;
}

/** Words are written, and words or lines taken away, one after the other, and then taken back in turn. Answers what isn't as it was. */
function playAlone(seed: number): string[] {
  const random = storyFrom(seed);
  const word = () => WORDS[random(WORDS.length)]!;
  let lines = Array.from({ length: 3 + random(5) }, (_, at): Line => {
    const words = Array.from({ length: 1 + random(5) }, word);
    return { id: `${at}`, kind: KINDS[random(KINDS.length)]!, words };
  });
  const { write, exchange, shared, shown } = twoWriters('');
  const problems: string[] = [];
  const before: string[] = [];
  const show = (next: string) => {
    write(0, next);
    exchange();
    // A line that was parted again may end with a space.
    const wrong = [shared(), ...shown].filter((text) => text.replace(/ (?=<\/p>)/g, '') !== next);
    problems.push(...wrong.map((text) => `${short(text)}, not ${short(next)}`));
  };
  const steps = 1 + random(4);
  for (let step = 0; step <= steps; step++) {
    before.push(lines.map(written).join('\n'));
    show(before.at(-1)!);
    const at = random(lines.length);
    const { words, kind } = lines[at]!;
    const last = at + random(lines.length - at);
    if (random(3) === 0) {
      lines = lines.with(at, { ...lines[at]!, words: words.toSpliced(random(words.length + 1), 0, word()) });
    } else if (kind === 'p' && lines[last]!.kind === 'p') {
      const left = [...words.slice(0, random(words.length + 1)), ...lines[last]!.words.slice(1 + random(4))];
      lines = lines.toSpliced(at, last - at + 1, { ...lines[at]!, words: left });
    } else if (lines.length > 1) lines = lines.toSpliced(at, 1);
  }
  for (const page of before.toReversed()) show(page);
  return problems.slice(0, 1);
}

test('whatever one person writes or deletes and takes back, the page is as before', () => {
  const wrong = SEEDS.flatMap((seed) => playAlone(seed).map((problem) => `VITE_SEED=${seed}: ${problem}`));
  expect(wrong).toEqual([]);
});
