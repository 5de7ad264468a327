// Whether the demo counts what its person does. It never does; the switch only says so.
import { pause } from '../../../core/pause.ts';
import type { UseCounts } from '../../hosts/teammate-host.ts';
import { type DemoGlobals, demoGlobals } from './demo-globals.ts';

export interface UseCountsKept {
  on: boolean;
  keptDays: number;
}

export function mockUseCounts(page: DemoGlobals = demoGlobals()): UseCounts {
  const kept: UseCountsKept = { on: true, keptDays: 2 };
  page.__tmUseCounts = { state: () => ({ ...kept }) };
  const answer = () => ({ available: true, on: kept.on });
  return {
    get: async () => answer(),
    async set(on) {
      await pause(120);
      kept.on = on;
      if (!on) kept.keptDays = 0;
      return answer();
    },
  };
}
