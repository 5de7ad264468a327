// Ada writes, deletes, parts and joins paragraphs, alone or by Vyr, and goes back and on in her history, while Ben writes beside her. No undo or redo
// takes his words, brings back what he has deleted, or has a word twice; and whoever does again what was undone has all of it.
import { beforeAll, expect, test, vi } from 'vitest';
import { randomFrom, seedsToPlay, toldAgainBy } from '../../../../../scripts/seeded-random.ts';
import { rangeAtTextOffset, textOffsetAt } from '../../editing/session/text-offsets.ts';
import { AI_EDIT_LABEL, type AiEditSteps } from '../ai-edits/ai-edit-entry.ts';
import { applyNewContent } from '../collaboration/new-content.ts';
import { replaceHost } from '../frame/host-link.ts';
import { buildElementDeleteOp } from '../identity/element-operations.ts';
import {
  elementInsertOp,
  pushComposite,
  pushElementDelete,
  pushFormatChange,
  pushTextEdit,
} from '../operations/record-edit.ts';
import { noteCutTyping } from './cut-typing.ts';
import { provideToHistory } from './layers.ts';
import { watchRemovals } from './removed-place.ts';
import { performRedo, performUndo, undoManager } from './undo-history.ts';

/**
 * A paragraph as the game sees it: its id and its words without formatting. A paragraph that holds
 * only `<br>` has no words.
 */
interface Line {
  id: string;
  words: string[];
}

beforeAll(() => {
  // The history reaches these two functions through its layers, so they have to be there before
  // the first step is replayed.
  provideToHistory({ rangeAtTextOffset, textOffsetAt });
  replaceHost(() => {});
  watchRemovals();
  // Each step tells of itself.
  vi.spyOn(console, 'debug').mockImplementation(() => {});
});

/**
 * Words go in as raw markup, and an empty paragraph gets a `<br>`, which `lines` reads back as no
 * words.
 */
const marked = ({ id, words }: Line) => `<p data-lumivex-ele-id="${id}">${words.join(' ') || '<br>'}</p>`;
const lines = (): Line[] =>
  [...document.querySelectorAll('p')].map((p) => ({
    id: p.getAttribute('data-lumivex-ele-id') ?? '',
    words: p.textContent.match(/\S+/g) ?? [],
  }));
const words = () => lines().flatMap((line) => line.words);
/**
 * An id is shown without its seed: "7-12" becomes "12".
 */
const shown = () =>
  lines()
    .map(({ id, words }) => `${id.replace(/.*-/, '')}: ${words.join(' ')}`)
    .join(' | ');

