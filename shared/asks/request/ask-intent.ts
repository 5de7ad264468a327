import type { RequestReading } from '../records/request-reading.ts';

const VISUAL = ['video', 'screenshot', 'image'] as const;

export interface AskIntent {
  /** The kind of picture that is asked for. */
  visualKind: 'video' | 'screenshot' | 'photo' | null;
}

/** What an ask is after, by its reading. */
export function askIntent({ kinds }: Pick<RequestReading, 'kinds'>): AskIntent {
  const visual = kinds.find((kind) => VISUAL.some((other) => other === kind));
  return {
    visualKind: visual === 'image' ? 'photo' : ((visual as 'video' | 'screenshot' | undefined) ?? null),
  };
}
