import { afterEach, expect, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { forgetKeptDrafts, keptDrafts, useApplicationDraft } from './kept-drafts.ts';

afterEach(forgetKeptDrafts);

test('a reload finds what was typed and which papers have arrived, until somebody else is there', () => {
  const tasks = keptDrafts('tasks', ['uploads']);
  const card = { key: 'k', name: 'card.jpg', preview: `data:image/jpeg;base64,${'A'.repeat(14_000_000)}` };
  tasks.set({ a: { note: 'The hall echoes', uploads: [] }, b: { card } });
  const reloaded = { a: { note: 'The hall echoes' }, b: { card: { ...card, preview: '' } } };
  expect(keptDrafts('tasks').get()).toEqual(reloaded);
  forgetKeptDrafts();
  expect(keptDrafts('tasks').get()).toEqual({});
});

test('an application is its person’s own, and begins anew once one was sent', async () => {
  const first = { personId: 'dana', application: null };
  const { result, rerender, act } = await renderHook((me: Parameters<typeof useApplicationDraft>[1] = first) =>
    useApplicationDraft<{ name: string }>('x', me),
  );
  await act(() => result.current.onTyped({ name: 'Dana' }));
  expect(result.current.typed).toEqual({ name: 'Dana' });
  await rerender({ ...first, personId: 'emil' });
  expect(result.current.typed).toEqual({});
  await rerender({ ...first, application: { createdAt: '2026-12-28' } });
  expect(result.current.typed).toEqual({});
});
