// For tests: Anna takes something elsewhere, in which Ben is writing, or beside which he writes there. In the end it stands in one place, with
// all words of both.
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import {
  clock,
  closePages,
  openFor,
  readForAll,
  room,
  Story,
  showPart,
  wordsIn,
  writeIn,
  writers,
} from './test-stories.ts';
import type { TestWriter } from './test-writer.ts';

const paragraph = (id: string, words: string, name = 'p') =>
  `<${name} data-lumivex-ele-id="${id}">${words}</${name}>`;
const point = (id: string, words: string) => paragraph(id, words, 'li');
/**
 * `walk` is the word that gets bold in BOLD, and by `Zebras` carryBeside finds where the line has
 * got to, so neither can change alone. Ben's places come out as 0, 7, 12 and 16.
 */
const WORDS = 'Zebras walk home';
/** Where Ben may begin: in front of each word, and behind the last. */
const PLACES = [0, WORDS.indexOf('walk'), WORDS.indexOf('home'), WORDS.length];
const LINE = paragraph('line', WORDS);
/**
 * This line has three child nodes, so a selection up to its end stops at child 3, and its first
 * and last nodes are the texts around the bold word.
 */
const BOLD = paragraph('line', WORDS.replace('walk', '<b>walk</b>'));
const row = (id: string, cells: readonly string[]) => `<tr data-lumivex-ele-id="${id}">${cells.join('')}</tr>`;
/**
 * Ben's line is a cell here, so a selection that starts in a line above runs into a table in which
 * he is writing.
 */
const TABLE = `<table data-lumivex-ele-id="table"><tbody data-lumivex-ele-id="body">${row('r1', [
  paragraph('a1', 'foxtrot', 'td'),
  paragraph('line', WORDS, 'td'),
])}${row('r2', [paragraph('a2', 'lima', 'td'), paragraph('b2', 'mike', 'td')])}</tbody></table>`;

interface Carried {
  /** Ben writes in what has the id "line". */
  html: string;
  /** What Anna selects: from the start of the first to the start of the second, or to its end. */
  from: string;
  /**
   * The selection ends at offset 0 of this element, so none of its own words are taken. It wins if
   * `to` is given as well.
   */
  before?: string;
  /**
   * One of the two has to be there: without `before`, this is used unasked.
   */
  to?: string;
}

/** What Anna cuts. */
const CARRIED = {
  'a line': { html: LINE, from: 'line', before: 'two' },
  'a line with bold words': { html: BOLD, from: 'line', before: 'two' },
  'the words of a line with bold words': { html: BOLD, from: 'line', to: 'line' },
  'a heading': { html: paragraph('line', WORDS, 'h2'), from: 'line', before: 'two' },
  'two lines': { html: `${LINE}\n${paragraph('other', 'charlie')}`, from: 'line', before: 'two' },
  'three lines': {
    html: `${paragraph('other', 'charlie')}\n${LINE}\n${paragraph('third', 'delta')}`,
    from: 'other',
    before: 'two',
  },
  'three lines to their end': {
    html: `${paragraph('other', 'charlie')}\n${LINE}\n${paragraph('third', 'delta')}`,
    from: 'other',
    to: 'third',
  },
  'the words of a line': { html: LINE, from: 'line', to: 'line' },
  'the words of a point': {
    html: `<ul data-lumivex-ele-id="list">${point('first', 'golf')}${point('line', WORDS)}${point('third', 'hotel')}</ul>`,
    from: 'line',
    to: 'line',
  },
  'the second of two lines': {
    html: `${paragraph('other', 'charlie')}\n${LINE}`,
    from: 'other',
    before: 'two',
  },
  'the first of two lines to their end': {
    html: `${LINE}\n${paragraph('other', 'charlie')}`,
    from: 'line',
    to: 'other',
  },
  'a point': {
    html: `<ul data-lumivex-ele-id="list">${point('first', 'golf')}${point('line', WORDS)}${point('third', 'hotel')}</ul>`,
    from: 'line',
    before: 'third',
  },
  'a point with points below it': {
    html: `<ul data-lumivex-ele-id="list">${point('first', 'golf')}${point('line', `${WORDS}\n<ul data-lumivex-ele-id="below">${point('sub', 'charlie')}</ul>`)}${point('third', 'hotel')}</ul>`,
    from: 'line',
    before: 'third',
  },
  'a line and the table below it': {
    html: `${paragraph('other', 'charlie')}\n${TABLE}`,
    from: 'other',
    before: 'two',
  },
  'a line, a table and a line': {
    html: `${paragraph('other', 'charlie')}\n${TABLE}\n${paragraph('third', 'delta')}`,
    from: 'other',
    to: 'third',
  },
  'a list': {
    html: `<ul data-lumivex-ele-id="list">${point('first', 'golf')}${point('line', WORDS)}${point('third', 'hotel')}</ul>`,
    from: 'first',
    before: 'two',
  },
} satisfies Record<string, Carried>;

