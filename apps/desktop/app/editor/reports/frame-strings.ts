// Gives the frame's editing tools their words in the person's language.
import { useCallback, useEffect, useRef } from 'react';
import { FRAME_LANGUAGE_KEY, FRAME_STRINGS } from '#shared/frame/frame-strings.ts';
import { toBcp47 } from '../../core/words/locales.ts';
import type { Translate } from '../../core/words/translate.ts';
import type { SendToFrame } from '../frame/frame-target.ts';

export function editorFrameStrings(t: Translate, locale: string): Record<string, string> {
  const texts = Object.entries(FRAME_STRINGS).map(([key, defaultValue]) => [
    key,
    t(`frame.${key}`, { defaultValue }),
  ]);
  return { ...Object.fromEntries(texts), [FRAME_LANGUAGE_KEY]: toBcp47(locale) };
}

/** Sends them now and whenever the language changes. Answers the function that sends them once more. */
export function useEditorFrameStrings(send: SendToFrame, t: Translate, locale: string): () => void {
  const words = useRef({ t, locale });
  words.current = { t, locale };
  const sendAgain = useCallback(
    () => send('set-i18n', editorFrameStrings(words.current.t, words.current.locale)),
    [send],
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: `t` is another function once its language is loaded.
  useEffect(sendAgain, [sendAgain, t, locale]);
  return sendAgain;
}