/** Answers what went wrong, with all that led there. */
function play(seed: number): string | null {
  const random = randomFrom(seed);
  // All seeds play in the same page with the same manager, so steps of the game before must not
  // remain.
  Object.assign(undoManager, { undoStack: [], redoStack: [] });
  // Words and paragraph ids share this counter, so no word is ever made twice and a repeated one
  // is a fault. With seed 7 the first paragraph is "7-0" and its first word "o1".
  let count = 0;
  let sequence = 0;
  const word = (whose: string) => `${whose}${count++}`;
  const lineId = () => `${seed}-${count++}`;
  const page = (all: readonly Line[]) =>
    `<section data-lumivex-ele-id="${seed}-tab">${all.map(marked).join('')}</section>`;
  const some = (most: number, whose: string) => Array.from({ length: 1 + random(most) }, () => word(whose));
  document.body.innerHTML = page(
    Array.from({ length: 2 + random(3) }, () => ({ id: lineId(), words: some(4, 'o') })),
  );
  const story = [shown()];
  const tab = () => document.querySelector('section')!;
  const lineOf = (id: string) => document.querySelector<HTMLElement>(`[data-lumivex-ele-id="${id}"]`)!;
  const write = (id: string, now: readonly string[]) => {
    lineOf(id).innerHTML = now.join(' ') || '<br>';
  };
  // Call it after the element has been written: the new markup is read from the page, the previous
  // one has to be kept from before. The step knows its element by id alone.
  const textEdit = (id: string, previousOuterHTML: string) => ({
    type: 'textEdit' as const,
    timestamp: 0,
    elementId: id,
    domPath: [],
    cssSelector: '',
    previousOuterHTML,
    newOuterHTML: lineOf(id).outerHTML,
  });
  /** His, and still there. */
  const theirs = new Set<string>();
  // Neither set ever shrinks: a word once deleted stays excused from being lost, even when an undo
  // has brought it back.
  const deletedByBen = new Set<string>();
  const deletedByAda = new Set<string>();

  // Each edit changes the page first and then records the step from markup kept beforehand.
  // `place` runs from 0 to the number of words, so it can lie behind the last one; `all` is the
  // list from before the edit.
  const edits: Record<string, (line: Line, place: number, all: Line[]) => void> = {
    types({ id, words }, place) {
      const before = lineOf(id).outerHTML;
      write(id, words.toSpliced(place, 0, ...some(2, 'a')));
      pushTextEdit(lineOf(id), before);
      // She may go on after a version of the page has come.
      if (random(2)) noteCutTyping(undoManager.undoStack.at(-1)!);
    },
    'has Vyr rewrite'({ id, words }, place) {
      const { outerHTML } = lineOf(id);
      write(id, words.toSpliced(place, random(2), ...some(2, 'a')));
      // The type comes after the spread, so it replaces "textEdit".
      const steps = [{ ...textEdit(id, outerHTML), type: 'elementReplace' }];
      const step = { type: 'aiEdit', timestamp: 0, sessionId: word('run'), label: AI_EDIT_LABEL, steps };
      undoManager.push(step as AiEditSteps);
    },
    deletes({ id, words }, place) {
      const before = lineOf(id).outerHTML;
      // Behind the last word there is nothing to take away, and the text stays as it is.
      write(id, words.toSpliced(place, 1));
      pushTextEdit(lineOf(id), before);
    },
    parts({ id, words }, place) {
      const before = lineOf(id).outerHTML;
      // Of one or two new words the first is dropped, so the new paragraph gets one more word or
      // none. From "o1 o2 o3" parted at 1, "o1" stays and "o2 o3" moves on.
      const next = { id: lineId(), words: [...words.slice(place), ...some(2, 'a').slice(1)] };
      write(id, words.slice(0, place));
      const edit = textEdit(id, before);
      lineOf(id).insertAdjacentHTML('afterend', marked(next));
      // The tab holds nothing but paragraphs, so the index among them is the place in the tab.
      const at = lines().findIndex((line) => line.id === next.id);
      pushComposite([edit, elementInsertOp(tab(), at, marked(next))]);
    },
    joins({ id, words }, _, all) {
      const previous = all[all.findIndex((line) => line.id === id) - 1];
      if (!previous) return;
      const before = lineOf(previous.id).outerHTML;
      // Built while the paragraph still stands in the page; after its removal, its place could no
      // longer be read from there.
      const deletion = buildElementDeleteOp(lineOf(id))!;
      lineOf(id).remove();
      write(previous.id, [...previous.words, ...words]);
      pushComposite([textEdit(previous.id, before), deletion]);
    },
    removes({ id }, _, all) {
      const { outerHTML } = lineOf(id);
      lineOf(id).remove();
      pushElementDelete(
        tab(),
        all.findIndex((line) => line.id === id),
        outerHTML,
      );
    },
    emboldens({ id, words }, place) {
      const before = lineOf(id).innerHTML;
      // The line is written anew from its plain words, so earlier bold in it goes. With `place`
      // behind the last word, nothing becomes bold.
      write(
        id,
        words.map((word, at) => (at === place ? `<b>${word}</b>` : word)),
      );
      pushFormatChange(lineOf(id), before, undefined, 'Bold');
    },
  };

  const pick = <T>(from: readonly T[]) => from[random(from.length)]!;
  const ada = () => {
    const all = lines();
    const line = pick(all);
    // Typing is four of the ten choices, each other edit one.
    const does = pick(['types', 'types', 'types', ...Object.keys(edits)]);
    if (does === 'removes' && all.length < 2) return;
    const before = words();
    edits[does]!(line, random(line.words.length + 1), all);
    // Compared over the whole page, so a word that only moved to another paragraph doesn't count
    // as deleted.
    for (const gone of before.filter((word) => !words().includes(word))) deletedByAda.add(gone);
    story.push(`Ada ${does}: ${shown()}`);
  };

  const ben = () => {
    const all = lines();
    const at = random(all.length);
    const line = all[at]!;
    const place = random(line.words.length + 1);
    const [before, after] = [line.words.slice(0, place), line.words.slice(place)];
    const does = pick(['types', 'types', 'types', 'deletes', 'parts', 'joins', 'removes', 'begins']);
    // Functions, so that only the chosen one runs and draws on the counter.
    const now = {
      types: () => all.with(at, { ...line, words: [...before, word('b'), ...after] }),
      deletes: () => all.with(at, { ...line, words: [...before, ...after.slice(1)] }),
      parts: () => all.toSpliced(at, 1, { ...line, words: before }, { id: lineId(), words: after }),
      joins: () => {
        const previous = all[at - 1];
        return previous
          ? all.toSpliced(at - 1, 2, { ...previous, words: [...previous.words, ...line.words] })
          : all;
      },
      removes: () => (all.length > 1 ? all.toSpliced(at, 1) : all),
      begins: () => all.toSpliced(at, 0, { id: lineId(), words: [word('b')] }),
    }[does]!();
    const left = new Set(now.flatMap((line) => line.words));
    // This has to come before the new content is applied, while the page still shows what Ben
    // started from.
    for (const gone of words()) if (!left.has(gone)) deletedByBen.add(gone);
    for (const his of left) if (his.startsWith('b')) theirs.add(his);
    // Ben never touches the page himself: his version arrives whole, under a rising number.
    applyNewContent(`<!doctype html><body>${page(now)}</body>`, { seq: ++sequence });
    story.push(`Ben ${does}: ${shown()}`);
  };

  const problem = (): string | null => {
    const now = words();
    // Finds words that have run together, such as "o1b5".
    const strange = now.find((word) => !/^[abo]\d+$/.test(word));
    const twice = now.find((word, at) => now.indexOf(word) !== at);
    const lost = [...theirs].find(
      (word) => !now.includes(word) && !deletedByBen.has(word) && !deletedByAda.has(word),
    );
    // A word that both have deleted may return, since Ada's undo can bring back her own deletion.
    const back = now.find((word) => deletedByBen.has(word) && !deletedByAda.has(word));
    if (strange) return `${strange} is no word`;
    if (twice) return `${twice} is there twice`;
    if (lost) return `${lost} is lost`;
    return back ? `${back} is back` : null;
  };

  // Undoes, does again and undoes once more, so the page is left one step back. Only the words and
  // their order are compared, not paragraphs or bold.
  const goBack = (): string | null => {
    const before = words().join(' ');
    performUndo();
    const undone = words().join(' ');
    story.push(`Ada undoes: ${shown()}`);
    performRedo();
    const again = words().join(' ');
    if (again !== before) return `done again, it says ${shown()}`;
    performUndo();
    return words().join(' ') === undone ? null : `undone once more, it says ${shown()}`;
  };

  for (let step = 0; step < 14; step++) {
    let wrong: string | null = null;
    // An undo or redo with an empty stack lets the turn pass.
    const next = pick([ada, ada, ben, ben, 'undo', 'redo'] as const);
    if (typeof next === 'function') next();
    else if (next === 'undo' && undoManager.undoStack.length) wrong = goBack();
    else if (next === 'redo' && undoManager.redoStack.length) {
      performRedo();
      story.push(`Ada does it again: ${shown()}`);
    }
    // What `goBack` has found takes precedence; otherwise the words are checked after every turn.
    wrong ??= problem();
    if (wrong) return [wrong, ...story, toldAgainBy(seed)].join('\n  ');
  }
  return null;
}

test('whoever goes back and on in their history leaves the words of others, and loses none of their own', () => {
  const wrong = seedsToPlay(100).flatMap((seed) => play(seed) ?? []);
  // The shortest stories come first, and at most five are shown.
  expect(wrong.toSorted((one, other) => one.length - other.length).slice(0, 5)).toEqual([]);
});