export type CarriedThing = keyof typeof CARRIED;

interface Goal {
  words: string;
  /**
   * Counted in characters of the text, not of the markup: `&nbsp;` is one, so 13 is the end of
   * `india juliet&nbsp;`.
   */
  at: number;
  /**
   * Pressed at that place just before the paste, so Enter behind `india` opens the line that takes
   * the words.
   */
  key?: string;
  /** It stands in another text. */
  isIn?: 'tab' | 'box' | 'slide';
}

/** Where she pastes it. */
const GOALS = {
  'a new line': { words: 'india', at: 5, key: 'Enter' },
  'an empty line': { words: '<br>', at: 0 },
  'the end of a line': { words: 'india juliet&nbsp;', at: 13 },
  'the start of a line': { words: '&nbsp;india juliet', at: 0 },
  'the middle of a line': { words: 'india &nbsp;juliet', at: 6 },
  'another tab': { words: '<br>', at: 0, isIn: 'tab' },
  'a line of another tab': { words: 'india juliet&nbsp;', at: 13, isIn: 'tab' },
  'another box': { words: 'india juliet&nbsp;', at: 13, isIn: 'box' },
  'another slide': { words: '<br>', at: 0, isIn: 'slide' },
} satisfies Record<string, Goal>;

/**
 * The box stays open, for whoever uses it to fill and close. Box 1 reaches from 5% to 40% and box
 * 2 from 45% to 80%, so they do not overlap.
 */
const box = (n: number) =>
  `<div data-lumivex-box data-lumivex-ele-id="b${n}" style="left:${n * 40 - 35}%;top:10%;width:35%;height:80%">`;
/**
 * Opens a slide and its first box, and closes neither: the text that follows has to end with
 * `</div>` and `</section>`, as the pieces in TEXTS do.
 */
const slide = (n: number) =>
  `<section data-lumivex-slide="${n}" data-lumivex-canvas data-lumivex-ele-id="t${n}">\n${box(n)}`;
/** What stands around two texts, and between them. */
const TEXTS: Record<'tab' | 'box' | 'slide', [string, string, string]> = {
  tab: ['', '</section>\n<section data-lx-doc-tab data-lx-doc-tab-title="T2" data-lumivex-ele-id="t2">', ''],
  box: [slide(1), `</div>\n${box(2)}`, '</div>\n</section>'],
  slide: [slide(1), `</div>\n</section>\n${slide(2)}`, '</div>\n</section>'],
};

export type CarryGoal = keyof typeof GOALS;
/**
 * `isFast` changes only the wait between cut and paste, which is then 10 to 140 ms. Without any of
 * these, Anna cuts as soon as she has selected, and Ben is already writing.
 */
export type CarryWay = 'isFast' | 'isInGoal' | 'isSlow' | 'isDragged' | 'isByMenu';

/**
 * None of these is a word of the page. Words are compared whole, so `fox` is not mixed up with the
 * `foxtrot` of the table.
 */
const TYPED = ['fox', 'quick', 'brown', 'horse', 'tired', 'lions', 'yellow'];
/**
 * The `!` is only for the types. While an element is cut it may be null, which is why
 * carryBoxBeside asks with `?.`.
 */
