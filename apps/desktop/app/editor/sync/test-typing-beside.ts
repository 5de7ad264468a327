// For tests: Ben types in a line, letter by letter, while Ada does something else with it, all while their messages are on their way.
import { vi } from 'vitest';
import { meet, type Person, storyFrom } from './test-people.ts';

/** No letter twice, so that his caret can be found. */
export const TYPED = 'αβγ δεζηθ ικλμ ';

/** What a page says, for people to read. */
export function short(text: string): string {
  return text.replace(/ data-lumivex-ele-id="([^"]*)"/g, ' $1').replace(/\n/g, '~');
}

/** What the line says before his words, and behind them. */
const LINES = [
  ['', 'ZEBRAS WALK'],
  ['ZEBRAS ', 'WALK'],
  ['ZEBRAS WALK ', ''],
];

/** `page` is the page around the words of that line. With `isTold`, the story is told in the log. */
export function besideTyping(
  seed: number,
  page: (words: string) => string,
  isTold: boolean,
  lines: readonly (readonly string[])[] = LINES,
) {
  const random = storyFrom(seed);
  vi.useFakeTimers({ now: 0, toFake: ['Date'] });
  const [before, after] = lines[random(lines.length)] as [string, string];
  const tell = isTold ? (news: string) => console.log(short(news)) : undefined;
  const { people, deliver, exchange, shared } = meet(['ada', 'ben'], page(before + after), tell);
  const [ada, ben] = people as [Person, Person];
  let typed = 0;
  /** False where his caret has no place any more. */
  const type = () => {
    const last = TYPED.slice(0, typed);
    const at = typed
      ? ben.page.lastIndexOf(last.trimEnd().at(-1)!)
      : ben.page.indexOf(before + after) + before.length;
    if (at < 0) return false;
    const place = typed ? at + 1 + (last.endsWith(' ') ? 1 : 0) : at;
    const next = TYPED.slice(typed, typed + 1 + random(2));
    typed += next.length;
    ben.write(ben.page.slice(0, place) + next + ben.page.slice(place));
    return true;
  };
  /** Some of them arrive. */
  const messages = () => {
    for (let count = random(6); count > 0; count--) deliver([ada, ben][random(2)]!, random(2) === 0);
    vi.setSystemTime(Date.now() + 100);
  };
  /** All of them have. */
  const settle = () => {
    vi.setSystemTime(Date.now() + 100);
    exchange(() => random(2) === 0);
    vi.setSystemTime(Date.now() + 3000);
  };
  return {
    random,
    ada,
    isTyping: () => typed < TYPED.length,
    isBetweenWords: () => TYPED[typed - 1] === ' ',
    type,
    messages,
    settle,
    /** The line in the end. */
    wanted: wordsIn(`${before}${TYPED}${after}`),
    /** What the room holds, and what each of them sees. */
    texts: () => [shared(), ada.page, ben.page],
  };
}

export function wordsIn(text: string): string {
  return text
    .replace(/<[^>]*>/g, ' ')
    .replace(/\s+/g, ' ')
    .trim();
}
