import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { FRAME_LANGUAGE_KEY } from '#shared/frame/frame-language.ts';
import type { Translate } from '../../core/words/translate.ts';
import { useEditorFrameStrings } from './frame-strings.ts';

test('the frame hears its language at once and when asked, and the texts of every one but English', async () => {
  const send = vi.fn();
  const english = { t: (() => 'word') as unknown as Translate, locale: 'en' };
  const german = { t: (() => 'Wort') as unknown as Translate, locale: 'de' };
  const { result, rerender } = await renderHook((words: typeof english = english) =>
    useEditorFrameStrings(send, words.t, words.locale),
  );
  result.current();
  const isEnglish = ['set-i18n', { [FRAME_LANGUAGE_KEY]: 'en' }];
  expect(send.mock.calls).toEqual([isEnglish, isEnglish]);

  for (const words of [german, english]) {
    await rerender(words);
    // Back in English, the frame still has the other words.
    await vi.waitFor(() => expect(Object.values(send.mock.lastCall?.[1])).toContain(words.t('')));
    expect(send.mock.lastCall?.[1][FRAME_LANGUAGE_KEY]).toBe(words.locale);
  }
});