const find = ({ page }: TestWriter, id: string) =>
  page.document.querySelector<HTMLElement>(`[data-lumivex-ele-id="${id}"]`)!;

/**
 * `isInGoal`: Ben writes in the line in which it is pasted, once it is there. `isSlow`: he goes on between her selecting it and her cut.
 * `isDragged`: she drags it there. `isByMenu`: she cuts the whole element, and pastes it behind the goal, from its menu.
 */
export async function carryBeside(
  seed: number,
  what: CarriedThing,
  where: CarryGoal,
  how?: CarryWay,
): Promise<Story> {
  // Typed as Goal, so that `key` and `isIn` can be read from each goal, also from those that leave
  // them out.
  const place: Goal = GOALS[where];
  const isOnSlide = place.isIn === 'box' || place.isIn === 'slide';
  const story = new Story(seed, isOnSlide ? 'deck' : 'doc');
  const people = writers.slice(0, 2) as [TestWriter, TestWriter];
  const [anna, ben] = people;
  const [isInGoal, isDragged] = [how === 'isInGoal', how === 'isDragged'];
  const carried: Carried = CARRIED[what];
  // Alone in its box, a line is written in by itself.
  const goal = paragraph('goal', place.words) + (place.isIn === 'slide' ? paragraph('beside', 'mike') : '');
  const lines = [paragraph('one', 'alpha'), carried.html, paragraph('two', 'bravo')];
  // Drawn from the story's own chance, so a seed settles the side. Another draw put in front of it
  // would change what the same seed plays.
  const isAbove = story.random(2) === 1;
  const [before, between, behind] = place.isIn ? TEXTS[place.isIn] : ['', '', ''];
  // `between` closes the first text and opens the second, so it has to stand between the goal and
  // the lines on either side. The paragraph `last` then falls into whichever text comes second.
  const all = isAbove ? [goal, between, ...lines] : [...lines, between, goal];
  const html = story.around([before, ...all, paragraph('last', 'kilo'), behind].filter(Boolean));
  await openFor(people, story, seed, html);
  // Read before anybody writes: these are the words, and their order, to which taking back has to
  // lead.
  const start = wordsIn(anna.page.document.body);
  const goTo = (writer: TestWriter, id: string) => {
    // With the goal above, `goal` is in the first part and `line` in the second. With it below,
    // `line` gives false === false, and so is in the first.
    const isFirst = isAbove === (id === 'goal');
    // Two boxes stand on the same slide, so there is no other part to show for them.
    if (place.isIn && place.isIn !== 'box') showPart(writer, story.kind, isFirst ? 0 : 1);
    // A press opens all of a box.
    if (isOnSlide)
      writer.tell('toolbar:action', { command: 'editElementText', value: `[data-lumivex-ele-id="${id}"]` });
  };
  for (const writer of people) goTo(writer, 'line');
  // The writing is not awaited. It goes on while the clock passes, so Anna's steps fall between
  // his letters.
  if (!isInGoal) writeIn(ben, find(ben, 'line'), PLACES, TYPED, story);
  await clock.pass(100 + story.random(1800));

  // One object for both halves: what the page puts into it at the cut or the start of the drag is
  // what it finds at the paste or the drop.
  const data = new anna.page.DataTransfer();
  // The event goes to whatever has the focus, so the caret must be in the right text first. An
  // event made by a script cuts and pastes nothing by itself; the page's own listeners have to,
  // and they have run when dispatchEvent returns.
  const carry = (way: 'cut' | 'paste') => {
    const { document, ClipboardEvent } = anna.page;
    const event = new ClipboardEvent(way, { clipboardData: data, bubbles: true, cancelable: true });
    document.activeElement!.dispatchEvent(event);
  };
  const drag = (way: 'dragstart' | 'drop', el: Element) => {
    // The point lies 5 pixels inside the right edge, at half height: a line with right 400, top
    // 100 and height 20 gives 395 and 110. A drop so aims at the end of the goal, whatever its
    // `at` says.
    const { right, top, height } = el.getBoundingClientRect();
    const place = { clientX: right - 5, clientY: top + height / 2 };
    const event = { dataTransfer: data, bubbles: true, cancelable: true, ...place };
    el.dispatchEvent(new anna.page.DragEvent(way, event));
  };
  const first = find(anna, carried.from);
  anna.writeAt(first, 0);
  const last = find(anna, carried.before ?? carried.to!);
  // The offsets count child nodes, not letters: 0 is in front of the first node, and the number of
  // nodes is behind the last.
  anna.page.getSelection()!.setBaseAndExtent(first, 0, last, carried.before ? 0 : last.childNodes.length);
  // A mouse selects from letter to letter.
  if (isDragged && !carried.before) {
    // Both ends go into the nodes inside the line. For the bold line that is from the start of
    // `Zebras ` to the end of ` home`.
    const [start, end] = [first.firstChild!, last.lastChild!];
    anna.page.getSelection()!.setBaseAndExtent(start, 0, end, end.textContent!.length);
  }
  // Only here does time pass between selecting and cutting, so that Ben's letters can arrive
  // inside what is already selected.
  if (how === 'isSlow') {
    story.note(anna, 'selects it');
    await clock.pass(100 + story.random(1400));
  }
  // The command names one element by its selector and does not use the selection's end, so of two
  // lines only the one in `from` is carried.
  const byMenu = (command: string, id: string) =>
    anna.tell('toolbar:action', { command, value: `[data-lumivex-ele-id="${id}"]` });
  if (isDragged) drag('dragstart', first);
  else if (how === 'isByMenu') byMenu('cutElement', carried.from);
  else carry('cut');
  story.note(anna, `cuts ${data.getData('text/html')}`);
  // The clock stands still but for this wait, so it decides how much of Ben's writing gets through
  // between the cut and the paste.
  const wait = story.pick(how === 'isFast' ? [10, 30, 60, 100, 140] : [60, 100, 150, 300, 600, 1500, 2500]);
  await clock.pass(wait);
  // Anna changes to the goal's part only after the wait, so until then she still has the place of
  // the cut before her.
  goTo(anna, 'goal');
  if (isDragged) drag('drop', find(anna, 'goal'));
  else if (how === 'isByMenu') byMenu('pasteElement', 'goal');
  else {
    anna.writeAt(find(anna, 'goal'), place.at);
    if (place.key) anna.press(place.key);
    carry('paste');
  }
  story.note(anna, `pastes ${isAbove ? 'above' : 'below'} after ${wait}`);
  // Ben looks for the goal only 1500 ms after the paste, so that it can have reached him. He
  // writes at the other end of the line: for a paste at 13 he begins at 0, for one at 0 behind the
  // last letter.
  if (isInGoal) {
    await clock.pass(1500);
    const line = find(ben, 'goal');
    writeIn(ben, line, [place.at > 0 ? 0 : line.textContent!.length], TYPED, story);
  }
  await clock.pass(9000);

  const look = (when: string) => {
    const shown = wordsIn(anna.page.document.body);
    story.note(anna, `${when}: ${anna.page.document.querySelector('[data-lumivex-ele-id="root"]')!.innerHTML}`);
    // Each word of the page and of Ben has to be there exactly once. `wrong` has those lost or
    // doubled, `torn` whatever nobody wrote: `fox` typed inside `walk` would give `wafoxlk`, which
    // is torn, with `walk` and `fox` both wrong.
    const wanted = [...start, ...TYPED];
    const wrong = wanted.filter((word) => shown.filter((one) => one === word).length !== 1);
    const torn = shown.filter((word) => !wanted.includes(word));
    if (wrong.length + torn.length > 0) story.problems.push(`${when}: ${shown.join(' ')}`);
  };
  look('carried');
  const text = anna.page.document
    .querySelector('[data-lumivex-ele-id="root"]')!
    .textContent!.replace(/\s+/g, ' ');
  // The `<` is worked out before the `!==`. With the goal above, `Zebras` has to come before
  // `alpha`; if it still comes behind, true !== false reports it.
  if (isAbove !== text.indexOf('Zebras') < text.indexOf('alpha'))
    story.problems.push(`stands where it was: ${text}`);
  // While nobody else has written in it since, the cut and the paste are two steps.
  const isBack = () => start.every((word) => wordsIn(anna.page.document.body).join('').includes(word));
  let steps = 0;
  // Undo is pressed at least once and at most three times. If the first press takes away the
  // paste, `Zebras` is missing; the second brings it back, and `steps` ends at 2, which is also
  // how often redo is pressed.
  for (; steps === 0 || (steps < 3 && !isBack()); steps++) {
    anna.press('z', { ctrlKey: true });
    await clock.pass(3000);
  }
  look('taken back');
  // Ben's words are left out, since they may stand between the others; only the order of the first
  // words counts.
  const back = wordsIn(anna.page.document.body).filter((word) => start.includes(word));
  if (back.join() !== start.join()) story.problems.push(`taken back in another order: ${back.join(' ')}`);
  return redoAndEnd(story, people, html, steps, look);
}

