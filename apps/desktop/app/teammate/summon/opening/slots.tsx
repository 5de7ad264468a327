// The doors that the teammate's screen has room for.
import type { ReactNode } from 'react';
import { OPEN_EVENT, sendWindowEvent } from '../../../core/window-events.ts';
import type { SlotProps } from '../../thread/extensions/extension.ts';
import { SummonEntry } from '../panel/entries.tsx';

/** Nothing where neither one's own files nor anybody else's can be found. */
export function SummonDoor({ env }: SlotProps): ReactNode {
  return env.host.mine && <SummonEntry onOpen={() => sendWindowEvent(OPEN_EVENT)} />;
}
