import { expect, test } from 'vitest';
import { type CourseArtifact, courseRowState } from './course.ts';
import { classDayWord, nextClassPhrase, splitLessonTitle } from './course-words.ts';

test.each([
  [3, ' Lesson 3: Fractions ', 'Lesson 3', 'Fractions'],
  [2, 'Week 1 – part 2) Review', 'Lesson 2', 'Review'],
  [4, 'Fractions', 'Lesson 4', 'Fractions'],
  [2.5, 'Stunde 2,5 · Brüche', 'Lesson 2.5', 'Brüche'],
  [null, 'Lesson 3: Fractions', null, 'Lesson 3: Fractions'],
])('lesson %o titled %o', (lessonNumber, title, label, rest) => {
  expect(splitLessonTitle({ pageId: 'p', title, lessonNumber, keyword: 'Lesson' })).toEqual({ label, rest });
});

test.each([
  ['2024-03-01', 'en', 'Today'],
  ['2024-02-29', 'de', 'Gestern'],
  ['2024-03-02', 'en', 'Saturday'],
  ['no date', 'en', ''],
])('on the first of March, %s in %s is %o', (date, locale, word) => {
  expect(classDayWord(date, locale, '2024-03-01')).toBe(word);
});

test("the next class is told by the course's clock", () => {
  const nextClassAt = '2024-01-09T18:05:00Z';
  expect(nextClassPhrase({ nextClassAt, timezone: 'Europe/Berlin' }, 'en')).toMatch(/^Tuesday.* 19:05$/);
  expect(nextClassPhrase({ nextClassAt, timezone: 'Nowhere/Else' }, 'en')).toBe('');
});

test.each<[Partial<CourseArtifact>, boolean, object]>([
  [{}, false, { kind: 'confirm', lesson: { pageId: 'a' }, classDate: '2024-03-01' }],
  [{}, true, { kind: 'exists', lesson: { pageId: 'b' } }],
  [{ confirmLessonPageId: 'gone' }, false, { kind: 'exists' }],
  [{ nextLessonPageId: 'gone' }, true, { kind: 'missing', number: 3, keyword: 'Unit', previous: null }],
])('with %o and the question seen: %o', (change, confirmSeen, state) => {
  const course = {
    folderId: 'f',
    lessons: ['a', 'b'].map((pageId) => ({ pageId, title: pageId })),
    confirmFor: '2024-03-01',
    confirmLessonPageId: 'a',
    nextLessonPageId: 'b',
    nextLessonNumber: 3,
    nextLessonKeyword: 'Unit',
  };
  expect(courseRowState({ ...course, ...change }, { confirmSeen })).toMatchObject(state);
});