/** Anna does again as many steps as she has taken back. */
async function redoAndEnd(
  story: Story,
  people: readonly [TestWriter, ...TestWriter[]],
  html: string,
  steps: number,
  look: (when: string) => void,
): Promise<Story> {
  for (let left = steps; left > 0; left--) {
    people[0].press('y', { ctrlKey: true });
    await clock.pass(3000);
  }
  look('done again');
  // The pages and the room are read before closePages, which therefore has to stay last.
  readForAll(people, story);
  story.log.push('START', html, 'END', room.text);
  await closePages();
  return story;
}

/** Anna cuts a whole box of a slide in which Ben writes, and pastes it on another slide, or on the same one. `isByKeys`: not by its menu. */
export async function carryBoxBeside(
  seed: number,
  goal: 'another slide' | 'its slide',
  isByKeys: boolean,
): Promise<Story> {
  const story = new Story(seed, 'deck');
  const people = writers.slice(0, 2) as [TestWriter, TestWriter];
  const [anna, ben] = people;
  // The first piece is not needed, as the first slide is put together by hand to hold two boxes.
  const [, border, end] = TEXTS.slide;
  // Slide `t1` holds `b1`, which is carried, and `b3`; slide `t2` opens with its own `b2`. The
  // second box is number 3 so that no id comes twice.
  const html = story.around([
    slide(1) + LINE + paragraph('other', 'charlie'),
    `</div>\n${box(3)}${paragraph('two', 'bravo')}`,
    border + paragraph('goal', 'india') + end,
  ]);
  await openFor(people, story, seed, html);
  const start = wordsIn(anna.page.document.body);
  const byMenu = (writer: TestWriter, command: CommandName, id: string) =>
    writer.tell('toolbar:action', { command, value: `[data-lumivex-ele-id="${id}"]` });
  // Ben has to open the box's text before he can write there. Anna does not, as she takes the box
  // as a whole.
  byMenu(ben, 'editElementText', 'line');
  writeIn(ben, find(ben, 'line'), PLACES, TYPED, story);
  await clock.pass(100 + story.random(1800));
  const data = new anna.page.DataTransfer();
  // Sent to the body and not to the focus, because Anna has a box selected and no caret in a text.
  const byKeys = (way: 'cut' | 'paste') => {
    const event = new anna.page.ClipboardEvent(way, { clipboardData: data, bubbles: true, cancelable: true });
    anna.page.document.body.dispatchEvent(event);
  };
  if (isByKeys) {
    anna.select(find(anna, 'b1'));
    byKeys('cut');
  } else byMenu(anna, 'cutElement', 'b1');
  story.note(anna, 'cuts the box');
  await clock.pass(story.pick([60, 100, 150, 300, 600, 1500, 2500]));
  if (goal === 'another slide') showPart(anna, 'deck', 1);
  if (isByKeys) byKeys('paste');
  else byMenu(anna, 'pasteElement', goal === 'another slide' ? 't2' : 't1');
  story.note(anna, 'pastes it');
  await clock.pass(9000);
  const look = (when: string) => {
    const root = anna.page.document.querySelector('[data-lumivex-ele-id="root"]')!;
    story.note(anna, `${when}: ${root.innerHTML}`);
    const shown = wordsIn(root);
    const wanted = [...start, ...TYPED];
    // With each wanted word there once, a torn piece can only make the list longer, so comparing
    // the lengths below finds it.
    const isWrong = wanted.some((word) => shown.filter((one) => one === word).length !== 1);
    const boxes = root.querySelectorAll('[data-lumivex-box]').length;
    // `b3` is never carried, so its parent is the first slide. The line has to be away from it
    // only for `another slide`, and not once the cut is taken back.
    const isAway = find(anna, 'line')?.closest('section') !== find(anna, 'b3')?.parentElement;
    const isWell = isAway === (goal === 'another slide' && when !== 'taken back');
    if (isWrong || shown.length > wanted.length || boxes !== 3 || !isWell)
      story.problems.push(`${when}: ${boxes} boxes, ${shown.join(' ')}`);
  };
  look('carried');
  // Until the others have written in it since, the cut and the paste are two steps.
  let steps = 0;
  // Two presses at most: the first may only take away the pasted box, and then the line is missing
  // until the second.
  for (; steps === 0 || (steps < 2 && !find(anna, 'line')); steps++) {
    anna.press('z', { ctrlKey: true });
    await clock.pass(3000);
  }
  look('taken back');
  return redoAndEnd(story, people, html, steps, look);
}

