// A scene as a composed picture: words and a visual, arranged by its layout, each with the moment at which it comes in.
import type { ExplainerScript } from '#shared/motion/explainer/script.ts';
import { cueAt, type SceneTime } from '#shared/motion/explainer/timing.ts';
import { listIn } from '#shared/values/given.ts';
import { make, textOf } from './elements.ts';
import type { Part } from './parts.ts';
import { type Picture, type PictureOptions, pictureOf, spread } from './visuals.ts';

/**
 * The element is not yet in the document. Each entry in the parts pairs an element with the second
 * at which it comes in and the way it does.
 */
export interface BuiltScene {
  el: HTMLElement;
  parts: Part[];
  picture: Picture | null;
  /** Of a question: its answers, and which of them are right. */
  answers: { el: HTMLButtonElement; isRight: boolean }[];
}

/**
 * Builds the picture first, because the choice of layout depends on whether there is one. The
 * layout's body then fills the words and enters their parts.
 */
export function buildScene(script: ExplainerScript, time: SceneTime, options: PictureOptions): BuiltScene {
  const { sc } = time;
  const picture = pictureOf(script, time, options);
  const layout = layoutOf(sc, Boolean(picture));
  const el = make('section', `lxm-scene lxm-l-${layout}${picture ? ' has-picture' : ''}`);
  el.dataset.scene = sc.id;
  // The picture's parts are copied into a new list, so adding the words' parts leaves the
  // picture's own list as it was.
  const scene: BuiltScene = { el, parts: [...(picture?.parts ?? [])], picture, answers: [] };
  const words = make('div', 'lxm-words');
  BODIES[layout]!(scene, words, time);
  if (words.childElementCount) el.append(words);
  if (picture) el.append(make('div', 'lxm-picture', picture.el));
  return scene;
}

type Layout = 'title' | 'center' | 'points' | 'split' | 'compare' | 'timeline' | 'check';

/**
 * A known layout named by the script wins; otherwise the content decides, in this order. A scene
 * with points and a picture becomes 'points', not 'split', and 'timeline' is reached only by name.
 */
function layoutOf(
  { layout, check, left, right, center, points }: SceneTime['sc'],
  hasPicture: boolean,
): Layout {
  // BODIES doubles as the list of known layouts. Only its own keys count, so a name like
  // "toString" falls through to the content.
  if (layout !== undefined && Object.hasOwn(BODIES, layout)) return layout as Layout;
  if (check) return 'check';
  if (left && right) return 'compare';
  if (center) return 'center';
  if (listIn(points).length) return 'points';
  return hasPicture ? 'split' : 'title';
}

