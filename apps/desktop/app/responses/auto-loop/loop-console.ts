// The responses screen that is open, as a run of the auto-loop uses it.
import { createStore } from '../../core/store.ts';
import type { ResponsesTab } from '../screen/tabs.ts';

export interface LoopConsole {
  /** Of the scope that it shows. */
  base: string;
  openTab(id: ResponsesTab['id']): void;
}

export const loopConsole = createStore<LoopConsole | null>(null);