/** What Anna does with a line whose words she has selected. */
const OVER = {
  'types over': (anna: TestWriter) => anna.press('G'),
  deletes: (anna: TestWriter) => anna.press('Backspace'),
  'makes bold': (anna: TestWriter) => anna.tell('toolbar:action', { command: 'bold' }),
};

export type LineAct = keyof typeof OVER;

/** Ben writes in the line meanwhile. No word of his is torn, and what he begins afterwards stands there once. */
export async function changeLineBeside(seed: number, act: LineAct): Promise<Story> {
  const story = new Story(seed, 'doc');
  const people = writers.slice(0, 2) as [TestWriter, TestWriter];
  const [anna, ben] = people;
  const html = story.around([paragraph('one', 'alpha'), LINE, paragraph('two', 'bravo')]);
  await openFor(people, story, seed, html);
  const start = wordsIn(anna.page.document.body);
  writeIn(ben, find(ben, 'line'), PLACES, TYPED, story);
  await clock.pass(100 + story.random(1800));
  const line = find(anna, 'line');
  anna.writeAt(line, 0);
  anna.page.getSelection()!.selectAllChildren(line);
  story.note(anna, 'selects it');
  await clock.pass(story.pick([0, 100, 300, 1000]));
  // Counted on Ben's own page, right before Anna acts, since his newest letters may not have
  // reached hers. A word he has only half typed counts as begun.
  const begun = wordsIn(ben.page.document.body).length - start.length;
  OVER[act](anna);
  story.note(anna, act);
  if (act === 'types over') {
    // The `G` has been typed by the act itself, so with these letters the line gets `Gone.`
    for (const letter of 'one.') {
      await clock.pass(50 + story.random(150));
      anna.press(letter);
    }
  }
  await clock.pass(9000);
  const shown = wordsIn(anna.page.document.body);
  const wanted = [...start, ...TYPED, ...(act === 'types over' ? ['Gone.'] : [])];
  // Bold loses nothing, so all words are due. Otherwise only those Ben begins later are: with two
  // begun, the list starts at `brown`. `Gone.` stands at its end and is due too.
  const due = act === 'makes bold' ? wanted : wanted.slice(start.length + begun);
  const wrong = due.filter((word) => shown.filter((one) => one === word).length !== 1);
  // A word that went as a whole is no problem, but a piece of one that stayed behind is.
  const torn = shown.filter((word) => !wanted.includes(word));
  if (wrong.length + torn.length > 0) story.problems.push(`${act}: ${shown.join(' ')}`);
  readForAll(people, story);
  story.log.push('START', html, 'END', room.text);
  await closePages();
  return story;
}
