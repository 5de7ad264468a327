import { expect, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { useApplicationDraft } from './application-draft.ts';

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
