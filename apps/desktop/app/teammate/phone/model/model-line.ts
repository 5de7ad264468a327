// How far the model is, or what the person is asked about it.

export type ModelLine =
  | { kind: 'ask'; why: 'cellular' | 'lowData' | 'storage' }
  | {
      kind: 'progress';
      /** 0 to 99. */
      pct: number | null;
      held?: 'wifi' | 'lowData' | 'offline' | 'lowPower' | 'space' | 'notNow';
      /** The question whose "no" can be changed. */
      change?: 'cellular' | 'lowData' | 'storage';
    };

/** Below "teammatePhoneMedia.". */
export function modelLineKey(line: ModelLine): string {
  if (line.kind === 'ask') return `ask.${line.why}`;
  return line.held ? `held.${line.held}` : 'ready.getting';
}
