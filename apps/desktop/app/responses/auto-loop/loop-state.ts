// The run of the auto-loop that is going on, or the last one, as it is shown.
import { createStore } from '../../core/store.ts';
import type { LoopReceipt } from './engine.ts';
import type { Composition } from './stages.ts';

export interface LoopRun {
  /** Of the page's responses. */
  base: string;
  isRunning: boolean;
  /** The stage that is at work, or was. */
  step: number | null;
  beat: { label: string; done: number; total: number } | null;
  composition: Composition | null;
  receipt?: LoopReceipt;
  error?: string;
  wasStopped?: boolean;
  /** Opens the page that was made. */
  openCreated?(): void;
}

/** Null as long as nobody has asked for one. */
export const loopRun = createStore<LoopRun | null>(null);
