// What is said of a file that lands.
import { useTranslation } from '../../../core/words/provider.tsx';

export interface Caption {
  /** Below "teammate.w3.arrivals.". */
  key: string;
  params?: Record<string, string | number>;
  /** How long it took. */
  time?: Caption;
}

export function useWowT(): { say(caption: Caption): string } {
  const { t } = useTranslation();
  const say = ({ key, params, time }: Caption): string => {
    const text = t(`teammate.w3.arrivals.${key}`, params);
    return time ? `${text} · ${say(time)}` : text;
  };
  return { say };
}
