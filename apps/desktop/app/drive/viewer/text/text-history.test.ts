/*
 * Plays typing, composing and changes by others against `TextHistory`. What the person types goes
 * through `noteTyped` as pairs of before and after, where each before is the last after, so that
 * letters can join into one step. Changes by others are made to the string alone, and `undo` and
 * `redo` have to work around them.
 */
import { expect, test } from 'vitest';
import { TextHistory } from './text-history.ts';

/** Types letter by letter behind a place in the text. */
function type(history: TextHistory, text: string, behind: string, letters: string): string {
  const at = text.indexOf(behind) + behind.length;
  // For “ apple” behind “One”, `place` 0 gives “One ” and 1 gives “One a”.
  return Array.from(letters).reduce((before, _, place) => {
    const after = text.slice(0, at) + letters.slice(0, place + 1) + text.slice(at);
    history.noteTyped(before, after);
    return after;
  }, text);
}

test('what a person has typed goes step by step and comes back, and what others have written meanwhile stays', () => {
  const history = new TextHistory();
  let text = type(history, 'One\nTwo', 'One', ' apple');
  text = type(history, text, 'Two', ' pears');
  text = `Zero\n${text}\nThree`;
  const seen = [text];
  for (const way of ['undo', 'undo', 'redo', 'redo'] as const) seen.push((text = history[way](text)!));
  expect(seen).toEqual([
    'Zero\nOne apple\nTwo pears\nThree',
    'Zero\nOne apple\nTwo\nThree',
    'Zero\nOne\nTwo\nThree',
    'Zero\nOne apple\nTwo\nThree',
    'Zero\nOne apple\nTwo pears\nThree',
  ]);
  expect(history.redo(text)).toBeNull();
});

test('a word that is composed goes as a whole, and apart from what was pasted before it', () => {
  const history = new TextHistory();
  const words = [
    'k',
    'か',
    'かn',
    'かな',
    '仮名',
    '仮名t',
    '仮名た',
    '仮名たべ',
    '仮名たべる',
    '仮名食べる',
    '仮名食べるよ',
  ];
  const texts = ['', 'Pasted', ...words.map((word) => `Pasted${word}`)];
  // `at` runs one behind `text`, so `texts[at]` is the text before. Only the first pair, the paste
  // at 0, isn't composed.
  for (const [at, text] of texts.slice(1).entries()) history.noteTyped(texts[at]!, text, at > 0);
  expect(history.undo(texts.at(-1)!)).toBe('Pasted');
  history.noteTyped('Pasted', 'Pasted!');
  expect(history.undo('Pasted!')).toBe('Pasted');
  expect(history.undo('Pasted')).toBe('');
});

test('words that a colleague has written anew stay theirs, and the step before goes', () => {
  const history = new TextHistory();
  let text = type(history, 'One\nTwo', 'One', ' apple');
  text = type(history, text, 'Two', ' pears').replace('Two pears', 'Nothing');
  // The step with “ pears” finds its line rewritten and is dropped, so the one with “ apple” is
  // undone.
  expect(history.undo(text)).toBe('One\nNothing');
  expect(history.undo('One\nNothing')).toBeNull();
});
