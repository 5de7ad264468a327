// What is said of a file that lands.
import { useTranslation } from '../../../core/words/provider.tsx';
import { type OwnTranslate, useOwnT } from '../own-words.ts';

export interface Caption {
  key: string;
  params?: Record<string, string | number>;
  /** How long it took. */
  time?: Caption;
}

export function useWowT(): { t: OwnTranslate; say(caption: Caption): string } {
  const { t: appT, locale } = useTranslation();
  const t = useOwnT('teammate.w3.arrivals.', locale, appT);
  const say = ({ key, params, time }: Caption): string =>
    time ? `${t(key, params)} · ${say(time)}` : t(key, params);
  return { t, say };
}