const BODIES: Record<Layout, (scene: BuiltScene, words: HTMLElement, time: SceneTime) => void> = {
  title(scene, words, { sc }) {
    heading(scene, words, sc, 'h1');
    line(scene, words, 'lxm-note', textOf(sc.note) || textOf(sc.date), 0.75);
  },
  center(scene, words, { sc }) {
    line(scene, words, 'lxm-kicker', textOf(sc.kicker), 0);
    spokenWords(scene, words, 'h2', 'lxm-center', textOf(sc.center) || textOf(sc.title), 0.15);
    line(scene, words, 'lxm-note', textOf(sc.note), 0.9);
  },
  points(scene, words, time) {
    heading(scene, words, time.sc);
    // Points without text are dropped before the cut, so they take none of the six places.
    const points = listIn(time.sc.points).filter(textOf).slice(0, 6);
    const list = make('ol', 'lxm-points');
    for (const [index, point] of points.entries()) {
      const item = make('li', '', make('span', '', textOf(point)));
      add(scene, list, item, pointAt(point, index, points.length, time), 'left');
    }
    words.append(list);
  },
  split(scene, words, time) {
    heading(scene, words, time.sc);
    for (const [index, point] of listIn(time.sc.points).filter(textOf).slice(0, 4).entries()) {
      // The count stays 4 even with fewer points, so two lines are timed as the first two of four.
      line(scene, words, 'lxm-line', textOf(point), pointAt(point, index, 4, time));
    }
    line(scene, words, 'lxm-note', textOf(time.sc.note), 0.7);
  },
  compare(scene, words, time) {
    heading(scene, words, time.sc);
    const sides = make('div', 'lxm-sides');
    for (const [index, side] of [time.sc.left, time.sc.right].entries()) {
      const card = make('div', 'lxm-side', make('h3', '', textOf(side?.title)));
      const list = make('ul');
      add(scene, sides, card, 0.35 + index * 0.3, index ? 'right' : 'left');
      for (const [row, point] of listIn(side?.points).filter(textOf).slice(0, 5).entries()) {
        // The sides overlap in time: the third row on the left and the first on the right both
        // have index 2, as 0 * 2 + 2 = 1 * 2 + 0.
        const at = pointAt(point, index * 2 + row, 6, time) + 0.3;
        add(scene, list, make('li', '', textOf(point)), at, 'rise');
      }
      card.append(list);
    }
    words.append(sides);
  },
  timeline(scene, words, time) {
    heading(scene, words, time.sc);
    const points = listIn(time.sc.points).filter(textOf).slice(0, 6);
    const list = make('ol', 'lxm-dates');
    for (const [index, point] of points.entries()) {
      // "1969 – First steps" has its date in front.
      const { date } = Object(point) as { date?: unknown };
      // The front part has at most 16 characters and the dash needs space on both sides, so
      // "2010-2015" alone is not split. Without a match the whole text goes into the second part.
      const [, before = '', after = textOf(point)] = /^(.{1,16}?)\s+[–—-]\s+(.+)$/s.exec(textOf(point)) ?? [];
      // A text given as the date comes before one found in front, and the point's text then stays
      // whole, dash included.
      const item = make(
        'li',
        '',
        make('b', '', textOf(date) || before),
        make('span', '', date ? textOf(point) : after),
      );
      add(scene, list, item, pointAt(point, index, points.length, time), 'rise');
    }
    words.append(list);
  },
  check(scene, words, { sc }) {
    line(scene, words, 'lxm-kicker', textOf(sc.kicker), 0);
    spokenWords(scene, words, 'h2', 'lxm-question', textOf(sc.check?.q), 0.1);
    const list = make('div', 'lxm-answers');
    for (const [index, option] of listIn(sc.check?.options).filter(textOf).slice(0, 5).entries()) {
      const answer = make('button', '', textOf(option)) as HTMLButtonElement;
      answer.type = 'button';
      // An answer can be marked on the option itself or by its index in the check. With marks on
      // the options, several can be right.
      const isRight = (Object(option) as { right?: unknown }).right === true || index === sc.check?.right;
      scene.answers.push({ el: answer, isRight });
      // The answers follow each other by 0.16 seconds: the first comes at 0.7, the fifth at 1.34.
      add(scene, list, answer, 0.7 + index * 0.16, 'rise');
    }
    words.append(list);
  },
};

function heading(scene: BuiltScene, words: HTMLElement, { kicker, title }: SceneTime['sc'], tag = 'h2'): void {
  line(scene, words, 'lxm-kicker', textOf(kicker), 0);
  spokenWords(scene, words, tag, 'lxm-title', textOf(title), 0.1);
}

/**
 * An empty text adds neither element nor part, so the layouts can pass optional fields without
 * asking first.
 */
function line(scene: BuiltScene, words: HTMLElement, className: string, text: string, at: number): void {
  if (text) add(scene, words, make('p', className, text), at, 'rise');
}

/**
 * Places the element and enters its moment in one step, so that neither is forgotten.
 */
function add(scene: BuiltScene, parent: HTMLElement, el: HTMLElement, at: number, how: Part['how']): void {
  parent.append(el);
  scene.parts.push({ el, at, how });
}

/** Word after word rises from behind its line. */
function spokenWords(
  scene: BuiltScene,
  words: HTMLElement,
  tag: string,
  className: string,
  text: string,
  at: number,
): void {
  if (!text) return;
  const el = make(tag, className);
  // Up to 42 characters are short, up to 90 medium, and more are long; the style sheet can pick a
  // size by this.
  el.dataset.length = text.length > 90 ? 'long' : text.length > 42 ? 'medium' : 'short';
  const pieces = text.split(/\s+/);
  for (const [index, piece] of pieces.entries()) {
    const inner = make('span', '', piece);
    // The outer span stays in place while the inner one moves. The space between the words is real
    // text, so lines can wrap there.
    el.append(make('span', 'lxm-w', inner), ' ');
    // Words follow at 0.07 seconds, but from 13 words on the step shrinks so that the last begins
    // within 0.9 seconds. With 30 words the step is 0.03, and the last starts 0.87 after the
    // first.
    scene.parts.push({ el: inner, at: at + index * Math.min(0.07, 0.9 / pieces.length), how: 'word' });
  }
  words.append(el);
}

/**
 * A cue found in the narration wins, even at second 0; otherwise the place in the row decides.
 * Object() lets a plain string or null be asked for a cue too.
 */
function pointAt(point: unknown, index: number, count: number, time: SceneTime): number {
  return cueAt(time, (Object(point) as { cue?: unknown }).cue) ?? 0.55 + spread(index, count, time);
}
