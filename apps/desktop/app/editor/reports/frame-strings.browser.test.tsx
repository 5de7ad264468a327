import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { FRAME_LANGUAGE_KEY } from '#shared/frame/frame-strings.ts';
import type { Translate } from '../../core/words/translate.ts';
import { useEditorFrameStrings } from './frame-strings.ts';

test('the frame gets its texts at once, with every other language, and when asked', async () => {
  const send = vi.fn();
  const english = { t: (() => 'word') as unknown as Translate, locale: 'en' };
  const german = { t: (() => 'Wort') as unknown as Translate, locale: 'de' };
  const { result, rerender } = await renderHook((words: typeof english = english) =>
    useEditorFrameStrings(send, words.t, words.locale),
  );
  await rerender(german);
  await rerender(german);
  result.current();
  const languages = send.mock.calls.map(([channel, texts]) => [channel, texts[FRAME_LANGUAGE_KEY]]);
  expect(languages).toEqual([
    ['set-i18n', 'en'],
    ['set-i18n', 'de'],
    ['set-i18n', 'de'],
  ]);
  expect(Object.values(send.mock.lastCall?.[1])).toContain('Wort');
});
