// Starts and stops the auto-loop. A run goes on while screens come and go, and ends when the person leaves the page.
import { ALL_STEPS, AutoLoopEngine, type LoopEvent } from './engine.ts';
import { loopHost } from './loop-host.ts';
import type { LoopPage } from './loop-page.ts';
import { type LoopRun, loopRun } from './loop-state.ts';

let engine: AutoLoopEngine | null = null;

export function offerLoop(base: string): void {
  if (loopRun.get()?.base !== base && !engine?.running)
    loopRun.set({ base, isRunning: false, step: null, beat: null, composition: null });
}

export async function startLoop(page: LoopPage): Promise<void> {
  if (engine?.running) return;
  const { base } = page;
  loopRun.set({ base, isRunning: true, step: null, beat: null, composition: null });
  const change = (part: Partial<LoopRun>) => loopRun.update((run) => run && { ...run, ...part });
  const host = loopHost(page, change);
  const running = new AutoLoopEngine(host, (event) => change(partOf(event, running)));
  engine = running;
  const stopListening = page.onLeave(stopLoop);
  await running.execute(ALL_STEPS);
  stopListening();
}

export function stopLoop(): void {
  engine?.stop();
}

/** Takes the last run off the screen. One that goes on stays. */
export function closeLoop(): void {
  if (!engine?.running) loopRun.set(null);
}

function partOf(event: LoopEvent, { receipt }: AutoLoopEngine): Partial<LoopRun> {
  // What a stage has brought shows as soon as the next one begins.
  const soFar = { receipt: { ...receipt, stepsDone: [...receipt.stepsDone] } };
  if (event.type === 'step') return { ...soFar, step: event.i, beat: null };
  if (event.type === 'beat') return { ...soFar, beat: event };
  const { completed, error } = event;
  return { receipt: event.receipt, error, isRunning: false, wasStopped: !completed && !error };
}
