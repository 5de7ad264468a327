// Gives the frame's editing tools their words in the person's language. English they have themselves.
import { useCallback, useEffect, useRef } from 'react';
import { FRAME_LANGUAGE_KEY } from '#shared/frame/frame-language.ts';
import { loadAhead } from '../../core/boot/deploy-resilience.ts';
import { toBcp47 } from '../../core/words/locales.ts';
import type { Translate } from '../../core/words/translate.ts';
import type { SendToFrame } from '../frame/frame-target.ts';

/** Another language was shown in this window: a page may have its words. */
let isTranslated = false;

/** Sends them now and whenever the language changes. Answers the function that sends them once more. */
export function useEditorFrameStrings(send: SendToFrame, t: Translate, locale: string): () => void {
  const words = useRef({ t, locale });
  words.current = { t, locale };
  const sendAgain = useCallback(() => {
    const language = () => ({ [FRAME_LANGUAGE_KEY]: toBcp47(words.current.locale) });
    send('set-i18n', language());
    isTranslated ||= words.current.locale !== 'en';
    if (!isTranslated) return;
    void loadAhead(async () => {
      const { FRAME_STRINGS, frameTextKey } = await import('#shared/frame/frame-strings.ts');
      const { t } = words.current;
      const texts = Object.entries(FRAME_STRINGS).map(([key, defaultValue]) => [
        key,
        t(frameTextKey(key), { defaultValue }),
      ]);
      send('set-i18n', { ...Object.fromEntries(texts), ...language() });
    });
  }, [send]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: `t` is another function once its language is loaded.
  useEffect(sendAgain, [sendAgain, t, locale]);
  return sendAgain;
}
