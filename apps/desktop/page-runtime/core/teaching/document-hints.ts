/**
 * A new document says what to do with it as if someone were writing the words: the title first, then some lines. All of
 * them are there at once when the person begins to write.
 */
import { cssString } from '../frame/runtime-chrome.ts';

export interface HintWords {
  title: string;
  lines: string[];
}

/** What is to be read at one moment. */
export interface TypedHint {
  title: string;
  body: string;
  done: boolean;
}

/** Times in milliseconds. */
export interface HintPace {
  startMs: number;
  titleCharMs: number;
  bodyCharMs: number;
  /** After the title and after each line. */
  pauseMs: number;
}

export const HINT_PACE: HintPace = { startMs: 500, titleCharMs: 40, bodyCharMs: 18, pauseMs: 320 };

export function typedAt(words: HintWords, elapsed: number, pace: HintPace): TypedHint {
  let left = elapsed - pace.startMs;
  let done = true;
  const typed = [words.title, ...words.lines].map((part, i) => {
    if (!done) return '';
    const characters = charactersOf(part);
    const perCharacter = i ? pace.bodyCharMs : pace.titleCharMs;
    const shown = left > 0 ? Math.min(characters.length, 1 + Math.floor(left / perCharacter)) : 0;
    done = shown === characters.length;
    left -= characters.length * perCharacter + pace.pauseMs;
    return characters.slice(0, shown).join('');
  });
  const body = typed.slice(1);
  while (body.at(-1) === '') body.pop();
  return { title: typed[0]!, body: body.join('\n'), done };
}

export interface DocHintPlayerOptions {
  /** A clock in milliseconds that only goes forward. */
  now?(): number;
  /** Runs a function with the next frame of the screen. */
  frame?(run: () => void): unknown;
  /** Takes the hint as a stylesheet. */
  paint(css: string): void;
  /** The person asked for less motion. */
  reduced(): boolean;
  /** Nothing has been written in the document yet. */
  blank(): boolean;
  onDone?(): void;
}

export interface DocHintPlayer {
  /** Keeps the room free until the words arrive. */
  hold(): void;
  /** Plays these words. The same words again don't disturb the typing. */
  words(words: HintWords): void;
  /** The person has begun to write: everything is to be read at once. */
  finish(): void;
  readonly done: boolean;
}

export function createDocHintPlayer(options: DocHintPlayerOptions): DocHintPlayer {
  const {
    now = () => performance.now(),
    frame = requestAnimationFrame,
    paint,
    reduced,
    blank,
    onDone,
  } = options;
  let words: HintWords | null = null;
  let startedAt: number | null = null;
  let finished = false;
  let run = 0;

  function end(): void {
    finished = true;
    run++;
    if (!words) return;
    paint(hintCss(words.title, words.lines.join('\n')));
    onDone?.();
  }

  function play(): void {
    const own = ++run;
    const began = now();
    startedAt = began;
    const step = () => {
      if (own !== run || !words) return;
      const typed = typedAt(words, now() - began, HINT_PACE);
      paint(hintCss(typed.title, typed.body));
      if (typed.done) {
        finished = true;
        onDone?.();
      } else frame(step);
    };
    frame(step);
  }

  return {
    hold() {
      if (!finished && !words && !reduced() && blank()) paint(hintCss('', ''));
    },
    words(next) {
      const changed = !words || words.title !== next.title || words.lines.join('\n') !== next.lines.join('\n');
      words = next;
      if (finished || reduced() || !blank()) end();
      else if (changed || startedAt === null) play();
    },
    finish() {
      if (!finished) end();
    },
    get done() {
      return finished;
    },
  };
}

/** On a line of a document that has a hint and no text. */
export const EMPTY_LINE = '[data-lx-placeholder][data-lxp-empty]:not([data-lx-slot])';

/** Draws the words where the document's own hints would stand: in its empty title and in the first empty line. */
function hintCss(title: string, body: string): string {
  return `[data-lx-doc-tab] > h1:first-child${EMPTY_LINE}::before { content: ${cssString(title)} }
[data-lx-doc-tab] > h1:first-child + p${EMPTY_LINE}::before { content: ${cssString(body)}; white-space: pre-line }`;
}

/** What a reader takes for one character: a flag, a letter with its accents. */
function charactersOf(text: string): string[] {
  segmenter ??= new Intl.Segmenter();
  return Array.from(segmenter.segment(text), ({ segment }) => segment);
}

/** The browser takes long to make one, and few pages need it. */
let segmenter: Intl.Segmenter | undefined;
