/*
 * Checks how notes are normalised and which child of a slide they are read from, with plain
 * objects in place of elements.
 */
import { expect, test } from 'vitest';
import { NOTES_MAX, normalizeNotes, notesOfSlides } from './speaker-notes.ts';

test('notes keep their lines and nothing that can’t be seen', () => {
  expect(normalizeNotes('a  \r\nb\t\r\n')).toBe('a\nb');
  expect(normalizeNotes('one\rtwo')).toBe('one\ntwo');
  expect(normalizeNotes(null)).toBe('');
  expect(normalizeNotes('x'.repeat(NOTES_MAX + 5))).toHaveLength(NOTES_MAX);
});

test('only a child of the slide itself holds its notes', () => {
  const child = (name: string, textContent: string) => ({
    hasAttribute: (asked: string) => asked === name,
    textContent,
  });
  const notes = (text: string) => child('data-lumivex-notes', text);
  const slides = [
    { children: [child('class', 'x'), notes(' first '), notes('second')] },
    { children: [child('id', 'y')] },
  ];
  // The first marked child wins, and a slide without one still gives an empty text, so texts and
  // slides share their index.
  expect(notesOfSlides(slides)).toEqual(['first', '']);
});
