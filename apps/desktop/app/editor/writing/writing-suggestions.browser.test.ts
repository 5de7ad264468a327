/*
 * Plays a service that first keeps a choice and then refuses, to compare the two ways of turning
 * suggestions off. The steps share one module state, so their order matters.
 */
import { expect, test, vi } from 'vitest';
import { currentNotices } from '../../core/kit/notices/notices.ts';
import { noteSuggestionsOff, setWritingSuggestions, writingSuggestionsEnabled } from './writing-suggestions.ts';

test('turned off in the page, they stay off when the service can’t be told; any other choice is taken back', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const answer = vi.fn(async () => new Response('{}'));
  vi.stubGlobal('fetch', answer);
  await setWritingSuggestions(true);
  answer.mockImplementation(async () => new Response(null, { status: 500 }));
  await setWritingSuggestions(false);
  // The refused change went back to true, with one notice; the next call adds none.
  expect(writingSuggestionsEnabled()).toBe(true);
  expect(currentNotices().toasts).toHaveLength(1);
  await noteSuggestionsOff();
  expect(currentNotices().toasts).toHaveLength(1);
  expect(writingSuggestionsEnabled()).toBe(false);
});
