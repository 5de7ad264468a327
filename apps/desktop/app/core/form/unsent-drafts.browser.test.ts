import { afterEach, expect, test } from 'vitest';
import { forgetUnsentDrafts, unsentDrafts } from './unsent-drafts.ts';

afterEach(forgetUnsentDrafts);

test('a reload finds what was typed and which papers have arrived, until somebody else is there', () => {
  const tasks = unsentDrafts('tasks', ['uploads']);
  const card = { key: 'k', name: 'card.jpg', preview: `data:image/jpeg;base64,${'A'.repeat(14_000_000)}` };
  tasks.set({ a: { note: 'The hall echoes', uploads: [] }, b: { card } });
  const reloaded = { a: { note: 'The hall echoes' }, b: { card: { ...card, preview: '' } } };
  expect(unsentDrafts('tasks').get()).toEqual(reloaded);
  forgetUnsentDrafts();
  expect(unsentDrafts('tasks').get()).toEqual({});
});
